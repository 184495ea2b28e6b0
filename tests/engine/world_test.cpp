// The order in which things come to life, run and end, also when hooks turn the world upside down.
#include "engine/world.h"

#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "engine/assets.h"
#include "engine/template.h"

using namespace engine;

namespace {

using Names = std::vector<std::string>;
Names Heard;
std::function<void(Component&, const std::string&)> OnHook;

class Teller : public Component {
 public:
  AUTHORED(Component)
  void OnCreated() override { Tell("created"); }
  void OnEnabled() override { Tell("enabled"); }
  void OnStarted() override { Tell("started"); }
  void OnPhysicsStep() override { Tell("step"); }
  void OnUpdate() override { Tell("update"); }
  void OnLateUpdate() override { Tell("late"); }
  void OnDisabled() override { Tell("disabled"); }
  void OnDestroyed() override { Tell("destroyed"); }
  Routine Wait(Wait wait, std::string what) {
    co_await wait;
    Tell(what);
  }

 private:
  void Tell(const std::string& what) {
    Heard.push_back(Name() + " " + what);
    if (OnHook) OnHook(*this, what);
  }
};
REGISTER_TYPE(Teller);

class WorldTest : public testing::Test {
 protected:
  WorldTest() {
    Heard.clear();
    OnHook = nullptr;
  }
  ~WorldTest() override { OnHook = nullptr; }

  Names Said() { return std::exchange(Heard, {}); }
  static std::string Node(const std::string& name, const std::string& more = "") {
    return R"({"name": ")" + name + R"(", "components": [{"type": "Teller"}])" + more + "}";
  }
  SceneObject& Make(const std::string& json) {
    _templates.push_back(SceneObject::LoadTemplate(Json::parse(json)));
    return world.Instantiate(*_templates.back());
  }

