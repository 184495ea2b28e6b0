// Where elements are, and what lies under a finger.
#include <SDL2/SDL.h>

#include "engine/drawing/camera.h"
#include "engine/drawing/drawing.h"
#include "engine/drawing/screen.h"
#include "engine/text/languages.h"
#include "engine/ui/layout_groups.h"
#include "tests/engine/ui/ui_fixture.h"

using namespace engine;

namespace {

Rect Rounded(Vec2 min, Vec2 max) {
  return {{std::round(min.x), std::round(min.y)}, {std::round(max.x), std::round(max.y)}};
}
Rect PixelsOf(const SceneObject& object) {
  auto& rect = *LayoutRect::Of(object);
  return Rounded(rect.ToScreen(rect.Area().min), rect.ToScreen(rect.Area().max));
}
Rect UnitsOf(const SceneObject& object) {
  Rect area = LayoutRect::Of(object)->AreaIn(*LayoutRect::Of(*object.Parent()));
  return Rounded(area.min, area.max);
}

TEST_F(UiTest, HoldsOnToWhatItsAnchorSays) {
  struct {
    const char* authored;
    Rect pixels;
  } cases[] = {
      {R"("Size": [300, 150])", {{540, 310}, {740, 410}}},
      {R"("Anchor": "TopLeft", "Position": [30, -60], "Size": [300, 150])", {{20, 580}, {220, 680}}},
      {R"("Anchor": "Fill", "Size": [-60, -120])", {{20, 40}, {1260, 680}}},
      {R"("Anchor": "BottomRow", "Position": [0, 15], "Size": [-60, 150])", {{20, 10}, {1260, 110}}},
      {R"("Anchor": {"Min": [0, 0], "Max": [0.5, 1], "Pivot": [0, 1]})", {{0, 0}, {640, 720}}},
  };
  for (auto& [authored, pixels] : cases)
    EXPECT_EQ(PixelsOf(Show(std::string(R"({"components": [{"type": "LayoutRect", )") + authored + "}]}")),
              pixels)
        << authored;
  EXPECT_THROW(Show(R"({"components": [{"type": "LayoutRect", "Anchor": "Middel"}]})"), ContentError);
}

TEST_F(UiTest, StaysWhereItsObjectIsPut) {
  auto& box = Show(R"({"components": [{"type": "LayoutRect", "Anchor": "BottomLeft", "Size": [300, 150]}]})");
  auto& rect = RectOf(box);
  box.SetPosition({600, 300});
  Frame(2);
  EXPECT_EQ(PixelsOf(box), (Rect{{600, 300}, {800, 400}}));

  rect.Anchor.Pivot = {1, 1};  // the point that is held stays
  Frame();
  EXPECT_EQ(PixelsOf(box), (Rect{{400, 200}, {600, 300}}));

  auto& other = Show(R"({"components": [{"type": "LayoutRect", "Anchor": "TopRight", "Size": [90, 90]}]})");
  box.SetParent(&other, Keep::WorldPlace);
  Frame();
  EXPECT_EQ(PixelsOf(box), (Rect{{400, 200}, {600, 300}}));
  auto& copy = Instantiate(box, &other);
  Frame();
  EXPECT_EQ(PixelsOf(copy), PixelsOf(box));
}

TEST_F(UiTest, CopiesWhatIsStretchedWithEverythingInItsPlace) {
  auto& column = Show(R"({"components": [
      {"type": "LayoutRect", "Size": [600, 400]}, {"type": "ColumnLayout", "Stretches": true}],
    "children": [{"name": "row", "components": [{"type": "LayoutRect", "Size": [0, 100]}], "children": [
      {"name": "mark", "components": [
        {"type": "LayoutRect", "Anchor": "Right", "Position": [-20, 0], "Size": [50, 50]}]}]}]})");
  auto& original = *column.ChildAt("row");
  auto& copy = Instantiate(original, &column);
  Frame();
  EXPECT_EQ(UnitsOf(*copy.ChildAt("mark")), UnitsOf(*original.ChildAt("mark")));
  EXPECT_EQ(UnitsOf(copy).min, UnitsOf(original).min - Vec2(0, 100));
}

