#pragma once

#include <functional>

#include "engine/component.h"
#include "engine/text/localized_text.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"
#include "game/progression/rewards.h"

namespace game {

class DescribableItemIcon;
enum class RewardState;

// One of the days.
class DailyRewardUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _dayText, _itemIcon)
  using OnRewardClick = std::function<void(int day, const RewardConfig& reward)>;

  void Initialize(int dayIndex, const RewardConfig& reward, RewardState state, OnRewardClick onClick);

 private:
  Ref<engine::Label> _dayText;
  Ref<DescribableItemIcon> _itemIcon;
};

// The gifts of these days. The next one is claimed here.
class DailyRewardsUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _daysParent, _descriptionText, _oneTimeText, _alreadyOwnedText)
  OPERATIONS(engine::Component, OnClaimCurrentDayReward)

  void OnClaimCurrentDayReward();
  void OnCreated() override;

 private:
  Ref<engine::SceneObject> _daysParent;
  Ref<engine::Label> _descriptionText;  // only of those that are given once
  engine::LocalizedText _oneTimeText, _alreadyOwnedText;
};

}  // namespace game
