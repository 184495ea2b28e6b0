// A long fight with everything that can come in between: nothing of it may stay.
#include <gmock/gmock.h>
#include <unistd.h>

#include <filesystem>
#include <set>

#include "engine/drawing/drawing.h"
#include "engine/log.h"
#include "engine/random.h"
#include "engine/sound/sound.h"
#include "game/app/game_app.h"
#include "game/combat/runes/affix_core.h"
#include "game/combat/runes/bi_elem_config.h"
#include "game/combat/runes/passive_config.h"
#include "game/combat/skills/skill_core.h"
#include "game/combat/statuses/status_core.h"
#include "game/combat/statuses/status_targets.h"
#include "game/core/managers.h"
#include "game/core/pools/generic_pooled_entity.h"
#include "game/core/tables/data_tables_manager.h"
#include "game/fighters/enemies/ai_state_machine.h"
#include "game/fighters/enemies/enemy_config.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_skills_handler.h"
#include "game/fighters/fighter_statuses_handler.h"
#include "game/fighters/movement/fighter_movement_handler.h"
#include "game/player/lootable_inventory_item_entity.h"
#include "game/player/player_entity.h"
#include "game/player/player_loot_handler.h"
#include "game/player/player_manager.h"
#include "game/progression/character_progression_controller.h"
#include "game/progression/guild_controller.h"
#include "game/progression/progression_manager.h"
#include "game/run/upgrades/run_bonus_controllers.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_views_controller.h"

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
    Assets::Current().AddFolder("tests/game/training_room");
    Drawing::Current().DrawsEachFrame = false;
    Random::Seed(1);
    RunFor(0.5);
    ListTrials();
    hero = Managers::Player->Player()->Fighter();
    hero->OnCurrentActionFinished +=
        {&_ear, [this](const ContextPtr& skill) { finished.insert(skill->AnalyticsName()); }};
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

  // Goes after this one and that one, casts one skill after another and tries one thing after another, while
  // anybody may be interrupted. Who has fought long enough makes room for others, and in the end the hero
  // falls.
  void Act() {
    auto fighters = Fighters();
    const auto& other = fighters[static_cast<size_t>(Random::Range(0, static_cast<int>(fighters.size())))];
    if (Happens(1) && other != hero)
      _direction = (other->Owner().Position() - hero->Owner().Position()).Normalized();
    if (Happens(0.5)) _isWalking = !_isWalking;
    if (_isWalking) hero->Movement->MoveInDirection(_direction, _direction);
    for (const auto& skill : hero->Skills->Skills)
      if (!finished.contains(skill->AnalyticsName()) || Happens(0.5))
        skill->Skill->TryCast(_direction, SkillTargetingType::BroadPreferredDirectionGlobalFallback);
    if (Passes(2)) BeginNextTrial();
    if (Passes(3) && fighters.size() < 8) CallNextEnemy();

    for (const auto& fighter : fighters) {
      if (fighter->MaxHp() < 1000) fighter->Attributes.OverrideAttributeValue(AttributeType::Hp, 3000);
      if (Happens(0.3)) fighter->InterruptCurrentAction(Happens(30), Happens(30));
      if (fighter->Team == FighterTeam::Enemy)
        (fighter->CurrentlyUsedSkill ? fought : came).insert(fighter->AnalyticsName);
      if (fighter->Statuses)
        for (const auto& status : fighter->Statuses->AppliedStatuses()) statuses.insert(status->Status->Id());
    }
    if (Passes(31)) KillAllButHero();
    if (Passes(145)) Managers::Fighters->FighterDied(*hero);  // and begins with the first wave again
  }
  bool HasTriedAll() const { return _nextTrial > _trials.size(); }  // and the last one is over
  void KillAllButHero() const {
    for (const auto& fighter : Fighters())
      if (fighter != hero) Managers::Fighters->FighterDied(*fighter);
  }

  template <class T>
  static std::vector<T*> Find() {
    std::vector<T*> all;
    for (const auto& object : World::Current().Objects())
      std::ranges::copy(object->FindAll<T>(), std::back_inserter(all));
    return all;
  }
  static std::vector<Ref<FighterEntity>> Fighters() { return Managers::Fighters->Fighters(); }

  Ref<FighterEntity> hero;
  std::set<std::string> finished, came, fought, statuses;

 private:
  std::filesystem::path _folder =
      std::filesystem::temp_directory_path() / ("marrowgate-long-fight-" + std::to_string(getpid()));
  SceneObject _ear;
  GameApp _app{{.ContentFolder = App::FindContent(),
                .DataFolder = _folder,
                .FirstScene = "TrainingRoom",
                .HasWindow = false}};
  Vec2 _direction{0, 1};
  bool _isWalking = true;

  static bool Happens(double perSecond) { return Random::Range(0.f, 1.f) < perSecond / 60; }
  static bool Passes(double period) {  // half a frame aside, where rounding can't let it pass twice
    return std::fmod(GameClock.realNow + GameClock.realDelta / 2, period) < GameClock.realDelta;
  }

  void CallNextEnemy() {
    static constexpr const char* Enemies[] = {"GrubConfig",        "SpitterConfig",    "EmberSpitterConfig",
                                              "ThornbackConfig",   "CinderMiteConfig", "BroodcallerConfig",
                                              "PowderskullConfig", "GleanerConfig",    "DrownerConfig",
                                              "SudsConfig",        "VotaryConfig"};
    auto enemy = Assets::Current().Load<EnemyConfig>(Enemies[_nextEnemy++ % std::size(Enemies)]);
    constexpr Vec2 Places[] = {{-6, 3.5f}, {2, 3.5f}, {6, -2}};
    Managers::Fighters->SpawnEnemy({.EnemyConfig = enemy,
                                    .EnemyArchetype = enemy->Archetype(),
                                    .ItemsToLoot = {{"Coins", 1}},
                                    .SpawnPosition = Places[_nextEnemy % std::size(Places)]},
                                   {});
  }

  void BeginNextTrial() {
    // What the last one asked is left without an answer.
    Managers::GlobalUi->CloseAllPopups();
    Managers::GlobalUi->CurrentSceneController()->CloseAllViews();
    _trials[_nextTrial++ % _trials.size()]();
  }
  std::vector<std::function<void()>> _trials;
  size_t _nextTrial = 0, _nextEnemy = 0;

  // What one can suffer, wear and be asked.
  void ListTrials() {
    auto give = [this](const char* id, bool isForEnemies) {
      auto status = Assets::Current().Load<StatusCore>(id);
      _trials.push_back([this, status, isForEnemies] {
        for (const auto& fighter : isForEnemies ? FoesOf(FighterTeam::Player) : std::vector{hero})
          if (fighter && fighter->Statuses)
            fighter->Statuses->ApplyStatus({.Caster = hero, .Status = status});
      });
    };
    for (const char* id : {"Burn",       "Fuse",   "Chill",  "Brittle",  "Shatter", "Bleed",  "Exposed",
                           "Mark",       "Dazed",  "Plague", "Silenced", "Harvest", "Soaked", "Rooted",
                           "SharedPain", "Storm",  "Doom",   "Scorch",   "Stagger", "Frenzy", "Afterclap",
                           "Sparks",     "Temper", "Brood",  "Oil",      "Cobweb"})
      give(id, true);
    for (const char* id : {"SearingBlows", "FrostArmour",  "Thirst",      "Echo",         "LastStand",
                           "Calm",         "Ward",         "Thorns",      "Retaliation",  "Scars",
                           "Volley",       "WildMagic",    "Focus",       "BurningSoles", "GreyHeart",
                           "SecondChance", "Steadfast",    "LyingLow",    "NightBulb",    "BonePillar",
                           "Kindling",     "ConvergerSet", "ConjurerSet", "MasterSet",    "HourglassSet"})
      give(id, false);

    auto& loot = *CurrentPlayer()->Loot();
    auto& sequence = CurrentPlayer()->Sequence;
    for (const auto& passive : Managers::Player->PlayerPassiveConfig()->Passives())
      _trials.push_back([&loot, &sequence, passive] {
        sequence->RemovePassives();
        loot.DevCheatEquipPassive(passive);
      });
    for (const auto& rune : Managers::DataTables->Affixes.Load()->Data())
      _trials.push_back([&loot, rune] { loot.DevCheatEquipAffix(rune, 0, 0, 1); });
    for (const auto& biElem : Managers::Player->PlayerBiElemConfigs()->BiElemConfigs())
      _trials.push_back([&loot, biElem] { loot.DevCheatEquipBiElem(biElem); });
    for (const auto& [id, character] : Managers::Progression->Guild->Characters) {
      _trials.push_back([this, &sequence, character] {
        hero->Halt();
        Managers::Progression->Guild->EquipCharacter(character, false);
        sequence->ClearSequence();
        CurrentPlayer()->InitializeClassSequence(*character);
      });
      constexpr size_t Skills = 12;
      for (size_t i = 0; i < Skills; ++i)
        _trials.push_back([&loot, character, i] {  // which are known once one plays him
          loot.DevCheatEquipSkill(character->LootableSkills.at(i % character->LootableSkills.size()), 1, 0);
        });
      _trials.push_back([this, &loot, character] {
        auto skill = character->LootableSkills.front();
        loot.ObtainCombatEffectsApplier(
            {}, std::make_shared<SkillContext>(hero, skill, 0, SkillType::WeaponSkill));
      });
    }
    using enum RunBonusType;
    for (auto bonus : {AddAffixSlot, UpgradeAffixSlot, UpgradeSkillSlot})
      _trials.push_back([&loot, bonus] {
        loot.GrantRunBonus(loot.GetRunBonusLootChoices(bonus, 1, RarityBaseEnum::Epic).front(), {});
      });
  }
};

