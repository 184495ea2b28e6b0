#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/assets.h"

namespace engine {

class AuthoredValue;
class TemplateLoader;

// The asset "SortingLayers": what is listed later is drawn in front. Without it there is only "Default".
class SortingLayerTable : public Asset {
 public:
  AUTHORED(Asset, Names)
  std::vector<std::string> Names{"Default"};
};

// One of these layers, by its name; an unknown name is an error.
class SortingLayer {
 public:
  SortingLayer(std::string_view name = "Default");
  int Index() const { return _index; }
  friend bool operator==(SortingLayer, SortingLayer) = default;

 private:
  int _index;
};
void ReadAuthored(AuthoredValue value, SortingLayer& field, TemplateLoader& loader);

}  // namespace engine
