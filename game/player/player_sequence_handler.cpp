#include "game/player/player_sequence_handler.h"

#include <algorithm>

#include "engine/world.h"
#include "game/combat/runes/affix_core.h"
#include "game/combat/runes/bi_elem_skill_core.h"
#include "game/combat/runes/passive_config.h"
#include "game/combat/statuses/status_core.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_statuses_handler.h"
#include "game/player/player_entity.h"

namespace game {

void PlayerSequenceHandler::EquipAffix(int skillIndex, int affixIndex, const AffixContextPtr& affixContext) {
  auto& slot = Skills.at(static_cast<size_t>(skillIndex));
  auto& equipped = slot.AffixSlots.at(static_cast<size_t>(affixIndex)).AffixContext;
  auto skill = slot.SkillContext ? slot.SkillContext->Skill : nullptr;
  if (equipped && equipped->Affix) {
    auto* affix = equipped->Affix.Get();
    if (skill) {
      skill->PreSkillStartBehaviour -= {affix, &AffixCore::PreSkillStartBehaviour};
      skill->OnSkillHitBehaviour -= {affix, &AffixCore::OnSkillHitBehaviour};
      skill->PostSkillEndBehaviour -= {affix, &AffixCore::PostSkillEndBehaviour};
    }
    engine::Destroy(affix->Owner());
  }
  equipped = affixContext;
  if (!equipped || !skill) return;
  auto* affix = equipped->Affix.Get();
  skill->PreSkillStartBehaviour += {affix, &AffixCore::PreSkillStartBehaviour};
  skill->OnSkillHitBehaviour += {affix, &AffixCore::OnSkillHitBehaviour};
  skill->PostSkillEndBehaviour += {affix, &AffixCore::PostSkillEndBehaviour};
}

void PlayerSequenceHandler::EquipBiElem(const Ref<BiElemConfig>& biElemConfig) {
  if (BiElemSlot && BiElemSlot->Skill) engine::Destroy(BiElemSlot->Skill->Owner());
  BiElemSlot = nullptr;
  if (!biElemConfig) return;
  BiElemSlot = std::make_shared<SkillContext>(_player->Fighter(), biElemConfig->BiElemPrefab().Load(), 0,
                                              SkillType::BiElem);
  BiElemSlot->InstantiateApplier();
}

bool PlayerSequenceHandler::HasPassive(const PassiveConfig& passive) const {
  return std::ranges::any_of(_passiveSlots, [&](const auto& held) { return held && *held == passive; });
}

void PlayerSequenceHandler::ApplyPassive(int index, Ref<PassiveConfig> passive) {
  RemovePassive(index);
  _passiveSlots[index] = passive;
  if (!passive->ApplyStatusOnFighter()) return;
  const auto& fighter = _player->Fighter();
  _appliedStatuses[index] = passive->Status().GetStatus(fighter);
  fighter->Statuses->ApplyStatus({.Caster = fighter, .Status = _appliedStatuses[index]});
}

void PlayerSequenceHandler::ApplyPassiveInFirstFreeSlot(Ref<PassiveConfig> passive) {
  for (int i = 0; i < std::ssize(_passiveSlots); ++i)
    if (!_passiveSlots[i]) return ApplyPassive(i, passive);
}

void PlayerSequenceHandler::RemovePassive(int index) {
  _passiveSlots[index] = nullptr;
  if (auto status = std::exchange(_appliedStatuses[index], nullptr))
    _player->Fighter()->Statuses->RemoveStatus(*status);
}

void PlayerSequenceHandler::RemovePassives() {
  for (int i = 0; i < std::ssize(_passiveSlots); ++i) RemovePassive(i);
}

}  // namespace game
