// What happens when a fighter gets a status, gets it again, and loses it.
#include <gmock/gmock.h>

#include "engine/template.h"
#include "engine/text/localized_text.h"
#include "game/combat/statuses/status_behaviour.h"
#include "game/combat/statuses/status_effect.h"
#include "game/core/pools/pooled_entities_manager.h"
#include "game/core/time/time_scale_manager.h"
#include "game/fighters/fighter_statuses_handler.h"
#include "tests/game/fighters/fighter_fixture.h"
#include "tests/game/run/test_run.h"

using namespace engine;
using namespace game;
using testing::ElementsAre;

namespace {

using Happened = std::vector<std::string>;
Happened happened;

// Tells what is asked of it.
class Mark : public StatusEffect {
 public:
  AUTHORED(StatusEffect, Label, RemovesStatus, AppliesStatusAtEnd, IsBroken)
  std::string Label;
  bool RemovesStatus = false, AppliesStatusAtEnd = false, IsBroken = false;

  void ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                   const OriginPtr& origin) override {
    happened.push_back(Label + "+");
    Speed = origin->SnapshotOrDefaults()[AttributeType::AttackSpeed];
    if (RemovesStatus) target->Statuses->RemoveStatus(*status->Status);
  }
  void EndEffect(Ref<FighterEntity> target, const StatusContextPtr& status, const OriginPtr&) override {
    happened.push_back(Label + "-");
    if (IsBroken) throw OperationInvalid("the mark broke");
    if (AppliesStatusAtEnd)
      target->Statuses->ApplyStatus({.Status = status->Status->Owner().Find<StatusCore>(), .Stacks = 7});
  }
  void UpdateParameters(StatusCore&, int stacks, int level) override {
    happened.push_back(Label + std::to_string(stacks) + "/" + std::to_string(level));
  }
  static inline float Speed = 0;
};
REGISTER_TYPE(Mark);

class ApplyAfterASecond : public StatusBehaviour {
 public:
  AUTHORED(StatusBehaviour)

 protected:
  Routine ExecuteBehaviour() override {
    co_await Seconds(1);
    ApplyEffectsToRegisteredTarget();
  }
};
REGISTER_TYPE(ApplyAfterASecond);

class StatusesTest : public FighterTest {
 protected:
  StatusesTest() { happened.clear(); }

