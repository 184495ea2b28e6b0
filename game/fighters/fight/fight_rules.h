#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "game/combat/statuses/status_picker.h"
#include "game/fighters/enemies/enemy_types.h"
#include "game/fighters/fighter_attributes_handler.h"
#include "game/fighters/fighter_statuses_handler.h"

namespace game {
class EnemyEntity;
}

// What a run changes of its fights, and what it hears of them. Outside of runs nothing is changed. Fights
// know no more of runs than this: the answers stand in game/run/fight_rules.cpp.
namespace game::FightRules {

bool IsInRun();
int EnemiesLevel();
int DifficultyAscensionLevel();
int RewardsAscensionLevel();
FighterAttributesHandler::Bonuses AscensionBonuses(EnemyShieldCategory category, int ascensionLevel);
float CooldownFactor(int ascensionLevel);  // of enemies
float GetScaledEnemyHp(float baseHp, int level);
std::optional<int> OverriddenEnemyDamage();
bool PreventsDeath();  // of the player
bool IsInFirstRoomOfSubArea();
School MajorSchool(School otherwise);
std::vector<School> AvailableSchools();

std::vector<StatusPicker> StatusesOfWaves();
void GiveStatusesOfAllEnemies(FighterEntity& enemy);
// Every enemy that comes has it from now on, as long as somebody holds what is returned.
std::shared_ptr<void> AddStatusOfAllEnemies(const Ref<StatusCore>& status, int scalingLevel, int stacks);

void CountDamage(const FighterIdentity& dealer, const FighterEntity& target, const ContextPtr& context,
                 int damage);
void CountStatusStacks(const StatusApplication& application);
void CountKill(const EnemyEntity& enemy);

}  // namespace game::FightRules
