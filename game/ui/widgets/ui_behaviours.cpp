#include "game/ui/widgets/ui_behaviours.h"

#include <cmath>
#include <numbers>

#include "engine/clock.h"
#include "engine/random.h"
#include "engine/template.h"
#include "engine/ui/controls.h"
#include "game/app/services/phone_services.h"
#include "game/app/services/services.h"
#include "game/core/managers.h"
#include "game/core/time/time_utils.h"
#include "game/ui/framework/global_ui_manager.h"

namespace game {

using namespace engine;

REGISTER_TYPE(UiRandomFloatingAnimation);
REGISTER_TYPE(MatchWidthToHeight, LayoutRect);
REGISTER_TYPE(UiSpriteResizer, Image);
REGISTER_TYPE(ShownAnewEachDay);
REGISTER_TYPE(OpenLinkUiHandler);
REGISTER_TYPE(OpenURLButton, Button);

namespace {
constexpr float Pi = std::numbers::pi_v<float>;
constexpr float BaseAngularSpeed = Pi / 3, MinFrequencyMultiplier = 0.75f, MaxFrequencyMultiplier = 1.25f;
}  // namespace

UiRandomFloatingAnimation::Swing UiRandomFloatingAnimation::Swing::Random() {
  float phase = engine::Random::Range(0.f, 2 * Pi);
  return {phase, engine::Random::Range(MinFrequencyMultiplier, MaxFrequencyMultiplier)};
}
float UiRandomFloatingAnimation::Swing::At(float time) const { return std::sin(time * frequency + phase); }

void UiRandomFloatingAnimation::OnEnabled() {
  _position = LayoutRect::Of(Owner())->Position;
  _rotation = Owner().LocalRotation();
  _time = 0;
  _x = Swing::Random();
  _y = Swing::Random();
  _turn = Swing::Random();
}

void UiRandomFloatingAnimation::OnLateUpdate() {
  _time += GameClock.realDelta * BaseAngularSpeed * _speed / 100;
  LayoutRect::Of(Owner())->Position = _position + Vec2{_xFloating * _x.At(_time), _yFloating * _y.At(_time)};
  Owner().SetLocalRotation(_rotation + _rotationFloating * _turn.At(_time));
}

void UiRandomFloatingAnimation::OnDisabled() {
  LayoutRect::Of(Owner())->Position = _position;
  Owner().SetLocalRotation(_rotation);
}

void MatchWidthToHeight::OnLateUpdate() {
  auto& rect = *LayoutRect::Of(Owner());
  rect.SetWidth(rect.CurrentSize().y);
}

void UiSpriteResizer::OnLateUpdate() {
  const auto& sprite = Get<Image>().Sprite;
  if (!sprite) return;
  auto& rect = *LayoutRect::Of(Owner());
  const auto& picture = sprite->Image();
  Vec2 size{static_cast<float>(picture.Width), static_cast<float>(picture.Height)};
  rect.SetWidth(size.x * _imageSizeMultiplier);
  rect.SetHeight(size.y * _imageSizeMultiplier);
  Vec2 pivot = sprite->Pivot() / size;  // counted from above
  rect.Anchor.Pivot = {pivot.x, 1 - pivot.y};
}

void OpenURLButton::OnCreated() { Get<Button>().Clicked += {this, &OpenURLButton::Open}; }

namespace {
DateTime Today() { return TimeUtils::AdjustedDate(GameClock.LocalNow()); }
}  // namespace

void ShownAnewEachDay::OnEnabled() { _day = Today(); }
void ShownAnewEachDay::OnUpdate() {
  const auto& ui = *Managers::GlobalUi;
  if (_day == Today() || ui.IsPopupOpen() || ui.CurrentUiInputsState != UiInputsState::Base) return;
  if (ui.CurrentDisplayedScreen().BlockBackNavigation) return;  // a show that nobody can leave
  for (bool isShown : {false, true}) Owner().SetActive(isShown);
}

void OpenLinkUiHandler::OpenOtherLink(const std::string& link) { Services::Current().Links->Open(link); }
void OpenURLButton::Open() { Services::Current().Links->Open(_url); }

void OpenURLButton::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (!ILinks::IsOfTheWeb(_url)) tell("'" + _url + "' is no page of the web");
}

}  // namespace game
