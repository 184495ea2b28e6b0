#include "game/player/hud/player_combat_inputs_ui_handler.h"

#include <algorithm>

#include "engine/template.h"
#include "game/combat/runes/affix_core.h"
#include "game/core/managers.h"
#include "game/core/settings_manager.h"
#include "game/player/hud/on_screen_stick.h"
#include "game/player/hud/player_character_skill_cooldown_ui_handler.h"
#include "game/player/player_entity.h"
#include "game/player/player_inputs_manager.h"
#include "game/player/player_manager.h"
#include "game/ui/widgets/lui_button.h"

namespace game {

using namespace engine;

REGISTER_TYPE(PlayerCombatInputsUiHandler);

void PlayerCombatInputsUiHandler::OnCreated() { Managers::Player->CombatInputsUi = this; }

void PlayerCombatInputsUiHandler::OnStarted() {
  auto& player = *Managers::Player->Player();
  player.OnCharacterSkillEquipped += {this, &PlayerCombatInputsUiHandler::SetupCharacterSkill};
  player.OnBiElemSkillEquipped += {this, &PlayerCombatInputsUiHandler::SetupBiElemSkill};
  player.OnSequenceIndexUpdated += {this, &PlayerCombatInputsUiHandler::UpdateMainActionButtonIcon};
  UpdateMainActionButtonIcon(player.SequenceCurrentIndex);
  SetupCharacterSkill();
  SetupBiElemSkill();
}

void PlayerCombatInputsUiHandler::OnEnabled() {
  Managers::PlayerInputs->RegisterSkillAimJoystick(_skillAimJoystick);
  Managers::Settings->OnAimStyleUpdated += {this, &PlayerCombatInputsUiHandler::OnAimStyleUpdated};
}
void PlayerCombatInputsUiHandler::OnDisabled() {
  Managers::Settings->OnAimStyleUpdated -= {this, &PlayerCombatInputsUiHandler::OnAimStyleUpdated};
  Managers::PlayerInputs->UnregisterSkillAimJoystick(_skillAimJoystick);
}
void PlayerCombatInputsUiHandler::OnAimStyleUpdated(SkillAimStyle) {
  Managers::PlayerInputs->CancelMainActionInput();
  _skillAimJoystick->EndAim();
}

void PlayerCombatInputsUiHandler::UpdateMainActionButtonIcon(int skillIndex) {
  const auto& slots = Managers::Player->Player()->Sequence->Skills;
  if (skillIndex < 0 || skillIndex >= std::ssize(slots) || !slots[skillIndex].SkillContext) return;
  const auto& slot = slots[skillIndex];
  _actionButtonImage->Sprite = slot.SkillContext->Icon();
  for (size_t i = 0; i < std::min(_affixesBackgrounds.size(), _affixesIcons.size()); ++i) {
    bool hasPlace = i < slot.AffixSlots.size();
    const auto affix = hasPlace ? slot.AffixSlots[i].AffixContext : nullptr;
    _affixesBackgrounds[i]->SetActive(hasPlace);
    _affixesIcons[i]->Owner().SetActive(affix != nullptr);
    if (affix) _affixesIcons[i]->Sprite = affix->Icon();
  }
}

void PlayerCombatInputsUiHandler::ExtraSkill::SetUp(const IDescribableItem* skill) {
  Button->Owner().SetActive(skill != nullptr);
  if (!skill) return;
  Icon->Sprite = skill->Icon();
  Overlay->SetActive(false);
}
void PlayerCombatInputsUiHandler::SetupCharacterSkill() {
  _characterSkill.SetUp(Managers::Player->Player()->CharacterSkill.get());
}
void PlayerCombatInputsUiHandler::SetupBiElemSkill() {
  _biElemSkill.SetUp(Managers::Player->Player()->BiElemSkill.get());
}

void PlayerCombatInputsUiHandler::OnUpdate() {
  const auto& player = *Managers::Player->Player();
  ShowCharges(_characterSkill, player.CharacterSkillCharges, player.AvailableCharacterSkillCharges,
              player.CharacterSkillCooldown, player.CharacterSkillCurrentCooldown);
  ShowCharges(_biElemSkill, player.BiElemSkillCharges, player.AvailableBiElemSkillCharges,
              player.BiElemSkillCooldown, player.BiElemSkillCurrentCooldown);
}

void PlayerCombatInputsUiHandler::ShowCharges(const ExtraSkill& skill, int most, int available,
                                              float cooldown, float left) const {
  if (available > 0 && skill.Overlay->IsActive()) Sound::PlayOnce(_readySound);
  skill.Overlay->SetActive(available <= 0);
  skill.Cooldown->UpdateCooldown(most, available, cooldown, left);
}

void PlayerCombatInputsUiHandler::OnUseCharacterSkill() { Managers::PlayerInputs->OnUseCharacterSkill(); }
void PlayerCombatInputsUiHandler::OnUseBiElemSkill() { Managers::PlayerInputs->OnUseBiElemSkill(); }

}  // namespace game
