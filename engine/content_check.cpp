#include "engine/content_check.h"

#include <algorithm>

#include "engine/assets.h"

namespace engine {

std::vector<std::string> FindContentMistakes() {
  std::vector<std::string> mistakes;
  auto& assets = Assets::Current();
  auto check = [&](const std::string& place, const AuthoredObject& object) {
    object.FindMistakes([&](const std::string& mistake) { mistakes.push_back(place + ": " + mistake); });
  };
  for (const auto& key : assets.Keys()) {
    std::string place = assets.PlaceOf(key);
    try {
      auto& object = assets.LoadObject(key);
      if (auto* asset = dynamic_cast<Asset*>(&object)) check(place, *asset);
      if (auto* root = dynamic_cast<SceneObject*>(&object))
        root->Visit([&](const Component& component) {
          std::string owner = component.Name() == key ? "" : "." + component.Name();
          std::string where = place + owner + "." + std::string(component.TypeName());
          check(where, component);
          for (const auto& missing : component.Type().Missing(component.Owner()))
            mistakes.push_back(where + ": needs a " + missing + " on the same object");
        });
    } catch (const std::exception& error) {
      mistakes.push_back(error.what());
    }
  }
  for (const auto& use : assets.Uses())
    if (!assets.Has(use.key)) mistakes.push_back(use.place + ": there is no asset '" + use.key + "'");

  // What many refer to is told once.
  std::sort(mistakes.begin(), mistakes.end());
  mistakes.erase(std::unique(mistakes.begin(), mistakes.end()), mistakes.end());
  return mistakes;
}

}  // namespace engine
