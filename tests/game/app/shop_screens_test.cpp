// Buying in the kitchen, by hand.
#include "engine/text/languages.h"
#include "engine/ui/label.h"
#include "engine/world.h"
#include "game/app/ads_manager.h"
#include "game/app/offers/special_offers_pages.h"
#include "game/app/services/services.h"
#include "game/app/services/store_services.h"
#include "game/app/shop/cash_shop_manager.h"
#include "game/app/shop/cash_shop_packs_tab.h"
#include "game/progression/item_kinds.h"
#include "game/ui/framework/lui_tabs_view.h"
#include "game/ui/items/currencies_ui_handler.h"
#include "game/ui/widgets/lui_button.h"
#include "tests/game/ui/screens_fixture.h"

namespace game {
namespace {

using namespace engine;

class ShopScreensTest : public ScreensTest {
 protected:
  ShopScreensTest() {
    Inventory().UpdateItemAmount("BeatChapter1", 1, false);
    for (const char* scene : {"SawMrsTrivetsWelcome", "SawMrLintsMap", "SawMrLintWrite"})
      Inventory().SetCutsceneAsWatched(*Assets::Current().Load<InventoryItemCutsceneUnlockerConfig>(scene));
    Shop().SetAllProductsAsPushedAsPopup();
    World::Current().LoadScene("Hub");
    Run(1);
  }
  static CashShopManager& Shop() { return *Managers::CashShop; }

  // Sells soap without a limit.
  Ref<CashShopItemConfig> Soap(int price) {
    Assets::Current().AddJson("soap.json",
                              fmt::format(R"({{"TestSoap": {{"type": "CashShopItemConfig", "_id": "TestSoap",
      "_useMainRewardName": true, "_rewards": [{{"_rewardItem": "SoapItem"}}], "_costConfig": [{{
      "_purchaseMethod": "InGameCurrency", "_purchaseCurrency": "CrystalsItem", "_purchaseCost": {}, "_canBePurchasedInBulk": true}}]}}}})",
                                          price));
    return Assets::Current().Load<CashShopItemConfig>("TestSoap");
  }
  // The question, or null when nothing is asked.
  static SceneObject* Question() {
    for (auto* popup : Ui().PopupCanvas()->FindAll<CashShopConfirmPurchasePopup>())
      if (popup->Owner().IsActive()) return &popup->Owner();
    return nullptr;
  }
  static Slider* Amount() { return Question()->ChildAt("amount")->FindInChildren<Slider>(); }
  void Confirm() { Tap(Ui().ButtonOf("confirmPurchase")->Owner()); }

  SceneObject& OpenPage(const std::string& tab) {
    Ui().ShowSceneView(LuiViewType::CashShop);
    Run(0.6);
    Tap("buttons/" + tab);
    Run(0.3);
    return *Ui().GetSceneView(LuiViewType::CashShop).Owner().ChildAt("body/pages/" + tab);
  }
};

TEST_F(ShopScreensTest, AsManyAreSoldAsTheCrystalsPayForAndOnlyOnce) {
  Inventory().SetItemAmount("Crystals", 100, false);
  int before = Inventory().AmountOf("Soap");
  Shop().InitiatePurchase(Soap(30));
  Run(0.2);
  Confirm();
  EXPECT_EQ(Inventory().AmountOf("Soap"), before) << "the second tap of two was meant for the shelf";
  Run(0.3);
  ASSERT_TRUE(Question());
  EXPECT_EQ(Amount()->Max, 3);
  Amount()->Set(3);
  Confirm();
  if (Question()) Confirm();
  Run(0.5);
  EXPECT_EQ(Inventory().AmountOf("Crystals"), 10);
  EXPECT_EQ(Inventory().AmountOf("Soap"), before + 3);
  EXPECT_EQ(Screen(), "ObtainedItemsPopup");
}

TEST_F(ShopScreensTest, GoodsAreCountedAsOneSpeaks) {
  struct {
    std::string language;
    int amount;
    std::string name;
  } cases[] = {{"en", 1, "1 whistle"},   {"en", 21, "21 whistles"},  {"ru", 1, "1 свисток"},
               {"ru", 3, "3 свистка"},   {"ru", 12, "12 свистков"},  {"ru", 20, "20 свистков"},
               {"ru", 21, "21 свисток"}, {"ru", 111, "111 свистков"}};
  auto& card = *OpenPage("goods").ChildAt("list/view/cards")->Children()[2];
  for (const auto& [language, amount, name] : cases) {
    LanguageTable::Current().Select(language);
    card.Get<CashShopProductUiHandler>().ApplyMultiplier(amount);
    EXPECT_EQ(card.ChildAt("name")->Get<Label>().Text, name);
  }
  LanguageTable::Current().Select("en");
}

