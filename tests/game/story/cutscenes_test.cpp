// Cutscenes in the rooms of a run: what they take from the player, and what they do.
#include "engine/navigation/nav_agent.h"
#include "engine/template.h"
#include "game/app/saves/save_manager.h"
#include "game/fighters/feedback/cameras_manager.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/fighters/fighter_animations_handler.h"
#include "game/fighters/movement/fighter_direction_handler.h"
#include "game/fighters/movement/fighter_rb_movement_handler.h"
#include "game/floors/fights/fight_boss_room_controller.h"
#include "game/player/npc_entity.h"
#include "game/story/cutscenes/cutscene_config.h"
#include "game/story/cutscenes/cutscenes_manager.h"
#include "tests/game/floors/room_fixture.h"

namespace game {

using namespace engine;

// Steps of the tests' own.
class CountedStep : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig)
  static inline int count = 0;
  Routine ExecuteAction() override {
    ++count;
    co_return;
  }
};
REGISTER_TYPE(CountedStep);
static const bool knowsCountedStep = AddCutsceneAction(CutsceneActionType(200), registeredCountedStep);

class BrokenStep : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig, after)
  float after = 0;  // seconds
  Routine ExecuteAction() override {
    if (after > 0) co_await Seconds(after);
    throw OperationInvalid("it broke");
  }
};
REGISTER_TYPE(BrokenStep);
static const bool knowsBrokenStep = AddCutsceneAction(CutsceneActionType(201), registeredBrokenStep);

namespace {

class CutscenesTest : public RoomTest {
 protected:
  static CutscenesManager& Cutscenes() { return *Managers::Cutscenes; }
  static Ref<CutsceneConfig> Scene(const std::string& steps, const std::string& flags = "") {
    static int made = 0;
    std::string key = "Scene" + std::to_string(++made);
    Assets::Current().AddJson(key + ".json", "{\"" + key + R"(": {"type": "CutsceneConfig", )" + flags +
                                                 "\"_cutsceneActions\": [" + steps + "]}}");
    return Assets::Current().Load<CutsceneConfig>(key);
  }
  void Play(const std::string& steps, const std::string& flags = "") {
    Cutscenes().PlayCutscene(Scene(steps, flags), [this] { ++over; });
  }
  // Everything that a cutscene takes from the player.
  static std::string Missing() {
    const auto& inputs = *Managers::PlayerInputs;
    std::string missing;
    auto need = [&](bool isThere, const char* what) { missing += isThere ? "" : std::string(what) + " "; };
    need(inputs.CanMove() && inputs.CanUseMainAction() && inputs.CanUseInteract(), "actions");
    need(Ui().CurrentUiInputsState == UiInputsState::Base, "interface");
    need(CurrentPlayerFighter()->HarmAuthorizer.CanReceive(FighterHarmType::Damage), "harm");
    need(Managers::SaveManager->CanSaveCurrentRuntimeState(), "saves");
    need(Ui().GetSceneView(LuiViewType::Hud).IsDisplayed(), "hud");
    need(dynamic_cast<FighterRbMovementHandler*>(CurrentPlayerFighter()->Movement.Get()), "steps");
    return missing;
  }
  static Vec2 Place(CutscenesWaypoint waypoint) { return *Cutscenes().GetWaypoint(waypoint); }
  static Vec2 Hero() { return CurrentPlayerFighter()->Owner().Position(); }
  int over = 0;
};

TEST_F(CutscenesTest, AStepThatFailsIsTheLastOneAndThePlayerGetsEverythingBack) {
  Enter("FountainRoom");
  for (const char* after : {"0", "0.5"}) {
    CountedStep::count = over = 0;
    errors.clear();
    Play(R"({"_actionType": 200}, {"_actionType": 200}, {"_actionType": 201, "after": )" +
             std::string(after) + R"(}, {"_actionType": 200}, {"_actionType": 200})",
         R"("_hideButtonsAndHud": true, )");
    if (!over) EXPECT_EQ(Missing(), "actions interface harm saves hud ");
    Run(1);
    EXPECT_EQ(over, 1);
    EXPECT_EQ(CountedStep::count, 2);
    EXPECT_EQ(Missing(), "") << "after " << after;
    ASSERT_EQ(errors.size(), 1u);
    EXPECT_NE(errors[0].find("Error on executing cutscene action.\nAction type : "), std::string::npos);
  }
}

// The player walks into the next story while the last one still waits for him.
TEST_F(CutscenesTest, ScenesAreToldOneAfterTheOther) {
  Enter("FountainRoom");
  Assets::Current().AddJson("walk.json", R"({"Walk": {"type": "DialogSequenceConfig", "Dialogs": [
    {"Actor": "Player", "Line": "Talk/Story3", "NextDialogButton": "JoystickUse", "Position": "TopLeft"}]}})");
  Play(R"({"_actionType": "Dialog", "_dialogs": "Walk"}, {"_actionType": 201, "after": 0.5})");
  Run(1);
  Play(R"({"_actionType": "OpenPopup", "_popupToOpen": "ObtainedItemsPopup"},
          {"_actionType": "WaitForScriptEvent", "_scriptEventName": "Close"}, {"_actionType": "Wait"})");
  Run(1);
  EXPECT_EQ(Screen(), "Hud");
  Press(Control::Named("Keyboard/D"), 0.1);
  Run(2);
  EXPECT_EQ(over, 1);
  Press(Escape());
  Run(2);
  EXPECT_EQ(over, 2);
  EXPECT_EQ(Missing(), "");
}

