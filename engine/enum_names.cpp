#include "engine/enum_names.h"

namespace engine::enum_names {

// "... [Values = <ns::E::Name, (ns::E)7, ...>]"
Names Parse(std::string_view listing, size_t count) {
  Names names(count);
  listing = listing.substr(listing.find("Values = <") + 10);
  listing = listing.substr(0, listing.rfind('>'));
  for (auto& name : names) {
    std::string_view value = listing.substr(0, listing.find(", "));
    listing.remove_prefix(value.size() == listing.size() ? value.size() : value.size() + 2);
    char first = value[value.rfind(')') + 1];  // of the number behind a cast; ':' behind an unnamed namespace
    bool isNamed = value.rfind(')') == value.npos || first == ':';
    if (isNamed) name = value.substr(value.rfind(':') + 1);
  }
  return names;
}

}  // namespace engine::enum_names
