#include "game/live/daily_rewards_ui_handler.h"

#include <algorithm>
#include <utility>

#include "engine/template.h"
#include "game/core/managers.h"
#include "game/live/daily_rewards_controller.h"
#include "game/live/missions/mission_controller.h"
#include "game/progression/character_progression_config.h"
#include "game/progression/guild_controller.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_popup.h"
#include "game/ui/items/describable_item_icon.h"

namespace game {

using namespace engine;

REGISTER_TYPE(DailyRewardUiHandler);
REGISTER_TYPE(DailyRewardsUiHandler);

namespace {
// Who comes along as a gift is introduced.
void Describe(const RewardConfig& reward) {
  for (const auto& [id, character] : Managers::Progression->Guild->Characters)
    if (character->Config->UnlockerItem && character->Config->UnlockerItem->Id() == reward.ItemId()) {
      Managers::GlobalUi->OpenCharacterDetailsPopup(character->Config);
      return;
    }
  Managers::GlobalUi->OpenItemDescription(reward);
}
}  // namespace

void DailyRewardUiHandler::Initialize(int dayIndex, const RewardConfig& reward, RewardState state,
                                      OnRewardClick onClick) {
  _dayText->Text = std::to_string(dayIndex + 1);
  _itemIcon->InitializeWithReward(
      reward, state,
      [dayIndex, onClick = std::move(onClick)](DescribableItemIcon& icon) { onClick(dayIndex, icon.Reward); },
      state == RewardState::Claimable);
}

void DailyRewardsUiHandler::OnCreated() {
  const auto& daily = *Managers::Progression->DailyRewards;
  const auto& rewards = daily.CurrentRewards();
  auto days = _daysParent->FindAll<DailyRewardUiHandler>();
  for (size_t i = 0; i < days.size(); ++i) {
    days[i]->Owner().SetActive(i < rewards.size());
    if (i >= rewards.size()) continue;
    auto day = static_cast<int>(i);
    auto state = day < daily.CurrentProgress()    ? RewardState::Claimed
                 : day == daily.CurrentProgress() ? RewardState::Claimable
                                                  : RewardState::Display;
    days[i]->Initialize(day, rewards[i], state, [](int, auto& reward) { Describe(reward); });
  }
  if (!daily.HasObtainedOneTimeRewards())
    _descriptionText->Text = (daily.AlreadyHasLastOneTimeReward() ? _alreadyOwnedText : _oneTimeText).Text();
}

// Not before the popup takes answers.
void DailyRewardsUiHandler::OnClaimCurrentDayReward() {
  if (Owner().FindInParents<LuiPopup>()->CanClose())
    Managers::Progression->DailyRewards->ClaimCurrentDayReward();
}

}  // namespace game
