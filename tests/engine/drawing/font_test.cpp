#include "engine/drawing/font.h"

#include <gmock/gmock.h>

using namespace engine;

namespace {

TEST(FontTest, MeasuresAndDrawsTheLettersThatItHas) {
  Assets assets;
  assets.AddFolder("content");
  auto font = assets.Load<Font>("TextFont");
  float e = font->MeasureText("\xC3\xA9").x;
  EXPECT_EQ(font->MeasureText("HP\xC3\xA9"),
            (Vec2{font->MeasureText("HP").x + e, static_cast<float>(font->LineHeight())}));
  EXPECT_EQ(font->MeasureText("HP\n1234").x, font->MeasureText("1234").x);
  EXPECT_EQ(font->MeasureText("\xFF\xC3").x, 2 * font->MeasureText("?").x);  // bytes that are no letters
  EXPECT_LT(font->MeasureText("ill").x, font->MeasureText("mow").x / 1.5f);
  for (const char* number : {"1111", "4444", "8090"})
    EXPECT_EQ(font->MeasureText(number).x, font->MeasureText("0000").x) << number;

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
