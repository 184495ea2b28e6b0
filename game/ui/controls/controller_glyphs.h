/*
 * Holds the data that leads from a kind of gamepad to its pictures. A LuiGamepadGlyphsMap ties a
 * type to an asset, and that asset lists pairs of control and sprite; GetGamepadType supplies the
 * type for a connected device.
 */
#pragma once

#include <string>
#include <vector>

#include "engine/assets.h"
#include "engine/drawing/sprite.h"
#include "engine/input/input.h"
#include "game/core/engine_types.h"

// What the buttons of a gamepad look like, and which gamepad it is.

namespace game {

enum class LuiControlScheme { KeyboardAndMouse = 0, Gamepad = 1, Touch = 2 };
std::string GetPlayerInputName(LuiControlScheme scheme);  // as the input tells it

enum class LuiGamepadType { Other = 0, Xbox = 1, PlayStation = 2, Switch = 3, Steam = 4 };

struct LuiGamepadTypeUtils {
  // GetGamepadType tries these two as layouts before it looks at any maker or product of the same
  // family.
  static constexpr std::string_view SwitchProControllerLayout = "SwitchProControllerHID";
  static constexpr std::string_view SteamControllerLayout = "SteamController";

  static LuiGamepadType GetGamepadType(const engine::InputDevice* device);  // null: Other
};

struct LuiActionGlyphMap {
  AUTHORED(engine::None, ControlPath, Glyph)
  engine::Control ControlPath;
  Ref<engine::Sprite> Glyph;
};

class LuiControllerGlyphsMap : public engine::Asset {
 public:
  AUTHORED(engine::Asset, GlyphsForAction)
  std::vector<LuiActionGlyphMap> GlyphsForAction;
};

struct LuiGamepadGlyphsMap {
  AUTHORED(engine::None, GamepadType, GlyphsMap)
  LuiGamepadType GamepadType = LuiGamepadType::Other;
  Ref<LuiControllerGlyphsMap> GlyphsMap;
};

}  // namespace game
