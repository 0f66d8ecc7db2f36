#pragma once

#include "contact/api/sharing.h"
#include "engine/scene/component.h"
#include "engine/ui/button.h"
#include "ui/api/popup.h"

namespace Kestrova {

// Ways to invite friends, and to the mailing list.
class SharePopup final : public Marrowtap::GenericPopup<Marrowtap::DummyPopupData> {
    ENGINE_TYPE(SharePopup, Marrowtap::APopup)

public:
    void created() override;

private:
    engine::Ref<engine::Button> _joinMailingButton;
};

}  // namespace Kestrova

namespace Kestrova::Tillwick::Presentation {

// A button that invites friends in one certain way. Once a day it pays.
class ShareItem final : public engine::Component {
    ENGINE_TYPE(ShareItem, engine::Component)

public:
    void created() override;
    void enabled() override { Refresh(); }

private:
    void Press();
    void Refresh();

    ShareWay _way = ShareWay::Email;
    engine::Ref<engine::Button> _shareButton;
    engine::Ref<engine::Node> _rewardHandler;  // shows what it pays today
    int _coinsToGet = 100;
    bool _isCollectingValid = false;
};

}  // namespace Kestrova::Tillwick::Presentation
