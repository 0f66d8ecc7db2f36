#include <gtest/gtest.h>
#include <openssl/rand.h>

#include <atomic>
#include <iostream>
#include <random>

#include "support/game_log.h"

// Stands in every test program.
[[maybe_unused]] static const bool knowsOutcome = (GameLog::hasTestFailed = testing::Test::HasFailure, true);

namespace {

// All chance in the program follows from one seed, so that a test which fails does it again. `--gtest_random_seed`
// takes another one, and so does each round of `--gtest_repeat`.
class Chance final : public testing::EmptyTestEventListener {
    // Each thread has its own numbers, whatever the others draw meanwhile.
    static inline std::atomic<std::uint64_t> threads_ = 0;
    static inline thread_local std::mt19937_64 numbers_{++threads_};
    int seed_ = 0;

    static int fill(unsigned char* bytes, int count) {
        for (int i = 0; i < count; ++i) bytes[i] = static_cast<unsigned char>(numbers_() >> 56);
        return 1;
    }
    void OnTestIterationStart(const testing::UnitTest&, int round) override {
        seed_ = GTEST_FLAG_GET(random_seed) + round;
    }
    void OnTestStart(const testing::TestInfo&) override {
        // The first use of a thread's numbers counts it.
        std::mt19937_64& numbers = numbers_;
        threads_ = 1000 * static_cast<std::uint64_t>(seed_);
        numbers.seed(++threads_);
    }
    void OnTestEnd(const testing::TestInfo& test) override {
        if (test.result()->Failed()) std::cerr << "Its chance was --gtest_random_seed=" << seed_ << '\n';
    }

public:
    Chance() {
        static const RAND_METHOD method{nullptr, fill, nullptr, nullptr, fill, [] { return 1; }};
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wdeprecated-declarations"
        RAND_set_rand_method(&method);
#pragma GCC diagnostic pop
    }
};

[[maybe_unused]] const bool isRepeatable =
    (testing::UnitTest::GetInstance()->listeners().Append(new Chance), true);

}  // namespace
