// Checks the authored content, and tells what it can say. The build runs it whenever content changes.
#include <fmt/format.h>

#include <algorithm>
#include <cstdio>
#include <nlohmann/json.hpp>

#include "engine/assets.h"
#include "engine/content_check.h"

using namespace engine;

namespace {

constexpr auto Usage = R"(content_checker FOLDER        tells every mistake in this content
content_checker --type NAME   shows what can be written into a type's fields, and which types are kinds of it
)";

int ShowType(std::string_view name) {
  std::string fields, kinds;
  for (const auto* type : AuthoredType::All()) {
    if (type->Name == name) {
      Json record = Json::object();
      type->Create()->DescribeFields(record);
      fields = record.dump(2) + "\n";
    }
    if (std::ranges::count(type->Bases(), name)) kinds += fmt::format("  {}\n", type->Name);
  }
  if (!kinds.empty()) kinds = "Its kinds:\n" + kinds;
  bool isKnown = !fields.empty() || !kinds.empty();
  fmt::print("{}", isKnown ? fields + kinds : fmt::format("There is no type '{}'.\n", name));
  return isKnown ? 0 : 1;
}

int Check(const char* folder) {
  Assets assets;
  assets.AddFolder(folder);
  auto mistakes = FindContentMistakes();
  for (const auto& mistake : mistakes) fmt::print(stderr, "content/{}\n", mistake);
  return mistakes.empty() ? 0 : 1;
}

}  // namespace

int main(int count, char** arguments) try {
  if (count == 3 && arguments[1] == std::string("--type")) return ShowType(arguments[2]);
  if (count == 2) return Check(arguments[1]);
  fmt::print(stderr, Usage);
  return 2;
} catch (const std::exception& error) {
  fmt::print(stderr, "content/{}\n", error.what());
  return 1;
}
