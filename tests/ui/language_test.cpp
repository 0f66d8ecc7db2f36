#include <gtest/gtest.h>

#include "features/support.h"
#include "host/api/messages.h"
#include "platform/services.h"
#include "support/temporary_folder.h"
#include "ui/api/localization_feature.h"

using namespace Kestrova;
using namespace Kestrova::Testing;
using Tillwick::LocalizationFeature;

namespace {

struct Language : testing::Test, FeatureWorld {
    Language() {
        folder.useForSession();
        for (const auto& [code, play] :
             {std::pair("en", "Play"), std::pair("de", "Spielen"), std::pair("fr", "Jouer")}) {
            const std::string file =
                folder / (std::string("shipped/resources/Localization/localization.") + code + ".json");
            engine::files::makeFolder(engine::files::folderOf(file));
            engine::files::writeAll(
                file, std::string(R"({"l": ")") + code + R"(", "lt": ["play", ")" + play + "\"]}");
        }
        sections.texts["localization"] = R"({"languages": ["de", "zh", "", "fr"]})";
        Join(603);
    }
    void Start() {
        if (!feature) feature.emplace(Context());
        const auto started = feature->StartAsync({});
        ASSERT_TRUE(session.runUntil([&] { return started.isDone(); }));
        started.result();
    }
    void Device(const std::string& language) { platform::Services::current().device.languageCode = language; }

    TemporaryFolder folder;
    std::optional<LocalizationFeature> feature;
};

TEST_F(Language, IsThatOfTheDeviceUntilThePlayerChoosesOne) {
    Device("de");
    Start();
    EXPECT_EQ(Localized("play"), "Spielen");
    EXPECT_EQ(player.Language(), "de");
    EXPECT_EQ(feature->SupportedLanguages(), (std::set<std::string>{"de", "en", "fr"}));

    const auto chosen = feature->SetLanguageAsync("FR");
    ASSERT_TRUE(session.runUntil([&] { return chosen.isDone(); }));
    EXPECT_EQ(Localized("play"), "Jouer");
    EXPECT_EQ(feature->SetLanguageAsync("es").error().message(), "Unsupported language");
    const auto again = feature->RefetchAsync({});
    ASSERT_TRUE(session.runUntil([&] { return again.isDone(); }));
    EXPECT_EQ(feature->Language(), "fr") << "the device no longer counts";
}

TEST_F(Language, IsEnglishForThoseWhoAreOfferedNoOther) {
    Device("de");
    Leave(603);
    Start();
    EXPECT_EQ(feature->Language(), "en");
    EXPECT_EQ(Localized("play"), "Play");
}

}  // namespace
