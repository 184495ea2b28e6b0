// What a blow does, from its raw number to the death that it may bring.
#include <gmock/gmock.h>

#include "engine/animation/tween.h"
#include "engine/drawing/world_text.h"
#include "game/combat/skills/skill_context.h"
#include "game/combat/skills/skill_core.h"
#include "game/combat/statuses/status_core.h"
#include "game/core/constants.h"
#include "game/core/pools/pooled_entities_manager.h"
#include "game/core/terms/color_themes.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/fighters/fighter_statuses_handler.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "tests/game/fighters/fighter_fixture.h"
#include "tests/game/run/test_run.h"

using namespace engine;
using namespace game;
using testing::ElementsAre;

namespace {

class HitsTest : public FighterTest {
 protected:
  HitsTest() {
    Add<PooledEntitiesManager>();
    fights = world.Instantiate(*assets.Load<SceneObject>("Fight")).Find<FightersManager>();
    player.AnalyticsName = "Hero";
    spitter.AnalyticsName = "Spitter";
    for (auto* fighter : {&player, &spitter}) GiveHp(*fighter);
    assets.AddJson("hits", R"({
      "TestBolt": {"components": [{"type": "SkillCore", "_analyticsName": "Bolt"}]},
      "Burning": {"components": [{"type": "StatusCore", "_id": "b", "_analyticsName": "Burning", "_school": "Combustion"}]},
      "Steaming": {"components": [{"type": "StatusCore", "_id": "s", "_school": "Water", "_secondarySchool": "Combustion"}]}
    })");
    skill = world.Instantiate(*assets.Load<SceneObject>("TestBolt")).Find<SkillCore>();
  }
  static void GiveHp(FighterEntity& fighter) {
    fighter.Attributes.OverrideAttributeValue(AttributeType::Hp, 1000);
  }
  static std::string Body() {
    return R"("children": [{"components": [{"type": "FighterStatusesHandler"}]}])";
  }

  // The skill gave somebody a status, and that is what hurts now; without one it is the skill.
  OriginPtr Origin(Ref<FighterEntity> caster, const char* status = "Burning") {
    std::vector<ContextPtr> contexts{
        std::make_shared<SkillContext>(caster, skill, 0, SkillType::WeaponSkill)};
    if (status)
      contexts.push_back(std::make_shared<StatusContext>(caster, caster, assets.Load<StatusCore>(status),
                                                         nullptr, 0, 1, 0.f));
    AttributesSnapshot attributes;
    attributes[AttributeType::CritDamage] = 150;
    return std::make_shared<EffectsOriginExtraData>(contexts, nullptr, attributes);
  }
  std::shared_ptr<HitDescription> Hit(FighterEntity& caster, FighterEntity& target, int amount) {
    auto hit = std::make_shared<HitDescription>();
    hit->Caster = &caster;
    hit->Target = &target;
    hit->DamagesAmount = amount;
    hit->Origin = Origin(&caster);
    return hit;
  }
  void Strike(FighterEntity& caster, FighterEntity& target, int amount) {
    fights->HitFighter(Hit(caster, target, amount));
  }

  FighterEntity& player = AddFighter(FighterTeam::Player, {}, Body());
  FighterEntity& spitter = AddFighter(FighterTeam::Enemy, {1, 0}, Body());
  Ref<FightersManager> fights;
  Ref<SkillCore> skill;
};

TEST_F(HitsTest, DamageFollowsFromTheBlowAndItsTarget) {
  TestRun run;
  struct Case {
    const char* what;
    int amount;
    DamageType type;
    float defense;
    bool isCritical;
    float shield;
    int damage, healthPart;
    bool byEnemy = false;
  };
  using enum DamageType;
  const Case cases[] = {
      {"defense halves", 100, Physical, 200, false, 0, 50, 50},
      {"hardly any", 5, Physical, 10, false, 0, 50, 50},
      {"its school hurts more", 100, Magical, 100, false, 0, 150, 150},
      {"a critical hit", 25, Physical, 100, true, 0, 38, 38},
      {"halves go to the even number", 15, Physical, 100, true, 0, 22, 22},
      {"through the shield", 50, Physical, 100, false, 30, 50, 20},
      {"the shield holds", 50, Physical, 100, false, 80, 50, -30},
      {"the run decides", 50, Physical, 50, false, 0, 14, 14, true},
  };
  run.Make(R"("_overrideEnemyDamage": true, "overriddenEnemyDamage": 7)");
  for (const auto& [what, amount, type, defense, isCritical, shield, damage, healthPart, byEnemy] : cases) {
    SCOPED_TRACE(what);
    auto& target = AddFighter(byEnemy ? FighterTeam::Player : FighterTeam::Enemy);
    GiveHp(target);
    target.Attributes.OverrideAttributeValue(AttributeType::Defense, defense);
    target.Attributes.SetCurrentAmount(AttributeType::Shield, shield);
    target.SchoolAdditionalMagicalDamageReceived[School::Combustion] = 0.5f;

    std::vector<int> heard;
    target.OnDamageReceived +=
        {&world, [&](const LandedDamage& landed) { heard = {landed.Damage, landed.HealthPart}; }};
    auto hit = Hit(byEnemy ? spitter : player, target, amount);
    hit->DamageType = type;
    hit->IsCriticalHit = isCritical;
    run.RunStats = {};
    fights->HitFighter(hit);
    EXPECT_EQ(hit->DamagesAmount, damage);
    EXPECT_THAT(heard, ElementsAre(damage, healthPart));
    EXPECT_EQ(target.CurrentHp(), 1000 - std::max(0, healthPart));
    EXPECT_EQ(target.Attributes.GetCurrentAmount(AttributeType::Shield), std::max(0.f, shield - damage));
    EXPECT_THAT(run.Counted(), ElementsAre(byEnemy ? "Spitter 14" : "Skill Bolt " + std::to_string(damage)));
  }
  EXPECT_TRUE(skill->TriggeredCrit);
}

