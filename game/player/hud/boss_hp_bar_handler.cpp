#include "game/player/hud/boss_hp_bar_handler.h"

#include <algorithm>

#include "engine/template.h"
#include "game/core/managers.h"
#include "game/fighters/enemies/enemy_entity.h"
#include "game/fighters/feedback/fighter_health_bar_handler.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/fighters/fighter_entity.h"

namespace game {

REGISTER_TYPE(BossHpBarHandler);

void BossHpBarHandler::OnUpdate() {
  const auto& fighters = Managers::Fighters->Fighters();
  auto boss = std::ranges::find_if(fighters, [](const Ref<FighterEntity>& fighter) {
    auto* enemy = fighter->Find<EnemyEntity>();
    return enemy && enemy->IsBoss() && fighter->HpBar && fighter->HpBar->Owner().IsActive();
  });
  _bar->SetActive(boss != fighters.end());
  if (boss != fighters.end())
    _hpBar->FillAmount = (*boss)->Attributes.GetCurrentAmountPercentage(AttributeType::Hp);
}

}  // namespace game
