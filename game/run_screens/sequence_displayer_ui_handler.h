#pragma once

#include <array>
#include <span>
#include <string>
#include <vector>

#include "engine/assets.h"
#include "game/player/player_sequence_handler.h"
#include "game/run_screens/sequence_slots.h"

namespace game {

// Draws a sequence on a screen. Each character has a template for it; taps are told to whoever shows it, or
// describe what was tapped.
class SequenceDisplayerUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _sequenceContainerParent)
  using Template = engine::AssetRef<engine::SceneObject>;
  using OnSkill = PlayerSequenceSlotUiHandler::OnSkill;
  using OnAffix = AffixSlotUiHandler::OnAffix;
  using OnPassive = PassiveSlotUiHandler::OnPassive;
  using OnBiElem = BiElemSlotUiHandler::OnBiElem;
  static constexpr int MostPassives = 3;

  const std::vector<Ref<PlayerSequenceSlotUiHandler>>& SkillSlots() const { return _skillSlots; }
  const std::vector<Ref<PassiveSlotUiHandler>>& PassiveSlots() const { return _passiveSlots; }
  const Ref<BiElemSlotUiHandler>& BiElemSlot() const { return _biElemSlot; }

  // The slots are built anew only for another template. There may be no sequence, and no callbacks.
  void InitializeSequenceDisplay(const Template& displayTemplate, const PlayerSequenceHandler* sequence,
                                 OnSkill onSkillClicked = {}, OnAffix onAffixClicked = {},
                                 OnPassive onPassiveClicked = {}, OnBiElem onBiElemClicked = {});
  void InitializeFromSequence(const PlayerSequenceHandler& sequence, int passiveSlotsAmount);
  void InitializePassives(std::span<const Ref<PassiveConfig>> passives);
  void InitializeBiElemConfig(const SkillContextPtr& biElemContext);
  // With the places that a run would begin with, all of them empty.
  void InitializeForClassDescriptionScreen(const PlayerInitialSequenceConfig& initialSequence,
                                           const std::vector<int>& additionalAffixesSlots);

  void UpdateSkillSlot(int skillIndex, const SkillContextPtr& skillContext);
  void UpdateAffixSlot(int skillIndex, int affixIndex, const AffixSlotUiHandler::AffixPtr& affixContext);
  void AddAffixSlot(int skillIndex) { SkillSlot(skillIndex).AddAffixSlot(); }
  void RemoveAffixSlot(int skillIndex, int affixIndex) { SkillSlot(skillIndex).RemoveAffixSlot(affixIndex); }
  void SwapSequenceSlots(int firstSlotIndex, int secondSlotIndex);

  // Which places wait for a tap.
  void ResetSelectableState();  // none of them: whatever is filled can be tapped
  void SetOnlySkillsSelectable(bool slotNeedsToBeFilled);
  void SetOnlyEmptySkillSlotsSelectable();
  void SetOnlyAffixesSelectable(bool associatedSkillNeedsToBeFilled, bool slotNeedsToBeFilled);
  void SetOnlyPassivesSelectable();
  void SetOnlyBiElemSelectable();
  void SetNothingSelectable();

  void OnSkillClicked(int skillIndex, const SkillContextPtr& skill);
  void OnAffixClicked(int skillIndex, int affixIndex, const AffixSlotUiHandler::AffixPtr& affix);
  void OnPassiveClicked(int passiveIndex, const Ref<PassiveConfig>& passive);
  void OnBiElemClicked(const SkillContextPtr& biElem);

  // Beside its place. There is nothing to say of an empty one.
  void DescribeSkill(int skillIndex, const SkillContextPtr& skill) const;
  void DescribeAffix(int skillIndex, int affixIndex, const AffixSlotUiHandler::AffixPtr& affix) const;
  void DescribePassive(int passiveIndex, const Ref<PassiveConfig>& passive) const;
  void DescribeBiElem(const SkillContextPtr& biElem) const;

  // The first place that waits for a tap, rather an empty one; or the first skill.
  void SelectDefaultButton();
  void OnDisabled() override;

 protected:
  PlayerSequenceSlotUiHandler& SkillSlot(int skillIndex) const;

 private:
  Ref<engine::SceneObject> _sequenceContainerParent;
  std::string _currentDisplayerReference;  // the key of the template that the slots were made from
  std::vector<Ref<PlayerSequenceSlotUiHandler>> _skillSlots;
  std::vector<Ref<PassiveSlotUiHandler>> _passiveSlots;
  Ref<BiElemSlotUiHandler> _biElemSlot;
  Ref<LuiButton> _firstWaiting;
  OnSkill _onSkillClicked;
  OnAffix _onAffixClicked;
  OnPassive _onPassiveClicked;
  OnBiElem _onBiElemClicked;
  int _passiveSlotsAmount = MostPassives;

  void Build(const Template& displayTemplate);
  template <class IsSkillWanted, class IsAffixWanted>
  void SetSelectable(const IsSkillWanted& isSkillWanted, const IsAffixWanted& isAffixWanted,
                     bool showsParticles);
  void ShowPassiveParticles(bool isShown);
  void ShowBiElemParticles(bool isShown);
};

// The sequence that the player has now.
class CurrentSequenceDisplayerUiHandler : public SequenceDisplayerUiHandler {
 public:
  AUTHORED(SequenceDisplayerUiHandler)
  void OnEnabled() override;
};

}  // namespace game
