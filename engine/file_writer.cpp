#include "engine/file_writer.h"

#include <atomic>
#include <exception>
#include <utility>

namespace engine {

struct WriteTicket::Shared {
  std::atomic<WriteTicket::State> State = WriteTicket::State::Waiting;
};

bool WriteTicket::IsOver() const { return !_shared || _shared->State != State::Waiting; }
bool WriteTicket::HasSucceeded() const { return _shared && _shared->State == State::Succeeded; }

FileWriter::FileWriter() : _thread(&FileWriter::Work, this) {}

FileWriter::~FileWriter() {
  {
    std::lock_guard lock(_mutex);
    _isOver = true;
  }
  _changed.notify_all();
  _thread.join();
}

WriteTicket FileWriter::Write(Job job) {
  WriteTicket ticket;
  ticket._shared = std::make_shared<WriteTicket::Shared>();
  {
    std::lock_guard lock(_mutex);
    _jobs.push_back({std::move(job), ticket._shared});
  }
  _changed.notify_all();
  return ticket;
}

void FileWriter::Finish() {
  std::unique_lock lock(_mutex);
  _changed.wait(lock, [this] { return _jobs.empty(); });
}

FileError FileWriter::TakeError() {
  std::lock_guard lock(_mutex);
  if (_errors.empty()) return {};
  FileError error = std::move(_errors.front());
  _errors.pop_front();
  return error;
}

void FileWriter::Work() {
  std::unique_lock lock(_mutex);
  for (;;) {
    _changed.wait(lock, [this] { return _isOver || !_jobs.empty(); });
    if (_jobs.empty()) return;
    auto& [job, ticket] = _jobs.front();  // stays where it is while others are added behind it
    lock.unlock();
    FileError error;
    try {
      error = job();
    } catch (const std::exception& exception) {
      error = exception.what();
    }
    lock.lock();
    ticket->State = error.empty() ? WriteTicket::State::Succeeded : WriteTicket::State::Failed;
    if (!error.empty()) _errors.push_back(std::move(error));
    _jobs.pop_front();
    _changed.notify_all();
  }
}

}  // namespace engine
