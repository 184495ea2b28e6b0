#include "game/run_screens/sequence_modifier_ui_handler.h"

#include <algorithm>

#include "engine/template.h"
#include "game/combat/runes/affix_core.h"
#include "game/combat/runes/passive_config.h"
#include "game/core/managers.h"
#include "game/core/sound/sound_manager.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "game/run_screens/describable_item_tooltip_ui_handler.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/widgets/lui_button.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;
using UiUtils::SetShown;

REGISTER_TYPE(SequenceModifierUiHandler);

void SequenceModifierUiHandler::InitializeSequenceModifier(const Template& displayTemplate,
                                                           const PlayerSequenceHandler& sequence,
                                                           OnSkill onSkillClicked, OnAffix onAffixClicked,
                                                           OnPassive onPassiveClicked,
                                                           OnBiElem onBiElemClicked, Action onValidateClicked,
                                                           Action onCancelClicked) {
  InitializeSequenceDisplay(displayTemplate, &sequence, std::move(onSkillClicked), std::move(onAffixClicked),
                            std::move(onPassiveClicked), std::move(onBiElemClicked));
  HideAllTooltips();
  _onValidateClicked = std::move(onValidateClicked);
  _onCancelClicked = std::move(onCancelClicked);
  SetShown(_validateButton, _onValidateClicked != nullptr);
  if (_validateButton) _validateButton->MustBeMeant = true;  // choosing a place leads keys to it
  SetShown(cancelButton, _onCancelClicked != nullptr);
  HideError();
  SelectDefaultButton();
  _strayTaps.Expect();
}

void SequenceModifierUiHandler::InitializeSequenceModifier(OnSkill onSkillClicked, OnAffix onAffixClicked,
                                                           OnPassive onPassiveClicked,
                                                           OnBiElem onBiElemClicked, Action onValidateClicked,
                                                           Action onCancelClicked) {
  InitializeSequenceModifier(Managers::Player->GetPlayerSequenceUiPrefab(), *CurrentPlayer()->Sequence,
                             std::move(onSkillClicked), std::move(onAffixClicked),
                             std::move(onPassiveClicked), std::move(onBiElemClicked),
                             std::move(onValidateClicked), std::move(onCancelClicked));
}

void SequenceModifierUiHandler::ShowError(const std::string& message) {
  errorMessage->Owner().SetActive(true);
  errorMessage->Text = message;
  Managers::SoundManager->PlayRefusedSound();
}
void SequenceModifierUiHandler::HideError() { SetShown(errorMessage, false); }

// Comparing.

void SequenceModifierUiHandler::HideAllTooltips() {
  for (const auto* panel :
       {&_firstSkillTooltipHandler, &_firstAffixTooltipHandler, &_secondSkillTooltipHandler,
        &_secondAffixTooltipHandler, &_passiveTooltipHandler})
    SetShown(*panel, false);
  SetShown(_topToBottomTooltipArrow, false);
  SetShown(_bottomToTopTooltipArrow, false);
}

void SequenceModifierUiHandler::Compare(const Tooltip& firstPanel, const IDescribableItem* first,
                                        const Tooltip& secondPanel, const IDescribableItem* second,
                                        bool isSwap) {
  HideAllTooltips();
  auto describe = [](const Tooltip& panel, const IDescribableItem* item) {
    SetShown(panel, item != nullptr);
    if (panel && item) panel->ShowItemDescription(*item);
  };
  describe(firstPanel, first);
  describe(secondPanel, second);
  SetShown(_topToBottomTooltipArrow, second != nullptr);
  SetShown(_bottomToTopTooltipArrow, second && isSwap);
}

void SequenceModifierUiHandler::ShowSkillTooltips(const SkillContextPtr& first, const SkillContextPtr& second,
                                                  bool isSwap) {
  Compare(_firstSkillTooltipHandler, first.get(), _secondSkillTooltipHandler, second.get(), isSwap);
}
void SequenceModifierUiHandler::ShowAffixTooltips(const AffixContextPtr& first, const AffixContextPtr& second,
                                                  bool isSwap) {
  Compare(_firstAffixTooltipHandler, first.get(), _secondAffixTooltipHandler, second.get(), isSwap);
}
void SequenceModifierUiHandler::ShowPassiveTooltip(const Ref<PassiveConfig>& passive) {
  Compare(_passiveTooltipHandler, passive.Get(), {}, nullptr, false);
}

bool SequenceModifierUiHandler::SlotAlreadyHasSameAffix(const AffixContextPtr& affixToCheck,
                                                        int targetSkillIndex, int targetAffixIndex) {
  if (!affixToCheck) return false;
  const auto& places = CurrentPlayer()->Sequence->Skills.at(static_cast<size_t>(targetSkillIndex)).AffixSlots;
  auto same = std::ranges::find_if(places, [&](const AffixSlot& place) {
    return place.AffixContext && place.AffixContext->AffixConfig->Id() == affixToCheck->AffixConfig->Id();
  });
  return same != places.end() && same - places.begin() != targetAffixIndex;
}

// Buttons and focus.

// They lie where the cards and the attack had theirs: whoever still taps there would lose what he has found.
void SequenceModifierUiHandler::OnValidateButtonClicked() {
  if (_strayTaps.IsOne()) return;
  if (auto onClicked = _onValidateClicked) onClicked();
}
void SequenceModifierUiHandler::OnCancelButtonClicked() {
  if (_strayTaps.IsOne()) return;
  if (auto onClicked = _onCancelClicked) onClicked();
}

void SequenceModifierUiHandler::OnEnabled() {
  Managers::GlobalUi->RegisterSelectDefaultButtonOverride(
      *this, {this, &SequenceModifierUiHandler::SelectDefaultButton});
}
void SequenceModifierUiHandler::OnDisabled() {
  SequenceDisplayerUiHandler::OnDisabled();
  Managers::GlobalUi->UnregisterSelectDefaultButtonOverride(
      {this, &SequenceModifierUiHandler::SelectDefaultButton});
}

}  // namespace game
