#pragma once

#include "engine/component.h"
#include "engine/ordered_map.h"

namespace game {

// Whoever slows or stops game time adds a wish here and takes it back later. The wish of the highest priority
// holds; among equals the first in the table, where a new one takes the place freed last.
class TimeScaleManager : public engine::Component {
 public:
  AUTHORED(engine::Component)

  int AddTimeScaleModification(int priority, float timeScale);  // gives the id to remove it with
  void RemoveTimeScaleModification(int id);

  void OnCreated() override;

 private:
  struct TimeScaleModifier {
    int Priority;
    float TimeScale;
  };
  engine::OrderedMap<int, TimeScaleModifier> _modifiers;
  int _nextId = 0;

  void UpdateTimeScale();
};

}  // namespace game
