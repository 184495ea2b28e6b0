#include "game/hub/start_run/story_menu_parts.h"

#include "engine/template.h"
#include "game/live/modes/story_mode_config.h"

namespace game {

using namespace engine;

REGISTER_TYPE(StoryModeChapterBodyUiHandler);
REGISTER_TYPE(StoryModeActIconUiHandler);

namespace {

void Show(Image& image, const StoryModeChapterBodyUiHandler::Sprites& sprites, int id) {
  bool hasSprite = id >= 0 && id < static_cast<int>(sprites.size());
  image.Owner().SetActive(hasSprite);
  if (hasSprite) image.Sprite = sprites[id].Load();
}

void SetActive(const std::vector<Ref<SceneObject>>& objects, bool isActive) {
  for (const auto& object : objects) object->SetActive(isActive);
}

}  // namespace

void StoryModeChapterBodyUiHandler::Initialize(const Sprites& maps, const Sprites& normalFrames,
                                               const Sprites& nightmareFrames) {
  for (auto& image : _chapterImages) Show(*image._image, maps, image._id);
  for (auto& frame : _chapterFrames)
    Show(*frame._image, frame._nightmare ? nightmareFrames : normalFrames, frame._id);
  SetActive(_lockedParents, false);
  SetActive(_clearedParents, false);
}

void StoryModeChapterBodyUiHandler::UpdateState(bool isUnlocked, bool isCleared) {
  SetActive(_lockedParents, !isUnlocked);
  SetActive(_clearedParents, isCleared);
}

void StoryModeChapterBodyUiHandler::SetMode(StoryDifficultyMode mode) {
  SetActive(_chapterNightmareMode, mode == StoryDifficultyMode::Nightmare);
  SetActive(_chapterNormalMode, mode == StoryDifficultyMode::Normal);
}

void StoryModeActIconUiHandler::Initialize(const Ref<StoryModeActConfig>& act, OnActSelected onActSelected) {
  _actEntry = act;
  _actSelectedCallback = std::move(onActSelected);
  _icon->Sprite = act->ActIcon;
  _index->Text = std::to_string(act->ActId + 1);
}

void StoryModeActIconUiHandler::SetSelected(bool isSelected) {
  constexpr Color Lit{1, 1, 1, 1}, Dim{0.33f, 0.33f, 0.33f, 1};
  _icon->Color = _selectedGraphics->Color = isSelected ? Lit : Dim;
}

void StoryModeActIconUiHandler::OnSelect() {
  if (_actSelectedCallback) _actSelectedCallback(_actEntry);
}

}  // namespace game
