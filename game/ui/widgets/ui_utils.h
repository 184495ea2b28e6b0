#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "engine/assets.h"
#include "engine/errors.h"
#include "engine/log.h"
#include "engine/world.h"
#include "game/core/engine_types.h"

namespace game::UiUtils {

// The name of the popup or view that the object belongs to; empty when it is in none.
std::string GetParentScreenName(const engine::SceneObject& object);

// For parts that an element can do without.
template <class T>
void SetShown(const Ref<T>& part, bool isShown) {
  if (!part) return;
  if constexpr (std::is_same_v<T, engine::SceneObject>)
    part->SetActive(isShown);
  else
    part->Owner().SetActive(isShown);
}

template <class Element>
std::vector<Element*> ShowFirst(std::vector<Element*> elements, int amount) {
  size_t shown = std::min<size_t>(std::max(amount, 0), elements.size());
  for (size_t i = 0; i < elements.size(); ++i) elements[i]->Owner().SetActive(i < shown);
  elements.resize(shown);
  return elements;
}

template <class Element>
std::vector<Element*> DirectChildren(const engine::SceneObject& parent) {
  std::vector<Element*> elements;
  for (auto& child : parent.Children())
    if (auto* element = child->template Find<Element>()) elements.push_back(element);
  return elements;
}

// Shows so many elements and returns them. Missing ones are copies of the first, which has to exist.
template <class Element>
std::vector<Element*> EnsureChildrenElementsAmount(engine::SceneObject& parent, int amount) {
  if (parent.Children().empty()) engine::Log::Error("1 child is required to use this method", parent.Name);
  auto elements = DirectChildren<Element>(parent);
  if (elements.empty()) throw engine::OperationInvalid("'" + parent.Name + "' has no element to copy");
  while (static_cast<int>(elements.size()) < amount)
    elements.push_back(engine::Instantiate(elements[0]->Owner(), &parent).template Find<Element>());
  return ShowFirst(std::move(elements), amount);
}

// The same with new elements made from a template, and counting those farther below.
template <class Element>
std::vector<Element*> EnsureChildrenElementsAmount(engine::SceneObject& parent,
                                                   const engine::AssetRef<engine::SceneObject>& child,
                                                   int amount) {
  auto elements = parent.FindAll<Element>();
  while (static_cast<int>(elements.size()) < amount)
    elements.push_back(engine::Instantiate(*child.Load(), &parent).template Find<Element>());
  return ShowFirst(std::move(elements), amount);
}

// The same, in a row with a separator between each two.
constexpr std::string_view SeparatorMarkerName = "__UiUtilsSeparator";
template <class Element>
std::vector<Element*> EnsureChildrenElementsAmountWithSeparator(
    engine::SceneObject& parent, const engine::AssetRef<engine::SceneObject>& child,
    const engine::AssetRef<engine::SceneObject>& separator, int amount) {
  auto elements = DirectChildren<Element>(parent);
  std::vector<engine::SceneObject*> separators;
  for (auto& object : parent.Children())
    if (object->Name.ends_with(SeparatorMarkerName)) separators.push_back(object.get());

  while (static_cast<int>(elements.size()) < amount)
    elements.push_back(engine::Instantiate(*child.Load(), &parent).template Find<Element>());
  while (static_cast<int>(separators.size()) < amount - 1) {
    separators.push_back(&engine::Instantiate(*separator.Load(), &parent));
    if (!separators.back()->Name.ends_with(SeparatorMarkerName))
      separators.back()->Name += SeparatorMarkerName;
  }
  for (int i = 0; i < amount; ++i) {
    elements[i]->Owner().SetSiblingIndex(2 * i);
    if (i < amount - 1) separators[i]->SetSiblingIndex(2 * i + 1);
  }
  for (int i = 0; i < static_cast<int>(separators.size()); ++i) separators[i]->SetActive(i < amount - 1);
  return ShowFirst(std::move(elements), amount);
}

}  // namespace game::UiUtils
