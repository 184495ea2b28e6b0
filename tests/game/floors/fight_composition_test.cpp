// Who comes into a fight, in which waves, and with what in their pockets.
#include <gmock/gmock.h>

#include <numeric>

#include "game/fighters/enemies/enemy_waves.h"
#include "game/floors/fights/fight_specific_room_controller.h"
#include "game/floors/fights/fight_standard_room_controller.h"
#include "game/floors/floor_generator.h"
#include "tests/game/run/run_fixture.h"

using namespace engine;
using namespace game;

namespace {

class FightCompositionTest : public RunTest {
 protected:
  FightCompositionTest() {
    assets.AddJson("arena", R"({
      "Midge": {"type": "EnemyArchetype", "_enemyType": "Basic", "Weight": 1, "Ratio": 3, "EnemyArchetypeVariants": ["GrubConfig"]},
      "Ogre": {"type": "EnemyArchetype", "_enemyType": "Basic", "Weight": 7, "EnemyArchetypeVariants": ["ThornbackConfig"]},
      "Ghost": {"type": "EnemyArchetype", "_enemyType": "Basic", "Weight": 0, "EnemyArchetypeVariants": ["GrubConfig"]},
      "Idler": {"type": "EnemyArchetype", "_enemyType": "Basic", "Weight": 1, "Ratio": 0.4, "EnemyArchetypeVariants": ["GrubConfig"]},
      "Stranger": {"type": "EnemyArchetype", "_enemyType": "AreaLarge", "Weight": 1, "EnemyArchetypeVariants": ["GrubConfig"]},
      "ArenaCommon": {"type": "RunBlueprintCommonConfig", "_treasureRoomRewardPool": "Treasures", "_additionalEnemyHpPercentPerScalingLevel": [0]},
      "ArenaFight": {"type": "RoomSetupConfig", "_id": "ArenaFight", "_roomType": "Fight", "_model": "PlainDoor"},
      "ArenaRoom": {"components": [{"type": "SingleRoomConfig"}], "children": [
        {"name": "a", "position": [1, 1], "components": [{"type": "EnemySpawn"}]},
        {"name": "b", "position": [2, 2], "components": [{"type": "EnemySpawn", "OverrideSpawnedEnemy": true, "ForcedEnemy": "SpitterConfig"}]},
        {"name": "c", "position": [3, 3], "components": [{"type": "EnemySpawn"}]}]}})");
  }

  // A run of one fight in a place where only these live. `loot` and `forced` are authored lists.
  void Begin(const std::string& enemies, const std::string& budget, const std::string& loot = "",
             const std::string& forced = "") {
    int arena = ++_arenas;
    assets.AddJson(fmt::format("arena{}", arena), fmt::format(R"({{
      "Arena{0}": {{"type": "RunBiomeConfig", "_id": "Arena{0}", "_biomeEnemies": [{1}]}},
      "OnlyArena{0}": {{"type": "PresetRunBiomesPoolConfig", "_biomes": ["Arena{0}"]}},
      "ArenaRooms{0}": {{"type": "RunRoomGroupsConfig", "RoomsGroups": [{{"RoomsDefinitions": [{{"Type": "Other", "RoomSetups": ["ArenaFight"]}}]}}], "ForcedEnemyWaves": [{2}]}},
      "ArenaHalf{0}": {{"type": "RunSubAreaConfig", {3}, "_allowedEnemyTypes": [{{"_enemyType": "Basic"}}, {{"_enemyType": "AreaLarge", "_startingRoomIndex": 1}}], "_enemiesLootConfig": [{4}]}},
      "ArenaRun{0}": {{"type": "RunBlueprintConfig", "_id": "ArenaRun{0}", "_commonConfig": "ArenaCommon", "_areasConfig": [
        {{"_commonConfig": "FirstArea", "_subAreas": [{{"_config": "ArenaHalf{0}", "_roomGroups": "ArenaRooms{0}"}}]}}]}}
    }})",
                                                              arena, enemies, forced, budget, loot));
    auto key = [arena](const char* name) { return name + std::to_string(arena); };
    setup.emplace(Generate(Components(key("ArenaRun").c_str(), "Chapter1Run", key("OnlyArena").c_str()), 3));
    setup->MoveToFirstRoom();
    setup->CurrentRoom().SelectedOption = setup->CurrentRoom().RewardsOptions.front();
  }
  static std::string Budget(int total, int wave, int beforeRespawn) {
    return fmt::format(
        R"("_enemiesTotalWeightPerRoom": {{"_baseValue": {}}}, "_enemiesWavesWeight": {}, "_enemiesWeightBeforeRespawn": {})",
        total, wave, beforeRespawn);
  }

  template <class Controller>
  void Initialize(Controller& fight) {
    auto& generator = Add<FloorGenerator>();
    generator.SetEnabled(false);  // no room of its own
    fight.Initialize(generator, *setup,
                     world.Instantiate(*assets.Load<SceneObject>("ArenaRoom")).Get<SingleRoomConfig>());
  }
  // "3+1 2+1": the enemies of each wave, and the weight at which the next one comes.
  static std::string Shown(const AFightRoomController& fight) {
    std::string text;
    for (const auto& wave : fight.EnemyWaves)
      text += fmt::format("{}{}+{}", text.empty() ? "" : " ", wave.Enemies.size(), wave.WeightToRespawn);
    return text;
  }

  std::optional<RunSetupController> setup;

 private:
  int _arenas = 0;
};

