// What becomes of a status, and of what it did, when it ends, runs out or loses a part of its stacks.
#include <gmock/gmock.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <functional>
#include <limits>
#include <map>
#include <nlohmann/json.hpp>
#include <set>

#include "engine/app/app.h"
#include "engine/content_check.h"
#include "engine/template.h"
#include "game/combat/statuses/status_effect.h"
#include "game/fighters/feedback/fx_particle.h"
#include "tests/game/combat/status_holders_fixture.h"
#include "tests/game/run/test_run.h"

using namespace engine;
using namespace game;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// Remembers the chain that led to it.
class ChainReader : public StatusEffect {
 public:
  AUTHORED(StatusEffect)
  void ApplyEffect(Ref<FighterEntity>, const StatusContextPtr&, const OriginPtr& origin) override {
    ++Applications;
    Length = origin->ApplierContexts.size();
  }
  static inline int Applications;
  static inline size_t Length;
};
REGISTER_TYPE(ChainReader);

class StatusEndsTest : public StatusHoldersTest {
 protected:
  float Shield(const FighterEntity& fighter) const {
    return fighter.Attributes.GetCurrentAmount(AttributeType::Shield);
  }
  bool CanMove() const { return hero.ActionsAuthorizer.CanPerform(FighterActionType::Move); }
};

constexpr char AtStart[] = R"({"type": "ApplyAtStartStatusBehaviour"}, )";

TEST_F(StatusEndsTest, ThereIsOnlyOneOfEachHoweverOftenItsEndGivesIt) {
  int made = 0;
  for (const char* refresh : {"RefreshWithBest", "Replace", "ParallelStacking"}) {
    SCOPED_TRACE(refresh);
    std::string itself =
        R"({"type": "ApplyStatusStatusEffect", "_statusToApply": {"_statusReference": "Reaction)" +
        std::to_string(++made) + "\"}}";
    auto status = Status(R"({"type": "ApplyOnStatusRemovalStatusBehaviour"}, )" + itself + ", " + itself,
                         R"(, "_duration": 1, "RefreshBehaviour": ")" + std::string(refresh) + "\"");
    for (int i = 0; i < 5; ++i) hero.Statuses->ApplyStatus({.Status = status});
    EXPECT_EQ(hero.Statuses->AppliedStatuses().size(), 1u);
    RunFor(3.3);
    ASSERT_EQ(hero.Statuses->AppliedStatuses().size(), 1u);
    world.Destroy(hero.Statuses->AppliedStatuses().front()->Status->Owner());
    RunFor(0.1);
    hero.Statuses->RemoveAllStatuses();
    EXPECT_TRUE(hero.Statuses->AppliedStatuses().empty());
  }
}

TEST_F(StatusEndsTest, StatusesThatRenewEachOtherDontGrow) {
  ChainReader::Applications = 0;
  auto status = Status(R"({"type": "ApplyOnStatusRemovalStatusBehaviour"}, {"type": "ChainReader"},
      {"type": "ApplyStatusStatusEffect", "_statusToApply": {"_statusReference": "Reaction1"}})",
                       R"(, "_duration": 0.1)");
  auto skill = std::make_shared<TestContext>(4);
  hero.Statuses->ApplyStatus(
      {.Status = status, .Origin = std::make_shared<EffectsOriginExtraData>(std::vector<ContextPtr>{skill})});
  RunFor(3);
  EXPECT_GT(ChainReader::Applications, 10);
  EXPECT_EQ(ChainReader::Length, 2u) << "who began it, and the last";
  EXPECT_EQ(&hero.Statuses->AppliedStatuses().front()->OriginApplierContext(), skill.get());
}

TEST_F(StatusEndsTest, ABombGoesOffWithAllItsStacksAlsoWhenItsTimeIsOver) {
  auto bomb = Status(
      R"({"type": "ApplyOnStatusRemovalStatusBehaviour", "_condition": "StackAmount", "_status": "@Reaction1",
      "_minStackAmount": 2, "_maxStackAmount": 2}, {"type": "DealDamageStatusEffect", "_damageAmount": {"_value": 10}})",
      R"(, "_duration": 1)");
  for (bool isDefused : {false, true}) {
    foe.Attributes.SetCurrentAmount(AttributeType::Hp, 100);
    foe.Statuses->ApplyStatus({.Caster = &hero, .Status = bomb, .Stacks = 2});
    if (isDefused) foe.Statuses->RemoveStatusStacks(*bomb, 2, DamageChannel::BasicDamage);
    RunFor(1.2);
    EXPECT_FALSE(foe.Statuses->IsStatusApplied(*bomb));
    EXPECT_EQ(foe.CurrentHp(), isDefused ? 100 : 80);
  }
}

