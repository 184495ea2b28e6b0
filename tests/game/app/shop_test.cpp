// Whatever happens between paying and getting: what was paid for comes once.
#include <sys/wait.h>

#include <csignal>

#include "game/app/ads_manager.h"
#include "game/app/saves/save_manager.h"
#include "game/app/services/services.h"
#include "game/app/shop/cash_shop_manager.h"
#include "game/core/managers.h"
#include "game/pets_and_trees/global_upgrades.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/progression_manager.h"
#include "tests/game/app/services_fixture.h"

namespace game {
namespace {

using engine::DateTime;

class ShopTest : public ServicesTest {
 protected:
  ShopTest() { now = DateTime(2024, 5, 8, 10); }  // a Wednesday

  void StartShop(const std::string& script = R"({"store": {"buy": {"answer": "paid"}}})",
                 const std::string& device = "phone") {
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

TEST_F(ShopTest, TheMonthlyPackPaysOnThirtyOneDays) {
  StartShop();
  Buy("MonthlyPackProduct");
  Run(1);
  EXPECT_EQ(Has("Crystals"), 165);
  auto& pack = Controller("MonthlyPackProduct");
  EXPECT_EQ(pack.RemainingDaysOfActiveRecurringRewards(), 30);
  for (int day = 1; day <= 32; ++day) {
    now = now.AddDays(1);
    if (day == 30) EXPECT_TRUE(pack.HasActiveRecurringRewards());
    EXPECT_EQ(pack.RemainingDaysOfActiveRecurringRewards(), std::max(30 - day, 0));
    for (int visit = 0; visit < 2; ++visit) Shop().GrantActiveRecurringItemRewards();
  }
  EXPECT_EQ(Has("Crystals"), 150 + 31 * 15);
  EXPECT_FALSE(pack.HasActiveRecurringRewards());
}

TEST_F(ShopTest, AnAdBuysOnceAndCrystalsTheRest) {
  StartShop();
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
