#include "game/ui/popups/notification_ui_handler.h"

#include "engine/animation/tween.h"
#include "engine/template.h"

namespace game {

using namespace engine;

REGISTER_TYPE(NotificationUiHandler);

void NotificationUiHandler::OnCreated() {
  _initialYPosition = LayoutRect::Of(Owner())->Position.y;
  StartRoutine(ShowNotifications());
}

Routine NotificationUiHandler::ShowNotifications() {
  constexpr float SlidingTime = 0.7f, ReadingTime = 2, ShownY = -50;
  auto slideTo = [](LayoutRect& rect, float y, Ease ease) {
    return TweenTo(rect, &LayoutRect::Position, Vec2{0, y}, SlidingTime, ease);
  };
  while (true) {
    if (_notificationQueue.empty()) co_await Until([this] { return !_notificationQueue.empty(); });
    _text->Text = std::move(_notificationQueue.front());
    _notificationQueue.pop();
    auto& rect = *LayoutRect::Of(Owner());
    slideTo(rect, ShownY, Ease::BackOut)
        .AppendPause(ReadingTime)
        .Append(slideTo(rect, _initialYPosition, Ease::BackIn))
        .OnRealTime();
    co_await Seconds(3.5);  // of game time: while the game is paused, the next one waits
    co_await NextFrame();
  }
}

}  // namespace game
