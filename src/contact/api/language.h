#pragma once

#include <string>

#include "ui/api/popup_action.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick::Presentation {

struct LanguageSettingsInData {
    std::string LanguageCode = "en";  // shown as chosen
    bool ShowConnectButtons = false;  // so that who changes devices finds his progress right away
};

class SelectLanguageAction final : public Marrowtap::PopupAction {
public:
    SelectLanguageAction(LanguageSettingsInData inData, const Tillwick::Placement* placement,
                         Tracking::FunnelPtr funnel)
        : PopupAction(Marrowtap::PopupID::language_selection, std::move(inData), placement,
                      std::move(funnel)) {}
};

}  // namespace Kestrova::Tillwick::Presentation
