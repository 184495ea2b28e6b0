#pragma once

#include <string>

namespace game {

// Who takes part in cutscenes and dialogs.
enum class CutsceneActor {
  Player = 0,
  GuildMaster = 1,
  Runemancer = 2,
  Portal = 3,
  MaruvaCorrupted = 4,
  Cartographer = 5,
  Blacksmith = 6,
  Mystery = 7,
  Boss0 = 8,
  CharacterMaruva = 9,
  RoomNpc1 = 10,
  RoomNpc2 = 11,
  EyeGuardian = 12,
  RoomNpc3 = 13,
  ActivePet = 14,
  CharacterTeral = 15,
  CharacterBrannic = 16,
  CharacterSelwen = 17,
  CharacterReaper = 18,
  MaruvaUncorrupted = 19,
  Boss1 = 20,
  Boss2 = 21,
  RoomEnemies = 22,
  UndercoverRebel = 30,
  BossMechaEngineer = 31,
  BossRedCorp = 32,
  RoomNpc4 = 40,
  RoomNpc5 = 41,
  RoomNpc6 = 42,
  RoomNpc7 = 43,
  RoomNpc8 = 44,
  RoomNpc9 = 45,
  RoomNpc10 = 46,
  PetMaster = 50
};

std::string NameOfActor(CutsceneActor actor);  // as dialogs call him

}  // namespace game
