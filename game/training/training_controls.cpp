#include "game/training/training_controls.h"

#include <algorithm>

#include "engine/clock.h"
#include "engine/drawing/screen.h"
#include "engine/input/input.h"
#include "engine/template.h"
#include "engine/ui/ui.h"
#include "game/combat/skills/skill_core.h"
#include "game/core/managers.h"
#include "game/fighters/fighter_animations_handler.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_skills_handler.h"
#include "game/fighters/movement/fighter_movement_handler.h"
#include "game/player/player_entity.h"
#include "game/player/player_inputs_manager.h"

using namespace engine;

namespace game {

REGISTER_TYPE(TrainingControls);

namespace {

constexpr size_t AffixSlots = 3;
constexpr float StickRadius = 0.1f;  // in heights of the screen
constexpr double Patience = 0.5;     // seconds: a stroke lasts as long

bool IsOnTheLeft(const ScreenTouch& touch) { return touch.Start.x < Screen::Current().Size().x / 2; }
bool IsForTheRoom(const ScreenTouch& touch) { return Ui::Current().HitTest(touch.Start).empty(); }

bool IsForASkill(const ScreenTouch& touch) { return !IsOnTheLeft(touch) && IsForTheRoom(touch); }

// The right half is a pad of two columns, which begins at the bottom.
size_t SkillAt(Vec2 place) {
  constexpr size_t Rows = 6;
  Vec2 screen = Screen::Current().Size();
  auto row = static_cast<size_t>(place.y / screen.y * Rows);
  return place.x < screen.x * 0.75f ? row + Rows : row;
}

Vec2 ThumbDirection() {
  for (const auto& touch : Input::Current().Touches())
    if (IsOnTheLeft(touch) && touch.Phase < TouchPhase::Ended && IsForTheRoom(touch))
      return ((touch.Position - touch.Start) / (StickRadius * Screen::Current().Size().y)).Shortened(1);
  return {};
}

}  // namespace

void TrainingControls::OnStarted() {
  _fighter = Find<FighterEntity>();
  _fighter->Attributes.InitializeCharacterAttributes(*_attributes, {}, {}, {});
  _fighter->InitializeWeapon();
  _fighter->Animations->Initialize();
  for (const auto& skill : _fighter->Skills->Skills)
    Find<PlayerEntity>()->Sequence->Skills.push_back({skill, std::vector<AffixSlot>(AffixSlots)});
  for (const auto& skill : _skills) skill->Changed += {this, &TrainingControls::HearSkill};
}

void TrainingControls::OnUpdate() {
  if (Managers::PlayerInputs && !Managers::PlayerInputs->AreCharacterActionsActive()) return;  // in a menu
  Vec2 direction = _move->Vector();
  if (direction == Vec2()) direction = ThumbDirection();
  if (direction != Vec2()) _fighter->Movement->MoveInDirection(direction, direction);
  HearTaps();
  CastWhatIsWanted();
}

void TrainingControls::HearSkill(const InputContext& input) {
  if (input.Phase != InputPhase::Started) return;
  auto used = std::ranges::find_if(_skills, [&](const auto& skill) { return skill.Get() == &input.Action; });
  Want(static_cast<size_t>(used - _skills.begin()));
}

void TrainingControls::HearTaps() {
  for (const auto& touch : Input::Current().Touches())
    if (touch.Phase == TouchPhase::Began && IsForASkill(touch)) Want(SkillAt(touch.Start));
}

bool TrainingControls::IsHeld(size_t skill) const {
  return (skill < _skills.size() && _skills[skill]->IsHeld()) ||
         std::ranges::any_of(Input::Current().Touches(), [&](const ScreenTouch& touch) {
           return touch.Phase < TouchPhase::Ended && IsForASkill(touch) && SkillAt(touch.Start) == skill;
         });
}

void TrainingControls::Want(size_t skill) {
  _wanted = skill;
  _wantedUntil = GameClock.now + Patience;
}

// Whoever asks a little early gets the skill as soon as the hero is free, and whoever holds on gets it again.
std::optional<size_t> TrainingControls::Wanted() const {
  if (GameClock.now < _wantedUntil || IsHeld(_wanted)) return _wanted;
  for (size_t skill = 0; skill < _skills.size(); ++skill)
    if (IsHeld(skill)) return skill;
  return {};
}

void TrainingControls::CastWhatIsWanted() {
  const auto& skills = _fighter->Skills->Skills;
  auto wanted = Wanted();
  if (wanted && *wanted < skills.size() &&
      skills[*wanted]->Skill->TryCast(_fighter->Facing(),
                                      SkillTargetingType::BroadPreferredDirectionGlobalFallback))
    _wantedUntil = 0;
}

}  // namespace game
