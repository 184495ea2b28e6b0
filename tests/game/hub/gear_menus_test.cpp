// What can be done with gear between two runs, on the screens of the kitchen.
#include <fmt/format.h>

#include "engine/ui/label.h"
#include "engine/world.h"
#include "game/fighters/fighter_entity.h"
#include "game/hub/menus/gear_set_preference.h"
#include "game/hub/menus/loadouts_screen.h"
#include "game/player/player_manager.h"
#include "game/progression/character_progression_config.h"
#include "game/progression/gear_system_controller.h"
#include "game/progression/guild_controller.h"
#include "game/progression/loadouts_controller.h"
#include "game/ui/controls/focus.h"
#include "game/ui/items/describable_item_icon.h"
#include "game/ui/items/gear_grid_with_tabs_ui_handler.h"
#include "game/ui/widgets/lui_button.h"
#include "tests/game/app/test_ads.h"
#include "tests/game/hub/kitchen_fixture.h"

namespace game {
namespace {

using namespace engine;

class GearMenusTest : public KitchenTest {
 protected:
  static GearSystemController& Gear() { return *Progression().Gear; }
  static CharacterProgressionController& Wearer() { return *Progression().Guild->CurrentCharacter(); }
  static GearPtr Loot(const std::string& rarity, const std::string& model) {
    auto& assets = Assets::Current();
    return Gear().LootGear(assets.Load<GearRarityConfig>(rarity + "Gear"),
                           assets.Load<InventoryItemGearConfig>(model));
  }

