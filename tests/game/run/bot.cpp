#include "tests/game/run/bot.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <nlohmann/json.hpp>
#include <optional>
#include <set>
#include <vector>

#include "engine/animation/animator.h"
#include "engine/app/state_report.h"
#include "engine/clock.h"
#include "engine/input/input.h"
#include "engine/template.h"
#include "engine/ui/controls.h"
#include "engine/ui/ui.h"
#include "engine/world.h"
#include "game/core/managers.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/fighters/fighter_entity.h"
#include "game/floors/interactables/exit_door.h"
#include "game/floors/interactables/merchant_entity.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "game/run/room_setup_config.h"
#include "game/run/run_manager.h"
#include "game/run/run_setup.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_views_controller.h"

namespace game {

using namespace engine;

namespace {

constexpr double Arm = 1.4;  // how far off something can be struck or used

void Move(const char* control, Vec2 value) {
  auto& input = Input::Current();
  auto isGamepad = [](const InputDevice& device) { return device.Class == DeviceClass::Gamepad; };
  if (std::ranges::none_of(input.Devices(), isGamepad)) input.ConnectGamepad({});
  input.Set(Control::Named(control), value);
}
void Press(const char* control, bool isDown) { Move(control, {isDown ? 1.f : 0.f, 0}); }
// Taps quickly, as long as that is so.
void Hammer(const char* control, bool isWanted) { Press(control, isWanted && GameClock.frame % 6 < 3); }

SceneObject& Hero() { return CurrentPlayer()->Fighter()->Owner(); }
float DistanceTo(const SceneObject& object) { return Distance(object.Position(), Hero().Position()); }

// Whether the player only sees the room, and can do something in it.
bool IsPlaying() {
  const auto& screen = Managers::GlobalUi->CurrentSceneController();
  return Managers::Run->CurrentRunState() == CurrentRunState::InRun &&
         World::Current().CurrentScene() == "Run" && screen && screen->HasOnlyDefaultView() &&
         !Managers::GlobalUi->IsPopupOpen();
}

Ref<SceneObject> NearestEnemy() {
  Ref<SceneObject> nearest;
  for (const auto& fighter : Managers::Fighters->Fighters())
    if (fighter && fighter->Team == FighterTeam::Enemy && !fighter->IsDead() &&
        fighter->HarmAuthorizer.CanReceive(FighterHarmType::Targetable) &&
        (!nearest || DistanceTo(fighter->Owner()) < DistanceTo(*nearest)))
      nearest = &fighter->Owner();
  return nearest;
}

}  // namespace

std::string Bot::Situation() const {
  std::string text =
      fmt::format("{} s, scene {}", static_cast<int>(GameClock.realNow), World::Current().CurrentScene());
  if (const auto& run = Managers::Run->RunSetup)
    text += fmt::format(", seed {}, place {}.{}.{} ({})", run->Seed, run->CurrentAreaIndex,
                        run->CurrentSubAreaIndex, run->CurrentRoomIndex,
                        run->CurrentRoom().SelectedOption ? run->CurrentRoom().SelectedOption->Id() : "?");
  for (const char* state : {"screens", "controls", "clock", "fighters"})
    text += fmt::format("\n{}: {}", state, StateReport::Of(state).dump());
  if (auto* body = Hero().FindInChildren<Animator>()) text += "\nthe hero plays " + body->State();
  return text;
}

bool Bot::Happens(double perSecond) {
  return std::uniform_real_distribution<>(0, 1)(_dice) < perSecond * GameClock.realDelta;
}

void Bot::Act() {
  if (_isTouching) {
    Input::Current().SetTouch(0, TouchPhase::Ended, _finger);
    _isTouching = false;
  }
  auto enemy = IsPlaying() ? NearestEnemy() : nullptr;
  if (enemy) {
    Fight(*enemy);
  } else {
    for (const char* button : {"Gamepad/South", "Gamepad/West", "Gamepad/North"}) Press(button, false);
    if (IsPlaying()) return LookAround();
    Press("Gamepad/East", false);
    Walk({});
    TapSomething();
  }
}

// Any button that can be seen, wherever a finger reaches it: something may lie over its middle.
std::vector<Vec2> Bot::ButtonsInReach() {
  static const std::set<std::string> leadElsewhere = {"settings", "leave", "abandon", "hammer", "attributes"};
  std::vector<std::pair<SceneObject*, Vec2>> seen;
  for (const auto& shown : Ui::Current().Look()) {
    auto* button = shown.Element->Find<Button>();
    Vec2 size = shown.Clip.Size();
    if (!button || !button->IsUsable() || shown.Alpha <= 0 || size.x <= 0 || size.y <= 0 ||
        leadElsewhere.contains(button->Name()))
      continue;
    auto area = shown.Element->Area();
    std::uniform_real_distribution<float> part(0.1f, 0.9f);
    Vec2 point{area.min.x + area.Size().x * part(_dice), area.min.y + area.Size().y * part(_dice)};
    seen.emplace_back(&button->Owner(), shown.Element->ToScreen(point));
  }
  std::vector<Vec2> inReach;
  for (const auto& [button, point] : seen) {
    const auto& hits = Ui::Current().HitTest(point);
    if (!hits.empty() && hits.front()->IsBelow(*button)) inReach.push_back(point);
  }
  return inReach;
}

void Bot::TapSomething() {
  if (GameClock.realNow < _nextTap) return;
  _nextTap = GameClock.realNow + 0.25;
  auto buttons = ButtonsInReach();
  if (buttons.empty()) return;
  _finger = buttons[Any(buttons.size())];
  Input::Current().SetTouch(0, TouchPhase::Began, _finger);
  _isTouching = true;
}

void Bot::Fight(const SceneObject& enemy) {
  bool isNear = DistanceTo(enemy) < Arm;
  Hammer("Gamepad/South", isNear || Happens(10));
  Press("Gamepad/West", Happens(0.5));
  Press("Gamepad/North", Happens(0.5));
  Press("Gamepad/East", false);
  GoAstrayNowAndThen(0.4);
  if (GameClock.realNow < _whimEnds)
    Walk(_whim);
  else
    WalkTo(enemy.Position());
}

void Bot::GoAstrayNowAndThen(double perSecond) {
  if (!Happens(perSecond)) return;
  float angle = std::uniform_real_distribution<float>(0, 6.28f)(_dice);
  _whim = {std::cos(angle), std::sin(angle)};
  _whimEnds = GameClock.realNow + 0.6;
}

// Uses one thing after another: first what stands there, then a door.
void Bot::LookAround() {
  constexpr double ToGetThere = 10, ToUseIt = 1.5;  // seconds
  if (!_goal || !_goal->Owner().IsActive() || GameClock.realNow > _goalEnds) {
    _goal = SomethingToUse();
    _goalEnds = GameClock.realNow + ToGetThere;
  }
  if (!_goal) return Walk({});
  GoAstrayNowAndThen(0.1);  // or something in the way keeps him for ever
  if (GameClock.realNow < _whimEnds) return Walk(_whim);
  bool isNear = DistanceTo(_goal->Owner()) < Arm;
  if (isNear) _goalEnds = std::min(_goalEnds, GameClock.realNow + ToUseIt);
  Hammer("Gamepad/East", isNear);
  Hammer("Gamepad/South", std::fmod(GameClock.realNow, 3) < 0.5);  // crates, and whatever else is in the way
  WalkTo(_goal->Owner().Position());
}

Ref<ActionButtonInteractable> Bot::SomethingToUse() {
  std::vector<ActionButtonInteractable*> things;
  for (const auto& object : World::Current().Objects()) {
    if (!object->IsActiveSelf()) continue;
    for (auto* thing : object->FindAll<ActionButtonInteractable>(Include::Active))
      if (thing->CanBeInteractedWith() && !dynamic_cast<MerchantEntity*>(thing)) things.push_back(thing);
  }
  if (things.empty()) return nullptr;
  std::ranges::shuffle(things, _dice);
  auto order = [&](ActionButtonInteractable* thing) {
    return std::pair(_triedInThisRoom[thing], dynamic_cast<ExitDoor*>(thing) != nullptr);
  };
  auto* next = *std::ranges::min_element(things, {}, order);
  ++_triedInThisRoom[next];
  return next;
}

void Bot::WalkTo(Vec2 place) {
  if (!_guide) {  // a new room
    _triedInThisRoom.clear();
    _guide = &World::Current().Add("Guide").Add<NavAgent>();
    _guide->Radius = 0;
  }
  _guide->Warp(Hero().Position());
  _guide->SetDestination(place);
  Vec2 way = _guide->Velocity();
  Walk(way == Vec2{} ? place - Hero().Position() : way);
}

void Bot::Walk(Vec2 direction) {
  Move("Gamepad/LeftStick", direction == Vec2{} ? direction : direction.Normalized());
}

}  // namespace game
