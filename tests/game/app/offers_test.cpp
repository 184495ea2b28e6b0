// What the game offers outside the shop: to whom, when, and until when.
#include <set>

#include "engine/template.h"
#include "engine/ui/label.h"
#include "engine/world.h"
#include "game/app/offers/offer_popups.h"
#include "game/app/offers/popup_offer_placement.h"
#include "game/app/offers/popup_offers_controller.h"
#include "game/app/services/analytics_services.h"
#include "game/app/services/services.h"
#include "game/app/services/store_services.h"
#include "game/app/shop/cash_shop_manager.h"
#include "game/live/battle_pass_controller.h"
#include "game/pets_and_trees/global_upgrades.h"
#include "game/progression/character_progression_config.h"
#include "game/progression/guild_controller.h"
#include "game/save/cash_shop_records.h"
#include "game/ui/popups/character_details_ui_handler.h"
#include "tests/game/ui/screens_fixture.h"

namespace game {
namespace {

using namespace engine;

// A page that always calls for an offer, and counts how often it is asked.
class EagerPage : public Component, public IPopupOfferPlacementDataProvider {
 public:
  AUTHORED(Component)
  static inline int Asked = 0;
  bool CanDisplayPopupOffer() override { return ++Asked > 0; }
};
REGISTER_TYPE(EagerPage);

class OffersTest : public ScreensTest {
 protected:
  OffersTest() {
    for (const char* scene : {"SawMrsTrivetsWelcome", "SawMrLintsMap", "SawMrLintWrite", "SawMrsTrivetsGate"})
      Inventory().SetCutsceneAsWatched(*Assets::Current().Load<InventoryItemCutsceneUnlockerConfig>(scene));
    SerializableDailyRewardsState today{.LastClaimTime = now.Ticks()};
    Managers::Progression->DailyRewards = MakeShared<DailyRewardsController>(&today);
    Give("BeatChapter1");
    Shop().InitializeStore();
    Shop().SetAllProductsAsPushedAsPopup();
  }

  static CashShopManager& Shop() { return *Managers::CashShop; }
  static PopupOffersController& Offers() { return *Shop().PopupOffers(); }
  static const PopupOfferCategoryConfig& Soap() {
    return *Assets::Current().Load<PopupOfferCategoryConfig>("SoapOffers");
  }
  static SceneObject& Button() {
    return *Ui().GetSceneView(LuiViewType::Hud).Owner().ChildAt("safe/news/offer");
  }
  static std::string TimeLeft() { return Button().ChildAt("label")->Find<Label>()->Text; }

