#pragma once

#include <functional>

#include "engine/sound/sound.h"
#include "engine/text/localized_text.h"
#include "game/run_screens/sequence_slots.h"

// Bonuses of a run for which the player chooses a place in the sequence. Whoever asks applies them.

namespace game {

class SequenceModifierUiHandler;

// What the three have in common: the choice is made on the scene's sequence editor, and can be declined.
class SequenceSlotChoice : public engine::Component {
 public:
  AUTHORED(engine::Component, _icon, _title, _hasGrownText, _upgradeSound)
  using Action = std::function<void()>;
  using OnSkill = PlayerSequenceSlotUiHandler::OnSkill;
  using OnAffix = AffixSlotUiHandler::OnAffix;
  using OnPassive = PassiveSlotUiHandler::OnPassive;
  using OnBiElem = BiElemSlotUiHandler::OnBiElem;

  Action OnDestroyCallback;
  void OnDestroyed() override;

 protected:
  static constexpr int None = -1;

  Ref<SequenceModifierUiHandler> sequenceModifierUiHandler;
  bool _selectionIsOver = true;
  int _currentlySelectedSequenceIndex = None;

  // What has no callback is described when it is tapped.
  void Begin(OnSkill onSkillClicked, OnAffix onAffixClicked, OnPassive onPassiveClicked,
             OnBiElem onBiElemClicked, Action onValidated, Action onDiscarded);
  // Runes can be looked at once the choice is made: until then taps are for what is chosen.
  OnAffix DescribesAffixAfterwards();
  void Select(int skillIndex);                   // or None
  void SelectToGrow(int skillIndex, int level);  // a place grows but once
  void ShowUpgrade(SequenceSlot& slot, RarityBaseEnum rarity);
  void CloseAfter(float seconds);

 private:
  Ref<engine::Sprite> _icon;
  engine::LocalizedText _title, _hasGrownText;
  Ref<engine::SoundEvent> _upgradeSound;
  Action _onSelectionValidated, _onSelectionDiscarded;
  static inline engine::RoutineHandle _closing;  // of whichever ended last: they share the screen

  void End();
  void ValidateButtonClicked();
  void OnCancelButtonClicked();
};

// One more place for a rune. The screen shows it where it would be.
class AddAffixSlotHandler : public SequenceSlotChoice {
 public:
  AUTHORED(SequenceSlotChoice, _tooManyAffixSlotsErrorMessageText)
  void Initialize(std::function<void(int skillIndex)> onSelected, Action onDiscarded);

 private:
  engine::LocalizedText _tooManyAffixSlotsErrorMessageText;
  void OnSkillClicked(int skillIndex, const SkillContextPtr& skill);
};

class UpgradeAffixSlotHandler : public SequenceSlotChoice {
 public:
  AUTHORED(SequenceSlotChoice)
  void Initialize(std::function<void(int skillIndex, int affixIndex)> onSelected, Action onDiscarded);

 private:
  int _currentlySelectedAffixIndex = None;
  void OnAffixClicked(int skillIndex, int affixIndex, const AffixSlotUiHandler::AffixPtr& affix);
};

class UpgradeSkillSlotHandler : public SequenceSlotChoice {
 public:
  AUTHORED(SequenceSlotChoice)
  void Initialize(std::function<void(int skillIndex)> onSelected, Action onDiscarded);

 private:
  void OnSkillClicked(int skillIndex, const SkillContextPtr& skill);
};

}  // namespace game
