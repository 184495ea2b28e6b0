#pragma once

#include <memory>

#include "engine/object.h"

namespace game {

class AdsManager;
class AnalyticsManager;
class CamerasManager;
class CashShopManager;
class CheatManager;
class CutscenesManager;
class DataTablesManager;
class FanartsManager;
class FightersManager;
class FloatingTextsManager;
class FloorManager;
class FxManager;
class GameMetricsManager;
class GlobalUiManager;
class HalcyonServicesManager;
class HubManager;
class IPlatformUtilities;
class LocalizationManager;
class PlayerInputsManager;
class PlayerManager;
class PooledEntitiesManager;
class ProgressionManager;
class PushNotificationsManager;
class RedNotificationsManager;
class RunManager;
class SaveManager;
class ScenarioManager;
class SceneLoadManager;
class SettingsManager;
class SoundManager;
class TimedEventsManager;
class TimeScaleManager;

// The game's services. Each is a component that stores itself here when it is created; a slot whose service
// does not exist reads as empty.
struct Managers {
  template <class T>
  using Slot = engine::Ref<T>;

  static inline Slot<ProgressionManager> Progression;
  static inline Slot<SettingsManager> Settings;
  static inline Slot<game::SaveManager> SaveManager;
  static inline Slot<AnalyticsManager> Analytics;
  static inline Slot<AdsManager> Ads;
  static inline Slot<LocalizationManager> Localization;
  static inline Slot<RunManager> Run;
  static inline Slot<DataTablesManager> DataTables;
  static inline Slot<SceneLoadManager> SceneLoad;
  static inline Slot<game::SoundManager> SoundManager;
  static inline Slot<GameMetricsManager> GameMetrics;
  static inline Slot<PlayerManager> Player;
  static inline Slot<GlobalUiManager> GlobalUi;
  static inline Slot<PlayerInputsManager> PlayerInputs;
  static inline Slot<FloatingTextsManager> FloatingTexts;
  static inline Slot<ScenarioManager> Scenario;
  static inline Slot<FxManager> Fx;
  static inline Slot<CashShopManager> CashShop;
  static inline Slot<PooledEntitiesManager> PooledEntities;
  static inline Slot<game::CheatManager> CheatManager;  // in developer builds only
  static inline Slot<TimedEventsManager> TimedEvents;   // from its first frame on
  static inline Slot<HalcyonServicesManager> HalcyonServices;
  static inline Slot<RedNotificationsManager> RedNotifications;
  static inline Slot<PushNotificationsManager> PushNotifications;
  static inline Slot<TimeScaleManager> TimeScale;

  // These belong to one scene, and are empty between two.
  static inline Slot<HubManager> Hub;
  static inline Slot<FanartsManager> Fanarts;
  static inline Slot<FightersManager> Fighters;
  static inline Slot<FloorManager> Floor;
  static inline Slot<CamerasManager> Cameras;
  static inline Slot<CutscenesManager> Cutscenes;

  static inline std::shared_ptr<IPlatformUtilities> PlatformUtilities;

  // Once for each world, before its first scene: whoever listens to scene changes later finds the slots
  // emptied.
  static void FollowSceneChanges();
};

}  // namespace game
