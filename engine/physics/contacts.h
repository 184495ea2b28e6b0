#pragma once

#include <array>
#include <vector>

#include "engine/physics/shape_tree.h"

namespace engine {

// Two colliders that touch, and who was told.
struct Contact {
  struct Listener {
    SceneObject* object = nullptr;
    ObjectId id;
    uint32_t heard = 0;  // a bit for each of its first 32 components
  };
  struct Side {
    Collider* collider;
    uint64_t use;
    std::array<Listener, 2> listeners;  // its object, and its body's if that is another

    explicit Side(LiveCollider& live);
    bool Exists() const { return Object::IsAlive(listeners[0].id); }
    bool IsSame() const;  // still live, and in the same use
  };
  std::array<Side, 2> sides;

  std::pair<uint64_t, uint64_t> Key() const { return {sides[0].use, sides[1].use}; }
  bool IsSame() const { return sides[0].IsSame() && sides[1].IsSame(); }
};

// Tells the components on both sides who meets whom.
class Contacts {
 public:
  using Hook = void (Component::*)(Collider&);

  Contacts(Hook enter, Hook stay, Hook exit) : _enter(enter), _stay(stay), _exit(exit) {}

  void Update(std::vector<ColliderPair>& touching);  // after each step
  void NoteLost() { _hasLost = true; }               // a collider is gone
  void TellLost();

 private:
  Hook _enter, _stay, _exit;  // null where nobody needs to know
  std::vector<Contact> _contacts, _next, _parted;
  bool _hasLost = false;

  void TellMet(Contact& contact);
  void TellParted();
};

}  // namespace engine
