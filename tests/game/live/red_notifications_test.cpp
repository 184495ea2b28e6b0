// Red dots lead to what the player can do, and the handbook says it in words.
#include <fmt/format.h>

#include "engine/clock.h"
#include "engine/world.h"
#include "game/app/shop/cash_shop_item_controller.h"
#include "game/app/shop/cash_shop_manager.h"
#include "game/hub/menus/handbook.h"
#include "game/live/idle_rewards_controller.h"
#include "game/live/modes/fracture_mode_controller.h"
#include "game/live/red_notifications_manager.h"
#include "game/pets_and_trees/global_upgrades.h"
#include "game/pets_and_trees/pets_controller.h"
#include "game/pets_and_trees/skill_tree_progression_controller.h"
#include "game/progression/gear_system_controller.h"
#include "game/progression/guild_controller.h"
#include "game/save/full_save.h"
#include "game/ui/widgets/lui_button.h"
#include "tests/game/ui/screens_fixture.h"

namespace game {
namespace {

using namespace engine;
using enum RedNotificationType;

class RedNotificationsTest : public ScreensTest {
 protected:
  RedNotificationsTest() {
    for (const char* scene : {"SawMrsTrivetsWelcome", "SawMrLintsMap", "SawMrLintWrite"})
      Inventory().SetCutsceneAsWatched(*Assets::Current().Load<InventoryItemCutsceneUnlockerConfig>(scene));
    for (const char* ad : {"HasWashedForAd", "HasWashedOnSundayForAd"}) Give(ad, 1);  // nothing is free today
    for (const char* key : {"Soap", "FineSoap"}) Give(key, -Inventory().AmountOf(key));
    World::Current().LoadScene("Hub");
    Run(0.5);
    News().OnActiveNotificationsUpdate += {&listener, [this](const auto&) { ++updates; }};
  }

  static RedNotificationsManager& News() { return *Managers::RedNotifications; }
  static bool IsOn(RedNotificationType type) { return News().CurrentlyActiveNotifications.at(type); }
  static bool HasDot(const std::string& button) {
    return Ui()
        .GetSceneView(LuiViewType::Hud)
        .Owner()
        .ChildAt("safe/menus/" + button + "/news")
        ->IsActiveSelf();
  }

