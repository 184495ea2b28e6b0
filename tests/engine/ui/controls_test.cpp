// Controls as the content has them, used as players do.
#include "engine/template.h"
#include "engine/ui/scroll_view.h"
#include "tests/engine/ui/ui_fixture.h"

using namespace engine;

namespace {

class Page : public Component {
 public:
  AUTHORED(Component)
  OPERATIONS(Component, Close, OpenLink)
  static inline std::string Done;
  void Close() { Done += Name() + " closes, "; }
  void OpenLink(const std::string& link) { Done += link + ", "; }
};
REGISTER_TYPE(Page);

TEST_F(UiTest, AsksTheNearestOneAboveToDoWhatAButtonSays) {
  auto& screen = Show(R"({"name": "screen",
    "components": [{"type": "LayoutRect", "Anchor": "Fill"}, {"type": "Page"}],
    "children": [
      {"name": "panel", "components": [{"type": "LayoutRect"}, {"type": "Page"}],
       "children": [{"template": "TextButton", "with": [
         {"type": "Button", "OnClick": ["Close", ["OpenLink", "news"], "other.Close"]}]}]},
      {"name": "other", "components": [{"type": "LayoutRect"}, {"type": "Page"}]}]})");
  auto* button = screen.FindInChildren<Button>();
  button->Clicked += {&listener, [] { Page::Done += "then this"; }};
  Tap(button->Owner());
  EXPECT_EQ(Page::Done, "panel closes, news, other closes, then this");
  EXPECT_THROW(Show(R"({"template": "TextButton", "with": [{"type": "Button", "OnClick": ["Clsoe"]}]})"),
               ContentError);
}

TEST_F(UiTest, MovesSlidersUnderTheFingerAndTellsOnlyRealChanges) {
  auto& bar = Show(R"({"template": "SliderBar"})");
  auto* slider = bar.Find<Slider>();
  std::vector<float> told;
  slider->Changed += {&listener, [&](float value) { told.push_back(value); }};
  int settled = 0;
  slider->Settled += {&listener, [&](float) { ++settled; }};
  slider->Set(50);  // before it has its limits
  slider->IsWhole = true;
  slider->Min = 50, slider->Max = 100;
  EXPECT_EQ(slider->Value(), 50);
  Frame();

  auto* room = bar.ChildAt("track/room");
  auto at = [&](float part) {
    Rect area = RectOf(*room).Area();
    return RectOf(*room).ToScreen(Lerp(area.min, area.max, part));
  };
  told.clear();
  Touch(TouchPhase::Began, at(0.5f));
  Touch(TouchPhase::Moved, at(0.501f));
  Touch(TouchPhase::Moved, at(0.6f));
  Touch(TouchPhase::Moved, at(1.7f));
  EXPECT_EQ(settled, 0);
  Touch(TouchPhase::Ended, at(1.7f));
  EXPECT_EQ(settled, 1);
  EXPECT_EQ(told, (std::vector<float>{75, 80, 100}));
  slider->SetSilently(60);
  Frame();
  EXPECT_EQ(told.size(), 3u);
  EXPECT_NEAR(MiddleOf(*room->ChildAt("handle")).x, at(0.2f).x, 0.1);
}

TEST_F(UiTest, SwitchesOnAndOff) {
  auto& box = Show(R"({"template": "CheckBox"})");
  auto* toggle = box.Find<Toggle>();
  std::string told;
  toggle->Changed += {&listener, [&](bool isOn) { told += isOn ? "on " : "off "; }};
  EXPECT_FALSE(toggle->Mark->IsActive());
  Tap(box);
  EXPECT_TRUE(toggle->Mark->IsActive());
  toggle->SetSilently(false);
  toggle->Set(false);
  Tap(box);
  EXPECT_EQ(told, "on on ");
}

TEST_F(UiTest, ChoosesFromAListThatLiesOverAllElse) {
  auto& choice = Show(R"({"template": "Choice", "with": [
      {"type": "LayoutRect", "Anchor": "BottomLeft"},
      {"type": "Dropdown", "Options": ["English", "Français", "Deutsch"], "Index": 2}]})");
  auto& later = Show(R"({"template": "Panel"})");
  auto* dropdown = choice.Find<Dropdown>();
  EXPECT_EQ(dropdown->Caption->Text, "Deutsch");
  std::vector<int> told;
  dropdown->Changed += {&listener, [&](int index) { told.push_back(index); }};

  for (int round = 0; round < 2; ++round) {
    Tap(choice);
    ASSERT_TRUE(dropdown->IsOpen());
    Rect list = RectOf(*dropdown->List).AreaIn(RectOf(*canvas)), room = RectOf(*canvas).Area();
    EXPECT_GE(list.min.y, room.min.y - 0.1);  // there was no room below
    if (round == 0) Tap(later);               // only closes it
    Frame();
  }
  auto items = dropdown->List->FindAll<Button>(Include::Active);
  ASSERT_EQ(items.size(), 3u);
  EXPECT_TRUE(items[2]->IsSelected());
  EXPECT_EQ(items[2]->Neighbour(MoveDirection::Up), items[1]);
  for (auto way : {MoveDirection::Down, MoveDirection::Left, MoveDirection::Right})
    EXPECT_FALSE(items[2]->Neighbour(way)) << "keys stay among the options";
  Tap(items[1]->Owner());
  EXPECT_FALSE(dropdown->IsOpen());
  EXPECT_EQ(dropdown->Caption->Text, "Français");
  Tap(choice);
  dropdown->Choose(1);
  EXPECT_EQ(told, (std::vector<int>{1, 1})) << "what is shown may only be the nearest to what was so far";
  choice.SetActive(false);  // takes its list with it
  Frame();
  EXPECT_FALSE(dropdown->List->IsActive());
  EXPECT_EQ(canvas->Children().size(), 2u);
}

