#include "engine/layers.h"

#include <algorithm>

#include "engine/errors.h"
#include "engine/template.h"

namespace engine {

REGISTER_TYPE(LayerTable);

namespace {
template <class Names>
LayerMask MaskOf(const Names& names) {
  LayerMask mask;
  for (const auto& name : names) mask = mask | LayerMask::Of(LayerTable::Current().Named(name));
  return mask;
}
}  // namespace

LayerMask LayerMask::Of(std::initializer_list<std::string_view> names) { return MaskOf(names); }
LayerMask LayerMask::Of(const std::vector<std::string>& names) { return MaskOf(names); }

void LayerTable::OnLoaded() {
  if (Names.size() > 32) throw ContentError("there can be 32 layers");
  _meetings.assign(Names.size(), {});
  for (const auto& [name, others] : Meets)
    for (const auto& other : others) {
      int a = Named(name), b = Named(other);
      _meetings[a] = _meetings[a] | LayerMask::Of(b);
      _meetings[b] = _meetings[b] | LayerMask::Of(a);
    }
}

int LayerTable::Named(std::string_view name) const {
  auto found = std::find(Names.begin(), Names.end(), name);
  if (found == Names.end()) throw ContentError(fmt::format("there is no layer '{}'", name));
  return static_cast<int>(found - Names.begin());
}

const LayerTable& LayerTable::Current() {
  static const LayerTable onlyDefault;
  if (!Assets::Exists() || !Assets::Current().Has("Layers")) return onlyDefault;
  return *Assets::Current().Load<LayerTable>("Layers");
}

}  // namespace engine