TEST_F(UiTest, GivesRowsAndColumnsTheirRoom) {
  auto& row = Show(R"({"components": [
      {"type": "LayoutRect", "Size": [600, 100]},
      {"type": "RowLayout", "Padding": [30, 10], "Spacing": 20, "Stretches": true}],
    "children": [
      {"name": "first", "components": [{"type": "LayoutRect", "Size": [100, 30]}]},
      {"name": "hidden", "active": false, "components": [{"type": "LayoutRect", "Size": [100, 30]}]},
      {"name": "free", "components": [{"type": "LayoutRect", "Size": [100, 30], "IsFree": true}]},
      {"name": "growing", "components": [{"type": "LayoutRect", "Grow": 1}]},
      {"name": "last", "components": [{"type": "LayoutRect", "Size": [100, 30]}]}]})");
  auto at = [&](const char* name) { return UnitsOf(*row.ChildAt(name)); };
  EXPECT_EQ(at("first"), (Rect{{-270, -40}, {-170, 40}}));
  EXPECT_EQ(at("growing"), (Rect{{-150, -40}, {150, 40}}));
  EXPECT_EQ(at("last"), (Rect{{170, -40}, {270, 40}}));
  EXPECT_EQ(at("free"), (Rect{{-50, -15}, {50, 15}}));

  // The column is as high as its content; a text as high as its lines at the width that the column has for
  // it.
  auto& column = Show(R"({"components": [
      {"type": "LayoutRect", "Size": [300, 0], "Fits": "Height"},
      {"type": "ColumnLayout", "Padding": 30, "Spacing": 12, "Stretches": true}],
    "children": [
      {"name": "box", "components": [{"type": "LayoutRect", "Size": [10, 90]}]},
      {"name": "text", "components": [
        {"type": "LayoutRect", "Fits": "Height"},
        {"type": "Label", "Font": "TextFont", "Text": "one two three four"}]}]})");
  float lines = 2 * static_cast<float>(assets.Load<Font>("TextFont")->LineHeight()) * UnitsPerPixel;
  EXPECT_EQ(RectOf(column).CurrentSize(), (Vec2{300, 30 + 90 + 12 + lines + 30}));
  EXPECT_EQ(UnitsOf(*column.ChildAt("box")).max.y, RectOf(column).Area().max.y - 30);
  column.ChildAt("text")->FindInChildren<Label>()->Text = "one";
  ui.Layout();  // at once
  EXPECT_EQ(RectOf(column).CurrentSize().y, 30 + 90 + 12 + lines / 2 + 30);
}

TEST_F(UiTest, BreaksTextsOnlyWhereTheyAllowIt) {
  auto& object = Show(R"({"components": [
      {"type": "LayoutRect", "Size": [0, 500]}, {"type": "Label", "Font": "TextFont", "Text": ""}]})");
  auto* label = object.Find<Label>();
  auto widthOf = [&](const char* text) { return label->Font->MeasureText(text).x * UnitsPerPixel; };
  float line = static_cast<float>(label->Font->LineHeight()) * UnitsPerPixel;
  LayoutRect::Of(object)->Size.x = widthOf("eleven fits");
  ui.Layout();
  struct {
    const char *text, *longestLine;
    float lines;
  } cases[] = {
      {"", "", 1},
      {"eleven fits", "eleven fits", 1},
      {"twelve  fits", "twelve", 2},
      {"and a\nline", "and a", 2},
      {"unbelievable", "unbelievab", 2},
      {"a lots 1\xC2\xA0"
       "000",
       "a lots", 2},
      {"<color=#ff0000>eleven</color> <color=#00ff0080>fits</color>", "eleven fits", 1},
      {"a < b <col", "a < b <col", 1},
      {"\xff\xc3", "??", 1},  // no letters at all
  };
  for (auto& [text, longestLine, lines] : cases) {
    label->Text = text;
    EXPECT_EQ(label->TextSize(), (Vec2{widthOf(longestLine), lines * line})) << text;
  }
  auto& greeting = Show(R"({"components": [
      {"type": "LayoutRect"}, {"type": "Label", "Localized": "BasicCallToActions/Yes"}]})");
  EXPECT_EQ(greeting.Find<Label>()->Text, "Yes");
  LanguageTable::Current().Select("ru");
  EXPECT_EQ(greeting.Find<Label>()->Text, "Да");

  label->Text = "<sprite index=4>120 <color=#e0583a>fire</color><sprite index=99>";
  EXPECT_EQ(label->PlainText(), "120 fire");
  EXPECT_EQ(label->TextSize().x,
            widthOf("120 fire") + 11 * UnitsPerPixel);  // an icon of ten pixels, and one for the gap
}

