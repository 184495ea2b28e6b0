#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <nlohmann/json_fwd.hpp>
#include <optional>
#include <string>
#include <vector>

#include "engine/file_writer.h"

namespace game {

// One player's files and numbers, as somebody else's server keeps them. They all lie in one file: a break
// leaves what belongs together new or old, never half.
class StoredFiles {
 public:
  using Json = nlohmann::ordered_json;
  using Bytes = std::vector<uint8_t>;

  void Open(std::filesystem::path file) { _file = std::move(file); }
  std::optional<Bytes> File(const std::string& name) const;
  std::optional<int64_t> Number(const std::string& key) const;

  engine::WriteTicket Store(std::string name, Bytes data, std::string key, int64_t number);
  engine::WriteTicket Delete(std::string nameOrKey);

 private:
  std::filesystem::path _file;
  engine::FileWriter _writer;

  static engine::FileError Read(const std::filesystem::path& file, Json& all);
  engine::WriteTicket Change(std::function<void(Json&)> change);
};

}  // namespace game