TEST_F(ShopScreensTest, WhatWasSoldOutIsThereAgainTheNextDay) {
  Give("Crystals", 1000);
  auto& soap = *Shop().GetItemController(Assets::Current().Load<CashShopItemConfig>("SoapProduct"));
  ASSERT_TRUE(Shop().ProcessPurchase(soap.Config, soap.GetCostConfig(), 3));
  Run(1);
  Ui().CloseAllPopups();
  auto& page = OpenPage("goods");
  auto isShown = [&](const std::string& text) {
    return std::ranges::any_of(page.FindAll<Label>(), [&](auto* label) { return label->Text == text; });
  };
  EXPECT_TRUE(isShown("0/3"));
  now = now.AddDays(1);
  Run(1);
  Ui().CloseAllPopups();  // what else the day brings
  Run(1);
  EXPECT_FALSE(isShown("0/3"));
}

TEST_F(ShopScreensTest, WhoLacksCrystalsIsShownWhereTheyAre) {
  Inventory().SetItemAmount("Crystals", 29, false);
  OpenPage("goods");
  Shop().InitiatePurchase(Soap(30));
  Run(0.5);
  EXPECT_FALSE(Question()->ChildAt("amount")->IsActive());
  Confirm();
  Run(1);
  EXPECT_EQ(Screen(), "YesNoPopup");
  Tap("buttons/yes");
  Run(1);
  EXPECT_EQ(Screen(), "CashShop");
  auto& tabs = *Ui().GetSceneView(LuiViewType::CashShop).Owner().FindInChildren<BasicLuiTabsView>();
  EXPECT_EQ(tabs.CurrentlySelectedTab(), CashShopUiHandler::CrystalsTab);
  EXPECT_EQ(Inventory().AmountOf("Crystals"), 29);
  Press(Escape());
  Run(1);
  EXPECT_EQ(Screen(), "Hud");
  float before = HeroWalked();
  Press(Control::Named("Keyboard/A"), 0.5);
  EXPECT_NE(HeroWalked(), before);
}

TEST_F(ShopScreensTest, KeysCloseTheNoticeThatNothingCanBePaidFor) {
  Services::Current().Store->Disconnected.Invoke("no network");
  Press(Control::Named("Keyboard/Tab"));
  Ui().ShowSceneView(LuiViewType::CashShop);
  Run(0.8);
  EXPECT_EQ(Screen(), "SimplePopup");
  EXPECT_EQ(Selected(), "okay");
  Press(Control::Named("Keyboard/Return"));
  Run(0.8);
  EXPECT_EQ(Screen(), "CashShop");
  EXPECT_EQ(Selected(), "buy");
}

TEST_F(ShopScreensTest, KeysGoOnFromWhatIsSoldOut) {
  auto& bought = *OpenPage("daily").FindAll<CashShopProductUiHandler>(Include::Active).back()->Button();
  bought.Select();
  for (const char* key : {"Keyboard/Return", "Keyboard/Right", "Keyboard/Return", "Keyboard/Return"}) {
    Press(Control::Named(key));
    Run(1.2);
  }
  EXPECT_FALSE(bought.IsInteractable);
  EXPECT_EQ(Screen(), "CashShop");
  EXPECT_FALSE(bought.IsSelected());
  EXPECT_EQ(Selected(), "buy");
}

TEST_F(ShopScreensTest, WhoDeclinesToPayHasDoneNothingWrong) {
  Shop().InitiatePurchase(Assets::Current().Load<CashShopItemConfig>("CrystalRefill1"));
  Run(0.5);
  EXPECT_EQ(Screen(), "YesNoPopup");
  Tap("buttons/no");
  Run(2);
  EXPECT_EQ(Screen(), "SimplePopup") << "nothing was taken";
  EXPECT_TRUE(errors.empty()) << errors.front();
}

