#include "game/app/platform/ios_utilities.h"

#include "engine/crash_log.h"
#include "game/app/app_version.h"
#include "game/app/cloud/halcyon_services_manager.h"
#include "game/app/platform/update_game_popup.h"
#include "game/app/services/analytics_services.h"
#include "game/app/services/phone_services.h"
#include "game/app/services/services.h"
#include "game/core/managers.h"

namespace game {

Routine IosUtilities::Authenticate() {
  engine::CrashLog::Note("Platform game services not initialized");
  co_return;
}

Routine IosUtilities::CheckForUpdates() {
  const auto& remote = *Services::Current().RemoteConfiguration;
  bool isOffered = IsAppOlderThan(remote.Text("latest_game_version"));
  bool isRequired = IsAppOlderThan(remote.Text("min_required_game_version"));
  if (!isOffered) co_return;
  auto openStore = [page = _settings.StorePage(), isRequired](const UpdateGamePopup::Action& end) {
    Services::Current().Links->Open(page);
    if (!isRequired) end();
  };
  co_await UpdateGamePopup::Ask(openStore, !isRequired);
}

bool IosUtilities::HasCloudSavesEnabled() const { return Managers::HalcyonServices->IsAuthenticated(); }

void IosUtilities::GetRemoteSaveFile(const std::string& name, std::function<void(RemoteSaveFile)> onLoaded) {
  Managers::HalcyonServices->GetRemoteSaveFile(name, std::move(onLoaded));
}
void IosUtilities::WriteRemoteSaveFile(const std::string& name, Bytes data, engine::Duration playTime) {
  Managers::HalcyonServices->WriteRemoteSaveFile(name, std::move(data), playTime);
}

}  // namespace game
