#include "game/app/saves/save_manager.h"

#include <map>

#include "game/core/terms/attribute_type.h"
#include "game/fighters/fighter_entity.h"
#include "game/floors/floor_manager.h"
#include "game/live/modes/daily_mode_controller.h"
#include "game/player/player_entity.h"
#include "game/player/player_inputs_manager.h"
#include "game/player/player_manager.h"
#include "game/progression/item_kinds.h"
#include "game/progression/progression_state.h"
#include "game/run/run_biomes_pool_config.h"
#include "game/run/run_blueprint_config.h"
#include "game/run/run_components_config.h"
#include "game/run/run_setup.h"
#include "game/run/run_specific_config.h"
#include "game/save/save_file.h"
#include "game/story/cutscenes/cutscenes_manager.h"
#include "game/ui/framework/global_ui_manager.h"
#include "game/ui/popups/save_conflict_popup.h"
#include "game/ui/popups/simple_popups.h"
#include "tests/game/app/services_fixture.h"
#include "tests/game/floors/test_floor.h"
#include "tests/game/run/test_run.h"
#include "tests/game/save/old_saves.h"

namespace game {
namespace {

using namespace engine;
namespace fs = std::filesystem;

constexpr const char* Marrow = "Marrow";

struct SaveManagerTest : ServicesTest {
  static SaveManager& Saves() { return *Managers::SaveManager; }
  static void Earn(int amount) { Give(Marrow, amount); }
  static int Owned() { return Has(Marrow); }

  fs::path FileNamed(const std::string& name) const { return saves / (name + ".udf"); }
  Bytes Content(const std::string& name) const {
    Bytes bytes;
    EXPECT_EQ(ReadWhole(FileNamed(name), bytes), "");
    return bytes;
  }
  void Put(const std::string& name, const Bytes& bytes) const {
    fs::create_directories(saves);
    EXPECT_EQ(WriteWhole(FileNamed(name), bytes), "");
  }
  int Count(const std::string& beginning) const {
    int count = 0;
    for (const auto& file : fs::directory_iterator(saves))
      count += file.path().filename().string().starts_with(beginning);
    return count;
  }

