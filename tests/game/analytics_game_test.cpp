#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/base/json.h"
#include "game/running_game.h"

TEST(AnalyticsGame, TellsOfEachNewSession) {
    const TemporaryFolder folder;
    RunningGame game(folder);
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
}
