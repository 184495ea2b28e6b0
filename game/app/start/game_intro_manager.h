#pragma once

#include <string>
#include <vector>

#include "engine/component.h"
#include "game/core/engine_types.h"

namespace game {

// Loads while its animation plays: what is heard, the services outside, the save. None of the services can
// keep the player waiting for long: what comes later is taken then.
class GameIntroManager : public engine::Component {
 public:
  AUTHORED(engine::Component, Banks)
  OPERATIONS(engine::Component, IntroSequenceIsOver)

  void IntroSequenceIsOver() { _isAnimationOver = true; }  // the animation's last event
  void OnStarted() override;

 private:
  std::vector<std::string> Banks;  // of sounds
  bool _isAnimationOver = false;
  double _servicesUntil = 0;  // in real time

  Routine PlayIntro();
  Routine LoadSounds();
  Routine LoadSave();
  Routine WaitForService(Routine work);
};

}  // namespace game
