// What the player fights with, as others see it: whoever is struck, and whoever reads a crash report.
#include <gmock/gmock.h>

#include <fstream>
#include <nlohmann/json.hpp>

#include "engine/log.h"
#include "engine/physics/collider.h"
#include "game/combat/runes/affix_core.h"
#include "game/combat/runes/bi_elem_skill_core.h"
#include "game/combat/runes/passive_config.h"
#include "game/combat/skills/skill_core.h"
#include "game/combat/statuses/status_core.h"
#include "game/fighters/fighter_statuses_handler.h"
#include "game/fighters/movement/fighter_direction_handler.h"
#include "game/fighters/movement/fighter_movement_handler.h"
#include "game/pets_and_trees/pet_skin_config.h"
#include "game/player/player_collision_trigger.h"
#include "game/player/player_loot_handler.h"
#include "game/player/randomized_player_sequence_handler.h"
#include "game/progression/character_progression_config.h"
#include "game/progression/guild_controller.h"
#include "game/run/upgrades/run_bonus_controllers.h"
#include "game/save/run_records.h"
#include "tests/game/player/hero_fixture.h"

namespace game {
namespace {

using namespace engine;

class SequenceTest : public HeroFixture {
 protected:
  void EquipSkill(int slot, const char* key) {
    hero.Loot()->DevCheatEquipSkill(Assets::Current().Load<SkillCore>(key), slot, 0);
  }
  void EquipRune(int slot, const char* key) {
    hero.Loot()->DevCheatEquipAffix(Assets::Current().Load<AffixConfig>(key), slot, 0, 0);
  }
  std::string Casting() const {
    return fighter->CurrentlyUsedSkill ? fighter->CurrentlyUsedSkill->Id() : std::string();
  }
};

TEST_F(SequenceTest, ARuneWorksOnWhateverSkillStandsInItsPlace) {
  auto target = Target({1.4f, 0});
  auto burns = [&] {
    target->Statuses->RemoveAllStatuses();
    hero.UpdatePlayerSequenceIndex(0, false);
    hero.UseCurrentSkill({1, 0});
    Run(1.5);
    return target->Statuses->IsStatusApplied(*Assets::Current().Load<StatusCore>("Burn"));
  };
  hero.Sequence->UnequipSkill(0, true);
  EquipRune(0, "EmberRune");
  EXPECT_EQ(hero.SequenceCurrentIndex, 1);
  EquipSkill(0, "BoltSkill");
  EXPECT_EQ(hero.SequenceCurrentIndex, 0);
  EXPECT_TRUE(burns());
  EquipSkill(0, "CleaveSkill");
  EXPECT_TRUE(burns());
  hero.Sequence->InitializeFromSavedState(hero.Sequence->ToSerializable(), true);
  EXPECT_TRUE(burns());
  hero.Sequence->EquipAffix(0, 0, nullptr);
  EXPECT_FALSE(burns());
  EXPECT_EQ(errors, std::vector<std::string>());
}

// Its share of the health is so small that a whole number would tell of a third more.
TEST_F(SequenceTest, ARivetGivesTheShieldThatItsCardTells) {
  Target({1.4f, 0});
  EquipSkill(0, "CleaveSkill");
  EquipRune(0, "RivetRune");
  auto rune = hero.Sequence->Skills[0].AffixSlots[0].AffixContext;
  for (int level : {0, 1}) {
    rune->SetScalingLevel(level);
    fighter->Statuses->RemoveAllStatuses();
    hero.UpdatePlayerSequenceIndex(0, false);
    hero.UseCurrentSkill({1, 0});
    Run(1);
    float shield = fighter->Attributes.GetCurrentAmount(AttributeType::Shield) / fighter->MaxHp();
    EXPECT_THAT(rune->GetDescription(fighter), testing::HasSubstr(fmt::format(">{:g}%<", 100 * shield)));
  }
}

TEST_F(SequenceTest, GearRaisesWhatARuneDoesOnCastAlsoWithAnotherSkill) {
  auto target = Target({1.4f, 0});
  fighter->Attributes.OverrideAttributeValue(AttributeType::CritChance, 0);
  fighter->Attributes.OverrideAttributeValue(AttributeType::MagicDamage, 1000);
  auto damage = [&] {
    target->Attributes.SetCurrentAmount(AttributeType::Hp, Health);
    hero.UpdatePlayerSequenceIndex(0, false);
    hero.UseCurrentSkill({1, 0});
    Run(1);
    return Health - target->CurrentHp();
  };
  EquipSkill(0, "CleaveSkill");
  EquipRune(0, "StarRune");
  float bare = damage();
  hero.Sequence->EquipAffix(0, 0, nullptr);
  fighter->Statuses->ApplyStatus(
      {.Caster = fighter, .Status = Assets::Current().Load<StatusCore>("ConjurerSet"), .ScalingLevel = 1});
  EquipRune(0, "StarRune");
  float raised = damage();
  EXPECT_GT(raised, bare);
  EquipSkill(0, "CleaveSkill");
  EXPECT_EQ(damage(), raised);
}

TEST_F(SequenceTest, OnlyTheLastTwoDiscardedSkillsAreRemembered) {
  for (const char* skill : {"BoltSkill", "FanSkill", "LungeSkill", "CleaveSkill"}) EquipSkill(0, skill);
  EXPECT_EQ(hero.Sequence->RecentlyDiscardedSkills, (std::deque<std::string>{"Fan", "Lunge"}));
}

// The player waits in his own time, however slow the game is.
TEST_F(SequenceTest, AnEarlyPressIsKeptForMomentsOfRealTime) {
  EquipSkill(0, "BoltSkill");
  EquipSkill(1, "FanSkill");
  for (bool isSlow : {false, true}) {
    hero.UpdatePlayerSequenceIndex(0, false);
    hero.UseCurrentSkill({1, 0});
    Run(0.2);
    ASSERT_EQ(Casting(), "Bolt");
    GameClock.scale = isSlow ? 0.2 : 1;
    hero.UseCurrentSkill({1, 0});
    for (int i = 0; i < 600 && Casting() == "Bolt"; ++i) Run(1 / 60.0);
    EXPECT_EQ(Casting(), isSlow ? "" : "Fan");
    GameClock.scale = 1;
    Run(1.5);
  }
}

TEST_F(SequenceTest, AHeldAttackOutlivesABlowButNoStagger) {
  Target({1.4f, 0});
  auto isStriking = [&] {
    for (int i = 0; i < 60 && Casting().empty(); ++i) Run(1 / 60.0);
    return !Casting().empty();
  };
  Input::Current().Set(Control::Named("Keyboard/Space"), {1, 0});
  ASSERT_TRUE(isStriking());
  fighter->ActionsAuthorizer.AddActionBlockers(ActionBlockerOrigin::External, {FighterActionType::Cast});
  for (int i = 0; i < 120 && !Casting().empty(); ++i) Run(1 / 60.0);
  fighter->ActionsAuthorizer.ResetAllActionBlockers(ActionBlockerOrigin::External);
  EXPECT_TRUE(isStriking());
  fighter->Halt();
  EXPECT_FALSE(isStriking()) << "that asks for a new press";
}

TEST_F(SequenceTest, WhoeverStandsStillStrikesTheMarkedEnemy) {
  EquipSkill(0, "BoltSkill");
  auto ahead = Target({2, 0}), marked = Target({-2, 0});
  Press(Control::Named("Keyboard/A"), 0.1);
  fighter->Direction->LookInDirection({1, 0}, true);
  Run(0.1);
  Press(Control::Named("Keyboard/Space"));
  Run(1);
  EXPECT_LT(marked->CurrentHp(), Health);
  EXPECT_EQ(ahead->CurrentHp(), Health);
}

TEST_F(SequenceTest, AuroraGivesTheAbilityAChargeAboveAllOthers) {
  Target({2, 0});
  hero.Loot()->DevCheatEquipBiElem(Assets::Current().Load<BiElemConfig>("Aurora"));
  int charges = hero.AvailableCharacterSkillCharges;
  hero.UseCurrentSkill({1, 0});
  hero.UseBiElemSkill({1, 0});
  EXPECT_EQ(Casting(), "Aurora");
  EXPECT_EQ(hero.SequenceCurrentIndex, 1) << "it broke off the blow";
  hero.UseBiElemSkill({1, 0});
  Run(1.5);
  EXPECT_EQ(hero.AvailableCharacterSkillCharges, charges + 1);
  EXPECT_EQ(hero.AvailableBiElemSkillCharges, 0);
  Run(11);
  EXPECT_EQ(hero.AvailableBiElemSkillCharges, 0);
  Run(2);
  EXPECT_EQ(hero.AvailableBiElemSkillCharges, 1);
  EXPECT_EQ(hero.AvailableCharacterSkillCharges, charges + 1);
}

// To one enemy: as much as four casts of a simple skill, or less where it reaches many, protects or holds.
TEST_F(SequenceTest, EverySkillOfTwoSchoolsIsWorthItsWait) {
  auto target = Target({1.2f, 0});
  fighter->Attributes.OverrideAttributeValue(AttributeType::CritChance, 0);
  for (const auto& config : Managers::Player->PlayerBiElemConfigs()->BiElemConfigs()) {
    SCOPED_TRACE(config->Id());
    auto damageWith = [&](float runeDamage) {
      fighter->Attributes.OverrideAttributeValue(AttributeType::MagicDamage, runeDamage);
      target->Statuses->RemoveAllStatuses();
      target->Attributes.SetCurrentAmount(AttributeType::Hp, Health);
      hero.Loot()->DevCheatEquipBiElem(config);
      hero.UseBiElemSkill({1, 0});
      EXPECT_EQ(Casting(), config->Id());
      Run(8);
      return Health - target->CurrentHp();
    };
    float damage = damageWith(100);
    EXPECT_GE(damage, 18);
    EXPECT_LE(damage, 75);
    EXPECT_GT(damageWith(200), 1.5f * damage);
  }
  EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(SequenceTest, InARunOfSurprisesARuneAndABetterPlaceServeAllSkillsThere) {
  Target({2, 0});
  auto volley = Assets::Current().Load<StatusCore>("Volley");
  hero.Sequence->ClearSequence();
  auto sequence = std::make_shared<RandomizedPlayerSequenceHandler>(hero);
  hero.Sequence = sequence;
  hero.InitializeClassSequence(*Managers::Progression->Guild->CurrentCharacter());
  EquipRune(1, "OrbitRune");
  auto better = NewRunBonus<RunBonusSkillSlotUpgradeController>(RarityBaseEnum::Common);
  better->SkillIndex = 2;
  hero.CurrentRunBonuses.push_back(better);
  hero.Sequence->UpdateSkillLevel(2);
  for (bool isResumed : {false, true}) {
    if (isResumed) hero.Sequence->InitializeFromSavedState(hero.Sequence->ToSerializable(), true);
    for (int slot = 0; slot < 3; ++slot)
      for (const auto& skill : sequence->RandomSkillContexts[slot]) {
        SCOPED_TRACE(skill->Skill->Id());
        fighter->Statuses->RemoveStatus(*volley);
        ASSERT_TRUE(skill->Skill->Cast());
        EXPECT_EQ(fighter->Statuses->IsStatusApplied(*volley), slot == 1);
        EXPECT_EQ(skill->ScalingLevel(), slot == 2);
        fighter->Halt();
      }
  }
  // What he has put there by hand stays alone, also when the run is resumed.
  EquipSkill(1, "NovaSkill");
  hero.Sequence->InitializeFromSavedState(hero.Sequence->ToSerializable(), true);
  EXPECT_GT(sequence->RandomSkillContexts[0].size(), 1);
  ASSERT_EQ(sequence->RandomSkillContexts[1].size(), 1);
  EXPECT_EQ(sequence->Skills[1].SkillContext->Skill->Id(), "Nova");
  fighter->Statuses->RemoveStatus(*volley);
  ASSERT_TRUE(sequence->Skills[1].SkillContext->Skill->Cast());
  EXPECT_TRUE(fighter->Statuses->IsStatusApplied(*volley));
  EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(SequenceTest, ACrashReportTellsWhatThePlayerFoughtWith) {
  EquipSkill(0, "BoltSkill");
  EquipRune(0, "EmberRune");
  hero.Sequence->UnequipSkill(1, true);
  hero.Sequence->ApplyPassive(0, Assets::Current().Load<PassiveConfig>("Pyromancy"));
  hero.UseCurrentSkill({1, 0});
  Log::Error("it broke");
  std::string line, last;
  for (std::ifstream file(Folder() / "crash.log"); std::getline(file, line);) last = line;
  auto keys = nlohmann::json::parse(last).at("keys");
  EXPECT_EQ(keys["Last skill used"], "BoltSkill");
  EXPECT_EQ(
      keys["Current sequence"],
      "Skill Bolt with Affixes: EmberRune | Skill Empty with Affixes: Empty | Skill Cleave with Affixes: "
      "Empty | Passives: Pyromancy, Empty, Empty BiElem: Empty");
}

TEST_F(SequenceTest, AnAreaForThePlayerHearsNobodyElse) {
  struct Area {
    PlayerCollisionTrigger* Trigger;
    int Entered = 0, Left = 0;
  } once, often;
  Vec2 outside = fighter->Owner().Position(), inside = outside + Vec2{2, 0};
  for (auto* area : {&once, &often}) {
    auto& object = Show(std::string(R"({"layer": "PlayerTrigger", "components": [
      {"type": "CircleCollider", "IsTrigger": true, "Radius": 0.5}, {"type": "PlayerCollisionTrigger", "_canBeRepeated": )") +
                        (area == &often ? "true}]}" : "false}]}"));
    object.SetParent(nullptr);
    object.SetPosition(inside);
    area->Trigger = &object.Get<PlayerCollisionTrigger>();
    area->Trigger->OnTriggerEnterBehaviour += {&listener, [area] { ++area->Entered; }};
    area->Trigger->OnTriggerExitBehaviour += {&listener, [area] { ++area->Left; }};
  }
  Managers::Player->EquipFollowerPet(Assets::Current().Load<PetSkinConfig>("WickSkin"), inside - outside,
                                     false);
  Run(0.1);
  EXPECT_EQ(once.Entered + often.Entered, 0);
  for (int visit = 0; visit < 3; ++visit)
    for (Vec2 place : {inside, outside}) {
      fighter->Movement->TeleportToPosition(place);
      Run(0.1);
    }
  EXPECT_EQ(once.Entered, 1);
  EXPECT_EQ(often.Entered, 3);
  EXPECT_EQ(often.Left, 3);
}

}  // namespace
}  // namespace game