  void EnterHub() {
    World::Current().LoadScene("Hub");
    Run(1);
  }
  void Open(const std::string& button, double seconds = 1) {
    Tap(button);
    Run(seconds);
  }
  void VisitBundles() {
    Open("inventory");
    Press(Escape());
    Run(2);
  }
};

TEST_F(OffersTest, WhoeverHasPaidMoreIsOfferedMore) {
  struct {
    const char* MostExpensive;
    std::set<int> Tiers;
  } players[] = {{"", {0}},
                 {"CrystalRefill1", {0}},
                 {"CrystalRefill2", {0, 1}},
                 {"CrystalRefill3", {1}},
                 {"CrystalRefill4", {1, 2}},
                 {"CrystalRefill5", {2}},
                 {"CrystalRefill6", {2}}};
  for (const auto& [bought, tiers] : players) {
    SerializableCashShopState saved;
    if (*bought) saved.PurchasesDates[bought] = {now.Ticks()};
    Shop().Initialize(&saved);
    std::set<int> offered;
    for (int i = 0; i < 30; ++i) {
      Offers().DisplayOffer(Soap());
      offered.insert(Offers().LatestOfferProgress);
    }
    EXPECT_EQ(offered, tiers) << bought;
  }
}

TEST_F(OffersTest, OffersKeepTheirDistance) {
  struct {
    const char* What;
    int SoapHours, WhistleHours, PurchaseHours;  // ago
    bool CanBeOffered, IsRunning;
  } cases[] = {{"none yet", 9999, 9999, 9999, true, false},
               {"another one today", 9999, 23, 9999, false, false},
               {"another one yesterday", 9999, 25, 9999, true, false},
               {"the same one yesterday", 71, 9999, 9999, false, false},
               {"the same one long ago", 73, 9999, 9999, true, false},
               {"it runs", 23, 9999, 9999, false, true},
               {"the clock was a year ahead", -9999, 9999, 9999, false, true},
               {"it ran and was bought", 23, 9999, 22, false, false},
               {"bought last week", 9999, 9999, 167, false, false}};
  auto ago = [this](int hours) { return (now - Duration::OfHours(hours)).Ticks(); };
  for (const auto& [what, soap, whistle, purchase, canBeOffered, isRunning] : cases) {
    SerializableCashShopState saved;
    saved.PopupOffers.emplace();
    saved.PopupOffers->Categories["capsules"].LastOfferDate = ago(soap);
    saved.PopupOffers->Categories["pets"].LastOfferDate = ago(whistle);
    saved.CashShopItems.push_back({.ItemId = "MonthOfSundays", .LastPurchaseDate = ago(purchase)});
    Shop().Initialize(&saved);
    EXPECT_EQ(Offers().CanDisplayOffer(Soap()), canBeOffered) << what;
    auto* running = Offers().GetActiveOfferCategory();
    EXPECT_EQ(running && running->Config->Id() == "capsules", isRunning) << what;
    if (running) EXPECT_LE(Offers().RemainingTime(*running), Duration::OfHours(24)) << what;
  }
  Services::Current().Store->Disconnected.Invoke("there is no network");
  Shop().Initialize(nullptr);
  EXPECT_FALSE(Offers().CanDisplayOffer(Soap())) << "nobody could buy it";
}

TEST_F(OffersTest, AnOfferFollowsAClosedScreenAndRunsWhileItSays) {
  EnterHub();
  VisitBundles();
  ASSERT_TRUE(Ui().IsPopupOpen());
  Open("close");
  ASSERT_FALSE(Ui().IsPopupOpen());
  ASSERT_TRUE(Button().IsActive());

  now = now + Duration::OfHours(3);
  Open("handbook");
  Press(Escape());
  Run(1.5);
  EXPECT_EQ(TimeLeft(), "21h") << "a menu over it stops no time";
  Open("offer");
  EXPECT_TRUE(Ui().IsPopupOpen());
  Open("close");

  auto saved = Shop().ToSerializable();
  Shop().Initialize(&saved);
  EnterHub();
  EXPECT_FALSE(Ui().IsPopupOpen());
  EXPECT_EQ(TimeLeft(), "21h");

  now = now + Duration::OfHours(21);
  Run(3);
  EXPECT_FALSE(Button().IsActive());
  EXPECT_EQ(errors, std::vector<std::string>());
}

// The second tap lands in the kitchen.
TEST_F(OffersTest, GoingBackTwiceDoesNotOpenTheShop) {
  EnterHub();
  ASSERT_TRUE(Ui().GetSceneView(LuiViewType::Hud).Owner().ChildAt("safe/news/packs")->IsActive());
  Open("handbook");
  const auto& back = *Ui().GetSceneView(LuiViewType::Handbook).Owner().ChildAt("header/back");
  for (int tap = 1; tap <= 2; ++tap) {
    Tap(back);
    Run(0.5);
    EXPECT_EQ(Screen(), "Hud") << tap;
  }
}

TEST_F(OffersTest, WhoPressesWhileAnOfferAppearsMeansSomethingElse) {
  EnterHub();
  Open("inventory");
  Press(Escape());
  for (int wait = 0; wait < 100 && !Ui().IsPopupOpen(); ++wait) Run(0.02);
  Run(0.2);
  Open("close", 0.1);
  EXPECT_TRUE(Ui().IsPopupOpen());
  Run(0.6);
  Open("close");
  EXPECT_FALSE(Ui().IsPopupOpen());
}

TEST_F(OffersTest, NothingIsOfferedToWhoLeavesOrLooksElsewhere) {
  EnterHub();
  auto hasBeenOffered = [] { return Offers().GetActiveOfferCategory() != nullptr; };
  Open("inventory");
  Ui().ShowSceneView(LuiViewType::Handbook);
  Run(1);
  EXPECT_FALSE(hasBeenOffered()) << "the inventory is only covered";
  EnterHub();
  Open("inventory");
  World::Current().LoadScene("TrainingRoom");
  Run(1);
  EXPECT_FALSE(hasBeenOffered());
  EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(OffersTest, EveryPageIsAskedAlsoWhenNothingMayBeOffered) {
  auto& view = *Show(R"({
    "components": [{"type": "LayoutRect"}, {"type": "LuiView"}, {"type": "PopupOfferPlacement", "_options": [
      {"DataProviderParent": "first", "OfferCategory": "SoapOffers"}, {"DataProviderParent": "second", "OfferCategory": "WhistleOffers"}]}],
    "children": [{"name": "first", "components": [{"type": "EagerPage"}]}, {"name": "second", "components": [{"type": "EagerPage"}]}]})")
                    .Find<LuiView>();
  for (int visit = 1; visit <= 2; ++visit) {
    EagerPage::Asked = 0;
    view.Show(true, true);
    view.Hide(true, true);
    EXPECT_EQ(EagerPage::Asked, 2) << visit;
  }
}

TEST_F(OffersTest, StrictlyOnlyWhoHasUsedUpHisSoapIsOfferedMore) {
  struct Strict : IRemoteConfiguration {
    void SetDefaults(const Defaults&, std::function<void()>) override {}
    void FetchAndActivate(std::function<void(bool)>) override {}
    std::string Text(const std::string&) const override { return ""; }
    int64_t Int64(const std::string&) const override { return 0; }
    bool Flag(const std::string& key) const override { return key == "popup_offers_strict_mode"; }
  };
  Services::Current().RemoteConfiguration = std::make_shared<Strict>();
  Give("Soap", 1 - Inventory().AmountOf("Soap"));
  Give("FineSoap", 1);
  Give("FineSoap", -1);
  EnterHub();
  VisitBundles();
  EXPECT_FALSE(Ui().IsPopupOpen()) << "he only looked";

  Open("inventory");
  Tap(*Ui().GetSceneView(LuiViewType::Inventory).Owner().ChildAt("body/pages/bundles/kinds/common/one"));
  Run(5);
  Ui().CloseAllPopups();
  Run(1);
  ASSERT_EQ(Inventory().AmountOf("Soap"), 0);
  Press(Escape());
  Run(2);
  EXPECT_TRUE(Ui().IsPopupOpen());
}

TEST_F(OffersTest, WhatWasBoughtIsOfferedNoLonger) {
  EnterHub();
  VisitBundles();
  int soap = Inventory().AmountOf("Soap");
  auto buy = [this](const char* answer) {
    Tap(*Ui().PopupCanvas()->FindInChildren<PopupOfferOptionUiHandler>()->Owner().ChildAt("buy"));
    Run(1);
    Open(answer, 2);
  };
  buy("no");
  EXPECT_FALSE(Button().IsActive());
  Open("okay");
  ASSERT_TRUE(Ui().IsPopupOpen()) << "he may change his mind";
  buy("yes");
  EXPECT_EQ(Inventory().AmountOf("Soap"), soap + 10);
  Open("okay");
  EXPECT_FALSE(Ui().IsPopupOpen());
  EXPECT_EQ(Offers().GetActiveOfferCategory(), nullptr);
}

TEST_F(OffersTest, WhoComesHomeIsRemindedOfWhatHeLacks) {
  Give("BeatChapter2", 1);
  Give("HasMembership", 1);
  EnterHub();
  Shop().GetItemController(Shop().Config()->MonthlyPackItem())->HasBeenPurchased(1);
  for (int i = 0; i < 200; ++i) Shop().PushPopupOfferIfAvailable();  // one time in twenty
  Run(1.5);
  ASSERT_TRUE(Ui().PopupCanvas()->FindInChildren<BattlePassPopupOfferUiHandler>());
  Open("buy");
  Open("yes", 1);
  EXPECT_TRUE(Managers::Progression->CurrentBattlePass->HasBoughtPremium());
}

TEST_F(OffersTest, ANewPackWaitsForWhoComesHome) {
  EnterHub();
  auto pack = Shop().GetItemController(Assets::Current().Load<CashShopItemConfig>("StoryPack3"));
  pack->HasBeenPushedAsPopup = false;
  Give("BeatChapter3");
  auto closeAll = [this] {
    Run(2);
    Ui().CloseAllPopups();
    Run(2);
  };
  now = now.AddDays(1);
  closeAll();
  EXPECT_FALSE(pack->HasBeenPushedAsPopup) << "he only stood there when the day began";
  Services::Current().Store->Disconnected.Invoke("there is no network");
  EnterHub();
  closeAll();
  EXPECT_FALSE(pack->HasBeenPushedAsPopup) << "he couldn't have bought it";
  Shop().InitializeStore();
  EnterHub();
  closeAll();
  EXPECT_TRUE(pack->HasBeenPushedAsPopup);
}

TEST_F(OffersTest, AMemberIsSparedTheAds) {
  Ui().InstantiatePopup("MembershipPopup");
  Run(0.5);
  Open("buy");
  Open("yes", 1);
  EXPECT_TRUE(Managers::Progression->GlobalUpgrades->PremiumPerks.HasAdRemoval);
  ASSERT_TRUE(Ui().IsPopupOpen()) << "it celebrates";
  Run(2);
  EXPECT_FALSE(Ui().IsPopupOpen());
  EXPECT_EQ(errors, std::vector<std::string>());
}

TEST_F(OffersTest, ACharacterJoinsForCrystals) {
  auto otto = Managers::Progression->Guild->Characters.At("CharacterBrannic");
  Give("Crystals", 600 - Inventory().AmountOf("Crystals"));
  std::vector<bool> told;
  auto details = Ui().OpenCharacterDetailsPopup(otto->Config);
  details->OnPurchaseProcessed += {&listener, [&](bool isPurchased) { told.push_back(isPurchased); }};
  Run(0.5);
  auto& about = *details->Owner().ChildAt("panel/about");
  EXPECT_TRUE(about.ChildAt("offers")->IsActive());
  Tap(*about.ChildAt("offers/single/buy"));
  Run(1);
  Open("buy");
  EXPECT_TRUE(otto->IsUnlocked());
  EXPECT_EQ(Inventory().AmountOf("Crystals"), 0);
  EXPECT_EQ(told, std::vector<bool>{true});
  EXPECT_FALSE(about.ChildAt("offers")->IsActive());
  EXPECT_TRUE(about.ChildAt("owned")->IsActive());

  Ui().CloseAllPopups();
  auto ilka =
      Ui().OpenCharacterDetailsPopup(Managers::Progression->Guild->Characters.At("CharacterSelwen")->Config);
  EXPECT_TRUE(ilka->Owner().ChildAt("panel/about/other")->IsActive()) << "she isn't sold";
  EXPECT_EQ(errors, std::vector<std::string>());
}

}  // namespace
}  // namespace game
