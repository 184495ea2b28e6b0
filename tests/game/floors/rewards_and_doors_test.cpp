// What a cleared room gives, and the way out of it.
#include <gmock/gmock.h>

#include "engine/world.h"
#include "game/combat/runes/affix_core.h"
#include "game/combat/runes/bi_elem_config.h"
#include "game/combat/statuses/status_core.h"
#include "game/core/chance/deterministic_random.h"
#include "game/fighters/fighter_statuses_handler.h"
#include "game/floors/fights/fight_room_controller.h"
#include "game/floors/interactables/room_reward.h"
#include "game/player/player_inputs_manager.h"
#include "game/player/player_loot_handler.h"
#include "game/player/player_sequence_handler.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/schools_config.h"
#include "game/run/run_biome_config.h"
#include "game/story/cutscenes/cutscenes_manager.h"
#include "tests/game/floors/room_fixture.h"

namespace game {
namespace {

using namespace engine;

class RewardsAndDoorsTest : public RoomTest {
 protected:
  static SceneObject& Reward(size_t index = 0) {
    return Floor().RoomRewardControllers.at(index)->Interactable->Owner();
  }
  static bool IsOpen(size_t door) {
    return Floor().Room->ExitDoors.at(door)->Owner().Get<Collider>().IsEnabled();
  }
};

TEST_F(RewardsAndDoorsTest, OneStepsAsideTakesWhatIsThereAndGoesOneRoomOn) {
  Enter("FightForCoins");
  EXPECT_TRUE(Floor().RoomRewardControllers.empty()) << "nothing before the fight is won";
  CurrentPlayerFighter()->HarmAuthorizer.GrantTotalImmunity();
  Floor().ClearRoom();
  Run(0.3);
  Stand(Reward().Position());
  EXPECT_FALSE(IsUseOffered()) << "it is still on its way";
  Run(3);
  EXPECT_TRUE(IsUseOffered()) << "without a step";
  EXPECT_FALSE(IsOpen(0));

  const auto& coins = *Managers::Player->InRunInventory;
  int before = coins.AmountOf("Coins");
  CurrentPlayer()->UseInteract();
  CurrentPlayer()->UseInteract();
  Run(2.5);
  EXPECT_EQ(coins.AmountOf("Coins"), before + Made().CurrentAreaCommonConfig().MerchantGoldRewardAmount());
  EXPECT_FALSE(IsUseOffered());
  ASSERT_TRUE(IsOpen(0));

  int room = Made().CurrentRoomIndex;
  auto behind = Floor().Room->ExitDoors.front()->LinkedRoomSetup;
  Stand(Floor().Room->ExitDoors.front()->Owner().Position() + Vec2{0, -1.3f});
  for (int i = 0; i < 60; ++i) {  // somebody who can't wait
    CurrentPlayer()->UseInteract();
    Run(0.1);
  }
  EXPECT_EQ(Made().CurrentRoomIndex, room + 1);
  EXPECT_EQ(Made().CurrentRoom().SelectedOption, behind);
  EXPECT_TRUE(errors.empty()) << errors.front();
}

TEST_F(RewardsAndDoorsTest, NobodyFallsOnHisWayOut) {
  Enter("FountainRoom");
  auto& hero = *CurrentPlayerFighter();
  int room = Made().CurrentRoomIndex;
  Stand(Floor().Room->ExitDoors.front()->Owner().Position() + Vec2{0, -1.3f});
  hero.Statuses->ApplyStatus(
      {.Caster = &hero, .Status = Assets::Current().Load<StatusCore>("DeepBurn"), .Stacks = 500});
  CurrentPlayer()->UseInteract();
  for (int i = 0; i < 40 && Made().CurrentRoomIndex == room; ++i) Run(0.1);
  EXPECT_EQ(Made().CurrentRoomIndex, room + 1);
  EXPECT_FALSE(hero.IsDead());
}

TEST_F(RewardsAndDoorsTest, DoorsWaitForTheLastReward) {
  Assets::Current().AddJson(
      "gifts.json",
      R"({"TwoGifts": {"type": "RoomSetupConfig", "_id": "TwoGifts", "_roomType": "Starting", "_model": "CoinsDoor",
    "_rewards": [{"_rewardType": "Heal", "_rewardObject": "PotionReward"}, {"_rewardType": "MaxHp", "_rewardObject": "HeartReward"}]}})");
  Enter("TwoGifts");
  Use(Reward(0));
  Run(3);
  EXPECT_FALSE(IsOpen(0));
  Use(Reward(1));
  Run(3);
  EXPECT_TRUE(IsOpen(0));
  EXPECT_TRUE(errors.empty()) << errors.front();
}

