#pragma once

#include <string>

#include "engine/component.h"

namespace game {

// The game's own links, which players find in news: "marrowgate://wnp". Each has the next start screen show
// something again.
class DeepLinkManager : public engine::Component {
 public:
  AUTHORED(engine::Component)
  static DeepLinkManager& Instance();

  void HandleDeepLink();  // the one that began the game, and all that come later
  void OnDeepLinkActivated(const std::string& url);

  void OnCreated() override;
};

}  // namespace game
