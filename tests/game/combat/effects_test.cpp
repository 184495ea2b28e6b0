// What single effects do to whom, and that what is meant for a while is taken back.
#include "engine/content_check.h"
#include "engine/navigation/navigation.h"
#include "engine/sound/sound.h"
#include "engine/template.h"
#include "game/combat/statuses/status_core.h"
#include "game/fighters/fight/hit_description.h"
#include "game/fighters/fighter_statuses_handler.h"
#include "tests/game/combat/effects_fixture.h"

using namespace engine;
using namespace game;

namespace {

class CombatEffectsTest : public EffectsTest {
 protected:
  CombatEffectsTest() {
    assets.AddJson("effects", R"({
      "Embers": {"components": [{"type": "StatusCore", "_id": "Embers", "_duration": 10, "_benefitsFromBonusStatusDuration": true,
                                 "RefreshBehaviour": "RefreshWithBestAndAddStacks", "MaxStackAmount": {"_value": 100}}]},
      "Ashes": {"components": [{"type": "StatusCore", "_id": "Ashes"}]}})");
    auto hit = std::make_shared<HitDescription>();
    hit->DamagesAmount = 57;
    origin->HitDescription = hit;
    origin->GenericParameter = 2.5f;
  }

  FighterEntity& AddVictim(float x = 1) {
    auto& victim = AddFighter(FighterTeam::Enemy, {x, 0},
                              R"("children": [{"components": [{"type": "FighterStatusesHandler"}]}])");
    Managers::Fighters->RegisterFighter(victim);
    victim.Attributes.OverrideAttributeValue(AttributeType::Hp, 1000);
    return victim;
  }
  FighterEntity& AddCaster(const std::string& effect) {
    auto& caster = EffectsTest::AddCaster("{\"type\": " + effect +
                                          R"(}]}, {"components": [{"type": "FighterStatusesHandler"})");
    caster.Attributes.OverrideAttributeValue(AttributeType::Hp, 1000);
    return caster;
  }
  static CombatEffect& EffectOf(const FighterEntity& caster) {
    return *caster.Owner().FindInChildren<CombatEffect>();
  }
  Ref<StatusCore> Status(const char* key) { return assets.Load<StatusCore>(key); }
  void Give(const FighterEntity& fighter, const char* status, int stacks) {
    fighter.Statuses->ApplyStatus({.Status = Status(status), .Stacks = stacks});
  }
  int StacksOf(const FighterEntity& fighter, const char* status) {
    return fighter.Statuses->GetStatusCurrentStacksAmount(*Status(status));
  }
};

TEST_F(CombatEffectsTest, HurtByTheirOwnRules) {
  for (
      auto [effect, lost] : std::initializer_list<std::pair<const char*, float>>{
          {R"("DealHitCombatEffect", "_damagesAmount": {"_value": 12})", 12},
          {R"("DealHitCombatEffect", "_damagesAmount": {"_value": 12}, "_condition": "ValidTargets", "_validTargets": "SameTeam")",
           0},
          {R"("DealHitCombatEffect", "_damagesAmount": {"_value": 12}, "_condition": "MultiplyByStatusStacks", "_statusStacksTarget": "Target",
               "_statusStacksToCheck": {"_statusCore": "@Embers"}, "_statusStacksMultiplier": {"_value": 0.5})",
           18},
          {R"("DealHitCombatEffect", "_damagesAmount": {"_value": 21}, "_condition": "SplitDamageAmongAllFightersWithStatus",
               "_statusToCheck": {"_statusCore": "@Embers"}, "_removeStatusAfterDamage": true)",
           10},
          {R"("DealDamageCombatEffect", "_damageAmount": {"_value": 7}, "_dealsAdditionalDamage": true, "_originHitDamagesPercentage": {"_value": 50})",
           7 + 28},
          {R"("DealDamageCombatEffect", "_damageAmount": {"_value": 7}, "_condition": "MaxHpPercentage", "_maxHpPercentage": {"_value": 99})",
           0},
          {R"("DealDamageCombatEffect", "_damageAmount": {"_value": 7}, "_condition": "MaxHpPercentage", "_maxHpPercentage": {"_value": 100})",
           7},
          {R"("DealAdditionalDamagesCombatEffect", "_originHitDamagesPercentage": {"_value": 10})", 5},
          {R"("DealAdditionalDamagesCombatEffect", "_originHitDamagesPercentage": {"_value": 1e10})", 1000},
          {R"("DealDamageBasedOnGenericParameterCombatEffect", "_flatDamage": {"_value": 1}, "_genericParameterMultiplierValue": {"_value": 3})",
           8},
          {R"("DealDamageBasedOnStatusCombatEffect", "_status": {"_statusCore": "@Embers"}, "_damagePerStack": {"_value": 4},
               "_maxStacksToTakeIntoAccount": {"_value": 10}, "_removeStacksAfterDamage": true)",
           12},
          {R"("DealHpPercentageDamageCombatEffect", "_damageAmount": {"_value": 20})", 200},
          {R"("SplitDamageAmongstFighters", "_damageAmount": {"_value": 21}, "_statusPicker": {"_statusCore": "@Embers"})",
           10}}) {
    auto &caster = AddCaster(effect), &victim = AddVictim(), &other = AddVictim();
    Give(victim, "Embers", 3);
    Give(other, "Embers", 1);
    Apply(caster, &victim);
    EXPECT_EQ(1000 - victim.CurrentHp(), lost) << effect;
    for (auto* fighter : {&victim, &other}) fighter->Statuses->RemoveAllStatuses();
  }
}

