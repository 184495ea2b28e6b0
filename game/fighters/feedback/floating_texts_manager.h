#pragma once

#include <string>
#include <vector>

#include "engine/assets.h"
#include "engine/drawing/font.h"
#include "game/core/engine_types.h"
#include "game/core/pools/entity_pool_handler.h"
#include "game/fighters/feedback/floating_text_types.h"
#include "game/fighters/graphics_height.h"

namespace game {

class FighterEntity;
class FloatingText;

struct FloatingTextSizeSetup {
  AUTHORED(engine::None, DurationBeforeDespawnAllowed, MaxConcurrentPerFighter, XOffsets, YOffsets,
           StartingTextIndex, DurationBeforePositionResetAllowed, Scale, Font, WaitDuration,
           DisappearXMoveDistance, DisappearYMoveDistance, DisappearDuration)

  float DurationBeforeDespawnAllowed = 0;  // seconds that a text is safe from newer ones
  int MaxConcurrentPerFighter = 1;         // one for each of its places:
  std::vector<float> XOffsets, YOffsets;   // from the fighter's anchor
  int StartingTextIndex = 0;
  float DurationBeforePositionResetAllowed = 0;
  float Scale = 1;  // of letters made of pixels: a whole number, or some are lost
  Ref<engine::Font> Font;
  float WaitDuration = 0;
  float DisappearXMoveDistance = 0, DisappearYMoveDistance = 0, DisappearDuration = 0;
};

class FloatingTextConfig : public engine::Asset {
 public:
  AUTHORED(engine::Asset, _extraSmallSizeSetup, _smallSizeSetup, _mediumSizeSetup, _largeSizeSetup,
           GrandTotalMaxConcurrentFloatingTexts, MaxFloatingTextsHandledPerFrame)

  int GrandTotalMaxConcurrentFloatingTexts = 0, MaxFloatingTextsHandledPerFrame = 0;
  const FloatingTextSizeSetup& GetSizeSetup(FloatingTextSize size) const;

  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  FloatingTextSizeSetup _extraSmallSizeSetup, _smallSizeSetup, _mediumSizeSetup, _largeSizeSetup;
};

// Numbers and words that rise from fighters. Only so many are shown at a time, the largest first.
class FloatingTextsManager : public engine::Component {
 public:
  AUTHORED(engine::Component, Config, _floatingTextPooledEntityConfig)

  Ref<FloatingTextConfig> Config;

  void AddFloatingTextToQueue(const FloatingTextColor& color, std::string text, FloatingTextSize size,
                              bool isCrit, GraphicsHeight height, Ref<FighterEntity> fighterEntity);

  void OnCreated() override;
  void OnUpdate() override;

 private:
  struct QueueElement {
    FloatingTextColor Color;
    std::string Text;
    FloatingTextSize Size;
    bool IsCrit;
    GraphicsHeight Height;
    Ref<FighterEntity> Fighter;
  };
  struct ActiveText {
    Ref<FloatingText> Text;
    Ref<FighterEntity> Fighter;
    FloatingTextSize Size;
    int Position;  // which of the places
    Vec2 Place;
    double SpawnTime;
    float Age() const { return static_cast<float>(engine::GameClock.now - SpawnTime); }
  };

  PooledEntityConfig _floatingTextPooledEntityConfig;
  EntityPoolHandler<FloatingText> _floatingTextPoolHandler;
  std::vector<QueueElement> _queue;
  std::vector<ActiveText> _activeFloatingTexts;  // oldest first

  void Admit(const QueueElement& element);
  void Replace(std::vector<ActiveText>::iterator old);
  int ChoosePosition(const QueueElement& element, const FloatingTextSizeSetup& setup) const;
  Vec2 AboveOthers(Vec2 place, const Ref<FighterEntity>& fighter) const;
  void Spawn(const QueueElement& element, const FloatingTextSizeSetup& setup, int position);
};

}  // namespace game
