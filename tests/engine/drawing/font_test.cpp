#include "engine/drawing/font.h"

#include <gmock/gmock.h>

using namespace engine;

namespace {

TEST(FontTest, MeasuresAndDrawsTheLettersThatItHas) {
  Assets assets;
  assets.AddFolder("content");
  auto font = assets.Load<Font>("TextFont");
  EXPECT_EQ(font->MeasureText("HP\xC3\xA9"), (Vec2{24, static_cast<float>(font->LineHeight())}));
  EXPECT_EQ(font->MeasureText("HP\n1234").x, 32);
  EXPECT_EQ(font->MeasureText("\xFF\xC3").x, 16);  // bytes that are no letters

  Canvas canvas;
  canvas.Begin(0, 0, 40, 20, {0, 0, 0, 1});
  font->DrawText(canvas, "I", {.origin = {10, 0}}, {});
  const auto& pixels = canvas.Image().Pixels;
  EXPECT_GT(std::count(pixels.begin(), pixels.end(), 0xFFFFFFu), 8);
}

TEST(FontTest, SaysWhichPackageBringsAFontThatIsMissing) {
  Assets assets;
  assets.AddJson("fonts.json", R"({"Lost": {"type": "Font", "File": "Lost.ttf", "Package": "fonts-lost"}})");
  EXPECT_THAT([&] { assets.Load<Font>("Lost"); },
              testing::ThrowsMessage<ContentError>(
                  testing::AllOf(testing::HasSubstr("Lost.ttf"), testing::HasSubstr("fonts-lost"))));
}

}  // namespace
