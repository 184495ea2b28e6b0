#include <algorithm>

#include "game/core/managers.h"
#include "game/core/sound/sound_manager.h"
#include "game/fighters/enemies/enemy_archetype.h"
#include "game/progression/character_progression_controller.h"
#include "game/progression/progression_manager.h"
#include "game/run/room_setup_config.h"
#include "game/run/run_biome_config.h"

// What characters, pets, places and rooms sound like.

namespace game {

using namespace engine;

void SoundManager::OnCharacterEquipped(const CharacterProgressionController& character) {
  if (character.SoundBank() == _currentCharacterBank) return;
  UnloadBank(_currentCharacterBank);
  _currentCharacterBank = character.SoundBank();
  LoadBank(_currentCharacterBank, true);
  UpdateEquippedPetBanks();
}

void SoundManager::UpdateEquippedPetBanks() {
  UpdatePetBanks(Managers::Progression ? Managers::Progression->EquippedPetSoundBanks() : Banks());
}

void SoundManager::OnBiomeLoaded(const RunBiomeConfig& biome,
                                 const std::vector<Ref<EnemyArchetype>>& globalEnemyArchetypes) {
  Banks ofEnemies;
  for (const auto& archetype : globalEnemyArchetypes)
    if (archetype) std::ranges::copy(archetype->SoundBanks(), std::back_inserter(ofEnemies));
  KeepRunBanks(biome.SoundBanks(), std::move(ofEnemies));
}

void SoundManager::OnRoomStarted(const RoomSetupConfig& room, bool startMusic, const Event& areaMusic) {
  auto playOwn = [&](const Event& event) {
    _mainMusicIsOverwritten = true;
    PlayMusic(event);
  };
  switch (room.RoomType()) {
    case RoomType::EndOfArea:
    case RoomType::EndOfFractureArea:
      return playOwn(fountainMusic);
    case RoomType::Merchant:
      return playOwn(merchantMusic);
    case RoomType::Boss:
      return playOwn({});  // it begins its own when the fight does
    case RoomType::Cutscene:
      if (room.HasCutsceneWithOwnMusic()) return playOwn({});
      break;
    default:
      break;
  }
  bool isSilent = !_music || !_music->IsPlaying();
  if (startMusic || _mainMusicIsOverwritten || isSilent) {
    PlayMusic(areaMusic);
    _mainMusicIsOverwritten = false;
  }
  SetMusicIntensity(room.RoomType() == RoomType::Fight);
}

}  // namespace game
