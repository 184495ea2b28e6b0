#include "game/fighters/enemies/enemy_skills_handler.h"

#include <algorithm>

#include "engine/template.h"
#include "game/core/chance/random_picks.h"
#include "game/core/collections.h"
#include "game/fighters/fighter_animations_handler.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/player_fighter.h"

namespace game {

using namespace engine;

REGISTER_TYPE(EnemySkillsHandler, FighterEntity);

namespace {
constexpr float MinInterruptedCooldown = 1, MaxInterruptedCooldown = 1.75f;

// How well a skill's range fits the distance: the lower the better.
float Misfit(const SkillCore& skill, float distance) {
  if (skill.MinDistanceToTarget > 0 && distance < skill.MinDistanceToTarget)
    return skill.MinDistanceToTarget - distance;
  if (skill.MaxDistanceToTarget > 0 && distance < skill.MaxDistanceToTarget)
    return distance - skill.MaxDistanceToTarget;
  return 0;
}
}  // namespace

void EnemySkillsHandler::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  auto* animations = Owner().FindInChildren<FighterAnimationsHandler>();
  auto body = animations ? animations->BodyController() : nullptr;
  for (const auto& data : SkillsData) {
    if (!data.Skill) return tell("one of its skills is missing");
    if (body) data.Skill->CheckItsClip(*body, tell);
    if (data.MinCooldown > data.MaxCooldown)
      tell(fmt::format("{}: MinCooldown lies above MaxCooldown", data.Skill->Id()));
  }
}

void EnemySkillsHandler::StartFight() {
  MakeAllSkillsUsable();
  for (auto& data : SkillsData)
    data.ReadyAt = MaxStartCooldown > 0 ? GameClock.now + RandomRange(MinStartCooldown * CooldownReduction,
                                                                      MaxStartCooldown * CooldownReduction)
                                        : 0;
}

const EnemySkillData* EnemySkillsHandler::GetSkillData(const Ref<SkillCore>& skill) const {
  auto found = std::ranges::find(SkillsData, skill, &EnemySkillData::Skill);
  return skill && found != SkillsData.end() ? &*found : nullptr;
}

template <class Condition>
Ref<SkillCore> EnemySkillsHandler::SelectAny(const Condition& condition) const {
  std::vector<Ref<SkillCore>> possible;
  for (size_t index : _usableSkillsData)
    if (condition(SkillsData[index])) possible.push_back(SkillsData[index].Skill);
  return RandomElement(possible);
}

Ref<SkillCore> EnemySkillsHandler::SelectReadyUsableSkill() const {
  return SelectAny([](const EnemySkillData& data) { return data.IsReady() && data.Skill->CanBeUsed(); });
}

Ref<SkillCore> EnemySkillsHandler::SelectInRangeUsableSkill() const {
  Vec2 facing = Get<FighterEntity>().Facing();
  return SelectAny(
      [&](const EnemySkillData& data) { return static_cast<bool>(data.Skill->TryGetTarget(facing)); });
}

Ref<SkillCore> EnemySkillsHandler::SelectClosestInRangeUsableSkill() const {
  auto player = CurrentPlayerFighter();
  float distance = Distance(Owner().Position(), player->Owner().Position());
  const EnemySkillData* best = nullptr;
  for (size_t index : _usableSkillsData) {
    const auto& data = SkillsData[index];
    if (data.IsReady() && (!best || Misfit(*data.Skill, distance) < Misfit(*best->Skill, distance)))
      best = &data;
  }
  return best ? best->Skill : nullptr;
}

Ref<SkillCore> EnemySkillsHandler::SelectLowestCdUsableSkill() const {
  auto order = Shuffled(_usableSkillsData);
  auto lowest = std::ranges::min_element(order, {}, [&](size_t index) { return SkillsData[index].ReadyAt; });
  return lowest == order.end() ? nullptr : SkillsData[*lowest].Skill;
}

void EnemySkillsHandler::StartCooldown(const Ref<SkillCore>& skill, bool wasInterrupted) {
  const auto* used = GetSkillData(skill);
  if (!used) return;
  for (auto& data : SkillsData) {
    if (&data == used) {
      float cooldown = wasInterrupted ? RandomRange(MinInterruptedCooldown, MaxInterruptedCooldown)
                                      : RandomRange(data.MinCooldown, data.MaxCooldown);
      data.ReadyAt = GameClock.now + Reduced(data, cooldown);
    } else if (data.HasGlobalCooldown && data.RemainingCooldown() < GlobalCooldown) {
      data.ReadyAt = GameClock.now + Reduced(data, GlobalCooldown);
    }
  }
}

void EnemySkillsHandler::MakeAllSkillsUsable() {
  _usableSkillsData.clear();
  for (size_t i = 0; i < SkillsData.size(); ++i) _usableSkillsData.push_back(i);
}

void EnemySkillsHandler::RestrictSkillsBySchools(const std::vector<School>& schools) {
  MakeAllSkillsUsable();
  std::erase_if(_usableSkillsData,
                [&](size_t index) { return !Contains(schools, SkillsData[index].School); });
}

void EnemySkillsHandler::SetSkillsCooldown(const std::vector<School>& schools, float cooldown) {
  for (auto& data : SkillsData)
    if (Contains(schools, data.School)) data.ReadyAt = GameClock.now + cooldown;
}

}  // namespace game
