// Where the game meets the disk and the web: nothing there may be trusted to be whole, and nothing may stop
// the game.
#include <gtest/gtest.h>
#include <unistd.h>

#include <csignal>
#include <fstream>
#include <nlohmann/json.hpp>
#include <sstream>

#include "engine/crash_log.h"
#include "engine/http.h"
#include "engine/log.h"
#include "engine/settings_store.h"
#include "engine/world.h"
#include "tests/engine/web_server.h"

using namespace engine;

namespace {

// Gives each test a folder of its own on disk. The member folder is initialised before the
// constructor body runs, so it can already be used there although it is declared last.
class OutsideTest : public testing::Test {
 protected:
  OutsideTest() { std::filesystem::create_directory(folder); }
  ~OutsideTest() override { std::filesystem::remove_all(folder); }

  static std::string Read(const std::filesystem::path& file) {
    std::stringstream text;
    text << std::ifstream(file).rdbuf();
    return text.str();
  }

  std::filesystem::path folder = std::filesystem::temp_directory_path() / "outside";
};

TEST_F(OutsideTest, SettingsLastAndSurviveNonsense) {
  auto file = folder / "settings.json";
  {
    SettingsStore store(file);
    store.Set("fps", 60);
    store.Set("music-volume", 0.5f);
    // The byte 0xff cannot occur in UTF-8. Such a text must not keep the other settings from being
    // saved.
    store.Set("locale-selected", "fr\xff");
    store.Set("gone", 1);
    store.Delete("gone");
  }
  SettingsStore again(file);
  EXPECT_EQ(again.GetInt("fps"), 60);
  EXPECT_EQ(again.GetFloat("music-volume"), 0.5f);
  EXPECT_FALSE(again.Has("gone"));
  EXPECT_EQ(again.GetInt("music-volume", 7), 7);  // of another kind
  EXPECT_EQ(again.GetText("missing", "en"), "en");

  // The JSON breaks off inside the object, so the store starts empty and GetInt returns its
  // fallback, 30. The damaged text is kept beside the file under ".broken".
  std::ofstream(file) << "{\"fps\": 6";
  SettingsStore broken(file);
  EXPECT_EQ(broken.GetInt("fps", 30), 30);
  broken.Set("fps", 90);
  // The store named broken is still alive here, so Set has to reach the disk at once and not wait
  // for the destructor.
  EXPECT_EQ(SettingsStore(file).GetInt("fps"), 90);
  EXPECT_EQ(Read(file.string() + ".broken"), "{\"fps\": 6");
}

TEST_F(OutsideTest, TheCrashLogTellsWhatWasGoingOn) {
  auto file = folder / "crash.log";
  CrashLog::Open(file);
  CrashLog::SetKey("Current scene", "Hub");
  CrashLog::Note("a door opened");
  Log::Error("it broke", "door");
  CrashLog::Close();
  auto report = nlohmann::json::parse(Read(file));
  EXPECT_EQ(report["error"], "it broke");
  EXPECT_EQ(report["keys"]["Current scene"], "Hub");
  EXPECT_EQ(report["lines"].back(), "a door opened");

  // The block runs in a child process, so the abort ends that one and the test goes on to read
  // what the child left in the file.
  EXPECT_EXIT(
      {
        CrashLog::Open(file);
        std::raise(SIGABRT);
      },
      testing::KilledBySignal(SIGABRT), "");
  std::string last = Read(file);
  // The search begins at the first line break, so the words must stand after the first line.
  // Without a line break it finds nothing and the check fails.
  EXPECT_NE(last.find("ended by a signal", last.find('\n')), std::string::npos);
}

struct Listener : Object {
  HttpAnswer Answer;
  int Count = 0;
  void Hear(const HttpAnswer& answer) {
    Answer = answer;
    ++Count;
  }
};

TEST_F(OutsideTest, TheWebAnswersLaterOrNotAtAll) {
  World world;
  Http http;
  Listener listener;
  auto ask = [&](HttpRequest request) {
    http.Send(std::move(request), {&listener, &Listener::Hear});
    // An answer arrives during some later frame, so frames run until Count moves. This would loop
    // forever if a failed request did not tell its listener too.
    for (int heard = listener.Count; listener.Count == heard; usleep(1000)) world.Frame(0.01);
    return listener.Answer;
  };

  WebServer server("HTTP/1.1 200 OK\r\nContent-Length: 5\r\nConnection: close\r\n\r\nhello");
  auto answer = ask({.Url = server.Url, .Form = {{"content", "help", ""}, {"file", "bytes", "save.udf"}}});
  EXPECT_TRUE(answer.IsOk()) << answer.Error;
  EXPECT_EQ(std::string(answer.Body.begin(), answer.Body.end()), "hello");
  EXPECT_TRUE(server.Asked.starts_with("POST /"));

  // The body "hello" has five bytes, one more than the limit.
  EXPECT_EQ(ask({.Url = server.Url, .Form = {}, .SizeLimit = 4}).Error, "the answer is too long");
  EXPECT_FALSE(ask({.Url = "file:///etc/hostname", .Form = {}}).IsOk());

  WebServer silent("");
  auto request = HttpRequest{.Url = silent.Url, .Form = {}, .TimeLimit = std::chrono::milliseconds(50)};
  EXPECT_FALSE(ask(request).IsOk());
  {
    // This listener dies before its answer can arrive. The frames that follow must finish the
    // request without calling it.
    Listener gone;
    http.Send(request, {&gone, &Listener::Hear});
  }
  while (http.OpenRequests()) world.Frame(0.01);
}

}  // namespace