  int updates = 0;
};

TEST_F(RedNotificationsTest, AKeyLeadsToItsBundleUntilThatIsOpened) {
  ASSERT_FALSE(HasDot("inventory"));
  Give("Soap", 1);
  EXPECT_EQ(updates, 1);
  EXPECT_TRUE(HasDot("inventory"));

  Tap("inventory");
  Run(1);
  auto& menu = Ui().GetSceneView(LuiViewType::Inventory).Owner();
  auto& tab = *menu.ChildAt("body/tabs/buttons/bundles/news");
  EXPECT_TRUE(tab.IsActive());
  Tap(*menu.ChildAt("body/pages/bundles/kinds/common/one"));
  Run(0.1);
  EXPECT_EQ(Inventory().AmountOf("Soap"), 0);
  EXPECT_FALSE(tab.IsActiveSelf());
  EXPECT_FALSE(HasDot("inventory"));
  EXPECT_EQ(errors, std::vector<std::string>());
}

// Levels belong to a place, but only who wears something there has anything of them.
TEST_F(RedNotificationsTest, BetterGearIsNewsOnlyWhileSomebodyWouldFeelIt) {
  auto& progression = *Managers::Progression;
  auto& gear = *progression.Gear;
  auto& hob = *progression.Guild->CurrentCharacter();
  for (const char* price : {"Marrow", "Cloth"}) Give(price, 9999);
  EXPECT_FALSE(IsOn(UpgradeGearslot));
  auto hat = gear.LootGear(Assets::Current().Load<GearRarityConfig>("CommonGear"),
                           Assets::Current().Load<InventoryItemGearConfig>("ConvergerHat"));
  EXPECT_TRUE(IsOn(EquipGear)) << "it could be worn";
  EXPECT_FALSE(IsOn(UpgradeGearslot));
  hob.EquipGear(hat, false);
  EXPECT_TRUE(IsOn(UpgradeGearslot));
  while (hat->CurrentLevel() < hat->MaxLevel()) gear.UpgradeGearSlotLevelOnce(hat->Slot(), false);
  EXPECT_TRUE(gear.CanGearSlotBeUpgraded(*hat->Slot()));
  EXPECT_FALSE(IsOn(UpgradeGearslot));
}

// What is left to do may depend on what was just bought, and on who is played.
TEST_F(RedNotificationsTest, NoDotStaysWhereNothingIsLeftToDo) {
  auto& progression = *Managers::Progression;
  auto& guild = *progression.Guild;
  Give("Spoons", 12);  // enough for one star, and no longer for the second
  EXPECT_TRUE(IsOn(LevelUpCharacter));
  guild.CurrentCharacter()->StarUp(guild.Config->StarUpCosts);
  EXPECT_FALSE(IsOn(LevelUpCharacter));
  guild.EquipCharacter(guild.Characters.At("CharacterSelwen"), false);
  EXPECT_TRUE(IsOn(LevelUpCharacter)) << "her first one costs less";

  Give("Marrow", 9999);
  auto& stairs = *progression.SkillTreeProgression;
  while (auto next = stairs.HasUpgradeToPurchase())
    stairs.PurchaseUpgrade(
        stairs.Config->SkillTreeTiers()[next.Tier].UpgradeRewards[next.Step].GetUpgrade(next.Position));
  EXPECT_FALSE(IsOn(SkillTreeUpgrade));
}

TEST_F(RedNotificationsTest, NothingIsToldMoreOftenAfterTheGameBeganAnew) {
  auto tell = [this] {
    updates = 0;
    Managers::CashShop->OnCashShopStateUpdated.Invoke();  // these two outlast what the player has
    Managers::Progression->OnCurrentCharacterGearChanged.Invoke(
        *Managers::Progression->Guild->CurrentCharacter());
    return updates;
  };
  int once = tell();
  SerializableFullSaveState save;
  Managers::Progression->StoreIn(save);
  Managers::Progression->Initialize(save);
  updates = 0;
  News().Initialize();
  EXPECT_EQ(updates, 0);
  EXPECT_EQ(tell(), once);
}

TEST_F(RedNotificationsTest, WhatACrackPaysIsSeenUntilItIsClaimed) {
  auto mission = Managers::Progression->FractureMode->Levels[0]->Missions.front();
  mission->DevCheatValidateMission();
  EXPECT_TRUE(IsOn(FractureModeReward));
  mission->ClaimRewards("", false, false);
  EXPECT_FALSE(IsOn(FractureModeReward));
}

TEST_F(RedNotificationsTest, TheFreeWhistleIsKnownBeforeThereIsAKitchen) {
  Give("BeatChapter1", 1);
  Managers::Cutscenes = {};  // as on the start screen
  News().Initialize();
  EXPECT_FALSE(IsOn(PetsFreeCapsuleAvailable)) << "there is no ad to be had";
  Managers::Progression->GlobalUpgrades->PremiumPerks.HasAdRemoval = true;
  Give("Marrow", 1);
  EXPECT_TRUE(IsOn(PetsFreeCapsuleAvailable));
  Give("HasWhistledForAd", 1);
  Managers::Progression->Pets->TellOfChange();
  EXPECT_FALSE(IsOn(PetsFreeCapsuleAvailable));
}

// It opens with a chapter, and shows itself nowhere else.
TEST_F(RedNotificationsTest, ANewPackIsAnnouncedAsSoonAsItIsThere) {
  ASSERT_FALSE(IsOn(NewProgressionPack));
  Give("BeatChapter1", 1);
  EXPECT_TRUE(IsOn(NewProgressionPack));
  EXPECT_TRUE(HasDot("shop"));
  Managers::CashShop->GetItemController(Assets::Current().Load<CashShopItemConfig>("StoryPack1"))
      ->SetHasBeenSeen(true);
  EXPECT_FALSE(IsOn(NewProgressionPack));
  Give("BeatChapter4", 1);
  EXPECT_TRUE(IsOn(NewFracturePack));

  Tap("shop");
  Run(1);
  auto& shop = Ui().GetSceneView(LuiViewType::CashShop).Owner();
  Tap(*shop.ChildAt("body/tabs/buttons/packs"));
  Run(0.5);
  auto& kinds = *shop.ChildAt("body/pages/packs/kinds");
  EXPECT_FALSE(kinds.ChildAt("story/news")->IsActive()) << "all of them are seen now";
  EXPECT_TRUE(kinds.ChildAt("cracks/news")->IsActive());
}

TEST_F(RedNotificationsTest, WhatOnlyTimeChangesWaitsForItsSource) {
  auto before = GameClock.localNow;
  auto later = GameClock.LocalNow() + Duration::OfHours(20);
  GameClock.localNow = [later] { return later; };
  Give("Marrow", 1);
  EXPECT_FALSE(IsOn(IdleRewardsFull));
  Managers::Progression->IdleRewards->OnIdleRewardsUpdated.Invoke();
  EXPECT_TRUE(IsOn(IdleRewardsFull));
  GameClock.localNow = before;
}

TEST_F(RedNotificationsTest, ADotStandsForAllThatItIsGiven) {
  auto dotOf = [this](const char* types) -> SceneObject& {
    return *Show(fmt::format(R"({{"components": [{{"type": "LayoutRect"}},
      {{"type": "RedNotificationUiHandler", "_notification": "dot", "_types": [{}]}}], "children": [{{"name": "dot"}}]}})",
                             types))
                .ChildAt("dot");
  };
  auto &both = dotOf(R"("OpenCapsule", "MergeGear")"), &none = dotOf("");
  for (bool canOpen : {false, true})
    for (bool canMerge : {true, false}) {
      News().OnActiveNotificationsUpdate.Invoke({{OpenCapsule, canOpen}, {MergeGear, canMerge}});
      EXPECT_EQ(both.IsActiveSelf(), canOpen || canMerge);
      EXPECT_TRUE(none.IsActiveSelf());
    }
  News().OnActiveNotificationsUpdate.Invoke({});
  EXPECT_FALSE(both.IsActiveSelf());
}

