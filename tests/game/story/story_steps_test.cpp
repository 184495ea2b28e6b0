// Steps of scenes that speak, open menus, give things and lead a run on.
#include "engine/navigation/nav_agent.h"
#include "engine/physics/body.h"
#include "engine/sound/sound.h"
#include "game/fighters/enemies/enemy_archetype.h"
#include "game/fighters/enemies/enemy_config.h"
#include "game/fighters/feedback/fx_particle.h"
#include "game/floors/fights/fight_boss_room_controller.h"
#include "game/floors/interactables/room_reward.h"
#include "game/live/game_metrics.h"
#include "game/live/missions/beginner_journey_controller.h"
#include "game/pets_and_trees/pet_skin_config.h"
#include "game/player/pet_entity.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/story/cutscenes/cutscene_config.h"
#include "game/story/cutscenes/cutscenes_manager.h"
#include "tests/game/floors/room_fixture.h"

namespace game {
namespace {

using namespace engine;

class StoryStepsTest : public RoomTest {
 protected:
  void Play(const std::string& steps) {
    static int made = 0;
    std::string key = "Story" + std::to_string(++made);
    Assets::Current().AddJson(
        key + ".json",
        "{\"" + key + R"(": {"type": "CutsceneConfig", "_cutsceneActions": [)" + steps + "]}}");
    isOver = false;
    Managers::Cutscenes->PlayCutscene(Assets::Current().Load<CutsceneConfig>(key), [this] { isOver = true; });
    Run(0.05);
  }
  bool isOver = false;
};

TEST_F(StoryStepsTest, WaitsGoOnWhileTheGameStandsAndAScenesStepsRunInAnother) {
  Enter("FountainRoom");
  Assets::Current().AddJson("inner.json", R"({"Inner": {"type": "CutsceneConfig", "_cutsceneActions": [
    {"_actionType": "EnsureMinimumCurrency", "_itemConfig": "ChalkItem", "_minimumAmount": 3},
    {"_actionType": "Wait", "_waitTime": 1},
    {"_actionType": "EnsureMinimumCurrency", "_itemConfig": "ChalkItem", "_minimumAmount": 10}]}})");
  TimeStop stop;
  stop.Set(true);
  Play(
      R"({"_actionType": "PlaySubCutscene", "_subCutscene": "Inner"}, {"_actionType": "Wait", "_waitTime": 0.5})");
  Run(0.7);
  EXPECT_EQ(Has("Chalk"), 3);
  Run(0.5);
  EXPECT_EQ(Has("Chalk"), 10);
  EXPECT_FALSE(isOver);
  Run(0.6);
  EXPECT_TRUE(isOver);

  Managers::Progression->Inventory->UpdateItemAmount("Chalk", 5, false);
  Play(R"({"_actionType": "PlaySubCutscene", "_subCutscene": "Inner", "_wait": false})");
  EXPECT_TRUE(isOver);
  Run(1.2);
  EXPECT_EQ(Has("Chalk"), 15) << "it had enough";
  stop.Set(false);
}

