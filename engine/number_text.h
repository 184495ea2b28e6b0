#pragma once

#include <string>

namespace engine {

// How a country writes its numbers. The default is what files and short amounts use everywhere.
struct NumberStyle {
  std::string DecimalSign = ".", GroupSign = ",";

  static NumberStyle Current;     // the player's own, once the app has set it at its start
  static NumberStyle OfDevice();  // as the device's language settings say
};

// The digits of a number, no more than tell it apart: 0.1f is "0.1", not "0.100000001490116".
struct Digits {
  Digits(int value);
  Digits(float value);
  Digits(double value);
  std::string Text;
};

// Numbers as texts. They are rounded as they read, halves away from zero: 2.675 with two decimals is 2.68.
std::string FixedText(const Digits& number, int decimals, const NumberStyle& style = NumberStyle::Current);
std::string GroupedText(const Digits& number, int decimals, const NumberStyle& style = NumberStyle::Current);
// Without zeros at the end: 1.5 with at most two decimals is 1.5, and 2 is 2.
std::string ShortText(const Digits& number, int mostDecimals,
                      const NumberStyle& style = NumberStyle::Current);

}  // namespace engine