  FighterEntity& AddHolder(FighterTeam team = FighterTeam::Enemy) {
    return AddFighter(team, {}, R"("children": [{"components": [{"type": "FighterStatusesHandler"}]}])");
  }
  // Further fields of the core, and what stands beside and below it.
  Ref<StatusCore> Status(const std::string& fields, const std::string& components = "",
                         const std::string& children = "") {
    std::string key = "TestStatus" + std::to_string(++_statuses);
    assets.AddJson(key, "{\"" + key + R"(": {"components": [{"type": "StatusCore", "_id": ")" + key + "\"" +
                            (fields.empty() ? "" : ", " + fields) + "}" +
                            (components.empty() ? "" : ", " + components) + R"(], "children": [)" + children +
                            "]}}");
    return assets.Load<StatusCore>(key);
  }
  static std::string AtStart(const std::string& mark) {
    return R"({"components": [{"type": "ApplyAtStartStatusBehaviour"}, {"type": "Mark", )" + mark + "}]}";
  }

  FighterEntity& fighter = AddHolder();
  FighterStatusesHandler& statuses = *fighter.Statuses;

 private:
  int _statuses = 0;
};

TEST_F(StatusesTest, ASecondApplicationDoesWhatTheStatusSays) {
  struct Case {
    const char* behaviour;
    int stacks;  // after 3 of 10 s and, 8 s later, 4 of 5 s
    int stacksAfter3Seconds;
    double end;  // seconds after the second application
    Happened stacksTold;
  };
  const Case cases[] = {
      {"RefreshWithBest", 4, 4, 10, {"3", "4"}},
      {"RefreshWithBestAndAddStacks", 5, 5, 10, {"3", "4"}},
      {"ParallelStacking", 7, 4, 5, {"3", "4"}},
      {"Replace", 4, 4, 5, {"3", "4"}},
      {"DoNothing", 3, 0, 2, {"3"}},
  };
  for (const auto& [behaviour, stacks, later, end, told] : cases) {
    SCOPED_TRACE(behaviour);
    auto status =
        Status(R"("MaxStackAmount": {"_value": 5}, "RefreshBehaviour": ")" + std::string(behaviour) + "\"");
    Happened heard;
    SceneObject ear;
    fighter.OnStatusAppliedOnFighter +=
        {&ear, [&](const AppliedStatus& applied) { heard.push_back(std::to_string(applied.Stacks)); }};
    statuses.ApplyStatusWithSetDuration({.Status = status, .Stacks = 3}, 10);
    RunFor(4);
    GameClock.scale = 0;  // nothing ends behind a menu
    RunFor(60);
    GameClock.scale = 1;
    RunFor(4);
    statuses.ApplyStatusWithSetDuration({.Status = status, .Stacks = 4}, 5);
    EXPECT_EQ(statuses.GetStatusCurrentStacksAmount(*status), stacks);
    RunFor(3);
    EXPECT_EQ(statuses.GetStatusCurrentStacksAmount(*status), later);
    EXPECT_EQ(heard, told);
    RunFor(std::max(0.0, end - 3.2));
    EXPECT_EQ(statuses.IsStatusApplied(*status), end > 3);
    RunFor(0.4);
    EXPECT_FALSE(statuses.IsStatusApplied(*status));
  }
  EXPECT_TRUE(statuses.AppliedStatuses().empty());
}

TEST_F(StatusesTest, EffectsHearOfRefreshesAndOfTheEnd) {
  auto status = Status(R"("MaxStackAmount": {"_value": 5})", "",
                       AtStart(R"("Label": "a")") + "," + AtStart(R"("Label": "b")"));
  statuses.ApplyStatus({.Status = status});
  auto applier = std::make_shared<StatusContext>(nullptr, &fighter, status, nullptr, 3, 1, 0.f);
  auto origin = std::make_shared<EffectsOriginExtraData>(std::vector<ContextPtr>{applier});
  statuses.ApplyStatus({.Status = status, .Origin = origin, .Stacks = 2});
  RunFor(100);
  EXPECT_THAT(happened, ElementsAre("a+", "b+", "a2/3", "b2/3")) << "without a duration there is no end";
  statuses.RemoveStatus(*status);
  RunFor(0.1);
  EXPECT_THAT(happened, ElementsAre("a+", "b+", "a2/3", "b2/3", "a-", "b-"));
  EXPECT_EQ(fighter.Owner().Children().size(), 1u) << "its copy is gone";
}

TEST_F(StatusesTest, WhatEndsTheStatusEndsItsApplication) {
  auto status =
      Status("", "", AtStart(R"("Label": "a", "RemovesStatus": true)") + "," + AtStart(R"("Label": "b")"));
  statuses.ApplyStatus({.Status = status});
  EXPECT_FALSE(statuses.IsStatusApplied(*status));
  EXPECT_THAT(happened, ElementsAre("a+", "a-", "b-"));
}

TEST_F(StatusesTest, OneBrokenEndLeavesTheOthersWhole) {
  auto status =
      Status("", R"({"type": "ApplyAtStartStatusBehaviour"}, {"type": "Mark", "Label": "a", "IsBroken": true},
                             {"type": "AddActionBlockerStatusEffect", "_actionBlockers": ["Move"]})");
  auto other = Status("", R"({"type": "ApplyAtStartStatusBehaviour"},
                             {"type": "AddActionBlockerStatusEffect", "_actionBlockers": ["Move"]})");
  statuses.ApplyStatus({.Status = status});
  statuses.ApplyStatus({.Status = other});
  statuses.RemoveStatus(*status);
  EXPECT_EQ(Logged("the mark broke"), 1);
  EXPECT_FALSE(fighter.ActionsAuthorizer.CanPerform(FighterActionType::Move)) << "the other one lasts";
  statuses.RemoveAllStatuses();
  EXPECT_TRUE(fighter.ActionsAuthorizer.CanPerform(FighterActionType::Move));
}

TEST_F(StatusesTest, AStatusThatComesBackWhenItEndsIsANewOne) {
  auto status = Status(R"("_duration": 1, "RefreshBehaviour": "RefreshWithBest")", "",
                       AtStart(R"("Label": "a", "AppliesStatusAtEnd": true)"));
  statuses.ApplyStatus({.Status = status});
  RunFor(1.2);
  ASSERT_EQ(statuses.AppliedStatuses().size(), 1u);
  EXPECT_EQ(statuses.GetStatusCurrentStacksAmount(*status), 7);
  EXPECT_THAT(happened, ElementsAre("a+", "a-", "a+"));
}

TEST_F(StatusesTest, APooledStatusForgetsWhatItWaitedFor) {
  Add<PooledEntitiesManager>();
  assets.AddJson("pooled", R"({"Pooled": {"components": [{"type": "StatusCore", "_id": "TestStatus1"},
    {"type": "ApplyAfterASecond"}, {"type": "Mark", "Label": "late"}]}})");
  auto status = Status(R"("_usePooledEntitiesForStatus": true, "_statusAssetReference": "Pooled")");
  statuses.ApplyStatus({.Status = status});
  auto first = statuses.AppliedStatuses().front()->Status;
  RunFor(0.5);
  statuses.RemoveStatus(*status);
  EXPECT_TRUE(statuses.AppliedStatuses().empty());
  happened.clear();

  auto& other = AddHolder();
  other.Statuses->ApplyStatus({.Status = status});
  ASSERT_EQ(other.Statuses->AppliedStatuses().front()->Status, first);
  RunFor(0.8);
  EXPECT_TRUE(happened.empty());
  RunFor(0.4);
  EXPECT_THAT(happened, ElementsAre("late+"));

  Managers::PooledEntities->ReleaseEntity(first);  // as a full pool does
  EXPECT_TRUE(other.Statuses->AppliedStatuses().empty());
  EXPECT_THAT(happened, ElementsAre("late+", "late-"));
}

