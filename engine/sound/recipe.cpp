#include "engine/sound/recipe.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>
#include <sstream>

#include "engine/authored.h"

namespace engine {

namespace {

constexpr float Tick = 1.f / SampleRate;

struct Tone {
  float start, length, pitch;  // without a length of its own, a tone is held as its voice says
};

float PitchOf(const std::string& name) {
  static const std::string Steps = "C D EF G A B";  // each place is a half tone
  auto step = Steps.find(name.empty() ? ' ' : name[0]);
  size_t digit = name.size() > 1 && name[1] == '#' ? 2 : 1;
  if (name.empty() || name[0] == ' ' || step == std::string::npos || digit + 1 != name.size() ||
      !std::isdigit(name[digit]))
    throw ContentError("'" + name + "' is no note like A3 or C#4");
  int halfTone = static_cast<int>(step) + (digit == 2 ? 1 : 0) + 12 * (name[digit] - '0');
  return 440 * std::exp2((halfTone - 57) / 12.0f);
}

std::vector<Tone> TonesOf(const SoundVoice& voice, float beat) {
  if (voice.Notes.empty()) return {{voice.Start, 0, voice.Pitch}};
  std::vector<Tone> tones;
  std::istringstream notes(voice.Notes);
  float time = voice.Start;
  for (std::string note; notes >> note;) {
    auto colon = note.find(':');
    float beats = colon == std::string::npos ? 1 : std::strtof(note.c_str() + colon + 1, nullptr);
    if (!(beats > 0)) throw ContentError("'" + note + "' has no length like C4:2 or C4:0.5");
    float length = beat * beats;
    auto name = note.substr(0, colon);
    if (name != "|" && name != ".") tones.push_back({time, length, PitchOf(name)});
    if (name != "|") time += length;  // a bar line is there for the reader
  }
  return tones;
}

class Oscillator {
 public:
  explicit Oscillator(Wave wave) : _wave(wave) {}

  float Next(float pitch) {
    _phase += pitch * Tick;
    if (_phase >= 1) {
      _phase -= std::floor(_phase);
      _noise = _noise * 1664525u + 1013904223u;  // sounds never move the game's dice
    }
    switch (_wave) {
      case Wave::Sine:
        return std::sin(_phase * 2 * std::numbers::pi_v<float>);
      case Wave::Triangle:
        return 4 * std::abs(_phase - 0.5f) - 1;
      case Wave::Square:
        return _phase < 0.5f ? 0.7f : -0.7f;
      case Wave::Saw:
        return 1.4f * (_phase - 0.5f);
      case Wave::Noise:
        return static_cast<float>(_noise >> 8) / (1 << 23) - 1;
    }
    return 0;
  }

 private:
  Wave _wave;
  float _phase = 0;
  uint32_t _noise = 1;
};

std::vector<float> Sung(const SoundVoice& voice, const Tone& tone) {
  bool isHeld = tone.length > 0 && !voice.Plucked;
  float hold = isHeld ? std::max(0.0f, tone.length - voice.Attack) : voice.Hold;
  float length = voice.Attack + hold + voice.Decay;
  std::vector<float> samples(static_cast<size_t>(length * SampleRate));

  Oscillator oscillator(voice.Wave);
  float smoothing =
      voice.LowPass > 0 ? 1 - std::exp(-2 * std::numbers::pi_v<float> * voice.LowPass / SampleRate) : 1;
  float smooth = 0;
  double glide = std::pow(voice.Glide, 1.0 / (length * SampleRate)), gliding = tone.pitch;
  for (size_t i = 0; i < samples.size(); ++i, gliding *= glide) {
    float time = static_cast<float>(i) * Tick;
    float loudness = time < voice.Attack ? time / voice.Attack : 1;
    if (float fading = time - voice.Attack - hold; fading > 0) {
      float left = 1 - fading / voice.Decay;
      loudness = left * left;
    }
    auto pitch = static_cast<float>(gliding);
    if (voice.Vibrato.x != 0)
      pitch *= 1 + voice.Vibrato.x * std::sin(2 * std::numbers::pi_v<float> * voice.Vibrato.y * time);
    smooth += (oscillator.Next(pitch) - smooth) * smoothing;
    samples[i] = smooth * loudness * voice.Gain;
  }
  return samples;
}

void Play(const SoundVoice& voice, float beat, std::vector<float>& mix, bool isLoop) {
  std::map<std::pair<float, float>, std::vector<float>> known;  // music says the same things again and again
  for (const auto& tone : TonesOf(voice, beat)) {
    auto& samples = known[{tone.length, tone.pitch}];
    if (samples.empty()) samples = Sung(voice, tone);
    auto place = static_cast<size_t>(tone.start * SampleRate);
    if (!isLoop && mix.size() < place + samples.size()) mix.resize(place + samples.size());
    if (mix.empty()) continue;
    place %= mix.size();
    for (size_t sung = 0; sung < samples.size(); place = 0) {  // what reaches over the end begins again
      size_t count = std::min(samples.size() - sung, mix.size() - place);
      for (size_t i = 0; i < count; ++i) mix[place + i] += samples[sung + i];
      sung += count;
    }
  }
}

}  // namespace

std::vector<int16_t> RenderVoices(const std::vector<SoundVoice>& voices, float beatsPerMinute, float beats) {
  float beat = 60 / std::max(1.0f, beatsPerMinute);
  std::vector<float> mix(static_cast<size_t>(beats * beat * SampleRate));
  for (const auto& voice : voices) Play(voice, beat, mix, beats > 0);

  auto softened = [](float sample) { return static_cast<int16_t>(32000 * std::tanh(sample)); };
  std::vector<int16_t> samples(mix.size());
  std::transform(mix.begin(), mix.end(), samples.begin(), softened);
  return samples;
}

}  // namespace engine
