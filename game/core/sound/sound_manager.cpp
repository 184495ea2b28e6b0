#include "game/core/sound/sound_manager.h"

#include <algorithm>

#include "engine/template.h"
#include "game/core/collections.h"
#include "game/core/managers.h"
#include "game/core/settings_manager.h"
#include "game/core/terms/rarity.h"
#include "game/core/terms/room_type.h"
#include "game/core/texts/string_extensions.h"

namespace game {

using namespace engine;

REGISTER_TYPE(SoundManager);

namespace {

constexpr auto Intensity = "Intensity", PlayerHit = "PlayerHit";
constexpr auto MusicBus = "Music", EffectsBus = "Sound Effects", ReviveBus = "Revive";
constexpr float PlayerHitDuration = 0.2f;

using Banks = std::vector<std::string>;

// The names without blanks, without doubles, and without those that are listed elsewhere.
Banks Cleaned(const Banks& names, const Banks& others = {}) {
  Banks banks;
  for (const auto& name : names) {
    if (!IsBlank(name) && !Contains(banks, name) && !Contains(others, name)) banks.push_back(name);
  }
  return banks;
}

bool AreSameSet(Banks a, Banks b) {
  std::ranges::sort(a);
  std::ranges::sort(b);
  return a == b;
}

}  // namespace

void SoundManager::OnCreated() { Managers::SoundManager = this; }

void SoundManager::LoadBank(const std::string& bank, bool loadSampleData) {
  if (!IsBlank(bank)) Sound::Current().LoadBank(bank, loadSampleData);
}

void SoundManager::UnloadBank(const std::string& bank) {
  if (!IsBlank(bank)) Sound::Current().UnloadBank(bank);
}

void SoundManager::UpdatePetBanks(const Banks& desired) {
  Banks wanted = Cleaned(desired);
  for (const auto& bank : Banks(_currentPetBanks))
    if (!Contains(wanted, bank)) {
      UnloadBank(bank);
      std::erase(_currentPetBanks, bank);
    }
  TemporaryLoadPetBanks(wanted);
}

void SoundManager::TemporaryLoadPetBanks(const Banks& banks) {
  for (const auto& bank : Cleaned(banks, _currentPetBanks)) {
    LoadBank(bank, true);
    _currentPetBanks.push_back(bank);
  }
}

// Enemies sound from time to time: their samples are made when the first of them does.
void SoundManager::KeepRunBanks(const Banks& ofBiome, Banks ofEnemies) {
  Banks biomeBanks = Cleaned(ofBiome), enemyBanks = Cleaned(ofEnemies, biomeBanks), all = biomeBanks;
  all.insert(all.end(), enemyBanks.begin(), enemyBanks.end());
  if (AreSameSet(all, _currentRunBanks) && AreSameSet(biomeBanks, _currentPreloadedRunBanks)) return;

  for (const auto& bank : _currentRunBanks) UnloadBank(bank);
  for (const auto& bank : all) LoadBank(bank, Contains(biomeBanks, bank));
  _currentRunBanks = std::move(all);
  _currentPreloadedRunBanks = std::move(biomeBanks);
}

void SoundManager::Begin(Instance& instance, const Event& event) {
  if (!event) return;
  instance = Sound::Current().Create(event);
  instance->Start();
}

void SoundManager::End(Instance& instance) {
  if (!instance) return;
  instance->Stop();
  instance->Release();
  instance = {};
}

void SoundManager::StopCurrentMusic() {
  End(_music);
  SetMusicIntensity(false);
}

void SoundManager::PlayMusic(const Event& event) {
  StopCurrentMusic();
  Begin(_music, event);
}

void SoundManager::OnGameLobbyEnter(bool isNight) { PlayMusic(isNight ? hubMusicEventNight : hubMusicEvent); }
void SoundManager::PlayEndOfRunMusic() { PlayMusic(endOfRunMusic); }

void SoundManager::SetMusicIntensity(bool isIntense) {
  Sound::Current().SetParameter(Intensity, isIntense ? 1.f : 0.f);
}

void SoundManager::UpdateMusicParameter(const std::string& name, float value) {
  if (name == Intensity)
    SetMusicIntensity(value > 0);
  else if (_music)
    _music->SetParameter(name, value);
}

void SoundManager::PauseCurrentMusic(bool pause) {
  if (!_music) return;
  if (pause) {
    _timelinePosition = _music->TimelinePosition();
    _music->Stop();
  } else {
    _music->SetTimelinePosition(_timelinePosition);
    _music->Start();
  }
}

bool SoundManager::IsFlutePlayingInHub() const {
  if (!_music) return false;
  int position = _music->TimelinePosition();
  return (position >= 16'000 && position <= 46'000) || (position >= 200'000 && position <= 230'000);
}

void SoundManager::SetMute(bool isMuted) { Sound::Current().SetMuted(isMuted); }

void SoundManager::SetMusicVolume(float volume) { Sound::Current().SetBusVolume(MusicBus, volume); }
void SoundManager::SetFxVolume(float volume) {
  Sound::Current().SetBusVolume(EffectsBus, volume);
  Sound::Current().SetBusVolume(ReviveBus, volume);
}
float SoundManager::GetMusicVolume() const { return Sound::Current().BusVolume(MusicBus); }
float SoundManager::GetFxVolume() const { return Sound::Current().BusVolume(EffectsBus); }

void SoundManager::OnStartScreenEnter() {
  StopCurrentMusic();
  SetMusicVolume(Managers::Settings->GetMusicVolume());
  SetFxVolume(Managers::Settings->GetFxVolume());
}

void SoundManager::OnRunEnter() {
  _mainMusicIsOverwritten = false;
  StopCurrentMusic();
}

void SoundManager::OnRoomCleared(RoomType type) {
  if (type == RoomType::Boss)
    OnBossRoomCleared();
  else
    SetMusicIntensity(false);
}

void SoundManager::OnBossRoomCleared() {
  StopCurrentMusic();
  PlayOnce(bossClearedSoundEffect);
}

void SoundManager::OnRoomExited() {
  if (_mainMusicIsOverwritten) StopCurrentMusic();
}

void SoundManager::OnPlayerHit(const Event& hitSound) {
  PlayOnce(hitSound);
  StopRoutine(_playerHit);
  _playerHit = StartRoutine(ShowPlayerHit());
}

Routine SoundManager::ShowPlayerHit() {
  Sound::Current().SetParameter(PlayerHit, 1);
  co_await Seconds(PlayerHitDuration);
  Sound::Current().SetParameter(PlayerHit, 0);
}

void SoundManager::OnPlayerDied() {
  StopRoutine(_playerHit);
  Sound::Current().SetParameter(PlayerHit, 1);
}

void SoundManager::OnPlayerRevived() { Sound::Current().SetParameter(PlayerHit, 0); }

void SoundManager::OnRunFinished() {
  Sound::Current().SetParameter(PlayerHit, 0);
  StopCurrentMusic();
}

void SoundManager::PlayOnce(const Event& event) { Sound::PlayOnce(event); }

void SoundManager::PlayFirst(const std::vector<RewardSoundByRarity>& sounds, RarityBaseEnum rarity) {
  auto found = std::ranges::find(sounds, rarity, &RewardSoundByRarity::Rarity);
  if (found != sounds.end()) PlayOnce(found->SoundEvent);
}

void SoundManager::PlayLevelUpSound(float levelPercentage) {
  float pitch = 0.75f + 0.75f * std::clamp(levelPercentage, 0.f, 100.f) / 100;
  Sound::PlayOnce(levelUpSound, {}, pitch);
}

void SoundManager::StartLoopSound(const Event& event, const std::string& loopId) {
  StopLoopSound(loopId);
  if (event) Begin(_loops[loopId], event);
}

void SoundManager::UpdateSoundLoopParameter(const std::string& name, float value, const std::string& loopId) {
  if (auto* loop = _loops.Find(loopId); loop && *loop) (*loop)->SetParameter(name, value);
}

void SoundManager::StopLoopSound(const std::string& loopId) {
  if (auto* loop = _loops.Find(loopId)) End(*loop);
  _loops.Remove(loopId);
}

void SoundManager::StopAllLoopSounds() {
  for (auto& [id, loop] : _loops) End(loop);
  _loops.Clear();
}

}  // namespace game
