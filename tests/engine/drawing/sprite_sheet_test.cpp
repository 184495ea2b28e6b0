#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

#include "engine/drawing/sprite.h"

using namespace engine;
using testing::HasSubstr;

namespace {

// Content that is made of one sheet.
class Sheet {
 public:
  explicit Sheet(const std::string& text) {
    auto folder = std::filesystem::temp_directory_path() / ("sheet" + std::to_string(getpid()));
    std::filesystem::create_directories(folder);
    std::ofstream(folder / "art.sprites") << text;
    std::ofstream(folder / "palette.json")
        << R"({"Two": {"type": "Palette", "Colors": {"r": "#ff0000", "b": "#0000ff80"}},
               "Dark": {"type": "Palette", "Base": "Two", "Colors": {"r": "#800000"}}})";
    try {
      assets.AddFolder(folder);
    } catch (const ContentError& error) {
      mistake = error.what();
    }
    std::filesystem::remove_all(folder);
  }

  Assets assets;
  std::string mistake;
};

TEST(SpriteSheetTest, ReadsFramesBesideAndBelowEachOther) {
  Sheet sheet(R"(
palette Two   # of the whole file
pivot 1 2

[Flag]
rb. b..
r.. rr.

...
..b
[Dot]
r
[FlagFromBehind] mirrors Flag
)");
  constexpr Pixel Red = 0xFFFF0000, Blue = 0x80000080;  // multiplied by its alpha
  EXPECT_EQ(sheet.assets.Load<Sprite>("Flag.1")->Image().Pixels,
            (std::vector<Pixel>{Red, Blue, 0, Red, 0, 0}));
  EXPECT_EQ(sheet.assets.Load<Sprite>("Flag.2")->Image().Pixels,
            (std::vector<Pixel>{Blue, 0, 0, Red, Red, 0}));
  EXPECT_EQ(sheet.assets.Load<Sprite>("Flag.3")->Image().Pixels, (std::vector<Pixel>{0, 0, 0, 0, 0, Blue}));
  EXPECT_EQ(sheet.assets.Load<Sprite>("Dot")->Pivot(), (Vec2{1, 2}));
  EXPECT_EQ(sheet.assets.Load<Sprite>("FlagFromBehind.1")->Image().Pixels,
            (std::vector<Pixel>{0, Blue, Red, 0, 0, Red}));
  EXPECT_EQ(sheet.assets.Load<Sprite>("FlagFromBehind.1")->Pivot(), (Vec2{2, 2}));
}

TEST(SpriteSheetTest, APaletteHasTheLettersOfItsBase) {
  Sheet sheet("palette Dark\n[Flag]\nrb\n");
  EXPECT_EQ(sheet.assets.Load<Sprite>("Flag")->Image().Pixels, (std::vector<Pixel>{0xFF800000, 0x80000080}));
}

TEST(SpriteSheetTest, TellsWhereAMistakeIs) {
  struct Mistake {
    const char *sheet, *place, *told;
  };
  for (auto [sheet, place, told] : {Mistake{"[A]\nrr\nr\n", "line 3", "2 pixels wide"},
                                    {"[A]\nrr bb\nrr\n", "line 3", "frames above"},
                                    {"rr\n", "line 1", "[Name]"},
                                    {"[A]\nrr\n[B] mirrors C\n", "line 3", "'C'"},
                                    {"[A]\n\n[B]\nr\n", "A", "nothing is drawn"},
                                    {"palette Two\n[A]\nrx\n", "A", "no 'x'"},
                                    {"palette Lost\n[A]\nr\n", "A", "'Lost'"}}) {
    Sheet read(sheet);
    try {
      if (read.mistake.empty()) read.assets.LoadObject("A");
    } catch (const ContentError& error) {
      read.mistake = error.what();
    }
    EXPECT_THAT(read.mistake, testing::AllOf(HasSubstr("art.sprites"), HasSubstr(place), HasSubstr(told)));
  }
}

}  // namespace
