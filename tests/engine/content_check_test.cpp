#include "engine/content_check.h"

#include <gmock/gmock.h>

#include <nlohmann/json.hpp>

#include "engine/template.h"
#include "engine/tiles/room_map.h"

using namespace engine;

namespace {

class Opener : public Component {
 public:
  AUTHORED(Component, _popup)
  AssetRef<SceneObject> _popup;
};
REGISTER_TYPE(Opener);

class Follower : public Component {
 public:
  AUTHORED(Component)
};
REGISTER_TYPE(Follower, Opener);

enum class Taste { Sweet, Sour };
struct Spice {
  AUTHORED(None, Name, Amount)
  std::string Name;
  int Amount = 3;
};
class Dish : public Opener {
 public:
  AUTHORED(Opener, _taste, _spices, _plate)
  Taste _taste = Taste::Sour;
  std::vector<Spice> _spices;
  Ref<Follower> _plate;
};
REGISTER_TYPE(Dish);

TEST(ContentCheck, TellsEveryMistakeWithItsPlace) {
  Assets assets;
  assets.Add("Cellar", "Cellar.room", [] {
    return RoomMap::Parse(". floor\ns floor spawn\n# wall\nd floor door\n\n#####\n#s#d#\n#####\n");
  });
  assets.AddJson("a.json", R"({
    "Shop": {"children": [{"name": "button", "components": [{"type": "Opener", "_popup": "Price"}]}]},
    "Room": {"components": [{"type": "NavSurface", "Map": "Cellar"}]},
    "Ding": {"type": "SoundEvent", "Tracks": [{"Voices": [{"Notes": "A3 X"}]}]},
    "Lost": {"template": "Nobody"},
    "Alone": {"components": [{"type": "Follower"}]}})");
  EXPECT_THAT(FindContentMistakes(),
              testing::ElementsAre(
                  "a.json: Alone.Follower: needs a (anonymous namespace)::Opener on the same object",
                  "a.json: Ding: 'X' is no note like A3 or C#4", "a.json: Lost: there is no asset 'Nobody'",
                  "a.json: Room.NavSurface: nobody can walk to its door",
                  "a.json: Shop.button.Opener._popup: there is no asset 'Price'"));
}

TEST(ContentCheck, AFileSaysOnceWhatItNeedsOften) {
  Assets assets;
  assets.AddJson("a.json", R"({
    "$Name": "Bell",
    "$Button": {"name": "$Name", "children": [{"name": "left"}]},
    "Two": {"children": ["$Button", "$Button"]}})");
  auto two = assets.Load<SceneObject>("Two");
  EXPECT_EQ(two->Children().size(), 2u);
  EXPECT_TRUE(two->ChildAt("Bell/left"));
  EXPECT_FALSE(assets.Has("$Button"));
  EXPECT_THROW(assets.AddJson("b.json", R"({"$Other": 1, "Lost": {"name": "$Name"}})"), ContentError);
}

TEST(ContentCheck, TypesTellWhatCanBeWritten) {
  Json told;
  const auto& dish = AuthoredType::Named("Dish");
  dish.Create()->DescribeFields(told);
  EXPECT_EQ(told, Json::parse(R"({"_popup": "SceneObject", "_taste": "Sweet | Sour, otherwise Sour",
                                  "_spices": [{"Name": "text", "Amount": "whole number, otherwise 3"}],
                                  "_plate": "Follower"})"));
  EXPECT_THAT(dish.Bases(), testing::ElementsAre("Opener", "Component"));

  for (const auto* type : AuthoredType::All()) {
    Json fields;
    type->Create()->DescribeFields(fields);  // a record that holds its own kind would never end
  }
}

}  // namespace
