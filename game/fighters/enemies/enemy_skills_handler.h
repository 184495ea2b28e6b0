#pragma once

#include <vector>

#include "engine/component.h"
#include "game/combat/skills/skill_core.h"

namespace game {

// How an enemy uses one of its skills.
struct EnemySkillData {
  AUTHORED(engine::None, Skill, DelayAfterCast, CastMultipleTimes, CastAmount, School, MinCooldown,
           MaxCooldown, PreventCooldownReduction, HasGlobalCooldown, SameCooldownIfInterrupted)

  Ref<SkillCore> Skill;
  float DelayAfterCast = 0.5f;
  bool CastMultipleTimes = false;
  int CastAmount = 1;
  game::School School = game::School::None;  // boss fights allow some schools and forbid others
  float MinCooldown = 0, MaxCooldown = 0;
  bool PreventCooldownReduction = false;
  bool HasGlobalCooldown = false;  // waits when another skill was used
  bool SameCooldownIfInterrupted = false;

  double ReadyAt = 0;  // in game time
  float RemainingCooldown() const { return static_cast<float>(ReadyAt - engine::GameClock.now); }
  bool IsReady() const { return RemainingCooldown() < 0; }
};

// The skills that an enemy's mind chooses from, and when each may be used again.
class EnemySkillsHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, MinStartCooldown, MaxStartCooldown, GlobalCooldown, SkillsData)

  float MinStartCooldown = 0, MaxStartCooldown = 0, GlobalCooldown = 0;
  std::vector<EnemySkillData> SkillsData;
  float CooldownReduction = 1;  // a factor

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

  void StartFight();  // all can be used, after their first cooldowns
  const EnemySkillData* GetSkillData(const Ref<SkillCore>& skill) const;

  // Each gives none when there is none.
  Ref<SkillCore> SelectReadyUsableSkill() const;           // that can be cast now
  Ref<SkillCore> SelectInRangeUsableSkill() const;         // that would reach somebody
  Ref<SkillCore> SelectClosestInRangeUsableSkill() const;  // ready, and fits the distance to the player best
  Ref<SkillCore> SelectLowestCdUsableSkill() const;

  void StartCooldown(const Ref<SkillCore>& skill, bool wasInterrupted);
  void MakeAllSkillsUsable();
  void RestrictSkillsBySchools(const std::vector<School>& schools);
  void SetSkillsCooldown(const std::vector<School>& schools, float cooldown);

 private:
  std::vector<size_t> _usableSkillsData;  // indices

  template <class Condition>
  Ref<SkillCore> SelectAny(const Condition& condition) const;
  float Reduced(const EnemySkillData& data, float cooldown) const {
    return data.PreventCooldownReduction ? cooldown : cooldown * CooldownReduction;
  }
};

}  // namespace game
