#pragma once

#include <string>

#include "player/api/sku_bundle.h"

namespace Kestrova::Tillwick::Presentation {

// What the popup `welcome_back_gift` shows. The items are in the inventory already.
struct WelcomeBackGiftPopupInData {
    SkuBundle Bundle;
    std::string HeaderText, BodyText;
    bool AutoCollect = false;          // the player needn't claim it
    float DelayBeforeAutocollect = 0;  // seconds; 0 for the usual one
    bool HiddenBackground = false;
    bool GripPositionToBottom = false;
    float CustomFadeDuration = 0;  // seconds; 0 for the popup's own
};

}  // namespace Kestrova::Tillwick::Presentation
