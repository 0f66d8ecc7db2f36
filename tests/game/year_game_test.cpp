/*
 * Runs a year of play as twelve months of thirty days, with a new game on the same folder each
 * month, and watches that nothing is lost or piles up. Coins and the number of levels won are
 * carried from month to month outside the game, to compare with what the next one loads. Log, disk
 * and memory are looked at between games, after the month's game has been destroyed.
 */
#include <gtest/gtest.h>

#include <malloc.h>

#include <filesystem>
#include <iostream>

#include "game/running_game.h"

using engine::TimeSpan;

// There under the sanitizers, which allocate by themselves.
extern "C" __attribute__((weak)) std::size_t __sanitizer_get_current_allocated_bytes();

namespace {

// The weak symbol has a null address unless a sanitizer is linked in. In that case the sanitizer
// is asked, otherwise the C library's own count of bytes in use.
std::size_t usedMemory() {
    return __sanitizer_get_current_allocated_bytes ? __sanitizer_get_current_allocated_bytes()
                                                   : mallinfo2().uordblks;
}

std::size_t sizeOf(const std::string& folder) {
    std::size_t size = 0;
    for (const auto& file : std::filesystem::recursive_directory_iterator(folder))
        if (file.is_regular_file()) size += file.file_size();
    return size;
}

}  // namespace

// He looks in every day, plays a level each week, and starts the game anew each month. All live features come and go
// meanwhile, with what they give and ask.
TEST(YearGame, APlayerComesBackForAYear) {
    const TemporaryFolder folder;
    const std::string data = folder.path() + "/data";
    std::size_t files = 0;
    std::size_t memory = 0;
    std::int64_t coins = 0;
    // The last level won so far. Four levels a month, on days 7, 14, 21 and 28, take it from 30 to
    // 78.
    int won = 30;
    for (int month = 0; month < 12; ++month) {
        {
            RunningGame game(folder);
            ASSERT_TRUE(game.visitFarm(won)) << month;
            for (const char* lesson : {"user_profile_tutorial_step_1", "user_profile_tutorial_step_2"})
                game.player().SetUserWatchedTutorial(lesson);
            EXPECT_GE(game.player().Coins(), coins) << "lost by the restart of month " << month;
            for (int day = 1; day <= 30; ++day) {
                game.pass(TimeSpan::fromDays(1));
                game.closeWindows();
                if (day % 7 != 0) continue;
                const int level = ++won;
                ASSERT_TRUE(game.waitForLevel(level)) << month << '/' << day;
                game.findAllWords();
                ASSERT_EQ(game.player().LastLevelWon(), level);
                game.goHome();
                ASSERT_TRUE(game.isOnFarm()) << month << '/' << day;
            }
            coins = game.player().Coins();
        }
        // Entries that don't start with W fail the test; plain warnings are let through.
        for (const std::string& warning : GameLog(folder.path()).warnings())
            EXPECT_EQ(warning[0], 'W') << month << ": " << warning;
        std::cout << month << ": " << coins << " coins, files " << sizeOf(data) / 1024 << " KB, memory "
                  << usedMemory() / 1024 << " KB\n";
        // By then each has been there once.
        if (month == 5) {
            files = sizeOf(data);
            memory = usedMemory();
        }
    }
    // Month 5 is the baseline. The files may grow by less than half in the remaining six months,
    // and memory by less than a tenth.
    EXPECT_LT(sizeOf(data), files * 3 / 2);
    EXPECT_LT(usedMemory(), memory * 11 / 10);
}
