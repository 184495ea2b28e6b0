#pragma once

#include <vector>

#include "engine/component.h"
#include "engine/drawing/line_renderer.h"
#include "engine/drawing/sprite.h"
#include "game/core/engine_types.h"

namespace game {

// Changes the texture of its object's renderer, by itself or when a clip says so.
class AnimatedRenderer : public engine::Component {
 public:
  enum class SpriteAnimationType { AutomaticSpriteAnimation = 0, ManualSpriteAnimation = 1, None = 2 };

  AUTHORED(engine::Component, _animationType, _textureList, _updateTimeInMs, _randomizeFirstTexture)
  OPERATIONS(engine::Component, SetTextureSpriteIndex)

  void SetTextureSpriteIndex(int textureIndex);

  void OnCreated() override;
  void OnUpdate() override;

 private:
  SpriteAnimationType _animationType = SpriteAnimationType::AutomaticSpriteAnimation;
  std::vector<Ref<engine::Sprite>> _textureList;
  float _updateTimeInMs = 60;  // of each texture
  bool _randomizeFirstTexture = false;

  Ref<engine::Renderer> _renderer;
  float _timeElapsed = 0;
  int _currentTextureIndex = 0;
};

// A line from where its object appeared to where it is.
class AnimatedLineRenderer : public AnimatedRenderer {
 public:
  enum class LineAnimationType { StartToCurrentPosition = 0 };
  AUTHORED(AnimatedRenderer, _lineAnimationType)

  void OnCreated() override;
  void OnEnabled() override;
  void OnUpdate() override;

 private:
  LineAnimationType _lineAnimationType = LineAnimationType::StartToCurrentPosition;
  Ref<engine::LineRenderer> _lineRenderer;
};

}  // namespace game