TEST_F(LongFightTest, NothingOfItStays) {
  size_t routines = World::Current().RunningRoutines();
  while (!HasTriedAll()) RunFor(1, [&] { Act(); });
  EXPECT_GT(finished.size(), hero->Skills->Skills.size()) << "and the one of two schools";
  EXPECT_GE(came.size(), 11u);
  EXPECT_GE(fought.size(), 9u) << "some come too late for it";
  EXPECT_GE(statuses.size(), 50u);

  for (int i = 0; i < 60 && Fighters().size() < 2; ++i) RunFor(1, [&] { Act(); });
  ASSERT_GE(Fighters().size(), 2u) << "nobody comes any more";

  // Whoever is left, and who was called already, finishes what it does.
  RunFor(15, [] {
    for (auto* mind : Find<AiStateMachine>()) mind->StopAi();
  });
  for (const auto& fighter : Fighters()) {
    SCOPED_TRACE(fighter->AnalyticsName);
    if (fighter->Statuses) fighter->Statuses->RemoveAllStatuses();
    using enum FighterActionType;
    for (auto action : {Move, CharacterSkill, Cast, BiElem})
      EXPECT_TRUE(fighter->ActionsAuthorizer.CanPerform(action)) << static_cast<int>(action);
    for (auto harm : AllHarms)
      EXPECT_TRUE(fighter->HarmAuthorizer.CanReceive(harm)) << static_cast<int>(harm);
    const auto& attributes = fighter->Attributes;
    for (auto* type : AttributeType::All)
      EXPECT_NEAR(attributes[*type], attributes.GetAttributeWithFlatAndPercentBonuses(*type), 0.01f)
          << static_cast<int>(type->BaseValue());
    EXPECT_NEAR(fighter->PhysicalDamageReceivedMultiplier, 1, 1e-4);
    EXPECT_NEAR(fighter->MagicalDamageReceivedMultiplier, 1, 1e-4);
    EXPECT_NEAR(fighter->AdditionalReceivedCritChance, 0, 1e-3);
    EXPECT_NEAR(fighter->AdditionalReceivedCritDamage, 0, 1e-3);
    EXPECT_TRUE(fighter->ModifyDamageReceivedFunctions.empty());
    EXPECT_FALSE(fighter->CurrentlyUsedSkill);
  }

  KillAllButHero();
  RunFor(10);
  std::vector<std::string> left;
  for (auto* entity : Find<GenericPooledEntity>())
    if (entity->IsCheckedOut() && !dynamic_cast<LootableInventoryItemEntity*>(entity))
      left.push_back(entity->Owner().Name);
  EXPECT_THAT(left, testing::IsEmpty());
  EXPECT_THAT(Sound::Current().Playing(), testing::IsEmpty());
  EXPECT_LE(World::Current().RunningRoutines(), routines);
  EXPECT_EQ(GameClock.scale, 1);
}

}  // namespace
