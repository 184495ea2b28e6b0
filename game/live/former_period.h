#pragma once

#include <fmt/ranges.h>

#include <cstdlib>
#include <optional>
#include <string>

#include "engine/settings_store.h"
#include "game/save/bytes.h"

namespace game {

// What a new season or expedition has put an end to, kept on this device: the clock may only have been ahead.
// Then the player gets it back once the right date is believed.
template <class SavedState>
struct FormerPeriod {
  SavedState State;
  int32_t Currency = 0;
  SAVED(State, Currency)

  void Keep(std::string_view key) const {
    Writer writer;
    writer.Write(*this);
    engine::SettingsStore::Current().Set(key, fmt::format("{:02x}", fmt::join(writer.Written(), "")));
  }

  static std::optional<FormerPeriod> Take(std::string_view key) {  // there is one only once
    auto& store = engine::SettingsStore::Current();
    std::string text = store.GetText(key);
    if (text.empty()) return std::nullopt;
    store.Delete(key);
    Bytes bytes;
    for (size_t i = 0; i + 1 < text.size(); i += 2)
      bytes.push_back(static_cast<uint8_t>(std::strtoul(text.substr(i, 2).c_str(), nullptr, 16)));
    try {
      return Reader(bytes).Read<FormerPeriod>();
    } catch (const ReadError&) {
      return std::nullopt;
    }
  }
};

}  // namespace game
