#pragma once

#include <vector>

#include "engine/drawing/sprite.h"

namespace game {
class ColorThemes;
class ReaperSoulSpawnConfig;
enum class AttributeTypeBaseEnum;
enum class School;
}  // namespace game

// Numbers, colours and icons that the whole game shares.
namespace game::Constants {

// No rule reads these two: how enemies' health grows is listed in the blueprint of a run.
constexpr float ENEMY_HP_PERCENTAGE_BASE_INCREASE = 40;
constexpr float ENEMY_HP_PERCENTAGE_DECAY_PER_LEVEL = 3;

constexpr int ENEMY_VERY_SMALL_DAMAGE = 14;
constexpr int ENEMY_SMALL_DAMAGE = 17;
constexpr int ENEMY_MEDIUM_DAMAGE = 20;
constexpr int ENEMY_LARGE_DAMAGE = 23;
constexpr int ENEMY_HUGE_DAMAGE = 35;
constexpr int ENEMY_GIGANTIC_DAMAGE = 50;
constexpr float PLAYER_SKILL_DAMAGE_PERCENTAGE_INCREASE_PER_LEVEL = 30;
constexpr float PLAYER_AFFIX_DAMAGE_PERCENTAGE_INCREASE_PER_LEVEL = 30;
constexpr float PLAYER_SKILL_SCALING_AFFIX_PERCENTAGE_INCREASE_PER_LEVEL = 10;
constexpr float PET_FLAT_INCREASE_PER_LEVEL = 16.666666f;

constexpr int MAX_AFFIX_SLOTS = 3;  // of one skill

int UpgradeCost(int index);  // stays at its last step

const game::ColorThemes& ColorThemes();
const game::ReaperSoulSpawnConfig& ReaperSoulSpawnConfig();

// Icons; empty, with a line in the log, when there is none.
using Icon = engine::Ref<engine::Sprite>;
Icon UiSchoolIconColor(School school);
Icon UiSchoolIconWhite(School school);
Icon InGameSchoolIcon(School school);
Icon UiSphereSchoolIcon(School school);
Icon UiAttributeIconColor(AttributeTypeBaseEnum attribute);  // of its school, when it has one
Icon UiAttributeIconWhite(AttributeTypeBaseEnum attribute);

School AttributeLinkedSchool(AttributeTypeBaseEnum attribute);  // None for most
// The schools stand in a ring. Id 0 is the school itself, then come its neighbours in turn: one step forward,
// one back, two forward ...
School GetLinkedSchool(School school, int id);
std::vector<School> GetLinkedSchools(School school);  // the one before it and the one after it

}  // namespace game::Constants
