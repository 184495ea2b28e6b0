#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "game/combat/statuses/status_effect.h"

namespace game {

// An effect that is undone when its status ends, also when the body of whoever has the status is gone by
// then.
class LastingStatusEffect : public StatusEffect {
 public:
  AUTHORED(StatusEffect)

  // The same fighter has it only once: a second application takes back the first.
  void ApplyEffect(Ref<FighterEntity> target, const StatusContextPtr& status,
                   const OriginPtr& origin) override;
  void EndEffect(Ref<FighterEntity>, const StatusContextPtr&, const OriginPtr&) override { TakeBack(); }
  void UpdateParameters(StatusCore& currentStatus, int newStacksAmount, int newScalingLevel) override;
  void ResetEffect() override;
  void OnDestroyed() override { TakeBack(); }

 protected:
  // Called on the fighter that was changed, if it still exists.
  using Undo = std::function<void(FighterEntity& target)>;
  // For a change that ends with the last reference to it.
  template <class T>
  static Undo LetGoOf(std::shared_ptr<T> change) {
    return [change = std::move(change)](FighterEntity&) {};
  }

  // Returns how to undo what it did, or nothing when that is to stay.
  virtual Undo Change(FighterEntity& target, const StatusContextPtr& status, const OriginPtr& origin) = 0;
  virtual bool FollowsStacks() const { return false; }  // then it is done anew with each new number of them
  virtual bool AddsUp() const { return false; }  // then each application counts, also on the same fighter
  void TakeBack();

 private:
  struct HeldChange {
    Ref<FighterEntity> Target;
    OriginPtr Origin;
    Undo TakeBack;
  };
  std::vector<HeldChange> _held;
};

}  // namespace game
