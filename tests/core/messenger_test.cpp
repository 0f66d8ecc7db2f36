#include "core/api/messenger.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/api/key_value.h"
#include "core/api/logging.h"
#include "engine/base/session.h"

namespace Kestrova {
namespace {

using testing::ElementsAre;

struct BellMessage : Messaging::Message {
    int volume = 1;
};
struct LoudBellMessage final : BellMessage {};

struct Recorder final : Logging::ILogger {
    bool IsEnabled(Logging::LogLevel level) const override { return level >= Logging::LogLevel::Information; }
    void Write(Logging::LogEntry entry) override { lines.push_back(entry.Text); }
    std::vector<std::string> lines;
};

TEST(Messenger, ReachesThoseWhoRegisteredForTheType) {
    engine::Session session;
    Recorder logger;
    const auto messenger = Messaging::Messenger::Create(logger);
    std::vector<std::string> heard;
    const auto failing =
        messenger->Register<BellMessage>([](const BellMessage&) { throw engine::Error("deaf"); });
    auto bell = messenger->Register<BellMessage>([&](const BellMessage&) { heard.push_back("bell"); });
    const auto loud = Messaging::Messenger::Default().Register<LoudBellMessage>(
        [&](const LoudBellMessage& message) { heard.push_back("loud " + std::to_string(message.volume)); });

    messenger->Send(BellMessage());
    messenger->Send(LoudBellMessage());
    bell.reset();
    messenger->Send(BellMessage());
    EXPECT_THAT(heard, ElementsAre("bell", "loud 1"));
    EXPECT_THAT(logger.lines, ElementsAre("BellMessage failed", "BellMessage failed"));
}

TEST(KeyValueStorage, ReadsTypedValues) {
    KeyValue::DictionaryKeyValueStorage storage;
    storage.AddKeyValueRange({"a", " 12 ", "a", "2", "", "on", "True", "half", "0.5", "cut"});
    EXPECT_EQ(storage.GetInt("a"), 12);
    EXPECT_EQ(storage.GetBool("on"), true);
    EXPECT_EQ(storage.GetFloat("half"), 0.5f);
    EXPECT_EQ(storage.GetLong("half", 7), 7);
    EXPECT_FALSE(storage.HasValue("cut"));
    EXPECT_THROW(storage.GetRequiredString("A"), engine::Error);
    storage.SetValue("a", {});
    storage.SetLong("b", -5);
    EXPECT_EQ(storage.GetString("a", "none") + storage.GetString("b"), "none-5");
}

}  // namespace
}  // namespace Kestrova
