// The guild's kitchen: what greets the player, what holds him back, and what else is about.
#include <nlohmann/json.hpp>
#include <set>

#include "engine/animation/animator.h"
#include "engine/app/state_report.h"
#include "engine/log.h"
#include "engine/text/languages.h"
#include "engine/world.h"
#include "game/app/saves/save_manager.h"
#include "game/core/settings_manager.h"
#include "game/core/tables/data_tables_manager.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/movement/fighter_movement_handler.h"
#include "game/hub/hall/hub_interactables.h"
#include "game/hub/hall/hub_one_time_gift.h"
#include "game/hub/hall/hub_props.h"
#include "game/hub/hub_manager.h"
#include "game/live/game_metrics.h"
#include "game/live/missions/beginner_journey_controller.h"
#include "game/live/modes/event_mode_config.h"
#include "game/live/modes/event_mode_controller.h"
#include "game/pets_and_trees/pet_skin_config.h"
#include "game/pets_and_trees/pets_controller.h"
#include "game/player/pet_entity.h"
#include "game/player/player_manager.h"
#include "game/progression/guild_controller.h"
#include "game/progression/progression_manager.h"
#include "game/run/run_blueprint_config.h"
#include "game/run/run_manager.h"
#include "game/run/run_setup.h"
#include "game/run/run_specific_config.h"
#include "game/save/game_mode_records.h"
#include "game/story/cutscenes/cutscenes_manager.h"
#include "game/story/dialogs/name_title_ui.h"
#include "game/story/scenario_manager.h"
#include "game/ui/widgets/lui_button.h"
#include "tests/game/app/test_analytics.h"
#include "tests/game/ui/screens_fixture.h"

namespace game {
namespace {

using namespace engine;
using Names = std::vector<std::string>;

class HubTest : public ScreensTest {
 protected:
  HubTest() {
    Own({"BeatIntroduction"});
    Watch({"SawMrsTrivetsWelcome", "SawMrLintsMap", "SawMrLintWrite"});
    analytics.heard.clear();
    Log::Written += {&saveListener, [this](const LogEntry& entry) {
                       saves += entry.Text.starts_with("Writing local saved game data");
                     }};
  }

  static void Own(const Names& items) {
    for (const auto& item : items) Inventory().UpdateItemAmount(item, 1, false);
  }
  static void Lose(const Names& items) {
    for (const auto& item : items) Inventory().StackableItems.Remove(item);
  }
  static void Watch(const Names& unlockers) {
    for (const auto& unlocker : unlockers)
      Inventory().SetCutsceneAsWatched(
          *Assets::Current().Load<InventoryItemCutsceneUnlockerConfig>(unlocker));
  }

  void Enter(double seconds = 0.1) {
    World::Current().LoadScene("Hub");
    Run(seconds);
  }
  template <class T>
  static T& InHall() {
    for (const auto& object : World::Current().Objects())
      if (auto* found = object->FindInChildren<T>()) return *found;
    throw OperationInvalid("it isn't here");
  }
  SceneObject& TapToTalkToMrLint() {
    Enter(1);
    Ui().CloseAllPopups();
    Run(1);
    auto place = StateReport::Of("object", "Hall/people/Mr. Lint")["position"];
    CurrentPlayerFighter()->Movement->TeleportToPosition(Vec2{place[0], place[1]} + Vec2{0.2f, -1});
    Run(0.5);
    auto& use = Ui().ButtonOf("use")->Owner();
    Tap(use);
    Run(0.5);
    return use;
  }
  // Taps through what is said, closes what is shown, and walks when he is told to.
  void HearOut() {
    for (int i = 0; i < 100 && IsCutsceneRunning(); ++i) {
      Touch(TouchPhase::Began, {400, 500});
      Touch(TouchPhase::Ended, {400, 500});
      if (Ui().IsPopupOpen()) Press(Escape());
      Press(Control::Named("Keyboard/D"), 0.1);
      Run(0.5);
    }
    EXPECT_FALSE(IsCutsceneRunning());
  }

