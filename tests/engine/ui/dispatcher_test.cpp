// What fingers, keys and gamepads do to elements.
#include <SDL2/SDL.h>

#include "engine/template.h"
#include "engine/ui/scroll_view.h"
#include "tests/engine/ui/ui_fixture.h"

using namespace engine;

namespace {

// Notes all that it hears.
class UiWitness : public Component, public PressListener, public SelectListener, public MoveListener {
 public:
  AUTHORED(Component, TakesMoves)
  bool TakesMoves = false;
  static inline std::string Heard;

  void OnPointerDown(PointerEvent&) override { Note("down"); }
  void OnPointerUp(PointerEvent& event) override { Note(event.IsCanceled ? "canceled" : "up"); }
  void OnSelect() override { Note("select"); }
  void OnDeselect() override { Note("deselect"); }
  void OnMove(MoveEvent& event) override {
    Note("move");
    event.IsUsed |= TakesMoves;
  }

 private:
  void Note(const char* what) { Heard += Name() + " " + what + ", "; }
};
REGISTER_TYPE(UiWitness);

class DispatcherTest : public UiTest {
 protected:
  DispatcherTest() { UiWitness::Heard.clear(); }

  Button& AddButton(const char* name, Vec2 position, SceneObject* parent = nullptr) {
    auto& object = (parent ? parent : canvas)->AddChild(name);
    auto& rect = object.Add<LayoutRect>();
    rect.Position = position;
    rect.Size = {150, 90};
    object.Add<Image>();
    object.Add<UiWitness>();
    auto& button = object.Add<Button>();
    button.Clicked += {&listener, [this, name] { clicks += name; }};
    Frame();
    return button;
  }
  std::string Heard() { return std::exchange(UiWitness::Heard, ""); }
  std::string Selected() { return dispatcher->Selected() ? dispatcher->Selected()->Name : "nothing"; }

