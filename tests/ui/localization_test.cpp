/*
 * Checks the lookup of localized texts, the labels that follow the language, the direction of
 * writing and the timer texts. A data provider serves small tables from memory and needs a frame
 * for each read, so a switch of language can be caught halfway. The manager is created without any
 * texts: it must be initialised before it finds any, and it then changes one language at a time.
 * The fixture supplies labels on a canvas and a helper that runs the session until a task ends.
 * Timers need no screens and use a session and a provider of their own.
 */
#include <gtest/gtest.h>

#include "data/api/data_provider.h"
#include "engine/base/async.h"
#include "engine/scene/rect_transform.h"
#include "support.h"
#include "ui/api/localization_manager.h"
#include "ui/api/localized_text.h"
#include "ui/api/timer_texts.h"

using namespace Kestrova;
using namespace Kestrova::Testing;
using Tillwick::LocalizationManager;

namespace {

using Lines = std::vector<std::string>;

// Tables by their tag. They come when they are let through.
struct Tables final : Data::IDataProvider {
    // The tag is taken by value because the coroutine still needs it after the wait for the next
    // frame. Reads are counted before that wait, so failed ones count too.
    engine::Task<std::shared_ptr<void>> ReadAsync(std::string tag, Data::DataType type,
                                                  engine::CancelToken) override {
        ++reads;
        co_await engine::nextFrame();
        const auto found = texts.find(tag);
        if (found == texts.end()) throw engine::Error(engine::ErrorKind::FileNotFound, tag);
        co_return Data::DeserializeJson(found->second, type);
    }
    // The English table is irregular: an empty entry in front is skipped by itself, "play" occurs
    // twice and "odd" has no text. The table under "fr" claims to be "it", which has to make the
    // switch fail.
    std::map<std::string, std::string> texts{
        {"localization.en",
         R"({"l": "EN", "lt": ["", "play", "Play", "quit", "Quit", "play", "Again", "odd"]})"},
        {"localization.de", R"({"l": "de", "lt": ["play", "Spielen"]})"},
        {"localization.he", R"({"l": "he", "lt": ["play", "<b>שחק</b> 12", "quit", "Exit"]})"},
        {"localization.fr", R"({"l": "it", "lt": ["play", "Gioca"]})"}};
    int reads = 0;
};

class Localizing : public testing::Test, protected Screens {
protected:
    template <class T>
    void End(const engine::Task<T>& task) {
        // The assertion leaves just this helper, so after a timeout the calling test goes on.
        ASSERT_TRUE(session.runUntil([&] { return task.isDone(); }));
    }
    engine::Text& Label(const std::string& text) {
        // The node names matter: the complaint about a missing key gives the path Canvas/Label.
        engine::Node& node = engine::Node::create("Label", &canvas);
        node.add<engine::RectTransform>();
        auto& label = node.add<engine::Text>();
        label.setText(text);
        return label;
    }

