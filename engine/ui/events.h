#pragma once

#include "engine/input/control.h"
#include "engine/vec.h"

namespace engine {

// What a finger or the mouse does to elements. A component takes part in what it implements; each kind goes
// to the first object, from the touched one upwards, that has a listener for it, and there to all that
// listen.
struct PointerEvent {
  int Pointer = 0;  // the touch's id; 0 is the mouse
  MouseControl Button = MouseControl::Left;
  Vec2 Position, Start, Delta;  // in pixels of the screen
  bool IsCanceled = false;      // let go without effect: it became a drag, or the control was taken away
  bool HasThreshold = true;     // OnDragPrepared may have every move count
};

struct PressListener {
  virtual void OnPointerDown(PointerEvent&) {}
  virtual void OnPointerUp(PointerEvent&) {}  // of what it pressed, wherever the pointer is now
  virtual ~PressListener() = default;
};
struct ClickListener {
  virtual void OnPointerClick(PointerEvent&) = 0;
  virtual ~ClickListener() = default;
};
struct DragListener {
  virtual void OnDragPrepared(PointerEvent&) {}  // it went down here, and may become a drag
  virtual void OnBeginDrag(PointerEvent&) {}
  virtual void OnDrag(PointerEvent&) {}
  virtual void OnEndDrag(PointerEvent&) {}
  virtual ~DragListener() = default;
};
struct WheelListener {
  virtual void OnWheel(Vec2 turned) = 0;
  virtual ~WheelListener() = default;
};

// What keys and gamepads do to the selected element.
struct SelectListener {
  virtual void OnSelect() {}
  virtual void OnDeselect() {}
  virtual ~SelectListener() = default;
};
enum class MoveDirection { Left, Up, Right, Down, None };
struct MoveEvent {
  MoveDirection Direction;
  bool IsUsed = false;  // else the selection moves on by itself
};
struct MoveListener {
  virtual void OnMove(MoveEvent& event) = 0;
  virtual ~MoveListener() = default;
};
struct SubmitListener {
  virtual void OnSubmit() = 0;
  virtual ~SubmitListener() = default;
};

}  // namespace engine