TEST_F(StatusesTest, SomeFightersCantHaveIt) {
  auto burn = Status(R"("_statusHarmTypes": ["Damage", "Hitstun"])");
  auto isApplied = [&](const FighterEntity& on) {
    on.Statuses->ApplyStatus({.Status = burn});
    return on.Statuses->IsStatusApplied(*burn);
  };
  auto &immune = AddHolder(), &resistant = AddHolder(), &dead = AddHolder();
  immune.AddStatusImmunity(burn);
  resistant.HarmAuthorizer.GrantHarmImmunity(FighterHarmType::Hitstun);
  dead.ApplyDeath();
  EXPECT_TRUE(isApplied(fighter));
  for (auto* other : {&immune, &resistant, &dead}) EXPECT_FALSE(isApplied(*other));
}

TEST_F(StatusesTest, NothingIsAppliedToWhoeverIsGone) {
  world.Destroy(fighter.Owner());
  statuses.ApplyStatus({.Status = Status("")});
  EXPECT_TRUE(statuses.AppliedStatuses().empty());
  EXPECT_EQ(Logged("StatusContext could not instantiate Status."), 1);
}

TEST_F(StatusesTest, WhatCantBeMadeHoldsNobodyUp) {
  Add<PooledEntitiesManager>();
  statuses.ApplyStatus({.Status = Status(R"("_usePooledEntitiesForStatus": true)")});
  EXPECT_TRUE(statuses.AppliedStatuses().empty());
  EXPECT_EQ(Logged("does not have a valid Addressable status asset reference"), 1);
}

