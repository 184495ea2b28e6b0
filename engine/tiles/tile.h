#pragma once

#include <string>
#include <vector>

#include "engine/assets.h"

namespace engine {

class Sprite;
class TileMapRenderer;

// What a tile map shows at one place.
struct TileData {
  Ref<engine::Sprite> Sprite;
  int QuarterTurns = 0;     // counter-clockwise
  Ref<SceneObject> Object;  // a template, of which one instance stands there
};

// Something that a tile map is laid with.
class Tile : public Asset {
 public:
  AUTHORED(Asset, Sprites, Object)

  std::vector<Ref<engine::Sprite>> Sprites;  // which of them is a matter of the place
  Ref<SceneObject> Object;

  // Asked again whenever the map is refreshed. The data is empty before.
  virtual void GetData(const TileMapRenderer& map, int x, int y, TileData& data) const;

 protected:
  static Ref<engine::Sprite> PickSprite(const std::vector<Ref<engine::Sprite>>& sprites, int x, int y);
};

// A tile that looks at its neighbours: the first rule that fits all eight of them gives the sprite, the
// tile's own sprites are for where none does.
class RuleTile : public Tile {
 public:
  struct Rule {
    AUTHORED(None, Around, Sprites)
    // As seen from above, the tile itself in the middle: "#" is the same tile, "." another, "?" either.
    std::vector<std::string> Around{"???", "???", "???"};
    std::vector<Ref<engine::Sprite>> Sprites;
  };
  AUTHORED(Tile, Rules)
  std::vector<Rule> Rules;

  void OnLoaded() override;
  void GetData(const TileMapRenderer& map, int x, int y, TileData& data) const override;
  virtual bool Matches(char condition, bool isSame) const;
};

}  // namespace engine
