#pragma once

#include <deque>
#include <functional>
#include <optional>
#include <stdexcept>
#include <unordered_map>
#include <utility>
#include <vector>

namespace engine {

// A map that is walked in the order its entries were added; a new entry takes the place freed last, if there
// is one. Players and save files see that order. Values keep their address, and entries may be added or
// removed while the map is walked.
template <class Key, class Value, class Hash = std::hash<Key>, class Equal = std::equal_to<Key>>
class OrderedMap {
 public:
  using value_type = std::pair<const Key, Value>;

  OrderedMap() = default;
  OrderedMap(const OrderedMap&) = default;
  OrderedMap(OrderedMap&&) = default;
  OrderedMap& operator=(OrderedMap other) {  // entries have constant keys, so they can't be assigned
    _entries.swap(other._entries);
    _places.swap(other._places);
    _freed.swap(other._freed);
    return *this;
  }
  OrderedMap(std::initializer_list<std::pair<Key, Value>> entries) {
    for (const auto& [key, value] : entries) Set(key, value);
  }

  template <bool IsConst>
  class Iterator {
   public:
    using Map = std::conditional_t<IsConst, const OrderedMap, OrderedMap>;
    using Entry = std::conditional_t<IsConst, const value_type, value_type>;
    using iterator_category = std::forward_iterator_tag;
    using value_type = Entry;
    using difference_type = std::ptrdiff_t;
    using pointer = Entry*;
    using reference = Entry&;

    Iterator() = default;
    Iterator(Map* map, size_t place) : _map(map), _place(place) { SkipFreed(); }
    Entry& operator*() const { return *_map->_entries[_place]; }
    Entry* operator->() const { return &**this; }
    Iterator& operator++() {
      ++_place;
      SkipFreed();
      return *this;
    }
    Iterator operator++(int) {
      auto before = *this;
      ++*this;
      return before;
    }
    friend bool operator==(const Iterator& a, const Iterator& b) { return a.Place() == b.Place(); }

   private:
    friend class OrderedMap;
    Map* _map = nullptr;
    size_t _place = 0;
    void SkipFreed() {
      while (_place < _map->_entries.size() && !_map->_entries[_place]) ++_place;
    }
    // Every place behind the last entry is the end, also after entries were added or removed.
    size_t Place() const { return _map && _place < _map->_entries.size() ? _place : size_t(-1); }
  };
  using iterator = Iterator<false>;
  using const_iterator = Iterator<true>;

  iterator begin() { return {this, 0}; }
  iterator end() { return {this, _entries.size()}; }
  const_iterator begin() const { return {this, 0}; }
  const_iterator end() const { return {this, _entries.size()}; }

  size_t size() const { return _places.size(); }
  bool empty() const { return _places.empty(); }
  bool Contains(const Key& key) const { return _places.contains(key); }

  Value* Find(const Key& key) {
    auto place = _places.find(key);
    return place == _places.end() ? nullptr : &_entries[place->second]->second;
  }
  const Value* Find(const Key& key) const { return const_cast<OrderedMap*>(this)->Find(key); }

  Value& At(const Key& key) {
    if (auto* value = Find(key)) return *value;
    throw std::out_of_range("the map has no such key");
  }
  const Value& At(const Key& key) const { return const_cast<OrderedMap*>(this)->At(key); }

  Value& operator[](const Key& key) {
    auto* value = Find(key);
    return value ? *value : Insert(key, Value());
  }

  // A key that is there already keeps its place and takes the new value.
  Value& Set(const Key& key, Value value) {
    if (auto* old = Find(key)) return *old = std::move(value);
    return Insert(key, std::move(value));
  }

  // False, and no change, when the key is there already.
  bool Add(const Key& key, Value value) {
    if (Contains(key)) return false;
    Insert(key, std::move(value));
    return true;
  }

  bool Remove(const Key& key) {
    auto found = _places.find(key);
    if (found == _places.end()) return false;
    size_t place = found->second;
    _places.erase(found);
    _freed.push_back(place);
    [[maybe_unused]] auto removed =
        std::exchange(_entries[place], std::nullopt);  // its destructor finds the map whole
    return true;
  }

  void Clear() {
    _places.clear();
    _freed.clear();
    _entries.clear();
  }

  friend bool operator==(const OrderedMap& a, const OrderedMap& b) {
    if (a.size() != b.size()) return false;
    for (auto x = a.begin(), y = b.begin(); x != a.end(); ++x, ++y)
      if (!(*x == *y)) return false;
    return true;
  }

 private:
  std::deque<std::optional<value_type>> _entries;
  std::unordered_map<Key, size_t, Hash, Equal> _places;
  std::vector<size_t> _freed;

  Value& Insert(const Key& key, Value value) {
    size_t place = _entries.size();
    if (_freed.empty()) {
      _entries.emplace_back(std::in_place, key, std::move(value));
    } else {
      place = _freed.back();
      _freed.pop_back();
      _entries[place].emplace(key, std::move(value));
    }
    _places.emplace(key, place);
    return _entries[place]->second;
  }
};

}  // namespace engine
