#pragma once

#include <functional>

#include "engine/ui/controls.h"
#include "game/core/engine_types.h"
#include "game/ui/widgets/lui_toggle.h"

namespace game {

// The settings screen: shows what the player has chosen, and has the settings manager change it. Any control
// may be missing.
class SettingsUiHandler : public engine::Component {
 public:
  AUTHORED(engine::Component, _locale, _stickStyle, _aimStyle, _resolution, _quality, _fps, _vibration,
           _skipLootAnimation, _colorblindMode, _floatingTextSize, _floatingTextAlpha, _musicVolume,
           _fxVolume)

  void OnStarted() override;

 private:
  Ref<engine::Dropdown> _locale, _stickStyle, _aimStyle, _resolution, _quality, _fps;
  Ref<LuiToggle> _vibration, _skipLootAnimation, _colorblindMode;
  Ref<engine::Slider> _floatingTextSize, _floatingTextAlpha, _musicVolume, _fxVolume;

  void InitializeLocale();
  void InitializeGameplay();
  void InitializeSound();
  void InitializeQuality();
  void InitializeFloatingText();
  void WriteOptions();  // in the player's language

  void Bind(const Ref<engine::Dropdown>& dropdown, int index, std::function<void(int)> choose);
  void Bind(const Ref<LuiToggle>& toggle, bool isOn, std::function<void(bool)> change);
  void Bind(const Ref<engine::Slider>& slider, float value, std::function<void(float)> store,
            std::function<void(float)> preview = {});
};

}  // namespace game
