#include "game/app/platform/update_game_popup.h"

#include <memory>
#include <utility>

#include "engine/template.h"
#include "game/core/managers.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_popup.h"

namespace game {

using namespace engine;

REGISTER_TYPE(UpdateGamePopup);

Routine UpdateGamePopup::Ask(std::function<void(Action)> startUpdate, bool canUpdateBeDelayed) {
  auto isOver = std::make_shared<bool>(false);
  Action end = [isOver] { *isOver = true; };
  auto& object = Managers::GlobalUi->InstantiatePopup("Popup - UpdateGame");
  object.GetInChildren<UpdateGamePopup>().Initialize([startUpdate, end] { startUpdate(end); }, end,
                                                     canUpdateBeDelayed);
  Ref popup = &object.Get<LuiPopup>();
  co_await Until([isOver, popup] { return *isOver || !popup; });
  if (popup) popup->CloseWhenAllowed();
}

void UpdateGamePopup::Initialize(Action startUpdate, Action delayUpdate, bool canUpdateBeDelayed) {
  startUpdateCallback = std::move(startUpdate);
  delayUpdateCallback = std::move(delayUpdate);
  delayUpdateButton->SetActive(canUpdateBeDelayed);
}

}  // namespace game
