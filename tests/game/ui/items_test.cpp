// What the player owns and wins, as menus show it.
#include <nlohmann/json.hpp>

#include "engine/app/state_report.h"
#include "game/core/settings_manager.h"
#include "game/player/player_manager.h"
#include "game/progression/gear_capsule_config.h"
#include "game/progression/gear_system_controller.h"
#include "game/progression/progression_manager.h"
#include "game/run_screens/run_modifier_list_ui_handler.h"
#include "game/ui/items/currencies_ui_handler.h"
#include "game/ui/items/describable_item_icon.h"
#include "game/ui/items/level_widgets.h"
#include "game/ui/widgets/lui_button.h"
#include "tests/game/ui/screens_fixture.h"

namespace game {
namespace {

using namespace engine;

class ItemsTest : public ScreensTest {
 protected:
  template <class T>
  static Ref<T> Load(const char* key) {
    return Assets::Current().Load<T>(key);
  }
  static InventoryController& Purse() { return *Managers::Progression->Inventory; }
};

TEST_F(ItemsTest, WhatWasFoundIsShownAndDescribed) {
  PlugGamepad();
  RewardConfig soap(Load<AInventoryItemConfig>("SoapItem"), 3), hat(Load<IRewardItem>("FirstMasterHat"), 1);
  Managers::Progression->ClaimRewards(std::vector{soap, hat}, false, "", true, true);
  Run(0.6);
  EXPECT_EQ(Screen(), "ObtainedItemsPopup");
  Press(GamepadControl::North);
  Press(GamepadControl::DpadRight);
  Press(GamepadControl::South);
  Run(0.6);
  EXPECT_EQ(Screen(), "ItemDescriptionPopup");
  Press(GamepadControl::East);
  Run(0.6);
  Press(GamepadControl::East);
  Run(0.6);
  EXPECT_EQ(Screen(), "Hud");
  EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(ItemsTest, ABundleOpensOnceWhoeverSkipsIt) {
  auto bundle = Load<GearCapsuleConfig>("Bundle");
  Purse().UpdateItemAmount("Soap", 4, false);
  auto& gear = *Managers::Progression->Gear;
  gear.OpenCapsules(bundle, bundle->PrimaryOpeningCost(), 1, false);
  Run(0.5);
  EXPECT_EQ(Screen(), "LootCapsulePopup");
  Run(0.7);
  Tap("skip");
  Run(3);
  EXPECT_EQ(Screen(), "ItemDescriptionPopup");
  Press(Escape());
  Run(0.5);
  EXPECT_EQ(Screen(), "Hud");
  gear.OpenCapsules(bundle, bundle->PrimaryOpeningCost(), 3, false);
  Run(5);
  EXPECT_EQ(Screen(), "ObtainedItemsPopup");
  EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(ItemsTest, ATileForgetsWhatItShowedBefore) {
  auto& object = Show(R"({"template": "ItemIcon"})");
  auto& tile = object.Get<DescribableItemIcon>();
  auto read = [&] {
    std::string shown;
    for (auto& part : object.Children())
      if (part->IsActive() && part->Name != "back" && part->Name != "icon") shown += part->Name + " ";
    return shown + object.ChildAt("amount/text")->Get<Label>().Text;
  };
  Managers::Settings->SetColorblindMode(true);
  auto soap = Load<AInventoryItemConfig>("SoapItem");
  tile.Initialize(soap, 12);
  EXPECT_EQ(read(), "rarity amount 12");
  EXPECT_EQ(object.ChildAt("rarity")->Get<Label>().Text, "R");
  tile.UpdateAmount(1'234'567);
  EXPECT_EQ(read(), "rarity amount 1234567");

  auto gear =
      Managers::Progression->Gear->LootGear(*Load<PreGeneratedInventoryItemGearConfig>("FirstMasterHat"));
  gear->SetLocked(true);
  tile.InitializeWithGearSlot(gear.get(), *gear->Slot(), true);
  EXPECT_EQ(read(), "rarity amount worn locked Lvl 0");
  tile.InitializeWithGearSlot({}, *gear->Slot(), false, [](auto&) { ADD_FAILURE() << "there is nothing"; });
  EXPECT_EQ(read(), "amount Lvl 0");
  tile.OnClick();

  struct Case {
    RewardState state;
    const char* shown;
  };
  for (auto [state, shown] :
       {Case{RewardState::Locked, "rarity amount lock 5"},
        Case{RewardState::Claimable, "lit rarity amount 5"},
        Case{RewardState::Claimed, "rarity amount check 5"}, Case{RewardState::Display, "rarity amount 5"}}) {
    tile.InitializeWithReward({soap, 5}, state, [](auto&) {}, true);
    EXPECT_EQ(read(), shown);
  }
}

TEST_F(ItemsTest, TheBarFollowsThePurseAndEachNewRun) {
  auto& kept = Show(R"({"template": "CurrencyBar", "with": [{"type": "CurrenciesUiHandler",
    "_currenciesToDisplay": ["MarrowItem"], "_currenciesToDisplayIfObtained": ["ChalkItem"]}]})");
  auto& inRun = Show(
      R"({"template": "CurrencyBar", "with": [{"type": "CurrenciesUiHandler", "_currenciesToTrackType": "InRun"}]})");
  auto read = [](const SceneObject& bar) {
    std::string amounts;
    for (auto* label : bar.FindAll<Label>()) amounts += label->Text + " ";
    return amounts;
  };
  int marrow = Purse().AmountOf("Marrow");
  Purse().UpdateItemAmount("Marrow", 5, false);
  EXPECT_EQ(read(kept), std::to_string(marrow + 5) + " ");
  Purse().UpdateItemAmount("Chalk", 2, false);
  EXPECT_EQ(read(kept), std::to_string(marrow + 5) + " 2 ");
  EXPECT_EQ(read(inRun), "");
  Managers::Player->ResetInRunInventory();
  Run(0.02);
  Managers::Player->InRunInventory->UpdateItemAmount("Coins", 7, false);
  EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(ItemsTest, OneModifierAtATimeIsDescribed) {
  auto& object = Show(R"({"template": "RunModifierList"})");
  object.Get<RunModifierListUiHandler>().Initialize({RunModifierType::Bulb, RunModifierType::HarderBosses},
                                                    1);
  auto seen = [&] {
    std::string seen;
    for (auto* entry : object.FindAll<RunModifierUiHandler>()) seen += entry->IsActive() ? "x" : ".";
    return seen;
  };
  auto press = [&](const char* kind, int index) {
    object.ChildAt(kind)->Children()[index]->Get<RunModifierUiHandler>().OnClick();
  };
  EXPECT_EQ(seen(), "xxx...");
  press("icons", 1);
  EXPECT_EQ(seen(), "x.x.x.");
  press("icons", 2);
  EXPECT_EQ(seen(), "xx...x");
  press("descriptions", 2);
  EXPECT_EQ(seen(), "xxx...");
}

TEST_F(ItemsTest, ALevelStaysWithinItsLimits) {
  auto& object = Show(R"({"components": [{"type": "LayoutRect"},
      {"type": "CorruptionLevelSelectorUiHandler", "_level": "level", "_decreaseLevelButton": "less", "_increaseLevelButton": "more"}],
    "children": [{"name": "less", "template": "MenuButton"}, {"name": "more", "template": "MenuButton"},
      {"name": "level", "components": [{"type": "LayoutRect"}, {"type": "AdventurerLevelUiHandler", "_spriteParents": "level"}],
       "children": [{"name": "tens", "components": [{"type": "LayoutRect"}, {"type": "Image"}]},
                    {"name": "ones", "components": [{"type": "LayoutRect"}, {"type": "Image"}]}]}]})");
  auto& selector = object.Get<CorruptionLevelSelectorUiHandler>();
  selector.Initialize(8, 0, 9);
  selector.OnIncreaseLevel();
  selector.OnIncreaseLevel();
  EXPECT_EQ(selector.CurrentLevel(), 9);
  EXPECT_FALSE(object.ChildAt("more")->IsActive());
  auto digit = [&](const char* place) { return object.ChildAt(place)->Get<Image>().Sprite; };
  EXPECT_EQ(digit("level/tens"), Load<Sprite>("Corrupted1"));  // it is read from 1 on
  EXPECT_EQ(digit("level/ones"), Load<Sprite>("Corrupted0"));
}

TEST_F(ItemsTest, NewsLeaveOutWhatThereIsNothingToTellOf) {
  Managers::Settings->WhatsNewPopupVersion = "9.1";
  Ui().InstantiatePopup("WhatsNewPopup");
  Run(0.5);
  std::string texts = StateReport::Of("texts").dump();
  EXPECT_NE(texts.find("New in 9.1"), std::string::npos);
  EXPECT_NE(texts.find("Your things"), std::string::npos);
  EXPECT_EQ(texts.find("Fights"), std::string::npos);
}

}  // namespace
}  // namespace game
