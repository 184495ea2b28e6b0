// What the schools hold together: their runes, their passives, and the statuses that passives change.
#include <gmock/gmock.h>

#include "engine/errors.h"
#include "engine/rounding.h"
#include "engine/template.h"
#include "game/combat/runes/affix_core.h"
#include "game/combat/runes/bi_elem_config.h"
#include "game/combat/runes/passive_config.h"
#include "game/combat/statuses/status_behaviour.h"
#include "game/player/player_entity.h"
#include "tests/game/combat/status_holders_fixture.h"

using namespace engine;
using namespace game;
using testing::ElementsAre;

namespace {

constexpr std::array Schools{School::Combustion, School::Ice,   School::Sharpness,     School::Light,
                             School::Mist,       School::Water, School::Reinforcement, School::Cosmos};

class SchoolsTest : public StatusHoldersTest {
 protected:
  // From the hero, who has the passive.
  void Give(const char* config, int times = 1) {
    auto status = assets.Load<StatusConfig>(config)->GetStatus(&hero);
    for (int i = 0; i < times; ++i) foe.Statuses->ApplyStatus({.Caster = &hero, .Status = status});
  }
  FighterEntity& AddFoe(const char* name, Vec2 position) {
    auto& fighter = AddHolder(name, FighterTeam::Enemy, position);
    GiveSkin(fighter);
    return fighter;
  }
  static void GiveSkin(FighterEntity& fighter) {  // so that shots and areas find it
    auto& skin = fighter.Owner().Add<CircleCollider>();
    skin.IsTrigger = true;
    skin.Radius = 0.3f;
    skin.Reshape();
  }
  int Stacks(const FighterEntity& fighter, const char* status) {
    return fighter.Statuses->GetStatusCurrentStacksAmount(*assets.Load<StatusCore>(status));
  }
  PlayerEntity& player = hero.Owner().Add<PlayerEntity>();
};

TEST_F(SchoolsTest, EachHasFourRunesTwoPassivesAndSomethingWithAnother) {
  auto passives = assets.Load<PlayerPassivesConfig>("PlayerPassives");
  auto twins = assets.Load<PlayerBiElemConfigs>("BiElems");
  for (School school : Schools) {
    std::vector<RarityBaseEnum> rarities;
    for (const auto& rune : assets.Load<AffixesDataTable>("Affixes")->Data())
      if (rune->School() == school) rarities.push_back(rune->Rarity());
    using enum RarityBaseEnum;
    EXPECT_THAT(rarities, ElementsAre(Rare, Rare, Epic, Legendary));
    for (auto type : {PassiveType::Generic, PassiveType::Special}) {
      auto passive = passives->GetPassive(school, type);
      EXPECT_EQ(passive->School(), school);
      EXPECT_EQ(passive->PassiveType(), type);
    }
    EXPECT_FALSE(twins->GetBiElemConfigsForSchool(school).empty());
  }
  EXPECT_THROW(passives->GetPassive(School::Corrupted, PassiveType::Generic), OperationInvalid);
}

TEST_F(SchoolsTest, EveryRuneIsBetterInABetterPlace) {
  for (const auto& rune : assets.Load<AffixesDataTable>("Affixes")->Data()) {
    auto describe = [&](int level) {
      return std::make_shared<AffixContext>(&hero, rune, level)->GetDescription(&hero);
    };
    EXPECT_NE(describe(0), describe(1));
  }
}

TEST_F(SchoolsTest, APassiveChangesWhatItsStatusDoes) {
  struct Case {
    const char* passive;
    const char* config;
    int times;
    std::function<int()> effect;
    int without, with;
  };
  const Case cases[] = {
      {"BlackIce", "ChillConfig", 4, [&] { return Stacks(foe, "Brittle"); }, 0, 1},
      {"OldWounds", "BleedConfig", 1,
       [&] { return RoundHalfEven(foe.Statuses->AppliedStatuses().front()->MaxDurationRemaining()); }, 5, 10},
      {"Lamplight", "MarkConfig", 3, [&] { return Stacks(foe, "Mark"); }, 3, 0},
  };
  for (const auto& [passive, config, times, effect, without, with] : cases) {
    SCOPED_TRACE(passive);
    for (int expected : {without, with}) {
      foe.Statuses->RemoveAllStatuses();
      Give(config, times);
      EXPECT_EQ(effect(), expected);
      player.Sequence->ApplyPassive(0, assets.Load<PassiveConfig>(passive));
    }
    player.Sequence->RemovePassives();
  }
}

TEST_F(SchoolsTest, ThePlaguePassesToOneOrToTwo) {
  Managers::Fighters->UnregisterFighter(foe);
  for (bool isContagious : {false, true}) {
    auto &sick = AddFoe("sick", {3, 3}), &next = AddFoe("next", {4, 3}), &last = AddFoe("last", {4, 4.5f});
    if (isContagious) player.Sequence->ApplyPassive(0, assets.Load<PassiveConfig>("Contagion"));
    sick.Statuses->ApplyStatus(
        {.Caster = &hero, .Status = assets.Load<StatusConfig>("PlagueConfig")->GetStatus(&hero)});
    Managers::Fighters->FighterDied(sick);
    RunFor(1.5, 0.02);
    EXPECT_GT(Stacks(next, "Plague"), 0);
    EXPECT_EQ(Stacks(last, "Plague") > 0, isContagious);
    for (auto* fighter : {&next, &last}) {
      Managers::Fighters->UnregisterFighter(*fighter);
      world.Destroy(fighter->Owner());
    }
  }
}

TEST_F(SchoolsTest, MarksThatStrikeDazeWhomNoonFoundBefore) {
  for (bool isNoon : {false, true}) {
    if (isNoon) foe.Statuses->ApplyStatus({.Caster = &hero, .Status = assets.Load<StatusCore>("Noon")});
    Give("MarkConfig", 3);
    EXPECT_EQ(Stacks(foe, "Dazed"), 0);
    Give("MarkConfig");
    EXPECT_EQ(Stacks(foe, "Dazed"), isNoon);
  }
}

TEST_F(SchoolsTest, OilFeedsTheFireWhicheverCameFirst) {
  auto burn = assets.Load<StatusConfig>("BurnConfig")->GetStatus(&hero);
  for (bool isOiledFirst : {false, true}) {
    foe.Statuses->RemoveAllStatuses();
    if (isOiledFirst) foe.Statuses->ApplyStatus({.Caster = &hero, .Status = assets.Load<StatusCore>("Oil")});
    Give("BurnConfig", 2);
    if (!isOiledFirst) foe.Statuses->ApplyStatus({.Caster = &hero, .Status = assets.Load<StatusCore>("Oil")});
    for (const auto& status : foe.Statuses->AppliedStatuses())
      if (status->Status->Id() == burn->Id())
        EXPECT_EQ(RoundHalfEven(status->MaxDurationRemaining()), 8) << isOiledFirst;
  }
}

TEST_F(SchoolsTest, TheLastLightWaitsForABlow) {
  player.Sequence->ApplyPassive(0, assets.Load<PassiveConfig>("LastStandPassive"));
  EXPECT_EQ(Stacks(hero, "LastLight"), 0);
  Hurt(hero, RoundHalfEven(hero.MaxHp() * 0.7f), &foe);
  EXPECT_EQ(Stacks(hero, "LastLight"), 1);
}

TEST_F(SchoolsTest, TheKeystoneBurstsOnlyWhenItIsBroken) {
  auto keystone = assets.Load<StatusCore>("Keystone");
  GiveSkin(foe);
  for (int damage : {7, 9}) {  // the shield is 8
    foe.Owner().SetPosition({1, 0});
    foe.Attributes.SetCurrentAmount(AttributeType::Hp, 100);
    hero.Statuses->ApplyStatus({.Caster = &hero, .Status = keystone});
    Hurt(hero, damage, &foe);
    RunFor(0.5, 0.02);
    EXPECT_EQ(foe.CurrentHp() < 100, damage > 8);
    EXPECT_EQ(Stacks(hero, "Dent"), damage > 8) << "no new one at once";
    hero.Statuses->RemoveStatus(*keystone);
    EXPECT_EQ(hero.Attributes.GetCurrentAmount(AttributeType::Shield), 0);
  }
}

}  // namespace
