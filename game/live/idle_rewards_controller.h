#pragma once

#include <memory>
#include <string>

#include "engine/date_time.h"
#include "engine/event.h"
#include "engine/ordered_map.h"

namespace game {

struct SerializableIdleRewardsState;

class IdleRewardsRewardTypeController {
 public:
  virtual ~IdleRewardsRewardTypeController() = default;
  virtual int GetRewardsAmountForTime(engine::Duration duration) const = 0;
};

// What comes to the player while nobody plays.
class IdleRewardsController : public engine::Object {
 public:
  engine::OrderedMap<std::string, std::shared_ptr<IdleRewardsRewardTypeController>> RewardTypes;  // by item
  virtual SerializableIdleRewardsState ToSerializable() const = 0;
};

}  // namespace game
