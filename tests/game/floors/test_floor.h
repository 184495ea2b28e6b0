#pragma once

#include <memory>
#include <vector>

#include "game/fighters/enemies/enemy_entity.h"
#include "game/floors/fights/fight_boss_room_controller.h"
#include "game/floors/floor_generator.h"

namespace game {

// A fight as the test wants it.
struct TestFight : FightBossRoomController {
  TestFight() { RoomType = RoomType::Fight; }
  std::vector<std::pair<Vec2, BossFightSpawning>> Called;
  void Initialize(FloorGenerator&, RunSetupController&, SingleRoomConfig&) override {}
  void RegisterEnemy(EnemyEntity& enemy) override { AliveEnemies.push_back(&enemy); }
  bool PreventEnemiesAddedToCameraTargetingGroup() const override { return false; }
  void SpawnEnemyFromSpecificPool(School, Vec2 position, const BossFightSpawning& spawning) override {
    Called.emplace_back(position, spawning);
  }
};

// A floor that has no other room.
struct TestFloor : FloorGenerator {
  std::shared_ptr<TestFight> Fight = std::make_shared<TestFight>();
  TestFloor() { RoomController = Fight; }
};

}  // namespace game
