// What the engine itself lets be read back.
#include <fmt/format.h>

#include <nlohmann/json.hpp>

#include "engine/app/state_report.h"
#include "engine/enum_names.h"
#include "engine/errors.h"
#include "engine/input/input.h"
#include "engine/layers.h"
#include "engine/sound/sound.h"
#include "engine/world.h"

namespace engine {

namespace {

Json Point(Vec2 point) { return {point.x, point.y}; }

// "Room/Goblin#2": the second child of that name.
SceneObject& ObjectAt(std::string_view path) {
  std::span<const std::unique_ptr<SceneObject>> among = World::Current().Objects();
  SceneObject* found = nullptr;
  for (std::string_view rest = path; !rest.empty();) {
    auto part = rest.substr(0, rest.find('/'));
    rest = rest.substr(std::min(part.size() + 1, rest.size()));
    auto name = part.substr(0, part.find('#'));
    int number = name == part ? 1 : std::atoi(std::string(part.substr(name.size() + 1)).c_str());
    found = nullptr;
    for (auto& object : among)
      if (object->Name == name && --number == 0) found = object.get();
    if (!found) throw ArgumentInvalid(fmt::format("there is no object '{}'", path));
    among = found->Children();
  }
  if (!found) throw ArgumentInvalid("which object? Name its path, as in 'object Room/Goblin#2'");
  return *found;
}

Json NamesOf(std::span<const std::unique_ptr<SceneObject>> objects) {
  Json names = Json::array();
  for (auto& object : objects) names.push_back(object->Name);
  return names;
}

Json Described(const SceneObject& object) {
  Json components = Json::array();
  for (auto& component : object.Components()) {
    Json shown{{"type", component->TypeName()}, {"enabled", component->IsEnabled()}};
    component->ShowFields(shown);
    components.push_back(std::move(shown));
  }
  return {{"name", object.Name},
          {"active", object.IsActive()},
          {"layer", LayerTable::Current().Names[object.Layer()]},
          {"position", Point(object.Position())},
          {"rotation", object.Rotation()},
          {"components", std::move(components)},
          {"children", NamesOf(object.Children())}};
}

const StateReport clock("clock", "frames, game time, real time and the local date", [](auto&) {
  return Json{{"frame", GameClock.frame},
              {"now", GameClock.now},
              {"realNow", GameClock.realNow},
              {"scale", GameClock.scale},
              {"date", GameClock.LocalNow().ToString()}};
});

const StateReport scene("scene", "the key of the scene that runs",
                        [](auto&) { return Json(World::Current().CurrentScene()); });

const StateReport objects("objects", "the names of all objects at the top, or below the one at PATH",
                          [](const std::string& path) {
                            return NamesOf(path.empty() ? World::Current().Objects()
                                                        : ObjectAt(path).Children());
                          });

const StateReport object("object", "the object at PATH, with its place and the fields of its components",
                         [](const std::string& path) { return Described(ObjectAt(path)); });

const StateReport input("input", "the control scheme, devices, touches and actions that are held", [](auto&) {
  auto& input = Input::Current();
  Json devices = Json::array(), touches = Json::array();
  for (auto& device : input.Devices())
    devices.push_back({{"class", NameOf(device.Class)}, {"product", device.Product}});
  for (auto& touch : input.Touches())
    touches.push_back(
        {{"id", touch.Id}, {"phase", NameOf(touch.Phase)}, {"position", Point(touch.Position)}});
  Json held = Json::object();
  input.ForEachAction([&](const InputAction& action) {
    if (action.IsHeld()) held[action.AssetName()] = Point(action.Vector());
  });
  return Json{{"scheme", input.Scheme()}, {"devices", devices}, {"touches", touches}, {"held", held}};
});

const StateReport sounds("sounds", "the sounds that play now",
                         [](auto&) { return Json(Sound::Current().Playing()); });

}  // namespace

}  // namespace engine
