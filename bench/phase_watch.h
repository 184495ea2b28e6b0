#pragma once

#include <chrono>

#include "engine/object.h"

// Hears a phase of the frame before and after the system that works in it.
struct PhaseWatch : engine::Object {
  using Time = std::chrono::steady_clock;
  Time::time_point Began;
  double Seconds = 0;
  void Begin() { Began = Time::now(); }
  void End() { Seconds += std::chrono::duration<double>(Time::now() - Began).count(); }
};
