#pragma once

#include "game/app/links/chat_server.h"
#include "game/core/engine_types.h"

namespace game {

// Thanks whoever has seen the end, and shows where to find the others, if there is such a place.
class FinishedGamePopup : public ChatServerButtonUiHandler {
 public:
  AUTHORED(ChatServerButtonUiHandler, _chatServerButton)
  void OnCreated() override;

 private:
  Ref<engine::SceneObject> _chatServerButton;
};

}  // namespace game
