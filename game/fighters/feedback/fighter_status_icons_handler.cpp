#include "game/fighters/feedback/fighter_status_icons_handler.h"

#include <algorithm>

#include "engine/template.h"
#include "engine/world.h"
#include "game/combat/statuses/status_core.h"
#include "game/core/misc_math.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_statuses_handler.h"

namespace game {

using namespace engine;

REGISTER_TYPE(FighterStatusIconsHandler);
REGISTER_TYPE(FighterStatusIconUi);

void FighterStatusIconsHandler::AddStatusIcon(const StatusContextPtr& statusContext) {
  if (!_parent || !_statusIconPrefab || !statusContext || !statusContext->Status) return;
  const std::string& id = statusContext->Status->Id();
  if (std::ranges::count(_activeIcons, id, &ActiveIcon::StatusId)) return;
  auto* icon = Instantiate(*_statusIconPrefab, _parent.Get()).Find<FighterStatusIconUi>();
  icon->Initialize(statusContext, this);
  _activeIcons.push_back({id, icon});
  Arrange();
}

void FighterStatusIconsHandler::RemoveStatusIcon(const std::string& statusId) {
  std::erase_if(_activeIcons, [&](const ActiveIcon& active) {
    if (active.StatusId != statusId) return false;
    if (active.Icon) Destroy(active.Icon->Owner());
    return true;
  });
  Arrange();
}

void FighterStatusIconsHandler::RemoveAllIcons() {
  for (const auto& active : std::exchange(_activeIcons, {}))
    if (active.Icon) Destroy(active.Icon->Owner());
}

void FighterStatusIconsHandler::Arrange() {
  float x = -_spacing * (static_cast<float>(_activeIcons.size()) - 1) / 2;
  for (const auto& active : _activeIcons) {
    if (active.Icon) active.Icon->Owner().SetLocalPosition({x, 0});
    x += _spacing;
  }
}

void FighterStatusIconUi::Initialize(const StatusContextPtr& statusContext,
                                     Ref<FighterStatusIconsHandler> iconsHandler) {
  _status = statusContext;
  _statusId = statusContext->Status->Id();
  _iconsHandler = iconsHandler;
  _icon->Sprite = statusContext->Status->Icon();
  Show(*statusContext);
}

void FighterStatusIconUi::OnUpdate() {
  auto statuses = _status && _status->Target() ? _status->Target()->Statuses : nullptr;
  _status = statuses && _status->Status ? statuses->TryGetAppliedStatus(*_status->Status) : nullptr;
  if (_status)
    Show(*_status);
  else if (_iconsHandler)
    _iconsHandler->RemoveStatusIcon(_statusId);
}

void FighterStatusIconUi::Show(const StatusContext& status) {
  int stacks = status.CurrentStacksAmount();
  _stacksCounter->Text = stacks > 1 ? MiscMath::ToReadableString(stacks, 4) : "";
  if (!_timeIndicator || status.StackInstances.empty()) return;
  bool isLimited = status.StackInstances.front().HasLimitedTime && status.Status->Duration() > 0;
  float passed = isLimited ? 1 - status.MaxDurationRemaining() / status.Status->Duration() : 0;
  _timeIndicator->SetLocalScale({1, std::clamp(passed, 0.f, 1.f)});
}

}  // namespace game
