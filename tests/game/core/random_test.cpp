#include <gmock/gmock.h>

#include <bit>
#include <functional>
#include <set>

#include "engine/ordered_map.h"
#include "game/core/chance/random_picks.h"
#include "tests/game/core/test_date.h"

using namespace game;
using engine::Random;
using testing::ElementsAre;
using testing::UnorderedElementsAre;

namespace {

DeterministicRandom& Dice = DeterministicRandom::Loots;

std::vector<int> TenDraws(const std::function<void()>& between = [] {}) {
  std::vector<int> drawn;
  for (int i = 0; i < 10; ++i) {
    drawn.push_back(Dice.RandomRange(0, 1000));
    between();
  }
  return drawn;
}

TEST(DeterministicRandom, NothingDrawnElsewhereShiftsAStream) {
  Dice.Initialize(42);
  auto undisturbed = TenDraws();
  Dice.Initialize(42);
  auto disturbed = TenDraws([] {
    Random::Range(0, 6);
    DeterministicRandom::Events.RandomRange(0.f, 1.f);
  });
  EXPECT_EQ(disturbed, undisturbed);
  EXPECT_EQ(std::set<int>(undisturbed.begin(), undisturbed.end()).size(), 10u);
}

TEST(DeterministicRandom, AStoredStateGoesOnWhereItWasTaken) {
  Dice.Initialize(42);
  TenDraws();
  auto stored = Dice.State;
  auto next = TenDraws();
  Dice.Initialize(stored);
  EXPECT_EQ(TenDraws(), next);

  Dice.Initialize(Random::State{});  // a damaged save must not freeze the dice
  EXPECT_GT(std::set<int>(next.begin(), next.end()).size(), 5u);
  next = TenDraws();
  EXPECT_GT(std::set<int>(next.begin(), next.end()).size(), 5u);
}

TEST(DeterministicRandom, LeavesTheGlobalGeneratorAtItsBeginningAndThenToTheClock) {
  Dice.Initialize(42);
  int global = Random::Range(0, 1000);
  EXPECT_EQ(Dice.RandomRange(0, 1000), global);

  TestDate date;
  Dice.RandomRange(0, 1000);
  auto left = Random::CurrentState();
  Random::Seed(static_cast<int>(date.now.Ticks()));
  EXPECT_EQ(left, Random::CurrentState());
}

TEST(DeterministicRandom, IsFoundByItsKeyAndWalkedInOrder) {
  using enum DeterministicRandomBaseType;
  EXPECT_EQ(&DeterministicRandom::GetFromBaseEnumValue(Events), &DeterministicRandom::Events);
  EXPECT_THROW(DeterministicRandom::GetFromBaseEnumValue(DeterministicRandomBaseType(2)),
               engine::ArgumentOutOfRange);
  std::vector<DeterministicRandomBaseType> keys;
  for (auto* stream : DeterministicRandom::All) keys.push_back(stream->BaseValue());
  EXPECT_THAT(keys, ElementsAre(Generation, Loots, Events, Other));
}

// A run replays only while each operation takes these draws.
TEST(RandomPicks, TakeTheirExactNumberOfDraws) {
  auto weight = [](int i) { return float(i); };
  auto isFour = [](int i) { return i == 4; };
  std::vector<int> none, one{1}, five{1, 2, 3, 4, 5};
  const engine::OrderedMap<std::string, int> prices{{"wood", 3}};
  struct {
    const char* operation;
    int draws;
    std::function<void()> run;
  } cases[] = {
      {"element of none", 0, [&] { EXPECT_EQ(RandomElement(none, &Dice), 0); }},
      {"element of one", 1, [&] { EXPECT_EQ(RandomElement(one, &Dice), 1); }},
      {"element of five", 1, [&] { RandomElement(five, &Dice); }},
      {"entry of a map", 1, [&] { EXPECT_EQ(RandomElement(prices, &Dice).second, 3); }},
      {"element of a view", 1,
       [&] { EXPECT_EQ(RandomElement(five | std::views::filter(isFour), &Dice), 4); }},
      {"weighted of none", 1,
       [&] { EXPECT_THROW(RandomElementByWeight(none, weight, &Dice), engine::ArgumentOutOfRange); }},
      {"weighted of one", 1, [&] { EXPECT_EQ(RandomElementByWeight(one, weight, &Dice), 1); }},
      {"weighted of five", 1, [&] { RandomElementByWeight(five, weight, &Dice); }},
      {"none of five", 0, [&] { EXPECT_THAT(MultipleRandomElements(five, -1, &Dice), ElementsAre()); }},
      {"three of five", 3, [&] { EXPECT_EQ(MultipleRandomElements(five, 3, &Dice).size(), 3u); }},
      {"nine of five", 5,
       [&] { EXPECT_THAT(MultipleRandomElements(five, 9, &Dice), UnorderedElementsAre(1, 2, 3, 4, 5)); }},
      {"shuffled none", 0, [&] { EXPECT_THAT(Shuffled(none, &Dice), ElementsAre()); }},
      {"shuffled five", 5, [&] { EXPECT_THAT(Shuffled(five, &Dice), UnorderedElementsAre(1, 2, 3, 4, 5)); }},
      {"shuffle five", 5, [&] { Shuffle(five, &Dice); }},
      {"between equal ends", 1, [&] { EXPECT_EQ((MinMaxValue{3, 3}).RandomInBetween(&Dice), 3); }},
      {"up to the end", 1, [&] { EXPECT_GT((MinMaxValue{5, INT_MAX}).RandomInBetween(&Dice), 5); }},
  };
  for (auto& [operation, draws, run] : cases) {
    Dice.Initialize(42);
    for (int i = 0; i < draws; ++i) Dice.RandomRange(0, 2);
    auto expected = Dice.State;
    Dice.Initialize(42);
    run();
    EXPECT_EQ(Dice.State, expected) << operation;
  }
}

// Undoes the generator's last step, so that the next draw of [0, 1] is `part` of 2^24 - 1.
void NextDrawIs(uint32_t part) {
  uint32_t word = std::rotr((part << 8) * 0x38e38e39u, 7) * 0xcccccccdu;
  Dice.State = {1, word, 2, 3};
}

TEST(RandomPicks, WeightsDecideAlsoAtTheEnds) {
  constexpr uint32_t Quarter = 0x3fffff, End = 0xffffff;
  struct {
    std::vector<float> weights;
    uint32_t draw;
    size_t chosen;
  } cases[] = {
      {{1, 3}, 0, 0},   {{1, 3}, Quarter, 0}, {{1, 3}, Quarter + 1, 1},
      {{1, 3}, End, 1}, {{0, 0, 0}, End, 0},  {{-5, 3}, 0, 0},
      {{-5, 3}, 1, 1},  {{0, 1}, 0, 0},       {{1, 1, 0}, End, 1},
  };
  for (auto& [weights, draw, chosen] : cases) {
    std::vector<size_t> places(weights.size());
    for (size_t i = 0; i < places.size(); ++i) places[i] = i;
    NextDrawIs(draw);
    EXPECT_EQ(RandomElementByWeight(
                  places, [&](size_t i) { return weights[i]; }, &Dice),
              chosen)
        << testing::PrintToString(weights) << " at " << draw;
  }
}

TEST(RandomPicks, ElementsThatDrawTheSameKeyKeepTheirOrder) {
  std::vector<int> many(5000), keys;  // enough for a dozen equal keys
  for (int i = 0; i < 5000; ++i) many[i] = i;
  Dice.Initialize(42);
  for (int i = 0; i < 5000; ++i) keys.push_back(Dice.RandomRange(0, 1'000'000));
  Dice.Initialize(42);
  auto shuffled = Shuffled(many, &Dice);
  for (size_t i = 1; i < shuffled.size(); ++i)
    ASSERT_LT(std::pair(keys[shuffled[i - 1]], shuffled[i - 1]), std::pair(keys[shuffled[i]], shuffled[i]));
}

}  // namespace
