#pragma once

#include <string>

#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"

namespace game {

// Says for three seconds whom the player is up against.
class BossTitleUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _bossText, _backgroundImage, _bossIcon)
  void Initialize(const std::string& title);

 private:
  Ref<engine::Label> _bossText;
  Ref<engine::Image> _backgroundImage, _bossIcon;

  void Vanish() { Owner().SetActive(false); }
};

}  // namespace game
