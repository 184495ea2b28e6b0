// What scrolls, with fingers and with gamepads.
#include <nlohmann/json.hpp>

#include "engine/app/state_report.h"
#include "engine/template.h"
#include "game/progression/inventory_controller.h"
#include "game/progression/progression_manager.h"
#include "game/ui/framework/lui_tabs_view.h"
#include "game/ui/widgets/lui_centering_scroll_view.h"
#include "game/ui/widgets/lui_scroll_navigation.h"
#include "game/ui/widgets/ui_utils.h"
#include "tests/game/ui/screens_fixture.h"

namespace game {
namespace {

using namespace engine;

TEST_F(ScreensTest, ACarouselComesToRestWithOneInTheMiddle) {
  std::string pages;
  for (int i = 0; i < 6; ++i)
    pages += std::string(i ? "," : "") + R"({"components": [{"type": "LayoutRect", "Size": [300, 200]}]})";
  auto& carousel = Show(R"({"components": [
      {"type": "LayoutRect", "Size": [900, 200]}, {"type": "Image"},
      {"type": "ScrollView", "Content": "content", "IsHorizontal": true, "IsVertical": false, "Movement": "Clamped"},
      {"type": "LuiCenteringScrollView"}],
    "children": [{"name": "content", "components": [
      {"type": "LayoutRect", "Fits": "Width", "Size": [0, 200]}, {"type": "RowLayout"}], "children": [)" +
                        pages + "]}]}");
  auto& view = *carousel.Find<LuiCenteringScrollView>();
  std::vector<int> ended;
  view.DragEnded += {&listener, [&](int index) { ended.push_back(index); }};
  auto middle = [&](int index) {
    auto& page = *LayoutRect::Of(*carousel.ChildAt("content")->Children()[index]);
    return page.AreaIn(*LayoutRect::Of(carousel)).Center().x;
  };
  view.CenterOnIndex(2, false);
  Run(0.02);
  EXPECT_NEAR(middle(2), 0, 0.5);

  auto drag = [&](float units) {  // a canvas of 1920 units on 1280 pixels
    Vec2 start = MiddleOf(carousel);
    Touch(TouchPhase::Began, start);
    for (int i = 1; i <= 10; ++i) Touch(TouchPhase::Moved, start - Vec2{units * i / 15, 0});
    Run(0.5);  // it rests before it leaves
    Touch(TouchPhase::Ended, start - Vec2{units / 1.5f, 0});
    Run(0.5);
  };
  drag(0.4f * 300);
  EXPECT_NEAR(middle(2), 0, 0.5);
  drag(0.6f * 300);  // the first bit of a drag moves nothing
  EXPECT_NEAR(middle(3), 0, 0.5);
  drag(-2.7f * 300);
  EXPECT_NEAR(middle(0), 0, 0.5);
  view.OnWheel({0, -1});
  Run(0.3);
  EXPECT_NEAR(middle(1), 0, 0.5);
  view.OnWheel({1, 0});  // to the right
  Run(0.3);
  EXPECT_NEAR(middle(2), 0, 0.5);
  EXPECT_EQ(ended, (std::vector<int>{2, 3, 0, 1, 2}));
}

struct Cells : Object, CellSource, CellDataSource {
  SceneObject& GetObject(int) override {
    auto& cell = Instantiate(*Assets::Current().Load<SceneObject>("MenuIconButton"));
    cell.Find<Button>()->Navigation.Mode = NavigationMode::Horizontal;
    cell.Add<LuiLoopScrollRectCellNavigation>();
    return cell;
  }
  void ReturnObject(SceneObject& cell) override { Destroy(cell); }
  void ProvideData(SceneObject& cell, int index) override {
    cell.Name = std::to_string(index);
    cell.Find<LuiLoopScrollRectCellNavigation>()->Index = index;
  }
};

TEST_F(ScreensTest, AGamepadWalksThroughAGridAlsoWhereItHasNoCellsYet) {
  PlugGamepad();
  auto& grid = Show(R"({"components": [
      {"type": "LayoutRect", "Size": [432, 240]}, {"type": "Image"},
      {"type": "RecyclingList", "Content": "content"},
      {"type": "LuiLoopScrollRectNavigation", "_selectableAfterEnd": "after", "_viewportPadding": 0}],
    "children": [
      {"name": "content", "components": [
        {"type": "LayoutRect", "Anchor": "TopRow", "Fits": "Height"},
        {"type": "GridLayout", "CellSize": 108, "PerLine": 4}]},
      {"name": "after", "components": [{"type": "LayoutRect", "Position": [0, -400]}, {"type": "Button"}]}]})");
  auto& list = *grid.Find<RecyclingList>();
  Cells cells;
  list.Cells = &cells;
  list.Data = &cells;
  list.SetTotal(10);
  Run(0.05);
  auto walk = [&](int from, std::initializer_list<GamepadControl> way) {
    list.RefillFrom(0);
    Run(0.05);
    list.CellAt(from)->Find<Button>()->Select();
    for (auto control : way) {
      Press(control);
      Run(0.2);
    }
    return Selected();
  };
  using enum GamepadControl;
  EXPECT_EQ(walk(5, {DpadDown}), "9");
  EXPECT_EQ(walk(5, {DpadDown, DpadLeft}), "8");
  EXPECT_EQ(walk(4, {DpadDown, DpadDown}), "after");
  EXPECT_EQ(walk(2, {DpadDown, DpadUp}), "2");
  EXPECT_EQ(walk(2, {DpadUp}), "2");

