#pragma once

#include <functional>
#include <vector>

#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"
#include "game/core/terms/run_modifier_type.h"

namespace game {

class RunModifiersConfig;

// One modifier: its icon, its description, or both.
class RunModifierUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _container, _icon, _description, _randomIcon)
  OPERATIONS(engine::Component, OnClick)
  using OnIndexClick = std::function<void(int)>;

  void Initialize(const RunModifiersConfig& config, RunModifierType modifier, int index,
                  OnIndexClick onClick);
  void InitializeAsRandomBiome(const RunModifiersConfig& config, int index, OnIndexClick onClick);
  bool IsActive() const;
  void Toggle(bool isShown);
  void GiveWayTo(RunModifierUiHandler& other);  // which keys and gamepads then go on from
  void OnClick();

 private:
  Ref<engine::SceneObject> _container;  // all of it
  Ref<engine::Image> _icon;
  Ref<engine::Label> _description;
  Ref<engine::Sprite> _randomIcon;  // of one that isn't drawn yet
  int _index = 0;
  OnIndexClick _onClick;

  void Show(const Ref<engine::Sprite>& icon, const std::string& description);
};

// The modifiers of a run as icons. One at a time gives way to its description.
class RunModifierListUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _config, _iconsParent, _descriptionsParent)
  void Initialize(const std::vector<RunModifierType>& runModifiers, int randomModifiersAmount);

 private:
  using Entries = std::vector<Ref<RunModifierUiHandler>>;

  Ref<RunModifiersConfig> _config;
  Ref<engine::SceneObject> _iconsParent, _descriptionsParent;  // their first children are copied
  Entries _icons, _descriptions;

  Entries Fill(engine::SceneObject& parent, const std::vector<RunModifierType>& runModifiers, int amount,
               void (RunModifierListUiHandler::*onClick)(int));
  void OnIconClicked(int index);
  void OnDescriptionClicked(int index);
  void ShowIcons();
};

}  // namespace game
