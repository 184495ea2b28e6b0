// Calling pets: what a whistle costs, what the odds and their counters promise, and what is kept.
#include <algorithm>

#include "game/app/saves/save_manager.h"
#include "game/core/time/time_utils.h"
#include "game/pets_and_trees/pets_controller.h"
#include "game/progression/progression_manager.h"
#include "game/save/full_save.h"
#include "game/story/cutscenes/cutscene_config.h"
#include "game/story/cutscenes/cutscenes_manager.h"
#include "tests/game/floors/room_fixture.h"

namespace game {
namespace {

using namespace engine;

class PetWhistlesTest : public RoomTest {
 protected:
  ~PetWhistlesTest() override { Pets().Config->GachaConfig = _authored; }

  ProgressionManager& progression = *Managers::Progression;
  PetsController& Pets() { return *progression.Pets; }
  PetBannerController& Always() { return *Pets().PermanentBanner; }
  void SetOdds(std::vector<int> odds) {
    for (size_t i = 0; i < odds.size(); ++i) Pets().Config->GachaConfig.Tiers.at(i).TierOdds = odds[i];
  }
  RarityBaseEnum Pull() { return Pets().OpenOneCapsule(false, Always()).value().MaxRarity; }

 private:
  PetGachaConfig _authored = Managers::Progression->Pets->Config->GachaConfig;
};

TEST_F(PetWhistlesTest, TheEighthIsEpicAlthoughLuckIsOut) {
  SetOdds({100, 0, 0});
  Give("Whistles", 9);
  for (int i = 0; i < 7; ++i) EXPECT_EQ(Pull(), RarityBaseEnum::Rare) << i;
  EXPECT_EQ(Always().PullsLeftBeforePity(RarityBaseEnum::Epic), 0);
  Restart();  // doesn't make the counters forget
  auto due = Pets().OpenOneCapsule(false, Always()).value();
  EXPECT_EQ(due.MaxRarity, RarityBaseEnum::Epic);
  EXPECT_TRUE(due.PityTriggered);
  EXPECT_FALSE(due.BaitRarity) << "it was promised";
  EXPECT_EQ(*Always().PullsSinceLastHitByTier.Find("Epic"), 0);
  EXPECT_EQ(*Always().PullsSinceLastHitByTier.Find("Legendary"), 8);
  EXPECT_EQ(Pull(), RarityBaseEnum::Rare);
  EXPECT_TRUE(Pets().RotatingBanner->PullsSinceLastHitByTier.empty()) << "it counts for itself";
}

TEST_F(PetWhistlesTest, LuckMayBeatWhatIsDueAndLeavesItDue) {
  SetOdds({0, 0, 100});
  Give("Whistles", 2);
  Always().PullsSinceLastHitByTier.Set("Epic", 7);
  EXPECT_EQ(Pull(), RarityBaseEnum::Legendary);
  EXPECT_EQ(*Always().PullsSinceLastHitByTier.Find("Epic"), 8);
  SetOdds({100, 0, 0});
  Always().PullsSinceLastHitByTier.Set("Legendary", 39);
  EXPECT_EQ(Pull(), RarityBaseEnum::Legendary) << "both are due";
}

TEST_F(PetWhistlesTest, TenAtOnceGiveEachNewPetOnceAndTreatsForTheRest) {
  SetOdds({0, 0, 100});
  Give("Whistles", 9);
  EXPECT_FALSE(Pets().OpenMultipleCapsules(10, Always()));
  EXPECT_EQ(Has("Whistles"), 9);
  EXPECT_TRUE(Always().GachaHistory.empty());

  Give("Whistles", 1);
  bool wasToldWithPet = false;
  Pets().OnPetSystemUpdated += {&listener, [&](PetsController&) { wasToldWithPet = Has("HasHum") == 1; }};
  auto pulled = Pets().OpenMultipleCapsules(10, Always()).value();
  EXPECT_TRUE(wasToldWithPet);
  EXPECT_TRUE(pulled.PullEntries[0].IsNewPet);
  EXPECT_EQ(std::ranges::count(pulled.PullEntries, true, &PetPullResultEntryState::IsNewPet), 1);
  EXPECT_EQ(Has("HasHum"), 1);
  EXPECT_EQ(Has("HumTreats"), 90);
  EXPECT_EQ(Has("Whistles"), 0);
  EXPECT_FALSE(Pets().OpenOneCapsule(false, Always())) << "nothing to whistle with";
  EXPECT_EQ(Has("Whistles"), 0);

  // What a game finds that was killed before it could show them.
  progression.Initialize(SerializableFullSaveState(*Managers::SaveManager->FullSave));
  EXPECT_EQ(Has("HasHum"), 1);
  EXPECT_EQ(Has("HumTreats"), 90);
  EXPECT_EQ(Has("Whistles"), 0);
  EXPECT_EQ(Always().GachaHistory.size(), 10u);
}

TEST_F(PetWhistlesTest, OneAWeekIsFree) {
  Enter("FountainRoom");
  for (const char* wednesday : {"2026-12-23 04:00", "2026-12-30 04:00"}) {
    now = DateTime::Parse(wednesday);
    EXPECT_TRUE(Pets().OpenOneCapsule(true, Always())) << wednesday;
    EXPECT_FALSE(Pets().OpenOneCapsule(true, Always())) << wednesday;
  }
  EXPECT_EQ(Always().GachaHistory.size(), 2u);
}

TEST_F(PetWhistlesTest, TheStoryWhistlesForDarn) {
  Enter("FountainRoom");
  Assets::Current().AddJson("first_whistle.json", R"({"FirstWhistle": {"type": "CutsceneConfig",
    "_cutsceneActions": [{"_actionType": "Wait", "_waitTime": 1}]}})");
  SetOdds({0, 0, 100});
  Give("Whistles", 2);
  Always().PullsSinceLastHitByTier.Set("Epic", 7);
  Managers::Cutscenes->PlayCutscene(Assets::Current().Load<CutsceneConfig>("FirstWhistle"));
  EXPECT_FALSE(Pets().HasAvailableFreeCapsule());
  auto first = Pets().OpenOneCapsule(false, Always()).value();
  EXPECT_EQ(first.PullEntries[0].PetConfig->Id(), "HasDarn");
  EXPECT_FALSE(first.PityTriggered);
  EXPECT_EQ(*Always().PullsSinceLastHitByTier.Find("Rare"), 0);
  EXPECT_EQ(*Always().PullsSinceLastHitByTier.Find("Epic"), 8);
  Run(1.5);
  EXPECT_EQ(Pull(), RarityBaseEnum::Legendary);
}

