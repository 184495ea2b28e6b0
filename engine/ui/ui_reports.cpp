// What can be read back of the screen. Elements go by their object's name, or by the end of their path:
// "settings/sound". Of several the topmost is meant, but first one that can be used; or with "cell#2" the
// second.
#include <fmt/format.h>

#include <nlohmann/json.hpp>

#include "engine/app/state_report.h"
#include "engine/errors.h"
#include "engine/ui/dispatcher.h"
#include "engine/ui/label.h"
#include "engine/ui/selectable.h"
#include "engine/ui/ui.h"

namespace engine {

namespace {

bool IsSeen(const Ui::Shown& shown) {
  Vec2 size = shown.Clip.Size();
  return shown.Alpha > 0 && size.x > 0 && size.y > 0;
}

std::string PathOf(const SceneObject& object) {
  auto* parent = object.Parent();
  return parent ? PathOf(*parent) + "/" + object.Name : object.Name;
}

std::string TextsBelow(const SceneObject& object) {
  std::string texts;
  for (auto* label : object.FindAll<Label>(Include::Active))
    texts += (texts.empty() ? "" : "\n") + label->PlainText();
  return texts;
}

Json Described(const Ui::Shown& shown) {
  auto& rect = *shown.Element;
  auto& object = rect.Owner();
  Vec2 middle = rect.ToScreen(rect.Area().Center());
  Vec2 size = (shown.ToScreen * object.Place()).Direction(rect.CurrentSize());
  auto* control = object.Find<Selectable>();
  Json parts = Json::array();
  for (auto& component : object.Components()) {
    Json fields{{"type", component->TypeName()}};
    component->ShowFields(fields);
    parts.push_back(std::move(fields));
  }
  auto& hits = Ui::Current().HitTest(middle);
  return {{"path", PathOf(object)},
          {"position", {middle.x, middle.y}},
          {"size", {size.x, size.y}},
          {"text", TextsBelow(object)},
          {"usable", control ? control->IsUsable() : rect.IsUsable()},
          {"covered", hits.empty() || !hits.front()->IsBelow(object)},
          {"components", std::move(parts)}};
}

Json Element(const std::string& name) {
  size_t mark = name.find('#');
  int number = mark == name.npos ? 0 : std::atoi(name.c_str() + mark + 1);
  std::string end = "/" + name.substr(0, mark);
  const Ui::Shown* found = nullptr;
  bool isControlFound = false;
  for (auto& shown : Ui::Current().Look()) {
    if (!IsSeen(shown) || !("/" + PathOf(shown.Element->Owner())).ends_with(end)) continue;
    auto* control = shown.Element->template Find<Selectable>();
    bool isUsable = control && control->IsUsable();
    if (mark == name.npos ? isUsable || !isControlFound : --number == 0) found = &shown;
    isControlFound |= isUsable;
  }
  if (!found) throw ArgumentInvalid(fmt::format("no element '{}' can be seen", name));
  return Described(Ui::Shown(*found));
}

const StateReport element("element",
                          "the element NAME on the screen, topmost first: place, text, what covers it",
                          &Element);

const StateReport controls("controls", "the names of all controls that can be used now", [](auto&) {
  Json names = Json::array();
  for (auto& shown : Ui::Current().Look()) {
    auto* control = shown.Element->template Find<Selectable>();
    if (IsSeen(shown) && control && control->IsUsable()) names.push_back(control->Name());
  }
  return names;
});

const StateReport texts("texts", "all texts on the screen, the lowest first", [](auto&) {
  Json shownTexts = Json::array();
  for (auto& shown : Ui::Current().Look())
    if (auto* label = shown.Element->template Find<Label>(); label && IsSeen(shown) && !label->Text.empty())
      shownTexts.push_back(label->PlainText());
  return shownTexts;
});

const StateReport selected("selected", "the name of the selected element, or nothing", [](auto&) {
  auto* dispatcher = Ui::Current().ActiveDispatcher();
  return dispatcher && dispatcher->Selected() ? Json(dispatcher->Selected()->Name) : Json();
});

}  // namespace

}  // namespace engine