TEST_F(HitsTest, ABlowBeyondAllNumbersKills) {
  spitter.PhysicalDamageReceivedMultiplier = std::numeric_limits<float>::infinity();
  auto hit = Hit(player, spitter, 1);
  hit->DamageType = DamageType::Physical;
  fights->HitFighter(hit);
  EXPECT_EQ(hit->DamagesAmount, std::numeric_limits<int>::max());
  EXPECT_TRUE(spitter.IsDead());
}

TEST_F(HitsTest, ImmunityToDamageIsNotImmunityToBlows) {
  TestRun run;
  int hits = 0, skillHits = 0;
  spitter.OnHitReceived += {&world, [&](const ReceivedHit&) { ++hits; }};
  skill->OnSkillHitBehaviour += {&world, [&](auto, auto, const auto&, const auto&) { ++skillHits; }};

  spitter.HarmAuthorizer.GrantHarmImmunity(FighterHarmType::Damage);
  Strike(player, spitter, 10);
  EXPECT_EQ(spitter.CurrentHp(), spitter.MaxHp());
  EXPECT_EQ(run.Counted().size(), 1u);
  EXPECT_EQ(skillHits, 1);

  spitter.HarmAuthorizer.GrantHarmImmunity(FighterHarmType::Hit);
  Strike(player, spitter, 10);
  EXPECT_EQ(hits, 2);
  EXPECT_EQ(skillHits, 1);
}

TEST_F(HitsTest, ABlowStaggersOnceTheShieldIsGone) {
  int interruptions = 0;
  spitter.CurrentActionInterrupter += {&world, [&] { ++interruptions; }};
  spitter.Attributes.SetCurrentAmount(AttributeType::Shield, 15);
  auto canCast = [this] { return spitter.ActionsAuthorizer.CanPerform(FighterActionType::Cast); };
  auto strike = [this] {
    auto hit = Hit(player, spitter, 10);
    hit->HitstunPreset = &HitstunPreset::Medium;
    fights->HitFighter(hit);
  };
  strike();
  EXPECT_TRUE(canCast());
  strike();
  EXPECT_EQ(interruptions, 1);
  EXPECT_FALSE(canCast());
  EXPECT_FALSE(spitter.ActionsAuthorizer.CanPerform(FighterActionType::Move));
  RunFor(0.6);
  EXPECT_FALSE(canCast());
  RunFor(0.3);
  EXPECT_TRUE(canCast());

  spitter.Attributes.OverrideAttributeValue(AttributeType::HitstunCastBlockResistance, 100);
  strike();
  EXPECT_TRUE(canCast());
  EXPECT_FALSE(spitter.ActionsAuthorizer.CanPerform(FighterActionType::Move));
}

TEST_F(HitsTest, AfterABlowNothingHurtsForAWhile) {
  spitter.Attributes.OverrideAttributeValue(AttributeType::InvFrameTimeOnHit, 1);
  auto isSafe = [this] { return !spitter.HarmAuthorizer.CanReceive(FighterHarmType::Hit); };
  Strike(player, spitter, 1);
  EXPECT_TRUE(isSafe());
  RunFor(0.5);
  spitter.HarmAuthorizer.Reset();
  spitter.HarmAuthorizer.GrantHarmImmunity(FighterHarmType::Hit);  // by a status
  RunFor(1);
  EXPECT_TRUE(isSafe()) << "that was somebody else's";
  spitter.HarmAuthorizer.Reset();

  Strike(player, spitter, 1);
  spitter.Owner().SetActive(false);
  spitter.Owner().SetActive(true);
  EXPECT_FALSE(isSafe()) << "and is not left behind";
}