TEST_F(RedNotificationsTest, TheHandbookLeadsToWhatWaitsTheMostUrgentFirst) {
  auto& active = News().CurrentlyActiveNotifications;
  active = {{UpgradeGearslot, true},
            {OpenCapsule, true},
            {MergeGear, false},
            {StoryModeReward, true},
            {DailyMissionReward, true}};  // no task is made of chapters, and the board is still closed
  Tap("handbook");
  Run(1);
  std::vector<std::string> tasks;
  std::vector<TaskUiHandler*> rows;
  for (auto* row : Ui().GetSceneView(LuiViewType::Handbook).Owner().FindAll<TaskUiHandler>())
    if (row->Owner().IsActive()) {
      rows.push_back(row);
      tasks.push_back(row->Owner().ChildAt("text")->Find<Label>()->Text);
    }
  EXPECT_EQ(tasks, (std::vector<std::string>{"A bundle waits to be washed.",
                                             "Something that Hob wears could be better."}));
  ASSERT_FALSE(rows.empty());
  Tap(rows[0]->TaskActionButton()->Owner());
  Run(1.5);
  EXPECT_EQ(Screen(), "Inventory");

  active = {};
  Press(Escape());
  Run(1);
  Tap("handbook");
  Run(1);
  EXPECT_TRUE(Ui().GetSceneView(LuiViewType::Handbook)
                  .Owner()
                  .ChildAt("body/pages/apprenticeship/noTasks")
                  ->IsActive());
  EXPECT_EQ(errors, std::vector<std::string>());
}

}  // namespace
}  // namespace game