TEST_F(CombatEffectsTest, GoOnWhereTheStruckCanHaveNoStatus) {
  auto& caster = AddCaster(
      R"("DealHitCombatEffect", "_damagesAmount": {"_value": 12}, "_removeStatusAfterDamage": true, "_statusToCheck": {"_statusCore": "@Embers"}},
         {"type": "TellingEffect", "Says": "next")");
  auto& crate = AddTarget({1, 0}, "Crate", FighterTeam::Neutral);
  auto effects = caster.Owner().FindAll<CombatEffect>();
  EffectChain::Run(caster, {effects.begin(), effects.end()}, {&caster, &crate, origin, {}});
  EXPECT_EQ(Told(), "next");
}

TEST_F(CombatEffectsTest, HealAndShield) {
  struct Case {
    const char* Effect;
    float Hp, Shield;
  };
  for (
      auto [effect, hp, shield] : std::initializer_list<Case>{
          {R"("HealCombatEffect", "HealingAmount": {"_value": 30})", 530, 40},
          {R"("HealCombatEffect", "_healPercentageOfMaxHp": true, "MaxHpHealingAmount": 80)", 1000, 40},
          {R"("HealCombatEffect", "_healType": "Shield", "HealingAmount": {"_value": 100})", 500, 100},
          {R"("HealCombatEffect", "_healType": "Shield", "HealingAmount": {"_value": 100}, "_overhealShield": true)",
           500, 140},
          {R"("AddShieldCombatEffect", "_hpPercentageAsShield": {"_value": 0.1})", 500, 140},
          {R"("AddShieldCombatEffect", "_hpPercentageAsShield": {"_value": 0.1}, "_capMaxShield": true)", 500,
           100},
          {R"("TransformGreyHpIntoHpCombatEffect", "_healPercentage": {"_value": 0.5})", 550, 40}}) {
    auto& caster = AddCaster(effect);
    caster.Attributes.SetCurrentAmount(AttributeType::Hp, 500);
    caster.Attributes.SetCurrentAmount(AttributeType::Shield, 40);
    caster.Attributes.SetCurrentAmount(AttributeType::GreyHp, 100);
    Apply(caster, &caster);
    EXPECT_EQ(caster.CurrentHp(), hp) << effect;
    EXPECT_EQ(caster.Attributes.GetCurrentAmount(AttributeType::Shield), shield) << effect;
  }
}

TEST_F(CombatEffectsTest, GiveAndTakeStacks) {
  struct Case {
    const char* Effect;
    int Before, Embers, Ashes;
  };
  for (
      auto [effect, before, embers, ashes] : std::initializer_list<Case>{
          {R"("ApplyStatusBasedOnStacksCombatEffect", "_statusToCheckStacks": {"_statusCore": "@Embers"}, "_statusToApply": {"_statusCore": "@Ashes"},
               "_stacksToApplyPerStack": {"_value": 0.5})",
           5, 5, 2},
          {R"("ApplyStatusBasedOnStacksCombatEffect", "_statusToCheckStacks": {"_statusCore": "@Embers"}, "_statusToApply": {"_statusCore": "@Ashes"},
               "_stackApplicationType": "ApplyFixedStacks", "_fixedStackToApply": {"_value": 3})",
           0, 0, 0},
          {R"("ApplyStatusStacksBasedOnHitDamageCombatEffect", "_stackAmountPerDamage": {"_value": 0.1}, "_status": {"_statusCore": "@Ashes"})",
           0, 0, 5},
          {R"("RemoveStatusesCombatEffect", "_statusesToRemove": [{"_statusCore": "@Embers"}])", 10, 0, 0},
          {R"("RemoveStatusesCombatEffect", "_statusesToRemove": [{"_statusCore": "@Embers"}], "_removeStacks": true, "_maxStacksToRemove": 3)",
           2, 0, 0},
          {R"("RemoveStatusesCombatEffect", "_statusesToRemove": [{"_statusCore": "@Embers"}], "_removeStacks": true,
               "_stackRemovalType": "Multiplicative", "_stacksMultiplier": {"_value": 0.25})",
           10, 2, 0}}) {
    auto &caster = AddCaster(effect), &victim = AddVictim();
    if (before) Give(victim, "Embers", before);
    Apply(caster, &victim);
    EXPECT_EQ(StacksOf(victim, "Embers"), embers) << effect;
    EXPECT_EQ(StacksOf(victim, "Ashes"), ashes) << effect;
  }
}

