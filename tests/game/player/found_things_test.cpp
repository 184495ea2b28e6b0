// What the hero picks up during a run, and what the HUD and the menu of the run tell of it.
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "game/combat/runes/passive_config.h"
#include "game/fighters/fighter_entity.h"
#include "game/player/player_loot_handler.h"
#include "game/player/player_sequence_handler.h"
#include "game/progression/gear_configs.h"
#include "game/progression/gear_system_controller.h"
#include "game/run/upgrades/run_bonus_controllers.h"
#include "game/ui/items/describable_item_icon.h"
#include "tests/game/floors/room_fixture.h"

namespace game {
namespace {

using namespace engine;

class FoundThingsTest : public RoomTest {
 protected:
  FoundThingsTest() { Enter("FountainRoom"); }

  static PlayerLootHandler& Loot() { return *CurrentPlayer()->Loot(); }
  static FighterAttributesHandler& Attributes() { return CurrentPlayerFighter()->Attributes; }

  // What is told beside the hero.
  static std::vector<int> Signs() {
    std::vector<int> amounts;
    for (const auto* sign : CurrentPlayer()->Owner().FindAll<PlayerLootIndicator>())
      amounts.push_back(sign->LootAmount);
    return amounts;
  }
  void Find(const char* item, int amount) {
    Loot().ObtainInventoryItemWithLootIndicator(item, amount, {}, false, "");
    Run(0.3);
  }

