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

TEST(Bidi, GivesTheCharactersFromTheRightEnd) {
    struct Case {
        const char *text, *order;
    };
    for (const Case& c : std::initializer_list<Case>{
             {"שלום", "שלום"},
             {"שלום 123", "שלום 321"},
             {"רמה Level 5!", "רמה 5 leveL!"},
             {"(שלום)", ")שלום("},
             {"א <b>12</b> ב", "א <b>21</b> ב"},
             {"א <color=#FF0000>ab <b>cd</b></color> ב<sprite=0>",
              "א <color=#FF0000><b>dc</b> ba</color> ב<sprite=0>"},
             {"א < ב", "א > ב"},
             {"א\nב 12", "א\nב 21"},
             {"סלא e\u0301f", "סלא fe\u0301"},
             // Letters take the forms of their places, and two of them become one.
             {"سلام", "\uFEB3\uFEFC\uFEE1"},
             {"", ""},
         }) {
        EXPECT_EQ(toRightToLeftOrder(c.text), c.order) << c.text;
    }
}

}  // namespace
}  // namespace engine
