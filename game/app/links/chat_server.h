#pragma once

#include <filesystem>
#include <functional>
#include <string>

#include "engine/component.h"

namespace game {

// Where players meet and get help.
class ChatServerManager {
 public:
  using OnUploaded = std::function<void(bool isThere)>;

  // To those who help. How it ends is logged, too.
  static void UploadFileToChatServer(const std::filesystem::path& filePath, const std::string& message,
                                     const OnUploaded& onUploaded = {});
  static bool CanUpload();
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
