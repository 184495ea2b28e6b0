#include "engine/template.h"
#include "game/combat/texts/description_tokens.h"
#include "game/run/run_biome_config.h"

namespace game {

class BiomeDescriptionTokenGenerator : public ADescriptionTokenGenerator {
 public:
  AUTHORED(ADescriptionTokenGenerator, biomeConfig)
  std::string GetValue(const ICombatEffectsApplierContext* context) const override;

 private:
  engine::Ref<RunBiomeConfig> biomeConfig;
};
REGISTER_TYPE(BiomeDescriptionTokenGenerator);

std::string BiomeDescriptionTokenGenerator::GetValue(const ICombatEffectsApplierContext*) const {
  return biomeConfig->BiomeName();
}

}  // namespace game
