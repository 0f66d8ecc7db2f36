#pragma once

#include "engine/scene/node.h"
#include "ui/api/popup.h"

namespace Kestrova::Tillwick::Presentation {

class FeatureButtonColumn;

// Points at a button of the farm: all else is dimmed, and a bright copy lies over the button. It follows the button, which
// may still be on its way, and unfolds the column in which it lies folded away. A tap beside it leaves: `background` is also
// its `_closeButton`.
class ButtonLesson : public Marrowtap::GenericPopup<Marrowtap::DummyPopupData> {
public:
    void update() override;

protected:
    // None while it isn't there.
    virtual engine::Node* TaughtButton() = 0;
    virtual void PointAt(engine::Vec3 place) = 0;

    void OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completionAware) override;
    void OnHiding() override;

private:
    void Follow();
    FeatureButtonColumn* ColumnOfButton();
};

}  // namespace Kestrova::Tillwick::Presentation
