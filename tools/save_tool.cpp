// Shows what a save file holds, and brings old ones to the current version, for support and tests.

#include <fmt/format.h>

#include <map>
#include <nlohmann/json.hpp>

#include "engine/app/app.h"
#include "engine/clock.h"
#include "engine/enum_names.h"
#include "game/core/tables/complete_data_table.h"
#include "game/core/texts/describable.h"
#include "game/save/save_file.h"
#include "game/save/version_chain.h"

namespace game {
namespace {

using Json = nlohmann::ordered_json;

constexpr const char* Usage =
    "Usage: save_tool dump FILE           prints a full save as JSON: version, records, facts, and what is "
    "meant\n"
    "                                     by the ids in it\n"
    "       save_tool dump --run FILE     prints an ongoing run\n"
    "       save_tool upgrade IN OUT      writes a full save in the current version, not enciphered\n"
    "       --key TEXT                    the 32 characters that a full save was enciphered with";

// One sentence for whoever runs the tool.
struct Failure : std::runtime_error {
  using std::runtime_error::runtime_error;
};

// Declared ahead because RecordToJson and ToJson call each other.
template <class T>
Json ToJson(const T& value);

// Handed to a record's Fields, which calls it with the name and value of a field. Nested records
// come out as nested objects because the value goes back through ToJson.
struct RecordToJson {
  Json Object = Json::object();

