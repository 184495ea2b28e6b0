#include "game/app/services/services.h"

#include "game/app/services/local_services.h"

namespace game {

Services::Services() {
  LocalServices::AddAds(*this);
  LocalServices::AddAnalytics(*this);
  LocalServices::AddCloud(*this);
  LocalServices::AddPhone(*this);
  LocalServices::AddStore(*this);
}

Services::~Services() = default;

}  // namespace game
