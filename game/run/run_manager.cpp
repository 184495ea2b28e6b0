#include "game/run/run_manager.h"

#include <algorithm>

#include "engine/errors.h"
#include "engine/log.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/app/analytics_manager.h"
#include "game/app/saves/save_manager.h"
#include "game/combat/skills/skill_core.h"
#include "game/combat/statuses/status_core.h"
#include "game/core/collections.h"
#include "game/core/managers.h"
#include "game/core/pools/pooled_entities_manager.h"
#include "game/core/scenes/scene_load_manager.h"
#include "game/core/sound/sound_manager.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/fighters/fighter_animations_handler.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_statuses_handler.h"
#include "game/floors/floor_manager.h"
#include "game/floors/room_controller.h"
#include "game/live/game_metrics.h"
#include "game/pets_and_trees/affixes_progression_controller.h"
#include "game/player/pet_entity.h"
#include "game/player/player_entity.h"
#include "game/player/player_inputs_manager.h"
#include "game/player/player_manager.h"
#include "game/progression/character_progression_config.h"
#include "game/progression/guild_controller.h"
#include "game/progression/progression_manager.h"
#include "game/progression/progression_state.h"
#include "game/progression/unlockable_mechanic_config.h"
#include "game/run/room_setup_config.h"
#include "game/run/run_biome_config.h"
#include "game/run/run_components_config.h"
#include "game/run/run_generation.h"
#include "game/run/run_modifiers_config.h"
#include "game/run/run_setup.h"
#include "game/run/upgrades/run_bonuses_config.h"
#include "game/run/upgrades/run_random_upgrades_controller.h"
#include "game/save/run_records.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_views_controller.h"