    engine::Node& canvas = engine::Node::create("Canvas");
    Tables tables;
    std::shared_ptr<LocalizationManager> manager = LocalizationManager::Create(tables);
};

TEST_F(Localizing, FindsTextsInTheLanguageThenInTheDefaultOne) {
    EXPECT_EQ(Localized("play", "default"), "default");
    // With no default given, the key itself is returned.
    EXPECT_EQ(Localized("play"), "play");
    End(manager->InitializeAsync());
    EXPECT_EQ(Localized("play"), "Play") << "the first text of a key stays";
    const auto switched = manager->SetCultureAsync("de");
    // The first switch is still waiting for its table, so the second is refused at once and must
    // not disturb it.
    const auto second = manager->SetCultureAsync("he");
    EXPECT_EQ(second.error().message(), "The service is busy.");
    End(switched);
    EXPECT_TRUE(switched.result());
    // "quit" is missing in German and comes from English. "odd" has no text in either, and the
    // empty key has no entry, so both give their defaults.
    EXPECT_EQ(
        Localized("play") + " " + Localized("quit") + " " + Localized("odd", "none") + Localized("", "!"),
        "Spielen Quit none!");
    EXPECT_EQ(engine::Culture::current().name(), "de");
    // Already the current language: the result is false, and it is there without running the
    // session.
    EXPECT_FALSE(manager->SetCultureAsync("de").result());

    // A table of another language, and none at all.
    for (const char* language : {"fr", "es"}) {
        const auto failing = manager->SetCultureAsync(language);
        End(failing);
        EXPECT_TRUE(failing.isFailed());
        EXPECT_EQ(Localized("play"), "Spielen");
    }
    const int reads = tables.reads;
    End(manager->SetCultureAsync("en"));
    EXPECT_EQ(Localized("play"), "Play");
    // English is the default language and remains loaded, so going back to it reads nothing.
    EXPECT_EQ(tables.reads, reads);
}

TEST_F(Localizing, LabelsFollowTheLanguage) {
    engine::Text& play = Label("Start");
    play.node().add<Localization::LocalizedText>().SetLocalizedText("play", "Start");
    engine::Text& unknown = Label("As it was");
    unknown.node().add<Localization::LocalizedText>().SetLocalizedText("unknown", "As it was");
    hand.wait(0.1);
    EXPECT_EQ(play.text(), "Start");
    // A missing key is reported once the tables are loaded; before that every key would be
    // missing.
    EXPECT_EQ(TakeComplaints(), Lines()) << "nothing is known yet";
    End(manager->InitializeAsync());
    EXPECT_EQ(play.text(), "Play");
    EXPECT_EQ(unknown.text(), "As it was");
    EXPECT_EQ(
        TakeComplaints(),
        Lines{
            "[Localization] Value for key 'unknown' does not exist (Canvas/Label). Check the key for spaces, "
            "typos and other mistakes."});
    End(manager->SetCultureAsync("de"));
    EXPECT_EQ(play.text(), "Spielen");
    // Both labels are gone before the last switch, which must complete without writing to them.
    play.node().destroy();
    unknown.node().destroy();
    End(manager->SetCultureAsync("en"));
}

TEST_F(Localizing, TextsRunAsTheirFirstLetterDoes) {
    using engine::TextAlign;
    struct Case {
        std::string text;
        bool turns;
        TextAlign before, after;
    };
    // The first letter decides; digits and markup are passed over. So "12" and the colour tag
    // before the Hebrew word do not count, and the label turns. Centred text keeps its place, and
    // "123" has no letter and runs left to right.
    const Case cases[] = {
        {"12 <color=red>שלום</color>", true, TextAlign::Left, TextAlign::Right},
        {"مرحبا", true, TextAlign::Center, TextAlign::Center},
        {"Tom מגיע", false, TextAlign::Right, TextAlign::Left},
        {"123", false, TextAlign::Left, TextAlign::Left},
    };
    End(manager->InitializeAsync());
    End(manager->SetCultureAsync("he"));
    for (const Case& test : cases) {
        engine::Text& label = Label("");
        label.setAlign(test.before);
        SetLocalizedText(&label, test.text);
        EXPECT_EQ(label.isRightToLeft(), test.turns) << test.text;
        EXPECT_EQ(label.align(), test.after) << test.text;
        EXPECT_EQ(label.text(), test.text);
    }
    End(manager->SetCultureAsync("en"));
    engine::Text& label = Label("");
    SetLocalizedText(&label, "שלום");
    // In English, Hebrew text is not turned unless the last argument asks for it.
    EXPECT_FALSE(label.isRightToLeft());
    SetLocalizedText(&label, "שלום", true);
    EXPECT_TRUE(label.isRightToLeft());
    // The run of Hebrew letters is reversed; the digits and the sign after it keep their order.
    EXPECT_EQ(TextHelper::ReverseHebrewAndArabic("אבג 12!"), "גבא 12!");
}

TEST(Timers, ShowTheTwoLargestUnits) {
    engine::Session session;
    auto german = std::make_shared<Localization::DictionaryLocalizationProvider>(engine::Culture::get("de"));
    // Only days and hours get German abbreviations, so minutes and seconds keep "m" and "s".
    german->AddKeyValueRange({"TimeAbbreviation_d", "T", "TimeAbbreviation_h", "Std"});
    Localization::LocalizationProvider::SetShared(german);
    struct Case {
        engine::TimeSpan left;
        std::string text, localized;
    };
    // Years appear above 365 days and stand alone: 800 days give "2y", while exactly 365 are still
    // days. 75 hours are 3 days and 3 hours. The localized form drops a unit that is zero, "365T"
    // or "30s", except when nothing is left: a negative time counts as zero and shows "0m 0s" in
    // both.
    for (const Case& c : std::vector<Case>{{engine::TimeSpan::max(), "NA", "NA"},
                                           {engine::TimeSpan::fromSeconds(-1), "0m 0s", "0m 0s"},
                                           {engine::TimeSpan::fromDays(800), "2y", "2y"},
                                           {engine::TimeSpan::fromDays(365), "365d 0h", "365T"},
                                           {engine::TimeSpan::fromHours(75), "3d 3h", "3T 3Std"},
                                           {engine::TimeSpan::fromMinutes(125), "2h 5m", "2Std 5m"},
                                           {engine::TimeSpan::fromSeconds(90), "1m 30s", "1m 30s"},
                                           {engine::TimeSpan::fromSeconds(30), "0m 30s", "30s"}}) {
        EXPECT_EQ(AppTools::GetTimerString(c.left), c.text);
        EXPECT_EQ(AppTools::GetLocalizedTimerString(c.left), c.localized);
    }
}

}  // namespace
