#pragma once

#include "game/app/services/services.h"

// Who stands in for each outside service on a desktop: see StandIn.

namespace game::LocalServices {

void AddAds(Services& services);
void AddAnalytics(Services& services);
void AddCloud(Services& services);
void AddPhone(Services& services);
void AddStore(Services& services);

}  // namespace game::LocalServices
