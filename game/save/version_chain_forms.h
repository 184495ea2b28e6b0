#pragma once

#include <array>

#include "game/save/bytes.h"

// The words in which the history of a save record is told: each names a form of bytes and, called with a
// step, takes what has this form from the old save to the new one.
//
//   constexpr Form TechTree = Record<Until<V1_2_0, Int>, ListOf<Text>>;

namespace game::history {

// Every version that changed something, and a few that didn't.
enum Version {
  V1_1_0,
  V1_2_0,
  V1_3_0,
  V2_0_0,
  V2_1_0,
  V2_3_0,
  V2_4_0,
  V2_4_30,
  V2_4_35,
  V2_4_40,
  V3_0_0,
  V3_1_0,
  V4_0_0,
  V4_1_0,
  V4_2_0,
  V4_3_0,
  VersionCount
};

// From one version to the next.
struct Step {
  Version From;
  Reader& Old;
  Writer& New;
  Facts& Found;
  engine::DateTime Now;

  Version To() const { return Version(From + 1); }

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
constexpr Form Since = Held<First, VersionCount, Field>;  // to this day
template <Version Last, Form Field>
constexpr Form Until = Held<V1_1_0, Last, Field>;

}  // namespace game::history
