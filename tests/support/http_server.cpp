/*
 * Runs the server program as a child with pipes as its standard input and output: the port comes
 * back through one, and closing the other ends it.
 */
#include "support/http_server.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <stdexcept>

HttpServer::HttpServer(const std::string& folder) {
    int input[2], output[2];
    // Close-on-exec keeps the child from inheriting the writing end of its own input; otherwise
    // that input would never end, and the destructor would wait forever.
    if (::pipe2(input, O_CLOEXEC) != 0 || ::pipe2(output, O_CLOEXEC) != 0)
        throw std::runtime_error("no pipe");
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, input[0], 0);
    posix_spawn_file_actions_adddup2(&actions, output[1], 1);
    std::string program = TEST_HTTP_SERVER, argument = folder;
    char* arguments[] = {program.data(), argument.data(), nullptr};
    const int failure = ::posix_spawn(&process_, program.c_str(), &actions, nullptr, arguments, environ);
    posix_spawn_file_actions_destroy(&actions);
    ::close(input[0]);
    ::close(output[1]);
    input_ = input[1];
    char text[16] = {};
    // Waits for the port, which is printed once the server listens.
    if (failure == 0 && ::read(output[0], text, sizeof text - 1) > 0) port_ = std::atoi(text);
    ::close(output[0]);
    if (port_ == 0) throw std::runtime_error("The test's HTTP server doesn't start.");
}

HttpServer::~HttpServer() {
    ::close(input_);
    ::waitpid(process_, nullptr, 0);
}
