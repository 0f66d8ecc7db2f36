/*
 * Drives features through configuration, saved state, segments, updates and purchases, and checks
 * what they hear and in which order. FeatureWorld stands in for the game: tests put JSON into its
 * sections, join or leave segments, move the session's clock and read the log. Small bell and
 * chime features note each call in a list, and the same world also carries the tests of campaigns,
 * triggers, challenges and the feature collection. A started feature has to be run until its task
 * is done before its results are read.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/base/type_builder.h"
#include "features/api/feature_campaigns.h"
#include "features/api/feature_challenge.h"
#include "features/api/feature_collection.h"
#include "features/api/feature_transactions.h"
#include "features/api/game_triggers.h"
#include "features/api/product_feature.h"
#include "host/api/hosting.h"
#include "host/api/messages.h"
#include "support.h"

namespace Kestrova::Features {
namespace {

using engine::CancelToken;
using engine::DateTime;
using engine::Error;
using engine::Task;
using engine::TimeSpan;
using testing::Contains;
using testing::ElementsAre;
using Testing::FeatureWorld;
using testing::Not;

// The bell types extend the common records by one field or list each, so the tests can see that
// fields of the base and of the derived type both come through the JSON.
struct BellCampaignDto : FeatureCampaignDto {
    ENGINE_RECORD_OF(BellCampaignDto, FeatureCampaignDto)
    std::int32_t volume = 1;
};
// The list c holds the campaigns, and "init 1" in the first test is its size after reading.
struct BellConfig : FeatureConfig {
    ENGINE_RECORD_OF(BellConfig, FeatureConfig)
    std::vector<BellCampaignDto> c;
};
struct BellCampaignState : FeatureCampaignState {
    ENGINE_RECORD_OF(BellCampaignState, FeatureCampaignState)
    std::int32_t rung = 0;
};
// The campaign is optional, since a state may be saved while none is running; rings is the plain
// value that the tests follow through saving and loading.
struct BellState {
    ENGINE_RECORD(BellState)
    std::optional<BellCampaignState> campaign;
    std::int32_t rings = 0;
};
ENGINE_DESCRIBE(BellCampaignDto) {
    FIELD(volume);
}
ENGINE_DESCRIBE(BellConfig) {
    // Names the section that the configuration is read from, the "bells" that the tests fill in.
    MARK("tag", "bells");
    FIELD(c);
}
ENGINE_DESCRIBE(BellCampaignState) {
    FIELD(rung);
}
ENGINE_DESCRIBE(BellState) {
    FIELD(campaign);
    FIELD(rings);
}

// A feature that notes what happens to it.
class BellFeature : public AbstractFeature<BellConfig, BellState> {
public:
    using AbstractFeature::AbstractFeature;
    using AbstractFeature::InvokeWhenInitialized;
    using AbstractFeature::SetChangedAndDirty;

    std::vector<std::string> events;
    std::string fails;
    BellState state;

protected:
    // The event is noted before the throw, so a list also shows the call that failed. A test picks
    // the failing call by putting its exact text into fails.
    void Note(const std::string& event) {
        events.push_back(event);
        if (event == fails) throw Error(event + " failed");
    }
    Task<void> InitializeAsync(std::shared_ptr<const BellConfig> config, CancelToken) override {
        Note("init " + std::to_string(config->c.size()));
        return engine::doneTask();
    }
    Task<void> FetchAsync(std::optional<BellState> saved, CancelToken) override {
        // The state is replaced before Note can throw, so a failed fetch leaves the new state
        // behind. Without a saved state it starts from the defaults.
        state = saved.value_or(BellState());
        Note(saved ? "fetch " + std::to_string(saved->rings) : "fetch nothing");
        return engine::doneTask();
    }
    std::optional<BellState> GetSerializableState() override { return state; }
    void OnEnable() override { Note("on"); }
    void OnDisable() override { Note("off"); }
    void OnUpdate() override { Note("update"); }
    void OnChanged() override { Note("changed"); }
    void OnPurchase(const Purchasing::PurchaseResultPtr& result) override {
        Note("bought " + result->ProductId());
    }
};

// The product "gold" is what OnPurchase writes down as "bought gold".
Purchasing::PurchaseResultPtr Purchase() {
    return std::make_shared<Purchasing::PurchaseResult>(1, "gold", "t1", "", nullptr, "");
}

TEST(Feature, GoesThroughItsLife) {
    FeatureWorld world;
    // The player has to be in segment 5 to get this feature. The key "a" is given twice on
    // purpose; the check of GetInt below shows that its first value, 1, counts.
    world.sections.texts["bells"] = R"({"sg":2,"s":[5],"dx":["a","1","a","2"],"c":[{"id":1}]})";
    world.player.Features().SetState("Bell", R"({"rings":3})");
    BellFeature bell(world.Context(), {}, 1000);
    EXPECT_EQ(bell.Tag(), "Bell");
    // Bought before the feature has started. The purchase must wait until configuration and state
    // are there, so it comes last in the list below.
    const Task<void> bought = bell.Consume(Purchase());

    const Task<void> initialized = bell.StartAsync({});
    // A feature can be started only once, and fetching again needs a finished start.
    EXPECT_THROW((void)bell.StartAsync({}), Error);
    EXPECT_THROW((void)bell.RefetchAsync({}), Error);
    ASSERT_TRUE(world.session.runUntil([&] { return initialized.isDone() && bought.isDone(); }));
    // The exchange empties the list, so each check sees only what has happened since the one
    // before. "off" comes because the player hasn't joined segment 5 yet.
    EXPECT_THAT(std::exchange(bell.events, {}), ElementsAre("init 1", "fetch 3", "off", "bought gold"));
    EXPECT_EQ(bell.Data().GetInt("a"), 1);

    world.Join(5);
    bell.Update();
    bell.Update();
    // Two calls but only one "update": the second comes within the interval of 1000 milliseconds.
    EXPECT_THAT(std::exchange(bell.events, {}), ElementsAre("on", "changed", "update"));
    // Exactly one interval after the last update isn't enough yet, so this call does nothing. With
    // 0.01 seconds more the next one is due, and that is the one that fails.
    world.session.step(1.0);
    bell.Update();
    world.session.step(0.01);
    bell.fails = "update";
    bell.Update();
    EXPECT_THAT(std::exchange(bell.events, {}), ElementsAre("update"));
    // The error ends up in the log and doesn't leave Update.
    EXPECT_THAT(world.log.take(), Contains("!!Bell: Unhandled exception at OnUpdate"));

    bell.state.rings = 4;
    bell.SetChangedAndDirty();
    world.Leave(5);
    bell.Update();
    // The change is told and saved although the feature has just gone off, so the last ring isn't
    // lost with the segment.
    EXPECT_THAT(std::exchange(bell.events, {}), ElementsAre("off", "changed"));
    EXPECT_THAT(world.player.Features().TryGetValue("Bell"),
                testing::Optional(testing::HasSubstr("\"rings\":4")));

    // A state that can't be parsed counts as none. The refetch succeeds with the defaults, tells
    // the feature again that it is off and leaves it initialized.
    world.player.Features().SetState("Bell", "{broken");
    EXPECT_TRUE(bell.RefetchAsync({}).isOk());
    EXPECT_THAT(std::exchange(bell.events, {}), ElementsAre("fetch nothing", "off"));
    EXPECT_TRUE(bell.IsInitialized());
}

TEST(Feature, StaysOffWhereItCantBe) {
    struct Case {
        const char* section;
        const char* fails;
        const char* line;
    };
    // The first row has "f":1, which outweighs the "sg":1 that would otherwise let this player in.
    // The next two leave out one half of the pair "sg" and "s". The last lets InitializeAsync
    // throw, as "init 0" is what it notes for a section without campaigns.
    for (const Case& c : std::vector<Case>{
             {R"({"f":1,"sg":1,"dx":["a","1"]})", "", "Bell: Feature is disabled (via configuration)"},
             {R"({"s":[5]})", "", "Bell: Feature is disabled (via configuration)"},
             {R"({"sg":2})", "", "Bell: Feature is disabled (via configuration)"},
             {"null", "", "!!Bell: Feature configuration is NULL"},
             {R"({"sg":1})", "init 0", "!Bell: Unhandled exception at InitializeAsync"},
         }) {
        FeatureWorld world;
        world.sections.texts["bells"] = c.section;
        BellFeature bell(world.Context(), {}, 0);
        bell.fails = c.fails;
        const Task<void> bought = bell.Consume(Purchase());
        bool ran = false;
        // The callback waits for the end of the start, not for its success, so it must run in the
        // failing cases too.
        bell.InvokeWhenInitialized([&] { ran = true; });
        const Task<void> initialized = bell.StartAsync({});
        ASSERT_TRUE(world.session.runUntil([&] { return initialized.isDone() && bought.isDone(); }));
        EXPECT_FALSE(bell.IsInitialized()) << c.section;
        EXPECT_TRUE(ran);
        // The purchase has to fail instead of hanging or passing as consumed.
        EXPECT_THROW(bought.result(), Error) << "the store must deliver it again";
        bell.Update();
        EXPECT_THAT(bell.events, Not(Contains("changed")));
        EXPECT_THAT(world.log.take(), Contains(c.line));
    }

    // Its state can't be read; the next fetch mends that.
    FeatureWorld world;
    world.sections.texts["bells"] = R"({"sg":1})";
    // The second feature has the first as its parent and a tag of its own, so their states don't
    // mix.
    BellFeature bell(world.Context(), {}, 0), other(world.Context(), &bell, {.Tag = "Other"}, 0);
    bell.fails = "fetch nothing";
    const Task<void> first = bell.StartAsync({}), second = other.StartAsync({});
    ASSERT_TRUE(world.session.runUntil([&] { return first.isDone() && second.isDone(); }));
    EXPECT_TRUE(bell.IsInitialized());
    // A failed fetch leaves the feature initialized but not enabled, which is why a later fetch
    // can still bring it back.
    EXPECT_FALSE(bell.IsInitializedAndEnabled());
    other.Update();
    EXPECT_FALSE(other.IsInitializedAndEnabled()) << "it depends on the first one";
    bell.fails.clear();
    EXPECT_TRUE(bell.RefetchAsync({}).isOk());
    // The dependent feature takes over its parent's new standing in its own Update.
    other.Update();
    EXPECT_TRUE(other.IsInitializedAndEnabled());
}

class BellCampaign : public FeatureCampaign<BellCampaignDto, BellCampaignState> {
public:
    using FeatureCampaign::FeatureCampaign;
    int rung = 0;

protected:
    void Serialize(BellCampaignState& state) const override {
        // The base writes its own part of the state first; only the rung is added here.
        FeatureCampaign::Serialize(state);
        state.rung = rung;
    }
    bool TryDeserialize(DateTime, const BellCampaignState& state) override {
        rung = state.rung;
        // True accepts the saved state, so the campaign goes on with it.
        return true;
    }
};

// The base is a parameter, so the same hooks serve a feature with one campaign at a time and one
// with several.
template <class Base>
class BellCampaignFeature : public Base {
public:
    using Base::Base;
    std::vector<std::string> events;

protected:
    std::unique_ptr<BellCampaign> CreateCampaign(const BellCampaignDto& config) override {
        // The campaign gets the feature as its owner, while the caller takes over the campaign
        // itself.
        return std::make_unique<BellCampaign>(*this, config);
    }
    // A plus marks a start and a minus an end, so the order of a change of campaign can be read
    // from the list.
    void OnCampaignStarted(BellCampaign& campaign) override { events.push_back("+" + campaign.Name()); }
    void OnCampaignCompleted(BellCampaign& campaign) override { events.push_back("-" + campaign.Name()); }
};

class OneBellFeature final
    : public BellCampaignFeature<AbstractFeature<BellConfig, BellState, BellCampaign>> {
public:
    using BellCampaignFeature::BellCampaignFeature;

protected:
    std::optional<BellState> GetSerializableState() override {
        BellState state;
        // Without an active campaign the state is still returned, only with its campaign left
        // empty.
        if (ActiveCampaign()) state.campaign = ActiveCampaign()->GetSerializableState();
        return state;
    }
    std::optional<BellCampaignState> TryDeserializeCampaign(const BellState& state) override {
        return state.campaign;
    }
};
using ManyBellsFeature = BellCampaignFeature<MultiCampaignFeature<BellConfig, BellState, BellCampaign>>;

// Campaign times stand in the JSON as whole Unix seconds.
std::string Unix(DateTime time) {
    return std::to_string(time.toUnixSeconds());
}

TEST(CampaignFeature, RunsTheBestCampaignForThePlayer) {
    FeatureWorld world;
    const DateTime now = world.session.clock().utcNow();
    world.Join(3, 3);
    world.Join(8, 8);
    // "low" is open at once, while "high" runs only from one to two hours from now. "double"
    // repeats the ID 1 and is refused, and "wrong" ends before it starts, so it is never picked.
    world.sections.texts["bells"] =
        R"({"sg":1,"c":[{"id":1,"n":"low","sg":2,"s":[3]},{"id":2,"n":"high","sg":2,"s":[8],"st":)" +
        Unix(now + TimeSpan::fromHours(1)) + R"(,"et":)" + Unix(now + TimeSpan::fromHours(2)) +
        R"(},{"id":1,"n":"double"},{"id":4,"n":"wrong","sg":1,"st":9,"et":5}]})";
    OneBellFeature bell(world.Context(), {.Tag = "Bell"}, -1);
    const Task<void> initialized = bell.StartAsync({});
    ASSERT_TRUE(world.session.runUntil([&] { return initialized.isDone(); }));
    EXPECT_THAT(world.log.take(), Contains("!!Bell: Failed to add campaign 'double' (1) because a campaign "
                                           "with the same ID already exists"));
    EXPECT_EQ(bell.TryGetCampaign()->ToString(), "{low (1), Active}");

    world.session.clock().setUtcNow(now + TimeSpan::fromMinutes(90));
    // At 90 minutes both are possible. Reading the campaign keeps the running one; only
    // TryUpdateCampaign looks for a better one and switches.
    EXPECT_EQ(bell.TryGetCampaign()->Id(), 1) << "what runs goes on";
    EXPECT_EQ(bell.TryUpdateCampaign()->Id(), 2) << "unless asked for a better one";
    // "high" ends at two hours and it is now an hour and a half.
    EXPECT_EQ(bell.TryGetCampaign()->TimeLeft().minutes(), 30);
    bell.TryGetCampaign()->rung = 7;
    // Saves the rung, which the next feature with the same tag then finds.
    bell.Update();

    // Another start finds the saved campaign.
    OneBellFeature later(world.Context(), {.Tag = "Bell"}, -1);
    const Task<void> again = later.StartAsync({});
    ASSERT_TRUE(world.session.runUntil([&] { return again.isDone(); }));
    EXPECT_EQ(later.TryGetCampaign()->rung, 7);
    // A restored campaign goes on and isn't started again, so no "+" is noted.
    EXPECT_THAT(later.events, ElementsAre());

    world.session.clock().setUtcNow(now + TimeSpan::fromHours(3));
    EXPECT_EQ(bell.TryUpdateCampaign()->Id(), 1);
    // Each switch ends the old campaign before it starts the new one. After three hours "high" is
    // over and "low" gets its second turn.
    EXPECT_THAT(bell.events, ElementsAre("+low", "-low", "+high", "-high", "+low"));

    ManyBellsFeature many(world.Context(), {.Tag = "Many"}, -1);
    const Task<void> all = many.StartAsync({});
    ASSERT_TRUE(world.session.runUntil([&] { return all.isDone(); }));
    // "high" has ended and the two bad entries don't count, so "low" is the only one left even
    // where several may run.
    EXPECT_EQ(many.TryGetCampaigns().size(), 1u);
    EXPECT_EQ(many.TryGetCampaign(2), nullptr);
}

TEST(FeatureCampaign, CoolsDownAfterItsEnd) {
    FeatureWorld world;
    world.Join(3);
    BellFeature owner(world.Context(), {}, 0);
    BellCampaignDto config;
    config.id = 12;
    // Durations are in seconds: the campaign lasts one hour and then rests for 24.
    config.d = 3600;
    config.cd = 86400;
    BellCampaign campaign(owner, config);
    const DateTime start = world.session.clock().utcNow();
    EXPECT_TRUE(campaign.TryActivate(start));
    // A campaign that is already active can't be activated again.
    EXPECT_FALSE(campaign.TryActivate(start));
    EXPECT_EQ(campaign.ToString(), "{Noname (12), Active}");
    world.session.clock().setUtcNow(start + TimeSpan::fromMinutes(15));
    EXPECT_EQ(campaign.TimeLeft().minutes(), 45);
    const DateTime end = start + TimeSpan::fromHours(1);
    world.session.clock().setUtcNow(end);
    // The end itself already counts as expired.
    EXPECT_TRUE(campaign.IsExpired());
    EXPECT_TRUE(campaign.TryDeactivate(end));
    // 23 hours after the end are 24 hours after the start, so this shows that the rest is counted
    // from the end. At exactly 24 hours it is over.
    EXPECT_FALSE(campaign.CanActivate(end + TimeSpan::fromHours(23)));
    EXPECT_TRUE(campaign.CanActivate(end + TimeSpan::fromHours(24)));
}

TEST(ImpressionFilter, LetsSomeOccurrencesThrough) {
    struct Case {
        const char* what;
        Filters::ImpressionFilterDto config;
        double secondsBetween;
        const char* passes;
    };
    // Sets the short fields in one line, so that each case below fits into a row.
    const auto dto = [](int s, int c, int q, int cd, int rp, int rm) {
        Filters::ImpressionFilterDto config;
        config.s = s, config.c = c, config.q = q, config.cd = cd, config.rp = rp;
        config.rm = static_cast<Filters::ImpressionFilterResetModes>(rm);
        return config;
    };
    // Each row is followed for eight occurrences, x for one that passes. "two a day" goes from
    // noon in steps of six hours: two pass, midnight opens two more, the next noon and evening are
    // closed, then midnight opens again. "one in ten seconds" passes at 0, 12 and 24 seconds. With
    // a pause of 60 seconds and steps of 30, the occurrence at exactly 60 passes.
    for (const Case& c : std::vector<Case>{
             {"off", dto(0, 0, 0, 0, 0, 0), 1, "........"},
             {"skips", dto(2, 0, 1, 0, 0, 0), 1, "..xxxxxx"},
             {"every third", dto(0, 0, 3, 0, 0, 0), 1, "x..x..x."},
             {"two in all", dto(0, 2, 1, 0, 0, 0), 1, "xx......"},
             {"two a day", dto(0, 2, 1, 0, 0, 4), 6 * 3600, "xxxx..xx"},  // from noon on
             {"one in ten seconds", dto(0, 1, 1, 0, 10, 0), 4, "x..x..x."},
             {"a pause after each", dto(0, 0, 1, 60, 0, 0), 30, "x.x.x.x."},
         }) {
        engine::Session session;
        session.clock().setUtcNow(DateTime(2026, 5, 10, 12));
        Filters::ImpressionFilter filter = c.config.ToFilter();
        std::string passes;
        for (int i = 0; i < 8; ++i) {
            // MoveNext counts the occurrence and also decides on it, so it is called once for each
            // step of the clock.
            passes += filter.MoveNext() ? 'x' : '.';
            session.step(c.secondsBetween);
        }
        EXPECT_EQ(passes, c.passes) << c.what;
    }
    Filters::ImpressionFilter filter;
    filter.SetTakeCount(3);
    filter.SetImpressions(4);
    // Progress counts from 1 to 3 within a round: the fourth impression is the first of the second
    // round, and the sixth reads 3, not 0.
    EXPECT_EQ(filter.TakeProgress(), 1);
    filter.SetImpressions(6);
    EXPECT_EQ(filter.TakeProgress(), 3);
    EXPECT_THROW(filter.SetFrequency(-1), Error);
}

TEST(Triggers, ListenForTheMomentsOfTheGame) {
    FeatureWorld world;
    BellFeature owner(world.Context(), {}, -1);
    world.sections.texts["bells"] = R"({"sg":1})";
    const Task<void> initialized = owner.StartAsync({});
    // The triggers are given a feature that is up and running, as impressions are raised through
    // their owner.
    ASSERT_TRUE(world.session.runUntil([&] { return initialized.isDone(); }));
    int impressions = 0;
    const auto heard = owner.TriggerImpressionReceived.subscribe([&](FeatureTrigger&) { ++impressions; });

    Tillwick::DefaultTriggerFactory factory(world.player);
    const auto make = [&](const char* id, const char* name, int from, int to) {
        FeatureTriggerDto config;
        config.id = id, config.xs = name, config.xi = from, config.yi = to;
        return factory.CreateTrigger(config);
    };
    // An ID that the factory doesn't know gives no trigger instead of an error.
    EXPECT_EQ(make("Login", "", 0, 0), nullptr);
    const auto level = make("level_completed", "", 10, 20), task = make("task_completed", "Barn", 0, 0);
    level->Activate(owner);
    task->Activate(owner);
    // The range is tested just outside and on both of its ends, which belong to it. What counts is
    // the player's own level; the 1 in the message stays the same throughout.
    for (const auto& [own, passes] : std::vector<std::pair<int, int>>{{9, 0}, {10, 1}, {20, 1}, {21, 0}}) {
        world.player.SetLevel(own);
        impressions = 0;
        Messaging::Messenger::Send(Tillwick::LevelCompletedMessage(1, "x"));
        EXPECT_EQ(impressions, passes) << own;
    }
    impressions = 0;
    // The name is compared without regard to case but as a whole, so "BARN" passes and "Barn2"
    // doesn't.
    Messaging::Messenger::Send(Tillwick::VistasTaskCompletedMessage("f", "l", "BARN", false));
    Messaging::Messenger::Send(Tillwick::VistasTaskCompletedMessage("f", "l", "Barn2", false));
    EXPECT_EQ(impressions, 1);
    // After a reset the trigger no longer listens, so the count stays at 1.
    task->Reset();
    Messaging::Messenger::Send(Tillwick::VistasTaskCompletedMessage("f", "l", "Barn", false));
    EXPECT_EQ(impressions, 1);
}

TEST(Transactions, CountOnlyWhenTheyAreCommitted) {
    engine::Session session;
    Testing::LogRecorder log;
    const auto logger = log.CreateLogger("T");
    // Writes all calls into one string, which also fixes their order.
    struct Listener final : IFeatureTransactionCallbacks {
        void OnTransactionStart(const std::string& tag, const Tracking::FunnelPtr&) override {
            events += "start " + tag + ";";
        }
        void OnTransactionCommit(const std::string&, int items, const Tracking::FunnelPtr&) override {
            events += "commit " + std::to_string(items) + ";";
        }
        void OnTransactionRollback(const std::string&, int items, const Tracking::FunnelPtr&) override {
            events += "rollback " + std::to_string(items) + ";";
        }
        std::string events;
    } listener;
    FeatureTransactionManager manager(*logger, listener);
    const auto begin = [&] {
        return manager.BeginTransaction("Level", std::make_shared<Tracking::Funnel>());
    };
    const FeatureTransactionPtr first = begin();
    // One tag has one open transaction at a time; asking again gives the same one and raises no
    // second start.
    EXPECT_EQ(begin(), first);
    EXPECT_TRUE(manager.TryAddItems("Level", 3));
    // Tags are compared with regard to case.
    EXPECT_FALSE(manager.TryAddItems("level", 3));
    first->Commit();
    // Committing twice does nothing more and is heard once, but a committed transaction can't be
    // rolled back.
    first->Commit();
    EXPECT_THROW(first->Rollback(), Error);

    const FeatureTransactionPtr lost = begin();
    // Reset forgets the open transaction without telling the listener: the events show neither a
    // commit nor a rollback for it.
    manager.Reset();
    const FeatureTransactionPtr open = begin();
    open->AddItems(2);
    lost->Commit();
    EXPECT_EQ(manager.GetTransactionItems("Level"), 2) << "an old transaction doesn't close the new one";
    // Giving up an open transaction rolls it back, with its two items, and it can't be committed
    // afterwards.
    open->Dispose();
    EXPECT_THROW(open->Commit(), Error);
    EXPECT_EQ(listener.events, "start Level;commit 3;start Level;start Level;rollback 2;");
}

TEST(Challenge, AdvancesByItsRules) {
    FeatureWorld world;
    // Passes the calls on to a real feature but holds the pause itself, so the test can switch it.
    // The challenge keeps to the context, so both owners are declared before they are used and
    // live to the end of the test.
    struct Owner final : IFeatureChallengeContext {
        explicit Owner(BellFeature& feature) : feature(feature) {}
        Logging::ILogger& Logger() override { return feature.Logger(); }
        Messaging::IMessenger& Messenger() override { return feature.Messenger(); }
        const IUrlResolver& UrlResolver() const override { return feature.ContentUrlResolver(); }
        bool IsEnabled() const override { return true; }
        bool IsPaused() const override { return isPaused; }
        Tracking::FunnelPtr CreateFunnel(const std::string& trigger) override {
            return feature.CreateFunnel("x", trigger);
        }
        BellFeature& feature;
        bool isPaused = false;
    };
    struct Ringing final : FeatureChallenge {
        using FeatureChallenge::FeatureChallenge;
        void OnInitialize() override { events += "init;"; }
        void OnStart(DateTime, const Tracking::FunnelPtr&) override {
            events += "start;";
            // The error must stay inside of TryStart, which still returns true with the challenge
            // running.
            throw Error("still started");
        }
        void OnProgressChanged(DateTime, const Tracking::FunnelPtr&) override {
            events += std::to_string(Progress()) + ";";
        }
        void OnCompleted(DateTime, const Tracking::FunnelPtr&) override { events += "done;"; }
        std::string events;
    } ringing("ring");
    BellFeature feature(world.Context(), {}, 0);
    Owner owner(feature), other(feature);
    ringing.SetMaxProgress(5);
    ringing.SetTimeout(TimeSpan::fromMinutes(10));
    ringing.SetCooldown(TimeSpan::fromHours(1));
    ringing.SetRepeatable(true);
    // Without a context there is nothing to run in, so the start is refused.
    EXPECT_FALSE(ringing.TryStart());
    ringing.SetContext(&owner);
    // Once set, the context can't be swapped for another.
    EXPECT_THROW(ringing.SetContext(&other), Error);
    // Progress counts only after a start.
    EXPECT_FALSE(ringing.TrySetProgress(1));
    EXPECT_TRUE(ringing.TryStart());
    EXPECT_TRUE(ringing.TryAddProgress(2));
    owner.isPaused = true;
    EXPECT_FALSE(ringing.TryAddProgress(1));
    owner.isPaused = false;
    // Adding this to 2 would overflow 32 bits; the sum has to end at the maximum of 5 and complete
    // the challenge.
    EXPECT_TRUE(ringing.TryAddProgress(INT32_MAX));
    EXPECT_TRUE(ringing.IsCompleted());
    // Repeatable, but not before the cooldown of an hour has passed, which the 3600 seconds below
    // just reach.
    EXPECT_FALSE(ringing.TryStart());
    world.session.step(3600);
    EXPECT_TRUE(ringing.TryStart());
    // One second past the timeout of ten minutes. Progress is then refused, while
    // TrySetCompleted(true) still gets through and brings it to 5.
    world.session.step(601);
    EXPECT_TRUE(ringing.IsExpired());
    EXPECT_FALSE(ringing.TryAddProgress(1));
    EXPECT_TRUE(ringing.TrySetCompleted(true));
    EXPECT_EQ(ringing.events, "init;start;2;5;done;start;5;done;");
    EXPECT_EQ(ringing.ToString(), "{ring 5/5}");
}

class ChimeFeature final : public Tillwick::AbstractFeature<BellConfig, BellState> {
public:
    // Here segment and tag come from the class instead of the configuration. Required is what
    // makes the host wait for this feature, seen as "Chimes!" in the collection test.
    static constexpr Tillwick::FeatureAttribute Attribute{.Tag = "Chimes", .Segment = 41, .Required = true};
    explicit ChimeFeature(FeatureContext& context, double interval = -1)
        : AbstractFeature(context, Attribute, interval) {}
    using AbstractFeature::SaveFeatureState;
    using AbstractFeature::SetTimer;
    std::vector<std::string> events;
    BellState state;

protected:
    Task<void> InitializeAsync(std::shared_ptr<const BellConfig>, CancelToken) override {
        events.push_back("init");
        return engine::doneTask();
    }
    Task<void> FetchAsync(std::optional<BellState> saved, CancelToken) override {
        // Only notes what was saved, with -1 for nothing, and leaves the state as the test has set
        // it.
        events.push_back("fetch " + std::to_string(saved ? saved->rings : -1));
        return engine::doneTask();
    }
    std::optional<BellState> GetFeatureState() override { return state; }
    void OnChanged() override { events.push_back("changed"); }
};

TEST(ProductFeature, SavesAndTellsAtOnce) {
    FeatureWorld world;
    // No "sg" is needed in this section, as the segment is part of the attribute.
    world.sections.texts["bells"] = R"({"dx":["a","1"]})";
    ChimeFeature chimes(world.Context(), 10);
    // Unlike the plain feature, this one accepts a fetch before its start. It does nothing, so no
    // "fetch" is in the list below.
    EXPECT_TRUE(chimes.RefetchAsync({}).isOk());
    // Starting twice is allowed as well: both calls share one run, hence a single "init".
    const Task<void> first = chimes.StartAsync({}), second = chimes.StartAsync({});
    engine::CancelSource impatient;
    const Task<void> third = chimes.StartAsync(impatient.token());
    // Cancelling ends only this caller's wait; the shared start goes on for the other two.
    impatient.cancel();
    ASSERT_TRUE(world.session.runUntil([&] { return first.isDone() && second.isDone() && third.isDone(); }));
    EXPECT_TRUE(second.isOk());
    EXPECT_TRUE(third.isCancelled());
    EXPECT_THAT(std::exchange(chimes.events, {}), ElementsAre("init", "fetch -1", "changed"));
    EXPECT_THAT(world.log.take(), Contains("Chimes: Feature is disabled (41)"));
    EXPECT_FALSE(chimes.IsInitializedAndEnabled());

    world.Join(41);
    // Joining is seen at once, without an Update in between; the Update then tells of the change.
    EXPECT_TRUE(chimes.IsInitializedAndEnabled());
    chimes.Update();
    EXPECT_THAT(std::exchange(chimes.events, {}), ElementsAre("changed"));

    chimes.state.rings = 6;
    chimes.SaveFeatureState();
    // No Update lies between saving and fetching, so the 6 shows that the state was stored at
    // once.
    EXPECT_TRUE(chimes.RefetchAsync({}).isOk());
    EXPECT_THAT(std::exchange(chimes.events, {}), ElementsAre("fetch 6", "changed"));

    ChimeFeature quiet(world.Context());
    const Task<void> started = quiet.StartAsync({});
    ASSERT_TRUE(world.session.runUntil([&] { return started.isDone(); }));
    quiet.events.clear();
    quiet.SetTimer(TimeSpan::fromSeconds(5), [&] { quiet.events.push_back("ring"); });
    for (int i = 0; i < 12; ++i) {
        world.session.step(1);
        quiet.Update();
    }
    // Twelve seconds would be enough for a second ring at ten, so the timer runs once and is
    // followed by one "changed".
    EXPECT_THAT(quiet.events, ElementsAre("ring", "changed"));
}

TEST(FeatureCollection, GivesEachFeatureItsTurn) {
    FeatureWorld world;
    world.sections.texts["bells"] = R"({"sg":1})";
    AddFeature<BellFeature>(world.services, [](IServiceProvider& services) {
        return std::make_unique<BellFeature>(services.Get<FeatureContext>(), FeatureOptions(), 0);
    });
    AddFeature<ChimeFeature>(world.services, [](IServiceProvider& services) {
        return std::make_unique<ChimeFeature>(services.Get<FeatureContext>());
    });
    ServiceProviderFeatureCollection features(world.Provider());
    ASSERT_EQ(features.Count(), 2);
    std::vector<std::string> names;
    std::vector<Task<void>> starts;
    // Each feature is also registered as a host initializer, in the order it was added.
    for (Hosting::IHostInitializer* initializer : world.Provider().GetAll<Hosting::IHostInitializer>()) {
        names.push_back(initializer->Name() +
                        (initializer->AwaitMode() == Hosting::AwaitMode::Await ? "!" : ""));
        starts.push_back(initializer->InitializeAsync({}, {}));
    }
    EXPECT_THAT(names, ElementsAre("Bell", "Chimes!"));
    features.Update();
    EXPECT_THAT(world.log.take(), Not(Contains(testing::HasSubstr("Enabled features"))))
        << "not before all are ready";
    const Task<void> started = engine::whenAll(starts);
    ASSERT_TRUE(world.session.runUntil([&] { return started.isDone(); }));
    // Two calls, as the features take turns. Chimes isn't listed because the player is not in
    // segment 41, and the line is written once, not with each round.
    for (int i = 0; i < 2; ++i) features.Update();
    EXPECT_THAT(world.log.take(), Contains("Features: Enabled features: Bell").Times(1));

    auto& bell = world.Provider().Get<BellFeature>();
    bell.events.clear();
    bell.fails = "update";
    for (int i = 0; i < 5; ++i) {
        features.Update();
        world.session.step(0.01);
    }
    // Two features share the five calls, so Bell gets two of them, and its error doesn't cost it
    // the next turn.
    EXPECT_THAT(bell.events, ElementsAre("update", "update"));

    bell.events.clear();
    const Task<void> fetched = features.FetchAsync({});
    features.Update();
    ASSERT_TRUE(world.session.runUntil([&] { return fetched.isDone(); }));
    EXPECT_TRUE(fetched.isOk());
    // A fetch over the whole collection reaches Bell too, which is then told again that it is on.
    EXPECT_THAT(bell.events, ElementsAre("fetch nothing", "on"));
}

}  // namespace
}  // namespace Kestrova::Features
