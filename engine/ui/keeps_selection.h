#pragma once

namespace engine {

// A component of a panel that covers other controls: directions lead from what is on it only to what is on
// it, too.
struct KeepsSelection {
  virtual ~KeepsSelection() = default;
};

}  // namespace engine
