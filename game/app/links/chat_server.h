#pragma once

#include <filesystem>
#include <string>

#include "engine/component.h"
#include "engine/event.h"

namespace game {

// Where players meet and get help.
class ChatServerManager {
 public:
  // To those who help.
  static void UploadFileToChatServer(const std::filesystem::path& filePath, const std::string& message);
  static bool CanUpload();
  // With its message, and whether the file is there.
  static engine::SafeAction<const std::string&, bool> OnUploadEnded;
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
