// Gear and pets that are put on together, in the running game.
#include "game/pets_and_trees/pets_controller.h"
#include "game/progression/gear_system_controller.h"
#include "game/progression/guild_controller.h"
#include "game/progression/loadouts_controller.h"
#include "game/progression/progression_manager.h"
#include "game/save/full_save.h"
#include "tests/game/ui/screens_fixture.h"

namespace game {
namespace {

using namespace engine;
using Ids = LoadoutsController::Ids;

class LoadoutsTest : public ScreensTest {
 protected:
  ProgressionManager& progression = *Managers::Progression;
  LoadoutsController& Loadouts() { return *progression.Loadouts; }
  CharacterPtr Hob() { return progression.Guild->CurrentCharacter(); }
  GearPtr Find(const std::string& model) {
    auto& assets = Assets::Current();
    return progression.Gear->LootGear(assets.Load<GearRarityConfig>("RareGear"),
                                      assets.Load<InventoryItemGearConfig>(model));
  }
  std::string Names() {
    std::string names;
    for (const auto& loadout : Loadouts().Loadouts()) names += loadout->Name + ",";
    return names;
  }
};

TEST_F(LoadoutsTest, HoldWhatThePlayerHas) {
  auto hat = Find("MasterHat"), coat = Find("MasterCoat"), otherCoat = Find("ConjurerCoat");
  auto loadout = Loadouts().CreateLoadout(
      {hat->InstanceId, hat->InstanceId, " ", "gone", coat->InstanceId, otherCoat->InstanceId},
      {"HasWick", "HasWick", "HasHum", "HasWick"});
  EXPECT_EQ(loadout->GearIds, (Ids{hat->InstanceId, coat->InstanceId}));
  EXPECT_EQ(loadout->BattlePetIds, (Ids{"HasWick", "", ""}));

  EXPECT_FALSE(Loadouts().IsLoadoutFullyEquipped(*loadout, Hob()));
  Hob()->EquipGear(otherCoat, false);
  EXPECT_TRUE(Loadouts().EquipLoadout(loadout->Id, Hob()));
  EXPECT_EQ(Loadouts().TryGetFirstFullyEquippedLoadout(), loadout);
  EXPECT_TRUE(Hob()->IsGearEquipped(coat));
  EXPECT_EQ(Hob()->CurrentBattlePets[0]->Id(), "HasWick");

  progression.Gear->RecycleGear({hat});
  EXPECT_FALSE(Loadouts().IsLoadoutFullyEquipped(*loadout, Hob()));
  EXPECT_TRUE(Loadouts().EquipLoadout(loadout->Id, Hob()));
  EXPECT_EQ(loadout->GearIds, Ids{coat->InstanceId});
  EXPECT_TRUE(Loadouts().IsLoadoutFullyEquipped(*loadout, Hob()));

  SerializableFullSaveState save;
  progression.StoreIn(save);
  save.Loadouts->Loadouts.push_back(save.Loadouts->Loadouts.back());  // twice, by some mishap
  progression.Initialize(save);
  EXPECT_EQ(Loadouts().Loadouts().size(), 2u);
  auto worn = Loadouts().TryGetFirstFullyEquippedLoadout();
  ASSERT_TRUE(worn);
  EXPECT_EQ(worn->GearIds, Ids{coat->InstanceId});
}

TEST_F(LoadoutsTest, StandInThePlayersOrder) {
  std::string first = Loadouts().Loadouts()[0]->Id;
  EXPECT_FALSE(Loadouts().DeleteLoadout(first)) << "one always stays";
  std::string second = Loadouts().CreateLoadout({}, {})->Id;
  Loadouts().CreateLoadout({}, {});
  EXPECT_TRUE(Loadouts().DeleteLoadout(second));
  Loadouts().CreateLoadout({}, {});
  EXPECT_EQ(Names(), "Outfit 1,Outfit 3,Outfit 2,");
  EXPECT_FALSE(Loadouts().MoveLoadoutUp(first));
  EXPECT_TRUE(Loadouts().MoveLoadoutDown(first));
  EXPECT_EQ(Names(), "Outfit 3,Outfit 1,Outfit 2,");
  for (const std::string& id : {std::string(), second}) {
    EXPECT_FALSE(Loadouts().SaveLoadout(id, {}, {}));
    EXPECT_FALSE(Loadouts().MoveLoadoutDown(id));
    EXPECT_FALSE(Loadouts().EquipLoadout(id, Hob()));
  }
  while (Loadouts().CreateLoadout({}, {})) {
  }
  EXPECT_EQ(Loadouts().Loadouts().size(), 20u);
}

TEST_F(LoadoutsTest, ANameIsCutBetweenItsCharacters) {
  Loadout loadout;
  std::string snails;  // two units of UTF-16 each
  for (int i = 0; i < 20; ++i) snails += "\U0001F40C";
  const std::pair<std::string, size_t> cases[] = {
      {"", 0}, {std::string(40, 'a'), 32}, {snails, 16 * 4}, {"a" + snails, 1 + 15 * 4}, {"Шляпа", 10}};
  for (const auto& [name, bytes] : cases) {
    loadout.Rename(name);
    EXPECT_EQ(loadout.Name, name.substr(0, bytes));
  }
}

}  // namespace
}  // namespace game
