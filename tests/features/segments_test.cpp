/*
 * Covers the segment building blocks without any services around them: queries over memberships,
 * the expression language, the collection that changes with time, the filtering of items, and the
 * typed reading of properties. Expressions are evaluated against a player and device with fixed
 * data, and the tests that depend on time set the session clock first, so limits can be checked
 * exactly. The collection hands out queries as snapshots, and filtering ranks items by the
 * segments such a query contains.
 */
#include "features/api/segments.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/api/key_value.h"
#include "engine/base/error.h"
#include "engine/base/session.h"
#include "features/api/segment_catalogue.h"
#include "features/api/segment_filtering.h"
#include "features/segments/bi_property_collection.h"
#include "features/segments/segment_collection.h"
#include "player/api/player2.h"

namespace Kestrova::Segments {
namespace {

using engine::DateTime;
using engine::TimeSpan;
using testing::ElementsAre;

// The members hold unconditionally, so a result depends on ids and priorities alone.
SegmentQuery QueryOf(std::initializer_list<std::pair<int, int>> idsAndPriorities) {
    std::vector<SegmentPtr> members;
    for (const auto& [id, priority] : idsAndPriorities)
        members.push_back(Segment::FromValue(id, true, {}, priority));
    return SegmentQuery(std::move(members));
}

TEST(SegmentQuery, JoinsMembershipsByTheGate) {
    const SegmentQuery query = QueryOf({{2, 5}, {9, 5}, {1, 7}});
    // Segment 1 leads with priority 7. Segments 9 and 2 share priority 5, and the higher id goes
    // first.
    EXPECT_EQ(query.ToString(), "[1, 9, 2]");
    struct Case {
        SegmentLogicGate gate;
        std::vector<std::int32_t> ids;
        bool answer;
        int top;  // 0 for none
    };
    using enum SegmentLogicGate;
    // An empty list is true for And and false for Or and Nand. Xor asks for exactly one hit and
    // counts repeats, so {2, 2} fails. The top segment is the matching one that ranks highest: 9
    // for {3, 2, 9}, since 3 is no member and 9 precedes 2. The negated gates report none even
    // when they are true.
    for (const Case& c : std::vector<Case>{{Nop, {1}, false, 0},
                                           {And, {}, true, 0},
                                           {And, {2, 1}, true, 1},
                                           {And, {1, 3}, false, 0},
                                           {Or, {}, false, 0},
                                           {Or, {3, 2, 9}, true, 9},
                                           {Xor, {3, 2}, true, 2},
                                           {Xor, {2, 2}, false, 0},
                                           {Nand, {}, false, 0},
                                           {Nand, {1, 3}, true, 0},
                                           {Nor, {3}, true, 0},
                                           {Xnor, {1, 2}, true, 0}}) {
        // Starts from null in each round, so a pointer left by an earlier case cannot pass for a
        // result.
        const Segment* top = nullptr;
        EXPECT_EQ(query.Contains(c.ids, c.gate, &top), c.answer) << engine::enumName(c.gate);
        EXPECT_EQ(top ? top->Id() : 0, c.top) << engine::enumName(c.gate);
        EXPECT_EQ(query.Contains(c.ids, c.gate), c.answer) << engine::enumName(c.gate);
    }
    // A value outside the enumeration is an error, unlike Nop, which simply answers false.
    EXPECT_THROW(query.Contains(std::vector{1}, static_cast<SegmentLogicGate>(9)), engine::Error);
    // Segment 1 alone would satisfy the gate, but 2 is a member too and its exclusion decides.
    EXPECT_FALSE(query.ContainsExcept(std::vector{1}, And, std::vector{2}));
    // The entry x is no number and is passed over without spoiling the list, so 9 still matches.
    EXPECT_TRUE(query.ContainsCsvAny("4, x,9"));
    EXPECT_FALSE(query.ContainsCsvAny(""));
}

class ExpressionTest : public testing::Test {
protected:
    ExpressionTest() : player("device-1", "2.0") {
        // The time limits in the table depend on this noon. The install at 13:00 the day before is
        // 23 hours or 1380 minutes old, and the purchase at midnight is 36 hours or 2160 minutes
        // old.
        session.clock().setUtcNow(DateTime(2026, 5, 10, 12));
        PlayerDto record;
        record.uid = "AbC";
        record.l = 20;
        // The record holds 99 runs, yet the table expects SessionCount 100, because the present
        // session is counted as well.
        record.runs = 99;
        record.dgroup = "B";
        record.cc = "AT";
        record.tsi = DateTime(2026, 5, 9, 13);
        record.tsr = DateTime(2026, 5, 9, 13);
        // This single payment makes the player a payer and sets both the total and the median to
        // 4.99. The total must match the range 4.99-4.99 exactly.
        record.payments = {{DateTime(2026, 5, 9), "gold", "t1", engine::Decimal::fromDouble(4.99).value()}};
        player.Initialize(&record);
        settings.SetValue("InstallReferrer:Campaign", "Promo");
        PropertyExpressions::AddCommonAppProperties(factory, player, settings,
                                                    {"Android", "13.1", "Pixel 8 pro"});
    }

