#include "engine/http.h"

#include <curl/curl.h>

#include <algorithm>

#include "engine/world.h"

namespace engine {

struct Http::Transfer {
  HttpRequest request;
  Handler<const HttpAnswer&> onAnswer;
  HttpAnswer answer;
  std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> handle{curl_easy_init(), &curl_easy_cleanup};
  std::unique_ptr<curl_mime, decltype(&curl_mime_free)> form{nullptr, &curl_mime_free};

  static size_t Receive(const uint8_t* data, size_t, size_t count, Transfer* transfer) {
    auto& body = transfer->answer.Body;
    if (body.size() + count > transfer->request.SizeLimit) return 0;  // ends the transfer
    body.insert(body.end(), data, data + count);
    return count;
  }

  void Prepare() {
    CURL* curl = handle.get();
    curl_easy_setopt(curl, CURLOPT_URL, request.Url.c_str());
    curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(curl, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(curl, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(curl, CURLOPT_MAXREDIRS, 5L);
    curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(curl, CURLOPT_TIMEOUT_MS, static_cast<long>(request.TimeLimit.count()));
    curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, &Receive);
    curl_easy_setopt(curl, CURLOPT_WRITEDATA, this);
    if (request.Form.empty()) return;
    form.reset(curl_mime_init(curl));
    for (const auto& part : request.Form) {
      auto* field = curl_mime_addpart(form.get());
      curl_mime_name(field, part.Name.c_str());
      curl_mime_data(field, part.Text.data(), part.Text.size());
      if (part.FileName.empty()) continue;
      curl_mime_filename(field, part.FileName.c_str());
      curl_mime_type(field, "application/octet-stream");
    }
    curl_easy_setopt(curl, CURLOPT_MIMEPOST, form.get());
  }

  void Finish(CURLcode result) {
    long status = 0;
    curl_easy_getinfo(handle.get(), CURLINFO_RESPONSE_CODE, &status);
    answer.Status = static_cast<int>(status);
    if (result == CURLE_WRITE_ERROR)
      answer.Error = "the answer is too long";
    else if (result != CURLE_OK)
      answer.Error = curl_easy_strerror(result);
  }
};

Http::Http() : _curl(curl_multi_init()) { World::Current().At(FramePhase::Input) += {this, &Http::Step}; }

Http::~Http() {
  for (auto& transfer : _open) curl_multi_remove_handle(_curl, transfer->handle.get());
  _open.clear();
  curl_multi_cleanup(_curl);
}

void Http::Send(HttpRequest request, Handler<const HttpAnswer&> onAnswer) {
  auto& transfer = _open.emplace_back(new Transfer{std::move(request), std::move(onAnswer), {}});
  transfer->Prepare();
  curl_multi_add_handle(_curl, transfer->handle.get());
}

void Http::Step() {
  if (_open.empty()) return;
  int running = 0, left = 0;
  curl_multi_perform(_curl, &running);
  while (CURLMsg* message = curl_multi_info_read(_curl, &left)) {
    if (message->msg != CURLMSG_DONE) continue;
    CURL* handle = message->easy_handle;
    CURLcode result = message->data.result;
    auto done =
        std::find_if(_open.begin(), _open.end(), [&](auto& open) { return open->handle.get() == handle; });
    auto transfer = std::move(*done);
    _open.erase(done);
    transfer->Finish(result);
    curl_multi_remove_handle(_curl, handle);
    if (!transfer->onAnswer.IsDead())
      Guarded(nullptr, "an answer from the web", [&] { transfer->onAnswer(transfer->answer); });
  }
}

}  // namespace engine