  TestAnalytics analytics;
  Object saveListener;
  int saves = 0;
};

TEST_F(HubTest, TheFirstVisitIsToldAndThenSaved) {
  Lose({"SawMrsTrivetsWelcome"});
  Own({"BeatChapter1"});  // nights are possible, but not now
  Enter(1);
  EXPECT_EQ(analytics.heard, "saw:FirstVisitToHub ");
  EXPECT_TRUE(StateReport::Of("object", "Hall/day")["active"]);
  HearOut();
  EXPECT_TRUE(Inventory().HasTracker("SawMrsTrivetsWelcome"));
  Managers::SaveManager->FinishWriting();
  EXPECT_GT(saves, 0);
  EXPECT_EQ(Inventory().AmountOf("Soap"), 1);

  Run(1);
  Managers::SaveManager->FinishWriting();
  analytics.heard.clear(), saves = 0;
  Enter(1);
  Managers::SaveManager->FinishWriting();
  EXPECT_EQ(analytics.heard, "");
  EXPECT_EQ(saves, 0) << "an ordinary visit changes nothing";
  EXPECT_EQ(errors, Names());
}

TEST_F(HubTest, APlaceOfWorkOpensWithWhatIsDoneThere) {
  Enter();
  auto isOpen = [] { return StateReport::Of("object", "Hall/Mr. Lint's board/place")["active"]; };
  EXPECT_FALSE(isOpen());
  Give("BeatChapter2", 1);
  EXPECT_TRUE(isOpen());
}

TEST_F(HubTest, WhoComesFromBelowClimbsTheStairs) {
  Managers::Run->IsLeavingRun = true;
  Enter();
  EXPECT_EQ(analytics.heard, "saw:ExitPortal ");
  EXPECT_FALSE(Managers::Run->IsLeavingRun);
  Run(3);
  EXPECT_FALSE(IsCutsceneRunning());
  float before = HeroWalked();
  Press(Control::Named("Keyboard/D"), 0.3);
  EXPECT_GT(HeroWalked(), before + 0.3);
  EXPECT_EQ(errors, Names());
}

TEST_F(HubTest, TheFirstFallIsNoticedOnce) {
  auto comeHome = [&](bool isVictory, const char* way = "OneArea") {
    auto blueprint = Assets::Current().Load<RunBlueprintConfig>(way);
    Managers::GameMetrics->HandleEvent(GameMetricType::RunFinished,
                                       RunFinishedGameMetricSpecifications(isVictory, 0, 3, 200, blueprint));
    analytics.heard.clear();
    Enter(1);
    HearOut();
    return analytics.heard;
  };
  EXPECT_EQ(comeHome(true), "");
  EXPECT_EQ(comeHome(false, "ShortWay"), "") << "the introduction begins anew";
  EXPECT_EQ(comeHome(false), "saw:MrsTrivetComforts over ");
  EXPECT_EQ(comeHome(false), "");
  EXPECT_EQ(errors, Names());
}

TEST_F(HubTest, SignsFollowThePlayersLanguage) {
  Enter();
  auto& sign = InHall<NameTitleUi>();
  sign.Owner().SetActive(true);
  const auto& name = sign.Owner().ChildAt("sign/name")->Get<Label>().Text;
  auto before = name;
  LanguageTable::Current().Select("ru");
  EXPECT_NE(name, before);
  LanguageTable::Current().Select("en");
  EXPECT_EQ(name, before);
}

TEST_F(HubTest, NewcomersAreSentIntoTheIntroductionFromAnywhere) {
  Lose({"BeatIntroduction"});
  EXPECT_TRUE(Managers::Scenario->GetCurrentTapToStartAction()->StartsRun);
  for (int time : {1, 2}) {
    Enter(2);
    EXPECT_EQ(World::Current().CurrentScene(), "Run") << time;
    EXPECT_EQ(Managers::Run->RunSetup->SpecificConfig->Id(), "Introduction") << time;
  }
  Own({"BeatIntroduction"});
  EXPECT_FALSE(Managers::Scenario->GetCurrentTapToStartAction()->StartsRun);
}

TEST_F(HubTest, ThePortalWaitsUntilEverybodyWasHeard) {
  Lose({"SawMrLintsMap"});
  Enter(1);
  auto use = [&] {
    analytics.heard.clear();
    InHall<PortalInteractableElement>().OnInteractedWith();
    Run(0.5);
  };
  auto& journey = *Managers::Progression->BeginnerJourney;
  journey.ResetStep(0, true);
  use();
  EXPECT_EQ(analytics.heard, "saw:MrsTrivetPaysFirst ");
  HearOut();
  EXPECT_EQ(Screen(), "Handbook");
  journey.StepRewardsClaimed();
  Run(1);
  Ui().CloseAllPopups();
  Ui().CurrentSceneController()->CloseAllViews();
  Run(0.5);

  use();
  EXPECT_EQ(analytics.heard, "saw:MrLintWaits ");
  HearOut();
  EXPECT_EQ(Screen(), "Hud");

  Watch({"SawMrLintsMap"});
  use();
  EXPECT_EQ(Screen(), "StartRunSelectGameMode");
  Press(Escape());
  Run(0.5);

  Lose({"BeatIntroduction", "HasWick"});  // as no player should ever stand here
  use();
  EXPECT_EQ(Screen(), "StartRunSelectGameMode");
  EXPECT_EQ(errors, Names());
}

TEST_F(HubTest, ATapBeginsATalkAndTheNextOneEndsIt) {
  TapToTalkToMrLint();
  EXPECT_EQ(Ui().CurrentUiInputsState, UiInputsState::NoInputs) << "somebody speaks";
  Touch(TouchPhase::Began, {400, 500});
  Touch(TouchPhase::Ended, {400, 500});
  Run(1);
  EXPECT_EQ(Ui().CurrentUiInputsState, UiInputsState::Base);

  Lose({"SawMrLintsMap"});
  Tap(TapToTalkToMrLint());
  Run(0.5);
  EXPECT_EQ(Screen(), "Hud") << "his map comes later: tapping on goes on, and skips nothing";
}

TEST_F(HubTest, TodaysGiftWaitsUntilNobodySpeaks) {
  Lose({"SawMrLintsMap"});
  Managers::Progression->DailyRewards = MakeShared<DailyRewardsController>(nullptr);
  Enter(0.3);
  InHall<PortalInteractableElement>().OnInteractedWith();
  Run(3);
  EXPECT_TRUE(IsCutsceneRunning());
  EXPECT_EQ(Screen(), "Hud");
  HearOut();
  Run(1);
  EXPECT_EQ(Screen(), "GiftsPopup");
  EXPECT_EQ(errors, Names());
}

// Or only puts the phone down.
TEST_F(HubTest, WhoeverStaysOvernightGetsWhatTheDayBrings) {
  Own({"BeatChapter1", "BeatChapter2"});
  Enter(3);
  EXPECT_TRUE(Managers::Settings->HasRequestedNotificationsPermission());
  Managers::Progression->DailyRewards->ClaimCurrentDayReward();
  Ui().CloseAllPopups();
  Run(1);
  EXPECT_EQ(Screen(), "Hud");
  now = now.AddDays(1);
  Run(1);
  EXPECT_EQ(Screen(), "GiftsPopup");
  EXPECT_EQ(analytics.heard, "") << "he was asked about notifications already";
}

TEST_F(HubTest, WhatTheHubTellsGoesByItsWeightAndThenByItsPlace) {
  Assets::Current().AddJson("scenes.json", R"({
    "First": {"type": "InventoryItemCutsceneUnlockerConfig", "_id": "First", "_priority": 3},
    "Second": {"type": "InventoryItemCutsceneUnlockerConfig", "_id": "Second", "_priority": 3},
    "Later": {"type": "InventoryItemCutsceneUnlockerConfig", "_id": "Later", "_priority": 9}})");
  auto& scenario = *Show(R"({"components": [{"type": "ScenarioManager", "_hubEntranceCutscenes": [
    {"DialogUmc": "CanEnterHub", "DialogCutscene": "First"},
    {"DialogUmc": "CanEnterHub", "DialogCutscene": "Second", "PlayOnMenuClosed": true},
    {"DialogUmc": "CanPlayChapter2", "DialogCutscene": "Later"}]}]})")
                        .Find<ScenarioManager>();
  auto nameOf = [](const auto& cutscene) { return cutscene ? cutscene->Id() : ""; };
  EXPECT_EQ(nameOf(scenario.GetCurrentCutsceneToPlayInHub()), "First");
  EXPECT_EQ(nameOf(scenario.GetCurrentCutsceneToPlayOnHubMenuClosed()), "Second");
  Own({"BeatChapter1"});
  EXPECT_EQ(nameOf(scenario.GetCurrentCutsceneToPlayInHub()), "Later");
  EXPECT_EQ(scenario.GetPlayableHubCutscenes().size(), 3u);
}