TEST_F(ShopScreensTest, APaymentThatIsToldLateIsSeenOnThePage) {
  auto pay = [&](const char* product) {
    StoreOrder order;
    order.Cart.emplace_back().Id = order.TransactionId = product;
    Services::Current().Store->OrderPending.Invoke(order);
    Run(0.5);
    Ui().CloseAllPopups();
    Run(1);
  };
  auto& offers = *OpenPage("offers").FindInChildren<CashShopSpecialOffersUiHandler>();
  auto buttons = offers.Owner().FindAll<LuiButton>();
  auto sold = [&] { return std::ranges::count_if(buttons, [](auto* b) { return b->Owner().IsActive(); }); };
  EXPECT_EQ(sold(), 2);
  pay("monthly_crystals_pack");
  EXPECT_EQ(sold(), 1);
  pay("premium_membership");
  EXPECT_EQ(sold(), 0);
}

TEST_F(ShopScreensTest, OneBuysAtThePriceThatOneSees) {
  Give("BeatChapter2");
  Inventory().SetItemAmount("Crystals", 100, false);
  auto& page = *OpenPage("daily").FindInChildren<CashShopBasicTabUiHandler>();
  auto* hammer = page.Owner().FindAll<CashShopProductUiHandler>()[2];
  auto isFree = [&] { return hammer->Owner().ChildAt("buy/price/free")->IsActive(); };
  EXPECT_EQ(hammer->Owner().ChildAt("buy/price/cost")->Get<Label>().Text, "20");
  EXPECT_FALSE(isFree());
  hammer->OnClick();
  Run(0.5);
  ASSERT_TRUE(Question());
  Managers::Ads->InitializeAdsSdk([] {});
  Run(1);
  EXPECT_TRUE(isFree());
  Confirm();
  EXPECT_EQ(Has("Crystals"), 80) << "that was the question";
}

TEST_F(ShopScreensTest, WhatCannotBeBoughtHasNoButtonForIt) {
  auto cards = [&](const char* page) {
    return std::ranges::count_if(OpenPage(page).FindAll<CashShopProductUiHandler>(),
                                 [](auto* card) { return card->Owner().IsActive(); });
  };
  auto withWhistles = cards("goods");
  Inventory().StackableItems.Remove("BeatChapter1");
  Ui().CurrentSceneController()->CloseAllViews();
  Run(0.6);
  EXPECT_EQ(cards("goods"), withWhistles - 1) << "nobody whistles yet";

  Ui().ShowSceneView(LuiViewType::Inventory);
  Run(0.6);
  auto currencies = Ui().GetSceneView(LuiViewType::Inventory).Owner().FindAll<CurrencyDisplayerUiHandler>();
  auto& more = *(*std::ranges::find_if(currencies,
                                       [](auto* currency) {
                                         return currency->Owner().ChildAt("more")->IsActive();  // soap
                                       }))
                    ->Owner()
                    .ChildAt("more");
  auto isForSale = [&] { return more.Get<LuiButton>().Interactable(); };
  EXPECT_TRUE(isForSale());
  Inventory().SetItemAmount("Crystals", 1000, false);
  auto soap = Assets::Current().Load<CashShopItemConfig>("SoapProduct");
  Shop().ProcessPurchase(soap, soap->CostConfig().front(), 3);
  EXPECT_FALSE(isForSale());
}

TEST_F(ShopScreensTest, ANewPackIsMarkedTheFirstTime) {
  auto mark = [this] {
    auto* card = OpenPage("packs").ChildAt("pages/story")->FindInChildren<PackUiHandler>();
    bool isMarked = card->Owner().ChildAt("news")->IsActive();
    Ui().CurrentSceneController()->CloseAllViews();
    Run(0.6);
    return isMarked;
  };
  EXPECT_TRUE(mark());
  EXPECT_FALSE(mark());
}

TEST_F(ShopScreensTest, AnAdCanBeTakenSoonAfterItIsThere) {
  auto* card = OpenPage("daily").FindInChildren<CashShopProductUiHandler>();
  EXPECT_FALSE(card->Button()->IsInteractable);
  Managers::Ads->InitializeAdsSdk([] {});
  Run(1.2);
  EXPECT_TRUE(card->Button()->IsInteractable);
  EXPECT_TRUE(errors.empty()) << errors.front();
}

}  // namespace
}  // namespace game
