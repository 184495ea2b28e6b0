// Whatever happens between paying and getting: what was paid for comes once.
#include <sys/wait.h>

#include <csignal>
#include <map>

#include "engine/text/languages.h"
#include "game/app/ads_manager.h"
#include "game/app/saves/save_manager.h"
#include "game/app/services/services.h"
#include "game/app/shop/cash_shop_manager.h"
#include "game/app/shop/cash_shop_screens.h"
#include "game/core/managers.h"
#include "game/pets_and_trees/global_upgrades.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/progression_manager.h"
#include "game/ui/framework/global_ui_manager.h"
#include "tests/game/app/services_fixture.h"

namespace game {
namespace {

using engine::DateTime;

class ShopTest : public ServicesTest {
 protected:
  ShopTest() { now = DateTime(2024, 5, 8, 10); }  // a Wednesday

  static constexpr auto PaysAtOnce = R"({"store": {"buy": {"answer": "paid"}}})";
  void StartShop(const std::string& script = PaysAtOnce, const std::string& device = "phone") {
    if (app) Quit();
    Start(script, device);
    Run(0.5);
    EXPECT_TRUE(Shop().CanMakePurchases());
  }

  void Settle() {  // the disk takes time of its own
    Run(0.2);
    Managers::SaveManager->FinishWriting();
    Run(0.1);
  }

  static CashShopManager& Shop() { return *Managers::CashShop; }
  static Ref<CashShopItemConfig> Item(const std::string& key) {
    return engine::Assets::Current().Load<CashShopItemConfig>(key);
  }
  static CashShopItemController& Controller(const std::string& key) {
    return *Shop().GetItemController(Item(key));
  }
  void Buy(const std::string& key) {
    Shop().InitiatePurchase(
        Item(key), {&listener, [this](bool isPurchased) { answers += isPurchased ? "yes " : "no "; }});
  }

  // What the store knows of the player: the file that it keeps for him.
  std::filesystem::path Orders(const std::string& device = "phone") const {
    return folder / device / "services" / "store.json";
  }
  Json ReadOrders() const {
    std::ifstream file(Orders());
    return file ? Json::parse(file) : Json::array();
  }
  void AddOrder(const std::string& transaction, const std::string& product) const {
    auto orders = ReadOrders();
    orders.push_back({{"transaction", transaction}, {"product", product}, {"isConfirmed", false}});
    std::filesystem::create_directories(Orders().parent_path());
    std::ofstream(Orders()) << orders;
  }
  bool IsAllConfirmed() const {
    for (const auto& order : ReadOrders())
      if (order["isConfirmed"] != true) return false;
    return true;
  }

