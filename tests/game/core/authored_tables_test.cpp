#include <gtest/gtest.h>

#include "engine/template.h"
#include "game/core/chance/loot_pool.h"
#include "game/core/tables/values_with_ranges_config.h"

using namespace game;

namespace {

class Capsule : public LootPool<std::string> {
 public:
  AUTHORED(LootPool, LevelPerStars)
  ValuesWithRangesConfig<int> LevelPerStars;
};
REGISTER_TYPE(Capsule);

engine::Ref<Capsule> Load(const std::string& fields) {
  static engine::Assets assets;
  static int count = 0;
  std::string key = "Capsule" + std::to_string(++count);
  assets.AddJson(key, R"({")" + key + R"(": {"type": "Capsule", )" + fields + "}}");
  return assets.Load<Capsule>(key);
}

TEST(LootPool, GivesItsLootsAsOftenAsTheirWeightsSay) {
  auto capsule = Load(R"("lootables": [
    {"LootProbability": 140, "Loot": "common"}, {"LootProbability": 50, "Loot": "rare"},
    {"LootProbability": 10, "Loot": "epic"}])");
  engine::Random::Seed(42);
  std::map<std::string, int> drawn;
  for (int i = 0; i < 10'000; ++i) ++drawn[capsule->ComputeLoot()];
  EXPECT_NEAR(drawn["common"], 7000, 200);
  EXPECT_NEAR(drawn["rare"], 2500, 200);
  EXPECT_NEAR(drawn["epic"], 500, 100);
}

TEST(ValuesWithRanges, TakeTheLastStepThatWasReached) {
  auto ordered = Load(R"("LevelPerStars": {"_valuesForRanges": [
    {"_start": 1, "_value": 10}, {"_start": 5, "_value": 20}, {"_start": 10, "_value": 30}]})");
  auto unordered = Load(R"("LevelPerStars": {"_valuesForRanges": [
    {"_start": 5, "_value": 20}, {"_start": 0, "_value": 10}]})");
  for (auto [value, expected] : {std::pair(4, 10), {5, 20}, {99, 30}, {0, 0}})
    EXPECT_EQ(ordered->LevelPerStars.GetValueForRange(value).Value(), expected) << value;
  EXPECT_EQ(ordered->LevelPerStars.GetValueForRange(99).Start(), 10);
  EXPECT_EQ(unordered->LevelPerStars.GetValueForRange(7).Value(), 10);
}

}  // namespace
