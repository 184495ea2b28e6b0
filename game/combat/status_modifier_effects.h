#pragma once

#include "game/combat/status_behaviour.h"

// Effects that change a fighter for as long as the status lasts.

namespace game {

class AddActionBlockerStatusEffect : public StatusEffect {
 public:
  AUTHORED(StatusEffect, _actionBlockers)

  void ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                   const OriginPtr& origin) override;
  void EndEffect(Ref<FighterEntity> target, const StatusContextPtr& status, const OriginPtr& origin) override;

 private:
  std::vector<FighterActionType> _actionBlockers;
  std::vector<Ref<FighterEntity>> _blocked;  // once for each application
};

}  // namespace game
