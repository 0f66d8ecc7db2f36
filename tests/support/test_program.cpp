#include <gtest/gtest.h>

#include "support/game_log.h"

// Stands in every test program.
[[maybe_unused]] static const bool knowsOutcome = (GameLog::hasTestFailed = testing::Test::HasFailure, true);
