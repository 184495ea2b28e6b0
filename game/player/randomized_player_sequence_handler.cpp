#include "game/player/randomized_player_sequence_handler.h"

#include <algorithm>

#include "engine/world.h"
#include "game/combat/runes/affix_core.h"
#include "game/combat/skills/skill_core.h"
#include "game/core/chance/random_picks.h"
#include "game/core/managers.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_skills_handler.h"
#include "game/player/player_entity.h"
#include "game/progression/guild_controller.h"
#include "game/progression/progression_manager.h"
#include "game/save/run_records.h"

namespace game {

template <class Call>
void RandomizedPlayerSequenceHandler::ForEachSkillOf(int skillIndex, const Call& call) {
  if (skillIndex < 0 || skillIndex >= std::ssize(RandomSkillContexts)) return;
  for (const auto& context : RandomSkillContexts[skillIndex])
    if (context->Skill) call(*context);
}

void RandomizedPlayerSequenceHandler::InitializeFromConfig(const PlayerInitialSequenceConfig& config, bool) {
  PlayerSequenceHandler::InitializeFromConfig(config, false);
  GenerateSkillContextsForSlots();
}
void RandomizedPlayerSequenceHandler::InitializeFromSavedState(const SerializablePlayerSequenceState& saved,
                                                               bool) {
  PlayerSequenceHandler::InitializeFromSavedState(saved, true);
  GenerateSkillContextsForSlots();
}

// What stands somewhere by chance isn't worth keeping.
SerializablePlayerSequenceState RandomizedPlayerSequenceHandler::ToSerializable() const {
  auto state = PlayerSequenceHandler::ToSerializable();
  for (size_t slot = 0; slot < RandomSkillContexts.size(); ++slot)
    if (RandomSkillContexts[slot].size() > 1) state.SerializableSkillSlots[slot].SkillId.clear();
  return state;
}

void RandomizedPlayerSequenceHandler::ClearSequence() {
  for (auto& slot : Skills) slot.SkillContext = nullptr;  // they are in the pools
  PlayerSequenceHandler::ClearSequence();
  for (int slot = 0; slot < std::ssize(RandomSkillContexts); ++slot)
    ForEachSkillOf(slot, [](const SkillContext& skill) { engine::Destroy(skill.Skill->Owner()); });
  RandomSkillContexts.clear();
}

void RandomizedPlayerSequenceHandler::GenerateSkillContextsForSlots() {
  RandomSkillContexts.assign(Skills.size(), {});
  const auto& fighter = _player->Fighter();
  for (int slot = 0; slot < std::ssize(Skills); ++slot) {
    auto add = [&](const SkillContextPtr& context) {
      RandomSkillContexts[slot].push_back(context);
      for (const auto& place : Skills[slot].AffixSlots)
        if (place.AffixContext) Hook(*context->Skill, *place.AffixContext->Affix);
    };
    if (const auto& chosen = Skills[slot].SkillContext) {
      add(chosen);
    } else {
      for (const auto& skill : Managers::Progression->Guild->CurrentCharacter()->LootableSkills) {
        auto context = std::make_shared<SkillContext>(fighter, skill, 0, SkillType::WeaponSkill);
        context->InstantiateApplier();
        fighter->Skills->OnSkillEquipped.Invoke(context);
        add(context);
      }
    }
    UpdateSkillLevel(slot);
    EquipRandomSkillInSlot(slot);
  }
  ListFighterSkills();
}

void RandomizedPlayerSequenceHandler::ListFighterSkills() {
  auto& skills = FighterSkills();
  skills.clear();
  for (const auto& pool : RandomSkillContexts) skills.insert(skills.end(), pool.begin(), pool.end());
}

void RandomizedPlayerSequenceHandler::EquipRandomSkillInSlot(int slotIndex) {
  if (slotIndex < 0 || slotIndex >= std::ssize(RandomSkillContexts)) return;
  auto& pool = RandomSkillContexts[slotIndex];
  std::erase_if(pool, [](const auto& context) { return !context->Skill; });  // taken out meanwhile
  if (auto skill = RandomElement(pool)) Skills[slotIndex].SkillContext = skill;
}

void RandomizedPlayerSequenceHandler::EquipSkill(int skillIndex, const SkillContextPtr& skillContext) {
  if (RandomSkillContexts.empty()) return PlayerSequenceHandler::EquipSkill(skillIndex, skillContext);
  auto old = std::exchange(RandomSkillContexts.at(static_cast<size_t>(skillIndex)), {skillContext});
  PlayerSequenceHandler::EquipSkill(skillIndex, skillContext);
  for (const auto& context : old)
    if (context != skillContext && context->Skill) engine::Destroy(context->Skill->Owner());
  ListFighterSkills();
}

void RandomizedPlayerSequenceHandler::ApplyAffixEffectsToSkill(const AffixContext& affixContext,
                                                               int skillIndex) {
  ForEachSkillOf(skillIndex, [&](const SkillContext& skill) { Hook(*skill.Skill, *affixContext.Affix); });
}
void RandomizedPlayerSequenceHandler::RemoveAffixEffectsFromSkill(int skillIndex, AffixCore& affix) {
  ForEachSkillOf(skillIndex, [&](const SkillContext& skill) { Unhook(*skill.Skill, affix); });
}

void RandomizedPlayerSequenceHandler::UpdateSkillLevel(int skillIndex) {
  int level = HasSkillSlotUpgrade(skillIndex) ? 1 : 0;
  ForEachSkillOf(skillIndex, [&](SkillContext& skill) { skill.SetScalingLevel(level); });
}

void RandomizedPlayerSequenceHandler::OnCurrentSequenceIndexUpdated(int oldSequenceIndex,
                                                                    int newSequenceIndex) {
  if (oldSequenceIndex != newSequenceIndex) EquipRandomSkillInSlot(oldSequenceIndex);
}

}  // namespace game
