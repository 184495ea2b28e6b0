#pragma once

#include <functional>
#include <queue>

#include "engine/component.h"
#include "game/core/engine_types.h"

namespace game {

// Popups that nobody has just asked for. They come one after the other, when the player has his hands free.
class PopupQueue : public engine::Component {
 public:
  AUTHORED(engine::Component)
  using Opener = std::function<void()>;

  void Add(Opener opener);
  void OpenNext() { _canOpenNext = true; }  // the last one is gone
  void Clear();

 private:
  std::queue<Opener> _openers;
  engine::RoutineHandle _handler;
  bool _canOpenNext = false;

  Routine OpenAll();
};

}  // namespace game
