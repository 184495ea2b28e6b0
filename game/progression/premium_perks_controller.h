#pragma once

namespace game {

// What the player has bought for good.
class PremiumPerksController {
 public:
  virtual ~PremiumPerksController() = default;
  virtual bool HasAdRemoval() const = 0;
};

}  // namespace game
