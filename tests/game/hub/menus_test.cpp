// The menus of the kitchen: the handbook, the Stairs, Osk's board, and the guild's characters.
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "engine/world.h"
#include "game/app/services/analytics_services.h"
#include "game/app/services/services.h"
#include "game/hub/fanarts_manager.h"
#include "game/hub/menus/skill_tree_ui_handler.h"
#include "game/live/missions/achievements_controller.h"
#include "game/live/missions/beginner_journey_controller.h"
#include "game/live/missions/mission_widgets.h"
#include "game/pets_and_trees/affixes_progression_controller.h"
#include "game/pets_and_trees/skill_tree_progression_controller.h"
#include "game/progression/guild_controller.h"
#include "game/ui/controls/focus.h"
#include "game/ui/items/star_widgets.h"
#include "game/ui/widgets/lui_button.h"
#include "tests/game/hub/kitchen_fixture.h"

namespace game {
namespace {

using namespace engine;

class HubMenusTest : public KitchenTest {
 protected:
  void Open(const std::string& button, double seconds = 1) {
    Tap(button);
    Run(seconds);
  }
  static std::vector<std::string> ShownRows(SceneObject& parent) {
    std::vector<std::string> rows;
    for (auto* row : parent.FindAll<MissionUiHandler>())
      if (row->Owner().IsActive()) rows.push_back(row->Owner().ChildAt("text")->Find<Label>()->Text);
    return rows;
  }
};

TEST_F(HubMenusTest, WhatWasClaimedStaysAboveUntilTheHandbookCloses) {
  auto& ladders = *Progression().Achievements;
  auto& enemies = *ladders.MissionsByType.Find(AchievementType::DefeatEnemies);
  auto& runes = *ladders.MissionsByType.Find(AchievementType::LootRunes);
  enemies[0]->DevCheatValidateMission();
  enemies[1]->DevCheatValidateMission();
  for (auto& mission : runes) mission->DevCheatValidateMission();

  Open("handbook");
  ASSERT_EQ(Screen(), "Handbook");
  Open("ladders");
  auto& list = *View(LuiViewType::Handbook).ChildAt("body/pages/ladders/list/view/rows");
  size_t all = ladders.MissionsByType.size() + 3;  // two rungs of one ladder, three of the other
  EXPECT_EQ(ShownRows(list).size(), all);

  Open("claimAll");
  EXPECT_TRUE(ladders.AllMissions().size() > 5 && !ladders.HasRewardsToClaim());
  EXPECT_EQ(ShownRows(list).size(), all + 1) << "the next rung of the first ladder, and nothing twice";
  EXPECT_EQ(ShownRows(list)[0], enemies[0]->GenerateDescription());
  Ui().CloseAllPopups();
  Run(1);
  Press(Escape());
  Run(1);
  Open("handbook");
  EXPECT_EQ(ShownRows(list).size(), ladders.MissionsByType.size());
  EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(HubMenusTest, TheStairsSellOneStepAfterTheOther) {
  Give("Marrow", 45 - Has("Marrow"));
  Open("stairs", 1.5);
  auto& stairs = *Progression().SkillTreeProgression;
  auto& bubble = *View(LuiViewType::SkillTree).ChildAt("body/view/flights/bubble");
  ASSERT_TRUE(bubble.IsActive());
  for (int tap = 0; tap < 2; ++tap) Open("buy", 0.15);
  EXPECT_EQ(stairs.PurchasedUpgrades.size(), 2u) << "brisk taps buy on, where only the price is another one";
  EXPECT_EQ(Has("Marrow"), 0);
  Open("buy");
  EXPECT_EQ(stairs.PurchasedUpgrades.size(), 2u) << "too dear";
  EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(HubMenusTest, TheStairsKeepWhatWasChosenWhileTheyCame) {
  Open("stairs", 0.4);
  auto& flights = *View(LuiViewType::SkillTree).ChildAt("body/view/flights");
  const auto& description = flights.ChildAt("bubble")->GetInChildren<Label>().Text;
  for (auto* cell : flights.FindAll<SkillTreeUpgradeUiHandler>(Include::Active))
    cell->OnUpgradeSelectionButtonClicked();
  auto chosen = description;  // the last one
  Run(1);
  EXPECT_EQ(description, chosen);
}

TEST_F(HubMenusTest, WhoHasClimbedAllOfItSeesTheLastStep) {
  Progression().SkillTreeProgression->DevCheatPurchaseAllUpgradesUntilAscensionLevel(99, false);
  Open("stairs", 1.5);
  auto& bubble = *View(LuiViewType::SkillTree).ChildAt("body/view/flights/bubble");
  EXPECT_TRUE(bubble.IsActive());
  EXPECT_FALSE(bubble.ChildAt("buy")->IsActive());
}

TEST_F(HubMenusTest, TheBoardSellsWhatSchoolsHaveOpen) {
  for (int chalk : {0, 15}) {  // one looks at it first, and comes again with the price
    Ui().CurrentSceneController()->CloseAllViews();
    Run(0.5);
    Give("Chalk", chalk - Has("Chalk"));
    Ui().ShowSceneView(LuiViewType::Affixes);
    Run(0.5);
  }
  Open("buy");
  auto& trees = Progression().AffixesProgression->TechTrees;
  EXPECT_EQ(trees.Find(School::Combustion)->get()->PurchasedUpgrades,
            std::vector<std::string>{"Combustion1"});
  EXPECT_EQ(Has("Chalk"), 0);
  EXPECT_FALSE(View(LuiViewType::Affixes).ChildAt("body/panel/item/buy")->Find<LuiButton>()->Interactable());
  EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(HubMenusTest, AnotherCharacterIsPlayedOnceHeIsThere) {
  Open("guild");
  auto& selection = *View(LuiViewType::Classes).ChildAt("selection/safe");
  auto current = [] { return Progression().Guild->CurrentCharacter()->Id(); };
  Open("next");
  EXPECT_FALSE(selection.ChildAt("select")->IsActive()) << "Otto isn't here yet";
  Give("HasOtto", 1);
  Open("next");
  Open("next");
  Open("select");
  EXPECT_EQ(current(), "CharacterBrannic");

  Give("Spoons", 5 - Has("Spoons"));
  Open("upgrade");
  EXPECT_EQ(Progression().Guild->CurrentCharacter()->CurrentStarLevel, 1);
  EXPECT_EQ(Has("Spoons"), 0);
  EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(HubMenusTest, KeysGoThroughTheGuildWithoutChoosing) {
  Give("HasIlka", 1);
  Open("guild");
  auto played = Progression().Guild->CurrentCharacter();
  View(LuiViewType::Classes).ChildAt("selection/safe/next")->Find<Button>()->Select();
  for (int press = 0; press < 4; ++press) {
    Press(Control::Named("Keyboard/Return"));
    Run(0.7);
  }
  EXPECT_EQ(Selected(), "next");
  EXPECT_EQ(Progression().Guild->CurrentCharacter(), played);
}

TEST_F(HubMenusTest, BriskPressesLeadToACharactersPages) {
  Press(Control::Named("Keyboard/Tab"));
  for (int press = 0; press < 3; ++press) {
    Run(0.4);
    Press(Control::Named("Keyboard/Return"));
  }
  EXPECT_TRUE(View(LuiViewType::Classes).ChildAt("details")->IsActive());
}

TEST_F(HubMenusTest, KeysLeadIntoTheMenusAndBackStepByStep) {
  Give("Spoons", 5 - Has("Spoons"));
  struct {
    const char *Key, *Selected;
  } steps[] = {{"Tab", "guild"},     {"Return", "select"}, {"Return", "stars"},
               {"Escape", "select"}, {"Escape", "guild"},  {"Right", "inventory"}};
  for (auto [key, selected] : steps) {
    Press(Control::Named(std::string("Keyboard/") + key));
    Run(0.7);
    EXPECT_EQ(Selected(), selected) << key;
  }
  Press(Escape());
  EXPECT_EQ(Screen(), "Hud");

  Open("guild");
  Open("select", 0.1);
  Open("upgrade");  // where the button was that led here
  EXPECT_EQ(Has("Spoons"), 5) << "a second tap buys nothing";

  Run(1);
  for (int presses = 0; presses < 8; ++presses) {
    Press(Control::Named("Keyboard/Return"));
    Run(0.8);
  }
  EXPECT_EQ(Has("Spoons"), 0);
  EXPECT_EQ(Screen(), "Classes") << "whoever can't pay any more stays where he is";
}

TEST_F(HubMenusTest, APageThatComesBelowAPopupLeavesItTheKeys) {
  Press(Control::Named("Keyboard/Tab"));
  Ui().OpenYesNoPopup("Sure?", {}, {});
  Run(0.7);
  Ui().ShowSceneView(LuiViewType::Affixes);
  EXPECT_EQ(Selected(), "no");
  Tap("panel");
  Press(Control::Named("Keyboard/Return"));
  EXPECT_EQ(Selected(), "no");
  Press(Escape());
  Run(0.7);
  EXPECT_TRUE(HasFocus(View(LuiViewType::Affixes)));
}

// The signs of the shoulder buttons make a row of tabs longer.
TEST_F(HubMenusTest, TabsFitBesideTheSignsOfAGamepad) {
  PlugGamepad();
  Press(GamepadControl::DpadUp);
  for (auto view :
       {LuiViewType::CashShop, LuiViewType::Pets, LuiViewType::MissionsBoard, LuiViewType::Inventory,
        LuiViewType::Blacksmith, LuiViewType::Handbook, LuiViewType::StartRunBiWeeklyEventMode}) {
    SCOPED_TRACE(NameOf(view));
    Ui().ShowSceneView(view);
    Run(0.5);
    auto edges = [](const SceneObject& object) {
      auto& rect = *LayoutRect::Of(object);
      return std::pair(rect.ToScreen(rect.Area().min).x, rect.ToScreen(rect.Area().max).x);
    };
    auto& tabs = *View(view).ChildAt("body/tabs");
    ASSERT_TRUE(tabs.ChildAt("previous")->IsActive());
    EXPECT_GE(edges(*tabs.ChildAt("previous")).first, edges(View(view)).first);
    EXPECT_LE(edges(*tabs.ChildAt("next")).second, edges(View(view)).second);
  }
}

TEST_F(HubMenusTest, TheGalleryShowsAPageAWeekAndIsNewUntilSeen) {
  struct Configuration : IRemoteConfiguration {
    std::string List;
    void SetDefaults(const Defaults&, std::function<void()>) override {}
    void FetchAndActivate(std::function<void(bool)>) override {}
    std::string Text(const std::string&) const override { return List; }
    int64_t Int64(const std::string&) const override { return 0; }
    bool Flag(const std::string&) const override { return false; }
  };
  auto remote = std::make_shared<Configuration>();
  Services::Current().RemoteConfiguration = remote;
  for (int i = 0; i < 12; ++i)
    remote->List += (i ? "," : "{\"fanarts\": [") + std::string("{\"artistName\": \"") + std::to_string(i) +
                    "\", \"artistSocialLink\": \"\", \"artUrl\": \"" +
                    (i == 2       ? "SettingsView"
                     : i % 2 == 1 ? "file:///x"
                                  : "GalleryTheGuild") +
                    "\"}";
  remote->List += "]}";

  auto& gallery = *Managers::Fanarts;
  auto before = GameClock.localNow;
  struct {
    int Day;
    const char* First;
    size_t Count;
  } weeks[] = {{1, "0", 5}, {7, "5", 5}, {14, "10", 2}, {21, "0", 5}};
  for (auto [day, first, count] : weeks) {
    GameClock.localNow = [day] { return DateTime(2024, 1, day, 12); };
    gallery.RefreshFanarts();
    ASSERT_EQ(gallery.FanartsData.size(), count) << day;
    EXPECT_EQ(gallery.FanartsData[0]->artistName, first);
  }
  EXPECT_TRUE(gallery.HasNewFanarts());
  gallery.OnFanartsDisplayed();
  EXPECT_FALSE(gallery.HasNewFanarts());

  Ui().ShowSceneView(LuiViewType::Fanarts);
  Run(1);
  auto& body = *View(LuiViewType::Fanarts).ChildAt("body");
  EXPECT_TRUE(body.ChildAt("wall/picture")->IsActive());
  Open("next");
  EXPECT_TRUE(body.ChildAt("wall/error")->IsActive()) << "only links of the web are followed";
  Open("next");
  EXPECT_TRUE(body.ChildAt("wall/error")->IsActive()) << "a list may name what is no picture";
  gallery.FanartsData[3]->DownloadState = FanartDownloadState::Started;
  for (int presses = 0; presses < 4; ++presses) {
    Press(Control::Named("Keyboard/Return"));
    Run(0.7);
  }
  EXPECT_EQ(Screen(), "Fanarts") << "whoever can't wait for a picture";
  EXPECT_EQ(errors, std::vector<std::string>());

  remote->List = "no list";
  gallery.RefreshFanarts();
  EXPECT_TRUE(gallery.FanartsData.empty());
  GameClock.localNow = before;
}

TEST_F(HubMenusTest, WhoWantsAButtonForAnotherActionGivesItsOwnInExchange) {
  PlugGamepad();
  Press(GamepadControl::Start);
  Run(0.5);
  for (int tab = 0; tab < 2; ++tab) Press(GamepadControl::RightShoulder);
  Run(0.1);
  View(LuiViewType::Settings).ChildAt("panel/pages/controls/strike/button")->Find<Button>()->Select();
  Press(GamepadControl::South);
  Run(0.1);
  Press(GamepadControl::East);
  Run(0.1);
  auto pathOf = [](const char* action) {
    return Assets::Current().Load<InputAction>(action)->Bindings[0].EffectivePath().Path();
  };
  EXPECT_EQ(pathOf("Strike"), "Gamepad/East");
  EXPECT_EQ(pathOf("Use"), "Gamepad/South");
  Press(GamepadControl::South);
  Run(0.1);
  EXPECT_EQ(Ui().CurrentUiInputsState, UiInputsState::NoInputs) << "it waits for a button again";
  Press(Escape());
  Run(0.1);
  EXPECT_EQ(Ui().CurrentUiInputsState, UiInputsState::Base);
  EXPECT_EQ(Screen(), "Settings");
  EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(HubMenusTest, ANewGameBeginsAfterTheWarning) {
  Give("Marrow", 45);
  Open("menu");
  Open("save");
  auto& secret = *View(LuiViewType::Settings).ChildAt("panel/pages/save/view/rows/secret");
  EXPECT_FALSE(View(LuiViewType::Settings).ChildAt("panel/pages/save/view/rows/abandon")->IsActive())
      << "there is no run";
  for (int click = 1; click <= 8; ++click) {
    Tap(*View(LuiViewType::Settings).ChildAt("panel/title"));
    Run(0.3);
    EXPECT_EQ(secret.IsActive(), click >= 7) << click;
  }
  EXPECT_FALSE(secret.ChildAt("buttons/restore")->IsActive()) << "there is no backup";

  Open("reset");
  ASSERT_TRUE(Ui().IsPopupOpen());
  Open("no");
  EXPECT_EQ(Has("Marrow"), 45);
  Open("reset");
  Open("yes", 3);
  EXPECT_EQ(Has("Marrow"), 0);
  EXPECT_EQ(World::Current().CurrentScene(), "StartScreen");
}

TEST_F(HubMenusTest, NobodyBeginsANewGameByTappingOnOneSpot) {
  Give("Marrow", 45);
  Open("menu");
  Open("save");
  auto& button =
      *LayoutRect::Of(*View(LuiViewType::Settings).ChildAt("panel/pages/save/view/rows/newGame/reset"));
  for (float x : {0.02f, 0.3f, 0.7f, 0.98f})
    for (float y : {0.05f, 0.95f}) {
      Vec2 spot = button.ToScreen(button.Area().min + button.Area().Size() * Vec2{x, y});
      for (int tap = 0; tap < 3; ++tap) {
        Touch(TouchPhase::Began, spot);
        Run(0.1);
        Touch(TouchPhase::Ended, spot);
        Run(1);
      }
      ASSERT_EQ(Has("Marrow"), 45) << x << " " << y;
      Ui().CloseAllPopups();
      Run(1);
    }
}

}  // namespace
}  // namespace game
