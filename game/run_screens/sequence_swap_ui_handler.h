#pragma once

#include <array>
#include <functional>

#include "engine/text/localized_text.h"
#include "game/run_screens/loot_element_screens.h"

namespace game {

class InventoryItemResourceConfig;
class SequenceModifierUiHandler;

enum class SequenceSwapType { SkillSwap = 0, AffixSwap = 1 };

// For a hammer, two skills or two runes of the player's sequence change places.
class SequenceSwapUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _hammerItem, _swapSkillsButton, _swapAffixesButton, _swapSkillsText,
           _swapAffixesText, _skillSwapTitle, _affixSwapTitle, _errorAffixAlreadyOnSkillSlot,
           sequenceModifierUiHandler)
  OPERATIONS(engine::Component, OnSelectSkillSwapButtonClicked, OnSelectAffixSwapButtonClicked)
  using OnSkillSwap = std::function<void(int firstSkill, int secondSkill)>;
  using OnAffixSwap = std::function<void(int firstSkill, int firstAffix, int secondSkill, int secondAffix)>;

  void InitializeSwapSelection(OnSkillSwap onSkillSwapValidated, OnAffixSwap onAffixSwapValidated);
  void OnSelectSkillSwapButtonClicked() { BeginSelection(SequenceSwapType::SkillSwap); }
  void OnSelectAffixSwapButtonClicked() { BeginSelection(SequenceSwapType::AffixSwap); }

  void OnSkillClicked(int skillIndex, const SkillContextPtr& skill);
  void OnAffixClicked(int skillIndex, int affixIndex, const AffixSlotUiHandler::AffixPtr& affix);
  void OnValidateButtonClicked();
  void OnCancelButtonClicked();

  std::function<void()> OnDestroyCallback;
  void OnDestroyed() override;

 private:
  struct SelectedElement {
    int SkillIndex = -1, AffixIndex = -1;
    SkillContextPtr Skill;  // one of these two, once something is selected
    AffixSlotUiHandler::AffixPtr Affix;
  };

  Ref<InventoryItemResourceConfig> _hammerItem;
  Ref<LuiButton> _swapSkillsButton, _swapAffixesButton;
  engine::LocalizedText _swapSkillsText, _swapAffixesText, _skillSwapTitle, _affixSwapTitle,
      _errorAffixAlreadyOnSkillSlot;
  Ref<SequenceModifierUiHandler> sequenceModifierUiHandler;  // that of the scene, if it has none of its own
  SequenceSwapType _swapType = SequenceSwapType::SkillSwap;
  OnSkillSwap _onSkillSwapValidated;
  OnAffixSwap _onAffixSwapValidated;
  std::array<SelectedElement, 2> _selectedElements;
  size_t _currentSelectionIndex = 0;  // which of them the next tap replaces
  bool _swapSelectionIsOver = true;

  void BeginSelection(SequenceSwapType swapType);
  void CloseViews() const;
  void SelectElement(const SelectedElement& element);
  SequenceSlot& SlotOf(int skillIndex, int affixIndex) const;
  void UpdateTooltips();
  void UpdateValidateButton();
  bool WouldDoubleAffix() const;
  void SpendHammer(const char* origin);
  void SaveSwap() const;
  void EndSelection();
};

}  // namespace game