  const fs::path saves = folder / "phone";
};

TEST_F(SaveManagerTest, WhatIsEarnedIsThereAfterARestartAlsoWhenTheSaveWasDamaged) {
  Start();
  Earn(7);
  Quit();
  Start();
  EXPECT_EQ(Owned(), 7);
  EXPECT_FALSE(Managers::GlobalUi->IsPopupOpen());
  for (const char* state : {"damaged", "empty", "gone"}) {
    SCOPED_TRACE(state);
    Earn(1);
    Quit();
    auto bytes = Content("progress");
    bytes[bytes.size() / 2] ^= 0xff;
    Put("progress", std::string(state) == "damaged" ? bytes : Bytes());
    if (std::string(state) == "gone") fs::remove(FileNamed("progress"));
    Start();
    EXPECT_EQ(Managers::GlobalUi->CurrentScreenName(), "Popup - SaveUpgradeError");
    EXPECT_EQ(Owned(), 7);                        // as it was loaded the last time
    EXPECT_EQ(Count("progress-unreadable-"), 1);  // what is empty isn't worth its place
  }
  Quit();
  Put("metadata", {1});
  Start();
  EXPECT_GT(Saves().PlayTime(), Duration::OfSeconds(1));  // the hours of the last good one
}

// The cipher lets one bit through to the version, which is the first thing in the save.
TEST_F(SaveManagerTest, ADamagedVersionCostsNothing) {
  Start();
  Earn(7);
  Quit();
  struct {
    const char* Reads;
    int Digit;
    uint8_t Bit;
  } flips[] = {{"0.3.0", 1, 4}, {"4.2.0", 3, 1}, {"4.1.0", 3, 2}};
  Start();  // which remembers it as good
  Quit();
  for (const auto& flip : flips) {
    SCOPED_TRACE(flip.Reads);
    constexpr int Vector = 10;
    auto damaged = Content("progress");
    damaged[Vector + flip.Digit] ^= flip.Bit;
    Put("run", {1, 2, 3});
    for (const char* start : {"the first", "one after the phone ran out of power"}) {
      SCOPED_TRACE(start);
      Put("progress", damaged);
      Start();
      EXPECT_EQ(Owned(), 7);
      EXPECT_TRUE(Managers::Progression->ProgressionState);
      Quit();
      EXPECT_TRUE(fs::exists(FileNamed("run")));
    }
  }
}

TEST_F(SaveManagerTest, WhoeverPlaysOnAFullDiskIsTold) {
  auto isTold = [this] {
    Saves().FinishWriting();
    Run(2);
    bool isOpen = Managers::GlobalUi->CurrentScreenName() == "SimplePopup";
    if (isOpen) Managers::GlobalUi->CloseCurrentScreen();
    Run(1);
    return isOpen;
  };
  auto save = [] { Saves().SaveCurrentProgressionInLocal(); };
  Start();
  EXPECT_FALSE(isTold());
  fs::rename(saves, folder / "full");
  save();
  EXPECT_TRUE(isTold());
  save();
  EXPECT_FALSE(isTold());
  fs::rename(folder / "full", saves);
  save();
  EXPECT_FALSE(isTold());
  fs::rename(saves, folder / "full");
  save();
  EXPECT_TRUE(isTold());
}

TEST_F(SaveManagerTest, AnOldSaveLeavesABackupOfEachStepAndIsWrittenInTodaysForm) {
  auto old = SaveOf("4.1.0", {});
  Put("progress", old);
  Put("run", {1, 2, 3});
  Start();
  EXPECT_FALSE(Saves().IsSaveBlockedByGameplay());
  Saves().FinishWriting();
  EXPECT_EQ(Content("progress-backup-4.1.0"), old);
  auto upgraded = Content("progress-backup-4.2.0");
  Reader reader(upgraded);
  EXPECT_EQ(ReadVersion(reader), "4.2.0");
  EXPECT_FALSE(fs::exists(FileNamed("run")));  // its records have no version
  Quit();
  Start();
  EXPECT_EQ(Count("progress-backup-"), 2);
  EXPECT_TRUE(Saves().VersionUpgradeExtraData.empty());
}

TEST_F(SaveManagerTest, ASaveThatIsDamagedSoonAfterAnUpdateCostsNoRun) {
  Put("progress", SaveOf("4.1.0", {}));
  Start();
  Quit();
  Put("progress", {1, 2, 3});
  Put("run", {1, 2, 3});
  Start();
  Quit();
  EXPECT_TRUE(fs::exists(FileNamed("run")));
}

TEST_F(SaveManagerTest, WithoutAGoodSaveTheGameGoesOnFromBeforeTheLastUpdate) {
  auto marrow = BytesOf(1, TechnicalInventoryItemType::Resource, Marrow, 30, 0);
  for (const char* state : {"damaged", "empty", "gone"}) {
    SCOPED_TRACE(state);
    Put("progress", SaveOf("4.1.0", {{"Progression", BytesOf(9, 5, 40, 0, 0, true)}, {"Inventory", marrow}}));
    Start();
    ASSERT_EQ(Owned(), 30);
    Earn(1);
    Quit();
    for (const char* name : {"progress", "progress-last-good"}) {
      Put(name, std::string(state) == "damaged" ? Bytes{1, 2, 3} : Bytes());
      if (std::string(state) == "gone") fs::remove(FileNamed(name));
    }
    Start();
    EXPECT_EQ(Managers::GlobalUi->CurrentScreenName(), "Popup - SaveUpgradeError");
    EXPECT_EQ(Owned(), 30);
    Quit();
  }
  EXPECT_EQ(Count("progress-unreadable-"), 1);
  EXPECT_EQ(Count("progress-last-good-unreadable-"), 1);
}

TEST_F(SaveManagerTest, TheSaveOfANewerGameIsLeftAlone) {
  auto newer = BytesOf("99.0.0", 1, 2, 3);
  Put("progress", newer);
  Start();
  EXPECT_FALSE(Saves().FullSave);
  EXPECT_EQ(Managers::GlobalUi->CurrentScreenName(), "SimpleBlockingPopup");
  Saves().BlockSaving(SaveBlock::Cutscene);
  Saves().AllowSaving(SaveBlock::Cutscene);  // the end of a cutscene lifts nothing but its own
  Earn(5);
  app->GoToBackground();
  Quit();
  EXPECT_EQ(Content("progress"), newer);
}

TEST_F(SaveManagerTest, WhoeverLeavesANewerGameKeepsBothSaves) {
  Start();
  Earn(7);
  Quit();
  Start();
  Quit();
  auto newer = BytesOf("99.0.0", 1, 2, 3);
  Put("progress", newer);
  Put("run", {1, 2, 3});
  Start();
  ASSERT_EQ(Managers::GlobalUi->CurrentScreenName(), "Popup - SaveIsNewer");
  Run(1);
  Managers::GlobalUi->PopupCanvas()->GetInChildren<SimplePopup>().OnOkay();
  Run(3);
  EXPECT_EQ(Owned(), 7);
  Quit();
  EXPECT_EQ(Content("progress-backup-99.0.0"), newer);
  EXPECT_EQ(Count("run-unreadable-"), 1);

  // Whoever has played the newer one for longer has only what its upgrade left.
  auto earlier = Content("progress");
  for (const char* name : {"progress", "progress-last-good"}) Put(name, newer);
  Put("progress-backup-4.3.0", earlier);
  Start();
  ASSERT_EQ(Managers::GlobalUi->CurrentScreenName(), "Popup - SaveIsNewer");
  Run(1);
  Managers::GlobalUi->PopupCanvas()->GetInChildren<SimplePopup>().OnOkay();
  Run(0.1);
  Saves().FinishWriting();
  EXPECT_EQ(Content("progress"), earlier);  // also if the phone runs out of power now
  Run(3);
  EXPECT_EQ(Owned(), 7);
  Quit();

  // Without an earlier one there is nothing to press.
  fs::remove(FileNamed("progress-backup-4.3.0"));
  for (const char* name : {"progress", "progress-last-good"}) Put(name, newer);
  Start();
  EXPECT_EQ(Managers::GlobalUi->CurrentScreenName(), "SimpleBlockingPopup");
  Quit();
  EXPECT_EQ(Content("progress"), newer);
}

// Answers when the test wants it.
struct TestCloud : IRemoteSaves {
  std::map<std::string, RemoteSaveFile> Files;
  bool Answers = true, Takes = true;
  std::function<void()> LateAnswer;

