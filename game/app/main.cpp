#include <fmt/format.h>

#include "engine/number_text.h"
#include "engine/text/languages.h"
#include "game/app/game_app.h"

int main() {
  engine::NumberStyle::Current = engine::NumberStyle::OfDevice();
  std::string failure;
  try {
    game::GameApp app({.ContentFolder = engine::App::FindContent(),
                       .DataFolder = engine::App::PlayersFolder("marrowgate"),
                       .Title = "Marrowgate"});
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
