/*
 * Loads a scene without a window, adds torches and mites, lets it run and saves one picture, while
 * log entries go to standard error. All four arguments are needed, in this order: two content
 * folders, the picture and the scene.
 */
#include <SDL2/SDL.h>
#include "engine/assets.h"
#include "engine/drawing/camera.h"
#include "engine/drawing/drawing.h"
#include "engine/drawing/screen.h"
#include "engine/log.h"
#include "engine/tiles/room_map.h"
using namespace engine;
struct L : Object { void On(const LogEntry& e) { fprintf(stderr, "%s %s\n", e.Text.c_str(), e.Context.c_str()); } };
int main(int, char** a) {
  // Connected before the folders are added, so that entries written while loading show up too.
  L l; Log::Written += {&l, &L::On};
  Assets assets; assets.AddFolder(a[1]); assets.AddFolder(a[2]);
  World world;
  Screen screen({.HasWindow = false, .Width = 1280, .Height = 720});
  Drawing drawing;
  world.LoadScene(a[4]);
  world.Frame(0);
  auto map = assets.Load<RoomMap>("Hall");
  for (auto& p : map->MarkersNamed("torch")) world.Instantiate(*assets.Load<SceneObject>("Torch"), p);
  for (Vec2 p : {Vec2{10, 9.2f}, Vec2{16.5f, 6}, Vec2{12, 3.4f}, Vec2{6, 9}, Vec2{19, 7.5f}}) world.Instantiate(*assets.Load<SceneObject>("Mite"), p);
  // 90 frames of 0.016 seconds are 1.44 seconds of game before the picture is taken.
  for (int i = 0; i < 90; ++i) world.Frame(0.016);
  screen.SavePicture(a[3]);
}