  std::string clicks;
};

TEST_F(DispatcherTest, ClicksWhatIsPressedAndLetGoInOnePlace) {
  auto& a = AddButton("a", {0, 0});
  auto& b = AddButton("b", {300, 0});
  Tap(a.Owner());
  EXPECT_EQ(clicks, "a");
  EXPECT_EQ(Heard(), "a select, a down, a up, ");

  clicks.clear();
  Touch(TouchPhase::Began, MiddleOf(a.Owner()));
  Touch(TouchPhase::Moved, MiddleOf(b.Owner()));
  Touch(TouchPhase::Ended, MiddleOf(b.Owner()));
  EXPECT_EQ(clicks, "");

  Touch(TouchPhase::Began, MiddleOf(a.Owner()), 1);
  Touch(TouchPhase::Began, MiddleOf(b.Owner()), 2);
  Touch(TouchPhase::Ended, MiddleOf(b.Owner()), 2);
  Touch(TouchPhase::Canceled, MiddleOf(a.Owner()), 1);
  EXPECT_EQ(clicks, "b");

  clicks.clear();  // a mouse that is quicker than a frame
  input.SetPointer(MiddleOf(a.Owner()));
  input.Set(MouseControl::Left, {1, 0});
  input.Set(MouseControl::Left, {});
  Frame();
  EXPECT_EQ(clicks, "a");

  input.Set(MouseControl::Left, {1, 0});
  Frame();
  world.FocusLost.Invoke();  // the mouse is let go elsewhere
  Frame();
  EXPECT_EQ(clicks, "a");
}

TEST_F(DispatcherTest, StopsAtWhatCantBeUsed) {
  auto& behind = AddButton("behind", {});
  auto& panel = Show(R"({"components": [{"type": "LayoutRect", "Anchor": "Fill"}, {"type": "GroupFader"}]})");
  auto& front = AddButton("front", {}, &panel);
  front.IsInteractable = false;
  Tap(front.Owner());
  EXPECT_EQ(clicks, "");
  EXPECT_EQ(Heard(), "front down, front up, ");  // the component beside the button decides for itself

  front.IsInteractable = true;
  panel.Find<GroupFader>()->IsInteractable = false;
  Tap(front.Owner());
  EXPECT_EQ(clicks + Heard(), "");
  panel.Find<GroupFader>()->BlocksInput = false;
  Tap(front.Owner());
  EXPECT_EQ(clicks, "behind");

  // What becomes unusable under the finger hears that it was let go, and does nothing.
  Heard();
  Touch(TouchPhase::Began, MiddleOf(behind.Owner()));
  canvas->Add<GroupFader>().IsInteractable = false;
  Touch(TouchPhase::Ended, MiddleOf(behind.Owner()));
  EXPECT_EQ(clicks, "behind");
  EXPECT_TRUE(Heard().ends_with("behind canceled, "));
}

// Thumbs tremble, slip, and are two.
TEST_F(DispatcherTest, KnowsWhoHasPausedBeforeWhatTookThePlaceOfSomethingElse) {
  auto& other = AddButton("other", {300, 0}).Owner();
  auto& button = AddButton("button", {0, 0}).Owner();
  auto& cover = AddButton("cover", {0, 0}).Owner();
  Vec2 left = MiddleOf(button) - Vec2{45, 0}, right = MiddleOf(button) + Vec2{45, 0};
  struct {
    const char* before;
    std::function<void()> happens;
    bool isKnown;
  } cases[] = {
      {"nothing", [] {}, true},
      {"a press elsewhere", [&] { Tap(other); }, true},
      {"a slip", [&] { Tap(right + Vec2{0, 35}); }, true},
      {"another one was there", [&] { cover.SetActive(true), Tap(left), cover.SetActive(false); }, false},
      {"it came to do something else",
       [&] {
         Touch(TouchPhase::Began, left, 1);
         Touch(TouchPhase::Began, MiddleOf(other), 2);
         Touch(TouchPhase::Ended, left, 1);
         dispatcher->ChangeMeaning(button);
         Touch(TouchPhase::Ended, MiddleOf(other), 2);
       },
       false},
      {"a press elsewhere had it do something else",
       [&] { Tap(left), Tap(other), dispatcher->ChangeMeaning(button); }, true}};
  for (auto& [before, happens, isKnown] : cases) {
    cover.SetActive(false);
    happens();
    Touch(TouchPhase::Began, right, 1);
    Touch(TouchPhase::Began, MiddleOf(other), 2);
    EXPECT_EQ(dispatcher->PauseBefore(button) > 0.5, isKnown) << before;
    Touch(TouchPhase::Ended, right, 1);
    Touch(TouchPhase::Ended, MiddleOf(other), 2);
    Frame(150);
  }
}

TEST_F(DispatcherTest, LetsTheDragWinOverTheButton) {
  auto& view = Show(R"({"components": [
      {"type": "LayoutRect", "Size": [600, 300]}, {"type": "Image"}, {"type": "ScrollView", "Content": "content"}],
    "children": [{"name": "content", "components": [{"type": "LayoutRect", "Anchor": "TopRow", "Size": [0, 900]}]}]})");
  auto* scroll = view.Find<ScrollView>();
  auto& button = AddButton("a", {0, 400}, view.ChildAt("content"));
  EXPECT_FLOAT_EQ(scroll->NormalizedPosition().y, 1);

  Vec2 start = MiddleOf(button.Owner());
  Touch(TouchPhase::Began, start);
  Touch(TouchPhase::Moved, start + Vec2{0, 4});  // thumbs tremble
  EXPECT_EQ(Heard(), "a select, a down, ");
  Touch(TouchPhase::Moved, start + Vec2{0, 100});
  EXPECT_EQ(Heard(), "a canceled, ");
  EXPECT_NEAR(MiddleOf(button.Owner()).y, start.y + 96, 0.1);
  Touch(TouchPhase::Ended, start + Vec2{0, 100});
  EXPECT_EQ(clicks, "");

  float thrown = scroll->NormalizedPosition().y;
  Frame(5);
  EXPECT_LT(scroll->NormalizedPosition().y, thrown);  // it runs on,
  Frame(300);
  EXPECT_NEAR(scroll->NormalizedPosition().y, 0, 1e-4);  // and not beyond its end
  scroll->SetVerticalPosition(0.25f);
  EXPECT_NEAR(scroll->NormalizedPosition().y, 0.25, 1e-4);
}

TEST_F(DispatcherTest, TheWheelLeadsWhereItTurns) {
  auto& view = Show(R"({"components": [
      {"type": "LayoutRect", "Size": [600, 300]}, {"type": "Image"},
      {"type": "ScrollView", "Content": "content", "IsHorizontal": true, "IsVertical": false}],
    "children": [{"name": "content", "components": [{"type": "LayoutRect", "Size": [3000, 300]}]}]})");
  auto& button = AddButton("a", {}, view.ChildAt("content"));  // the list moves also under it
  Input::Current().SetPointer(MiddleOf(button.Owner()));
  auto turn = [&](float right, float up) {
    float before = view.Find<ScrollView>()->NormalizedPosition().x;
    SDL_Event event{.type = SDL_MOUSEWHEEL};
    event.wheel.preciseX = right;
    event.wheel.preciseY = up;
    Input::Current().Handle(event);
    Frame(2);
    return view.Find<ScrollView>()->NormalizedPosition().x - before;
  };
  EXPECT_GT(turn(0.5f, 0), 0);
  EXPECT_LT(turn(-0.5f, 0), 0);
  EXPECT_GT(turn(0, -0.5f), 0);  // an ordinary wheel turns down to go on
}

