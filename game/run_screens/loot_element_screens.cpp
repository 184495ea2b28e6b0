#include "game/run_screens/loot_element_screens.h"

#include <algorithm>

#include "engine/template.h"
#include "engine/world.h"
#include "game/combat/runes/affix_core.h"
#include "game/combat/runes/passive_config.h"
#include "game/core/managers.h"
#include "game/core/sound/sound_manager.h"
#include "game/core/time/coroutine_utils.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "game/run_screens/describable_item_tooltip_ui_handler.h"
#include "game/run_screens/sequence_modifier_ui_handler.h"
#include "game/ui/controls/focus.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_views_controller.h"
#include "game/ui/widgets/lui_button.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;
using UiUtils::SetShown;

REGISTER_TYPE(LootSequenceElementSelectionUiHandler);
REGISTER_TYPE(PassiveLootUiHandler);
REGISTER_TYPE(BiElemLootUiHandler);

namespace {

const PlayerSequenceHandler& Sequence() { return *CurrentPlayer()->Sequence; }

bool HasEmptySkillSlot() {
  return std::ranges::any_of(Sequence().Skills, [](const SkillSlot& slot) { return !slot.SkillContext; });
}

// No skill has the same rune twice.
bool HasAffixElsewhere(int skillIndex, int affixIndex, const AffixConfig& affix) {
  const auto& places = Sequence().Skills.at(static_cast<size_t>(skillIndex)).AffixSlots;
  for (int i = 0; i < std::ssize(places); ++i)
    if (i != affixIndex && places[i].AffixContext && places[i].AffixContext->AffixConfig->Id() == affix.Id())
      return true;
  return false;
}

}  // namespace

void LootSequenceElementSelectionUiHandler::InitializeSelection(const ContextPtr& lootedElement,
                                                                OnEquip onEquip, Action onDiscard) {
  StopRoutine(_closing);  // of the last one
  _sequenceModifier->InitializeSequenceModifier(
      [this](int index, const SkillContextPtr& skill) { OnSkillClicked(index, skill); },
      [this](int index, int place, const AffixContextPtr& affix) { OnAffixClicked(index, place, affix); }, {},
      {}, [this] { OnReplaceButtonClicked(); }, [this] { OnDiscardButtonClicked(); });
  _lootedSkill = std::dynamic_pointer_cast<SkillContext>(lootedElement);
  _lootedAffix = std::dynamic_pointer_cast<AffixContext>(lootedElement);
  _onEquip = std::move(onEquip);
  _onDiscard = std::move(onDiscard);
  _sequenceModifier->CancelButton().SetUsable(true);
  _lootSelectionIsOver = false;
  _currentlySelectedSequenceIndex = _currentlySelectedAffixIndex = None;
  ShowLootedItemDescription();
  _sequenceModifier->Get<LuiView>().Show(false, true);
  _sequenceModifier->SelectDefaultButton();
  Managers::GlobalUi->TriggerScriptEvent("LootPopupReady");
}

void LootSequenceElementSelectionUiHandler::ShowLootedItemDescription() {
  auto& modifier = *_sequenceModifier;
  SetShown(_hint, true);
  modifier.ValidateButton().SetUsable(false);
  if (_lootedSkill) {
    _sequenceElementType = SequenceElementType::Skill;
    modifier.LootIcon().Sprite = _lootedSkill->Icon();
    modifier.Title().Text = _titleSkillText.Text();
    modifier.ShowSkillTooltips(_lootedSkill, nullptr, false);
    if (HasEmptySkillSlot()) {
      modifier.SetOnlyEmptySkillSlotsSelectable();
      modifier.CancelButton().SetUsable(false);
    } else {
      modifier.SetOnlySkillsSelectable(false);
    }
  } else {
    _sequenceElementType = SequenceElementType::Affix;
    modifier.LootIcon().Sprite = _lootedAffix->Icon();
    modifier.Title().Text = _titleAffixText.Text();
    modifier.ShowAffixTooltips(_lootedAffix, nullptr, false);
    modifier.SetOnlyAffixesSelectable(true, false);
  }
}

