/*
 * Plays a word puzzle through the feature: configuration in, guesses submitted, marks out. Start
 * builds the feature over a world that lives as long as the test, so a second Start works as a
 * restart that finds what was saved. Submit and Marks then work on rows of the item that Start
 * fetched.
 */
#include "wordguess/puzzle/wordle_feature.h"

#include <gtest/gtest.h>

#include "engine/base/text.h"
#include "features/support.h"

namespace Kestrova::Tillwick {
namespace {

// One puzzle of four rows that runs on the world's day, 10 May 2026.
struct WordleFeatureTest : testing::Test {
    void Start(const std::string& word) {
        // The old feature must go first; the assignment below would otherwise build the new one
        // while the old still lives.
        feature.reset();
        world.Join(528);
        world.sections.texts["wordle"] =
            R"({"c": [{"id": 7, "st": 1778371200, "et": 1778457600, "a": 4, "mh": 2, "tomp": 30,
            "set": ["en", ")" +
            word + R"("], "r": {"skus": [1, 15]}}]})";
        feature = std::make_unique<WordleFeature>(world.Context());
        const auto start = feature->StartAsync({});
        world.session.runUntil([&] { return start.isDone(); });
        item = feature->TryGetCurrentItem();
    }
    WordleAttemptPtr Submit(const std::u16string& word) {
        const WordleAttemptPtr row = item->GetAttemptData();
        for (const char16_t letter : word) row->TryAddKey(letter);
        item->UpdateAttempt(*row);
        // Marked as valid by hand, so a guess such as BXXBB needn't be a word.
        item->SetAttemptValid(*row);
        item->CheckWordleAttempt(*row);
        return row;
    }
    static std::string Marks(const WordleAttemptData& row) {
        std::string marks;
        // Indexed by the state's number, so the signs follow the order of the enumeration: empty,
        // typed, absent, elsewhere, in place.
        for (const WordleCharData& cell : row.WordleChars) marks += "?.-yG"[static_cast<int>(cell.State)];
        return marks;
    }

    Testing::FeatureWorld world;
    std::unique_ptr<WordleFeature> feature;
    WordleItemPtr item;
};

TEST_F(WordleFeatureTest, LettersCountAsOftenAsTheWordHasThem) {
    struct Case {
        const char* word;
        const char16_t* guess;
        const char* marks;
    };
    // Right places are settled first: in BBBXX the second and third B use up both of ABBEY's, so
    // the first gets none. In BXXBB two are misplaced and the third is one too many. ß stays one
    // letter.
    for (const Case& each : {Case{"ALLEY", u"LLAMA", "yGy--"}, Case{"ABBEY", u"BBBXX", "-GG--"},
                             Case{"ABBEY", u"BXXBB", "y--y-"}, Case{"STRAßE", u"STRAßE", "GGGGGG"}}) {
        Start(each.word);
        ASSERT_TRUE(item);
        EXPECT_EQ(Marks(*Submit(each.guess)), each.marks) << each.word;
    }
}

TEST_F(WordleFeatureTest, TheRowThatWasBoughtAfterALossIsThereAfterARestart) {
    Start("ABBEY");
    item->InitCurrentLevel();
    for (int i = 0; i < 4; ++i) Submit(u"BXXBB");
    feature->CompleteWordleLevel(*item, false, {}, false, false);
    EXPECT_FALSE(item->PurchaseTryOnceMore({})) << "without coins";
    world.player.Inventory().Add({SkuId::Coins, 50}, {"Test", "Test"});
    EXPECT_TRUE(item->PurchaseTryOnceMore({}));
    EXPECT_FALSE(item->PurchaseTryOnceMore({})) << "once";
    // 50 less the 30 of `tomp`; the refused purchases cost nothing.
    EXPECT_EQ(world.player.Inventory().GetSkuAmount(SkuId::Coins), 20);
    item->GetAttemptData()->TryAddKey(u'A');
    feature->SaveWordleItemChanges(*item);

    Start("ABBEY");
    ASSERT_TRUE(item) << "it goes on";
    const WordleAttemptPtr row = item->GetAttemptData();
    // The bought row takes the place of the fourth, index 3, rather than adding a fifth; its
    // single typed letter is back.
    EXPECT_EQ(row->AttemptIndex, 3);
    EXPECT_EQ(Marks(*row), ".????");
    EXPECT_EQ(Marks(*item->CurrentAttempts()[2]), "y--y-");
    EXPECT_FALSE(item->CanUseOnceMore());
}

}  // namespace
}  // namespace Kestrova::Tillwick
