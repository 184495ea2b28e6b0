#include "engine/sound/sound.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <future>

#include "engine/clock.h"
#include "engine/drawing/camera.h"
#include "engine/drawing/drawing.h"
#include "engine/log.h"
#include "engine/template.h"
#include "engine/world.h"

namespace engine {

REGISTER_TYPE(SoundEvent);
REGISTER_TYPE(SoundBank);

void SoundEvent::FindMistakes(const FunctionRef<const std::string&>& tell) const {
  if (Tracks.empty()) tell("nothing can be heard");
  for (const auto& track : Tracks) try {
      RenderVoices(track.Voices, BeatsPerMinute, LoopBeats);
    } catch (const std::exception& error) {
      tell(error.what());
    }
}

namespace {
constexpr int UnheardRate = 8000;  // the lowest there is, since all that counts is when sounds end
}

// Made with the event's first playing or with its bank, and freed when nobody plays them any more. Music
// takes so long that a thread makes it; where nobody hears it, only its length is made.
struct SoundInstance::Samples {
  std::vector<ALuint> buffers;
  const bool isLoop;

  Samples(const SoundEvent& event, bool isHeard) : buffers(event.Tracks.size()), isLoop(event.IsLooping()) {
    alGenBuffers(static_cast<ALsizei>(buffers.size()), buffers.data());
    auto make = [&event] {
      Tracks tracks;
      for (const auto& track : event.Tracks)
        tracks.push_back(RenderVoices(track.Voices, event.BeatsPerMinute, event.LoopBeats));
      return tracks;
    };
    if (!event.IsLooping())
      Fill(make(), SampleRate);
    else if (isHeard)
      _made = std::async(std::launch::async, make);
    else
      Fill(Tracks(buffers.size(), SilenceOf(event)), UnheardRate);
  }
  ~Samples() { alDeleteBuffers(static_cast<ALsizei>(buffers.size()), buffers.data()); }
  Samples(const Samples&) = delete;
  Samples& operator=(const Samples&) = delete;

  bool AreReady() {
    if (_made.valid() && _made.wait_for(std::chrono::seconds(0)) == std::future_status::ready)
      Fill(_made.get(), SampleRate);
    return !_made.valid();
  }

 private:
  using Tracks = std::vector<std::vector<int16_t>>;
  std::future<Tracks> _made;

  static std::vector<int16_t> SilenceOf(const SoundEvent& loop) {
    float seconds = loop.LoopBeats * 60 / std::max(1.0f, loop.BeatsPerMinute);
    return std::vector<int16_t>(static_cast<size_t>(seconds * UnheardRate));
  }
  void Fill(const Tracks& tracks, int rate) {
    for (size_t i = 0; i < buffers.size(); ++i)
      alBufferData(buffers[i], AL_FORMAT_MONO16, tracks[i].data(),
                   static_cast<ALsizei>(tracks[i].size() * sizeof tracks[i][0]), rate);
  }
};

struct Sound::Device {
  ALCdevice* device = nullptr;
  ALCcontext* context = nullptr;
  LPALCRENDERSAMPLESSOFT render = nullptr;  // of a device that is not heard
  double unrendered = 0;                    // seconds

  explicit Device(Output output) {
    if (output == Output::Card) {
      device = alcOpenDevice(nullptr);
      context = device ? alcCreateContext(device, nullptr) : nullptr;
      if (!context) Log::Warning("there is no sound card: the game plays unheard");
    }
    if (!context) OpenUnheard();
    if (!context) throw std::runtime_error("the sound library could not be started");
    alcMakeContextCurrent(context);
  }
  ~Device() {
    alcMakeContextCurrent(nullptr);
    if (context) alcDestroyContext(context);
    if (device) alcCloseDevice(device);
  }
  Device(const Device&) = delete;
  Device& operator=(const Device&) = delete;

  void OpenUnheard() {
    if (device) alcCloseDevice(device);
    auto open = reinterpret_cast<LPALCLOOPBACKOPENDEVICESOFT>(
        alcGetProcAddress(nullptr, "alcLoopbackOpenDeviceSOFT"));
    render = reinterpret_cast<LPALCRENDERSAMPLESSOFT>(alcGetProcAddress(nullptr, "alcRenderSamplesSOFT"));
    device = open ? open(nullptr) : nullptr;
    const ALCint format[] = {ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FORMAT_TYPE_SOFT,
                             ALC_SHORT_SOFT,           ALC_FREQUENCY,   UnheardRate,
                             ALC_OUTPUT_LIMITER_SOFT,  ALC_FALSE,       0};
    context = device ? alcCreateContext(device, format) : nullptr;
  }

