#pragma once

#include <string>

#include "game/app/platform/platform_utilities.h"

namespace game {

// What the build carries for one kind of phone, in lines of game.env that begin with its name.
class PlatformSettings {
 public:
  explicit PlatformSettings(std::string platform) : _platform(std::move(platform)) {}

  std::string AttributionAppToken() const { return Get("ATTRIBUTION_APP_TOKEN"); }
  std::string AdUnitID() const { return Get("AD_UNIT_ID"); }
  std::string StorePage() const { return Get("STORE_PAGE"); }
  std::string TokenOf(AttributionEvents eventName) const;

 private:
  std::string _platform;
  std::string Get(const char* key) const;  // empty when the build has none
};

}  // namespace game
