/*
 * Carries three announcements of progress in the word game: a completed puzzle, a full week row
 * and a full month. Each passes its optional funnel on to the base and describes itself through
 * ToString. Their own fields are const, so they hold what the sender gave them.
 */
#pragma once

#include <vector>

#include "core/api/message.h"
#include "engine/base/text.h"
#include "wordguess/api/wordle_item.h"

namespace Kestrova::Tillwick {

// A play has ended, won or lost.
struct WordleLevelCompletedMessage final : Messaging::Message {
    WordleLevelCompletedMessage(std::vector<WordleItemPtr> dailyWordleItems, WordleItemPtr completedWordle,
                                Tracking::FunnelPtr funnel = {})
        : Message(std::move(funnel)),
          DailyWordleItems(std::move(dailyWordleItems)),
          CompletedWordle(std::move(completedWordle)) {}
    std::string ToString() const override {
        // Reads the word through the pointer, so a message needs a non-null CompletedWordle before
        // it is turned into text.
        return ClassName() + "(CompletedWordle " + engine::toUtf8(CompletedWordle->Word()) + ")";
    }
    const std::vector<WordleItemPtr> DailyWordleItems;  // all of its day
    const WordleItemPtr CompletedWordle;
};

struct WordleWeeklyRowCompletedMessage final : Messaging::Message {
    explicit WordleWeeklyRowCompletedMessage(int winnedRow, Tracking::FunnelPtr funnel = {})
        : Message(std::move(funnel)), WinnedRow(winnedRow) {}
    std::string ToString() const override {
        return ClassName() + "(Completed Wordle Week Row " + std::to_string(WinnedRow) + ")";
    }
    const int WinnedRow;  // on the page of its month
};

struct WordleMonthlyCompletedMessage final : Messaging::Message {
    using Message::Message;
    std::string ToString() const override { return ClassName() + "(Completed Wordle Month)"; }
};

}  // namespace Kestrova::Tillwick
