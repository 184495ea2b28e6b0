#pragma once

#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/animation/clip.h"
#include "engine/drawing/sprite_renderer.h"
#include "engine/sound/sound.h"
#include "game/core/terms/rarity.h"
#include "game/floors/interactables/action_button_interactable.h"
#include "game/progression/inventory_item_config.h"
#include "game/run/progression_loots_config.h"
#include "game/run/room_reward_config.h"

namespace game {

class CurrencyLootDropHandler;
class InteractableRoomReward;
class LootCapsulePedestal;

// One of the things that a room gives.
class RoomRewardController {
 public:
  RoomRewardController(RoomRewardConfig config, Ref<InteractableRoomReward> interactable, School rewardSchool)
      : Config(std::move(config)), Interactable(std::move(interactable)), RewardSchool(rewardSchool) {}

  const RoomRewardConfig Config;
  const Ref<InteractableRoomReward> Interactable;
  const School RewardSchool;  // none where it has none
  bool HasBeenGranted = false;
  bool IsBeingTaken() const;
};

// How a reward looks: in its room, above the door that leads there, on a merchant's stand.
class RoomReward : public engine::Component {
 public:
  struct RarityAnimator {
    AUTHORED(engine::None, _animator, _rarity)
    Ref<engine::Animator> _animator;
    RarityBaseEnum _rarity = RarityBaseEnum::Common;
  };

  AUTHORED(engine::Component, _schoolIcon, _additionalIcon, _animators, _spriteRenderers, _rarityAnimators,
           _keepColliderTriggerAfterInteraction)

  bool KeepColliderTriggerAfterInteraction() const { return _keepColliderTriggerAfterInteraction; }

  void Initialize(School rewardSchool, const Ref<engine::Sprite>& additionalIcon,
                  bool playApparitionAnimation, bool showInForeground,
                  const RoomRewardConfig* roomRewardConfig);
  void SetSchool(School school);
  void SetAnimationTrigger(const std::string& trigger);
  void SetAdditionalIcon(const Ref<engine::Sprite>& icon);
  Routine PlayInteractionAnimation(RoomRewardType type);

 private:
  Ref<engine::SpriteRenderer> _schoolIcon, _additionalIcon;
  std::vector<Ref<engine::Animator>> _animators;
  std::vector<Ref<engine::SpriteRenderer>> _spriteRenderers;
  std::vector<RarityAnimator> _rarityAnimators;
  bool _keepColliderTriggerAfterInteraction = false;
  School _interactableSchool = School::None;

  void ShowRarity(const std::vector<RarityBaseEnum>& rarities, bool showInForeground);
};

// A reward that stands in the room and waits to be taken.
class InteractableRoomReward : public SingleUseActionButtonInteractable {
 public:
  AUTHORED(SingleUseActionButtonInteractable, _roomRewardParent, _playerInteractionTrigger,
           _playerCollisionCollider, _spawnParticles, _roomRewardSpawnSound, _roomRewardUseSound)

  std::shared_ptr<RoomRewardController> RewardController;
  Ref<game::RoomReward> RoomReward;
  bool IsHeldBack = false;  // until somebody has begun to explain it

  using SingleUseActionButtonInteractable::Initialize;
  void Initialize(std::shared_ptr<RoomRewardController> rewardController,
                  const Ref<AInventoryItemConfig>& resource, bool playApparitionAnimation);
  void OnInteractedWith() override;

 private:
  Ref<engine::SceneObject> _roomRewardParent;
  Ref<engine::Collider> _playerInteractionTrigger, _playerCollisionCollider;
  std::vector<Ref<engine::AnimationClip>> _spawnParticles;
  Ref<engine::SoundEvent> _roomRewardSpawnSound, _roomRewardUseSound;

  Routine Appear(Ref<AInventoryItemConfig> resource, bool playApparitionAnimation);
  Routine BeTaken();
};

// Holds the treasure chest of a room, and throws out what is in it.
class LootCapsulePedestal : public engine::Component {
 public:
  Ref<engine::Animator> Animator;

  void Initialize(const GeneratedLoots& loots);
  void DropLoot(std::function<void()> onLootProcessed);
  void RegisterRoomReward(const Ref<RoomReward>& reward) { _roomReward = reward; }

  void OnCreated() override;

 private:
  Ref<CurrencyLootDropHandler> _currencyLootDropHandler;
  Ref<RoomReward> _roomReward;

  Routine Drop(std::function<void()> onLootProcessed);
};

}  // namespace game
