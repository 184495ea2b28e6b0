#include "game/run_screens/sequence_slots.h"

#include "engine/animation/tween.h"
#include "engine/template.h"
#include "game/combat/runes/affix_core.h"
#include "game/combat/runes/passive_config.h"
#include "game/core/constants.h"
#include "game/core/managers.h"
#include "game/core/terms/color_themes.h"
#include "game/fighters/feedback/fx_manager.h"
#include "game/run_screens/rarity_pips.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/widgets/lui_button.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;
using UiUtils::SetShown;

REGISTER_TYPE(AffixSlotUiHandler);
REGISTER_TYPE(PlayerSequenceSlotUiHandler);
REGISTER_TYPE(PassiveSlotUiHandler);
REGISTER_TYPE(BiElemSlotUiHandler);

void SequenceSlot::Show(const IDescribableItem* item, int level) {
  _emptyBackground->SetActive(!item);
  SetShown(_filledBackground, item != nullptr);
  SetShown(_icon, item != nullptr);
  SetShown(_pips, item != nullptr);
  SetShown(_upgradedSlotIcon, level > 0);
  if (!item) return;
  _filledBackground->Color = Constants::ColorThemes().GetTextRarityColor(item->Rarity());
  _icon->Sprite = item->Icon();
  if (_pips) _pips->Show(item->Rarity());
}

void SequenceSlot::ShowParticles(bool isShown) { SetShown(_particlesParent, isShown); }

void SequenceSlot::ShowCheckmark(bool isShown) {
  SetShown(_checkmarkParent, isShown);
  _icon->Color = isShown ? Color{0.5f, 0.5f, 0.5f, 1} : Color{1, 1, 1, 1};
}

void SequenceSlot::PlaySocketAnimation() {
  constexpr float Grown = 1.2f, GrowingTime = 0.25f, ShrinkingTime = 0.75f;
  KillTweens(_icon->Owner());
  ScaleTo(_icon->Owner(), Grown, GrowingTime).Append(ScaleTo(_icon->Owner(), 1, ShrinkingTime)).OnRealTime();
}

void SequenceSlot::PlayHighlight(RarityBaseEnum rarity) {
  auto& place = _button->Owner();
  Managers::Fx->DisplayBigHighlightRarityFx(place, place.Position(), rarity, false);
}

void SequenceSlot::SetSelectable(bool isSelectable) {
  _button->UpdateToggle(false);
  _button->IsToggleable = isSelectable;
}

// Runes.

void AffixSlotUiHandler::Initialize(int skillIndex, int affixIndex, OnAffix clickCallback) {
  _skillIndex = skillIndex;
  _affixIndex = affixIndex;
  _clickCallback = std::move(clickCallback);
}

void AffixSlotUiHandler::SetAffix(const AffixPtr& affixContext) {
  _affix = affixContext;
  Show(_affix.get(), _affix ? _affix->ScalingLevel() : 0);
}

void AffixSlotUiHandler::OnClick() {
  if (_clickCallback) _clickCallback(_skillIndex, _affixIndex, _affix);
}

// Skills.

void PlayerSequenceSlotUiHandler::Initialize(int skillIndex, int affixesAmount, OnSkill skillClickedCallback,
                                             const AffixSlotUiHandler::OnAffix& affixClickedCallback) {
  SkillIndex = skillIndex;
  AffixSlotsAmount = affixesAmount;
  _clickCallback = std::move(skillClickedCallback);
  for (int i = 0; i < std::ssize(_affixesSlots); ++i) {
    auto& slot = *_affixesSlots[i];
    slot.Owner().SetActive(i < affixesAmount);
    slot.Initialize(skillIndex, i, affixClickedCallback);
    slot.SetAffix(nullptr);
  }
}

void PlayerSequenceSlotUiHandler::UpdateSkill(const SkillContextPtr& skillContext) {
  _skill = skillContext;
  Show(_skill.get(), _skill ? _skill->ScalingLevel() : 0);
}

void PlayerSequenceSlotUiHandler::UpdateAffixSlot(int affixIndex,
                                                  const AffixSlotUiHandler::AffixPtr& affixContext) {
  _affixesSlots.at(static_cast<size_t>(affixIndex))->SetAffix(affixContext);
}

void PlayerSequenceSlotUiHandler::AddAffixSlot() {
  _affixesSlots.at(static_cast<size_t>(AffixSlotsAmount))->Owner().SetActive(true);
  ++AffixSlotsAmount;
}

void PlayerSequenceSlotUiHandler::RemoveAffixSlot(int affixIndex) {
  --AffixSlotsAmount;
  for (int i = affixIndex; i < AffixSlotsAmount; ++i)
    _affixesSlots[i]->SetAffix(_affixesSlots[i + 1]->AffixContext());
  auto& last = *_affixesSlots.at(static_cast<size_t>(AffixSlotsAmount));
  last.SetAffix(nullptr);
  last.Owner().SetActive(false);
}

void PlayerSequenceSlotUiHandler::OnClick() {
  if (_clickCallback) _clickCallback(SkillIndex, _skill);
}

// Passives.

void PassiveSlotUiHandler::Initialize(int index, OnPassive onPassiveSelected) {
  _index = index;
  _onPassiveSelected = std::move(onPassiveSelected);
}

void PassiveSlotUiHandler::EquipPassive(const Ref<PassiveConfig>& passive) {
  _passive = passive;
  Show(_passive.Get());
}

void PassiveSlotUiHandler::OnPassiveClicked() {
  if (_onPassiveSelected)
    _onPassiveSelected(_index, _passive);
  else
    Managers::GlobalUi->DisplayPassiveDescriptionTooltip(_passive.Get(), Owner());
}

// The skill of two schools.

void BiElemSlotUiHandler::Initialize(int index, OnBiElem onBiElemSelected) {
  _index = index;
  _onBiElemSelected = std::move(onBiElemSelected);
}

void BiElemSlotUiHandler::EquipBiElem(const SkillContextPtr& biElemContext) {
  _biElem = biElemContext;
  Show(_biElem.get());
}

void BiElemSlotUiHandler::OnBiElemClicked() {
  if (_onBiElemSelected)
    _onBiElemSelected(_biElem);
  else
    Managers::GlobalUi->DisplayBiElemDescriptionTooltip(_biElem.get(), Owner());
}

}  // namespace game
