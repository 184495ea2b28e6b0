#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <string_view>
#include <vector>

#include "engine/object.h"

namespace game {

using engine::Object;
using Json = nlohmann::ordered_json;

// What answers in place of an outside service where there is none. The services file tells each what to do
// with a call; without it all of them behave as on a good day:
//
//   {"analytics": {"checkDependencies": {"after": 3, "answer": "Missing"}},  // after 3 s of real time
//    "ads": {"loadRewarded": {"fails": 2}},  // the first two times; true: always
//    "updates": "never",                     // no answer to anything; also for a single call
//    "all": {"initialize": {"after": 1}}}    // of every service and call that isn't named itself
//
// Whoever plays by script can read all calls back.
class StandIn : public Object {
 public:
  static Json CallsOf(std::string_view service);  // oldest first
  static std::vector<std::string> Names();

 protected:
  explicit StandIn(std::string name);
  ~StandIn() override;

  // Tokens that open something are no arguments.
  void Note(std::string_view call, Json arguments) const;
  void Note(std::string_view call) const;
  void Answer(std::string_view call, std::function<void()> answer);  // in the next frame, or as the file says
  void Later(double seconds, std::function<void()> step);
  bool Fails(std::string_view call);  // this time
  Json AnswerOf(std::string_view call, Json otherwise) const;
  Json Setting(std::string_view key) const;  // what else the file tells of this service, or null

  // What lasts from one start to the next.
  Json Remembered() const;
  Json RememberedRecords(const Json& example) const;  // one or many; what lacks its fields is none
  void Remember(const Json& what) const;

 private:
  struct Pending {
    double DueAt;
    uint64_t AskedIn;  // which frame
    std::function<void()> Step;
  };
  std::string _name;
  mutable std::vector<Json> _calls;
  std::vector<Pending> _pending;
  std::map<std::string, int, std::less<>> _failures;

  Json Scripted(std::string_view call, std::string_view what) const;
  const Json& ScriptOf(std::string_view call) const;
  void Step();
};

}  // namespace game
