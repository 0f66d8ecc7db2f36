/*
 * Runs the ad framework without the game, against networks made for the purpose. ThreadedNetwork
 * answers from several threads in a shuffled order and puts the bookkeeping of showings under
 * pressure, while NotingNetwork writes down each load and bid so that their order can be compared
 * as text. Both report through the mediation's events, and AdCompositionRoot turns these into
 * loaded ads, finished tasks and calls to plugins. Nothing moves unless the session is stepped or
 * pumped, so the tests drive time themselves.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <list>
#include <map>
#include <random>
#include <thread>

#include "ads/framework/ad_composition_root.h"
#include "engine/base/async.h"
#include "engine/base/session.h"

using namespace Kestrova;
using namespace Kestrova::Ads;
using platform::AdEvent;
using platform::AdFormat;

namespace {

// Drops what is logged, so that hundreds of showings don't flood the output.
struct SilentLogger final : Logging::ILogger {
    bool IsEnabled(Logging::LogLevel) const override { return false; }
    void Write(Logging::LogEntry) override {}
};

// Answers from threads of its own, in any order, some answers twice and some never. The last answers about an ad may come
// when the next one is already on its way to the screen.
class ThreadedNetwork final : public platform::IAdMediation {
public:
    // The threads use this object, so they have to end before its members go.
    ~ThreadedNetwork() override { Wait(); }
    // Destroying a jthread joins it, so on return each answer given so far has been told. What was
    // told may still wait for the main thread.
    void Wait() { _threads.clear(); }

    std::string version() const override { return "threads"; }
    void initialize(std::vector<std::string>, std::string) override {
        engine::postToMain([this] { initialized.raise(true, {}); });
    }
    void setHasConsent(bool) override {}
    void setMuted(bool) override {}
    void load(AdFormat format, const std::string& id) override {
        // Of the ten values, 0 fails the load, 1 and 2 report the same ad as loaded twice, and 3
        // to 9 report it once.
        const int kind = Random(10);
        ++_ads[id];
        Answer(format, id,
               kind == 0 ? std::vector{AdEvent::Kind::LoadFailed}
                         : std::vector(kind < 3 ? 2 : 1, AdEvent::Kind::Loaded));
    }
    bool isReady(AdFormat, const std::string&) const override { return true; }
    void show(AdFormat format, const std::string& id, const std::string&, const std::string&) override {
        using enum AdEvent::Kind;
        // Some kinds stand here twice, so that an event can come again for the same showing, even
        // with a contradiction such as Displayed together with DisplayFailed.
        std::vector answers = {Displayed,     RevenuePaid, Rewarded, Hidden, Displayed,
                               DisplayFailed, Hidden,      Rewarded, Clicked};
        std::ranges::shuffle(answers, _random);
        // Random(10) gives 0 to 9, so anything from silence to all nine answers is left after the
        // shuffle.
        answers.resize(static_cast<std::size_t>(Random(static_cast<int>(answers.size()) + 1)));
        // Joins the threads of earlier loads and showings before the answers to this one set out.
        Wait();
        // What has come goes again.
        if (std::ranges::count(answers, Displayed) > 0) answers.push_back(Hidden);
        // Cut only after the last push_back, which could invalidate an iterator. Each part gets
        // its own thread, so the two run into each other and a Hidden from the second may overtake
        // a Displayed from the first. With six answers the cut lies at 0 to 6, and either part may
        // be empty.
        const auto middle = answers.begin() + Random(static_cast<int>(answers.size()) + 1);
        Answer(format, id, {answers.begin(), middle});
        Answer(format, id, {middle, answers.end()});
    }

    void createView(AdFormat format, const std::string& id) override {
        Answer(format, id, {AdEvent::Kind::Loaded});
    }
    void showView(AdFormat, const std::string& id, const std::string&, const std::string&) override {
        // Written on the caller's thread, unlike the answers, so the tests can read the list
        // without a lock.
        Seen.push_back(id);
    }
    void hideView(AdFormat, const std::string&) override {}
    void destroyView(AdFormat, const std::string&) override {}

    std::vector<std::string> Seen;

private:
    int Random(int below) { return std::uniform_int_distribution(0, below - 1)(_random); }
    void Answer(AdFormat format, const std::string& id, std::vector<AdEvent::Kind> kinds) {
        // The delay and the number of the ad are taken here, on the calling thread, and copied
        // into the lambda. Neither _random nor _ads has a lock, so the new thread must not touch
        // them.
        _threads.emplace_back(
            [this, format, id, kinds = std::move(kinds), delay = Random(300), ad = _ads[id]] {
                for (const AdEvent::Kind kind : kinds) {
                    // Up to 299 microseconds before each event, enough for threads started
                    // together to change places.
                    std::this_thread::sleep_for(std::chrono::microseconds(delay));
                    AdEvent event{kind, format, id, {}, {}, {}};
                    // The count of loads serves as the ad's identity: events about a unit's third
                    // ad carry "3", which tells a late answer about the second from one about the
                    // third.
                    event.ad.creativeId = std::to_string(ad);
                    event.ad.revenue = 0.01;
                    tell(std::move(event));
                }
            });
    }

    // A fixed seed repeats the draws for the same calls. The order in which the threads get to
    // speak still varies from run to run.
    std::mt19937 _random{7};
    std::map<std::string, int> _ads;  // that each unit has loaded
    std::list<std::jthread> _threads;
};

// Notes what it is asked, and has an ad for everybody. A market bids for places, declines, or never answers.
struct NotingNetwork final : platform::IAdMediation, platform::IAdBidder {
    // Chosen by a test before the unit loads; it decides what ask does with its callback.
    enum Market { Bids, Declines, KeepsSilent } Market = Bids;
    std::string Notes;

    void Note(const std::string& text) { Notes += text + "; "; }
    std::string version() const override { return "notes"; }
    void initialize(std::vector<std::string>, std::string) override {
        // Posted rather than raised here, so the framework hears of it in a later turn of the main
        // thread and not inside its own call.
        engine::postToMain([this] { initialized.raise(true, {}); });
    }
    void setHasConsent(bool) override {}
    void setMuted(bool) override {}
    IAdBidder* bidder() override { return this; }
    void setExtra(AdFormat, const std::string& id, const std::string& name,
                  const std::string& value) override {
        Note(id + " " + name + "=" + value);
    }
    void load(AdFormat format, const std::string& id) override {
        Note("load " + id);
        AdEvent event{AdEvent::Kind::Loaded, format, id, {}, {}, {}};
        // The latency carries the number of the load. The events in show repeat the latest number,
        // so that they describe the ad that was loaded last.
        event.ad.latencyMs = ++_loads;
        tell(std::move(event));
    }
    bool isReady(AdFormat, const std::string&) const override { return true; }
    // The whole showing happens inside this call: when it returns, the ad has been displayed, paid
    // for and hidden.
    void show(AdFormat format, const std::string& id, const std::string&, const std::string&) override {
        for (const AdEvent::Kind kind :
             {AdEvent::Kind::Displayed, AdEvent::Kind::RevenuePaid, AdEvent::Kind::Hidden}) {
            AdEvent event{kind, format, id, {}, {}, {}};
            event.ad.latencyMs = _loads;
            tell(std::move(event));
        }
    }
    void createView(AdFormat format, const std::string& id) override { load(format, id); }
    void showView(AdFormat, const std::string&, const std::string&, const std::string&) override {}
    void hideView(AdFormat, const std::string&) override {}
    void destroyView(AdFormat, const std::string&) override {}

    // The bidder's initialize, not the mediation's overload above. The market opens for the id
    // "app" alone.
    void initialize(const std::string& appId) override { _isMarketOpen = appId == "app"; }
    bool isInitialized() const override { return _isMarketOpen; }
    void ask(const Request& request, std::function<void(const Answer&)> answered) override {
        Note("bid " + request.slotId + " " + std::to_string(request.width) + "x" +
             std::to_string(request.height));
        // The question is noted already, but the callback is dropped, so the caller has to give up
        // waiting by itself.
        if (Market == KeepsSilent) return;
        // The answer is chosen now and copied into the posted call; changing Market later doesn't
        // alter it.
        engine::postToMain([answered, answer = Market == Bids ? Answer{true, "2$"} : Answer{false, "no"}] {
            answered(answer);
        });
    }

private:
    int _loads = 0;
    bool _isMarketOpen = false;
};

// Refuses one placement, and counts showings.
struct CountingSwitch final : AdUnitSwitch {
    int Shown = 0;
    bool CanPresent(const std::string& placement, const AdInfo&, std::string& reason) const override {
        // The reason decides as well as explains: "Store" gets a text and is refused, and an empty
        // reason lets the ad through.
        reason = placement == "Store" ? "Not here" : "";
        return reason.empty();
    }
    void UpdateState(const std::string&, const AdInfo&) override { ++Shown; }
};

// Counts beginnings and ends, which must match once all showings are over.
struct Counter final : IAdPlugin {
    void OnAdPresentStarted(const AdPresentResult&) override { ++Started; }
    void OnAdPresentCompleted(const AdPresentResult&) override { ++Completed; }
    int Started = 0, Completed = 0;
};

struct NetworkGame {
    explicit NetworkGame(std::vector<AdUnitDefinition> units)
        : Root(Network, {.UserId = "player"}, std::move(units), {&Plugin}, std::make_unique<SilentLogger>()) {
        Root.InitializeAsync().forget();
    }
    // Time flies, so that some answers come too late.
    bool RunUntil(const std::function<bool()>& condition) {
        // At most 20000 steps of 0.1 s, which is 2000 s of game time, while the sleeps give the
        // network's threads at least one real second. The condition is tried before each step, so
        // one that already holds costs nothing.
        for (int i = 0; i < 20000 && !condition(); ++i) {
            Session.step(0.1);
            std::this_thread::sleep_for(std::chrono::microseconds(50));
        }
        return condition();
    }

    // The order matters. The session comes first and goes last, because the network's threads may
    // still post to it while they are joined; Root refers to Network and Plugin and therefore goes
    // before them.
    engine::Session Session;
    ThreadedNetwork Network;
    Counter Plugin;
    AdCompositionRoot Root;
};

// Counts one end for a showing, whether it succeeds or fails. The coroutine keeps references to
// root and ends, so both must outlive it; kind has to point to text that lasts, such as a literal.
engine::Task<void> Watch(AdCompositionRoot& root, const char* kind, int& ends) {
    try {
        co_await root.Present(kind, "Test");
    } catch (...) {
        // With such a network a showing may well fail, but it must not end as cancelled.
        EXPECT_FALSE(engine::Error::current().isCancelled());
    }
    ++ends;
}

}  // namespace

TEST(AdsNetwork, EachShowingEndsOnceWhateverTheNetworksThreadsAnswer) {
    NetworkGame game({{&AdUnitTypes::RewardedVideo, "video", 0},
                      {&AdUnitTypes::RewardedVideo, "second", 1},
                      {&AdUnitTypes::Interstitial, "interstitial", 0}});
    int ends = 0;
    constexpr int showings = 300;
    for (int i = 1; i <= showings; ++i) {
        // Each third showing is an interstitial, which makes 100 of them and 200 videos shared by
        // two units.
        const char* kind = i % 3 == 0 ? "Interstitial" : "RewardedVideo";
        ASSERT_TRUE(game.RunUntil([&] { return game.Root.CanPresent(kind, "Test"); }));
        Watch(game.Root, kind, ends).forget();
        // Waits for at least i ends and only then compares exactly, so a showing that ended twice
        // is caught in its own round.
        ASSERT_TRUE(game.RunUntil([&] { return ends >= i; }));
        ASSERT_EQ(ends, i);
    }
    // The last threads may still have something to say. They are joined first and then pumped
    // once, so that a belated second end would be counted before the final check.
    game.Network.Wait();
    game.Session.pump();
    EXPECT_EQ(ends, showings);
    EXPECT_EQ(game.Plugin.Started, game.Plugin.Completed);
}

TEST(AdsNetwork, SeveralBannersTakeTurns) {
    NetworkGame game({{&AdUnitTypes::Banner, "first", 0}, {&AdUnitTypes::Banner, "second", 1}});
    BannerController& place = *game.Root.FindController(AdUnitTypes::Banner);
    place.SetEnabled(true);
    // Which banner loads first depends on the threads, so the check below asks only that the two
    // differ.
    ASSERT_TRUE(game.RunUntil([&] { return game.Network.Seen.size() == 2; }));
    // The one that is there first begins.
    EXPECT_NE(game.Network.Seen.front(), game.Network.Seen.back());
}

TEST(AdsNetwork, AMarketBidsOnceBeforeAUnitLooksForItsFirstAd) {
    // The expected notes for each market. A bid is handed to the unit as its response and a
    // refusal as an error, both before the load; a silent market leaves no trace but the question.
    const std::pair<decltype(NotingNetwork::Market), const char*> cases[] = {
        {NotingNetwork::Bids, "bid slot 320x480; video amazon_ad_response=2$; load video; "},
        {NotingNetwork::Declines, "bid slot 320x480; video amazon_ad_error=no; load video; "},
        {NotingNetwork::KeepsSilent, "bid slot 320x480; load video; "}};
    for (const auto& [market, notes] : cases) {
        engine::Session session;
        NotingNetwork network;
        network.Market = market;
        AdCompositionRoot root(network, {.BidderAppId = "app"},
                               {{&AdUnitTypes::RewardedVideo, "video", 0, "slot"}}, {},
                               std::make_unique<SilentLogger>());
        root.InitializeAsync().forget();
        // Ten seconds of game time, which must be enough for the framework to stop waiting for the
        // silent market and load without it.
        for (int i = 0; i < 100; ++i) session.step(0.1);
        EXPECT_EQ(network.Notes, notes);
        root.Present("RewardedVideo", "Test").forget();
        for (int i = 0; i < 100; ++i) session.step(0.1);
        // Showing the first ad makes the unit load the next one, and this time only "load video; "
        // is added: the market isn't asked again.
        EXPECT_EQ(network.Notes, std::string(notes) + "load video; ");
    }
}

TEST(AdsNetwork, TheLogNamesThoseThatWereAskedForAnAd) {
    engine::Session session;
    platform::AdRecord record{.waterfallName = "evening"};
    EXPECT_EQ(AdInfo::From(record).WaterfallText(), "evening: <empty>");
    // The code 204 doesn't appear in the text. The message stands in brackets after the status,
    // and the second entry, which has none, gets no brackets.
    record.answers = {
        {.network = "First", .code = 204, .message = "No fill", .status = "Asked", .latencyMs = 120},
        {.network = "Second", .status = "Loaded", .latencyMs = 7}};
    EXPECT_EQ(AdInfo::From(record).WaterfallText(),
              "evening:\n  First: Asked (No fill), 120ms\n  Second: Loaded, 7ms\n");
}

TEST(AdsNetwork, SwitchesKeepAdsAwayFromPlacements) {
    engine::Session session;
    NotingNetwork network;
    AdCompositionRoot root(network, {}, {{&AdUnitTypes::Interstitial, "ad", 0}}, {},
                           std::make_unique<SilentLogger>());
    root.InitializeAsync().forget();
    // One switch for all units and one for this kind; both are asked about the same ad.
    const auto everybody = std::make_shared<CountingSwitch>(),
               interstitials = std::make_shared<CountingSwitch>();
    root.Switches().Set(AdUnitSwitches::AllUnits, everybody);
    root.Switches().Set("Interstitial", interstitials);
    for (int i = 0; i < 10; ++i) session.step(0.1);
    std::string reason;
    EXPECT_FALSE(root.CanPresent("Interstitial", "Store", &reason));
    EXPECT_EQ(reason, "Not here");
    EXPECT_TRUE(root.CanPresent("Interstitial", "Level"));
    root.Present("Interstitial", "Level").forget();
    // One showing tells each of the two switches once, so the sum is 2.
    EXPECT_EQ(everybody->Shown + interstitials->Shown, 2);
}
