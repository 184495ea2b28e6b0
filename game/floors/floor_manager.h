#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "engine/component.h"
#include "engine/layers.h"
#include "game/fighters/feedback/floating_text_types.h"
#include "game/fighters/fight/target_selection.h"
#include "game/floors/floor_generator.h"

namespace engine {
class Label;
}

namespace game {

// Where somebody or something may come to stand.
struct ArrivalLayerToMask {
  AUTHORED(engine::None, ArrivalLayer, CheckRequiredLayers, RequiredLayers, CheckUnauthorizedLayers,
           UnauthorizedLayers)
  ArrivalLayers ArrivalLayer = ArrivalLayers::FloorNoHolesNoWall;
  bool CheckRequiredLayers = false;
  std::vector<std::string> RequiredLayers;  // one of them has to be there
  bool CheckUnauthorizedLayers = false;
  std::vector<std::string> UnauthorizedLayers;
};

// The floor that is played on.
class FloorManager : public engine::Component {
 public:
  AUTHORED(engine::Component, FloorGenerator, ArrivalLayersToMask, _floatingTextsXsParent,
           _floatingTextsSParent, _floatingTextsMParent, _floatingTextsLParent, _lootableEntitiesParent,
           _timer)

  Ref<game::FloorGenerator> FloorGenerator;  // none where no run leads through
  std::vector<ArrivalLayerToMask> ArrivalLayersToMask;

  // Null when there is no floor generator or no room.
  std::shared_ptr<ARoomController> RoomController() const;
  Ref<SingleRoomConfig> Room() const;

  struct ArrivalRule {
    bool ChecksRequired = false, ChecksUnauthorized = false;
    engine::LayerMask Required, Unauthorized;
  };
  const ArrivalRule* GetArrivalLayerToMask(ArrivalLayers arrivalLayers) const;  // null, and a line in the log

  engine::SceneObject* FloatingTextsParent(FloatingTextSize size) const;
  const Ref<engine::SceneObject>& LootableEntitiesParent() const { return _lootableEntitiesParent; }

  // A countdown on the screen, in game time. Its end may start the next one; only hiding takes it away.
  void StartTimer(float duration, std::function<void()> onTimerEnded);
  void StopTimer() { _timerRunning = false; }
  void HideTimer();

  void OnCreated() override;
  void OnUpdate() override;

 private:
  Ref<engine::SceneObject> _floatingTextsXsParent, _floatingTextsSParent, _floatingTextsMParent,
      _floatingTextsLParent;
  Ref<engine::SceneObject> _lootableEntitiesParent;
  Ref<engine::Label> _timer;
  bool _timerRunning = false;
  float _remainingTimerDuration = 0;
  std::function<void()> _onTimerEnded;
  std::map<ArrivalLayers, ArrivalRule> _arrivalLayersToMaskByLayer;
};

// Null where there is no floor, or no room on it.
std::shared_ptr<ARoomController> CurrentRoomController();
Ref<SingleRoomConfig> CurrentRoom();

}  // namespace game
