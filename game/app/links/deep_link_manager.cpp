#include "game/app/links/deep_link_manager.h"

#include <algorithm>
#include <cctype>

#include "engine/template.h"
#include "engine/world.h"
#include "game/app/services/phone_services.h"
#include "game/app/services/services.h"
#include "game/core/managers.h"
#include "game/core/settings_manager.h"

namespace game {

using namespace engine;

REGISTER_TYPE(DeepLinkManager);

namespace {

Ref<DeepLinkManager> Only;

// "scheme://somebody@host:80/path": empty for what is no such link.
std::string HostOf(const std::string& url) {
  size_t start = url.find("://");
  if (start == url.npos) return "";
  auto host = url.substr(start + 3, url.find_first_of("/?#\\", start + 3) - start - 3);
  host.erase(0, host.rfind('@') + 1);
  host.erase(std::min(host.find(':'), host.size()));
  std::ranges::transform(host, host.begin(), [](unsigned char letter) { return std::tolower(letter); });
  return host;
}

}  // namespace

DeepLinkManager& DeepLinkManager::Instance() {
  return Only ? *Only : World::Current().Add("DeepLinks").Add<DeepLinkManager>();
}

void DeepLinkManager::OnCreated() {
  Only = this;
  Owner().SurviveSceneChanges();
}

void DeepLinkManager::HandleDeepLink() {
  auto& links = *Services::Current().Links;
  links.Opened += {this, &DeepLinkManager::OnDeepLinkActivated};
  if (auto link = links.LaunchLink(); !link.empty()) OnDeepLinkActivated(link);
}

void DeepLinkManager::OnDeepLinkActivated(const std::string& url) {
  auto host = HostOf(url);
  if (host == "pet-update") SettingsManager::SetHasSeenWhatsNewPopup("4.0.0", false);
  if (host == "winter-event") SettingsManager::SetHasSeenWhatsNewPopup("WinterEvent", false);
  if (host == "wnp") Managers::Settings->SetHasSeenLatestWhatsNewPopup(false);
}

}  // namespace game
