// Rooms without a fight that offer something, entered in the running game.
#include "engine/ui/layout_rect.h"
#include "game/combat/runes/passive_config.h"
#include "game/floors/interactables/alchemist_entity.h"
#include "game/floors/interactables/attribute_pillar.h"
#include "game/floors/interactables/fountain.h"
#include "game/floors/interactables/merchant_entity.h"
#include "game/floors/merchant_room_controller.h"
#include "game/progression/inventory_controller.h"
#include "game/run/run_blueprint_config.h"
#include "game/run/upgrades/run_bonus_controllers.h"
#include "game/run/upgrades/sequence_element_categories.h"
#include "game/ui/widgets/lui_button.h"
#include "tests/game/floors/room_fixture.h"

namespace game {
namespace {

using namespace engine;

class RestRoomsTest : public RoomTest {
 protected:
  template <class Thing>
  static Thing& InRoom() {
    return Managers::Floor->FloorGenerator->Room->Owner().GetInChildren<Thing>();
  }
  static InventoryController& Purse() { return *Managers::Player->InRunInventory; }
  static int Coins() {
    const auto* coins = Purse().StackableItems.Find("Coins");
    return coins ? (*coins)->Amount() : 0;
  }
};

TEST_F(RestRoomsTest, NibSellsForWhatItCostsAndNoMore) {
  Enter("MerchantRoom");
  auto& nib = InRoom<MerchantEntity>();
  ASSERT_EQ(nib.Choices.size(), 5u);
  auto stands = nib.Owner().FindAll<MerchantChoiceStand>();
  auto& ware = *nib.Choices[2];  // a run bonus

  Purse().UpdateItemAmount("Coins", ware.Cost - 1, false);
  Use(stands[2]->Owner());
  EXPECT_TRUE(ware.Available) << "one coin is missing";
  EXPECT_EQ(Coins(), ware.Cost - 1);

  Purse().UpdateItemAmount("Coins", 1, false);
  Use(stands[2]->Owner());
  CurrentPlayer()->UseInteract();
  EXPECT_EQ(Coins(), 0);
  EXPECT_FALSE(ware.Available);
  Run(2);
  ASSERT_EQ(CurrentPlayer()->CurrentRunBonuses.size(), 1u);
  EXPECT_EQ(CurrentPlayer()->CurrentRunBonuses[0], ware.Item);
  EXPECT_FALSE(stands[2]->Owner().ChildAt("ware/price")->IsActive()) << "of an empty table";
  EXPECT_TRUE(errors.empty()) << errors.front();
}

// It appears where that thumb walks.
TEST_F(RestRoomsTest, TheCardOfAWareDoesNotStopTheWalkingThumb) {
  Enter("MerchantRoom");
  const auto& stand = InRoom<MerchantEntity>().Owner().FindAll<MerchantChoiceStand>()[4]->Owner();
  Stand(stand.Position() + Vec2{0, -0.9f});
  const auto& card = *stand.ChildAt("tooltip/panel");
  ASSERT_TRUE(card.IsActive());
  const auto& rect = *LayoutRect::Of(card);
  Vec2 thumb = rect.ToScreen(rect.Area().min) + Vec2{40, 10};
  Touch(TouchPhase::Began, thumb);
  Touch(TouchPhase::Moved, thumb + Vec2{100, 0});
  EXPECT_GT(Managers::PlayerInputs->MovementInput().x, 0.5f);
}

TEST_F(RestRoomsTest, NobodyPaysTwiceForTheSamePassive) {
  Enter("MerchantRoom");
  auto& nib = InRoom<MerchantEntity>();
  const auto& look = nib.Choices[0]->ChoiceConfig;
  auto ware = [&](const char* passive) {
    return std::make_shared<MerchantChoice>(look, 0,
                                            UpgradeWith(Assets::Current().Load<PassiveConfig>(passive)));
  };
  Purse().UpdateItemAmount("Coins", 3, false);
  nib.Initialize({ware("OldWounds"), ware("OldWounds"), ware("BlackIce")});
  Use(nib.Owner().FindAll<MerchantChoiceStand>()[0]->Owner());
  Run(6);
  EXPECT_TRUE(CurrentPlayer()->Sequence->HasPassive(*Assets::Current().Load<PassiveConfig>("OldWounds")));
  EXPECT_FALSE(nib.Choices[1]->Available);
  EXPECT_TRUE(nib.Choices[2]->Available);
  EXPECT_TRUE(errors.empty()) << errors.front();
}

TEST_F(RestRoomsTest, PricesRiseWithRarityAndWithTheWay) {
  Enter("MerchantRoom");
  Assets::Current().AddJson("dear.json", R"({
    "DearWay": {"type": "RunBlueprintConfig", "_id": "DearWay", "_commonConfig": "DearCommon"},
    "DearCommon": {"type": "RunBlueprintCommonConfig", "_merchantConfig": {
      "_randomUpgradesConfig": {"_runBonusesConfig": {"_attributes": {"_initialOdds": 1}}, "_skillsConfig": {"_initialOdds": 1}},
      "_slotsConfig": [
        {"_slotPrice": 7, "_merchantReward": {"_rewardType": "RandomRunUpgrade", "_rewardObject": "WareReward", "_randomRunUpgrades": [{"_upgradeCategory": "RunBonus"}]}},
        {"_slotPrice": 9, "_merchantReward": {"_rewardType": "Heal", "_rewardObject": "WareReward"}},
        {"_slotPrice": 7, "_merchantReward": {"_rewardType": "Resource", "_rewardObject": "WareReward"}}],
      "_progressiveConfig": [{"_priceScaling": 1.1, "_rarityOdds": [{"_rarity": "Epic", "_odds": 1}]}]}}})");
  Made().BlueprintConfig = Assets::Current().Load<RunBlueprintConfig>("DearWay");
  MerchantRoomController room;
  auto& floor = *Managers::Floor->FloorGenerator;
  room.Initialize(floor, Made(), *floor.Room);

