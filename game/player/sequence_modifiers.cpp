#include "game/player/sequence_modifiers.h"

#include "engine/template.h"
#include "game/combat/runes/affix_core.h"
#include "game/combat/runes/passive_config.h"
#include "game/core/constants.h"
#include "game/core/managers.h"
#include "game/core/time/coroutine_utils.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "game/run_screens/sequence_modifier_ui_handler.h"
#include "game/ui/controls/focus.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_views_controller.h"

namespace game {

using namespace engine;

REGISTER_TYPE(AddAffixSlotHandler);
REGISTER_TYPE(UpgradeAffixSlotHandler);
REGISTER_TYPE(UpgradeSkillSlotHandler);

namespace {

void CloseEditor() {
  auto& views = Managers::GlobalUi->CurrentSceneController();
  if (auto* editor = views ? views->TryGetView(LuiViewType::SequenceModifier) : nullptr) editor->Close();
}

const SkillSlot& PlayersSlot(int skillIndex) {
  return CurrentPlayer()->Sequence->Skills.at(static_cast<size_t>(skillIndex));
}

constexpr float TimeToSeeNewSlot = 1, TimeToSeeUpgrade = 2;
constexpr int UpgradedLevel = 1;

}  // namespace

// What they have in common.

void SequenceSlotChoice::Begin(OnSkill onSkillClicked, OnAffix onAffixClicked, OnPassive onPassiveClicked,
                               OnBiElem onBiElemClicked, Action onValidated, Action onDiscarded) {
  if (!_closing.expired()) {
    StopRoutine(_closing);
    CloseEditor();
  }
  auto& view = Managers::GlobalUi->GetSceneView(LuiViewType::SequenceModifier);
  sequenceModifierUiHandler = &view.Get<SequenceModifierUiHandler>();
  auto& screen = *sequenceModifierUiHandler;
  screen.InitializeSequenceModifier(
      std::move(onSkillClicked), std::move(onAffixClicked), std::move(onPassiveClicked),
      std::move(onBiElemClicked), [this] { ValidateButtonClicked(); }, [this] { OnCancelButtonClicked(); });
  Managers::GlobalUi->ShowSceneView(LuiViewType::SequenceModifier);
  _selectionIsOver = false;
  _onSelectionValidated = std::move(onValidated);
  _onSelectionDiscarded = std::move(onDiscarded);
  screen.LootIcon().Sprite = _icon;
  screen.Title().Text = _title.Text();
  screen.CancelButton().SetUsable(true);
  Select(None);
}

SequenceSlotChoice::OnAffix SequenceSlotChoice::DescribesAffixAfterwards() {
  return [this](int index, int place, const AffixContextPtr& affix) {
    if (_selectionIsOver) sequenceModifierUiHandler->DescribeAffix(index, place, affix);
  };
}

void SequenceSlotChoice::Select(int skillIndex) {
  _currentlySelectedSequenceIndex = skillIndex;
  sequenceModifierUiHandler->ValidateButton().SetUsable(skillIndex != None);
  GoOnWithButton("place");
}

void SequenceSlotChoice::SelectToGrow(int skillIndex, int level) {
  bool hasGrown = level >= UpgradedLevel;
  Select(hasGrown ? None : skillIndex);
  hasGrown ? sequenceModifierUiHandler->ShowError(_hasGrownText.Text())
           : sequenceModifierUiHandler->HideError();
}

void SequenceSlotChoice::End() {
  _selectionIsOver = true;
  sequenceModifierUiHandler->HideAllTooltips();
  Managers::GlobalUi->HideAllTooltips();
}

void SequenceSlotChoice::ValidateButtonClicked() {
  if (_selectionIsOver || _currentlySelectedSequenceIndex == None) return;
  End();
  sequenceModifierUiHandler->ValidateButton().SetUsable(false);
  sequenceModifierUiHandler->CancelButton().SetUsable(false);
  _onSelectionValidated();
}

void SequenceSlotChoice::ShowUpgrade(SequenceSlot& slot, RarityBaseEnum rarity) {
  slot.PlayHighlight(rarity);
  Sound::PlayOnce(_upgradeSound);
}

void SequenceSlotChoice::CloseAfter(float seconds) {
  if (auto* host = CoroutineUtils::Instance())
    _closing = host->StartRoutine(CoroutineUtils::DoAfterDelayRealtime(CloseEditor, seconds));
}

void SequenceSlotChoice::OnCancelButtonClicked() {
  if (_selectionIsOver) return;
  End();
  CloseEditor();
  if (_onSelectionDiscarded) _onSelectionDiscarded();
}

void SequenceSlotChoice::OnDestroyed() {
  if (OnDestroyCallback) OnDestroyCallback();
}

// One more place for a rune.

void AddAffixSlotHandler::Initialize(std::function<void(int)> onSelected, Action onDiscarded) {
  Begin([this](int index, const SkillContextPtr& skill) { OnSkillClicked(index, skill); },
        DescribesAffixAfterwards(), {}, {},
        [this, onSelected = std::move(onSelected)] {
          CloseAfter(TimeToSeeNewSlot);
          int index = _currentlySelectedSequenceIndex;
          onSelected(index);
          auto& skill = *sequenceModifierUiHandler->SkillSlots().at(static_cast<size_t>(index));
          ShowUpgrade(*skill.AffixesSlots().at(static_cast<size_t>(skill.AffixSlotsAmount - 1)),
                      RarityBaseEnum::Epic);
        },
        std::move(onDiscarded));
  sequenceModifierUiHandler->SetOnlySkillsSelectable(false);
  sequenceModifierUiHandler->SelectDefaultButton();
}

void AddAffixSlotHandler::OnSkillClicked(int skillIndex, const SkillContextPtr& skill) {
  if (_selectionIsOver) return;
  auto& screen = *sequenceModifierUiHandler;
  auto amountOf = [&](int index) {
    return screen.SkillSlots().at(static_cast<size_t>(index))->AffixSlotsAmount;
  };
  if (int former = _currentlySelectedSequenceIndex; former != None)
    screen.RemoveAffixSlot(former, amountOf(former) - 1);
  screen.ShowSkillTooltips(skill, nullptr, false);
  bool hasRoom = amountOf(skillIndex) < Constants::MAX_AFFIX_SLOTS;
  Select(hasRoom ? skillIndex : None);
  if (!hasRoom)
    return screen.ShowError(
        _tooManyAffixSlotsErrorMessageText.Text({{"maxSlots", std::to_string(Constants::MAX_AFFIX_SLOTS)}}));
  screen.HideError();
  screen.AddAffixSlot(skillIndex);
}

// A better place for a rune.

void UpgradeAffixSlotHandler::Initialize(std::function<void(int, int)> onSelected, Action onDiscarded) {
  Begin(
      [this](int index, const SkillContextPtr& skill) {
        if (_selectionIsOver) sequenceModifierUiHandler->DescribeSkill(index, skill);
      },
      [this](int index, int place, const AffixContextPtr& affix) { OnAffixClicked(index, place, affix); },
      [this](int index, const Ref<PassiveConfig>& passive) {
        if (!_selectionIsOver) sequenceModifierUiHandler->DescribePassive(index, passive);
      },
      [this](const SkillContextPtr& biElem) {
        if (!_selectionIsOver) sequenceModifierUiHandler->DescribeBiElem(biElem);
      },
      [this, onSelected = std::move(onSelected)] {
        CloseAfter(TimeToSeeUpgrade);
        int index = _currentlySelectedSequenceIndex, place = _currentlySelectedAffixIndex;
        onSelected(index, place);
        auto& slot = *sequenceModifierUiHandler->SkillSlots()
                          .at(static_cast<size_t>(index))
                          ->AffixesSlots()
                          .at(static_cast<size_t>(place));
        slot.SetAffix(PlayersSlot(index).AffixSlots.at(static_cast<size_t>(place)).AffixContext);
        slot.PlaySocketAnimation();
        ShowUpgrade(slot, RarityBaseEnum::Common);
      },
      std::move(onDiscarded));
  sequenceModifierUiHandler->SetOnlyAffixesSelectable(false, true);
  sequenceModifierUiHandler->SelectDefaultButton();
}

void UpgradeAffixSlotHandler::OnAffixClicked(int skillIndex, int affixIndex, const AffixContextPtr& affix) {
  if (_selectionIsOver) return;
  SelectToGrow(affix ? skillIndex : None, affix ? affix->ScalingLevel() : 0);
  _currentlySelectedAffixIndex = affix ? affixIndex : None;
  auto upgraded =
      affix ? std::make_shared<AffixContext>(CurrentPlayerFighter(), affix->AffixConfig, UpgradedLevel)
            : AffixContextPtr();
  sequenceModifierUiHandler->ShowAffixTooltips(affix, upgraded, false);
}

// A better place for a skill.

void UpgradeSkillSlotHandler::Initialize(std::function<void(int)> onSelected, Action onDiscarded) {
  Begin([this](int index, const SkillContextPtr& skill) { OnSkillClicked(index, skill); },
        DescribesAffixAfterwards(), {}, {},
        [this, onSelected = std::move(onSelected)] {
          CloseAfter(TimeToSeeUpgrade);
          int index = _currentlySelectedSequenceIndex;
          onSelected(index);
          auto& slot = *sequenceModifierUiHandler->SkillSlots().at(static_cast<size_t>(index));
          slot.UpdateSkill(PlayersSlot(index).SkillContext);
          slot.PlaySocketAnimation();
          ShowUpgrade(slot, RarityBaseEnum::Common);
        },
        std::move(onDiscarded));
  sequenceModifierUiHandler->SetOnlySkillsSelectable(true);
  sequenceModifierUiHandler->SelectDefaultButton();
}

void UpgradeSkillSlotHandler::OnSkillClicked(int skillIndex, const SkillContextPtr& skill) {
  if (_selectionIsOver) return;
  SelectToGrow(skill ? skillIndex : None, skill ? skill->ScalingLevel() : 0);
  auto upgraded =
      skill ? std::make_shared<SkillContext>(skill->Caster(), skill->Skill, UpgradedLevel, skill->SkillType)
            : SkillContextPtr();
  sequenceModifierUiHandler->ShowSkillTooltips(skill, upgraded, false);
}

}  // namespace game
