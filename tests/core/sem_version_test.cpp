/*
 * Pins down which version texts can be read, how they are written in the full and the usual form,
 * and how versions compare. Parsed texts are the input nearly everywhere, so a change in the
 * parser shows up in the ordering test too.
 */
#include "core/api/sem_version.h"

#include <gtest/gtest.h>

#include <vector>

#include "engine/base/error.h"

namespace Kestrova::Versioning {
namespace {

TEST(SemVersion, ReadsLenientTexts) {
    struct Case {
        const char *text, *full, *usual;
    };
    // Missing numbers become 0 and a fourth one is dropped. The usual form leaves out a patch of 0
    // only when no suffix follows: "1.2" stays "1.2", but "1.2+exp" becomes "1.2.0+exp".
    for (const Case& each :
         std::vector<Case>{{"1", "1.0.0", "1.0"},
                           {"1.2", "1.2.0", "1.2"},
                           {"1.2.3.4", "1.2.3", "1.2.3"},
                           {"1.2.3.", "1.2.3", "1.2.3"},
                           {"1.2.3-beta.1+build.7", "1.2.3-beta.1+build.7", "1.2.3-beta.1+build.7"},
                           {"1.2+exp", "1.2.0+exp", "1.2.0+exp"},
                           {"1.0+build-5", "1.0.0-5", "1.0.0-5"},
                           {"1.2.3-", "1.2.3", "1.2.3"}}) {
        const SemVersion version = SemVersion::Parse(each.text);
        EXPECT_EQ(version.ToString("f"), each.full) << each.text;
        EXPECT_EQ(version.ToString(), each.usual) << each.text;
    }
    // Blanks, signs, empty parts and numbers above 2147483647 are refused: TryParse returns
    // nothing where Parse throws.
    for (const char* text : {"", "v1", "1..2", "1.a", " 1", "1 ", "+1", "1.-2", "2147483648"}) {
        EXPECT_FALSE(SemVersion::TryParse(text)) << text;
        EXPECT_THROW(SemVersion::Parse(text), engine::Error) << text;
    }
    EXPECT_EQ(SemVersion::Parse("1.2.3+abc").ToString("mmp"), "1.2.3");
    EXPECT_THROW(SemVersion(1, 2, 3).ToString("X"), engine::Error);
}

TEST(SemVersion, OrdersReleasesAfterTheirPreReleases) {
    // Pre-release parts compare as text, so alpha.10 comes before alpha.2. The loop bound 8
    // repeats the size of this list and must change with it.
    const char* ordered[] = {"0.9.9", "1.0.0-alpha.10", "1.0.0-alpha.2", "1.0.0-beta",
                             "1.0.0", "1.0.1",          "1.1",           "2"};
    for (int i = 0; i + 1 < 8; ++i) {
        EXPECT_TRUE(SemVersion::Parse(ordered[i]).CompareTo(SemVersion::Parse(ordered[i + 1])) < 0)
            << ordered[i];
    }
    // Build parts don't count in equality. An empty pre-release part compares as 0 against none,
    // yet the two aren't equal.
    EXPECT_EQ(SemVersion::Parse("1+a"), SemVersion::Parse("1+b"));
    EXPECT_TRUE(SemVersion::Parse("1-").CompareTo(SemVersion::Parse("1")) == 0);
    EXPECT_FALSE(SemVersion::Parse("1-") == SemVersion::Parse("1"));
    // Minor and patch take two digits each: 1 * 10000 + 23 * 100 + 4 = 12304. A major number of
    // 100 is already refused.
    EXPECT_EQ(SemVersion(1, 23, 4).ToVersionCode(), 12304);
    EXPECT_THROW(SemVersion(100, 0, 0).ToVersionCode(), engine::Error);
}

}  // namespace
}  // namespace Kestrova::Versioning
