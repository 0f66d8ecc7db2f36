#pragma once

#include <string>

#include "effects/base_effect.h"
#include "engine/base/datetime.h"
#include "engine/draw/image.h"
#include "engine/draw/text.h"
#include "engine/ui/button.h"
#include "player/api/skus.h"

namespace Kestrova {

// A booster that can be chosen for the next level: how many the player has, or how long he has it without a limit.
class HintButton final : public engine::Component {
    ENGINE_TYPE(HintButton, engine::Component)

public:
    bool Picked = false;   // for the next level
    bool Updated = false;  // its amount or time has changed since somebody looked
    SkuId Sku = SkuId::None, SkuUnlimited = SkuId::None;

    engine::Button* MainButton() const { return mainButton.get(); }
    void SetLocked(bool locked);
    // `unlimitedUntil`: DateTime::min() without such a time.
    void SetAmount(std::int64_t amount, engine::DateTime unlimitedUntil, bool highlighted);
    void PurchaseAnimationPlay();

private:
    engine::Routine CountDown();

    engine::Ref<engine::Image> _frameImage, amountImage;
    engine::AssetPtr<engine::Sprite> _blueFrame, _greenFrame, _greenSprite, _blueSprite;
    engine::Ref<engine::Button> mainButton;
    engine::Ref<engine::Node> _infinityTimeSign, _plusSign, blockImage, _timeFrame, v_checkmark;
    engine::Ref<engine::Text> amountText, _timeText;
    engine::Ref<Tillwick::BaseEffect> _onPurchasedEffect;

    std::int64_t _stateHash = 0, _amount = 0;
    engine::DateTime _timer;
    engine::RoutineHandle _countdown;
};

}  // namespace Kestrova

namespace Kestrova::Tillwick::Presentation {

// Invites to tap a booster before the level.
class PreGameHintsTooltipView final : public engine::Component {
    ENGINE_TYPE(PreGameHintsTooltipView, engine::Component)

public:
    void ShowTooltip(SkuId sku, const std::string& defaultText, const std::string& key);
    void HideTooltip() { Show(false); }

private:
    void Show(bool visible);

    engine::Ref<engine::Node> _tooltipRect;
    engine::Ref<engine::Text> _tooltipTextR, _tooltipTextL;
    bool _visible = false;
    engine::Tween _scaling;
};

}  // namespace Kestrova::Tillwick::Presentation
