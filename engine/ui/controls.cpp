#include "engine/ui/controls.h"

#include <algorithm>
#include <cmath>

#include "engine/input/input.h"
#include "engine/template.h"
#include "engine/ui/ui.h"
#include "engine/ui/ui_canvas.h"

namespace engine {

REGISTER_TYPE(Button);
REGISTER_TYPE(Toggle);
REGISTER_TYPE(Slider);
REGISTER_TYPE(Dropdown);
REGISTER_TYPE(TextInput);

void Button::Click() {
  if (!IsUsable()) return;
  RunAll(OnClick, Owner());
  Clicked.Invoke();
}

// Toggle.

void Toggle::OnEnabled() {
  Selectable::OnEnabled();
  SetSilently(IsOn);
}

void Toggle::SetSilently(bool isOn) {
  IsOn = isOn;
  if (Mark) Mark->SetActive(isOn);
}

void Toggle::Set(bool isOn) {
  if (isOn == IsOn) return;
  SetSilently(isOn);
  RunAll(OnChange, Owner());
  Changed.Invoke(isOn);
}

// Slider.

float Slider::Value() const {
  float value = std::clamp(_value, std::min(Min, Max), std::max(Min, Max));
  return IsWhole ? std::nearbyint(value) : value;
}

void Slider::SetSilently(float value) {
  _value = value;
  _value = Value();
}

void Slider::Set(float value) {
  float before = Value();
  SetSilently(value);
  if (Value() != before) Changed.Invoke(Value());
}

void Slider::OnPointerDown(PointerEvent& event) {
  if (event.Button == MouseControl::Left) Follow(event);
}

void Slider::OnPointerUp(PointerEvent& event) {
  if (event.Button == MouseControl::Left) Settled.Invoke(Value());
}

// The middle of the handle comes under the finger.
void Slider::Follow(const PointerEvent& event) {
  if (!IsUsable()) return;
  auto* track = Handle ? Handle->Parent() : &OwnRect();
  Rect area = track->Area();
  Vec2 handle = HandleShare > 0 ? area.Size() * HandleShare : Vec2();
  Vec2 part =
      (track->FromScreen(event.Position) - area.min - handle / 2) / engine::Max(area.Size() - handle, {1, 1});
  Set(Lerp(Min, Max, std::clamp(IsVertical ? part.y : part.x, 0.f, 1.f)));
}

void Slider::OnMove(MoveEvent& event) {
  auto [back, forth] = IsVertical ? std::pair(MoveDirection::Down, MoveDirection::Up)
                                  : std::pair(MoveDirection::Left, MoveDirection::Right);
  if (event.IsUsed || !IsUsable() || (event.Direction != back && event.Direction != forth)) return;
  event.IsUsed = true;
  float step = IsWhole ? std::max(1.f, std::round((Max - Min) / 20)) : (Max - Min) / 20;
  Set(Value() + (event.Direction == forth ? step : -step));
  Settled.Invoke(Value());
}

void Slider::Arrange(int axis) {
  Selectable::Arrange(axis);
  if (axis != 0) return;
  float part = Max == Min ? 0 : (Value() - Min) / (Max - Min);
  auto along = IsVertical ? &Vec2::y : &Vec2::x;
  if (Filled) Filled->Anchor.Max.*along = part;
  if (!Handle) return;
  Handle->Anchor.Min.*along = part * (1 - HandleShare);
  Handle->Anchor.Max.*along = part * (1 - HandleShare) + HandleShare;
}

// Dropdown.

void Dropdown::OnEnabled() {
  Selectable::OnEnabled();
  SetSilently(Index);
}

void Dropdown::SetSilently(int index) {
  Index = std::clamp(index, 0, std::max(0, static_cast<int>(Options.size()) - 1));
  if (Caption) Caption->Text = Options.empty() ? "" : Options[Index];
}

void Dropdown::Choose(int index) {
  SetSilently(index);
  Changed.Invoke(Index);
}

void Dropdown::Open() {
  if (IsOpen() || !List || !Item || Options.empty()) return;
  List->SetActive(true);
  FillList();
  Ui::Current().Layout();

  auto& canvas = OwnRect().Canvas();
  auto& curtain = canvas.Owner().AddChild("curtain");
  curtain.Add<LayoutRect>().Anchor = {{0, 0}, {1, 1}};
  curtain.Add<Image>().Color.a = 0;
  auto& closing = curtain.Add<Button>();
  closing.Navigation.Mode = NavigationMode::None;
  closing.Clicked += {this, &Dropdown::Close};
  _curtain = &curtain;
  _openOne = this;
  Lift(*LayoutRect::Of(*List));
}

void Dropdown::FillList() {
  Item->SetActive(false);
  Button* above = nullptr;
  for (int i = 0; i < static_cast<int>(Options.size()); ++i) {
    auto& item = Instantiate(*Item, Item->Parent());
    _items.push_back(&item);
    item.SetActive(true);
    if (auto* label = item.FindInChildren<Label>()) label->Text = Options[i];
    auto* button = item.FindInChildren<Button>();
    if (!button) continue;
    button->Clicked += {this, [this, i] {
                          Close();
                          Choose(i);
                        }};
    // Keys stay among the options: they would change what lies behind the list.
    button->Navigation = {};
    button->Navigation.Mode = NavigationMode::Explicit;
    button->Navigation.Up = above;
    if (above) above->Navigation.Down = button;
    above = button;
    if (i == Index) button->Select();
  }
}

// Over everything else on the canvas, and not beyond its edges.
void Dropdown::Lift(LayoutRect& list) {
  _listAnchor = list.Anchor;
  _listPosition = list.Position;
  _listSize = list.Size;
  list.Size = list.CurrentSize();
  list.Anchor.Min = list.Anchor.Max = {0.5f, 0.5f};
  list.Owner().SetParent(_curtain.Get(), Keep::WorldPlace);
  auto& canvas = *LayoutRect::Of(list.Canvas().Owner());
  Rect area = list.AreaIn(canvas), room = canvas.Area();
  Vec2 inside = Max(room.min - area.min, {}) + Min(room.max - area.max, {});
  list.Owner().SetLocalPosition(list.Owner().LocalPosition() + inside);
}

bool Dropdown::CloseOpenOne() {
  if (!_openOne || !_openOne->IsOpen()) return false;
  _openOne->Close();
  return true;
}

void Dropdown::Close() {
  if (!IsOpen()) return;
  auto& list = *LayoutRect::Of(*List);
  List->SetActive(false);
  List->SetParent(&Owner());
  list.Anchor = _listAnchor;
  list.Position = _listPosition;
  list.Size = _listSize;
  for (auto& item : std::exchange(_items, {}))
    if (item) Destroy(*item);
  Destroy(*_curtain);
  _curtain = nullptr;
  if (IsUsable()) Select();
}

// Text input.

void TextInput::Activate() {
  if (!IsUsable() || std::exchange(_isActive, true)) return;
  _openOne = this;
  _before = Text;
  Input::Current().SetWriting(true);
}

void TextInput::End() {
  if (!std::exchange(_isActive, false)) return;
  Input::Current().SetWriting(false);
  Ended.Invoke(Text);
}

bool TextInput::CancelOpenOne() {
  if (!_openOne || !_openOne->IsActive()) return false;
  _openOne->Text = _openOne->_before;
  _openOne->End();
  return true;
}

void TextInput::OnUpdate() {
  if (_isActive) {
    if (!IsSelected()) End();
    std::string before = Text;
    std::string_view written = Input::Current().Written();
    while (!written.empty() && _isActive) {
      size_t begin = written.data() - Input::Current().Written().data();
      char32_t letter = TakeLetter(written);
      size_t end = Input::Current().Written().size() - written.size();
      auto isInside = [](char byte) { return (byte & 0xC0) == 0x80; };  // of a letter of several bytes
      if (letter == U'\b') {
        while (!Text.empty() && isInside(Text.back())) Text.pop_back();
        if (!Text.empty()) Text.pop_back();
      } else if (letter == U'\n') {
        End();
      } else if (letter == U'\x1b') {
        CancelOpenOne();
      } else if (Longest == 0 || Text.size() - std::ranges::count_if(Text, isInside) < size_t(Longest)) {
        Text += Input::Current().Written().substr(begin, end - begin);
      }
    }
    if (Text != before) Changed.Invoke(Text);
  }
  bool showsPen = _isActive && std::fmod(GameClock.realNow, 1) < 0.6;
  if (Shown) Shown->Text = Text + (showsPen ? "_" : "");
  if (Hint) Hint->SetActive(Text.empty() && !_isActive);
}

}  // namespace engine
