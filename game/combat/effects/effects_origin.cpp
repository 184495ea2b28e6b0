#include "game/combat/effects/effects_origin.h"

#include "engine/guid.h"
#include "game/core/texts/string_extensions.h"

namespace game {

EffectsOriginExtraData::EffectsOriginExtraData(std::vector<ContextPtr> applierContexts,
                                               std::shared_ptr<const game::HitDescription> hitDescription,
                                               std::optional<game::AttributesSnapshot> attributesSnapshot,
                                               float genericParameter, Vec2 genericParameterVector,
                                               std::string originId)
    : ApplierContexts(std::move(applierContexts)),
      HitDescription(std::move(hitDescription)),
      AttributesSnapshot(std::move(attributesSnapshot)),
      GenericParameter(genericParameter),
      GenericParameterVector(genericParameterVector),
      OriginId(std::move(originId)) {
  if (IsBlank(OriginId)) OriginId = engine::NewGuid();
}

void EffectsOriginExtraData::UpdateEffectsOrigin(const game::AttributesSnapshot& attributesSnapshot,
                                                 std::string originId) {
  AttributesSnapshot = attributesSnapshot;
  OriginId = std::move(originId);
}

const game::AttributesSnapshot& EffectsOriginExtraData::SnapshotOrDefaults() const {
  static const game::AttributesSnapshot defaults;
  return AttributesSnapshot ? *AttributesSnapshot : defaults;
}

}  // namespace game
