#include "game/player/player_sequence_handler.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include <algorithm>

#include "engine/crash_log.h"
#include "engine/log.h"
#include "engine/world.h"
#include "game/combat/runes/affix_core.h"
#include "game/combat/runes/bi_elem_skill_core.h"
#include "game/combat/runes/passive_config.h"
#include "game/combat/skills/player_skills_data_table.h"
#include "game/combat/statuses/status_core.h"
#include "game/core/collections.h"
#include "game/core/managers.h"
#include "game/core/tables/data_tables_manager.h"
#include "game/core/texts/string_extensions.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_skills_handler.h"
#include "game/fighters/fighter_statuses_handler.h"
#include "game/pets_and_trees/affixes_progression_controller.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "game/progression/character_progression_config.h"
#include "game/progression/guild_controller.h"
#include "game/progression/progression_manager.h"
#include "game/progression/schools_config.h"
#include "game/run/upgrades/run_bonus_controllers.h"
#include "game/run/upgrades/run_upgrade_categories.h"
#include "game/save/run_records.h"

namespace game {

namespace {
constexpr size_t RememberedSkills = 2;

// None for an empty place; told when the game doesn't know it any more.
template <class Table>
auto Restored(const Ref<Table>& table, const std::string& id, const char* kind) {
  auto found = IsBlank(id) || !table ? typename Table::Entry() : table->GetDataById(id);
  if (!found && !IsBlank(id)) engine::Log::Warning(fmt::format("The run had an unknown {}: {}", kind, id));
  return found;
}

void UnhookAll(const Ref<SkillCore>& skill) {
  if (!skill) return;
  skill->PreSkillStartBehaviour = {};
  skill->OnSkillHitBehaviour = {};
  skill->PostSkillEndBehaviour = {};
}

template <class Context>
std::string AnalyticsNameOf(const Context& context) {
  auto applier = context ? context->Applier() : nullptr;
  return applier ? applier->AnalyticsName() : "Empty";
}
}  // namespace

PlayerSequenceHandler::PlayerSequenceHandler(PlayerEntity& player) : _player(&player) {}

std::vector<SkillContextPtr>& PlayerSequenceHandler::FighterSkills() const {
  return _player->Fighter()->Skills->Skills;
}

void PlayerSequenceHandler::RememberDiscarded(const std::string& skillId) {
  RecentlyDiscardedSkills.push_back(skillId);
  if (RecentlyDiscardedSkills.size() > RememberedSkills) RecentlyDiscardedSkills.pop_front();
}

// Building.

void PlayerSequenceHandler::InitializeFromConfig(const PlayerInitialSequenceConfig& config,
                                                 bool equipSkills) {
  ClearSequence();
  const auto& fighter = _player->Fighter();
  for (const auto& slot : config.SkillSlots()) {
    int index = static_cast<int>(Skills.size());
    AddSkillSlot();
    if (equipSkills && slot.Skill.HasKey()) {
      auto skill =
          std::make_shared<SkillContext>(fighter, slot.Skill.Load(), slot.SkillLevel, SkillType::WeaponSkill);
      skill->InstantiateApplier();
      EquipSkill(index, skill);
    }
    for (int place = 0; place < std::ssize(slot.AffixSlots); ++place) {
      AddAffixSlot(index);
      const auto& authored = slot.AffixSlots[place];
      if (!authored.Affix) continue;
      auto affix = std::make_shared<AffixContext>(fighter, authored.Affix, authored.AffixLevel);
      affix->InstantiateApplier();
      EquipAffix(index, place, affix);
    }
  }
  if (config.BiElemConfig()) EquipBiElem(config.BiElemConfig());
  IsLoaded = true;
  WriteSequenceInCrashKey();
}

void PlayerSequenceHandler::InitializeFromSavedState(const SerializablePlayerSequenceState& saved,
                                                     bool equipSkills) {
  ClearSequence();
  const auto& fighter = _player->Fighter();
  const auto& tables = *Managers::DataTables;
  const auto& classSkills = Managers::Progression->Guild->CurrentCharacter()->InGameElements->ClassSkills;
  for (const auto& slot : saved.SerializableSkillSlots) {
    int index = static_cast<int>(Skills.size());
    AddSkillSlot();
    if (equipSkills)
      if (auto known = Restored(classSkills, slot.SkillId, "skill")) {
        auto skill = std::make_shared<SkillContext>(fighter, known, slot.SkillLevel, SkillType::WeaponSkill);
        skill->InstantiateApplier();
        EquipSkill(index, skill);
      }
    for (int place = 0; place < std::ssize(slot.AffixSlots); ++place) {
      AddAffixSlot(index);
      auto known = Restored(tables.Affixes.Load(), slot.AffixSlots[place].AffixId, "affix");
      if (!known) continue;
      auto affix = std::make_shared<AffixContext>(fighter, known, slot.AffixSlots[place].AffixLevel);
      affix->InstantiateApplier();
      EquipAffix(index, place, affix);
    }
  }
  for (size_t i = 0; i < std::min(saved.Passives.size(), _passiveSlots.size()); ++i)
    if (auto passive = Restored(tables.Passives.Load(), saved.Passives[i], "passive"))
      ApplyPassive(static_cast<int>(i), passive);
  if (!IsBlank(saved.BiElem))
    EquipBiElem(Managers::Player->PlayerBiElemConfigs()->GetBiElemConfig(saved.BiElem));
  IsLoaded = true;
  WriteSequenceInCrashKey();
}

void PlayerSequenceHandler::ClearSequence() {
  FighterSkills().clear();
  for (const auto& slot : Skills) {
    if (slot.SkillContext && slot.SkillContext->Skill) engine::Destroy(slot.SkillContext->Skill->Owner());
    for (const auto& place : slot.AffixSlots)
      if (place.AffixContext && place.AffixContext->Affix)
        engine::Destroy(place.AffixContext->Affix->Owner());
  }
  Skills.clear();
  RemovePassives();
  RecentlyDiscardedSkills.clear();
  UnequipBiElemSkill(true);
}

void PlayerSequenceHandler::AddSkillSlot() {
  Skills.emplace_back();
  FighterSkills().emplace_back();
}
void PlayerSequenceHandler::AddAffixSlot(int skillIndex) {
  if (skillIndex >= 0 && skillIndex < std::ssize(Skills)) Skills[skillIndex].AffixSlots.emplace_back();
}

// Skills.

void PlayerSequenceHandler::EquipSkill(int skillIndex, const SkillContextPtr& skillContext) {
  UnequipSkill(skillIndex, true);
  auto& slot = Skills.at(static_cast<size_t>(skillIndex));
  slot.SkillContext = FighterSkills().at(static_cast<size_t>(skillIndex)) = skillContext;
  // Statuses first: what they raise for a cast counts for its runes, too.
  _player->Fighter()->Skills->OnSkillEquipped.Invoke(skillContext);
  for (const auto& place : slot.AffixSlots)
    if (place.AffixContext) Hook(*skillContext->Skill, *place.AffixContext->Affix);
  UpdateSkillLevel(skillIndex);
  _player->UpdatePlayerSequenceIndex(0, false);
  WriteSequenceInCrashKey();
}

void PlayerSequenceHandler::UnequipSkill(int skillIndex, bool destroyObject) {
  auto& slot = Skills.at(static_cast<size_t>(skillIndex));
  auto old = std::exchange(slot.SkillContext, nullptr);
  if (!old) return;
  UnhookAll(old->Skill);
  _player->Fighter()->Skills->OnSkillUnequipped.Invoke(old);
  std::ranges::replace(FighterSkills(), old, SkillContextPtr());
  if (!old->Skill) return;
  RememberDiscarded(old->Skill->Id());
  if (destroyObject) engine::Destroy(old->Skill->Owner());
}

bool PlayerSequenceHandler::HasSkillSlotUpgrade(int skillIndex) const {
  return Contains(OnlyOfKind<RunBonusSkillSlotUpgradeController>(_player->CurrentRunBonuses), skillIndex,
                  &RunBonusSkillSlotUpgradeController::SkillIndex);
}

void PlayerSequenceHandler::UpdateSkillLevel(int skillIndex) {
  if (auto& skill = Skills.at(static_cast<size_t>(skillIndex)).SkillContext)
    skill->SetScalingLevel(HasSkillSlotUpgrade(skillIndex) ? 1 : 0);
}

void PlayerSequenceHandler::UpdateAffixLevel(int skillIndex, int affixIndex) {
  auto& affix =
      Skills.at(static_cast<size_t>(skillIndex)).AffixSlots.at(static_cast<size_t>(affixIndex)).AffixContext;
  if (!affix) return;
  bool isUpgraded = std::ranges::any_of(
      OnlyOfKind<RunBonusAffixSlotUpgradeController>(_player->CurrentRunBonuses),
      [&](auto* upgrade) { return upgrade->SkillIndex == skillIndex && upgrade->AffixIndex == affixIndex; });
  affix->SetScalingLevel(isUpgraded ? 1 : 0);
}

// Affixes.

void PlayerSequenceHandler::Hook(SkillCore& skill, AffixCore& affix) {
  skill.PreSkillStartBehaviour += {&affix, &AffixCore::PreSkillStartBehaviour};
  skill.OnSkillHitBehaviour += {&affix, &AffixCore::OnSkillHitBehaviour};
  skill.PostSkillEndBehaviour += {&affix, &AffixCore::PostSkillEndBehaviour};
}
void PlayerSequenceHandler::Unhook(SkillCore& skill, AffixCore& affix) {
  skill.PreSkillStartBehaviour -= {&affix, &AffixCore::PreSkillStartBehaviour};
  skill.OnSkillHitBehaviour -= {&affix, &AffixCore::OnSkillHitBehaviour};
  skill.PostSkillEndBehaviour -= {&affix, &AffixCore::PostSkillEndBehaviour};
}

void PlayerSequenceHandler::EquipAffix(int skillIndex, int affixIndex, const AffixContextPtr& affixContext) {
  UnequipAffix(skillIndex, affixIndex, true);
  Skills.at(static_cast<size_t>(skillIndex)).AffixSlots.at(static_cast<size_t>(affixIndex)).AffixContext =
      affixContext;
  if (affixContext) ApplyAffixEffectsToSkill(*affixContext, skillIndex);
  UpdateAffixLevel(skillIndex, affixIndex);
  _player->UpdatePlayerSequenceIndex(0, false);
  WriteSequenceInCrashKey();
}

void PlayerSequenceHandler::UnequipAffix(int skillIndex, int affixIndex, bool destroyObject) {
  auto& place = Skills.at(static_cast<size_t>(skillIndex)).AffixSlots.at(static_cast<size_t>(affixIndex));
  auto old = std::exchange(place.AffixContext, nullptr);
  if (!old || !old->Affix) return;
  RemoveAffixEffectsFromSkill(skillIndex, *old->Affix);
  if (destroyObject) engine::Destroy(old->Affix->Owner());
}

void PlayerSequenceHandler::ApplyAffixEffectsToSkill(const AffixContext& affixContext, int skillIndex) {
  const auto& skill = Skills.at(static_cast<size_t>(skillIndex)).SkillContext;
  if (skill && skill->Skill) Hook(*skill->Skill, *affixContext.Affix);
}
void PlayerSequenceHandler::RemoveAffixEffectsFromSkill(int skillIndex, AffixCore& affix) {
  const auto& skill = Skills.at(static_cast<size_t>(skillIndex)).SkillContext;
  if (skill && skill->Skill) Unhook(*skill->Skill, affix);
}

// Passives.

bool PlayerSequenceHandler::HasPassive(const PassiveConfig& passive) const {
  return std::ranges::any_of(_passiveSlots, [&](const auto& held) { return held && *held == passive; });
}
bool PlayerSequenceHandler::HasFreePassiveSlot() const {
  return std::ranges::any_of(_passiveSlots, [](const auto& held) { return !held; });
}

void PlayerSequenceHandler::ApplyPassive(int index, Ref<PassiveConfig> passive) {
  RemovePassive(index);
  _passiveSlots.at(static_cast<size_t>(index)) = passive;
  if (passive->ApplyStatusOnFighter()) {
    const auto& fighter = _player->Fighter();
    _appliedStatuses[index] = passive->Status().GetStatus(fighter);
    fighter->Statuses->ApplyStatus({.Caster = fighter, .Status = _appliedStatuses[index]});
  }
  WriteSequenceInCrashKey();
}

void PlayerSequenceHandler::ApplyPassiveInFirstFreeSlot(Ref<PassiveConfig> passive) {
  for (int i = 0; i < std::ssize(_passiveSlots); ++i)
    if (!_passiveSlots[i]) return ApplyPassive(i, passive);
}

void PlayerSequenceHandler::RemovePassive(int index) {
  _passiveSlots.at(static_cast<size_t>(index)) = nullptr;
  if (auto status = std::exchange(_appliedStatuses[index], nullptr))
    _player->Fighter()->Statuses->RemoveStatus(*status);
}

void PlayerSequenceHandler::RemovePassives() {
  for (int i = 0; i < std::ssize(_passiveSlots); ++i) RemovePassive(i);
}

// The skill of two schools.

void PlayerSequenceHandler::EquipBiElem(const SkillContextPtr& biElemContext) {
  UnequipBiElemSkill(true);
  BiElemSlot = biElemContext;
  _player->EquipBiElemSkill(biElemContext);
  WriteSequenceInCrashKey();
}

void PlayerSequenceHandler::EquipBiElem(const Ref<BiElemConfig>& biElemConfig) {
  SkillContextPtr context;
  if (biElemConfig) {
    context = std::make_shared<SkillContext>(_player->Fighter(), biElemConfig->BiElemPrefab().Load(), 0,
                                             SkillType::BiElem);
    context->InstantiateApplier();
  }
  EquipBiElem(context);
}

void PlayerSequenceHandler::UnequipBiElemSkill(bool destroyObject) {
  if (auto old = std::exchange(BiElemSlot, nullptr); old && old->Skill) {
    UnhookAll(old->Skill);
    if (destroyObject) engine::Destroy(old->Skill->Owner());
  }
  _player->EquipBiElemSkill(nullptr);
}

// What others ask.

std::vector<SkillContextPtr> PlayerSequenceHandler::GetEquippedSkills() const {
  std::vector<SkillContextPtr> skills;
  for (const auto& slot : Skills)
    if (slot.SkillContext) skills.push_back(slot.SkillContext);
  return skills;
}

std::vector<AffixContextPtr> PlayerSequenceHandler::GetEquippedAffixes() const {
  std::vector<AffixContextPtr> affixes;
  for (const auto& slot : Skills)
    for (const auto& place : slot.AffixSlots)
      if (place.AffixContext) affixes.push_back(place.AffixContext);
  return affixes;
}

std::vector<std::string> PlayerSequenceHandler::GetEquippedAffixesIds() const {
  std::vector<std::string> ids;
  for (const auto& affix : GetEquippedAffixes()) ids.push_back(affix->AffixConfig->Id());
  return ids;
}

bool PlayerSequenceHandler::HasPassiveOf(School school) const {
  return std::ranges::any_of(_passiveSlots,
                             [&](const auto& passive) { return passive && passive->School() == school; });
}

std::vector<Ref<AffixConfig>> PlayerSequenceHandler::AffixesToOffer() const {
  auto affixes = Managers::Progression->AffixesProgression->GetCurrentAvailableAffixes();
  std::erase_if(affixes,
                [worn = GetEquippedAffixesIds()](const auto& affix) { return Contains(worn, affix->Id()); });
  return affixes;
}

std::vector<School> PlayerSequenceHandler::PassiveSchoolsToOffer() const {
  auto schools = Managers::Progression->SchoolsConfig()->AvailableSchools();
  std::erase_if(schools, [this](School school) { return HasPassiveOf(school); });
  return schools;
}

SerializablePlayerSequenceState PlayerSequenceHandler::ToSerializable() const {
  SerializablePlayerSequenceState state;
  for (const auto& slot : Skills) {
    auto& saved = state.SerializableSkillSlots.emplace_back();
    if (slot.SkillContext) saved = {slot.SkillContext->Skill->Id(), slot.SkillContext->ScalingLevel(), {}};
    for (const auto& place : slot.AffixSlots) {
      auto& affix = saved.AffixSlots.emplace_back();
      if (place.AffixContext)
        affix = {place.AffixContext->AffixConfig->Id(), place.AffixContext->ScalingLevel()};
    }
  }
  for (const auto& passive : _passiveSlots) state.Passives.push_back(passive ? passive->Id() : "");
  if (BiElemSlot) state.BiElem = BiElemSlot->Skill->Id();
  return state;
}

// A name that can't be told must not keep the player from what he has chosen.
void PlayerSequenceHandler::WriteSequenceInCrashKey() const {
  engine::Guarded(_player.Get(), "describing the sequence", [this] {
    std::vector<std::string> slots, passives;
    for (const auto& slot : Skills) {
      std::vector<std::string> affixes;
      for (const auto& place : slot.AffixSlots) affixes.push_back(AnalyticsNameOf(place.AffixContext));
      slots.push_back(fmt::format("Skill {} with Affixes: {}", AnalyticsNameOf(slot.SkillContext),
                                  fmt::join(affixes, ", ")));
    }
    for (const auto& passive : _passiveSlots)
      passives.push_back(passive && !passive->AnalyticsName().empty() ? passive->AnalyticsName() : "Empty");
    engine::CrashLog::SetKey("Current sequence",
                             fmt::format("{} | Passives: {} BiElem: {}", fmt::join(slots, " | "),
                                         fmt::join(passives, ", "), AnalyticsNameOf(BiElemSlot)));
  });
}

}  // namespace game
