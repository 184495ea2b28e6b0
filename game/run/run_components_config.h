#pragma once

#include <utility>

#include "game/core/engine_types.h"
#include "game/run/run_biomes_pool_config.h"
#include "game/run/run_blueprint_config.h"
#include "game/run/run_specific_config.h"

namespace game {

// What a run is made from.
class RunComponentsConfig {
 public:
  AUTHORED(engine::None, _blueprint, _specifics, _biomesPool)
  RunComponentsConfig() = default;
  RunComponentsConfig(Ref<RunBlueprintConfig> blueprint, Ref<RunSpecificConfig> specifics,
                      Ref<ARunBiomesPoolConfig> biomesPool)
      : _blueprint(std::move(blueprint)),
        _specifics(std::move(specifics)),
        _biomesPool(std::move(biomesPool)) {}

  const Ref<RunBlueprintConfig>& Blueprint() const { return _blueprint; }
  const Ref<RunSpecificConfig>& Specifics() const { return _specifics; }
  const Ref<ARunBiomesPoolConfig>& BiomesPool() const { return _biomesPool; }

  // Whether they go together. For the content checks of whoever holds them.
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const;

 private:
  Ref<RunBlueprintConfig> _blueprint;
  Ref<RunSpecificConfig> _specifics;
  Ref<ARunBiomesPoolConfig> _biomesPool;
};

}  // namespace game
