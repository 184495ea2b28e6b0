#pragma once

#include <functional>
#include <string>

namespace game {

// Takes what the player gets during a run.
class PlayerLootHandler {
 public:
  virtual ~PlayerLootHandler() = default;

  // Into the in-run inventory, shown beside the player.
  virtual void ObtainInventoryItemWithLootIndicator(const std::string& itemId, int amount,
                                                    std::function<void()> onLootProcessed,
                                                    bool sendAnalyticsEvent,
                                                    const std::string& analyticsItemOrigin) = 0;
};

}  // namespace game
