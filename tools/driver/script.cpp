/*
 * Takes a script's line apart into words and makes questions and conditions about the game's state
 * out of them. Words splits the whole line at once and then hands the words out from left to
 * right, so whoever reads from it must do so in the order in which they are written. A Question
 * gets a JSON report by its state and argument, and Follow walks from there to a single value,
 * which a Condition compares with the expected one. Input that doesn't fit ends in
 * ArgumentInvalid.
 */
#include "tools/driver/script.h"

#include <fmt/format.h>

#include <cmath>

#include "engine/app/state_report.h"
#include "engine/errors.h"

namespace driver {

using namespace engine;

namespace {

// One value out of a record: ".position.0"; in a list of records also by their type or name.
Json Follow(Json value, std::string_view way) {
  // Each round drops a dot and takes what stands before the next one: ".position.0" gives
  // "position" and then "0". The first character is dropped unseen, so a way has to begin with a
  // dot, as Question makes sure.
  while (!way.empty()) {
    way.remove_prefix(1);
    std::string part(way.substr(0, way.find('.')));
    way.remove_prefix(part.size());
    const Json* found = nullptr;
    if (value.is_object() && value.contains(part)) found = &value[part];
    // The loop doesn't stop at a match, so the last of several records with the same type or name
    // is the one that counts.
    if (value.is_array()) {
      for (size_t i = 0; i < value.size(); ++i)
        if (std::to_string(i) == part || (value[i].is_object() && (value[i].value("type", Json()) == part ||
                                                                   value[i].value("name", Json()) == part)))
          found = &value[i];
    }
    if (!found) throw ArgumentInvalid(fmt::format("there is no '{}' in {}", part, value.dump()));
    // found points into value, so the part is copied before value is overwritten.
    value = Json(*found);
  }
  return value;
}

bool IsOperator(std::string_view word) {
  for (auto* sign : {"==", "!=", "<", "<=", ">", ">="})
    if (word == sign) return true;
  return false;
}

}  // namespace

double ToNumber(const std::string& word, std::string_view what) {
  char* end = nullptr;
  double number = std::strtod(word.c_str(), &end);
  // The number must reach to the end of the word: "12px" stops at the p and is refused. An empty
  // word would pass that test and has its own, and "1e999" fails as infinite.
  if (word.empty() || *end || !std::isfinite(number))
    throw ArgumentInvalid(fmt::format("{} is no number: '{}'", what, word));
  return number;
}

Words::Words(std::string_view line) {
  // A # begins a remark only where a word could begin, so "a#b" is one word, and a # in quotes is
  // kept.
  for (size_t i = 0; (i = line.find_first_not_of(" \t\r", i)) != line.npos && line[i] != '#';) {
    bool isQuoted = line[i] == '"';
    size_t start = i + isQuoted, end = line.find_first_of(isQuoted ? "\"" : " \t\r", start);
    if (isQuoted && end == line.npos) throw ArgumentInvalid("a quote is not closed");
    // The last word without quotes has no blank behind it, so its end is npos until here.
    end = std::min(end, line.size());
    _words.emplace_back(line.substr(start, end - start));
    i = end + isQuoted;
  }
}

const std::string& Words::Next(const char* what) {
  if (AreOver()) throw ArgumentInvalid(fmt::format("{} is missing", what));
  return _words[_next++];
}

Vec2 Words::Point() {
  auto x = static_cast<float>(Number("X"));
  return {x, static_cast<float>(Number("Y"))};
}

void Words::CheckOver() const {
  if (!AreOver()) throw ArgumentInvalid(fmt::format("'{}' is too much", Peek()));
}

Question::Question(Words& words) : _state(words.Next("STATE")) {
  // The argument is optional: a word that is an operator or begins with a dot belongs to what
  // follows. "clock == 5" therefore leaves both argument and way empty.
  if (!words.AreOver() && !IsOperator(words.Peek()) && words.Peek()[0] != '.') _argument = words.Next("");
  if (!words.AreOver() && words.Peek()[0] == '.') _way = words.Next("");
}

Json Question::Ask() const { return Follow(StateReport::Of(_state, _argument), _way); }

Condition::Condition(Words& words) : _question(words), _sign(words.Next("OP")) {
  if (!IsOperator(_sign)) throw ArgumentInvalid(fmt::format("'{}' compares nothing", _sign));
  const std::string& word = words.Next("VALUE");
  // What parses as JSON keeps its type, so 6 is a number and true a boolean. Anything else, such
  // as a scene's name, is compared as text.
  _expected = Json::parse(word, nullptr, false);
  if (_expected.is_discarded()) _expected = word;
}

// Equality works for all kinds of values, but the other operators need numbers on both sides and
// throw otherwise.
bool Condition::Holds(const Json& value) const {
  if (_sign == "==") return value == _expected;
  if (_sign == "!=") return value != _expected;
  if (!value.is_number() || !_expected.is_number())
    throw ArgumentInvalid(fmt::format("{} and {} are no numbers", value.dump(), _expected.dump()));
  if (_sign[0] == '<') return value < _expected || (_sign == "<=" && value == _expected);
  return value > _expected || (_sign == ">=" && value == _expected);
}

}  // namespace driver
