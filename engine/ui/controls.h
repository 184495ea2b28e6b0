#pragma once

#include <string>
#include <vector>

#include "engine/event.h"
#include "engine/ui/label.h"
#include "engine/ui/selectable.h"
#include "engine/ui/ui_call.h"

namespace engine {

class Button : public Selectable, public ClickListener, public SubmitListener {
 public:
  AUTHORED(Selectable, OnClick)
  OPERATIONS(Selectable, Click)

  std::vector<UiCall> OnClick;  // come first
  SafeAction<> Clicked;

  void Click();  // does nothing while it can't be used

  void OnPointerClick(PointerEvent& event) override {
    if (event.Button == MouseControl::Left) Click();
  }
  void OnSubmit() override { Click(); }
};

// On or off.
class Toggle : public Selectable, public ClickListener, public SubmitListener {
 public:
  AUTHORED(Selectable, IsOn, Mark, OnChange)

  bool IsOn = false;
  Ref<SceneObject> Mark;  // seen while it is on
  std::vector<UiCall> OnChange;
  SafeAction<bool> Changed;

  void Set(bool isOn);          // tells who listens, if it was different
  void SetSilently(bool isOn);  // tells nobody

  void OnPointerClick(PointerEvent& event) override {
    if (event.Button == MouseControl::Left) OnSubmit();
  }
  void OnSubmit() override {
    if (IsUsable()) Set(!IsOn);
  }
  void OnEnabled() override;
};

// A value between two others, or the visible part of something that scrolls.
class Slider : public Selectable, public DragListener, public MoveListener {
 public:
  AUTHORED(Selectable, Min, Max, _value, IsWhole, IsVertical, Filled, Handle, HandleShare)

  float Min = 0, Max = 1;
  bool IsWhole = false;     // only whole numbers
  bool IsVertical = false;  // from below
  Ref<LayoutRect> Filled, Handle;
  float HandleShare = 0;               // of the whole length; 0 keeps the handle's own size
  SafeAction<float> Changed, Settled;  // at each step, and once the player lets go

  float Value() const;    // within the present limits
  void Set(float value);  // tells who listens, if it was different
  void SetSilently(float value);

  void OnPointerDown(PointerEvent& event) override;
  void OnPointerUp(PointerEvent& event) override;
  void OnDragPrepared(PointerEvent& event) override { event.HasThreshold = false; }
  void OnDrag(PointerEvent& event) override { Follow(event); }
  void OnMove(MoveEvent& event) override;

 protected:
  void Arrange(int axis) override;

 private:
  float _value = 0;
  void Follow(const PointerEvent& event);
};

// One of several texts, chosen from a list that opens.
class Dropdown : public Selectable, public ClickListener, public SubmitListener {
 public:
  AUTHORED(Selectable, Options, Index, Caption, List, Item)

  std::vector<std::string> Options;
  int Index = 0;
  Ref<Label> Caption;     // shows the chosen one
  Ref<SceneObject> List;  // not active until it opens; then it lies over all else
  Ref<SceneObject> Item;  // in it, copied for each option: a button with a label
  SafeAction<int> Changed;

  void Choose(int index);  // tells who listens, also of what was shown already
  void SetSilently(int index);
  void Open();
  void Close();
  bool IsOpen() const { return static_cast<bool>(_curtain); }
  static bool CloseOpenOne();  // for who wants to go back; false when none is open

  void OnPointerClick(PointerEvent& event) override {
    if (event.Button == MouseControl::Left) OnSubmit();
  }
  void OnSubmit() override {
    if (IsUsable()) Open();
  }
  void OnEnabled() override;
  void OnDisabled() override { Close(); }

 private:
  static inline Ref<Dropdown> _openOne;
  Ref<SceneObject> _curtain;  // over the whole canvas, behind the list: a touch of it closes
  std::vector<Ref<SceneObject>> _items;
  Anchor _listAnchor;
  Vec2 _listPosition, _listSize;

  void FillList();
  void Lift(LayoutRect& list);
};

// A line that the player writes.
class TextInput : public Selectable, public ClickListener, public SubmitListener {
 public:
  AUTHORED(Selectable, Text, Longest, Shown, Hint)

  std::string Text;
  int Longest = 0;  // letters; 0 is without a limit
  Ref<Label> Shown;
  Ref<SceneObject> Hint;  // seen while there is no text
  SafeAction<const std::string&> Changed, Ended;

  void Activate();  // the keyboard of a phone comes up
  void End();
  static bool CancelOpenOne();  // for who wants to go back: the old text stays; false when none is written
  bool IsActive() const { return _isActive; }

  void OnPointerClick(PointerEvent& event) override {
    if (event.Button == MouseControl::Left) Activate();
  }
  void OnSubmit() override { _isActive ? End() : Activate(); }
  void OnUpdate() override;
  void OnDisabled() override { End(); }

 private:
  static inline Ref<TextInput> _openOne;
  bool _isActive = false;
  std::string _before;
};

}  // namespace engine
