#pragma once

#include <fmt/format.h>

#include <algorithm>
#include <optional>
#include <ranges>
#include <string>
#include <vector>

#include "engine/assets.h"
#include "engine/errors.h"
#include "engine/guid.h"
#include "engine/ordered_map.h"
#include "game/core/tables/unique_id.h"
#include "game/core/texts/string_extensions.h"

namespace game {

// The configs of one kind, in authored order. T is an IUniquelyIdentifiedObject; an entry may be missing.
template <class T>
class DataTable : public engine::Asset {
 public:
  AUTHORED(engine::Asset, _data)
  using Entry = engine::Ref<T>;

  const std::vector<Entry>& Data() const { return _data; }

  // Empty when no entry has it. The index is made once, when first needed.
  Entry GetDataById(const std::string& id) const {
    if (id.empty()) throw engine::ArgumentInvalid("an empty id was looked up in " + AssetName());
    const Entry* entry = GetDataAsDictionary().Find(id);
    return entry ? *entry : Entry();
  }

  const engine::OrderedMap<std::string, Entry>& GetDataAsDictionary() const {
    if (!_dataAsDictionary) _dataAsDictionary = MakeIndex();
    return *_dataAsDictionary;
  }

  // The present entries that satisfy the condition, found as they are walked.
  template <class Condition>
  auto Where(Condition condition) const {
    return std::views::filter(_data, [=](const Entry& entry) { return entry && condition(*entry); });
  }

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override {
    try {
      MakeIndex();
    } catch (const std::exception& error) {
      tell(error.what());
    }
  }

  // For authoring: each entry once, and with an id of its own. Of those that share an id the last one keeps
  // it.
  void RemoveDuplicatesAndFillIds() {
    std::vector<Entry> present;
    for (auto& entry : _data)
      if (entry && !std::ranges::count(present, entry)) present.push_back(entry);
    _data = std::move(present);
    for (auto& entry : _data) {
      auto isSame = [&](const Entry& other) { return other->Id() == entry->Id(); };
      if (IsBlank(entry->Id()) || std::ranges::count_if(_data, isSame) > 1) entry->SetId(engine::NewGuid());
    }
  }

 private:
  using Index = engine::OrderedMap<std::string, Entry>;
  std::vector<Entry> _data;
  mutable std::optional<Index> _dataAsDictionary;

  Index MakeIndex() const {
    Index index;
    for (auto& entry : _data) {
      if (!entry) continue;
      if (entry->Id().empty())
        throw engine::OperationInvalid("an entry without an id stands in " + AssetName());
      if (!index.Add(entry->Id(), entry))
        throw engine::OperationInvalid(fmt::format("'{}' stands twice in {}", entry->Id(), AssetName()));
    }
    return index;
  }
};

}  // namespace game
