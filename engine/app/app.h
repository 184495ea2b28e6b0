#pragma once

#include <filesystem>
#include <memory>
#include <nlohmann/json_fwd.hpp>
#include <string_view>

#include "engine/app/systems.h"

union SDL_Event;

namespace engine {

// The program around the world. It makes the systems, lets frames pass, and tells the world when the player
// turns away or ends the game, by whatever way.
class App : public Object, public Single<App> {
 public:
  explicit App(AppOptions options);  // throws when there is nothing to play on
  ~App() override;

  void Run();                    // in real time, until the end
  void Frame(double realDelta);  // one, at once
  bool IsOver();                 // also when the system asked for the end
  int FrameRate = 60;            // at most

  void GoToBackground();
  void ComeBack();
  bool IsInBackground() const { return _isInBackground; }

  const std::filesystem::path& DataFolder() const { return _systems.Options.DataFolder; }
  const std::string& FirstScene() const { return _systems.Options.FirstScene; }
  bool HasWindow() const { return _systems.Options.HasWindow; }  // else nobody looks

  // What the stand-in for an outside service has to do; null when the script doesn't say.
  const Json& ScriptOf(std::string_view service) const;

  static std::filesystem::path FindContent();                    // beside the program, or in its source tree
  static std::filesystem::path PlayersFolder(const char* game);  // for saves and settings

 private:
  std::shared_ptr<const Json> _services;
  Systems _systems;
  bool _isInBackground = false;

  void HearWindow();
  static int HearSystem(void* app, SDL_Event* event);
};

}  // namespace engine
