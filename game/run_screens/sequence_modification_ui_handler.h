#pragma once

#include <vector>

#include "engine/assets.h"
#include "engine/sound/sound.h"
#include "game/core/engine_types.h"
#include "game/core/terms/rarity.h"

namespace game {

class PlayerSequenceHandler;
class SequenceModifierUiHandler;
class SequenceSlot;

enum class SequenceModificationType { AllSkillsUpgrade = 0, AllAffixesUpgrade = 1 };

// Celebrates that all skills or all runes have become better, one after another. Game time runs meanwhile.
class SequenceModificationUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _tapToCloseContainer, _upgradeSoundEvent, sequenceModifierUiHandler)

  void Initialize(SequenceModificationType modificationType,
                  const engine::AssetRef<engine::SceneObject>& displayTemplate,
                  const PlayerSequenceHandler& sequence);
  void OnContinueButtonClicked();

 private:
  struct Target {
    Ref<SequenceSlot> Slot;
    RarityBaseEnum Rarity;
  };

  Ref<engine::SceneObject> _tapToCloseContainer;
  Ref<engine::SoundEvent> _upgradeSoundEvent;
  // In the popup: a view of the scene would lie below it.
  Ref<SequenceModifierUiHandler> sequenceModifierUiHandler;
  bool _animationEnded = false;

  std::vector<Target> FilledSlots(SequenceModificationType modificationType) const;
  Routine Highlight(std::vector<Target> targets);
};

}  // namespace game
