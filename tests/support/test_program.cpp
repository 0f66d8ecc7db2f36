#include <gtest/gtest.h>
#include <openssl/rand.h>

#include <mutex>
#include <random>

#include "support/game_log.h"

// Stands in every test program.
[[maybe_unused]] static const bool knowsOutcome = (GameLog::hasTestFailed = testing::Test::HasFailure, true);

namespace {

// All chance in the program follows from one seed, so that a test which fails does it again. `--gtest_random_seed`
// takes another one.
class Chance final : public testing::EmptyTestEventListener {
    static inline std::mutex mutex_;
    static inline std::mt19937_64 numbers_;

    static int fill(unsigned char* bytes, int count) {
        const std::lock_guard lock(mutex_);
        for (int i = 0; i < count; ++i) bytes[i] = static_cast<unsigned char>(numbers_() >> 56);
        return 1;
    }
    void OnTestStart(const testing::TestInfo&) override {
        const std::lock_guard lock(mutex_);
        numbers_.seed(static_cast<std::uint64_t>(GTEST_FLAG_GET(random_seed)));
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
