#include "game/run_screens/sequence_swap_ui_handler.h"

#include <algorithm>

#include "engine/template.h"
#include "game/app/saves/save_manager.h"
#include "game/combat/runes/affix_core.h"
#include "game/core/managers.h"
#include "game/fighters/fighter_entity.h"
#include "game/floors/interactables/sequence_alteration_effects.h"
#include "game/player/player_manager.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/run_screens/sequence_modifier_ui_handler.h"
#include "game/save/run_records.h"
#include "game/ui/controls/focus.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_views_controller.h"

namespace game {

using namespace engine;

REGISTER_TYPE(SequenceSwapUiHandler);

void SequenceSwapUiHandler::InitializeSwapSelection(OnSkillSwap onSkillSwapValidated,
                                                    OnAffixSwap onAffixSwapValidated) {
  if (!sequenceModifierUiHandler)
    sequenceModifierUiHandler =
        &Managers::GlobalUi->GetSceneView(LuiViewType::SequenceModifier).Get<SequenceModifierUiHandler>();
  sequenceModifierUiHandler->InitializeSequenceModifier(
      [this](int index, const SkillContextPtr& skill) { OnSkillClicked(index, skill); },
      [this](int index, int place, const AffixContextPtr& affix) { OnAffixClicked(index, place, affix); }, {},
      {}, [this] { OnValidateButtonClicked(); }, [this] { OnCancelButtonClicked(); });
  _onSkillSwapValidated = std::move(onSkillSwapValidated);
  _onAffixSwapValidated = std::move(onAffixSwapValidated);
  for (const auto& [button, text] :
       {std::pair(_swapSkillsButton, _swapSkillsText), std::pair(_swapAffixesButton, _swapAffixesText)})
    button->InitializeContentWithTextAndCurrency(text.Text(), _hammerItem->Id(), 1, true, false);
}

void SequenceSwapUiHandler::BeginSelection(SequenceSwapType swapType) {
  _swapSelectionIsOver = false;
  Managers::GlobalUi->ShowSceneView(LuiViewType::SequenceModifier);
  _swapType = swapType;
  _currentSelectionIndex = 0;
  _selectedElements = {};
  auto& modifier = *sequenceModifierUiHandler;
  modifier.LootIcon().Sprite = _hammerItem->Icon();
  UpdateTooltips();
  UpdateValidateButton();
  modifier.CancelButton().SetControllerInputActive(true);  // nothing is lost yet
  switch (swapType) {
    case SequenceSwapType::SkillSwap:
      modifier.Title().Text = _skillSwapTitle.Text();
      modifier.SetOnlySkillsSelectable(true);
      break;
    case SequenceSwapType::AffixSwap:
      modifier.Title().Text = _affixSwapTitle.Text();
      modifier.SetOnlyAffixesSelectable(false, true);
      break;
    default:
      throw ArgumentOutOfRange("swapType", swapType);
  }
  modifier.SelectDefaultButton();
}

// Taps.

SequenceSlot& SequenceSwapUiHandler::SlotOf(int skillIndex, int affixIndex) const {
  auto& skill = *sequenceModifierUiHandler->SkillSlots().at(static_cast<size_t>(skillIndex));
  if (affixIndex < 0) return skill;
  return *skill.AffixesSlots().at(static_cast<size_t>(affixIndex));
}

void SequenceSwapUiHandler::OnSkillClicked(int skillIndex, const SkillContextPtr& skill) {
  if (!skill || _swapSelectionIsOver) return;
  if (_swapType == SequenceSwapType::SkillSwap) return SelectElement({skillIndex, -1, skill, {}});
  sequenceModifierUiHandler->DescribeSkill(skillIndex, skill);
}

void SequenceSwapUiHandler::OnAffixClicked(int skillIndex, int affixIndex, const AffixContextPtr& affix) {
  if (!affix || _swapSelectionIsOver) return;
  if (_swapType == SequenceSwapType::AffixSwap) return SelectElement({skillIndex, affixIndex, {}, affix});
  sequenceModifierUiHandler->DescribeAffix(skillIndex, affixIndex, affix);
}

void SequenceSwapUiHandler::SelectElement(const SelectedElement& element) {
  bool isSelected = std::ranges::any_of(_selectedElements, [&](const SelectedElement& selected) {
    return selected.SkillIndex == element.SkillIndex && selected.AffixIndex == element.AffixIndex;
  });
  if (!isSelected) {
    auto& place = _selectedElements[_currentSelectionIndex];
    if (place.SkillIndex >= 0) SlotOf(place.SkillIndex, place.AffixIndex).Button().UpdateToggle(false);
    place = element;
    _currentSelectionIndex = 1 - _currentSelectionIndex;
    UpdateTooltips();
    UpdateValidateButton();
  }
  for (const auto& selected : _selectedElements)
    if (selected.SkillIndex >= 0)
      SlotOf(selected.SkillIndex, selected.AffixIndex).Button().UpdateToggle(true);
}

void SequenceSwapUiHandler::UpdateTooltips() {
  const auto& [first, second] = _selectedElements;
  if (_swapType == SequenceSwapType::AffixSwap)
    sequenceModifierUiHandler->ShowAffixTooltips(first.Affix, second.Affix, true);
  else
    sequenceModifierUiHandler->ShowSkillTooltips(first.Skill, second.Skill, true);
}

bool SequenceSwapUiHandler::WouldDoubleAffix() const {
  const auto& [first, second] = _selectedElements;
  return SequenceModifierUiHandler::SlotAlreadyHasSameAffix(first.Affix, second.SkillIndex,
                                                            second.AffixIndex) ||
         SequenceModifierUiHandler::SlotAlreadyHasSameAffix(second.Affix, first.SkillIndex, first.AffixIndex);
}

void SequenceSwapUiHandler::UpdateValidateButton() {
  auto& modifier = *sequenceModifierUiHandler;
  const auto& [first, second] = _selectedElements;
  bool areBothSelected = first.SkillIndex >= 0 && second.SkillIndex >= 0;
  bool isRefused = areBothSelected && _swapType == SequenceSwapType::AffixSwap && WouldDoubleAffix();
  modifier.ValidateButton().SetUsable(areBothSelected && !isRefused);
  isRefused ? modifier.ShowError(_errorAffixAlreadyOnSkillSlot.Text()) : modifier.HideError();
  GoOnWithButton("place");
}

// The end.

void SequenceSwapUiHandler::EndSelection() {
  _swapSelectionIsOver = true;
  sequenceModifierUiHandler->ValidateButton().SetUsable(false);
  sequenceModifierUiHandler->CancelButton().SetControllerInputActive(false);
  Managers::GlobalUi->HideAllTooltips();
}

namespace {

std::string* SavedIdAt(SerializablePlayerSequenceState& saved, int skillIndex, int affixIndex) {
  auto& skills = saved.SerializableSkillSlots;
  if (skillIndex >= std::ssize(skills)) return nullptr;
  auto& skill = skills[static_cast<size_t>(skillIndex)];
  if (affixIndex < 0) return &skill.SkillId;
  if (affixIndex >= std::ssize(skill.AffixSlots)) return nullptr;
  return &skill.AffixSlots[static_cast<size_t>(affixIndex)].AffixId;
}

}  // namespace

// The hammer is gone for good, but the run comes back as it was saved last: there, too, the two have changed
// places, unless one of these is newer than that.
void SequenceSwapUiHandler::SaveSwap() const {
  Managers::SaveManager->ChangeSequenceInOngoingRunState([&](SerializablePlayerSequenceState& saved) {
    const auto& [first, second] = _selectedElements;
    auto* one = SavedIdAt(saved, first.SkillIndex, first.AffixIndex);
    auto* other = SavedIdAt(saved, second.SkillIndex, second.AffixIndex);
    if (one && other) std::swap(*one, *other);
  });
  SaveCurrentProgression();
}

void SequenceSwapUiHandler::SpendHammer(const char* origin) {
  Managers::Progression->Inventory->UpdateItemAmount(_hammerItem->Id(), -1, true, origin);
}

void SequenceSwapUiHandler::CloseViews() const {
  sequenceModifierUiHandler->Get<LuiView>().Close();
  ViewOf(*this).Close();
}

void SequenceSwapUiHandler::OnValidateButtonClicked() {
  if (_swapSelectionIsOver) return;
  EndSelection();
  CurrentPlayerFighter()->Halt();
  CloseViews();
  const auto [first, second] = _selectedElements;
  switch (_swapType) {
    case SequenceSwapType::SkillSwap:
      SpendHammer("skillReforge");
      SequenceAlterationEffects::SwapSkills(first.SkillIndex, second.SkillIndex);
      SaveSwap();
      if (_onSkillSwapValidated) _onSkillSwapValidated(first.SkillIndex, second.SkillIndex);
      return;
    case SequenceSwapType::AffixSwap:
      SpendHammer("affixReforge");
      SequenceAlterationEffects::SwapAffixes(first.SkillIndex, first.AffixIndex, second.SkillIndex,
                                             second.AffixIndex);
      SaveSwap();
      if (_onAffixSwapValidated)
        _onAffixSwapValidated(first.SkillIndex, first.AffixIndex, second.SkillIndex, second.AffixIndex);
      return;
  }
  throw ArgumentOutOfRange("swapType", _swapType);
}

void SequenceSwapUiHandler::OnCancelButtonClicked() {
  if (_swapSelectionIsOver) return;
  EndSelection();
  CloseViews();
}

void SequenceSwapUiHandler::OnDestroyed() {
  if (OnDestroyCallback) OnDestroyCallback();
}

}  // namespace game
