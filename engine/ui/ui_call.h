#pragma once

#include <string>
#include <vector>

#include "engine/operations.h"

namespace engine {

class AuthoredValue;
class SceneObject;
class TemplateLoader;

// What content has a control do: "Close", or with an argument ["OpenLink", "news"]. The nearest component
// that has the operation obeys, beginning with those of the control's own object and going upwards;
// "list.Refresh" is meant for the nearest object of that name below one of them.
struct UiCall {
  std::string Path, Operation;
  OperationArgument Argument;

  void Run(SceneObject& control) const;
};
void ReadAuthored(AuthoredValue value, UiCall& field, TemplateLoader& loader);

void RunAll(const std::vector<UiCall>& calls, SceneObject& control);

}  // namespace engine
