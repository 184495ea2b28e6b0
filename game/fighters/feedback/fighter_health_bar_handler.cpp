#include "game/fighters/feedback/fighter_health_bar_handler.h"

#include <algorithm>

#include "engine/template.h"
#include "game/fighters/fighter_entity.h"

namespace game {

using namespace engine;

REGISTER_TYPE(FighterHealthBarHandler);

namespace {
constexpr float CatchupDelay = 0.15f;  // seconds that what was lost is seen
constexpr float CatchupStep = 0.02f;   // of the bar, in each physics step
}  // namespace

void FighterHealthBarHandler::Toggle(const Ref<SceneObject>& object, bool on) {
  if (object) object->SetActive(on);
}

void FighterHealthBarHandler::Fill(const Ref<SceneObject>& bar, float part) {
  if (bar) bar->SetLocalScale({std::clamp(part, 0.f, 1.f), 1});
}

void FighterHealthBarHandler::OnStarted() {
  if (Fighter->IsDead()) return OnDeath();  // a bar that its death has only now uncovered
  Toggle(_hpBarContainer, true);
  for (auto* attribute : {&AttributeType::Hp, &AttributeType::Shield})
    Fighter->Attributes.AddAttributeChangedCallback(*attribute, {this, &FighterHealthBarHandler::OnHpUpdate});
  Fighter->OnDeath += {this, &FighterHealthBarHandler::OnDeath};
  _maxInitialShield = Fighter->Attributes.GetCurrentAmount(AttributeType::Shield);
  UpdateHpBar();
}

void FighterHealthBarHandler::OnDeath() { Owner().SetActive(false); }

void FighterHealthBarHandler::UpdateHpBar() {
  _currentHpPercentage = Fighter->Attributes.GetCurrentAmountPercentage(AttributeType::Hp);
  Fill(_hpBar, _currentHpPercentage);
  _backgroundCatchupDelay = CatchupDelay;

  float shield = Fighter->Attributes.GetCurrentAmount(AttributeType::Shield);
  _shieldHasDepletedOnce |= shield <= 0;
  Toggle(_shieldIcon, shield > 0);
  // The shield that it came with fills the bar; later ones are measured against its health.
  Fill(_shieldBar, shield > 0 ? shield / (_shieldHasDepletedOnce ? Fighter->MaxHp() : _maxInitialShield) : 0);
}

void FighterHealthBarHandler::OnPhysicsStep() {
  if (_backgroundCatchupDelay < 0 && _backgroundHpPercentage != _currentHpPercentage) {
    _backgroundHpPercentage +=
        std::clamp(_currentHpPercentage - _backgroundHpPercentage, -CatchupStep, CatchupStep);
    Fill(_whiteBar, _backgroundHpPercentage);
  }
  _backgroundCatchupDelay -= Clock::PhysicsStep;
}

}  // namespace game
