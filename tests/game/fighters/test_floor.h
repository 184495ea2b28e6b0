#pragma once

#include <memory>
#include <vector>

#include "game/fighters/enemies/enemy_entity.h"
#include "game/floors/floor_generator.h"

namespace game {

// A fight as the test wants it.
struct TestFight : FightBossRoomController {
  std::vector<Ref<EnemyEntity>> Enemies;
  std::vector<std::pair<Vec2, BossFightSpawning>> Called;
  game::RoomState State = game::RoomState::Ongoing;
  game::RoomState RoomState() const override { return State; }
  void RegisterEnemy(EnemyEntity& enemy) override { Enemies.push_back(&enemy); }
  bool PreventEnemiesAddedToCameraTargetingGroup() const override { return false; }
  const std::vector<Ref<EnemyEntity>>& AliveEnemies() const override { return Enemies; }
  void SpawnEnemyFromSpecificPool(School, Vec2 position, const BossFightSpawning& spawning) override {
    Called.emplace_back(position, spawning);
  }
};

// A floor that has no other room.
struct TestFloor : engine::Object, FloorGenerator {
  std::shared_ptr<TestFight> Fight = std::make_shared<TestFight>();
  std::shared_ptr<ARoomController> Controller = Fight;
  Ref<SingleRoomConfig> Layout;
  const std::shared_ptr<ARoomController>& RoomController() const override { return Controller; }
  Ref<SingleRoomConfig> Room() const override { return Layout; }
  SerializableFloorState ToSerializable() const override {
    return {static_cast<int>(Controller->RoomState())};
  }
};

}  // namespace game