  void Pass(double seconds) {
    if (!render) return;
    std::array<int16_t, 2 * 1024> unheard;
    unrendered += std::min(seconds, 1.0);
    for (int left = static_cast<int>(unrendered * UnheardRate); left > 0; left -= 1024) {
      int count = std::min(left, 1024);
      render(device, unheard.data(), count);
      unrendered -= static_cast<double>(count) / UnheardRate;
    }
  }
};

SoundInstance::SoundInstance(Ref<SoundEvent> event, std::shared_ptr<Samples> samples)
    : _event(std::move(event)), _samples(std::move(samples)), _repeats(_event->IsLooping()) {}

SoundInstance::~SoundInstance() { Silence(); }

void SoundInstance::Silence() {
  _isPlaying = false;
  alDeleteSources(static_cast<ALsizei>(_sources.size()), _sources.data());
  _sources.clear();
}

void SoundInstance::Start() {
  bool isAwaited = _isPlaying && _sources.empty();
  Silence();
  _isPlaying = true;
  _fade = 1;
  if (!isAwaited) Sound::Current().Heard.Invoke(*_event, "start");
  if (!_samples->AreReady()) return;
  Sound::Current().MakeRoomFor(*_event);
  do {
    _sources.resize(_samples->buffers.size());
    alGetError();
    alGenSources(static_cast<ALsizei>(_sources.size()), _sources.data());
    if (alGetError() != AL_NO_ERROR) _sources.clear();  // everything the device can do is sounding
  } while (_sources.empty() && Sound::Current().SilenceOldestEffect());
  for (size_t i = 0; i < _sources.size(); ++i) {
    alSourcei(_sources[i], AL_BUFFER, static_cast<ALint>(_samples->buffers[i]));
    alSourcei(_sources[i], AL_LOOPING, _repeats);
    alSourcei(_sources[i], AL_SOURCE_RELATIVE, AL_TRUE);
    alSourcef(_sources[i], AL_ROLLOFF_FACTOR, 0);
  }
  _isPlaying = !_sources.empty();
  Mix(0);
  SetTimelinePosition(std::exchange(_startAt, 0));
  alSourcePlayv(static_cast<ALsizei>(_sources.size()), _sources.data());
}

void SoundInstance::Stop(SoundStop how) {
  if (!_isPlaying) return;
  _isPlaying = false;
  Sound::Current().Heard.Invoke(*_event, "stop");
  if (how == SoundStop::AtOnce) Silence();
}

void SoundInstance::Release() { _isReleased = true; }

void SoundInstance::LetGo() {
  if (_repeats) Stop();
  Release();
}

bool SoundInstance::IsAudible() const {
  return std::any_of(_sources.begin(), _sources.end(), [](ALuint source) {
    ALint state = 0;
    alGetSourcei(source, AL_SOURCE_STATE, &state);
    return state == AL_PLAYING;
  });
}

void SoundInstance::SetParameter(std::string_view name, float value) {
  _parameters[std::string(name)] = value;
}
void SoundInstance::SetPitch(float factor) { _pitch = factor; }

int SoundInstance::TimelinePosition() const {
  float seconds = 0;
  if (!_sources.empty()) alGetSourcef(_sources.front(), AL_SEC_OFFSET, &seconds);
  return !_isPlaying || _sources.empty() ? _startAt : static_cast<int>(std::lround(seconds * 1000));
}

void SoundInstance::SetTimelinePosition(int milliseconds) {
  if (!_isPlaying || _sources.empty()) {  // what still fades out goes on as it is
    _startAt = milliseconds;
    return;
  }
  for (ALuint source : _sources) alSourcef(source, AL_SEC_OFFSET, static_cast<float>(milliseconds) / 1000);
}

void SoundInstance::Mix(float realDelta) {
  const auto& sound = Sound::Current();
  if (!_isPlaying) _fade -= _event->FadeOut > 0 ? realDelta / _event->FadeOut : 1;
  float gain = sound._isMuted ? 0 : std::max(0.0f, _fade) * _event->Gain * sound.BusVolume(_event->Bus);
  // A phone's speakers lie close together: a place is heard as a lean to one side, never as a distance.
  float side = _position ? std::clamp((_position->x - sound._listener.x) / 12, -1.0f, 1.0f) : 0;
  for (size_t i = 0; i < _sources.size(); ++i) {
    const auto& track = _event->Tracks[i];
    float trackGain = track.GainAtZero;
    if (!track.Parameter.empty()) {
      auto own = _parameters.find(track.Parameter);
      float value = own == _parameters.end() ? sound.Parameter(track.Parameter) : own->second;
      trackGain = Lerp(track.GainAtZero, track.GainAtOne, std::clamp(value, 0.0f, 1.0f));
    }
    alSourcef(_sources[i], AL_GAIN, gain * trackGain);
    alSourcef(_sources[i], AL_PITCH, std::max(0.01f, _pitch));
    alSource3f(_sources[i], AL_POSITION, side, 0, -1);
  }
  if (_fade <= 0) Silence();
}

Sound::Sound(Output output) : _device(std::make_unique<Device>(output)) {
  World::Current().At(FramePhase::Drawing) += {this, &Sound::Step};
  World::Current().Paused += {this, &Sound::SetPaused};
}

Sound::~Sound() {
  _instances.clear();
  _samples.clear();
}

std::shared_ptr<SoundInstance::Samples> Sound::SamplesOf(const SoundEvent& event) {
  auto& samples = _samples[event.Id()];
  if (!samples) samples = std::make_shared<SoundInstance::Samples>(event, !_device->render);
  return samples;
}

void Sound::MakeRoomFor(const SoundEvent& event) {
  constexpr int MostAtOnce = 12;  // of one effect; more are only louder
  auto isSame = [&](const auto& instance) {
    return !event.IsLooping() && instance->_event.Get() == &event && !instance->_sources.empty();
  };
  if (std::ranges::count_if(_instances, isSame) >= MostAtOnce)
    (*std::ranges::find_if(_instances, isSame))->Silence();
}

bool Sound::SilenceOldestEffect() {
  auto oldest = std::ranges::find_if(
      _instances, [](const auto& instance) { return !instance->_repeats && !instance->_sources.empty(); });
  if (oldest == _instances.end()) return false;
  (*oldest)->Silence();
  return true;
}

// Nothing rings on behind another app. A device that nobody hears stands still with the frames.
void Sound::SetPaused(bool isPaused) {
  if (_device->render) return;
  auto change = reinterpret_cast<LPALCDEVICEPAUSESOFT>(
      alcGetProcAddress(_device->device, isPaused ? "alcDevicePauseSOFT" : "alcDeviceResumeSOFT"));
  if (change) change(_device->device);
}

Ref<SoundInstance> Sound::Create(const Ref<SoundEvent>& event) {
  return _instances.emplace_back(new SoundInstance(event, SamplesOf(*event))).get();
}

void Sound::PlayOnce(const Ref<SoundEvent>& event, std::optional<Vec2> position, float pitch) {
  if (!event || !Exists()) return;
  auto instance = Current().Create(event);
  instance->_repeats = false;
  instance->_position = position;
  instance->SetPitch(pitch);
  instance->Start();
  instance->Release();
}

void Sound::LoadBank(const std::string& name, bool withSamples) {
  try {
    auto bank = Assets::Current().Load<SoundBank>(name);
    for (const auto& event : bank->Events)
      if (withSamples) SamplesOf(*event);
  } catch (const std::exception& error) {
    Log::Error("the sounds could not be loaded: " + std::string(error.what()), name);
  }
}

void Sound::UnloadBank(const std::string& name) {
  if (!Assets::Current().Has(name)) return;
  for (const auto& event : Assets::Current().Load<SoundBank>(name)->Events) _samples.erase(event.Id());
}

void Sound::SetParameter(std::string_view name, float value) { _parameters[std::string(name)] = value; }

float Sound::Parameter(std::string_view name) const {
  auto found = _parameters.find(name);
  return found == _parameters.end() ? 0 : found->second;
}

float Sound::BusVolume(std::string_view bus) const {
  auto found = _buses.find(bus);
  return found == _buses.end() ? 1 : found->second;
}

std::vector<std::string> Sound::Playing() const {
  std::vector<std::string> names;
  for (const auto& instance : _instances)
    if (instance->_isPlaying) names.push_back(instance->_event->AssetName());
  return names;
}

void Sound::Step() {
  if (auto* camera = Drawing::Exists() ? Drawing::Current().MainCamera() : nullptr)
    _listener = camera->Owner().Position();
  _device->Pass(GameClock.realDelta);
  for (auto& instance : _instances) {
    if (instance->_isPlaying && instance->_sources.empty()) instance->Start();  // once its samples are there
    instance->Mix(GameClock.realDelta);
    if (!instance->_sources.empty() && !instance->IsAudible()) instance->Silence();
  }
  std::erase_if(_instances, [](const auto& instance) {
    return instance->_isReleased && instance->_sources.empty() && !instance->_isPlaying;
  });
  // A piece of music takes up to 8 MB, and is soon made again.
  std::erase_if(_samples, [](const auto& made) {
    const auto& samples = made.second;
    return samples && samples->isLoop && samples.use_count() == 1 && samples->AreReady();
  });
}

}  // namespace engine