  bool IsSignedIn() const override { return true; }
  Routine RefreshAuthenticationIfNeeded() override { co_return; }
  void Load(const std::string& name, std::function<void(RemoteSaveFile)> onLoaded) override {
    auto file = Files.contains(name) ? Files[name] : RemoteSaveFile{RemoteSaveFile::Presence::Absent};
    if (Answers)
      onLoaded(file);
    else
      LateAnswer = [=] { onLoaded(file); };
  }
  void Store(const std::string& name, Bytes data, Duration playTime) override {
    if (Takes) Files[name] = {RemoteSaveFile::Presence::Present, std::move(data), playTime};
  }
  void Delete(const std::string& name) override { Files.erase(name); }
};

struct CloudTest : SaveManagerTest {
  CloudTest() {
    Start();
    Earn(3);
    Saves().RemoteSaves = cloud;
    // What another device has left.
    SerializableFullSaveState other;
    other.Progression.emplace();
    other.Inventory.emplace().StackableItems.push_back(
        {TechnicalInventoryItemType::Resource, SerializableInventoryItemState{Marrow, 50}});
    remote = EncodeFullSave(other, SaveKey("an open key for builds from home"));
  }
  void PutIntoCloud(double seconds) {
    cloud->Files["progress"] = {RemoteSaveFile::Presence::Present, remote, Duration::OfSeconds(seconds)};
  }
  bool IsUntouched() {
    Run(0.1);  // nothing goes up before it is on the disk
    return cloud->Files["progress"].Data == remote;
  }
  void Sync() {
    Saves().StartRoutine(Saves().SyncProgressionData());
    Run(2);
  }
  static std::vector<SaveConflictPopup*> Questions() {
    std::vector<SaveConflictPopup*> all;
    for (const auto& object : Managers::GlobalUi->PopupCanvas()->Children())
      if (auto* popup = object->FindInChildren<SaveConflictPopup>(); popup && object->IsActive())
        all.push_back(popup);
    return all;
  }
  static SaveConflictPopup* Question() { return Questions().empty() ? nullptr : Questions().back(); }

