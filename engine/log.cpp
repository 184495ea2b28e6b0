#include "engine/log.h"

#include <cstdio>

namespace engine {

SafeAction<const LogEntry&> Log::Written;

void Log::Write(LogLevel level, std::string& text, std::string& context) {
  static const char* const Names[] = {"info", "warning", "error"};
  std::fprintf(stderr, "%s: %s%s%s\n", Names[static_cast<int>(level)], context.c_str(),
               context.empty() ? "" : ": ", text.c_str());
  Written.Invoke({level, std::move(text), std::move(context)});
}

}  // namespace engine
