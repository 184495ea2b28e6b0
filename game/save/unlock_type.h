#pragma once

namespace game {

// What a save of 1.x had unlocked. The numbers are stored there; the names stand in the facts of its upgrade.
enum class UnlockType {
  None = 0,
  FluxumancerInHub = 1,
  CartographerInHub = 2,
  Revive = 4,
  ReviveWithAds = 5,
  ProgressionScreen = 6,
  Hammer = 8,
  BattlePassAndDailyMissions = 10,
  BlacksmithInHub = 11,
  Statue = 12,
  MissionBoard = 13,
  Bard = 30,
  ArcherInGuild = 31,
  PaladinInGuild = 32,
  InventoryMenu = 40,
  CashShop = 41,
  CutsceneLevelUp = 50,
  CutsceneFirstItem = 51,
  CutsceneLoreTemple = 52,
  CutsceneLoreFirstVictory = 53,
  CutsceneCartographer = 61,
  CutsceneFluxumancer = 62,
  CutsceneBlacksmith = 63,
};

}  // namespace game