TEST_F(RewardsAndDoorsTest, OnlyWhatIsTakenGoes) {
  Assets::Current().AddJson(
      "gifts.json",
      R"({"GiftAndPotion": {"type": "RoomSetupConfig", "_id": "GiftAndPotion", "_roomType": "Starting", "_model": "CoinsDoor",
    "_rewards": [{"_rewardType": "MaxHp", "_rewardObject": "BonusReward"}, {"_rewardType": "Heal", "_rewardObject": "PotionReward"}]}})");
  Enter("GiftAndPotion");
  auto& loot = *CurrentPlayer()->Loot();
  auto size = [](int reward) {
    return Floor()
        .RoomRewardControllers.at(reward)
        ->Interactable->RoomReward->Owner()
        .ChildAt("look")
        ->LocalScale()
        .x;
  };
  Floor().RoomRewardControllers.at(0)->Interactable->IsUsed = true;
  loot.GrantRunBonus(
      loot.GetRunBonusLootChoices(RunBonusType::AttributeBonus, 3, RarityBaseEnum::Legendary).front(), {});
  Run(2);
  EXPECT_EQ(size(0), 0);
  EXPECT_EQ(size(1), 1) << "one has to find it still";
}

TEST_F(RewardsAndDoorsTest, WhatNeedsExplainingWaitsForIt) {
  Assets::Current().AddJson(
      "lesson.json",
      R"({"Lesson": {"type": "CutsceneConfig", "_cutsceneActions": [{"_actionType": "Wait", "_waitTime": 1}]},
    "FirstCoins": {"type": "RoomSetupConfig", "_id": "FirstCoins", "_roomType": "Fight", "_model": "CoinsDoor", "_rewards": [
      {"_rewardType": "MerchantGold", "_rewardObject": "CoinsReward", "_showCutsceneWhenInstantiated": true, "_cutsceneWhenInstantiated": "Lesson"}]}})");
  Enter("FirstCoins");
  CurrentPlayerFighter()->HarmAuthorizer.GrantTotalImmunity();
  Floor().ClearRoom();
  Run(0.3);
  Stand(Reward().Position());
  bool isExplained = false;
  for (int i = 0; i < 300 && !IsUseOffered(); ++i) {
    Run(1 / 60.0);
    isExplained |= IsCutsceneRunning();
  }
  EXPECT_TRUE(IsUseOffered());
  EXPECT_TRUE(isExplained);
  Run(2);

  CurrentPlayer()->UseInteract();
  Run(0.3);
  Managers::Cutscenes->PlayCutscene(Assets::Current().Load<CutsceneConfig>("Lesson"), {});
  Run(0.6);
  ASSERT_TRUE(IsCutsceneRunning());
  EXPECT_FALSE(Managers::PlayerInputs->CanMove())
      << "what is taken gives nothing back that somebody else took";
  Run(2);
  EXPECT_TRUE(Managers::PlayerInputs->CanMove());
  EXPECT_TRUE(errors.empty()) << errors.front();
}

TEST_F(RewardsAndDoorsTest, WhatIsHeldGoesOnInTheNextRoom) {
  for (bool hasThumbs : {false, true}) {
    SCOPED_TRACE(hasThumbs);
    Enter("FountainRoom");
    Stand(Floor().Room->ExitDoors.front()->Owner().Position() + Vec2{0, -1.3f});
    auto& input = Input::Current();
    const auto& hud = Ui().GetSceneView(LuiViewType::Hud).Owner();
    Vec2 attack = MiddleOf(*hud.ChildAt("safe/fight/attack"));
    if (hasThumbs) {
      input.SetTouch(1, TouchPhase::Began, {220, 200});
      input.SetTouch(1, TouchPhase::Moved, {220, 100});
      input.SetTouch(2, TouchPhase::Began, attack);
    } else {
      for (const char* key : {"Keyboard/S", "Keyboard/Space"}) input.Set(Control::Named(key), {1, 0});
    }
    CurrentPlayer()->UseInteract();
    int room = Made().CurrentRoomIndex;
    for (int i = 0; i < 100 && Made().CurrentRoomIndex == room; ++i) Run(0.1);
    ASSERT_EQ(Made().CurrentRoomIndex, room + 1);
    Run(2);
    EXPECT_LT(Managers::PlayerInputs->MovementInput().y, -0.5f);
    EXPECT_TRUE(Managers::PlayerInputs->IsPressingMainActionButton());
    for (int finger : {1, 2}) input.SetTouch(finger, TouchPhase::Ended, attack);
    for (const char* key : {"Keyboard/S", "Keyboard/Space"}) input.Set(Control::Named(key), {});
    Run(0.1);
    Managers::Run->AbandonRun();
    Run(5);
  }
  EXPECT_TRUE(errors.empty()) << errors.front();
}

