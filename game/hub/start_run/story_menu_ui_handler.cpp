#include "game/hub/start_run/story_menu_ui_handler.h"

#include <algorithm>

#include "engine/animation/tween.h"
#include "engine/errors.h"
#include "engine/template.h"
#include "engine/world.h"
#include "game/app/cheat_manager.h"
#include "game/core/managers.h"
#include "game/core/settings_manager.h"
#include "game/core/time/coroutine_utils.h"
#include "game/hub/start_run/next_mission_ui_handler.h"
#include "game/hub/start_run/start_soon.h"
#include "game/hub/start_run/story_menu_parts.h"
#include "game/live/modes/story_mode_config.h"
#include "game/live/modes/story_mode_controller.h"
#include "game/player/player_inputs_manager.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/progression/unlockable_mechanic_config.h"
#include "game/run/run_manager.h"
#include "game/run_screens/run_modifier_list_ui_handler.h"
#include "game/story/cutscenes/cutscenes_manager.h"
#include "game/ui/controls/held_steps.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_view.h"
#include "game/ui/framework/lui_views_controller.h"
#include "game/ui/widgets/lui_button.h"
#include "game/ui/widgets/lui_centering_scroll_view.h"
#include "game/ui/widgets/lui_toggle.h"
#include "game/ui/widgets/ui_utils.h"

