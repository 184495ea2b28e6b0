#pragma once

#include <memory>
#include <utility>
#include <vector>

#include "engine/component.h"
#include "engine/physics/collider.h"
#include "engine/tiles/tile_map_renderer.h"
#include "game/core/engine_types.h"
#include "game/floors/interactables/exit_door.h"

namespace game {

class EnemySpawn;

enum class TilemapType {
  Background = 0,
  Holes = 1,
  Floor = 2,
  Walls = 3,
  DefaultLayerDecorations = 4,
  FloorDecorations = 5,
  CeilingDecorations = 6,
  FloorDecorationsTop = 8,
  CeilingDecorationsTop = 9
};

struct TilemapByType {
  AUTHORED(engine::None, Type, Tilemap)
  TilemapType Type = TilemapType::Background;
  Ref<engine::TileMapRenderer> Tilemap;
};

// What a room is laid with.
class FloorLayers {
 public:
  AUTHORED(engine::None, StandardTilemaps, _utilTilemapsParent, Enemies)

  std::vector<TilemapByType> StandardTilemaps;  // one of each type
  Ref<engine::SceneObject> Enemies;             // stands above those of the room

  Ref<engine::TileMapRenderer> GetTilemap(TilemapType type) const;  // none when the room has none
  std::vector<Ref<engine::TileMapRenderer>> GetStandardTilemaps() const;
  const Ref<engine::SceneObject>& UtilTilemapsParent() const { return _utilTilemapsParent; }

 private:
  Ref<engine::SceneObject> _utilTilemapsParent;  // its maps are for the game, not for the eye
};

constexpr Vec2 PetBesidePlayer{-0.7f, 0.5f};  // when both arrive

// A light that effects may dim. Its intensity is a share of the authored one.
class ARoomLight {
 public:
  virtual ~ARoomLight() = default;
  virtual float Intensity() const = 0;
  virtual void SetIntensity(float factor) = 0;
};

// The layout of a room: what leads in and out, where enemies and rewards appear.
class SingleRoomConfig : public engine::Component {
 public:
  AUTHORED(engine::Component, FloorLayers, DefaultRewardSpawnPositions, CameraConfiningBox, EntranceDoor,
           LightsParent)

  game::FloorLayers FloorLayers;
  std::vector<Ref<engine::SceneObject>> DefaultRewardSpawnPositions;
  Ref<engine::Collider> CameraConfiningBox;
  Ref<Door> EntranceDoor;
  Ref<engine::SceneObject> LightsParent;

  // Found when the room is created, in the order in which they are authored.
  std::vector<Ref<ExitDoor>> ExitDoors;
  std::vector<Ref<EnemySpawn>> EnemySpawns;
  std::vector<std::unique_ptr<ARoomLight>> RoomLights;

  // Also of a template: enemies are authored by the number of their place.
  virtual int CountEnemySpawns() const;

  void OnCreated() override;

 protected:
  void AddLamps(const engine::SceneObject& parent);  // all that burn there
};

// Where a way leads into a room: the side, and the tiles that it takes there.
struct RoomEntranceModel {
  FloorGenerationDirection Direction = FloorGenerationDirection::Down;
  std::vector<std::pair<int, int>> Positions;
};

}  // namespace game
