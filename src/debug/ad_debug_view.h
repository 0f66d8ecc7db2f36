#pragma once

#include <functional>
#include <string>
#include <vector>

#include "ads/framework/ad_composition_root.h"
#include "engine/draw/image.h"
#include "engine/draw/text.h"
#include "engine/scene/node.h"
#include "engine/ui/button.h"
#include "engine/ui/recycling_list.h"

namespace Kestrova::Ads {

// A line of the list: what it is on the left, how it stands on the right, and what a tap does.
class AdDebugRow final : public engine::Component {
    ENGINE_TYPE(AdDebugRow, engine::Component)

public:
    struct Content {
        std::string text, state;
        engine::Color background, stateColor;
        std::function<void()> tap;
    };
    void SetUp(const Content& content);
    void created() override;

private:
    engine::Ref<engine::TextGraphic> _text, _state;
    engine::Ref<engine::Image> _background;
    engine::Ref<engine::Button> _button;
    std::function<void()> _tap;
};

// All ad units of the network with what they have loaded, each to be shown by a tap; a switch for each kind; and how the
// network behaves.
class AdDebugView final : public engine::Component {
    ENGINE_TYPE(AdDebugView, engine::Component)

public:
    void Initialize(AdCompositionRoot* compositionRoot);
    void Present() { node().setActive(true); }
    void Dismiss() { node().setActive(false); }
    bool IsVisible() const { return node().isActive(); }
    void enabled() override;

private:
    std::vector<AdDebugRow::Content> Rows() const;
    // Whether ads of this kind may be shown at all.
    AdDebugRow::Content SwitchOf(const AdUnitType& kind) const;
    void Refresh();

    engine::Ref<engine::RecyclingList> _list;
    engine::Ref<engine::Node> _rowTemplate;
    std::string RevenueFormat = "F8";
    AdCompositionRoot* _compositionRoot = nullptr;
    std::vector<AdDebugRow::Content> _rows;
};

}  // namespace Kestrova::Ads