  static SceneObject& Health(const std::string& part) {
    return *Ui().GetSceneView(LuiViewType::Hud).Owner().ChildAt("player/safe/health/" + part);
  }
  static std::string TextOf(const std::string& part) { return Health(part).Get<Label>().Text; }
  static float FillOf(const std::string& part) { return Health(part).Get<Image>().FillAmount; }
};

TEST_F(FoundThingsTest, WhatIsFoundInARowIsToldInOneSum) {
  Find("Coins", 3);
  Find("Marrow", 1);
  Find("Coins", 4);
  Find("Coins", 5);
  EXPECT_EQ(Signs(), (std::vector{1, 12}));
  Run(2);
  EXPECT_EQ(Signs(), std::vector<int>());
  Find("Coins", 2);
  EXPECT_EQ(Signs(), std::vector{2});
  EXPECT_EQ(Managers::Player->InRunInventory->AmountOf("Coins"), 14);
}

TEST_F(FoundThingsTest, PotionsAndHeartsTellWhatTheyReallyGave) {
  Attributes().AddToAdditiveModifiers(AttributeType::Hp, 8, ModifierLifetime::Permanent);
  float most = CurrentPlayerFighter()->MaxHp();  // 120 and 8 percent
  Attributes().SetCurrentAmount(AttributeType::Hp, 50);
  Loot().ObtainHeal(25, {});
  EXPECT_EQ(Signs(), std::vector{32});
  EXPECT_EQ(CurrentPlayerFighter()->CurrentHp(), 82);
  Run(2);
  Loot().ObtainMaxHp(15, {});
  EXPECT_EQ(Signs(), std::vector{static_cast<int>(CurrentPlayerFighter()->MaxHp() - most)});
}

TEST_F(FoundThingsTest, TheHudTellsHowTheHeroIs) {
  struct {
    float Health, Grey, Shield;
    const char *HealthText, *ShieldText;  // none while there is no shield
    float HealthFill, GreyFill, ShieldFill;
  } cases[] = {
      {60, 24, 0, "60", nullptr, 0.5f, 0.7f, 0},
      {12.5f, 0, 30.5f, "12", "(30)", 12.5f / 120, 12.5f / 120, 30.5f / 120},
      {13.5f, 6, 31.5f, "14", "(32)", 13.5f / 120, 19.5f / 120, 31.5f / 120},
      {120, 0, 0, "120", nullptr, 1, 1, 0},
  };
  for (const auto& now : cases) {
    SCOPED_TRACE(now.HealthText);
    Attributes().SetCurrentAmount(AttributeType::Shield, now.Shield);
    Attributes().SetCurrentAmount(AttributeType::Hp, now.Health);
    Attributes().SetCurrentAmount(AttributeType::GreyHp, now.Grey);
    EXPECT_EQ(TextOf("numbers/now"), now.HealthText);
    EXPECT_EQ(TextOf("numbers/all"), "120");
    EXPECT_FLOAT_EQ(FillOf("filled"), now.HealthFill);
    EXPECT_FLOAT_EQ(FillOf("lost"), now.GreyFill);
    EXPECT_FLOAT_EQ(FillOf("shield"), now.ShieldFill);
    EXPECT_EQ(Health("shieldSign").IsActiveSelf(), now.ShieldText != nullptr);
    EXPECT_EQ(Health("shieldAmount").IsActiveSelf(), now.ShieldText != nullptr);
    if (now.ShieldText) EXPECT_EQ(TextOf("shieldAmount"), now.ShieldText);
  }
}

TEST_F(FoundThingsTest, TheMenuListsWhatWillComeHome) {
  auto& menu = Ui().GetSceneView(LuiViewType::Status).Owner();
  auto list = [&] {
    Ui().ShowSceneView(LuiViewType::Status);
    Run(0.5);
    std::vector<std::string> found;
    for (const auto* icon : menu.ChildAt("safe/loot/view/all/items")->FindAll<DescribableItemIcon>())
      found.push_back(icon->Item->AnalyticsName());
    bool saysNothing = menu.ChildAt("safe/loot/view/all/nothing")->IsActive();
    if (saysNothing) found.insert(found.begin(), "nothing");
    Press(Escape());
    Run(0.6);
    return found;
  };
  using Found = std::vector<std::string>;
  Find("Coins", 3);  // which stay below
  EXPECT_EQ(list(), Found{"nothing"});
  Find("ConvergerHat", 1);
  EXPECT_EQ(list(), (Found{"nothing", "ConvergerHat"}));
  Find("Marrow", 5);
  EXPECT_EQ(list(), (Found{"Marrow", "ConvergerHat"}));
}

TEST_F(FoundThingsTest, APassiveSuitsTheBuildButNoSchoolGivesTwo) {
  auto& sequence = *CurrentPlayer()->Sequence;
  auto ofSchool = [](School school) {
    const auto& all = Managers::Player->PlayerPassiveConfig()->Passives();
    return *std::ranges::find(all, school, [](const auto& passive) { return passive->School(); });
  };
  Made().SchoolsAffinities = {};
  for (auto [school, affinity] : {std::pair(School::Ice, 1), std::pair(School::Light, 2),
                                  std::pair(School::Combustion, 3), std::pair(School::Mist, 9)})
    Made().SchoolsAffinities[school] = affinity;  // Mist isn't open yet
  sequence.ApplyPassive(1, ofSchool(School::Combustion));
  int processed = 0;
  for (School expected : {School::Light, School::Ice}) {
    Loot().ObtainPassive([&] { ++processed; });
    Run(4.5);
    EXPECT_EQ(sequence.PassiveSlots()[expected == School::Light ? 0 : 2]->School(), expected);
    EXPECT_EQ(Screen(), "Hud");
  }
  EXPECT_EQ(processed, 2);
}

TEST_F(FoundThingsTest, NobodyIsOfferedAnAttributeTwice) {
  auto offer = [] {
    return Loot().GetRunBonusLootChoices(RunBonusType::AttributeBonus, 2, RarityBaseEnum::Common);
  };
  for (int held = 0; held < 5; ++held) Loot().GrantRunBonus(offer().front(), {});
  ASSERT_EQ(offer().size(), 1u);
  Loot().GrantRunBonus(offer().front(), {});
  EXPECT_TRUE(offer().empty());
  EXPECT_ANY_THROW(Loot().GetRunBonusLootChoices(RunBonusType::Heal, 1, RarityBaseEnum::Common));
}

// A twin skill would come, and never go: the screen below it stops time.
TEST_F(FoundThingsTest, NothingElseIsTakenUntilAPlaceIsChosen) {
  int taken = 0;
  CurrentPlayer()->RegisterNewInteractAction({&listener, [&] { ++taken; }}, PlayerInteractionType::Generic);
  Loot().GrantRunBonus(Loot().GetRunBonusLootChoices(RunBonusType::AddAffixSlot, 1, RarityBaseEnum::Rare)[0],
                       {});
  for (int frame = 0; Screen() == "Hud" && frame < 100; ++frame) Press(Control::Named("Keyboard/E"), 0.01);
  EXPECT_EQ(Screen(), "SequenceModifier");
  EXPECT_EQ(taken, 0);
}

}  // namespace
}  // namespace game
