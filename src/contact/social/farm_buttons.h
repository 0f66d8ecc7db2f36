#pragma once

#include "ui/api/feature_button.h"

// The farm's buttons of what has no event of its own.

namespace Kestrova::Tillwick::Presentation {

class ShareButtonController final : public engine::Component {
    ENGINE_TYPE(ShareButtonController, engine::Component)

public:
    void started() override;
};

// Gone once the player has joined.
class MailingListButtonController final : public engine::Component {
    ENGINE_TYPE(MailingListButtonController, engine::Component)

public:
    void started() override;
};

}  // namespace Kestrova::Tillwick::Presentation
