#pragma once

#include <algorithm>
#include <array>

#include "game/save/bytes.h"
#include "game/save/version_chain.h"

// The words in which the history of a save record is told: each names a form of bytes and, called with a
// step, takes what has this form from the old save to the new one.
//
//   constexpr Form TechTree = Record<Until<"1.2.0", Int>, ListOf<Text>>;

namespace game::history {

// One of SaveVersions. A name that isn't among them doesn't compile.
struct Version {
  size_t Index;

  constexpr explicit Version(size_t index) : Index(index) {}
  consteval Version(const char* name)
      : Index(std::ranges::find(SaveVersions, std::string_view(name)) - std::begin(SaveVersions)) {
    if (Index == std::size(SaveVersions)) throw "no save ever had this version";
  }
  auto operator<=>(const Version&) const = default;
};

// From one version to the next.
struct Step {
  Version From;
  Reader& Old;
  Writer& New;
  Facts& Found;
  engine::DateTime Now;

  Version To() const { return Version(From.Index + 1); }

  template <class T>
  T Copy() {
    T value = Old.Read<T>();
    New.Write(value);
    return value;
  }
};

using Form = void (*)(Step&);

template <class T>
void Value(Step& step) {
  step.Copy<T>();
}
constexpr Form Flag = Value<bool>, Int = Value<int32_t>, Long = Value<int64_t>, Float = Value<float>,
               Text = Value<std::string>;

template <Form... Fields>
void Record(Step& step) {
  (Fields(step), ...);
}

template <Form Element>
void ListOf(Step& step) {
  int32_t count = step.Old.Count();
  step.New.Write(count);
  for (int32_t i = 0; i < count; ++i) Element(step);
}

template <Form Key, Form Value>
constexpr Form DictionaryOf = ListOf<Record<Key, Value>>;

template <Form Present>
void Optional(Step& step) {
  if (step.Copy<bool>()) Present(step);
}

// A field that saves held from the first to the last of these versions. Where it begins it is zero, false,
// empty or absent, which are all written as zeros. Where it ends it is read and dropped; its facts stay.
template <Version First, Version Last, Form Field>
void Held(Step& step) {
  static constexpr std::array<uint8_t, 32> Zeros{};
  if (step.To() == First) {
    Reader zeros(Zeros);
    Step beginning{step.From, zeros, step.New, step.Found, step.Now};
    Field(beginning);
  } else if (step.From == Last) {
    Writer nowhere;
    Step end{step.From, step.Old, nowhere, step.Found, step.Now};
    Field(end);
  } else if (First <= step.From && step.From < Last) {
    Field(step);
  }
}
template <Version First, Form Field>
constexpr Form Since = Held<First, Version(std::size(SaveVersions)), Field>;  // to this day
template <Version Last, Form Field>
constexpr Form Until = Held<"1.1.0", Last, Field>;

}  // namespace game::history