TEST_F(StatusEndsTest, WhoLosesStacksLosesTheirPartOfTheEffect) {
  auto weakness =
      Status(std::string(AtStart) +
                 R"({"type": "IncreaseDamageTakenBasedOnStacksStatusEffect", "_damageIncreasePerStack": 10})",
             R"(, "RefreshBehaviour": "ParallelStacking")");
  auto refreshed = Status(R"({"type": "ApplyOnStatusRefreshStatusBehaviour"}, {"type": "HealStatusEffect",
      "_healingAmount": {"_value": 7}})",
                          R"(, "RefreshBehaviour": "ParallelStacking")");
  foe.Attributes.SetCurrentAmount(AttributeType::Hp, 50);
  for (const auto& status : {weakness, refreshed}) {
    foe.Statuses->ApplyStatusWithSetDuration({.Status = status, .Stacks = 4}, 9);
    foe.Statuses->ApplyStatusWithSetDuration({.Status = status, .Stacks = 2}, 1);
    foe.Statuses->RemoveStatusStacks(*status, 1, DamageChannel::BasicDamage);
  }
  EXPECT_NEAR(foe.MagicalDamageReceivedMultiplier, 1.5, 1e-4);
  RunFor(1.2);
  EXPECT_NEAR(foe.MagicalDamageReceivedMultiplier, 1.3, 1e-4) << "those of the second application ran out";
  EXPECT_EQ(foe.CurrentHp(), 57) << "to lose stacks is no refresh";
}

TEST_F(StatusEndsTest, NobodyIsFreedByTheEndOfWhatAResetFreedAlready) {
  auto rooted = Status(std::string(AtStart) +
                       R"({"type": "AddActionBlockerStatusEffect", "_actionBlockers": ["Move"]})"),
       dazed = Status(std::string(AtStart) +
                      R"({"type": "AddActionBlockerStatusEffect", "_actionBlockers": ["Move", "Cast"]})");
  hero.Statuses->ApplyStatusWithSetDuration({.Status = rooted}, 1);
  hero.ActionsAuthorizer.ResetAllActionBlockers(ActionBlockerOrigin::All);  // as when the player rises again
  EXPECT_TRUE(CanMove());
  hero.Statuses->ApplyStatusWithSetDuration({.Status = dazed}, 3);
  RunFor(1.5);
  EXPECT_FALSE(CanMove());
  RunFor(2);
  EXPECT_TRUE(CanMove());
}

TEST_F(StatusEndsTest, TheRunForgetsWhatAVanishedBodyGaveIt) {
  TestRun run;
  foe.Statuses->ApplyStatus(
      {.Status = Status(std::string(AtStart) + R"({"type": "AddEnemyGlobalStatusStatusEffect",
      "_statusToApply": {"_statusReference": "Burn"}})")});
  EXPECT_EQ(run.EnemyStatuses.size(), 1u);
  foe.ApplyDeath();
  foe.Owner().SetActive(false);
  world.Destroy(foe.Owner());
  RunFor(0.1);
  EXPECT_TRUE(run.EnemyStatuses.empty());
}

TEST_F(StatusEndsTest, WhatAnyDamageLeftEndsWithTheStatus) {
  auto strength = Status(R"({"type": "ApplyOnDamageDealtStatusBehaviour", "_damageSource": "AllDamage"},
      {"type": "ModifyAttributeStatusEffect", "_attribute": "PhysicalDamage", "_value": {"_value": 10}},
      {"type": "AddShieldStatusEffect", "_hpPercentageAsShield": {"_value": 5}, "_removeShieldOnStatusEnd": true})");
  hero.Statuses->ApplyStatus({.Status = strength});
  Hurt(foe, 1, &hero);
  Hurt(foe, 1, &hero);
  EXPECT_EQ(hero.Attributes[AttributeType::PhysicalDamage], 110);
  EXPECT_EQ(Shield(hero), 10);
  hero.Statuses->RemoveStatus(*strength);
  EXPECT_EQ(hero.Attributes[AttributeType::PhysicalDamage], 100);
  EXPECT_EQ(Shield(hero), 0);
}

TEST_F(StatusEndsTest, EachShieldIsTakenFromWhomItWasGivenTo) {
  struct Case {
    const char* behaviour;
    const char* cap;
    float given, left;  // of the foe, who had a shield of 3 before
  };
  const Case cases[] = {
      {R"("ApplyOverTimeStatusBehaviour", "_tickDelay": {"_value": 1})", "false", 33, 3},
      {R"("ApplyOverTimeStatusBehaviour", "_tickDelay": {"_value": 1})", "true", 10, 0},
      {R"("ApplyOnDamageReceivedStatusBehaviour", "_effectsTarget": "DamageDealer", "_damageTypes": ["Magical"],
          "_damageChannels": ["BasicDamage"])",
       "false", 3, 3},
  };
  for (const auto& [behaviour, cap, given, left] : cases) {
    SCOPED_TRACE(behaviour);
    foe.Attributes.SetCurrentAmount(AttributeType::Shield, 3);
    auto status = Status(R"({"type": )" + std::string(behaviour) + R"(}, {"type": "AddShieldStatusEffect",
        "_hpPercentageAsShield": {"_value": 10}, "_removeShieldOnStatusEnd": true, "_capMaxShield": )" +
                         cap + "}");
    foe.Statuses->ApplyStatus({.Status = status});
    RunFor(3.2);
    EXPECT_NEAR(Shield(foe), given, 1e-3);
    Hurt(foe, 0, &hero);
    foe.Statuses->RemoveStatus(*status);
    EXPECT_NEAR(Shield(foe), left, 1e-3);
    EXPECT_EQ(Shield(hero), 0);
  }
}

