// What the player's runes, the skills of two schools and sets of gear add to a cast.
#include "engine/template.h"
#include "game/combat/runes/affix_core.h"
#include "game/combat/runes/bi_elem_skill_core.h"
#include "game/combat/statuses/status_core.h"
#include "game/fighters/fighter_skills_handler.h"
#include "game/fighters/fighter_statuses_handler.h"
#include "game/pets_and_trees/battle_pet_config.h"
#include "game/pets_and_trees/battle_pet_context.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "tests/game/combat/effects_fixture.h"
#include "tests/game/run/test_run.h"

using namespace engine;
using namespace game;

namespace {

// A hero whose one skill hits everybody around and says "." when it is over, with three empty slots for
// runes.
class SequenceEffectsTest : public EffectsTest {
 protected:
  SequenceEffectsTest() {
    assets.AddJson("hero", R"({
      "Striker": {
        "components": [{"type": "FighterEntity", "Team": "Player"}, {"type": "FighterDirectionHandler"}, {"type": "PlayerEntity"},
                       {"type": "PlayerManager", "_player": ".", "_playerBiElemConfigs": "Pairs"}],
        "children": [{"components": [{"type": "FighterAnimationsHandler"}]}, {"components": [{"type": "FighterStatusesHandler"}]},
          {"name": "skills", "components": [{"type": "FighterSkillsHandler"}], "children": [{"template": "Sweep"}]}]},
      "Sweep": {"components": [{"type": "SkillCore", "_id": "Sweep", "_canBeFreeAimed": true, "_startRecoveryAfterBehavioursEnded": true}],
        "children": [{"components": [{"type": "AimForMultipleTargetsSkillBehaviour", "_maxDistanceToTarget": 9},
                                     {"type": "DealHitCombatEffect", "_damageType": "Physical", "_damagesAmount": {"_value": 1}}]},
                     {"components": [{"type": "AimForTargetSkillBehaviour", "_waitForEffectsEnd": true}, {"type": "TellingEffect", "Delay": 0.1}]}]},
      "Pairs": {"type": "PlayerBiElemConfigs", "_biElemConfigs": ["FireLight", "FireMist", "OtherFireLight"]},
      "FireLight": {"type": "BiElemConfig", "_schools": ["Combustion", "Light"], "_biElemPrefab": "Blaze"},
      "FireMist": {"type": "BiElemConfig", "_schools": ["Combustion", "Mist"]},
      "OtherFireLight": {"type": "BiElemConfig", "_schools": ["Combustion", "Light"]},
      "Blaze": {"components": [{"type": "BiElemSkillCore", "_config": "FireLight"}]}})");
    hero = world.Instantiate(*assets.Load<SceneObject>("Striker")).Find<FighterEntity>();
    Managers::Fighters->RegisterFighter(*hero);
    Sequence().Skills.push_back({hero->Skills->Skills.front(), std::vector<AffixSlot>(3)});
  }

  PlayerSequenceHandler& Sequence() { return *Managers::Player->Player()->Sequence; }
  SkillCore& Skill() { return *hero->Skills->Skills.front()->Skill; }
  void AddEnemy(Vec2 position, const char* name) {
    auto& attributes = AddTarget(position, name).Attributes;
    attributes.OverrideAttributeValue(AttributeType::Hp, 1000);
    attributes.SetCurrentAmount(AttributeType::Hp, 1000);
  }
  void Cast() {
    ASSERT_TRUE(Skill().Cast());
    RunFor(0.5);
  }

  // Its behaviour says what it is given; `core` are further fields of the whole.
  void EquipRune(int slot, const char* group, const std::string& core, const std::string& behaviour,
                 const std::string& effects, School school = School::None) {
    std::string key = "Rune" + std::to_string(++_made);
    assets.AddJson(
        key, fmt::format(
                 R"({{"{0}": {{"type": "AffixConfig", "_id": "{0}", "_affix": "{0}Stone", "_school": {1}}},
      "{0}Stone": {{"components": [{{"type": "AffixCore", "_id": "{0}", "_{2}BehavioursParent": "group"{3}}}],
                   "children": [{{"name": "group", "components": [{{"type": "AffixBehaviour"{4}}}{5}]}}]}}}})",
                 key, static_cast<int>(school), group, core, behaviour, effects));
    auto affix = std::make_shared<AffixContext>(hero, assets.Load<AffixConfig>(key), 0);
    affix->InstantiateApplier();
    Sequence().EquipAffix(0, slot, affix);
  }
  static std::string Telling(const char* what) {
    return std::string(R"(, {"type": "TellingEffect", "Says": ")") + what + "\"}";
  }
  void Wear(const char* effect) {
    std::string key = "Set" + std::to_string(++_made);
    assets.AddJson(key, fmt::format(R"({{"{}": {{"components": [{{"type": "StatusCore", "_id": "Set"}},
      {{"type": "ApplyOnSkillCastStatusBehaviour"}}, {{{}}}]}}}})",
                                    key, effect));
    set = assets.Load<StatusCore>(key);
    hero->Statuses->ApplyStatus({.Caster = hero, .Status = set});
  }

  Ref<StatusCore> set;
  Ref<FighterEntity> hero;

 private:
  int _made = 0;
};

