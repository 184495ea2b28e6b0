#pragma once

#include <functional>
#include <vector>

#include "engine/assets.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"
#include "game/ui/widgets/lui_button.h"

namespace game {

class IDescribableItem;
class StatusCore;

// Switches a panel over to what one status does, and back.
class DisplayStatusDetailsButtonUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _button, _icon, _displayStatusIcon, _hideStatusIcon)
  OPERATIONS(engine::Component, OnDisplayOrHideDetails)
  using OnStatus = std::function<void(const Ref<StatusCore>& status)>;

  LuiButton& Button() const { return *_button; }
  const Ref<StatusCore>& Status() const { return _status; }

  void Initialize(const Ref<StatusCore>& status, OnStatus onDisplayDetails, OnStatus onHideDetails);
  void UpdateState(bool areDetailsDisplayed);
  void OnDisplayOrHideDetails();

 private:
  Ref<LuiButton> _button;
  Ref<engine::Image> _icon;
  Ref<engine::SceneObject> _displayStatusIcon, _hideStatusIcon;
  Ref<StatusCore> _status;
  OnStatus _onDisplayDetails, _onHideDetails;
  bool _areDetailsDisplayed = false;
};

// The statuses that a description names: two at most, a button each. One at a time takes the place of the
// panel that it belongs to.
class LinkedStatusesUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _displayStatusButtonPrefabReference, _displayStatusButtonsParent,
           _linkedStatusDescriptionParent, _linkedStatusIcon, _linkedStatusName, _linkedStatusDescription)

  void Initialize(const IDescribableItem* item, const Ref<engine::SceneObject>& mainTooltip);
  void DisplayStatusDetails(const Ref<StatusCore>& status);
  void HideStatusDetails();
  void SetControllerInputsActive(bool isActive);

 private:
  engine::AssetRef<engine::SceneObject> _displayStatusButtonPrefabReference;
  Ref<engine::SceneObject> _displayStatusButtonsParent, _linkedStatusDescriptionParent;
  Ref<engine::Image> _linkedStatusIcon;
  Ref<engine::Label> _linkedStatusName, _linkedStatusDescription;
  std::vector<Ref<DisplayStatusDetailsButtonUiHandler>> _displayStatusDetailsButtons;
  Ref<engine::SceneObject> _mainTooltip;  // hidden meanwhile

  void ShowPanel(bool isStatusShown);
};

// A panel of its own for one status, which can be made small.
class DescribableStatusTooltipUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _icon, _name, _description, _showDetailsText, _detailsParent, _minimizedParent,
           _minimizeButton, _closeButton)
  OPERATIONS(engine::Component, ToggleDetails, Close)

  // Without a way to close it there is no button for that.
  void ShowItemDescription(const Ref<StatusCore>& status, std::function<void()> onCloseButtonPressed,
                           bool showMinimized);
  void ToggleDetails();
  void Close();

 private:
  Ref<engine::Image> _icon;
  Ref<engine::Label> _name, _description, _showDetailsText;
  Ref<engine::SceneObject> _detailsParent, _minimizedParent, _minimizeButton, _closeButton;
  std::function<void()> _onCloseButtonPressed;
  bool _detailsToggled = false;
};

}  // namespace game