TEST_F(HubTest, AGiftIsGivenOnce) {
  Own({"BeatChapter1"});
  for (int visit : {1, 2}) {
    Enter(1);
    auto& gift = InHall<HubInteractableOneTimeGift>();
    EXPECT_TRUE(gift.CanBeInteractedWith()) << visit;
    gift.OnInteractedWith();
    Run(1);
    EXPECT_EQ(Ui().IsPopupOpen(), visit == 1);
    if (visit == 1) Ui().CloseAllPopups();
    Run(0.5);
    EXPECT_EQ(Inventory().AmountOf("Whistles"), 1) << visit;
    EXPECT_FALSE(gift.CanBeInteractedWith()) << "it is busy whistling";
    Run(3);
    EXPECT_TRUE(gift.CanBeInteractedWith());
    Ui().CloseAllPopups();  // what else the day brings
  }
  EXPECT_EQ(errors, Names());
}

TEST_F(HubTest, TheGuildStandsThereWhileThePlayerChoosesAmongThem) {
  Own({"BeatChapter1", "BeatChapter2"});  // Ilka has come along
  Enter(1);
  auto& hub = *Managers::Hub;
  auto seen = [&] {
    Names who;
    for (const auto& object : InHall<SelectableCharacterGuildEntity>().Owner().Parent()->Children())
      if (auto* entity = object->Find<SelectableCharacterGuildEntity>(); entity && object->IsActive()) {
        who.push_back(object->Name);
        if (object->ChildAt("body")->Find<Renderer>()->OwnMaterial().Float("_OutlineAlpha") > 0)
          who.back() += "!";
      }
    return who;
  };
  EXPECT_EQ(seen(), (Names{"Ilka", "Otto"}));

  const auto& hob = Managers::Progression->Guild->CurrentCharacter();
  hub.StartCharacterSelection();
  EXPECT_EQ(seen(), (Names{"Hob!", "Ilka", "Otto"}));
  auto ilka = hub.SelectNextCharacter(hob);
  EXPECT_EQ(seen(), (Names{"Hob", "Ilka!", "Otto"}));
  auto otto = hub.SelectPreviousCharacter(hub.SelectPreviousCharacter(ilka));
  EXPECT_EQ(seen(), (Names{"Hob", "Ilka", "Otto!"})) << "the last comes before the first";
  hub.ExitCharacterSelection(otto);
  EXPECT_EQ(seen(), (Names{"Ilka", "Otto"}));

  hub.StartCharacterSelection();
  Enter();
  EXPECT_TRUE(CurrentPlayerFighter()->BodySprite->IsActiveAndEnabled()) << "nobody else stands for him here";
  EXPECT_EQ(errors, Names());
}