  list.SetTotal(500);
  list.RefillFrom(0);
  Run(0.05);
  list.CellAt(1)->Find<Button>()->Select();
  Input::Current().Set(DpadDown, {1, 0});
  Run(3);
  Input::Current().Set(DpadDown, {});
  Run(0.3);
  EXPECT_GT(std::stoi(Selected()), 40);
  EXPECT_LT(list.Content->Owner().Children().size(), 17u);
  list.Cells = nullptr;
  list.Data = nullptr;
}

TEST_F(ScreensTest, WhatIsSelectedIsScrolledIntoViewAndTheShadowFadesAtTheEnd) {
  std::string rows;
  for (int i = 0; i < 8; ++i)
    rows += std::string(i ? "," : "") +
            R"({"template": "MenuButton", "components": [{"type": "LuiScrollRectCellNavigation"}]})";
  auto& scroll = Show(R"({"components": [
      {"type": "LayoutRect", "Size": [600, 300]}, {"type": "ScrollView", "Content": "content"}, {"type": "LuiScrollRectNavigation"}],
    "children": [
      {"name": "content", "components": [
        {"type": "LayoutRect", "Anchor": "TopRow", "Fits": "Height"}, {"type": "ColumnLayout"}], "children": [)" +
                      rows + R"(]},
      {"name": "shadow", "components": [
        {"type": "LayoutRect", "Anchor": "BottomRow"}, {"type": "Image"}, {"type": "LuiScrollViewEndGradient"}]}]})");
  auto& shadow = *scroll.ChildAt("shadow")->Find<Image>();
  Run(0.02);
  EXPECT_EQ(shadow.Color.a, 1);
  auto buttons = scroll.FindAll<Button>();
  for (int row : {5, 7, 0}) {
    buttons[row]->Select();
    Run(0.2);
    Rect area = buttons[row]->OwnRect().AreaIn(*LayoutRect::Of(scroll));
    EXPECT_TRUE(area.min.y >= -150.5f && area.max.y <= 150.5f) << row;
    if (row == 7) EXPECT_LT(shadow.Color.a, 0.1f);
  }
}

TEST_F(ScreensTest, ALockedTabTellsWhatToDoForIt) {
  PlugGamepad();
  auto& tabs = Show(R"({
    "components": [{"type": "LayoutRect"},
      {"type": "BasicLuiTabsView", "_tabButtonsParent": "buttons", "_tabViewsParent": "pages", "_nextTab": {"Action": "NextTab"}}],
    "children": [
      {"name": "buttons", "components": [{"type": "LayoutRect", "Size": [1000, 96]}, {"type": "RowLayout"}], "children": [
        {"name": "one", "template": "Tab"},
        {"name": "two", "template": "Tab", "with": [{"type": "LuiTabButton", "_unlockableMechanic": "CanUsePets"}]},
        {"name": "three", "template": "Tab"}]},
      {"name": "pages", "components": [{"type": "LayoutRect"}], "children": [
        {"components": [{"type": "LayoutRect"}, {"type": "LuiView"}]},
        {"components": [{"type": "LayoutRect"}, {"type": "LuiView"}]},
        {"components": [{"type": "LayoutRect"}, {"type": "LuiView"}]}]}]})");
  auto& view = *tabs.Find<BasicLuiTabsView>();
  Press(GamepadControl::RightShoulder);
  EXPECT_EQ(view.CurrentlySelectedTab(), 2);
  EXPECT_EQ(Selected(), "three");
  Press(GamepadControl::RightShoulder);
  EXPECT_EQ(view.CurrentlySelectedTab(), 0);
  Tap("buttons/two");
  Run(0.3);
  EXPECT_EQ(Screen(), "SimplePopup");
  EXPECT_NE(StateReport::Of("texts").dump().find("Finish chapter 1"), std::string::npos);
  EXPECT_EQ(view.CurrentlySelectedTab(), 0);

  Give("BeatChapter1");
  view.ShowTab(1);
  EXPECT_EQ(view.CurrentlySelectedTab(), 0);  // it is asked when the tabs come up
  tabs.SetActive(false);
  tabs.SetActive(true);
  view.ShowTab(1);
  EXPECT_EQ(view.CurrentlySelectedTab(), 1);
  view.RemoveTab(1);
  EXPECT_EQ(view.CurrentlySelectedTab(), 0);
  view.ShowTab(10);
  EXPECT_EQ(view.CurrentlySelectedTab(), 1);
}

TEST_F(ScreensTest, ARowHasAsManyElementsAsAskedForAndSeparatorsBetweenThem) {
  Assets::Current().AddJson("row.json", R"({
    "Part": {"name": "part", "components": [{"type": "LayoutRect"}, {"type": "Image"}]}, "Line": {"name": "|", "components": [{"type": "LayoutRect"}]}})");
  auto& row = Show(R"({"components": [{"type": "LayoutRect"}]})");
  auto shown = [&] {
    std::string names;
    for (auto& child : row.Children())
      if (child->IsActive()) names += child->Name[0];
    return names;
  };
  AssetRef<SceneObject> part("Part"), line("Line");
  for (auto [amount, expected] : {std::pair(5, "p|p|p|p|p"), {2, "p|p"}, {3, "p|p|p"}, {1, "p"}, {0, ""}}) {
    EXPECT_EQ(UiUtils::EnsureChildrenElementsAmountWithSeparator<Image>(row, part, line, amount).size(),
              size_t(amount));
    EXPECT_EQ(shown(), expected);
  }
}

}  // namespace
}  // namespace game
