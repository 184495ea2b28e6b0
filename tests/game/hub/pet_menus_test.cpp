// Pip's friends on the screens of the kitchen: who is called, who comes along, who grows.
#include <map>

#include "engine/animation/timeline.h"
#include "engine/ui/label.h"
#include "engine/world.h"
#include "game/app/ads_manager.h"
#include "game/app/shop/cash_shop_manager.h"
#include "game/core/time/time_utils.h"
#include "game/pets_and_trees/pets_controller.h"
#include "game/player/pet_entity.h"
#include "game/player/player_manager.h"
#include "game/progression/guild_controller.h"
#include "game/progression/item_kinds.h"
#include "game/story/cutscenes/cutscene_config.h"
#include "game/story/cutscenes/cutscenes_manager.h"
#include "game/ui/widgets/lui_button.h"
#include "tests/game/ui/screens_fixture.h"

namespace game {
namespace {

using namespace engine;

class PetMenusTest : public ScreensTest {
 protected:
  PetMenusTest() {
    Give("BeatChapter1", 1);
    for (const char* scene : {"SawMrsTrivetsWelcome", "SawMrLintsMap", "SawMrLintWrite"})
      Inventory().SetCutsceneAsWatched(*Assets::Current().Load<InventoryItemCutsceneUnlockerConfig>(scene));
    Managers::CashShop->SetAllProductsAsPushedAsPopup();  // or its news lie over everything
    World::Current().LoadScene("Hub");
    Run(0.5);
  }
  ~PetMenusTest() override { Pets().Config->GachaConfig = _authored; }

  static PetsController& Pets() { return *Managers::Progression->Pets; }
  static BattlePetController& Pet(const std::string& name) { return *Pets().BattlePets.At("Has" + name); }
  static std::string InPlace(int place) {
    auto pet = Pets().BattlePetSlots.at(place)->EquippedBattlePet();
    return pet ? pet->Id() : "";
  }

  SceneObject& Open(const std::string& tab) {
    Ui().ShowSceneView(LuiViewType::Pets);
    Run(0.6);
    if (tab != "whistle") Tap(tab);
    Run(0.2);
    return *View().ChildAt("body/pages/" + tab);
  }
  static SceneObject& View() { return Ui().GetSceneView(LuiViewType::Pets).Owner(); }
  void TapButton(const std::string& id, double seconds = 0.1) {
    Tap(Ui().ButtonOf(id)->Owner());
    Run(seconds);
  }
  static bool IsShown(const std::string& id) {
    auto* button = Ui().ButtonOf(id);
    return button && button->Owner().IsActive();
  }
  static std::string TextAt(const SceneObject& object, const std::string& path) {
    return object.ChildAt(path)->Find<Label>()->Text;
  }

  // The first of ten is somebody new, the others are known.
  void CallTenLegendaryOnes() {
    auto& tiers = Pets().Config->GachaConfig.Tiers;
    for (auto& tier : tiers) tier.TierOdds = tier.Id == "Legendary" ? 100 : 0;
    Give("Whistles", 10);
    TapButton("callTen", 0.3);
  }
  // As fast as the player may, until the rewards lie there.
  int SeeThem() {
    int seen = 0;
    for (int wait = 0; wait < 600 && !Ui().IsPopupOpen(); ++wait) {
      if (IsShown("nextPet")) {
        TapButton("nextPet");
        seen += !IsShown("nextPet");  // some taps come too early
      }
      Run(0.1);
    }
    return seen;
  }
  void CloseRewards() {
    Run(0.5);
    Press(Escape());
    Run(1.2);
  }
  std::string ScreenAfterGoingBack() {
    Press(Escape());
    Run(0.6);
    return Screen();
  }

