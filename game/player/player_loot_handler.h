#pragma once

#include <functional>
#include <memory>
#include <string>

#include "game/combat/effects/applier_context.h"

namespace game {

class IRunBonusController;
class PassiveConfig;
class SkillContext;

// Takes what the player gets during a run.
class PlayerLootHandler {
 public:
  virtual ~PlayerLootHandler() = default;

  // Into the in-run inventory, shown beside the player.
  virtual void ObtainInventoryItemWithLootIndicator(const std::string& itemId, int amount,
                                                    std::function<void()> onLootProcessed,
                                                    bool sendAnalyticsEvent,
                                                    const std::string& analyticsItemOrigin) = 0;

  virtual void EquipPassive(const Ref<PassiveConfig>& passive, std::function<void()> onLootProcessed) = 0;
  virtual void EquipBiElem(const std::shared_ptr<SkillContext>& biElem,
                           std::function<void()> onLootProcessed) = 0;
  // A skill or a rune, for which the player finds a place.
  virtual void ObtainCombatEffectsApplier(std::function<void()> onLootProcessed,
                                          const ContextPtr& applierContext) = 0;
  virtual void GrantRunBonus(const std::shared_ptr<IRunBonusController>& runBonus,
                             std::function<void()> onRunBonusGranted) = 0;
};

}  // namespace game