TEST_F(RewardsAndDoorsTest, ATwinSkillIsLeftToWhoeverHasRunesOfBothItsSchools) {
  Give("BeatChapter2");
  Enter("FountainRoom");
  auto boss = Assets::Current().Load<RoomSetupConfig>("BossRoom");
  auto leave = [&] {
    Floor().RoomRewardControllers.clear();
    Floor().InstantiateRoomReward(boss->Rewards(), false, true);
    std::vector<RoomRewardType> left;
    for (const auto& reward : Floor().RoomRewardControllers) left.push_back(reward->Config.RewardType());
    return left;
  };
  using enum RoomRewardType;
  using testing::ElementsAre;
  auto& loot = *CurrentPlayer()->Loot();
  loot.DevCheatEquipAffix(Assets::Current().Load<AffixConfig>("EmberRune"), 0, 0, 0);
  EXPECT_THAT(leave(), ElementsAre(RandomRunUpgrade, Heal));
  loot.DevCheatEquipAffix(Assets::Current().Load<AffixConfig>("FrostRune"), 1, 0, 0);
  EXPECT_THAT(leave(), ElementsAre(RandomRunUpgrade, Heal, BiElem));
  loot.DevCheatEquipBiElem(Assets::Current().Load<BiElemConfig>("BoilOver"));
  EXPECT_THAT(leave(), ElementsAre(RandomRunUpgrade, Heal)) << "it would take the place of the other";
}

TEST_F(RewardsAndDoorsTest, ATwinSkillGoesOnceAnotherHasItsPlace) {
  Assets::Current().AddJson("gifts.json", R"({"HeartAndTwins": {"type": "RoomSetupConfig", "_rewards": [
    {"_rewardType": "MaxHp", "_rewardObject": "HeartReward"}, {"_rewardType": "BiElem", "_rewardObject": "TwinReward"}]}})");
  Give("BeatChapter2");
  Enter("FountainRoom");
  auto& loot = *CurrentPlayer()->Loot();
  loot.DevCheatEquipAffix(Assets::Current().Load<AffixConfig>("EmberRune"), 0, 0, 0);
  loot.DevCheatEquipAffix(Assets::Current().Load<AffixConfig>("FrostRune"), 1, 0, 0);
  Floor().InstantiateRoomReward(Assets::Current().Load<RoomSetupConfig>("HeartAndTwins")->Rewards(), false,
                                true);
  Run(2);
  auto twins = Floor().RoomRewardControllers.at(1);
  loot.DevCheatEquipBiElem(Assets::Current().Load<BiElemConfig>("BoilOver"));
  EXPECT_FALSE(twins->HasBeenGranted);
  Use(Reward());
  Run(3);
  EXPECT_TRUE(twins->HasBeenGranted) << "or the doors would wait for it";
  EXPECT_FALSE(twins->Interactable);
  EXPECT_TRUE(errors.empty()) << errors.front();
}

TEST_F(RewardsAndDoorsTest, WhatADoorShowsLiesBehindIt) {
  Enter("FountainRoom");
  auto& next = *Made().NextRoom();
  ASSERT_EQ(next.RewardsOptions.size(), 2u);
  ASSERT_EQ(Floor().Room->ExitDoors.size(), 2u);
  EXPECT_TRUE(IsOpen(0) && IsOpen(1));

  // Doors of another room, which leads to two runes.
  for (auto& option : next.RewardsOptions)
    option = Assets::Current().Load<RoomSetupConfig>("FightForNewRune");
  World::Current().LoadScene("Run");
  Run(5);
  auto& doors = Floor().Room->ExitDoors;
  EXPECT_NE(doors[0]->RewardSchool, doors[1]->RewardSchool);
  auto school = doors[1]->RewardSchool;
  Use(doors[1]->Owner());
  Run(6);
  EXPECT_EQ(Made().CurrentRoom().RewardSchool, school);
  Floor().ClearRoom();
  Run(3);
  EXPECT_EQ(Floor().RoomRewardControllers.at(0)->RewardSchool, school);
  EXPECT_EQ(Floor().GetAffixToLoot({RarityBaseEnum::Rare}, 0, school)->AffixConfig->School(), school);
  EXPECT_TRUE(errors.empty()) << errors.front();
}

