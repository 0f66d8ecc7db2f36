/*
 * Compares, sorts and capitalises text by the rules of a language, and ties the current culture to
 * the session.
 */
#include "engine/base/culture.h"

#include <gtest/gtest.h>

#include "engine/base/error.h"
#include "engine/base/session.h"

namespace engine {
namespace {

TEST(Culture, ComparesAndWritesAsItsReadersDo) {
    const Culture& english = Culture::get("en");
    const Culture& turkish = Culture::get("tr-TR");
    const Culture& hebrew = Culture::get("he");
    // Cultures are shared objects, so their addresses can be compared.
    EXPECT_EQ(&english, &Culture::get("en"));
    EXPECT_TRUE(english.equalsIgnoreCase("Barn", "BARN"));
    EXPECT_FALSE(english.equalsIgnoreCase("cafe", "café"));
    EXPECT_TRUE(english.compareIgnoreCase("apple", "Barn") < 0);
    EXPECT_EQ(english.sortKey("Barn"), english.sortKey("bARN"));
    EXPECT_NE(english.sortKey("barn"), english.sortKey("bark"));
    EXPECT_EQ(english.sortKey(std::string(200, 'a')), english.sortKey(std::string(200, 'A')));
    // Turkish keeps the dot on a capital i, where other languages write I.
    EXPECT_EQ(turkish.toUpper("iğ"), "İĞ");
    EXPECT_EQ(turkish.twoLetterCode(), "tr");
    EXPECT_TRUE(hebrew.isRightToLeft());
    EXPECT_FALSE(english.isRightToLeft());
    EXPECT_THROW(Culture::get("1234"), Error);
}

TEST(Culture, EachSessionBeginsWithoutALanguage) {
    {
        Session session;
        Culture::setCurrent(Culture::get("de"));
        EXPECT_EQ(Culture::current().name(), "de");
    }
    // German was set in the session before; a new one starts from the invariant culture again.
    Session session;
    EXPECT_EQ(&Culture::current(), &Culture::invariant());
}

}  // namespace
}  // namespace engine
