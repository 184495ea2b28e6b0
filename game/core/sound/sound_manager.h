#pragma once

#include <string>
#include <vector>

#include "engine/component.h"
#include "engine/ordered_map.h"
#include "engine/sound/sound.h"

namespace game {

class CharacterProgressionController;
class EnemyArchetype;
class RoomSetupConfig;
class RunBiomeConfig;
enum class RarityBaseEnum;
enum class RoomType;

struct RewardSoundByRarity {
  AUTHORED(engine::None, Rarity, SoundEvent)
  RarityBaseEnum Rarity{};
  engine::Ref<engine::SoundEvent> SoundEvent;
};

// The music, and every sound that belongs to the whole game rather than to one fighter. It also keeps the
// banks loaded that the current character, pets, biome and enemies sound from.
class SoundManager : public engine::Component {
 public:
  using Event = engine::Ref<engine::SoundEvent>;

  AUTHORED(engine::Component, hubMusicEvent, hubMusicEventNight, fountainMusic, merchantMusic, endOfRunMusic,
           bossClearedSoundEffect, rewardSoundsByRarity, lootChoiceSoundsByRarity, levelUpSound,
           rewardObtainedSound, rewardEquippedSound, upgradeObtainedSound, gearEquipSound, gearUnequipSound,
           gearLevelUp, celebrateSound, stackingSound, openPopupSound, closePopupSound, refusedSound)

  // Banks. A blank name is none.
  void LoadBank(const std::string& bank, bool loadSampleData);
  void UnloadBank(const std::string& bank);
  void OnCharacterEquipped(const CharacterProgressionController& character);
  void UpdateEquippedPetBanks();
  void UpdatePetBanks(const std::vector<std::string>& desired);
  void TemporaryLoadPetBanks(const std::vector<std::string>& banks);  // until the next update
  void OnBiomeLoaded(const RunBiomeConfig& biome,
                     const std::vector<engine::Ref<EnemyArchetype>>& globalEnemyArchetypes);

  // Music. What stops fades out.
  void StopCurrentMusic();
  void PlayMusic(const Event& event);  // none: silence
  void OnGameLobbyEnter(bool isNight);
  void PlayEndOfRunMusic();
  void SetMusicIntensity(bool isIntense);
  void UpdateMusicParameter(const std::string& name, float value);
  void PauseCurrentMusic(bool pause);
  bool IsFlutePlayingInHub() const;
  void SetMute(bool isMuted);

  void SetMusicVolume(float volume);
  void SetFxVolume(float volume);
  float GetMusicVolume() const;
  float GetFxVolume() const;
  void OnStartScreenEnter();

  // The run and its rooms. Rooms of one area share its music; some rooms bring their own, and the area's
  // begins anew after them.
  void OnRunEnter();
  void OnRoomStarted(const RoomSetupConfig& room, bool startMusic, const Event& areaMusic);
  void OnRoomCleared(RoomType type);
  void OnBossRoomCleared();
  void OnRoomExited();
  void OnPlayerHit(const Event& hitSound);
  void OnPlayerDied();
  void OnPlayerRevived();
  void OnRunFinished();

  // One-shots.
  void PlayRewardRaritySound(RarityBaseEnum rarity) { PlayFirst(rewardSoundsByRarity, rarity); }
  void PlayLootChoiceRaritySound(RarityBaseEnum rarity) { PlayFirst(lootChoiceSoundsByRarity, rarity); }
  void PlayLevelUpSound(float levelPercentage);  // higher with the percentage
  void PlayRewardObtainedSound() { PlayOnce(rewardObtainedSound); }
  void PlayRewardEquippedSound() { PlayOnce(rewardEquippedSound); }
  void PlayUpgradeObtainedSound() { PlayOnce(upgradeObtainedSound); }
  void PlayCelebrateSound() { PlayOnce(celebrateSound); }
  void PlayGearEquippedSound() { PlayOnce(gearEquipSound); }
  void PlayGearUnequippedSound() { PlayOnce(gearUnequipSound); }
  void PlayGearLevelUpSound() { PlayOnce(gearLevelUp); }
  void PlayOpenPopupSound() { PlayOnce(openPopupSound); }
  void PlayClosePopupSound() { PlayOnce(closePopupSound); }
  void PlayStackingSound() { PlayOnce(stackingSound); }
  void PlayRefusedSound() { PlayOnce(refusedSound); }

  // Loops that content starts and stops by an id of its own.
  void StartLoopSound(const Event& event, const std::string& loopId);
  void UpdateSoundLoopParameter(const std::string& name, float value, const std::string& loopId);
  void StopLoopSound(const std::string& loopId);
  void StopAllLoopSounds();

  void OnCreated() override;

 private:
  void KeepRunBanks(const std::vector<std::string>& biomeBanks, std::vector<std::string> enemyBanks);
  using Instance = engine::Ref<engine::SoundInstance>;
  using Banks = std::vector<std::string>;

  Event hubMusicEvent, hubMusicEventNight, fountainMusic, merchantMusic, endOfRunMusic;
  Event bossClearedSoundEffect;
  std::vector<RewardSoundByRarity> rewardSoundsByRarity, lootChoiceSoundsByRarity;
  Event levelUpSound, rewardObtainedSound, rewardEquippedSound, upgradeObtainedSound;
  Event gearEquipSound, gearUnequipSound, gearLevelUp, celebrateSound, stackingSound;
  Event openPopupSound, closePopupSound, refusedSound;

  std::string _currentCharacterBank;
  Banks _currentRunBanks, _currentPreloadedRunBanks, _currentPetBanks;
  Instance _music;
  int _timelinePosition = 0;  // where a pause left the music, in milliseconds
  engine::OrderedMap<std::string, Instance> _loops;
  engine::RoutineHandle _playerHit;
  bool _mainMusicIsOverwritten = false;  // a room plays its own in place of the area's

  void PlayOnce(const Event& event);
  void PlayFirst(const std::vector<RewardSoundByRarity>& sounds, RarityBaseEnum rarity);
  static void Begin(Instance& instance, const Event& event);
  static void End(Instance& instance);
  engine::Routine ShowPlayerHit();
};

}  // namespace game
