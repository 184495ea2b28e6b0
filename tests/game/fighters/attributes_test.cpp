// How a fighter's numbers come about, and what its gauges do when they change.
#include "engine/template.h"
#include "game/fighters/fighter_attributes_handler.h"
#include "game/save/run_records.h"
#include "tests/game/core/game_fixture.h"
#include "tests/game/run/test_run.h"

using namespace engine;
using namespace game;

namespace {

using Type = AttributeType;
using enum ModifierLifetime;

class AttributesTest : public GameTest {
 protected:
  Attributes asset;
  FighterAttributesHandler attributes;

  void Become(std::initializer_list<std::pair<AttributeTypeBaseEnum, float>> values,
              const FighterAttributesHandler::Bonuses& percents = {}) {
    asset.FixedAttributes = values;
    attributes.InitializeCharacterAttributes(asset, {}, percents, {});
  }
};

TEST_F(AttributesTest, GrowAsTheirStyleSays) {
  struct Case {
    const Type& attribute;
    float base, percent, permanent, temporary, result;
  };
  const Case cases[] = {
      {Type::PhysicalDamage, 100, 20, 10, 0, 132},  // percents of percents
      {Type::PhysicalDamage, 100, 0, 10, 10, 120},  // modifiers add up first
      {Type::CritChance, 5, 20, 0, 10, 35},         // points
      {Type::CritChance, 90, 20, 0, 0, 100},        // no more than certain
      {Type::MovementSpeed, 100, 0, -95, 0, 10},    // never stands still
  };
  for (const auto& [attribute, base, percent, permanent, temporary, result] : cases) {
    Become({{attribute.BaseValue(), base}}, {{attribute.BaseValue(), percent}});
    attributes.AddToAdditiveModifiers(attribute, permanent, Permanent);
    attributes.AddToAdditiveModifiers(attribute, temporary, Temporary);
    EXPECT_NEAR(attributes[attribute], result, 0.001) << static_cast<int>(attribute.BaseValue());
  }
}

TEST_F(AttributesTest, ANegativeFactorTakesBackItsPositiveOne) {
  Become({{AttributeTypeBaseEnum::AttackSpeed, 150}});
  for (float factor : {2.f, 0.f, -2.f})
    attributes.AddToMultiplicativeModifiers(Type::AttackSpeed, factor, Temporary);
  EXPECT_EQ(attributes[Type::AttackSpeed], 150);
}

TEST_F(AttributesTest, RaisingTheMaximumHealsByTheRaise) {
  Become({{AttributeTypeBaseEnum::Hp, 100}});
  attributes.SetCurrentAmount(Type::Hp, 40);

  std::vector<AttributeChange> heard;
  SceneObject ear;
  attributes.AddAttributeChangedCallback(Type::Hp, {&ear, [&](const AttributeChange& change) {
                                                      heard.push_back(change);
                                                      EXPECT_EQ(attributes.GetCurrentAmount(Type::Hp),
                                                                change.NewAmount);
                                                    }});
  attributes.AddToAdditiveModifiers(Type::Hp, 50, Permanent);
  EXPECT_EQ(attributes.GetCurrentAmount(Type::Hp), 90);
  attributes.AddToAdditiveModifiers(Type::Hp, -90, Permanent);
  EXPECT_NEAR(attributes.GetCurrentAmount(Type::Hp), 60, 0.001);
  ASSERT_EQ(heard.size(), 2u);
  EXPECT_EQ(heard[0].OldValue, 100);
  EXPECT_EQ(heard[0].NewValue, 150);

  attributes.OverrideAttributeValue(Type::Hp, 200);
  EXPECT_EQ(attributes.GetCurrentAmount(Type::Hp), attributes[Type::Hp]) << "full, not more";
}

TEST_F(AttributesTest, AnEnemysShieldIsAPartOfItsHealth) {
  TestRun run;
  run.Make();
  struct Case {
    float assetShield, ascensionShield, health, shield;
  };
  for (auto [assetShield, ascensionShield, health, shield] :
       {Case{20, 0, 216, 54}, Case{0, 20, 216, 54}, Case{20, 30, 216, 54}, Case{0, 0, 270, 0}}) {
    asset.FixedAttributes = {{AttributeTypeBaseEnum::Hp, 100},
                             {AttributeTypeBaseEnum::InitialShield, assetShield}};
    attributes.InitializeEnemyAttributes(asset, {{AttributeTypeBaseEnum::InitialShield, ascensionShield}}, 5);
    EXPECT_NEAR(attributes.GetCurrentAmount(Type::Hp), health, 0.001);
    EXPECT_NEAR(attributes.GetCurrentAmount(Type::Shield), shield, 0.001);
  }
}

TEST_F(AttributesTest, ARunGoesOnWithItsModifiersAndAmounts) {
  Become({{AttributeTypeBaseEnum::Hp, 100}});
  attributes.AddToAdditiveModifiers(Type::Hp, 50, Permanent);
  attributes.AddToAdditiveModifiers(Type::Hp, 100, Temporary);
  attributes.SetCurrentAmount(Type::Hp, 70);
  attributes.SetCurrentAmount(Type::Shield, 20);
  auto saved = attributes.ToSerializable();

  Become({{AttributeTypeBaseEnum::Hp, 100}});
  attributes.RestoreModifiersAndAmounts(saved);
  EXPECT_EQ(attributes[Type::Hp], 150);
  EXPECT_EQ(attributes.GetCurrentAmount(Type::Hp), 70);
  EXPECT_EQ(attributes.GetCurrentAmount(Type::Shield), 20);

  // A damaged or older record must not make the player immortal.
  saved.CurrentAmounts.Remove(AttributeTypeBaseEnum::Shield);
  saved.CurrentAmounts[AttributeTypeBaseEnum::Hp] = std::numeric_limits<float>::quiet_NaN();
  attributes.RestoreModifiersAndAmounts(saved);
  EXPECT_EQ(attributes.GetCurrentAmount(Type::Shield), 0);
  EXPECT_EQ(attributes.GetCurrentAmount(Type::Hp), 150);
}

}  // namespace
