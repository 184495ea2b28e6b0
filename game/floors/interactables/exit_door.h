#pragma once

#include <string>

#include "engine/assets.h"
#include "engine/drawing/sprite_renderer.h"
#include "engine/sound/sound.h"
#include "game/core/terms/school.h"
#include "game/floors/interactables/action_button_interactable.h"
#include "game/progression/item_kinds.h"
#include "game/story/cutscenes/cutscene_config.h"

namespace game {

class RoomSetupConfig;

enum class FloorGenerationDirection {
  Down = 0,
  Right = 1,
  Up = 2,
  Left = 3,
  DownRight = 4,
  UpRight = 5,
  UpLeft = 6,
  DownLeft = 7
};

// A door as one sees it, and the way through it.
class Door : public engine::Component {
 public:
  AUTHORED(engine::Component, _doorDirection, _animator, _spriteRenderer, _closedRendererSortingLayer,
           _openRendererSortingLayer, _walkThroughStartPosition, _walkThroughArrivalPosition,
           _entranceWaitBeforeWalkDuration, _entranceWalkDuration, _entranceWaitAfterEnteredDuration,
           _openDoorEvent, _closeDoorEvent)

  const Ref<engine::Animator>& Animator() const { return _animator; }
  Vec2 WalkThroughStartPosition() const;
  Vec2 WalkThroughArrivalPosition() const;
  // Seconds.
  float EntranceWaitBeforeWalkDuration() const { return _entranceWaitBeforeWalkDuration; }
  float EntranceWalkDuration() const { return _entranceWalkDuration; }
  float EntranceWaitAfterEnteredDuration() const { return _entranceWaitAfterEnteredDuration; }

  void CloseOrOpenDoor(bool isClosed, bool playSound);

  void OnStarted() override;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  FloorGenerationDirection _doorDirection = FloorGenerationDirection::Down;  // the side that it faces
  Ref<engine::Animator> _animator;
  Ref<engine::SpriteRenderer> _spriteRenderer;
  engine::SortingLayer _closedRendererSortingLayer, _openRendererSortingLayer;
  Ref<engine::SceneObject> _walkThroughStartPosition, _walkThroughArrivalPosition;
  float _entranceWaitBeforeWalkDuration = 0.3f, _entranceWalkDuration = 1,
        _entranceWaitAfterEnteredDuration = 0;
  Ref<engine::SoundEvent> _openDoorEvent, _closeDoorEvent;
};

enum class ExitDoorAnimation { WalkThrough = 0, Portal = 1, Cutscene = 2 };

// A way on. It opens once the room has given all it has, and shows what waits behind it.
class ExitDoor : public ActionButtonInteractable {
 public:
  AUTHORED(ActionButtonInteractable, Door, _exitAnimationType, _cutsceneConfig, _differentFirstTimeCutscene,
           _hasSeenFirstTimeCutscene, _firstTimeCutscene, _exitFirstWalkDuration,
           _exitWaitBetweenWalksDuration, _exitSecondWalkDuration, _exitWaitAfterSecondWalkDuration,
           _playerDetectionTrigger, _roomRewardParent)

  Ref<game::Door> Door;
  Ref<RoomSetupConfig> LinkedRoomSetup;  // none behind the last door of a run
  School RewardSchool = School::None;

  ExitDoorAnimation ExitAnimationType() const { return _exitAnimationType; }
  // Seconds.
  float ExitFirstWalkDuration() const { return _exitFirstWalkDuration; }
  float ExitWaitBetweenWalksDuration() const { return _exitWaitBetweenWalksDuration; }
  float ExitSecondWalkDuration() const { return _exitSecondWalkDuration; }
  float ExitWaitAfterSecondWalkDuration() const { return _exitWaitAfterSecondWalkDuration; }

  void ActivateExitDoor(const Ref<RoomSetupConfig>& linkedRoomSetup, School rewardSchool,
                        const Ref<AInventoryItemConfig>& resource);
  void OnInteractedWith() override;

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  ExitDoorAnimation _exitAnimationType = ExitDoorAnimation::WalkThrough;
  engine::AssetRef<CutsceneConfig> _cutsceneConfig;
  bool _differentFirstTimeCutscene = false;
  Ref<InventoryItemTrackerConfig> _hasSeenFirstTimeCutscene;
  engine::AssetRef<CutsceneConfig> _firstTimeCutscene;
  float _exitFirstWalkDuration = 0.4f, _exitWaitBetweenWalksDuration = 0.6f, _exitSecondWalkDuration = 1,
        _exitWaitAfterSecondWalkDuration = 0.5f;
  Ref<engine::Collider> _playerDetectionTrigger;  // disabled until one may leave
  Ref<engine::SceneObject> _roomRewardParent;
  bool _isUsed = false;

  void ShowReward(const Ref<AInventoryItemConfig>& resource);
  Routine LetOut();
  Ref<CutsceneConfig> CutsceneToPlay() const;
};

// Leads into another area, and shows which.
class FractureExitDoor : public ExitDoor {
 public:
  AUTHORED(ExitDoor, _biomeIcon)
  void OnStarted() override;

 private:
  Ref<engine::SpriteRenderer> _biomeIcon;
};

}  // namespace game
