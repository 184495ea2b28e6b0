#pragma once

#include <filesystem>
#include <string>

#include "engine/component.h"

namespace game {

// Where players meet and get help.
class ChatServerManager {
 public:
  // To those who help. Nobody waits for it: how it ends is only logged.
  static void UploadFileToChatServer(const std::filesystem::path& filePath, const std::string& message);
  static bool HasInvitation();
  static void OpenInvitation();
};

class ChatServerButtonUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component)
  OPERATIONS(engine::Component, OpenChatServerLink)
  void OpenChatServerLink();
};

}  // namespace game
