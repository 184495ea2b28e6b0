#include "game/ui/popups/notification_ui_handler.h"

#include "engine/animation/tween.h"
#include "engine/template.h"
#include "game/core/managers.h"
#include "game/ui/framework/global_ui_manager.h"

namespace game {

using namespace engine;

REGISTER_TYPE(NotificationUiHandler);

void NotificationUiHandler::OnCreated() {
  _initialYPosition = LayoutRect::Of(Owner())->Position.y;
  StartRoutine(ShowNotifications());
}

Routine NotificationUiHandler::ShowNotifications() {
  auto isMenuOpen = [] { return Managers::GlobalUi->IsMenuOpen(); };
  while (true) {
    co_await Until([&] { return !_notificationQueue.empty() && !isMenuOpen(); });
    _text->Text = _notificationQueue.front();
    Slide();
    constexpr double Time = 3.5, ReadAfter = 2;
    double shown = GameClock.now;
    co_await UntilOrSeconds(isMenuOpen, Time);
    if (isMenuOpen()) PutAway();
    if (GameClock.now - shown >= ReadAfter) _notificationQueue.pop();  // else it comes again after the menu
    co_await NextFrame();
  }
}

void NotificationUiHandler::Slide() {
  constexpr float SlidingTime = 0.7f, ReadingTime = 2, ShownY = -50;
  auto& rect = *LayoutRect::Of(Owner());
  auto slideTo = [&](float y, Ease ease) {
    return TweenTo(rect, &LayoutRect::Position, Vec2{0, y}, SlidingTime, ease);
  };
  slideTo(ShownY, Ease::BackOut)
      .AppendPause(ReadingTime)
      .Append(slideTo(_initialYPosition, Ease::BackIn))
      .OnRealTime();
}

void NotificationUiHandler::PutAway() {
  auto& rect = *LayoutRect::Of(Owner());
  KillTweens(rect);
  rect.Position.y = _initialYPosition;
}

}  // namespace game
