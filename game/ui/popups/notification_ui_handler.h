#pragma once

#include <queue>
#include <string>

#include "engine/ui/label.h"
#include "game/core/engine_types.h"

namespace game {

// A banner that slides in from above, shows one text for a while and leaves again. Menus have that place for
// themselves: while one is open, it waits.
class NotificationUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _text)

  void AddNotificationToQueue(const std::string& text) { _notificationQueue.push(text); }

  void OnCreated() override;

 private:
  Ref<engine::Label> _text;
  std::queue<std::string> _notificationQueue;
  float _initialYPosition = 0;

  Routine ShowNotifications();
  void Slide();
  void PutAway();
};

}  // namespace game
