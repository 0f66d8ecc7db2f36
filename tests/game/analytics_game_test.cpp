#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/base/json.h"
#include "game/running_game.h"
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
    game.session.get<platform::LaunchLink>().address = "tillwick://play";
    ASSERT_TRUE(game.waitForLevel(1));
    std::vector<std::string> names;
    engine::Json last;
    const auto isReported = [&](const std::string& name) {
        names.clear();
        const std::string lines =
            engine::files::tryReadAll(folder / "data/Services/analytics.jsonl").value_or("");
        for (const std::string_view line : engine::split(lines, '\n')) {
            if (line.empty()) continue;
            last = engine::Json::parse(line);
            names.push_back(last.find("e")->text());
            if (names.back() == name) return true;
        }
        return false;
    };
    ASSERT_TRUE(game.session.runUntil([&] { return isReported("session"); }))
        << testing::PrintToString(names);
    EXPECT_THAT(names, testing::IsSupersetOf({"install", "application_start"}));
    EXPECT_EQ(last.find("s")->find("ClientVersion")->text(), "1.0.0");
    ASSERT_TRUE(isReported("application_start"));
    EXPECT_EQ(last.find("p")->find("deep_link")->text(), "tillwick://play");
    ASSERT_TRUE(game.session.runUntil([&] { return isReported("attribution_received"); }));
    EXPECT_EQ(last.find("p")->find("install_source")->text(), "Organic");
}

namespace {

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
    platform::Services::current().attribution = std::make_unique<AttributionRecorder>(heard);
    ASSERT_TRUE(game.waitForLevel(1));
    ASSERT_TRUE(game.session.runUntil([] { return AM::Get<IPurchasingApi>().IsInitialized(); }));
    Presentation::OpenStoreButton::OpenStore();
    game.hand.wait(1.5);
    game.hand.tap("CompositeBundle/Buy");
    game.hand.wait(6);
    EXPECT_THAT(heard, IsSupersetOf({"first_purchase", "$5_purchase"}));
    EXPECT_THAT(heard, Contains(testing::StartsWith("paid ")));
    game.player().UserInventory().Consume({Kestrova::SkuId::Coins, 300}, {"Test", "Test"});
    EXPECT_THAT(heard, Contains("coins_spent_300"));

    game.finishLevel();
    ASSERT_TRUE(game.session.runUntil([&] { return game.isOnFarm(); }));
    game.hand.wait(2);
    game.hand.tap("FarmHud/Tasks");
    ASSERT_TRUE(game.session.runUntil([&] {
        game.passStory();
        return std::ranges::find(heard, "first_task_passed") != heard.end();
    })) << testing::PrintToString(heard);
    EXPECT_THAT(heard, Contains("task_up"));
}
