// How an authored number becomes the one that counts.
#include "game/combat/effects/value_scaling.h"

#include "engine/template.h"
#include "game/combat/skills/skill_context.h"
#include "game/combat/skills/skill_core.h"
#include "game/fighters/fighter_entity.h"
#include "tests/game/combat/test_context.h"
#include "tests/game/core/game_fixture.h"
#include "tests/game/ui/screens_fixture.h"

using namespace engine;
using namespace game;

namespace {

// A value for each way of scaling, as content writes it.
class Numbers : public Asset {
 public:
  AUTHORED(Asset, Int, Float)
  SelectableScalingInt Int;
  SelectableScalingFloat Float;
};
REGISTER_TYPE(Numbers);

class ValueScalingTest : public GameTest {
 protected:
  const Numbers& Read(const std::string& fields) {
    std::string key = "Numbers" + std::to_string(++_count);
    assets.AddJson(key, "{\"" + key + "\": {\"type\": \"Numbers\", " + fields + "}}");
    return *assets.Load<Numbers>(key);
  }

 private:
  int _count = 0;
};

TEST_F(ValueScalingTest, LevelsRaiseIt) {
  struct Case {
    const char* preset;
    int base, level, result;
  };
  for (auto [preset, base, level, result] : {
           Case{"PlayerSkillDamage", 10, 0, 10},
           Case{"PlayerSkillDamage", 10, 2, 17},  // 16.9
           Case{"EnemyDamage", 10, 5, 10},
           Case{"CustomFlat", 10, 3, 70},
           Case{"CustomPercentage", 50, 3, 80},
           Case{"PetPercentage", 1, 5, 1},
           Case{"PlayerAffixPercentageDamage", 25, 1, 28},  // 27.5
           Case{"PlayerAffixPercentageDamage", 45, 1, 50},  // 49.5
           Case{"PetFlat", 60, 2, 80},
           Case{"Custom", 3, 5, 7},
       }) {
    const auto& numbers = Read(fmt::format(
        R"("Int": {{"ScalingType": "ScalingLevel", "_levelScaledValue": {{"_scalingPreset": "{}", "_baseValue": {}, "_increasePerLevel": 20, "_customValues": [5, 7]}}}})",
        preset, base));
    TestContext applier(level, {School::None});
    EXPECT_EQ(numbers.Int.Scaled(&applier), result) << preset;
  }
}

TEST_F(ValueScalingTest, AttributesOfTheCastRaiseIt) {
  AttributesSnapshot snapshot;
  snapshot[AttributeType::PhysicalDamage] = 150;
  snapshot[AttributeType::MagicDamage] = 200;
  snapshot[AttributeType::CombustionDamage] = 120;
  snapshot[AttributeType::IceDamage] = 110;
  snapshot[AttributeType::ElementalStatusApplyMultiplier] = 300;

  struct Case {
    const char* flags;
    std::vector<School> schools;
    float result;
  };
  const Case cases[] = {
      {"", {School::None}, 10},
      {R"(, "_scalesWithCasterAttribute": true)", {School::None}, 15},
      {R"(, "_scalesWithCasterAttribute": true)", {School::Combustion, School::Ice}, 26},
      {R"(, "_scalesWithCasterAttribute": true, "_scalesOnlyWithSchoolBonus": true)",
       {School::Combustion},
       12},
      {R"(, "_scalesWithCasterAttribute": true, "_preventScalingWithSchoolBonus": true)",
       {School::Combustion},
       20},
      {R"(, "_scalesWithCasterAttribute": true)", {}, 10},
      {R"(, "_scalesWithStatusApplyIncrease": true)", {}, 30},
  };
  for (const auto& [flags, schools, result] : cases) {
    const auto& numbers = Read(std::string(R"("Float": {"_value": 10)") + flags + "}");
    auto origin = EffectsOriginExtraData({std::make_shared<TestContext>(0, schools)}, {}, snapshot);
    EXPECT_NEAR(numbers.Float.Scaled(origin), result, 0.001) << flags;
    EXPECT_EQ(numbers.Float.Scaled(EffectsOriginExtraData({})), 10) << "nothing is known of the caster";
  }
}

TEST_F(ValueScalingTest, TheWholeOfABlow) {  // level first, rounded, then attributes, rounded again
  const auto& numbers = Read(
      R"("Int": {"_scalesWithCasterAttribute": true, "ScalingType": "ScalingLevel", "_levelScaledValue": {"_baseValue": 10}})");
  AttributesSnapshot snapshot;
  snapshot[AttributeType::PhysicalDamage] = 150;
  auto origin =
      EffectsOriginExtraData({std::make_shared<TestContext>(2, std::vector{School::None})}, {}, snapshot);
  EXPECT_EQ(numbers.Int.Scaled(origin), 26);  // 17 * 1.5 = 25.5
}

TEST_F(ValueScalingTest, OriginsOfTwoCastsAreTold) {
  EffectsOriginExtraData first({}), second({}, {}, {}, 0, {}, "  "), third({}, {}, {}, 0, {}, "affix_1");
  EXPECT_EQ(first.OriginId.size(), 36u);
  EXPECT_NE(first.OriginId, second.OriginId);
  EXPECT_EQ(third.OriginId, "affix_1");
}

using AuthoredNumbersTest = ScreensTest;

// What doesn't is worth less from week to week. Blink lives by its shield.
TEST_F(AuthoredNumbersTest, WhateverHurtsOrHealsGrowsWithItsCaster) {
  constexpr const char* Amounts[] = {"_damagesAmount",  "_damageAmount", "_flatDamage",
                                     "_damagePerStack", "HealingAmount", "_healingAmount"};
  auto& hero = *CurrentPlayerFighter();
  SkillContext cast(&hero, Assets::Current().Load<SkillCore>("CleaveSkill"), 0, SkillType::WeaponSkill);
  auto amountWith = [&](float strength, const auto& number) {
    for (auto* attribute : {&AttributeType::PhysicalDamage, &AttributeType::MagicDamage})
      hero.Attributes.OverrideAttributeValue(*attribute, strength);
    return static_cast<float>(number.Scaled(&cast));
  };
  int found = 0;
  auto expectGrowth = [&](const auto* number) {
    if (!number) return;
    EXPECT_FLOAT_EQ(amountWith(300, *number), 3 * amountWith(100, *number));
    ++found;
  };
  for (const auto& key : Assets::Current().Keys()) {
    auto* object = dynamic_cast<SceneObject*>(&Assets::Current().LoadObject(key));
    if (!object || key == "BlinkSkill") continue;
    for (auto* effect : object->FindAll<Component>()) {
      SCOPED_TRACE(fmt::format("{}: {}", key, effect->TypeName()));
      for (const char* amount : Amounts) expectGrowth(effect->Field<SelectableScalingInt>(amount));
      expectGrowth(effect->Field<SelectableScalingFloat>("_genericParameterMultiplierValue"));
    }
  }
  EXPECT_GT(found, 100);
}

}  // namespace
