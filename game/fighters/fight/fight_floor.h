#pragma once

#include <optional>

#include "engine/layers.h"
#include "game/core/engine_types.h"
#include "game/fighters/feedback/floating_text_types.h"
#include "game/fighters/fight/target_selection.h"

namespace game {
class EnemyEntity;
class SingleRoomConfig;
enum class CutscenesWaypoint;
}  // namespace game

// What fights ask of the floor that they stand on. The answers stand in game/floors/fight_floor.cpp.
namespace game::FightFloor {

struct ArrivalRule {
  bool ChecksRequired = false, ChecksUnauthorized = false;
  engine::LayerMask Required, Unauthorized;
};
std::optional<ArrivalRule> ArrivalRuleOf(ArrivalLayers layers);

bool Exists();
engine::SceneObject* FloatingTextsParent(FloatingTextSize size);
engine::SceneObject* LootParent();
std::optional<Vec2> RewardPlace();  // the first of the room, if there is one
std::optional<Vec2> PlaceOf(CutscenesWaypoint waypoint);

bool IsCleared();
bool IsFightWon();  // in a room with one
bool IsFightOngoing(bool orBossFight);
bool LeavesCameraToPlayer();
void Join(EnemyEntity& enemy);

Ref<SingleRoomConfig> Room();
void FadeLights(const Ref<SingleRoomConfig>& room, float intensity, float seconds);

}  // namespace game::FightFloor
