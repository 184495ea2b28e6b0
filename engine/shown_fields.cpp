#include "engine/shown_fields.h"

#include <fmt/format.h>

#include <algorithm>
#include <nlohmann/json.hpp>

namespace engine {

void ShowValue(bool value, Json& shown) { shown = value; }
void ShowValue(double value, Json& shown) { shown = value; }
void ShowValue(int64_t value, Json& shown) { shown = value; }
void ShowValue(std::string_view value, Json& shown) { shown = value; }
void ShowValue(Vec2 value, Json& shown) { shown = {value.x, value.y}; }

void ShowValue(Color value, Json& shown) {
  std::string text = "#";
  for (float part : {value.r, value.g, value.b, value.a})
    text += fmt::format("{:02x}", std::lround(std::clamp(part, 0.f, 1.f) * 255));
  shown = text;
}

void ShowValue(const Object* value, Json& shown) {
  if (auto* asset = dynamic_cast<const Asset*>(value)) shown = asset->AssetName();
  if (auto* object = dynamic_cast<const SceneObject*>(value)) shown = object->Name;
  if (auto* component = dynamic_cast<const Component*>(value)) shown = component->Name();
}

std::string KindName(const std::type_info& type) {  // "engine::Ref<engine::Sprite>" holds a Sprite
  std::string name = ReadableName(type);
  name = name.substr(name.rfind('<') + 1);
  name = name.substr(0, name.find_first_of(",>"));
  return name.substr(name.rfind(':') + 1);
}

std::string OneOf(const std::vector<std::string_view>& names) {
  std::string all;
  for (auto name : names)
    if (!name.empty()) all += (all.empty() ? "" : " | ") + std::string(name);
  return all;
}

void AddKind(const std::string& kind, Json& shownDefault) {
  bool hasDefault = !shownDefault.is_null() && shownDefault != "";
  std::string text = shownDefault.is_string() ? shownDefault.get<std::string>() : shownDefault.dump();
  shownDefault = hasDefault ? fmt::format("{}, otherwise {}", kind, text) : kind;
}

Json& NewEntry(Json& list) { return list.emplace_back(); }
Json& NewEntry(Json& record, std::string_view name) { return record[std::string(name)]; }

}  // namespace engine
