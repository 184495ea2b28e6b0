// The hero in the running game: casts, charges, the sequence, and death.
#include <fmt/ranges.h>

#include "engine/world.h"
#include "game/combat/runes/affix_core.h"
#include "game/combat/runes/bi_elem_config.h"
#include "game/combat/runes/passive_config.h"
#include "game/combat/skills/skill_core.h"
#include "game/combat/statuses/status_core.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_skills_handler.h"
#include "game/fighters/fighter_statuses_handler.h"
#include "game/player/player_entity.h"
#include "game/player/player_loot_handler.h"
#include "game/player/player_manager.h"
#include "game/player/randomized_player_sequence_handler.h"
#include "game/progression/character_progression_config.h"
#include "game/progression/guild_controller.h"
#include "game/progression/progression_manager.h"
#include "game/run/run_blueprint_config.h"
#include "game/run/run_setup.h"
#include "game/run/upgrades/run_bonus_controllers.h"
#include "game/run/upgrades/run_bonuses_config.h"
#include "game/save/run_records.h"
#include "tests/game/floors/room_fixture.h"
#include "tests/game/run/test_run.h"

namespace game {
namespace {

using namespace engine;

class HeroTest : public ScreensTest {
 protected:
  HeroTest() {
    for (const auto& fighter : Managers::Fighters->Fighters())
      if (fighter && fighter->Team == FighterTeam::Enemy) fighter->ApplyDeath();
    GameClock.scale = 1;
  }

  void Equip(int slot, const std::string& skill) {
    auto context = std::make_shared<SkillContext>(fighter, Assets::Current().Load<SkillCore>(skill), 0,
                                                  SkillType::WeaponSkill);
    context->InstantiateApplier();
    hero.Sequence->EquipSkill(slot, context);
  }
  std::string Casting() const {
    return fighter->CurrentlyUsedSkill ? fighter->CurrentlyUsedSkill->Id() : std::string();
  }
  void UntilFree() {
    for (int i = 0; i < 200 && !Casting().empty(); ++i) Run(1 / 60.0);
  }

