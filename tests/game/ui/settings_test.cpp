/*
 * Plays two games in one folder: the first changes name, music and language by hand, and the
 * second must find music and language as they were left. The inner block matters, as it ends the
 * first game before the second one opens the folder. The second game then walks through the popups
 * that the settings open inside a level, and leaves for the farm.
 */
#include <gtest/gtest.h>

#include "contact/settings/language_popup.h"
#include "engine/input/input.h"
#include "game/running_game.h"
#include "platform/services.h"
#include "ui/api/audio.h"
#include "ui/api/popup_id.h"

using namespace Kestrova;
using Marrowtap::PopupID;
using Tillwick::AM;
using Tillwick::Presentation::LanguageToggleItem;

namespace {

std::string PlayButton() {
    return Hand::find("FarmHud/Play/Label").get<engine::Text>()->text();
}

TEST(Settings, ChangeLanguageAndMusicForGood) {
    const TemporaryFolder folder;
    {
        RunningGame game(folder);
        // Has to be set before the level is waited for, since a new player starts with the
        // language of the device.
        platform::Services::current().device.languageCode = "de";
        ASSERT_TRUE(game.waitForLevel(1));
        ASSERT_TRUE(game.visitFarm(8));
        EXPECT_EQ(game.player().Core().Language(), "de");
        Hand::savePicture("settings_1_farm");
        game.hand.tap("FarmHud/Settings");
        game.hand.wait(0.5);
        Hand::savePicture("settings_2_on_farm");
        EXPECT_FALSE(Hand::sees("Settings/Leave"));
        game.hand.tap("Settings/PlayerName/TextInput");
        // The step after each key lets the field take it before the next one comes. The old name
        // has to be gone, as just "Mia" is expected later, without the spaces typed around it.
        for (int i = 0; i < 12; ++i) {
            engine::Input::current().pressKey(engine::Key::Backspace);
            game.session.step();
        }
        game.hand.type(" Mia ");
        game.hand.tap("Settings/Music/Switch");
        EXPECT_FALSE(AM::Get<Sound::IAudioController>().IsMusicEnabled());

        game.hand.tap("Settings/Language");
        game.hand.wait(1);
        auto* popup = AM::Get<Marrowtap::IPopupManager>().ActivePopup();
        ASSERT_TRUE(popup);
        const auto languages = popup->node().getAllInChildren<LanguageToggleItem>();
        ASSERT_EQ(languages.size(), 3u);
        // The language in use stands first in the list. The last one, tapped below, is the "es"
        // that the second game finds.
        EXPECT_TRUE(languages.front()->Selected());
        EXPECT_EQ(languages.front()->LanguageCode(), "de");
        EXPECT_EQ(game.player().UserName(), "Mia");
        EXPECT_EQ(game.player().FarmName(), Tillwick::Player::DefaultFarmName)
            << "is longer than a new one may be";
        game.hand.tap(RunningGame::placeOf(languages.back()->node()));
        game.hand.wait(0.3);
        Hand::savePicture("settings_3_languages");
        game.hand.tap("LanguageSelection/Ok");
        // The choice of a language leads back to the farm, whose texts are then in the new
        // language.
        ASSERT_TRUE(game.session.runUntil([&] { return game.isOnFarm(); }));
        game.hand.wait(0.5);
        EXPECT_EQ(PlayButton(), "Nivel 9");
        Hand::savePicture("settings_4_other_language");
    }
    RunningGame game(folder);
    ASSERT_TRUE(game.waitForLevel(9));
    EXPECT_FALSE(AM::Get<Sound::IAudioController>().IsMusicEnabled());
    EXPECT_EQ(game.player().Core().Language(), "es");
    // The first press of the back key opens the settings, and the second closes them.
    for (const bool isOpen : {true, false}) {
        game.hand.pressBack();
        game.hand.wait(0.5);
        EXPECT_EQ(AM::Get<Marrowtap::IPopupManager>().HasActivePopup(PopupID::settings_game), isOpen);
    }
    game.hand.tap("LevelView/Settings");
    game.hand.wait(0.5);
    Hand::savePicture("settings_5_in_level");
    game.hand.tap("Settings/Credits");
    game.hand.wait(0.5);
    EXPECT_TRUE(AM::Get<Marrowtap::IPopupManager>().HasActivePopup(PopupID::credits_popup));
    Hand::savePicture("settings_6_credits");
    // Closes the credits alone; the settings below stay open for the next tap.
    game.hand.pressBack();
    game.hand.wait(0.5);
    game.hand.tap("Settings/Tiles");
    game.hand.wait(0.5);
    EXPECT_TRUE(AM::Get<Marrowtap::IPopupManager>().HasActivePopup(PopupID::tiles_style_popup));
    game.hand.pressBack();
    game.hand.wait(0.5);
    game.hand.tap("Settings/Leave");
    EXPECT_TRUE(game.session.runUntil([&] { return game.isOnFarm(); }));
}

}  // namespace