  std::vector<std::unique_ptr<SceneObject>> _templates;
  Assets assets;
  World world;
};

TEST_F(WorldTest, AFrameCallsEachHookInItsPlace) {
  auto& object = Make(Node("a", R"(, "children": [)" + Node("b") + "]"));
  EXPECT_EQ(Said(), (Names{"a created", "a enabled", "b created", "b enabled"}));

  auto& teller = *object.Find<Teller>();
  teller.StartRoutine(teller.Wait(NextFrame(), "next frame"));
  teller.StartRoutine(teller.Wait(EndOfFrame(), "end of frame"));
  teller.StartRoutine(teller.Wait(PhysicsStep(), "physics step"));
  world.Frame(0.02);
  EXPECT_EQ(Said(), (Names{"a started", "b started", "a step", "b step", "a physics step", "a update",
                           "b update", "a next frame", "a late", "b late", "a end of frame"}));
  GameClock.scale = 0;
  world.Frame(0.02);
  EXPECT_EQ(Said(), (Names{"a update", "b update", "a late", "b late"}));

  world.Destroy(object);
  EXPECT_EQ(Said(), Names{});
  EXPECT_TRUE(world.Objects().empty());
  world.Frame(0.02);
  EXPECT_EQ(Said(), (Names{"a update", "b update", "a late", "b late", "a disabled", "b disabled",
                           "a destroyed", "b destroyed"}));
}

TEST_F(WorldTest, WhatHidesItselfWhenCreatedIsCreatedLaterBelow) {
  OnHook = [](Component& component, const std::string& what) {
    if (component.Name() == "view" && what == "created") component.Owner().SetActive(false);
  };
  auto& view = Make(Node("view", R"(, "children": [)" + Node("button") + "]"));
  EXPECT_EQ(Said(), Names{"view created"});
  view.SetActive(true);
  EXPECT_EQ(Said(), (Names{"view enabled", "button created", "button enabled"}));
}

TEST_F(WorldTest, DeactivatingStopsRoutinesAndDisablingDoesNot) {
  auto& first = *Make(Node("a")).Find<Teller>();
  auto& second = *Make(Node("b")).Find<Teller>();
  first.StartRoutine(first.Wait(Seconds(0.01), "came through"));
  second.StartRoutine(second.Wait(Seconds(0.01), "came through"));
  first.SetEnabled(false);
  second.Owner().SetActive(false);
  second.Owner().SetActive(true);
  Said();
  world.Frame(0.015);
  EXPECT_EQ(Said(), (Names{"b started", "b update", "a came through", "b late"}));
  second.Owner().SetActive(false);
  EXPECT_TRUE(second.StartRoutine(second.Wait(NextFrame(), "never")).expired());
}

TEST_F(WorldTest, HooksMayChangeTheListTheyAreCalledFrom) {
  std::vector<SceneObject*> objects;
  for (auto* name : {"a", "b", "c", "d"}) objects.push_back(&Make(Node(name)));
  world.Frame(0);
  Said();
  OnHook = [&](Component& component, const std::string& what) {
    if (component.Name() != "b" || what != "update") return;
    objects[0]->SetActive(false);
    objects[2]->SetActive(false);
    objects[2]->SetActive(true);  // begins anew, with the next frame
    world.Destroy(component.Owner());
    Make(Node("e"));
  };
  world.Frame(0);
  EXPECT_EQ(Said(),
            (Names{"a update", "b update", "a disabled", "c disabled", "c enabled", "e created", "e enabled",
                   "d update", "b late", "d late", "c late", "b disabled", "b destroyed"}));
  world.Frame(0);
  EXPECT_EQ(Said(), (Names{"e started", "d update", "c update", "e update", "d late", "c late", "e late"}));
}

TEST_F(WorldTest, TheDyingMayDestroyWhatHangsBelowThem) {
  auto& tree = Make(Node("a", R"(, "children": [)" + Node("b") + "," + Node("c") + "]"));
  tree.SetActive(false);
  Said();
  OnHook = [&](Component& component, const std::string&) {
    if (component.Name() == "a") world.Destroy(*tree.ChildAt("b"));
  };
  world.Destroy(tree);
  world.Frame(0);
  EXPECT_EQ(Said(), (Names{"a destroyed", "b destroyed", "c destroyed"}));
}

TEST_F(WorldTest, ASceneChangeKeepsItsOrder) {
  assets.AddJson("scenes.json", R"({
    "Hub": {"children": [{"name": "hero", "survives": true, "components": [{"type": "Teller"}]},
                         {"name": "portal", "components": [{"type": "Teller"}]}]},
    "Run": {"children": [{"name": "door", "components": [{"type": "Teller"}]}]}})");
  struct Listener : Object {
    void Loaded(const std::string& scene) { Heard.push_back("loaded " + scene); }
    void Unloaded(const std::string& scene) { Heard.push_back("unloaded " + scene); }
    void Failed(const std::string& scene, const std::string&) { Heard.push_back("failed " + scene); }
  } listener;
  world.SceneLoaded += {&listener, &Listener::Loaded};
  world.SceneUnloaded += {&listener, &Listener::Unloaded};
  world.SceneFailed += {&listener, &Listener::Failed};

  world.LoadScene("Hub");
  EXPECT_EQ(Said(), Names{});
  world.Frame(0);
  EXPECT_EQ(Said(), (Names{"hero created", "hero enabled", "portal created", "portal enabled", "loaded Hub",
                           "hero started", "portal started", "hero update", "portal update", "hero late",
                           "portal late"}));

  OnHook = [&](Component&, const std::string& what) {
    if (what == "disabled") world.LoadScene("Nowhere");  // a hook of the scene that ends
  };
  world.LoadScene("Run");
  world.Frame(0);
  EXPECT_EQ(Said(),
            (Names{"portal disabled", "portal destroyed", "unloaded Hub", "door created", "door enabled",
                   "loaded Run", "door started", "hero update", "door update", "hero late", "door late"}));
  world.Frame(0);
  EXPECT_EQ(Heard.front(), "failed Nowhere");
  EXPECT_EQ(world.CurrentScene(), "Run");
  EXPECT_EQ(world.Objects().size(), 2u);
}

