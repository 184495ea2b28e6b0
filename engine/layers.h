#pragma once

#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

#include "engine/assets.h"
#include "engine/ordered_map.h"

namespace engine {

// A set of layers; the empty one has no layer, and All() every one.
struct LayerMask {
  uint32_t Bits = 0;

  static constexpr LayerMask All() { return {~0u}; }
  static constexpr LayerMask Of(int layer) { return {1u << layer}; }
  static LayerMask Of(std::initializer_list<std::string_view> names);
  static LayerMask Of(const std::vector<std::string>& names);

  constexpr bool Has(int layer) const { return Bits & 1u << layer; }
  friend constexpr LayerMask operator|(LayerMask a, LayerMask b) { return {a.Bits | b.Bits}; }
  friend constexpr bool operator==(LayerMask, LayerMask) = default;
};

// The asset "Layers": up to 32 names, and which layers meet. Only what is listed does; a pair is listed once.
class LayerTable : public Asset {
 public:
  AUTHORED(Asset, Names, Meets)

  std::vector<std::string> Names{"Default"};
  OrderedMap<std::string, std::vector<std::string>> Meets{{"Default", {"Default"}}};

  void OnLoaded() override;
  int Named(std::string_view name) const;  // an unknown name is an error
  LayerMask MeetingWith(int layer) const { return _meetings[layer]; }

  static const LayerTable& Current();  // without the asset, only "Default" exists

 private:
  std::vector<LayerMask> _meetings{LayerMask::Of(0)};
};

}  // namespace engine
