#include "tests/game/core/test_run.h"

#include "engine/enum_names.h"
#include "engine/template.h"
#include "game/combat/fighters_manager.h"
#include "game/core/managers.h"

namespace game {

REGISTER_TYPE(TestRun);

void TestRun::OnCreated() { Managers::Run = this; }

float TestRun::GetScaledEnemyHp(float baseHp, int level) const {
  return FightersManager::GetScaledEnemyHp({0, 40, 80}, 30, baseHp, level);
}

void TestRun::CountDamageToPlayer(const std::string& enemy, int damage) {
  Counted.push_back(fmt::format("{} dealt {}", enemy, damage));
}

void TestRun::CountDamageByPlayer(const std::string& source, DamageSourceType type, int damage) {
  Counted.push_back(fmt::format("{} {} dealt {}", engine::NameOf(type), source, damage));
}

}  // namespace game