TEST_F(CombatEffectsTest, RemovedStacksGoOnToSomebodyElse) {
  auto& caster = AddCaster(
      R"("RemoveStatusesCombatEffect", "_targetType": "Caster", "_statusesToRemove": [{"_statusCore": "@Embers"}],
    "_removeStacks": true, "_maxStacksToRemove": 3, "_applyStacksOnRemovalWithTargetedParticle": true,
    "_stackToApply": {"_statusCore": "@Ashes"}, "_stackAmountToApplyPerRemovedStack": 2, "_stacksToApplyTarget": "Caster")");
  Give(caster, "Embers", 2);
  Apply(caster);  // there is no target, and nothing that could show a particle
  EXPECT_EQ(StacksOf(caster, "Ashes"), 4);
  EXPECT_EQ(ended, 1);
}

TEST_F(CombatEffectsTest, LengthenOnlyTheStatusesThatAreMeant) {
  auto& caster = AddCaster(R"("ExtendStatusesDurationCombatEffect", "_extendSpecificStatus": true,
                              "_filteredStatus": {"_statusCore": "@Embers"}, "_additionalDurationPercentage": 50)");
  auto& victim = AddVictim();
  Give(victim, "Embers", 1);
  Apply(caster, &victim);
  EXPECT_FLOAT_EQ(victim.Statuses->TryGetAppliedStatus(*Status("Embers"))->MaxDurationRemaining(), 15);
}

// One skill may apply the same effect to several at once.
TEST_F(CombatEffectsTest, TakeBackWhatTheyChangedFromEverybody) {
  auto state = [&](const FighterEntity& fighter) {
    return std::tuple(fighter.Attributes[AttributeType::MovementSpeed],
                      fighter.PhysicalDamageReceivedMultiplier, StacksOf(fighter, "Ashes"));
  };
  for (
      auto* effect :
      {R"("ModifyAttributeCombatEffect", "_attributeToUpdate": "MovementSpeed", "_value": {"_value": 20})",
       R"("ModifyAttributeCombatEffect", "_attributeToUpdate": "MovementSpeed", "_value": {"_value": 1.5}, "_modifierType": "Multiplicative")",
       R"("ModifyAttributeCombatEffect", "_attributeToUpdate": "MovementSpeed", "_value": {"_value": 4}, "_scalingMode": "DistanceWithTarget",
           "_multiplierPerDistanceUnit": {"_value": 2})",
       R"("ModifyDamageTakenCombatEffect", "_damageTypes": ["Physical", "Magical"], "_damageIncreasePercentage": {"_value": 25})",
       R"("ApplyStatusesCombatEffect", "_statuses": [{"_statusCore": "@Ashes"}], "_endCondition": "SkillFinished")"}) {
    auto &caster = AddCaster(effect), &first = AddVictim(), &second = AddVictim();
    auto before = state(first);
    Apply(caster, &first);
    Apply(caster, &second);
    for (auto* victim : {&first, &second}) EXPECT_NE(state(*victim), before) << effect;
    EffectOf(caster).SkillFinished(&caster, nullptr);
    EffectOf(caster).SkillInterrupted(&caster, nullptr);
    for (auto* victim : {&first, &second}) EXPECT_EQ(state(*victim), before) << effect;
  }
}

