/*
 * Gives control schemes the names that the input uses, and works out a gamepad's family from its
 * layout, maker and product. GetGamepadType walks one table of marks and stops at the first that
 * fits, so the order of the rows decides when several would.
 */
#include "game/ui/controls/controller_glyphs.h"

#include <algorithm>

#include "engine/template.h"

namespace game {

using namespace engine;

REGISTER_TYPE(LuiControllerGlyphsMap);

std::string GetPlayerInputName(LuiControlScheme scheme) {
  switch (scheme) {
    case LuiControlScheme::KeyboardAndMouse:
      return control_scheme::KeyboardAndMouse;
    case LuiControlScheme::Gamepad:
      return control_scheme::Gamepad;
    case LuiControlScheme::Touch:
      return control_scheme::Touch;
  }
  // Only a value outside the enum gets here; 7 would give the text "7".
  return std::to_string(static_cast<int>(scheme));
}

namespace {
bool Contains(std::string_view text, std::string_view part) {
  auto isSame = [](char a, char b) {
    // The casts are needed because tolower is undefined for negative values, which a plain char
    // can hold for bytes beyond ASCII.
    return std::tolower(static_cast<unsigned char>(a)) == std::tolower(static_cast<unsigned char>(b));
  };
  return std::ranges::search(text, part, isSame).begin() != text.end();
}
}  // namespace

// A layout is surer than a maker's name, and that is surer than a product's; only what belongs to Steam also
// hides behind other makers.
LuiGamepadType LuiGamepadTypeUtils::GetGamepadType(const InputDevice* device) {
  if (!device) return LuiGamepadType::Other;
  struct Mark {
    LuiGamepadType Type;
    enum { Layout, Maker, Product } Where;
    std::string_view Text;
  };
  using enum LuiGamepadType;
  // Keep the rows in order: maker "Microsoft" with product "Steam Controller" gives Steam, because
  // that row comes before those of Xbox.
  static constexpr Mark Marks[] = {
      {Steam, Mark::Layout, SteamControllerLayout},
      {Steam, Mark::Product, "Steam Controller"},
      {Steam, Mark::Product, "Steam Deck"},
      {PlayStation, Mark::Layout, "DualShockGamepad"},
      {PlayStation, Mark::Maker, "Sony"},
      {PlayStation, Mark::Product, "DualShock"},
      {PlayStation, Mark::Product, "DualSense"},
      {Switch, Mark::Layout, SwitchProControllerLayout},
      {Switch, Mark::Maker, "Nintendo"},
      {Switch, Mark::Product, "Pro Controller"},
      {Switch, Mark::Product, "Joy-Con"},
      {Xbox, Mark::Layout, "XInputController"},
      {Xbox, Mark::Maker, "Microsoft"},
      {Xbox, Mark::Product, "Xbox"},
  };
  // Layouts are put to the device itself; makers and products need only contain the text, in upper
  // or lower case.
  for (const Mark& mark : Marks)
    if (mark.Where == Mark::Layout
            ? device->IsBasedOn(mark.Text)
            : Contains(mark.Where == Mark::Maker ? device->Maker : device->Product, mark.Text))
      return mark.Type;
  return Other;
}

}  // namespace game
