#include "game/combat/effects/reaper_soul_spawn_config.h"

#include "engine/template.h"
#include "game/combat/statuses/status_core.h"
#include "game/core/constants.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_statuses_handler.h"

namespace game {

REGISTER_TYPE(ReaperSoulSpawnConfig);

void ReaperSoulSpawnConfig::ApplyStatus(const Ref<FighterEntity>& target) const {
  if (!target || !target->Statuses) return;
  target->Statuses->ApplyStatus({.Caster = target, .Status = _soulStatus.GetStatus(target)});
  engine::Sound::PlayOnce(_onCollectSound);
}

const game::ReaperSoulSpawnConfig& Constants::ReaperSoulSpawnConfig() {
  return *engine::Assets::Current().Load<game::ReaperSoulSpawnConfig>("ReaperSoulSpawnConfig");
}

}  // namespace game
