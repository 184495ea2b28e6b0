// A long fight in the training room, with everything that can come in between: nothing of it may stay.
#include <gmock/gmock.h>
#include <unistd.h>

#include <filesystem>

#include "engine/drawing/drawing.h"
#include "engine/log.h"
#include "engine/random.h"
#include "engine/sound/sound.h"
#include "game/app/game_app.h"
#include "game/combat/area_of_effects_behaviour.h"
#include "game/combat/fighters_manager.h"
#include "game/combat/floating_text.h"
#include "game/combat/fx_particle.h"
#include "game/combat/projectile_behaviour.h"
#include "game/combat/skill_core.h"
#include "game/combat/status_core.h"
#include "game/core/managers.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_movement_handler.h"
#include "game/fighters/fighter_skills_handler.h"
#include "game/fighters/fighter_statuses_handler.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "game/training/training_room.h"

using namespace engine;
using namespace game;

namespace {

class LongFightTest : public testing::Test {
 protected:
  LongFightTest() {
    Log::Written += {&_ear, [](const LogEntry& entry) {
                       if (entry.Level == LogLevel::Error)
                         ADD_FAILURE() << entry.Text << " " << entry.Context;
                     }};
    Drawing::Current().DrawsEachFrame = false;
    Random::Seed(1);
    RunFor(0.5);
    hero = Managers::Player->Player()->Fighter();
  }
  ~LongFightTest() override { std::filesystem::remove_all(_folder); }

  template <class Act>
  void RunFor(double seconds, const Act& act) {
    for (double end = GameClock.realNow + seconds; GameClock.realNow < end;) {
      act();
      _app.Frame(1 / 60.0);
    }
  }
  void RunFor(double seconds) {
    RunFor(seconds, [] {});
  }

  // Casts one skill after another, walks, and interrupts whoever it may be, whatever is going on.
  void Act() {
    auto chance = [](float ofOne) { return Random::Range(0.f, 1.f) < ofOne; };
    if (chance(0.02f)) _direction = Vec2{0, 1}.Rotated(Random::Range(0.f, 360.f));
    hero->Movement->MoveInDirection(_direction, _direction);
    const auto& skills = hero->Skills->Skills;
    if (chance(0.1f) && skills[casts % skills.size()]->Skill->TryCast(
                            _direction, SkillTargetingType::BroadPreferredDirectionGlobalFallback))
      ++casts;
    for (const auto& fighter : std::vector(Managers::Fighters->Fighters()))
      if (chance(0.01f)) fighter->InterruptCurrentAction(chance(0.5f), chance(0.5f));
  }

  // What is still there of those that come and go.
  template <class... Types>
  static std::vector<std::string> Left() {
    std::vector<std::string> left;
    auto look = [&]<class T>(const SceneObject& object, T*) {
      for (auto* found : object.FindAll<T>())
        if (found->Owner().IsActive()) left.push_back(found->Owner().Name);
    };
    for (auto& object : World::Current().Objects()) (look(*object, static_cast<Types*>(nullptr)), ...);
    return left;
  }

  Ref<FighterEntity> hero;
  size_t casts = 0;

 private:
  std::filesystem::path _folder =
      std::filesystem::temp_directory_path() / ("marrowgate-long-fight-" + std::to_string(getpid()));
  SceneObject _ear;
  GameApp _app{{.ContentFolder = App::FindContent(), .DataFolder = _folder, .HasWindow = false}};
  Vec2 _direction{0, 1};
};

TEST_F(LongFightTest, NothingOfItStays) {
  auto before = hero->Attributes.GetSnapshot();
  RunFor(60, [&] { Act(); });
  Managers::Fighters->FighterDied(*hero);  // and stands up again
  RunFor(90, [&] { Act(); });
  EXPECT_GT(casts, 2 * hero->Skills->Skills.size());

  for (auto& object : World::Current().Objects())
    for (auto* room : object->FindAll<TrainingRoom>()) room->Owner().SetActive(false);
  for (const auto& fighter : std::vector(Managers::Fighters->Fighters()))
    if (fighter != hero) Managers::Fighters->FighterDied(*fighter);
  RunFor(10);

  using enum FighterActionType;
  for (auto action : {Move, CharacterSkill, Cast, BiElem})
    EXPECT_TRUE(hero->ActionsAuthorizer.CanPerform(action));
  for (auto harm : AllHarms) EXPECT_TRUE(hero->HarmAuthorizer.CanReceive(harm)) << static_cast<int>(harm);
  for (auto* type : AttributeType::All) EXPECT_NEAR(hero->Attributes[*type], before[*type], 0.01f);
  EXPECT_FLOAT_EQ(hero->PhysicalDamageReceivedMultiplier, 1);
  EXPECT_FALSE(hero->CurrentlyUsedSkill);
  EXPECT_TRUE(hero->Statuses->AppliedStatuses().empty());
  EXPECT_THAT((Left<ProjectileBehaviour, AreaOfEffectsBehaviour, StatusCore, FxParticle, FloatingText>()),
              testing::IsEmpty());
  EXPECT_THAT(Sound::Current().Playing(), testing::IsEmpty());
}

}  // namespace
