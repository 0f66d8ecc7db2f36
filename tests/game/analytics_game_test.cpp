/*
 * Plays the running game and checks what it reports about the player. Two of the tests read the
 * events back by name with Told from the folder the game was given. The third puts a recorder in
 * the place of the attribution service and reads its list. Events may come some time after what
 * caused them, so the tests let the session run until the awaited one is there and only then
 * compare its fields.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "game/running_game.h"
#include "game/told_events.h"
#include "platform/launch_link.h"
#include "platform/services.h"
#include "store/api/purchasing_api.h"
#include "store/screens/store_popup.h"

using Kestrova::Tillwick::AM;
using Kestrova::Tillwick::IPurchasingApi;
namespace Presentation = Kestrova::Tillwick::Presentation;

TEST(AnalyticsGame, TellsOfEachNewSession) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    // Set before the session runs on to level 1, so that application_start can carry the address
    // as its deep_link.
    game.session.get<platform::LaunchLink>().address = "tillwick://play";
    ASSERT_TRUE(game.waitForLevel(1));
    // Told is asked anew at every try. The wait also guards the next line, since front() of an
    // empty vector is undefined.
    ASSERT_TRUE(game.session.runUntil([&] { return !Told(folder, "session").empty(); }));
    EXPECT_EQ(Told(folder, "session").front().find("s")->find("ClientVersion")->text(), "1.0.0");
    EXPECT_EQ(Told(folder, "install").size(), 1u);
    ASSERT_EQ(Told(folder, "application_start").size(), 1u);
    EXPECT_EQ(Told(folder, "application_start").front().find("p")->find("deep_link")->text(),
              "tillwick://play");
    ASSERT_TRUE(game.session.runUntil([&] { return !Told(folder, "attribution_received").empty(); }));
    EXPECT_EQ(Told(folder, "attribution_received").front().find("p")->find("install_source")->text(),
              "Organic");
}

// From its beginning to its end, also when the player leaves it in between.
TEST(AnalyticsGame, TellsHowEachLevelWent) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    ASSERT_TRUE(game.waitForLevel(1));
    ASSERT_TRUE(game.jumpToLevel(5));
    // Both values are copied now, because level() is empty once the player has left. The same id
    // must still mark the events after he comes back, or the filter below would drop them.
    const std::string id = game.level()->Game()->Id();
    const std::size_t words = game.level()->Game()->Words().All().size();
    // One word is found before leaving and finishLevel has to find the others, so word_found is
    // counted over both visits and must add up to all the words, with none told twice.
    game.playWord(game.level()->Game()->Words().GetUnrevealedWords().front()->WordStr());
    game.hand.wait(1);
    game.hand.tap("LevelView/Back");
    ASSERT_TRUE(game.session.runUntil([&] { return !game.level(); }));
    ASSERT_TRUE(game.waitForLevel(5));
    game.finishLevel();

    const auto ofThisLevel = [&](const char* name) {
        std::vector<engine::Json> events = Told(folder, name);
        // The game has been in level 1 before it jumped to 5, so events of the same name may
        // belong to another level. Only those with the id taken above are kept.
        std::erase_if(events, [&](const engine::Json& event) {
            return event.find("p")->find("game_funnel_id")->text() != id;
        });
        return events;
    };
    ASSERT_TRUE(game.session.runUntil([&] { return !ofThisLevel("level_ended_b").empty(); }));
    // One visit to the farm in between makes exactly one pause and one resume, and coming back
    // must not tell of a second start.
    for (const char* once :
         {"level_started", "level_paused", "level_resumed", "level_ended_a", "level_ended_b"})
        EXPECT_EQ(ofThisLevel(once).size(), 1u) << once;
    EXPECT_EQ(ofThisLevel("word_found").size(), words);
    const engine::Json end = *ofThisLevel("level_ended_a").front().find("p");
    EXPECT_EQ(end.find("level_config_id")->integer(), 5);
    // The single tap on Back is the one pause.
    EXPECT_EQ(end.find("pause_num")->integer(), 1);
}

namespace {

// Writes down the names of what the game sends. The game owns the recorder, so the test reads
// through a list of its own, which has to outlive it. Purchases get "paid " before the product,
// which tells them apart from events in the same list.
class AttributionRecorder final : public platform::IAttribution {
public:
    explicit AttributionRecorder(std::vector<std::string>& heard) : _heard(heard) {}
    void start(const Settings&) override {}
    void sendEvent(const std::string& name, const Attributes&) override { _heard.push_back(name); }
    void sendPurchase(const Purchase& purchase) override { _heard.push_back("paid " + purchase.productId); }
    void sendAdRevenue(const AdRevenue&) override {}
    void setGlobalProperty(const std::string&, const std::string&, bool) override {}
    void setCustomUserId(const std::optional<std::string>&) override {}
    bool attributesInstalls() const override { return false; }
    void setAttributionHandler(AttributionHandler) override {}

private:
    std::vector<std::string>& _heard;
};

}  // namespace

// What a campaign's worth is told by: a purchase, boosters, coins and a restored thing.
TEST(AnalyticsGame, TellsTheAttributionServiceHowFarThePlayerComes) {
    using testing::Contains;
    using testing::IsSupersetOf;
    std::vector<std::string> heard;
    const TemporaryFolder folder;
    RunningGame game(folder);
    // Put in place once the game is built and before level 1 is awaited, so heard begins with what
    // is sent from here on.
    platform::Services::current().attribution = std::make_unique<AttributionRecorder>(heard);
    ASSERT_TRUE(game.waitForLevel(1));
    ASSERT_TRUE(game.session.runUntil([] { return AM::Get<IPurchasingApi>().IsInitialized(); }));
    Presentation::OpenStoreButton::OpenStore();
    game.hand.wait(1.5);
    game.hand.tap("CompositeBundle/Buy");
    game.hand.wait(6);
    // A single purchase has to raise both names. Others may be in the list as well, so it is not
    // compared as a whole.
    EXPECT_THAT(heard, IsSupersetOf({"first_purchase", "$5_purchase"}));
    EXPECT_THAT(heard, Contains(testing::StartsWith("paid ")));
    // Nothing is waited for before the check, so the event has to be sent within Consume itself.
    game.player().UserInventory().Consume({Kestrova::SkuId::Coins, 300}, {"Test", "Test"});
    EXPECT_THAT(heard, Contains("coins_spent_300"));

    game.finishLevel();
    ASSERT_TRUE(game.session.runUntil([&] { return game.isOnFarm(); }));
    game.hand.wait(2);
    game.hand.tap("FarmHud/Tasks");
    // The condition also does work: each try passes the story that may have come up, as the task
    // can't go on behind it.
    ASSERT_TRUE(game.session.runUntil([&] {
        game.passStory();
        return std::ranges::find(heard, "first_task_passed") != heard.end();
    })) << testing::PrintToString(heard);
    EXPECT_THAT(heard, Contains("task_up"));
}
