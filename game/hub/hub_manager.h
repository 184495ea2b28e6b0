#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/component.h"
#include "engine/physics/collider.h"
#include "game/core/engine_types.h"
#include "game/hub/hall/event_mode_hub_config.h"
#include "game/hub/hall/selectable_character_guild_entity.h"
#include "game/ui/framework/inputs_hold.h"

namespace game {

class CharacterProgressionController;
class CutsceneConfig;
class InventoryItemCutsceneUnlockerConfig;
class InventoryItemTrackerConfig;
class UnlockableMechanicConfig;

// The place between two runs: what greets the player there, in which light, and who else is about.
class HubManager : public engine::Component {
 public:
  // Something that some of the guild's characters do together, from time to time.
  class SelectableCharacterInteractions {
   public:
    AUTHORED(engine::None, _characters, _animationDuration, _preparationDuration, NextPlayTime)
    float NextPlayTime = 5;  // seconds until it may be played

    float PreparationDuration() const { return _preparationDuration; }
    bool IsPlayable() const;
    bool UsesCurrentlyEquippedCharacter() const;

    void InitializeNextPlayTime();
    void PlayPreparation();
    void PlayInteraction() { PlayAnimationTrigger("Interaction"); }
    void PlayAnimationTrigger(const std::string& trigger);

   private:
    std::vector<Ref<SelectableCharacterGuildEntity>> _characters;
    float _animationDuration = 10;    // seconds from one time to the next, roughly
    float _preparationDuration = -1;  // seconds; less than none is a frame
  };

  AUTHORED(engine::Component, _enterPortalCutscene, _exitPortalCutscene, _guildCameraAnchor,
           _allClassGuildEntities, _guildInteractions, _cameraConfiner, _eventModeHubConfigs,
           _nightDayUnlocker, _dayLight, _nightLight, _reviewUnlockedTracker,
           _requestNotificationPermissionUmc)
  using CharacterPtr = std::shared_ptr<CharacterProgressionController>;

  // Arriving and leaving.
  void InitializeHub();
  void HandleHubEntrancePopups();
  virtual void PlayEnterPortalCutscene(std::function<void()> onPortalEntered);

  // The guild's characters. While the player chooses one, all of them stand there.
  void InitializeGuildCharacters();
  void StartCharacterSelection();
  CharacterPtr SelectNextCharacter(const CharacterPtr& currentlySelectedCharacter);
  CharacterPtr SelectPreviousCharacter(const CharacterPtr& currentlySelectedCharacter);
  void SelectCharacter();
  void ExitCharacterSelection(const CharacterPtr& currentlyDisplayedCharacter);

  void OnCreated() override;
  void OnStarted() override { InitializeHub(); }
  void OnDestroyed() override;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  using GuildEntities = std::vector<Ref<SelectableCharacterGuildEntity>>;

  Ref<CutsceneConfig> _enterPortalCutscene, _exitPortalCutscene;
  Ref<engine::SceneObject> _guildCameraAnchor;
  GuildEntities _allClassGuildEntities;
  std::vector<SelectableCharacterInteractions> _guildInteractions;
  Ref<engine::Collider> _cameraConfiner;
  std::vector<EventModeHubConfig> _eventModeHubConfigs;
  Ref<UnlockableMechanicConfig> _nightDayUnlocker;
  Ref<engine::SceneObject> _dayLight, _nightLight;
  Ref<InventoryItemTrackerConfig> _reviewUnlockedTracker;
  Ref<UnlockableMechanicConfig> _requestNotificationPermissionUmc;

  std::vector<CharacterPtr> _classesList;       // whom the player can choose among, in the guild's order
  GuildEntities _selectableClassGuildEntities;  // their doubles
  bool _isSelectingCharacter = false;
  InputsHold _inputs;  // nobody fights here

  void LightHall(bool isNight);
  bool BeginForcedRun();
  void Greet(const Ref<InventoryItemCutsceneUnlockerConfig>& greeting);
  void AskForPermissionOrReview();
  void BringWhatTheDayBrings();
  void ApplyCurrentEvent();
  Routine HandleEntitiesWithWind();

  SelectableCharacterGuildEntity& EntityOf(const CharacterProgressionController& character) const;
  Routine HandleGuildInteractions();
  SelectableCharacterInteractions* NextInteraction();
};

}  // namespace game
