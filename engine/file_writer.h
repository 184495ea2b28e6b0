#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <thread>

#include "engine/files.h"

namespace engine {

// How far something has come that was given to a FileWriter. One that was never given is over, and failed.
class WriteTicket {
 public:
  bool IsOver() const;
  bool HasSucceeded() const;

 private:
  friend class FileWriter;
  enum class State { Waiting, Succeeded, Failed };
  struct Shared;
  std::shared_ptr<Shared> _shared;
};

// A disk needs up to a tenth of a second to keep something for good. This does it on a thread of its own, one
// job after another in the order in which they are given.
class FileWriter {
 public:
  using Job = std::function<FileError()>;

  FileWriter();
  ~FileWriter();  // finishes

  WriteTicket Write(Job job);
  void Finish();          // waits until nothing is left to do
  FileError TakeError();  // the oldest that nobody has taken yet; empty when there is none

 private:
  struct Entry {
    Job Do;
    std::shared_ptr<WriteTicket::Shared> Ticket;
  };
  std::mutex _mutex;
  std::condition_variable _changed;
  std::deque<Entry> _jobs;  // the first one is under way
  std::deque<FileError> _errors;
  bool _isOver = false;
  std::thread _thread;

  void Work();
};

}  // namespace engine
