// One player with two devices, which meet in the cloud: a folder that both services files name.
#include "engine/app/state_report.h"
#include "game/app/cloud/halcyon_services_manager.h"
#include "game/app/cloud/login_popup.h"
#include "game/app/offers/offer_popups.h"
#include "game/app/saves/save_manager.h"
#include "game/app/services/cloud_services.h"
#include "game/app/shop/cash_shop_manager.h"
#include "game/core/managers.h"
#include "game/core/settings_manager.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/progression_manager.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_popup.h"
#include "game/ui/popups/save_conflict_popup.h"
#include "tests/game/app/services_fixture.h"

namespace game {
namespace {

using engine::Duration;
using engine::GameClock;
using engine::Ref;

constexpr const char* Marrow = "Marrow";

struct CloudServicesTest : ServicesTest {
  // With more to say about the cloud: "\"loadFile\": \"never\"".
  void StartDevice(const std::string& device, const std::string& more = "") {
    Start("{\"store\": {\"buy\": {\"answer\": \"paid\"}}, \"cloud\": {\"folder\": \"" +
              (folder / "cloud").string() + "\"" + (more.empty() ? "" : ", " + more) + "}}",
          device);
    // As the intro does, before it loads the save.
    Do(Cloud().InitializeHalcyonServices());
  }
  template <class Work>
  void Do(Work work, double seconds = 0.5) {
    Managers::Settings->StartRoutine(std::move(work));
    Run(seconds);
  }
  void SignIn() {
    Do(Cloud().LoginToPlayerAccountThenAuthenticate([] {}), 1);
    Popup<LoginPopup>()->OnHalcyonAccountLogin();
    Run(0.5);
  }
  void TakeCloudSave() {
    auto* popup = Popup<SaveConflictPopup>();
    popup->OnKeepRemote();
    popup->Owner().FindInParents<LuiPopup>()->Close();  // as its button does
    Run(2);
  }
  void Sync() { Do(Saves().SyncProgressionData(), 2); }

