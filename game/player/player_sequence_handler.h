#pragma once

#include <array>
#include <deque>
#include <memory>
#include <string>
#include <vector>

#include "game/combat/skills/skill_context.h"
#include "game/combat/statuses/status_picker.h"
#include "game/core/engine_types.h"

namespace game {

class AffixConfig;
class AffixContext;
class AffixCore;
class BiElemConfig;
class PassiveConfig;
class PlayerEntity;
class PlayerInitialSequenceConfig;
struct SerializablePlayerSequenceState;

struct AffixSlot {
  std::shared_ptr<game::AffixContext> AffixContext;  // there may be none
};

struct SkillSlot {
  SkillContextPtr SkillContext;  // there may be none
  std::vector<AffixSlot> AffixSlots;
};

// What the player fights with: skills, which are cast one after another, with their affixes; three passives;
// and one skill of two schools.
class PlayerSequenceHandler {
 public:
  explicit PlayerSequenceHandler(PlayerEntity& player);
  virtual ~PlayerSequenceHandler() = default;

  std::vector<SkillSlot> Skills;  // in the order in which they are cast
  SkillContextPtr BiElemSlot;
  bool IsLoaded = false;                            // it was built once
  std::deque<std::string> RecentlyDiscardedSkills;  // the last two, the oldest first
  void RememberDiscarded(const std::string& skillId);

  virtual void InitializeFromConfig(const PlayerInitialSequenceConfig& config, bool equipSkills);
  // What the game doesn't know any more leaves its place empty.
  virtual void InitializeFromSavedState(const SerializablePlayerSequenceState& saved, bool equipSkills);
  virtual void ClearSequence();
  virtual SerializablePlayerSequenceState ToSerializable() const;

  void AddSkillSlot();
  void AddAffixSlot(int skillIndex);

  virtual void EquipSkill(int skillIndex, const SkillContextPtr& skillContext);
  void UnequipSkill(int skillIndex, bool destroyObject);
  void EquipAffix(int skillIndex, int affixIndex, const std::shared_ptr<AffixContext>& affixContext);
  void UnequipAffix(int skillIndex, int affixIndex, bool destroyObject);
  virtual void ApplyAffixEffectsToSkill(const AffixContext& affixContext, int skillIndex);
  virtual void RemoveAffixEffectsFromSkill(int skillIndex, AffixCore& affix);

  // From what the run has given the player for these places.
  virtual void UpdateSkillLevel(int skillIndex);
  void UpdateAffixLevel(int skillIndex, int affixIndex);

  const std::array<Ref<PassiveConfig>, 3>& PassiveSlots() const { return _passiveSlots; }
  bool HasPassive(const PassiveConfig& passive) const;
  bool HasFreePassiveSlot() const;
  void ApplyPassive(int index, Ref<PassiveConfig> passive);
  void ApplyPassiveInFirstFreeSlot(Ref<PassiveConfig> passive);  // if there is one
  void RemovePassive(int index);
  void RemovePassives();

  void EquipBiElem(const SkillContextPtr& biElemContext);
  void EquipBiElem(const Ref<BiElemConfig>& biElemConfig);  // none empties the slot
  void UnequipBiElemSkill(bool destroyObject);

  virtual void OnCurrentSequenceIndexUpdated(int /*oldSequenceIndex*/, int /*newSequenceIndex*/) {}

  std::vector<SkillContextPtr> GetEquippedSkills() const;
  std::vector<std::shared_ptr<AffixContext>> GetEquippedAffixes() const;
  std::vector<std::string> GetEquippedAffixesIds() const;
  bool HasPassiveOf(School school) const;

  // What rewards may offer: whatever was unlocked and isn't worn yet.
  std::vector<Ref<AffixConfig>> AffixesToOffer() const;
  std::vector<School> PassiveSchoolsToOffer() const;

  std::vector<SkillSlot> GetSequenceCopy() const { return Skills; }  // of the places, not of what they hold

 protected:
  Ref<PlayerEntity> _player;

  bool HasSkillSlotUpgrade(int skillIndex) const;
  // Each skill of a place hears its affixes.
  static void Hook(SkillCore& skill, AffixCore& affix);
  static void Unhook(SkillCore& skill, AffixCore& affix);
  std::vector<SkillContextPtr>& FighterSkills() const;
  void WriteSequenceInCrashKey() const;

 private:
  std::array<Ref<PassiveConfig>, 3> _passiveSlots;
  // By then the same passive could pick another one.
  std::array<Ref<StatusCore>, 3> _appliedStatuses;
};

}  // namespace game