TEST_F(StoryStepsTest, AGiftIsLookedAtAndPutAwayBeforeTheSceneGoesOn) {
  Enter("FountainRoom");
  const std::string Gift =
      R"({"_actionType": "GiveReward", "_reward": {"_rewardItem": "SoapItem", "_rewardAmount": 2}, "_displayPopup": true},
    {"_actionType": "WaitForScriptEvent", "_scriptEventName": "Close"}, {"_actionType": "Wait", "_waitTime": 0.5})";
  int soap = Has("Soap");
  Play(Gift);
  EXPECT_EQ(Has("Soap"), soap + 2);
  Run(1);
  EXPECT_EQ(Screen(), "ObtainedItemsPopup");
  EXPECT_EQ(Ui().CurrentUiInputsState, UiInputsState::Base);
  Ui().OpenItemDescription(Assets::Current().Load<InventoryItemResourceConfig>("SoapItem"), false, 0, {});
  Run(1);
  Press(Escape());
  Run(1.5);
  EXPECT_EQ(Screen(), "ObtainedItemsPopup") << "he has only read what it is";
  EXPECT_FALSE(isOver);
  Tap("buttons/okay");
  EXPECT_EQ(Ui().CurrentUiInputsState, UiInputsState::NoInputs);
  EXPECT_FALSE(isOver);
  Run(1);
  EXPECT_TRUE(isOver);

  // Whoever leaves in the middle can close the popup later, and goes on.
  Play(Gift);
  World::Current().LoadScene("TrainingRoom");
  Run(1.5);
  Press(Escape());
  Run(0.5);
  EXPECT_EQ(Ui().CurrentUiInputsState, UiInputsState::Base);
  EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(StoryStepsTest, MenusAreShownAndClosedAgain) {
  Enter("FountainRoom");
  Play(R"({"_actionType": "ShowSceneView", "_viewType": "Status"}, {"_actionType": "Wait", "_waitTime": 0.5},
          {"_actionType": "ToggleInputBlocker"}, {"_actionType": "Wait", "_waitTime": 0.5},
          {"_actionType": "ToggleInputBlocker", "_toggle": true}, {"_actionType": "CloseCurrentView"}, {"_actionType": "Wait", "_waitTime": 0.5},
          {"_actionType": "OpenPopup", "_popupToOpen": "SimplePopup"}, {"_actionType": "Wait", "_waitTime": 1}, {"_actionType": "CloseAllPopups"})");
  EXPECT_EQ(Screen(), "Status");
  EXPECT_EQ(Ui().CurrentUiInputsState, UiInputsState::NoInputs);
  Run(0.6);
  EXPECT_EQ(Ui().CurrentUiInputsState, UiInputsState::Base);
  Run(0.6);
  EXPECT_EQ(Screen(), "Hud");
  Run(0.4);
  EXPECT_EQ(Screen(), "SimplePopup");
  Run(1.2);
  EXPECT_EQ(Screen(), "Hud");
  EXPECT_TRUE(isOver);
  EXPECT_FALSE(TimeStands());
}

TEST_F(StoryStepsTest, WhatIsHeardGoesOnUntilItsSceneOrAnErrorEndsIt) {
  Enter("FountainRoom");
  auto loops = [] {
    auto playing = Sound::Current().Playing();
    std::erase_if(playing,
                  [](auto& name) { return name != "SoundDraughtOfGate" && name != "SoundHoleBreathes"; });
    return playing;
  };
  using Names = std::vector<std::string>;
  const std::string Draught = R"({"_actionType": "StartLoopSound", "_loop": "SoundDraughtOfGate"})";
  Play(Draught + R"(, {"_actionType": "StartLoopSound", "_loop": "SoundHoleBreathes"})");
  Run(8);
  EXPECT_EQ(loops(), Names{"SoundHoleBreathes"}) << "two loops of one name follow each other";
  Play(
      R"({"_actionType": "StopLoopSound", "_loopSoundId": "nobody's"}, {"_actionType": "UpdateLoopSoundParameter", "_loopSoundId": "nobody's"})");
  EXPECT_EQ(loops(), Names{"SoundHoleBreathes"});
  Play(R"({"_actionType": "StopLoopSound"})");
  EXPECT_EQ(loops(), Names());
  EXPECT_EQ(errors, Names());

  Play(
      Draught +
      R"(, {"_actionType": "AddActorToTargetGroup", "_actor": "Blacksmith"}, {"_actionType": "StopLoopSound"})");
  EXPECT_EQ(loops(), Names()) << "the step that would have ended it never came";
  EXPECT_EQ(errors.size(), 1u);
}