namespace game {

using namespace engine;
using UiUtils::SetShown;

REGISTER_TYPE(StoryMenuUiHandler);

namespace {

constexpr Color BackgroundColor{0.45f, 0.45f, 0.45f, 1};

StoryModeController& Story() { return *Managers::Progression->StoryMode; }

std::string WithChapter(const LocalizedText& text, const StoryModeChapterController& chapter) {
  return text.Text({{"chapterId", std::to_string(chapter.Config->Index + 1)}});
}

void Clear(SceneObject& parent) {
  auto children = parent.Children();
  for (auto& child : children) Destroy(*child);
}

}  // namespace

// Its life.

void StoryMenuUiHandler::OnCreated() {
  for (auto* digit : _chapterDifficultyParent->FindAll<Image>()) _corruptedNumberImages.emplace_back(digit);
  MakeActIcons();
  MakeChapterBodies();
  _steps = &Get<HeldSteps>();
  _steps->Step = [menu = Ref(this)](int direction) { return menu->StepTo(direction); };
  _centeringScrollView->DragBegun += {this, &StoryMenuUiHandler::OnDragStarted};
  _centeringScrollView->DragEnded += {this, &StoryMenuUiHandler::OnDragEnded};
  RefreshModeState(SettingsManager::GetCurrentStoryMenuMode());
  _toggle->OnValueChanged += {this, &StoryMenuUiHandler::OnToggleUpdated};
}

void StoryMenuUiHandler::OnEnabled() {
  RefreshModeState(SettingsManager::GetCurrentStoryMenuMode());
  RefreshAvailableChapters();
  SelectDefaultButton();
  Managers::GlobalUi->RegisterSelectDefaultButtonOverride(*this,
                                                          {this, &StoryMenuUiHandler::SelectDefaultButton});
}

void StoryMenuUiHandler::OnDisabled() {
  Managers::GlobalUi->UnregisterSelectDefaultButtonOverride({this, &StoryMenuUiHandler::SelectDefaultButton});
}

void StoryMenuUiHandler::SelectDefaultButton() { _defaultSelectedButton->Select(); }

// What the story consists of.

void StoryMenuUiHandler::MakeActIcons() {
  const auto& acts = Story().Config->Acts;
  Clear(*_chapterIconsParent);
  auto icons = UiUtils::EnsureChildrenElementsAmountWithSeparator<StoryModeActIconUiHandler>(
      *_chapterIconsParent, _chapterIcon, _chapterIconsSeparator, static_cast<int>(acts.size()));
  for (size_t i = 0; i < icons.size(); ++i) icons[i]->Initialize(acts[i], {});
  _actIcons.assign(icons.begin(), icons.end());
}

// Three chapters lead through one part of the act's map each, the last one through all of it.
void StoryMenuUiHandler::MakeChapterBodies() {
  Clear(*_chapterBodyParent);
  auto make = [this](const Template& body) {
    return Instantiate(*body.Load(), &*_chapterBodyParent).Find<StoryModeChapterBodyUiHandler>();
  };
  for (const auto& act : Story().Config->Acts) {
    const auto &maps = act->ActMapPreviews, &normal = act->ActMapFramesNormal,
               &nightmare = act->ActMapFramesNightmare;
    int part = 0;
    for (const auto* body : {&_firstPartBody, &_secondPartBody, &_thirdPartBody}) {
      _chapterBodies.emplace_back(make(*body));
      _chapterBodies.back()->Initialize({maps.at(part)}, {normal.at(part)}, {nightmare.at(part)});
      ++part;
    }
    _chapterBodies.emplace_back(make(_wholeMapBody));
    _chapterBodies.back()->Initialize(maps, normal, nightmare);
  }
  _comingSoon = make(_comingSoonBody);
  _comingSoon->UpdateState(false, false);
}

const StoryModeChapters& StoryMenuUiHandler::Chapters() const {
  switch (_currentDifficulty) {
    case StoryDifficultyMode::Normal:
      return Story().Chapters;
    case StoryDifficultyMode::Nightmare:
      return Story().NightmareChapters;
  }
  throw ArgumentOutOfRange("_currentDifficulty", _currentDifficulty);
}

Ref<StoryModeActConfig> StoryMenuUiHandler::ActOf(const Chapter& chapter) const {
  return Story().GetActForChapter(*chapter, _currentDifficulty);
}

// The difficulty.

void StoryMenuUiHandler::RefreshModeState(StoryDifficultyMode mode) {
  const auto& nightmare = *Story().Config->NightmareModeUmc;
  if (mode == StoryDifficultyMode::Nightmare && !nightmare.IsUnlocked()) mode = StoryDifficultyMode::Normal;
  bool isNightmare = mode == StoryDifficultyMode::Nightmare;
  _currentDifficulty = mode;
  SettingsManager::SetCurrentStoryMenuMode(mode);
  _toggle->InitializeToggleState(isNightmare);  // it may have asked for what is still locked
  _nightmareObjective->Text = nightmare.ObjectiveDescription();
  SetShown(_nightmareObjective, !nightmare.IsUnlocked());

  for (auto& body : _chapterBodies) body->SetMode(mode);
  _comingSoon->SetMode(mode);
  for (size_t i = 0; i < _actIcons.size(); ++i)
    _actIcons[i]->SetLocked(!Story().IsActUnlocked(*Story().Config->Acts[i], mode));
  SetShown(_runModifiersParent, isNightmare);
  SelectDefaultButton();
}

void StoryMenuUiHandler::OnToggleUpdated(bool isOn) {
  _steps->Stop();
  auto mode = isOn ? StoryDifficultyMode::Nightmare : StoryDifficultyMode::Normal;
  CoroutineUtils::Instance()->StartRoutine(SwitchDifficulty(this, mode));
}

// Behind a curtain, which comes up again whatever happens to the menu.
Routine StoryMenuUiHandler::SwitchDifficulty(Ref<StoryMenuUiHandler> menu, StoryDifficultyMode mode) {
  constexpr double Curtain = 0.33;
  InputsHold rest(UiInputsState::NoInputs);
  Managers::GlobalUi->FadeToBlack();
  co_await RealSeconds(Curtain);
  if (menu)
    Guarded(menu.Get(), "another difficulty", [&] {
      menu->RefreshModeState(mode);
      menu->RefreshAvailableChapters();
    });
  Managers::GlobalUi->FadeFromBlack();
  co_await RealSeconds(Curtain);
}

// The chapters.

void StoryMenuUiHandler::RefreshAvailableChapters() {
  _currentlySelectedChapter = nullptr;
  for (const auto& chapter : Chapters()) {
    _chapterBodies.at(chapter->Config->Index)->UpdateState(chapter->IsUnlocked(), chapter->IsCompleted());
    bool isLater =
        !_currentlySelectedChapter || chapter->Config->Index > _currentlySelectedChapter->Config->Index;
    if (chapter->IsUnlocked() && isLater) _currentlySelectedChapter = chapter;
  }
  if (!_currentlySelectedChapter) throw OperationInvalid("no chapter of this difficulty is open");
  _centeringScrollView->InitializeScrollPosition(_currentlySelectedChapter->Config->Index);
  ShowBackground();
  RefreshSelectedChapterUi();
  RefreshMissionUi();
}

void StoryMenuUiHandler::ShowBackground() {
  _chapterBackground->Sprite = ActOf(_currentlySelectedChapter)->ActSplashArt.Load();
  _chapterBackground->Color = BackgroundColor;
}

void StoryMenuUiHandler::RefreshSelectedChapterUi() {
  const auto& chapter = *_currentlySelectedChapter;
  const auto& run = *chapter.Config->RunComponentsConfig.Specifics();
  bool isNightmare = _currentDifficulty == StoryDifficultyMode::Nightmare;
  bool isUnlocked = chapter.IsUnlocked();
  _isComingSoonShown = false;
  _actChapterText->Text = WithChapter(_actChapterLocalizedString, chapter);
  _chapterName->Text = run.Name();
  _chapterDescription->Text =
      isUnlocked ? run.Description() : chapter.Config->ChapterUnlockedUmc->ObjectiveDescription();
  _nightmareTitle->SetActive(isNightmare);
  Managers::GlobalUi->FillWithCorruptedNumbers(chapter.Config->DifficultyAscensionLevel() + 1,
                                               _corruptedNumberImages);
  int act = ActOf(_currentlySelectedChapter)->ActId;
  for (size_t i = 0; i < _actIcons.size(); ++i) _actIcons[i]->SetSelected(static_cast<int>(i) == act);
  _startRunButton->SetUsable(isUnlocked);
  if (isUnlocked) SelectDefaultButton();
  if (isNightmare) _runModifiersParent->Initialize(run.RunModifiers(), run.AdditionalRandomModifiersAmount());
  RefreshSteps();
}

void StoryMenuUiHandler::RefreshSteps() {
  int index = _currentlySelectedChapter->Config->Index;
  _previousChapterButton->SetUsable(index > 0 || _isComingSoonShown);
  _nextChapterButton->SetUsable(index < LastIndex() && !_isComingSoonShown);
}

// Scrolling.

void StoryMenuUiHandler::OnDragStarted() {
  StopRoutine(_snap);
  KillTweens(*_chapterBackground);
  ShowBackground();
}

void StoryMenuUiHandler::OnDragEnded(int index) {
  if (index <= LastIndex()) {
    const auto& chapter = Chapters()[index];
    bool isNewAct = ActOf(chapter)->ActId != ActOf(_currentlySelectedChapter)->ActId;
    _snap = StartRoutine(ShowChapterInfo(chapter, isNewAct));
    return;
  }
  _isComingSoonShown = true;
  _actChapterText->Text = _chapterComingSoonLocalizedString.Text();
  _chapterName->Text = _chapterDescription->Text = "";
  _nightmareTitle->SetActive(false);
  _startRunButton->SetUsable(false);
  RefreshSteps();
}

Routine StoryMenuUiHandler::ShowChapterInfo(Chapter chapter, bool isNewAct) {
  constexpr float Fade = 0.15f;
  _currentlySelectedChapter = chapter;
  RefreshSelectedChapterUi();
  if (!isNewAct) co_return;
  TweenTo(*_chapterBackground, &Image::Color, Color{0, 0, 0, 1}, Fade);
  co_await Seconds(Fade);
  _chapterBackground->Sprite = ActOf(chapter)->ActSplashArt.Load();
  TweenTo(*_chapterBackground, &Image::Color, BackgroundColor, Fade);
  co_await Seconds(Fade);
}

// What comes soon can only be looked at: one gets there with a finger.
bool StoryMenuUiHandler::StepTo(int direction) {
  int current = _isComingSoonShown ? LastIndex() + 1 : _currentlySelectedChapter->Config->Index;
  int target = std::clamp(current + direction, 0, LastIndex());
  if ((target - current) * direction <= 0) return false;
  OnDragStarted();
  _centeringScrollView->CenterOnIndex(target, true);
  OnDragEnded(target);
  return direction < 0 ? target > 0 : target < LastIndex();
}

// Whoever came to the arrow with keys stays there: the next press must not begin a run.
void StoryMenuUiHandler::MoveToAdjacentChapter(int direction) {
  auto& arrow = direction < 0 ? _previousChapterButton : _nextChapterButton;
  bool wasSelected = arrow->Button()->IsSelected();
  StepTo(direction);
  if (wasSelected && arrow->Interactable()) arrow->Button()->Select();
}

void StoryMenuUiHandler::RefreshMissionUi() {
  const auto& caption = _currentDifficulty == StoryDifficultyMode::Nightmare
                            ? _missionNightmareLocalizedString
                            : _missionChapterLocalizedString;
  std::vector<NextMissionUiHandler::Entry> missions;
  for (const auto& chapter : Chapters())
    for (const auto& mission : chapter->RewardMissions)
      missions.push_back({mission, WithChapter(caption, *chapter)});
  _mission->Initialize(std::move(missions), fmt::format("story-{}", NameOf(_currentDifficulty)));
}

// The run.

void StoryMenuUiHandler::OnStartButtonClicked() {
  if (IsViewStillComing(Owner()) || !_currentlySelectedChapter->IsUnlocked()) return;
  _steps->Stop();
  _chapterToStart = _currentlySelectedChapter;  // the map may still glide on
  CoroutineUtils::Instance()->StartRoutine(StartSoon(Ref(this), &StoryMenuUiHandler::StartRun));
}

void StoryMenuUiHandler::StartRun() {
  auto start = [chapter = _chapterToStart->Config] {
    Managers::Run->StartRun(chapter->RunComponentsConfig,
                            {.DifficultyAscensionLevel = chapter->DifficultyAscensionLevel(),
                             .RewardsAscensionLevel = chapter->RewardsAscensionLevel()});
  };
  const auto& intro = _chapterToStart->Config->IntroCutscene;
  if (!intro || !Managers::Cutscenes || Managers::Progression->Inventory->HasWatchedCutscene(*intro))
    return start();
  Managers::GlobalUi->CurrentSceneController()->CloseAllViews();
  Managers::Cutscenes->PlayCutscene(intro, start);
}

void StoryMenuUiHandler::SimulateFailedRun(int completionPercentage) {
  if (!Managers::CheatManager) return;
  const auto& chapter = *_currentlySelectedChapter->Config;
  Managers::CheatManager->SimulateFailedRun(chapter.RunComponentsConfig, chapter.DifficultyAscensionLevel(),
                                            completionPercentage);
  RefreshModeState(SettingsManager::GetCurrentStoryMenuMode());
  RefreshAvailableChapters();
}

void StoryMenuUiHandler::SimulateRunVictory() {
  if (!Managers::CheatManager) return;
  const auto& chapter = *_currentlySelectedChapter->Config;
  Managers::CheatManager->SimulateCompletedRun(chapter.RunComponentsConfig,
                                               chapter.DifficultyAscensionLevel());
  RefreshModeState(SettingsManager::GetCurrentStoryMenuMode());
  RefreshAvailableChapters();
}

}  // namespace game
