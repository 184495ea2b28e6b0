#include "engine/drawing/sorting_layer.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/template.h"

namespace engine {

REGISTER_TYPE(SortingLayerTable);

namespace {
const std::vector<std::string>& LayerNames() {
  static const std::vector<std::string> onlyDefault = SortingLayerTable().Names;
  if (!Assets::Exists() || !Assets::Current().Has("SortingLayers")) return onlyDefault;
  return Assets::Current().Load<SortingLayerTable>("SortingLayers")->Names;
}
}  // namespace

SortingLayer::SortingLayer(std::string_view name) {
  const auto& names = LayerNames();
  auto found = std::find(names.begin(), names.end(), name);
  if (found == names.end()) throw ContentError(fmt::format("there is no sorting layer '{}'", name));
  _index = static_cast<int>(found - names.begin());
}

void ReadAuthored(AuthoredValue value, SortingLayer& field, TemplateLoader&) {
  field = SortingLayer(value.Text());
}

}  // namespace engine
