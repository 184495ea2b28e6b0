#include "game/player/hud/player_character_skill_cooldown_ui_handler.h"

#include <algorithm>

#include "engine/template.h"

namespace game {

REGISTER_TYPE(PlayerCharacterSkillCooldownUiHandler);

void PlayerCharacterSkillCooldownUiHandler::OnEnabled() {
  _hasHadMoreThanOneCharge = false;
  _chargesParent->SetActive(false);
}

void PlayerCharacterSkillCooldownUiHandler::UpdateCooldown(int maxCharges, int currentCharges, float cooldown,
                                                           float currentCooldown) {
  if (maxCharges > 1 || currentCharges > 1) _hasHadMoreThanOneCharge = true;
  float left = cooldown > 0 ? std::clamp(currentCooldown / cooldown, 0.0f, 1.0f) : 0;
  bool showsCharges = _hasHadMoreThanOneCharge;
  _characterSkillCooldownTimerCircle->FillAmount = !showsCharges && currentCharges <= 0 ? left : 0;
  _characterSkillCooldownTimerContour->SetActive(!showsCharges && currentCharges <= 0);
  _chargesParent->SetActive(showsCharges);
  _chargesText->Text = std::to_string(currentCharges);
  _chargesTimerCircle->FillAmount = currentCharges < maxCharges ? left : 0;
}

}  // namespace game