TEST_F(RewardsAndDoorsTest, WhatIsLeftLyingIsGone) {
  Enter("CoinsRoom");
  ASSERT_FALSE(Managers::Player->FloorItemsToLoot.empty());
  int coins = Managers::Player->InRunInventory->AmountOf("Coins");
  Floor().HandlePlayerExit(*Floor().Room->ExitDoors.front(), false);
  EXPECT_TRUE(Managers::Player->FloorItemsToLoot.empty());
  Run(5);
  EXPECT_EQ(Managers::Player->InRunInventory->AmountOf("Coins"), coins);
  EXPECT_TRUE(errors.empty()) << errors.front();
}

// Whatever is wrong with a room, one can go on.
TEST_F(RewardsAndDoorsTest, NoFaultOfARoomHoldsThePlayer) {
  Assets::Current().AddJson("faults.json", R"({
    "NoMerchantHere": {"type": "RoomSetupConfig", "_id": "NoMerchantHere", "_roomType": "Merchant", "_model": "CoinsDoor", "_forceRoomModel": true, "_forcedRoom": "CellarsLandingRoom",
      "_rewards": [{"_rewardType": "RunBonus", "_runBonusType": "Heal", "_rewardObject": "PotionReward"}]}})");
  Enter("NoMerchantHere");
  EXPECT_FALSE(errors.empty()) << "the log tells who is missing";
  Use(Reward());
  Run(4);
  EXPECT_TRUE(IsOpen(0));

  // Nobody can tell the school of this rune, neither at its door nor in its room.
  Assets::Current().AddJson("guess.json", R"({
    "GuessedRune": {"type": "RoomSetupConfig", "_id": "GuessedRune", "_roomType": "Fight", "_model": "CoinsDoor",
      "_rewards": [{"_rewardType": "Affix", "_rewardObject": "RuneReward", "_rewardSchool": "FirstInBuild"}]}})");
  auto canWalk = [] {
    return CurrentPlayerFighter()->ActionsAuthorizer.CanPerform(FighterActionType::Move) &&
           Managers::PlayerInputs->CanMove();
  };
  for (auto& option : Made().NextRoom()->RewardsOptions)
    option = Assets::Current().Load<RoomSetupConfig>("GuessedRune");
  World::Current().LoadScene("Run");
  Run(5);
  Use(Reward());
  Run(4);
  EXPECT_TRUE(IsOpen(0) && canWalk());
  Use(Floor().Room->ExitDoors.front()->Owner());
  Run(6);
  Floor().ClearRoom();
  Run(4);
  EXPECT_TRUE(IsOpen(0) && canWalk());
}

TEST_F(RewardsAndDoorsTest, RunesThatOneHasAreNotOfferedAndAPickCanBeRepeated) {
  Enter("FountainRoom");
  auto& sequence = *CurrentPlayer()->Sequence;
  auto draw = [&] {
    std::vector<std::string> ids;
    for (int i = 0; i < 100; ++i) {
      auto school = Floor().GenerateSchoolForAffixes(
          RewardSchool::AnySchool, Made().CurrentAreaSetup(),
          Managers::Progression->SchoolsConfig()->AvailableSchools(), {RarityBaseEnum::Rare});
      ids.push_back(Floor().GetAffixToLoot({RarityBaseEnum::Rare}, 0, school)->AffixConfig->Id());
    }
    return ids;
  };
  for (int held = 0; held < 2; ++held) {
    auto affix = Floor().GetAffixToLoot({RarityBaseEnum::Rare}, 0, School::Combustion);
    affix->InstantiateApplier();
    sequence.EquipAffix(held, 0, affix);
  }
  auto held = sequence.GetEquippedAffixesIds();
  ASSERT_EQ(held.size(), 2u);
  auto before = DeterministicRandom::Loots.State;
  auto drawn = draw();
  for (const auto& id : held) EXPECT_EQ(std::ranges::count(drawn, id), 0) << id;
  DeterministicRandom::Loots.State = before;
  EXPECT_EQ(draw(), drawn);
}

TEST_F(RewardsAndDoorsTest, AChestStandsOnItsPedestalAndThrowsOutWhatIsInIt) {
  Enter("ChestRoom");
  auto* pedestal = Floor().Room->Owner().FindInChildren<LootCapsulePedestal>();
  ASSERT_TRUE(pedestal);
  EXPECT_EQ(pedestal->Owner().Position(), Reward().Position());
  Use(Reward());
  Run(6);
  EXPECT_TRUE(IsOpen(0));
  EXPECT_TRUE(errors.empty()) << errors.front();
}

}  // namespace
}  // namespace game
