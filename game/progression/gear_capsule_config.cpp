#include "game/progression/gear_capsule_config.h"

#include "engine/template.h"
#include "game/core/managers.h"
#include "game/core/time/time_utils.h"
#include "game/progression/gear_configs.h"
#include "game/progression/progression_manager.h"
#include "game/progression/unlockable_mechanic_config.h"

namespace game {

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

}  // namespace game
