#pragma once

#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene_object.h"
#include "engine/single.h"

namespace engine {

struct LoadBatch;

// Something that content defines and many share: one object for each key, equal only to itself.
class Asset : public AuthoredObject {
 public:
  const std::string& AssetName() const { return _assetName; }  // its key
  virtual void OnLoaded() {}  // all that it refers to exists; what is thrown here is a mistake in the content

 private:
  friend class Assets;
  std::string _assetName;
};

// Where a reference leads: an asset or an object of a template, and which of its components of the wanted
// type.
struct AssetPart {
  Object* object;
  int index;
  std::string text;

  template <class T>
  T* As() const {
    T* found = nullptr;
    auto* node = dynamic_cast<SceneObject*>(object);
    if constexpr (std::is_same_v<T, SceneObject>) {
      found = node;
    } else if (node) {
      int left = index;
      for (auto& component : node->Components())
        if (auto* match = dynamic_cast<T*>(component.get()); match && --left == 0) found = match;
    } else {
      found = dynamic_cast<T*>(object);
    }
    if (!found) WrongKind(typeid(T));
    return found;
  }

 private:
  [[noreturn]] void WrongKind(const std::type_info& wanted) const;
};

// The authored content. A JSON file holds assets by their keys: a record with a "type" is an asset of that
// type, any other a template. A key such as "$Frame" holds what the file needs several times: below it, the
// text "$Frame" stands for the whole value. Files of other kinds are read by whoever registered for their
// extension. An asset is made when it is first asked for, together with all that it refers to, and stays.
class Assets : public Single<Assets> {
 public:
  using Make = std::function<std::unique_ptr<Object>()>;
  using FileReader = void (*)(Assets& assets, const std::string& file, const std::string& text);
  struct Extension {  // static const Assets::Extension sheets(".sprites", &ReadSheet);
    Extension(std::string extension, FileReader reader);
  };

  Assets();
  explicit Assets(const std::filesystem::path& folder) : Assets() { AddFolder(folder); }
  ~Assets();

  void AddFolder(const std::filesystem::path& folder);  // with all below it
  void AddJson(const std::string& file, const std::string& text);
  void Add(const std::string& key, const std::string& file, Make make);

  bool Has(std::string_view key) const { return _entries.contains(key); }
  std::vector<std::string> Keys() const;
  // For messages: "rooms/hub.json: Portal".
  std::string PlaceOf(std::string_view key) const { return Named(key).file + ": " + std::string(key); }

  // T is an asset's type, SceneObject for a template, or a component on a template's root.
  template <class T>
  Ref<T> Load(std::string_view key) {
    return AssetPart{&LoadObject(key), 1, std::string(key)}.As<T>();
  }
  Object& LoadObject(std::string_view key);

  // Keys of what is loaded on demand, and where they stand: the content checker tells whether they lead
  // anywhere.
  struct Use {
    std::string place, key;
  };
  void NoteUse(std::string place, std::string key) { _uses.push_back({std::move(place), std::move(key)}); }
  const std::vector<Use>& Uses() const { return _uses; }

  const Json& SourceOf(std::string_view key) const;  // of a template

 private:
  struct Entry {
    std::string file;
    Make make;
    std::unique_ptr<Object> object;
    const Json* source = nullptr;
  };
  std::map<std::string, Entry, std::less<>> _entries;
  std::vector<std::shared_ptr<const Json>> _sources;
  std::unique_ptr<LoadBatch> _batch;  // while something is being loaded
  std::vector<Entry*> _loading;
  std::vector<Use> _uses;

  Object& Create(std::string_view key, Entry& entry);
  Entry& Named(std::string_view key);
  const Entry& Named(std::string_view key) const { return const_cast<Assets*>(this)->Named(key); }
  std::unique_ptr<Object> MakeFromJson(const std::string& key, const Json& source);
};

// An asset that is loaded when it is first needed.
template <class T>
class AssetRef {
 public:
  AssetRef() = default;
  explicit AssetRef(std::string key) : _key(std::move(key)) {}

  const std::string& Key() const { return _key; }
  bool HasKey() const { return !_key.empty(); }
  Ref<T> Load() const {  // empty without a key
    if (!_asset && HasKey()) _asset = Assets::Current().Load<T>(_key);
    return _asset;
  }
  Ref<T> operator->() const { return Load(); }
  void Release() { _asset = nullptr; }
  friend bool operator==(const AssetRef& a, const AssetRef& b) { return a._key == b._key; }

 private:
  std::string _key;
  mutable Ref<T> _asset;
};

}  // namespace engine
