#pragma once

#include <string>
#include <vector>

#include "engine/drawing/sprite.h"
#include "engine/sound/sound.h"
#include "engine/text/localized_text.h"
#include "game/core/engine_types.h"
#include "game/core/tables/complete_data_table.h"
#include "game/core/tables/identified_config.h"
#include "game/core/terms/room_type.h"

namespace game {

class EnemyArchetype;
class MapSchoolIconByBiomeConfig;

// The layout of the rooms of one type, with one way out and with two.
class RoomsByTypeConfig {
 public:
  AUTHORED(engine::None, _roomType, _singleDoorRoom, _doubleDoorRoom)
  game::RoomType RoomType() const { return _roomType; }
  const engine::AssetRef<engine::SceneObject>& SingleDoorRoom() const { return _singleDoorRoom; }
  const engine::AssetRef<engine::SceneObject>& DoubleDoorRoom() const { return _doubleDoorRoom; }
  // Whether both have the places that a fight asks for.
  void CheckPlaces(int highestSpawnId, const std::string& fight,
                   const engine::FunctionRef<const std::string&>& tell) const;

 private:
  game::RoomType _roomType = game::RoomType::Starting;
  engine::AssetRef<engine::SceneObject> _singleDoorRoom, _doubleDoorRoom;
};

class BiomeFightRoom {
 public:
  AUTHORED(engine::None, _id, _singleDoorModel, _doubleDoorModel)
  const std::string& Id() const { return _id; }  // a run avoids to show it twice
  const engine::AssetRef<engine::SceneObject>& SingleDoorModel() const { return _singleDoorModel; }
  const engine::AssetRef<engine::SceneObject>& DoubleDoorModel() const { return _doubleDoorModel; }

 private:
  std::string _id;
  engine::AssetRef<engine::SceneObject> _singleDoorModel, _doubleDoorModel;
};

class SubBiomeConfig {
 public:
  AUTHORED(engine::None, _fightRooms)
  const std::vector<BiomeFightRoom>& FightRooms() const { return _fightRooms; }

 private:
  std::vector<BiomeFightRoom> _fightRooms;
};

// A region that a run leads through. Two with the same id are the same.
class RunBiomeConfig : public IdentifiedConfig {
 public:
  AUTHORED(IdentifiedConfig, _biomeName, _biomeIcon, _biomePortalPreview, _biomeMapScroll,
           _mapSchoolIconByBiomeConfig, _genericRooms, _subBiomes, _biomeEnemies, _soundBanks,
           _subBiomeMusics)

  std::string BiomeName() const { return _biomeName.Text(); }
  const Ref<engine::Sprite>& BiomeIcon() const { return _biomeIcon; }
  const Ref<engine::Sprite>& BiomePortalPreview() const { return _biomePortalPreview; }
  Ref<engine::Sprite> BiomeMapScroll() const { return _biomeMapScroll.Load(); }
  const engine::AssetRef<game::MapSchoolIconByBiomeConfig>& MapSchoolIconByBiomeConfig() const {
    return _mapSchoolIconByBiomeConfig;
  }

  const std::vector<RoomsByTypeConfig>& GenericRooms() const { return _genericRooms; }  // without fights
  const std::vector<SubBiomeConfig>& SubBiomes() const { return _subBiomes; }           // fights, by sub-area
  const std::vector<Ref<EnemyArchetype>>& BiomeEnemies() const { return _biomeEnemies; }
  const std::vector<std::string>& SoundBanks() const { return _soundBanks; }

  bool HasSpecificSubareaMusic(int subArea) const {
    return subArea >= 0 && subArea < static_cast<int>(_subBiomeMusics.size());
  }
  Ref<engine::SoundEvent> GetSubAreaMusic(int subArea) const;  // else that of the first one

  int FewestEnemySpawns() const;  // of its fight rooms
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

  friend bool operator==(const RunBiomeConfig& a, const RunBiomeConfig& b) { return a.Id() == b.Id(); }

 private:
  engine::LocalizedText _biomeName;
  Ref<engine::Sprite> _biomeIcon, _biomePortalPreview;
  engine::AssetRef<engine::Sprite> _biomeMapScroll;
  engine::AssetRef<game::MapSchoolIconByBiomeConfig> _mapSchoolIconByBiomeConfig;
  std::vector<RoomsByTypeConfig> _genericRooms;
  std::vector<SubBiomeConfig> _subBiomes;
  std::vector<Ref<EnemyArchetype>> _biomeEnemies;
  std::vector<std::string> _soundBanks;
  std::vector<Ref<engine::SoundEvent>> _subBiomeMusics;
};

class RunBiomesConfigDataTable : public CompleteDataTable<RunBiomeConfig> {};

}  // namespace game