TEST_F(WorldTest, AMovedObjectTakesItsChildrenAlong) {
  auto& hand = Make(
      R"({"name": "hand", "position": [1, 0], "scale": 2, "children": [{"name": "ring", "position": [1, 0]}]})");
  auto& ring = *hand.ChildAt("ring");
  EXPECT_EQ(ring.Position(), (Vec2{3, 0}));
  hand.SetLocalRotation(90);
  EXPECT_NEAR(ring.Position().y, 2, 1e-5);
  auto& table = Make(R"({"name": "table", "position": [10, 10]})");
  ring.SetParent(&table, Keep::WorldPlace);
  EXPECT_NEAR(Distance(ring.Position(), {1, 2}), 0, 1e-5);
  EXPECT_NEAR(ring.Rotation(), 90, 1e-4);
  ring.SetParent(&hand);
  EXPECT_NEAR(Distance(ring.LocalPosition(), {-9, -8}), 0, 1e-5);
  EXPECT_THROW(hand.SetParent(&ring), std::exception);
}

TEST_F(WorldTest, WhatTheStepsMoveIsSeenBetweenThem) {
  auto& cart =
      Make(R"({"name": "cart", "components": [{"type": "Teller"}], "children": [{"name": "wheel"}]})");
  OnHook = [&](Component&, const std::string& what) {
    if (what == "step") cart.SetLocalPosition(cart.LocalPosition() + Vec2{0.1f, 0});
  };
  for (int frame = 1; frame <= 12; ++frame) {
    world.Frame(1 / 60.0);
    double steps = frame / 60.0 / Clock::PhysicsStep;
    EXPECT_NEAR(cart.ChildAt("wheel")->DrawnPlace().origin.x, std::max(0.0, steps - 1) * 0.1, 1e-4);
  }
  cart.SetPosition({5, 0});
  EXPECT_EQ(cart.DrawnPlace().origin.x, 5);  // who is put somewhere is there at once
}

// Content.

struct Amount {
  int Base = 3;
  float Factor = 1;
  AUTHORED(None, Base, Factor)
};
enum class Mood { Calm, Angry = 7 };
class Recipe : public Asset {
 public:
  AUTHORED(Asset, Next, Amounts, Feeling, Price)
  Ref<Recipe> Next;
  OrderedMap<std::string, Amount> Amounts;
  Mood Feeling = Mood::Calm;
  int Price = 0;
};
REGISTER_TYPE(Recipe);
class Menu : public Asset {
 public:
  AUTHORED(Asset, Dish)
  AssetRef<Recipe> Dish;
  std::string Follows;
  void OnLoaded() override { Follows = Dish->Next->AssetName(); }
};
REGISTER_TYPE(Menu);
class Cook : public Component {
 public:
  AUTHORED(Component, Favourite, Helper, Level)
  OPERATIONS(Component, Praise)
  Ref<Recipe> Favourite;
  Ref<Cook> Helper;
  int Level = 1;
  void Praise(Mood mood) { Level += static_cast<int>(mood); }
};
REGISTER_TYPE(Cook);