 private:
  PetGachaConfig _authored = Pets().Config->GachaConfig;
};

TEST_F(PetMenusTest, WhoIsChosenTakesThePlaceOfAnother) {
  Give("HasHum", 1);
  Give("HasDarn", 1);
  Managers::Progression->Guild->CurrentCharacter()->EquipBattlePet(&Pet("Darn"), 0);
  auto& page = Open("team");
  // In the team, then by rarity; those who aren't there yet come last.
  TapButton("PetGridIndex0");
  EXPECT_EQ(TextAt(page, "details/about/view/item/head/texts/name"), Pet("Darn").Name());
  Press(Escape());
  TapButton("PetGridIndex5");
  EXPECT_EQ(TextAt(page, "details/about/view/item/head/texts/name"), Pet("Bung").Name());
  EXPECT_FALSE(IsShown("wear")) << "it isn't there yet";

  TapButton("PetGridIndex1");
  TapButton("wear");
  EXPECT_FALSE(page.ChildAt("details")->IsActive());
  Tap(*page.ChildAt("places/1/pet"));
  Run(0.1);
  EXPECT_EQ(InPlace(0), "HasHum");
  Tap(*page.ChildAt("places/2/pet"));  // nobody is there, and nobody waits
  Run(0.1);
  EXPECT_EQ(InPlace(1), "");

  Give("Marrow", 100);
  Give("Bells", 2);
  Tap(*page.ChildAt("places/1/pet"));
  Run(0.1);
  TapButton("levelUp");
  EXPECT_EQ(Pets().BattlePetSlots[0]->CurrentLevel, 1);
  TapButton("levelUpMax", 0.8);
  EXPECT_EQ(Screen(), "ObtainedItemsPopup") << "it is given back";
  EXPECT_EQ(ScreenAfterGoingBack(), "Pets");
  EXPECT_TRUE(page.ChildAt("details")->IsActive());
  TapButton("wear");
  EXPECT_EQ(InPlace(0), "");
  EXPECT_TRUE(errors.empty()) << errors.front();
}

TEST_F(PetMenusTest, OneTapTooManyTakesNoLevelsBack) {
  Managers::Progression->Guild->CurrentCharacter()->EquipBattlePet(&Pet("Wick"), 0);
  auto& place = *Pets().BattlePetSlots[0];
  place.CurrentLevel = place.MaxLevel() - 1;
  for (const char* price : {"Marrow", "Bells"}) Give(price, 99999);
  auto& page = Open("team");
  Tap(*page.ChildAt("places/1/pet"));
  Run(0.1);
  Vec2 finger = MiddleOf(Ui().ButtonOf("levelUp")->Owner());
  for (int taps = 0; taps < 3; ++taps) {
    Touch(TouchPhase::Began, finger);
    Touch(TouchPhase::Ended, finger);
    Run(0.7);
  }
  EXPECT_EQ(place.CurrentLevel, place.MaxLevel());
}

TEST_F(PetMenusTest, KeysStayOnADescriptionUntilItCloses) {
  Give("HasHum", 1);
  auto& page = Open("team");
  auto& hum = *Ui().ButtonOf("PetGridIndex1")->Button();
  hum.Select();
  Press(Control::Named("Keyboard/Return"));
  for (const char* key : {"Keyboard/Left", "Keyboard/Up", "Keyboard/Down"}) Press(Control::Named(key));
  EXPECT_EQ(Selected(), "wear") << "what the description covers can't be reached";
  Press(Escape());
  EXPECT_FALSE(page.ChildAt("details")->IsActive());
}

TEST_F(PetMenusTest, TreatsBecomeAStar) {
  Give("WickTreats", 15);
  auto& page = Open("stars");
  EXPECT_EQ(TextAt(page, "panel/about/view/item/head/texts/name"), Pet("Wick").Name());
  TapButton("levelUpMax", 0.5);
  EXPECT_EQ(Pet("Wick").CurrentStarLevel(), 1);
  EXPECT_EQ(Has("WickTreats"), 5);
  EXPECT_EQ(Screen(), "StarUpPopup");
  int stars = 0;
  for (auto& star : Ui().PopupCanvas()->Children().back()->ChildAt("panel/star/stars")->Children())
    stars += star->IsActive();
  EXPECT_EQ(stars, 2);
}

TEST_F(PetMenusTest, AnotherOneWalksBesideThePlayer) {
  Give("HasBubble", 1);
  Open("looks");
  TapButton("PetGridIndex0");
  TapButton("wearLook", 0.5);
  EXPECT_EQ(Pets().CurrentPetSkin->Id(), "HasBubble");
  EXPECT_EQ(Managers::Player->ActivePet->Config(), Pets().CurrentPetSkin);
  EXPECT_FALSE(Ui().ButtonOf("wearLook")->IsInteractable());
}

TEST_F(PetMenusTest, BriskPressesChooseWhoWalksBesideThePlayer) {
  Give("HasBubble", 1);
  Open("looks");
  Ui().ButtonOf("PetGridIndex0")->Button()->Select();
  for (int press = 0; press < 2; ++press) {
    Run(0.4);
    Press(Control::Named("Keyboard/Return"));
  }
  EXPECT_EQ(Pets().CurrentPetSkin->Id(), "HasBubble");
}

TEST_F(PetMenusTest, NobodyLeavesWhileTheyCome) {
  Open("whistle");
  Give("Whistles", 9);
  TapButton("callTen", 0.8);
  EXPECT_EQ(Screen(), "MissingWhistlesPopup");
  EXPECT_EQ(Has("Whistles"), 9);
  Press(Escape());
  Run(0.6);

  Inventory().SetItemAmount("Whistles", 0, false);
  CallTenLegendaryOnes();
  EXPECT_EQ(Has("HumTreats"), 90) << "they are the player's before they are seen";
  EXPECT_EQ(ScreenAfterGoingBack(), "Pets");
  Press(Control::Named("Keyboard/E"));  // nor is there another page
  now = now.AddDays(1);                 // nor does the next day take them away
  Run(2);
  TapButton("skipKnownPets");
  EXPECT_EQ(SeeThem(), 10) << "legendary ones are always worth a look";
  EXPECT_EQ(Screen(), "ObtainedItemsPopup");
  CloseRewards();
  EXPECT_TRUE(IsShown("callTen"));
  EXPECT_EQ(ScreenAfterGoingBack(), "Hud");
  EXPECT_TRUE(errors.empty()) << errors.front();
}

TEST_F(PetMenusTest, NothingElseIsHeardUntilAnAdHasPaid) {
  Managers::Ads->InitializeAdsSdk([] {});
  Run(1.2);
  Open("whistle");
  TapButton("callFree", 1.2);  // the ad is over, and its pet still to come
  CallTenLegendaryOnes();
  EXPECT_EQ(Has("Whistles"), 10);
  EXPECT_EQ(SeeThem(), 1);
  CloseRewards();
  EXPECT_TRUE(IsShown("callTen"));
  EXPECT_TRUE(errors.empty()) << errors.front();
}

TEST_F(PetMenusTest, WhoeverIsShownTheWayToTheFreeWhistleFindsIt) {
  Managers::Ads->InitializeAdsSdk([] {});
  Run(1.2);
  Managers::Cutscenes->PlayCutscene(Assets::Current().Load<CutsceneConfig>("WayToPets"));
  Run(1);
  EXPECT_TRUE(IsShown("callFree"));
}

TEST_F(PetMenusTest, TheFirstWhoComesIsDarnWhateverPageWasOpenLast) {
  Open("team");
  EXPECT_EQ(ScreenAfterGoingBack(), "Hud");
  Managers::Cutscenes->PlayCutscene(
      Assets::Current().Load<InventoryItemCutsceneUnlockerConfig>("SawPipsHole"));
  for (int wait = 0; wait < 400 && IsCutsceneRunning(); ++wait) {
    Press(Control::Named("Keyboard/Return"));
    Run(0.2);
  }
  EXPECT_FALSE(IsCutsceneRunning());
  EXPECT_EQ(Has("HasDarn"), 1);
  EXPECT_EQ(Has("Whistles"), 0);
  EXPECT_EQ(Screen(), "Hud");
  EXPECT_TRUE(errors.empty()) << errors.front();
}

TEST_F(PetMenusTest, AStrayPressCallsNobody) {
  auto press = [this](const char* key) {
    Press(Control::Named(std::string("Keyboard/") + key));
    Run(0.8);
  };
  Give("Whistles", 1);
  press("Tab");
  Open("whistle");
  for (int i = 0; i < 4; ++i) press("Return");
  EXPECT_EQ(Has("Whistles"), 1);
  press("Return");
  press("Right");
  press("Return");
  EXPECT_EQ(Has("Whistles"), 0);
}

TEST_F(PetMenusTest, MissingWhistlesAreForSaleAsLongAsTheWeekHasSome) {
  Open("whistle");
  Give("Whistles", 9);
  Give("Crystals", 100);
  TapButton("callTen", 0.8);
  TapButton("buyWhistles", 1);
  EXPECT_EQ(Has("Whistles"), 10);
  EXPECT_EQ(Has("Crystals"), 40);
  Press(Escape());
  Run(0.6);

  Inventory().SetItemAmount("Whistles", 3, false);
  TapButton("callTen", 0.8);
  EXPECT_EQ(Screen(), "SimplePopup") << "seven more are too many for one week";
}

TEST_F(PetMenusTest, SpareTreatsBecomeCrumbsAndTheOthersAreForSale) {
  Give("WickTreats", 223);  // three too many
  Give("HasHum", 1);
  Give("HasDarn", 1);
  Pet("Darn").DevCheatMaxLevel();
  auto& page = Open("treats");
  auto* cards = page.ChildAt("pages/week/list/view/cards");
  int shown = 0;
  for (auto& card : cards->Children()) shown += card->IsActive();
  EXPECT_EQ(shown, 1) << "only Hum is hungry";
  TapButton("spareTreats", 0.8);
  TapButton("crumble", 0.8);
  EXPECT_EQ(Has("WickTreats"), 220);
  EXPECT_EQ(Has("Crumbs"), 2);
  EXPECT_FALSE(IsShown("spareTreats"));
  EXPECT_TRUE(errors.empty()) << errors.front();
}

TEST_F(PetMenusTest, KnownOnesAreSkipped) {
  Open("whistle");
  auto& tiers = Pets().Config->GachaConfig.Tiers;
  for (auto& tier : tiers) tier = {tier.Id, 0, 0, tier.Id == "Rare" ? 100 : 0, tier.ValidRarity};
  for (const char* pet : {"HasDarn", "HasBung"}) Give(pet, 1);
  Give("Whistles", 10);
  TapButton("callTen", 2);
  TapButton("skipKnownPets");
  EXPECT_EQ(SeeThem(), 0);
}

// Whatever content forgets, the player comes out again.
TEST_F(PetMenusTest, AStageThatGivesNoSignalsLetsThemPass) {
  Open("whistle");
  std::map<std::string, std::vector<AnimationEvent>> authored;
  for (const char* timeline : {"LegendaryPetsStir", "LegendaryPetsHide", "LegendaryPetComes"})
    std::swap(Assets::Current().Load<Timeline>(timeline)->Events, authored[timeline]);
  CallTenLegendaryOnes();
  SeeThem();
  EXPECT_EQ(Screen(), "ObtainedItemsPopup");
  CloseRewards();
  EXPECT_EQ(ScreenAfterGoingBack(), "Hud");
  for (auto& [timeline, events] : authored) Assets::Current().Load<Timeline>(timeline)->Events = events;
}

TEST_F(PetMenusTest, AScreenThatIsTakenAwayForgetsItsShow) {
  Open("whistle");
  CallTenLegendaryOnes();
  Run(2);
  Ui().CurrentSceneController()->CloseAllViews();
  Run(1);
  EXPECT_EQ(Screen(), "Hud");
  Open("whistle");
  EXPECT_TRUE(IsShown("callTen"));
  EXPECT_FALSE(IsShown("nextPet"));
  Ui().CloseAllPopups();  // the shop has an offer for who has run out of whistles
  Run(0.6);
  EXPECT_EQ(ScreenAfterGoingBack(), "Hud");
  EXPECT_TRUE(errors.empty()) << errors.front();
}

TEST_F(PetMenusTest, ThePastHasPages) {
  for (int i = 0; i < 25; ++i)
    Pets().RotatingBanner->GachaHistory.push_back({Pet("Hum").Config(), TimeUtils::UtcNow()});
  Open("whistle");
  TapButton("petHistory", 0.5);
  struct {
    std::string Counter;
    int Entries;
    bool HasEarlier, HasLater;
  } pages[] = {{"1 / 3", 10, false, true}, {"2 / 3", 10, true, true}, {"3 / 3", 5, true, false}};
  auto& panel = *Ui().PopupCanvas()->Children().back()->ChildAt("panel");
  for (const auto& [counter, entries, hasEarlier, hasLater] : pages) {
    EXPECT_EQ(TextAt(panel, "turn/page/text"), counter);
    int shown = 0;
    for (auto& entry : panel.ChildAt("entries")->Children()) shown += entry->IsActive();
    EXPECT_EQ(shown, entries) << counter;
    EXPECT_EQ(IsShown("earlierPage"), hasEarlier) << counter;
    EXPECT_EQ(IsShown("laterPage"), hasLater) << counter;
    if (hasLater) TapButton("laterPage", 0.3);
  }
}

// Also while the other banner is looked at.
TEST_F(PetMenusTest, EachWeekHasItsOwnName) {
  now = {2024, 5, 15, 3, 59};
  auto& tabs = *Open("whistle").ChildAt("banners/tabs/buttons");
  Tap(*tabs.Children()[1]);
  Run(0.5);
  std::string lastWeek = tabs.Children().front()->FindInChildren<Label>()->Text;
  now = {2024, 5, 15, 4};
  Run(0.5);
  EXPECT_NE(tabs.Children().front()->FindInChildren<Label>()->Text, lastWeek);
}

}  // namespace
}  // namespace game