TEST_F(CombatEffectsTest, EachGrantOfImmunityEndsByItself) {
  auto& caster =
      AddCaster(R"("GrantImmunitiesCombatEffect", "_immunities": ["Damage"], "_duration": {"_value": 2},
                              "_scaleDurationWithAttackSpeed": true)");
  AttributesSnapshot fast;
  fast[AttributeType::AttackSpeed] = 200;
  origin->AttributesSnapshot = fast;
  auto canBeHurt = [&] { return caster.HarmAuthorizer.CanReceive(FighterHarmType::Damage); };

  Apply(caster);
  RunFor(0.5);
  Apply(caster);
  RunFor(0.7);
  EXPECT_FALSE(canBeHurt()) << "the second lasts";
  RunFor(0.5);
  EXPECT_TRUE(canBeHurt());

  Apply(caster);
  EffectOf(caster).Owner().SetActive(false);
  EXPECT_TRUE(canBeHurt());
}

TEST_F(CombatEffectsTest, TakeBackNoImmunityOfSomebodyElse) {
  auto& caster = AddCaster(
      R"("GrantImmunitiesCombatEffect", "_immunities": ["Damage", "Hit"], "_endCondition": "SkillFinished"},
         {"type": "RevokeImmunitiesCombatEffect", "_immunities": ["Damage"])");
  caster.HarmAuthorizer.GrantHarmImmunity(FighterHarmType::Damage);
  auto effects = caster.Owner().FindAll<CombatEffect>();
  EffectChain::Run(caster, {effects.begin(), effects.end()}, {&caster, {}, origin, {}});
  EXPECT_FALSE(caster.HarmAuthorizer.CanReceive(FighterHarmType::Hit));
  EffectOf(caster).SkillFinished(&caster, nullptr);
  EXPECT_TRUE(caster.HarmAuthorizer.CanReceive(FighterHarmType::Hit));
  EXPECT_FALSE(caster.HarmAuthorizer.CanReceive(FighterHarmType::Damage));
}

TEST_F(CombatEffectsTest, SummonTheirKindWithAStatus) {
  Navigation navigation;
  world.Instantiate(*assets.Load<SceneObject>("FightFloor"));
  auto& caster = AddCaster(
      R"("SpawnFighterCombatEffect", "_enemyArchetype": "GrubFamily", "_enemiesAmount": 2, "_spawnSchool": "Any",
    "_maxSpawnDelay": 0, "_validPositionParameters": {"MinDistanceFromTarget": 1, "MaxDistanceFromTarget": 2, "ArrivalLayers": "Any"},
    "_applyStatusWhenTargetInstantiated": true, "_status": {"_statusCore": "@Ashes"})");
  Apply(caster);
  EXPECT_EQ(ended, 1) << "nobody waits for them";
  RunFor(2);
  int summoned = 0;
  for (const auto& fighter : Managers::Fighters->Fighters())
    if (fighter->AnalyticsName == "Grub") summoned += StacksOf(*fighter, "Ashes");
  EXPECT_EQ(summoned, 2);
}

TEST_F(CombatEffectsTest, SendSoulsToWhoeverBeganIt) {
  world.Instantiate(*assets.Load<SceneObject>("Fx"));
  auto& reaper = AddCaster(R"("SpawnReaperSoulCombatEffect", "_soulAmount": 3)");
  auto& victim = AddVictim(3);
  origin->ApplierContexts = {
      std::make_shared<StatusContext>(&reaper, &victim, Status("Ashes"), nullptr, 0, 1, 0.f)};
  Apply(reaper, &victim);
  EXPECT_EQ(ended, 1);
  EXPECT_EQ(StacksOf(reaper, "ReapedSouls"), 0) << "they are on their way";
  RunFor(2, 0.02);
  EXPECT_EQ(StacksOf(reaper, "ReapedSouls"), 3);
}

TEST_F(CombatEffectsTest, CanBeDescribedWithoutTheirStatus) {
  auto& caster = AddCaster(R"("SpawnFighterCombatEffect", "_enemyArchetype": "GrubFamily")");
  EXPECT_TRUE(CollectDescriptionTokens({&caster.Owner()}, &caster).empty());
}

TEST_F(CombatEffectsTest, KillOnceWhoeverDiedMeanwhile) {
  auto& caster = AddCaster(R"("DestroySelfCombatEffect", "_delay": 1)");
  int deaths = 0;
  caster.OnDeath += {&caster, [&] { ++deaths; }};
  Apply(caster);
  RunFor(0.5);
  EXPECT_FALSE(caster.IsDead());
  Managers::Fighters->FighterDied(caster);
  RunFor(1);
  EXPECT_EQ(deaths, 1);
}

TEST_F(CombatEffectsTest, LetNoLoopSoundForEver) {
  Sound sound(Sound::Output::Unheard);
  assets.AddJson(
      "sounds",
      R"({"Buzz": {"type": "SoundEvent", "LoopBeats": 4, "FadeOut": 0.1, "Tracks": [{"Voices": [{"Notes": "C4"}]}]}})");
  for (auto* stops : {"true", "false"}) {
    auto& caster = AddCaster(
        std::string(R"("PlaySoundCombatEffect", "_soundEvent": "Buzz", "_stopSoundIfInterrupted": )") +
        stops);
    Apply(caster);
    Apply(caster);
    RunFor(0.3);
    EXPECT_EQ(sound.Playing().size(), 1u) << stops;
    EffectOf(caster).SkillFinished(&caster, nullptr);
    RunFor(0.3);
    EXPECT_EQ(sound.Playing().size(), 0u) << stops;
  }
}

// What would go on for ever is found before anybody plays it.
TEST_F(GameTest, ContentThatNeverEndsIsFound) {
  assets.AddJson("mistakes", R"({
    "Zone": {"components": [{"type": "AreaOfEffectsBehaviour", "_endCondition": "AnimationEnd"}]},
    "Shot": {"components": [{"type": "StraightProjectileBehaviour", "HasDestructionAnimation": true}, {"type": "Animator", "_controller": "Mute"}]},
    "Mute": {"type": "AnimatorController", "States": {"Flies": {"Clip": "Flying"}}},
    "Flying": {"type": "AnimationClip", "Length": 1},
    "Curse": {"components": [{"type": "StraightProjectileBehaviour"}, {"type": "ModifyDamageTakenCombatEffect"}]},
    "Skill": {"components": [{"type": "SkillCore"}, {"type": "ApplyEffectsToSelfSkillBehaviour"}, {"type": "ModifyDamageTakenCombatEffect"}]},
    "Kick": {"components": [{"type": "LiteSkillCore"}, {"type": "ApplyEffectsToSelfSkillBehaviour"}, {"type": "ModifyDamageTakenCombatEffect"}]},
    "Gust": {"components": [{"type": "ApplyEffectsToSelfSkillBehaviour"}], "children": [{"name": "wind", "components": [{"type": "DestroyProjectilesCombatEffect"}]}]},
    "Dash": {"components": [{"type": "MoveForwardCombatEffect", "_distance": 3}]},
    "Guard": {"components": [{"type": "GrantImmunitiesCombatEffect", "_immunities": ["Damage"]}]},
    "Plague": {"components": [{"type": "TransferStatusStacksStatusEffect"}]}})");
  std::string found;
  for (const auto& mistake : FindContentMistakes()) found += mistake + "\n";
  EXPECT_EQ(
      found,
      "mistakes: Curse.ModifyDamageTakenCombatEffect: lasts for ever: only a skill takes it back\n"
      "mistakes: Dash.MoveForwardCombatEffect: goes nowhere without a duration\n"
      "mistakes: Guard.GrantImmunitiesCombatEffect: grants nothing without a duration\n"
      "mistakes: Gust.wind.DestroyProjectilesCombatEffect: never ends: a skill acts on fighters, not on "
      "projectiles\n"
      "mistakes: Kick.ModifyDamageTakenCombatEffect: lasts for ever: only a skill takes it back\n"
      "mistakes: Plague.TransferStatusStacksStatusEffect: its particle needs a Speed: it would never "
      "arrive\n"
      "mistakes: Shot.StraightProjectileBehaviour: stays for ever: no clip calls "
      "OnDestructionAnimationFinished\n"
      "mistakes: Zone.AreaOfEffectsBehaviour: stays for ever: no clip calls DestroyAoe\n");
}

}  // namespace
