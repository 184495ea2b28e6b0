#include "game/app/links/chat_server.h"

#include <fmt/format.h>

#include "engine/files.h"
#include "engine/http.h"
#include "engine/log.h"
#include "engine/template.h"
#include "game/app/analytics_manager.h"
#include "game/app/env.h"
#include "game/app/services/phone_services.h"
#include "game/app/services/services.h"
#include "game/core/managers.h"

namespace game {

using namespace engine;

REGISTER_TYPE(ChatServerButtonUiHandler);

namespace {
// A secret: whoever has it can write there.
std::string Webhook() { return EnvUtils::Get("CHAT_SERVER_WEBHOOK").value_or(""); }
std::string Invitation() { return EnvUtils::Get("CHAT_SERVER_INVITATION").value_or(""); }
}  // namespace

engine::SafeAction<const std::string&, bool> ChatServerManager::OnUploadEnded;

bool ChatServerManager::CanUpload() { return !Webhook().empty() && !EnvUtils::IsInEditor(); }

void ChatServerManager::UploadFileToChatServer(const std::filesystem::path& filePath,
                                               const std::string& message) {
  auto end = [message](const std::string& error) {
    if (!error.empty()) Log::Error(error);
    OnUploadEnded.Invoke(message, error.empty());
  };
  if (!CanUpload()) return Log::Info("This build sends nothing to the chat server: " + message);
  if (!std::filesystem::exists(filePath)) return end("File does not exist: " + filePath.string());
  std::vector<uint8_t> bytes;
  if (auto error = ReadWhole(filePath, bytes); !error.empty()) return end("Error uploading file: " + error);

  HttpRequest request{.Url = Webhook(),
                      .Form = {{.Name = "content", .Text = message, .FileName = ""},
                               {.Name = "file",
                                .Text = std::string(bytes.begin(), bytes.end()),
                                .FileName = filePath.filename().string()}},
                      .TimeLimit = std::chrono::minutes(2)};
  auto& http = Http::Current();
  http.Send(std::move(request),
            {&http, [end](const HttpAnswer& answer) {
               if (answer.IsOk()) {
                 Log::Info("File uploaded successfully!");
                 return end("");
               }
               auto status = fmt::format("the chat server answers {}", answer.Status);
               end("Error uploading file: " + (answer.Error.empty() ? status : answer.Error));
             }});
}

bool ChatServerManager::HasInvitation() { return !Invitation().empty(); }

void ChatServerManager::OpenInvitation() {
  auto invitation = Invitation();
  if (invitation.empty()) return Log::Warning("This build invites to no chat server");
  Services::Current().Links->Open(invitation);
}

void ChatServerButtonUiHandler::OpenChatServerLink() {
  Managers::Analytics->OnChatServerJoinButtonClicked();
  ChatServerManager::OpenInvitation();
}

}  // namespace game
