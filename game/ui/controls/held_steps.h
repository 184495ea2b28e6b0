#pragma once

#include <functional>
#include <string>

#include "game/core/engine_types.h"
#include "game/ui/controls/action_hint.h"
#include "game/ui/controls/scheme_followers.h"

namespace game {

// A screen's two shortcuts to what stands before and after. It goes on for as long as one of them is held.
class HeldSteps : public SchemeFollower {
 public:
  AUTHORED(SchemeFollower, _previous, _next, _repeatDelay, _repeatInterval)

  std::function<bool(int direction)> Step;  // -1 or 1; says whether one can go on that way
  void Stop();

  void OnCreated() override;
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  ActionHint _previous, _next;
  float _repeatDelay = 0.4f, _repeatInterval = 0.1f;

  std::string _parentScreenName;
  Ref<engine::InputAction> _heldAction;
  engine::RoutineHandle _repeating;

  void OnPreviousAction(const engine::InputContext& context) { HearStep(context, -1); }
  void OnNextAction(const engine::InputContext& context) { HearStep(context, 1); }
  void HearStep(const engine::InputContext& context, int direction);
  Routine Repeat(int direction);
  void UpdateControlScheme(const std::string& currentControlScheme) override;
};

}  // namespace game
