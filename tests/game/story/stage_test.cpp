/*
 * Runs story scripts in the real game and checks what they show, store and leave behind. Theatre
 * brings the game past its introduction and starts scripts through NovelController, whose callback
 * sets isOver; taps then read on, answer or skip. Two tests do without Theatre because they are
 * about the stories told at the very start. Stories and popups share the screen, so several tests
 * check which of them waits for the other.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "engine/base/json.h"
#include "engine/base/log.h"
#include "game/running_game.h"
#include "platform/services.h"
#include "story/stage/novel_controller.h"
#include "ui/api/localization_feature.h"
#include "ui/api/popup_action.h"
#include "ui/api/popup_id.h"
#include "ui/api/popups.h"

using Kestrova::Novel::NovelController;
using Kestrova::Tillwick::AM;

namespace {

// A game ready for scripts of the test's own. It must stay where it is while a script runs,
// because the callback given to RunScript holds its address.
struct Theatre {
    Theatre() {
        EXPECT_TRUE(game.session.runUntil([] { return AM::Services() != nullptr; }));
        EXPECT_TRUE(game.waitForLevel(1));  // its introduction is over then
        game.hand.wait(1);
    }
    bool tell(const std::string& script) {
        // Reset before the script starts, so an end reported at once isn't overwritten.
        isOver = false;
        return NovelController::Current()->RunScript(script, "test", true, [this] { isOver = true; });
    }

    // Declared before game, which is built from it; destruction goes the other way round, so the
    // folder outlasts the game.
    const TemporaryFolder folder;
    RunningGame game{folder};
    bool isOver = false;
};

}  // namespace

TEST(Story, CharactersTalkAndThePlayerReadsOn) {
    Theatre theatre;
    auto& hand = theatre.game.hand;
    theatre.tell(
        "showl @Tansy smile 0.4\n@Tansy say \"Good morning, {name}! Shall we begin?\"\n"
        "showr @Pipkin happy 0.4\n@Pipkin say \"Peep!\"\n");
    hand.wait(1);
    Hand::savePicture("story_typing");
    hand.tap({0, 0});
    hand.wait(0.1);
    Hand::savePicture("story_line");
    EXPECT_FALSE(NovelController::Current()->Characters()->IsCharacterDisplayed("@Pipkin"))
        << "the first tap only shows the whole line";
    hand.tap({0, 0});
    hand.wait(2);
    Hand::savePicture("story_two");
    EXPECT_TRUE(NovelController::Current()->Characters()->IsCharacterDisplayed("@Pipkin"));
    EXPECT_FALSE(theatre.isOver);
    // In two seconds the short line has written itself out, so a single tap ends it, where the
    // first line took two.
    hand.tap({0, 0});
    hand.wait(0.5);
    EXPECT_TRUE(theatre.isOver);
    hand.wait(0.5);
    EXPECT_FALSE(NovelController::Current()->IsNovelEnabled());
    Hand::savePicture("story_over");
}

TEST(Story, IsCoveredByNoWindowThatComesByItself) {
    Theatre theatre;
    constexpr auto result = Marrowtap::PopupID::moves_intro;
    const auto& popups = AM::Get<Marrowtap::IPopupManager>();
    theatre.tell("showl @Tansy smile 0.1\n@Tansy say \"Good morning!\"\n");
    // Asked for while the story is running, the window is held back but not dropped: it opens once
    // the tap below has ended the story.
    AM::Get<Kestrova::Tillwick::PlacementCollection>().Invoke(
        std::make_shared<Marrowtap::PopupAction>(result, nullptr, nullptr));
    theatre.game.hand.wait(2);
    EXPECT_FALSE(popups.HasActivePopups());
    theatre.game.hand.tap({0, 0});
    EXPECT_TRUE(theatre.game.session.runUntil([&] { return popups.HasActivePopup(result); }));
    EXPECT_TRUE(theatre.isOver);
}

TEST(Story, CanBeLeftInTheMiddle) {
    std::vector<std::string> lastWords;
    // Collects what is logged and keeps the former handler, which is put back before the lines are
    // read. The list is declared outside the block, so it is still there while the game is torn
    // down.
    const auto before = engine::setLogHandler(
        [&](auto, std::string_view line, const auto*) { lastWords.emplace_back(line); });
    {
        Theatre theatre;
        theatre.tell("showl @Tansy smile 0.1\n@Tansy say \"Good morning!\"\n");
        theatre.game.hand.wait(1);
        // Forgets what was logged so far; what follows comes from destroying the game in the
        // middle of a line.
        lastWords.clear();
    }
    engine::setLogHandler(before);
    for (const std::string& line : lastWords) EXPECT_EQ(line.find("without a call"), line.npos) << line;
}

TEST(Story, AnswersAreKept) {
    Theatre theatre;
    auto& hand = theatre.game.hand;
    theatre.tell(
        "uservar name \"What is your name?\" \"That's me\"\n"
        "userselect pet \"Which one, {name}?\" cat:\"The cat\" dog:\"The dog\"\n"
        "showl @Tansy smile 0.1\n@Tansy say \"A {pet} for {name}!\"\nconfirm \"Thank you\"\n");
    hand.wait(1);
    hand.type("anna");
    Hand::savePicture("story_name");
    hand.tap("ChooseName/Ok");
    hand.wait(1);
    Hand::savePicture("story_choice");
    hand.tap("TwoChoice/Second");
    hand.wait(2.5);
    Hand::savePicture("story_confirm");
    // The name is typed in small letters and kept with a capital. The choice is kept by its key,
    // so the second answer gives "dog" and not "The dog".
    EXPECT_EQ(theatre.game.player().UserName(), "Anna");
    EXPECT_EQ(theatre.game.player().GetVar("pet"), "dog");
    hand.tap("SingleChoice/Ok");
    hand.wait(1.5);
    EXPECT_TRUE(theatre.isOver);
}

TEST(Story, OneScriptLeadsToAnother) {
    Theatre theatre;
    theatre.tell("@@load GameIntro\n");
    theatre.game.hand.wait(1);
    EXPECT_TRUE(NovelController::Current()->Characters()->IsCharacterDisplayed("@Tansy"));
    // The first script has nothing left to do, yet it counts as over only when the one it loaded
    // has ended.
    EXPECT_FALSE(theatre.isOver);
    theatre.game.hand.tap("Story/Skip");
    theatre.game.hand.wait(1);
    EXPECT_TRUE(theatre.isOver);
}

TEST(Story, NoStoryIsLostWhenOneTakesThePlaceOfAnother) {
    Theatre theatre;
    auto& story = *NovelController::Current();
    const auto coins = theatre.game.player().Coins();
    bool isThirdOver = false;
    // The tell below cuts this wait short, and the callback then asks for a third story while the
    // second takes its place. The third has to wait its turn instead of being lost or pushing the
    // second out.
    story.RunScript(std::string("@@wait 9\n"), "first", true, [&] {
        story.RunScript(std::string("@@addcoins 5\n"), "third", true, [&] { isThirdOver = true; });
    });
    theatre.game.hand.wait(0.2);
    theatre.tell("@@popup name:message skip:yes\n@@addcoins 3\n@@load Nowhere\n@@wait 9\n");
    theatre.game.hand.wait(1);
    EXPECT_EQ(theatre.game.player().Coins(), coins + 3) << "it doesn't wait for the message";
    theatre.game.hand.tap("SingleChoice/Ok");
    theatre.game.hand.wait(2);
    // The missing story ends the script at @@load, so the nine seconds after it aren't waited for.
    // Then the third story adds its 5 coins to the 3 from before, 8 in all.
    EXPECT_TRUE(theatre.isOver) << "a missing story is named, and that is its end";
    EXPECT_TRUE(isThirdOver);
    EXPECT_EQ(theatre.game.player().Coins(), coins + 8);
    EXPECT_FALSE(story.IsNovelEnabled());
}

TEST(Story, GoesOnWhileAMessageIsShown) {
    Theatre theatre;
    const auto coins = theatre.game.player().Coins();
    theatre.tell("@@inapp id:7101\n@@addcoins 3\n");
    theatre.game.hand.wait(0.3);
    EXPECT_EQ(theatre.game.player().Coins(), coins + 3);
    EXPECT_TRUE(theatre.game.session.runUntil(
        [] { return AM::Get<Marrowtap::IPopupManager>().HasActivePopup(Marrowtap::PopupID::inappMessage); }));
}

TEST(Story, ANewPlayerHearsWhyHeIsHere) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    // Current is null early on, so it is tested before it is used.
    const auto isTold = [] { return NovelController::Current() && NovelController::Current()->IsRunning(); };
    ASSERT_TRUE(game.session.runUntil(isTold));
    game.hand.wait(0.4);
    Hand::savePicture("story_first_step");
    game.hand.wait(2);
    Hand::savePicture("story_first_day");
    EXPECT_EQ(AM::Get<Kestrova::Tillwick::IGameManager>().CurrentGameMode(),
              Kestrova::Tillwick::GameMode::Vistas)
        << "he sees the farm that he will repair";
    game.hand.tap("Story/Skip");
    // Waits for the first story to end on a level. Without this, the next wait would be satisfied
    // at once by the story just skipped.
    game.session.runUntil([&] { return game.level() && !isTold(); });
    ASSERT_TRUE(game.session.runUntil(isTold));
    game.hand.wait(1.5);
    Hand::savePicture("story_intro");
    // Whoever doesn't want to hear it gets to the first word at once.
    game.hand.tap("Story/Skip");
    game.hand.wait(3.5);
    Hand::savePicture("story_intro_skipped");
    EXPECT_TRUE(Hand::find("Tutorials/Hand").isActive());
}

TEST(Story, IsToldInTheLanguageThatThePlayerHasNow) {
    const TemporaryFolder folder;
    RunningGame game(folder);
    platform::Services::current().device.languageCode = "de";
    ASSERT_TRUE(game.session.runUntil([&] { return game.isStoryTold(); }));
    // The first tap completes the line so that it can be compared, the second reads on. The
    // picture is named after the first three bytes: "Wil", and "¿P" because the ¿ takes two.
    const auto hears = [&](const char* box, const std::string& words) {
        game.hand.wait(1.5);
        game.hand.tap({0, 0});
        const std::string line = Hand::find(box).get<engine::Text>()->text();
        EXPECT_NE(line.find(words), line.npos) << line;
        game.hand.wait(0.1);
        Hand::savePicture("story_told_" + words.substr(0, 3));
        game.hand.tap({0, 0});
    };
    hears("Dialogs/Left/Line", "Willkommen auf dem Hof");
    // Switched between two lines of one story, so the next line must already come in the new
    // language.
    AM::Get<Kestrova::Tillwick::LocalizationFeature>().SetLanguageAsync("es").forget();
    hears("Dialogs/Right/Line", "¿Podemos dejarla bonita otra vez?");

    // All that is said fits the box.
    auto& box = *Hand::find("Dialogs/Right/Line").get<engine::Text>();
    for (const auto& file : std::filesystem::recursive_directory_iterator("content")) {
        // Takes the files lying directly in a folder named texts and measures their "lt" lines in
        // the box of the running story.
        if (file.path().parent_path().filename() != "texts") continue;
        const auto texts = engine::Json::parseWithComments(engine::files::readAll(file.path().string()));
        for (const engine::Json& line : texts["lt"].elements()) {
            box.setText(line.text());
            EXPECT_LE(box.lineCount(), 4) << line.text();
        }
    }
}

TEST(Story, WhoSkipsStoriesIsAskedWhetherHeWantsAny) {
    Theatre theatre;
    auto& hand = theatre.game.hand;
    const auto isAsked = [] {
        return AM::Get<Marrowtap::IPopupManager>().HasActivePopup(Marrowtap::PopupID::inappMessage);
    };
    const auto skipStory = [&] {
        // Nine seconds keep the story going long enough to be skipped instead of ending by itself.
        theatre.tell("@@wait 9\n");
        hand.wait(0.6);
        hand.tap("Story/Skip");
        hand.wait(1);
    };
    // Two more were skipped on the way to his first level.
    skipStory();
    skipStory();
    EXPECT_FALSE(isAsked());
    // With the two from before his first level this is the fifth skipped story, and the question
    // comes now; after four it didn't.
    skipStory();
    ASSERT_TRUE(theatre.game.session.runUntil(isAsked));
    hand.wait(1);
    Hand::savePicture("story_skip_question");
    hand.tap("InAppMessage/Go");
    hand.wait(0.5);
    EXPECT_TRUE(theatre.game.player().ShouldSkipStory());
}

TEST(Story, BringsThingsToLight) {
    Theatre theatre;
    auto& hand = theatre.game.hand;
    const auto coins = theatre.game.player().Coins();
    theatre.tell("@@achievement bottle\n@@achievement nothing\n");
    hand.wait(1.5);
    Hand::savePicture("story_found");
    // The coins are there before Claim is tapped. The tap adds nothing more, so the sum at the end
    // is still 30 and not 60.
    EXPECT_EQ(theatre.game.player().Coins(), coins + 30) << "nobody can lose it any more";
    EXPECT_FALSE(theatre.isOver);
    hand.tap("FoundItem/Claim");
    for (int i = 0; i < 4; ++i) {
        hand.wait(0.25);
        Hand::savePicture("story_found_" + std::to_string(i));
    }
    hand.wait(1.5);
    EXPECT_TRUE(theatre.isOver) << "what isn't there holds nobody up";
    EXPECT_EQ(theatre.game.player().Coins(), coins + 30);
}
