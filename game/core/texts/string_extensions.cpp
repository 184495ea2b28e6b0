#include "game/core/texts/string_extensions.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "engine/text/localized_text.h"

namespace game {

using engine::ReplaceAll;

namespace {
int Byte(float share) { return static_cast<int>(std::lround(std::clamp(share, 0.f, 1.f) * 255)); }
}  // namespace

std::string LowerCased(std::string text) {
  for (size_t i = 0; i < text.size(); ++i) {
    if (text[i] >= 'A' && text[i] <= 'Z') text[i] += 'a' - 'A';
    if (text[i] != '\xD0' || i + 1 == text.size()) continue;
    auto letter = static_cast<unsigned char>(text[i + 1]);  // its second byte
    bool isToP = letter >= 0x90 && letter < 0xA0, isFromR = letter >= 0xA0 && letter < 0xB0;
    if (isToP) text[i + 1] += 0x20;
    if (isFromR || letter == 0x81) {  // or Ё
      text[i] = '\xD1';
      text[i + 1] += isFromR ? -0x20 : 0x10;
    }
  }
  return text;
}

std::string ReplaceKeyword(std::string text, std::string_view keyword, std::string_view value) {
  std::string token = "{" + std::string(keyword) + "}";
  for (size_t at = text.find(token); at != text.npos; at = text.find(token, at + value.size()))
    text.replace(at, token.size(), value);
  return text;
}

std::string ToRomanNumerals(int number) {
  static constexpr const char* Ones[] = {"", "I", "II", "III", "IV", "V", "VI", "VII", "VIII", "IX"};
  if (number == 0) return "0";
  if (number < 0 || number >= 40) return "NUMBER NOT HANDLED IN ROMAN NUMERALS";
  return std::string(number / 10, 'X') + Ones[number % 10];
}

std::string ToRomanNumeralsCode(int number) {
  std::string text = ToRomanNumerals(number);
  ReplaceAll(text, "III", "3");
  ReplaceAll(text, "II", "2");
  ReplaceAll(text, "IV", "4");
  return text;
}

std::string RgbHex(engine::Color color) {
  return fmt::format("{:02X}{:02X}{:02X}", Byte(color.r), Byte(color.g), Byte(color.b));
}
std::string RgbaHex(engine::Color color) { return RgbHex(color) + fmt::format("{:02X}", Byte(color.a)); }

std::string Colored(const std::string& text, engine::Color color) {
  return "<color=#" + RgbaHex(color) + ">" + text + "</color>";
}

}  // namespace game
