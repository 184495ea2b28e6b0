#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/animation/animator.h"
#include "engine/animation/timeline.h"
#include "engine/sound/sound.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"
#include "game/pets_and_trees/pet_banner_controller.h"

namespace game {

class LuiButton;

struct PlayableAssetByRarity {
  AUTHORED(engine::None, Timeline, Rarity, RevealSound)
  Ref<engine::Timeline> Timeline;
  RarityBaseEnum Rarity{};
  Ref<engine::SoundEvent> RevealSound;
};

struct PlayableAssetByRarityWithBait {
  AUTHORED(engine::None, Timeline, Rarity, BaitRarity, ThrowSound, BiscuitEnteredSound)
  Ref<engine::Timeline> Timeline;
  RarityBaseEnum Rarity{};
  bool BaitRarity = false;  // promises less at first
  Ref<engine::SoundEvent> ThrowSound, BiscuitEnteredSound;
};

// Shows who has come: a biscuit goes down the hole, and they come out one by one. Timelines say when; they
// call the signals.
class PetPullUiManager : public engine::Component {
 public:
  AUTHORED(engine::Component, _cookieAnimator, _petAnimator, _petNameParent, _petName, _petNew,
           _continueButton, _skipOwnedPetsButton, _inputBlocker, _zoomValue, _zoomInDuration,
           _zoomOutDuration, _showTitleDelay, _zoomTransform, _idleTimeline, _previewTimelines,
           _revealTimelines, _soundBank, _revealSound, _ambientSound)
  OPERATIONS(engine::Component, OnZoomInSignal, OnZoomOutSignal, PlayBiscuitRaritySound, OnPreviewEndedSignal,
             OnPlayPetAnimSignal, OnExitPortalEndedSignal, HidePetName, OnContinueButtonTapped,
             OnSkipOwnedPetsTapped)
  using Action = std::function<void()>;

  // The callback is called once, also when the screen is left before the end.
  Routine PlayReveal(PetPullResultState pullResult, Action onPullFinished);

  void OnZoomInSignal();
  void OnZoomOutSignal();
  void PlayBiscuitRaritySound();
  void OnPreviewEndedSignal();
  void OnPlayPetAnimSignal();
  void OnExitPortalEndedSignal();
  void HidePetName();

  void OnContinueButtonTapped();
  void OnSkipOwnedPetsTapped();

  void OnEnabled() override;
  void OnDisabled() override;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  Ref<engine::Animator> _cookieAnimator, _petAnimator;
  Ref<engine::GroupFader> _petNameParent;
  Ref<engine::Label> _petName;
  Ref<engine::SceneObject> _petNew;
  Ref<LuiButton> _continueButton, _skipOwnedPetsButton;
  Ref<engine::Image> _inputBlocker;
  float _zoomValue = 1.2f, _zoomInDuration = 0.5f, _zoomOutDuration = 0.3f, _showTitleDelay = 0.3f;
  Ref<engine::SceneObject> _zoomTransform;
  Ref<engine::Timeline> _idleTimeline;
  std::vector<PlayableAssetByRarityWithBait> _previewTimelines;
  std::vector<PlayableAssetByRarity> _revealTimelines;
  std::string _soundBank;
  Ref<engine::SoundEvent> _revealSound, _ambientSound;

  Action _onPullFinished;
  std::optional<PetPullResultState> _pullResult;
  const PetPullResultEntryState* _currentPullEntry = nullptr;
  const PlayableAssetByRarityWithBait* _currentPreviewAsset = nullptr;
  bool _revealNextPet = false, _skipOwnedPetsForCurrentPull = false;
  bool _isMusicPaused = false;
  engine::RoutineHandle _pulls, _title;
  Ref<engine::SoundInstance> _ambience;

  engine::TimelinePlayer& Player() const { return Get<engine::TimelinePlayer>(); }
  const PlayableAssetByRarity* RevealOf(const PetPullResultEntryState& entry) const;
  static bool IsSkippable(const PetPullResultEntryState& entry);

  void Idle();
  void Zoom(float scale, float seconds);
  void FadeName(float alpha);
  Routine ShowTitle(Ref<engine::SoundEvent> call);
  Routine ShowPets();
  void ShowRewards();
  void PauseMusic(bool isPaused);
  void TellEnd();
};

}  // namespace game
