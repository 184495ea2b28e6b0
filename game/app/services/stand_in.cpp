#include "game/app/services/stand_in.h"

#include <algorithm>
#include <nlohmann/json.hpp>

#include "engine/app/app.h"
#include "engine/app/state_report.h"
#include "engine/clock.h"
#include "engine/errors.h"
#include "engine/files.h"
#include "engine/log.h"
#include "engine/world.h"

namespace game {

using namespace engine;

namespace {

constexpr size_t MostCalls = 2000;  // a desktop may be left running for days

std::vector<const StandIn*>& All() {
  static std::vector<const StandIn*> all;
  return all;
}

std::filesystem::path MemoryOf(const std::string& service) {
  return App::Current().DataFolder() / "services" / (service + ".json");
}

const Json Nothing;

const Json& Entry(const Json& script, std::string_view key) {
  if (!script.is_object()) return script;  // "never" holds for all that is below
  auto entry = script.find(key);
  if (entry == script.end()) entry = script.find("all");
  return entry == script.end() ? Nothing : *entry;
}

const StateReport services("services",
                           "what the game has asked of outside services, or of the one that is named",
                           [](const std::string& service) {
                             if (!service.empty()) return StandIn::CallsOf(service);
                             Json calls;
                             for (const auto& name : StandIn::Names()) calls[name] = StandIn::CallsOf(name);
                             return calls;
                           });

}  // namespace

StandIn::StandIn(std::string name) : _name(std::move(name)) {
  All().push_back(this);
  World::Current().At(FramePhase::Input) += {this, &StandIn::Step};
}

StandIn::~StandIn() { std::erase(All(), this); }

std::vector<std::string> StandIn::Names() {
  std::vector<std::string> names;
  for (const auto* standIn : All()) names.push_back(standIn->_name);
  return names;
}

Json StandIn::CallsOf(std::string_view service) {
  auto found = std::ranges::find(All(), service, &StandIn::_name);
  if (found == All().end()) throw ArgumentInvalid("there is no service '" + std::string(service) + "'");
  return (*found)->_calls;
}

void StandIn::Note(std::string_view call) const { Note(call, Json::object()); }

void StandIn::Note(std::string_view call, Json arguments) const {
  Json noted{{"call", call}};
  noted.update(arguments);
  if (_calls.size() == MostCalls) _calls.erase(_calls.begin(), _calls.begin() + MostCalls / 2);
  _calls.push_back(std::move(noted));
}

const Json& StandIn::ScriptOf(std::string_view call) const {
  const Json& own = App::Current().ScriptOf(_name);
  return Entry(own.is_null() ? App::Current().ScriptOf("all") : own, call);
}

Json StandIn::Scripted(std::string_view call, std::string_view what) const {
  const Json& script = ScriptOf(call);
  return script.is_object() && script.contains(what) ? script[what] : Json();
}

Json StandIn::AnswerOf(std::string_view call, Json otherwise) const {
  Json answer = Scripted(call, "answer");
  return answer.is_null() ? otherwise : answer;
}

Json StandIn::Setting(std::string_view key) const {
  const Json& own = App::Current().ScriptOf(_name);
  return own.is_object() && own.contains(key) ? own[key] : Json();
}

bool StandIn::Fails(std::string_view call) {
  Json fails = Scripted(call, "fails");
  if (!fails.is_number()) return fails == true;
  auto failures = _failures.try_emplace(std::string(call), 0).first;
  return failures->second < fails.get<int>() && ++failures->second;
}

void StandIn::Answer(std::string_view call, std::function<void()> answer) {
  if (ScriptOf(call) == "never") return;
  Json after = Scripted(call, "after");
  Later(after.is_null() ? 0 : after.get<double>(), std::move(answer));
}

void StandIn::Later(double seconds, std::function<void()> step) {
  _pending.push_back({GameClock.realNow + seconds, GameClock.frame, std::move(step)});
}

void StandIn::Step() {
  auto isDue = [](const Pending& pending) {
    return pending.DueAt <= GameClock.realNow && pending.AskedIn < GameClock.frame;
  };
  auto waiting = std::stable_partition(_pending.begin(), _pending.end(), isDue);
  std::vector<Pending> due(std::move_iterator(_pending.begin()), std::move_iterator(waiting));
  _pending.erase(_pending.begin(), waiting);  // an answer may lead to the next question
  std::ranges::stable_sort(due, {}, &Pending::DueAt);
  for (const auto& pending : due) Guarded(nullptr, "an answer of the service " + _name, pending.Step);
}

Json StandIn::Remembered() const {
  std::vector<uint8_t> bytes;
  auto error = ReadWhole(MemoryOf(_name), bytes);
  Json memory = Json::parse(bytes, nullptr, false);
  return error.empty() && !memory.is_discarded() ? memory : Json();
}

Json StandIn::RememberedRecords(const Json& example) const {
  Json memory = Remembered(), records = Json::array();
  if (memory.is_object()) memory = Json::array({memory});
  for (const auto& entry : memory) {
    bool isLikeIt = entry.is_object();
    for (const auto& [key, value] : example.items())
      isLikeIt = isLikeIt && entry.contains(key) && entry[key].type() == value.type();
    if (isLikeIt) records.push_back(entry);
  }
  return records;
}

void StandIn::Remember(const Json& what) const {
  auto file = MemoryOf(_name);
  std::error_code ignored;  // writing tells it, too
  std::filesystem::create_directories(file.parent_path(), ignored);
  std::string text = what.dump(2);
  auto error = WriteWhole(file, {reinterpret_cast<const uint8_t*>(text.data()), text.size()});
  if (!error.empty()) Log::Error("A service can't remember: " + error);
}

}  // namespace game