TEST_F(FightCompositionTest, AWeightIsCutIntoWaves) {
  struct {
    const char* Enemies;
    int Total, Wave, BeforeRespawn;
    std::string Waves;
  } cases[] = {
      {R"("Midge")", 10, 4, 1, "4+1 4+3 2+5"},  // the rest is worth a wave
      {R"("Midge")", 9, 4, 2, "5+2 4+5"},       // it isn't, and joins the first
      {R"("Midge")", 3, 0, 0, "1+0 1+0 1+1"},   // a wave has room for somebody
      {R"("Ogre")", 15, 4, 1, "2+1"},           // none fits into a wave: they come together
      {R"("Ghost")", 3, 3, 0, "3+3"},           // whoever weighs nothing counts as one
      {R"("Ogre", "Idler")", 8, 8, 0, "1+8"},   // nobody is left who would come
      {R"("Ogre")", 6, 4, 1, ""},
      {R"("Stranger")", 6, 4, 1, ""},  // not yet allowed
      {"", 6, 4, 1, ""},
  };
  for (const auto& c : cases) {
    Begin(c.Enemies, Budget(c.Total, c.Wave, c.BeforeRespawn));
    FightStandardRoomController fight;
    Initialize(fight);
    EXPECT_EQ(Shown(fight), c.Waves) << c.Enemies << " " << c.Total;
  }
}

TEST_F(FightCompositionTest, NobodyStandsInAnothersPlace) {
  Begin(R"("Midge")", Budget(6, 6, 0));
  FightStandardRoomController fight;
  Initialize(fight);
  std::multiset<float> places;
  for (const auto& enemy : fight.EnemyWaves.at(0).Enemies) places.insert(enemy.SpawnPosition.x);
  EXPECT_THAT(places, testing::ElementsAre(1, 1, 2, 2, 3, 3));
}

TEST_F(FightCompositionTest, LootIsShared) {
  Begin(R"("Midge")", Budget(10, 10, 0),
        R"({"_rewardConfig": "CoinsItem", "_rewardAmount": {"Min": 7, "Max": 7}},
                                            {"_rewardConfig": "SoapItem", "_rewardAmount": {"Min": 1, "Max": 1}})");
  setup->CurrentRoom().ProgressionLoots.clear();
  for (int i = 0; i < 12; ++i) setup->CurrentRoom().ProgressionLoots.push_back({"Chalk", 1});
  FightStandardRoomController fight;
  Initialize(fight);
  std::vector<int> coins;
  int fewestChalks = 99, mostChalks = 0;
  for (const auto& enemy : fight.EnemyWaves.at(0).Enemies) {
    int chalks = 0;
    for (const auto& [item, amount] : enemy.ItemsToLoot) {
      EXPECT_NE(item, "Soap") << "one piece is too little to share";
      if (item == "Chalk") ++chalks;
      if (item == "Coins") coins.push_back(amount);
    }
    fewestChalks = std::min(fewestChalks, chalks);
    mostChalks = std::max(mostChalks, chalks);
  }
  EXPECT_THAT(coins, testing::UnorderedElementsAre(2, 2, 3));
  EXPECT_EQ(fewestChalks, 1);
  EXPECT_EQ(mostChalks, 2);
}

TEST_F(FightCompositionTest, AForcedFightGoesAsItIsWritten) {
  assets.AddJson("forced", R"({"Drill": {"type": "EnemyWavesConfig", "WeightToRespawn": 3, "Waves": [
    {"EnemySpawnConfigs": [{"EnemyConfig": "GrubConfig", "SpawnId": 2}, {"EnemyConfig": "GrubConfig", "SpawnId": 7}]},
    {"EnemySpawnConfigs": [{"EnemyConfig": "GrubConfig", "SpawnId": -1}]},
    {"EnemySpawnConfigs": [{"EnemyConfig": "ThornbackConfig", "SpawnId": 0}]}]}})");
  Begin(R"("Midge")", Budget(10, 4, 1), "", R"({"Index": 0, "EnemyWaves": "Drill"})");
  FightSpecificRoomController fight;
  Initialize(fight);
  EXPECT_EQ(Shown(fight), "1+3 1+3") << "who has no place stays away, and is not waited for";
  EXPECT_EQ(fight.EnemyWaves.at(0).Enemies.at(0).SpawnPosition, (Vec2{3, 3}));
  EXPECT_EQ(Logged("GrubConfig can't come"), 2);
}

TEST_F(FightCompositionTest, SomebodyIsAtHomeInEachWave) {
  Begin(R"("Midge")", Budget(4, 2, 1),
        R"({"_rewardConfig": "CoinsItem", "_rewardAmount": {"Min": 8, "Max": 8}})");
  FightStandardRoomController fight;
  Initialize(fight);
  ASSERT_EQ(Shown(fight), "2+1 2+3");
  for (const auto& wave : fight.EnemyWaves) {
    const auto& host = wave.Enemies[0];
    EXPECT_EQ(host.EnemyConfig->Id() + " " + host.EnemyArchetype->AssetName(), "Spitter SpitterFamily");
    EXPECT_EQ(host.SpawnPosition, (Vec2{2, 2}));
    EXPECT_FALSE(host.ItemsToLoot.empty());
    EXPECT_EQ(wave.Enemies[1].EnemyConfig->Id(), "Grub");
  }
}

TEST_F(FightCompositionTest, ARoomCanInsistOnItsOwn) {
  Begin(R"("Midge")", Budget(10, 4, 1));
  FightSpecificRoomController fight;
  Initialize(fight);
  ASSERT_EQ(Shown(fight), "1+0");
  EXPECT_EQ(fight.EnemyWaves[0].Enemies[0].EnemyConfig->Id(), "Spitter");
}

}  // namespace
