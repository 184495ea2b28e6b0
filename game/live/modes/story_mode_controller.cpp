#include "game/live/modes/story_mode_controller.h"

#include <algorithm>

#include "engine/errors.h"
#include "engine/template.h"
#include "game/core/collections.h"
#include "game/core/managers.h"
#include "game/core/scenes/scene_load_manager.h"
#include "game/core/terms/settings.h"
#include "game/live/modes/run_completion.h"
#include "game/live/modes/story_mode_config.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/progression/unlockable_mechanic_config.h"

namespace game {

using namespace engine;

REGISTER_TYPE(StoryModeConfig);
REGISTER_TYPE(StoryModeActConfig);
REGISTER_TYPE(StoryModeChapterConfig);

void StoryModeChapterConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  RunComponentsConfig.FindMistakes(tell);
  if (const auto& run = RunComponentsConfig.Specifics()) FindMistakesOfCompletion(*run, tell);
}

void StoryModeActConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  constexpr size_t ChaptersOnMap = 4, PartsOfMap = 3;
  if (Chapters.size() != ChaptersOnMap || NightmareChapters.size() != ChaptersOnMap)
    tell("an act has four chapters in each difficulty: one for each part of its map, and one for all of it");
  for (const auto* sprites : {&ActMapPreviews, &ActMapFramesNormal, &ActMapFramesNightmare})
    if (sprites->size() < PartsOfMap) tell("its map needs three parts, each with its frames");
}

void StoryModeConfig::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  for (const auto* chapters : {&Chapters, &NightmareChapters})
    for (size_t i = 0; i < chapters->size(); ++i)
      if ((*chapters)[i]->Index != static_cast<int>(i))
        tell((*chapters)[i]->AssetName() + " needs its place in the list as its Index");
}

namespace {
// Saves know chapters and their missions by their places. There may be more of them by now.
template <class State>
const State* At(const std::vector<State>& saved, size_t index) {
  return index < saved.size() ? &saved[index] : nullptr;
}
}  // namespace

StoryModeChapterController::StoryModeChapterController(
    Ref<StoryModeChapterConfig> config, const SerializableStoryModeChapterState* saved,
    const MissionController::OnMissionUpdated& onMissionUpdated)
    : Config(std::move(config)) {
  for (const auto& mission : Config->RewardMissions)
    RewardMissions.push_back(MakeShared<MissionController>(
        mission, saved ? At(saved->RewardMissions, RewardMissions.size()) : nullptr, onMissionUpdated));
}

SerializableStoryModeChapterState StoryModeChapterController::ToSerializable() const {
  SerializableStoryModeChapterState state;
  for (const auto& mission : RewardMissions) state.RewardMissions.push_back(mission->ToSerializable());
  return state;
}

bool StoryModeChapterController::IsUnlocked() const {
  return !Config->ChapterUnlockedUmc || Config->ChapterUnlockedUmc->IsUnlocked();
}

bool StoryModeChapterController::IsCompleted() const {
  return WasWonOnce(*Config->RunComponentsConfig.Specifics());
}

void StoryModeChapterController::HandleGameMetricEvent(GameMetricType type,
                                                       const AGameMetricSpecifications& specifications,
                                                       const GameMetricContext* context) const {
  Tell(RewardMissions, type, specifications, context);
}

void StoryModeChapterController::DevCheat_ValidateMissionsAndClaimChapterRewards() {
  for (const auto& mission : RewardMissions) mission->DevCheatValidateAndClaimRewards(false);
}
void StoryModeChapterController::DevCheat_ValidateMissionsAndSetAsClaimed() {
  for (const auto& mission : RewardMissions) mission->ForceValidateMissionAndSetAsClaimed();
}

