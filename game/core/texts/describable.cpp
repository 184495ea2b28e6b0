#include "game/core/texts/describable.h"

#include <algorithm>

#include "game/core/collections.h"

namespace game {

using namespace engine;

DescriptionToken SimpleDescriptionToken(std::string name, std::string value) {
  return {std::move(name), [value = std::move(value)](const auto*) { return value; }};
}

DescriptionToken TokenOf(Ref<IDescriptionToken> source) {
  return {source->TokenName(), [source](const auto* context) { return source->GetValue(context); }};
}

namespace {

struct TokenCollector {
  Ref<FighterEntity> fighter;
  std::vector<Ref<SceneObject>> visited;
  std::vector<DescriptionToken> tokens;

  void Visit(const Ref<SceneObject>& root) {
    if (!root || Contains(visited, root)) return;
    visited.push_back(root);
    for (auto* token : root->FindAll<IDescriptionToken>()) tokens.push_back(TokenOf(token));
    for (auto* part : root->FindAll<IDescribableSubItem>())
      if (!dynamic_cast<IDescriptionTokenPrefabSource*>(part))
        std::ranges::move(part->DescriptionSubTokens(fighter), std::back_inserter(tokens));
    for (auto* source : root->FindAll<IDescriptionTokenPrefabSource>())
      for (const auto& spawned : source->DescriptionTokenPrefabs()) Visit(spawned);
  }
};

}  // namespace

std::vector<DescriptionToken> CollectDescriptionTokens(const std::vector<Ref<SceneObject>>& roots,
                                                       const Ref<FighterEntity>& fighter) {
  TokenCollector collector{fighter, {}, {}};
  for (const auto& root : roots) collector.Visit(root);
  return std::move(collector.tokens);
}

}  // namespace game
