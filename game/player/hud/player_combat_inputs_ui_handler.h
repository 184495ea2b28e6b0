#pragma once

#include <vector>

#include "engine/component.h"
#include "engine/sound/sound.h"
#include "engine/ui/image.h"
#include "game/core/engine_types.h"

namespace game {

class IDescribableItem;
class LuiButton;
class OnScreenStick;
class PlayerCharacterSkillCooldownUiHandler;
enum class SkillAimStyle;

// The buttons that fight: the next skill with its runes, the character's own one, and the one of two schools.
class PlayerCombatInputsUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _actionButtonImage, _affixesBackgrounds, _affixesIcons, _skillAimJoystick,
           _characterSkill, _biElemSkill, _readySound)
  OPERATIONS(engine::Component, OnUseCharacterSkill, OnUseBiElemSkill)

  struct ExtraSkill {
    AUTHORED(engine::None, Button, Icon, Overlay, Cooldown)
    Ref<LuiButton> Button;
    Ref<engine::Image> Icon;
    Ref<engine::SceneObject> Overlay;  // while it has no charge
    Ref<PlayerCharacterSkillCooldownUiHandler> Cooldown;

    void SetUp(const IDescribableItem* skill);
  };

  void UpdateMainActionButtonIcon(int skillIndex);
  void SetupCharacterSkill();
  void SetupBiElemSkill();
  void Show(bool isShown) { Owner().SetActive(isShown); }

  void OnUseCharacterSkill();
  void OnUseBiElemSkill();

  void OnCreated() override;
  void OnStarted() override;
  void OnEnabled() override;
  void OnUpdate() override;
  void OnDisabled() override;

 private:
  Ref<engine::Image> _actionButtonImage;
  std::vector<Ref<engine::SceneObject>> _affixesBackgrounds;  // as many as a skill can have
  std::vector<Ref<engine::Image>> _affixesIcons;
  Ref<OnScreenStick> _skillAimJoystick;
  ExtraSkill _characterSkill, _biElemSkill;

  Ref<engine::SoundEvent> _readySound;

  void OnAimStyleUpdated(SkillAimStyle style);
  void ShowCharges(const ExtraSkill& skill, int most, int available, float cooldown, float left) const;
};

}  // namespace game
