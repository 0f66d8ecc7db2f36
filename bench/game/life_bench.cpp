/*
 * Plays the game day after day as one player would and checks how its rewards and repairs are
 * paced. Each day that has levels starts a new RunningGame on the same folder, so progress carries
 * over, and a new Regular plays it. His subscriptions write into one Diary, which outlives the
 * games and sums up by week. At the end the diary is printed, and the benchmark fails if he got
 * stuck, waited too long for a repair or ran out of repairs too early.
 */
#include <cstdio>

#include "budget.h"
#include "challenges/center/challenge_center_feature.h"
#include "core/api/messenger.h"
#include "engine/ui/button.h"
#include "game/running_game.h"
#include "host/api/messages.h"
#include "puzzle/api/tiles.h"
#include "rewards/weekly/weekly_bonus_feature.h"
#include "ui/api/popup_id.h"
#include "vistas/farm/vistas_switch_controller.h"

using Kestrova::SkuId;
using Kestrova::Tillwick::AM;
using Marrowtap::PopupID;

namespace {

// What a player got and gave, and when he has restored something.
struct Diary {
    // Amounts that were awarded and consumed, both counted upwards.
    struct Flow {
        long in = 0, out = 0;
    };
    struct Week {
        int level = 0, repairs = 0;
        Flow coins, shovels, boosters;
        long coinsHeld = 0, shovelsHeld = 0, hammersHeld = 0;
        std::string bought;
    };
    std::vector<Week> weeks;
    std::map<std::string, long> sources;  // of his coins
    int lastRepair = 0, longestWait = 0;  // in levels
    bool isFarmDone = false;              // everything that is open is restored

    // Needs a week to exist. The benchmark adds the first one on day 0, before anything is noted.
    Week& week() { return weeks.back(); }
    void noteRepair(int levelsWon) {
        ++week().repairs;
        // The exchange returns the level of the former repair while it stores the new one: after
        // 12, a repair at 15 is a wait of 3. A second repair at the same level adds a wait of 0.
        longestWait = std::max(longestWait, levelsWon - std::exchange(lastRepair, levelsWon));
    }
    void print() const {
        std::printf(
            "week  level  repairs      coins +/-   shovels  boosters   holds coins, shovels, hammers   "
            "bought\n");
        for (std::size_t i = 0; i < weeks.size(); ++i) {
            const Week& week = weeks[i];
            std::printf("%4zu %6d %8d %7ld /%6ld %4ld /%3ld %4ld /%3ld %12ld %8ld %8ld   %s\n", i + 1,
                        week.level, week.repairs, week.coins.in, week.coins.out, week.shovels.in,
                        week.shovels.out, week.boosters.in, week.boosters.out, week.coinsHeld,
                        week.shovelsHeld, week.hammersHeld, week.bought.c_str());
        }
        std::vector<std::pair<long, std::string>> ordered;
        long all = 0;
        for (const auto& [name, coins] : sources) {
            all += coins;
            ordered.emplace_back(coins, name);
        }
        // The coins come first in the pair, so the largest source leads. The shares are cut to
        // whole percents: 50 of 150 coins are 33%.
        std::ranges::sort(ordered, std::greater());
        std::printf("The longest wait for a repair: %d levels. Coins from", longestWait);
        for (const auto& [coins, name] : ordered)
            std::printf(" %s %ld%%,", name.c_str(), coins * 100 / std::max(1L, all));
        std::printf("\n");
    }
};

// Somebody who comes each day, wins his levels, takes what is given, restores what he can, and never pays money. He plays the
// game as it is, by touch; only that time passes in larger steps.
class Regular {
public:
    // The handlers keep a pointer to this object and write into the diary's current week, so it
    // must stay in place while they are subscribed. The benchmark creates it after the game, and
    // so it is gone before the game is.
    Regular(RunningGame& running, Diary& diary) : game_(running), diary_(diary) {
        using namespace Kestrova;
        auto& inventory = game_.player().UserInventory();
        awarded_ = inventory.ItemAwarded.subscribe([this](const SkuItemAwardedEventArgs& item) {
            if (Diary::Flow* flow = flowOf(item.Sku)) flow->in += item.SkuAmount;
            if (item.Sku == SkuId::Coins) diary_.sources[item.BonusType] += item.SkuAmount;
        });
        consumed_ = inventory.ItemConsumed.subscribe([this](const SkuItemConsumedEventArgs& item) {
            if (Diary::Flow* flow = flowOf(item.Sku)) flow->out += item.SkuAmount;
        });
        repaired_ = Messaging::Messenger::Default().Register<Tillwick::VistasTaskCompletedMessage>(
            [this](const Tillwick::VistasTaskCompletedMessage& task) {
                // Seasonal tasks don't end a wait for a repair on the farm.
                if (!task.IsSeasonal) diary_.noteRepair(won());
            });
    }

