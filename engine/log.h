#pragma once

#include <exception>
#include <string>
#include <string_view>

#include "engine/event.h"

namespace engine {

enum class LogLevel { Info, Warning, Error };

struct LogEntry {
  LogLevel Level;
  std::string Text;
  std::string Context;  // the object it is about, or nothing
};

// What the game has to say to its developers. Whoever shows or keeps it listens to Written.
class Log {
 public:
  static void Info(std::string text, std::string context = "") { Write(LogLevel::Info, text, context); }
  static void Warning(std::string text, std::string context = "") { Write(LogLevel::Warning, text, context); }
  static void Error(std::string text, std::string context = "") { Write(LogLevel::Error, text, context); }

  static SafeAction<const LogEntry&> Written;

 private:
  static void Write(LogLevel level, std::string& text, std::string& context);
};

}  // namespace engine