TEST_F(UiTest, LetsThePlayerWrite) {
  auto& field = Show(R"({"template": "TextField", "with": [{"type": "TextInput", "Longest": 4}]})");
  auto* text = field.Find<TextInput>();
  std::string ended;
  text->Ended += {&listener, [&](const std::string& written) { ended += written; }};
  input.Write("lost");
  Frame();
  Tap(field);
  input.Write("Zoé\b\b");
  Frame();
  EXPECT_EQ(text->Text, "Z");
  input.Write("oéüü\n");
  Frame();
  EXPECT_EQ(ended, "Zoéü");
  EXPECT_FALSE(text->IsActive());
  Tap(field);
  input.Write("\b\b\x1b");
  Frame();
  EXPECT_EQ(text->Text, "Zoéü") << "whoever goes back keeps the old one";
  EXPECT_FALSE(text->IsActive());
  Tap(field);
  Tap({10, 10});
  Frame();
  EXPECT_FALSE(text->IsActive());  // the selection went elsewhere
  text->OnSubmit();
  EXPECT_TRUE(text->IsActive());
  text->OnSubmit();
  EXPECT_FALSE(text->IsActive()) << "a gamepad has no other key for it";
}

class Shelf : public Component, public CellSource, public CellDataSource {
 public:
  AUTHORED(Component)
  SceneObject& GetObject(int) override {
    ++Live;
    if (Pool.empty()) {
      ++Made;
      auto& cell = Owner().AddChild("cell");
      cell.Add<LayoutRect>();
      return cell;
    }
    auto* cell = Pool.back();
    Pool.pop_back();
    cell->SetActive(true);
    return *cell;
  }
  void ReturnObject(SceneObject& cell) override {
    --Live;
    cell.SetActive(false);
    Pool.push_back(&cell);
  }
  void ProvideData(SceneObject& cell, int index) override {
    EXPECT_TRUE(cell.IsActive());
    cell.Name = std::to_string(index);
  }
  int Live = 0, Made = 0;
  std::vector<SceneObject*> Pool;
};
REGISTER_TYPE(Shelf);

TEST_F(UiTest, KeepsCellsOnlyForWhatCanBeSeen) {
  auto& object = Show(R"({"components": [
      {"type": "LayoutRect", "Size": [490, 300]}, {"type": "Image"}, {"type": "Shelf"},
      {"type": "RecyclingList", "Content": "content"}],
    "children": [{"name": "content", "components": [
      {"type": "LayoutRect", "Anchor": "TopRow", "Fits": "Height"},
      {"type": "GridLayout", "CellSize": 100, "Spacing": 20, "Padding": 10}]}]})");
  auto* list = object.Find<RecyclingList>();
  auto* shelf = object.Find<Shelf>();
  auto* content = object.ChildAt("content");
  auto shown = [&] {  // the names of the first and the last, if all between are in order
    std::vector<int> names;
    for (auto& cell : content->Children())
      if (cell->IsActive()) names.push_back(std::stoi(cell->Name));
    for (size_t i = 1; i < names.size(); ++i) EXPECT_EQ(names[i], names[i - 1] + 1);
    return names.empty() ? std::pair(-1, -1) : std::pair(names.front(), names.back());
  };
  list->Cells = shelf;
  list->Data = shelf;
  list->SetTotal(5002);
  Frame(2);
  EXPECT_EQ(shown(), std::pair(0, 11));  // four in a line
  EXPECT_EQ(RectOf(*content).CurrentSize().y, 20 + 1251 * 120 - 20);

  for (float part : {0.7f, 0.69f, 0.f, 1.f, 0.998f}) {
    list->SetVerticalPosition(part);
    Frame();
    shown();
  }
  EXPECT_LE(shelf->Made, 16);
  list->SetVerticalPosition(0);
  Frame();
  EXPECT_EQ(shown().second, 5001);

  list->ScrollToCell(4000, 0.1f, 10);
  Frame(10);
  EXPECT_EQ(shown().first, 4000);
  auto* cell = list->CellAt(4001);
  ASSERT_TRUE(cell);
  EXPECT_NEAR(RectOf(*cell).AreaIn(RectOf(object)).max.y, 150 - 10, 0.1);
  EXPECT_EQ(list->CellAt(1), nullptr);

  list->RefillFrom(400);
  EXPECT_EQ(shown().first, 400);
  list->SetTotal(6);  // also when that was far beyond the new end
  Frame(60);
  EXPECT_EQ(shown(), std::pair(0, 5));
  list->SetTotal(0);
  Frame();
  EXPECT_EQ(shelf->Live, 0);
  EXPECT_TRUE(errors.empty()) << errors.front();
}

}  // namespace