TEST_F(StoryStepsTest, ARoomChangesWhileSomethingIsTold) {
  Enter("FountainRoom");
  Assets::Current().AddJson(
      "wall.json", R"({"Screen": {"tag": "Screen", "children": [{"name": "folded", "active": false}]}})");
  auto& screen = World::Current().Instantiate(*Assets::Current().Load<SceneObject>("Screen"));
  auto particles = [] {
    size_t count = 0;
    for (auto& object : World::Current().Objects())
      for (auto* particle : object->FindAll<FxParticle>()) count += particle->Owner().IsActive();
    return count;
  };
  size_t before = particles();
  Play(R"({"_actionType": "SpawnFxParticle", "_particle": "SmokeClip", "_waypoint": "RunEntranceDoorEnd"},
          {"_actionType": "ToggleChildrenOfGameObjectsWithTag", "_tag": "Screen", "_toggleObject": true},
          {"_actionType": "ToggleChildrenOfGameObjectsWithTag", "_tag": "nobody's", "_toggleObject": true},
          {"_actionType": "BakeNavmesh"})");
  EXPECT_TRUE(screen.ChildAt("folded")->IsActive());
  EXPECT_EQ(particles(), before + 1);
  EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(StoryStepsTest, OthersJoinTheFightAgainstABossEachFromAnotherFamily) {
  Enter("BossRoom");
  CurrentPlayerFighter()->HarmAuthorizer.GrantTotalImmunity();
  auto& fight = dynamic_cast<FightBossRoomController&>(*CurrentRoomController());
  const auto& scenes = *Managers::Cutscenes;
  EXPECT_EQ(scenes.GetActorGameObject(CutsceneActor::Boss0).Get(), &fight.AliveBosses().front()->Owner());
  EXPECT_FALSE(scenes.GetActorGameObject(CutsceneActor::Boss1));
  EXPECT_THROW(scenes.GetActorGameObject(CutsceneActor::RoomEnemies), OperationInvalid);
  auto dice = DeterministicRandom::Events.State;
  std::vector<std::string> first;
  for (int round = 0; round < 2; ++round) {
    DeterministicRandom::Events.State = dice;
    size_t before = fight.AliveAdds().size();
    Play(R"({"_actionType": "SpawnBossFightEnemy", "_enemyArchetypes": ["GrubFamily", "ThornbackFamily"],
             "_enemySpawnWaves": [{"_spawnId": 0}, {"_spawnId": 99}, {"_spawnId": 1}, {"_spawnId": 0}]})");
    Run(1.8);
    EXPECT_FALSE(isOver) << "half a second for each of the four";
    Run(0.3);
    EXPECT_TRUE(isOver);
    auto adds = fight.AliveAdds();
    ASSERT_EQ(adds.size(), before + 2) << "one has no place, and for one no family is left";
    std::vector<std::string> came;
    for (size_t i = before; i < adds.size(); ++i) came.push_back(adds[i]->EnemyArchetype->AssetName());
    EXPECT_NE(came[0], came[1]);
    if (round == 0) first = came;
    EXPECT_EQ(came, first) << "the same dice";
  }
  EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(StoryStepsTest, ARoomCanBeLeftAndARunBegunByAScene) {
  Enter("FountainRoom");
  auto room = CurrentRoom();
  auto state = [](const Door& door) { return door.Animator()->State(); };
  std::string exit = state(*room->ExitDoors[0]->Door);
  Play(R"({"_actionType": "OpenOrCloseRunDoor", "_exitDoors": false})");
  EXPECT_EQ(state(*room->EntranceDoor), "Open");
  EXPECT_EQ(state(*room->ExitDoors[0]->Door), exit);
  Play(R"({"_actionType": "OpenOrCloseRunDoor", "_doorState": "Close"})");
  EXPECT_EQ(state(*room->EntranceDoor), "Closed");

  int rooms = Made().CurrentRoomIndex;
  Play(R"({"_actionType": "RoomEnd", "_wait": false})");
  EXPECT_TRUE(isOver);
  Run(6);
  EXPECT_EQ(Made().CurrentRoomIndex, rooms + 1);

  Play(R"({"_actionType": "StartRun", "_ascensionLevel": 2,
           "_runComponentsConfig": {"_blueprint": "OneArea", "_specifics": "Stroll", "_biomesPool": "CellarsOnly"}})");
  Run(6);
  EXPECT_EQ(Managers::Run->RunSetup->DifficultyAscensionLevel, 2);
  EXPECT_EQ(Made().CurrentRoomIndex, 0);
  EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(StoryStepsTest, ARewardIsLaidOutAndWalkedTo) {
  Enter("FountainRoom");
  Play(R"({"_actionType": "SpawnRoomReward", "_useDefaultRewardSpawnPositions": true, "_roomRewardConfigs": [
            {"_rewardType": "RandomRunUpgrade", "_rewardObject": "UpgradeReward", "_randomRunUpgrades": [{"_upgradeCategory": "RunBonus"}]}]},
          {"_actionType": "MoveToRunRoomReward"})");
  ASSERT_EQ(Floor().RoomRewardControllers.size(), 1u);
  Vec2 reward = Floor().RoomRewardControllers[0]->Interactable->Owner().Position();
  auto distance = [&] { return Distance(CurrentPlayerFighter()->Owner().Position(), reward); };
  EXPECT_GT(distance(), 2);
  Run(6);
  EXPECT_TRUE(isOver);
  EXPECT_LT(distance(), 1.6f);
  EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(StoryStepsTest, WhoStandsInTheWayIsTakenOutOfIt) {
  Enter("FountainRoom");
  auto& body = *CurrentPlayerFighter()->Find<Body>();
  Play(R"({"_actionType": "ToggleActorColliders"})");
  EXPECT_FALSE(body.IsEnabled());
  Play(R"({"_actionType": "ToggleActorColliders", "_toggle": true})");
  EXPECT_TRUE(body.IsEnabled());

  Managers::Player->EquipFollowerPet(Assets::Current().Load<PetSkinConfig>("BungSkin"), {}, false);
  Run(0.1);
  auto agent = Managers::Player->ActivePet->NavMeshAgent();
  Play(R"({"_actionType": "RestartNpcAgent", "_actor": "ActivePet"})");
  EXPECT_FALSE(agent->IsEnabled());
  Run(0.1);
  EXPECT_TRUE(agent->IsEnabled());
  Play(R"({"_actionType": "UnequipPet"})");
  EXPECT_FALSE(Managers::Player->ActivePet);
  EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(StoryStepsTest, MissionsHearOfABossWhomOnlyASceneBeats) {
  Enter("FountainRoom");
  std::string beaten;
  Managers::GameMetrics->RegisterMetricEventHandler(
      {&listener, [&](GameMetricType, const AGameMetricSpecifications& event, const GameMetricContext*) {
         beaten += dynamic_cast<const EnemyKilledGameMetricSpecifications&>(event).EnemyConfig->Id();
       }});
  Play(R"({"_actionType": "TriggerBossKilledMetric", "_bossEnemy": "WardenConfig"})");
  EXPECT_EQ(beaten, Assets::Current().Load<EnemyConfig>("WardenConfig")->Id());

  const auto& step = Managers::Progression->BeginnerJourney->Missions.at(1);
  Play(R"({"_actionType": "ResetBeginnerJourneyStep", "_stepIndex": 1, "_setAsValidated": true})");
  EXPECT_TRUE(step->CanRewardsBeClaimed());
  Play(R"({"_actionType": "ResetBeginnerJourneyStep", "_stepIndex": 1})");
  EXPECT_FALSE(step->IsValidated());
}

TEST_F(StoryStepsTest, CharactersOfTheGuildCanBeMetAsTheyArePlayed) {
  Enter("FountainRoom");
  for (auto [name, actor] : {std::pair("CharacterSelwen", CutsceneActor::CharacterSelwen),
                             {"CharacterBrannic", CutsceneActor::CharacterBrannic}}) {
    Play(R"({"_actionType": "InitializeActor", "_position": "RunEntranceDoorEnd", "_actor": ")" +
         std::string(name) + "\"}");
    Run(0.5);
    auto fighter = Managers::Cutscenes->GetActorFighter(actor);
    ASSERT_TRUE(fighter) << name;
    EXPECT_TRUE(fighter->BodySprite->Sprite) << name;
  }
  EXPECT_EQ(errors, std::vector<std::string>());
}

