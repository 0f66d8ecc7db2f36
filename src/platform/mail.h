#pragma once

#include <string>

namespace platform {

struct Mail {
    std::string address, subject, body;
    std::string id;  // of the request that it belongs to, if any
};

// The device's way to write to somebody: the player reads the prepared message and sends it himself.
class IMail {
public:
    virtual ~IMail() = default;
    // A device on which nobody writes e-mail keeps the message as a file, and tells in which folder; else that is empty.
    virtual std::string compose(const Mail& mail) = 0;
};

// Hands messages to the desktop's mail program. Those for a host below ".invalid", which no mail reaches, become files
// below `folder`, beside the logs that came with the same request.
class DesktopMail final : public IMail {
public:
    explicit DesktopMail(std::string folder) : folder_(std::move(folder)) {}
    std::string compose(const Mail& mail) override;

private:
    std::string folder_;
};

}  // namespace platform
