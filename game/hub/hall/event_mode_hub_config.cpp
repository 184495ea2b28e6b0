#include "game/hub/hall/event_mode_hub_config.h"

#include "engine/errors.h"
#include "engine/template.h"
#include "engine/world.h"

namespace game {

using namespace engine;

namespace {
template <class T>
Ref<T> Loaded(const AssetRef<Asset>& reference) {
  auto* asset = dynamic_cast<T*>(reference.Load().Get());
  if (!asset) throw ArgumentInvalid(reference.Key() + " is of another kind than what it replaces");
  return asset;
}
}  // namespace

void EventModeHubElementReplacementConfig::Apply() const {
  switch (ReplacementType) {
    case HubReplacementType::Sprite:
      SpriteToReplace->Sprite = Loaded<Sprite>(EventReplacement);
      break;
    case HubReplacementType::Animator:
      AnimatorToReplace->SetController(Loaded<AnimatorController>(EventReplacement));
      break;
    default:
      throw ArgumentOutOfRange("ReplacementType", ReplacementType);
  }
}

void EventModeHubConfig::Decorate() const {
  for (const auto& replacement : HubReplacementConfig) replacement.Apply();
  for (const auto& addition : HubAdditionConfig)
    for (const auto& parent : addition.Parents)
      World::Current().Instantiate(*addition.ObjectToAdd.Load(), parent.Get());
}

}  // namespace game
