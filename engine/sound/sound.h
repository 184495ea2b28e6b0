#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/assets.h"
#include "engine/event.h"
#include "engine/sound/recipe.h"

namespace engine {

// A part of an event that a parameter can fade in and out while it plays.
struct SoundTrack {
  AUTHORED(None, Voices, Parameter, GainAtZero, GainAtOne)
  std::vector<SoundVoice> Voices;
  std::string Parameter;  // of the instance, or a global one
  float GainAtZero = 1, GainAtOne = 1;
};

// Something to hear, from a click to a piece of music.
class SoundEvent : public Asset {
 public:
  AUTHORED(Asset, Tracks, Bus, BeatsPerMinute, LoopBeats, FadeOut, Gain)
  std::vector<SoundTrack> Tracks;
  std::string Bus = "Sound Effects";
  float BeatsPerMinute = 120;
  float LoopBeats = 0;  // repeats for ever after so many beats; 0 plays once
  float FadeOut = 0.3f;
  float Gain = 1;

  bool IsLooping() const { return LoopBeats > 0; }
  void FindMistakes(const FunctionRef<const std::string&>& tell) const override;
};

// Events whose samples are made and forgotten together.
class SoundBank : public Asset {
 public:
  AUTHORED(Asset, Events)
  std::vector<Ref<SoundEvent>> Events;
};

enum class SoundStop { FadeOut, AtOnce };

// One playing of an event. Whoever releases it can forget it: it plays to its end, and a loop until it is
// stopped.
class SoundInstance : public Object {
 public:
  ~SoundInstance() override;

  void Start();  // from the beginning, or from where SetTimelinePosition put it
  void Stop(SoundStop how = SoundStop::FadeOut);
  void Release();
  void LetGo();  // for whoever forgets it: a loop fades out, anything else plays to its end
  bool IsPlaying() const { return _isPlaying; }  // fading out counts no more
  const SoundEvent& Event() const { return *_event; }

  void SetParameter(std::string_view name, float value);
  void SetPitch(float factor);
  int TimelinePosition() const;  // in milliseconds
  void SetTimelinePosition(int milliseconds);

 private:
  friend class Sound;
  struct Samples;

  Ref<SoundEvent> _event;
  std::shared_ptr<Samples> _samples;
  std::vector<unsigned> _sources;  // one for each track; none where the device has no more to give
  std::map<std::string, float, std::less<>> _parameters;
  std::optional<Vec2> _position;
  float _pitch = 1, _fade = 1;
  int _startAt = 0;  // in milliseconds
  bool _isPlaying = false, _isReleased = false, _repeats;

  SoundInstance(Ref<SoundEvent> event, std::shared_ptr<Samples> samples);
  bool IsAudible() const;
  void Silence();
  void Mix(float realDelta);
};

// All that can be heard. Without a sound card, and under the driver, the same sounds play unheard: they end
// when they should. A new sound never waits: it takes the place of the oldest of its kind when there are too
// many of them, and of the oldest effect when the device can play no more.
class Sound : public Object, public Single<Sound> {
 public:
  enum class Output { Card, Unheard };
  explicit Sound(Output output);
  ~Sound() override;

  // One round of what repeats. Where nothing can be heard, or without an event, there is silence.
  static void PlayOnce(const Ref<SoundEvent>& event, std::optional<Vec2> position = {}, float pitch = 1);
  Ref<SoundInstance> Create(const Ref<SoundEvent>& event);

  // Errors are logged: the game goes on without what is missing.
  void LoadBank(const std::string& name, bool withSamples);
  void UnloadBank(const std::string& name);

  // For every event that has a track of this parameter.
  void SetParameter(std::string_view name, float value);
  float Parameter(std::string_view name) const;
  void SetBusVolume(const std::string& bus, float volume) { _buses[bus] = volume; }
  float BusVolume(std::string_view bus) const;
  void SetMuted(bool isMuted) { _isMuted = isMuted; }
  bool IsMuted() const { return _isMuted; }

  SafeAction<const SoundEvent&, std::string_view> Heard;  // what began ("start") or was stopped ("stop")

  std::vector<std::string> Playing() const;  // the events that sound now

 private:
  friend class SoundInstance;
  struct Device;

  std::unique_ptr<Device> _device;
  std::map<std::string, float, std::less<>> _buses, _parameters;
  std::map<ObjectId, std::shared_ptr<SoundInstance::Samples>> _samples;  // by event
  std::vector<std::unique_ptr<SoundInstance>> _instances;
  Vec2 _listener;  // where the camera looks
  bool _isMuted = false;

  std::shared_ptr<SoundInstance::Samples> SamplesOf(const SoundEvent& event);
  void MakeRoomFor(const SoundEvent& event);
  bool SilenceOldestEffect();  // false when none sounds
  void Step();
  void SetPaused(bool isPaused);
};

}  // namespace engine
