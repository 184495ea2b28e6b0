#include "game/hub/menus/pet_pull_ui_manager.h"

#include <fmt/format.h>

#include <algorithm>
#include <utility>

#include "engine/animation/tween.h"
#include "engine/template.h"
#include "game/core/managers.h"
#include "game/core/sound/sound_manager.h"
#include "game/core/terms/rarity.h"
#include "game/pets_and_trees/battle_pet_config.h"
#include "game/pets_and_trees/pets_controller.h"
#include "game/progression/progression_manager.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/widgets/lui_button.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;
using UiUtils::SetShown;

REGISTER_TYPE(PetPullUiManager, TimelinePlayer);

namespace {
// One that never says so would leave the player before a screen that hears nothing.
bool Signals(const Ref<Timeline>& timeline, std::string_view signal) {
  return timeline && std::ranges::any_of(timeline->Events, [&](const auto& event) {
           return event.Path.empty() && event.Operation == signal;
         });
}
}  // namespace

// Between two pulls.

void PetPullUiManager::OnEnabled() {
  Idle();
  Managers::SoundManager->LoadBank(_soundBank, true);
  _ambience = Sound::Current().Create(_ambientSound);
  if (_ambience) _ambience->Start();
}

void PetPullUiManager::OnDisabled() {
  Player().Stop();
  if (_ambience) _ambience->LetGo();
  Managers::SoundManager->UnloadBank(_soundBank);
  PauseMusic(false);
  _currentPullEntry = nullptr;
  _pullResult.reset();
  TellEnd();
}

void PetPullUiManager::Idle() {
  _cookieAnimator->Owner().SetActive(true);
  _cookieAnimator->Play("BiscuitIdle");
  SetShown(_petAnimator, false);
  SetShown(_continueButton, false);
  SetShown(_inputBlocker, false);
  SetShown(_skipOwnedPetsButton, false);
  Player().Play(_idleTimeline);
  _currentPullEntry = nullptr;
  _currentPreviewAsset = nullptr;
  _revealNextPet = _skipOwnedPetsForCurrentPull = false;
  KillTweens(*_petNameParent);
  _petNameParent->Alpha = 0;
}

// A pull.

Routine PetPullUiManager::PlayReveal(PetPullResultState pullResult, Action onPullFinished) {
  _onPullFinished = std::move(onPullFinished);
  _pullResult = std::move(pullResult);
  co_await Seconds(1);
  Idle();
  PauseMusic(true);
  SetShown(_skipOwnedPetsButton, _pullResult->HasAnyAlreadyOwnedPet());
  SetShown(_inputBlocker, true);

  auto preview = std::ranges::find_if(_previewTimelines, [this](const auto& candidate) {
    return candidate.Rarity == _pullResult->MaxRarity && candidate.BaitRarity == _pullResult->BaitRarity;
  });
  if (preview == _previewTimelines.end() || !Signals(preview->Timeline, "OnPreviewEndedSignal")) {
    OnPreviewEndedSignal();
    co_return;
  }
  _currentPreviewAsset = &*preview;
  Player().Play(preview->Timeline);
  Sound::PlayOnce(preview->ThrowSound);
}

void PetPullUiManager::PauseMusic(bool isPaused) {
  if (std::exchange(_isMusicPaused, isPaused) == isPaused) return;
  Managers::SoundManager->PauseCurrentMusic(isPaused);
  if (!isPaused) return Managers::SoundManager->UpdateEquippedPetBanks();
  std::vector<std::string> banks;
  for (const auto& entry : _pullResult->PullEntries) banks.push_back(entry.PetConfig->Skin()->PetSoundBank());
  Managers::SoundManager->TemporaryLoadPetBanks(banks);
}

void PetPullUiManager::Zoom(float scale, float seconds) {
  KillTweens(*_zoomTransform);
  ScaleTo(*_zoomTransform, scale, seconds, Ease::SineInOut);
}
void PetPullUiManager::OnZoomInSignal() { Zoom(_zoomValue, _zoomInDuration); }
void PetPullUiManager::OnZoomOutSignal() { Zoom(1, _zoomOutDuration); }

void PetPullUiManager::PlayBiscuitRaritySound() {
  if (_currentPreviewAsset) Sound::PlayOnce(_currentPreviewAsset->BiscuitEnteredSound);
}

void PetPullUiManager::OnPreviewEndedSignal() {
  StopRoutine(_pulls);
  if (_pullResult) _pulls = StartRoutine(ShowPets());
}

const PlayableAssetByRarity* PetPullUiManager::RevealOf(const PetPullResultEntryState& entry) const {
  auto reveal =
      std::ranges::find(_revealTimelines, entry.PetConfig->Rarity(), &PlayableAssetByRarity::Rarity);
  return reveal == _revealTimelines.end() ? nullptr : &*reveal;
}

bool PetPullUiManager::IsSkippable(const PetPullResultEntryState& entry) {
  auto rarity = entry.PetConfig->Rarity();
  return !entry.IsNewPet && (rarity == RarityBaseEnum::Rare || rarity == RarityBaseEnum::Epic);
}

