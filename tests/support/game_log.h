#pragma once

#include <cstdlib>
#include <exception>
#include <string>
#include <utility>
#include <vector>

// Prints what the game in the folder has warned of when the running test has failed, or with GAME_LOG=1 always: mistakes in
// scene data stand there, and errors that the game has survived. Declare it before the game's session, whose end writes the last lines.
class GameLog {
public:
    explicit GameLog(std::string folder) : folder_(std::move(folder)) {}
    GameLog(const GameLog&) = delete;
    ~GameLog() {
        // A test that ends by an exception has failed, too, but nobody knows yet.
        if (hasTestFailed() || std::uncaught_exceptions() > 0 || std::getenv("GAME_LOG")) print();
    }

    // One line each, which begins with W, E or C: a warning, an error, something critical.
    std::vector<std::string> warnings() const;

    // Set by test programs; benchmarks have no tests.
    static inline bool (*hasTestFailed)() = [] { return false; };

private:
    void print() const;

    std::string folder_;
};
