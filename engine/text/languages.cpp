/*
 * Holds the code of the language that texts are read in, and invokes Changed when Select or
 * SelectOfDevice switches it.
 */
#include "engine/text/languages.h"

#include <SDL2/SDL_locale.h>
#include <SDL2/SDL_stdinc.h>

#include <algorithm>
#include <memory>

#include "engine/template.h"

namespace engine {

REGISTER_TYPE(LanguageTable);

LanguageTable& LanguageTable::Current() {
  static LanguageTable none;
  if (!Assets::Exists() || !Assets::Current().Has("Languages")) return none;
  return *Assets::Current().Load<LanguageTable>("Languages");
}

const Language* LanguageTable::Find(std::string_view code) const {
  auto found = std::ranges::find(Languages, code, &Language::Code);
  return found == Languages.end() ? nullptr : &*found;
}

void LanguageTable::Select(const std::string& code) {
  const Language* language = Find(code);
  if (!language && !Languages.empty()) language = &Languages.front();
  // Choosing the selected language again, or choosing from an empty table, invokes nothing.
  if (!language || language->Code == _selected) return;
  _selected = language->Code;
  Changed.Invoke();
}

void LanguageTable::SelectOfDevice() {
  std::unique_ptr<SDL_Locale, decltype(&SDL_free)> preferred(SDL_GetPreferredLocales(), &SDL_free);
  // SDL ends the array with an entry whose language is null. If the table has none of them, the
  // selection stays as it was.
  for (auto* locale = preferred.get(); locale && locale->language; ++locale)
    if (Find(locale->language)) return Select(locale->language);
}

}  // namespace engine