  template <class T>
  static T* Popup() {
    T* last = nullptr;
    for (const auto& object : Managers::GlobalUi->PopupCanvas()->Children())
      if (auto* popup = object->FindInChildren<T>(); popup && object->IsActive()) last = popup;
    return last;
  }
  static HalcyonServicesManager& Cloud() { return *Managers::HalcyonServices; }
  static SaveManager& Saves() { return *Managers::SaveManager; }
  static void Earn(int amount) { Give(Marrow, amount); }
  static int Owned() { return Has(Marrow); }
};

TEST_F(CloudServicesTest, TwoDevicesMeetDifferAndAreReconciled) {
  StartDevice("phone");
  SignIn();
  ASSERT_TRUE(Cloud().IsAuthenticated());
  Earn(7);
  Run(5);
  Sync();
  Quit();

  StartDevice("tablet");
  Earn(1);
  EXPECT_FALSE(Cloud().IsAuthenticated());
  SignIn();
  Sync();
  ASSERT_TRUE(Popup<SaveConflictPopup>());  // the phone was played for longer
  TakeCloudSave();
  EXPECT_EQ(Owned(), 7);
  Earn(10);
  Run(5);
  Sync();
  EXPECT_FALSE(Popup<SaveConflictPopup>());
  Quit();

  StartDevice("phone");
  Do(Cloud().RefreshAuthenticationIfNeeded());  // nobody is asked again
  ASSERT_TRUE(Cloud().IsAuthenticated());
  Sync();
  ASSERT_TRUE(Popup<SaveConflictPopup>());
  TakeCloudSave();
  EXPECT_EQ(Owned(), 17);
}

TEST_F(CloudServicesTest, WhoeverUpdatesWithoutANetworkIsNotAskedAboutHisOwnCopy) {
  StartDevice("phone");
  SignIn();
  Sync();
  Quit();
  std::filesystem::resize_file(folder / "phone" / "metadata.udf", 8);  // older games knew only the play time
  StartDevice("phone");  // which loads the save before the cloud is there
  Do(Cloud().RefreshAuthenticationIfNeeded());
  Sync();
  EXPECT_FALSE(Popup<SaveConflictPopup>());
}

// Whichever game goes on.
TEST_F(CloudServicesTest, WhatWasPaidForComesAlongOnce) {
  auto buyCrystals = [this] {
    now = now + Duration::OfMinutes(1);
    Managers::CashShop->InitiatePurchase(
        engine::Assets::Current().Load<CashShopItemConfig>("CrystalRefill1"));
    Run(1);
  };
  StartDevice("phone");
  buyCrystals();
  EXPECT_EQ(Has("Crystals"), 120);  // the first time there is more
  SignIn();
  Sync();
  Quit();

  StartDevice("tablet");
  buyCrystals();
  buyCrystals();
  SignIn();
  Sync();
  TakeCloudSave();
  EXPECT_EQ(Has("Crystals"), 120 + 2 * 80);
  Sync();
  Quit();

  StartDevice("phone");
  Do(Cloud().RefreshAuthenticationIfNeeded());
  Sync();
  ASSERT_TRUE(Popup<SaveConflictPopup>());
  Popup<SaveConflictPopup>()->OnKeepLocal();
  Run(1);
  EXPECT_EQ(Has("Crystals"), 120 + 2 * 80);
}

// The days that they pay for begin anew, and all but the last one's are paid at once.
TEST_F(CloudServicesTest, EachMonthlyPackThatWasPaidForComesAlong) {
  StartDevice("phone");
  for (int month = 0; month < 2; ++month) {
    now = now + Duration::OfDays(31);
    Managers::CashShop->InitiatePurchase(
        engine::Assets::Current().Load<CashShopItemConfig>("MonthlyPackProduct"));
    Run(1);
  }
  ASSERT_EQ(Has("Crystals"), 2 * 165);
  SignIn();
  Sync();
  Quit();

  StartDevice("tablet");
  SignIn();
  Sync();
  ASSERT_TRUE(Popup<SaveConflictPopup>());
  Popup<SaveConflictPopup>()->OnKeepLocal();
  Run(1);
  EXPECT_EQ(Has("Crystals"), 2 * 165 + 30 * 15);
  ASSERT_TRUE(Popup<MonthlyPackRewardPopupUiHandler>());
  Managers::GlobalUi->CloseCurrentScreen();
  Run(1);
  EXPECT_FALSE(Popup<MonthlyPackRewardPopupUiHandler>()) << "once is enough to tell it";
}

// A new device has it from the store before the player takes his save from the cloud: what is owned for good,
// and an order that the old one was killed before it confirmed.
TEST_F(CloudServicesTest, WhatTheStoreTellsBothDevicesOfIsGivenOnce) {
  for (const char* device : {"phone", "tablet"}) {
    std::filesystem::create_directories(folder / device / "services");
    std::ofstream(folder / device / "services" / "store.json")
        << R"([{"transaction": "1", "product": "pack_story_mode_01", "isConfirmed": true},
               {"transaction": "2", "product": "crystal_refill_1", "isConfirmed": false}])";
    StartDevice(device);
    Run(1);
    EXPECT_EQ(Has("Soap"), 10);
    EXPECT_EQ(Has("Crystals"), 120);
    now = now + Duration::OfMinutes(1);
    SignIn();
    Sync();
    if (std::string(device) == "phone") Quit();
  }
  TakeCloudSave();
  Run(1);
  EXPECT_EQ(Has("Soap"), 10);
  EXPECT_EQ(Has("Crystals"), 120);
}

// A third device may have been told of it, too.
TEST(StoreOrdersTest, AnOrderWhoseGoodsAreStillOwedIsNotOwedTwice) {
  PurchasesDates saved{{"order 1", {3}}, {"owed Crystals", {3}}};
  StoreOrders::Owe({{"order 1", {5}}, {"Crystals", {5, 8}}}, saved);
  EXPECT_EQ(*saved.Find("owed Crystals"), (std::vector<int64_t>{3, 8}));
}

