#pragma once

#include <string>

#include "engine/date_time.h"
#include "engine/ui/image.h"
#include "game/core/engine_types.h"

namespace game {

// Lets an element drift and sway a little, each in its own way.
class UiRandomFloatingAnimation : public engine::Component {
 public:
  AUTHORED(engine::Component, _xFloating, _yFloating, _rotationFloating, _speed)
  void OnEnabled() override;
  void OnLateUpdate() override;
  void OnDisabled() override;

 private:
  float _xFloating = 5, _yFloating = 5;  // how far, to each side
  float _rotationFloating = 5;           // in degrees
  float _speed = 100;                    // in percent

  struct Swing {
    float phase = 0, frequency = 1;
    static Swing Random();
    float At(float time) const;
  };
  Swing _x, _y, _turn;
  Vec2 _position;
  float _rotation = 0, _time = 0;
};

// Gives the image on its object the size and the pivot of its sprite.
class UiSpriteResizer : public engine::Component {
 public:
  AUTHORED(engine::Component, _imageSizeMultiplier)
  void OnLateUpdate() override;

 private:
  float _imageSizeMultiplier = 1;  // units for a pixel
};

// Keeps its element as wide as it is high.
class MatchWidthToHeight : public engine::Component {
 public:
  AUTHORED(engine::Component)
  void OnLateUpdate() override;
};

// What stands here depends on the day. The next one shows it anew, once nothing else goes on.
class ShownAnewEachDay : public engine::Component {
 public:
  AUTHORED(engine::Component)
  void OnEnabled() override;
  void OnUpdate() override;

 private:
  engine::DateTime _day;
};

// A link that its screen opens, or any other.
class OpenLinkUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _link)
  OPERATIONS(engine::Component, OpenLink, OpenOtherLink)
  void OpenLink() { OpenOtherLink(_link); }
  void OpenOtherLink(const std::string& link);

 private:
  std::string _link;
};

// Opens a page of the web in the player's browser.
class OpenURLButton : public engine::Component {
 public:
  AUTHORED(engine::Component, _url)
  void OnCreated() override;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  std::string _url;
  void Open();
};

}  // namespace game
