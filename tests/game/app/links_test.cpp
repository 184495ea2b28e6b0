#include "engine/ui/label.h"
#include "game/app/links/chat_server.h"
#include "game/app/links/deep_link_manager.h"
#include "game/core/managers.h"
#include "game/core/settings_manager.h"
#include "game/hub/fanarts_manager.h"
#include "game/hub/settings_ui_handler.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_views_controller.h"
#include "tests/engine/web_server.h"
#include "tests/game/app/services_fixture.h"

namespace game {
namespace {

using LinksTest = ServicesTest;

TEST_F(LinksTest, LinksShowAgainWhatWasSeen) {
  struct {
    const char *link, *forgotten;
  } cases[] = {
      {"marrowgate://wnp", "5.0.0 "},
      {"marrowgate://WNP/?from=mail#top", "5.0.0 "},
      {"marrowgate://pet-update", "4.0.0 "},
      {"marrowgate://winter-event/", "WinterEvent "},
      {"marrowgate://elsewhere/wnp", ""},
      {"wnp", ""},
      {"", ""},
  };
  Start(R"({"links": {"launchLink": {"answer": "marrowgate://wnp"}}})");
  Managers::Settings->WhatsNewPopupVersion = "5.0.0";
  SettingsManager::SetHasSeenWhatsNewPopup("5.0.0", true);
  DeepLinkManager::Instance().HandleDeepLink();
  EXPECT_FALSE(SettingsManager::HasSeenWhatsNewPopup("5.0.0"));
  for (const auto& [link, expected] : cases) {
    const char* all[] = {"4.0.0", "5.0.0", "WinterEvent"};
    for (const char* version : all) SettingsManager::SetHasSeenWhatsNewPopup(version, true);
    DeepLinkManager::Instance().OnDeepLinkActivated(link);
    std::string forgotten;
    for (const char* version : all)
      if (!SettingsManager::HasSeenWhatsNewPopup(version)) forgotten += std::string(version) + " ";
    EXPECT_EQ(forgotten, expected) << link;
  }
}

TEST_F(LinksTest, ALinkAlsoWorksWhileTheGameRuns) {
  Start(R"({"links": {"opened": [{"after": 2, "link": "marrowgate://pet-update"}]}})");
  SettingsManager::SetHasSeenWhatsNewPopup("4.0.0", true);
  DeepLinkManager::Instance().HandleDeepLink();
  app->Frame(0.05);
  engine::World::Current().LoadScene("TrainingRoom");
  Run(3);
  EXPECT_FALSE(SettingsManager::HasSeenWhatsNewPopup("4.0.0"));
}

TEST_F(LinksTest, APageAboutAPictureLeadsToThePicture) {
  Build("FILE_SHARING_ADDRESS=https://files.example");
  Start();
  const std::string download = "https://files.example/uc?export=download&id=1aB";
  for (const auto& [link, picture] :
       {std::pair<std::string, std::string>("https://files.example/file/d/1aB/view?from=mail", download),
        {"https://files.example/file/d/1aB", download},
        {download, download},
        {"https://pictures.example/file/d/1aB/view", "https://pictures.example/file/d/1aB/view"}}) {
    FanartsManager::FanartData fanart;
    fanart.artUrl = link;
    EXPECT_EQ(fanart.FormattedArtUrl(), picture);
  }
}

TEST_F(LinksTest, AnUploadBringsTheMessageAndEveryByteOfTheFile) {
  WebServer server("HTTP/1.1 204 No Content\r\nContent-Length: 0\r\nConnection: close\r\n\r\n");
  Build("CHAT_SERVER_WEBHOOK=" + server.Url + "hooks/7/secret-token");
  Start();
  std::string bytes(200'000, '\0');
  for (size_t i = 0; i < bytes.size(); ++i) bytes[i] = static_cast<char>(i * 31 + i / 256);
  std::ofstream(folder / "progress.udf", std::ios::binary) << bytes;
  ChatServerManager::UploadFileToChatServer(folder / "progress.udf", "case id: 7");
  for (int i = 0; i < 500 && !HasLogged("File uploaded successfully!"); ++i) {
    app->Frame(0.01);
    usleep(2000);
  }
  EXPECT_TRUE(HasLogged("File uploaded successfully!"));
  EXPECT_TRUE(server.Asked.starts_with("POST /hooks/7/secret-token"));
  EXPECT_NE(server.Asked.find("name=\"content\"\r\n\r\ncase id: 7\r\n"), std::string::npos);
  EXPECT_NE(server.Asked.find(
                "name=\"file\"; filename=\"progress.udf\"\r\nContent-Type: application/octet-stream\r\n\r\n" +
                bytes + "\r\n"),
            std::string::npos);

  ChatServerManager::UploadFileToChatServer(folder / "missing", "");
  EXPECT_EQ(errors, 1);
  EXPECT_FALSE(HasLogged("secret-token"));
}

TEST_F(LinksTest, WhoeverSendsHisSaveLearnsWhetherItArrived) {
  for (bool arrives : {false, true}) {
    app.reset();
    log.clear();
    WebServer server(std::string("HTTP/1.1 ") + (arrives ? "204 No Content" : "503 Busy") +
                     "\r\nContent-Length: 0\r\nConnection: close\r\n\r\n");
    Build("CHAT_SERVER_WEBHOOK=" + server.Url);
    Start();
    auto& ui = *Managers::GlobalUi;
    ui.ShowSceneView(LuiViewType::Settings);
    Run(0.5);
    auto& view = ui.GetSceneView(LuiViewType::Settings).Owner();
    auto& settings = *view.Find<SettingsUiHandler>();
    for (int click = 0; click < 7; ++click) settings.OnSecretOptionsButtonActivationClicked();
    auto& button = *view.ChildAt("panel/pages/save/view/rows/secret/support");
    ASSERT_TRUE(button.IsActiveSelf());
    settings.OpenSaveFileCase();
    ChatServerManager::UploadFileToChatServer(folder / "missing", "of somebody else");
    EXPECT_FALSE(button.Find<LuiButton>()->Interactable()) << "once is enough";
    for (int i = 0; i < 500 && !HasLogged(arrives ? "uploaded successfully" : "Error uploading"); ++i) {
      app->Frame(0.01);
      usleep(2000);
    }
    for (bool isShown : {false, true}) view.SetActive(isShown);  // until it is read out
    auto shown = button.ChildAt("label")->Find<engine::Label>()->Text;
    EXPECT_EQ(!shown.empty() && server.Asked.find("case id: " + shown + " - ") != std::string::npos, arrives);
    EXPECT_EQ(button.Find<LuiButton>()->Interactable(), !arrives);
    EXPECT_EQ(ui.IsPopupOpen(), !arrives);
  }
}

TEST_F(LinksTest, WithoutAnAddressNothingIsSent) {
  Start();
  ChatServerManager::UploadFileToChatServer(folder / "missing", "case id: 7");
  EXPECT_EQ(engine::Http::Current().OpenRequests(), 0);
  EXPECT_TRUE(HasLogged("sends nothing to the chat server"));
  EXPECT_EQ(errors, 0);
}

}  // namespace
}  // namespace game
