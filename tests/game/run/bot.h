#pragma once

#include <cstdint>
#include <map>
#include <random>
#include <string>
#include <vector>

#include "engine/navigation/nav_agent.h"
#include "game/core/engine_types.h"

namespace game {

class ActionButtonInteractable;

// Plays with a gamepad and a finger, like somebody who has never seen the game and doesn't read: strikes at
// whoever is nearest, runs into bombs, takes what stands about and then any door, and taps whatever can be
// tapped.
class Bot {
 public:
  explicit Bot(uint32_t seed) : _dice(seed) {}

  void Act();  // before each frame
  std::string Situation() const;

 private:
  std::minstd_rand _dice;
  Ref<engine::NavAgent> _guide;  // walks ahead and shows the way
  Ref<ActionButtonInteractable> _goal;
  double _goalEnds = 0;
  std::map<const ActionButtonInteractable*, int> _triedInThisRoom;
  Vec2 _whim;  // walks there for no reason
  double _whimEnds = 0, _nextTap = 0;
  Vec2 _finger;
  bool _isTouching = false;

  bool Happens(double perSecond);
  void GoAstrayNowAndThen(double perSecond);
  size_t Any(size_t count) { return std::uniform_int_distribution<size_t>(0, count - 1)(_dice); }

  std::vector<Vec2> ButtonsInReach();
  void TapSomething();
  void Fight(const engine::SceneObject& enemy);
  void LookAround();
  Ref<ActionButtonInteractable> SomethingToUse();
  void WalkTo(Vec2 place);
  void Walk(Vec2 direction);
};

}  // namespace game
