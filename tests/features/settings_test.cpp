/*
 * Checks how texts in the configuration become settings. Tests put raw strings under their keys in
 * a FeatureWorld and read them back through the accessors, passing a SegmentQuery where the answer
 * depends on the player's segments. Unreadable text must lead to a fallback, to nothing, or to the
 * part of a list that could be read.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "features/api/app_tools.h"
#include "features/api/config_accessors.h"
#include "support.h"

namespace Kestrova::Tillwick {
namespace {

using Segments::Segment;
using Segments::SegmentQuery;
using testing::ElementsAre;

TEST(Settings, DependOnTheSegment) {
    Testing::FeatureWorld world;
    const SegmentQuery me({Segment::All(), Segment::FromValue(12, true)}), other({Segment::All()});
    struct Case {
        const char* value;
        int mine, others;
    };
    // The first entry for a segment of the query wins, and an unreadable entry ends the search. In
    // "12:4,x:3,0:6" me finds 4 before x, while other doesn't get as far as 0:6 and falls back on
    // 5.
    for (const Case& c : std::vector<Case>{{"12:4,0:5", 4, 5},
                                           {"12:4,x:3,0:6", 4, 5},
                                           {"12=4,0:6", 5, 5},
                                           {" 12 : 7 ", 7, 5},
                                           {"0:a", 5, 5}}) {
        world.configuration.SetValue("min_vote_to_store_review", c.value);
        EXPECT_EQ(GetMinVoteToStoreReview(world.configuration, me), c.mine) << c.value;
        EXPECT_EQ(GetMinVoteToStoreReview(world.configuration, other), c.others) << c.value;
    }
    // Just the first comma of a group parts the segment from the value, so b,c stays whole.
    EXPECT_EQ(AppTools::TryGetSegmentedValue("{x,a}, {12,b,c}{0,d}", me), "b,c");
    EXPECT_EQ(AppTools::TryGetSegmentedValue("{12,a}{0,b", other), std::nullopt);
    EXPECT_EQ(AppTools::TryGetSegmentedValues("{0,1.5,30}", other)->second, "30");
    EXPECT_EQ(AppTools::TryGetSegmentedValues("{0,1.5}", other), std::nullopt);
    // An empty list lets the player in; otherwise one of its numbers must be a segment of the
    // query.
    for (const auto& [list, mine] :
         std::vector<std::pair<const char*, bool>>{{"", true}, {"x,y", false}, {"3, 12", true}}) {
        world.configuration.SetValue("google_play_in_app_review_ss", list);
        EXPECT_EQ(IsGoogleReviewEnabled(world.configuration, me), mine) << list;
    }
}

TEST(Settings, FallBackOnWhatCanBeRead) {
    Testing::FeatureWorld world;
    const auto set = [&](const char* key, const char* value) { world.configuration.SetValue(key, value); };
    set("letterwheel_select_threshold", "abc");
    EXPECT_EQ(GetLetterWheelSelectThreshold(world.configuration), 120);
    EXPECT_EQ(StartGamePopupEnabledSegments(world.configuration), "0");
    EXPECT_EQ(GetNoInternetPlaySegments(world.configuration), std::nullopt);
    set("ping_uris", "https://a.example/x, nonsense,,http://b.example");
    std::vector<std::string> addresses;
    for (const engine::Uri& address : GetPingUris(world.configuration)) addresses.push_back(address.host);
    EXPECT_THAT(addresses, ElementsAre("a.example", "b.example"));
    set("android_inter_ad_units", "0123456789abcdef,0123456789abcde0");
    EXPECT_EQ(GetAndroidAdUnits(world.configuration, AdUnitKind::Inter).size(), 2u);
    set("android_inter_ad_units", "0123456789abcdef,short");
    // One malformed id empties the whole list, unlike the addresses above, where bad entries just
    // drop out.
    EXPECT_EQ(GetAndroidAdUnits(world.configuration, AdUnitKind::Inter).size(), 0u);
}

}  // namespace
}  // namespace Kestrova::Tillwick
