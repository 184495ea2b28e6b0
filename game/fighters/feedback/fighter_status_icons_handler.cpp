#include "game/fighters/feedback/fighter_status_icons_handler.h"

#include <algorithm>

#include "engine/template.h"
#include "engine/world.h"
#include "game/combat/statuses/status_core.h"
#include "game/core/collections.h"
#include "game/core/misc_math.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_statuses_handler.h"

namespace game {

using namespace engine;

REGISTER_TYPE(FighterStatusIconsHandler);
REGISTER_TYPE(FighterStatusIconUi);
REGISTER_TYPE(PlayerStatusIconUi);

void FighterStatusIconsHandler::AddStatusIcon(const StatusContextPtr& statusContext) {
  if (!_parent || !_statusIconPrefab || !statusContext || !statusContext->Status) return;
  const std::string& id = statusContext->Status->Id();
  if (Contains(_activeIcons, id, &ActiveIcon::StatusId)) return;
  auto* icon = Instantiate(*_statusIconPrefab, _parent.Get()).Find<StatusIcon>();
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
  if (_spacing == 0) return;
  float x = -_spacing * (static_cast<float>(_activeIcons.size()) - 1) / 2;
  for (const auto& active : _activeIcons) {
    if (active.Icon) active.Icon->Owner().SetLocalPosition({x, 0});
    x += _spacing;
  }
}

void StatusIcon::Initialize(const StatusContextPtr& statusContext,
                            Ref<FighterStatusIconsHandler> iconsHandler) {
  _status = statusContext;
  _statusId = statusContext->Status->Id();
  _iconsHandler = iconsHandler;
  ShowIcon(statusContext->Status->Icon());
  Show(*statusContext);
}

void StatusIcon::OnUpdate() {
  auto statuses = _status && _status->Target() ? _status->Target()->Statuses : nullptr;
  _status = statuses && _status->Status ? statuses->TryGetAppliedStatus(*_status->Status) : nullptr;
  if (_status)
    Show(*_status);
  else if (_iconsHandler)
    _iconsHandler->RemoveStatusIcon(_statusId);
}

void StatusIcon::Show(const StatusContext& status) {
  constexpr int Letters = 4;
  int stacks = status.CurrentStacksAmount();
  bool isLimited = !status.StackInstances.empty() && status.StackInstances.front().HasLimitedTime &&
                   status.Status->Duration() > 0;
  float passed = isLimited ? 1 - status.MaxDurationRemaining() / status.Status->Duration() : 0;
  ShowState(stacks > 1 ? MiscMath::ToReadableString(stacks, Letters) : "", std::clamp(passed, 0.f, 1.f));
}

void FighterStatusIconUi::ShowState(const std::string& stacks, float passedTime) {
  _stacksCounter->Text = stacks;
  if (_timeIndicator) _timeIndicator->SetLocalScale({1, passedTime});
}
void PlayerStatusIconUi::ShowState(const std::string& stacks, float passedTime) {
  _stacksCounter->Text = stacks;
  _timeIndicator->FillAmount = passedTime;
}

}  // namespace game
