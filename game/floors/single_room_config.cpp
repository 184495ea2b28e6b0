#include "game/floors/single_room_config.h"

#include "engine/drawing/room_light.h"
#include "engine/drawing/sprite_renderer.h"
#include "engine/template.h"
#include "game/fighters/enemies/enemy_waves.h"

namespace game {

using namespace engine;

REGISTER_TYPE(SingleRoomConfig);

namespace {

// What it was authored with is the whole of it; a lamp that is out stays out.
class Light2DRoomLight : public ARoomLight {
 public:
  explicit Light2DRoomLight(RoomLight& light) : _light(&light), _baseIntensity(light.Intensity) {}
  float Intensity() const override { return _baseIntensity == 0 ? 0 : _light->Intensity / _baseIntensity; }
  void SetIntensity(float factor) override { _light->Intensity = _baseIntensity * factor; }

 private:
  Ref<RoomLight> _light;
  float _baseIntensity;
};

class SpriteRoomLight : public ARoomLight {
 public:
  explicit SpriteRoomLight(SpriteRenderer& renderer)
      : _spriteRenderer(&renderer), _baseIntensity(renderer.Color.a) {}
  float Intensity() const override {
    return _baseIntensity == 0 ? 0 : _spriteRenderer->Color.a / _baseIntensity;
  }
  void SetIntensity(float factor) override { _spriteRenderer->Color.a = _baseIntensity * factor; }

 private:
  Ref<SpriteRenderer> _spriteRenderer;
  float _baseIntensity;
};

}  // namespace

Ref<TileMapRenderer> FloorLayers::GetTilemap(TilemapType type) const {
  for (const auto& tilemap : StandardTilemaps)
    if (tilemap.Type == type) return tilemap.Tilemap;
  return nullptr;
}

std::vector<Ref<TileMapRenderer>> FloorLayers::GetStandardTilemaps() const {
  std::vector<Ref<TileMapRenderer>> tilemaps;
  for (const auto& tilemap : StandardTilemaps) tilemaps.push_back(tilemap.Tilemap);
  return tilemaps;
}

int SingleRoomConfig::CountEnemySpawns() const {
  return static_cast<int>(Owner().FindAll<EnemySpawn>().size());
}

void SingleRoomConfig::AddLamps(const SceneObject& parent) {
  for (auto* light : parent.FindAll<RoomLight>(Include::Active))
    RoomLights.push_back(std::make_unique<Light2DRoomLight>(*light));
}

void SingleRoomConfig::OnCreated() {
  for (auto* spawn : Owner().FindAll<EnemySpawn>()) EnemySpawns.push_back(spawn);
  for (auto* door : Owner().FindAll<ExitDoor>()) ExitDoors.push_back(door);
  if (LightsParent) {
    AddLamps(*LightsParent);
    for (auto* renderer : LightsParent->FindAll<SpriteRenderer>(Include::Active))
      RoomLights.push_back(std::make_unique<SpriteRoomLight>(*renderer));
  }
  if (const auto& utilities = FloorLayers.UtilTilemapsParent())
    for (auto* tilemap : utilities->FindAll<TileMapRenderer>(Include::Active)) tilemap->SetEnabled(false);
}

}  // namespace game
