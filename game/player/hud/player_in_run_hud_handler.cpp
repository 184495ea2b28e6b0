#include "game/player/hud/player_in_run_hud_handler.h"

#include <algorithm>
#include <limits>

#include "engine/rounding.h"
#include "engine/template.h"
#include "game/combat/statuses/status_core.h"
#include "game/core/managers.h"
#include "game/fighters/feedback/fighter_status_icons_handler.h"
#include "game/fighters/fighter_entity.h"
#include "game/fighters/fighter_statuses_handler.h"
#include "game/player/player_entity.h"
#include "game/player/player_manager.h"

namespace game {

using namespace engine;

REGISTER_TYPE(PlayerInRunHudHandler);
REGISTER_TYPE(PlayerInRunHpBarHandler);

namespace {
constexpr float OverlayHolds = 1, OverlayFades = 2;  // seconds of real time
const AttributeType* const Shown[] = {&AttributeType::Hp, &AttributeType::Shield, &AttributeType::GreyHp};

std::string Rounded(float amount) { return std::to_string(RoundHalfEven(amount)); }
}  // namespace

void PlayerInRunHudHandler::OnStarted() {
  Managers::Player->Hud = this;
  _onPlayerHitOverlay->Color.a = 0;
  auto& fighter = *Managers::Player->Player()->Fighter();
  fighter.StatusIcons = _statusesHandler;
  for (const auto& status : fighter.Statuses->AppliedStatuses())
    if (status->Status && status->Status->ShowStatusAboveFighter) _statusesHandler->AddStatusIcon(status);
}

void PlayerInRunHudHandler::ActivatePlayerHitOverlay() {
  _playerHitOverlayTween.Kill();
  auto& color = _onPlayerHitOverlay->Color;
  color.a = 1;
  Color clear = color;
  clear.a = 0;
  _playerHitOverlayTween = TweenTo(*_onPlayerHitOverlay, &Image::Color, color, OverlayHolds)
                               .Append(TweenTo(*_onPlayerHitOverlay, &Image::Color, clear, OverlayFades))
                               .OnRealTime();
}

void PlayerInRunHpBarHandler::OnStarted() {
  Refresh();
  for (const auto* attribute : Shown)
    Managers::Player->Player()->Fighter()->Attributes.AddAttributeChangedCallback(
        *attribute, {this, &PlayerInRunHpBarHandler::UpdateHpUi});
}

void PlayerInRunHpBarHandler::OnDestroyed() {
  if (!CurrentPlayerFighter()) return;
  for (const auto* attribute : Shown)
    Managers::Player->Player()->Fighter()->Attributes.RemoveAttributeChangedCallback(
        *attribute, {this, &PlayerInRunHpBarHandler::UpdateHpUi});
}

void PlayerInRunHpBarHandler::UpdateHpUi(const AttributeChange&) { Refresh(); }

void PlayerInRunHpBarHandler::Refresh() {
  const auto& fighter = *Managers::Player->Player()->Fighter();
  float most = std::max(1.0f, fighter.MaxHp()), health = fighter.CurrentHp();
  float shield = fighter.Attributes.GetCurrentAmount(AttributeType::Shield);
  float grey = fighter.Attributes.GetCurrentAmount(AttributeType::GreyHp);
  _hpBar->FillAmount = health / most;
  _heart->SetFloat("Health", health / most);
  _greyHpBar->FillAmount = std::min(1.0f, (health + grey) / most);
  _shieldBar->FillAmount = std::min(1.0f, shield / most);
  _currentHpText->Text = Rounded(health);
  _totalHpText->Text = Rounded(fighter.MaxHp());
  bool hasShield = shield > std::numeric_limits<float>::min();
  _shieldIcon->SetActive(hasShield);
  _currentShieldText->Owner().SetActive(hasShield);
  _currentShieldText->Text = "(" + Rounded(shield) + ")";
}

}  // namespace game
