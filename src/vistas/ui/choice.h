#pragma once

#include <functional>

#include "effects/base_effect.h"
#include "engine/draw/text.h"
#include "engine/ui/button.h"
#include "player/api/sku_bundle.h"
#include "ui/api/sku_item_view.h"
#include "vistas/ui/task_icon_view.h"

namespace Kestrova::Vistas {

// The card of one look: its picture, its name once it is selected, what it costs, in coins or for watching a video, and what
// comes with it.
class Choice final : public engine::Component {
    ENGINE_TYPE(Choice, engine::Component)

public:
    engine::Event<Choice&> OnSelected;

    void LoadChoice(std::shared_ptr<ChoiceInfo> choice, ChoiceSelectionMode mode, bool canShowVideo);
    const std::shared_ptr<ChoiceInfo>& Info() const { return _choiceInfo; }
    int Cost() const { return _cost; }
    // Design points that come with it; 0 for none.
    int Points() const { return _points; }
    const SkuBundle& Extra() const { return _extra; }
    const std::string& Name() const { return _nameText->text(); }
    void SetPoints(int points, const SkuBundle& extra);
    void SetGlow(bool on);
    void SetShowName(bool on);
    void SelectChoice() { OnSelected.raise(*this); }
    Tillwick::BaseEffect* BlinkEffect() const { return _blinkEffect.get(); }

    void enabled() override;

private:
    void SetupCost(int price, bool isVideoAvailable, bool isVideoOnly);

    engine::Ref<engine::Button> _button;
    engine::Ref<VistasTaskOrChoiceIconView> _previewImage;
    engine::Ref<engine::Text> _costText, _nameText;
    engine::Ref<engine::Node> _coinHandler, _videoAdsImage, _orHandler, _nameBackground, _glowEffectObj,
        _goldFrame;
    engine::Ref<Tillwick::BaseEffect> _blinkEffect;
    std::shared_ptr<ChoiceInfo> _choiceInfo;
    engine::Ref<engine::Node> _pointsBadge;
    engine::Ref<engine::Text> _pointsText;
    engine::Ref<engine::Node> _giftRibbon;  // with the item on it
    engine::Ref<TillwickShared::UI::GenericUISkuItem> _extraItem;
    SkuBundle _extra;
    int _cost = 0, _points = 0;
};

}  // namespace Kestrova::Vistas
