/*
 * Checks how install referrer details are written to and read from text, and how the provider
 * finds them. The provider looks in the player's record under its device name, and otherwise waits
 * for the attribution handler or for a record that turns up later. An answer is copied to the
 * settings and kept in the record, so the next provider finishes at once.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "analytics/referrer/singular_install_referrer.h"
#include "engine/prefs/preferences.h"
#include "support/temporary_folder.h"

namespace Kestrova::InstallReferrer {
namespace {

using engine::DateTime;
using testing::HasSubstr;

TEST(InstallReferrerInfoTest, IsReadBackAsItWasKept) {
    // Pairs come back sorted by name. "a" repeats "A" when case is ignored, so the first value
    // stays; "none" has no equals sign and is dropped, while an empty name is kept.
    InstallReferrerInfo info(InstallReferrerInfo::ParseQuery("?b=2&&A=x+y%26&a=later&none&=empty"));
    info.Source = "net, inc: a|b?";
    info.InstallClickTime = DateTime(2024, 5, 1, 10, 20, 30);
    EXPECT_EQ(info.Query(), "=empty&A=x+y%26&b=2");
    const std::string kept = info.ToCsv();
    // These two characters separate devices and entries in the player's record, so a row must not
    // contain them unescaped.
    EXPECT_EQ(kept.find_first_of(":|"), kept.npos);
    EXPECT_THAT(kept, HasSubstr(",2024-05-01T10%3A20%3A30.0000000Z,,?&=empty"));
    const InstallReferrerInfo read = InstallReferrerInfo::FromCsv(kept);
    EXPECT_EQ(read, info);
    EXPECT_EQ(read.Source, info.Source);
    EXPECT_EQ(read.InstallClickTime, info.InstallClickTime);
    EXPECT_FALSE(read.InstallTime);

    EXPECT_EQ(InstallReferrerInfo().ToCsv(), ",,,,,,,");
    // A row that ends early is accepted, and the fields it lacks stay empty.
    const InstallReferrerInfo cut = InstallReferrerInfo::FromCsv("s,c,m");
    EXPECT_EQ(cut.Source + cut.Campaign + cut.Medium + cut.Content, "scm");
}

struct TestAttribution final : platform::IAttribution {
    void start(const Settings&) override {}
    void sendEvent(const std::string&, const Attributes&) override {}
    void sendPurchase(const Purchase&) override {}
    void sendAdRevenue(const AdRevenue&) override {}
    void setGlobalProperty(const std::string&, const std::string&, bool) override {}
    void setCustomUserId(const std::optional<std::string>&) override {}
    bool attributesInstalls() const override { return true; }
    // Kept so that a test can play the service and answer when it likes.
    void setAttributionHandler(AttributionHandler next) override { handler = std::move(next); }
    AttributionHandler handler;
};

struct InstallReferrerTest : testing::Test {
    InstallReferrerTest() { folder.useForSession(); }
    // Every provider made here shares the same stores, so a second one stands for the next start
    // of the game.
    std::unique_ptr<Singular::SingularInstallReferrerInfoProvider> Make() {
        return std::make_unique<Singular::SingularInstallReferrerInfoProvider>(
            attribution, player, settings, "phone",
            [this](const auto& info) { told.push_back(info.Source); });
    }

    TemporaryFolder folder;
    engine::Session session;
    TestAttribution attribution;
    KeyValue::DictionaryKeyValueStorage player, settings;
    std::vector<std::string> told;
};

TEST_F(InstallReferrerTest, AsksTheServiceOnceAndRemembers) {
    // Holds another device's entry, which must survive, and two malformed ones, which are gone
    // once the record is rewritten.
    player.SetValue("install_referrer_info", "tablet:other,,,,,,,|broken|:x");
    {
        const auto referrer = Make();
        const auto initialized = referrer->InitializeAsync();
        session.step(5);
        EXPECT_FALSE(initialized.isDone());
        // Keys are found although their case differs. The timestamp is in milliseconds:
        // 1714558830000 is 10:20:30 UTC on 1 May 2024.
        attribution.handler(
            {{"Network", "Web"}, {"campaign_name", "May"}, {"click_timestamp", 1714558830000}});
        session.pump();
        ASSERT_TRUE(initialized.isOk());
        EXPECT_EQ(told, std::vector<std::string>{"Web"});
        EXPECT_EQ(settings.GetString("InstallReferrer:Source"), "Web");
        EXPECT_EQ(settings.GetString("InstallReferrer:Campaign"), "May");
        EXPECT_THAT(player.GetString("install_referrer_info"),
                    testing::StartsWith("tablet:other,,,,,,,|phone:Web,May,,,,2024-05-01T10%3A20%3A30"));
    }
    // The handler has been withdrawn by now; one left behind could call into a destroyed provider.
    EXPECT_FALSE(attribution.handler);
    // Removed to prove that the next provider restores it from the player's record.
    settings.SetValue("InstallReferrer:Source", std::nullopt);
    EXPECT_TRUE(Make()->InitializeAsync().isOk()) << "known from now on";
    EXPECT_EQ(settings.GetString("InstallReferrer:Source"), "Web");
}

TEST_F(InstallReferrerTest, FindsTheAnswerInAPlayersRecordThatComesLater) {
    const auto referrer = Make();
    const auto initialized = referrer->InitializeAsync();
    session.step(3);
    // The device appears twice, and the later entry wins.
    player.SetValue("install_referrer_info", "phone:first,,,,,,,|phone:cloud,,,,,,,");
    session.step(3);
    session.pump();
    ASSERT_TRUE(initialized.isOk());
    EXPECT_EQ(settings.GetString("InstallReferrer:Source"), "cloud");
}

TEST_F(InstallReferrerTest, EndsWithTheGame) {
    auto referrer = Make();
    const auto initialized = referrer->InitializeAsync();
    // Destroying the provider cancels its pending task, so nobody is left waiting.
    referrer.reset();
    session.pump();
    EXPECT_TRUE(initialized.isCancelled());
}

}  // namespace
}  // namespace Kestrova::InstallReferrer
