#include "game/fighters/fight/fight_floor.h"

#include "engine/animation/tween.h"
#include "game/core/managers.h"
#include "game/floors/fights/fight_room_controller.h"
#include "game/floors/floor_manager.h"
#include "game/story/cutscenes/cutscenes_manager.h"

namespace game::FightFloor {

using namespace engine;

std::optional<ArrivalRule> ArrivalRuleOf(ArrivalLayers layers) {
  auto* rule = Managers::Floor ? Managers::Floor->GetArrivalLayerToMask(layers) : nullptr;
  if (!rule) return {};
  return ArrivalRule{rule->ChecksRequired, rule->ChecksUnauthorized, rule->Required, rule->Unauthorized};
}

bool Exists() { return static_cast<bool>(Managers::Floor); }
SceneObject* FloatingTextsParent(FloatingTextSize size) { return Managers::Floor->FloatingTextsParent(size); }
SceneObject* LootParent() {
  return Managers::Floor ? Managers::Floor->LootableEntitiesParent().Get() : nullptr;
}

std::optional<Vec2> RewardPlace() {
  auto room = CurrentRoom();
  if (!room || room->DefaultRewardSpawnPositions.empty()) return {};
  return room->DefaultRewardSpawnPositions.front()->Position();
}
std::optional<Vec2> PlaceOf(CutscenesWaypoint waypoint) {
  return Managers::Cutscenes ? Managers::Cutscenes->GetWaypoint(waypoint) : std::nullopt;
}

bool IsCleared() {
  auto room = CurrentRoomController();
  return room && room->RoomState() == RoomState::Cleared;
}
bool IsFightWon() {
  auto fight = std::dynamic_pointer_cast<AFightRoomController>(CurrentRoomController());
  return fight && fight->Stage() != RoomStage::Ongoing;
}
bool IsFightOngoing(bool orBossFight) {
  auto room = CurrentRoomController();
  if (!room || !room->IsFight() || (room->RoomType == RoomType::Boss && !orBossFight)) return false;
  return room->RoomState() == RoomState::Ongoing && !IsCutsceneRunning();
}
bool LeavesCameraToPlayer() {
  auto room = CurrentRoomController();
  return room && room->PreventEnemiesAddedToCameraTargetingGroup();
}
void Join(EnemyEntity& enemy) {
  if (auto room = CurrentRoomController()) room->RegisterEnemy(enemy);
}

Ref<SingleRoomConfig> Room() { return CurrentRoom(); }
void FadeLights(const Ref<SingleRoomConfig>& room, float intensity, float seconds) {
  for (const auto& light : room->RoomLights)
    TweenTo(
        *room, [light = light.get()] { return light->Intensity(); },
        [light = light.get()](float now) { light->SetIntensity(now); }, intensity, seconds)
        .OnRealTime();
}

}  // namespace game::FightFloor
