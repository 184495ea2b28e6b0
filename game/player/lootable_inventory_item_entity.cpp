#include "game/player/lootable_inventory_item_entity.h"

#include "engine/animation/animator.h"
#include "engine/animation/tween.h"
#include "engine/physics/body.h"
#include "engine/template.h"
#include "game/core/chance/deterministic_random.h"
#include "game/core/managers.h"
#include "game/player/pet_entity.h"
#include "game/player/player_entity.h"
#include "game/player/player_loot_handler.h"
#include "game/player/player_manager.h"
#include "game/progression/inventory_item_config.h"

namespace game {

using namespace engine;

REGISTER_TYPE(LootableInventoryItemEntity, Body);

namespace {
constexpr float Size = 0.66f, GrowDuration = 0.66f;
constexpr float ForceFactor = 1.25f;
constexpr float CollectableAfter = 1;
constexpr float FlyDuration = 0.16f, ShrinkDuration = 0.15f, PauseAfter = 0.05f;

const SceneObject* CollectorAbove(const SceneObject& touched) {
  for (auto* object = &touched; object; object = object->Parent())
    if (object->Find<PlayerEntity>() || object->Find<PetEntity>()) return object;
  return nullptr;
}
}  // namespace

void LootableInventoryItemEntity::OnCreated() { _plainIcon = icon->Sprite; }

void LootableInventoryItemEntity::Initialize(const std::string& itemId, int amount, float minimumForce,
                                             float maximumForce) {
  _itemId = itemId;
  _amount = amount;
  _hasBeenPickedUp = false;
  pickupTrigger->SetEnabled(false);
  shadow->SetActive(true);
  ShowItem();

  auto& body = Get<Body>();
  body.SetVelocity({});
  body.SetAngularVelocity(0);
  Owner().SetLocalRotation(0);
  auto direction = Vec2{0, 1}.Rotated(static_cast<float>(RandomRange(0, 360)));
  body.AddForce(direction * (RandomRange(minimumForce, maximumForce) * ForceFactor));

  Owner().SetLocalScale({});
  ScaleTo(Owner(), Size, GrowDuration);
  StartRoutine(BecomeCollectable());
}

void LootableInventoryItemEntity::ShowItem() {
  icon->Sprite = _plainIcon;
  auto config = FindItemConfig(_itemId);
  if (config && (config->PixelIcon() || config->Icon()))
    icon->Sprite = config->PixelIcon() ? config->PixelIcon() : config->Icon();
}

Routine LootableInventoryItemEntity::BecomeCollectable() {
  co_await Seconds(CollectableAfter);
  pickupTrigger->SetEnabled(true);
  Managers::Player->FloorItemsToLoot.push_back(this);
}

void LootableInventoryItemEntity::OnTriggerEnter(Collider& other) {
  if (!pickupTrigger->IsEnabled()) return;
  if (auto* collector = CollectorAbove(other.Owner())) PickUp(collector->Position());
}

void LootableInventoryItemEntity::PickUp(Vec2 collector) {
  _hasBeenPickedUp = true;
  pickupTrigger->SetEnabled(false);
  LeaveFloor();
  shadow->SetActive(false);
  if (auto* animator = icon->Find<Animator>()) animator->SetTrigger("Stop");
  MoveTo(Owner(), collector, FlyDuration)
      .Join(ScaleTo(Owner(), 0, ShrinkDuration))
      .AppendPause(PauseAfter)
      .OnComplete({this, &LootableInventoryItemEntity::OnCollected});
}

void LootableInventoryItemEntity::OnCollected() {
  Sound::PlayOnce(moneyPickupSound);
  ReleaseToPool();
}

// Also when the room ends or a full pool takes it back before it has arrived.
void LootableInventoryItemEntity::OnPoolRelease() {
  KillTweens(Owner());
  LeaveFloor();
  Give();
}

void LootableInventoryItemEntity::OnDestroyed() {
  LeaveFloor();
  Give();
}

void LootableInventoryItemEntity::LeaveFloor() { std::erase(Managers::Player->FloorItemsToLoot, Ref(this)); }

void LootableInventoryItemEntity::Give() {
  if (!std::exchange(_hasBeenPickedUp, false) || !Managers::Player) return;
  if (auto player = Managers::Player->Player(); player && player->Loot())
    player->Loot()->ObtainInventoryItemWithLootIndicator(_itemId, _amount, {}, false, "");
}

}  // namespace game
