#pragma once

#include <string>
#include <string_view>

#include "engine/vec.h"

namespace game {

// Empty, or nothing but spaces: no name and no id.
inline bool IsBlank(std::string_view text) { return text.find_first_not_of(" \t\r\n") == text.npos; }

// Latin and Cyrillic letters: what the game speaks.
std::string LowerCased(std::string text);

// "{keyword}" becomes the value, wherever it stands.
std::string ReplaceKeyword(std::string text, std::string_view keyword, std::string_view value);

std::string ToRomanNumerals(int number);  // up to 39
// The same in the letters of the screens that draw numerals as pictures: II, III and IV are one picture each.
std::string ToRomanNumeralsCode(int number);

// Upper-case digits, as the mark-up of texts wants them.
std::string RgbaHex(engine::Color color);
std::string RgbHex(engine::Color color);
std::string Colored(const std::string& text, engine::Color color);

}  // namespace game
