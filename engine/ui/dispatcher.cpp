#include "engine/ui/dispatcher.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/drawing/screen.h"
#include "engine/input/input.h"
#include "engine/template.h"
#include "engine/ui/keeps_selection.h"
#include "engine/ui/selectable.h"
#include "engine/ui/ui.h"

namespace engine {

REGISTER_TYPE(Dispatcher);

namespace {
constexpr float DragThreshold = 0.018f;  // of the screen's height: thumbs are never quite still
constexpr double FirstRepeat = 0.4, NextRepeat = 0.12;
constexpr double Memory = 2;              // for presses: whoever pauses longer has seen what is there
constexpr float SpotSize = 0.06f;         // of the screen's height: no button is smaller
constexpr double PatienceWithLost = 0.4;  // a screen that opens or closes selects something by itself

template <class Listener, class Call>
void Tell(Ref<SceneObject> object, const char* what, const Call& call) {  // which may select another one
  for (size_t i = 0; object && i < object->Components().size(); ++i) {
    auto* component = object->Components()[i].get();
    if (!component->IsEnabled()) continue;
    if (auto* listener = dynamic_cast<Listener*>(component))
      Guarded(component, what, [&] { call(*listener); });
  }
}

template <class Listener>
bool Listens(const SceneObject& object) {
  return std::ranges::any_of(object.Components(), [](auto& component) {
    return component->IsActiveAndEnabled() && component->HasStarted() &&
           dynamic_cast<Listener*>(component.get());
  });
}

bool IsUsable(const Ref<SceneObject>& object) {
  auto* rect = object ? LayoutRect::Of(*object) : nullptr;
  return rect && rect->IsUsable();
}

// Nothing where the one who would listen can't be used: what lies behind stays out of reach.
template <class Listener>
Ref<SceneObject> Receiver(SceneObject* touched) {
  for (auto* object = touched; object; object = object->Parent())
    if (Listens<Listener>(*object)) return IsUsable(object) ? object : nullptr;
  return nullptr;
}

SceneObject* TopAt(Vec2 position) {
  auto& hits = Ui::Current().HitTest(position);
  return hits.empty() ? nullptr : hits.front();
}

Selectable* SelectableOf(SceneObject* touched) {
  auto* selectable = touched ? touched->FindInParents<Selectable>() : nullptr;
  return selectable && selectable->IsUsable() ? selectable : nullptr;
}

MoveDirection DirectionOf(Vec2 value) {
  if (value.SquaredLength() < 0.25f) return MoveDirection::None;
  if (std::abs(value.x) > std::abs(value.y)) return value.x < 0 ? MoveDirection::Left : MoveDirection::Right;
  return value.y < 0 ? MoveDirection::Down : MoveDirection::Up;
}
}  // namespace

void Dispatcher::OnEnabled() {
  if (!Ui::Exists()) return;
  Ui::Current().Add(*this);
  _direction =
      Move ? DirectionOf(Move->Vector()) : MoveDirection::None;  // held since before: not meant for us
  _nextMove = GameClock.realNow + FirstRepeat;
  if (std::isfinite(_lostSince)) _lostSince = GameClock.realNow;
  if (Move) Move->Changed += {this, &Dispatcher::HearMove};
  if (Submit) Submit->Changed += {this, &Dispatcher::HearSubmit};
}

void Dispatcher::OnDisabled() {
  if (Move) Move->Changed -= {this, &Dispatcher::HearMove};
  if (Submit) Submit->Changed -= {this, &Dispatcher::HearSubmit};
  _newDirection = MoveDirection::None;
  _isSubmitted = false;
  _hovered = nullptr;
  CancelPresses();
}

void Dispatcher::CancelPresses() {
  for (auto& press : std::exchange(_presses, {})) End(press, true);
}

void Dispatcher::Select(SceneObject* object) {
  if (object && !object->IsActive()) return;
  Ref<SceneObject> before = _selected;
  if (before.Id() == Ref<SceneObject>(object).Id()) return;
  _selected = object;
  Tell<SelectListener>(before, "OnDeselect", [](SelectListener& listener) { listener.OnDeselect(); });
  if (_selected.Id() != Ref<SceneObject>(object).Id()) return;  // somebody chose otherwise meanwhile
  Tell<SelectListener>(_selected, "OnSelect", [](SelectListener& listener) { listener.OnSelect(); });
}

void Dispatcher::Step() {
  if (HearsPointers) StepPointers();
  StepSelection();
}

// Pointers.

void Dispatcher::StepPointers() {
  auto& input = Input::Current();
  for (auto& touch : input.Touches()) {
    if (touch.Phase == TouchPhase::Began) Begin(touch.Id, MouseControl::Left, touch.Position);
    MoveTo(touch.Id, MouseControl::Left, touch.Position);
    if (touch.Phase >= TouchPhase::Ended)
      Release(touch.Id, MouseControl::Left, touch.Phase == TouchPhase::Canceled);
  }

  Vec2 pointer = input.Pointer();
  for (auto button : {MouseControl::Left, MouseControl::Middle, MouseControl::Right}) {
    if (input.WasPressed(button)) {
      Release(0, button, true);
      Begin(0, button, pointer);
    }
    MoveTo(0, button, pointer);
    if (!input.IsHeld(button)) Release(0, button, false);
  }
  bool hasMouse = input.Scheme() == control_scheme::KeyboardAndMouse;
  auto* top = hasMouse ? TopAt(pointer) : nullptr;
  auto* hovered = SelectableOf(top);
  _hovered = hovered ? &hovered->Owner() : nullptr;
  if (Vec2 turned = input.Wheel(); turned != Vec2())
    Tell<WheelListener>(Receiver<WheelListener>(TopAt(pointer)), "OnWheel",
                        [&](WheelListener& listener) { listener.OnWheel(turned); });
}

Dispatcher::Press* Dispatcher::PressOf(int pointer, MouseControl button) {
  for (auto& press : _presses)
    if (press.event.Pointer == pointer && press.event.Button == button) return &press;
  return nullptr;
}

void Dispatcher::Begin(int pointer, MouseControl button, Vec2 position) {
  if (!IsActiveAndEnabled()) return;  // since the last event
  auto* touched = TopAt(position);
  Press press;
  press.event = {.Pointer = pointer, .Button = button, .Position = position, .Start = position, .Delta = {}};
  press.pressed = Receiver<PressListener>(touched);
  press.clicked = Receiver<ClickListener>(touched);
  press.dragged = Receiver<DragListener>(touched);

  _showsSelection = false;
  HearPress(press.clicked.Get(), nullptr, position);
  if (auto* control = press.clicked ? press.clicked->Find<Selectable>() : nullptr;
      control && !control->IsUsable())
    press.clicked = nullptr;  // also when it lights up under the finger
  auto* selectable = SelectableOf(touched);
  bool canSelect = selectable && selectable->Navigation.Mode != NavigationMode::None;
  _presses.push_back(press);  // before anybody hears of it and ends it
  Select(canSelect ? &selectable->Owner() : nullptr);
  Tell<PressListener>(press.pressed, "OnPointerDown",
                      [&](PressListener& listener) { listener.OnPointerDown(press.event); });
  Tell<DragListener>(press.dragged, "OnDragPrepared",
                     [&](DragListener& listener) { listener.OnDragPrepared(press.event); });
  if (auto* kept = PressOf(pointer, button)) kept->event.HasThreshold = press.event.HasThreshold;
}

void Dispatcher::MoveTo(int pointer, MouseControl button, Vec2 position) {
  auto* kept = PressOf(pointer, button);
  if (!kept || kept->event.Position == position) return;
  kept->event.Delta = position - kept->event.Position;
  kept->event.Position = position;
  float threshold = kept->event.HasThreshold ? DragThreshold * Screen::CurrentSize().y : 0;
  if (!kept->isDragging && (!kept->dragged || Distance(position, kept->event.Start) < threshold)) return;

  bool begins = !std::exchange(kept->isDragging, true);
  Press press = *kept;  // the listeners may change the list
  if (begins) {
    if (press.pressed != press.dragged) {  // the drag wins
      kept->pressed = kept->clicked = nullptr;
      press.event.IsCanceled = true;
      Tell<PressListener>(press.pressed, "OnPointerUp",
                          [&](PressListener& listener) { listener.OnPointerUp(press.event); });
      press.event.IsCanceled = false;
    }
    Tell<DragListener>(press.dragged, "OnBeginDrag",
                       [&](DragListener& listener) { listener.OnBeginDrag(press.event); });
  }
  Tell<DragListener>(press.dragged, "OnDrag", [&](DragListener& listener) { listener.OnDrag(press.event); });
}

void Dispatcher::Release(int pointer, MouseControl button, bool isCanceled) {
  auto* kept = PressOf(pointer, button);
  if (!kept) return;
  Press press = *kept;
  _presses.erase(_presses.begin() + (kept - _presses.data()));
  End(press, isCanceled);
}

void Dispatcher::End(Press& press, bool isCanceled) {
  auto& event = press.event;
  std::ranges::stable_partition(  // the latest last
      _pastPresses, [&](const PastPress& past) { return past.control != press.clicked.Id(); });
  bool isClick = !isCanceled && press.clicked && IsUsable(press.clicked) &&
                 Receiver<ClickListener>(TopAt(event.Position)) == press.clicked;
  event.IsCanceled = isCanceled || !IsUsable(press.pressed);
  Tell<PressListener>(press.pressed, "OnPointerUp",
                      [&](PressListener& listener) { listener.OnPointerUp(event); });
  if (isClick)
    Tell<ClickListener>(press.clicked, "OnPointerClick",
                        [&](ClickListener& listener) { listener.OnPointerClick(event); });
  if (press.isDragging)
    Tell<DragListener>(press.dragged, "OnEndDrag",
                       [&](DragListener& listener) { listener.OnEndDrag(event); });
}

bool Dispatcher::IsPressed(const SceneObject& object) const {
  return std::ranges::any_of(_presses, [&](const Press& press) { return press.pressed.Id() == object.Id(); });
}

void Dispatcher::PressAgain(const SceneObject& object) {
  for (const auto& touch : Input::Current().Touches()) {
    if (!HearsPointers || touch.Phase >= TouchPhase::Ended) continue;
    if (!LayoutRect::Of(object)->ContainsOnScreen(touch.Start)) continue;
    if (Receiver<PressListener>(TopAt(touch.Start)).Id() != object.Id()) continue;
    Release(touch.Id, MouseControl::Left, true);
    Begin(touch.Id, MouseControl::Left, touch.Start);
    return MoveTo(touch.Id, MouseControl::Left, touch.Position);
  }
}

double Dispatcher::PauseBefore(const SceneObject& control) const {
  double pause = std::numeric_limits<double>::infinity();
  for (const auto& past : _pastPresses)
    if (past.control == control.Id()) pause = std::min(pause, past.PauseUntil(GameClock.realNow));
  return pause;
}

void Dispatcher::ChangeMeaning(const SceneObject& control) {
  auto isOnIt = [&](const PastPress& past) { return past.control == control.Id(); };
  if (_pastPresses.empty() || !isOnIt(_pastPresses.back()))  // he has turned elsewhere
    std::erase_if(_pastPresses, isOnIt);
  for (auto& past : _pastPresses)
    if (isOnIt(past)) past.time = GameClock.realNow, past.pause = 0;
}

void Dispatcher::HearPress(SceneObject* control, const InputAction* key, Vec2 place) {
  double now = GameClock.realNow;
  std::erase_if(_pastPresses, [&](const PastPress& past) { return now > past.time + Memory; });
  PastPress press{control ? control->Id() : ObjectId(), key, place, now};
  bool isSlip = false;  // or nothing is there yet: what he began goes on
  for (auto& past : _pastPresses) {
    if (past.key != key) continue;
    bool isNear = Distance(past.place, place) < SpotSize * Screen::CurrentSize().y;
    if (!control && isNear)
      isSlip = true, past.time = now;
    else if (past.control == press.control)
      press.pause = std::min(press.pause, past.PauseUntil(now));
    else if ((isNear && (key || past.control != ObjectId())) ||
             Receiver<ClickListener>(TopAt(past.place)) == control)
      press.pause = std::min(press.pause, now - past.time);
  }
  if (!isSlip) _pastPresses.push_back(press);
}

// The selection.

bool Dispatcher::ShowsSelection() const {
  return _showsSelection || Input::Current().Scheme() == control_scheme::Gamepad;
}

void Dispatcher::HearMove(const InputContext& context) {
  auto direction = HearsMoves ? DirectionOf(context.Action.Vector()) : MoveDirection::None;
  if (std::exchange(_direction, direction) == direction || direction == MoveDirection::None) return;
  _newDirection = direction;
  _nextMove = GameClock.realNow + FirstRepeat;
}

void Dispatcher::IgnoreHeldMove() {
  _newDirection = MoveDirection::None;
  _nextMove = std::numeric_limits<double>::infinity();
}

void Dispatcher::HearSubmit(const InputContext& context) {
  if (HearsSubmit && context.Phase == InputPhase::Performed) _isSubmitted = true;
}

void Dispatcher::StepSelection() {
  if (_direction != MoveDirection::None && GameClock.realNow >= _nextMove) {
    _newDirection = _direction;
    _nextMove = GameClock.realNow + NextRepeat;
  }
  if (auto direction = std::exchange(_newDirection, MoveDirection::None); direction != MoveDirection::None)
    Go(direction);
  FindLostSelection();
  if (!std::exchange(_isSubmitted, false)) return;
  _showsSelection = true;
  HearPress(_selected.Get(), Submit.Get());
  if (IsUsable(_selected))
    Tell<SubmitListener>(_selected, "OnSubmit", [](SubmitListener& listener) { listener.OnSubmit(); });
  else
    AskForSelection();
}

// Who plays with keys must see where he is, also when that was taken away.
void Dispatcher::FindLostSelection() {
  if (IsUsable(_selected)) {
    _lostSince = GameClock.realNow;
  } else if (GameClock.realNow > _lostSince + PatienceWithLost) {
    _lostSince = std::numeric_limits<double>::infinity();  // once
    if (HearsMoves && ShowsSelection()) SelectAny();
  }
}

void Dispatcher::AskForSelection() {
  auto* panel = _selected ? _selected->FindInParents<KeepsSelection>() : nullptr;
  if (auto* place = panel ? panel->RestingPlace() : nullptr; place && place->IsUsable())
    return Select(&place->Owner());
  Guarded(this, "SelectionMissed", [this] { SelectionMissed.Invoke(); });
}

void Dispatcher::Go(MoveDirection direction) {
  _showsSelection = true;
  std::erase_if(_pastPresses, [](const PastPress& past) { return past.key; });
  if (!IsUsable(_selected)) return SelectAny();
  MoveEvent event{direction};
  Tell<MoveListener>(_selected, "OnMove", [&](MoveListener& listener) { listener.OnMove(event); });
  auto* selectable = _selected ? _selected->Find<Selectable>() : nullptr;
  if (event.IsUsed || !selectable) return;
  if (auto* neighbour = selectable->Neighbour(direction)) neighbour->Select();
}

// The first control of what lies in front, unless somebody knows better.
void Dispatcher::SelectAny() {
  AskForSelection();
  if (IsUsable(_selected)) return;
  Selectable* found = nullptr;
  const UiCanvas* canvas = nullptr;
  for (auto& shown : Ui::Current().Look()) {
    auto* selectable = shown.Element->Find<Selectable>();
    if (!selectable || selectable->Navigation.Mode == NavigationMode::None || !selectable->IsUsable())
      continue;
    if (std::exchange(canvas, &shown.Element->Canvas()) != canvas) found = selectable;
  }
  if (found) found->Select();
}

}  // namespace engine
