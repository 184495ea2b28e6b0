#pragma once

#include <vector>

#include "engine/assets.h"
#include "engine/sound/sound.h"
#include "game/core/engine_types.h"
#include "game/story/cutscenes/cutscene_action.h"

namespace game {

class CharacterProgressionConfig;

// A scene that tells something, step by step, while the player has no hand in it. Its name is that of its
// asset.
class CutsceneConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, _saveBeforeStartingCutscene, _showCutsceneBorders, _hideButtonsAndHud,
           _forcePlayerCharacter, _disableSwapAnimation, _characterToForce, _revertCharacterOnCutsceneEnd,
           _disableRevertAnimation, _playCutsceneMusic, _cutsceneMusic, _stopMusicOnCutsceneEnd,
           _cutsceneActions)

  bool SaveBeforeStartingCutscene() const { return _saveBeforeStartingCutscene; }
  bool ShowCutsceneBorders() const { return _showCutsceneBorders; }
  bool HideButtonsAndHud() const { return _hideButtonsAndHud; }

  // The player can look like another character meanwhile; smoke hides the change.
  bool ForcePlayerCharacter() const { return _forcePlayerCharacter; }
  bool DisableSwapAnimation() const { return _disableSwapAnimation; }
  const engine::AssetRef<CharacterProgressionConfig>& CharacterToForce() const { return _characterToForce; }
  bool RevertCharacterOnCutsceneEnd() const { return _revertCharacterOnCutsceneEnd; }
  bool DisableRevertAnimation() const { return _disableRevertAnimation; }

  bool PlayCutsceneMusic() const { return _playCutsceneMusic; }
  const Ref<engine::SoundEvent>& CutsceneMusic() const { return _cutsceneMusic; }
  bool StopMusicOnCutsceneEnd() const { return _stopMusicOnCutsceneEnd; }

  const std::vector<CutsceneAction>& CutsceneActions() const { return _cutsceneActions; }

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  bool _saveBeforeStartingCutscene = true;
  bool _showCutsceneBorders = false, _hideButtonsAndHud = false;
  bool _forcePlayerCharacter = false, _disableSwapAnimation = false;
  engine::AssetRef<CharacterProgressionConfig> _characterToForce;
  bool _revertCharacterOnCutsceneEnd = false, _disableRevertAnimation = false;
  bool _playCutsceneMusic = false;
  Ref<engine::SoundEvent> _cutsceneMusic;
  bool _stopMusicOnCutsceneEnd = false;
  std::vector<CutsceneAction> _cutsceneActions;
};

}  // namespace game
