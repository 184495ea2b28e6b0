#include <string>

#include "engine/sound/sound.h"
#include "engine/template.h"
#include "game/core/managers.h"
#include "game/core/sound/sound_manager.h"
#include "game/floors/fights/fight_boss_room_controller.h"
#include "game/floors/floor_manager.h"
#include "game/story/cutscenes/cutscene_action.h"

// Steps that are heard. Music and loops go on until another step ends them.

namespace game {

using namespace engine;

class PlayMusicCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig, _music, _playBossMusic)
  Routine ExecuteAction() override {
    auto* boss = dynamic_cast<FightBossRoomController*>(CurrentRoomController().get());
    if (_playBossMusic && boss)
      boss->PlayBossMusic();
    else
      Managers::SoundManager->PlayMusic(_music);
    co_return;
  }

 private:
  Ref<SoundEvent> _music;
  bool _playBossMusic = false;  // that of the room, where there is one
};
CUTSCENE_ACTION(PlayMusic, PlayMusicCutsceneActionConfig);

class StopMusicCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig)
  Routine ExecuteAction() override {
    Managers::SoundManager->StopCurrentMusic();
    co_return;
  }
};
CUTSCENE_ACTION(StopMusic, StopMusicCutsceneActionConfig);

class UpdateMusicParameterCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig, _parameterName, _value)
  Routine ExecuteAction() override {
    Managers::SoundManager->UpdateMusicParameter(_parameterName, _value);
    co_return;
  }

 private:
  std::string _parameterName = "LevelProgress";
  float _value = 0;
};
CUTSCENE_ACTION(UpdateMusicSoundParameter, UpdateMusicParameterCutsceneActionConfig);

class PlaySoundCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig, _sound)
  Routine ExecuteAction() override {
    Sound::PlayOnce(_sound, Vec2());
    co_return;
  }

 private:
  Ref<SoundEvent> _sound;
};
CUTSCENE_ACTION(PlaySound, PlaySoundCutsceneActionConfig);

// Loops have names. One that begins ends another of the same name.

class StartSoundLoopCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig, _loopSoundId, _loop)
  Routine ExecuteAction() override {
    Managers::SoundManager->StartLoopSound(_loop, _loopSoundId);
    co_return;
  }

 private:
  std::string _loopSoundId = "default";
  Ref<SoundEvent> _loop;
};
CUTSCENE_ACTION(StartLoopSound, StartSoundLoopCutsceneActionConfig);

class UpdateLoopSoundParameterCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig, _loopSoundId, _parameterName, _value)
  Routine ExecuteAction() override {
    Managers::SoundManager->UpdateSoundLoopParameter(_parameterName, _value, _loopSoundId);
    co_return;
  }

 private:
  std::string _loopSoundId = "default", _parameterName = "CorruptionState";
  float _value = 0;
};
CUTSCENE_ACTION(UpdateLoopSoundParameter, UpdateLoopSoundParameterCutsceneActionConfig);

class StopLoopSoundCutsceneActionConfig : public ICutsceneActionConfig {
 public:
  AUTHORED(ICutsceneActionConfig, _loopSoundId)
  Routine ExecuteAction() override {
    Managers::SoundManager->StopLoopSound(_loopSoundId);
    co_return;
  }

 private:
  std::string _loopSoundId = "default";
};
CUTSCENE_ACTION(StopLoopSound, StopLoopSoundCutsceneActionConfig);

}  // namespace game
