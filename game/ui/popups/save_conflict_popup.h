#pragma once

#include "engine/date_time.h"
#include "game/ui/popups/simple_popups.h"

namespace game {

// Asks which of two saves to go on with. Only a choice closes it.
class SaveConflictPopup : public MessagePopup {
 public:
  AUTHORED(MessagePopup, localPlayTime, remotePlayTime)
  OPERATIONS(MessagePopup, OnKeepLocal, OnKeepRemote)

  static Ref<SaveConflictPopup> Open(engine::Duration localPlayTime, engine::Duration remotePlayTime,
                                     Action onKeepLocal, Action onKeepRemote);

  void Initialize(engine::Duration local, engine::Duration remote, Action onKeepLocal, Action onKeepRemote);
  void OnKeepLocal() { Answer(onKeepLocalCallback); }
  void OnKeepRemote() { Answer(onKeepRemoteCallback); }

 private:
  Ref<engine::Label> localPlayTime, remotePlayTime;
  Action onKeepLocalCallback, onKeepRemoteCallback;
};

}  // namespace game
