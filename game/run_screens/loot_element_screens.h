#pragma once

#include <functional>

#include "engine/sound/sound.h"
#include "engine/text/localized_text.h"
#include "game/run_screens/sequence_slots.h"

// What happens to a part of the sequence that the player has just got.

namespace game {

class DescribableItemTooltipUiHandler;
class SequenceDisplayerUiHandler;
class SequenceModifierUiHandler;

enum class SequenceElementType { Skill = 0, Affix = 1 };

// The player finds a place for a skill or a rune, or lets it lie. Whoever opened it equips it.
class LootSequenceElementSelectionUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _sequenceModifier, _hint, _errorAffixEquippedText, _titleSkillText,
           _titleAffixText)
  using OnEquip = std::function<void(int skillIndex, int affixIndex)>;  // -1 for a skill
  using Action = std::function<void()>;

  void InitializeSelection(const ContextPtr& lootedElement, OnEquip onEquip, Action onDiscard);
  Action OnDestroyCallback;

  void OnSkillClicked(int skillIndex, const SkillContextPtr& skill);
  void OnAffixClicked(int skillIndex, int affixIndex, const AffixSlotUiHandler::AffixPtr& affix);
  void OnReplaceButtonClicked();
  void OnDiscardButtonClicked();

  void OnDestroyed() override;

 private:
  static constexpr int None = -1;

  Ref<SequenceModifierUiHandler> _sequenceModifier;
  Ref<engine::SceneObject> _hint;  // until a place is chosen
  engine::LocalizedText _errorAffixEquippedText, _titleSkillText, _titleAffixText;
  SequenceElementType _sequenceElementType = SequenceElementType::Skill;
  SkillContextPtr _lootedSkill;  // one of these two
  AffixSlotUiHandler::AffixPtr _lootedAffix;
  OnEquip _onEquip;
  Action _onDiscard;
  int _currentlySelectedSequenceIndex = None, _currentlySelectedAffixIndex = None;
  bool _lootSelectionIsOver = false;
  engine::RoutineHandle _closing;

  void ShowLootedItemDescription();
  void RestoreTarget();  // to what the player has there
  SequenceSlot& TargetSlot() const;
  void CloseViews() const;
};

// A passive finds its place by itself.
class PassiveLootUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _sequenceDisplayer, _description, _upgradeSound, _endSound)
  using OnEquipped = std::function<void(const Ref<PassiveConfig>& passive)>;
  void Initialize(const Ref<PassiveConfig>& firstPassive, OnEquipped onEquipped);

 private:
  Ref<SequenceDisplayerUiHandler> _sequenceDisplayer;
  Ref<DescribableItemTooltipUiHandler> _description;
  Ref<engine::SoundEvent> _upgradeSound, _endSound;

  Routine Show(Ref<PassiveConfig> passive, OnEquipped onEquipped);
};

// And so does the skill of two schools.
class BiElemLootUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _sequenceDisplayer, _description)
  using OnEquipped = std::function<void(const SkillContextPtr& biElem)>;
  void Initialize(const SkillContextPtr& biElem, OnEquipped onEquipped);

 private:
  Ref<SequenceDisplayerUiHandler> _sequenceDisplayer;
  Ref<DescribableItemTooltipUiHandler> _description;

  Routine Show(SkillContextPtr biElem, OnEquipped onEquipped);
};

}  // namespace game