SequenceSlot& LootSequenceElementSelectionUiHandler::TargetSlot() const {
  auto& skill = *_sequenceModifier->SkillSlots().at(static_cast<size_t>(_currentlySelectedSequenceIndex));
  if (_sequenceElementType == SequenceElementType::Skill) return skill;
  return *skill.AffixesSlots().at(static_cast<size_t>(_currentlySelectedAffixIndex));
}

void LootSequenceElementSelectionUiHandler::RestoreTarget() {
  if (_currentlySelectedSequenceIndex == None) return;
  const auto& held = Sequence().Skills.at(static_cast<size_t>(_currentlySelectedSequenceIndex));
  if (_sequenceElementType == SequenceElementType::Skill)
    _sequenceModifier->UpdateSkillSlot(_currentlySelectedSequenceIndex, held.SkillContext);
  else
    _sequenceModifier->UpdateAffixSlot(
        _currentlySelectedSequenceIndex, _currentlySelectedAffixIndex,
        held.AffixSlots.at(static_cast<size_t>(_currentlySelectedAffixIndex)).AffixContext);
}

// The new one grows into the place of the old one, whose level belongs to the place.
void LootSequenceElementSelectionUiHandler::OnSkillClicked(int skillIndex, const SkillContextPtr& skill) {
  if (_lootSelectionIsOver) return;
  auto& modifier = *_sequenceModifier;
  if (_sequenceElementType == SequenceElementType::Affix) return modifier.DescribeSkill(skillIndex, skill);
  if (skillIndex == _currentlySelectedSequenceIndex) return;
  if (skill && HasEmptySkillSlot()) return modifier.ShowSkillTooltips(_lootedSkill, nullptr, false);
  _lootedSkill->SetScalingLevel(skill ? skill->ScalingLevel() : 0);
  modifier.ShowSkillTooltips(_lootedSkill, skill, false);
  modifier.ValidateButton().SetUsable(true);
  RestoreTarget();
  SetShown(_hint, false);
  _currentlySelectedSequenceIndex = skillIndex;
  _currentlySelectedAffixIndex = None;
  modifier.UpdateSkillSlot(skillIndex, _lootedSkill);
  GoOnWithButton("place");
}

void LootSequenceElementSelectionUiHandler::OnAffixClicked(int skillIndex, int affixIndex,
                                                           const AffixContextPtr& affix) {
  if (_lootSelectionIsOver) return;
  auto& modifier = *_sequenceModifier;
  if (_sequenceElementType == SequenceElementType::Skill)
    return modifier.DescribeAffix(skillIndex, affixIndex, affix);
  if (skillIndex == _currentlySelectedSequenceIndex && affixIndex == _currentlySelectedAffixIndex) return;
  _lootedAffix->SetScalingLevel(affix ? affix->ScalingLevel() : 0);
  modifier.ShowAffixTooltips(_lootedAffix, affix, false);
  if (!modifier.SkillSlots().at(static_cast<size_t>(skillIndex))->SkillContext()) return;
  RestoreTarget();
  SetShown(_hint, false);
  _currentlySelectedSequenceIndex = skillIndex;
  _currentlySelectedAffixIndex = affixIndex;
  bool isThereTwice = HasAffixElsewhere(skillIndex, affixIndex, *_lootedAffix->AffixConfig);
  modifier.ValidateButton().SetUsable(!isThereTwice);
  if (isThereTwice) return modifier.ShowError(_errorAffixEquippedText.Text());
  modifier.UpdateAffixSlot(skillIndex, affixIndex, _lootedAffix);
  modifier.HideError();
  GoOnWithButton("place");
}

