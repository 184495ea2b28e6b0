#include "engine/drawing/flip_book.h"

#include <fmt/format.h>

#include "engine/clock.h"
#include "engine/drawing/sprite_renderer.h"
#include "engine/log.h"
#include "engine/template.h"

namespace engine {

REGISTER_TYPE(FlipBook);

void FlipBook::OnEnabled() {
  if (!StartingAnimation.empty()) Play(StartingAnimation, IsLooping);
}

void FlipBook::Play(const std::string& animation, bool isLooping) {
  _current = Animations.Find(animation);
  _isLoopingNow = isLooping;
  _elapsed = 0;
  if (_current && _current->Sprites.empty()) _current = nullptr;
  if (_current)
    Show();
  else
    Log::Warning(fmt::format("there is no animation '{}'", animation), Name());
}

void FlipBook::OnUpdate() {
  if (!_current) return;
  _elapsed += GameClock.delta;
  Show();
}

void FlipBook::Show() {
  const auto& sprites = _current->Sprites;
  auto place = static_cast<size_t>(_elapsed * _current->SpritesPerSecond);
  if (auto* renderer = Find<SpriteRenderer>())
    renderer->Sprite = sprites[_isLoopingNow ? place % sprites.size() : std::min(place, sprites.size() - 1)];
  if (!_isLoopingNow && place >= sprites.size()) _current = nullptr;
}

}  // namespace engine
