#pragma once

#include <vector>

#include "game/player/player_sequence_handler.h"

namespace game {

// Each place holds every skill that the character can find, and shows one by chance: another one each time
// round. A skill that is put there by hand takes the place of all of them.
class RandomizedPlayerSequenceHandler : public PlayerSequenceHandler {
 public:
  using PlayerSequenceHandler::PlayerSequenceHandler;

  std::vector<std::vector<SkillContextPtr>> RandomSkillContexts;  // by place

  void InitializeFromConfig(const PlayerInitialSequenceConfig& config, bool equipSkills) override;
  void InitializeFromSavedState(const SerializablePlayerSequenceState& saved, bool equipSkills) override;
  SerializablePlayerSequenceState ToSerializable() const override;
  void ClearSequence() override;
  void EquipSkill(int skillIndex, const SkillContextPtr& skillContext) override;
  void ApplyAffixEffectsToSkill(const AffixContext& affixContext, int skillIndex) override;
  void RemoveAffixEffectsFromSkill(int skillIndex, AffixCore& affix) override;
  void UpdateSkillLevel(int skillIndex) override;
  void OnCurrentSequenceIndexUpdated(int oldSequenceIndex, int newSequenceIndex) override;

 private:
  void GenerateSkillContextsForSlots();
  void EquipRandomSkillInSlot(int slotIndex);
  void ListFighterSkills();
  template <class Call>
  void ForEachSkillOf(int skillIndex, const Call& call);
};

}  // namespace game
