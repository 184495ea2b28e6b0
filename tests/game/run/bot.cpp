#include "tests/game/run/bot.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <nlohmann/json.hpp>
#include <optional>
#include <set>
#include <tuple>
#include <vector>

#include "engine/animation/animator.h"
#include "engine/app/state_report.h"
#include "engine/clock.h"
#include "engine/drawing/line_renderer.h"
#include "engine/input/input.h"
#include "engine/physics/body.h"
#include "engine/template.h"
#include "engine/ui/controls.h"
#include "engine/ui/ui.h"
#include "engine/world.h"
#include "game/combat/areas/laser_area_of_effects_behaviour.h"
#include "game/combat/effects/applier_context.h"
#include "game/combat/projectiles/projectile_behaviour.h"
#include "game/combat/runes/affix_core.h"
#include "game/core/managers.h"
#include "game/fighters/feedback/danger_mark.h"
#include "game/fighters/fight/fighters_manager.h"
#include "game/fighters/fighter_entity.h"
#include "game/floors/interactables/exit_door.h"
#include "game/floors/interactables/merchant_entity.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"
#include "game/run/room_setup_config.h"
#include "game/run/run_manager.h"
#include "game/run/run_setup.h"
#include "game/run_screens/loot_choices_ui_handler.h"
#include "game/run_screens/sequence_slots.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/framework/lui_views_controller.h"
#include "game/ui/widgets/lui_button.h"

