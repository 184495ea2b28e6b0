#include "game/run/run_components_config.h"

namespace game {

void RunComponentsConfig::FindMistakes(const engine::FunctionRef<const std::string&>& tell) const {
  if (!_blueprint || !_specifics || !_biomesPool)
    return tell("a run needs _blueprint, _specifics and _biomesPool");
  // Biomes are counted by the blueprint's areas, also past those that a run skips.
  auto areas = _blueprint->AreasConfig().size(), biomes = areas;
  if (auto* preset = dynamic_cast<PresetRunBiomesPoolConfig*>(_biomesPool.Get()))
    biomes = preset->Biomes().size();
  if (auto* seeded = dynamic_cast<SetSeedRunBiomesPoolConfig*>(_biomesPool.Get()))
    biomes = static_cast<size_t>(seeded->BiomesAmount());
  if (biomes < areas)
    tell(_biomesPool->AssetName() + " has fewer biomes than " + _blueprint->AssetName() + " has areas");
}

}  // namespace game
