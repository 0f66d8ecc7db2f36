#include <gtest/gtest.h>

#include <map>
#include <set>

#include "game/running_game.h"
#include "ui/api/feature_button.h"

using engine::DateTime;
using engine::TimeSpan;

namespace {

// The live features whose buttons the player finds on his farm.
std::set<std::string> FeaturesOnFarm() {
    std::set<std::string> names;
    for (auto* button :
         Hand::find("FeatureButtons").getAllInChildren<Kestrova::Tillwick::Presentation::FeatureButtonView>())
        if (button->Enabled()) names.insert(button->node().name());
    return names;
}

// On some days of seven weeks. In between the game is closed, or only left alone.
std::map<int, std::set<std::string>> VisitFor(bool isClosedEachNight) {
    const TemporaryFolder folder;
    std::map<int, std::set<std::string>> found;
    auto game = std::make_unique<RunningGame>(folder);
    game->session.clock().setUtcNow(DateTime(2026, 12, 9, 8));
    EXPECT_TRUE(game->visitFarm(90));
    for (const int days : {1, 6, 8, 8, 3, 11, 12}) {
        if (isClosedEachNight) {
            game = nullptr;
            game = std::make_unique<RunningGame>(folder);
            game->session.clock().setUtcNow(game->session.clock().utcNow() + TimeSpan::fromDays(days));
            game->arriveOnFarm();
        } else {
            game->comeBackAfter(TimeSpan::fromDays(days));
        }
        EXPECT_TRUE(game->isOnFarm());
        const auto day =
            static_cast<int>((game->session.clock().utcNow() - DateTime(2026, 12, 9, 8)).totalDays());
        found[day] = FeaturesOnFarm();
    }
    return found;
}

}  // namespace

TEST(NewDay, WhoNeverClosesTheGameFindsWhatTheOthersFind) {
    const auto closing = VisitFor(true);
    EXPECT_EQ(VisitFor(false), closing);
}
