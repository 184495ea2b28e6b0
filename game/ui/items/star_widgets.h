#pragma once

#include <string>
#include <vector>

#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"

namespace game {

enum class StarState { Empty = 0, Filled = 1 };

class StarUiComponent : public engine::Component {
 public:
  AUTHORED(engine::Component, _image, _empty, _filled)
  void ToggleStar(StarState state);

 private:
  Ref<engine::Image> _image;
  Ref<engine::Sprite> _empty, _filled;
};

// What a star of a character gives, behind as many stars as it takes.
class CharacterStarUpgradeUi : public engine::Component {
 public:
  AUTHORED(engine::Component, _starsParent, _texts, _unlocked, _locked)
  void Initialize(int starLevel, bool unlocked, const std::string& text);
  void UpdateState(bool unlocked);

 private:
  Ref<engine::SceneObject> _starsParent;  // its first star is copied
  std::vector<Ref<engine::Label>> _texts;
  Ref<engine::SceneObject> _unlocked, _locked;
  std::vector<Ref<StarUiComponent>> _stars;
};

}  // namespace game
