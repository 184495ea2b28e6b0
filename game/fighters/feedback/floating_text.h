#pragma once

#include "engine/animation/tween.h"
#include "engine/drawing/sprite_renderer.h"
#include "engine/drawing/world_text.h"
#include "game/core/pools/generic_pooled_entity.h"
#include "game/fighters/feedback/floating_text_types.h"

namespace game {

struct FloatingTextSizeSetup;

// Drops in, waits, and flies off, also while the game stands still.
class FloatingText : public GenericPooledEntity {
 public:
  AUTHORED(GenericPooledEntity, _text, _critImage)

  // Where it is to rest.
  void Initialize(const FloatingTextColor& color, std::string text, bool isCrit, bool toTheLeft,
                  const FloatingTextSizeSetup& setup);

  void OnPoolRelease() override { engine::KillTweens(Owner()); }

 private:
  engine::Ref<engine::WorldText> _text;
  engine::Ref<engine::SpriteRenderer> _critImage;

  void SetOpacity(float opacity);
  void Release() { ReleaseToPool(); }
};

}  // namespace game