TEST_F(UiTest, FindsWhatStopsAFinger) {
  auto& box = Show(R"({"name": "back", "components": [
      {"type": "LayoutRect", "Size": [300, 300]}, {"type": "Image"}, {"type": "Mask"}],
    "children": [
      {"name": "front", "components": [{"type": "LayoutRect", "Position": [150, 0], "Size": [300, 150]},
                                       {"type": "Image"}, {"type": "GroupFader"}]},
      {"name": "caption", "components": [{"type": "LayoutRect"}, {"type": "Label", "Text": "text"}]}]})");
  auto names = [&](Vec2 pixel) {
    std::string all;
    for (auto* object : ui.HitTest(pixel)) all += object->Name + " ";
    return all;
  };
  Vec2 middle{640, 360};
  EXPECT_EQ(names(middle + Vec2{50, 0}), "front back ");
  EXPECT_EQ(names(middle + Vec2{150, 0}), "");  // the mask cuts it off
  auto* front = box.ChildAt("front");
  front->Find<GroupFader>()->BlocksInput = false;
  EXPECT_EQ(names(middle + Vec2{50, 0}), "back ");
  front->Find<GroupFader>()->BlocksInput = true;
  front->SetLocalRotation(90);
  EXPECT_EQ(names(middle + Vec2{40, 0}), "back ");
  EXPECT_EQ(names(middle + Vec2{60, 90}), "front back ");

  auto& shade = Show(
      R"({"name": "shade", "components": [{"type": "LayoutRect", "Anchor": "Fill"}, {"type": "Spotlight"}]})");
  shade.Find<Spotlight>()->Target = &RectOf(box);
  EXPECT_EQ(names(middle), "back ");
  EXPECT_EQ(names({10, 10}), "shade ");
}

TEST_F(UiTest, StandsInTheWorldUprightWhereItsObjectIs) {
  Drawing drawing;
  auto& eye = world.Add("camera");
  auto* camera = &eye.Add<Camera>();
  eye.SetPosition({20, 10});
  auto& fighter = world.Add("fighter");
  fighter.SetPosition({21, 9});
  fighter.SetLocalScale({-1, 1});  // looks to the other side
  auto& bar = Show(R"({"position": [0, 1], "components": [
      {"type": "LayoutRect", "Size": [96, 24]}, {"type": "UiCanvas", "IsInWorld": true}, {"type": "Image"}]})",
                   &fighter);
  Vec2 expected = camera->WorldToScreen({21, 10});
  Rect pixels = PixelsOf(bar);
  EXPECT_EQ(pixels.Center(), expected);
  EXPECT_EQ(pixels.Size(), (Vec2{64, 16}));  // a tile has four times sixteen pixels
  ASSERT_FALSE(ui.HitTest(expected).empty());
  EXPECT_EQ(ui.HitTest(expected).front(), &bar);
}

TEST(UiDrawing, ShowsWhatIsThere) {
  Assets assets{"content"};
  World world;
  Screen screen({.HasWindow = false, .Width = 1280, .Height = 720});
  Ui ui;
  auto& canvas = world.Add("canvas");
  canvas.Add<LayoutRect>();
  canvas.Add<UiCanvas>();
  auto add = [&](SceneObject& parent, Vec2 size, Color color) -> SceneObject& {
    auto& object = parent.AddChild("box");
    object.Add<LayoutRect>().Size = size;
    object.Add<Image>().Color = color;
    return object;
  };
  auto& red = add(canvas, {300, 300}, {1, 0, 0, 1});
  red.Add<Mask>();
  auto& blue = add(red, {600, 30}, {0, 0, 1, 1});
  blue.Add<GroupFader>().Alpha = 0.5f;
  add(canvas, {30, 30}, {0, 1, 0, 1}).Find<LayoutRect>()->Position = {0, 300};

  auto at = [&](int x, int y) {
    world.Frame(0.01);
    Picture picture(1, 1);
    SDL_Rect pixel{x, 719 - y, 1, 1};
    SDL_RenderReadPixels(screen.Renderer(), &pixel, SDL_PIXELFORMAT_ARGB8888, picture.Pixels.data(), 4);
    return picture.Pixels[0] & 0xFFFFFF;
  };
  EXPECT_EQ(at(640, 360 + 50), 0xFF0000u);
  EXPECT_NEAR(at(640, 360) & 0xFF, 0x80, 1);  // half of blue over red
  EXPECT_EQ(at(640 + 150, 360), 0u);          // cut off
  EXPECT_EQ(at(640, 360 + 200), 0x00FF00u);   // and not for those that come after
  red.SetActive(false);
  screen.Clear();
  EXPECT_EQ(at(640, 360), 0u);
}

}  // namespace
