#include "game/hub/hall/finished_game_popup.h"

#include "engine/template.h"
#include "game/app/env.h"

namespace game {

REGISTER_TYPE(FinishedGamePopup);

void FinishedGamePopup::OnCreated() {
  _chatServerButton->SetActive(!EnvUtils::Get("CHAT_SERVER_INVITATION").value_or("").empty());
}

}  // namespace game
