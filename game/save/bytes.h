#pragma once

#include <algorithm>
#include <bit>
#include <cstdint>
#include <cstring>
#include <exception>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <variant>
#include <vector>

#include "engine/date_time.h"
#include "engine/fields.h"
#include "engine/ordered_map.h"

// The one binary convention of everything that a player stores. Numbers are little-endian; a text is its
// length in groups of seven bits, then UTF-8; lists and dictionaries begin with a count; an optional value
// with one byte. Records are their fields, one after another, without names: what is missing in between
// misreads all that follows.
//
// A record lists its fields once, in the order of their bytes, for reading, writing and printing:
//
//   struct SerializableRoomState {
//     int32_t Index = 0;
//     std::vector<std::string> Rewards;
//     SAVED(Index, Rewards)
//   };

#define SAVED(...)                                                                   \
  template <class Self, class Visitor>                                               \
  static void Fields([[maybe_unused]] Self& self, [[maybe_unused]] Visitor& visit) { \
    ENGINE_FOR_EACH(SAVED_FIELD, __VA_ARGS__)                                        \
  }
#define SAVED_FIELD(field) visit(#field, self.field);

// For a record that is a kind and, behind it, one of several records: newRecord(kind) gives that record,
// fresh, or nothing for a kind that is never stored.
#define SAVED_BY_KIND(kind, record, newRecord)                                                         \
  template <class Self, class Visitor>                                                                 \
  static void Fields(Self& self, Visitor& visit) {                                                     \
    visit(#kind, self.kind);                                                                           \
    if constexpr (IsReader<Visitor>) {                                                                 \
      auto fresh = newRecord(self.kind);                                                               \
      if (!fresh) visit.Fail(#kind " " + std::to_string(static_cast<int>(self.kind)) + " is unknown"); \
      self.record = std::move(*fresh);                                                                 \
    }                                                                                                  \
    std::visit([&](auto& chosen) { visit(#record, chosen); }, self.record);                            \
  }

namespace game {

using Bytes = std::vector<uint8_t>;

class Reader;
template <class Visitor>
inline constexpr bool IsReader = std::is_same_v<Visitor, Reader>;

// The numbers that the convention knows. Others, like long, differ between machines.
template <class T>
concept SavedNumber = std::is_same_v<T, uint8_t> || std::is_same_v<T, int32_t> ||
                      std::is_same_v<T, uint32_t> || std::is_same_v<T, int64_t> || std::is_same_v<T, float>;

template <class T>
concept SavedRecord = requires(T& value, void (&visitor)(const char*, ...)) { T::Fields(value, visitor); };

template <class T, template <class...> class Template>
inline constexpr bool IsA = false;
template <template <class...> class Template, class... Args>
inline constexpr bool IsA<Template<Args...>, Template> = true;

// Why bytes can't be read, and where.
struct ReadError : std::exception {
  size_t Position = 0;
  std::string Field;  // "Inventory.Items[3].Amount"; empty outside of records
  std::string Reason;

  ReadError(size_t position, std::string reason) : Position(position), Reason(std::move(reason)) {}
  void AddOuter(std::string_view field);
  std::string Place() const;
  const char* what() const noexcept override { return Reason.c_str(); }
};

bool IsUtf8(std::string_view text);

// Reads what Writer wrote, and never outside of its bytes, whatever they are.
class Reader {
 public:
  explicit Reader(std::span<const uint8_t> bytes) : _bytes(bytes) {}

  template <class T>
  T Read() {
    T value{};
    ReadInto(value);
    return value;
  }

  // How many elements of a list or dictionary follow; each takes at least one byte.
  int32_t Count();
  std::span<const uint8_t> Raw(size_t length) {
    if (length > Remaining()) FailAtEnd(length);
    _position += length;
    return _bytes.subspan(_position - length, length);
  }

  size_t Remaining() const { return _bytes.size() - _position; }
  [[noreturn]] void Fail(std::string reason) const { throw ReadError(_position, std::move(reason)); }

  // Visits the field of a record.
  template <class T>
  void operator()(const char* name, T& field) {
    try {
      ReadInto(field);
    } catch (ReadError& error) {
      error.AddOuter(name);
      throw;
    }
  }

 private:
  std::span<const uint8_t> _bytes;
  size_t _position = 0;

  size_t TextLength();
  [[noreturn]] void FailAtEnd(size_t length) const;

  template <class T>
  void ReadInto(T& fresh) {
    if constexpr (std::is_same_v<T, bool>) {
      fresh = Raw(1)[0] != 0;
    } else if constexpr (std::is_enum_v<T>) {
      fresh = static_cast<T>(Read<int32_t>());
    } else if constexpr (std::is_arithmetic_v<T>) {
      static_assert(SavedNumber<T> && std::endian::native == std::endian::little);
      std::memcpy(&fresh, Raw(sizeof(T)).data(), sizeof(T));
    } else if constexpr (std::is_same_v<T, std::string>) {
      auto bytes = Raw(TextLength());
      std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
      if (!IsUtf8(text)) Fail("a text is damaged");
      fresh = text;
    } else if constexpr (std::is_same_v<T, engine::DateTime>) {
      fresh = T::Clamped(Read<int64_t>());  // one impossible date must not cost the whole save
    } else if constexpr (std::is_same_v<T, engine::Duration>) {
      ReadInto(fresh.Ticks);
    } else if constexpr (IsA<T, std::optional>) {
      if (Read<bool>()) ReadInto(fresh.emplace());
    } else if constexpr (IsA<T, std::pair>) {
      ReadInto(fresh.first);
      ReadInto(fresh.second);
    } else if constexpr (IsA<T, std::vector>) {
      int32_t count = Count();
      fresh.reserve(std::min<size_t>(count, Remaining() / 8));  // a false count must not claim much memory
      ForEachElement(count, [&] { ReadInto(fresh.emplace_back()); });
    } else if constexpr (IsA<T, engine::OrderedMap>) {
      ForEachElement(Count(), [&] {
        auto key = Read<std::remove_const_t<typename T::value_type::first_type>>();
        fresh.Set(key, Read<typename T::value_type::second_type>());
      });
    } else {
      T::Fields(fresh, *this);
    }
  }
  template <class Step>
  void ForEachElement(int32_t count, Step step) {
    int32_t i = 0;
    try {
      for (; i < count; ++i) step();
    } catch (ReadError& error) {
      error.AddOuter("[" + std::to_string(i) + "]");
      throw;
    }
  }
};

class Writer {
 public:
  Writer() = default;
  explicit Writer(size_t room) { Reserve(room); }

  template <class T>
  void Write(const T& value) {
    if constexpr (std::is_same_v<T, bool>) {
      *Grow(1) = value;
    } else if constexpr (std::is_enum_v<T>) {
      Write(static_cast<int32_t>(value));
    } else if constexpr (std::is_arithmetic_v<T>) {
      static_assert(SavedNumber<T> && std::endian::native == std::endian::little);
      std::memcpy(Grow(sizeof(T)), &value, sizeof(T));
    } else if constexpr (std::is_convertible_v<T, std::string_view>) {
      WriteText(value);
    } else if constexpr (std::is_same_v<T, engine::DateTime>) {
      Write(value.Ticks());
    } else if constexpr (std::is_same_v<T, engine::Duration>) {
      Write(value.Ticks);
    } else if constexpr (IsA<T, std::optional>) {
      Write(value.has_value());
      if (value) Write(*value);
    } else if constexpr (IsA<T, std::pair>) {
      Write(value.first);
      Write(value.second);
    } else if constexpr (SavedRecord<T>) {
      T::Fields(value, *this);
    } else {
      Write(static_cast<int32_t>(value.size()));
      for (const auto& element : value) Write(element);
    }
  }
  void Raw(std::span<const uint8_t> bytes) { std::copy(bytes.begin(), bytes.end(), Grow(bytes.size())); }

  // Visits the field of a record.
  template <class T>
  void operator()(const char*, const T& field) {
    Write(field);
  }

  std::span<const uint8_t> Written() const { return {_bytes.get(), _size}; }
  Bytes ToBytes() const { return {_bytes.get(), _bytes.get() + _size}; }

 private:
  std::unique_ptr<uint8_t[]> _bytes;  // not a vector, which would fill with zeros what is written next
  size_t _size = 0, _capacity = 0;

  void WriteText(std::string_view text);  // always as one that can be read
  void Reserve(size_t capacity);
  uint8_t* Grow(size_t length) {
    if (_capacity - _size < length) Reserve(std::max<size_t>(256, 2 * (_size + length)));
    _size += length;
    return _bytes.get() + _size - length;
  }
};

// What the upgrade of an old save remembers for the moves that need the loaded game.
using Fact = std::variant<bool, int32_t, std::string>;
struct Facts : engine::OrderedMap<std::string, Fact> {
  void AddInt(const std::string& key, int32_t amount);  // on top of what is there
};

}  // namespace game
