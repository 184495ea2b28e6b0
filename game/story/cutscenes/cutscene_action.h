#pragma once

#include <memory>

#include "engine/authored.h"
#include "engine/routine.h"
#include "game/core/engine_types.h"

namespace engine {
class TemplateLoader;
}

namespace game {

// What a step of a cutscene does.
enum class CutsceneActionType {
  InitializeActor = 0,
  MoveToWaypoint = 1,
  FadeToBlack = 2,
  FadeFromBlack = 3,
  Dialog = 4,
  Wait = 5,
  TriggerAnimation = 6,
  ClearActiveActorNpc = 7,
  LookInDirection = 8,
  PlaySubCutscene = 9,
  HideActor = 10,
  StopMusic = 11,
  PetAction = 12,
  MoveToRunRoomReward = 13,
  ShowSceneView = 14,
  WaitForScriptEvent = 15,
  PlayMusic = 16,
  CloseAllPopups = 17,
  CloseCurrentView = 18,
  OpenOrCloseRunDoor = 19,
  RoomEnd = 20,
  MoveAndLookToward = 21,
  MoveToActor = 22,
  ToggleActorColliders = 23,
  SpawnFxParticle = 24,
  AnimateRoomLight = 25,
  RestartNpcAgent = 26,
  AddActorToTargetGroup = 30,
  RemoveActorFromTargetGroup = 31,
  ShowForegroundText = 40,
  HideForegroundText = 41,
  ShowBossTitlePopup = 42,
  ToggleInputBlocker = 43,
  BakeNavmesh = 44,
  ShakeScreen = 50,
  PlaySound = 51,
  StartLoopSound = 52,
  StopLoopSound = 53,
  UpdateLoopSoundParameter = 54,
  UpdateMusicSoundParameter = 55,
  KillPlayer = 60,
  StartRun = 61,
  RunEndWin = 62,
  SpawnBossFightEnemy = 63,
  SpawnRoomReward = 64,
  SetSprintState = 65,
  ToggleChildrenOfGameObjectsWithTag = 66,
  EnsureMinimumCurrency = 71,
  GiveReward = 73,
  EquipPet = 74,
  UnequipPet = 75,
  TriggerBossKilledMetric = 76,
  RequestReview = 80,
  SwapPlayerAnimator = 90,
  InitializeGuildCharacters = 91,
  ResetBeginnerJourneyStep = 100,
  OpenPopup = 101,
  OpenCharacterDetailsPopup = 102,
  ShowTabInView = 103
};

// A kind of step: authored fields, and what it does with them. It stands in a source file of its family,
// where one line makes it known:
//
//   class WaitCutsceneActionConfig : public ICutsceneActionConfig {
//    public:
//     AUTHORED(ICutsceneActionConfig, _waitTime)
//     Routine ExecuteAction() override { co_await RealSeconds(_waitTime); }
//    private:
//     float _waitTime = 1;
//   };
//   CUTSCENE_ACTION(Wait, WaitCutsceneActionConfig);
class ICutsceneActionConfig : public engine::AuthoredObject {
 public:
  virtual Routine ExecuteAction() = 0;  // the next step begins when it has ended

  // What follows in its cutscene depends on these.
  virtual bool LeavesScene() const { return false; }      // no step can come after it
  virtual bool OpensPopup() const { return false; }       // which must be closed before the next one
  virtual bool NeedsControls() const { return false; }    // of the HUD
  virtual bool EndsWithWalking() const { return false; }  // the player's own, which no step may follow
};

// One step: its kind, and what that kind needs to know.
class CutsceneAction {
 public:
  CutsceneAction() = default;                        // to be read
  explicit CutsceneAction(CutsceneActionType type);  // with the defaults of its kind

  CutsceneActionType ActionType() const { return _actionType; }
  ICutsceneActionConfig& ActionConfig() const { return *_actionConfig; }

 private:
  CutsceneActionType _actionType{};
  std::shared_ptr<ICutsceneActionConfig> _actionConfig;

  void InitializeActionConfig();
};

// {"_actionType": "Wait", "_waitTime": 2}: the fields of its kind stand beside it.
void ReadAuthored(engine::AuthoredValue value, CutsceneAction& action, engine::TemplateLoader& loader);

bool AddCutsceneAction(CutsceneActionType type, const engine::AuthoredType& config);

#define CUTSCENE_ACTION(Kind, Config)              \
  REGISTER_TYPE(Config);                           \
  [[maybe_unused]] static const bool knows##Kind = \
      AddCutsceneAction(CutsceneActionType::Kind, registered##Config)

}  // namespace game
