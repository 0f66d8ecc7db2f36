/*
 * Immutable notices about a level in play: constructors fill the const fields, and ToString turns
 * them into text. Those about the board or the level as a whole carry no data, so their type alone
 * tells what happened.
 */
#pragma once

#include <string>

#include "core/api/message.h"

// What happens inside a level, for features that count it.

namespace Kestrova::Tillwick {

struct WordCompleteMessage final : Messaging::Message {
    explicit WordCompleteMessage(std::string word) : Word(std::move(word)) {}
    std::string ToString() const override { return ClassName() + "(" + Word + ")"; }
    // Being const, it is copied even when the message is moved, and no message can be assigned to.
    const std::string Word;
};

// Follows each WordCompleteMessage.
struct WordsCompletedInRowMessage final : Messaging::Message {
    WordsCompletedInRowMessage(std::string word, int streak) : Word(std::move(word)), Streak(streak) {}
    std::string ToString() const override {
        // The word "tree" with a streak of 3 ends in "(Word=tree Streak=3)".
        return ClassName() + "(Word=" + Word + " Streak=" + std::to_string(Streak) + ")";
    }
    const std::string Word;
    const int Streak;
};

struct WrongWordMessage final : Messaging::Message {
    explicit WrongWordMessage(std::string word) : Word(std::move(word)) {}
    std::string ToString() const override { return ClassName() + "(" + Word + ")"; }
    const std::string Word;
};

struct BoardCompletedMessage final : Messaging::Message {};
struct LevelCompletedWithoutMistakesMessage final : Messaging::Message {};
struct LevelQuitMessage final : Messaging::Message {};

}  // namespace Kestrova::Tillwick