    // False when he gets no further.
    bool play(int levels) {
        const int target = won() + levels;
        constexpr int enough = 4000;
        for (int steps = 0; steps < enough; ++steps) {
            // Winning enough isn't the end of the day: he must also be back on the quiet farm,
            // have looked around since his last win and have nothing left that he can pay for.
            if (won() >= target && isIdle() && visited_ == won() && !canRepair()) return true;
            step(target);
        }
        return false;
    }

private:
    static Marrowtap::IPopupManager& popups() { return AM::Get<Marrowtap::IPopupManager>(); }
    int won() const { return game_.player().LastLevelWon(); }
    // Null for items that the diary doesn't count. The pointer leads into the last week and is
    // only good until another week is added, so the handlers ask again for each event.
    Diary::Flow* flowOf(SkuId sku) {
        constexpr std::array boosters{SkuId::Hammer, SkuId::Fireworks, SkuId::MagicWand, SkuId::InGamePecker,
                                      SkuId::Bomb};
        if (sku == SkuId::Coins) return &diary_.week().coins;
        if (sku == SkuId::Shovel) return &diary_.week().shovels;
        return std::ranges::find(boosters, sku) != boosters.end() ? &diary_.week().boosters : nullptr;
    }
    void wait(double seconds) {
        constexpr double moment = 0.1;
        // Small steps let the game run its frames in between. 0.3 seconds are three steps, and a
        // rest shorter than 0.1 still takes a whole one.
        for (; seconds > 0; seconds -= moment) game_.session.step(moment);
    }
    bool isIdle() {
        return game_.isOnFarm() && !game_.isStoryTold() &&
               !AM::Get<Kestrova::Tillwick::PlacementCollection>().IsBusy();
    }
    static bool canRepair() {
        const auto* farm = AM::Scene<Kestrova::Vistas::VistasSwitchController>();
        return farm && farm->CanPayForTask();
    }