void LootSequenceElementSelectionUiHandler::OnReplaceButtonClicked() {
  if (_lootSelectionIsOver || _currentlySelectedSequenceIndex == None) return;
  Managers::GlobalUi->HideAllTooltips();
  _lootSelectionIsOver = true;
  _sequenceModifier->ValidateButton().SetUsable(false);
  _sequenceModifier->CancelButton().SetUsable(false);
  // Whatever comes of it, the player must get out of here.
  Guarded(this, "equipping what was found",
          [&] { _onEquip(_currentlySelectedSequenceIndex, _currentlySelectedAffixIndex); });
  TargetSlot().PlaySocketAnimation();
  TargetSlot().PlayHighlight(_lootedSkill ? _lootedSkill->Rarity() : _lootedAffix->Rarity());
  Managers::SoundManager->PlayRewardEquippedSound();
  constexpr float TimeToSeeIt = 0.75f;
  auto close = [screen = Ref(this)] {
    if (screen) screen->CloseViews();
  };
  if (auto* host = CoroutineUtils::Instance())
    _closing = host->StartRoutine(CoroutineUtils::DoAfterDelayRealtime(close, TimeToSeeIt));
}

void LootSequenceElementSelectionUiHandler::OnDiscardButtonClicked() {
  if (_lootSelectionIsOver) return;
  Managers::GlobalUi->HideAllTooltips();
  _lootSelectionIsOver = true;
  Guarded(this, "leaving what was found", [&] { _onDiscard(); });
  CloseViews();
}

void LootSequenceElementSelectionUiHandler::CloseViews() const {
  _sequenceModifier->Get<LuiView>().Hide(false, true);
  ViewOf(*this).Close();
}

void LootSequenceElementSelectionUiHandler::OnDestroyed() {
  if (OnDestroyCallback) OnDestroyCallback();
}

// What needs no choice. Game time runs meanwhile.

namespace {
constexpr double BeforeEquipping = 1, AfterEquipping = 2.5;

void ShowOwnSequence(SequenceDisplayerUiHandler& displayer) {
  displayer.InitializeSequenceDisplay(Managers::Player->GetPlayerSequenceUiPrefab(), &Sequence());
}
}  // namespace

void PassiveLootUiHandler::Initialize(const Ref<PassiveConfig>& firstPassive, OnEquipped onEquipped) {
  ViewOf(*this).StartFlow(Show(firstPassive, std::move(onEquipped)));
}

Routine PassiveLootUiHandler::Show(Ref<PassiveConfig> passive, OnEquipped onEquipped) {
  ShowOwnSequence(*_sequenceDisplayer);
  _description->ShowItemDescription(*passive);
  co_await Seconds(BeforeEquipping);
  Guarded(this, "a new passive", [&] { onEquipped(passive); });
  const auto& passives = Sequence().PassiveSlots();
  _sequenceDisplayer->InitializePassives(passives);
  Sound::PlayOnce(_upgradeSound);
  for (size_t i = passives.size(); i-- > 0;)
    if (passives[i]) {
      _sequenceDisplayer->PassiveSlots().at(i)->PlayHighlight(RarityBaseEnum::Epic);
      break;
    }
  co_await Seconds(AfterEquipping);
  ViewOf(*this).Close();
  Sound::PlayOnce(_endSound);
}

void BiElemLootUiHandler::Initialize(const SkillContextPtr& biElem, OnEquipped onEquipped) {
  ViewOf(*this).StartFlow(Show(biElem, std::move(onEquipped)));
}

Routine BiElemLootUiHandler::Show(SkillContextPtr biElem, OnEquipped onEquipped) {
  ShowOwnSequence(*_sequenceDisplayer);
  _description->ShowItemDescription(*biElem);
  co_await Seconds(BeforeEquipping);
  if (onEquipped) Guarded(this, "a new twin skill", [&] { onEquipped(biElem); });
  _sequenceDisplayer->BiElemSlot()->PlayHighlight(RarityBaseEnum::Legendary);
  Managers::SoundManager->PlayUpgradeObtainedSound();
  _sequenceDisplayer->BiElemSlot()->EquipBiElem(biElem);
  co_await Seconds(AfterEquipping);
  ViewOf(*this).Close();
}

}  // namespace game
