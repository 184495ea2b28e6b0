/*
 * Reads tables of texts and looks up entries in the selected language. ReadTable adds a file to
 * the assets under the name in its first line, and the TextTable built from it turns the further
 * lines into entries with one cell for each language. A LocalizedText holds only a table's key and
 * an entry, so each call of Text goes through the table and the language selected at that moment.
 */
#include "engine/text/localized_text.h"

#include <algorithm>
#include <sstream>

#include "engine/template.h"
#include "engine/text/languages.h"

namespace engine {

namespace {

std::string Trimmed(std::string_view text) {
  constexpr std::string_view Blank = " \t\r";
  size_t start = text.find_first_not_of(Blank);
  if (start == text.npos) return "";
  return std::string(text.substr(start, text.find_last_not_of(Blank) - start + 1));
}

std::vector<std::string> CellsOf(std::string_view line) {
  std::vector<std::string> cells;
  // The bound is inclusive, so a bar at the end still yields an empty last cell: "Hp |" gives "Hp"
  // and "". Thus there is at least one cell, and callers may take cells[0] unasked.
  for (size_t start = 0; start <= line.size();) {
    size_t end = std::min(line.find('|', start), line.size());
    std::string cell = Trimmed(line.substr(start, end - start));
    ReplaceAll(cell, "\\n", "\n");
    cells.push_back(std::move(cell));
    start = end + 1;
  }
  return cells;
}

template <class Call>
void ForEachLine(const std::string& text, const Call& call) {
  std::istringstream lines(text);
  int number = 0;
  for (std::string line; std::getline(lines, line);) {
    // Skipped lines count too, so an error names the line of the file.
    ++number;
    if (Trimmed(line).empty() || line.starts_with('#')) continue;
    try {
      call(CellsOf(line));
    } catch (const ContentError& error) {
      throw ContentError("line " + std::to_string(number) + ": " + error.what());
    }
  }
}

std::string NameOfTable(const std::string& text) {
  std::string name;
  ForEachLine(text, [&](const auto& cells) {
    if (name.empty()) name = cells[0];
  });
  if (name.empty()) throw ContentError("expected a first line like: Fighter | en | ru");
  return name;
}

void ReadTable(Assets& assets, const std::string& file, const std::string& text) {
  assets.Add(TextTable::KeyOf(NameOfTable(text)), file, [text] { return std::make_unique<TextTable>(text); });
}

const Assets::Extension tables(".texts", &ReadTable);

}  // namespace

TextTable::TextTable(const std::string& file) {
  ForEachLine(file, [this](std::vector<std::string> cells) {
    std::string entry = std::move(cells[0]);
    cells.erase(cells.begin());
    if (_languages.empty()) {
      _languages = std::move(cells);
      return;
    }
    if (cells.empty() || cells[0].empty()) throw ContentError("'" + entry + "' has no text");
    if (cells.size() > _languages.size()) throw ContentError("'" + entry + "' has more texts than languages");
    // Missing cells at the end become empty ones, so each entry has as many cells as there are
    // languages.
    cells.resize(_languages.size());
    if (!_entries.emplace(entry, std::move(cells)).second)
      throw ContentError("'" + entry + "' stands twice in the table");
  });
}

const std::string& TextTable::Text(std::string_view entry) const {
  static const std::string none;
  auto found = _entries.find(entry);
  if (found == _entries.end()) return none;
  const auto& texts = found->second;
  // A language without a column gives the index past the last one: with en and ru, "de" gives 2,
  // which is not below 2, so the first column is read. That one is never empty, as the constructor
  // refuses such an entry.
  auto column = std::ranges::find(_languages, LanguageTable::Current().Selected()) - _languages.begin();
  bool isTranslated = static_cast<size_t>(column) < texts.size() && !texts[column].empty();
  return texts[isTranslated ? column : 0];
}

void ReplaceAll(std::string& text, std::string_view from, std::string_view to) {
  // The search goes on behind what was put in, so a replacement that contains the searched text
  // isn't replaced again.
  for (size_t at = 0; (at = text.find(from, at)) != text.npos; at += to.size())
    text.replace(at, from.size(), to);
}

std::string WithKeyword(std::string text, std::string_view name, std::string_view value) {
  ReplaceAll(text, "{" + std::string(name) + "}", value);
  return text;
}

std::string LocalizedText::Text() const {
  if (!IsSet() || !Assets::Exists() || !Assets::Current().Has(_table.Key())) return "";
  return _table.Load()->Text(_entry);
}

std::string LocalizedText::Text(
    std::initializer_list<std::pair<std::string_view, std::string>> tokens) const {
  std::string text = Text();
  for (const auto& [name, value] : tokens) text = WithKeyword(std::move(text), name, value);
  return text;
}

void ReadAuthored(AuthoredValue value, LocalizedText& field, TemplateLoader& loader) {
  field = {};
  if (value.IsNull()) return;
  const std::string& name = value.Text();
  size_t slash = name.find('/');
  if (slash == name.npos) throw ContentError("expected a text's table and entry, like Fighter/Hp");
  std::string table = name.substr(0, slash), entry = name.substr(slash + 1);
  field = LocalizedText(table, entry);
  // The check is handed on instead of made here, and holds copies since it may run after this
  // function has returned.
  loader.Later([name, table, entry] {
    if (!Assets::Current().Load<TextTable>(TextTable::KeyOf(table))->Has(entry))
      throw ContentError("there is no text '" + name + "'");
  });
}

void ShowValue(const LocalizedText& value, Json& shown) { ShowValue(std::string_view(value.Text()), shown); }

}  // namespace engine
