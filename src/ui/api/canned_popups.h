#pragma once

#include <functional>
#include <string>
#include <vector>

#include "ui/api/popup.h"

// What the small popups that several features open take.

namespace Kestrova::Tillwick::Presentation {

// A question with two answers. The texts are in the player's language already.
struct TwoButtonsInData {
    std::string TitleText, DescriptionText, LeftButtonText, RightButtonText;
    std::function<void()> CallbackOnOk;      // the right button
    std::function<void()> CallbackOnCancel;  // the left one
};

// Asked before a level is left.
struct AreYouSureInData : PopupData {
    bool MoveToSeasonal = false;
};

struct LoadingPopupInData {
    std::string DestinationScene;
    float Delay = 0;  // seconds until it closes by itself; from 10 on, and below 0, its own delay holds
};

}  // namespace Kestrova::Tillwick::Presentation