TEST_F(SequenceEffectsTest, RunesActBeforeOnAndAfterACast) {
  for (float x : {1.0f, 2.0f, 3.0f}) AddEnemy({x, 0}, "wolf");
  EquipRune(0, "preSkill", R"(, "_affixType": "OnStart")", "", Telling("<"));
  EquipRune(1, "onHit", R"(, "_affixType": "OnFirstHit")", "", Telling("1"));
  EquipRune(
      2, "onHit", R"(, "_affixType": "OnHit")", "",
      Telling("h") +
          R"(, {"type": "DealHitCombatEffect", "_damageType": "Physical", "_damagesAmount": {"_value": 1}})");
  for (int cast = 0; cast < 2; ++cast) {
    Cast();
    EXPECT_EQ(Told(), "<1hhh.") << "its own hits are none of the skill's";
  }
  EquipRune(0, "postSkill", "", "", Telling("?"));
  hero->AnalyticsName = "hero";
  Sequence().EquipAffix(0, 1, nullptr);
  Cast();
  EXPECT_EQ(Told(), "hhh.hero");
}

TEST_F(SequenceEffectsTest, RunesChooseWhomAndWhen) {
  AddEnemy({2, 0}, "near");
  AddEnemy({3, 0}, "far");
  EquipRune(0, "preSkill", "",
            R"(, "_overrideTarget": true, "_maxDistanceToTarget": 9, "_closestEnemyRank": 1)", Telling("?"));
  Cast();
  EXPECT_EQ(Told(), "far.");
  EquipRune(0, "preSkill", "", R"(, "_overrideTarget": true, "_maxDistanceToTarget": 1)", Telling("?"));
  Cast();
  EXPECT_EQ(Told(), "nobody.") << "its skill aims at nobody either";

  EquipRune(0, "preSkill", "", R"(, "_delay": 0.3)", Telling("later"));
  ASSERT_TRUE(Skill().Cast());
  EXPECT_EQ(Told(), "");
  RunFor(0.5);
  EXPECT_EQ(Told(), ".later");

  EquipRune(0, "onHit", "", R"(, "_applyConditions": "SkillHitIsCritical")", Telling("!"));
  EquipRune(
      1, "onHit", "",
      R"(, "_applyConditions": "StackAmountTarget", "_status": {"_statusReference": "Burn"}, "_maxStackAmount": 0)",
      Telling("cold"));
  EquipRune(
      2, "preSkill", "",
      R"(, "_applyConditions": "StackAmountCaster", "_status": {"_statusReference": "Burn"}, "_minStackAmount": 1, "_maxStackAmount": 9)",
      Telling("warm"));
  hero->Attributes.OverrideAttributeValue(AttributeType::CritChance, 0);
  Cast();
  EXPECT_EQ(Told(), "coldcold.");
  hero->Attributes.OverrideAttributeValue(AttributeType::CritChance, 100);
  Cast();
  EXPECT_EQ(Told(), "!cold!cold.");
}

TEST_F(SequenceEffectsTest, ARunOffersTheSkillsOfItsSchools) {
  TestRun run;
  run.Make().SchoolsAffinities = {{School::Combustion, 2}, {School::Light, 1}, {School::Mist, 0}};
  auto catalogue = Managers::Player->PlayerBiElemConfigs();
  auto offered = [&] {
    std::string ids;
    for (const auto& config : catalogue->GetPossibleBiElemConfigs()) ids += config->Id() + " ";
    return ids;
  };
  EXPECT_EQ(offered(), "FireLight OtherFireLight ");
  Sequence().EquipBiElem(catalogue->GetBiElemConfig("FireLight"));
  EXPECT_EQ(offered(), "OtherFireLight ");
  Destroy(Sequence().BiElemSlot->Skill->Owner());
  RunFor(0.1);
  EXPECT_EQ(offered(), "FireLight OtherFireLight ") << "the one it had is gone";
  EXPECT_FALSE(catalogue->GetBiElemConfig("Nothing"));
  EXPECT_TRUE(catalogue->AreSchoolsConverging(School::Light, School::Combustion));
  EXPECT_FALSE(catalogue->AreSchoolsConverging(School::Light, School::Mist));
  EXPECT_FALSE(catalogue->AreSchoolsConverging(School::Light, School::Light));
}