  template <class T>
  void operator()(const char* name, const T& field) {
    Object[name] = ToJson(field);
  }
};

// Picks the first branch that fits the type, at compile time. Types without a branch of their own
// go to the last one and must convert to Json by themselves, or the tool doesn't compile.
template <class T>
Json ToJson(const T& value) {
  if constexpr (SavedRecord<T>) {
    RecordToJson record;
    T::Fields(value, record);
    return record.Object;
  } else if constexpr (IsA<T, std::optional>) {
    // An empty optional is written as null, so the field still shows up in the dump.
    return value ? ToJson(*value) : Json();
  } else if constexpr (IsA<T, std::variant>) {
    // Writes the value that the variant holds, but not which of its alternatives that is.
    return std::visit([](const auto& chosen) { return ToJson(chosen); }, value);
  } else if constexpr (IsA<T, std::pair>) {
    return Json::array({ToJson(value.first), ToJson(value.second)});
  } else if constexpr (IsA<T, std::vector>) {
    auto list = Json::array();
    for (const auto& element : value) list.push_back(ToJson(element));
    return list;
  } else if constexpr (requires { value.begin()->second; }) {
    // Reached by containers whose elements have a second, such as maps.
    auto object = Json::object();
    // The keys are unique already: looking for each of them takes minutes in a large save.
    for (const auto& [key, entry] : value) {
      // JSON knows only text as a key. A key that becomes a string is used as it is, any other by
      // its JSON text: the pair of 1 and 2 becomes "[1,2]".
      Json name = ToJson(key);
      object.get_ref<Json::object_t&>().push_back(
          {name.is_string() ? name.template get<std::string>() : name.dump(), ToJson(entry)});
    }
    return object;
  } else if constexpr (std::is_same_v<T, engine::DateTime>) {
    return value.Ticks();
  } else if constexpr (std::is_enum_v<T>) {
    auto name = engine::NameOf(value);
    // A value without a name is shown as its number rather than as an empty string.
    return name.empty() ? Json(static_cast<int>(value)) : Json(name);
  } else {
    return value;
  }
}

void Print(const Json& json) {
  // Text that isn't valid UTF-8 gets replacement characters, where dump would otherwise throw and
  // a damaged save couldn't be looked at.
  fmt::print("{}\n", json.dump(2, ' ', /*ensure_ascii=*/false, Json::error_handler_t::replace));
}

Bytes ReadFile(const std::string& path) {
  // Also turns folders away, before anything tries to read them.
  if (!std::filesystem::is_regular_file(path)) throw Failure(fmt::format("There is no file {}.", path));
  Bytes file;
  // An empty error means success, here as for WriteWhole in Upgrade.
  if (auto error = engine::ReadWhole(path, file); !error.empty()) throw Failure(error);
  return file;
}

[[noreturn]] void Refuse(const std::string& path, const UnreadableSave& save) {
  throw Failure(fmt::format("{} is unreadable at {}: {}.", path, save.Place, save.Reason));
}

// Decodes a full save and turns the outcomes that a caller can't use, a newer version or
// unreadable data, into a Failure. Callers therefore get a loaded save or an exception.
LoadedSave ReadFullSave(const std::string& path, const std::optional<SaveKey>& key) {
  auto file = ReadFile(path);
  if (IsEncrypted(file) && !key)
    throw Failure(fmt::format("{} is enciphered: give its key with --key.", path));
  // Without a key this line is reached only by files that aren't enciphered, so the 32 blanks
  // merely fill the parameter.
  auto save = DecodeFullSave(file, key.value_or(SaveKey(std::string(32, ' '))), engine::Clock::DeviceNow());
  if (auto* newer = std::get_if<NewerSave>(&save))
    throw Failure(fmt::format("{} was made by a newer version of the game, {}.", path, newer->Version));
  if (auto* unreadable = std::get_if<UnreadableSave>(&save)) Refuse(path, *unreadable);
  // Comes after the tests for the other outcomes, since get throws when the variant holds
  // something else.
  return std::get<LoadedSave>(std::move(save));
}

using Names = std::map<std::string, std::string>;  // by id

// Walks through the whole tree of records and enters into names each string and each key of an
// object that is a known id. The walk looks at no field names, so new fields with ids need no
// change here. An id that occurs repeatedly is entered once.
void NoteNames(const Json& records, const Names& known, Names& names) {
  auto note = [&](const std::string& id) {
    if (auto found = known.find(id); found != known.end()) names.insert(*found);
  };
  if (records.is_string()) note(records.get_ref<const std::string&>());
  if (!records.is_structured()) return;
  for (const auto& [key, value] : records.items()) {
    // For a list, items() gives the positions as keys, "0", "1" and so on, which must not be taken
    // for ids.
    if (records.is_object()) note(key);
    NoteNames(value, known, names);
  }
}

// What the game's content calls the things whose ids stand in a save.
Json NamesOfIds(const Json& records) {
  engine::Assets content(engine::App::FindContent());
  Names known, names;
  // Things with a name but without an id are passed over. If two share an id, the name of the
  // later one stays.
  for (const auto& thing : AllAuthored<INamedItem>())
    if (auto* identified = dynamic_cast<IUniquelyIdentifiedObject*>(thing.Get()))
      known[identified->Id()] = thing->Name();

  NoteNames(records, known, names);
  return names;
}

void DumpFullSave(const std::string& path, const std::optional<SaveKey>& key) {
  auto save = ReadFullSave(path, key);
  // Converted once and used twice, because the names are searched for in the JSON and not in the
  // save itself.
  Json records = ToJson(save.FullSave);
  Print({{"version", save.Version},
         {"records", records},
         {"facts", ToJson(save.VersionUpgradeExtraData)},
         {"names", NamesOfIds(records)}});
}

// Takes no key: one that was given is dropped by Run.
void DumpRun(const std::string& path) {
  auto run = DecodeOngoingRun(ReadFile(path));
  if (auto* unreadable = std::get_if<UnreadableSave>(&run)) Refuse(path, *unreadable);
  Print(ToJson(std::get<SerializableOngoingRunState>(run)));
}

// Writes the version first and then the records. The facts don't go into the new file, so they are
// printed instead.
void Upgrade(const std::string& from, const std::string& to, const std::optional<SaveKey>& key) {
  auto save = ReadFullSave(from, key);
  Writer body;
  body.Write(CurrentSaveVersion);
  body.Write(save.FullSave);
  if (auto error = engine::WriteWhole(to, body.Written()); !error.empty()) throw Failure(error);
  Print(ToJson(save.VersionUpgradeExtraData));
}

// Takes the key out first, so that --key may stand anywhere and the commands can be told apart by
// the number and place of the remaining words: "dump FILE --key TEXT" is left with two.
void Run(std::vector<std::string> arguments) {
  std::optional<SaveKey> key;
  auto option = std::find(arguments.begin(), arguments.end(), "--key");
  // The distance is 0 when there is no --key and 1 when nothing stands behind it. In the second
  // case the word stays among the arguments.
  if (arguments.end() - option >= 2) {
    // The key is read before the erase, which moves the later arguments and makes option invalid.
    key.emplace(option[1]);
    arguments.erase(option, option + 2);
  }
  size_t count = arguments.size();
  if (count == 3 && arguments[0] == "dump" && arguments[1] == "--run")
    DumpRun(arguments[2]);
  else if (count == 2 && arguments[0] == "dump")
    DumpFullSave(arguments[1], key);
  else if (count == 3 && arguments[0] == "upgrade")
    Upgrade(arguments[1], arguments[2], key);
  else
    throw Failure(Usage);
}

}  // namespace
}  // namespace game

int main(int argc, char** argv) {
  try {
    // Leaves out the program's name, so the command is the first argument.
    game::Run({argv + 1, argv + argc});
    return 0;
  } catch (const std::exception& error) {
    fmt::print(stderr, "{}\n", error.what());
    return 1;
  }
}
