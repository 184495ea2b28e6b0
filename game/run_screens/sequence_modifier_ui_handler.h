#pragma once

#include <functional>

#include "engine/ui/label.h"
#include "game/run_screens/sequence_displayer_ui_handler.h"
#include "game/run_screens/stray_taps.h"

namespace game {

class DescribableItemTooltipUiHandler;

// The sequence with all that a choice in it needs: what it is about, what would be lost for it, and buttons.
// Whoever uses it decides what a tap means.
class SequenceModifierUiHandler : public SequenceDisplayerUiHandler {
 public:
  AUTHORED(SequenceDisplayerUiHandler, lootIcon, title, _validateButton, cancelButton, errorMessage,
           _firstSkillTooltipHandler, _firstAffixTooltipHandler, _secondSkillTooltipHandler,
           _secondAffixTooltipHandler, _passiveTooltipHandler, _topToBottomTooltipArrow,
           _bottomToTopTooltipArrow)
  OPERATIONS(SequenceDisplayerUiHandler, OnValidateButtonClicked, OnCancelButtonClicked)
  using Action = std::function<void()>;

  engine::Image& LootIcon() const { return *lootIcon; }
  engine::Label& Title() const { return *title; }
  LuiButton& ValidateButton() const { return *_validateButton; }
  LuiButton& CancelButton() const { return *cancelButton; }
  void ShowError(const std::string& message);
  void HideError();

  // A button that has nothing to do is hidden.
  void InitializeSequenceModifier(const Template& displayTemplate, const PlayerSequenceHandler& sequence,
                                  OnSkill onSkillClicked, OnAffix onAffixClicked, OnPassive onPassiveClicked,
                                  OnBiElem onBiElemClicked, Action onValidateClicked, Action onCancelClicked);
  // The player's own.
  void InitializeSequenceModifier(OnSkill onSkillClicked, OnAffix onAffixClicked, OnPassive onPassiveClicked,
                                  OnBiElem onBiElemClicked, Action onValidateClicked, Action onCancelClicked);

  // The second takes the first one's place, or gives way to it. There may be none.
  void ShowSkillTooltips(const SkillContextPtr& first, const SkillContextPtr& second, bool isSwap);
  void ShowAffixTooltips(const AffixSlotUiHandler::AffixPtr& first,
                         const AffixSlotUiHandler::AffixPtr& second, bool isSwap);
  void ShowPassiveTooltip(const Ref<PassiveConfig>& passive);
  void HideAllTooltips();

  // No skill of the player has a rune twice. One that is in that very place doesn't count.
  static bool SlotAlreadyHasSameAffix(const AffixSlotUiHandler::AffixPtr& affixToCheck, int targetSkillIndex,
                                      int targetAffixIndex);

  void OnValidateButtonClicked();
  void OnCancelButtonClicked();

  void OnEnabled() override;
  void OnDisabled() override;

 private:
  using Tooltip = Ref<DescribableItemTooltipUiHandler>;
  Ref<engine::Image> lootIcon;
  Ref<engine::Label> title;
  Ref<LuiButton> _validateButton, cancelButton;
  Ref<engine::Label> errorMessage;
  // These may be missing.
  Tooltip _firstSkillTooltipHandler, _firstAffixTooltipHandler, _secondSkillTooltipHandler,
      _secondAffixTooltipHandler, _passiveTooltipHandler;
  Ref<engine::SceneObject> _topToBottomTooltipArrow, _bottomToTopTooltipArrow;
  Action _onValidateClicked, _onCancelClicked;
  StrayTaps _strayTaps;

  void Compare(const Tooltip& firstPanel, const IDescribableItem* first, const Tooltip& secondPanel,
               const IDescribableItem* second, bool isSwap);
};

}  // namespace game
