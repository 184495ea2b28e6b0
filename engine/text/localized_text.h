#pragma once

#include <fmt/format.h>

#include <concepts>
#include <initializer_list>
#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/assets.h"

namespace engine {

// A file of texts, with one column for each language:
//
//   Fighter | en     | ru
//   Hp      | Health | Здоровье
//
// The first line names the table. "\n" breaks a line, a cell that is left empty reads as the first
// language's, and a line that begins with # is a comment.
class TextTable : public Asset {
 public:
  static std::string KeyOf(std::string_view table) { return "Texts/" + std::string(table); }
  explicit TextTable(const std::string& file);

  bool Has(std::string_view entry) const { return _entries.contains(entry); }
  const std::string& Text(std::string_view entry) const;  // in the selected language; empty without the entry

 private:
  std::vector<std::string> _languages;
  std::map<std::string, std::vector<std::string>, std::less<>> _entries;
};

void ReplaceAll(std::string& text, std::string_view from, std::string_view to);
// Every "{name}" in the text becomes the value.
std::string WithKeyword(std::string text, std::string_view name, std::string_view value);

// A text in the player's language. It is read anew each time, since the player may choose another one.
// Content names it "Table/Entry".
class LocalizedText {
 public:
  LocalizedText() = default;
  LocalizedText(std::string_view table, std::string entry)
      : _table(TextTable::KeyOf(table)), _entry(std::move(entry)) {}

  bool IsSet() const { return !_entry.empty(); }
  std::string Text() const;  // empty when it isn't set, or stands in no table

  // With named tokens: Text({{"maxSlots", "3"}}).
  std::string Text(std::initializer_list<std::pair<std::string_view, std::string>> tokens) const;
  // With {0}, {1} and so on. A number that isn't whole has to say how it wants to be written.
  template <class... Arguments>
    requires(!std::floating_point<Arguments> && ...)
  std::string Format(const Arguments&... arguments) const {
    std::string text = Text();
    int index = 0;
    ((text = WithKeyword(std::move(text), std::to_string(index++), fmt::format("{}", arguments))), ...);
    return text;
  }

  friend bool operator==(const LocalizedText&, const LocalizedText&) = default;

 private:
  AssetRef<TextTable> _table;
  std::string _entry;
};

class AuthoredValue;
class TemplateLoader;
void ReadAuthored(AuthoredValue value, LocalizedText& field, TemplateLoader& loader);
void ShowValue(const LocalizedText& value, Json& shown);

}  // namespace engine
