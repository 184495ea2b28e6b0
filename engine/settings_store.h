#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <string>
#include <string_view>
#include <variant>

#include "engine/single.h"

namespace engine {

// The player's choices and small flags by their keys, outside of the saves. A change is on the disk when its
// setter returns. A value of another kind than the one that is asked for reads as missing.
class SettingsStore : public Single<SettingsStore> {
 public:
  // A file that can't be read is set aside, and all is default.
  explicit SettingsStore(std::filesystem::path file);

  bool Has(std::string_view key) const { return _values.contains(key); }
  int GetInt(std::string_view key, int otherwise = 0) const;
  float GetFloat(std::string_view key, float otherwise = 0) const;
  std::string GetText(std::string_view key, std::string_view otherwise = "") const;

  void Set(std::string_view key, int value) { Change(key, value); }
  void Set(std::string_view key, float value) { Change(key, value); }
  void Set(std::string_view key, std::string value) { Change(key, std::move(value)); }
  void Set(std::string_view key, const char* value) { Change(key, std::string(value)); }
  void Delete(std::string_view key);

 private:
  using Value = std::variant<int, float, std::string>;
  std::filesystem::path _file;
  std::map<std::string, Value, std::less<>> _values;

  void Read();
  void Change(std::string_view key, Value value);
  void Write() const;
};

}  // namespace engine
