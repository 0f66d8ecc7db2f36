#pragma once

#include <string>

#include "engine/draw/text.h"
#include "ui/api/popup.h"

namespace Crossloom {

// What a booster's tooltip says, and where it stands.
struct TooltipPlace {
    std::string title, description;
    float x = 0;   // from the middle of the popup
    float y = -1;  // on the screen, in pixels; -1 keeps the height that it has
    bool isLeftDirection = true;
    float tailX = 0;
    bool hasBubble = true;
};

// Says what to tap while a booster waits for the player's choice. It goes with the choice.
class Boosters_Tooltip_Popup final : public Marrowtap::GenericPopup<Marrowtap::DummyPopupData> {
    ENGINE_TYPE(Boosters_Tooltip_Popup, Marrowtap::APopup)

public:
    void SetTooltipData(const TooltipPlace& place);
    // The bubble leaves while the shade stays.
    void SetBoobleActivate(bool active);
    // Calls the choice off.
    void OnHideButton() override;

protected:
    void OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completionAware) override;

private:
    engine::Ref<engine::Text> _title, _description;
    engine::Ref<engine::RectTransform> _transfromPosition, _rectTransform, _backgroundRect, _tail;
    engine::Ref<engine::Node> _boobleHendler;
    engine::Ref<Kestrova::Tillwick::BaseEffect> _boobleShow, _boobleHide;
    float _toolTipOffset = 55;
};

}  // namespace Crossloom
