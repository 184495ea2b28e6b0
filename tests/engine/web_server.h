#pragma once

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <string>
#include <thread>

// A page of the web on this machine. It answers each request with the same text.
class WebServer {
 public:
  explicit WebServer(std::string answer) : _socket(socket(AF_INET, SOCK_STREAM, 0)) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    bind(_socket, reinterpret_cast<sockaddr*>(&address), sizeof address);
    listen(_socket, 8);
    socklen_t length = sizeof address;
    getsockname(_socket, reinterpret_cast<sockaddr*>(&address), &length);
    Url = "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port)) + "/";
    _thread = std::thread([this, answer] {
      for (int client; (client = accept(_socket, nullptr, nullptr)) >= 0; close(client)) {
        Asked += Receive(client);
        send(client, answer.data(), answer.size(), MSG_NOSIGNAL);
      }
    });
  }
  ~WebServer() {
    shutdown(_socket, SHUT_RDWR);
    _thread.join();
    close(_socket);
  }
  std::string Url, Asked;

 private:
  int _socket;
  std::thread _thread;

  static std::string Receive(int client) {
    std::string request;
    for (char bytes[4096]; !IsWhole(request);) {
      ssize_t count = recv(client, bytes, sizeof bytes, 0);
      if (count <= 0) break;
      request.append(bytes, count);
    }
    return request;
  }
  static bool IsWhole(const std::string& request) {
    constexpr std::string_view End = "\r\n\r\n", Length = "Content-Length: ";
    size_t end = request.find(End), length = request.find(Length);
    if (end == request.npos) return false;
    size_t body = length < end ? std::strtoul(request.c_str() + length + Length.size(), nullptr, 10) : 0;
    return request.size() >= end + End.size() + body;
  }
};
