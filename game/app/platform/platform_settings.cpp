#include "game/app/platform/platform_settings.h"

#include <sstream>

#include "engine/enum_names.h"
#include "engine/errors.h"
#include "game/app/env.h"
#include "game/progression/inventory_item_config.h"

namespace game {

std::string PlatformSettings::Get(const char* key) const {
  return EnvUtils::Get(_platform + "_" + key).value_or("");
}

// The line names each event beside its token: "TutorialStart:a1b2c3 TutorialEnd:d4e5f6".
std::string PlatformSettings::TokenOf(AttributionEvents eventName) const {
  std::string name(engine::NameOf(eventName));
  if (name.empty()) throw engine::ArgumentOutOfRange("eventName", eventName);
  std::istringstream tokens(Get("ATTRIBUTION_EVENTS"));
  for (std::string token; tokens >> token;)
    if (token.starts_with(name + ":")) return token.substr(name.size() + 1);
  return "";
}

}  // namespace game
