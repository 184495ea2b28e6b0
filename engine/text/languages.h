#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/assets.h"
#include "engine/event.h"

namespace engine {

struct Language {
  AUTHORED(None, Code, Name)
  std::string Code;  // the header of its column in the tables of texts
  std::string Name;  // in that language itself
};

// The asset "Languages": what the player can read the game in. The first one is the default.
class LanguageTable : public Asset {
 public:
  AUTHORED(Asset, Languages)
  std::vector<Language> Languages;

  static LanguageTable& Current();  // without the asset, every text is in its table's first language

  const Language* Find(std::string_view code) const;         // null when the game doesn't speak it
  const std::string& Selected() const { return _selected; }  // its code
  void Select(const std::string& code);                      // an unknown one selects the default
  void SelectOfDevice();  // the first that its player reads, by its own settings

  SafeAction<> Changed;  // what shows texts reads them again

 private:
  std::string _selected;
};

}  // namespace engine