  std::shared_ptr<TestCloud> cloud = std::make_shared<TestCloud>();
  Bytes remote;
};

TEST_F(CloudTest, WhateverARunBroughtIsThereForTheNextDeviceAlsoWhenSomebodyHasSomethingToSay) {
  Managers::Progression->Inventory->SetCutsceneAsWatched(
      *Assets::Current().Load<InventoryItemCutsceneUnlockerConfig>("SawMrsTrivetsWelcome"));
  Sync();
  Give("BeatIntroduction");
  for (bool isGreeted : {false, true}) {
    SCOPED_TRACE(isGreeted);
    if (isGreeted) Give("HasFallen");
    remote = cloud->Files["progress"].Data;
    Managers::Run->IsLeavingRun = true;
    World::Current().LoadScene("Hub");
    do {
      Run(0.5);
      if (auto goOn = Managers::PlayerInputs->OnSubmitCallback) goOn();
    } while (IsCutsceneRunning());
    Run(1);
    EXPECT_FALSE(IsUntouched());
    EXPECT_FALSE(Managers::Run->IsLeavingRun);
    Managers::GlobalUi->ForgetPopups();
  }
  EXPECT_EQ(Has("SawMrsTrivetComfort"), 1);
}

TEST_F(CloudTest, TheOwnCopyIsReplacedAndOneThatDoesNotComeIsSpared) {
  Sync();
  remote = cloud->Files["progress"].Data;
  Earn(1);
  cloud->Answers = false;
  Sync();
  Run(11);
  EXPECT_TRUE(IsUntouched());
  cloud->LateAnswer();
  Saves().WriteDefaultSaveFile();
  EXPECT_TRUE(IsUntouched());

  cloud->Answers = true;
  Sync();
  EXPECT_FALSE(IsUntouched());
  EXPECT_FALSE(Question());

  PutIntoCloud(0.01);
  for (int i = 0; i < 50; ++i) Saves().SaveCurrentProgressionInLocal();  // the disk has a lot to do
  Saves().WriteDefaultSaveFile();
  EXPECT_EQ(cloud->Files["progress"].Data, remote) << "whoever is killed now would be behind his own copy";
  EXPECT_FALSE(IsUntouched());
  EXPECT_EQ(cloud->Files["progress"].Data, Content("progress"));
}

TEST_F(CloudTest, WhoeverHasAFullCloudIsNotAskedAboutHisOwnCopy) {
  Sync();
  cloud->Takes = false;
  for (int visit = 0; visit < 9; ++visit) Sync();
  EXPECT_FALSE(Question());
}

TEST_F(CloudTest, WhoeverHasPlayedOnElsewhereChooses) {
  PutIntoCloud(1000);
  Saves().BlockSaving(SaveBlock::Cutscene);
  Sync();
  EXPECT_FALSE(Question());  // no press would reach it
  Saves().AllowSaving(SaveBlock::Cutscene);
  Run(2);
  ASSERT_TRUE(Question());
  EXPECT_FALSE(Managers::GlobalUi->CloseCurrentScreen() && !Question());
  ASSERT_TRUE(Question());
  Question()->OnKeepRemote();
  Managers::GlobalUi->OpenSimplePopup("a gift for the save that goes");
  Run(0.1);
  EXPECT_FALSE(Managers::GlobalUi->IsPopupOpen());
  EXPECT_FALSE(Saves().HasInitializedProgressionObjects);  // what was played here can't be written over it
  Run(2);
  EXPECT_EQ(Owned(), 50);
  EXPECT_GE(Saves().PlayTime(), Duration::OfSeconds(1000));
  EXPECT_LT(Saves().PlayTime(), Duration::OfSeconds(1010));

  PutIntoCloud(2000);
  Earn(1);
  Sync();
  ASSERT_TRUE(Question());
  Saves().WriteDefaultSaveFile();  // as the title does, while he thinks about it
  EXPECT_TRUE(IsUntouched());
  Question()->OnKeepLocal();
  Run(1);
  EXPECT_FALSE(IsUntouched());
  EXPECT_EQ(Owned(), 51);
}

// However long both were played.
TEST_F(CloudTest, AnotherHistoryIsNeverReplacedUnasked) {
  PutIntoCloud(0.01);
  Sync();
  ASSERT_TRUE(Question());
  EXPECT_TRUE(IsUntouched());
  Question()->OnKeepLocal();
  Run(1);
  EXPECT_FALSE(IsUntouched());
  Managers::GlobalUi->CloseAllPopups();
  Run(1);
  Sync();
  EXPECT_FALSE(Question());
}

TEST_F(CloudTest, WhoeverIsAskedIsAskedOnce) {
  PutIntoCloud(1000);
  cloud->Answers = false;
  Sync();
  Sync();
  cloud->LateAnswer();
  Run(2);
  EXPECT_EQ(Questions().size(), 1u);
}

TEST_F(CloudTest, ADamagedCopyThatIsAheadMakesRoomForAGoodOne) {
  remote.resize(remote.size() / 2);
  PutIntoCloud(1000);
  Sync();
  EXPECT_FALSE(Question());
  EXPECT_FALSE(IsUntouched());
  EXPECT_EQ(cloud->Files["progress-unreadable"].Data, remote);
}

TEST_F(CloudTest, ASaveOfANewerGameFromTheCloudIsNeverWrittenOver) {
  remote = BytesOf("99.0.0", 1, 2, 3);
  Put("run", {1, 2, 3});
  PutIntoCloud(1000);
  Sync();
  ASSERT_TRUE(Question());
  Question()->OnKeepRemote();
  Run(3);
  EXPECT_FALSE(Saves().FullSave);
  EXPECT_EQ(Managers::GlobalUi->CurrentScreenName(), "Popup - SaveIsNewer") << "there is no other way on";
  Saves().WriteDefaultSaveFile();
  EXPECT_TRUE(IsUntouched());
  EXPECT_TRUE(fs::exists(FileNamed("run")));  // the player may still go back to the save that it belongs to
}

TEST_F(SaveManagerTest, WithoutABackupNothingChanges) {
  Start();
  Earn(4);
  Saves().StartRoutine(Saves().UseBackupSaveFile({}));
  Run(2);
  EXPECT_EQ(Owned(), 4);
  Earn(1);
  Quit();
  Start();
  EXPECT_EQ(Owned(), 5);
}

// Whenever the phone runs out of power.
TEST_F(SaveManagerTest, WhoeverPaysForARunHasEitherThatOrHisTicket) {
  Start();
  for (const char* scene : {"SawMrsTrivetsWelcome", "SawMrLintsMap", "SawMrLintWrite"})
    Managers::Progression->Inventory->SetCutsceneAsWatched(
        *Assets::Current().Load<InventoryItemCutsceneUnlockerConfig>(scene));
  Give("BeatIntroduction");
  World::Current().LoadScene("Hub");
  Run(3);
  auto copy = [this](const char* moment) {
    Saves().FinishWriting();
    fs::copy(saves, folder / moment);
  };
  Managers::GlobalUi->ForgetPopups();  // today's gift: nobody goes anywhere while he reads
  Earn(7);                             // and nothing has saved that since
  ASSERT_TRUE(Managers::Progression->DailyMode->StartDailyRun(1));
  Run(0.5);
  app->GoToBackground();
  app->ComeBack();
  copy("gate");
  for (int i = 0; i < 200 && World::Current().CurrentScene() == "Hub"; ++i) Run(0.1);
  copy("map");
  Quit();

  for (const char* moment : {"gate", "map"}) {
    SCOPED_TRACE(moment);
    Start("{}", moment);
    bool hasRun = Managers::Run->CurrentRunState() == CurrentRunState::InRun;
    EXPECT_EQ(hasRun, std::string(moment) == "map");
    EXPECT_EQ(Has("ErrandTicket"), hasRun ? 1 : 2);
    EXPECT_EQ(Owned(), 7);
    Run(3);
    EXPECT_EQ(CurrentRoomController() != nullptr, hasRun);
    Quit();
  }
}

struct RunInProgressTest : SaveManagerTest {
  RunInProgressTest() {
    Start();
    auto& assets = Assets::Current();
    RunComponentsConfig components(assets.Load<RunBlueprintConfig>("ShortWay"),
                                   assets.Load<RunSpecificConfig>("IntroductionRun"),
                                   assets.Load<ARunBiomesPoolConfig>("CellarsOnly"));
    run.emplace();
    run->RunSetup = std::make_shared<RunSetupController>(components, std::vector<RunModifierType>(), nullptr);
    Managers::Floor->FloorGenerator = &floor;
    Saves().SaveOngoingRunState();
  }
  float SavedHealth() {
    auto saved = Saves().GetOngoingRunData();
    return saved ? *saved->PlayerAttributes.CurrentAmounts.Find(AttributeTypeBaseEnum::Hp) : -1;
  }
  static float Health() { return CurrentPlayerFighter()->Attributes.GetCurrentAmount(AttributeType::Hp); }
  static void Hurt() { CurrentPlayerFighter()->Attributes.UpdateCurrentAmount(AttributeType::Hp, -5); }
  void Pause() {
    app->GoToBackground();
    app->ComeBack();
  }

