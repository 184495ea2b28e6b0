#pragma once

#include <array>
#include <functional>
#include <vector>

#include "game/player/player_sequence_handler.h"
#include "game/run_screens/sequence_slots.h"

namespace game {

class AffixConfig;
class BiElemConfig;
class SequenceModifierUiHandler;
class SkillCore;

// The player builds a whole sequence from pools. Nothing is his before he has confirmed it: until then he
// works on a copy.
class FullSequenceBuilderUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, sequenceModifierUiHandler, _skillPoolParent, _affixesPoolParent,
           _passivesPoolParent, _biElemPoolParent)
  OPERATIONS(engine::Component, OnReset)
  using AffixPtr = AffixSlotUiHandler::AffixPtr;

  void InitializeWithPools(const std::vector<Ref<SkillCore>>& skills,
                           const std::vector<Ref<AffixConfig>>& affixes,
                           const std::vector<Ref<PassiveConfig>>& passives,
                           const std::vector<Ref<BiElemConfig>>& biElemConfigs,
                           std::function<void()> onValidate, int scalingLevel, int availablePassiveSlots);

  // One thing of a pool at a time is picked, and stays so once it has a place: tapped elsewhere, it moves.
  void OnPoolSkillSelected(const SkillContextPtr& skill);
  void OnPoolAffixSelected(const AffixPtr& affix);
  void OnPoolPassiveSelected(const Ref<PassiveConfig>& passive);
  void OnPoolBiElemSelected(const SkillContextPtr& biElem);

  void OnSequenceSkillSelected(int skillIndex);
  void OnSequenceAffixSelected(int skillIndex, int affixIndex);
  void OnSequencePassiveSelected(int passiveIndex);
  void OnSequenceBiElemSelected(const SkillContextPtr& shown);

  void OnReset();
  void OnValidateBuild();

 private:
  Ref<SequenceModifierUiHandler> sequenceModifierUiHandler;
  // The first child of each is a place that is copied.
  Ref<engine::SceneObject> _skillPoolParent, _affixesPoolParent, _passivesPoolParent, _biElemPoolParent;

  std::shared_ptr<PlayerSequenceHandler> _sequence;
  std::vector<SkillSlot> _sequenceCopy;
  std::array<Ref<PassiveConfig>, 3> _passivesCopy;
  SkillContextPtr _biElemCopy;
  int _availablePassiveSlots = 0;
  std::vector<Ref<PlayerSequenceSlotUiHandler>> _availableSkills;
  std::vector<Ref<AffixSlotUiHandler>> _availableAffixes;
  std::vector<Ref<PassiveSlotUiHandler>> _availablePassives;
  std::vector<Ref<BiElemSlotUiHandler>> _availableBiElem;
  SkillContextPtr _selectedSkill, _selectedBiElem;  // one of these four
  AffixPtr _selectedAffix;
  Ref<PassiveConfig> _selectedPassive;
  std::function<void()> _onValidate;
  bool _isOver = false;

  void Pick(SkillContextPtr skill, AffixPtr affix, Ref<PassiveConfig> passive, SkillContextPtr biElem);
  void UpdateCheckmarks();
  bool CanValidate() const;
  void ApplySkill(int skillIndex);
  void ApplyAffix(int skillIndex, int affixIndex);
  void ApplyPassives();
};

}  // namespace game