TEST_F(CloudServicesTest, PresentAbsentAndFailedAreToldApart) {
  using enum RemoteSaveFile::Presence;
  auto load = [this](const std::string& name) {
    std::optional<RemoteSaveFile> answer;
    Cloud().GetRemoteSaveFile(name, [&](RemoteSaveFile file) { answer = std::move(file); });
    Run(0.5);
    return answer.value();
  };
  StartDevice("phone", R"("loadInt64": {"fails": 1}, "loadFile": {"fails": 1, "answer": "RateLimit"})");
  SignIn();
  EXPECT_EQ(load("a.save").State, Unknown);
  EXPECT_EQ(load("a.save").State, Absent);
  Cloud().WriteRemoteSaveFile("a.save", {1, 2, 3}, Duration::OfSeconds(5));
  Run(0.5);
  EXPECT_EQ(StandIn::CallsOf("cloud").back()["name"], "a-save");
  EXPECT_EQ(StandIn::CallsOf("cloud").back()["key"], "a-save-playtime");
  EXPECT_EQ(load("a.save").State, Unknown);  // its play time could not be read
  auto file = load("a.save");
  EXPECT_TRUE(file.IsValid());
  EXPECT_EQ(file.Data, (Bytes{1, 2, 3}));
  EXPECT_EQ(file.PlayTime, Duration::OfSeconds(5));
  Cloud().DeleteRemoteSaveFile("a.save");
  Run(0.5);
  EXPECT_EQ(load("a.save").State, Absent);
}

TEST_F(CloudServicesTest, OneWriteOfANameAtATimeAndTheNewestWaitingOneWins) {
  StartDevice("phone", R"("store": {"after": 1})");
  SignIn();
  for (uint8_t i = 1; i <= 4; ++i) Cloud().WriteRemoteSaveFile("save", {i}, Duration::OfSeconds(i));
  Cloud().WriteRemoteSaveFile("backup", {9}, Duration::OfSeconds(9));
  Run(3);
  std::string written;
  for (const auto& call : StandIn::CallsOf("cloud"))
    if (call["call"] == "store")
      written += call["name"].get<std::string>() +
                 std::to_string(call["value"].get<int64_t>() / Duration::PerSecond) + " ";
  EXPECT_EQ(written, "save1 backup9 save4 ");
}

TEST_F(CloudServicesTest, WhoeverIsAskedHowToSignInMayRefuseFailOrThinkBetterOfIt) {
  StartDevice("phone", R"("startAccountSignIn": {"fails": 1, "after": 2})");
  int ended = 0;
  auto ask = [&] { Do(Cloud().LoginToPlayerAccountThenAuthenticate([&] { ++ended; }), 1); };

  ask();
  Managers::GlobalUi->CloseCurrentScreen();  // the back button
  Run(0.5);
  EXPECT_EQ(ended, 1);
  EXPECT_EQ(Managers::Settings->GetLoginType(), LoginType::None);

  ask();
  Popup<LoginPopup>()->OnHalcyonAccountLogin();
  Run(3);
  EXPECT_EQ(Managers::GlobalUi->CurrentScreenName(), "SimplePopup");  // it failed
  Managers::GlobalUi->CloseCurrentScreen();
  Run(1);
  EXPECT_EQ(ended, 1);  // and the question stands
  Popup<LoginPopup>()->OnHalcyonAccountLogin();
  Popup<LoginPopup>()->OnCancel();
  Run(3);
  EXPECT_EQ(Managers::Settings->GetLoginType(), LoginType::None);  // the late success is nobody's
  Popup<LoginPopup>()->OnGuestLogin();
  Run(0.5);
  EXPECT_EQ(ended, 2);
  EXPECT_EQ(Managers::Settings->GetLoginType(), LoginType::Guest);

  {
    InputsHold busy(UiInputsState::NoInputs);
    ask();
  }
  Managers::GlobalUi->ForgetPopups();  // another save takes over, and he hasn't been asked yet
  Run(0.5);
  EXPECT_EQ(ended, 3);
  EXPECT_FALSE(Cloud().IsAuthenticated());
}

