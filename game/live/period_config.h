#pragma once

#include <string>

#include "engine/assets.h"
#include "engine/date_time.h"
#include "engine/text/localized_text.h"
#include "game/core/time/period.h"

namespace game {

// How texts call a period, and when it ends.
class PeriodConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, periodType, localizedName)

  game::PeriodType PeriodType() const { return periodType; }
  std::string LocalizedName() const { return localizedName.Text(); }
  bool WasBeforePeriodReset(engine::DateTime time) const;

 private:
  game::PeriodType periodType{};
  engine::LocalizedText localizedName;
};

}  // namespace game
