#include "engine/drawing/material.h"

#include "engine/drawing/sprite.h"
#include "engine/template.h"

namespace engine {

REGISTER_TYPE(Material);

namespace {
// Equal sets of colours share their recoloured sprites, whichever materials they belong to.
std::deque<OrderedMap<std::string, Color>>& Recolorings() {
  static std::deque<OrderedMap<std::string, Color>> known(1);
  return known;
}
}  // namespace

const OrderedMap<std::string, Color>& Material::ColorsOf(int recoloring) { return Recolorings()[recoloring]; }

bool Material::Has(const std::string& property) const {
  return _floats.Contains(property) || _colors.Contains(property);
}

float Material::Float(const std::string& property) const {
  const float* value = _floats.Find(property);
  return value ? *value : 0;
}

void Material::Set(const std::string& property, float value) {
  _floats.Set(property, value);
  _isLookKnown = false;
}

void Material::Set(const std::string& property, Color value) {
  _colors.Set(property, value);
  _isLookKnown = false;
}

std::unique_ptr<Material> Material::Copy() const {
  auto copy = std::make_unique<Material>();
  copy->IsLit = IsLit;
  copy->Glows = Glows;
  copy->MainTexture = MainTexture;
  copy->_floats = _floats;
  copy->_colors = _colors;
  return copy;
}

const Material::Look& Material::CurrentLook() const {
  if (std::exchange(_isLookKnown, true)) return _look;
  auto color = [this](const char* name) {
    const Color* own = _colors.Find(name);
    return own ? *own : Color{};
  };
  _look.Outline = Float("_OutlineAlpha");
  _look.Flash = Float("_HitEffectBlend");
  _look.Luminosity = Float("_ColorChangeLuminosity");
  _look.OutlineColor = color("_OutlineColor");
  _look.FlashColor = color("_HitEffectColor");

  auto& known = Recolorings();
  auto found = std::find(known.begin(), known.end(), _colors);
  if (found == known.end()) found = known.insert(known.end(), _colors);
  _look.Recoloring = static_cast<int>(found - known.begin());
  return _look;
}

}  // namespace engine
