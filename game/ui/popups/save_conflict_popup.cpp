#include "game/ui/popups/save_conflict_popup.h"

#include <utility>

#include "engine/template.h"
#include "game/core/managers.h"
#include "game/core/time/time_utils.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/widgets/lui_button.h"

namespace game {

using namespace engine;

REGISTER_TYPE(SaveConflictPopup);

Ref<SaveConflictPopup> SaveConflictPopup::Open(Duration localPlayTime, Duration remotePlayTime,
                                               Action onKeepLocal, Action onKeepRemote) {
  auto& popup =
      Managers::GlobalUi->InstantiatePopup("Popup - SaveConflict").GetInChildren<SaveConflictPopup>();
  popup.Initialize(localPlayTime, remotePlayTime, std::move(onKeepLocal), std::move(onKeepRemote));
  return &popup;
}

void SaveConflictPopup::Initialize(Duration local, Duration remote, Action onKeepLocal, Action onKeepRemote) {
  localPlayTime->Text = TimeUtils::ToStringWithShortIndicators(local);
  remotePlayTime->Text = TimeUtils::ToStringWithShortIndicators(remote);
  onKeepLocalCallback = std::move(onKeepLocal);
  onKeepRemoteCallback = std::move(onKeepRemote);
}

void SaveConflictPopup::OnEnabled() { StartRoutine(LetChoose({keepLocal, keepRemote})); }

}  // namespace game
