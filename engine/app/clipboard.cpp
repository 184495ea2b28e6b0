#include "engine/app/clipboard.h"

#include <SDL2/SDL.h>

#include "engine/log.h"

namespace engine::Clipboard {

void Copy(const std::string& text) {
  if (SDL_SetClipboardText(text.c_str()) != 0)
    Log::Warning(std::string("nothing was copied: ") + SDL_GetError());
}

}  // namespace engine::Clipboard
