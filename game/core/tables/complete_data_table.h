#pragma once

#include "game/core/tables/data_table.h"

namespace game {

// Everything of this kind that content has. For its checks: what can't be loaded is told elsewhere.
template <class T>
std::vector<engine::Ref<T>> AllAuthored() {
  std::vector<engine::Ref<T>> all;
  auto& assets = engine::Assets::Current();
  for (const auto& key : assets.Keys()) try {
      if (auto* found = dynamic_cast<T*>(&assets.LoadObject(key))) all.push_back(found);
    } catch (const std::exception&) {
    }
  return all;
}

// One that misses none: whoever isn't in it can't be found again once a run is resumed.
template <class T>
class CompleteDataTable : public DataTable<T> {
 public:
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override {
    DataTable<T>::FindMistakes(tell);
    for (const auto& entry : AllAuthored<T>())
      if (!std::ranges::count(this->Data(), entry)) tell(entry->AssetName() + " is missing");
  }
};

}  // namespace game
