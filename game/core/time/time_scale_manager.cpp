#include "game/core/time/time_scale_manager.h"

#include <algorithm>

#include "engine/clock.h"
#include "engine/template.h"
#include "game/core/managers.h"

namespace game {

REGISTER_TYPE(TimeScaleManager);

void TimeScaleManager::OnCreated() { Managers::TimeScale = this; }

int TimeScaleManager::AddTimeScaleModification(int priority, float timeScale) {
  _modifiers.Add(_nextId, {priority, timeScale});
  UpdateTimeScale();
  return _nextId++;
}

void TimeScaleManager::RemoveTimeScaleModification(int id) {
  _modifiers.Remove(id);
  UpdateTimeScale();
}

void TimeScaleManager::UpdateTimeScale() {
  auto priority = [](const auto& entry) { return entry.second.Priority; };
  auto highest = std::ranges::max_element(_modifiers, {}, priority);  // the first of equals
  engine::GameClock.scale = highest == _modifiers.end() ? 1 : highest->second.TimeScale;
}

}  // namespace game
