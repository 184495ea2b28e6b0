#include "engine/app/state_report.h"

#include <fmt/format.h>

#include <algorithm>
#include <nlohmann/json.hpp>

#include "engine/errors.h"

namespace engine {

namespace {
std::vector<StateReport::Entry>& Entries() {
  static std::vector<StateReport::Entry> entries;
  return entries;
}
}  // namespace

StateReport::StateReport(std::string name, std::string help, Read read) {
  auto& entries = Entries();
  auto place = std::ranges::lower_bound(entries, name, {}, &Entry::Name);
  entries.insert(place, {std::move(name), std::move(help), std::move(read)});
}

const std::vector<StateReport::Entry>& StateReport::All() { return Entries(); }

Json StateReport::Of(std::string_view name, const std::string& argument) {
  auto entry = std::ranges::find(Entries(), name, &Entry::Name);
  if (entry == Entries().end()) throw ArgumentInvalid(fmt::format("nothing reports '{}'", name));
  return entry->Value(argument);
}

}  // namespace engine
