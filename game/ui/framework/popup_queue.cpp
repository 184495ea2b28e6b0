#include "game/ui/framework/popup_queue.h"

#include <utility>

#include "engine/template.h"
#include "engine/world.h"
#include "game/core/managers.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/inputs_hold.h"
#include "game/ui/framework/lui_popup.h"

namespace game {

using namespace engine;

REGISTER_TYPE(PopupQueue);

void PopupQueue::Add(Opener opener) {
  _openers.push(std::move(opener));
  if (_handler.expired()) _handler = StartRoutine(OpenAll());
}

void PopupQueue::Clear() { _openers = {}; }

Routine PopupQueue::OpenAll() {
  constexpr double Pause = 0.75;
  auto& ui = Get<GlobalUiManager>();
  while (!_openers.empty()) {
    do {
      while (!ui.HasPlayerHandsFree()) co_await NextFrame();
      co_await Seconds(Pause);
    } while (!ui.HasPlayerHandsFree());
    if (_openers.empty()) break;  // another save was loaded meanwhile
    auto open = std::move(_openers.front());
    _openers.pop();
    _canOpenNext = false;
    Guarded(this, "a queued popup", open);
    if (auto* popup = ui.TopPopup()) {
      popup->OnPopupClosedCallback += {this, &PopupQueue::OpenNext};
      constexpr double Surprise = 0.5;
      InputsHold deaf(UiInputsState::NoInputs);  // whoever presses now means what was there before
      co_await RealSeconds(Surprise);
    } else {
      _canOpenNext = true;
    }
    co_await Until([this] { return _canOpenNext; });
  }
  _handler.reset();
}

}  // namespace game
