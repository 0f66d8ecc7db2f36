#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/base/datetime.h"
#include "engine/base/error.h"
#include "engine/base/event.h"
#include "engine/base/json.h"
#include "engine/base/task.h"

namespace platform {

// The cloud services that the game uses: sign-in, realtime databases, analytics, crash reports and push messages.
class ICloud {
public:
    enum class Credential { CustomToken, PlayGames, Google, Apple };
    using Parameters = std::vector<std::pair<std::string, engine::Json>>;
    struct Message {
        std::string from, title, body;
        bool openedTheApp = false;
        std::vector<std::pair<std::string, std::string>> data;
    };

    virtual ~ICloud() = default;

    // 0 when the services can be used, otherwise the status that says why not.
    virtual engine::Task<int> checkDependencies() = 0;

    // The user's id in the cloud.
    virtual engine::Task<std::string> signIn(Credential kind, std::string token) = 0;
    virtual void signOut() = 0;
    virtual std::string userId() const = 0;  // empty when signed out
    // Fails when nobody is signed in.
    virtual engine::Task<std::string> idToken(bool refresh) = 0;

    // The JSON text at a path of the database at an address; none when there is nothing.
    virtual engine::Task<std::optional<std::string>> read(std::string database, std::string path) = 0;
    virtual engine::Task<void> write(std::string database, std::string path, engine::Json value) = 0;
    virtual engine::Task<void> remove(std::string database, std::string path) = 0;

    // Whether analytics and crash reports leave the device: those of testers mustn't count.
    virtual void setCollection(bool isOn) = 0;
    // How long the player may be away without beginning a new session of the analytics.
    virtual void setSessionTimeout(engine::TimeSpan time) = 0;
    virtual void logEvent(const std::string& name, const Parameters& parameters) = 0;
    virtual void setUserProperty(const std::string& name, const std::string& value) = 0;
    virtual void setAnalyticsUserId(const std::string& id) = 0;
    // What the player lets the services keep and use.
    struct Consent {
        bool analyticsStorage = false, adStorage = false, adUserData = false, adPersonalization = false;
    };
    virtual void setConsent(const Consent& consent) = 0;

    virtual void logCrashLine(const std::string& line) = 0;
    virtual void logCrashError(const engine::Error& error) = 0;
    virtual void setCrashKey(const std::string& key, const std::string& value) = 0;
    virtual void setCrashUserId(const std::string& id) = 0;

    virtual engine::Task<std::string> pushToken() = 0;
    engine::Event<const Message&> messageReceived;
};

// Keeps everything in a folder of this machine, which none of it leaves: databases as JSON files, one for each user's branch, and crash lines
// in "crash.log". Signing in always works, with an id made from the token. There are no push messages.
class DesktopCloud : public ICloud {
public:
    explicit DesktopCloud(std::string folder);
    ~DesktopCloud() override;

    engine::Task<int> checkDependencies() override;
    engine::Task<std::string> signIn(Credential kind, std::string token) override;
    void signOut() override { userId_.clear(); }
    std::string userId() const override { return userId_; }
    engine::Task<std::string> idToken(bool refresh) override;
    engine::Task<std::optional<std::string>> read(std::string database, std::string path) override;
    engine::Task<void> write(std::string database, std::string path, engine::Json value) override;
    engine::Task<void> remove(std::string database, std::string path) override;
    void setCollection(bool) override {}
    void setSessionTimeout(engine::TimeSpan) override {}
    void logEvent(const std::string&, const Parameters&) override {}
    void setUserProperty(const std::string&, const std::string&) override {}
    void setAnalyticsUserId(const std::string&) override {}
    void setConsent(const Consent&) override {}
    void logCrashLine(const std::string& line) override;
    void logCrashError(const engine::Error& error) override;
    void setCrashKey(const std::string& key, const std::string& value) override;
    void setCrashUserId(const std::string& id) override { setCrashKey("user", id); }
    engine::Task<std::string> pushToken() override;

private:
    struct Database;
    Database& open(const std::string& address);
    void appendCrashLine(std::string line);

    std::string folder_, userId_;
    std::mutex crashMutex_;  // crash lines come from any thread
    std::vector<std::unique_ptr<Database>> databases_;
};

}  // namespace platform
