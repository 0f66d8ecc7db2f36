// A small HTTP server for tests. It answers by address: well, slowly, cut off, or from files of a folder. It
// prints its port and runs until its standard input closes.

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <iterator>
#include <optional>
#include <sstream>
#include <string>
#include <thread>

namespace {

// Set before the first connection thread starts and only read afterwards, so it needs no lock.
std::string folder;

// No value means that the file can't be opened; an empty file gives an empty string. answerFile
// needs the difference for its 404.
std::optional<std::string> contentOf(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    if (!file) return std::nullopt;
    return std::string(std::istreambuf_iterator<char>(file), {});
}

// One send may take only a part, so it goes on from there. When the client has gone, the rest is
// dropped.
void sendAll(int socket, const std::string& data) {
    std::size_t sent = 0;
    while (sent < data.size()) {
        const ssize_t count = ::send(socket, data.data() + sent, data.size() - sent, MSG_NOSIGNAL);
        if (count <= 0) return;
        sent += static_cast<std::size_t>(count);
    }
}

// The further headers must be empty or whole lines that each end with a line break, because the
// blank line before the body is completed right after them.
std::string answer(const std::string& status, const std::string& body, const std::string& headers = {}) {
    return "HTTP/1.1 " + status + "\r\nContent-Length: " + std::to_string(body.size()) +
           "\r\nConnection: close\r\n" + headers + "\r\n" + body;
}

// The name must match in its case and be followed by a colon and one space. The 4 counts the line
// break before the name and ": " after it. A header that isn't there gives an empty string.
std::string headerOf(const std::string& head, const std::string& name) {
    const std::size_t start = head.find("\r\n" + name + ": ");
    if (start == std::string::npos) return {};
    const std::size_t value = start + name.size() + 4;
    return head.substr(value, head.find("\r\n", value) - value);
}

// "/files/x" is the file "x"; the file "x.head" beside it has further headers, such as its entity tag.
std::string answerFile(const std::string& name, const std::string& head) {
    const std::optional<std::string> body = contentOf(folder + "/" + name);
    if (!body) return answer("404 Not Found", "no such file");
    const std::string headers = contentOf(folder + "/" + name + ".head").value_or("");
    // The line break in front lets a tag in the very first line of the headers be found, too.
    const std::string tag = headerOf("\r\n" + headers, "ETag");
    if (!tag.empty() && headerOf(head, "If-None-Match") == tag)
        return answer("304 Not Modified", "", headers);
    return answer("200 OK", *body, headers);
}

// Handles one request and returns; the caller closes the connection. Returning early leaves the
// client without an answer.
void serve(int socket) {
    std::string head;
    char buffer[16384];
    std::size_t end = std::string::npos;
    while ((end = head.find("\r\n\r\n")) == std::string::npos) {
        const ssize_t count = ::recv(socket, buffer, sizeof buffer, 0);
        if (count <= 0) return;
        head.append(buffer, static_cast<std::size_t>(count));
    }
    // The last read may have brought the beginning of the body along. The head keeps the line
    // break of its last header, where headerOf finds the end of the value.
    std::string body = head.substr(end + 4);
    head.resize(end + 2);
    const std::string length = headerOf(head, "Content-Length");
    // Without a Content-Length the text is empty and counts as 0, so nothing more is awaited.
    while (body.size() < std::strtoull(length.c_str(), nullptr, 10)) {
        const ssize_t count = ::recv(socket, buffer, sizeof buffer, 0);
        if (count <= 0) return;
        body.append(buffer, static_cast<std::size_t>(count));
    }

    std::istringstream line(head);
    std::string method, target;
    line >> method >> target;
    const std::string path = target.substr(0, target.find('?'));
    // For "/slow/250" this is 250; without digits after the prefix it is 0.
    const auto numberAfter = [&](const std::string& prefix) {
        return std::atoll(path.c_str() + prefix.size());
    };

    if (path == "/echo") {
        sendAll(socket,
                answer("200 OK", head + "\r\n" + body, "Content-Type: text/plain; charset=utf-8\r\n"));
    } else if (path.starts_with("/status/")) {
        sendAll(socket, answer(path.substr(8) + " Some Reason", "{}", "Content-Type: application/json\r\n"));
    } else if (path.starts_with("/slow/")) {
        std::this_thread::sleep_for(std::chrono::milliseconds(numberAfter("/slow/")));
        sendAll(socket, answer("200 OK", "late"));
    } else if (path == "/cut") {
        // Promises 1000 bytes and sends 9, so the client sees the connection end in the middle of
        // the body.
        sendAll(socket, "HTTP/1.1 200 OK\r\nContent-Length: 1000\r\n\r\nonly this");
    } else if (path == "/silent") {
        // Closes without a word.
    } else if (path.starts_with("/redirect/")) {
        // "/redirect/2" leads over 1 and 0 to "/echo", which makes three redirects.
        const long long left = numberAfter("/redirect/");
        sendAll(socket, answer("302 Found", "go on",
                               "Location: " + (left > 0 ? "/redirect/" + std::to_string(left - 1) : "/echo") +
                                   "\r\n"));
    } else if (path.starts_with("/bytes/")) {
        sendAll(socket, answer("200 OK", std::string(static_cast<std::size_t>(numberAfter("/bytes/")), 'x')));
    } else if (path == "/endless") {
        // With no length given, the body lasts until the connection closes: after 100,000 pieces
        // of 64 KiB, or sooner when the client hangs up.
        sendAll(socket, "HTTP/1.1 200 OK\r\nConnection: close\r\n\r\n");
        const std::string piece(65536, 'x');
        for (int i = 0; i < 100'000 && ::send(socket, piece.data(), piece.size(), MSG_NOSIGNAL) > 0; ++i) {
        }
    } else if (path.starts_with("/files/")) {
        sendAll(socket, answerFile(path.substr(7), head));
    } else {
        sendAll(socket, answer("404 Not Found", "nothing here"));
    }
}

}  // namespace

int main(int count, char** arguments) {
    std::signal(SIGPIPE, SIG_IGN);
    if (count > 1) folder = arguments[1];
    const int listener = ::socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    // The port stays 0, so the system picks a free one, and getsockname reads it back.
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    if (::bind(listener, reinterpret_cast<sockaddr*>(&address), size) != 0 || ::listen(listener, 64) != 0 ||
        ::getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size) != 0) {
        std::perror("http server");
        return 1;
    }
    std::printf("%d\n", ntohs(address.sin_port));
    // Output into a pipe is buffered; without the flush the parent would go on waiting for the
    // port.
    std::fflush(stdout);
    // The read ends when the parent closes its end of the pipe or dies. The exit doesn't wait for
    // connections that are still being served.
    std::thread([] {
        char byte;
        while (::read(0, &byte, 1) > 0) {
        }
        std::_Exit(0);
    }).detach();
    while (true) {
        const int socket = ::accept(listener, nullptr, nullptr);
        if (socket < 0) continue;
        // A thread for each connection, so that a slow answer doesn't hold up the others.
        std::thread([socket] {
            serve(socket);
            ::shutdown(socket, SHUT_WR);
            // Reads until the client closes: closing a socket with unread data can reset the
            // connection and lose the answer on its way.
            char rest[4096];
            while (::recv(socket, rest, sizeof rest, 0) > 0) {
            }
            ::close(socket);
        }).detach();
    }
}
