#include "game/hub/hall/selectable_character_guild_entity.h"

#include "engine/template.h"
#include "game/core/managers.h"
#include "game/fighters/feedback/cameras_manager.h"
#include "game/progression/character_progression_config.h"
#include "game/progression/unlockable_mechanic_config.h"

namespace game {

REGISTER_TYPE(SelectableCharacterGuildEntity);

namespace {
constexpr float CameraEaseTime = 0.5f;
}

bool SelectableCharacterGuildEntity::ClassUnlocked() const {
  return !_displayUmc || _displayUmc->IsUnlocked();
}

void SelectableCharacterGuildEntity::ToggleSelection(bool isSelected) {
  _spriteRenderer->OwnMaterial().Set("_OutlineAlpha", isSelected ? 1.f : 0.f);
  if (isSelected)
    Managers::Cameras->EaseInMemberToTargetGroup(*_cameraTarget, CameraEaseTime, 1, 1);
  else
    Managers::Cameras->RemoveMemberFromTargetGroup(*_cameraTarget);
}

}  // namespace game
