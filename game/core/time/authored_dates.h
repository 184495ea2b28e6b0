#pragma once

#include <exception>
#include <string>

#include "engine/date_time.h"
#include "engine/function_ref.h"

namespace game {

// For whoever looks for mistakes in content: a date there is a text.
inline void CheckDate(const std::string& date, const engine::FunctionRef<const std::string&>& tell) {
  try {
    engine::DateTime::Parse(date);
  } catch (const std::exception& error) {
    tell(error.what());
  }
}

}  // namespace game