  std::string answers;
};

TEST_F(ShopTest, AKilledGameNeitherLosesNorDoublesWhatWasPaid) {
  enum Moment { Paid, Granted, Saved, Confirmed };
  for (auto moment : {Paid, Granted, Saved, Confirmed}) {
    SCOPED_TRACE(moment);
    std::filesystem::remove_all(folder / "phone");
    if (pid_t child = fork(); child == 0) {
      auto die = [](const StoreOrder&) { kill(getpid(), SIGKILL); };
      StartShop();
      if (moment == Paid) Services::Current().Store->OrderPending += {&listener, die};
      Shop().InitiatePurchase(Item("CrystalRefill1"));
      while (Has("Crystals") == 0) app->Frame(0.05);
      if (moment >= Saved) Managers::SaveManager->FinishWriting();
      if (moment == Confirmed) app->Frame(0.05);
      die({});
    } else {
      int status = 0;
      waitpid(child, &status, 0);
      ASSERT_TRUE(WIFSIGNALED(status) && WTERMSIG(status) == SIGKILL);
    }
    EXPECT_EQ(ReadOrders().size(), 1u);
    EXPECT_EQ(IsAllConfirmed(), moment == Confirmed);
    StartShop();
    Settle();
    EXPECT_EQ(Has("Crystals"), 120);
    EXPECT_TRUE(IsAllConfirmed());
    Quit();
  }
}

TEST_F(ShopTest, WhatWasPaidForOutlivesADamagedSave) {
  StartShop();
  Buy("CrystalRefill1");
  Run(1);
  Settle();
  EXPECT_TRUE(IsAllConfirmed());
  Quit();
  std::ofstream(folder / "phone" / "progress.udf") << "damaged";
  StartShop();
  EXPECT_EQ(Has("Crystals"), 120);
}

TEST_F(ShopTest, TheStoreMayBeLateRefuseOrRepeatItself) {
  struct {
    const char *answer, *heard;
    int now, later, afterRestart;
  } cases[] = {{R"("answer": "paid")", "yes ", 120, 120, 120},
               {R"("answer": "paid", "after": 2)", "yes ", 0, 120, 120},
               {R"("answer": "twice")", "yes ", 120, 120, 120},
               {R"("answer": "refused")", "no ", 0, 0, 0},
               {R"("answer": "restart")", "", 0, 0, 120}};
  for (const auto& each : cases) {
    SCOPED_TRACE(each.answer);
    answers = "";
    std::string device = std::to_string(&each - cases);
    StartShop(std::string(R"({"store": {"buy": {)") + each.answer + "}}}", device);
    Buy("CrystalRefill1");
    Buy("CrystalRefill1");  // a second tap
    Run(1);
    EXPECT_EQ(Has("Crystals"), each.now);
    Run(2);
    EXPECT_EQ(Has("Crystals"), each.later);
    EXPECT_EQ(answers, each.heard);
    StartShop("{}", device);
    Run(1);
    EXPECT_EQ(Has("Crystals"), each.afterRestart);
    EXPECT_EQ(Shop().IsPayingPlayer(), each.afterRestart > 0);
  }
}

TEST_F(ShopTest, WhatTheStoreRefusesWithoutANameCanBeBoughtAgain) {
  StartShop(R"({"store": {"buy": "never"}})");
  Buy("CrystalRefill1");
  Services::Current().Store->PurchaseFailed.Invoke({}, "Unknown");
  EXPECT_EQ(answers, "no ");
  EXPECT_FALSE(Shop().IsBeingPaidFor(*Item("CrystalRefill1")));
}

// A popup that stops the time would hold a story for good, and a fight would go on behind the goods.
TEST_F(ShopTest, WhatTheStoreSaysDuringAStoryIsShownAfterIt) {
  for (const char* answer : {"paid", "refused"}) {
    SCOPED_TRACE(answer);
    StartShop(fmt::format(R"({{"store": {{"buy": {{"answer": "{}", "after": 1}}}}}})", answer), answer);
    Buy("CrystalRefill1");
    {
      InputsHold story(UiInputsState::NoInputs);
      Run(3);
      EXPECT_FALSE(Managers::GlobalUi->IsPopupOpen());
      EXPECT_EQ(Has("Crystals"), answer == std::string("paid") ? 120 : 0)
          << "what is paid for is his at once";
    }
    Run(1.5);
    EXPECT_TRUE(Managers::GlobalUi->IsPopupOpen());
  }
}

TEST_F(ShopTest, AnOrderIsConfirmedOnlyWhenItsGoodsAreSaved) {
  StartShop();
  Managers::SaveManager->BlockSaving(SaveBlock::Cutscene);
  Buy("CrystalRefill1");
  Run(3);
  EXPECT_EQ(Has("Crystals"), 120);
  EXPECT_FALSE(IsAllConfirmed());
  Managers::SaveManager->AllowSaving(SaveBlock::Cutscene);
  Run(1.5);
  Settle();
  EXPECT_TRUE(IsAllConfirmed());
}

TEST_F(ShopTest, WhatIsPaidForIsGivenWhateverTheShopSaysNow) {
  AddOrder("1", "pack_story_mode_01");  // chapter 1 isn't finished here
  AddOrder("2", "pack_story_mode_01");  // and it is sold out after one
  AddOrder("3", "what_a_later_game_sells");
  StartShop();
  Settle();
  EXPECT_EQ(Has("Soap"), 20);
  EXPECT_TRUE(Controller("StoryPack1").IsSoldOut());
  auto orders = ReadOrders();
  EXPECT_EQ(orders[1]["isConfirmed"], true);
  EXPECT_EQ(orders[2]["isConfirmed"], false) << "that game can still give it";
}

TEST_F(ShopTest, ANewDeviceGetsBackWhatIsOwnedForGood) {
  StartShop();
  for (auto* product : {"MembershipProduct", "CrystalRefill1"}) {
    Buy(product);
    Run(1);
  }
  EXPECT_TRUE(Managers::Progression->GlobalUpgrades->PremiumPerks.HasAdRemoval);
  Settle();
  Quit();

  std::filesystem::create_directories(Orders("tablet").parent_path());
  std::filesystem::copy(Orders(), Orders("tablet"));
  for (int start = 0; start < 2; ++start) {
    StartShop("{}", "tablet");
    Run(0.5);
    EXPECT_EQ(Has("HasMembership"), 1);
    EXPECT_EQ(Has("Crystals"), 0);
    EXPECT_TRUE(Managers::Progression->GlobalUpgrades->PremiumPerks.HasAdRemoval);
  }
}

TEST_F(ShopTest, LimitsEndWithTheirPeriodAtFourInTheMorning) {
  struct {
    const char* item;
    int most;
    DateTime bought, stillSoldOut, again;
  } cases[] = {{"SoapProduct", 3, {2024, 5, 9, 3, 59}, {2024, 5, 9, 3, 59, 59}, {2024, 5, 9, 4, 1}},
               {"FineSoapProduct", 2, {2024, 5, 8, 4, 1}, {2024, 5, 15, 3, 59}, {2024, 5, 15, 4, 1}}};
  StartShop();
  Give("Crystals", 10000);
  for (const auto& each : cases) {
    SCOPED_TRACE(each.item);
    auto& item = Controller(each.item);
    now = each.bought;
    item.Refresh();
    ASSERT_TRUE(Shop().ProcessPurchase(Item(each.item), item.GetCostConfig(), each.most));
    now = each.stillSoldOut;
    EXPECT_TRUE(item.IsSoldOut());
    EXPECT_FALSE(Shop().ProcessPurchase(Item(each.item), item.GetCostConfig(), 1));
    now = each.again;
    EXPECT_FALSE(item.IsSoldOut());
    EXPECT_EQ(item.PurchasesDuringCurrentPeriod, 0);
  }
  EXPECT_EQ(Has("Crystals"), 10000 - 3 * 40 - 2 * 180);
}

TEST_F(ShopTest, NamesAreWhole) {
  StartShop();
  for (const char* language : {"en", "ru"}) {
    engine::LanguageTable::Current().Select(language);
    for (const auto& [id, item] : Shop().CashShopItems())
      EXPECT_EQ(item->Config->Name().find('{'), std::string::npos) << item->Config->Name();
  }
  engine::LanguageTable::Current().Select("en");
}

TEST_F(ShopTest, NothingIsBoughtWithWhatOneLacks) {
  StartShop();
  Give("Crystals", 79);
  auto& soap = Controller("SoapProduct");
  EXPECT_FALSE(Shop().ProcessPurchase(soap.Config, soap.GetCostConfig(), 2));
  EXPECT_EQ(Has("Crystals"), 79);
  EXPECT_EQ(Has("Soap"), 0);
  EXPECT_TRUE(Shop().ProcessPurchase(soap.Config, soap.GetCostConfig(), 1));
  EXPECT_EQ(Has("Crystals"), 39);
}

// The smallest refill tells what a crystal costs, and the shelves what the goods cost in crystals.
TEST_F(ShopTest, WhatOffersHaveOnTopIsMeasuredAlike) {
  StartShop();
  std::map<std::string, double> crystals{{"Crystals", 1}};
  auto sizeOf = [&](const std::vector<RewardConfig>& rewards) {
    double size = 0;
    for (const auto& reward : rewards) size += crystals[reward.ItemId()] * reward.RewardAmount();
    return size;
  };
  for (auto* shelf :
       {"SoapProduct", "FineSoapProduct", "WhistleProduct", "HammerProduct", "WeathervaneProduct"})
    crystals[Item(shelf)->Rewards().front().ItemId()] = Item(shelf)->CostConfig().back().PurchaseCost();
  auto refill = Item("CrystalRefill1");
  double perDollar = sizeOf(refill->Rewards()) / Shop().GetStoreProduct(*refill)->LocalizedPrice;

  int measured = 0;
  for (const auto& [id, item] : Shop().CashShopItems()) {
    const auto* cost = item->Config->RealCurrencyCost();
    if (!cost || cost->PercentValue() == 0 || item->Config->Rewards().empty()) continue;
    double size = sizeOf(item->Config->Rewards()) + 31 * sizeOf(item->Config->RecurringRewards());
    double usual = Shop().GetStoreProduct(*item->Config)->LocalizedPrice * perDollar;
    EXPECT_NEAR(cost->PercentValue(), 100 * (size / usual - 1), 3) << id;
    ++measured;
  }
  EXPECT_GT(measured, 15);
}

TEST_F(ShopTest, TheMonthlyPackPaysUntilNoDayIsLeft) {
  struct {
    int hour, payments;  // at night it is still yesterday, and there is a day more
  } cases[] = {{10, 31}, {2, 32}};
  for (auto [hour, payments] : cases) {
    SCOPED_TRACE(hour);
    now = DateTime(2024, 5, 8, hour);
    StartShop(PaysAtOnce, std::to_string(hour));
    Buy("MonthlyPackProduct");
    Run(1);
    EXPECT_EQ(Has("Crystals"), 165);
    auto& pack = Controller("MonthlyPackProduct");
    EXPECT_EQ(pack.RemainingDaysOfActiveRecurringRewards(), 30);
    for (int day = 2; day <= payments; ++day) {
      now = now.AddDays(1);
      EXPECT_EQ(pack.RemainingDaysOfActiveRecurringRewards(), payments - day);
      for (int visit = 0; visit < 2; ++visit) Shop().GrantActiveRecurringItemRewards();
    }
    EXPECT_EQ(Has("Crystals"), 150 + payments * 15);
    now = now.AddDays(1);
    EXPECT_FALSE(pack.HasActiveRecurringRewards());
  }
}

TEST_F(ShopTest, AMonthThatRunsIsNotSoldAgainButASecondPaymentCounts) {
  StartShop();
  Buy("MonthlyPackProduct");
  Run(1);
  now = now.AddDays(10);
  Buy("MonthlyPackProduct");
  Run(1);
  EXPECT_EQ(answers, "yes no ");
  EXPECT_EQ(ReadOrders().size(), 1u);

  AddOrder("late", "monthly_crystals_pack");  // paid on another device, or by a slow bank
  StartShop();
  Run(1);
  EXPECT_EQ(Has("Crystals"), 165 + 21 * 15 + 165) << "today's and the twenty after it aren't lost";
  EXPECT_EQ(Controller("MonthlyPackProduct").RemainingDaysOfActiveRecurringRewards(), 30);
}

TEST_F(ShopTest, WhatWasBoughtWithAClockAheadCountsFromToday) {
  auto today = now;
  now = today.AddDays(400);
  StartShop();
  Buy("MonthlyPackProduct");
  Give("Crystals", 1000);
  auto& soap = Controller("SoapProduct");
  ASSERT_TRUE(Shop().ProcessPurchase(soap.Config, soap.GetCostConfig(), 3));
  Run(1);
  Settle();
  now = today;
  StartShop();
  auto& pack = Controller("MonthlyPackProduct");
  EXPECT_EQ(pack.RemainingDaysOfActiveRecurringRewards(), 30);
  now = today.AddDays(1);
  EXPECT_TRUE(pack.HasRecurringRewardToGrant());
  EXPECT_FALSE(Controller("SoapProduct").IsSoldOut());
}

TEST_F(ShopTest, AClockThatHasLostItsDateTakesNoPaidDays) {
  auto today = now;
  for (bool isBoughtThen : {false, true})
    for (auto wrong : {DateTime(1970, 1, 1, 12), today.AddDays(-35)}) {
      SCOPED_TRACE(wrong.ToString());
      auto device = std::to_string(isBoughtThen) + wrong.ToString();
      now = today.AddDays(-1);
      StartShop(PaysAtOnce, device);
      for (auto date : {today, wrong}) {
        now = date;
        StartShop(PaysAtOnce, device);
        if (isBoughtThen == (date == wrong)) Buy("MonthlyPackProduct");
        Run(1);
        SaveCurrentProgression();
        Settle();
      }
      now = today.AddDays(1);
      StartShop(PaysAtOnce, device);
      EXPECT_EQ(Controller("MonthlyPackProduct").RemainingDaysOfActiveRecurringRewards(), 29);
    }
}

TEST_F(ShopTest, WhoeverComesWithLuggageIsNotSoldTwice) {
  StartShop(R"({"store": {"buy": {"answer": "paid", "after": 3}}})");
  Give("Crystals", 600);
  Buy("OttoBundleProduct");
  Run(2);
  Buy("OttoProduct");
  Run(0.5);
  EXPECT_FALSE(Managers::GlobalUi->PopupCanvas()->FindInChildren<CashShopConfirmPurchasePopup>());
  Run(2);
  EXPECT_EQ(answers, "yes ");
  EXPECT_EQ(Has("HasOtto"), 1);
  EXPECT_EQ(Has("Crystals"), 600);
}

TEST_F(ShopTest, TheNewestOrderIsKnownAlsoWhenTheClockWasSetBack) {
  for (int i = 0; i < 50; ++i) AddOrder(std::to_string(i), "crystal_refill_1");
  StartShop();
  Settle();
  ASSERT_TRUE(IsAllConfirmed());
  now = now.AddDays(-1);
  AddOrder("newest", "crystal_refill_1");
  for (int start = 0; start < 2; ++start) {
    StartShop(R"({"store": {"confirm": {"fails": true}}})");
    Settle();
  }
  EXPECT_EQ(Has("Crystals"), 40 + 80 * 51);
}

TEST_F(ShopTest, AnAdBuysOnceAndCrystalsTheRest) {
  StartShop();
  Give("BeatChapter2");
  Managers::Ads->InitializeAdsSdk([] {});
  Run(0.5);
  EXPECT_EQ(Controller("HammerProduct").GetCostConfig().PurchaseMethod(), PurchaseMethod::WatchAd);
  int before = Has("Hammer");
  Buy("HammerProduct");
  Buy("HammerProduct");
  Run(5);
  EXPECT_EQ(Has("Hammer"), before + 1);
  EXPECT_EQ(answers, "yes ");
  EXPECT_EQ(Controller("HammerProduct").GetCostConfig().PurchaseMethod(), PurchaseMethod::InGameCurrency);
}

}  // namespace
}  // namespace game
