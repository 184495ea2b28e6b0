#pragma once

#include <string>

#include "engine/drawing/sprite_renderer.h"
#include "engine/physics/collider.h"
#include "engine/sound/sound.h"
#include "game/core/pools/generic_pooled_entity.h"

namespace game {

// An item that an enemy or a crate dropped. It is flung out, can be collected after a second, and flies to
// the player or the pet that touches it. What still lies there when the player leaves is lost.
class LootableInventoryItemEntity : public GenericPooledEntity {
 public:
  AUTHORED(GenericPooledEntity, moneyPickupSound, pickupTrigger, icon, shadow)

  // After it was checked out and put in its place.
  void Initialize(const std::string& itemId, int amount, float minimumForce, float maximumForce);
  void ReleaseEntity() { ReleaseToPool(); }

  const std::string& ItemId() const { return _itemId; }
  int Amount() const { return _amount; }

  void OnCreated() override;
  void OnTriggerEnter(engine::Collider& other) override;
  void OnPoolRelease() override;
  void OnDestroyed() override;

 private:
  engine::Ref<engine::SoundEvent> moneyPickupSound;
  engine::Ref<engine::Collider> pickupTrigger;
  engine::Ref<engine::SpriteRenderer> icon;
  engine::Ref<engine::SceneObject> shadow;  // while it lies on the floor
  engine::Ref<engine::Sprite> _plainIcon;   // of an item that has none of its own

  std::string _itemId;
  int _amount = 0;
  bool _hasBeenPickedUp = false;  // and not been given yet

  void ShowItem();
  engine::Routine BecomeCollectable();
  void PickUp(engine::Vec2 collector);
  void OnCollected();
  void LeaveFloor();
  void Give();
};

}  // namespace game
