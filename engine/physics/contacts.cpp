#include "engine/physics/contacts.h"

#include "engine/physics/body.h"
#include "engine/world.h"

namespace engine {

namespace {
// In the order in which the colliders went live, each pair once.
void Sort(std::vector<ColliderPair>& pairs) {
  for (auto& [a, b] : pairs)
    if (a->use > b->use) std::swap(a, b);
  auto key = [](const ColliderPair& pair) { return std::pair(pair.first->use, pair.second->use); };
  std::sort(pairs.begin(), pairs.end(), [&](auto& a, auto& b) { return key(a) < key(b); });
  pairs.erase(std::unique(pairs.begin(), pairs.end()), pairs.end());
}

// Visits the components of whoever listens. They may do anything to their objects meanwhile.
template <class Visitor>
void VisitListeners(Contact& contact, const Visitor& visitor) {
  for (int side = 0; side < 2; ++side)
    for (auto& listener : contact.sides[side].listeners)
      for (size_t i = 0; i < 32 && Object::IsAlive(listener.id); ++i) {
        auto components = listener.object->Components();
        if (i >= components.size()) break;
        visitor(*components[i], listener.heard, 1u << i, *contact.sides[1 - side].collider);
      }
}
}  // namespace

Contact::Side::Side(LiveCollider& live) : collider(&live.collider), use(live.use) {
  auto& object = live.collider.Owner();
  listeners[0] = {&object, object.Id()};
  if (live.body && &live.body->Owner() != &object)
    listeners[1] = {&live.body->Owner(), live.body->Owner().Id()};
}

bool Contact::Side::IsSame() const { return Exists() && collider->_live && collider->_live->use == use; }

void Contacts::Update(std::vector<ColliderPair>& touching) {
  Sort(touching);
  _next.clear();
  auto old = _contacts.begin();
  for (auto& [a, b] : touching) {
    std::pair key(a->use, b->use);
    while (old != _contacts.end() && old->Key() < key) _parted.push_back(*old++);
    if (old != _contacts.end() && old->Key() == key)
      _next.push_back(*old++);
    else
      _next.push_back({{Contact::Side(*a), Contact::Side(*b)}});
  }
  _parted.insert(_parted.end(), old, _contacts.end());
  std::swap(_contacts, _next);
  TellParted();  // first, since the same two may have met anew
  for (auto& contact : _contacts) TellMet(contact);
}

// A component that did not run when the two met is told as soon as it does.
void Contacts::TellMet(Contact& contact) {
  VisitListeners(contact, [&](Component& component, uint32_t& heard, uint32_t bit, Collider& other) {
    if (!component.HasStarted() || !component.IsActiveAndEnabled() || !contact.IsSame()) return;
    Hook hook = heard & bit ? _stay : _enter;
    heard |= bit;
    if (hook) Guarded(&component, "a contact", [&] { (component.*hook)(other); });
  });
}

void Contacts::TellParted() {
  for (auto& contact : _parted) {
    if (!_exit || !contact.sides[0].Exists() || !contact.sides[1].Exists()) continue;
    VisitListeners(contact, [&](Component& component, uint32_t heard, uint32_t bit, Collider& other) {
      if (heard & bit) Guarded(&component, "a contact", [&] { (component.*_exit)(other); });
    });
  }
  _parted.clear();
}

void Contacts::TellLost() {
  while (std::exchange(_hasLost, false)) {  // whoever is told may disable others
    auto lost = std::stable_partition(_contacts.begin(), _contacts.end(),
                                      [](const Contact& contact) { return contact.IsSame(); });
    _parted.assign(lost, _contacts.end());
    _contacts.erase(lost, _contacts.end());
    TellParted();
  }
}

}  // namespace engine
