#include "game/fighters/feedback/animated_renderer.h"

#include "engine/clock.h"
#include "engine/errors.h"
#include "engine/random.h"
#include "engine/template.h"

namespace game {

using namespace engine;

REGISTER_TYPE(AnimatedRenderer);
REGISTER_TYPE(AnimatedLineRenderer);

void AnimatedRenderer::OnCreated() {
  _renderer = Find<Renderer>();
  if (_randomizeFirstTexture) _currentTextureIndex = Random::Range(0, static_cast<int>(_textureList.size()));
}

void AnimatedRenderer::OnUpdate() {
  if (_animationType != SpriteAnimationType::AutomaticSpriteAnimation || _textureList.empty()) return;
  if (_timeElapsed >= _updateTimeInMs / 1000) {
    SetTextureSpriteIndex((_currentTextureIndex + 1) % static_cast<int>(_textureList.size()));
    _timeElapsed = 0;
  } else {
    _timeElapsed += GameClock.delta;
  }
}

void AnimatedRenderer::SetTextureSpriteIndex(int textureIndex) {
  if (textureIndex < 0 || textureIndex >= static_cast<int>(_textureList.size()))
    throw ArgumentOutOfRange("textureIndex", textureIndex);
  _currentTextureIndex = textureIndex;
  if (_renderer) _renderer->OwnMaterial().MainTexture = _textureList[textureIndex];
}

void AnimatedLineRenderer::OnCreated() {
  AnimatedRenderer::OnCreated();
  _lineRenderer = Find<LineRenderer>();
}

void AnimatedLineRenderer::OnEnabled() {
  if (_lineRenderer) _lineRenderer->Points.assign(2, Owner().Position());
}

void AnimatedLineRenderer::OnUpdate() {
  AnimatedRenderer::OnUpdate();
  if (_lineRenderer && _lineRenderer->Points.size() == 2) _lineRenderer->Points[1] = Owner().Position();
}

}  // namespace game
