#include "engine/drawing/particle_system.h"

#include <cmath>

#include "engine/clock.h"
#include "engine/drawing/sprite.h"
#include "engine/scene_object.h"
#include "engine/template.h"

namespace engine {

REGISTER_TYPE(ParticleSystem);

template <class Call>
void ParticleSystem::WithAllBelow(const Call& call) {
  Owner().Visit([&](Component& component) {
    if (auto* system = dynamic_cast<ParticleSystem*>(&component)) call(*system);
  });
}

void ParticleSystem::Play() {
  WithAllBelow([](ParticleSystem& system) { system.Begin(); });
}

void ParticleSystem::Stop() {
  WithAllBelow([](ParticleSystem& system) { system._isPlaying = false; });
}

void ParticleSystem::OnEnabled() {
  Renderer::OnEnabled();
  Begin();
}

void ParticleSystem::OnDisabled() {
  _isPlaying = false;
  _particles.clear();
}

void ParticleSystem::Begin() {
  _isPlaying = true;
  _elapsed = _due = 0;
  for (int i = 0; i < Burst; ++i) Emit();
}

float ParticleSystem::Between(Vec2 ends) {
  if (_dice == 0) _dice = Id().slot * 2654435761u + 1;
  _dice ^= _dice << 13, _dice ^= _dice >> 17, _dice ^= _dice << 5;
  return Lerp(ends.x, ends.y, static_cast<float>(_dice >> 8) / (1 << 24));
}

void ParticleSystem::Emit() {
  Vec2 place;
  if (Shape == EmissionShape::Rectangle)
    place = Vec2{Between({-0.5f, 0.5f}), Between({-0.5f, 0.5f})} * ShapeScale;
  if (Shape == EmissionShape::Circle)
    place = Vec2{std::sqrt(Between({0, 1})), 0}.Rotated(Between({0, 360})) * ShapeScale;
  Vec2 velocity = Vec2{Between(Speed), 0}.Rotated(Direction + Between({-Spread / 2, Spread / 2}));
  const Transform& own = Owner().Place();
  _particles.push_back(
      {own.Point(place), own.Direction(velocity), 0, std::max(Between(Lifetime), 0.01f), Between(Size)});
}

void ParticleSystem::OnUpdate() {
  float delta = GameClock.delta;
  if (!IsAlive() || delta == 0) return;
  for (auto& particle : _particles) {
    particle.age += delta;
    particle.velocity += Gravity * delta;
    particle.position += particle.velocity * delta;
  }
  std::erase_if(_particles, [](const Particle& particle) { return particle.age >= particle.lifetime; });

  if (!_isPlaying) return;
  for (_due += Rate * delta; _due >= 1; --_due) Emit();
  _elapsed += delta;
  if (!IsLooping && _elapsed >= Duration) _isPlaying = false;
}

void ParticleSystem::Draw(Canvas& canvas) const {
  for (const auto& particle : _particles) {
    float part = particle.age / particle.lifetime;
    Paint paint = PaintWith(Lerp(Color, EndColor, part));
    if (!Sprites.empty()) {
      const auto& sprite = Sprites[static_cast<size_t>(part * static_cast<float>(Sprites.size()))];
      if (sprite) DrawSprite(canvas, *sprite, {.origin = particle.position}, paint);
      continue;
    }
    int size = static_cast<int>(std::lround(particle.size * Lerp(1.f, EndSize, part)));
    float half = static_cast<float>(size / 2);
    canvas.Fill(Vec2{particle.position.x, -particle.position.y} * PixelsPerUnit - Vec2{half, half}, size,
                paint);
  }
}

}  // namespace engine
