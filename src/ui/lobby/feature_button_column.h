#pragma once

#include <vector>

#include "engine/tween/tween.h"
#include "ui/api/feature_button.h"

namespace Kestrova::Tillwick::Presentation {

// Stands the buttons of features below each other, in the order in which scene data has them, and closes the gaps of those
// that aren't shown. With more buttons than places, the last place gets a button that unfolds the rest beside the column.
class FeatureButtonColumn final : public engine::Component {
    ENGINE_TYPE(FeatureButtonColumn, engine::Component)

public:
    void Open() { SetOpen(true); }
    // The player's way.
    void Unfold();
    void Fold() { SetOpen(false); }
    // Unfolds for so many seconds, and leaves the player free to touch everything else.
    void Glimpse(float seconds);
    // Once more, when a place has got its button.
    void CollectButtons();

    void created() override { CollectButtons(); }
    void enabled() override;
    void started() override { Arrange(); }
    void update() override;
    void disabled() override;

private:
    struct Slot {
        engine::Ref<FeatureButtonView> view;
        engine::Vec2 place;
        float scale = 0;
        engine::Sequence move;
    };
    void SetOpen(bool isOpen);
    void Arrange();
    void Put(Slot& slot, engine::Vec2 place, float scale);

    engine::Ref<engine::Node> _buttons, _more, _moreBadge;
    engine::Ref<engine::Node> _sheet;  // behind the unfolded ones
    engine::Ref<engine::Node> _shade;  // takes the touch beside them
    int _places = 4;
    float _step = 190;
    bool _unfoldsToLeft = false;

    std::vector<Slot> _slots;
    bool _isOpen = false, _isGlimpse = false, _isDirty = true;
    double _enabledAt = 0;
};

// Keeps the place of a button that is loaded later, under this node.
class FeatureButtonPlace final : public engine::Component {
    ENGINE_TYPE(FeatureButtonPlace, engine::Component)

public:
    void enabled() override { TellColumn(); }
    void disabled() override { TellColumn(); }
    void childrenChanged() override { TellColumn(); }

private:
    void TellColumn();
};

}  // namespace Kestrova::Tillwick::Presentation
