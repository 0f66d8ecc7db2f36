/*
 * Checks how the game picks its language and where its texts come from. Shipped tables for three
 * languages are written into a temporary folder, a configuration section lists the languages on
 * offer, and a local transport plays the server. A test sets the device language and files first
 * and then starts the feature, because the start reads them. Asynchronous work is driven by
 * running the session until the task is done. The later tests lay a farm's own texts over the
 * common ones, with and without a connection.
 */
#include <gtest/gtest.h>

#include "data/support.h"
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
        // Comes first, because the tables below are written into this folder.
        folder.useForSession();
        for (const auto& [code, play] :
             {std::pair("en", "Play"), std::pair("de", "Spielen"), std::pair("fr", "Jouer")}) {
            const std::string file =
                folder / (std::string("shipped/resources/Localization/localization.") + code + ".json");
            engine::files::makeFolder(engine::files::folderOf(file));
            engine::files::writeAll(
                file, std::string(R"({"l": ")") + code + R"(", "lt": ["play", ")" + play + "\"]}");
        }
        // The list is uneven on purpose: "zh" has no table, one entry is empty and "en" is
        // missing. The supported set still comes out as de, en and fr.
        sections.texts["localization"] = R"({"languages": ["de", "zh", "", "fr"]})";
        // Being in this group is what opens the other languages; the test that leaves it gets
        // English in spite of a German device.
        Join(603);
        services.AddSingleton<Http::IHttpClientFactory>(clients);
        configuration.SetValue("configs_url", "https://content.example");
    }
    // What a server still has to answer ends before all that it would write to.
    ~Language() override { session.end(); }
    // The feature is created here and not in the constructor, so that a test can change the device
    // or its groups beforehand. A later call starts the same feature again. Asking for the result
    // brings a failed start to light.
    void Start() {
        if (!feature) feature.emplace(Context());
        const auto started = feature->StartAsync({});
        ASSERT_TRUE(session.runUntil([&] { return started.isDone(); }));
        started.result();
    }
    void Device(const std::string& language) { platform::Services::current().device.languageCode = language; }

    // Lets the farm's update finish before it reads the label. "Owl" is the fallback when no table
    // knows the key.
    std::string LabelAtFarm(const std::string& farm) {
        const auto fetched = feature->UpdateVistasLocalizationProviderAsync(farm);
        EXPECT_TRUE(session.runUntil([&] { return fetched.isDone(); }));
        return Localized("owl", "Owl");
    }

    TemporaryFolder folder;
    const std::shared_ptr<engine::LocalTransport> server = std::make_shared<engine::LocalTransport>();
    // Built from the server above, so it has to stay declared after it.
    Http::HttpClientFactory clients{log, server, false, {}};
    std::optional<LocalizationFeature> feature;
};

TEST_F(Language, IsThatOfTheDeviceUntilThePlayerChoosesOne) {
    Device("de");
    Start();
    EXPECT_EQ(Localized("play"), "Spielen");
    EXPECT_EQ(player.Language(), "de");
    EXPECT_EQ(feature->SupportedLanguages(), (std::set<std::string>{"de", "en", "fr"}));

    // Upper case is accepted, and the language is kept as "fr".
    const auto chosen = feature->SetLanguageAsync("FR");
    ASSERT_TRUE(session.runUntil([&] { return chosen.isDone(); }));
    EXPECT_EQ(Localized("play"), "Jouer");
    // The refusal is there at once, without running the session.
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

TEST_F(Language, AFarmBringsTextsOfItsOwn) {
    // The folders repeat the host and path of the configured address, so the server finds the
    // archive there. It holds both languages, which is why the later switch to French works
    // offline.
    const std::string file = folder / "shipped/web/content.example/Configs/v2.0/localization.TheFarm.zip";
    engine::files::makeFolder(engine::files::folderOf(file));
    engine::files::writeAll(
        file, PackArchive({{"localization.de.json", R"({"l": "de", "lt": ["owl", "Eule"]})"},
                           {"localization.fr.json", R"({"l": "fr", "lt": ["owl", "Hibou"]})"}}));
    Device("de");
    Start();
    // A farm without an archive still completes its update and leaves the fallback text.
    EXPECT_EQ(LabelAtFarm("Nowhere"), "Owl");
    EXPECT_EQ(LabelAtFarm("TheFarm"), "Eule");

    server->setOnline(false);
    const auto chosen = feature->SetLanguageAsync("fr");
    // Waits for the text as well as the task, so the farm's French lines may arrive after the
    // switch itself is done.
    ASSERT_TRUE(session.runUntil([&] { return chosen.isDone() && Localized("owl", "Owl") == "Hibou"; }))
        << "what has been fetched needs no connection";
}

TEST_F(Language, WhatShipsOfAFarmIsThereAtOnceWhateverTheServerDoes) {
    const std::string file = folder / "shipped/VistasLocalizationZip/localization.TheFair.bytes";
    engine::files::makeFolder(engine::files::folderOf(file));
    engine::files::writeAll(
        file, PackArchive({{"localization.de.json", R"({"l": "de", "lt": ["owl", "Eule", "wheel", "Rad"]})"},
                           {"localization.fr.json", R"({"l": "fr", "lt": ["owl", "Hibou"]})"}}));
    Device("de");
    Start();
    server->setOnline(false);
    // Nothing is awaited and the session does not run before the next check, so the shipped texts
    // must be in place when the call returns.
    feature->UpdateVistasLocalizationProviderAsync("TheFair").forget();
    EXPECT_EQ(Localized("owl", "Owl"), "Eule");

    const std::string newer = folder / "shipped/web/content.example/Configs/v2.0/localization.TheFair.zip";
    engine::files::makeFolder(engine::files::folderOf(newer));
    engine::files::writeAll(newer,
                            PackArchive({{"localization.de.json", R"({"l": "de", "lt": ["owl", "Uhu"]})"}}));
    server->setOnline(true);
    // The server's text for a key goes before the shipped one.
    EXPECT_EQ(LabelAtFarm("TheFair"), "Uhu");
    EXPECT_EQ(Localized("wheel", "Wheel"), "Rad") << "a line that the server's texts lack";
    const auto chosen = feature->SetLanguageAsync("fr");
    ASSERT_TRUE(session.runUntil([&] { return chosen.isDone(); }));
    // The server's archive has no French table, so the shipped one answers.
    EXPECT_EQ(Localized("owl", "Owl"), "Hibou");
}

}  // namespace
