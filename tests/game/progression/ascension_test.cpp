// How much a higher ascension asks of the player.
#include "game/fighters/enemies/enemy_config.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/fighters/fighter_entity.h"
#include "game/progression/ascension_controller.h"
#include "game/progression/progression_manager.h"
#include "tests/game/ui/screens_fixture.h"

namespace game {
namespace {

using namespace engine;

class AscensionTest : public ScreensTest {
 protected:
  std::string Shown(const char* enemy, int ascensionLevel) {
    auto config = Assets::Current().Load<EnemyConfig>(enemy);
    Managers::Fighters->SpawnEnemy({.EnemyConfig = config,
                                    .EnemyArchetype = config->Archetype(),
                                    .AscensionLevel = ascensionLevel,
                                    .SpawnPosition = {}},
                                   {.HasSpawnAnimation = false, .HasAggro = false});
    auto& attributes = Managers::Fighters->Fighters().back()->Attributes;
    auto shown = [&](AttributeType type) { return std::to_string(std::lround(attributes[type])); };
    return shown(AttributeType::Hp) + " " + shown(AttributeType::PhysicalDamage) + " " +
           shown(AttributeType::MagicDamage) + " " +
           std::to_string(std::lround(attributes.GetCurrentAmount(AttributeType::Shield)));
  }
  AscensionController& ascension = *Managers::Progression->Ascension;
};

TEST_F(AscensionTest, EnemiesAreAsStrongAsTheirLevel) {
  EXPECT_EQ(Shown("SpitterConfig", 0), "30 115 115 0");
  EXPECT_EQ(Shown("SpitterConfig", 3), "76 255 255 8");  // a tenth of its health is a shield
  EXPECT_EQ(Shown("WardenConfig", 3), "2240 255 255 0");
}

TEST_F(AscensionTest, RoomsFillHalfAsFastAsTheyGrow) {
  EXPECT_EQ(ascension.GetEnemyTotalWeightScaling(0), 1);
  EXPECT_EQ(ascension.GetEnemyWaveWeightScaling(0), 1);
  EXPECT_FLOAT_EQ(ascension.GetEnemyTotalWeightScaling(6), 1.2f);
  EXPECT_FLOAT_EQ(ascension.GetEnemyWaveWeightScaling(6), 1.1f);
  EXPECT_FLOAT_EQ(ascension.GetEnemyWeightBeforeRespawnScaling(6), 1.1f);
}

TEST_F(AscensionTest, ALevelBeyondTheTableIsTheNearestOne) {
  EXPECT_EQ(ascension.AscensionLevelsAmount(), 8);
  EXPECT_EQ(ascension.GetEnemyHpBonus(-1), 1);
  EXPECT_EQ(ascension.GetEnemyHpBonus(99), ascension.GetEnemyHpBonus(8));
}

}  // namespace
}  // namespace game
