#pragma once

#include "engine/sound/sound.h"
#include "game/combat/statuses/status_picker.h"
#include "game/fighters/feedback/fx_types.h"

namespace game {

// Souls fly to whoever reaps them, and strengthen him.
class ReaperSoulSpawnConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, _spawnParticleParameters, _onCollectSound, _soulStatus)

  const game::SpawnParticleParameters& SpawnParticleParameters() const { return _spawnParticleParameters; }
  const StatusPicker& SoulStatus() const { return _soulStatus; }
  void ApplyStatus(const Ref<FighterEntity>& target) const;  // one soul arrived
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override {
    _spawnParticleParameters.CheckThatItArrives(tell);
  }

 private:
  game::SpawnParticleParameters _spawnParticleParameters;
  Ref<engine::SoundEvent> _onCollectSound;
  StatusPicker _soulStatus;
};

}  // namespace game
