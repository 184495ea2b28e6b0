#include "game/app/cloud/cloud_saves.h"

#include "game/app/cloud/halcyon_services_manager.h"
#include "game/app/platform/platform_utilities.h"
#include "game/core/managers.h"

namespace game {

bool CloudSaves::IsSignedIn() const {
  return Managers::PlatformUtilities->IsAuthenticated() || Managers::HalcyonServices->IsAuthenticated();
}
engine::Routine CloudSaves::RefreshAuthenticationIfNeeded() {
  return Managers::HalcyonServices->RefreshAuthenticationIfNeeded();
}
void CloudSaves::Load(const std::string& name, std::function<void(RemoteSaveFile)> onLoaded) {
  Managers::PlatformUtilities->GetRemoteSaveFile(name, std::move(onLoaded));
}
void CloudSaves::Store(const std::string& name, Bytes data, engine::Duration playTime) {
  Managers::PlatformUtilities->WriteRemoteSaveFile(name, std::move(data), playTime);
}
void CloudSaves::Delete(const std::string& name) { Managers::HalcyonServices->DeleteRemoteSaveFile(name); }

}  // namespace game