  PlayerManager& manager = *Managers::Player;
  PlayerEntity& hero = *manager.Player();
  FighterEntity* fighter = hero.Fighter().Get();
};

TEST_F(HeroTest, TheSequenceGoesRoundPastItsEmptyPlaces) {
  Equip(0, "BoltSkill");
  hero.Sequence->UnequipSkill(1, true);
  Equip(2, "FanSkill");
  EXPECT_EQ(hero.SequenceCurrentIndex, 0);

  hero.UseCurrentSkill({1, 0});
  EXPECT_EQ(Casting(), "Bolt");
  Run(0.1);
  hero.UseCurrentSkill({1, 0});  // early: it is kept, and is the next one then
  EXPECT_EQ(Casting(), "Bolt");
  for (int i = 0; i < 60 && Casting() != "Fan"; ++i) Run(1 / 60.0);
  EXPECT_EQ(Casting(), "Fan");
  UntilFree();
  EXPECT_EQ(hero.SequenceCurrentIndex, 0);

  hero.UseCurrentSkill({1, 0});
  Run(0.02);
  fighter->ActionsAuthorizer.AddAllActionBlockers(ActionBlockerOrigin::External);
  hero.UseCurrentSkill({1, 0});
  Run(1);  // too early by far
  fighter->ActionsAuthorizer.ResetAllActionBlockers(ActionBlockerOrigin::All);
  UntilFree();
  Run(0.1);
  EXPECT_EQ(Casting(), "");

  for (int slot = 0; slot < 3; ++slot) hero.Sequence->UnequipSkill(slot, true);
  hero.UpdatePlayerSequenceIndex(0, false);
  hero.UseCurrentSkill({1, 0});  // nothing to cast
  EXPECT_TRUE(errors.empty()) << errors.front();
}

TEST_F(HeroTest, TheAbilityBreaksOffABlowAndItsChargesComeBackOneByOne) {
  EXPECT_EQ(hero.CharacterSkillCharges, 2);
  hero.UseCurrentSkill({1, 0});
  hero.UseCharacterSkill({1, 0});
  EXPECT_EQ(Casting(), "Blink");
  EXPECT_EQ(hero.SequenceCurrentIndex, 1);
  UntilFree();
  auto isHeard = [](const char* event) { return std::ranges::count(Sound::Current().Playing(), event) > 0; };
  hero.UseCharacterSkill({-1, 0});
  hero.UseCharacterSkill({-1, 0});
  EXPECT_FALSE(isHeard("SoundRefused")) << "who taps twice has what he wants";
  UntilFree();
  EXPECT_EQ(hero.AvailableCharacterSkillCharges, 0);
  hero.UseCharacterSkill({1, 0});
  EXPECT_EQ(Casting(), "");
  EXPECT_TRUE(isHeard("SoundRefused"));

  Run(6.5);
  EXPECT_EQ(hero.AvailableCharacterSkillCharges, 0);
  for (int i = 0; i < 60 && hero.AvailableCharacterSkillCharges == 0; ++i) Run(0.02);
  EXPECT_EQ(hero.AvailableCharacterSkillCharges, 1);
  Run(0.04);
  EXPECT_TRUE(isHeard("SoundSkillIsReady"));
  hero.ReduceCharacterSkillCurrentCooldown(7);
  Run(1.2);
  EXPECT_EQ(hero.AvailableCharacterSkillCharges, 2);
}

TEST_F(HeroTest, ASavedSequenceComesBackWithoutWhatTheGameHasForgotten) {
  Equip(0, "BoltSkill");
  hero.Sequence->UnequipSkill(1, true);
  auto rune = std::make_shared<AffixContext>(fighter, Assets::Current().Load<AffixConfig>("EmberRune"), 0);
  rune->InstantiateApplier();
  hero.Sequence->EquipAffix(0, 0, rune);
  hero.Sequence->ApplyPassive(1, Assets::Current().Load<PassiveConfig>("Pyromancy"));
  auto saved = hero.Sequence->ToSerializable();

  auto damaged = saved;
  damaged.SerializableSkillSlots[2].SkillId = "Forgotten";
  damaged.Passives.insert(damaged.Passives.begin(), "Forgotten");
  hero.Sequence->InitializeFromSavedState(damaged, true);
  EXPECT_EQ(hero.Sequence->Skills[0].SkillContext->Skill->Id(), "Bolt");
  EXPECT_EQ(hero.Sequence->GetEquippedAffixesIds(), std::vector{rune->AffixConfig->Id()});
  EXPECT_FALSE(hero.Sequence->Skills[1].SkillContext || hero.Sequence->Skills[2].SkillContext);
  EXPECT_FALSE(hero.Sequence->PassiveSlots()[0] || hero.Sequence->PassiveSlots()[1]);
  EXPECT_TRUE(hero.Sequence->PassiveSlots()[2]);
  EXPECT_EQ(fighter->Skills->Skills.size(), 3u);

  hero.Sequence->InitializeFromSavedState(saved, true);
  Writer before, after;
  before.Write(saved);
  after.Write(hero.Sequence->ToSerializable());
  EXPECT_EQ(after.ToBytes(), before.ToBytes());
  EXPECT_TRUE(errors.empty()) << errors.front();
}

TEST_F(HeroTest, ASequenceOfSurprisesDrawsAnewWhereItStruckAndNeverMeetsADeadSkill) {
  auto character = Managers::Progression->Guild->CurrentCharacter();
  hero.Sequence->ClearSequence();
  auto sequence = std::make_shared<RandomizedPlayerSequenceHandler>(hero);
  hero.Sequence = sequence;
  hero.InitializeClassSequence(*character);
  EXPECT_EQ(fighter->Skills->Skills.size(), sequence->Skills.size() * character->LootableSkills.size());

  for (int round = 0; round < 200; ++round) {
    int left = hero.SequenceCurrentIndex;
    auto before = sequence->Skills;
    hero.GoToNextPlayerSequenceIndex();
    for (int slot = 0; slot < std::ssize(before); ++slot) {
      const auto& skill = sequence->Skills[slot].SkillContext;
      ASSERT_TRUE(skill && skill->Skill) << round;
      if (slot != left) {
        EXPECT_EQ(skill, before[slot].SkillContext);
      }
    }
    if (round == 100) Equip(1, "FanSkill");
    if (round > 100) {
      EXPECT_EQ(sequence->Skills[1].SkillContext->Skill->Id(), "Fan");
    }
  }
  for (const auto& skill : fighter->Skills->Skills) EXPECT_TRUE(skill && skill->Skill);
  sequence->UnequipSkill(1, true);
  EXPECT_FALSE(fighter->Skills->Skills[character->LootableSkills.size()])
      << "behind those of the first place";
  EXPECT_TRUE(errors.empty()) << errors.front();
}

TEST_F(HeroTest, OneDeathHasOneOutcome) {
  TestRun run;
  auto chance = [](const char* id, int priority, const char* isAutomatic) {
    Assets::Current().AddJson(
        std::string(id) + ".json",
        fmt::format(R"({{"{0}": {{"type": "RunBlueprintCommonConfig", "_standardReviveConfig":
        {{"_id": "{0}", "_priority": {1}, "_usageAmount": 1, "_regeneratedHealthPercentage": 50, "_activatesAutomatically": {2}}}}}}})",
                    id, priority, isAutomatic));
    return Assets::Current().Load<RunBlueprintCommonConfig>(id)->StandardReviveConfig();
  };
  manager.AvailableReviveConfig = {chance("Asks", 1, "false"), chance("Helps", 5, "true")};

  manager.OnPlayerDeath(false);
  manager.OnPlayerDeath(false);
  EXPECT_TRUE(fighter->IsDead());
  Run(2);
  EXPECT_FALSE(fighter->IsDead());
  EXPECT_EQ(fighter->CurrentHp(), fighter->MaxHp());  // half of all was added to what was left
  EXPECT_FALSE(fighter->HarmAuthorizer.CanReceive(FighterHarmType::Damage));
  EXPECT_TRUE(fighter->ActionsAuthorizer.CanPerform(FighterActionType::Cast));
  EXPECT_EQ(Ui().CurrentUiInputsState, UiInputsState::Base);
  Run(2);
  EXPECT_TRUE(fighter->HarmAuthorizer.CanReceive(FighterHarmType::Damage));
  EXPECT_EQ(run.State, CurrentRunState::InRun);
  EXPECT_EQ(manager.GetCurrentReviveConfig()->Id(), "Asks");

  manager.OnPlayerDeath(false);
  manager.OnPlayerDeath(true);  // given up
  Run(1.6);
  EXPECT_EQ(run.State, CurrentRunState::Defeat);
  run.State = CurrentRunState::InRun;
  Run(3);
  EXPECT_EQ(run.State, CurrentRunState::InRun);
}

