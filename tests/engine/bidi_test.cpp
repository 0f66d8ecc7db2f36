/*
 * The first letter decides the direction; digits, punctuation and tags in angle brackets are
 * passed over, and text without letters isn't right to left.
 */
#include "engine/base/bidi.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

TEST(Bidi, TheFirstLetterDecides) {
    for (const char* text : {"שלום", "<b>12 שלום</b> hello", "- مرحبا"})
        EXPECT_TRUE(startsRightToLeft(text)) << text;
    for (const char* text : {"", "12", "Hello שלום", "<שלום> x", "жук"})
        EXPECT_FALSE(startsRightToLeft(text)) << text;
}

}  // namespace
}  // namespace engine
