#pragma once

#include "game/combat/effects/value_scaling.h"
#include "game/combat/statuses/status_behaviour.h"

// Behaviours that go by time, in seconds of game time.

namespace game {

class EnemyEntity;
struct LandedDamage;

class ApplyAtStartStatusBehaviour : public StatusBehaviour {
 public:
  AUTHORED(StatusBehaviour)

 protected:
  Routine ExecuteBehaviour() override;
};

class ApplyAfterDelayStatusBehaviour : public StatusBehaviour {
 public:
  AUTHORED(StatusBehaviour, _delay)

 protected:
  Routine ExecuteBehaviour() override;

 private:
  float _delay = 0;
};

// Once in each quiet time. It counts while a run is played.
class ApplyAfterTimeNotTakingDamageStatusBehaviour : public StatusBehaviour {
 public:
  AUTHORED(StatusBehaviour, _delayAfterHit)

 protected:
  Routine ExecuteBehaviour() override;

 private:
  float _delayAfterHit = 10;

  float _currentDelay = 0;
  bool _applyEffects = false;

  void StartCountdown();
  void OnDamageTaken(const LandedDamage& damage);
};

// Again and again.
class ApplyOverTimeStatusBehaviour : public StatusBehaviour {
 public:
  enum class Targeting { Self = 0, HighestHpInRangeThenClosest = 1, OppositePlayerTeamExceptSelf = 2 };
  AUTHORED(StatusBehaviour, _tickDelay, _randomDelayAmount, _refreshDelayIfStacksAreAdded,
           _delayWhenStacksAreAdded, _overrideInitialDelay, _initialDelay, _maxInitialDelay,
           _refreshWithInitialDelayOnRoomEntered, _refreshDelay, _maxRefreshDelay, _onlyProcDuringFightRooms,
           _disableProcInBossRooms, _targeting, _minRange, _maxRange)

  bool UpdateParameters(int newStacksAmount, int newScalingLevel) override;
  void ResetBehaviour() override;

 protected:
  Routine ExecuteBehaviour() override;

 private:
  SelectableScalingFloat _tickDelay;
  float _randomDelayAmount = 0;  // up to this much more or less
  bool _refreshDelayIfStacksAreAdded = false;
  float _delayWhenStacksAreAdded = 0;  // then also the first one
  bool _overrideInitialDelay = false;
  float _initialDelay = -1, _maxInitialDelay = -1;
  bool _refreshWithInitialDelayOnRoomEntered = false;
  float _refreshDelay = 0, _maxRefreshDelay = 0;
  bool _onlyProcDuringFightRooms = false;  // else it waits for the next fight
  bool _disableProcInBossRooms = false;
  Targeting _targeting = Targeting::Self;
  float _minRange = 0, _maxRange = 0;  // where the healthiest foe is looked for

  int _currentStacks = -1;
  float _timeToWait = 0;

  float FirstDelay() const;
  void RefreshDelay();
  bool Apply();
  Ref<FighterEntity> FindHighestHpInRangeThenClosest() const;
};

// On each whole multiple of its period, while its enemy fights. A tick outside of a fight is lost.
class ApplyOverFightRoomTimeStatusBehaviour : public StatusBehaviour {
 public:
  AUTHORED(StatusBehaviour, _delayBetweenTwoTicksSeconds, _disableProcInBossRooms)

  void ResetBehaviour() override;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override {
    if (_delayBetweenTwoTicksSeconds < 1) tell("_delayBetweenTwoTicksSeconds has to be at least 1");
  }

 protected:
  Routine ExecuteBehaviour() override;

 private:
  int _delayBetweenTwoTicksSeconds = 1;
  bool _disableProcInBossRooms = false;

  int64_t _lastSecondProcessed = -1;
};

// After a way or after a time, whichever is over first.
class ApplyOverDistanceAndTimeStatusBehaviour : public StatusBehaviour {
 public:
  AUTHORED(StatusBehaviour, _distance, _time, _applyEffectsAtStart)

 protected:
  Routine ExecuteBehaviour() override;

 private:
  float _distance = 0;
  float _time = 0;  // 0 or less: only the way counts
  bool _applyEffectsAtStart = false;
};

}  // namespace game
