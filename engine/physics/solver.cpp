/*
 * Runs the solid part of the simulation in a Box2D world and carries the results back to the
 * game's objects. Step takes over what the game changed, places the fixtures, sets the mass,
 * solves, and then hands places and velocities back; bodies without a Box2D body just drift. Last,
 * it carries out whoever ended up inside an outlined area. Box2D bodies are made when first
 * needed, and each fixture points back to its LiveCollider, which the layer filter and the list of
 * contacts rely on.
 */
#include "engine/physics/solver.h"

#include <box2d/b2_body.h>
#include <box2d/b2_chain_shape.h>
#include <box2d/b2_circle_shape.h>
#include <box2d/b2_contact.h>
#include <box2d/b2_fixture.h>
#include <box2d/b2_polygon_shape.h>

#include "engine/clock.h"

namespace engine {

namespace {
b2Vec2 ToBox2D(Vec2 vector) { return {vector.x, vector.y}; }
Vec2 FromBox2D(const b2Vec2& vector) { return {vector.x, vector.y}; }

LiveCollider& ColliderOf(b2Fixture& fixture) {
  return *reinterpret_cast<LiveCollider*>(fixture.GetUserData().pointer);
}

void MoveTo(b2Body& body, const Transform& place) {
  // A place that is not finite leaves the body where it was. SetTransform does not wake a sleeping
  // body, hence SetAwake.
  if (!place.origin.IsFinite() || !place.right.IsFinite()) return;
  body.SetTransform(ToBox2D(place.origin), place.Rotation() / Degrees);
  body.SetAwake(true);
}

// How the place looks from the body, which knows no scale.
Transform SeenFrom(const b2Body& body, const Transform& place) {
  // Undoes the body's shift and turn but keeps the scale in right and up. For a body at (2, 0)
  // turned by 90 degrees, an origin at (2, 3) becomes (3, 0).
  const b2Transform& frame = body.GetTransform();
  auto turned = [&](Vec2 vector) { return FromBox2D(b2MulT(frame.q, ToBox2D(vector))); };
  return {turned(place.right), turned(place.up), turned(place.origin - FromBox2D(frame.p))};
}

bool IsAbout(const Transform& a, const Transform& b) {  // turning and going far costs digits
  auto isAbout = [](Vec2 a, Vec2 b) { return (a - b).SquaredLength() < 1e-6f; };
  return isAbout(a.right, b.right) && isAbout(a.up, b.up) && isAbout(a.origin, b.origin);
}

// Box2D ends the program over a polygon that is nearly a line.
bool IsSolid(const Shape& polygon) {
  // Adds up the signed triangles from the first point. A box of 2 by 1 passes with 2 > 0.02, one
  // of 2 by 0.005 fails with 0.01.
  float area = 0, longest = 0;
  for (int i = 0; i < polygon.Count; ++i) {
    Vec2 point = polygon.Points[i], next = polygon.Points[(i + 1) % polygon.Count];
    area += Cross(point - polygon.Points[0], next - polygon.Points[0]) / 2;
    longest = std::max(longest, Distance(point, next));
  }
  return std::abs(area) > 0.01f * longest;
}

// Gives a body the shapes of one of its colliders.
class FixtureMaker {
 public:
  FixtureMaker(LiveCollider& collider, b2Body& body) : _collider(collider), _body(body) {}

  void AddOutline(const std::vector<Vec2>& outline) {
    const Transform& place = _collider.placeInBody;
    std::vector<b2Vec2> points;
    for (Vec2 point : outline) points.push_back(ToBox2D(place.Point(point)));
    // A loop stops from one side only, which depends on its winding. A mirrored place turns the
    // winding round, so it is turned back.
    if (Cross(place.right, place.up) < 0) std::reverse(points.begin(), points.end());
    b2ChainShape chain;
    chain.CreateLoop(points.data(), static_cast<int>(points.size()));
    Add(chain);
  }

  void AddShape(const Shape& shape) {
    if (!shape.IsFinite()) return;
    if (shape.Count > 2) return AddPolygon(shape);
    for (int i = 0; i < shape.Count; ++i) AddCircle(shape.Points[i], shape.Radius);
    if (shape.Count < 2) return;
    // A capsule is two circles with a box between them.
    Vec2 a = shape.Points[0], b = shape.Points[1], along = (b - a).Normalized() * shape.Radius;
    // With a = (0, -2), b = (0, 2) and radius 1, side is (-1, 0) and the corners run
    // counterclockwise from (1, -2).
    Vec2 side{-along.y, along.x};
    AddPolygon({{a - side, b - side, b + side, a + side}, 4, 0});
  }