TEST_F(PetWhistlesTest, BannersFollowTheCalendar) {
  struct {
    std::string Date, Banner;
    double HoursLeft;
  } cases[] = {{"2026-12-30 03:00", "BubbleBanner", 1},      {"2026-12-30 04:00", "TickBanner", 7 * 24},
               {"2027-01-06 03:59", "TickBanner", 1 / 60.0}, {"2027-01-08 04:00", "HumBanner", 5 * 24},
               {"2027-01-13 04:00", "BubbleBanner", 7 * 24}, {"2027-01-20 04:00", "TickBanner", 7 * 24}};
  for (const auto& [date, banner, hoursLeft] : cases) {
    now = DateTime::Parse(date);
    EXPECT_EQ(Pets().RotatingBanner->Config()->AssetName(), banner) << date;
    EXPECT_NEAR(Pets().RotatingBanner->GetRemainingTimeOnCurrentBanner().TotalHours(), hoursLeft, 1e-6)
        << date;
  }
}

TEST_F(PetWhistlesTest, WhoIsStillToComeIsNeitherToldNorDrawn) {
  auto pool = [&] {
    for (const auto& token : Pets().GetGachaRulesTokens(Always()))
      if (token.TokenName == "EpicSummoningPool") return token.GetValue(nullptr);
    return std::string("?");
  };
  now = DateTime::Parse("2027-01-31 03:59");
  EXPECT_EQ(pool(), "Bubble");
  now = DateTime::Parse("2027-01-31 04:00");
  EXPECT_NE(pool().find("Tick"), std::string::npos);

  // Where all are still to come, everybody of that rarity may.
  now = DateTime::Parse("2026-12-24 12:00");
  SetOdds({0, 100, 0});
  Give("Whistles", 1);
  auto& group = Always().Config()->OverriddenValidPets.at(0).ValidPets;
  auto bubble = group.front();
  group.erase(group.begin());
  EXPECT_EQ(Pull(), RarityBaseEnum::Epic);
  group.insert(group.begin(), bubble);
}

TEST_F(PetWhistlesTest, HistoryForgetsWhatIsOldAndWhoIsGone) {
  auto daysAgo = [](int days) { return TimeUtils::UtcNow().AddDays(-days).Ticks(); };
  SerializableFullSaveState save;
  save.Pets = SerializablePetsState{};
  save.Pets->PermanentBanner.GachaHistory = {{"HasHum", daysAgo(1)},
                                             {"HasNobody", daysAgo(2)},
                                             {"HasTick", daysAgo(179)},
                                             {"HasBung", daysAgo(200)}};
  progression.Initialize(save);
  ASSERT_EQ(Always().GachaHistory.size(), 2u);
  EXPECT_EQ(Always().GachaHistory[1].Result->Id(), "HasTick");

  save.Pets->PermanentBanner.GachaHistory.assign(1200, {"HasHum", daysAgo(1)});
  progression.Initialize(save);
  EXPECT_EQ(Always().GachaHistory.size(), 1000u);
}

TEST_F(PetWhistlesTest, SpareTreatsBecomeCrumbsEachKindRoundedOnItsOwn) {
  for (std::string pet : {"Wick", "Bung", "Darn"}) {
    if (!Has("Has" + pet)) Give("Has" + pet, 1);
    Give(pet + "Treats", 1);
    Pets().BattlePets.At("Has" + pet)->DevCheatMaxLevel();
  }
  EXPECT_EQ(Pets().GetPetsWithShardSurplus().size(), 3u);
  EXPECT_EQ(Pets().GetNeutralShardsForSurplus(), 0);
  Pets().ConvertShardSurplus();
  EXPECT_EQ(Has("WickTreats") + Has("BungTreats") + Has("DarnTreats") + Has("Crumbs"), 0);

  Give("HasHum", 1);
  Give("HumTreats", 220);  // all of them are still of use
  Give("WickTreats", 3);
  Pets().ConvertShardSurplus();
  EXPECT_EQ(Has("HumTreats"), 220);
  EXPECT_EQ(Has("WickTreats"), 0);
  EXPECT_EQ(Has("Crumbs"), 2);
}

}  // namespace
}  // namespace game
