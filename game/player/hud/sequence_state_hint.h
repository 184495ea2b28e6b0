#pragma once

#include <vector>

#include "engine/ui/image.h"
#include "game/core/engine_types.h"

namespace game {

// One skill of the sequence, small.
class SequenceStateHintSkillSlot : public engine::Component {
 public:
  enum class SkillSlotState { NextSkill = 0, CurrentlyUsingSkill = 1, InactiveSkill = 2 };
  AUTHORED(engine::Component, _currentSlotGraphic, _inactiveSlotGraphic, _skillIcon)

  void SetCurrentSkillActive(SkillSlotState state);
  void UpdateSkillIcon(const Ref<engine::Sprite>& icon);  // none for an empty place

 private:
  Ref<engine::SceneObject> _currentSlotGraphic, _inactiveSlotGraphic;
  Ref<engine::Image> _skillIcon;
};

// Which skill strikes now, and which is the next.
class SequenceStateHintUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _slotsParent)
  void OnStarted() override;

 private:
  Ref<engine::SceneObject> _slotsParent;  // its first child is copied
  void Show(int nextSkillIndex);
};

}  // namespace game
