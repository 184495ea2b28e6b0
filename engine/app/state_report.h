#pragma once

#include <functional>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

using Json = nlohmann::ordered_json;

// A part of the running game that can be read back by its name: how whoever plays without a window sees. Each
// system brings its own, in its .cpp file:
//
//   static const StateReport clock("clock", "game time, real time and the local date", [](auto&) {
//     return Json{{"now", GameClock.now}};
//   });
class StateReport {
 public:
  // The argument is what the reader names behind it, or nothing.
  using Read = std::function<Json(const std::string& argument)>;
  StateReport(std::string name, std::string help, Read read);

  struct Entry {
    std::string Name, Help;
    Read Value;
  };
  static const std::vector<Entry>& All();                                   // by name
  static Json Of(std::string_view name, const std::string& argument = "");  // an unknown name is an error
};

}  // namespace engine
