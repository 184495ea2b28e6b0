#pragma once

#include <optional>

#include "engine/assets.h"
#include "game/combat/areas/area_of_effects_behaviour.h"
#include "game/core/pools/pool_checkout.h"

namespace game {

// An area that is to be put somewhere, for whatever effect.
struct AoeSpawn {
  Ref<FighterEntity> Caster, Target;
  OriginPtr Origin;
  Vec2 Position;
  std::optional<float> Rotation{};               // else its template's
  Ref<engine::SceneObject> TransformToFollow{};  // if it is to follow anything
  Ref<engine::SceneObject> Parent{};             // if it is to hang on anything

  PoolCheckout<AreaOfEffectsBehaviour> Checkout(
      const engine::AssetRef<engine::SceneObject>& areaTemplate) const;
};

}  // namespace game