    // Takes at most one decision from what is on the screen now, then returns, so the next call
    // looks afresh. The order matters: windows and stories come before the level and the farm that
    // lie behind them.
    void step(int target) {
        wait(0.3);
        if (popups().HasActivePopups()) return answer();
        if (game_.isStoryTold()) return passStory();
        if (game_.level() && game_.level()->IsLevelInProgress()) return playWord();
        // Who has restored everything is led to a seasonal room.
        if (Hand::sees("RoomHud/Leave")) {
            diary_.isFarmDone = true;
            return game_.hand.tap("RoomHud/Leave");
        }
        if (Hand::sees("Saga/Tooltip")) return game_.hand.tap("Saga/Button");
        if (!isIdle()) return;
        // True once after each win, and on the first quiet moment of a day, as visited_ starts at
        // -1. Returning afterwards leaves windows that have opened to the next step.
        if (std::exchange(visited_, won()) != won()) {
            lookAround();
            // Where all is restored, the hammer leads to the next farm.
            if (!diary_.isFarmDone && !canRepair() && Hand::sees("NextTask/Tasks"))
                game_.hand.tap("NextTask/Tasks");
            return;
        }
        if (canRepair()) return game_.hand.tap("NextTask/Tasks");
        if (won() < target) game_.hand.tap("Bottom/Play");
    }
    void passStory() {
        // Skips only what answerStory couldn't answer.
        if (!game_.answerStory() && Hand::sees("Story/Skip")) game_.hand.tap("Story/Skip");
    }
    void playWord() {
        // The first step in a level only prepares it. With the remainder by 3, the hammer is tried
        // after 0, 3, 6 wins and so on.
        if (std::exchange(begun_, won()) != won()) {
            wait(1.5);
            if (!popups().HasActivePopups()) game_.passBoosterTutorial();
            if (won() % 3 == 0) useHammer();
            return;
        }
        const auto words = game_.level()->Game()->Words().GetUnrevealedWords();
        if (words.empty()) return;
        // The counter goes on even if a word isn't accepted, so he doesn't try the same one
        // forever: try 5 of 3 open words takes index 2.
        game_.playWord(words[tries_++ % words.size()]->WordStr(), 0);
        game_.passDictionaryTutorial();
    }
    void useHammer() {
        if (game_.player().UserInventory().GetSkuAmount(SkuId::Hammer) == 0 || !Hand::sees("HammerButton"))
            return;
        game_.hand.tap("HammerButton");
        // Gives the button time to act before a cell is tapped.
        wait(0.5);
        const auto cells = game_.level()->Game()->Grid().GetUnrevealedCells();
        if (!cells.empty())
            game_.hand.tap(
                RunningGame::placeOf(game_.level()->Board().GetWordBoardCell(*cells.front()).node()));
        wait(2);
    }
    // Takes what waits for him, and buys the next look of his letters when he can.
    void lookAround() {
        using namespace Kestrova;
        if (Hand::sees("HourlyBonus/Collect")) game_.hand.tap("HourlyBonus/Button");
        // These rewards are collected through the features and not by touch. There may be no
        // campaign.
        if (auto* campaign = AM::Get<ChallengeCenter::ChallengeCenterFeature>().TryGetCampaign()) {
            for (const auto& challenges : {campaign->DailyChallenges(), campaign->GeneralChallenges()})
                for (auto* challenge : challenges)
                    if (challenge->CanCollectReward())
                        campaign->TryCollectChallengeReward(*challenge, nullptr);
            campaign->TryCollectAdditionalDailyChallengesReward(nullptr);
        }
        AM::Get<Tillwick::WeeklyBonusFeature>().ClaimReward(nullptr);
        const auto& tiles = AM::Get<Tillwick::ITileFeature>();
        for (const auto& tile : tiles.Tiles()) {
            // The first tile that costs something and isn't his yet decides. If it costs 500 and
            // he has 300 coins, he saves, even if a later one costs 200. At most one is bought on
            // a visit.
            if (tile.Cost() <= 0 || tiles.IsTileAvailable(tile.Id())) continue;
            // The store would open in his way.
            if (tile.Cost() > game_.player().Coins()) break;
            if (game_.player().UserInventory().Trade({SkuId::Coins, tile.Cost()},
                                                     SkuItem(SkuId::Tile, tile.Id()), {"Tile", "Tile"}, 0))
                diary_.week().bought += tile.Name() + " ";
            break;
        }
    }
    void answer() {
        wait(0.8);
        const auto* top = popups().ActivePopup();
        // The window may have closed during the wait.
        if (!top) return;
        if (top->ID() == PopupID::choices) return chooseLook();
        if (top->ID() == PopupID::play_game_pboosters) return game_.passBoosterChoice();
        if (top->ID() == PopupID::end_of_content_popup) diary_.isFarmDone = true;
        // The presses are counted anew when another kind of window is on top.
        if (std::exchange(answered_, top->ID()) != top->ID()) presses_ = 0;
        const std::string window = top->node().name();
        // The order is his preference: the first button that is seen gets the tap.
        for (const char* name : {"Home", "Pay", "Farm", "Collect", "Claim", "Reward", "Take", "Decline",
                                 "Accept", "Continue", "Ok"}) {
            const std::string button = window + "/" + name;
            // With nothing to pay for, a button here would lead nowhere, so the window is closed.
            if (top->ID() == PopupID::choose_tasks_popup && !canRepair()) break;
            // After six presses the window is closed instead, so a button that leaves it open
            // can't hold him forever.
            if (presses_ < 6 && Hand::sees(button)) {
                ++presses_;
                return game_.hand.tap(button);
            }
        }
        presses_ = 0;
        game_.closeWindow();
    }
    // The dearest that he can pay.
    void chooseLook() {
        if (!Hand::sees("Cards")) return;
        const auto cards = Hand::find("Cards").getAllInChildren<engine::Button>();
        if (cards.empty()) return;
        // The third card if there is one and he has at least 400 coins; with 399 he takes the
        // first.
        cards[cards.size() > 2 && game_.player().Coins() >= 400 ? 2 : 0]->press();
        wait(0.8);
        if (Hand::sees("Choices/Ok")) game_.hand.tap("Choices/Ok");
    }

