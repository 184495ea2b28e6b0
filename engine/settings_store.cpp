#include "engine/settings_store.h"

#include <cmath>
#include <limits>
#include <nlohmann/json.hpp>

#include "engine/files.h"
#include "engine/log.h"

namespace engine {

SettingsStore::SettingsStore(std::filesystem::path file) : _file(std::move(file)) {
  try {
    Read();
  } catch (const std::exception& error) {
    _values.clear();
    std::error_code ignored;
    std::filesystem::rename(_file, _file.string() + ".broken", ignored);
    Log::Error(std::string("the settings could not be read and begin anew: ") + error.what());
  }
}

void SettingsStore::Read() {
  std::vector<uint8_t> bytes;
  if (auto error = ReadWhole(_file, bytes); !error.empty()) throw std::runtime_error(error);
  if (bytes.empty()) return;
  auto all = nlohmann::json::parse(bytes);
  for (const auto& [key, value] : all.items()) {
    if (value.is_string())
      _values[key] = value.get<std::string>();
    else if (value.is_number_float())
      _values[key] = value.get<float>();
    else if (value.is_number_integer())
      _values[key] = value.get<int>();
  }
}

int SettingsStore::GetInt(std::string_view key, int otherwise) const {
  auto found = _values.find(key);
  const auto* value = found == _values.end() ? nullptr : std::get_if<int>(&found->second);
  return value ? *value : otherwise;
}

float SettingsStore::GetFloat(std::string_view key, float otherwise) const {
  auto found = _values.find(key);
  const auto* value = found == _values.end() ? nullptr : std::get_if<float>(&found->second);
  return value && std::isfinite(*value) ? *value : otherwise;
}

std::string SettingsStore::GetText(std::string_view key, std::string_view otherwise) const {
  auto found = _values.find(key);
  const auto* value = found == _values.end() ? nullptr : std::get_if<std::string>(&found->second);
  return value ? *value : std::string(otherwise);
}

void SettingsStore::Change(std::string_view key, Value value) {
  auto [entry, isNew] = _values.try_emplace(std::string(key), value);
  if (!isNew && entry->second == value) return;
  entry->second = std::move(value);
  Write();
}

void SettingsStore::Delete(std::string_view key) {
  auto found = _values.find(key);
  if (found == _values.end()) return;
  _values.erase(found);
  Write();
}

void SettingsStore::Write() const {
  nlohmann::json all = nlohmann::json::object();
  for (const auto& [key, value] : _values) std::visit([&](const auto& plain) { all[key] = plain; }, value);
  std::string text = all.dump(2, ' ', false, nlohmann::json::error_handler_t::replace) + "\n";
  auto error = WriteWhole(_file, {reinterpret_cast<const uint8_t*>(text.data()), text.size()});
  if (!error.empty()) Log::Error("the settings were not written: " + error);
}

}  // namespace engine
