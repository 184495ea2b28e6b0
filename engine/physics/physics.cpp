/*
 * Steps the simulation, reports who touches whom, and answers overlap and cast queries, all over
 * one shape tree. The constructor hooks Step and TellLostContacts into the phases of the world's
 * frame. In a step the solver runs first, then the touching pairs are listed for triggers and for
 * collisions, and a Contacts for each compares them with the step before and tells the components.
 * Queries refresh the tree first, so that they see what has changed since the last step.
 */
#include "engine/physics/physics.h"

#include "engine/physics/contacts.h"
#include "engine/physics/solver.h"
#include "engine/world.h"

namespace engine {

struct Physics::Parts {
  ShapeTree tree;
  Solver solver;
  Contacts triggers{&Component::OnTriggerEnter, &Component::OnTriggerStay, &Component::OnTriggerExit};
  Contacts collisions{&Component::OnCollisionEnter, nullptr, nullptr};
  std::vector<ColliderPair> touching;  // room to work in
  // Goes up each time a collider goes live. Contacts orders and recognizes colliders by it, so one
  // that was removed and added again is not taken for its former self.
  uint64_t lastUse = 0;

  // Visits the live colliders that overlap the shape, each as often as it has pieces there.
  template <class Visitor>
  void VisitOverlapping(const Shape& shape, LayerMask layers, const Visitor& visitor) {
    tree.Refresh();
    tree.Visit(shape.Bounds(), layers, [&](const ShapeTree::Piece& piece) {
      // The tree finds pieces by their bounds, so each is tested exactly. A piece that doesn't
      // touch returns true, which continues the search.
      return !Touches(shape, piece.shape) || visitor(piece.collider->collider);
    });
  }
};

namespace {
// Nearest first, each collider once.
void SortHits(std::vector<CastHit>& hits) {
  auto isBefore = [](const CastHit& a, const CastHit& b) {
    // Equal distances are ordered by id, so that the result doesn't depend on the order in which
    // the tree is visited.
    return std::pair(a.Distance, a.Collider->Id()) < std::pair(b.Distance, b.Collider->Id());
  };
  std::sort(hits.begin(), hits.end(), isBefore);
  // Since the hits are sorted, the one kept for each collider is its nearest.
  for (size_t i = 0; i < hits.size(); ++i)
    hits.erase(std::remove_if(hits.begin() + i + 1, hits.end(),
                              [&](const CastHit& hit) { return hit.Collider == hits[i].Collider; }),
               hits.end());
}
}  // namespace

Physics::Physics() : _parts(std::make_unique<Parts>()) {
  World::Current().At(FramePhase::Physics) += {this, &Physics::Step};
  World::Current().At(FramePhase::LostContacts) += {this, &Physics::TellLostContacts};
}

Physics::~Physics() {
  while (!_parts->tree.All().empty()) Remove(_parts->tree.All().back()->collider);
}

void Physics::Add(Collider& collider, Body* body) {
  collider._live = std::make_unique<LiveCollider>(collider, ++_parts->lastUse, body);
  _parts->tree.Add(*collider._live);
}

// The live part goes last, because the solver and the tree still need it to let go. Only the
// triggers are told of the loss, as collisions have no exit hook.
void Physics::Remove(Collider& collider) {
  _parts->solver.Remove(*collider._live);
  _parts->tree.Remove(*collider._live);
  _parts->triggers.NoteLost();
  collider._live.reset();
}

void Physics::MarkStale(Collider& collider) { _parts->tree.MarkStale(*collider._live); }

void Physics::Add(Body& body) { _parts->solver.Add(body); }

void Physics::Remove(Body& body) { _parts->solver.Remove(body); }

void Physics::Step() {
  const auto& layers = LayerTable::Current();
  _parts->tree.Refresh();
  _parts->solver.Step(_parts->tree.All(), layers);
  // The solver may have moved bodies, and triggers are judged by where things are after the step.
  _parts->tree.Refresh();

  auto& touching = _parts->touching;
  touching.clear();
  ListTriggered(layers);
  _parts->triggers.Update(touching);
  // The solver is asked only after the trigger hooks have run: they may remove colliders, and a
  // list made earlier would still point to them.
  touching.clear();
  _parts->solver.ListTouching(touching);
  _parts->collisions.Update(touching);
}

// The solver pairs only what a dynamic body touches; triggers must notice everything.
void Physics::ListTriggered(const LayerTable& layers) {
  std::array<int, 32> colliders{}, triggers{};
  for (auto* live : _parts->tree.All()) {
    ++colliders[live->layer];
    triggers[live->layer] += live->isTrigger;
  }
  // Of two layers that meet, the one with fewer colliders looks for the other's.
  std::array<LayerMask, 32> looksFor{};
  // With 3 colliders on one layer and 200 on another, only the 3 search. Equal counts are settled
  // by the lower layer number, and a layer that meets itself searches itself. Layers without
  // colliders, and pairs of layers without a trigger, are left out.
  for (int a = 0; a < 32; ++a)
    for (int b = 0; b < 32 && colliders[a] > 0; ++b)
      if (layers.MeetingWith(a).Has(b) && triggers[a] + triggers[b] > 0 &&
          std::pair(colliders[a], a) <= std::pair(colliders[b], b))
        looksFor[a] = looksFor[a] | LayerMask::Of(b);

  for (auto* live : _parts->tree.All()) {
    LayerMask wanted = looksFor[live->layer];
    if (wanted == LayerMask{}) continue;
    for (const auto& piece : live->pieces)
      _parts->tree.Visit(piece.bounds, wanted, [&](const ShapeTree::Piece& other) {
        LiveCollider& met = *other.collider;
        bool isPair = (live->isTrigger || met.isTrigger) && !live->IsOneWith(met);
        // The same pair may be listed repeatedly, once for each two pieces that touch and from
        // both sides within a layer. Contacts::Update removes the repeats.
        if (isPair && Touches(piece.shape, other.shape)) _parts->touching.push_back({live, &met});
        return true;
      });
  }
}

void Physics::TellLostContacts() { _parts->triggers.TellLost(); }

int Physics::Overlap(const Shape& shape, LayerMask layers, std::span<Collider*> found) {
  size_t count = 0;
  // The visitor stores a collider before it checks for room, so an empty span must not get that
  // far.
  if (!found.empty())
    _parts->VisitOverlapping(shape, layers, [&](Collider& collider) {
      // A collider with several pieces comes up several times but is stored once. The search ends
      // as soon as the span is full.
      if (std::find(found.begin(), found.begin() + count, &collider) == found.begin() + count)
        found[count++] = &collider;
      return count < found.size();
    });
  return static_cast<int>(count);
}

int Physics::OverlapCircle(Vec2 center, float radius, LayerMask layers, std::span<Collider*> found) {
  return Overlap(Shape::Circle(center, radius), layers, found);
}

int Physics::OverlapCapsule(Vec2 center, Vec2 size, CapsuleDirection direction, LayerMask layers,
                            std::span<Collider*> found) {
  return Overlap(Shape::Capsule(center, size, direction), layers, found);
}

bool Physics::CastLine(Vec2 from, Vec2 to, LayerMask layers, std::vector<CastHit>* hits) {
  return Cast(Shape::Circle(from, 0), from, to - from, layers, hits);
}

bool Physics::CastCircle(Vec2 center, float radius, Vec2 direction, float distance, LayerMask layers,
                         std::vector<CastHit>* hits) {
  return Cast(Shape::Circle(center, radius), center, direction.Normalized() * distance, layers, hits);
}

bool Physics::CastCapsule(Vec2 center, Vec2 size, CapsuleDirection capsule, Vec2 direction, float distance,
                          LayerMask layers, std::vector<CastHit>* hits) {
  return Cast(Shape::Capsule(center, size, capsule), center, direction.Normalized() * distance, layers, hits);
}

bool Physics::Cast(const Shape& shape, Vec2 center, Vec2 way, LayerMask layers, std::vector<CastHit>* hits) {
  if (hits) hits->clear();
  float length = way.Length();
  // Written as a negation so that a length that is not a number is refused as well as zero. The
  // hits are already cleared by then.
  if (!(length > 0) || !shape.IsFinite() || !way.IsFinite()) return false;
  // The bounds of the whole way: a box from (0, 0) to (1, 1) that moves by (3, -2) sweeps (0, -2)
  // to (4, 1).
  Rect start = shape.Bounds(), swept{start.min + Min(way, {}), start.max + Max(way, {})};
  bool hasHit = false;
  _parts->tree.Refresh();
  _parts->tree.Visit(swept, layers, [&](const ShapeTree::Piece& piece) {
    auto touch = Sweep(shape, way, piece.shape);
    if (!touch) return true;
    hasHit = true;
    if (hits)
      hits->push_back(
          {&piece.collider->collider, center + way * touch->Part, touch->Point, length * touch->Part});
    // Without a list the first hit found settles the answer, whether or not it is the nearest;
    // with one, all are gathered for sorting.
    return hits != nullptr;
  });
  if (hits) SortHits(*hits);
  return hasHit;
}

}  // namespace engine
