#include "engine/app/app.h"

#include <SDL2/SDL.h>
#include <fmt/format.h>

#include <chrono>
#include <csignal>
#include <fstream>
#include <nlohmann/json.hpp>
#include <thread>

#include "engine/crash_log.h"
#include "engine/log.h"

namespace engine {

namespace {

volatile std::sig_atomic_t WasAskedToEnd = 0;

void EndOrderly(int signal) {
  WasAskedToEnd = 1;
  std::signal(signal, SIG_DFL);  // the second time it ends at once
}

// SDL would ask the player, in a window of its own.
SDL_AssertState LogAssertion(const SDL_AssertData* data, void*) {
  Log::Error(fmt::format("SDL failed in {}: {}", data->function, data->condition));
  return SDL_ASSERTION_IGNORE;
}

AppOptions Prepare(AppOptions options) {
  std::error_code error;
  std::filesystem::create_directories(options.DataFolder, error);
  if (error)
    throw std::runtime_error(
        fmt::format("nothing can be kept in {}: {}", options.DataFolder.string(), error.message()));
  CrashLog::Open(options.DataFolder / "crash.log");
  SDL_SetAssertionHandler(&LogAssertion, nullptr);
  SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
  WasAskedToEnd = 0;
  std::signal(SIGTERM, &EndOrderly);
  std::signal(SIGINT, &EndOrderly);
  return options;
}

std::shared_ptr<const Json> ReadServices(const std::filesystem::path& file) {
  if (file.empty()) return std::make_shared<const Json>();
  return WithPlace(file.string(), [&] {
    std::ifstream text(file);
    if (!text) throw ContentError("the file can't be read");
    return std::make_shared<const Json>(Json::parse(text, nullptr, true, true));
  });
}

}  // namespace

App::App(AppOptions options)
    : _services(ReadServices(options.ServicesFile)), _systems(Prepare(std::move(options))) {
  SDL_AddEventWatch(&App::HearSystem, this);
}

App::~App() {
  SDL_DelEventWatch(&App::HearSystem, this);
  std::signal(SIGTERM, SIG_DFL);
  std::signal(SIGINT, SIG_DFL);
  CrashLog::Close();
}

bool App::IsOver() {
  if (WasAskedToEnd) _systems.World.Quit();
  return _systems.World.IsQuitting();
}

void App::Frame(double realDelta) {
  _systems.World.Frame(realDelta);
  if (_systems.Options.HasWindow) _systems.Screen.Present();
}

void App::Run() {
  using Time = std::chrono::steady_clock;
  using Seconds = std::chrono::duration<double>;
  _systems.Input.ListenToDevices();
  auto last = Time::now(), due = last;
  while (HearWindow(), !IsOver()) {
    if (_isInBackground) {
      SDL_WaitEventTimeout(nullptr, 100);
      continue;
    }
    auto now = Time::now();
    Frame(Seconds(now - last).count());
    last = now;
    due = std::max(due + std::chrono::duration_cast<Time::duration>(Seconds(1.0 / FrameRate)), Time::now());
    std::this_thread::sleep_until(due);  // no wait where the screen itself kept the pace
  }
}

void App::HearWindow() {
  SDL_Event event;
  while (SDL_PollEvent(&event)) {
    _systems.Input.Handle(event);
    if (event.type == SDL_QUIT) _systems.World.Quit();  // also when the window is closed
    if (event.type != SDL_WINDOWEVENT) continue;
    if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST)
      Guarded(nullptr, "a handler of FocusLost", [&] { _systems.World.FocusLost.Invoke(); });
    if (event.window.event == SDL_WINDOWEVENT_MINIMIZED) GoToBackground();
    if (event.window.event == SDL_WINDOWEVENT_RESTORED) ComeBack();
  }
}

// A phone may freeze or end the program as soon as this returns, so it can't wait in the queue.
int App::HearSystem(void* app, SDL_Event* event) {
  auto& self = *static_cast<App*>(app);
  if (event->type == SDL_APP_WILLENTERBACKGROUND) self.GoToBackground();
  if (event->type == SDL_APP_DIDENTERFOREGROUND) self.ComeBack();
  if (event->type == SDL_APP_TERMINATING) self._systems.World.Quit();
  return 0;
}

void App::GoToBackground() {
  if (std::exchange(_isInBackground, true)) return;
  Guarded(nullptr, "a handler of Paused", [&] { _systems.World.Paused.Invoke(true); });
}

void App::ComeBack() {
  if (!std::exchange(_isInBackground, false)) return;
  Guarded(nullptr, "a handler of Paused", [&] { _systems.World.Paused.Invoke(false); });
}

const Json& App::ScriptOf(std::string_view service) const {
  static const Json nothing;
  auto script = _services->find(service);
  return script == _services->end() ? nothing : *script;
}

std::filesystem::path App::FindContent() {
  std::unique_ptr<char, decltype(&SDL_free)> base(SDL_GetBasePath(), &SDL_free);
  std::filesystem::path folder = std::filesystem::path(base ? base.get() : "./").parent_path();
  for (int i = 0; i < 3; ++i, folder = folder.parent_path())
    if (std::filesystem::is_directory(folder / "content")) return folder / "content";
  throw std::runtime_error("the game's content folder is missing: it belongs beside the program");
}

std::filesystem::path App::PlayersFolder(const char* game) {
  std::unique_ptr<char, decltype(&SDL_free)> folder(SDL_GetPrefPath(nullptr, game), &SDL_free);
  if (!folder) throw std::runtime_error(fmt::format("there is no place for the saves: {}", SDL_GetError()));
  return folder.get();
}

}  // namespace engine
