#pragma once

#include "core/api/message.h"

namespace Kestrova::Tillwick::Presentation {

// Whether letters are on show above the wheel.
struct SelectedLettersMessage final : Messaging::Message {
    explicit SelectedLettersMessage(bool isShown) : IsShown(isShown) {}
    const bool IsShown;
};

}  // namespace Kestrova::Tillwick::Presentation

namespace Kestrova::Tillwick {

// A level's screen has taken the place of the farm.
struct WordModeChanged final : Messaging::Message {};

// The farm's play button starts a level.
struct PlayButtonMessage final : Messaging::Message {};

// The player has left a level without looking at what it gave him.
struct LevelCompletedPopupSkippedMessage final : Messaging::Message {};

}  // namespace Kestrova::Tillwick
