#include "game/floors/floor_manager.h"

#include "engine/enum_names.h"
#include "engine/errors.h"
#include "engine/log.h"
#include "engine/template.h"
#include "engine/ui/label.h"
#include "game/core/managers.h"

namespace game {

using namespace engine;

REGISTER_TYPE(FloorManager);

void FloorManager::OnCreated() {
  Managers::Floor = this;
  for (const auto& rule : ArrivalLayersToMask)  // the last of a kind holds
    _arrivalLayersToMaskByLayer[rule.ArrivalLayer] = {rule.CheckRequiredLayers, rule.CheckUnauthorizedLayers,
                                                      LayerMask::Of(rule.RequiredLayers),
                                                      LayerMask::Of(rule.UnauthorizedLayers)};
}

void FloorManager::StartTimer(float duration, std::function<void()> onTimerEnded) {
  _remainingTimerDuration = duration;
  _onTimerEnded = std::move(onTimerEnded);
  _timerRunning = true;
  if (_timer) _timer->Owner().SetActive(true);
}

void FloorManager::HideTimer() {
  _timerRunning = false;
  if (_timer) _timer->Owner().SetActive(false);
}

void FloorManager::OnUpdate() {
  if (!_timerRunning) return;
  _remainingTimerDuration -= GameClock.delta;
  if (_remainingTimerDuration <= 0) {
    _remainingTimerDuration = 0;
    _timerRunning = false;
    if (auto onTimerEnded = std::exchange(_onTimerEnded, {})) onTimerEnded();
  }
  int seconds = static_cast<int>(_remainingTimerDuration);
  if (_timer) _timer->Text = fmt::format("{:02}:{:02}", seconds / 60 % 60, seconds % 60);
}

std::shared_ptr<ARoomController> FloorManager::RoomController() const {
  return FloorGenerator ? FloorGenerator->RoomController : nullptr;
}

Ref<SingleRoomConfig> FloorManager::Room() const { return FloorGenerator ? FloorGenerator->Room : nullptr; }

const FloorManager::ArrivalRule* FloorManager::GetArrivalLayerToMask(ArrivalLayers arrivalLayers) const {
  auto found = _arrivalLayersToMaskByLayer.find(arrivalLayers);
  if (found != _arrivalLayersToMaskByLayer.end()) return &found->second;
  Log::Error(fmt::format("No arrival layer mask configured for {}", NameOf(arrivalLayers)), Name());
  return nullptr;
}

SceneObject* FloorManager::FloatingTextsParent(FloatingTextSize size) const {
  switch (size) {
    case FloatingTextSize::Xs:
      return _floatingTextsXsParent.Get();
    case FloatingTextSize::S:
      return _floatingTextsSParent.Get();
    case FloatingTextSize::M:
      return _floatingTextsMParent.Get();
    case FloatingTextSize::L:
      return _floatingTextsLParent.Get();
  }
  throw ArgumentOutOfRange("size", size);
}

std::shared_ptr<ARoomController> CurrentRoomController() {
  return Managers::Floor ? Managers::Floor->RoomController() : nullptr;
}
Ref<SingleRoomConfig> CurrentRoom() { return Managers::Floor ? Managers::Floor->Room() : nullptr; }

}  // namespace game
