/*
 * Checks which analytics events reach the attribution service and the back end, and which
 * milestones the event manager adds by itself. Events enter through the manager or directly
 * through the Singular provider, which filters them and passes the rest to a recording attribution
 * double. The provider delivers nothing until it has been initialized and SingularInitializer has
 * been started, so tests that aren't about this order call StartAttribution first. Take empties
 * the record, so an expectation covers only what was heard since the previous one.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "analytics/analytics_world.h"
#include "analytics/api/analytics_info.h"
#include "analytics/api/event_manager.h"
#include "analytics/api/singular.h"
#include "core/api/messenger.h"
#include "core/update/update_dispatcher.h"
#include "features/api/segments.h"
#include "host/api/messages.h"
#include "platform/store.h"
#include "player/api/player2.h"
#include "player/api/player_messages.h"

namespace Kestrova {
namespace {

using namespace Analytics;
using Analytics::Singular::SingularAnalyticsProvider;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

using Heard = std::vector<std::string>;

// Writes down what it is told.
struct TestAttribution final : platform::IAttribution {
    // Writes an attribute as name=index:value, where the index tells which type the variant holds:
    // 0 for text, 1 for an integer, 2 for a floating-point number. So "d=2:2.500000" also proves
    // that 2.5 was not sent as text.
    static std::string TextOf(const Attributes& attributes) {
        std::string text;
        for (const auto& [name, value] : attributes) {
            text += " " + name + "=" + std::to_string(value.index()) + ":";
            if (const auto* word = std::get_if<std::string>(&value)) text += *word;
            if (const auto* number = std::get_if<std::int64_t>(&value)) text += std::to_string(*number);
            if (const auto* number = std::get_if<double>(&value)) text += std::to_string(*number);
        }
        return text;
    }
    void start(const Settings& settings) override { heard.push_back("start " + settings.apiKey); }
    void sendEvent(const std::string& name, const Attributes& attributes) override {
        heard.push_back(name + TextOf(attributes));
    }
    void sendPurchase(const Purchase& purchase) override {
        heard.push_back(purchase.eventName + TextOf(purchase.attributes));
    }
    void sendAdRevenue(const AdRevenue&) override { heard.push_back("ad"); }
    void setGlobalProperty(const std::string& key, const std::string& value, bool) override {
        heard.push_back(key + "=" + value);
    }
    void setCustomUserId(const std::optional<std::string>& id) override {
        heard.push_back("user " + id.value_or("none"));
    }
    bool attributesInstalls() const override { return false; }
    void setAttributionHandler(AttributionHandler) override {}
    Heard Take() { return std::exchange(heard, {}); }
    Heard heard;
};

struct TestSegments final : Segments::ISegmentQueryable {
    // Builds the answer from the current segment at each call, so a test can move the player to
    // another segment halfway through.
    Segments::SegmentQueryPtr Query() override {
        return std::make_shared<Segments::SegmentQuery>(
            std::vector{Segments::Segment::FromValue(segment, true)});
    }
    int segment = 7;
};

struct TestInfo final : Tillwick::IAnalyticsInfo {
    bool MusicEnabled() const override { return true; }
    bool SoundEnabled() const override { return true; }
    std::string CurrentFarm() const override { return "TheFarm"; }
    std::string CurrentTaskCategory() const override { return "Gate"; }
    std::string LastTask() const override { return task; }
    bool IsPass() const override { return false; }
    bool StorySkip() const override { return false; }
    int Lives() const override { return 5; }
    std::string task;
};

struct EventManagerTest : testing::Test, Testing::AnalyticsWorld {
    // Initialization stays pending until the service is started, and the pump then lets it finish.
    // The record is cleared at the end to drop the app_version entry that starting leaves behind.
    void StartAttribution() {
        provider.InitializeAsync({}).forget();
        Kestrova::Singular::SingularInitializer::Start({.apiKey = "key"});
        session.pump();
        attribution.heard.clear();
    }

    TestAttribution attribution;
    TestSegments segments;
    PlayerLoop::UpdateDispatcher updates;
    // Declared last because it is built from the members above. The session, log and configuration
    // come from the AnalyticsWorld base, which is built earlier still.
    SingularAnalyticsProvider provider{log.CreateLogger("Singular"),
                                       attribution,
                                       "2.3.4",
                                       true,
                                       configuration,
                                       segments,
                                       updates,
                                       Analytics::Singular::GetDefaultOptions()};
};

TEST_F(EventManagerTest, TheAttributionServiceHearsOfChosenMilestones) {
    LogEvent(&provider, "session_started");
    const auto initialized = provider.InitializeAsync({});
    session.pump();
    EXPECT_FALSE(initialized.isDone());
    Kestrova::Singular::SingularInitializer::Start({.apiKey = "key"});
    // Starting twice is an error, whatever the settings.
    EXPECT_THROW(Kestrova::Singular::SingularInitializer::Start({}), engine::Error);
    session.pump();
    ASSERT_TRUE(initialized.isOk());
    EXPECT_THAT(attribution.Take(), ElementsAre("app_version=2.3.4")) << "what came too early is lost";

    // Only "level_ended_25" and "session_started" get through; the other two aren't among the
    // chosen events.
    for (const char* name : {"level_ended_25", "level_ended_a", "session_started", "word_found"}) {
        LogEvent(&provider, name);
    }
    // This event arrives bare although a parameter was added, while level_up below keeps its
    // three. The flag there is sent as the integer 1.
    GetEventBuilder(&provider, "revu_challange_ended").AddParameter("a", 1).Send();
    GetEventBuilder(&provider, "level_up")
        .AddParameter("f", true)
        .AddParameter("d", 2.5)
        .AddParameter("t", "x")
        .Send();
    // The uid property becomes the service's user id, and an empty value takes it away again. The
    // level property is not passed on.
    provider.SetUserProperty("uid", 12345);
    provider.SetUserProperty("uid", std::nullopt);
    provider.SetUserProperty("level", 3);
    EXPECT_THAT(attribution.Take(),
                ElementsAre("level_ended_25", "session_started", "revu_challange_ended",
                            "level_up f=1:1 d=2:2.500000 t=0:x", "user 12345", "user none"));
}

TEST_F(EventManagerTest, SegmentsSwitchTheAttributionServiceOff) {
    // The fixture's player is in segment 7, which is on the list in spite of the space before it.
    // Both events and purchases are then held back.
    configuration.values.SetValue("singular_disabled_segments", "3, 7");
    StartAttribution();
    LogEvent(&provider, "level_up");
    provider.LogPurchaseEvent({.transactionId = "t1"}, false);
    EXPECT_THAT(attribution.Take(), IsEmpty());
    segments.segment = 8;
    // Time has to pass before the dispatcher runs, so the clock is stepped ahead of each Update.
    // Segment 8 isn't on the list, which switches the service on again.
    session.step(1.1);
    updates.Update();
    session.step(1.1);
    updates.Update();
    // The same transaction id goes through now, so a purchase that was held back doesn't count as
    // sent.
    provider.LogPurchaseEvent({.transactionId = "t1"}, false);
    EXPECT_THAT(attribution.Take(), ElementsAre("purchase_successful transaction_id=0:t1"));
}

TEST_F(EventManagerTest, PassesEverythingOnAndAddsItsOwnMilestones) {
    StartAttribution();
    TestInfo info;
    // The null entry among the loggers must be skipped, not called.
    Tillwick::KSEventManager manager(player, info, configuration, Messaging::Messenger::Default(),
                                     {MakeBackEnd(), nullptr, provider});
    manager.UpdatePlayerData();
    EXPECT_THAT(attribution.Take(), ElementsAre("user u 1"));

    LogEvent(&manager, "level_ended_a");
    // The second completed level brings the milestone. The level events themselves aren't chosen
    // by the attribution service, so the milestone is all it hears.
    LogEvent(&manager, "level_ended_a");
    EXPECT_THAT(attribution.Take(), ElementsAre("2_levels_completed"));

    using Messaging::Messenger;
    player.Vars().SetInt("tasks_completed", 6);
    // The two equal messages bring the stored mark to 8. The batch below holds the marks 2, 4, 6
    // and 8 once each, so marks that were passed in one go are still sent, in rising order.
    Messenger::Send(Tillwick::VistasTaskCompletedMessage("TheFarm", "Gate", "t", false));
    Messenger::Send(Tillwick::VistasTaskCompletedMessage("TheFarm", "Gate", "t", false));
    Messenger::Send(Tillwick::VistasFarmCompletedMessage("AmusementPark"));
    // A farm without a milestone of its own is ignored; only AmusementPark leaves an event,
    // complete_location_fair.
    Messenger::Send(Tillwick::VistasFarmCompletedMessage("Nowhere"));
    Messenger::Send(PlayerLevelUpMessage(10));
    manager.OnSignInCompleted({.ProviderName = "Google", .Error = "refused"});
    EXPECT_EQ(player.Vars().GetInt("level_and_task_ended_sent"), 8);
    EXPECT_THAT(attribution.Take(), ElementsAre("level_ended_10"));

    // Changed just before the event, to show that the user data sent with the batch is up to date.
    info.task = "fence";
    player.SetLevel(13);
    LogEvent(&manager, "buy");
    Settle();
    // The milestones 2_levels_completed and level_ended_10 are absent here: they went to the
    // attribution service but not to the back end.
    EXPECT_THAT(
        backEnd.batches,
        ElementsAre(
            "level_ended_a level_ended_a level_and_task_ended_2 level_and_task_ended_4 "
            "level_and_task_ended_6 level_and_task_ended_8 complete_location_fair signin_failed buy "));
    const std::string user = backEnd.lines.back().find("u")->write();
    EXPECT_THAT(user, HasSubstr(R"("uid":"u 1","farm_name":"TheFarm","location":"Gate","isPass":false,)"
                                R"("storySkip":false,"task":"fence"})"));

    manager.Dispose();
    // After disposal the manager swallows events, so late callers needn't check for it.
    EXPECT_NO_THROW(LogEvent(&manager, "late"));
}

}  // namespace
}  // namespace Kestrova
