#include "engine/crash_log.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <csignal>
#include <cstddef>
#include <deque>
#include <fstream>
#include <nlohmann/json.hpp>

#include "engine/clock.h"
#include "engine/log.h"

namespace engine {

namespace {

using Json = nlohmann::ordered_json;

constexpr size_t KeptLines = 30;
constexpr uintmax_t LongestFile = 1 << 20;

struct State : Object {
  std::filesystem::path file;
  Json keys = Json::object();
  std::deque<std::string> lines;

  // A dying process can't make texts any more: what it has to say lies ready.
  std::array<char, 16384> lastWords{};
  size_t lastWordsLength = 0;
  int descriptor = -1;

  static State& Instance() {
    static State state;
    return state;
  }

  Json Report(const std::string& error, const std::string& context) const {
    return {{"time", GameClock.LocalNow().ToString()},
            {"error", error},
            {"context", context},
            {"keys", keys},
            {"lines", lines}};
  }
  static std::string Line(const Json& report) {
    return report.dump(-1, ' ', false, Json::error_handler_t::replace) + "\n";
  }

  void Prepare() {
    if (descriptor < 0) return;
    std::string text = Line(Report("the game was ended by a signal", ""));
    lastWordsLength = text.size() <= lastWords.size() ? text.size() : 0;
    std::copy_n(text.begin(), lastWordsLength, lastWords.begin());
  }

  void Keep(std::string_view line) {
    lines.emplace_back(line);
    if (lines.size() > KeptLines) lines.pop_front();
    Prepare();
  }

  void Hear(const LogEntry& entry) {
    if (entry.Level == LogLevel::Error && descriptor >= 0) {
      std::string text = Line(Report(entry.Text, entry.Context));
      if (write(descriptor, text.data(), text.size()) < 0)
        descriptor = -1;  // a full disk must not stop the game
    }
    Keep(entry.Context.empty() ? entry.Text : entry.Context + ": " + entry.Text);
  }

  static void Die(int signal) {
    auto& state = Instance();
    [[maybe_unused]] auto written = write(state.descriptor, state.lastWords.data(), state.lastWordsLength);
    std::signal(signal, SIG_DFL);
    std::raise(signal);
  }
};

constexpr int Deadly[] = {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT};

}  // namespace

void CrashLog::Open(const std::filesystem::path& file) {
  Close();
  auto& state = State::Instance();
  std::error_code missing;
  if (std::filesystem::file_size(file, missing) > LongestFile && !missing)
    std::filesystem::rename(file, file.string() + ".old", missing);
  state.descriptor = open(file.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600);
  if (state.descriptor < 0)
    return Log::Warning("there is no crash log: " + file.string() + " can't be written");
  Log::Written += {&state, &State::Hear};
  state.Prepare();
  // On a stack of its own: the usual one may be what is full.
  static std::array<std::byte, 1 << 16> stack;
  stack_t own{.ss_sp = stack.data(), .ss_flags = 0, .ss_size = stack.size()};
  sigaltstack(&own, nullptr);
  struct sigaction action{};
  action.sa_handler = &State::Die;
  action.sa_flags = SA_ONSTACK;
  for (int signal : Deadly) sigaction(signal, &action, nullptr);
}

void CrashLog::Close() {
  auto& state = State::Instance();
  if (state.descriptor < 0) return;
  for (int signal : Deadly) std::signal(signal, SIG_DFL);
  Log::Written -= {&state, &State::Hear};
  close(std::exchange(state.descriptor, -1));
}

void CrashLog::SetKey(std::string_view name, std::string_view value) {
  auto& state = State::Instance();
  state.keys[std::string(name)] = value;
  state.Prepare();
}

void CrashLog::Note(std::string_view text) { State::Instance().Keep(text); }

}  // namespace engine
