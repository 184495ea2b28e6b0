#pragma once

#include <vector>

#include "engine/drawing/renderer.h"

namespace engine {

enum class EmissionShape { Point, Circle, Rectangle };

// Sparks, dust and smoke. Pairs of numbers are the ends between which each particle's own value lies. The
// game's dice are not touched.
class ParticleSystem : public Renderer {
 public:
  AUTHORED(Renderer, IsLooping, Duration, Rate, Burst, Shape, ShapeScale, Direction, Spread, Lifetime, Speed,
           Gravity, Size, EndSize, Color, EndColor, Sprites)

  bool IsLooping = true;
  float Duration = 1;  // of the emission, when it does not loop
  float Rate = 10;     // particles a second
  int Burst = 0;       // at once, whenever it begins to play

  EmissionShape Shape = EmissionShape::Point;
  Vec2 ShapeScale{1, 1};  // the circle's radii, or the rectangle's sides
  float Direction = 90;   // degrees, counter-clockwise from the right
  float Spread = 360;

  Vec2 Lifetime{0.5f, 1};
  Vec2 Speed{1, 2};
  Vec2 Gravity;
  Vec2 Size{1, 2};                   // in pixels, of a particle without sprites
  float EndSize = 0;                 // so much of it is left at the end
  engine::Color Color;               // at the beginning
  engine::Color EndColor;            // and at the end
  std::vector<Ref<Sprite>> Sprites;  // one after another in a particle's life

  // These reach all particle systems below, too.
  void Play();
  void Stop();                                   // emits no more; what flies lives on
  bool IsPlaying() const { return _isPlaying; }  // it emits
  bool IsAlive() const { return _isPlaying || !_particles.empty(); }

  void OnEnabled() override;
  void OnDisabled() override;
  void OnUpdate() override;
  void Draw(Canvas& canvas) const override;

 private:
  struct Particle {
    Vec2 position, velocity;
    float age, lifetime, size;
  };
  std::vector<Particle> _particles;
  bool _isPlaying = false;
  float _elapsed = 0, _due = 0;
  uint32_t _dice = 0;

  float Between(Vec2 ends);
  void Begin();
  void Emit();
  template <class Call>
  void WithAllBelow(const Call& call);
};

}  // namespace engine
