/*
 * Covers the message bus and the values used around it. The messenger tests register callbacks or
 * a recipient object, send a base and a derived message, and compare what was heard with what was
 * logged; registrations are shared between messenger objects, while the log belongs to the
 * messenger that is called. The remaining tests check how messages print, how funnels are
 * identified and survive a trip through JSON, and how a key-value store reads typed values from
 * texts.
 */
#include "core/api/messenger.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/api/funnel_dto.h"
#include "core/api/key_value.h"
#include "core/api/logging.h"
#include "core/api/value_changed_message.h"
#include "engine/base/record.h"
#include "engine/base/session.h"

namespace Kestrova {
namespace {

using testing::ElementsAre;

struct BellMessage : Messaging::Message {
    int volume = 1;
};
// Derived only to show that delivery goes by the exact type: those who registered for the base
// don't hear this message.
struct LoudBellMessage final : BellMessage {};

struct LogLines final : Logging::ILogger {
    bool IsEnabled(Logging::LogLevel level) const override { return level >= Logging::LogLevel::Information; }
    void Write(Logging::LogEntry entry) override { lines.push_back(entry.Text); }
    std::vector<std::string> lines;
};

TEST(Messenger, ReachesThoseWhoRegisteredForTheType) {
    engine::Session session;
    LogLines logger;
    const auto messenger = Messaging::Messenger::Create(logger);
    std::vector<std::string> heard;
    // Registered first, so its throw also shows that a failing handler doesn't keep the next one
    // from being called. The returned handle is kept because resetting it ends the registration.
    const auto failing =
        messenger->Register<BellMessage>([](const BellMessage&) { throw engine::Error("deaf"); });
    auto bell = messenger->Register<BellMessage>([&](const BellMessage&) { heard.push_back("bell"); });
    // Registered through the default messenger, yet it hears what the other messenger sends.
    const auto loud = Messaging::Messenger::Default().Register<LoudBellMessage>(
        [&](const LoudBellMessage& message) { heard.push_back("loud " + std::to_string(message.volume)); });

    messenger->Send(BellMessage());
    messenger->Send(LoudBellMessage());
    // The second bell now reaches only the failing handler, which explains two log lines but a
    // single "bell".
    bell.reset();
    messenger->Send(BellMessage());
    EXPECT_THAT(heard, ElementsAre("bell", "loud 1"));
    EXPECT_THAT(logger.lines, ElementsAre("BellMessage failed", "BellMessage failed"));
}

// The two overloads add different amounts, so the sum tells which ran: 1 for a bell of volume 1,
// 100 for a loud one, 101 for one of each.
struct Screen final : engine::Referable {
    void Receive(const BellMessage& message) { heard += message.volume; }
    void Receive(const LoudBellMessage&) { heard += 100; }
    int heard = 0;
};

TEST(Messenger, KnowsItsRecipients) {
    engine::Session session;
    LogLines logger;
    const auto messenger = Messaging::Messenger::Create(logger);
    auto screen = std::make_unique<Screen>();
    messenger->Register<BellMessage>(*screen);
    messenger->Register<LoudBellMessage>(*screen);
    // A recipient can register once for a type, even across messenger objects. This attempt leaves
    // no line in the local logger; the next one, made on the messenger that owns it, does.
    EXPECT_THROW(Messaging::Messenger::Default().Register<BellMessage>(*screen), engine::Error)
        << "one bus for all";
    EXPECT_THROW(messenger->Register<BellMessage>(*screen), engine::Error);
    EXPECT_THAT(logger.lines,
                ElementsAre("The recipient Screen has already subscribed to message BellMessage"));
    messenger->Send(BellMessage());
    EXPECT_EQ(screen->heard, 1);

    // Removes one type only: the following bell adds nothing, while the loud bell still brings the
    // sum to 101.
    messenger->Unregister<BellMessage>(*screen);
    EXPECT_FALSE(messenger->IsRegistered<BellMessage>(*screen));
    EXPECT_TRUE(messenger->IsRegistered<LoudBellMessage>(*screen));
    messenger->Send(BellMessage());
    messenger->Send(LoudBellMessage());
    EXPECT_EQ(screen->heard, 101);
    // Registering again right after this must not fail as a duplicate, which shows that the old
    // entry is gone.
    messenger->UnregisterAll(*screen);
    messenger->Register<LoudBellMessage>(*screen);
    // The screen is destroyed while it is still registered, and the send after it must cope with
    // that.
    screen.reset();
    messenger->Send(LoudBellMessage());  // nobody is there
}

TEST(Messenger, TheDefaultMayHaveALog) {
    engine::Session session;
    LogLines logger;
    EXPECT_THROW(Messaging::Messenger::SetDefault(nullptr), engine::Error);
    Messaging::Messenger::SetDefault(Messaging::Messenger::Create(logger));
    const auto failing = Messaging::Messenger::Default().Register<BellMessage>(
        [](const BellMessage&) { throw engine::Error("deaf"); });
    // The static call goes to the messenger that was just made the default, so the failure lands
    // in its log.
    Messaging::Messenger::Send(BellMessage());
    EXPECT_THAT(logger.lines, ElementsAre("BellMessage failed"));
}

TEST(Messages, SayWhatTheyAre) {
    struct LevelMessage final : Messaging::ValueChangedMessage<int> {
        using ValueChangedMessage::ValueChangedMessage;
    };
    // The constructor takes the new value first and the old one second, but the text shows old ->
    // new.
    EXPECT_EQ(LevelMessage(5, 4).ToString(), "LevelMessage(4 -> 5)");
    // Messages don't share a default funnel; two fresh ones differ.
    EXPECT_NE(*BellMessage().Funnel(), *BellMessage().Funnel());
}

TEST(Funnel, IsKnownByItsId) {
    using Tracking::Funnel;
    engine::Session session;
    // One id in two spellings. Funnels made from either compare as the same Guid where a Guid is
    // parsed, while Id() returns the text unchanged.
    const std::string digits = "00112233445566778899aabbccddeeff",
                      hyphens = "00112233-4455-6677-8899-aabbccddeeff";
    EXPECT_EQ(Funnel().Id().size(), 32u);
    EXPECT_EQ(Funnel(digits), Funnel(*engine::Guid::parse(hyphens)));
    EXPECT_EQ(Funnel(hyphens).Id(), hyphens) << "as it was given";
    EXPECT_EQ(Funnel(hyphens).ToString("N"), digits);
    EXPECT_EQ(*Funnel::Null(), Funnel(std::string(32, '0')));
    // An id needn't be a Guid, but then it can't be written in a Guid format. An id of white space
    // alone is refused outright.
    EXPECT_THROW(Funnel("icon_clicked").ToString("D"), engine::Error);
    EXPECT_THROW(Funnel(" \n"), engine::Error);

    // Goes to a DTO, to JSON and back. Source is compared separately, so the check doesn't depend
    // on equality covering it.
    Funnel shop("shop");
    shop.Source = "lobby";
    shop.Type = "";
    const auto text = engine::toJson(Tracking::Serialization::ToDto(shop));
    const auto read =
        Tracking::Serialization::FromDto(engine::fromJson<Tracking::Serialization::FunnelDto>(text));
    EXPECT_EQ(*read, shop);
    EXPECT_EQ(read->Source, "lobby");
    EXPECT_THROW(Tracking::Serialization::FromDto({}), engine::Error);
}

TEST(KeyValueStorage, ReadsTypedValues) {
    KeyValue::DictionaryKeyValueStorage storage;
    // A flat list of keys and values, in which the first value of a repeated key wins: "a" is 12
    // and not 2. The fifth text is passed over alone, without a value, so the rest pair up as
    // on/True and half/0.5, and "cut" is left without a value and isn't stored.
    storage.AddKeyValueRange({"a", " 12 ", "a", "2", "", "on", "True", "half", "0.5", "cut"});
    EXPECT_EQ(storage.GetInt("a"), 12);
    EXPECT_EQ(storage.GetBool("on"), true);
    EXPECT_EQ(storage.GetFloat("half"), 0.5f);
    // "0.5" isn't a whole number, so the given default is returned instead of a rounded value.
    EXPECT_EQ(storage.GetLong("half", 7), 7);
    EXPECT_FALSE(storage.HasValue("cut"));
    // Keys are case-sensitive: "a" exists, "A" doesn't.
    EXPECT_THROW(storage.GetRequiredString("A"), engine::Error);
    // Setting an empty value makes the key count as missing, so the read below falls back to
    // "none".
    storage.SetValue("a", {});
    storage.SetLong("b", -5);
    EXPECT_EQ(storage.GetString("a", "none") + storage.GetString("b"), "none-5");
}

}  // namespace
}  // namespace Kestrova
