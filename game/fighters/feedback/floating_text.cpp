#include "game/fighters/feedback/floating_text.h"

#include "engine/template.h"
#include "game/core/managers.h"
#include "game/core/settings_manager.h"
#include "game/fighters/feedback/floating_texts_manager.h"

namespace game {

using namespace engine;

REGISTER_TYPE(FloatingText);

namespace {
constexpr float DISAPPEAR_SCALE = 0.7f;
constexpr float CritOpacity = 0.66f;
}  // namespace

void FloatingText::Initialize(const FloatingTextColor& color, std::string text, bool isCrit, bool toTheLeft,
                              const FloatingTextSizeSetup& setup) {
  bool isDual = color.ColorType == FloatingTextColorType::Dual;
  _text->Text = std::move(text);
  _text->Font = setup.Font;
  _text->Color = color.Color1;
  _text->LowerColor = isDual ? std::optional(color.Color2) : std::nullopt;
  _critImage->Owner().SetActive(isCrit);
  float opacity = Managers::Settings->GetFloatingTextAlpha();
  SetOpacity(opacity);

  auto& object = Owner();
  float scale = Managers::Settings->GetFloatingTextSize() * setup.Scale;
  object.SetLocalScale({scale, scale});
  Vec2 rest = object.Position(), start = rest + Vec2{0, setup.DisappearYMoveDistance};
  object.SetPosition(start);

  float side = toTheLeft ? -setup.DisappearXMoveDistance : setup.DisappearXMoveDistance;
  auto fade = TweenTo(
      object, [opacity] { return opacity; }, [this](float left) { SetOpacity(left); }, 0.f,
      setup.DisappearDuration / 2, Ease::CircularOut);
  MoveTo(object, rest, setup.DisappearDuration / 2, Ease::CircularOut)
      .AppendPause(setup.WaitDuration)
      .Append(ScaleTo(object, DISAPPEAR_SCALE * scale, setup.DisappearDuration, Ease::CircularOut))
      .Join(MoveTo(object, start + Vec2{side, setup.DisappearYMoveDistance}, setup.DisappearDuration,
                   Ease::CircularOut))
      .Join(fade)
      .OnRealTime()
      .OnComplete({this, &FloatingText::Release});
}

void FloatingText::SetOpacity(float opacity) {
  _text->Color.a = opacity;
  if (_text->LowerColor) _text->LowerColor->a = opacity;
  _critImage->Color.a = opacity * CritOpacity;
}

}  // namespace game
