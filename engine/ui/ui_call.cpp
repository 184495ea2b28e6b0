#include "engine/ui/ui_call.h"

#include <algorithm>
#include <iterator>
#include <set>

#include "engine/log.h"
#include "engine/template.h"
#include "engine/world.h"

namespace engine {

namespace {
bool Obeys(SceneObject& object, const UiCall& call) {
  for (size_t i = 0; i < object.Components().size(); ++i)
    if (object.Components()[i]->Call(call.Operation, call.Argument)) return true;
  return false;
}

bool IsKnown(const std::string& operation) {
  static const auto known = [] {  // once: it takes an object of each type to ask
    std::set<std::string_view> names;
    for (auto* type : AuthoredType::All())
      std::ranges::copy(type->Operations(), std::inserter(names, names.end()));
    return names;
  }();
  return known.contains(operation);
}
}  // namespace

void UiCall::Run(SceneObject& control) const {
  for (auto* object = &control; object; object = object->Parent()) {
    auto* meant = Path.empty() ? object : object->ChildAt(Path);
    if (meant && Obeys(*meant, *this)) return;
  }
  Log::Error("nobody above answers to '" + (Path.empty() ? "" : Path + ".") + Operation + "'", control.Name);
}

void ReadAuthored(AuthoredValue value, UiCall& field, TemplateLoader& loader) {
  bool hasArgument = value.IsList() && value.Size() == 2;
  std::string text = hasArgument ? value.At(0).Text() : value.Text();
  if (hasArgument) ReadAuthored(value.At(1), field.Argument, loader);
  size_t dot = text.rfind('.');
  field.Path = dot == text.npos ? "" : text.substr(0, dot);
  field.Operation = text.substr(dot == text.npos ? 0 : dot + 1);
  if (!IsKnown(field.Operation))
    throw ContentError("no component has an operation '" + field.Operation + "'");
}

void RunAll(const std::vector<UiCall>& calls, SceneObject& control) {
  for (size_t i = 0; i < calls.size(); ++i)
    Guarded(nullptr, "a call of " + control.Name, [&] { calls[i].Run(control); });
}

}  // namespace engine
