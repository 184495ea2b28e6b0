#pragma once

#include <chrono>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/event.h"
#include "engine/single.h"

namespace engine {

struct HttpRequest {
  struct Part {  // of a form
    std::string Name, Text;
    std::string FileName;  // empty for a plain field
  };
  std::string Url;
  std::vector<Part> Form;  // with parts it is a POST, else a GET
  std::chrono::milliseconds TimeLimit{15000};
  size_t SizeLimit = 8 << 20;  // of the answer, in bytes
};

struct HttpAnswer {
  int Status = 0;     // 0 when there was no answer
  std::string Error;  // why there was none, or not a whole one
  std::vector<uint8_t> Body;

  bool IsOk() const { return Error.empty() && Status >= 200 && Status < 300; }
};

// Asks the web without making the game wait. Answers come at the start of a later frame; an answer whose
// listener is gone is dropped, and so are all that are open when the game ends.
class Http : public Object, public Single<Http> {
 public:
  Http();
  ~Http() override;

  void Send(HttpRequest request, Handler<const HttpAnswer&> onAnswer);
  size_t OpenRequests() const { return _open.size(); }

 private:
  struct Transfer;
  void* _curl;
  std::vector<std::unique_ptr<Transfer>> _open;

  void Step();
};

}  // namespace engine
