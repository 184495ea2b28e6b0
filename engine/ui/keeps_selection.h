#pragma once

namespace engine {

class Selectable;

// A component of a panel that covers other controls: directions lead from what is on it only to what is on
// it, too.
struct KeepsSelection {
  virtual Selectable* RestingPlace() const = 0;  // for the selection, when what had it is gone; may be null
  virtual ~KeepsSelection() = default;
};

}  // namespace engine