StoryModeController::StoryModeController(const SerializableStoryModeState* saved)
    : Config(Assets::Current().Load<StoryModeConfig>("StoryModeConfig")) {
  Handler<> onMissionUpdated(this, [this] { OnStoryModeUpdated.Invoke(); });
  auto build = [&](const StoryModeChapterConfigs& configs, auto savedChapters, StoryModeChapters& chapters) {
    for (const auto& config : configs)
      chapters.push_back(MakeShared<StoryModeChapterController>(
          config, saved ? At(saved->*savedChapters, chapters.size()) : nullptr, onMissionUpdated));
  };
  build(Config->Chapters, &SerializableStoryModeState::Chapters, Chapters);
  build(Config->NightmareChapters, &SerializableStoryModeState::NightmareChapters, NightmareChapters);

  Managers::GameMetrics->RegisterMetricEventHandler({this, &StoryModeController::GameMetricsEventHandler});
  // Its pictures are seen in the hub only.
  Managers::SceneLoad->HubUnloadedCallbacks += {this, &StoryModeController::ReleaseActSplashArts};
}

void StoryModeController::Dispose() {
  Managers::GameMetrics->UnregisterMetricEventHandler({this, &StoryModeController::GameMetricsEventHandler});
}

SerializableStoryModeState StoryModeController::ToSerializable() const {
  SerializableStoryModeState state;
  for (const auto& chapter : Chapters) state.Chapters.push_back(chapter->ToSerializable());
  for (const auto& chapter : NightmareChapters) state.NightmareChapters.push_back(chapter->ToSerializable());
  return state;
}

void StoryModeController::GameMetricsEventHandler(GameMetricType type,
                                                  const AGameMetricSpecifications& specifications,
                                                  const GameMetricContext* context) {
  for (const auto* chapters : {&Chapters, &NightmareChapters})
    for (const auto& chapter : *chapters) chapter->HandleGameMetricEvent(type, specifications, context);
}

void StoryModeController::ReleaseActSplashArts() {
  for (const auto& act : Config->Acts) act->ActSplashArt.Release();
}

namespace {
template <class Story>
auto& OfMode(Story& story, StoryDifficultyMode mode) {
  switch (mode) {
    case StoryDifficultyMode::Normal:
      return story.Chapters;
    case StoryDifficultyMode::Nightmare:
      return story.NightmareChapters;
  }
  throw ArgumentOutOfRange("storyMode", mode);
}
}  // namespace

// Both difficulties of an act begin with the chapter of the same index.
bool StoryModeController::IsActUnlocked(const StoryModeActConfig& act, StoryDifficultyMode mode) const {
  const auto& chapters = OfMode(*this, mode);
  if (act.Chapters.empty()) return false;
  auto first = std::ranges::find(chapters, act.Chapters.front()->Index,
                                 [](const auto& chapter) { return chapter->Config->Index; });
  return first != chapters.end() && (*first)->IsUnlocked();
}

Ref<StoryModeActConfig> StoryModeController::GetActForChapter(const StoryModeChapterController& chapter,
                                                              StoryDifficultyMode mode) const {
  for (const auto& act : Config->Acts)
    if (Contains(OfMode(*act, mode), chapter.Config->Index, &StoryModeChapterConfig::Index)) return act;
  throw OperationInvalid("No act has the chapter " + chapter.Config->AssetName());
}

int StoryModeController::IndexOfChapter(const RunSpecificConfig& run) const {
  for (const auto* chapters : {&Config->Chapters, &Config->NightmareChapters})
    for (const auto& chapter : *chapters)
      if (*chapter->RunComponentsConfig.Specifics() == run) return chapter->Index;
  return 0;
}

namespace {
bool HasRewardsToClaim(const StoryModeChapters& chapters) {
  return std::ranges::any_of(chapters,
                             [](const auto& chapter) { return HasMissionToClaim(chapter->RewardMissions); });
}
}  // namespace

bool StoryModeController::HasStoryMissionRewardsToClaim() const { return HasRewardsToClaim(Chapters); }
bool StoryModeController::HasNightmareMissionsRewardsToClaim() const {
  return HasRewardsToClaim(NightmareChapters);
}

}  // namespace game
