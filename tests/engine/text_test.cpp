/*
 * Checks that texts follow the selected language, take arguments, and name the place of a mistake.
 * The fixture writes two text tables to a temporary folder and adds them to the assets together
 * with a JSON file of signs and languages. A Sign holds a key such as Signs/Slots, which leads to
 * a row of a table. The selection is shared through LanguageTable::Current, so a sign that is
 * already loaded changes its text with it.
 */
#include <gtest/gtest.h>

#include <fstream>

#include "engine/template.h"
#include "engine/text/languages.h"
#include "engine/text/localized_text.h"

using namespace engine;

namespace {

class Sign : public Asset {
 public:
  AUTHORED(Asset, Title, Unset)
  LocalizedText Title, Unset;
};
REGISTER_TYPE(Sign);

class TextTest : public testing::Test {
 protected:
  TextTest() {
    auto folder = std::filesystem::temp_directory_path() / "texts";
    std::filesystem::create_directories(folder);
    // The cells are padded for reading, the last Russian one is empty, and the file holds a
    // backslash and an n where the text gets a line break.
    std::ofstream(folder / "signs.texts") << "# Over the doors\n"
                                             "Signs | en                  | ru\n"
                                             "Slots | {0} of {max} free   | {0} из {max}\n"
                                             "Exit  | Way\\nout           |\n";
    // Adding the folder must succeed in spite of the repeated Page. The mistake comes out when
    // this table is loaded.
    std::ofstream(folder / "torn.texts") << "Torn | en\nPage | 1\nPage | 2\n";
    assets.AddFolder(folder);
    assets.AddJson("signs.json", R"({
      "Languages": {"type": "LanguageTable", "Languages": [{"Code": "en", "Name": "English"},
                                                           {"Code": "ru", "Name": "Русский"}]},
      "Gate": {"type": "Sign", "Title": "Signs/Slots"},
      "Exit": {"type": "Sign", "Title": "Signs/Exit"},
      "Lost": {"type": "Sign", "Title": "Signs/Lost"}})");
  }
  Assets assets;
};

TEST_F(TextTest, FollowsTheLanguageAndTakesArguments) {
  auto gate = assets.Load<Sign>("Gate"), exit = assets.Load<Sign>("Exit");
  // A placeholder without an argument stays in the text as it is written.
  EXPECT_EQ(gate->Title.Format(2), "2 of {max} free");
  LanguageTable::Current().Select("ru");
  EXPECT_EQ(gate->Title.Text({{"max", "5"}, {"0", "3"}}), "3 из 5");
  EXPECT_EQ(exit->Title.Text(), "Way\nout");  // not translated yet
  // An unknown code selects English, the first language of the table.
  LanguageTable::Current().Select("xx");
  EXPECT_EQ(LanguageTable::Current().Selected(), "en");
  setenv("LANG", "ru_RU.UTF-8", true);
  LanguageTable::Current().SelectOfDevice();
  EXPECT_EQ(LanguageTable::Current().Selected(), "ru");
  unsetenv("LANG");
  EXPECT_FALSE(gate->Unset.IsSet());
  EXPECT_EQ(gate->Unset.Text(), "");
}

TEST_F(TextTest, AMistakeTellsItsPlace) {
  std::pair<std::string, const char*> cases[] = {
      {"Lost", "signs.json: Lost.Title: there is no text 'Signs/Lost'"},
      {TextTable::KeyOf("Torn"), "torn.texts: Texts/Torn: line 3: 'Page' stands twice in the table"}};
  for (const auto& [key, mistake] : cases) try {
      assets.LoadObject(key);
      // Reached only if loading did not throw, which is a failure here.
      ADD_FAILURE() << key;
    } catch (const ContentError& error) {
      EXPECT_STREQ(error.what(), mistake);
    }
}

}  // namespace
