#include "game/run/run_biome_config.h"

#include "engine/template.h"
#include "game/fighters/enemies/enemy_archetype.h"

namespace game {

using namespace engine;

REGISTER_TYPE(RunBiomeConfig);
REGISTER_TYPE(RunBiomesConfigDataTable);

Ref<SoundEvent> RunBiomeConfig::GetSubAreaMusic(int subArea) const {
  if (_subBiomeMusics.empty()) return {};
  return _subBiomeMusics[HasSpecificSubareaMusic(subArea) ? subArea : 0];
}

}  // namespace game