TEST_F(SequenceEffectsTest, SetsOfGearAnswerToTheRunesOfACast) {
  struct Case {
    const char* effect;
    std::vector<School> runes;
    float physical, magic, combustion;
  };
  using enum School;
  constexpr auto Converger =
      R"("type": "ConvergerGearSetStatusEffect", "_physicalDamageIncrease": {"_value": 1.5}, "_schoolDamageIncrease": {"_value": 2})";
  constexpr auto Conjurer = R"("type": "ElementalConjurerStatusEffect", "_damageIncrease": {"_value": 1.5})";
  constexpr auto Master =
      R"("type": "MasterOfElementsStatusEffect", "_overallDamageIncrease": {"_value": 1.05})";
  float combustion = hero->Attributes[AttributeType::CombustionDamage];
  for (const auto& [effect, runes, physical, magic, school] :
       std::initializer_list<Case>{{Converger, {Combustion, Light}, 1.5f, 1, 2},
                                   {Converger, {Combustion, Combustion}, 1, 1, 1},
                                   {Converger, {Light, Mist}, 1, 1, 1},
                                   {Conjurer, {Combustion, Combustion}, 1, 1.5f, 1},
                                   {Conjurer, {Combustion, Light}, 1, 1, 1},
                                   {Conjurer, {}, 1, 1, 1},
                                   {Master, {Combustion, Light, Mist}, 1.15f, 1.15f, 1},
                                   {Master, {}, 1, 1, 1}}) {
    for (int slot = 0; slot < 3; ++slot) Sequence().EquipAffix(0, slot, nullptr);
    for (int slot = 0; slot < std::ssize(runes); ++slot) EquipRune(slot, "onHit", "", "", "", runes[slot]);
    Wear(effect);
    for (int cast = 0; cast < 50; ++cast) {
      ASSERT_TRUE(Skill().Cast());
      EXPECT_NEAR(hero->Attributes[AttributeType::PhysicalDamage], 100 * physical, 1e-3) << effect;
      EXPECT_NEAR(hero->Attributes[AttributeType::MagicDamage], 100 * magic, 1e-3) << effect;
      EXPECT_NEAR(hero->Attributes[AttributeType::CombustionDamage], combustion * school, 1e-3) << effect;
      if (cast % 2)
        Skill().CancelSkill();
      else
        RunFor(0.2);
      EXPECT_NEAR(hero->Attributes[AttributeType::PhysicalDamage], 100, 1e-4);
      EXPECT_NEAR(hero->Attributes[AttributeType::MagicDamage], 100, 1e-4);
    }
    ASSERT_TRUE(Skill().Cast());
    hero->Statuses->RemoveStatus(*set);
    EXPECT_NEAR(hero->Attributes[AttributeType::PhysicalDamage], 100, 1e-4) << "it ends with the status too";
    RunFor(0.2);
  }
}

// What its description and its numbers ask of it.
TEST_F(SequenceEffectsTest, ABattlePetWorksForThePlayerAtItsStarLevel) {
  BattlePetController tick(assets.Load<BattlePetConfig>("TickPet"), assets.Load<PetsConfig>("PetsConfig"));
  BattlePetContext context(&tick, 3);
  EXPECT_EQ(context.Caster(), hero);
  EXPECT_EQ(context.ScalingLevel(), 3);
  EXPECT_EQ(context.Name(), tick.Name());
  EXPECT_EQ(context.Description(), tick.GetDescription(nullptr));
  EXPECT_NE(context.Description(), tick.Description());
  EXPECT_EQ(context.Rarity(), RarityBaseEnum::Epic);
}

TEST_F(SequenceEffectsTest, AnHourglassNeverOwesTime) {
  Wear(R"("type": "ReduceCharacterSkillCooldownStatusEffect", "_reductionAmount": {"_value": 2})");
  Managers::Player->Player()->CharacterSkillCurrentCooldown = 3.5f;
  Cast();
  EXPECT_FLOAT_EQ(Managers::Player->Player()->CharacterSkillCurrentCooldown, 1.5f);
  Cast();
  EXPECT_EQ(Managers::Player->Player()->CharacterSkillCurrentCooldown, 0);
}

}  // namespace