  SceneObject& Open(LuiViewType view, const std::string& tab) {
    Ui().ShowSceneView(view);
    Run(0.6);
    Tap(tab);
    Run(0.2);
    return *Ui().GetSceneView(view).Owner().ChildAt("body/pages/" + tab);
  }
  void OpenCharacter(const std::string& tab) {
    Ui().ShowSceneView(LuiViewType::Classes);
    Run(0.6);
    Tap("select");
    Run(0.6);
    Tap(tab);
    Run(0.2);
  }
  static std::string Order(const SceneObject& page) {
    std::string order;
    for (const auto& gear : page.FindInChildren<GearGridWithTabsUiHandler>()->GearToDisplay())
      order += (order.empty() ? "" : " ") + gear->Config->Id();
    return order;
  }
  void TapGear(const SceneObject& page, const GearPtr& gear) {
    const auto& shown = page.FindInChildren<GearGridWithTabsUiHandler>()->GearToDisplay();
    auto place = std::ranges::find(shown, gear) - shown.begin();
    Tap(Ui().ButtonOf("GearGridIndex" + std::to_string(place))->Owner());
    Run(0.1);
  }
};

TEST_F(GearMenusTest, ThreeAlikeBecomeABetterOneAndTheNextFightFeelsIt) {
  auto main = Loot("Common", "MasterHat"), second = Loot("Common", "MasterHat"),
       third = Loot("Common", "MasterHat");
  auto otherSet = Loot("Common", "ConjurerHat"), fourth = Loot("Common", "MasterHat");
  Wearer().EquipGear(main, false);
  auto health = [] { return CurrentPlayerFighter()->MaxHp(); };
  float before = health();

  Gear().SetGearSlotLevel(*main->Slot(), 2 * main->MaxLevel());  // which only the better one can use
  auto& page = Open(LuiViewType::Blacksmith, "merge");
  TapGear(page, main);
  std::string promised = page.ChildAt("panel/result/main/value/more")->Find<Label>()->Text;
  EXPECT_TRUE(Ui().ButtonOf("mergeAll")) << "common ones can be merged whatever is chosen";
  for (auto& wrong : {main, otherSet}) TapGear(page, wrong);
  EXPECT_FALSE(IsUsable("merge"));
  TapGear(page, second);
  TapGear(page, second);
  EXPECT_FALSE(IsUsable("merge"));
  TapGear(page, third);
  TapGear(page, fourth);  // there is no room for it
  ASSERT_TRUE(IsUsable("merge"));
  TapButton("merge", 0.3);
  EXPECT_EQ(Ui().CurrentUiInputsState, UiInputsState::NoInputs);
  Run(1.2);
  EXPECT_EQ(Ui().CurrentUiInputsState, UiInputsState::Base);
  EXPECT_EQ(Screen(), "ItemDescriptionPopup");
  EXPECT_EQ(main->Rarity(), RarityBaseEnum::Rare);
  EXPECT_EQ(promised, fmt::format("+{:.0f}", main->GetMainAttribute(main->CurrentLevel()).second));
  EXPECT_EQ(Gear().Gears.size(), 3u);
  EXPECT_FALSE(Gear().Gears.Find(third->InstanceId));
  EXPECT_GT(health(), before);
}

TEST_F(GearMenusTest, ThePageMayCloseWhileGearIsSewn) {
  std::vector<GearPtr> alike{Loot("Common", "MasterHat"), Loot("Common", "MasterHat"),
                             Loot("Common", "MasterHat")};
  auto& page = Open(LuiViewType::Blacksmith, "merge");
  for (auto& gear : alike) TapGear(page, gear);
  TapButton("merge", 0.1);
  ASSERT_EQ(Ui().CurrentUiInputsState, UiInputsState::NoInputs);
  page.SetActive(false);
  Run(0.1);
  EXPECT_EQ(Ui().CurrentUiInputsState, UiInputsState::Base);
}

TEST_F(GearMenusTest, WhatIsRecycledIsTakenOffAndPaysPatches) {
  auto worn = Loot("Rare", "MasterHat"), plain = Loot("Common", "MasterBoots"),
       kept = Loot("Common", "MasterCoat");
  Wearer().EquipGear(worn, false);
  kept->SetLocked(true);
  auto& page = Open(LuiViewType::Blacksmith, "recycle");
  EXPECT_EQ(Order(page), "MasterBoots MasterHat MasterCoat");  // worn, then locked pieces come last
  for (auto& gear : {worn, plain, kept}) TapGear(page, gear);
  auto& description = *page.ChildAt("panel/about/view/item");
  EXPECT_TRUE(description.IsActive());
  Tap(*page.ChildAt("grid/list"));  // between the pieces
  EXPECT_FALSE(description.IsActive());
  TapButton("recycle");
  EXPECT_EQ(Selected(), "okay");  // of the popup that counts the patches
  EXPECT_EQ(Order(page), "MasterCoat");
  EXPECT_FALSE(Wearer().IsGearEquipped(worn));
  EXPECT_EQ(Inventory().AmountOf("Patches"), 5);
  EXPECT_FALSE(IsUsable("recycle"));
}

TEST_F(GearMenusTest, ADoubleTapAltersOnce) {
  Give("BeatChapter2", 1);  // before that nothing is altered
  Give("Patches", 1000);
  auto hat = Loot("Legendary", "MasterHat");
  auto& page = Open(LuiViewType::Blacksmith, "reroll");
  Ui().CloseAllPopups();  // the shop has something new after that chapter
  Run(0.7);
  TapGear(page, hat);
  int price = hat->GearRarity()->RerollSingleSecondaryAttributeCost.front().Cost();
  for (double pause : {0.2, 0.7, 0.2}) {
    Tap(*page.ChildAt("panel/piece/lines/1/reroll"));
    Run(pause);
  }
  EXPECT_EQ(Has("Patches"), 1000 - 2 * price);
}

TEST_F(GearMenusTest, KeysStayWithThePieceThatIsPutOn) {
  for (const char* model : {"MasterBoots", "MasterCoat", "MasterHat"}) Loot("Common", model);
  auto lantern = Loot("Common", "MasterLantern");
  OpenCharacter("gear");
  const auto& shown = View(LuiViewType::Classes).FindInChildren<GearGridWithTabsUiHandler>()->GearToDisplay();
  auto cellOf = [&](const GearPtr& gear) {
    auto place = std::ranges::find(shown, gear) - shown.begin();
    return Ui().ButtonOf("GearGridIndex" + std::to_string(place))->Button();
  };
  auto before = cellOf(lantern);
  before->Select();
  for (int press = 0; press < 2; ++press) {  // on the piece, and on the button that puts it on
    Press(Control::Named("Keyboard/Return"));
    Run(0.2);
  }
  EXPECT_TRUE(Wearer().IsGearEquipped(lantern));
  EXPECT_NE(cellOf(lantern), before) << "what is worn comes first";
  EXPECT_TRUE(cellOf(lantern)->IsSelected());

  for (const auto& item : {Gear().Config->GearLevelUpCostConfig->CommonLevelUpResource,
                           lantern->Slot()->SpecificLevelUpResource})
    Give(item->Id(), 99999);
  View(LuiViewType::Classes).ChildAt("details/safe/pages/gear/panel/figure/worn/5")->Find<Button>()->Select();
  Press(Control::Named("Keyboard/Return"));
  for (const char* key : {"Keyboard/Down", "Keyboard/Right", "Keyboard/Return"}) Press(Control::Named(key));
  EXPECT_EQ(Gear().LevelOf(*lantern->Slot()), lantern->MaxLevel()) << "what it can't use isn't paid for";
  for (int press = 0; press < 5; ++press) {
    Press(Control::Named("Keyboard/Return"));
    Run(0.7);
  }
  EXPECT_TRUE(Wearer().IsGearEquipped(lantern)) << "whoever presses on takes nothing off";

  for (const char* key : {"Keyboard/Left", "Keyboard/Up", "Keyboard/Right", "Keyboard/Down"})
    for (int press = 0; press < 3; ++press) {
      Press(Control::Named(key));
      EXPECT_TRUE(HasFocus(*View(LuiViewType::Classes).ChildAt("details/safe/pages/gear/details")))
          << key << " leads to what the description covers";
    }
}

TEST_F(GearMenusTest, GearIsDescribedBesideWhatWasTouchedUntilThePlayerGoesBack) {
  auto hat = Loot("Common", "MasterHat");
  Wearer().EquipGear(hat, false);
  OpenCharacter("gear");
  const auto& page = *View(LuiViewType::Classes).ChildAt("details/safe/pages/gear");
  const auto& description = *page.ChildAt("details");
  const auto& worn = *page.ChildAt("panel/figure/worn/1");
  Tap(worn);
  Run(0.1);
  EXPECT_LT(MiddleOf(description).x, MiddleOf(worn).x);
  EXPECT_TRUE(Ui().ButtonOf("levelUp"));
  TapGear(page, hat);
  EXPECT_GE(MiddleOf(description).x, MiddleOf(worn).x);
  EXPECT_FALSE(Ui().ButtonOf("levelUp"));
  const auto& highlight = *Ui().ButtonOf("GearGridIndex0")->Owner().ChildAt("lit");
  EXPECT_TRUE(highlight.IsActive());

  Press(Escape());
  EXPECT_FALSE(description.IsActive());
  EXPECT_FALSE(highlight.IsActive());
  EXPECT_TRUE(page.IsActive());
}

TEST_F(GearMenusTest, WhatGearChangesIsReadAtOnceAndFlares) {
  auto hat = Loot("Common", "MasterHat");
  OpenCharacter("gear");
  const auto& page = *View(LuiViewType::Classes).ChildAt("details/safe/pages/gear");
  auto value = [&](const char* attribute) {
    return page.ChildAt(std::string("panel/figure/look/") + attribute + "/value");
  };
  auto health = [&] { return value("lasts/Hp")->Get<Label>().Text; };
  std::string before = health();
  TapGear(page, hat);
  TapButton("wear");
  EXPECT_GT(std::stoi(health()), std::stoi(before));
  EXPECT_FALSE(value("lasts/Hp")->Children().empty());
  EXPECT_TRUE(value("strikes/MagicDamage")->Children().empty()) << "it is what it was";
}

TEST_F(GearMenusTest, WhatSomebodyElseWearsIsNotMarkedAsWorn) {
  auto hat = Loot("Common", "MasterHat");
  Wearer().EquipGear(hat, false);
  Give("HasOtto", 1);
  Progression().Guild->EquipCharacter(*Progression().Guild->Characters.Find("CharacterBrannic"), false);
  OpenCharacter("gear");
  const auto& cell = Ui().ButtonOf("GearGridIndex0")->Owner();
  EXPECT_FALSE(cell.ChildAt("worn")->IsActive());
  Wearer().EquipGear(hat, false);
  View(LuiViewType::Classes).FindInChildren<GearGridWithTabsUiHandler>()->RefreshGrid(false, false);
  Run(0.1);
  EXPECT_TRUE(cell.ChildAt("worn")->IsActive());
}

TEST_F(GearMenusTest, AnOutfitIsKeptAndPutOnAgain) {
  auto hat = Loot("Common", "MasterHat"), other = Loot("Common", "ConjurerHat");
  Wearer().EquipGear(hat, false);
  OpenCharacter("loadouts");
  auto& page = *Ui().GetSceneView(LuiViewType::Classes).Owner().ChildAt("details/safe/pages/loadouts");
  auto& outfits = *Progression().Loadouts;
  TapButton("newLoadout");
  ASSERT_EQ(outfits.Loadouts().size(), 2u);
  EXPECT_FALSE(IsUsable("wearLoadout"));
  Wearer().EquipGear(other, false);
  page.SetActive(false);
  page.SetActive(true);
  page.Find<LoadoutsUiHandler>()->SelectLoadout(outfits.Loadouts()[1]);
  ASSERT_TRUE(IsUsable("wearLoadout"));
  TapButton("wearLoadout");
  EXPECT_TRUE(Wearer().IsGearEquipped(hat));

  auto* row = page.FindInChildren<LoadoutSelectorUiHandler>();
  row->Owner().Find<Button>()->Select();
  Press(Control::Named("Keyboard/Right"));
  EXPECT_EQ(Selected(), "rename");
  row->OnStartRenaming();
  EXPECT_EQ(Selected(), "input");  // choosing the row doesn't take the focus away
  auto& input = *row->Owner().ChildAt("input")->Find<TextInput>();
  input.Text = std::string(40, 'x');
  input.End();
  EXPECT_EQ(Selected(), "LoadoutRow");
  EXPECT_EQ(outfits.Loadouts()[0]->Name, std::string(32, 'x'));
  row->OnMoveDown();
  EXPECT_EQ(outfits.Loadouts()[1]->Name, std::string(32, 'x'));
  TapButton("newLoadout");
  for (int tap = 0; tap < 2; ++tap) TapButton("forgetLoadout", 0.15);
  EXPECT_EQ(outfits.Loadouts().size(), 2u) << "the second of two taps isn't meant for the next one";
  for (int i = 0; i < 2; ++i) {
    Run(0.7);
    TapButton("forgetLoadout");
  }
  EXPECT_EQ(outfits.Loadouts().size(), 1u);
}

TEST_F(GearMenusTest, ManyBundlesAreOpenedAtOnce) {
  auto& page = Open(LuiViewType::Inventory, "bundles");
  auto& slot = *page.ChildAt("kinds/common");
  auto several = slot.ChildAt("several");
  struct Case {
    int soap;
    std::string text;
  };
  Inventory().SetItemAmount("Marrow", 0, false);
  for (const auto& [soap, text] : {Case{2, ""}, {7, "Open 7"}, {40, "Open 10"}, {150, "Open 100"}}) {
    Inventory().SetItemAmount("Soap", soap, false);  // as when it is bought there
    EXPECT_EQ(several->IsActive() ? several->ChildAt("content/label")->Find<Label>()->Text : "", text)
        << soap;
  }
}

// By thumb, "All right" lies over the button.
TEST_F(GearMenusTest, WhoeverPressesThroughABundlePaysOnlyOnce) {
  Give("Marrow", 5000);  // which buys the next ones
  int marrow = Has("Marrow");
  auto& several = *Open(LuiViewType::Inventory, "bundles").ChildAt("kinds/common/several");
  for (double pause : {0.3, 0.8})
    for (bool hasKeys : {false, true}) {
      Inventory().SetItemAmount("Soap", 7, false);
      several.Find<Button>()->Select();
      for (double time = 0; time < 8; time += pause) {
        float tremble = std::fmod(time, 1) * 40;
        if (hasKeys) {
          Press(Control::Named("Keyboard/Return"));
        } else {
          Touch(TouchPhase::Began, MiddleOf(several) + Vec2{80 + tremble, 0});
          Touch(TouchPhase::Ended, MiddleOf(several) + Vec2{80 + tremble, 0});
        }
        Run(pause);
      }
      EXPECT_EQ(Has("Soap"), 0);
      EXPECT_EQ(Has("Marrow"), marrow) << pause << " " << hasKeys;
      Run(2);
      Ui().CloseAllPopups();
      Run(2);
    }
}

TEST_F(GearMenusTest, AnAdThatWasClosedEarlyCanBeWatchedAgain) {
  auto real = Managers::Ads;
  {
    TestAds ads;
    auto& free = *Open(LuiViewType::Inventory, "bundles").ChildAt("kinds/common/free");
    Tap(free);
    EXPECT_FALSE(free.IsActive());
    ads.End();
    EXPECT_TRUE(free.IsActive());
    Run(0.5);
    Tap(free);
    EXPECT_EQ(ads.Shown, 2);
    ads.Reward();
    EXPECT_FALSE(free.IsActive()) << "there is one a day";
  }
  Managers::Ads = real;
}

TEST_F(GearMenusTest, SorrelRemembersWhichSetIsWanted) {
  Open(LuiViewType::Inventory, "bundles");
  auto offered = [&] {
    TapButton("gearSet", 0.6);
    std::string sets;
    for (auto* set : Ui().CurrentDisplayedScreen().Screen->ScreenObject().FindAll<SelectGearSetButton>())
      sets += set->Owner().ChildAt("name")->Find<Label>()->Text +
              (set->Owner().ChildAt("chosen")->IsActive() ? " (wanted), " : ", ");
    return sets;
  };
  EXPECT_EQ(offered(), "Converger's set, Conjurer's set, ");  // what is merged at random isn't among them
  Tap("GearSetButton");
  Run(0.6);
  ASSERT_TRUE(Gear().PreferredGearSet);
  EXPECT_EQ(offered(), Gear().PreferredGearSet->Id() == "Conjurer"
                           ? "Converger's set, Conjurer's set (wanted), "
                           : "Converger's set (wanted), Conjurer's set, ");
  Tap("none");
  Run(0.6);
  EXPECT_FALSE(Gear().PreferredGearSet);
}

TEST_F(GearMenusTest, TheLastOfAThingLeavesItsPage) {
  Inventory().SetItemAmount("Cloth", 3, false);
  Inventory().SetItemAmount("Spoons", 1, false);
  auto& page = Open(LuiViewType::Inventory, "materials");
  auto described = [&] { return page.ChildAt("panel/about/view/item/head/texts/name")->Find<Label>()->Text; };
  EXPECT_EQ(described(), Assets::Current().Load<InventoryItemResourceConfig>("SpoonsItem")->Name());
  Press(Control::Named("Keyboard/Right"));
  EXPECT_EQ(described(), "Cloth");
  Press(Control::Named("Keyboard/Left"));
  Inventory().UpdateItemAmount("Spoons", -1, false);
  EXPECT_EQ(described(), "Cloth");
  Inventory().UpdateItemAmount("Cloth", -3, false);
  Run(0.1);
  EXPECT_TRUE(page.ChildAt("empty")->IsActive());
}

TEST_F(GearMenusTest, GearIsFoundByWhatOneWantsOfIt) {
  // In the order in which they were found.
  auto worn = Loot("Common", "MasterHat");
  Loot("Common", "MasterBoots");
  Loot("Epic", "ConjurerBoots");
  Loot("Common", "ConjurerHat");
  Loot("Common", "MasterBoots");
  Wearer().EquipGear(worn, false);
  auto names = [](std::vector<GearFilter> filters, std::vector<GearSortingPriority> priorities) {
    std::vector<GearPtr> gears;
    for (const auto& [id, gear] : Gear().Gears) gears.push_back(gear);
    std::string text;
    for (auto& gear : GetSortedGear(GetFilteredGear(gears, filters), std::move(priorities)))
      text += gear->Config->Id() + " ";
    return text;
  };
  using F = GearFilterCriteria;
  using enum GearFilterBehaviour;
  std::vector<GearSortingPriority> unsorted;
  EXPECT_TRUE(names({}, BaseSortingPriority()).starts_with("MasterHat ConjurerBoots "));
  EXPECT_EQ(names({{F::Slot, GearFilterBehaviour::None, {"Hat"}}}, unsorted),
            "MasterHat MasterBoots ConjurerBoots ConjurerHat MasterBoots ");
  EXPECT_EQ(names({{F::IsEquippedByAnyCharacter, Hide, {}}, {F::Rarity, Show, {"Common"}}}, unsorted),
            "MasterBoots ConjurerHat MasterBoots ");
  auto first = BaseSortingPriority();
  first.push_back({GearSortingCriteria::Rarity, GearSortingOrder::Ascending, 0, {}});
  EXPECT_TRUE(names({}, first).ends_with("ConjurerBoots "));
}

}  // namespace
}  // namespace game