Routine PetPullUiManager::ShowPets() {
  SetShown(_cookieAnimator, false);
  for (const auto& entry : _pullResult->PullEntries) {
    if (_skipOwnedPetsForCurrentPull && IsSkippable(entry)) continue;
    _currentPullEntry = &entry;
    _petAnimator->SetController(entry.PetConfig->Skin()->FullAnimator());
    Sound::PlayOnce(_revealSound);
    const auto* reveal = RevealOf(entry);
    if (reveal && Signals(reveal->Timeline, "OnExitPortalEndedSignal")) {
      Player().Play(reveal->Timeline);
    } else {
      OnPlayPetAnimSignal();
      OnExitPortalEndedSignal();
    }
    co_await Until([this] { return _revealNextPet; });
    _revealNextPet = false;
    SetShown(_petAnimator, false);
  }
  Idle();
  ShowRewards();
  PauseMusic(false);
}

void PetPullUiManager::OnPlayPetAnimSignal() {
  if (!_currentPullEntry) return;
  const auto& pet = _currentPullEntry->PetConfig;
  SetShown(_petAnimator, true);
  _petAnimator->Play("ExitPortal");
  _petName->Text = pet->Name();
  _petNew->SetActive(_currentPullEntry->IsNewPet);
  if (const auto* reveal = RevealOf(*_currentPullEntry)) Sound::PlayOnce(reveal->RevealSound);
  StopRoutine(_title);
  _title = StartRoutine(ShowTitle(pet->Skin()->PetSoundEvent()));
}

Routine PetPullUiManager::ShowTitle(Ref<SoundEvent> call) {
  co_await RealSeconds(_showTitleDelay);
  Sound::PlayOnce(call);
  FadeName(1);
}

void PetPullUiManager::FadeName(float alpha) {
  KillTweens(*_petNameParent);
  TweenTo(*_petNameParent, &GroupFader::Alpha, alpha, 0.25f).OnRealTime();
}
void PetPullUiManager::HidePetName() {
  StopRoutine(_title);
  FadeName(0);
}

void PetPullUiManager::OnExitPortalEndedSignal() {
  SetShown(_continueButton, true);
  SetShown(_inputBlocker, false);
  _continueButton->Button()->Select();
  Player().Play(_idleTimeline);
}

// What the player does.

void PetPullUiManager::OnContinueButtonTapped() {
  _revealNextPet = true;
  SetShown(_inputBlocker, true);
  Player().Play(_idleTimeline);
  SetShown(_petAnimator, false);
  SetShown(_continueButton, false);
  HidePetName();
  OnZoomOutSignal();
}

void PetPullUiManager::OnSkipOwnedPetsTapped() {
  _skipOwnedPetsForCurrentPull = true;
  SetShown(_skipOwnedPetsButton, false);
  OnZoomOutSignal();
  HidePetName();
  if (_currentPullEntry && IsSkippable(*_currentPullEntry)) OnContinueButtonTapped();
}

// The end.

void PetPullUiManager::ShowRewards() {
  std::vector<RewardConfig> rewards;
  for (const auto& entry : _pullResult->PullEntries) rewards.push_back(entry.DisplayedRewardConfig);
  _pullResult.reset();
  auto tellEnd = [self = Ref(this)] {
    if (self) self->TellEnd();
  };
  if (rewards.size() == 1 && rewards[0].RewardAmount() == 1)
    Managers::GlobalUi->OpenItemDescription(rewards[0].RewardItem(), true, 0, tellEnd);
  else
    Managers::GlobalUi->OpenObtainedItemsPopup(rewards, tellEnd, true, "");
}

void PetPullUiManager::TellEnd() {
  if (auto onFinished = std::exchange(_onPullFinished, {})) onFinished();
}

void PetPullUiManager::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  for (auto rarity : {RarityBaseEnum::Rare, RarityBaseEnum::Epic, RarityBaseEnum::Legendary}) {
    for (bool isBait : {false, true}) {
      auto isShown = [&](const auto& preview) {
        return preview.Rarity == rarity && preview.BaitRarity == isBait &&
               Signals(preview.Timeline, "OnPreviewEndedSignal");
      };
      bool canBeBait = rarity != RarityBaseEnum::Rare;
      if ((canBeBait || !isBait) && std::ranges::none_of(_previewTimelines, isShown))
        tell(fmt::format("nothing announces {} pets{}", NameOf(rarity),
                         isBait ? " with less than they are" : ""));
    }
    auto reveal = std::ranges::find(_revealTimelines, rarity, &PlayableAssetByRarity::Rarity);
    for (const char* signal : {"OnPlayPetAnimSignal", "OnExitPortalEndedSignal"})
      if (reveal == _revealTimelines.end() || !Signals(reveal->Timeline, signal))
        tell(fmt::format("{} pets don't come out: {} is missing", NameOf(rarity), signal));
  }
}

}  // namespace game
