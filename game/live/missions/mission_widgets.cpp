/*
 * Puts missions on screen as rows, lists, steps on a bar and single cards, and hands presses to
 * callbacks instead of paying rewards itself. Initialize gives a widget its mission and callback,
 * and has to come before calls that read the mission. Rows and icons are asked for by number from
 * their parent, so Initialize can be repeated as missions change. Nothing here subscribes to a
 * mission: whoever changes one has to refresh the widget.
 */
#include "game/live/missions/mission_widgets.h"

#include <algorithm>

#include "engine/template.h"
#include "game/core/collections.h"
#include "game/core/managers.h"
#include "game/live/missions/beginner_journey_controller.h"
#include "game/live/missions/periodic_missions_controller.h"
#include "game/progression/gear_configs.h"
#include "game/progression/progression_manager.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/items/describable_item_icon.h"
#include "game/ui/widgets/lui_button.h"
#include "game/ui/widgets/lui_scroll_navigation.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;
using UiUtils::SetShown;

REGISTER_TYPE(MissionUiHandler);
REGISTER_TYPE(MissionsContainerUiHandler);
REGISTER_TYPE(MissionRewardStepUiHandler);
REGISTER_TYPE(RunProgressionMissionUiHandler);

// A row.

void MissionUiHandler::Initialize(MissionPtr mission, OnClaim onClaim, bool isHighlighted,
                                  bool addCellNavigation) {
  _mission = std::move(mission);
  _onClaim = std::move(onClaim);
  _addCellNavigation = addCellNavigation;
  InitializeBackground(isHighlighted);
  Refresh();
}

void MissionUiHandler::InitializeBackground(bool isHighlighted) {
  // Both images are optional, so a row may be built without either.
  if (background)
    background->Sprite = (isHighlighted ? highlightedBackgroundReference : normalBackgroundReference).Load();
  if (progressBackground)
    progressBackground->Color =
        isHighlighted ? highlightedProgressBackgroundColor : normalProgressBackgroundColor;
}

void MissionUiHandler::Refresh() {
  description->Text = _mission->GenerateDescription();
  progress->Text = std::to_string(_mission->CurrentProgress());
  goal->Text = std::to_string(_mission->Config->ValueRequired());
  ShowRewards();
  bool isClaimed = _mission->AreRewardsClaimed();
  SetShown(inProgressText, !_mission->IsValidated());
  // The button needs a callback as well as a claimable mission. In a list that is only read, a
  // mission at 5 of 5 that is not yet claimed therefore shows neither button, checkmark nor
  // in-progress text.
  SetShown(claimButton, _mission->CanRewardsBeClaimed() && _onClaim);
  SetShown(claimedCheckmark, isClaimed);
  SetShown(claimOverlay, isClaimed);
}

void MissionUiHandler::ShowRewards() {
  const auto& rewards = _mission->Config->Rewards();
  auto icons = UiUtils::EnsureChildrenElementsAmount<DescribableItemIcon>(
      *rewardsParent, describableItemIconPrefab, static_cast<int>(rewards.size()));
  // The loop runs over the icons but indexes the rewards, so there must never be more icons than
  // rewards.
  for (size_t i = 0; i < icons.size(); ++i) {
    if (auto* gear = dynamic_cast<PreGeneratedInventoryItemGearConfig*>(rewards[i].RewardItem().Get()))
      icons[i]->InitializeWithGear(gear, false);
    else
      icons[i]->Initialize(rewards[i].RewardItem(), rewards[i].RewardAmount());
    icons[i]->Get<Button>().Navigation.Mode = NavigationMode::Automatic;
    // Refresh comes through here again with icons that may already have the component, so it is
    // added only where it is missing; otherwise copies would pile up. The cell is set to the whole
    // row, not to the icon.
    if (_addCellNavigation && !icons[i]->Find<LuiScrollRectCellNavigation>())
      icons[i]->Owner().Add<LuiScrollRectCellNavigation>().OverriddenCellObject = LayoutRect::Of(Owner());
  }
  _rewardsDisplay.assign(icons.begin(), icons.end());
}

void MissionUiHandler::Claim() {
  // The copy keeps the function alive while it runs. If the callback initializes this row again,
  // _onClaim is replaced, and without the copy the function being executed would be destroyed.
  if (auto onClaim = _onClaim) onClaim(_mission);  // it may show another mission here
}

void MissionUiHandler::NavigationSelect() {
  // Refresh decides whether the button is active, so this relies on the row being up to date. With
  // no button showing and no rewards, the selection stays where it was.
  if (claimButton && claimButton->Owner().IsActiveSelf())
    claimButton->Button()->Select();
  else if (!_rewardsDisplay.empty())
    _rewardsDisplay.front()->Get<Button>().Select();
}

void MissionUiHandler::OnValidateMission() {
  _mission->DevCheatValidateMission();
  auto& progression = *Managers::Progression;
  // The row doesn't know which holder its mission belongs to, so the listeners of every periodic
  // board and of the beginner journey are told.
  for (auto& [type, period] : progression.PeriodicMissionsGlobal->PeriodicMissions)
    period->OnPeriodicMissionsUpdated.Invoke(*period);
  progression.BeginnerJourney->OnBeginnerJourneyStateUpdated.Invoke(*progression.BeginnerJourney);
  Refresh();
}

// A list.

