#include "game/run_screens/boss_title_ui_handler.h"

#include "engine/animation/tween.h"
#include "engine/template.h"

namespace game {

using namespace engine;

REGISTER_TYPE(BossTitleUiHandler);

void BossTitleUiHandler::Initialize(const std::string& title) {
  constexpr float FadingTime = 0.25f, WritingTime = 0.75f, ReadingTime = 1.75f, IconAlpha = 0.55f;
  auto fade = [](Graphic& graphic, float alpha, float seconds) {
    return TweenTo(graphic, &Graphic::Color, graphic.Color.WithAlpha(alpha), seconds);
  };
  _bossText->Text = title;
  for (Graphic* part : {static_cast<Graphic*>(_bossText.Get()), static_cast<Graphic*>(_backgroundImage.Get()),
                        static_cast<Graphic*>(_bossIcon.Get())}) {
    KillTweens(*part);  // of a title that came right before
    part->Color.a = 0;
  }
  fade(*_backgroundImage, 1, FadingTime)
      .Join(fade(*_bossIcon, IconAlpha, FadingTime))
      .Append(fade(*_bossText, 1, WritingTime))
      .AppendPause(ReadingTime)
      .Append(fade(*_backgroundImage, 0, FadingTime))
      .Join(fade(*_bossIcon, 0, FadingTime))
      .Join(fade(*_bossText, 0, FadingTime))
      .OnComplete({this, &BossTitleUiHandler::Vanish});
}

}  // namespace game