  TestFloor floor;
  std::optional<TestRun> run;
};

TEST_F(RunInProgressTest, APauseKeepsTheDamageOfTheFightButNotWhatComesAfterIt) {
  Hurt();
  Pause();
  float health = Health();
  EXPECT_EQ(SavedHealth(), health);
  floor.Fight->Reach(RoomStage::Cleared);
  Hurt();
  Pause();
  EXPECT_EQ(SavedHealth(), health);
}

TEST_F(RunInProgressTest, ARunOfASaveThatWasGivenUpDoesNotComeBack) {
  Saves().WriteDefaultSaveFile();
  Saves().FinishWriting();
  Put("progress-backup-4.3.0", Content("progress"));
  Saves().StartRoutine(Saves().UseBackupSaveFile({}));
  Run(0.1);
  Saves().SaveOngoingRunState();  // the last enemy falls while the screen fades
  Pause();
  EXPECT_EQ(Saves().GetOngoingRunData(), nullptr);
}

TEST_F(RunInProgressTest, AFinishedRunIsGoneOnceItsResultIsSaved) {
  ++Managers::Progression->ProgressionState->AttemptedRunsCount;
  Earn(9);
  EXPECT_TRUE(Saves().SaveFinishedRun());
  Pause();
  EXPECT_EQ(Saves().GetOngoingRunData(), nullptr);
  run.reset();
  Quit();
  Start();
  EXPECT_EQ(Owned(), 9);
  EXPECT_EQ(Count("run"), 0);
}

TEST_F(RunInProgressTest, AnUnreadableRunIsNone) {
  Saves().FinishWriting();
  auto damaged = Content("run");
  damaged.resize(damaged.size() / 2);
  Put("run", damaged);
  EXPECT_EQ(Saves().GetOngoingRunData(), nullptr);
  EXPECT_TRUE(HasLogged("Couldn't read on going run data, ignoring it."));
  Saves().SetOngoingRunAside();
  Saves().FinishWriting();
  EXPECT_EQ(Count("run-unreadable-"), 1);
  EXPECT_FALSE(fs::exists(FileNamed("run")));
}

}  // namespace
}  // namespace game
