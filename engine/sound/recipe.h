#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/fields.h"
#include "engine/vec.h"

namespace engine {

enum class Wave { Sine, Triangle, Square, Saw, Noise };

// One voice of a sound: a tone that is struck once, or for each of its notes.
struct SoundVoice {
  AUTHORED(None, Wave, Notes, Plucked, Pitch, Glide, Vibrato, Attack, Hold, Decay, LowPass, Start, Gain)

  engine::Wave Wave = Wave::Square;
  // "A3 C4:2 . E4:0.5": names with octaves, lengths in beats, and "." for a rest. Without notes it sounds
  // once.
  std::string Notes;
  bool Plucked = false;  // its notes ring as Hold and Decay say, however long they are
  float Pitch = 440;     // in Hz, for a voice without notes
  float Glide = 1;       // the pitch at a tone's end, in parts of the one at its start
  Vec2 Vibrato;          // depth in parts of the pitch, and how often a second
  float Attack = 0.005f, Hold = 0.05f, Decay = 0.1f;  // in seconds
  float LowPass = 0;                                  // in Hz; 0 lets all through
  float Start = 0;                                    // in seconds
  float Gain = 0.5f;
};

constexpr int SampleRate = 32000;

// The voices mixed together. With a length in beats the sound can be repeated without a seam: what rings on
// at its end sounds at its beginning.
std::vector<int16_t> RenderVoices(const std::vector<SoundVoice>& voices, float beatsPerMinute, float beats);

}  // namespace engine