    RunningGame& game_;
    Diary& diary_;
    engine::Subscription awarded_, consumed_, repaired_;
    PopupID answered_ = PopupID::none;
    std::size_t tries_ = 0;
    int presses_ = 0, visited_ = -1, begun_ = -1;
};

#if defined(__has_feature) && __has_feature(address_sanitizer)
// The address sanitizer slows the game, so a week has to do. The check for repairs that end too
// early doesn't apply then.
constexpr int days = 7;
#else
constexpr int days = 105;
#endif
constexpr int daysWithRepairs = 100;

// Five to twelve, and none on one day in six.
int levelsOn(int day) {
    // Day 4 gives 5 + 12 % 8 = 9 levels, day 5 none.
    return day % 6 == 5 ? 0 : 5 + day * 3 % 8;
}

// Until everything is restored, something is after at most five levels, and for a hundred days there is something left.
void livesOnTheFarm(benchmark::State& state) {
    setLimit(state, std::chrono::minutes(3));
    const TemporaryFolder folder;
    Diary diary;
    int lastDayWithRepair = 0;
    for (auto _ : state) {
        for (int day = 0; day < days; ++day) {
            // Has to come before free days are skipped: day 35 begins a week and has no levels.
            if (day % 7 == 0) diary.weeks.emplace_back();
            if (levelsOn(day) == 0) continue;
            RunningGame game(folder);
            game.session.clock().setUtcNow(engine::DateTime(2027, 1, 4, 18).addDays(day));
            // A start may lead to the farm or straight into a level, and he can play on from
            // either.
            game.session.runUntil([&] {
                return (game.level() && game.level()->IsLevelInProgress()) ||
                       Kestrova::Vistas::VistasSwitchController::ActiveFarm();
            });
            game.knowLevelButtons();
            Regular player(game, diary);
            // Repairs are summed by week, so the day's own show only in the difference.
            const int repairs = diary.week().repairs;
            const bool goesOn = player.play(levelsOn(day));
            Diary::Week& week = diary.week();
            if (week.repairs > repairs) lastDayWithRepair = day + 1;
            // Overwritten on each day that he plays, so the week keeps its last state.
            week.level = game.player().NextLevelIndex();
            week.coinsHeld = game.player().Coins();
            week.shovelsHeld = game.player().Shovels();
            week.hammersHeld = game.player().UserInventory().GetSkuAmount(SkuId::Hammer);
            // A wait that no repair has ended yet counts too: the last at 40 and 47 levels won
            // make 7.
            if (!diary.isFarmDone)
                diary.longestWait =
                    std::max(diary.longestWait, game.player().LastLevelWon() - diary.lastRepair);
            if (!goesOn) {
                Hand::savePicture("life_stuck");
                state.SkipWithError("He is stuck.");
                // Leaves only the loop over the days, so the diary is still printed.
                break;
            }
        }
    }
    diary.print();
    std::printf("The last repair was on day %d.\n", lastDayWithRepair);
    if (diary.longestWait > 5) state.SkipWithError("He waits too long for a repair.");
    if (days > daysWithRepairs && lastDayWithRepair < daysWithRepairs)
        state.SkipWithError("Everything is restored too early.");
}
// One iteration, since folder and diary are kept outside the loop: a second would go on from the
// progress of the first.
BENCHMARK(livesOnTheFarm)->Unit(benchmark::kSecond)->Iterations(1)->Repetitions(1);

}  // namespace