TEST_F(StatusesTest, ARunCountsWhatThePlayerTriesToApply) {
  TestRun run;
  run.Make();
  auto& player = AddHolder(FighterTeam::Player);
  auto shown = Status(
           R"("_analyticsName": "Burn", "ShowStatusAboveFighter": true, "RefreshBehaviour": "DoNothing",
                         "RemoveStatusOnRoomStart": true)"),
       hidden = Status("");
  auto source = std::make_shared<StatusContext>(&player, &player, shown, nullptr, 0, 1, 0.f);
  auto origin = std::make_shared<EffectsOriginExtraData>(std::vector<ContextPtr>{source}),
       unknown = std::make_shared<EffectsOriginExtraData>(std::vector<ContextPtr>());
  statuses.ApplyStatus({.Caster = &player, .Status = shown, .Origin = origin, .Stacks = 2});
  statuses.ApplyStatus({.Caster = &player, .Status = shown, .Origin = unknown, .Stacks = 3});
  statuses.ApplyStatus({.Caster = &player, .Status = hidden, .Origin = origin});
  statuses.ApplyStatus({.Caster = &fighter, .Status = shown, .Origin = origin});
  statuses.ApplyStatus({.Status = shown});
  EXPECT_THAT(run.Counted(), ElementsAre("Status Burn_Burn 2", "Status Burn_??? 3"));

  for (bool isFirst : {false, true}) {
    run.RunSetup->CurrentRoomIndex = isFirst ? 0 : 1;
    statuses.ApplyOnAreaStartStatuses();
    EXPECT_EQ(statuses.IsStatusApplied(*shown), !isFirst);
  }
}

TEST_F(StatusesTest, EndsWhenItsFighterDoesOrSuffersSomething) {
  struct Case {
    const char* flag;
    std::function<void()> event;
  };
  const Case cases[] = {
      {R"("StopOnActionStarted": true)", [&] { fighter.StartedNewAction(); }},
      {R"("InterruptedOnHitReceived": true)", [&] { fighter.OnHitReceived.Invoke({}); }},
      {R"("_statusHarmTypes": ["Hit"])", [&] { statuses.RemoveAllDebuffs(); }},
      {R"("RemoveStatusOnRoomStart": true)", [&] { statuses.RemoveOnEndRoomStatuses(); }},
      {R"("_removeStatusOnFighterDeath": true)", [&] { fighter.OnDeath.Invoke(); }},
  };
  for (const auto& [flag, event] : cases) {
    auto status = Status(flag);
    statuses.ApplyStatus({.Status = status});
    for (const auto& other : cases)
      if (other.flag != flag) other.event();
    EXPECT_TRUE(statuses.IsStatusApplied(*status)) << flag;
    event();
    EXPECT_FALSE(statuses.IsStatusApplied(*status)) << flag;
  }
}

TEST_F(StatusesTest, StacksAreTakenFromTheOldestFirst) {
  auto status = Status(R"("RefreshBehaviour": "ParallelStacking")");
  for (int i = 0; i < 2; ++i) statuses.ApplyStatus({.Status = status, .Stacks = 3});
  std::vector<int> left;
  fighter.OnStatusAppliedOnFighter +=
      {&fighter, [&](const AppliedStatus& applied) { left.push_back(applied.Stacks); }};
  EXPECT_EQ(statuses.RemoveStatusStacks(*status, 4, DamageChannel::BasicDamage), 4);
  EXPECT_EQ(statuses.RemoveStatusStacks(*status, 4, DamageChannel::BasicDamage), 2);
  EXPECT_THAT(left, ElementsAre(2, 0));
  EXPECT_FALSE(statuses.IsStatusApplied(*status));
}

TEST_F(StatusesTest, LastsLongerWhereItCan) {
  auto buff = Status(R"("_duration": 4, "_benefitsFromBonusStatusDuration": true)"),
       stun = Status(R"("_duration": 4)");
  auto& caster = AddHolder(FighterTeam::Player);
  caster.Attributes.AddToAdditiveModifiers(AttributeType::BonusStatusDuration, 50,
                                           ModifierLifetime::Temporary);
  for (const auto& status : {buff, stun}) statuses.ApplyStatus({.Caster = &caster, .Status = status});
  auto remaining = [&](const Ref<StatusCore>& status) {
    return statuses.TryGetAppliedStatus(*status)->MaxDurationRemaining();
  };
  EXPECT_NEAR(remaining(buff), 6, 0.01);
  statuses.ExtendAllAppliedStatusesPercentage(50);
  statuses.ExtendAppliedStatusFlat(1, *buff);
  statuses.ExtendAppliedStatusFlat(1, *stun);
  EXPECT_NEAR(remaining(buff), 10, 0.01);
  EXPECT_NEAR(remaining(stun), 4, 0.01);
}

