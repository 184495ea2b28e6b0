#include <fmt/format.h>

#include "engine/app/folder_lock.h"
#include "engine/number_text.h"
#include "engine/text/languages.h"
#include "game/app/game_app.h"

int main() {
  engine::NumberStyle::Current = engine::NumberStyle::OfDevice();
  std::string failure;
  try {
    auto folder = engine::App::PlayersFolder("marrowgate");
    engine::FolderLock lock(folder);  // two games would write over each other's saves
    game::GameApp app(
        {.ContentFolder = engine::App::FindContent(), .DataFolder = folder, .Title = "Marrowgate"});
    engine::LanguageTable::Current().SelectOfDevice();  // until the player has chosen one
    app.Run();
    failure = app.Failure();
  } catch (const std::exception& error) {
    failure = error.what();
  }
  if (failure.empty()) return 0;
  fmt::print(stderr, "Marrowgate can't start: {}\n", failure);
  return 1;
}
