#include <algorithm>

#include "engine/errors.h"
#include "engine/rounding.h"
#include "game/app/cheat_manager.h"
#include "game/combat/runes/affix_core.h"
#include "game/combat/runes/bi_elem_config.h"
#include "game/combat/runes/passive_config.h"
#include "game/combat/skills/skill_core.h"
#include "game/combat/statuses/status_core.h"
#include "game/combat/statuses/status_picker.h"
#include "game/combat/statuses/status_targets.h"
#include "game/core/collections.h"
#include "game/core/managers.h"
#include "game/fighters/enemies/enemy_config.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_statuses_handler.h"
#include "game/floors/floor_manager.h"
#include "game/player/player_entity.h"
#include "game/player/player_loot_handler.h"
#include "game/player/player_manager.h"
#include "game/progression/character_progression_config.h"
#include "game/progression/guild_controller.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/progression_manager.h"
#include "game/run/room_setup_config.h"
#include "game/run/run_components_config.h"
#include "game/run/run_manager.h"
#include "game/run/run_setup.h"
#include "game/story/cutscenes/cutscene_config.h"
#include "game/story/cutscenes/cutscenes_manager.h"
#include "tools/driver/driver.h"

namespace driver {

using namespace engine;
using namespace game;

namespace {

Json Cutscene(Driver&, Words& words) {
  std::string key = words.Next("KEY");
  words.CheckOver();
  if (!Managers::Cutscenes) throw OperationInvalid("nothing plays cutscenes in this scene");
  Managers::Cutscenes->PlayCutscene(Assets::Current().Load<CutsceneConfig>(key));
  return {};
}

PlayerEntity& Hero() {
  auto& manager = *Managers::Player;
  if (!manager.Player()->CharacterSkill) manager.InitializePlayer();  // nobody has dressed him for the title
  return *manager.Player();
}
Json StartRun(Driver& driver, Words& words) {
  auto& assets = Assets::Current();
  auto blueprint = assets.Load<RunBlueprintConfig>(words.Next("BLUEPRINT"));
  auto specifics = assets.Load<RunSpecificConfig>(words.Next("RUN"));
  auto places = assets.Load<ARunBiomesPoolConfig>(words.Next("PLACES"));
  int seed = Truncated(words.Number("SEED")), level = Truncated(words.Number("LEVEL", 0));
  words.CheckOver();
  driver.PassFrame();  // where he has just arrived, he is made ready for it
  Hero();
  bool hasBegun = Managers::Run->StartRun({blueprint, specifics, places}, {.DifficultyAscensionLevel = level,
                                                                           .RewardsAscensionLevel = level,
                                                                           .Seed = seed,
                                                                           .SkipEnterPortalCutscene = true});
  if (!hasBegun) throw OperationInvalid("there can be no such run");
  return {};
}
Json Room(Driver&, Words& words) {
  std::string key = words.Next("ROOM");
  words.CheckOver();
  auto& run = *Managers::Run;
  if (run.CurrentRunState() != CurrentRunState::InRun) throw OperationInvalid("there is no run");
  run.RunSetup->CurrentRoom().SelectedOption = Assets::Current().Load<RoomSetupConfig>(key);
  World::Current().LoadScene("Run");
  return {};
}
game::FloorGenerator& Floor() {
  if (!CurrentRoom()) throw OperationInvalid("there is no room of a run");
  return *Managers::Floor->FloorGenerator;
}
Json Clear(Driver&, Words& words) {
  words.CheckOver();
  Floor().ClearRoom();
  return {};
}
Json Fall(Driver&, Words& words) {
  words.CheckOver();
  Floor().KillPlayer();
  return {};
}
Json Give(Driver&, Words& words) {
  auto item = Assets::Current().Load<AInventoryItemConfig>(words.Next("ITEM"));
  int amount = Truncated(words.Number("N", 1));
  words.CheckOver();
  Managers::Progression->Inventory->UpdateItemAmount(item->Id(), amount, false);
  return {};
}
Json Equip(Driver&, Words& words) {
  const std::string& name = words.Next("NAME");
  constexpr int Everywhere = -1;
  int chosen = Truncated(words.Number("SLOT", Everywhere));
  words.CheckOver();

  auto& hero = Hero();
  auto& loot = *hero.Loot();
  const auto& skills = hero.Sequence->Skills;
  if (chosen >= std::ssize(skills)) throw ArgumentOutOfRange("SLOT", chosen);
  auto equipSkills = [&](const auto& equip) {
    if (skills.empty()) throw OperationInvalid("the hero has nothing to fight with: begin a run");
    for (int slot = 0; slot < std::ssize(skills); ++slot)
      if (chosen == Everywhere || chosen == slot) equip(slot);
  };

  Object* thing = &Assets::Current().LoadObject(name);
  if (auto* passive = dynamic_cast<PassiveConfig*>(thing)) {
    if (!hero.Sequence->HasFreePassiveSlot()) hero.Sequence->RemovePassive(0);
    loot.DevCheatEquipPassive(passive);
  } else if (auto* biElem = dynamic_cast<BiElemConfig*>(thing)) {
    loot.DevCheatEquipBiElem(biElem);
  } else if (auto* rune = dynamic_cast<AffixConfig*>(thing)) {
    equipSkills([&](int slot) {
      int free = IndexOfFirst(skills[slot].AffixSlots, [](auto& held) { return !held.AffixContext; });
      loot.DevCheatEquipAffix(rune, slot, std::max(free, 0), 0);
    });
  } else if (auto* sequence = dynamic_cast<PlayerSequenceConfig*>(thing)) {
    loot.DevCheatEquipSequence(*sequence, true);
  } else if (auto* character = dynamic_cast<CharacterProgressionConfig*>(thing)) {
    auto& guild = *Managers::Progression->Guild;
    hero.Fighter()->Halt();
    guild.EquipCharacter(guild.Characters.At(character->Id()), false);
    hero.Sequence->ClearSequence();
    hero.InitializeClassSequence(*guild.CurrentCharacter());
  } else {
    auto skill = Assets::Current().Load<SkillCore>(name);
    equipSkills([&](int slot) { loot.DevCheatEquipSkill(skill, slot, 0); });
  }
  return {};
}
Json Status(Driver&, Words& words) {
  const std::string& name = words.Next("NAME");
  bool isForEnemies = !words.AreOver() && words.Peek() == "enemies";
  if (isForEnemies) words.Next("");
  int stacks = Truncated(words.Number("STACKS", 1));
  words.CheckOver();

  Ref<FighterEntity> hero = Hero().Fighter();
  auto* config = dynamic_cast<StatusConfig*>(&Assets::Current().LoadObject(name));
  auto status = config ? config->GetStatus(hero) : Assets::Current().Load<StatusCore>(name);
  for (const auto& fighter : isForEnemies ? FoesOf(FighterTeam::Player) : std::vector{hero}) {
    if (!fighter || !fighter->Statuses) continue;
    if (stacks > 0)
      fighter->Statuses->ApplyStatus({.Caster = hero, .Status = status, .Stacks = stacks});
    else
      fighter->Statuses->RemoveStatus(*status);
  }
  return {};
}
Json Spawn(Driver&, Words& words) {
  auto enemy = Assets::Current().Load<EnemyConfig>(words.Next("ENEMY"));
  Vec2 place = words.AreOver() ? Hero().Owner().Position() + Vec2{3, 0} : words.Point();
  words.CheckOver();
  if (!Managers::Fighters) throw OperationInvalid("nobody fights in this scene");
  Managers::Fighters->SpawnEnemy(
      {.EnemyConfig = enemy, .EnemyArchetype = enemy->Archetype(), .SpawnPosition = place}, {});
  return {};
}
Json Cheat(Driver&, Words& words) {
  std::string name = words.Next("NAME");
  OperationArgument argument;
  if (!words.AreOver()) argument.Value = Truncated(words.Number("N"));
  words.CheckOver();
  if (!Managers::CheatManager) throw OperationInvalid("only developer builds can cheat");
  if (!Managers::CheatManager->Call(name, argument)) throw OperationInvalid("there is no such cheat");
  return {};
}

}  // namespace

const Commands GameCommands = {
    {"cutscene", "KEY", "plays it where the player is", &Cutscene},
    {"run", "BLUEPRINT RUN PLACES SEED [LEVEL]", "starts a run made from these assets", &StartRun},
    {"room", "ROOM", "makes the run's room such a one, and enters it", &Room},
    {"clear", "", "wins the room's fight", &Clear},
    {"fall", "", "lets the hero lose it", &Fall},
    {"give", "ITEM [N]", "puts it into what the player owns", &Give},
    {"equip", "NAME [SLOT]", "a skill, rune, passive, skill of two schools, sequence or character", &Equip},
    {"status", "NAME [enemies] [STACKS]", "gives it to the hero, or to all enemies; 0 takes it away",
     &Status},
    {"spawn", "ENEMY [X Y]", "calls one, beside the hero or to that place of the room", &Spawn},
    {"cheat", "NAME [N]", "has the CheatManager of a developer build do it", &Cheat}};

}  // namespace driver