namespace game {

using namespace engine;

namespace {

constexpr float Arm = 1.4f;  // how far off something can be struck or used

// How good he is.
constexpr double ReactionTime = 0.3, NoticesGround = 0.8, NoticesShots = 0.5, NoticesBlows = 0.5;
constexpr float HurtPart = 0.5f;  // of the health; then he is careful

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

bool IsEnemy(const Ref<FighterEntity>& fighter) {
  return Lives(fighter) && fighter->Team == FighterTeam::Enemy;
}

Ref<FighterEntity> NearestEnemy() {
  Ref<FighterEntity> nearest;
  for (const auto& fighter : Managers::Fighters->Fighters())
    if (IsEnemy(fighter) && fighter->HarmAuthorizer.CanReceive(FighterHarmType::Targetable) &&
        (!nearest || DistanceTo(fighter->Owner()) < DistanceTo(nearest->Owner())))
      nearest = fighter;
  return nearest;
}

Shape ShapeOf(const Collider& collider) {
  std::vector<Shape> shapes;
  collider.AddShapes(collider.Owner().Place(), shapes);
  return shapes.empty() ? Shape() : shapes.front();
}
// What flies does so above the ground on which he stands.
constexpr Vec2 Height{0, 0.55f};

// None while it does nothing.
std::optional<Shape> ShapeOf(const AreaOfEffectsBehaviour& area) {
  constexpr float BeamWidth = 0.4f;
  if (dynamic_cast<const LaserAreaOfEffectsBehaviour*>(&area)) {
    auto* beam = area.Find<LineRenderer>();
    if (!beam || beam->Points.empty()) return std::nullopt;
    return Shape{{beam->Points.front() - Height, beam->Points.back() - Height}, 2, BeamWidth};
  }
  auto* collider = area.Find<Collider>();
  return collider && collider->IsEnabled() ? std::optional(ShapeOf(*collider)) : std::nullopt;
}

// By somebody who stands there.
bool IsTaken(Vec2 place) {
  constexpr float Width = 0.8f;
  return std::ranges::any_of(Managers::Fighters->Fighters(), [&](const auto& fighter) {
    return IsEnemy(fighter) && Distance(fighter->Owner().Position(), place) < Width;
  });
}

bool IsHurt() {
  const auto& hero = *CurrentPlayer()->Fighter();
  return hero.CurrentHp() < HurtPart * hero.MaxHp();
}

std::vector<School> SchoolsOf(const IDescribableItem& item) {
  auto* context = dynamic_cast<const ICombatEffectsApplierContext*>(&item);
  auto applier = context ? context->Applier() : nullptr;
  return applier ? applier->Schools() : std::vector<School>();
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
std::vector<Bot::ButtonInReach> Bot::ButtonsInReach() {
  static const std::set<std::string> leadElsewhere = {"settings", "leave", "abandon", "hammer", "attributes"};
  std::vector<ButtonInReach> seen;
  for (const auto& shown : Ui::Current().Look()) {
    auto* button = shown.Element->Find<Button>();
    Vec2 size = shown.Clip.Size();
    if (!button || !button->IsUsable() || shown.Alpha <= 0 || size.x <= 0 || size.y <= 0 ||
        leadElsewhere.contains(button->Name()))
      continue;
    auto area = shown.Element->Area();
    std::uniform_real_distribution<float> part(0.1f, 0.9f);
    Vec2 point{area.min.x + area.Size().x * part(_dice), area.min.y + area.Size().y * part(_dice)};
    seen.push_back({button, shown.Element->ToScreen(point)});
  }
  std::erase_if(seen, [](const ButtonInReach& button) {
    const auto& hits = Ui::Current().HitTest(button.Point);
    return hits.empty() || !hits.front()->IsBelow(button.Button->Owner());
  });
  return seen;
}

void Bot::TapSomething() {
  constexpr double Slips = 0.04;
  if (GameClock.realNow < _nextTap) return;
  _nextTap = GameClock.realNow + 0.25;
  auto buttons = ButtonsInReach();
  if (buttons.empty()) return;
  std::ranges::shuffle(buttons, _dice);
  const auto& best = Chance() < Slips
                         ? buttons.front()
                         : *std::ranges::max_element(
                               buttons, {}, [this](const auto& button) { return Appeal(*button.Button); });
  if (auto* card = best.Button->Owner().FindInParents<LootChoiceUiHandler>(); card && card->Item())
    for (School school : SchoolsOf(*card->Item())) ++_schools[school];
  _finger = best.Point;
  Input::Current().SetTouch(0, TouchPhase::Began, _finger);
  _isTouching = true;
}

// Places in the sequence are given away before what they hold is rare.
double Bot::Appeal(const Button& button) {
  const auto& object = button.Owner();
  if (auto* card = object.FindInParents<LootChoiceUiHandler>(); card && card->Item())
    return 10 + Appeal(*card->Item());
  if (auto* place = object.Find<SequenceSlot>(); place && !object.Get<LuiButton>().IsToggleable)
    return 0;  // it only tells what it holds
  if (auto* skill = object.Find<PlayerSequenceSlotUiHandler>())
    return skill->SkillContext() ? 5 - OrderOf(skill->SkillContext()->Rarity()) : 9;
  if (auto* rune = object.Find<AffixSlotUiHandler>())
    return rune->AffixContext() ? 5 - OrderOf(rune->AffixContext()->Rarity()) : 9;
  if (button.Name() == "validate" || button.Name() == "continue") return 10;
  if (button.Name() == "cancel") return -9;
  return 0;
}
double Bot::Appeal(const IDescribableItem& item) {
  bool isKnown = std::ranges::any_of(SchoolsOf(item), [this](School school) { return _schools[school] > 0; });
  return 2 * OrderOf(item.Rarity()) + (isKnown ? 1.5 : 0);
}
// By what hangs above it.
double Bot::Appeal(const ExitDoor& door) const {
  static const std::map<std::string, double> likes = {
      {"FightForPassive", 3},   {"FightForUpgrade", 3},     {"FightForEpicSkill", 3}, {"FightForSkill", 2},
      {"FightForFirstRune", 2}, {"FightForLocalRune", 2},   {"FightForNewRune", 2},   {"FightForCoins", -1},
      {"FightForPotion", -1},   {"FightForFamiliarRune", 2}};
  static const std::set<std::string> heals = {"FightForPotion", "FightForHeart", "Fountain"};
  if (!door.LinkedRoomSetup) return 0;
  const auto& room = door.LinkedRoomSetup->Id();
  if (IsHurt() && heals.contains(room)) return 9;
  auto found = likes.find(room);
  return found == likes.end() ? 0 : found->second;
}

void Bot::Fight(const FighterEntity& enemy) {
  float distance = DistanceTo(enemy.Owner());
  Press("Gamepad/East", false);
  Press("Gamepad/North", distance < 3 && Happens(2));
  LookForDanger();
  if (Flee()) return;
  Press("Gamepad/West", distance < 2 * Arm && Happens(IsHurt() ? 0.5 : 0.15));
  GoAstrayNowAndThen(IsHurt() ? 0.8 : 0.3);
  // Blows carry him forward.
  Vec2 way = (enemy.Owner().Position() - Hero().Position()).Normalized();
  bool isWaySafe = IsSafe(Hero().Position() + way * std::min(distance, 0.6f)) &&
                   (distance > 2 * Arm || IsSafe(Hero().Position() + way * std::min(distance, Arm)));
  constexpr uint64_t LettingGo = 120;  // frames: a button held too long may have been forgotten
  Press("Gamepad/South", isWaySafe && GameClock.frame % LettingGo != 0);
  if (GameClock.realNow < _whimEnds) return Walk(_whim);
  if (distance < 0.8f * Arm || !isWaySafe) return Walk({});
  WalkTo(enemy.Owner().Position());
}

void Bot::Notice(const Component& source, const Shape& shape, double chance, double lasting) {
  double now = GameClock.now;
  auto [found, isNew] = _dangers.try_emplace(source.Id());
  auto& danger = found->second;
  if (isNew)
    danger.ReactsAt = Chance() < chance ? now + ReactionTime : std::numeric_limits<double>::infinity();
  danger.Shape = shape;
  danger.Ends = now + lasting;
}

void Bot::LookForDanger() {
  constexpr double BetweenLooks = 0.1, BlowLasts = 0.9;
  if (GameClock.now < _nextLook) return;
  _nextLook = GameClock.now + BetweenLooks;
  constexpr float Width = 0.4f;  // of the hero; marks know it
  auto notice = [this](const Component& source, Shape shape, double chance) {
    shape.Radius += Width;
    Notice(source, shape, chance);
  };
  for (const auto& object : World::Current().Objects()) {
    if (!object->IsActiveSelf()) continue;
    for (auto* mark : object->FindAll<DangerMark>(Include::Active))
      if (mark->IsEnabled()) Notice(*mark, mark->Ground().front(), NoticesGround, BlowLasts);
    for (auto* area : object->FindAll<AreaOfEffectsBehaviour>(Include::Active))
      if (auto shape = ShapeOf(*area); shape && IsEnemy(area->Caster())) notice(*area, *shape, NoticesGround);
    for (auto* shot : object->FindAll<ProjectileBehaviour>(Include::Active)) {
      auto* body = shot->Owner().Find<Body>();
      if (!body || shot->Team() != FighterTeam::Enemy || !shot->HasActiveProjectileState()) continue;
      constexpr float Ahead = 0.6f, ShotWidth = 0.25f;
      Vec2 from = shot->Owner().Position() - Height;
      notice(*shot, {{from, from + body->Velocity() * Ahead}, 2, ShotWidth}, NoticesShots);
    }
  }
  for (const auto& fighter : Managers::Fighters->Fighters())
    if (IsEnemy(fighter) && fighter->CurrentlyUsedSkill)
      notice(*fighter, Shape::Circle(fighter->Owner().Position(), 1), NoticesBlows);
  std::erase_if(_dangers, [](const auto& danger) { return danger.second.Ends < GameClock.now; });
  float health = CurrentPlayer()->Fighter()->CurrentHp();
  if (std::exchange(_health, health) > health)  // now he knows
    for (auto& [source, danger] : _dangers)
      if (IsIn(danger, Hero().Position()))
        danger.ReactsAt = std::min(danger.ReactsAt, GameClock.now + ReactionTime);
}

bool Bot::IsIn(const Danger& danger, Vec2 place) { return Touches(Shape::Circle(place, 0), danger.Shape); }

bool Bot::IsSafe(Vec2 place) const {
  return std::ranges::none_of(_dangers, [&](const auto& danger) {
    return danger.second.ReactsAt <= GameClock.now && IsIn(danger.second, place);
  });
}

bool Bot::Flee() {
  constexpr float FarAway = 1.5f;
  constexpr double UsesAbility = 0.7;
  Vec2 here = Hero().Position();
  if (IsSafe(here)) return false;
  bool isNew = GameClock.now > _refugeEnds || !IsSafe(_refuge);
  if (isNew) {
    auto refuge = FindRefuge();
    if (!refuge) return false;
    _refuge = *refuge;
    _refugeEnds = GameClock.now + 0.5;
  }
  Press("Gamepad/South", false);
  Press("Gamepad/West", isNew && (Distance(here, _refuge) > FarAway || IsHurt()) && Chance() < UsesAbility);
  WalkTo(_refuge);
  return true;
}

std::optional<Vec2> Bot::FindRefuge() {
  constexpr int Directions = 12;
  float first = static_cast<float>(Chance()) * 360;
  for (float distance : {0.6f, 1.2f, 1.8f, 2.6f, 3.6f})
    for (int i = 0; i < Directions; ++i) {
      Vec2 place =
          Hero().Position() + Vec2{distance, 0}.Rotated(first + 360.f / Directions * static_cast<float>(i));
      if (IsSafe(place) && !IsTaken(place) && !IsTaken((place + Hero().Position()) / 2) &&
          Guide().CanReach(place))
        return place;
    }
  return std::nullopt;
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
    auto* door = dynamic_cast<ExitDoor*>(thing);
    return std::tuple(_triedInThisRoom[thing], door != nullptr, door ? -Appeal(*door) : 0);
  };
  auto* next = *std::ranges::min_element(things, {}, order);
  ++_triedInThisRoom[next];
  return next;
}

NavAgent& Bot::Guide() {
  if (!_guide) {  // a new room
    _triedInThisRoom.clear();
    _guide = &World::Current().Add("Guide").Add<NavAgent>();
    _guide->Radius = 0;
  }
  _guide->Warp(Hero().Position());
  return *_guide;
}

void Bot::WalkTo(Vec2 place) {
  Guide().SetDestination(place);
  Vec2 way = _guide->Velocity();
  Walk(way == Vec2{} ? place - Hero().Position() : way);
}

void Bot::Walk(Vec2 direction) {
  Move("Gamepad/LeftStick", direction == Vec2{} ? direction : direction.Normalized());
}

}  // namespace game
