/*
 * Turns numbers into text by working on their decimal digits rather than on the binary value.
 * Digits holds the plain text of a number, Rounded cuts it to the wanted decimals and splits it
 * into sign, whole part and fraction, and the three text functions rearrange those parts before
 * joining them with the signs of a style.
 */
#include "engine/number_text.h"

#include <langinfo.h>
#include <locale.h>

#include <algorithm>
#include <array>
#include <charconv>

namespace engine {

namespace {

template <class Number>
std::string PlainText(Number value) {
  std::array<char, 400> text;  // the smallest double has 324 decimals
  auto end = std::to_chars(text.begin(), text.end(), value, std::chars_format::fixed).ptr;
  return {text.begin(), end};
}

// A number cut to its decimals, in the parts that a style puts together.
struct Rounded {
  std::string Sign, Whole, Fraction;

  // For "-2.675" and two decimals the digits are "2" and "675"; the third decimal is a 5, so "267"
  // becomes "268" and is split again into "2" and "68".
  Rounded(const std::string& number, size_t decimals) {
    bool isNegative = number.starts_with('-');
    size_t point = std::min(number.find('.'), number.size());
    std::string digits = number.substr(isNegative, point - isNegative);
    std::string fraction = number.substr(std::min(point + 1, number.size()));
    bool roundsUp = fraction.size() > decimals && fraction[decimals] >= '5';
    fraction.resize(decimals, '0');
    digits += fraction;
    if (roundsUp) AddOne(digits);

    Whole = digits.substr(0, digits.size() - decimals);
    Fraction = digits.substr(Whole.size());
    // What rounds to zero loses its sign: -0.001 with two decimals is "0.00".
    if (isNegative && digits.find_first_not_of('0') != std::string::npos) Sign = "-";
  }

  std::string Text(const NumberStyle& style) const {
    return Sign + Whole + (Fraction.empty() ? "" : style.DecimalSign + Fraction);
  }

 private:
  // Trailing nines become zeros and the digit before them goes up: "1299" gives "1300". If there
  // are only nines a zero is put in front first, so "99" gives "100" and Whole grows by a digit.
  static void AddOne(std::string& digits) {
    size_t last = digits.find_last_not_of('9');
    if (last == std::string::npos) {
      digits.insert(0, "0");
      last = 0;
    }
    ++digits[last];
    std::fill(digits.begin() + last + 1, digits.end(), '0');
  }
};

}  // namespace

NumberStyle NumberStyle::Current;

NumberStyle NumberStyle::OfDevice() {
  NumberStyle style;
  locale_t device = newlocale(LC_NUMERIC_MASK, "", nullptr);
  if (!device) return style;
  // Copied into strings before the locale is freed, since the texts belong to it.
  std::string decimalSign = nl_langinfo_l(RADIXCHAR, device), groupSign = nl_langinfo_l(THOUSEP, device);
  freelocale(device);
  // A locale with a point and no group sign, such as "C", counts as having no settings and gets
  // the default style.
  bool hasSettings = !groupSign.empty() || decimalSign != style.DecimalSign;
  return hasSettings ? NumberStyle{decimalSign, groupSign} : style;
}

Digits::Digits(int value) : Text(std::to_string(value)) {}
Digits::Digits(float value) : Text(PlainText(value)) {}
Digits::Digits(double value) : Text(PlainText(value)) {}

std::string FixedText(const Digits& number, int decimals, const NumberStyle& style) {
  return Rounded(number.Text, decimals).Text(style);
}

std::string GroupedText(const Digits& number, int decimals, const NumberStyle& style) {
  Rounded rounded(number.Text, decimals);
  // Goes from the back, so that an insertion doesn't shift the places still to come: "1234567"
  // becomes "1234,567", then "1,234,567".
  for (size_t place = rounded.Whole.size(); place > 3;) rounded.Whole.insert(place -= 3, style.GroupSign);
  return rounded.Text(style);
}

std::string ShortText(const Digits& number, int mostDecimals, const NumberStyle& style) {
  Rounded rounded(number.Text, mostDecimals);
  // If only zeros are left, npos + 1 is 0; the fraction becomes empty and Text leaves out the
  // decimal sign too.
  rounded.Fraction.resize(rounded.Fraction.find_last_not_of('0') + 1);
  return rounded.Text(style);
}

}  // namespace engine