  auto& nib = InRoom<MerchantEntity>();
  ASSERT_EQ(nib.Choices.size(), 2u) << "nobody sells healing";
  EXPECT_EQ(nib.Choices[0]->Cost, 11);
  EXPECT_EQ(nib.Choices[0]->Item->Rarity(), RarityBaseEnum::Epic);
  EXPECT_EQ(nib.Choices[1]->Cost, 7) << "what is brought home has no rarity";
  EXPECT_NE(nib.Choices[1]->Item->Name().find(" x"), std::string::npos);
}

TEST_F(RestRoomsTest, AFountainIsHeardUntilSomebodyDrinksOrLeaves) {
  auto isHeard = [] { return std::ranges::count(Sound::Current().Playing(), "SoundFountain") > 0; };
  Assets::Current().AddJson(
      "spring.json",
      R"({"Spring": {"type": "RunSpecificConfig", "_id": "Spring", "_overrideFountainHealing": true, "_overriddenFountainHealing": 25}})");
  Enter("FountainRoom");
  Made().SpecificConfig = Assets::Current().Load<RunSpecificConfig>("Spring");
  auto& attributes = CurrentPlayerFighter()->Attributes;
  attributes.AddToMultiplicativeModifiers(AttributeType::Hp, 333 / attributes[AttributeType::Hp],
                                          ModifierLifetime::Permanent);
  ASSERT_NEAR(attributes[AttributeType::Hp], 333, 0.1);
  attributes.SetCurrentAmount(AttributeType::Hp, 100);
  EXPECT_TRUE(isHeard());
  for (int sip = 0; sip < 2; ++sip) {
    Use(InRoom<Fountain>().Owner());
    Run(2);
    EXPECT_EQ(CurrentPlayerFighter()->CurrentHp(), 183);
  }
  EXPECT_FALSE(isHeard());

  World::Current().LoadScene("Run");
  Run(3);
  EXPECT_TRUE(isHeard());
  Floor().HandlePlayerExit(*Floor().Room->ExitDoors.front(), false);
  Run(4);
  EXPECT_FALSE(isHeard()) << "it is another room";
  EXPECT_TRUE(errors.empty()) << errors.front();
}

TEST_F(RestRoomsTest, AuntKettleBoilsOnce) {
  Enter("AlchemistRoom");
  auto& kettle = InRoom<AlchemistEntity>();
  Use(kettle.Owner());
  Run(2);
  EXPECT_FALSE(kettle.IsUsed) << "a look costs nothing";
  EXPECT_EQ(Screen(), "LootChoices");
  EXPECT_FALSE(Ui().ButtonOf("LootChoice_2")) << "no rune could grow";

  Tap(Ui().ButtonOf("LootChoice_0")->Owner());
  for (int haste = 0; haste < 20; ++haste) {
    Run(0.1);
    CurrentPlayer()->UseInteract();
  }
  EXPECT_EQ(Screen(), "SequenceModifier");
  Tap("cancel");  // it finds no place
  Run(1);
  EXPECT_EQ(Screen(), "Hud") << "who is in haste gets no second choice";
  EXPECT_TRUE(kettle.IsUsed);
  EXPECT_TRUE(errors.empty()) << errors.front();
}

TEST_F(RestRoomsTest, ThePillarRaisesOneSchool) {
  Enter("SchoolPillarRoom");
  auto& pillar = InRoom<AttributePillar>();
  auto bowls = pillar.Owner().FindAll<StatPillarInfusion>();
  ASSERT_EQ(bowls.size(), 3u);
  EXPECT_FALSE(pillar.CanBeInteractedWith()) << "it has nothing to say yet";
  EXPECT_TRUE(bowls[0]->IsMainSchool && !bowls[1]->IsMainSchool);
  auto damageOf = [](const StatPillarInfusion& bowl) {
    return CurrentPlayerFighter()
        ->Attributes[*AttributeType::GetSchoolDamageBonusAttributeFromSchool(bowl.InfusionSchool)];
  };
  float before = damageOf(*bowls[1]), other = damageOf(*bowls[0]);
  Use(bowls[1]->Owner());
  Use(bowls[0]->Owner());
  Run(2.5);
  EXPECT_NEAR(damageOf(*bowls[1]), before * 1.12f, 0.01);
  EXPECT_EQ(damageOf(*bowls[0]), other);
  EXPECT_TRUE(CurrentPlayerFighter()->ActionsAuthorizer.CanPerform(FighterActionType::Move));
  for (auto* bowl : bowls) {
    Stand(bowl->Owner().Position() + Vec2{0, -0.9f});
    EXPECT_FALSE(bowl->Owner().ChildAt("tooltip")->IsActive()) << "it has nothing to offer any more";
  }
  Stand(pillar.Owner().Position() + Vec2{0, -0.7f});
  CurrentPlayer()->UseInteract();
  EXPECT_TRUE(pillar.Owner().ChildAt("bubble")->IsActive()) << "it reminds of the choice";
  EXPECT_TRUE(errors.empty()) << errors.front();
}

}  // namespace
}  // namespace game
