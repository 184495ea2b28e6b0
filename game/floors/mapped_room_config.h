#pragma once

#include <string>
#include <vector>

#include "engine/tiles/room_ground.h"
#include "game/floors/single_room_config.h"

namespace game {

// A room that is written as a text map: whatever the map marks is put there. These marks are known to all
// rooms; any other is a piece of furniture. Effects dim its lamps, too, but not their pictures.
//
//   entrance, exit   doors in the front of the upper wall; exits in reading order
//   spawn            where enemies appear, counted in reading order from 0
//   reward           where rewards appear; a thing for this mark stands below the first of them
//
// So are those that the ground lays tiles for, such as water.
class MappedRoomConfig : public SingleRoomConfig {
 public:
  struct Furniture {
    AUTHORED(engine::None, Marker, Template)
    std::string Marker;
    engine::AssetRef<engine::SceneObject> Template;
  };

  AUTHORED(SingleRoomConfig, Ground, Exits, EntranceTemplate, ExitTemplate, Things)
  Ref<engine::RoomGround> Ground;
  int Exits = 1;
  engine::AssetRef<engine::SceneObject> EntranceTemplate, ExitTemplate;
  std::vector<Furniture> Things;

  int CountEnemySpawns() const override;
  void OnCreated() override;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  engine::SceneObject& Put(const engine::SceneObject& thing, Vec2 place);
  engine::SceneObject& Mark(const char* name, Vec2 place);
};

}  // namespace game