TEST_F(CloudServicesTest, WhoeverStartsWithoutANetworkHasTheCloudOnceThereIsOne) {
  auto press = [this] { Do(Cloud().LoginToPlayerAccountThenAuthenticate([] {}), 2); };
  StartDevice("phone", R"("initialize": {"fails": 2})");
  press();
  EXPECT_EQ(Managers::GlobalUi->CurrentScreenName(), "SimplePopup");  // that didn't work
  Managers::GlobalUi->CloseCurrentScreen();
  Run(1);
  SignIn();
  EXPECT_TRUE(Cloud().IsAuthenticated());
  Quit();
  StartDevice("phone", R"("initialize": {"fails": 1})");
  Sync();
  EXPECT_TRUE(Cloud().IsAuthenticated());
}

TEST_F(CloudServicesTest, ASessionIsResumedAndRenewedButNeverWaitedForTooLong) {
  StartDevice("phone");
  SignIn();
  Quit();

  StartDevice("phone", R"("sessionLasts": 5)");
  Do(Cloud().RefreshAuthenticationIfNeeded());
  EXPECT_EQ(CallsOf("cloud"), "initialize resumeCachedSession");
  Run(6);
  Do(Cloud().RefreshAuthenticationIfNeeded());
  EXPECT_EQ(CallsOf("cloud"), "initialize resumeCachedSession resumeCachedSession");
  Managers::Settings->SetLoginType(LoginType::Guest);
  Run(6);
  Do(Cloud().RefreshAuthenticationIfNeeded());
  EXPECT_EQ(CallsOf("cloud"), "initialize resumeCachedSession resumeCachedSession");
  Managers::Settings->SetLoginType(LoginType::HalcyonAccount);
  Quit();

  StartDevice("phone", R"("resumeCachedSession": "never")");
  auto refresh = Managers::Settings->StartRoutine(Cloud().RefreshAuthenticationIfNeeded());
  Run(9);
  EXPECT_FALSE(refresh.expired());
  Run(2);
  EXPECT_TRUE(refresh.expired() || !refresh.lock()->IsRunning());
}

TEST_F(CloudServicesTest, NewsOfTheServiceIsShownOnce) {
  const char* news =
      R"("notifications": [{"message": "old", "createdAt": 10}, {"message": "new", "createdAt": 20}])";
  auto banners = [this] {
    std::string texts;
    for (int i = 0; i < 100; ++i, Run(0.1)) {
      auto shown = engine::StateReport::Of("object", "Managers/GlobalUi/layers/banner/text");
      for (const auto& component : shown["components"])
        if (auto text = component.value("Text", "");
            component["type"] == "Label" && !texts.ends_with(text + ". "))
          texts += text + ". ";
    }
    return texts;
  };
  StartDevice("phone", news);
  engine::SettingsStore::Current().Set("MostRecentNotificationDate", "10");
  Run(3);  // the room has told its name
  SignIn();
  EXPECT_EQ(banners(), "You are signed in.. new. ");
  Quit();
  StartDevice("phone", news);
  Run(3);
  Do(Cloud().RefreshAuthenticationIfNeeded());
  EXPECT_EQ(banners(), "You are signed in.. ");
}

TEST_F(CloudServicesTest, WithoutACloudNothingIsMissed) {
  Start();
  Do(Cloud().InitializeHalcyonServices());
  bool isOver = false;
  Do(Cloud().LoginToPlayerAccountThenAuthenticate([&] { isOver = true; }));
  EXPECT_TRUE(isOver);
  EXPECT_FALSE(Cloud().IsConfigured() || Cloud().IsAuthenticated());
  Sync();
  EXPECT_EQ(errors, 0);
}

}  // namespace
}  // namespace game