namespace game {

using namespace engine;

REGISTER_TYPE(RunManager);

namespace {

constexpr const char *RoomScene = "Run", *MapScene = "RunProgressionScreen", *HubScene = "Hub";
constexpr int Seeds = 100'000, RoomSeeds = 9'999;
constexpr float AtOnce = -1, TimeToRunEndScreen = 2.25f;
constexpr auto TutorialLoreRun = "bfc69519-be45-47e8-848e-7b32fea68e37";

bool IsTutorial(const RunSpecificConfig& run) {
  return run.GameMode() == GameMode::Introduction ||
         (run.GameMode() == GameMode::LoreRun && run.Id() == TutorialLoreRun);
}

FighterEntity& PlayerFighter() { return *Managers::Player->Player()->Fighter(); }

template <class Call>
void TellAnalytics(const Call& call) {
  call(*Managers::Analytics);
}

std::string ModelName(const RunSetupController& run) {
  const auto& model = run.CurrentRoom().SelectedOption->Model();
  return model ? model->AssetName() : "";
}

void OnBiomeLoaded() {
  const auto& run = *Managers::Run->RunSetup;
  Managers::SoundManager->OnBiomeLoaded(*run.CurrentBiomeConfig(),
                                        run.BlueprintCommonConfig().GlobalEnemyArchetypes());
  Managers::PooledEntities->OnBiomeLoaded();
}

}  // namespace

void RunManager::OnCreated() {
  Managers::Run = this;
  // The player is brought to the hub then, where nobody is in a run. What was saved of it can be resumed.
  World::Current().SceneFailed +=
      {this, [this](const std::string&, const std::string&) { LeaveFormerRun(); }};
}

// The start.

bool RunManager::StartRun(const RunComponentsConfig& config, const RunStart& start) {
  auto generationBefore = DeterministicRandom::Generation.State;
  std::shared_ptr<RunSetupController> made;
  try {
    Random::Seed(ClockSeed());
    made = std::make_shared<RunSetupController>(config, start.AddedModifiers, start.ProgressionLootsOverride);
    made->RandomSeed = !start.Seed;
    made->Seed = start.Seed ? *start.Seed : Random::Range(0, Seeds);
    made->DifficultyAscensionLevel = start.DifficultyAscensionLevel;
    made->RewardsAscensionLevel = start.RewardsAscensionLevel;
    DeterministicRandom::Generation.Initialize(made->Seed);
    GenerateRun(*made, *config.BiomesPool(), start.StabilizedSchool);
    made->MainRandomState =
        DeterministicRandom::Generation.State;  // for its first room, if it is resumed there
    made->RunRandomUpgrades =
        std::make_shared<RunRandomUpgradesController>(made->BlueprintCommonConfig().RandomUpgradesConfig());
  } catch (const std::exception&) {
    ReportError(this, "making a run");
    DeterministicRandom::Generation.State = generationBefore;
    Managers::GlobalUi->OpenSimplePopup(_cantBeginMessage.Text());
    return false;
  }

  Managers::SaveManager->SaveCurrentProgressionInLocal();  // the scene at the gate keeps anything from it
  LeaveFormerRun();
  RunSetup = made;
  _state = game::CurrentRunState::InRun;
  IsResumingRun = false;
  Managers::SaveManager->ClearOngoingRunData();
  TellAnalytics([](auto& analytics) { analytics.OnRunStarted(); });
  InitializeRunClassData();
  Managers::Player->InitializeForNewRun(*RunSetup->SpecificConfig);
  MiscRunInitialization(0);

  bool skipMap = RunSetup->SpecificConfig->DisableProgressionScreen();
  if (start.SkipEnterPortalCutscene || !Managers::Hub)
    LoadRunScene(skipMap);
  else
    EnterPortal(skipMap);
  return true;
}

bool RunManager::ResumeRun(const SerializableOngoingRunState& saved) {
  std::shared_ptr<RunSetupController> restored;
  try {
    restored = std::make_shared<RunSetupController>(saved.RunSetup);
    restored->RunRandomUpgrades = std::make_shared<RunRandomUpgradesController>(
        restored->BlueprintCommonConfig().RandomUpgradesConfig(), &saved.RunSetup.RunRandomUpgrades);
    restored->RunRandomUpgrades->RerolledOffers = saved.RerolledOffers;
  } catch (const std::exception&) {
    ReportError(this, "resuming the run");
    return false;
  }

  LeaveFormerRun();
  RunSetup = restored;
  _state = game::CurrentRunState::InRun;
  IsResumingRun = true;
  bool isRestored = false;
  Guarded(this, "resuming the run", [&] {
    InitializeRunClassData();
    Managers::Player->RestoreCurrentRunState(saved, *RunSetup);
    MiscRunInitialization(saved.RunTimer);
    isRestored = true;
  });
  if (!isRestored) {
    LeaveRunCleanup();
    return false;
  }
  LoadRunScene(true);
  return true;
}

// One that has ended brings home what it gave, though nobody looked at it.
void RunManager::LeaveFormerRun() {
  BookResult();
  if (IsInRun()) LeaveRunCleanup();
}

void RunManager::InitializeRunClassData() {
  const auto& specifics = *RunSetup->SpecificConfig;
  auto& guild = *Managers::Progression->Guild;
  if (specifics.ForceCharacter())
    guild.EquipCharacter(MakeShared<CharacterProgressionController>(specifics.ForcedCharacter()), true);
  if (specifics.DisablePet()) Managers::Player->UnequipFollowerPet();

  const auto& character = *guild.CurrentCharacter();
  std::vector<Ref<SkillCore>> blacklisted;
  for (const auto& entry : specifics.BlacklistedSkills())
    if (entry.Character()->Id() == character.Id()) {
      for (const auto& skill : entry.Skills()) blacklisted.push_back(skill.Load());
      break;
    }
  RunSetup->SkillsLootPool.clear();
  for (const auto& skill : character.LootableSkills)
    if (!Contains(blacklisted, skill) && !Contains(RunSetup->SkillsLootPool, skill))
      RunSetup->SkillsLootPool.push_back(skill);
  if (const auto& affixes = Managers::Progression->AffixesProgression)
    RunSetup->AffixesLootPool = affixes->GetCurrentAvailableAffixes();
}

void RunManager::MiscRunInitialization(float runTimer) {
  RunStats = {};
  RunTimer = runTimer;
  CurrentRoomStartTime.reset();
  IsLeavingRun = false;
  _playerRunModifierStatusesApplied = false;
  Managers::SoundManager->OnRunEnter();
  const auto& revive = RunSetup->BlueprintCommonConfig().StandardReviveConfig();
  auto& revives = Managers::Player->AvailableReviveConfig;
  if (!Contains(revives, revive)) revives.push_back(revive);
}

void RunManager::LoadRunScene(bool skipProgressionScreen) {
  bool showsMap = !skipProgressionScreen && _runEndUiUmc->IsUnlocked();
  Managers::SceneLoad->ShowBlackOverlayThenLoadScene(showsMap ? MapScene : RoomScene, AtOnce, [] {
    OnBiomeLoaded();
    PlayerFighter().ActionsAuthorizer.ResetAllActionBlockers(ActionBlockerOrigin::All);
  });
}

// From room to room.

float RunManager::RunTime() const {
  return RunTimer + (CurrentRoomStartTime ? static_cast<float>(GameClock.now - *CurrentRoomStartTime) : 0);
}

void RunManager::EndRoomTime() {
  RunTimer = RunTime();
  CurrentRoomStartTime.reset();
}

void RunManager::PreRoomInitialization() {
  auto& generation = DeterministicRandom::Generation;
  // Whatever was drawn since the run was restored: the room comes out as it was.
  if (IsResumingRun) generation.State = RunSetup->MainRandomState;
  RunSetup->MainRandomState = generation.State;
  for (auto* stream :
       {&DeterministicRandom::Loots, &DeterministicRandom::Events, &DeterministicRandom::Other})
    stream->Initialize(generation.RandomRange(0, RoomSeeds));

  const auto& biome = *RunSetup->CurrentBiomeConfig();
  int subArea = RunSetup->CurrentSubAreaIndex;
  bool startsMusic =
      IsResumingRun || (RunSetup->CurrentRoomIndex == 0 && biome.HasSpecificSubareaMusic(subArea));
  Managers::SoundManager->OnRoomStarted(*RunSetup->CurrentRoom().SelectedOption, startsMusic,
                                        biome.GetSubAreaMusic(subArea));
}

void RunManager::ApplyPlayerRunModifierStatuses() {
  if (!CurrentRun() || std::exchange(_playerRunModifierStatusesApplied, true)) return;
  auto& player = PlayerFighter();
  for (const auto& status : _runModifiersConfig->GetPlayerStatusesForModifiers(RunSetup->ActiveRunModifiers))
    player.Statuses->ApplyStatus({.Caster = &player, .Status = status});
}

void RunManager::OnRoomFinished() {
  if (!IsInRun()) return;
  auto& player = *Managers::Player->Player();
  player.ClearInteractActions();
  Managers::PlayerInputs->CancelActionButtonsUsage();
  player.Fighter()->Statuses->RemoveOnEndRoomStatuses();
  player.Fighter()->Attributes.RefreshInitialShield();
  player.ResetBiElemSkillCharges();

  Managers::Fighters->ClearEnemyFighters();
  if (const auto& room = CurrentRoomController()) room->SendAnalyticsRoomRecap();
  RunStats.ResetBetweenRooms();
  EndRoomTime();

  if (RunSetup->CurrentRoom().SelectedOption->IsFight()) {
    int cleared = ++RunSetup->TotalFightRoomsCleared;
    Managers::GameMetrics->HandleEvent(GameMetricType::ClearedFightRoomNumber,
                                       ClearedFightRoomNumberGameMetricSpecifications(cleared));
    TellAnalytics([&](auto& analytics) { analytics.OnFightRoomFinishedEvent(true, ModelName(*RunSetup)); });
  }
  if (RunSetup->CurrentRoomIsLastRoom())
    RunEndWin();
  else
    GoToNextRoom();
}

void RunManager::GoToNextRoom() {
  int area = RunSetup->CurrentAreaIndex;
  RunSetup->MoveToNextRoom();
  RunSetup->RunRandomUpgrades->LeaveRoom();
  bool isNewSubArea = RunSetup->CurrentRoomIndex == 0;
  if (isNewSubArea && RunSetup->CurrentBiomeConfig()->HasSpecificSubareaMusic(RunSetup->CurrentSubAreaIndex))
    Managers::SoundManager->StopCurrentMusic();

  if (RunSetup->CurrentAreaIndex == area) {
    if (isNewSubArea) RunStats.ResetBetweenAreas();
    Managers::SoundManager->OnRoomExited();
    Managers::SceneLoad->ShowBlackOverlayThenLoadScene(RoomScene, AtOnce);
    return;
  }

  Managers::GameMetrics->HandleEvent(GameMetricType::ReachedArea,
                                     ReachedAreaGameMetricSpecifications(RunSetup->CurrentAreaIndex));
  TellAnalytics([](auto& analytics) { analytics.AreaDamageReceivedRecap(); });
  RunStats.ResetBetweenAreas();
  const auto& specifics = *RunSetup->SpecificConfig;
  bool leadsToLastBoss =
      RunSetup->CurrentAreaCommonConfig().IsLastBossArea() && specifics.GameMode() != GameMode::Fracture;
  bool skipsMap = specifics.DisableProgressionScreen() || leadsToLastBoss;
  Managers::SceneLoad->ShowBlackOverlayThenLoadScene(skipsMap ? RoomScene : MapScene, AtOnce, OnBiomeLoaded);
}

// The end.

void RunManager::RunEndWin() {
  if (!IsInRun()) return;
  Managers::SoundManager->OnRunFinished();
  EndRoomTime();
  _state = game::CurrentRunState::Victory;
  PlayerFighter().ActionsAuthorizer.AddAllActionBlockers(ActionBlockerOrigin::External);
  TellAnalytics([&](auto& analytics) {
    analytics.AreaDamageReceivedRecap();
    if (IsTutorial(*RunSetup->SpecificConfig)) analytics.OnTutorialRunEnded();
  });
  ShowRunEndScreenIfNecessary();
}

void RunManager::RunEndDefeat(float delay, bool isRunReset) {
  StartRoutine(EndInDefeatLater(delay, isRunReset));
}

Routine RunManager::EndInDefeatLater(float delay, bool isRunReset) {
  co_await Seconds(delay);
  if (PlayerFighter().IsDead() && !Managers::Player->Player()->IsReviving()) RunEndDefeat(isRunReset);
}

void RunManager::RunEndDefeat(bool isRunReset) {
  if (!IsInRun()) return;
  PlayerFighter().Animations->PlayAnimation("DeathPortal", "", true, true);
  if (const auto& pet = Managers::Player->ActivePet) pet->StartAction(PetActionType::DeathPortal);
  Managers::SoundManager->OnRunFinished();
  EndRoomTime();
  _state = game::CurrentRunState::Defeat;
  TellAnalytics([&](auto& analytics) {
    analytics.AreaDamageReceivedRecap();
    if (isRunReset)
      analytics.OnRunReset();
    else
      analytics.OnFightRoomFinishedEvent(false, ModelName(*RunSetup));
  });
  ShowRunEndScreenIfNecessary();
}

void RunManager::AbandonRun() {
  if (!IsInRun()) return;
  // Time stands in menus, and he falls in time.
  if (Managers::GlobalUi->CurrentSceneController())
    Managers::GlobalUi->CurrentSceneController()->CloseAllViews();
  for (const auto& revive : Managers::Player->AvailableReviveConfig)
    RunSetup->UsedRevives.Set(revive.Id(), revive.UsageAmount());
  PlayerFighter().Attributes.SetCurrentAmount(AttributeType::Hp, 0);
  Managers::Player->OnPlayerDeath(true);
}

void RunManager::ShowRunEndScreenIfNecessary() {
  PlayerFighter().Statuses->RemoveAllStatuses();
  if (_runEndUiUmc->IsUnlocked() && !RunSetup->SpecificConfig->DisableRunEndScreen()) {
    Managers::SceneLoad->ShowBlackOverlayThenLoadScene(MapScene, TimeToRunEndScreen);
  } else {
    Managers::SoundManager->StopCurrentMusic();
    ValidateRunResult(true);
  }
}

void RunManager::ValidateRunResult(bool waitBeforeLeavingScreen) {
  BookResult();
  if (IsLeavingRun)
    Managers::SceneLoad->ShowBlackOverlayThenLoadScene(HubScene, waitBeforeLeavingScreen ? 1 : 0);
}

void RunManager::BookResult() {
  if (!HasEnded()) return;
  bool isVictory = _state == game::CurrentRunState::Victory;
  const auto& specifics = *RunSetup->SpecificConfig;
  ++Managers::Progression->ProgressionState->AttemptedRunsCount;
  BookExploration();

  Managers::GameMetrics->HandleEvent(
      GameMetricType::RunFinished, RunFinishedGameMetricSpecifications(isVictory, RunSetup->CurrentAreaIndex,
                                                                       RunSetup->TotalFightRoomsCleared + 1,
                                                                       RunTime(), RunSetup->BlueprintConfig));
  auto gears = Managers::Progression->Guild->CurrentCharacter()->EquippedGears();
  Managers::GameMetrics->HandleEvent(GameMetricType::RunWithGears,
                                     RunWithGearsGameMetricSpecifications(static_cast<int>(gears.size())));

  auto give = [](const std::vector<RewardConfig>& rewards) {
    for (const auto& reward : rewards)
      Managers::Player->InRunInventory->UpdateItemAmount(reward.ItemId(), reward.RewardAmount(), true,
                                                         "runEnd");
  };
  give(specifics.AttemptRewards());
  if (isVictory) give(specifics.CompletionRewards());
  Managers::Progression->ProcessRunRewards();
  Managers::SaveManager->SaveFinishedRun();
  TellAnalytics([](auto& analytics) { analytics.OnRunEnded(); });
  LeaveRunCleanup();
  IsLeavingRun = true;
}

void RunManager::BookExploration() {
  auto& best = Managers::Progression->GetCurrentCharacterExplorationProgression();
  bool isNewLevel = best.MaxAscensionBeaten < RunSetup->DifficultyAscensionLevel;
  if (isNewLevel) best.MaxRoomReached = std::max(best.MaxRoomReached, RunSetup->TotalFightRoomsCleared + 1);
  if (_state != game::CurrentRunState::Victory) return;
  ++Managers::Progression->ProgressionState->FinishedRunsCount;
  if (isNewLevel && RunSetup->IsStoryMode()) {
    best.MaxAscensionBeaten = RunSetup->DifficultyAscensionLevel;
    best.MaxRoomReached = 0;
  }
}

void RunManager::LeaveRunCleanup() {
  EnemyStatuses.clear();
  PlayerFighter().Halt();
  Managers::Progression->Guild->RestoreCharacter();
  Managers::PooledEntities->ClearAllEntities();
  PlayerFighter().Statuses->RemoveAllStatuses();
  _state = game::CurrentRunState::None;
  CurrentRoomStartTime.reset();
  Managers::SoundManager->SetMusicIntensity(false);
}

const RunSetupController* RunManager::CurrentRun() const {
  return CurrentRunState() == CurrentRunState::None ? nullptr : RunSetup.get();
}

}  // namespace game
