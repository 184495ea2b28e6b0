// Creating 1,000 objects of a template with 10 components has to take less than 10 ms.
#include <benchmark/benchmark.h>

#include <nlohmann/json.hpp>

#include "engine/template.h"
#include "engine/world.h"

using namespace engine;

namespace {

struct Stat {
  int Base = 1;
  float PerLevel = 0.5f;
  AUTHORED(None, Base, PerLevel)
};

class Part : public Component {
 public:
  AUTHORED(Component, Name, Speed, Stats, Next)
  std::string Name = "part";
  float Speed = 1;
  std::vector<Stat> Stats;
  Ref<Part> Next;
  void OnUpdate() override { Speed += 1; }
};
REGISTER_TYPE(Part);

void CreateObjects(benchmark::State& state) {
  Json part = {{"type", "Part"}, {"Next", "child"}, {"Stats", {{{"Base", 2}}, {{"Base", 3}}}}};
  Json parts = Json::array({part, part, part, part, part});
  auto original = SceneObject::LoadTemplate(
      {{"components", parts}, {"children", Json::array({{{"name", "child"}, {"components", parts}}})}});
  World world;
  for (auto _ : state) {
    for (int i = 0; i < 1000; ++i) world.Instantiate(*original);
    state.PauseTiming();
    while (!world.Objects().empty()) world.Destroy(*world.Objects().back());
    world.Frame(0);
    state.ResumeTiming();
  }
}
BENCHMARK(CreateObjects)->Unit(benchmark::kMillisecond);

}  // namespace
