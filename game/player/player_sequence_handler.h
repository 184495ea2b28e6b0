#pragma once

#include <array>

#include "game/combat/skills/skill_context.h"
#include "game/combat/statuses/status_picker.h"
#include "game/core/engine_types.h"

namespace game {

class AffixContext;
class BiElemConfig;
class PassiveConfig;
class PlayerEntity;

struct AffixSlot {
  std::shared_ptr<game::AffixContext> AffixContext;  // there may be none
};

struct SkillSlot {
  SkillContextPtr SkillContext;  // there may be none
  std::vector<AffixSlot> AffixSlots;
};

// What the player fights with.
class PlayerSequenceHandler {
 public:
  explicit PlayerSequenceHandler(PlayerEntity& player) : _player(&player) {}

  std::vector<SkillSlot> Skills;  // in the order in which they are cast
  // Into a slot that there is. Without an affix it becomes empty.
  void EquipAffix(int skillIndex, int affixIndex, const std::shared_ptr<AffixContext>& affixContext);

  SkillContextPtr BiElemSlot;
  void EquipBiElem(const Ref<BiElemConfig>& biElemConfig);  // none empties the slot

  const std::array<Ref<PassiveConfig>, 3>& PassiveSlots() const { return _passiveSlots; }
  bool HasPassive(const PassiveConfig& passive) const;
  void ApplyPassive(int index, Ref<PassiveConfig> passive);
  void ApplyPassiveInFirstFreeSlot(Ref<PassiveConfig> passive);  // if there is one
  void RemovePassive(int index);
  void RemovePassives();

 private:
  Ref<PlayerEntity> _player;
  std::array<Ref<PassiveConfig>, 3> _passiveSlots;
  // By then the same passive could pick another one.
  std::array<Ref<StatusCore>, 3> _appliedStatuses;
};

}  // namespace game
