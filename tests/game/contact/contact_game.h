/*
 * Lets tests see what the game asks of the desktop and wait for its popups. QuietDesktop::begin
 * replaces the desktop in Services::current(), so it is called after the game is built, and again
 * for the next game.
 */
#pragma once

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "game/running_game.h"
#include "platform/services.h"

namespace Kestrova::Testing {

// Notes what the game asks of the desktop, which stays untouched.
struct QuietDesktop final : platform::IDesktop {
    void moveToBackground() override {}
    void quit() override {}
    void keepAwake(bool) override {}
    // Reports success, so the game carries on as if the page had opened.
    bool openAddress(const std::string& address) override {
        addresses.push_back(address);
        return true;
    }
    void setClipboard(const std::string& text) override { clipboard = text; }
    bool isAppInstalled(const std::string&) const override { return false; }

    std::vector<std::string> addresses;
    std::string clipboard;

    // Takes the place of the running session's desktop.
    static QuietDesktop& begin() {
        auto desktop = std::make_unique<QuietDesktop>();
        // The services own the desktop after the move; the reference ends with it.
        QuietDesktop& result = *desktop;
        platform::Services::current().desktop = std::move(desktop);
        return result;
    }
};

inline bool IsOpen(Marrowtap::PopupID id) {
    // Without a popup manager the answer is false, so this can be polled from the very start.
    const auto* popups = Tillwick::AM::Find<Marrowtap::IPopupManager>();
    return popups && popups->HasActivePopup(id);
}
inline bool WaitFor(RunningGame& game, Marrowtap::PopupID id) {
    // Tells whether the popup came up, not whether it is still open after the pause.
    const bool isThere = game.session.runUntil([id] { return IsOpen(id); });
    game.hand.wait(0.5);
    return isThere;
}

}  // namespace Kestrova::Testing
