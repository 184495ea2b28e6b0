/*
 * Reads commands word by word. Words holds one line and a position that only moves forward, and
 * Question and Condition take their share of it in their constructors. They keep copies, so they
 * can be asked repeatedly after the line is gone.
 */
#pragma once

#include <nlohmann/json.hpp>
#include <string>
#include <string_view>
#include <vector>

#include "engine/authored.h"
#include "engine/vec.h"

// What stands in a script's lines.
namespace driver {

using engine::Json;

double ToNumber(const std::string& word, std::string_view what);

// The words of one command.
class Words {
 public:
  explicit Words(std::string_view line);

  bool AreOver() const { return _next == _words.size(); }
  // Needs a word to be left, so AreOver has to be asked first.
  const std::string& Peek() const { return _words[_next]; }
  // The reference lives as long as this object, and what names the missing word in the error.
  const std::string& Next(const char* what);
  double Number(const char* what) { return ToNumber(Next(what), what); }
  double Number(const char* what, double otherwise) { return AreOver() ? otherwise : Number(what); }
  engine::Vec2 Point();
  void CheckOver() const;

 private:
  std::vector<std::string> _words;
  size_t _next = 0;
};

// "object Managers/Player/Hero .position.0"
class Question {
 public:
  explicit Question(Words& words);
  Json Ask() const;

 private:
  std::string _state, _argument, _way;
};

// "object Managers/Player/Hero .position.0 > 6"
class Condition {
 public:
  explicit Condition(Words& words);
  Json Ask() const { return _question.Ask(); }
  bool Holds(const Json& value) const;

 private:
  Question _question;
  std::string _sign;
  Json _expected;
};

}  // namespace driver