TEST_F(StatusEndsTest, NoNumberOfStacksIsTooMuch) {
  int most = std::numeric_limits<int>::max();
  struct Case {
    const char* refresh;
    int stacks;
  };
  for (const auto& [refresh, stacks] :
       {Case{"RefreshWithBestAndAddStacks", 9}, Case{"ParallelStacking", most}}) {
    auto status =
        Status(R"({"type": "ApplyAtStartStatusBehaviour"})",
               R"(, "MaxStackAmount": {"_value": 9}, "RefreshBehaviour": ")" + std::string(refresh) + "\"");
    for (int i = 0; i < 2; ++i) hero.Statuses->ApplyStatus({.Status = status, .Stacks = most});
    EXPECT_EQ(hero.Statuses->GetStatusCurrentStacksAmount(*status), stacks);
  }
}

TEST_F(StatusEndsTest, WhoseStatusesLastNoTimeGivesNone) {
  auto status = Status(R"({"type": "ApplyAtStartStatusBehaviour"})",
                       R"(, "_duration": 4, "_benefitsFromBonusStatusDuration": true)");
  hero.Attributes.AddToAdditiveModifiers(AttributeType::BonusStatusDuration, -100,
                                         ModifierLifetime::Temporary);
  foe.Statuses->ApplyStatus({.Caster = &hero, .Status = status});
  EXPECT_FALSE(foe.Statuses->IsStatusApplied(*status));
}

