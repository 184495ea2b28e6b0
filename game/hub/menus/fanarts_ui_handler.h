#pragma once

#include "engine/ui/image.h"
#include "engine/ui/label.h"
#include "game/hub/fanarts_manager.h"

namespace game {

// The gallery: one picture at a time, and who drew it.
class FanartsUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _picture, _artistName, _artistLinkButton, _leftArrow, _rightArrow, _loader,
           _errorMessage)
  OPERATIONS(engine::Component, OnNextImage, OnPreviousImage, OnOpenArtistPage)

  Routine ShowCurrentFanart();
  void OnNextImage() { Step(Next); }
  void OnPreviousImage() { Step(Previous); }
  void OnOpenArtistPage();

  void OnEnabled() override { Show(); }

 private:
  Ref<engine::Image> _picture;
  Ref<engine::Label> _artistName;
  Ref<engine::SceneObject> _artistLinkButton, _leftArrow, _rightArrow, _loader, _errorMessage;

  enum Direction { Previous = -1, Next = 1 };
  int _currentIndex = 0;
  Direction _direction = Next;
  engine::RoutineHandle _showing;

  void Step(Direction direction);
  void Show();
  void ShowArrows(bool isShown);
  engine::Vec2 RoomForPicture() const;
  void FitPicture(const Ref<engine::Sprite>& sprite);
};

}  // namespace game