TEST_F(StatusesTest, OutlivesItsCaster) {
  auto& caster = AddHolder(FighterTeam::Player);
  caster.Attributes.AddToAdditiveModifiers(AttributeType::AttackSpeed, 50, ModifierLifetime::Temporary);
  auto status = Status(R"("_duration": 5, "_school": "Ice", "_benefitsFromBonusStatusDuration": true)", "",
                       AtStart(R"("Label": "a")"));
  statuses.ApplyStatus({.Caster = &caster, .Status = status});
  EXPECT_EQ(Mark::Speed, 150);
  auto context = statuses.AppliedStatuses().front();
  world.Destroy(caster.Owner());
  RunFor(1);
  EXPECT_EQ(context->CasterIdentity().Team, FighterTeam::Player);
  statuses.RemoveStatusStacks(*status, 1, DamageChannel::BasicDamage);
  RunFor(0.1);
  EXPECT_THAT(context->ScalingSchools(), ElementsAre(School::Ice)) << "what it sent out still flies";

  statuses.ApplyStatus({.Status = status});
  EXPECT_EQ(Mark::Speed, 100);
  EXPECT_NEAR(statuses.AppliedStatuses().front()->MaxDurationRemaining(), 5, 0.01);
}

TEST_F(StatusesTest, IsDescribedWithItsOwnNumbers) {
  assets.Add(TextTable::KeyOf("Test"), "test.texts", [] {
    return std::make_unique<TextTable>(
        "Test | en\nBurn | Up to {stacks} stacks for {duration}, then {status_0}");
  });
  Status(R"("_description": "Test/Burn", "_name": "School/Ice", "_descriptionSpriteIndex": 7)");
  auto burn = Status(R"("_description": "Test/Burn", "_duration": 5, "_benefitsFromBonusStatusDuration": true,
      "_showStatusFullNameInDescription": false, "_linkedStatus": [{"_statusCore": "@TestStatus1"}],
      "MaxStackAmount": {"ScalingType": "ScalingLevel", "_levelScaledValue": {"_scalingPreset": "Custom", "_customValues": [3, 4, 5]}})",
                     R"({"type": "FieldDescriptionTokenGenerator", "tokenName": "stacks", "Format": "None",
                         "field": "StatusCore.MaxStackAmount"})");
  fighter.Attributes.AddToAdditiveModifiers(AttributeType::BonusStatusDuration, 20,
                                            ModifierLifetime::Temporary);
  EXPECT_THAT(burn->GetDescription(&fighter),
              testing::MatchesRegex("Up to 3 stacks for .*6 s.*, then .*7>Ice.*"));

  statuses.ApplyStatus({.Caster = &fighter, .Status = burn, .ScalingLevel = 2});
  EXPECT_THAT(statuses.AppliedStatuses().front()->GetDescription(&fighter),
              testing::MatchesRegex("Up to 5 stacks for .*6 s.*, then <sprite index=7>"));
}

TEST_F(StatusesTest, HitstunHoldsForTheTimeOfTheBlow) {
  using enum FighterActionType;
  auto canDo = [&](FighterActionType action) { return fighter.ActionsAuthorizer.CanPerform(action); };
  statuses.ApplyStatusWithSetDuration({.Status = assets.Load<StatusCore>("HitstunBlockMove")}, 0.3f);
  statuses.ApplyStatusWithSetDuration({.Status = assets.Load<StatusCore>("HitstunBlockCast")}, 0.6f);
  RunFor(0.2);
  EXPECT_FALSE(canDo(Move) || canDo(Cast) || canDo(CharacterSkill) || canDo(BiElem));
  statuses.ApplyStatusWithSetDuration({.Status = assets.Load<StatusCore>("HitstunBlockMove")}, 0.3f);
  RunFor(0.2);
  EXPECT_FALSE(canDo(Move)) << "a second blow";
  RunFor(0.3);
  EXPECT_TRUE(canDo(Move) && canDo(Cast));
}

}  // namespace
