// A fight takes hundreds of projectiles a second from their pools: that allocates nothing.
#include <benchmark/benchmark.h>

#include <cstdlib>
#include <new>
#include <nlohmann/json.hpp>

#include "engine/template.h"
#include "engine/world.h"
#include "game/core/pools/pooled_entities_manager.h"

namespace {
size_t Allocations = 0;
}

void* operator new(size_t size) {
  ++Allocations;
  if (void* memory = std::malloc(size)) return memory;
  throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }

namespace {

using namespace engine;
using namespace game;

class Dart : public GenericPooledEntity {
 public:
  AUTHORED(GenericPooledEntity)
  int Damage = 0;
  void OnUpdate() override { ++Damage; }
};
REGISTER_TYPE(Dart);

// As many darts fly as the argument says; each turn sends one and takes the oldest back.
void CheckoutAndRelease(benchmark::State& state) {
  Assets assets;
  assets.AddJson("dart.json", R"({"A dart with a name that is too long to be kept inside a text":
    {"components": [{"type": "Dart"}], "children": [{"name": "trail"}]}})");
  World world;
  auto& pools = world.Add("pools").Add<PooledEntitiesManager>();
  AssetRef<SceneObject> reference(assets.Keys().front());
  std::vector<Dart*> flying(state.range(0));
  int damage = 1, level = 2, turn = 0;
  auto next = [&] {
    auto& dart = flying[turn++ % flying.size()];
    if (dart) dart->ReleaseToPool();
    dart =
        pools
            .CheckoutProjectile(
                reference, [&](SceneObject& object) { object.Find<Dart>()->Damage = damage * level + turn; })
            .Find<Dart>();
  };
  auto play = [&] {  // hooks are listed anew each time, and the lists are tidied once in a frame
    for (int i = 0; i < 20; ++i) next();
    world.Frame(0.02);
  };
  for (int i = 0; i < 100; ++i) play();

  size_t before = Allocations;
  for (auto _ : state) play();
  if (Allocations != before) state.SkipWithError("a checkout allocates");
  state.SetItemsProcessed(state.iterations() * 20);
}
BENCHMARK(CheckoutAndRelease)->Arg(20)->Arg(300);

}  // namespace