void MissionsContainerUiHandler::Initialize(Missions missions, const MissionUiHandler::OnClaim& onClaim,
                                            bool isOrdered, const std::vector<std::string>& highlightedIds) {
  // The list was passed by value, so sorting leaves the caller's order alone. Being stable, it
  // keeps the given order within a group: claimed A, ongoing B, claimable C, claimable D become C,
  // D, B, A.
  if (isOrdered)
    std::ranges::stable_sort(missions, {}, [](const MissionPtr& mission) {
      // Claimed is tested first because a claimed mission is usually validated too, and would
      // otherwise go to the top with those waiting to be claimed.
      return mission->AreRewardsClaimed() ? 2 : mission->IsValidated() ? 0 : 1;
    });
  auto rows = UiUtils::EnsureChildrenElementsAmount<MissionUiHandler>(*parent, missionUiHandlerReference,
                                                                      static_cast<int>(missions.size()));
  for (size_t i = 0; i < rows.size(); ++i)
    rows[i]->Initialize(missions[i], onClaim, Contains(highlightedIds, missions[i]->Id()), true);
  _rows.assign(rows.begin(), rows.end());
}

void MissionsContainerUiHandler::Refresh() {
  // Rows are redrawn in place and not sorted again: a mission just claimed keeps its position
  // until the next Initialize.
  for (auto& row : _rows) row->Refresh();
  NavigationSelectFirstMission();
}

void MissionsContainerUiHandler::NavigationSelectFirstMission() {
  if (_rows.empty()) return;
  auto first =
      std::ranges::find_if(_rows, [](const auto& row) { return row->ClaimButton()->Owner().IsActiveSelf(); });
  (first == _rows.end() ? _rows.front() : *first)->NavigationSelect();
}

// A step.

void MissionRewardStepUiHandler::Initialize(MissionPtr mission, std::function<void()> onClaim) {
  Mission = std::move(mission);
  _onClaim = std::move(onClaim);
  RewardState state = Mission->GetRewardState();
  // At most one of the three icons lights up; in the Display state all of them stay off.
  unclaimedIcon->SetActive(state == RewardState::Locked);
  claimableIcon->SetActive(state == RewardState::Claimable);
  claimedIcon->SetActive(state == RewardState::Claimed);
  valueRequired->Text = std::to_string(Mission->Config->ValueRequired());

  const auto& rewards = Mission->Config->Rewards();
  auto icons = UiUtils::EnsureChildrenElementsAmount<DescribableItemIcon>(*rewardsParent, rewardIconReference,
                                                                          static_cast<int>(rewards.size()));
  for (size_t i = 0; i < icons.size(); ++i)
    icons[i]->Initialize(rewards[i].RewardItem(), rewards[i].RewardAmount());
  // Starts closed, so a step that is initialized again doesn't keep the previous mission's rewards
  // open.
  rewardsDisplay->SetActive(false);
}

void MissionRewardStepUiHandler::PlaceAlongBar(const std::vector<MissionRewardStepUiHandler*>& steps) {
  for (size_t i = 0; i < steps.size(); ++i) {
    auto& anchor = LayoutRect::Of(steps[i]->Owner())->Anchor;
    // Four steps stand at 0.25, 0.5, 0.75 and 1 of the bar's width. Min and Max are equal, so a
    // step is pinned to a point and doesn't stretch with the bar.
    anchor.Min.x = anchor.Max.x = static_cast<float>(i + 1) / static_cast<float>(steps.size());
    // The first step has nothing before it. Each later one links itself and its predecessor in
    // both directions, which leaves the outer sides of the two ends as they were.
    if (i == 0) continue;
    auto &own = steps[i]->Get<Button>(), &before = steps[i - 1]->Get<Button>();
    own.Navigation.Left = &before;
    before.Navigation.Right = &own;
  }
}

void MissionRewardStepUiHandler::OnClick() {
  if (!Mission->CanRewardsBeClaimed()) return rewardsDisplay->SetActive(true);
  auto onClaim = _onClaim;  // it may show another mission here
  onClaim();
}

// A mission with its reward.

void RunProgressionMissionUiHandler::Initialize(MissionPtr mission, std::function<void()> onClaim) {
  _mission = std::move(mission);
  _onClaim = std::move(onClaim);
  _description->Text = _mission->GenerateDescription();
  // Only the first reward is shown, so a mission used here must have at least one.
  _reward->InitializeWithReward(
      _mission->Config->Rewards().front(), _mission->GetRewardState(),
      [self = Ref(this)](DescribableItemIcon& icon) {
        // The reference is tested when the press comes, so a press that outlives this widget does
        // nothing.
        if (self) self->OnRewardClicked(icon);
      },
      true);
  if (_mission->IsValidated()) SetShown(_cheatValidationButton, false);
}

void RunProgressionMissionUiHandler::OnRewardClicked(DescribableItemIcon& icon) {
  if (!_mission->CanRewardsBeClaimed()) return Managers::GlobalUi->OpenItemDescription(icon.Reward);
  // Claiming may close the screen that this widget is on. The reference tells afterwards whether
  // it is still there to be redrawn.
  Ref self(this);
  if (auto onClaim = _onClaim) onClaim();
  if (self) UpdateRewardState();
}

void RunProgressionMissionUiHandler::UpdateRewardState() {
  _reward->UpdateRewardState(_mission->GetRewardState());
}

void RunProgressionMissionUiHandler::CheatValidate() {
  _mission->DevCheatValidateMission();
  // The cheat changes the mission directly and no callback follows, so the icon is brought up to
  // date here.
  UpdateRewardState();
  SetShown(_cheatValidationButton, false);
}

}  // namespace game
