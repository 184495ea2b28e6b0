#include "game/progression/gear_capsule_config.h"

#include <fmt/format.h>

#include <cmath>

#include "engine/template.h"
#include "game/core/managers.h"
#include "game/core/time/time_utils.h"
#include "game/progression/gear_configs.h"
#include "game/progression/progression_manager.h"
#include "game/progression/unlockable_mechanic_config.h"

namespace game {

using engine::FunctionRef;

REGISTER_TYPE(GearCapsuleConfig);

bool GearCapsuleConfig::CanBeOpenedWithAd() const {
  if (!_unlockAdOpeningUmc || !_unlockAdOpeningUmc->IsUnlocked()) return false;
  const auto* item = Managers::Progression->Inventory->Find(_adOpeningTracker->Id());
  const auto* lastOpening = dynamic_cast<const InventoryItemTrackerController*>(item);
  if (!lastOpening) return true;
  switch (_adOpeningPeriod) {
    case PeriodType::Daily:
      return TimeUtils::WasBeforeDailyReset(lastOpening->ObtainingTime());
    case PeriodType::Weekly:
      return TimeUtils::WasBeforeWeeklyReset(lastOpening->ObtainingTime());
    default:
      throw engine::ArgumentOutOfRange("_adOpeningPeriod", _adOpeningPeriod);
  }
}

// The player is told them as percentages.
void GearCapsuleConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (!_capsuleGearRarityLootPool) return;
  float sum = 0;
  for (const auto& slot : _capsuleGearRarityLootPool->Lootables()) sum += slot.LootProbability;
  if (std::abs(sum - 100) > 0.01f) tell(fmt::format("its chances add up to {}, not to 100", sum));
}

}  // namespace game
