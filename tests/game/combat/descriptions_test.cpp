#include <gmock/gmock.h>

#include "engine/assets.h"
#include "engine/scene_object.h"
#include "game/combat/runes/affix_core.h"
#include "game/combat/skills/skill_context.h"
#include "game/combat/skills/skill_core.h"
#include "game/combat/statuses/status_core.h"
#include "game/combat/texts/description_utils.h"
#include "game/fighters/fighter_entity.h"
#include "game/player/player_manager.h"
#include "tests/game/ui/screens_fixture.h"

using namespace engine;
using namespace game;

namespace {

using DescriptionsTest = ScreensTest;

// What nothing fills is shown to the player as it is written.
TEST_F(DescriptionsTest, HaveAValueForEachOfTheirTokens) {
  auto hero = CurrentPlayerFighter();
  int read = 0;
  auto expectWhole = [&](const std::string& key, const std::string& text) {
    EXPECT_EQ(text.find('{'), text.npos) << key << ": " << text;
    ++read;
  };
  for (const auto& key : Assets::Current().Keys()) {
    auto& asset = Assets::Current().LoadObject(key);
    if (auto* rune = dynamic_cast<AffixConfig*>(&asset))
      expectWhole(key, AffixContext(hero, rune, 0).GetDescription(hero));
    if (auto* described = dynamic_cast<IDescribableFighterItem*>(&asset))
      expectWhole(key, described->GetDescription(hero));
    auto* object = dynamic_cast<SceneObject*>(&asset);
    if (!object) continue;
    if (auto* skill = object->Find<SkillCore>())
      expectWhole(key, SkillContext(hero, skill, 0, SkillType::WeaponSkill).GetDescription(hero));
    if (auto* status = object->Find<StatusCore>()) {
      auto text = status->GetDescription(hero);
      if (text.find("{2piecesEffectValue}") != text.npos)  // of a set of gear, whose pieces the player counts
        text = DescriptionUtils::InsertGearSetEffects(text, status->DescriptionSubTokens(hero), *status, 2);
      expectWhole(key, text);
    }
  }
  EXPECT_GT(read, 200);
}

// Not what he dealt on the first day.
TEST_F(DescriptionsTest, TellWhatTheReaderDealsNow) {
  auto hero = CurrentPlayerFighter();
  for (auto* attribute : {&AttributeType::PhysicalDamage, &AttributeType::MagicDamage})
    hero->Attributes.OverrideAttributeValue(*attribute, 400);
  for (const auto& [key, number] :
       {std::pair("Burn", ">8<"), {"Bleed", ">24<"}, {"Pyromancy", ">16<"}, {"BloodThirstPassive", ">8<"}}) {
    auto& asset = Assets::Current().LoadObject(key);
    auto* object = dynamic_cast<SceneObject*>(&asset);
    auto& described = object ? object->Get<StatusCore>() : dynamic_cast<IDescribableFighterItem&>(asset);
    EXPECT_THAT(described.GetDescription(hero), testing::HasSubstr(number)) << key;
  }
}

}  // namespace