 private:
  LiveCollider& _collider;
  b2Body& _body;

  void AddCircle(Vec2 center, float radius) {
    b2CircleShape circle;
    circle.m_p = ToBox2D(center);
    circle.m_radius = radius;
    Add(circle);
  }

  void AddPolygon(const Shape& shape) {
    if (!IsSolid(shape)) return;
    std::array<b2Vec2, 8> points;
    std::transform(shape.Points.begin(), shape.Points.begin() + shape.Count, points.begin(), ToBox2D);
    b2PolygonShape polygon;
    polygon.Set(points.data(), shape.Count);
    Add(polygon);
  }

  // CreateFixture copies the shape, so a local one will do. Density stays 0, which leaves the mass
  // to SetMatter.
  void Add(const b2Shape& shape) {
    b2FixtureDef fixture;
    fixture.shape = &shape;
    fixture.friction = 0;  // seen from above, nothing sticks to a wall
    fixture.restitutionThreshold = 0;
    fixture.userData.pointer = reinterpret_cast<uintptr_t>(&_collider);
    _collider.fixtures.push_back(_body.CreateFixture(&fixture));
  }
};

// Every body weighs 1 and turns like a disc of its size, whatever its colliders add up to.
void SetMatter(b2Body& body, float bounciness) {
  float radius = 0.1f;
  for (auto* fixture = body.GetFixtureList(); fixture; fixture = fixture->GetNext()) {
    fixture->SetRestitution(bounciness);
    radius = std::max(radius, fixture->GetAABB(0).GetExtents().Length());
  }
  // Box2D keeps no inertia for a body of fixed rotation, so there only the mass counts. Changing
  // the type or removing a fixture makes Box2D work the mass out anew, hence the check in each
  // step.
  bool isSet = body.GetMass() == 1 && (body.IsFixedRotation() || body.GetInertia() > 0);
  if (body.GetType() != b2_dynamicBody || isSet) return;
  b2MassData mass{1, {0, 0}, radius * radius / 2};
  body.SetMassData(&mass);
}
}  // namespace

Solver::Solver() { _world.SetContactFilter(this); }

// The Box2D bodies die with the world, so no Body may keep a pointer to one.
Solver::~Solver() {
  for (auto& known : _bodies) known.body->_solid = nullptr;
}

void Solver::Add(Body& body) { _bodies.push_back({&body, {}, 0}); }

void Solver::Remove(Body& body) {
  // Its fixtures are destroyed with it, so pointers to them in a LiveCollider are dead from here
  // on.
  if (body._solid) _world.DestroyBody(std::exchange(body._solid, nullptr));
  std::erase_if(_bodies, [&](const Known& known) { return known.body == &body; });
}

b2Body& Solver::SolidOf(Body& body) {
  if (!body._solid) {
    b2BodyDef atRest;
    body._solid = _world.CreateBody(&atRest);
    body._hasMoved = true;
    TakeOver(body);
  }
  return *body._solid;
}

void Solver::Remove(LiveCollider& collider) {
  if (collider.anchor) {
    // An anchor takes its fixtures along; on a shared body only those of this collider go.
    _world.DestroyBody(std::exchange(collider.anchor, nullptr));
  } else {
    for (auto* fixture : collider.fixtures) fixture->GetBody()->DestroyFixture(fixture);
  }
  collider.fixtures.clear();
}

// Box2D asks during its step, when Step has set the table.
bool Solver::ShouldCollide(b2Fixture* a, b2Fixture* b) {
  return _layers->MeetingWith(ColliderOf(*a).layer).Has(ColliderOf(*b).layer);
}

void Solver::Step(const std::vector<LiveCollider*>& colliders, const LayerTable& layers) {
  _layers = &layers;
  for (auto& known : _bodies) {
    if (known.body->Type == BodyType::Dynamic) SolidOf(*known.body);
    if (known.body->_solid) TakeOver(*known.body);
  }
  for (auto* collider : colliders) {
    if (std::exchange(collider->hasMoved, false)) Place(*collider);
    if (!std::exchange(collider->hasNewLayer, false)) continue;
    // Box2D filters a pair when its contact begins and not again unless told, so a new layer has
    // to be announced.
    for (auto* fixture : collider->fixtures) fixture->Refilter();
  }
  for (auto& known : _bodies)
    if (known.body->_solid) {
      // Comes after Place, since new fixtures may change the size. The position is noted here so
      // that HandBack can tell whether the step moved the body.
      SetMatter(*known.body->_solid, known.body->Bounciness);
      known.position = known.body->_solid->GetPosition();
      known.angle = known.body->_solid->GetAngle();
    }
  _world.Step(Clock::PhysicsStep, 8, 3);
  for (auto& known : _bodies) known.body->_solid ? HandBack(known) : Drift(*known.body);

  auto isArea = [](auto* collider) {
    // MakeFixtures gives a collider either loops or shapes, so the first fixture tells for all.
    return !collider->fixtures.empty() && collider->fixtures[0]->GetType() == b2Shape::e_chain;
  };
  _areas.clear();
  std::ranges::copy_if(colliders, std::back_inserter(_areas), isArea);
  for (auto* collider : colliders) BringOut(*collider);
}

namespace {
bool IsInside(const std::vector<LiveCollider*>& areas, LayerMask layers, Vec2 point) {
  return std::ranges::any_of(areas, [&](const LiveCollider* area) {
    return layers.Has(area->layer) && std::ranges::any_of(area->pieces, [&](const auto& piece) {
             return piece.bounds.Contains(point) && Touches(Shape::Circle(point, 0), piece.shape);
           });
  });
}

// The nearest point outside of all areas on the layers. What lies between two of them is no way out.
std::optional<Vec2> WayOut(const std::vector<LiveCollider*>& areas, LayerMask layers, Vec2 point) {
  constexpr float Beyond = 0.02f;  // of the line, and of its ends
  std::optional<Vec2> nearest;
  for (auto* area : areas) {
    if (!layers.Has(area->layer)) continue;
    for (const auto& outline : area->collider.Outlines())
      for (size_t i = 0; i < outline.size(); ++i) {
        const Transform& place = area->collider.Owner().Place();
        Vec2 start = place.Point(outline[i]), line = place.Point(outline[(i + 1) % outline.size()]) - start;
        Vec2 along = line.Normalized(), outwards{along.y, -along.x};
        // The inner max keeps the limits in order on lines shorter than 0.04. For a line from (0,
        // 0) to (4, 0), the point (1, 1) gets part 1 and outside (1, -0.02).
        float part = std::clamp(Dot(point - start, along), Beyond, std::max(Beyond, line.Length() - Beyond));
        Vec2 outside = start + along * part + outwards * Beyond;
        bool isNearer = !nearest || Distance(point, outside) < Distance(point, *nearest);
        if (isNearer && !IsInside(areas, layers, outside)) nearest = outside;
      }
  }
  return nearest;
}
}  // namespace

// A line stops only whoever comes from outside. Whoever was pressed over it, or came down in a hole, is
// carried out again instead of walking about in there.
void Solver::BringOut(LiveCollider& part) {
  // Like a velocity of 10, so whoever is deep inside is brought out over several steps, not in one
  // jump.
  constexpr float Fastest = 10 * Clock::PhysicsStep;
  b2Body* solid = part.body ? part.body->_solid : nullptr;
  if (!solid || solid->GetType() != b2_dynamicBody || part.fixtures.empty()) return;
  LayerMask blocking = _layers->MeetingWith(part.layer);
  Vec2 middle = part.collider.Center();
  if (!IsInside(_areas, blocking, middle)) return;
  if (auto out = WayOut(_areas, blocking, middle))
    part.body->Owner().SetPosition(part.body->Owner().Position() + (*out - middle).Shortened(Fastest));
}

void Solver::Drift(Body& body) {
  body._force = {};  // moves only what is dynamic
  if (body.Type == BodyType::Static) return;
  auto& object = body.Owner();
  Vec2 way = body._velocity * Clock::PhysicsStep;
  if (!body.FreezePosition && way != Vec2{}) object.SetPosition(object.Position() + way);
  float turn = body._angularVelocity * Clock::PhysicsStep;
  if (!body.FreezeRotation && turn != 0) object.SetRotation(object.Rotation() + turn);
}

void Solver::TakeOver(Body& body) {
  b2Body& solid = *body._solid;
  bool isHeld = body.FreezePosition || body.Type == BodyType::Kinematic;  // nothing can push it
  // The type goes first: changing it makes Box2D drop the forces, and a static body takes no
  // velocity.
  solid.SetType(body.Type == BodyType::Static ? b2_staticBody : isHeld ? b2_kinematicBody : b2_dynamicBody);
  solid.SetFixedRotation(body.FreezeRotation);
  solid.SetLinearDamping(body.Damping);
  if (std::exchange(body._hasMoved, false)) MoveTo(solid, body.Owner().Place());
  solid.SetLinearVelocity(body.FreezePosition ? b2Vec2{0, 0} : ToBox2D(body._velocity));
  solid.SetAngularVelocity(body.FreezeRotation ? 0 : body._angularVelocity / Degrees);
  // Emptied as it is taken, so a second TakeOver before the step, as after SolidOf, does not push
  // twice.
  if (body._force != Vec2{}) solid.ApplyForceToCenter(ToBox2D(std::exchange(body._force, {})), true);
}

void Solver::HandBack(const Known& known) {
  Body& body = *known.body;
  const b2Body& solid = *body._solid;
  if (body.Type == BodyType::Static) return;
  body._velocity = FromBox2D(solid.GetLinearVelocity());
  body._angularVelocity = solid.GetAngularVelocity() * Degrees;
  if (solid.GetPosition() == known.position && solid.GetAngle() == known.angle) return;
  body.Owner().SetPosition(FromBox2D(solid.GetPosition()));
  if (solid.GetAngle() != known.angle) body.Owner().SetRotation(solid.GetAngle() * Degrees);
  // The object is where the solver put it, so the next TakeOver need not move the body.
  body._hasMoved = false;
}

// Brings the solid form of a collider to where its object is now.
void Solver::Place(LiveCollider& collider) {
  // Triggers have no fixtures; this also clears those of a collider that was solid before.
  if (collider.isTrigger) return Remove(collider);
  const Transform& place = collider.collider.Owner().Place();
  if (!collider.body) {
    b2BodyDef atRest;
    if (!collider.anchor) collider.anchor = _world.CreateBody(&atRest);
    MoveTo(*collider.anchor, place);
  }
  b2Body& body = collider.body ? SolidOf(*collider.body) : *collider.anchor;
  Transform placeInBody = SeenFrom(body, place);
  // Moving along with the body or the anchor changes nothing in here. A new scale or a shift
  // against the body does, and then the fixtures are made again.
  if (!collider.fixtures.empty() && IsAbout(placeInBody, collider.placeInBody)) return;
  for (auto* fixture : std::exchange(collider.fixtures, {})) body.DestroyFixture(fixture);
  collider.placeInBody = placeInBody;
  MakeFixtures(collider, body);
}

void Solver::MakeFixtures(LiveCollider& collider, b2Body& body) {
  // Box2D ends the program over sides that have no length.
  const Transform& place = collider.placeInBody;
  float scale = std::min(place.right.Length(), place.up.Length());
  // Written so that a scale that is not a number fails as well.
  if (!(scale > 0.01f) || !place.origin.IsFinite()) return;
  FixtureMaker maker(collider, body);
  auto outlines = collider.collider.Outlines();
  for (const auto& outline : outlines) maker.AddOutline(outline);
  if (!outlines.empty()) return;

  _shapes.clear();
  // Placed in the body, unlike the pieces of the tree, which lie in the world.
  collider.collider.AddShapes(place, _shapes);
  for (const auto& shape : _shapes) maker.AddShape(shape);
}

// Appends to the list. Contacts exist as soon as bounds overlap, hence IsTouching. A pair comes
// once per touching pair of fixtures, so a capsule can list it several times.
void Solver::ListTouching(std::vector<ColliderPair>& pairs) {
  for (auto* contact = _world.GetContactList(); contact; contact = contact->GetNext())
    if (contact->IsTouching())
      pairs.push_back({&ColliderOf(*contact->GetFixtureA()), &ColliderOf(*contact->GetFixtureB())});
}

}  // namespace engine