TEST_F(CutscenesTest, AStoryWaitsForWhoStillReadsUnlessItHasToBringTheLight) {
  Enter("FountainRoom");
  for (const char* popup : {"SimplePopup", "ObtainedItemsPopup"}) {  // only one of them stops time
    SCOPED_TRACE(popup);
    CountedStep::count = 0;
    Ui().InstantiatePopup(popup);
    Play(R"({"_actionType": 200})");
    Run(1);
    EXPECT_EQ(CountedStep::count, 0);
    Press(Escape());
    Run(1);
    EXPECT_EQ(CountedStep::count, 1);
  }
  Ui().InstantiatePopup("SimplePopup");
  Ui().ToggleBlackOverlay(true, true);
  Play(R"({"_actionType": "FadeFromBlack"})");
  Run(2);
  EXPECT_EQ(over, 3);
  EXPECT_EQ(Missing(), "");
}

TEST_F(CutscenesTest, ASceneThatGoesTakesNothingAlong) {
  Enter("FountainRoom");
  Play(R"({"_actionType": "MoveToWaypoint", "_waypoints": ["RunExitDoorStart"], "_wait": false},
          {"_actionType": 201, "after": 100})",
       R"("_hideButtonsAndHud": true, "_showCutsceneBorders": true, )");
  Run(0.5);
  EXPECT_EQ(Missing(), "actions interface harm saves hud steps ");
  World::Current().LoadScene("Run");
  Run(6);
  EXPECT_EQ(Missing(), "");
  EXPECT_EQ(over, 0);
  EXPECT_TRUE(errors.empty()) << errors.front();
}

TEST_F(CutscenesTest, AnActorTakesOneWayAtATimeAndGivesUpWhereNoneLeads) {
  Enter("FountainRoom");
  float pace = CurrentPlayerFighter()->Owner().GetInChildren<NavAgent>().Speed;
  Vec2 start = Hero();
  Play(R"({"_actionType": "MoveToWaypoint", "_waypoints": ["RunExitDoorEnd"], "_wait": false},
          {"_actionType": "MoveToWaypoint", "_waypoints": ["RunExitDoorStart"], "_moveSpeed": 4})");
  Run(0.5);
  EXPECT_GT(Distance(Hero(), start), 1);
  Run(6);
  EXPECT_EQ(over, 1);
  EXPECT_LT(Distance(Hero(), Place(CutscenesWaypoint::RunExitDoorStart)), 0.3f);
  EXPECT_EQ(CurrentPlayerFighter()->Owner().GetInChildren<NavAgent>().Speed, pace);

  // One place isn't here, and one lies behind the wall.
  Play(R"({"_actionType": "MoveToWaypoint", "_waypoints": ["RunNpcOneSpotOne", "RunEntranceDoorEnd"]})");
  Run(0.1);
  EXPECT_EQ(over, 2);
  Play(R"({"_actionType": "MoveToWaypoint", "_waypoints": ["RunExitDoorEnd"]})");
  Run(1);
  EXPECT_EQ(over, 2);
  Run(2.5);
  EXPECT_EQ(over, 3);
  EXPECT_EQ(Missing(), "");
  EXPECT_TRUE(errors.empty()) << errors.front();
}

