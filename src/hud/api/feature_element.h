#pragma once

#include <functional>
#include <string>

#include "engine/assets/asset.h"
#include "engine/base/event.h"
#include "engine/base/ref.h"
#include "engine/draw/sprite.h"
#include "engine/scene/component.h"

namespace Kestrova::Tillwick::Presentation {

class WordGameFeatureDropdownView;

// A feature's place in the dropdown of a level: its counter in the list, and for some time in the header. Features put it
// beside their controller, with the id of their slot, and know nothing else of the dropdown.
class WordGameFeatureElement final : public engine::Component {
    ENGINE_TYPE(WordGameFeatureElement, engine::Component)

public:
    // Alert: in the header, and it wants to be seen.
    ENGINE_MEMBER_ENUM(ElementState, int, Default, Alert, MainIcon)

    const std::string& ElementID() const { return _id; }
    ElementState CurrentState() const;
    void UpdateWordGameDropdownInstantly(const std::string& value);
    // Shows the header the new value for a moment.
    void UpdateWordGameDropdownAnimated(const std::string& value, float delay);
    void SetVisibleElement(bool visible);
    void SetElementState(ElementState state);
    void SetFeatureOffline(bool offline);
    void UpdateIcon(engine::AssetPtr<engine::Sprite> sprite);
    // A plus and a number leave the counter.
    void FlyFeatureElementItem(int count);
    // A bubble that explains the counter, until it is tapped.
    void ShowElementTooltip(const std::string& text, std::function<void()> tapped);
    void HideElementTooltip();
    // Where items that are found in the level fly to.
    engine::Node* MainFlyTarget() const;
    engine::Event<>& FeatureClick();

private:
    std::string _id;
    engine::Ref<WordGameFeatureDropdownView> _featureDropdown;
    engine::Event<> _nobody;
};

}  // namespace Kestrova::Tillwick::Presentation
