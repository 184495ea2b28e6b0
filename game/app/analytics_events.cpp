// What the makers of the game are told, with the names that their tools know.
#include <fmt/format.h>

#include <utility>

#include "engine/enum_names.h"
#include "game/app/analytics_manager.h"
#include "game/app/services/ads_services.h"
#include "game/app/services/services.h"
#include "game/core/managers.h"
#include "game/core/terms/push_notification_type.h"
#include "game/core/terms/rarity.h"
#include "game/floors/interactables/merchant_entity.h"
#include "game/live/battle_pass_controller.h"
#include "game/live/game_metrics_manager.h"
#include "game/progression/character_progression_config.h"
#include "game/progression/character_progression_controller.h"
#include "game/progression/gear_capsule_config.h"
#include "game/progression/gear_configs.h"
#include "game/progression/gear_items.h"
#include "game/progression/guild_controller.h"
#include "game/progression/inventory_item_config.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_manager.h"
#include "game/progression/progression_state.h"
#include "game/run/run_manager.h"
#include "game/run/run_setup.h"
#include "game/run/run_specific_config.h"
#include "game/run/run_stats.h"

namespace game {

using engine::NameOf;

namespace {

using Parameters = AnalyticsManager::Parameters;

int RunsCount() {
  const auto& progression = Managers::Progression;
  return progression && progression->ProgressionState ? progression->ProgressionState->AttemptedRunsCount : 0;
}

Parameters WithRuns(Parameters parameters) {
  parameters.emplace_back("current_runs_amount", RunsCount());
  return parameters;
}

std::string Character() { return Managers::Progression->Guild->CurrentCharacter()->Config->AnalyticsName; }

// Where the player is, as precisely as an event wants it: "StoryRun_C00_A01_S02_R03".
enum class LevelPart { Corruption, Area, Room };
std::string LevelName(LevelPart part) {
  if (!Managers::Run || Managers::Run->CurrentRunState() == CurrentRunState::None) return "notInRun";
  const auto& run = *Managers::Run->RunSetup;
  auto name = fmt::format("{}_C{:02}", run.SpecificConfig->AnalyticsName(), run.DifficultyAscensionLevel);
  if (part != LevelPart::Corruption) name += fmt::format("_A{:02}", run.CurrentAreaIndex + 1);
  if (part == LevelPart::Room)
    name += fmt::format("_S{:02}_R{:02}", run.CurrentSubAreaIndex + 1, run.CurrentFightRoomIndex() + 1);
  return name;
}

std::string NameWithRarity(const InventoryItemGearController& gear) {
  return fmt::format("{}_{}", gear.AnalyticsName(), NameOf(gear.Rarity()));
}

// Currencies are told by two parameters, since reports know one of them only.
Parameters OfCurrency(const std::string& currency) {
  return {{"virtual_currency_name", currency}, {"custom_virtual_currency_name", currency}};
}
Parameters OfItem(const std::string& item) {
  return {{"custom_virtual_currency_name", item}, {"virtual_currency_name", item}};
}

Parameters operator+(Parameters first, const Parameters& more) {
  first.insert(first.end(), more.begin(), more.end());
  return first;
}

}  // namespace

// Items.

void AnalyticsManager::OnItemAcquired(const AInventoryItemConfig& item, int amount,
                                      const std::string& origin) {
  auto name = item.AnalyticsName();
  LogAnalyticsEvent("earn_virtual_currency",
                    WithRuns(OfItem(name) + Parameters{{"content_type", origin}, {"value", double(amount)}}));
  if (item.TechnicalItemType() == TechnicalInventoryItemType::Tracker) {
    LogAnalyticsEvent(
        "unlock",
        WithRuns({{"content_type", name}, {"content", name}, {"custom_virtual_currency_name", name}}));
    if (item.SendSpecificAnalyticsEvent()) LogAnalyticsEvent(name, {{"value", 1}});
  }
  LogAttributionEvent(item.AttributionEvent());
}

void AnalyticsManager::OnItemUsed(const AInventoryItemConfig& item, int amount, const std::string& origin) {
  LogAnalyticsEvent("spend_virtual_currency",
                    WithRuns(OfItem(item.AnalyticsName()) +
                             Parameters{{"content_type", origin}, {"value", double(amount)}}));
}

void AnalyticsManager::OnCapsuleOpened(const GearCapsuleConfig& capsule,
                                       const InventoryItemGearController& gear) {
  LogAnalyticsEvent("spend_virtual_currency",
                    WithRuns(OfCurrency(capsule.AnalyticsName()) +
                             Parameters{{"content_type", NameWithRarity(gear)}, {"value", 1}}));
}

void AnalyticsManager::OnUpgradePurchased(const std::string& vendor, int step, const std::string& upgradeId,
                                          const std::string& currencyAnalyticsName, int cost) {
  auto upgrade = fmt::format("{}_{}_{}", vendor, step, upgradeId);
  LogAnalyticsEvent(
      "spend_virtual_currency",
      WithRuns(OfItem(currencyAnalyticsName) + Parameters{{"content_type", upgrade}, {"value", cost}}));
}

void AnalyticsManager::OnRewardedAdCompletelyWatched(const AdRevenue& revenue) {
  constexpr auto Currency = "usd", Source = "mediation";
  LogAnalyticsEvent("ad_impression", WithRuns({{"ad_platform", revenue.Network},
                                               {"ad_format", revenue.Format},
                                               {"ad_unit_name", revenue.UnitId},
                                               {"currency", Currency},
                                               {"value", revenue.Amount}}));
  if (MayTell())
    Services::Current().Attribution->TrackAdRevenue(Source, revenue.Placement, revenue.Network,
                                                    revenue.UnitId, revenue.Amount, Currency);
}

void AnalyticsManager::OnRewardedAdShowFailedRewardGranted() {
  LogAnalyticsEvent("ad_failed_to_load", {{"value", "ShowFailed"}});
}

void AnalyticsManager::OnChatServerJoinButtonClicked() {
  LogAnalyticsEvent("sign_up", WithRuns({{"method", "chat-server"}}));
  LogAttributionEvent(AttributionEvents::SocialJoinChatServer);
}

void AnalyticsManager::HasOpenedAppFromNotification(PushNotificationType type, PushReminderPeriod period) {
  LogAnalyticsEvent("app_open",
                    {{"content", std::string(NameOf(type))}, {"content_type", std::string(NameOf(period))}});
}

// Missions.

void AnalyticsManager::OnDailyMissionComplete(GameMetricType metricType) {
  int season = Managers::Progression->CurrentBattlePass->Season();
  LogAnalyticsEvent("daily_mission",
                    WithRuns({{"content_type", std::string(NameOf(metricType))}, {"content", season}}));
}

void AnalyticsManager::OnBeginnerJourneyStepCompleted(int step) {
  LogAnalyticsEvent("tutorial_step", WithRuns({{"content_type", fmt::format("{:02}", step)}}));
}

void AnalyticsManager::OnBeginnerJourneyCompleted() {
  LogAttributionEvent(AttributionEvents::BeginnerJourneyFinished);
}

// Runs.

void AnalyticsManager::OnRunStarted() {
  const auto& character = *Managers::Progression->Guild->CurrentCharacter();
  for (const auto& gear : character.EquippedGears())
    LogAnalyticsEvent("select_content", WithRuns({{"level_name", LevelName(LevelPart::Corruption)},
                                                  {"content_type", gear->Slot()->AnalyticsName},
                                                  {"content", NameWithRarity(*gear)},
                                                  {"character", Character()}}));
}

void AnalyticsManager::OnRunEnded() {
  using enum AttributionEvents;
  constexpr std::pair<int, AttributionEvents> Milestones[] = {
      {1, OneRunsFinished},      {2, TwoRunsFinished},         {3, ThreeRunsFinished},
      {4, FourRunsFinished},     {5, FiveRunsFinished},        {10, TenRunsFinished},
      {15, FifteenRunsFinished}, {25, TwentyFiveRunsFinished}, {50, FiftyRunsFinished}};
  for (const auto& [runs, milestone] : Milestones)
    if (runs == RunsCount()) LogAttributionEvent(milestone);
}

void AnalyticsManager::OnRunReset() {
  LogAnalyticsEvent("run_abandoned",
                    WithRuns({{"level_name", LevelName(LevelPart::Room)}, {"character", Character()}}));
}

void AnalyticsManager::OnTutorialRunStarted() {
  LogAnalyticsEvent("tutorial_begin");
  LogAttributionEvent(AttributionEvents::TutorialStart);
}
void AnalyticsManager::OnTutorialRunEnded() {
  LogAnalyticsEvent("tutorial_complete");
  LogAttributionEvent(AttributionEvents::TutorialEnd);
}

void AnalyticsManager::OnFightRoomStartEvent(RoomType) {
  LogAnalyticsEvent("level_start",
                    WithRuns({{"level_name", LevelName(LevelPart::Room)}, {"character", Character()}}));
}

void AnalyticsManager::OnFightRoomFinishedEvent(bool isSuccess, const std::string& roomModel) {
  LogAnalyticsEvent("level_end", WithRuns({{"success", isSuccess ? 1.0 : 0.0},
                                           {"level_name", LevelName(LevelPart::Room)},
                                           {"content_type", roomModel},
                                           {"character", Character()}}));
}

void AnalyticsManager::AreaDamageReceivedRecap() {
  for (const auto& [enemy, damage] : Managers::Run->RunStats.AreaDamageByEnemy)
    LogAnalyticsEvent("enemy_damage", WithRuns({{"level_name", LevelName(LevelPart::Area)},
                                                {"content_type", enemy},
                                                {"value", damage},
                                                {"character", Character()}}));
}

void AnalyticsManager::SendMerchantRecapEvent(const MerchantEntity& merchant) {
  for (const auto& choice : merchant.Choices)
    LogAnalyticsEvent("merchant_recap", WithRuns({{"content_type", choice->Item->AnalyticsName()},
                                                  {"value", choice->Available ? 0 : 1},
                                                  {"level_name", LevelName(LevelPart::Area)},
                                                  {"character", Character()}}));
}

void AnalyticsManager::OnReviveUsedEvent(const std::string& currency, int cost) {
  LogAnalyticsEvent("spend_virtual_currency",
                    WithRuns(OfCurrency(currency) + Parameters{{"content_type", "revive"},
                                                               {"level_name", LevelName(LevelPart::Room)},
                                                               {"character", Character()},
                                                               {"value", cost}}));
}

void AnalyticsManager::OnCutsceneStarted(const std::string& cutscene) {
  LogAnalyticsEvent("cutscene_started", WithRuns({{"content_type", cutscene}}));
}
void AnalyticsManager::OnCutsceneWatched(const std::string& cutscene) {
  LogAnalyticsEvent("cutscene_watched", WithRuns({{"content_type", cutscene}}));
}

}  // namespace game