TEST_F(WorldTest, AssetsReferToEachOtherInCirclesAndTemplatesBuildOnOthers) {
  assets.AddJson("kitchen.json", R"({
    "Soup": {"type": "Recipe", "Next": "Bread", "Feeling": "Angry", "Amounts": {"salt": {"Base": 2}, "leek": {}}},
    "Bread": {"type": "Recipe", "Next": "Soup", "Feeling": 7},
    "Cook": {"components": [{"type": "Cook", "Favourite": "Soup", "Helper": "boy"}],
             "children": [{"name": "boy", "components": [{"type": "Cook"}]}]},
    "Chef": {"template": "Cook", "with": [{"type": "Cook", "Level": 5}, {"at": "boy", "type": "Cook", "Helper": "@Cook/boy"}]},
    "Inn": {"children": [{"name": "chef", "template": "Chef"}]},
    "GoodInn": {"template": "Inn", "with": [{"at": "chef/boy", "type": "Cook", "Level": 7}, {"at": "chef", "type": "Cook", "Level": 9}]}})");
  auto soup = assets.Load<Recipe>("Soup");
  EXPECT_EQ(soup->Next->Next, soup);
  EXPECT_EQ(soup->Next->Feeling, soup->Feeling);
  EXPECT_EQ(soup->Amounts.begin()->first, "salt");
  EXPECT_EQ(soup->Amounts.At("leek").Base, 3);

  auto& chef = world.Instantiate(*assets.Load<SceneObject>("Chef"));
  auto* cook = chef.Find<Cook>();
  EXPECT_EQ(cook->Level, 5);
  EXPECT_EQ(cook->Favourite, soup);
  EXPECT_EQ(cook->Helper, chef.ChildAt("boy")->Find<Cook>());
  EXPECT_EQ(cook->Helper->Helper, assets.Load<SceneObject>("Cook")->ChildAt("boy")->Find<Cook>());
  auto& inn = world.Instantiate(*assets.Load<SceneObject>("GoodInn"));
  EXPECT_EQ(inn.ChildAt("chef")->Get<Cook>().Level, 9);
  EXPECT_EQ(inn.ChildAt("chef/boy")->Get<Cook>().Level, 7);
  EXPECT_TRUE(cook->Call("Praise", {std::string("Angry")}));
  EXPECT_FALSE(cook->Call("Praise"));
  EXPECT_EQ(*cook->Field<int>("Level"), 12);
  EXPECT_EQ(cook->Field<float>("Level"), nullptr);
}

TEST_F(WorldTest, AnAssetMayLoadOthersWhenItIsLoaded) {
  assets.AddJson("menu.json", R"({
    "Lunch": {"type": "Menu", "Dish": "Soup"},
    "Soup": {"type": "Recipe", "Next": "Bread"},
    "Bread": {"type": "Recipe"}})");
  EXPECT_EQ(assets.Load<Menu>("Lunch")->Follows, "Bread");
}

TEST_F(WorldTest, AMistakeInTheContentTellsItsPlace) {
  struct Case {
    const char *content, *place, *text;
  } cases[] = {
      {R"({"A": {"type": "Recipe", "Price": 1.5}})", "f.json: A.Price", "a whole number, found 1.5"},
      {R"({"A": {"type": "Recipe", "Prize": 1}})", "f.json: A", "no field 'Prize'"},
      {R"({"A": {"type": "Recipe", "enabled": false}})", "f.json: A", "no field 'enabled'"},
      {R"({"A": {"type": "Recipe", "Next": "B"}})", "f.json: A.Next", "no asset 'B'"},
      {R"({"A": {"type": "Recipe", "Feeling": "Sad"}})", "f.json: A.Feeling", "none of Calm, Angry"},
      {R"({"A": {"type": "Recipe", "Amounts": {"salt": {"Base": "x"}}}})", "f.json: A.Amounts.salt.Base",
       "a whole number"},
      {R"({"A": {"children": [{"name": "b", "components": [{"type": "Cook", "Helper": "c"}]}]}})",
       "f.json: A.b.Cook.Helper", "leads nowhere"},
      {R"({"A": {"components": [{"type": "Cook", "Helper": "B"}]}, "B": {}})", "f.json: A.Cook.Helper",
       "begins with @"},
      {R"({"A": {"type": "Recipe", "Price": 1, "Price": 2}})", "f.json", "'Price' stands twice"},
      {R"({"A": {"template": "A"}})", "f.json: A", "made of itself"},
      {R"({"A": {"type": "Recipe", "Next": "C"}, "C": {"components": []}})", "f.json: A.Next", "is no"},
  };
  for (auto& [content, place, text] : cases) {
    Assets own;
    try {
      own.AddJson("f.json", content);
      own.LoadObject("A");
      ADD_FAILURE() << content;
    } catch (const std::exception& error) {
      EXPECT_TRUE(std::string(error.what()).starts_with(std::string(place) + ": ")) << error.what();
      EXPECT_NE(std::string(error.what()).find(text), std::string::npos) << error.what();
    }
  }
}

}  // namespace
