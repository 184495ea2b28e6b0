#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/assets.h"
#include "engine/ui/events.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"
#include "game/live/missions/mission_controller.h"

// What every screen with missions is put together from.

namespace game {

class DescribableItemIcon;
class LuiButton;

// What to do, how far it is, and what it gives. Lists that are only read have no callback: they give nothing.
class MissionUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, background, description, progress, goal, progressBackground, rewardsParent,
           describableItemIconPrefab, inProgressText, claimButton, claimedCheckmark, claimOverlay,
           normalBackgroundReference, highlightedBackgroundReference, normalProgressBackgroundColor,
           highlightedProgressBackgroundColor)
  OPERATIONS(engine::Component, Claim, OnValidateMission)
  using OnClaim = std::function<void(const MissionPtr&)>;

  void Initialize(MissionPtr mission, OnClaim onClaim, bool isHighlighted, bool addCellNavigation);
  void Refresh();
  void Claim();
  void NavigationSelect();   // what a gamepad comes to first
  void OnValidateMission();  // developers needn't play for it

  const Ref<LuiButton>& ClaimButton() const { return claimButton; }

 private:
  Ref<engine::Image> background;
  Ref<engine::Label> description, progress, goal;
  Ref<engine::Image> progressBackground;
  Ref<engine::SceneObject> rewardsParent;
  engine::AssetRef<engine::SceneObject> describableItemIconPrefab;
  Ref<engine::SceneObject> inProgressText;
  Ref<LuiButton> claimButton;
  Ref<engine::SceneObject> claimedCheckmark, claimOverlay;
  engine::AssetRef<engine::Sprite> normalBackgroundReference, highlightedBackgroundReference;
  engine::Color normalProgressBackgroundColor, highlightedProgressBackgroundColor;

  MissionPtr _mission;
  OnClaim _onClaim;
  std::vector<Ref<DescribableItemIcon>> _rewardsDisplay;
  bool _addCellNavigation = false;

  void InitializeBackground(bool isHighlighted);
  void ShowRewards();
};

// A list of them.
class MissionsContainerUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, parent, missionUiHandlerReference)

  // In order: what can be claimed, what goes on, what is claimed.
  void Initialize(Missions missions, const MissionUiHandler::OnClaim& onClaim, bool isOrdered,
                  const std::vector<std::string>& highlightedIds = {});
  void Refresh();
  void NavigationSelectFirstMission();  // that can be claimed, if there is one

 private:
  Ref<engine::SceneObject> parent;
  engine::AssetRef<engine::SceneObject> missionUiHandlerReference;
  std::vector<Ref<MissionUiHandler>> _rows;
};

// One step of many towards something. Pressed, it pays, or shows what it will.
class MissionRewardStepUiHandler : public engine::Component, public engine::SelectListener {
 public:
  AUTHORED(engine::Component, unclaimedIcon, claimableIcon, claimedIcon, valueRequired, rewardsDisplay,
           rewardsParent, rewardIconReference)
  OPERATIONS(engine::Component, OnClick, OnInputBlockerClick)

  MissionPtr Mission;

  void Initialize(MissionPtr mission, std::function<void()> onClaim);
  // The last one stands at the end of the bar, and keys lead from each to the next.
  static void PlaceAlongBar(const std::vector<MissionRewardStepUiHandler*>& steps);
  void OnClick();
  void OnInputBlockerClick() { rewardsDisplay->SetActive(false); }
  void OnDeselect() override { rewardsDisplay->SetActive(false); }

 private:
  Ref<engine::SceneObject> unclaimedIcon, claimableIcon, claimedIcon;
  Ref<engine::Label> valueRequired;
  Ref<engine::SceneObject> rewardsDisplay, rewardsParent;
  engine::AssetRef<engine::SceneObject> rewardIconReference;
  std::function<void()> _onClaim;
};

// What to do, and its reward, which is claimed by pressing it.
class RunProgressionMissionUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _description, _reward, _cheatValidationButton)
  OPERATIONS(engine::Component, CheatValidate)

  void Initialize(MissionPtr mission, std::function<void()> onClaim);
  void UpdateRewardState();
  void CheatValidate();

 private:
  Ref<engine::Label> _description;
  Ref<DescribableItemIcon> _reward;
  Ref<engine::SceneObject> _cheatValidationButton;
  MissionPtr _mission;
  std::function<void()> _onClaim;

  void OnRewardClicked(DescribableItemIcon& icon);
};

}  // namespace game
