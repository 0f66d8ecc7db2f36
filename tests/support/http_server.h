#pragma once

#include <string>

// A server process on loopback that lives as long as this object; http_server_main.cpp lists its addresses.
class HttpServer {
public:
    // "/files/..." answers from the folder.
    explicit HttpServer(const std::string& folder = {});
    HttpServer(const HttpServer&) = delete;
    ~HttpServer();

    std::string address(const std::string& path) const {
        return "http://127.0.0.1:" + std::to_string(port_) + path;
    }

private:
    int process_ = 0, input_ = -1, port_ = 0;
};