// Whatever is told in the kitchen, the player gets through it, and can walk on.
TEST_F(StoryStepsTest, EverySceneOfTheKitchenComesToItsEnd) {
  auto& inventory = *Managers::Progression->Inventory;
  auto& assets = Assets::Current();
  for (const char* seen : {"SawMrsTrivetsWelcome", "SawMrLintWrite"})
    inventory.SetCutsceneAsWatched(*assets.Load<InventoryItemCutsceneUnlockerConfig>(seen));
  World::Current().LoadScene("Hub");
  Run(1.5);
  int played = 0;
  for (const auto& key : assets.Keys()) {
    auto isTold = assets.PlaceOf(key).find("kitchen_scenes.json") != std::string::npos;
    auto* scene = isTold ? dynamic_cast<CutsceneConfig*>(&assets.LoadObject(key)) : nullptr;
    if (!scene) continue;
    ++played;
    isOver = false;
    Managers::Cutscenes->PlayCutscene(scene, [this] { isOver = true; });
    for (int i = 0; i < 80 && !isOver; ++i) {
      Press(Control::Named(i % 2 ? "Keyboard/Return" : "Keyboard/A"));
      Run(0.4);
    }
    EXPECT_TRUE(isOver) << key;
    EXPECT_EQ(Ui().CurrentUiInputsState, UiInputsState::Base) << key;
  }
  EXPECT_GT(played, 9);
  EXPECT_EQ(errors, std::vector<std::string>());
}

}  // namespace
}  // namespace game
