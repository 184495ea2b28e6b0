#pragma once

#include <string>
#include <vector>

#include "engine/component.h"
#include "engine/ordered_map.h"

namespace engine {

class Sprite;

// An effect that plays by itself, sprite after sprite, in the sprite renderer of the same object.
class FlipBook : public Component {
 public:
  struct Animation {
    AUTHORED(None, Sprites, SpritesPerSecond)
    std::vector<Ref<Sprite>> Sprites;
    float SpritesPerSecond = 12;
  };
  AUTHORED(Component, Animations, StartingAnimation, IsLooping)

  OrderedMap<std::string, Animation> Animations;
  std::string StartingAnimation;  // plays whenever it is enabled
  bool IsLooping = false;         // else the last sprite stays

  void Play(const std::string& animation, bool isLooping);  // from its beginning; an unknown one is logged
  bool IsPlaying() const { return _current; }

  void OnEnabled() override;
  void OnUpdate() override;

 private:
  const Animation* _current = nullptr;
  bool _isLoopingNow = false;
  float _elapsed = 0;

  void Show();
};

}  // namespace engine
