#include "game/app/services/stored_files.h"

#include <nlohmann/json.hpp>

#include "engine/app/app.h"

namespace game {

using namespace engine;

FileError StoredFiles::Read(const std::filesystem::path& file, Json& all) {
  Bytes bytes;
  auto error = ReadWhole(file, bytes);
  if (!error.empty()) return error;
  all = bytes.empty() ? Json::object() : Json::from_cbor(bytes, true, false);
  return all.is_object() ? "" : file.string() + " is damaged";
}

std::optional<StoredFiles::Bytes> StoredFiles::File(const std::string& name) const {
  Json all;
  if (!Read(_file, all).empty() || !all.contains(name) || !all[name].is_binary()) return {};
  return all[name].get_binary();
}

std::optional<int64_t> StoredFiles::Number(const std::string& key) const {
  Json all;
  if (!Read(_file, all).empty() || !all.contains(key) || !all[key].is_number_integer()) return {};
  return all[key].get<int64_t>();
}

WriteTicket StoredFiles::Store(std::string name, Bytes data, std::string key, int64_t number) {
  return Change([=](Json& all) {
    all[name] = Json::binary(data);
    all[key] = number;
  });
}

WriteTicket StoredFiles::Delete(std::string nameOrKey) {
  return Change([=](Json& all) { all.erase(nameOrKey); });
}

WriteTicket StoredFiles::Change(std::function<void(Json&)> change) {
  auto ticket = _writer.Write([file = _file, change] {
    Json all;
    auto error = Read(file, all);
    if (!error.empty()) return error;
    change(all);
    std::error_code ignored;  // writing tells it, too
    std::filesystem::create_directories(file.parent_path(), ignored);
    return WriteWhole(file, Json::to_cbor(all));
  });
  if (!App::Current().HasWindow()) _writer.Finish();  // the same script must always play the same game
  return ticket;
}

}  // namespace game
