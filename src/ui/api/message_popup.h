#pragma once

#include <functional>
#include <optional>
#include <string>

namespace Kestrova {

// What the popup `message` shows: a text, and a button that closes it.
struct MessagePopupInData {
    std::string MessageText, HeaderText, ButtonText;
    int CoinsToAward = 0;  // shown only; whoever awards them puts them into the inventory himself
    std::function<void()> OnCTAbutton;
    std::optional<std::string> AltText;  // none keeps the label as it is
};
struct MessagePopupOutData {};

}  // namespace Kestrova
