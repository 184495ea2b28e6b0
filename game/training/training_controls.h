#pragma once

#include <optional>
#include <vector>

#include "engine/component.h"
#include "engine/input/input_action.h"
#include "game/core/engine_types.h"

namespace game {

class Attributes;
class FighterEntity;

// The player's hands in the training room. A thumb that goes down on the left of the screen holds a stick,
// whose middle is there; a tap on the right casts, the first skill at the bottom.
class TrainingControls : public engine::Component {
 public:
  AUTHORED(engine::Component, _move, _skills, _attributes)

  void OnStarted() override;
  void OnUpdate() override;

 private:
  Ref<engine::InputAction> _move;
  std::vector<Ref<engine::InputAction>> _skills;  // one for each of the fighter's skills
  Ref<Attributes> _attributes;                    // that the fighter comes with
  Ref<FighterEntity> _fighter;

  size_t _wanted = 0;  // was asked for last
  double _wantedUntil = 0;

  void HearSkill(const engine::InputContext& input);
  void HearTaps();
  bool IsHeld(size_t skill) const;
  void Want(size_t skill);
  std::optional<size_t> Wanted() const;
  void CastWhatIsWanted();
};

}  // namespace game
