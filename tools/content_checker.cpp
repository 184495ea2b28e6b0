// Checks the authored content: content_checker FOLDER. The build runs it whenever content changes.
#include <cstdio>

#include "engine/assets.h"
#include "engine/content_check.h"

int main(int count, char** arguments) try {
  if (count != 2) {
    std::fprintf(stderr, "usage: content_checker FOLDER\n");
    return 2;
  }
  engine::Assets assets;
  assets.AddFolder(arguments[1]);
  auto mistakes = engine::FindContentMistakes();
  for (const auto& mistake : mistakes) std::fprintf(stderr, "content/%s\n", mistake.c_str());
  return mistakes.empty() ? 0 : 1;
} catch (const std::exception& error) {
  std::fprintf(stderr, "content/%s\n", error.what());
  return 1;
}
