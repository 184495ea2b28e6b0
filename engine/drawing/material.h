#pragma once

#include <memory>
#include <string>

#include "engine/assets.h"
#include "engine/ordered_map.h"

namespace engine {

class Sprite;

// How a sprite is coloured, beside its tint. Properties go by name, and these have a meaning of their own:
// "_OutlineAlpha" (in "_OutlineColor", or white), "_HitEffectBlend" (towards "_HitEffectColor", or white) and
// "_ColorChangeLuminosity" (added to every colour). A colour of any other name takes the place of what the
// art drew for it: see Palette.
class Material : public Asset {
 public:
  AUTHORED(Asset, IsLit, Glows, MainTexture, _floats, _colors)

  bool IsLit = true;        // darkened where the room's lights don't reach
  bool Glows = false;       // shines on what is around it
  Ref<Sprite> MainTexture;  // drawn in place of the renderer's own

  bool Has(const std::string& property) const;
  float Float(const std::string& property) const;  // 0 when it has none of that name
  void Set(const std::string& property, float value);
  void Set(const std::string& property, Color value);
  std::unique_ptr<Material> Copy() const;

  // What drawing needs in every frame.
  struct Look {
    float Outline = 0, Flash = 0, Luminosity = 0;
    Color OutlineColor, FlashColor;
    int Recoloring = 0;  // names a set of colours; 0 is the art's own
  };
  const Look& CurrentLook() const;
  static const OrderedMap<std::string, Color>& ColorsOf(int recoloring);

 private:
  OrderedMap<std::string, float> _floats;
  OrderedMap<std::string, Color> _colors;
  mutable Look _look;
  mutable bool _isLookKnown = false;
};

}  // namespace engine