// In the rooms of a run.
class HeroInRunsTest : public RoomTest {
 protected:
  // Whatever a run can change of him.
  static std::string Bearing() {
    auto& hero = *CurrentPlayer();
    auto& fighter = *hero.Fighter();
    Writer saved;
    saved.Write(fighter.Attributes.ToSerializable());
    saved.Write(hero.Sequence->ToSerializable());
    std::vector<float> received{fighter.PhysicalDamageReceivedMultiplier,
                                fighter.MagicalDamageReceivedMultiplier, fighter.AdditionalReceivedCritChance,
                                fighter.AdditionalReceivedCritDamage};
    for (const auto& [school, more] : fighter.SchoolAdditionalMagicalDamageReceived)
      if (more != 0) received.push_back(more);
    std::vector<size_t> amounts{fighter.Statuses->AppliedStatuses().size(),
                                fighter.ModifyDamageReceivedFunctions.size(),
                                fighter.StatusImmunities.size(),
                                fighter.AppliedOriginIds.size(),
                                fighter.Skills->Skills.size(),
                                hero.CurrentRunBonuses.size(),
                                Managers::Player->AvailableReviveConfig.size(),
                                Managers::Player->ActiveLootBonuses.size()};
    return fmt::format("takes {}, has {}, can be hurt {}, charges {} and {}, saved {}", received, amounts,
                       fighter.HarmAuthorizer.CanReceive(AllHarms), hero.AvailableCharacterSkillCharges,
                       hero.AvailableBiElemSkillCharges, saved.ToBytes());
  }
};

TEST_F(HeroInRunsTest, NothingOfOneRunIsLeftInTheNext) {
  Enter("FountainRoom");
  EXPECT_TRUE(Managers::PlayerInputs->CanUseMainAction()) << "though nobody strikes in the hall";
  auto asHeCame = Bearing();
  auto& assets = Assets::Current();
  auto& loot = *CurrentPlayer()->Loot();
  loot.DevCheatEquipAffix(assets.Load<AffixConfig>("EmberRune"), 0, 0, 1);
  loot.DevCheatEquipPassive(assets.Load<PassiveConfig>("Pyromancy"));
  loot.DevCheatEquipBiElem(assets.Load<BiElemConfig>("Firedamp"));
  auto fighter = CurrentPlayerFighter();
  for (const char* status :
       {"Exposed", "Brittle", "Soaked", "Steadfast", "Ward", "GreyHeart", "SecondChance"})
    fighter->Statuses->ApplyStatus({.Caster = fighter, .Status = assets.Load<StatusCore>(status)});
  CurrentPlayer()->UseCharacterSkill({1, 0});
  Run(0.3);
  EXPECT_NE(Bearing(), asHeCame);

  Managers::Run->AbandonRun();
  Run(5);
  ASSERT_EQ(World::Current().CurrentScene(), "Hub");
  Enter("FountainRoom");
  EXPECT_EQ(Bearing(), asHeCame);
  EXPECT_TRUE(errors.empty()) << errors.front();
}

}  // namespace
}  // namespace game