TEST_F(HitsTest, WhatLowersDamageGoesWithItsOwner) {
  auto& armour = world.Add("armour");
  spitter.ModifyDamageReceivedFunctions = {{&armour, [](int damage) { return damage / 2; }},
                                           {&armour, [](int damage) { return damage - 5; }}};
  Strike(player, spitter, 20);
  EXPECT_EQ(spitter.MaxHp() - spitter.CurrentHp(), 5);
  world.Destroy(armour);
  RunFor(0.1);
  Strike(player, spitter, 20);
  EXPECT_EQ(spitter.MaxHp() - spitter.CurrentHp(), 25);
}

TEST_F(HitsTest, OneDeathHoweverManyBlowsMeet) {
  fights->RegisterFighter(spitter);
  int deaths = 0;
  spitter.OnDeath += {&world, [&] { ++deaths; }};
  bool strikesBack = true;
  spitter.OnDamageReceived += {&world, [&](const LandedDamage&) {
                                 if (std::exchange(strikesBack, false))
                                   fights->DealDamagesToFighter({.Target = &spitter, .Amount = 10000});
                               }};
  Strike(player, spitter, 10);
  EXPECT_TRUE(spitter.IsDead());
  EXPECT_TRUE(fights->Fighters().empty());
  RunFor(0.2);
  EXPECT_EQ(deaths, 1);
}

TEST_F(HitsTest, HarmGoesOnWhenItsCasterIsGone) {
  TestRun run;
  auto burning = Origin(&spitter);
  world.Destroy(spitter.Owner());
  RunFor(0.1);
  fights->DealDamagesToFighter({.Target = &player, .Amount = 3, .Origin = burning, .CanCrit = true});
  fights->DealDamagesToFighter({.Target = &player, .Amount = 3, .CanCrit = true});  // nobody's at all
  EXPECT_EQ(player.MaxHp() - player.CurrentHp(), 6);
  EXPECT_THAT(run.Counted(), ElementsAre("Spitter 3"));
}

TEST_F(HitsTest, ItsNumberHasTheColorOfWhatHurt) {
  Tweens tweens;
  auto& floor = world.Instantiate(*assets.Load<SceneObject>("FightFloor"));
  world.Instantiate(*assets.Load<SceneObject>("FloatingTexts"));
  const auto& themes = Constants::ColorThemes();
  auto light = [&](School school) { return themes.ThemeOf(school).PrimaryLight; };
  struct Case {
    FighterEntity& caster;
    const char* status;
    Color color;
    std::optional<Color> lowerColor = {};
  };
  const Case cases[] = {
      {player, nullptr, themes.PlayerBasicDamageColor},
      {player, "Burning", light(School::Combustion)},
      {player, "Steaming", light(School::Water), light(School::Combustion)},
      {spitter, nullptr, themes.EnemyDamageColor},
      {spitter, "Burning", themes.EnemyDamageColor},
  };
  auto isSame = [](Color a, Color b) { return a.r == b.r && a.g == b.g && a.b == b.b; };  // it fades
  int amount = 10;
  for (const auto& [caster, status, color, lowerColor] : cases) {
    SCOPED_TRACE(++amount);
    fights->DealDamagesToFighter({.Target = &AddFighter(FighterTeam::Neutral),
                                  .Amount = amount,
                                  .Origin = Origin(&caster, status),
                                  .DamageType = DamageType::Physical});
    RunFor(0.05, 0.05);
    auto texts = floor.FindAll<WorldText>();
    auto text = std::ranges::find(texts, std::to_string(amount), &WorldText::Text);
    ASSERT_NE(text, texts.end());
    EXPECT_TRUE(isSame((*text)->Color, color));
    ASSERT_EQ((*text)->LowerColor.has_value(), lowerColor.has_value());
    if (lowerColor) EXPECT_TRUE(isSame(*(*text)->LowerColor, *lowerColor));
  }
}

class PlayersDeathTest : public HitsTest {
 protected:
  PlayersDeathTest() {
    assets.AddJson("player", R"({"TestHero": {"components": [{"type": "FighterEntity", "Team": "Player"},
      {"type": "PlayerEntity"}, {"type": "PlayerManager", "_player": "."}]}})");
    hero = world.Instantiate(*assets.Load<SceneObject>("TestHero")).Find<FighterEntity>();
    GiveHp(*hero);
  }
  Ref<FighterEntity> hero;
};

TEST_F(PlayersDeathTest, SomeRunsDoNotLetThePlayerDie) {
  TestRun run;
  run.Make(R"("_preventDeath": true)");
  Strike(spitter, *hero, 10000);
  EXPECT_FALSE(hero->IsDead());
  EXPECT_EQ(hero->CurrentHp(), 1);
}

}  // namespace