    // Declared first, so the session exists before the player and the settings and outlives them.
    engine::Session session;
    Player2 player;
    KeyValue::DictionaryKeyValueStorage settings;
    PropertyExpressions::SegmentPropertyExpressionFactory factory;
};

TEST_F(ExpressionTest, DecidesByPlayerAndDevice) {
    // Unreadable text gives a segment that evaluates to false; it does not throw. The prefix pe$
    // is case-sensitive, the gate name is not. An unknown property such as Colour is ignored, but
    // if nothing else remains the answer is false. Both range ends are included, and a reversed
    // range is not swapped: 30-10 rejects level 20. The reversed 1440-0 is false even under nor,
    // where a mere mismatch would have given true.
    const std::pair<const char*, bool> cases[] = {
        // The language itself
        {"true", true},
        {"TRUE", true},
        {"yes", false},
        {"", false},
        {"Payer:true", false},
        {"PE$and|Payer:true", false},
        {"pe$nop|Payer:true", false},
        {"pe$ and|Payer:true", false},
        {"pe$and|", false},
        {"pe$AND|Payer:true", true},
        {"pe$and|Payer:true|Colour:blue", true},
        {"pe$and|Colour:blue", false},
        {"pe$and| Payer : true |", true},
        {"pe$and|Payer:true|Payer:false", false},
        {"pe$or|Payer:true|Payer:false", true},
        {"pe$xor|Payer:true|Payer:false", true},
        {"pe$xnor|Payer:true|Payer:false", false},
        {"pe$nand|Payer:true|Payer:false", true},
        {"pe$nor|Payer:true|Payer:false", false},
        // Ranges
        {"pe$and|LevelRange: 10 - 20", true},
        {"pe$and|LevelRange:20", true},
        {"pe$and|LevelRange:21", false},
        {"pe$and|LevelRange:30-10", false},
        {"pe$or|LevelRange:-5|LevelRange:5-|LevelRange:a", false},
        {"pe$and|SessionCount:100", true},
        {"pe$and|Ltv:4.99-4.99", true},
        {"pe$and|MedianPurchase:5", false},
        {"pe$and|Ltv:1e0", false},
        {"pe$and|InstallTime:1778331600-1778331600", true},
        {"pe$and|TimeSinceInstall:0-1440", true},
        {"pe$nor|TimeSinceInstall:1440-0", false},
        {"pe$and|TimeSincePurchase:2161", false},
        {"pe$and|NumberOfDeposits:1-1|DaysActive:1", true},
        // Lists
        {"pe$and|DiffGroup:A,b", true},
        {"pe$and|CountryCode:/DE", true},
        {"pe$and|CountryCode:de,at", true},
        {"pe$and|CountryCode:/AT", false},
        {"pe$and|UserList:abc", false},
        {"pe$and|UserList:x, AbC", true},
        {"pe$and|LanguageList:en", true},
        {"pe$and|install_campaigns:summer_promo", true},
        {"pe$and|install_networks:any", false},
        {"pe$and|AdBlock:false|isJoinedToMailingList:false", true},
        // The device
        {"pe$and|DeviceList:/pixel", false},
        {"pe$nor|DeviceList:/Galaxy", false},
        {"pe$and|DeviceList:Galaxy,,Nexus", true},
        {"pe$and|DeviceList:PIXEL", true},
        {"pe$and|PlatformList:android,ios", true},
        {"pe$and|PlatformList:/android", false},
        {"pe$and|PlatformList:andro", false},
        {"pe$and|SystemVersionRange:130000-139999", true},
    };
    // In lists a leading slash negates, so /DE accepts a player from AT. UserList compares case,
    // while DiffGroup and CountryCode do not. DeviceList looks for its entry inside the device
    // name, so PIXEL finds "Pixel 8 pro" and the empty entry in "Galaxy,,Nexus" fits any device.
    // PlatformList wants the whole name, hence andro fails. For install_campaigns the stored
    // "Promo" is sought inside the entry "summer_promo".
    for (const auto& [expression, isMember] : cases) {
        EXPECT_EQ(factory.CreateSegment(7, "", 0, expression)->Evaluate(), isMember) << expression;
    }
}

TEST_F(ExpressionTest, APropertyThatFailsRejectsTheSegment) {
    // An error thrown while a property is being created is not treated like unreadable text: it
    // leaves CreateExpression as an exception.
    factory.Add("Broken",
                [](const std::string&, std::string_view) -> PropertyExpressions::SegmentPropertyPtr {
                    throw engine::Error("no");
                });
    // A property name can be registered once; a second attempt throws and does not replace the
    // first.
    EXPECT_THROW(factory.Add("Broken", PropertyExpressions::Flag([] { return true; })), engine::Error);
    try {
        factory.CreateExpression("pe$and|Broken:x");
        // Reached if nothing was thrown, in which case the checks in the handler would be skipped
        // unnoticed.
        FAIL();
    } catch (const engine::Error& error) {
        EXPECT_EQ(error.kind(), engine::ErrorKind::InvalidData);
        // The message names the property and quotes its own value x, not the whole expression.
        EXPECT_EQ(error.message(), "Failed to parse segment property Broken from expression 'x'");
    }
}

TEST(SegmentCollection, FollowsChangesAndTheTime) {
    engine::Session session;
    const DateTime now = DateTime(2026, 5, 10);
    session.clock().setUtcNow(now);
    Collections::AsyncSegmentCollection segments;
    std::string failure;
    // Set before the broken segment is added, since its evaluation error arrives here and is not
    // thrown at the caller.
    segments.SetUnhandledExceptionHandler([&](const engine::Error& error) { failure = error.message(); });
    EXPECT_EQ(segments.Query()->ToString(), "[0]");

    struct Broken final : ISegmentExpression {
        bool Evaluate() const override { throw engine::Error("no"); }
    };
    // Ends two seconds after now, which the clock steps below first approach and then pass.
    const SegmentPtr passing = Segment::FromExpirationTime(5, {}, 1, now + TimeSpan::fromSeconds(2));
    EXPECT_EQ(passing->ToString(), "Segment_5 (5) Priority=1 (expires at 2026-05-10 00:00:02Z)");
    segments.TryAdd(passing);
    segments.TryAdd(Segment::FromExpression(12, {}, 0, std::make_shared<Broken>()));
    // An id already in use is refused with false, whereas adding the built-in segment 0 is an
    // error.
    EXPECT_FALSE(segments.TryAdd(Segment::FromValue(5, true)));
    EXPECT_THROW(segments.TryAdd(Segment::All()), engine::Error);
    const SegmentQueryPtr before = segments.Query();
    // Segment 12 was accepted but is no member, because its evaluation failed. Segment 0 is there
    // without having been added.
    EXPECT_EQ(before->ToString(), "[5, 0]");
    EXPECT_EQ(failure, "Error while evaluating segment 12.");

    session.step(1.01);
    // Nothing has changed after 1.01 seconds, so the same query object comes back, not just an
    // equal one.
    EXPECT_EQ(segments.Query(), before);
    // The clock now stands at 2.02 seconds, past the expiry of segment 5.
    session.step(1.01);
    EXPECT_EQ(segments.Query()->ToString(), "[0]");

    // The same ids, but another priority: queries must know it.
    segments.Set(Segment::FromValue(12, true, {}, 1));
    // Set replaces the entry for 12 where TryAdd would refuse. This query is a snapshot: it still
    // reports priority 1 after the next Set, while a new query reports 9.
    const SegmentQueryPtr low = segments.Query();
    segments.Set(Segment::FromValue(12, true, {}, 9));
    EXPECT_EQ(segments.Query()->Find(12)->Priority(), 9);
    EXPECT_EQ(low->Find(12)->Priority(), 1);

    // Disposing twice is allowed. Afterwards a query throws, but looking up a single segment still
    // works.
    segments.Dispose();
    segments.Dispose();
    EXPECT_THROW(segments.Query(), engine::Error);
    EXPECT_TRUE(segments.TryGetValue(0));
    // Time goes on after disposal to show that the collection no longer reacts to it with an
    // error.
    session.step(5);
}

TEST(SegmentFiltering, PrefersItemsOfMoreImportantSegments) {
    struct Item final : ISegmentFilterable {
        Item(const char* name_, std::vector<std::int32_t> ids_, SegmentLogicGate gate_,
             std::vector<std::int32_t> not_ = {})
            : name(name_), ids(std::move(ids_)), excluded(std::move(not_)), gate(gate_) {}
        // The spans point into the item's own vectors, so they are valid as long as the item lives
        // and its lists are unchanged.
        std::span<const std::int32_t> Segments() const override { return ids; }
        std::span<const std::int32_t> ExcludeSegments() const override { return excluded; }
        SegmentLogicGate SegmentsGate() const override { return gate; }
        std::string name;
        std::vector<std::int32_t> ids, excluded;
        SegmentLogicGate gate;
    };
    using enum SegmentLogicGate;
    std::vector<std::unique_ptr<Item>> items;
    items.push_back(std::make_unique<Item>("open", std::vector<std::int32_t>(), And));
    // With braces this is a list holding the one id 5; parentheses would make five zeros.
    items.push_back(std::make_unique<Item>("low", std::vector{5}, Or));
    items.push_back(std::make_unique<Item>("high", std::vector{9}, Or));
    items.push_back(std::make_unique<Item>("not for me", std::vector{9}, Or, std::vector{5}));
    items.push_back(std::make_unique<Item>("low too", std::vector{5}, Or));

    std::vector<std::string> names;
    // Segment 9 outranks 5, so "high" comes first. "low" and "low too" match through the same
    // segment and keep their given order. "open" names no segments, passes through And without a
    // top segment and goes last. "not for me" matches 9 but is dropped because it excludes 5.
    const SegmentQuery query = QueryOf({{5, 1}, {9, 3}});
    for (const Item* item : FilterMany(items, query)) names.push_back(item->name);
    EXPECT_THAT(names, ElementsAre("high", "low", "low too", "open"));
    // The extra test removes the best match, so the next in rank is returned.
    const Item* low =
        FilterOne(items, query, ItemTest<Item>([](const Item& item) { return item.name != "high"; }));
    EXPECT_EQ(low->name, "low");
    // Without memberships just the item that asks for no segment is left.
    EXPECT_EQ(FilterOne(items, QueryOf({}))->name, "open");
}

TEST(BiProperty, ComparesByWhatItsTextMeans) {
    engine::Session session;
    session.clock().setUtcNow(DateTime(2026, 5, 10));
    // Leaving out the expiry gives a property without an end.
    const auto make = [](const char* value, DateTime expiry = {}) {
        return BiProperties::BiProperty("p", value, expiry);
    };
    EXPECT_EQ(make(" -3 ").IntValue(), -3);
    EXPECT_EQ(make("1e3").FloatValue(), 1000);
    EXPECT_EQ(make(" True ").FlagValue(), true);
    const BiProperties::BiProperty nine = make("9.5"), one = make("1"),
                                   old = make("99", DateTime(2026, 5, 9));
    // As text, 10 would come before 9.5, so the comparison has to use the numbers.
    EXPECT_GT(make("10").CompareTo(&nine), 0);
    EXPECT_GT(make("true").CompareTo(&one), 0);
    // The old property expired a day before the clock's date, so its 99 ranks below a valid 1.
    EXPECT_LT(old.CompareTo(&one), 0);
    EXPECT_EQ(old.CompareTo(&old), 0);

    BiProperties::BiPropertyCollection properties;
    properties.Set(std::make_shared<BiProperties::BiProperty>("Session_Time", "5", DateTime()));
    // Names are found whatever their case, but an empty name is an error and not a miss.
    EXPECT_EQ(properties.TryGetValue("session_time")->IntValue(), 5);
    EXPECT_THROW(properties.TryGetValue(""), engine::Error);
}

}  // namespace
}  // namespace Kestrova::Segments