TEST_F(StatusEndsTest, GreyHealthDrainsByWhatIsLeftWhenItBegins) {
  hero.Statuses->ApplyStatus(
      {.Status = Status(R"({"type": "DecayGreyHpStatusBehaviour", "_delayBeforeDecay": 1,
      "_tickRate": {"_value": 1}, "_decayDuration": {"_value": 3}})")});
  auto grey = [&] { return hero.Attributes.GetCurrentAmount(AttributeType::GreyHp); };
  RunFor(1.5, 0.05);  // it ticks at each whole second
  hero.Attributes.SetCurrentAmount(AttributeType::GreyHp, 20);
  hero.Attributes.SetCurrentAmount(AttributeType::GreyHp, 30);
  RunFor(1.25, 0.05);
  hero.Attributes.SetCurrentAmount(AttributeType::GreyHp, 15);
  RunFor(0.5, 0.05);
  EXPECT_NEAR(grey(), 15 - 20 / 3.f - 10 / 3.f + 5 / 3.f, 0.1) << "the first of them had only 5 left";
}

TEST_F(StatusEndsTest, ATinyPartOfTheHealthDoesntFireWithoutEnd) {
  foe.Statuses->ApplyStatus({.Status = Status(R"({"type": "ApplyOverHpLostStatusBehaviour",
      "_hpLostPercentageToTrigger": 1e-9}, {"type": "HealStatusEffect", "_healingAmount": {"_value": 0}})")});
  Hurt(foe, 50, &hero);
  EXPECT_EQ(foe.CurrentHp(), 50);
}

TEST_F(StatusEndsTest, WhatIsSeenOfAStatusComesAtMostEveryThirdOfASecond) {
  world.Instantiate(*assets.Load<SceneObject>("Fx"));
  auto status =
      Status(AtStart + std::string(R"({"type": "ChainReader"})"),
             R"(, "ShowFxOnStatusApply": true, "ShowFxOnStatusReapply": true, "FxClips": ["DustClip"])");
  size_t shown = 0;
  std::vector<size_t> seen;
  for (double wait : {0.0, 0.1, 0.1, 0.15, 0.1}) {
    RunFor(wait, 0.05);
    auto before = Active<FxParticle>().size();
    foe.Statuses->ApplyStatus({.Status = status});
    shown += Active<FxParticle>().size() - before;
    seen.push_back(shown);
  }
  EXPECT_THAT(seen, ElementsAre(1, 1, 1, 2, 2));
}

TEST_F(StatusEndsTest, WhatAStatusLacksIsToldByItsName) {
  struct Case {
    const char* fields;
    const char* told;
  };
  const Case cases[] = {
      {R"(, "_usePooledEntitiesForStatus": true)",
       "Pooled status 'Reaction1' does not have a valid Addressable status asset reference."},
      {R"(, "_usePooledEntitiesForStatus": true, "_statusAssetReference": "BurnFlames")",
       "Pooled status 'Reaction2' requires an initialized PooledEntitiesManager."},
      {R"(, "ShowParticleSystemFx": true)",
       "Status 'Reaction3' does not have a valid Addressable particle FX reference."},
      {R"(, "ShowParticleSystemFx": true, "FxParticleSystemAsset": "BurnFx")",
       "Status 'Reaction4' requires an initialized PooledEntitiesManager to show its particle FX."},
  };
  world.Destroy(Managers::PooledEntities->Owner());
  RunFor(0.1);
  for (const auto& [fields, told] : cases) {
    hero.Statuses->ApplyStatus({.Status = Status(R"({"type": "ApplyAtStartStatusBehaviour"})", fields)});
    EXPECT_EQ(Logged(told), 1) << told;
  }
}

TEST_F(StatusEndsTest, TheWardOutlastsThreeBlowsHoweverLargeItsBearer) {
  auto ward = assets.Load<StatusCore>("Ward");
  for (float health : {60.f, 400.f}) {
    hero.Attributes.OverrideAttributeValue(AttributeType::Hp, health);
    hero.Statuses->ApplyStatus({.Status = ward, .Stacks = 3});
    std::vector<bool> isLeft;
    for (int blow = 0; blow < 3; ++blow) {
      Hurt(hero, 2, &foe);
      isLeft.push_back(hero.Statuses->IsStatusApplied(*ward));
    }
    EXPECT_THAT(isLeft, ElementsAre(true, true, false)) << health;
  }
}

// The build finds what would fail only when somebody meets it.
TEST(StatusContent, EffectsSayWhichStatusTheyMean) {
  Assets assets;
  assets.AddJson("a.json", R"({
    "Broken": {"components": [{"type": "StatusCore", "_id": "Broken"}, {"type": "ApplyAtStartStatusBehaviour"},
      {"type": "ApplyStatusStatusEffect"}, {"type": "RemoveStatusStatusEffect"},
      {"type": "RemoveStatusStatusEffect", "_removeSelf": true}]},
    "Config": {"type": "StatusConfig", "_id": "Config", "_baseStatusReference": "Broken",
               "_modifiers": [{"_modifiedStatusReference": "Broken"}]}})");
  EXPECT_THAT(FindContentMistakes(),
              ElementsAre(HasSubstr("Broken.ApplyStatusStatusEffect: _statusToApply names no status"),
                          HasSubstr("Broken.RemoveStatusStatusEffect: _statusToRemove names no status"),
                          HasSubstr("Config: a modifier without a _passiveCondition")));
}

TEST(StatusContent, EachStatusIsGivenBySomething) {
  std::map<std::string, Json> things;
  for (const auto& file : std::filesystem::recursive_directory_iterator(App::FindContent())) {
    if (file.path().extension() != ".json") continue;
    auto all = Json::parse(std::ifstream(file.path()), nullptr, true, true);
    for (const auto& [name, thing] : all.items()) things[name] = thing;
  }

  std::function<bool(const Json&)> isStatus = [&](const Json& thing) {
    if (!thing.is_object()) return false;  // a list that its file shares
    auto isCore = [](const Json& component) { return component.value("type", "") == "StatusCore"; };
    auto base = things.find(thing.value("template", ""));
    return thing.value("type", "") == "StatusConfig" ||
           std::ranges::any_of(thing.value("components", Json::array()), isCore) ||
           (base != things.end() && isStatus(base->second));
  };
  std::set<std::string> met;
  std::function<void(const Json&)> follow = [&](const Json& part) {
    if (part.is_string()) {
      auto name = part.get<std::string>();
      auto thing = things.find(name.starts_with('@') ? name.substr(1) : name);
      if (thing != things.end() && met.insert(thing->first).second) follow(thing->second);
    } else if (part.is_structured()) {
      for (const auto& [key, inner] : part.items())
        if (key != "_id" && key != "_analyticsName" && !key.starts_with("_linkedStatus")) follow(inner);
    }
  };
  for (const auto& [name, thing] : things)
    if (!isStatus(thing)) follow(thing);
  for (const auto& [name, thing] : things)
    if (isStatus(thing)) EXPECT_TRUE(met.contains(name)) << name;
}

}  // namespace
