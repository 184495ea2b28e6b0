#include "game/core/time/coroutine_utils.h"

#include "engine/template.h"
#include "engine/world.h"

namespace game {

using namespace engine;

REGISTER_TYPE(CoroutineUtils);

Routine CoroutineUtils::DoAfterDelay(Action action, float delay) {
  co_await Seconds(delay);
  action();
}

Routine CoroutineUtils::DoAfterDelayRealtime(Action action, float delay) {
  co_await RealSeconds(delay);
  action();
}

Routine CoroutineUtils::DoAfterCondition(Action action, Condition condition) {
  if (!condition()) co_await Until(condition);
  action();
}

Routine CoroutineUtils::DoAtEndOfFrame(Action action) {
  co_await EndOfFrame();
  action();
}

Routine CoroutineUtils::DoNextFrame(Action action) {
  co_await NextFrame();
  action();
}

CoroutineUtils* CoroutineUtils::Instance() {
  static Ref<CoroutineUtils> instance;
  if (!World::Exists() || World::Current().IsQuitting()) return nullptr;
  if (!instance) {
    auto& runner = World::Current().Add("CoroutineUtils");
    runner.SurviveSceneChanges();
    instance = &runner.Add<CoroutineUtils>();
  }
  return instance.Get();
}

}  // namespace game