TEST_F(CutscenesTest, PeopleComeWalkTurnAndStay) {
  Enter("FountainRoom");
  Play(
      R"({"_actionType": "InitializeActor", "_actor": "GuildMaster", "_position": "RunEntranceDoorEnd", "_direction": "Left"},
          {"_actionType": "MoveToActor", "_actor": "GuildMaster", "_target": "Player", "_stoppingDistance": 1},
          {"_actionType": "InitializeActor", "_actor": "Player", "_position": "RunExitDoorStart", "_direction": "Left"},
          {"_actionType": "MoveAndLookToward", "_actor": "GuildMaster", "_waypoints": ["RunEntranceDoorEnd"], "_lookDirection": "Up"})");
  Run(8);
  ASSERT_EQ(over, 1);
  auto trivet = Cutscenes().GetActorFighter(CutsceneActor::GuildMaster);
  ASSERT_TRUE(trivet);
  EXPECT_LT(Distance(trivet->Owner().Position(), Place(CutscenesWaypoint::RunEntranceDoorEnd)), 0.3f);
  EXPECT_EQ(trivet->Direction->CurrentDirectionType(), FighterDirectionType::Up);
  EXPECT_EQ(Hero(), Place(CutscenesWaypoint::RunExitDoorStart));
  EXPECT_EQ(CurrentPlayerFighter()->Direction->CurrentDirectionType(), FighterDirectionType::Left);

  // Out of sight, and back: it is the same person.
  Play(R"({"_actionType": "HideActor", "_actor": "GuildMaster"})");
  EXPECT_FALSE(trivet->Shadow->Owner().IsActive());
  Play(R"({"_actionType": "InitializeActor", "_actor": "GuildMaster", "_position": "RunExitDoorStart"})");
  EXPECT_TRUE(trivet->Shadow->Owner().IsActive());
  EXPECT_EQ(Cutscenes().GetActorFighter(CutsceneActor::GuildMaster), trivet);
  Play(R"({"_actionType": "ClearActiveActorNpc", "_actor": "GuildMaster"})");
  EXPECT_FALSE(Cutscenes().GetActorFighter(CutsceneActor::GuildMaster));
  EXPECT_EQ(over, 4);
  EXPECT_TRUE(errors.empty()) << errors.front();
}

TEST_F(CutscenesTest, ABossSpeaksToStrangersAndIsCalmOnceItIsBeaten) {
  isStranger = true;
  Enter("FountainRoom");
  Made().CurrentRoom().SelectedOption = Assets::Current().Load<RoomSetupConfig>("BossRoom");
  World::Current().LoadScene("Run");
  auto hearOut = [&](auto isOver) {
    static const auto Return = Control::Named("Keyboard/Return");
    for (int line = 0; line < 60 && !isOver(); ++line) {
      Press(Return);
      Run(0.3);
    }
    EXPECT_TRUE(isOver());
  };
  Run(1);
  EXPECT_FALSE(Managers::Progression->Inventory->HasTracker("SawWarden"));
  hearOut([] { return Managers::Progression->Inventory->HasTracker("SawWarden") && !IsCutsceneRunning(); });
  EXPECT_EQ(Missing(), "");

  auto& fight = dynamic_cast<FightBossRoomController&>(*CurrentRoomController());
  CurrentPlayerFighter()->HarmAuthorizer.GrantTotalImmunity();
  Managers::Fighters->FighterDied(*fight.Bosses().at(0)->Fighter);
  Run(4);
  EXPECT_TRUE(Cutscenes().GetActorFighter(CutsceneActor::EyeGuardian));
  EXPECT_TRUE(Cutscenes().IsCutsceneRunning()) << "it has something to tell";
  hearOut([] { return !IsCutsceneRunning(); });
  CurrentPlayerFighter()->HarmAuthorizer.RevokeTotalImmunity();
  EXPECT_EQ(Missing(), "");
  EXPECT_FALSE(Floor().RoomRewardControllers.empty());
  EXPECT_TRUE(errors.empty()) << errors.front();
}

}  // namespace
}  // namespace game
