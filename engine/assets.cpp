#include "engine/assets.h"

#include <fmt/format.h>

#include <algorithm>
#include <fstream>
#include <nlohmann/json.hpp>
#include <sstream>

#include "engine/template.h"

namespace engine {

namespace {
std::map<std::string, Assets::FileReader>& Readers() {
  static std::map<std::string, Assets::FileReader> readers;
  return readers;
}

// The library keeps one of two entries with the same key and says nothing.
class DoubledKeys {
 public:
  bool operator()(int, Json::parse_event_t event, Json& value) {
    if (event == Json::parse_event_t::object_start) _keys.emplace_back();
    if (event == Json::parse_event_t::object_end) _keys.pop_back();
    if (event == Json::parse_event_t::key) {
      auto key = value.get<std::string>();
      auto& seen = _keys.back();
      if (std::find(seen.begin(), seen.end(), key) != seen.end())
        throw ContentError(fmt::format("'{}' stands twice in one record", key));
      seen.push_back(key);
    }
    return true;
  }

 private:
  std::vector<std::vector<std::string>> _keys;
};

// The text "$TwoSpoils" stands for the value that the file has under this key, somewhere above.
void InsertShared(Json& value, const Json& shared) {
  if (value.is_structured()) {
    for (auto& inner : value) InsertShared(inner, shared);
  } else if (value.is_string() && value.get_ref<const std::string&>().starts_with('$')) {
    auto found = shared.find(value.get_ref<const std::string&>());
    if (found == shared.end()) throw ContentError(fmt::format("there is no {} above it", value.dump()));
    value = Json(*found);
  }
}
}  // namespace

Assets::Extension::Extension(std::string extension, FileReader reader) {
  Readers()[std::move(extension)] = reader;
}

Assets::Assets() = default;
Assets::~Assets() = default;

void Assets::AddFolder(const std::filesystem::path& folder) {
  std::vector<std::filesystem::path> files;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
    if (entry.is_regular_file()) files.push_back(entry.path());
  std::sort(files.begin(), files.end());  // a disk has no order of its own
  for (const auto& path : files) {
    auto file = std::filesystem::relative(path, folder).generic_string();
    auto reader = Readers().find(path.extension());
    if (path.extension() != ".json" && reader == Readers().end()) continue;
    std::stringstream text;
    text << std::ifstream(path, std::ios::binary).rdbuf();
    if (path.extension() == ".json")
      AddJson(file, text.str());
    else
      WithPlace(file, [&] { reader->second(*this, file, text.str()); });
  }
}

void Assets::AddJson(const std::string& file, const std::string& text) {
  WithPlace(file, [&] {
    constexpr bool AllowExceptions = true, IgnoreComments = true;
    auto parsed = std::make_shared<Json>(Json::parse(text, DoubledKeys(), AllowExceptions, IgnoreComments));
    if (!parsed->is_object()) throw ContentError("expected a record with an entry for each asset");
    _sources.push_back(parsed);
    Json shared = Json::object();
    for (auto& [key, source] : parsed->items()) {
      if (!shared.empty()) WithPlace(file + ": " + key, [&] { InsertShared(source, shared); });
      if (key.starts_with('$')) {
        shared[key] = source;
        continue;
      }
      Add(key, file, [this, key, &source] { return MakeFromJson(key, source); });
      Named(key).source = &source;
    }
  });
}

void Assets::Add(const std::string& key, const std::string& file, Make make) {
  auto [entry, isNew] = _entries.emplace(key, Entry{file, std::move(make), nullptr, nullptr});
  if (!isNew) throw ContentError(fmt::format("'{}' is in {} too", key, entry->second.file));
}

std::unique_ptr<Object> Assets::MakeFromJson(const std::string& key, const Json& source) {
  if (!source.is_object()) throw ContentError("an asset is a record");
  if (source.contains("type")) return TemplateLoader(*_batch, PlaceOf(key)).ReadTyped(AuthoredValue(source));
  auto root = std::make_unique<SceneObject>();
  root->Name = key;
  BuildTemplate(*root, source, *_batch, PlaceOf(key));
  return root;
}

Assets::Entry& Assets::Named(std::string_view key) {
  auto entry = _entries.find(key);
  if (entry == _entries.end()) throw ContentError(fmt::format("there is no asset '{}'", key));
  return entry->second;
}

const Json& Assets::SourceOf(std::string_view key) const {
  const Entry& entry = Named(key);
  if (!entry.source || entry.source->contains("type"))
    throw ContentError(fmt::format("'{}' is no template", key));
  return *entry.source;
}

std::vector<std::string> Assets::Keys() const {
  std::vector<std::string> keys;
  for (const auto& [key, entry] : _entries) keys.push_back(key);
  return keys;
}

Object& Assets::Create(std::string_view key, Entry& entry) {
  entry.object = WithPlace(PlaceOf(key), entry.make);
  if (auto* asset = dynamic_cast<Asset*>(entry.object.get())) asset->_assetName = key;
  _loading.push_back(&entry);
  return *entry.object;
}

Object& Assets::LoadObject(std::string_view key) {
  Entry& entry = Named(key);
  if (entry.object) return *entry.object;
  if (_batch) return Create(key, entry);  // whoever is being loaded refers to it

  std::vector<Entry*> loaded;
  auto endBatch = [&] {
    loaded = std::exchange(_loading, {});
    _batch.reset();
  };
  try {
    _batch = std::make_unique<LoadBatch>();
    Create(key, entry);
    _batch->Finish();
    endBatch();
    for (auto* made : loaded)
      if (auto* asset = dynamic_cast<Asset*>(made->object.get()))
        WithPlace(PlaceOf(asset->AssetName()), [&] { asset->OnLoaded(); });
  } catch (...) {  // what refers to something broken is gone too, and the next try tells the same mistake
    if (_batch) endBatch();
    for (auto* made : loaded) made->object.reset();
    throw;
  }
  return *entry.object;
}

}  // namespace engine
