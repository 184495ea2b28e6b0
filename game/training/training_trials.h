#pragma once

#include <vector>

#include "engine/component.h"
#include "engine/input/input_action.h"
#include "engine/ui/label.h"
#include "game/combat/status_picker.h"

namespace game {

class PassiveConfig;

// A list of what one can meet in the training room: statuses, for the player or for all enemies, and
// passives.
class TrainingTrials : public engine::Component {
 public:
  struct Trial {
    AUTHORED(engine::None, Status, IsForEnemies, Stacks, Passive)
    StatusPicker Status;
    bool IsForEnemies = false;
    int Stacks = 1;
    Ref<PassiveConfig> Passive;  // in place of a status; the second time it is laid aside
  };
  AUTHORED(engine::Component, _trials, _nextKey, _beginKey, _name, _description)
  OPERATIONS(engine::Component, Next, Previous, Begin)

  void Next() { Show(_chosen + 1); }
  void Previous() { Show(_chosen + _trials.size() - 1); }
  void Begin();

  void OnStarted() override;

 private:
  std::vector<Trial> _trials;
  Ref<engine::InputAction> _nextKey, _beginKey;
  Ref<engine::Label> _name, _description;

  size_t _chosen = 0;

  void Show(size_t index);
};

}  // namespace game
