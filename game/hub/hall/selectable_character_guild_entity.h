#pragma once

#include <string>

#include "engine/animation/animator.h"
#include "engine/drawing/renderer.h"
#include "game/core/engine_types.h"

namespace game {

class CharacterProgressionConfig;
class UnlockableMechanicConfig;

// One of the guild's characters, as it stands about in the hub while the player is another one.
class SelectableCharacterGuildEntity : public engine::Component {
 public:
  AUTHORED(engine::Component, Character, _spriteRenderer, _cameraTarget, _displayUmc, _animator)

  Ref<CharacterProgressionConfig> Character;
  bool ClassUnlocked() const;  // whether the player may see it

  void ToggleSelection(bool isSelected);
  void PlayAnimationTrigger(const std::string& trigger) { _animator->SetTrigger(trigger); }

 private:
  Ref<engine::Renderer> _spriteRenderer;
  Ref<engine::SceneObject> _cameraTarget;
  Ref<UnlockableMechanicConfig> _displayUmc;  // none: from the beginning
  Ref<engine::Animator> _animator;
};

}  // namespace game
