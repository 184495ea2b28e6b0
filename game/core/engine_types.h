#pragma once

#include "engine/object.h"
#include "engine/routine.h"
#include "engine/vec.h"

// What the whole game speaks of all the time goes without its namespace.
namespace game {

using engine::Ref;
using engine::Routine;
using engine::Vec2;

}  // namespace game
