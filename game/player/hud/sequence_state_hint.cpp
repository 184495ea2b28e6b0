#include "game/player/hud/sequence_state_hint.h"

#include "engine/errors.h"
#include "engine/template.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;

REGISTER_TYPE(SequenceStateHintSkillSlot);
REGISTER_TYPE(SequenceStateHintUiHandler);

void SequenceStateHintSkillSlot::SetCurrentSkillActive(SkillSlotState state) {
  if (state < SkillSlotState::NextSkill || state > SkillSlotState::InactiveSkill)
    throw ArgumentOutOfRange("state", state);
  _currentSlotGraphic->SetActive(state == SkillSlotState::CurrentlyUsingSkill);
  _inactiveSlotGraphic->SetActive(state == SkillSlotState::InactiveSkill);
}
void SequenceStateHintSkillSlot::UpdateSkillIcon(const Ref<Sprite>& icon) {
  _skillIcon->Sprite = icon;
  UiUtils::SetShown(_skillIcon, static_cast<bool>(icon));
}

void SequenceStateHintUiHandler::OnStarted() {
  auto& player = *CurrentPlayer();
  player.OnSequenceIndexUpdated += {this, &SequenceStateHintUiHandler::Show};
  Show(player.SequenceCurrentIndex);
}

void SequenceStateHintUiHandler::Show(int nextSkillIndex) {
  using enum SequenceStateHintSkillSlot::SkillSlotState;
  const auto& player = *CurrentPlayer();
  const auto& skills = player.Sequence->Skills;
  auto slots = UiUtils::EnsureChildrenElementsAmount<SequenceStateHintSkillSlot>(
      *_slotsParent, static_cast<int>(skills.size()));
  for (int i = 0; i < std::ssize(slots); ++i) {
    slots[i]->UpdateSkillIcon(skills[i].SkillContext ? skills[i].SkillContext->Icon() : Ref<Sprite>());
    slots[i]->SetCurrentSkillActive(i == nextSkillIndex                ? NextSkill
                                    : i == player.SequenceCurrentIndex ? CurrentlyUsingSkill
                                                                       : InactiveSkill);
  }
}

}  // namespace game
