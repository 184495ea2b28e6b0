#include "game/hub/menus/gear_set_preference.h"

#include <algorithm>

#include "engine/template.h"
#include "engine/world.h"
#include "game/combat/texts/description_utils.h"
#include "game/core/managers.h"
#include "game/progression/gear_configs.h"
#include "game/progression/gear_system_controller.h"
#include "game/progression/progression_manager.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_popup.h"
#include "game/ui/widgets/lui_button.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;

REGISTER_TYPE(CurrentGearSetPreferenceComponent);
REGISTER_TYPE(SelectGearSetButton, LuiButton);
REGISTER_TYPE(SelectGearSetPreferencePopup);

namespace {
GearSystemController& Gear() { return *Managers::Progression->Gear; }
}  // namespace

void CurrentGearSetPreferenceComponent::RefreshCurrentSetPreference() {
  const auto& preferred = Gear().PreferredGearSet;
  _currentSetIcon->Sprite = preferred && preferred->GearSetIcon ? preferred->GearSetIcon : _noPreferenceIcon;
}
void CurrentGearSetPreferenceComponent::OnSelectGearSetPreference() {
  auto& popup = Managers::GlobalUi->InstantiatePopup(_selectGearSetPreferencePopupReference);
  popup.GetInChildren<LuiPopup>().OnPopupClosedCallback +=
      {this, &CurrentGearSetPreferenceComponent::RefreshCurrentSetPreference};
}

void SelectGearSetButton::Initialize(const Ref<GearSetConfig>& gearSet, bool isPreferred, OnClicked onClick) {
  _gearSet = gearSet;
  _onClick = std::move(onClick);
  _setIcon->Sprite = gearSet->GearSetIcon;
  _name->Text = gearSet->GearSetName.Text();
  Get<LuiButton>().UpdateToggle(isPreferred);
}
void SelectGearSetButton::OnClick() {
  if (auto onClick = _onClick) onClick(_gearSet);
}

// Only sets that keep to themselves when they are merged can be wished for.
void SelectGearSetPreferencePopup::OnCreated() {
  auto offered = Gear().GetObtainableGearSets();
  std::erase_if(offered,
                [](const auto& set) { return set->MergeType != GearSetConfig::GearSetMergeType::SameSet; });
  auto buttons = UiUtils::EnsureChildrenElementsAmount<SelectGearSetButton>(
      *_gearSetsParent, _gearSetButtonPrefabReference, static_cast<int>(offered.size()));
  const auto& preferred = Gear().PreferredGearSet;
  for (size_t i = 0; i < buttons.size(); ++i)
    buttons[i]->Initialize(offered[i], offered[i] == preferred,
                           [this](const Ref<GearSetConfig>& set) { OnSelectSetPreference(set); });
  _noPreferenceButton->UpdateToggle(!preferred);
  _explanationText->Text = DescriptionUtils::InsertTokens(
      _explanationTextLocale.Text(),
      {SimpleDescriptionToken("preferredSetPercentChances",
                              std::to_string(Gear().Config->PreferredSetPercentChances))});
}

void SelectGearSetPreferencePopup::OnSelectSetPreference(const Ref<GearSetConfig>& gearSet) {
  auto& popup = *Owner().FindInParents<LuiPopup>();
  if (!popup.CanClose()) return;
  Gear().PreferredGearSet = gearSet;
  popup.Close();
}

}  // namespace game
