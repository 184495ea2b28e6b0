#pragma once

#include <algorithm>
#include <limits>
#include <vector>

#include "engine/component.h"
#include "engine/event.h"
#include "engine/input/input_action.h"
#include "engine/ui/events.h"

namespace engine {

class SceneObject;

// Brings the player's input to the elements, and remembers which one is selected. A game may have several for
// its different moods: the latest one that is enabled works, and takes the selection over as TakeSelection
// says.
class Dispatcher : public Component {
 public:
  AUTHORED(Component, HearsPointers, HearsMoves, HearsSubmit, Move, Submit)

  bool HearsPointers = true, HearsMoves = true, HearsSubmit = true;
  Ref<InputAction> Move, Submit;

  const Ref<SceneObject>& Selected() const { return _selected; }
  // Tells the old and the new one, unless it is the same. What is not active can't be selected.
  void Select(SceneObject* object);
  void TakeSelection(const Dispatcher& other) {  // and tells nobody
    _selected = other._selected;
    _pastPresses = other._pastPresses;
    _showsSelection = other._showsSelection;
  }

  void IgnoreHeldMove();  // a direction that is held now goes on only when it is pressed again

  SafeAction<> SelectionMissed;  // keys are used, and nothing is selected that they could mean

  // Fingers need no mark on what is selected, keys and gamepads do.
  bool ShowsSelection() const;
  void ShowSelection() { _showsSelection = true; }
  bool IsPressed(const SceneObject& object) const;
  void PressAgain(const SceneObject& object);  // with the finger that went down there, if it still is

  // Whoever presses again and again on one spot means what he began to press, and not what took its place
  // since. This tells how long he had paused before he pressed a control that is as he found it.
  double PauseBefore(const SceneObject& control) const;
  void ChangeMeaning(const SceneObject& control);  // it does something else from now on
  void HearPress(SceneObject* control, const InputAction* key, Vec2 place = {});  // of a finger without a key

  bool IsHovered(const SceneObject& object) const { return _hovered.Id() == object.Id(); }

  void OnEnabled() override;
  void OnDisabled() override;

 private:
  friend class Ui;
  struct Press {
    PointerEvent event;
    Ref<SceneObject> pressed, clicked, dragged;
    bool isDragging = false;
  };
  struct PastPress {
    ObjectId control;
    const InputAction* key;
    Vec2 place;
    double time;
    double pause = std::numeric_limits<double>::infinity();  // since something else was there
    double PauseUntil(double now) const { return std::max(pause, now - time); }
  };

  Ref<SceneObject> _selected, _hovered;
  std::vector<Press> _presses;
  std::vector<PastPress> _pastPresses;
  bool _showsSelection = false, _isSubmitted = false;
  MoveDirection _direction = MoveDirection::None, _newDirection = MoveDirection::None;
  double _nextMove = 0, _lostSince = std::numeric_limits<double>::infinity();

  void Step();
  void StepPointers();
  void Begin(int pointer, MouseControl button, Vec2 position);
  void MoveTo(int pointer, MouseControl button, Vec2 position);
  void Release(int pointer, MouseControl button, bool isCanceled);
  void End(Press& press, bool isCanceled);
  void CancelPresses();
  Press* PressOf(int pointer, MouseControl button);

  void HearMove(const InputContext& context);
  void HearSubmit(const InputContext& context);
  void StepSelection();
  void Go(MoveDirection direction);
  void FindLostSelection();
  void AskForSelection();
  void SelectAny();
};

}  // namespace engine