TEST_F(HubTest, TheHouseBreathesAlsoDuringAnEventWithoutDecorations) {
  Assets::Current().AddJson("event.json", R"({
    "PlainEvents": {"type": "EventModesDataTable", "_data": ["PlainEvent"]},
    "PlainEvent": {"type": "EventModeConfig", "_id": "Plain", "TechnicalName": "Plain", "EventMenu": "PlainEventMenu",
      "StartingDate": "2000-01-01 04:00", "EndingDate": "9000-01-01 04:00", "EventAchievements": "Ladders",
      "EntryTickets": "CandleWeekTicket", "ExtraTicketGrantedTracker": "HasLitCandleForAd"},
    "PlainEventMenu": {"components": [{"type": "LayoutRect"}, {"type": "LuiView", "_viewType": "StartRunEventMode"}]}})");
  Managers::DataTables->EventModes = AssetRef<EventModesDataTable>("PlainEvents");
  Managers::Progression->EventMode = MakeShared<EventModeController>(nullptr);
  Enter();
  Ui().GetSceneView(LuiViewType::StartRunEventMode);
  const auto& washing = *InHall<HubDisplayedPets>().Owner().Parent()->ChildAt("washing")->Find<Animator>();
  std::set<std::string> states;
  for (int i = 0; i < 600 && states.size() < 2; ++i) {
    Run(0.1);
    states.insert(washing.State());
  }
  EXPECT_EQ(states, (std::set<std::string>{"Hangs", "Sways"}));
  EXPECT_EQ(errors, Names());
}

TEST_F(HubTest, PetsOfTheTeamSleepInTheirBasketsButForTheOneThatFollows) {
  Own({"BeatChapter1", "HasBung", "HasDarn"});
  auto& pets = *Managers::Progression->Pets;
  auto& character = *Managers::Progression->Guild->CurrentCharacter();
  auto sleeping = [&] {
    Run(0.1);
    Names who;
    for (const auto& basket : InHall<HubDisplayedPets>().Owner().Children()) {
      auto* pet = basket->FindInChildren<PetEntity>();
      who.push_back(pet ? pet->Config()->Id() : "");
    }
    return who;
  };
  character.EquipBattlePet(pets.BattlePets.Find("HasBung")->get(), 0);
  character.EquipBattlePet(pets.BattlePets.Find("HasDarn")->get(), 1);
  Enter(0.5);
  EXPECT_EQ(sleeping(), (Names{"HasBung", "HasDarn"}));
  pets.EquipPetSkin(Assets::Current().Load<PetSkinConfig>("BungSkin"));
  EXPECT_EQ(sleeping(), (Names{"", "HasDarn"}));
  character.UnequipBattlePet(1);
  EXPECT_EQ(sleeping(), (Names{"", ""}));
}

TEST_F(HubTest, TheRuneWearsEachSchoolOnceBeforeAnyComesAgain) {
  Enter();
  auto& table = InHall<AffixTable>();
  std::set<const Material*> looks;
  auto next = [&] {
    table.ApplyRandomSchoolColor();
    return table.Get<Renderer>().CurrentMaterial();
  };
  next(), next(), next();  // the first came with the scene
  for (int i = 0; i < 4; ++i) looks.insert(next());
  EXPECT_EQ(looks.size(), 4u);
}

}  // namespace
}  // namespace game
