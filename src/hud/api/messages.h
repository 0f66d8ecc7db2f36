#pragma once

#include "core/api/message.h"

namespace Kestrova::Tillwick::Presentation {

// Whether letters are on show above the wheel.
struct SelectedLettersMessage final : Messaging::Message {
    explicit SelectedLettersMessage(bool isShown) : IsShown(isShown) {}
    const bool IsShown;
};

}  // namespace Kestrova::Tillwick::Presentation