TEST_F(DispatcherTest, TellsWhoIsSelectedAndWhoNoLonger) {
  auto& a = AddButton("a", {});
  auto& b = AddButton("b", {300, 0});
  a.Select();
  a.Select();
  b.Select();
  EXPECT_EQ(Heard(), "a select, a deselect, b select, ");
  a.Owner().SetActive(false);
  a.Select();
  EXPECT_EQ(Selected(), "b");
  Destroy(b.Owner());
  Frame();
  EXPECT_EQ(Selected(), "nothing");

  // Another dispatcher takes over, silently; what was under a finger is let go.
  a.Owner().SetActive(true);
  a.Select();
  Touch(TouchPhase::Began, MiddleOf(a.Owner()));
  Heard();
  auto& other = world.Add("no inputs").Add<Dispatcher>();
  other.HearsPointers = other.HearsMoves = other.HearsSubmit = false;
  dispatcher->SetEnabled(false);
  other.TakeSelection(*dispatcher);
  EXPECT_EQ(Heard(), "a canceled, ");
  EXPECT_TRUE(a.IsSelected());
  Touch(TouchPhase::Ended, MiddleOf(a.Owner()));
  Tap(a.Owner());
  EXPECT_EQ(clicks + Heard(), "");
  EXPECT_FALSE(ui.HitTest(MiddleOf(a.Owner())).empty());
}

TEST_F(DispatcherTest, GoesWhereKeysAndSticksPoint) {
  auto& keys = world.Add("keys");
  keys.SetActive(false);
  dispatcher->SetEnabled(false);
  dispatcher = &keys.Add<Dispatcher>();
  dispatcher->Move = assets.Load<InputAction>("Navigate");
  dispatcher->Submit = assets.Load<InputAction>("Submit");
  keys.SetActive(true);
  auto press = [&](Control control) {
    input.Set(control, {1, 0});
    Frame();
    input.Set(control, {});
    Frame();
    return Selected();
  };
  Control right(GamepadControl::DpadRight), down(GamepadControl::DpadDown), left(GamepadControl::DpadLeft);
  input.ConnectGamepad({});

  // a b c
  // d   e
  auto& a = AddButton("a", {-300, 0});
  auto& b = AddButton("b", {0, 0});
  auto& c = AddButton("c", {300, 0});
  AddButton("d", {-300, -200});
  auto& e = AddButton("e", {300, -200});
  EXPECT_EQ(press(right), "a");  // nothing was selected
  EXPECT_EQ(press(right), "b");
  EXPECT_EQ(press(GamepadControl::South), "b");
  EXPECT_EQ(clicks, "b");
  b.IsInteractable = false;
  a.Select();
  EXPECT_EQ(press(right), "c");
  EXPECT_EQ(press(right), "c");
  EXPECT_EQ(press(down), "e");
  EXPECT_EQ(press(left), "d");
  a.Navigation = {NavigationMode::Horizontal, true, {}, {}, {}, {}};
  a.Select();
  EXPECT_EQ(press(down), "a");
  EXPECT_EQ(press(left), "c");  // around the end
  a.Navigation = {NavigationMode::Explicit, false, {}, {}, {}, &e};
  a.Select();
  EXPECT_EQ(press(right), "e");
  e.Find<UiWitness>()->TakesMoves = true;
  EXPECT_EQ(press(left), "e");

  // A direction that is held goes on after a while.
  a.Navigation = c.Navigation = {};
  b.IsInteractable = true;
  a.Select();
  input.Set(right, {1, 0});
  Frame(10);
  EXPECT_EQ(Selected(), "b");
  Frame(20);
  EXPECT_EQ(Selected(), "c");

  // Of what is covered nothing can be reached.
  auto& cover = Show(R"({"components": [{"type": "LayoutRect"}]})");
  AddButton("f", {600, 0}, &cover);
  for (auto& child : canvas->Children())
    if (child.get() != &cover) child->Add<GroupFader>().IsInteractable = false;
  input.Set(right, {});
  EXPECT_EQ(press(left), "f");
  EXPECT_EQ(press(left), "f");
}

TEST_F(DispatcherTest, GoesAlongTheRowAndThenRatherAheadThanUp) {
  auto& from = AddButton("from", {-600, 0});
  AddButton("close, but above", {-400, 150});
  AddButton("in the row, but far", {700, 0});
  auto& ahead = AddButton("ahead, and lower", {0, -250});
  Frame();
  EXPECT_EQ(from.Neighbour(MoveDirection::Right), &ahead);
  auto& end = AddButton("the row's end", {300, 0});
  Frame();
  EXPECT_EQ(from.Neighbour(MoveDirection::Right), &end);
}

}  // namespace
