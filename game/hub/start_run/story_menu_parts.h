#pragma once

#include <functional>
#include <vector>

#include "engine/assets.h"
#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "game/core/engine_types.h"
#include "game/core/terms/settings.h"

namespace game {

class StoryModeActConfig;

// A chapter on the map of its act: the part that it leads through, or all of it.
class StoryModeChapterBodyUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _chapterImages, _chapterFrames, _chapterNightmareMode, _chapterNormalMode,
           _lockedParents, _clearedParents)
  using Sprites = std::vector<engine::AssetRef<engine::Sprite>>;

  // An image shows the sprite that stands at its place in the list.
  void Initialize(const Sprites& maps, const Sprites& normalFrames, const Sprites& nightmareFrames);
  void UpdateState(bool isUnlocked, bool isCleared);
  void SetMode(StoryDifficultyMode mode);

 private:
  struct ChapterImage {
    AUTHORED(engine::None, _image, _id)
    Ref<engine::Image> _image;
    int _id = 0;
  };
  struct ChapterFrame {
    AUTHORED(engine::None, _image, _id, _nightmare)
    Ref<engine::Image> _image;
    int _id = 0;
    bool _nightmare = false;
  };
  using Objects = std::vector<Ref<engine::SceneObject>>;

  std::vector<ChapterImage> _chapterImages;
  std::vector<ChapterFrame> _chapterFrames;
  Objects _chapterNightmareMode, _chapterNormalMode, _lockedParents, _clearedParents;
};

// An act in the header.
class StoryModeActIconUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _icon, _index, _selectedGraphics, _lockedGraphics)
  OPERATIONS(engine::Component, OnSelect)
  using OnActSelected = std::function<void(const Ref<StoryModeActConfig>&)>;

  void Initialize(const Ref<StoryModeActConfig>& act, OnActSelected onActSelected);
  void SetSelected(bool isSelected);
  void SetLocked(bool isLocked) { _lockedGraphics->SetActive(isLocked); }
  void OnSelect();

 private:
  Ref<engine::Image> _icon;
  Ref<engine::Label> _index;
  Ref<engine::Image> _selectedGraphics;
  Ref<engine::SceneObject> _lockedGraphics;
  Ref<StoryModeActConfig> _actEntry;
  OnActSelected _actSelectedCallback;
};

}  // namespace game
