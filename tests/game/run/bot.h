#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <random>
#include <string>
#include <vector>

#include "engine/navigation/nav_agent.h"
#include "engine/physics/shape.h"
#include "game/core/engine_types.h"
#include "game/core/terms/school.h"

namespace engine {
class Button;
}

namespace game {

class ActionButtonInteractable;
class ExitDoor;
class FighterEntity;
class IDescribableItem;

// Plays with a gamepad and a finger, like somebody neither new nor good: holds the attack and walks to
// whoever is nearest; leaves what is about to hurt, unless he notices too late; is careful once he is hurt;
// takes what is rare and goes with what he has. Now and then he does anything.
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
  std::map<School, int> _schools;  // of what was taken

  // What can be seen to hurt soon, or does.
  struct Danger {
    engine::Shape Shape;
    double ReactsAt;  // never, when it isn't noticed
    double Ends;      // unless it is seen again
  };
  std::map<engine::ObjectId, Danger> _dangers;  // by their sources
  double _nextLook = 0;
  float _health = 0;
  Vec2 _refuge;
  double _refugeEnds = 0;

  bool Happens(double perSecond);
  void GoAstrayNowAndThen(double perSecond);
  size_t Any(size_t count) { return std::uniform_int_distribution<size_t>(0, count - 1)(_dice); }
  double Chance() { return std::uniform_real_distribution<>(0, 1)(_dice); }

  struct ButtonInReach {
    engine::Button* Button;
    Vec2 Point;
  };
  std::vector<ButtonInReach> ButtonsInReach();
  void TapSomething();
  double Appeal(const engine::Button& button);
  double Appeal(const IDescribableItem& item);
  double Appeal(const ExitDoor& door) const;

  void Fight(const FighterEntity& enemy);
  void LookForDanger();
  void Notice(const engine::Component& source, const engine::Shape& shape, double chance, double lasting = 0);
  static bool IsIn(const Danger& danger, Vec2 place);
  bool IsSafe(Vec2 place) const;
  bool Flee();  // false when there is no need to
  std::optional<Vec2> FindRefuge();

  void LookAround();
  Ref<ActionButtonInteractable> SomethingToUse();
  engine::NavAgent& Guide();
  void WalkTo(Vec2 place);
  void Walk(Vec2 direction);
};

}  // namespace game
