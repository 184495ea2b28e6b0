#pragma once

#include "engine/date_time.h"
#include "game/ui/popups/simple_popups.h"

namespace game {

class LuiButton;

// Asks which of two saves to go on with. Only a choice closes it, and nobody makes it by accident: whoever
// was in the middle of something has to pause first.
class SaveConflictPopup : public MessagePopup {
 public:
  AUTHORED(MessagePopup, localPlayTime, remotePlayTime, keepLocal, keepRemote)
  OPERATIONS(MessagePopup, OnKeepLocal, OnKeepRemote)

  static Ref<SaveConflictPopup> Open(engine::Duration localPlayTime, engine::Duration remotePlayTime,
                                     Action onKeepLocal, Action onKeepRemote);

  void Initialize(engine::Duration local, engine::Duration remote, Action onKeepLocal, Action onKeepRemote);
  void OnKeepLocal() { Answer(onKeepLocalCallback); }
  void OnKeepRemote() { Answer(onKeepRemoteCallback); }

  void OnEnabled() override;

 private:
  Ref<engine::Label> localPlayTime, remotePlayTime;
  Ref<LuiButton> keepLocal, keepRemote;  // which can't be pressed at first
  Action onKeepLocalCallback, onKeepRemoteCallback;
};

}  // namespace game
