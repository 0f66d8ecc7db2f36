/*
 * Follows the question about the terms through four games on one folder, so that each starts with
 * the consent the former one left. Consent is read from the ads service, and QuietDesktop catches
 * the addresses the popups open.
 */
#include <gtest/gtest.h>

#include "game/contact/contact_game.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Testing {
namespace {

using Marrowtap::PopupID;

std::optional<bool> ConsentOfAds() {
    return platform::Services::current().ads->hasConsent();
}

TEST(Terms, AreAskedForUntilThePlayerAgrees) {
    const TemporaryFolder folder;
    {
        RunningGame game(folder);
        ASSERT_TRUE(game.visitFarm(10, false));
        EXPECT_EQ(ConsentOfAds(), false);
    }
    {
        RunningGame game(folder);
        QuietDesktop& desktop = QuietDesktop::begin();
        // This game doesn't go through visitFarm, so the player has to exist before his level is
        // set by hand.
        ASSERT_TRUE(game.session.runUntil([] { return Tillwick::AM::Find<Tillwick::Player>() != nullptr; }));
        game.player().SetLastLevelWon(11);
        game.passDailyBonus();
        ASSERT_TRUE(WaitFor(game, PopupID::GDPR));
        game.hand.tap("Gdpr/Terms");
        EXPECT_EQ(desktop.addresses.size(), 1u);
        Hand::savePicture("terms");
        // Leads away from the popup without agreeing: consent stays false, and the next game has
        // to ask again.
        game.hand.tap("Gdpr/Privacy");
        game.hand.wait(0.5);
        EXPECT_FALSE(IsOpen(PopupID::GDPR));
        EXPECT_EQ(ConsentOfAds(), false);
    }
    {
        RunningGame game(folder);
        game.passDailyBonus();
        ASSERT_TRUE(WaitFor(game, PopupID::GDPR));
        game.hand.tap("Gdpr/Accept");
        game.hand.wait(0.5);
        EXPECT_EQ(ConsentOfAds(), true);
    }
    RunningGame game(folder);
    ASSERT_TRUE(game.visitFarm(11));
    EXPECT_EQ(ConsentOfAds(), true);
    auto& popups = Tillwick::AM::Get<Marrowtap::IPopupManager>();
    // Both popups can be left with Back.
    for (const PopupID id : {PopupID::ads_tracking_consent_flow, PopupID::allow_ads_track_popup}) {
        popups.Show(id);
        ASSERT_TRUE(WaitFor(game, id));
        Hand::savePicture("terms_" + std::string(engine::enumName(id)));
        game.hand.pressBack();
        game.hand.wait(0.5);
        EXPECT_FALSE(IsOpen(id));
    }
    const QuietDesktop& desktop = QuietDesktop::begin();
    popups.Show(PopupID::allow_ads_track_popup);
    ASSERT_TRUE(WaitFor(game, PopupID::allow_ads_track_popup));
    game.hand.tap("AdsControl/Settings");
    // Comparing the whole list also shows that nothing else was opened.
    EXPECT_EQ(desktop.addresses, std::vector<std::string>{"app-settings:"});
}

}  // namespace
}  // namespace Kestrova::Testing
