#pragma once

#include <functional>

#include "engine/assets.h"
#include "engine/text/localized_text.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"

// Which set of gear the player would like to find more often.

namespace game {

class GearSetConfig;
class LuiButton;

class CurrentGearSetPreferenceComponent : public engine::Component {
 public:
  AUTHORED(engine::Component, _currentSetIcon, _noPreferenceIcon, _selectGearSetPreferencePopupReference)
  OPERATIONS(engine::Component, OnSelectGearSetPreference)

  void RefreshCurrentSetPreference();
  void OnSelectGearSetPreference();
  void OnEnabled() override { RefreshCurrentSetPreference(); }

 private:
  Ref<engine::Image> _currentSetIcon;
  Ref<engine::Sprite> _noPreferenceIcon;
  engine::AssetRef<engine::SceneObject> _selectGearSetPreferencePopupReference;
};

class SelectGearSetButton : public engine::Component {
 public:
  AUTHORED(engine::Component, _setIcon, _name)
  OPERATIONS(engine::Component, OnClick)
  using OnClicked = std::function<void(const Ref<GearSetConfig>&)>;

  void Initialize(const Ref<GearSetConfig>& gearSet, bool isPreferred, OnClicked onClick);
  void OnClick();

 private:
  Ref<engine::Image> _setIcon;
  Ref<engine::Label> _name;
  OnClicked _onClick;
  Ref<GearSetConfig> _gearSet;
};

class SelectGearSetPreferencePopup : public engine::Component {
 public:
  AUTHORED(engine::Component, _gearSetsParent, _explanationText, _explanationTextLocale,
           _gearSetButtonPrefabReference, _noPreferenceButton)
  OPERATIONS(engine::Component, OnRemoveCurrentPreference)

  void OnSelectSetPreference(const Ref<GearSetConfig>& gearSet);  // none: no preference
  void OnRemoveCurrentPreference() { OnSelectSetPreference(nullptr); }
  void OnCreated() override;

 private:
  Ref<engine::SceneObject> _gearSetsParent;
  Ref<engine::Label> _explanationText;
  engine::LocalizedText _explanationTextLocale;
  engine::AssetRef<engine::SceneObject> _gearSetButtonPrefabReference;
  Ref<LuiButton> _noPreferenceButton;
};

}  // namespace game
