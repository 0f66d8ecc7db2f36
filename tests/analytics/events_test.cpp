/*
 * Checks how analytics events are built and written out, how a provider queues and filters them,
 * and at which numbers the milestone helpers send something. A builder collects parameters and
 * hands the finished event to a logger once. Listener is such a logger and keeps the event's text;
 * TestProvider sits behind the real provider base and sees only what passes its queue and lists.
 * The milestone helpers are given plain numbers and write to a Listener, so their tests compare
 * whole lists, including the order.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "analytics/api/analytics_provider.h"
#include "analytics/api/milestone_events.h"
#include "core/api/key_value.h"
#include "engine/base/async.h"
#include "support/log_recorder.h"

namespace Kestrova::Analytics {
namespace {

using engine::DateTime;
using engine::Error;
using engine::TimeSpan;
using testing::ElementsAre;
using testing::IsEmpty;

using Heard = std::vector<std::string>;

struct Listener final : IAnalyticsEventLogger {
    // Kept as text at once, so nothing here depends on how long the event lives.
    void LogEvent(const AnalyticsEvent& event) override { heard.push_back(event.ToString()); }
    Heard Take() { return std::exchange(heard, {}); }
    Heard heard;
};

struct AnalyticsEventTest : testing::Test {
    engine::Session session;
    Listener listener;
};

TEST_F(AnalyticsEventTest, CarriesWhatIsThere) {
    // Empty text is kept, but an absent value is left out, and so are the minimum date and the
    // Unix epoch. Durations become whole seconds cut towards zero: 90.9 gives 90 and -1.5 gives
    // -1. A repeated name doesn't replace the earlier one, so number appears twice.
    GetEventBuilder(&listener, "all")
        .AddParameter("text", "")
        .AddParameter("no_text", std::optional<std::string>())
        .AddParameter("flag", true)
        .AddParameter("number", 7)
        .AddParameter("half", 0.5f)
        .AddParameter("third", 1.0 / 3)
        .AddParameter("big", 1e20)
        .AddParameter("price", *engine::Decimal::parse("4.99"))
        .AddParameter("lasted", TimeSpan::fromSeconds(90.9))
        .AddParameter("before", TimeSpan::fromSeconds(-1.5))
        .AddParameter("never", DateTime::min())
        .AddParameter("epoch", DateTime::fromUnixSeconds(0))
        .AddParameter("first", DateTime::fromUnixSeconds(1))
        .AddParameter("number", 8)
        .Send();
    EXPECT_THAT(listener.heard,
                ElementsAre("all [text=, flag=True, number=7, half=0.5, third=0.333333333333333, big=1E+20, "
                            "price=4.99, lasted=90, before=-1, first=1, number=8]"));
}

TEST_F(AnalyticsEventTest, IsSentOnceWhateverCopyIsUsed) {
    AnalyticsEventBuilder event = GetEventBuilder(&listener, "once");
    // The returned builder shares its event with the first one. Sending through either closes
    // both, which is why the copy can neither send nor add afterwards.
    AnalyticsEventBuilder copy = event.AddParameter("a", 1);
    event.Send();
    EXPECT_THROW(copy.Send(), Error);
    EXPECT_THROW(copy.AddParameter("b", 2), Error);
    // An absent value adds nothing, so it isn't refused even after sending.
    EXPECT_NO_THROW(copy.AddParameter("b", std::optional<int>()));
    EXPECT_THAT(listener.heard, ElementsAre("once [a=1]"));
}

struct TestProvider final : InitializableAnalyticsProvider {
    using InitializableAnalyticsProvider::InitializableAnalyticsProvider;
    // Initialization lasts until the test completes ready, which gives it control over how long
    // events are queued.
    engine::Task<void> Initialize(engine::CancelToken) override { return ready.task(); }
    void OnLogEventInitialized(const AnalyticsEvent& event, bool isConversion) override {
        // Thrown before anything is recorded, so a failed event leaves its trace only in the
        // provider's log.
        if (event.Name == "bad") throw Error("can't be sent");
        // The exclamation mark shows that the provider took the event for a conversion.
        heard.push_back(event.Name + (isConversion ? "!" : ""));
    }
    void OnSetUserProperty(const std::string& name, const AnalyticsEventParameter::Value& value) override {
        if (name == "bad") throw Error("can't be set");
        heard.push_back(AnalyticsEventParameter(name, value).Name() + "=" +
                        AnalyticsEventParameter(name, value).ToString());
    }
    void OnResetUserProperty(const std::string& name) override { heard.push_back("no " + name); }

    engine::CompletionSource<void> ready;
    Heard heard;
};

struct AnalyticsProviderTest : testing::Test {
    engine::Session session;
    Testing::LogRecorder log;
};

TEST_F(AnalyticsProviderTest, DeliversWhatCameBeforeItWasReady) {
    TestProvider provider(log.CreateLogger("Test"),
                          {.ConversionEvents = {"buy"}, .BlacklistedEvents = {"no"}});
    // None of these is delivered yet. Later "walk" and "buy" come through in their order, "no" is
    // on the blacklist, the empty name is dropped, and "bad" fails without stopping those behind
    // it.
    for (const char* name : {"walk", "bad", "no", "", "buy"}) LogEvent(&provider, name);
    provider.SetUserProperty("level", 0);
    // An absent value resets the property instead of setting it, hence "no level".
    provider.SetUserProperty("level", std::nullopt);
    // The exception stays inside the provider: the caller sees nothing and the log gets a line.
    provider.SetUserProperty("bad", "x");
    EXPECT_THAT(provider.heard, ElementsAre("level=0", "no level")) << "properties don't wait";
    EXPECT_THAT(log.take(), ElementsAre("!!Test: Unexpected exception at OnSetUserProperty(bad, x)"));

    const auto initialized = provider.InitializeAsync({});
    // A second initialization fails even while the first is still pending, and doesn't disturb it.
    EXPECT_TRUE(provider.InitializeAsync({}).isFailed());
    provider.ready.trySetResult();
    // The queue is emptied during this pump, before "run" is logged, so older events keep their
    // place in front.
    session.pump();
    ASSERT_TRUE(initialized.isOk());
    LogEvent(&provider, "run");
    EXPECT_THAT(provider.heard, ElementsAre("level=0", "no level", "walk", "buy!", "run"));
    EXPECT_THAT(log.take(), ElementsAre("!!Test: Unexpected exception at OnLogEvent(bad)"));

    provider.Dispose();
    EXPECT_THROW(LogEvent(&provider, "late"), Error);
}

TEST_F(AnalyticsProviderTest, HearsOnlyOfWhatItIsMeantTo) {
    struct Case {
        AnalyticsOptions options;
        Heard expected;
    };
    for (const Case& c : {
             // Names are compared with case, so "a" and "A" are two events. The blacklist wins
             // over the whitelist: with both names allowed and "a" forbidden, only "A" is left.
             // Asking for conversions only, without naming any, silences the provider.
             Case{{}, {"a", "A", "buy"}},
             Case{{.WhitelistedEvents = {"a"}}, {"a"}},
             Case{{.BlacklistedEvents = {"a"}, .WhitelistedEvents = {"a", "A"}}, {"A"}},
             Case{{.ConversionEvents = {"buy"}, .SendConversionEventsOnly = true}, {"buy!"}},
             Case{{.SendConversionEventsOnly = true}, {}},
         }) {
        TestProvider provider(log.CreateLogger("Test"), c.options);
        // Completed beforehand, so initialization ends within the call and the events below need
        // no pump to arrive.
        provider.ready.trySetResult();
        provider.InitializeAsync({}).forget();
        for (const char* name : {"a", "A", "buy"}) LogEvent(&provider, name);
        EXPECT_EQ(provider.heard, c.expected);
    }
}

struct TestConfiguration final : IConfiguration {
    std::optional<std::string> TryGetValue(std::string_view key) const override {
        return values.TryGetValue(key);
    }
    KeyValue::DictionaryKeyValueStorage values;
};

TEST_F(AnalyticsEventTest, MilestonesAreSentAtTheirNumbers) {
    using namespace Events;
    const auto price = [](const char* text) { return *engine::Decimal::parse(text); };
    // Runs the calls from left to right, then takes what they sent together, so calls that send
    // nothing are covered as well.
    const auto heardOf = [&](auto... calls) {
        (calls(), ...);
        return listener.Take();
    };
    EXPECT_THAT(heardOf([&] { BoosterUsedEvent::SendSpecificBoosterAmountUsed(listener, 3); },
                        [&] { BoosterUsedEvent::SendSpecificBoosterAmountUsed(listener, 5); }),
                ElementsAre("booster_used_5 [amount=5]"));
    // The name carries the lower bound of the band and the parameter the exact amount: 299 is
    // below the first band, 799 still belongs to 300, and 5000 falls to 2000.
    EXPECT_THAT(heardOf([&] { CoinsSpentEvent::SendSpecificCoinsSpent(listener, 299); },
                        [&] { CoinsSpentEvent::SendSpecificCoinsSpent(listener, 300); },
                        [&] { CoinsSpentEvent::SendSpecificCoinsSpent(listener, 799); },
                        [&] { CoinsSpentEvent::SendSpecificCoinsSpent(listener, 5000); }),
                ElementsAre("coins_spent_300 [amount=300]", "coins_spent_300 [amount=799]",
                            "coins_spent_2000 [amount=5000]"));
    // Task 2 sends its milestone before task_up, while task 54 sends it after. The expected order
    // depends on this.
    EXPECT_THAT(heardOf([&] { TaskEvents::SendTaskNumberCompleted(listener, 1); },
                        [&] { TaskEvents::SendTaskNumberCompleted(listener, 2); },
                        [&] { TaskEvents::SendTaskNumberCompleted(listener, 54); }),
                ElementsAre("task_up [task=1]", "first_task_passed []", "task_up [task=2]",
                            "task_up [task=54]", "task_ended_54 []"));
    // Only 9.99 and 4.99 match a milestone. The prices between and below them, 7.00 and 2.50, send
    // nothing and aren't rounded to a neighbour.
    for (const char* usd : {"9.99", "2.50", "7.00", "4.99"}) {
        SpecificAmountPurchasedEvent::SendSpecificAmountPurchasedEvent(listener, price(usd));
    }
    EXPECT_THAT(listener.Take(), ElementsAre("$10_purchase []", "$5_purchase []"));
    // The price loses its trailing zero, and without a price the event is still sent, just with no
    // parameter.
    EXPECT_THAT(heardOf([&] { FirstPurchaseEvent::SendFirstPurchase(listener, price("2.50")); },
                        [&] { FirstPurchaseEvent::SendFirstPurchase(listener, {}); }),
                ElementsAre("first_purchase [first_purchace_price=2.5]", "first_purchase []"));
    EXPECT_THAT(heardOf([&] { LevelCompletedEvent::SendLevelInSessionCompleted(listener, 3); },
                        [&] { LevelCompletedEvent::SendLevelInSessionCompleted(listener, 4); },
                        [&] { RewardedVideoWatchedEvent::SendRewardedVideoWatchedEvents(listener, 100); }),
                ElementsAre("4_levels_completed []", "rv_watched_100 []"));
}

TEST_F(AnalyticsEventTest, TheConfigurationChoosesLevelMilestones) {
    struct Case {
        const char *mode, *levels;
        Heard expected;
    };
    for (const Case& c : {
             // An empty mode ignores the configured levels. Override replaces the built-in ones
             // and Extend adds to them, whatever the case of the letters. Spaces in the list are
             // trimmed, and "x" and -3 are skipped, so the second case leaves 7 and 12. An empty
             // list under Override sends nothing. Mode "5" acts like the empty one, but "3"
             // silences even level 7.
             Case{"", "7,12", {"level_ended_7", "level_ended_200", "level_ended_5000"}},
             Case{"override", " 7 ,x,-3, 12", {"level_ended_7", "level_ended_12"}},
             Case{"Extend", "12", {"level_ended_7", "level_ended_12", "level_ended_200", "level_ended_5000"}},
             Case{"Override", "", {}},
             Case{"3", "7", {}},
             Case{"5", "12", {"level_ended_7", "level_ended_200", "level_ended_5000"}},
         }) {
        TestConfiguration configuration;
        configuration.values.SetValue("analytics_level_ended_levels_mode", c.mode);
        configuration.values.SetValue("analytics_level_ended_levels", c.levels);
        for (const int level : {-3, 7, 12, 200, 2050, 5000, 5100}) {
            Events::LevelEndedEvent::SendSpecificLevelEndedEvent(listener, level, configuration);
        }
        Heard names;
        // Cuts the text at the first space, leaving the name without its parameters.
        for (const std::string& event : listener.Take()) names.push_back(event.substr(0, event.find(' ')));
        EXPECT_EQ(names, c.expected) << c.mode;
    }
}

}  // namespace
}  // namespace Kestrova::Analytics
