// Who goes down the stairs: each of them has a fight of his own.
#include <fmt/format.h>
#include <gmock/gmock.h>

#include "engine/input/input.h"
#include "engine/world.h"
#include "game/combat/skills/player_skills_data_table.h"
#include "game/combat/skills/skill_context.h"
#include "game/combat/skills/skill_core.h"
#include "game/combat/statuses/status_core.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_statuses_handler.h"
#include "game/fighters/movement/fighter_movement_handler.h"
#include "game/player/player_entity.h"
#include "game/player/player_loot_handler.h"
#include "game/player/player_manager.h"
#include "game/progression/character_progression_config.h"
#include "game/progression/guild_controller.h"
#include "game/progression/progression_manager.h"
#include "tests/game/player/hero_fixture.h"

namespace game {
namespace {

using namespace engine;

class HeroesTest : public HeroFixture {
 protected:
  void Become(const char* id) {
    auto& guild = *Managers::Progression->Guild;
    guild.EquipCharacter(guild.Characters.At(id), false);
    hero.Sequence->ClearSequence();
    hero.InitializeClassSequence(*guild.CurrentCharacter());
    Run(0.1);
  }
  void Equip(const std::string& skill) {
    for (int slot = 0; slot < std::ssize(hero.Sequence->Skills); ++slot)
      hero.Loot()->DevCheatEquipSkill(Assets::Current().Load<SkillCore>(skill), slot, 0);
  }
  static void HoldAttack(bool isHeld) {
    Input::Current().Set(Control::Named("Keyboard/Space"), {isHeld ? 1.f : 0.f, 0});
  }
};

TEST_F(HeroesTest, AHeldButtonGoesOnWhenAFightHasBegunMeanwhile) {
  auto target = Target({1.4f, 0});
  HoldAttack(true);
  Run(0.1);
  ASSERT_TRUE(fighter->CurrentlyUsedSkill);
  hero.StartRoutine(hero.PrepareForFight(true));
  Run(0.5);
  float before = target->CurrentHp();
  Run(1);
  HoldAttack(false);
  EXPECT_LT(target->CurrentHp(), before);
}

// What a skill deals to one enemy in a second, without luck: 24, 30 and 38 by rarity, less where it reaches
// many or does more than hurt.
TEST_F(HeroesTest, OwnSkillsAreWorthTheirRarity) {
  struct Case {
    const char *character, *skill;
    float least, most;
  };
  auto target = Target({1.4f, 0});
  Vec2 place = fighter->Owner().Position();
  for (const auto& [character, skill, least, most] :
       std::initializer_list<Case>{{"CharacterTeral", "CleaveSkill", 20, 30},
                                   {"CharacterTeral", "SecondHelpingSkill", 32, 50},
                                   {"CharacterSelwen", "SweepSkill", 17, 28},
                                   {"CharacterSelwen", "PuddleOfLightSkill", 18, 34},
                                   {"CharacterSelwen", "MothCallSkill", 25, 38},
                                   {"CharacterSelwen", "HighNoonSkill", 27, 42},
                                   {"CharacterBrannic", "SwingSkill", 18, 30},
                                   {"CharacterBrannic", "StompSkill", 14, 32},
                                   {"CharacterBrannic", "PealSkill", 22, 38},
                                   {"CharacterBrannic", "LastBellSkill", 24, 42}}) {
    SCOPED_TRACE(skill);
    Become(character);
    fighter->Attributes.OverrideAttributeValue(AttributeType::CritChance, 0);
    Equip(skill);
    fighter->Movement->TeleportToPosition(place);
    target->Statuses->RemoveAllStatuses();
    Run(3);  // what was called for the last one is over
    target->Attributes.SetCurrentAmount(AttributeType::Hp, Health);
    constexpr float Time = 12;
    HoldAttack(true);
    Run(Time);
    HoldAttack(false);
    float dealt = (Health - target->CurrentHp()) / Time;
    RecordProperty(skill, fmt::format("{:.1f}", dealt));
    fmt::print("{} {:.1f}\n", skill, dealt);
    EXPECT_GE(dealt, least);
    EXPECT_LE(dealt, most);
  }
  EXPECT_TRUE(errors.empty()) << errors.front();
}

// The number is that of a first mist. Later ones add to it.
TEST_F(HeroesTest, EmberMistDealsWhatItTells) {
  auto target = Target({1.4f, 0});
  Equip("EmberMistSkill");
  fighter->Attributes.OverrideAttributeValue(AttributeType::CritChance, 0);
  hero.UseCurrentSkill({1, 0});
  Run(0.9);
  EXPECT_THAT(hero.Sequence->Skills[0].SkillContext->GetDescription(fighter),
              testing::HasSubstr(fmt::format(">{}<", Health - target->CurrentHp())));
}

TEST_F(HeroesTest, IlkasLampPostShowsWhoStandsInItsLightAndWarmsHer) {
  Become("CharacterSelwen");
  fighter->Attributes.SetCurrentAmount(AttributeType::Hp, 50);
  EXPECT_EQ(hero.Sequence->Skills.size(), 3u);
  auto inside = Target({1.5f, 0}), outside = Target({-5, 0});
  hero.UseCharacterSkill({1, 0});
  Run(4);
  auto exposed = Assets::Current().Load<StatusCore>("Exposed");
  EXPECT_GE(inside->Statuses->GetStatusCurrentStacksAmount(*exposed), 3);
  EXPECT_EQ(outside->Statuses->GetStatusCurrentStacksAmount(*exposed), 0);
  EXPECT_EQ(hero.AvailableCharacterSkillCharges, 0);
  EXPECT_GE(fighter->CurrentHp(), 62);
  EXPECT_TRUE(errors.empty()) << errors.front();
}

TEST_F(HeroesTest, OttoIsHardToMoveAndNoBlowBreaksOffHisSwing) {
  Become("CharacterBrannic");
  ASSERT_EQ(hero.Sequence->Skills.size(), 2u);
  EXPECT_EQ(hero.Sequence->Skills[0].AffixSlots.size(), 2u);
  EXPECT_EQ(fighter->Attributes[AttributeType::KnockbackResistance], 75);
  hero.UseCurrentSkill({1, 0});
  Run(0.2);
  fighter->InterruptCurrentAction(false, false);
  EXPECT_TRUE(fighter->CurrentlyUsedSkill);
  Run(1.5);

  auto near = Target({2, 0});
  hero.UseCharacterSkill({1, 0});
  Run(0.4);
  EXPECT_TRUE(near->Statuses->IsStatusApplied(*Assets::Current().Load<StatusCore>("Dazed")));
  EXPECT_GT(fighter->Attributes.GetCurrentAmount(AttributeType::Shield), 0);
  EXPECT_TRUE(errors.empty()) << errors.front();
}

TEST_F(HeroesTest, WhoHoldsTheAttackStrikesWhoeverComesIntoReach) {
  Equip("LungeSkill");
  HoldAttack(true);
  Run(1);
  EXPECT_FALSE(fighter->CurrentlyUsedSkill);
  auto first = Target({3, 0});
  EXPECT_TRUE(fighter->CurrentlyUsedSkill);
  HoldAttack(false);
  Run(0.2);
  HoldAttack(true);  // early, and kept
  Run(0.05);
  first->ApplyDeath();
  Run(1);
  EXPECT_FALSE(fighter->CurrentlyUsedSkill);
  Target({3, 0});
  EXPECT_TRUE(fighter->CurrentlyUsedSkill);
  HoldAttack(false);
}

// Each blow calls the next one: after one that was broken off the player has to press again.
TEST_F(HeroesTest, WhoHoldsTheAttackStrikesOnUntilHeIsInterrupted) {
  HoldAttack(true);
  Run(3);
  ASSERT_TRUE(fighter->CurrentlyUsedSkill);
  fighter->InterruptCurrentAction(true, false);
  Run(0.5);
  EXPECT_FALSE(fighter->CurrentlyUsedSkill);
  HoldAttack(false);
  Run(0.1);
  HoldAttack(true);
  Run(0.1);
  EXPECT_TRUE(fighter->CurrentlyUsedSkill);
  HoldAttack(false);
  Run(1);
  EXPECT_FALSE(fighter->CurrentlyUsedSkill);
}

}  // namespace
}  // namespace game
