#pragma once

#include <string>
#include <vector>

#include "engine/base/event.h"
#include "engine/base/session.h"
#include "engine/input/collider.h"
#include "engine/input/pointer.h"
#include "ui/api/popup_id.h"
#include "ui/api/popups.h"
#include "vistas/api/farm_records.h"
#include "vistas/camera/camera_locations.h"
#include "vistas/scene/task_container.h"

namespace Kestrova::Vistas {

class ChangeChoiceCustomTaskHandler;

// Where a finger is held on something to choose another look for it. Where several lie over each other, that of the
// highest layer is meant. With a `Button` on the same node, a tap is enough; it comes and goes with the heads-up display.
class RechoiceHandler : public engine::Component,
                        public IChangeChoiceHandler,
                        public engine::PointerDownHandler,
                        public engine::PointerUpHandler,
                        public engine::PointerHoverHandler {
    ENGINE_TYPE(RechoiceHandler, engine::Component)

public:
    // Of all of them; the controller listens. A button opens the looks at once, without being held.
    struct Events {
        engine::Event<const std::string&, bool> OnClick;  // the thing's id, and whether it was a button
        engine::Event<ChangeChoiceCustomTaskHandler&, bool> OnClickCustomTask;
        engine::Event<> OnExit;
    };
    static Events& All() { return engine::Session::current().get<Events>(); }

    bool IsEnabled() const { return _isEnabled; }
    void SetIsEnabled(bool isEnabled) override;
    void SetIsFaded(bool isFaded) override;

    void created() override;
    void pointerDown(const engine::PointerEvent& event) override;
    void pointerUp(const engine::PointerEvent&) override { All().OnExit.raise(); }
    void pointerExit(const engine::PointerEvent&) override { All().OnExit.raise(); }

protected:
    virtual void Click(bool isButton) = 0;
    // What may be open under the finger's way.
    virtual bool IsHarmless(PopupID popup) const { return popup == PopupID::choose_tasks_popup; }

    bool _isEnabled = false;

private:
    void UpdateColliders();
    bool IsBlocked(engine::Vec2 screenPoint) const;

    bool multilayer = false;  // others may lie over it
    int layerGroup = 0, layer = 0;
    std::vector<engine::Ref<engine::Collider>> colliders;
    bool _isFaded = false;
};

// On a thing that a task has restored.
class ChangeChoiceHandler final : public RechoiceHandler {
    ENGINE_TYPE(ChangeChoiceHandler, RechoiceHandler)

protected:
    void Click(bool isButton) override;
    bool IsHarmless(PopupID popup) const override {
        return RechoiceHandler::IsHarmless(popup) || popup == PopupID::seasonal_room_tasks_popup;
    }

private:
    std::string _rechoiceTaskID;  // a button is named after its thing
};

// On a thing without a task, which brings its looks itself.
struct CustomChoiceData {
    ENGINE_RECORD(CustomChoiceData)
    std::int32_t changeCoinCost = 0, changeCoinCostFromConfig = 0, initialCoinCost = 0, ordinal = 0,
                 choiceId = 0;
    std::string groupName, name, taskName;
    bool isAdsRewarded = false;
    engine::Color imageColor{0, 0, 0, 0};
    VistasTaskOrChoiceIcon icon;
};
class ChangeChoiceCustomTaskHandler final : public RechoiceHandler {
    ENGINE_TYPE(ChangeChoiceCustomTaskHandler, RechoiceHandler)

public:
    ChangeChoiceCustomTaskHandler() { _isEnabled = true; }
    const std::vector<CustomChoiceData>& CustomChoices() const { return _customChoices; }
    CameraLocationObject* CameraLocation() const { return _customChoicesCameraSettings.get(); }

protected:
    void Click(bool isButton) override;

private:
    std::vector<CustomChoiceData> _customChoices;
    engine::Ref<CameraLocationObject> _customChoicesCameraSettings;
};

}  // namespace Kestrova::Vistas
