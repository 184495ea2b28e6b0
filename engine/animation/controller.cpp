/*
 * Turns authored controller content into parameters, states and transitions, and refuses what does
 * not fit together. Reading only takes the text apart; OnLoaded then looks up the names that
 * states and conditions use. A controller with a Base has no states of its own: Machine() leads to
 * those of the Base, and ClipOf exchanges their clips through Clips, whose keys are asset names.
 * ChangeSprites adds to that same table, so replaced clips and clips with replaced sprites are
 * found in one way.
 */
#include "engine/animation/controller.h"

#include <fmt/format.h>

#include <algorithm>
#include <iterator>
#include <sstream>

#include "engine/log.h"
#include "engine/template.h"

namespace engine {

REGISTER_TYPE(AnimatorController);

// The kind follows from how the value is written: 1 is a Float and true a Bool, each with a
// Default of 1. A trigger keeps the Default of 0.
void ReadAuthored(AuthoredValue value, AnimatorParameter& field, TemplateLoader&) {
  if (value.IsText() && value.Text() == "trigger")
    field = {AnimatorParameter::Trigger};
  else if (value.IsNumber())
    field = {AnimatorParameter::Float, static_cast<float>(value.Number())};
  else
    field = {AnimatorParameter::Bool, value.Bool() ? 1.f : 0.f};
}

namespace {
using Condition = AnimatorTransition::Condition;

// Words are split at white space, so "Speed>0.5" is a single word and becomes a Set condition on a
// parameter of that name. "not finished" likewise asks for a parameter called "finished", since
// only the lone word means the end of the clip.
Condition ReadCondition(const std::string& text) {
  std::istringstream stream(text);
  std::vector<std::string> words{std::istream_iterator<std::string>(stream), {}};
  if (words.size() == 1) return {words[0] == "finished" ? Condition::Finished : Condition::Set, words[0]};
  if (words.size() == 2 && words[0] == "not") return {Condition::NotSet, words[1]};
  if (words.size() == 3 && (words[1] == ">" || words[1] == "<")) {
    float limit = 0;
    // A limit that does not begin with a number falls through to the error below.
    if (std::istringstream(words[2]) >> limit)
      return {words[1] == ">" ? Condition::Above : Condition::Below, words[0], limit};
  }
  throw ContentError(
      fmt::format("expected 'finished', 'Name', 'not Name' or 'Name > 0.5', found '{}'", text));
}
}  // namespace

void ReadAuthored(AuthoredValue value, AnimatorTransitions& field, TemplateLoader& loader) {
  static const std::string And = " and ";
  if (!value.IsRecord()) throw ContentError("expected a record of states and what leads there");
  field.resize(value.Size());
  for (size_t i = 0; i < field.size(); ++i) {
    field[i].To = value.KeyAt(i);
    loader.Inside(field[i].To, [&] {
      std::string text = value.At(i).Text();
      // Each round cuts off what stands before the first " and ". "Speed > 0.05 and not Asleep"
      // gives Above with 0.05, then NotSet. The last piece is read after the loop, so When has at
      // least one condition, and an empty text throws.
      for (size_t end; (end = text.find(And)) != text.npos; text = text.substr(end + And.size()))
        field[i].When.push_back(ReadCondition(text.substr(0, end)));
      field[i].When.push_back(ReadCondition(text));
    });
  }
}

// With a Base, CheckClips makes sure that States and FromAny are empty, so the checks after it
// find nothing to do. It runs before ChangeSprites, which relies on the Base having states of its
// own.
void AnimatorController::OnLoaded() {
  if (Base) CheckClips();
  if (!Sprites.empty()) ChangeSprites();
  CheckTransitions(FromAny);
  for (const auto& [name, state] : States)
    WithPlace(fmt::format("{}.States.{}", Assets::Current().PlaceOf(AssetName()), name), [&] {
      const auto* speed = Parameters.Find(state.Speed);
      if (!state.Speed.empty() && (!speed || speed->Is != AnimatorParameter::Float))
        throw ContentError(fmt::format("there is no float '{}'", state.Speed));
      CheckTransitions(state.Next);
    });
}

// Machine() goes just one step up, so a Base that had a Base itself would lend no states. A
// replacement must name a clip that some state of the Base plays, or ClipOf would never come upon
// it.
void AnimatorController::CheckClips() const {
  if (Base->Base || !States.empty() || !Parameters.empty() || !FromAny.empty())
    throw ContentError("a controller with a Base only has Clips");
  for (const auto& [replaced, clip] : Clips) {
    auto isReplaced = [&](const auto& state) {
      return state.second.Clip && state.second.Clip->AssetName() == replaced;
    };
    if (std::none_of(Base->States.begin(), Base->States.end(), isReplaced))
      throw ContentError(fmt::format("its Base has no clip '{}'", replaced));
  }
}

// The same movements in another body: clips of its own take the place of its Base's.
void AnimatorController::ChangeSprites() {
  if (!Base) throw ContentError("only a controller with a Base has Sprites");
  for (const auto& [name, state] : Base->States) {
    // A clip that Clips already replaces is left as it is. This also copies a clip that two states
    // share only once, since the first copy is entered below.
    if (!state.Clip || Clips.Contains(state.Clip->AssetName())) continue;
    // The copy has its own tracks, so the Base's clip keeps its sprites. It lies on the heap and
    // stays in place when _changedClips grows, as Clips refers to it.
    auto& clip = *_changedClips.emplace_back(std::make_unique<AnimationClip>());
    clip.Length = state.Clip->Length;
    clip.Tracks = state.Clip->Tracks;
    clip.Facing = state.Clip->Facing;
    clip.Events = state.Clip->Events;
    ChangeSprites(clip.Tracks);
    for (auto& facing : clip.Facing) ChangeSprites(facing);
    clip.OnLoaded();
    Clips.Set(state.Clip->AssetName(), &clip);
  }
}

void AnimatorController::ChangeSprites(AnimationTracks& tracks) const {
  for (auto& track : tracks)
    for (auto& key : track.Keys)
      for (const auto& [beginning, other] : Sprites) {
        // The name is read again for each pair, so a later pair sees what an earlier one has put
        // there. With {"Hero": "Imp"}, "HeroWalk" loses four letters and becomes "Imp" + "Walk".
        std::string name = key.Value.Sprite ? key.Value.Sprite->AssetName() : "";
        if (name.starts_with(beginning))
          key.Value.Sprite = Assets::Current().Load<Sprite>(other + name.substr(beginning.size()));
      }
}

void AnimatorController::CheckTransitions(const AnimatorTransitions& transitions) const {
  for (const auto& [to, when] : transitions) {
    if (!States.Contains(to)) throw ContentError(fmt::format("there is no state '{}'", to));
    for (const auto& [test, name, limit] : when) {
      const auto* parameter = Parameters.Find(name);
      bool isFloat = test == Condition::Above || test == Condition::Below;
      // Above and Below need a Float; Set and NotSet take a Bool or a Trigger. Finished has no
      // parameter to look for.
      if (test != Condition::Finished &&
          (!parameter || isFloat != (parameter->Is == AnimatorParameter::Float)))
        throw ContentError(fmt::format("there is no {} '{}'", isFloat ? "float" : "bool or trigger", name));
    }
  }
}

// Gives the state's own clip when nothing replaces it, and null when the state has none.
Ref<AnimationClip> AnimatorController::ClipOf(const AnimatorState& state) const {
  const auto* other = state.Clip ? Clips.Find(state.Clip->AssetName()) : nullptr;
  return other ? *other : state.Clip;
}

// A parameter of another kind counts as missing. What was logged is remembered by name alone, so
// asking for the same name as a second kind adds no line.
const AnimatorParameter* AnimatorController::Parameter(const std::string& name,
                                                       AnimatorParameter::Kind kind) const {
  const auto* parameter = Machine().Parameters.Find(name);
  if (parameter && parameter->Is == kind) return parameter;
  if (std::ranges::find(_missing, name) == _missing.end()) {
    // In the order of AnimatorParameter::Kind, which is the index.
    static constexpr const char* Kinds[] = {"float", "bool", "trigger"};
    Log::Warning(fmt::format("the animator has no {} '{}'", Kinds[kind], name), AssetName());
    _missing.push_back(name);
  }
  return nullptr;
}

}  // namespace engine
