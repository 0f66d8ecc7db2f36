/*
 * Plays shipped levels to their end and checks that they can be solved and don't repeat. A bank
 * opened over a transport without services reads the shipped files; its records are built into
 * games, and a solver with a word list finds the words to play. The second test packs a small bank
 * of its own, points the shipped folder at it before opening it, and saves and restores the game
 * after each word.
 */
#include <algorithm>
#include <deque>
#include <set>

#include "data/support.h"
#include "engine/base/record.h"
#include "engine/base/text.h"
#include "engine/files/files.h"
#include "engine/files/paths.h"
#include "puzzle/api/game_save.h"
#include "puzzle/api/level_bank.h"
#include "puzzle/api/level_reading.h"
#include "puzzle/api/level_record.h"
#include "puzzle/api/level_rules.h"
#include "tools/levels/packing.h"

namespace Kestrova::WordPuzzle {
namespace {

using Status = WordPuzzleMoveResultStatus;

struct GroupC final : LevelBank::ILevelDiffConfig {
    LevelBank::LevelDiffGroup GetDiffGroup() const override { return LevelBank::LevelDiffGroup::C; }
};

// A patient player with a dictionary: tries every word that the wheel can form.
class Solver {
public:
    // Sorted letters and mask are worked out once here, because `WordsOf` goes through the whole
    // list for each level.
    explicit Solver(const std::string& dictionary) {
        for (const std::string_view line : engine::split(dictionary, '\n')) {
            if (line.starts_with('#')) continue;
            for (const std::string_view word : engine::split(line, ' ')) {
                if (word.empty()) continue;
                const std::u32string letters = Sorted(word);
                _words.push_back({std::string(word), letters, Mask(letters)});
            }
        }
    }
    std::vector<std::string> WordsOf(const std::string& letters) const {
        const std::u32string sorted = Sorted(letters);
        const unsigned mask = Mask(sorted);
        std::vector<std::string> words;
        for (const Word& word : _words) {
            // The cheap mask test comes first. `includes` then decides on the sorted letters and
            // counts doubles: for the wheel "act", "tact" passes the mask but needs a second t.
            if (!(word.mask & ~mask) && std::ranges::includes(sorted, word.sorted))
                words.push_back(word.text);
        }
        return words;
    }

private:
    struct Word {
        std::string text;
        std::u32string sorted;
        unsigned mask;
    };
    static std::u32string Sorted(std::string_view text) {
        std::u32string letters;
        for (std::size_t i = 0; i < text.size();) letters += engine::nextCharacter(text, i);
        std::ranges::sort(letters);
        return letters;
    }
    // Whoever needs a bit that the wheel lacks can't be formed; the others need a closer look.
    static unsigned Mask(std::u32string_view letters) {
        unsigned mask = 0;
        // Letters 32 apart share a bit, so "ä" (228) and "d" (100) both set bit 4. Such a clash
        // lets a word through to the closer look but never drops one that fits.
        for (const char32_t letter : letters) mask |= 1u << (letter % 32);
        return mask;
    }
    std::vector<Word> _words;
};

class ShippedLevelsTest : public Testing::SessionTest {
protected:
    std::shared_ptr<LevelBank::ILevelBank> Open(const std::string& name) {
        return LevelBank::CreateShippedLevelBank(name, "https://content.example/", log, *factory);
    }
    std::shared_ptr<Http::HttpClientFactory> factory = [this] {
        Http::HttpClientFactoryBuilder builder(log);
        builder.UseMessageHandler(std::make_shared<engine::LocalTransport>());
        return builder.Build();
    }();
};

class LevelsOfALanguageTest : public ShippedLevelsTest, public testing::WithParamInterface<const char*> {};

INSTANTIATE_TEST_SUITE_P(All, LevelsOfALanguageTest, testing::Values("en", "de", "es"),
                         [](const auto& info) { return std::string(info.param); });

TEST_P(LevelsOfALanguageTest, CanAllBeSolvedFromTheWheelAndDontRepeatEachOther) {
    const std::string language = GetParam();
    const engine::Culture& culture = engine::Culture::get(language);
    const std::string words = engine::inSource("content/levels/words/") + language;
    const Solver solver(engine::files::readAll(words + "-known.txt"));
    const auto bank = Open("banks/main.json");
    int count = 0;
    std::set<std::string> wheels;
    std::deque<std::string> lately;  // long words of the last levels
    for (int number = 1; number <= 1200; ++number, ++count) {
        SCOPED_TRACE("level " + std::to_string(number));
        const WordPuzzleChunkLevelDto record =
            Result(LevelBank::GetEncryptedLevelDto(*bank, language, number, GroupC()));
        const WordPuzzleGamePtr game = WordPuzzleGame::Create(BuildLevel(record, culture));
        game->Start(0);
        const std::vector<std::string> found = solver.WordsOf(culture.toLower(record.letters));
        for (const std::string& word : found) {
            if (game->IsCompleted()) break;
            EXPECT_NE(game->PlayWord(word).Status, Status::WrongWord) << word;
        }
        EXPECT_EQ(game->State(), WordPuzzleGameStatus::Completed) << game->Grid().ToString();
        // A word that the solver finds but the level lacks makes the two numbers differ, even if
        // the game was completed before that word was tried.
        EXPECT_EQ(game->Words().Count() + game->ExtraWords().Count(), found.size());

        EXPECT_LE(record.rows, 10);
        EXPECT_LE(record.cols, 10);
        std::string wheel = record.letters;
        // Sorting makes wheels with the same letters in another order equal; the set covers the
        // 1200 levels of one language.
        std::ranges::sort(wheel);
        EXPECT_TRUE(wheels.insert(wheel).second) << "the same wheel again";
        // A word of four letters or more may not come again while it is remembered. The memory is
        // cut to 40 after each level, and as words are added at once, a repeat within the level
        // counts too.
        for (const auto& word : game->Words().All()) {
            if (word->Length() < 4) continue;
            EXPECT_EQ(std::ranges::count(lately, word->WordStr()), 0) << word->WordStr() << " again";
            lately.push_back(word->WordStr());
        }
        while (lately.size() > 40) lately.pop_front();
    }
    // After the loop `count` is 1200, so this asks for level 1201 and expects the list to go on at
    // 841, a loop of 360 levels.
    EXPECT_EQ(Result(LevelBank::ReadDiffConfig(*bank, language, count + 1, GroupC())).custom, "841.bytes");
}

TEST_F(ShippedLevelsTest, OfALanguageWrittenFromRightToLeftArePlayedAndRestored) {
    Levels::PackBank(engine::inSource("tests/puzzle/levels"), "test.json", folder / "shipped/banks");
    engine::Paths::current().shipped = {folder / "shipped"};
    const auto bank = Open("banks/test.json");
    const PluginSerializer plugins;
    const TriggerSerializer triggers;
    for (int number = 1; number <= 6; ++number) {
        const auto record = Result(LevelBank::GetEncryptedLevelDto(*bank, "he", number, GroupC()));
        WordPuzzleGamePtr game = WordPuzzleGame::Create(BuildLevel(record, engine::Culture::get("he")));
        game->Start(0);
        const std::size_t count = game->Words().Count();
        for (std::size_t i = 0; i < count; ++i) {
            // The game is replaced after every word, so the word is looked up again by its index,
            // which works just if a restored game keeps its words in the same order.
            const WordPuzzleWord& word = *game->Words().All()[i];
            // The reader's first letter stands on the right.
            if (word.IsHorizontal()) EXPECT_GT(word.Cells().front()->X(), word.Cells().back()->X());
            EXPECT_EQ(game->PlayWord(word.WordStr()).Status, Status::CellsRevealed) << word.WordStr();
            const std::string save = engine::toJson(GetSerializableState(*game, plugins, triggers));
            // The restored game goes on without another Start, and the next word must still reveal
            // cells in it.
            game = CreateGame(engine::fromJson<WordPuzzleGameDto>(save), plugins, triggers);
        }
        EXPECT_EQ(game->State(), WordPuzzleGameStatus::Completed);
    }
}

}  // namespace
}  // namespace Kestrova::WordPuzzle
