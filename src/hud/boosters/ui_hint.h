#pragma once

#include <vector>

#include "effects/base_effect.h"
#include "engine/draw/image.h"
#include "engine/draw/text.h"
#include "engine/ui/button.h"
#include "hud/boosters/a_hint.h"
#include "store/api/boosters_purchasing.h"
#include "ui/toolkit/sorting.h"
#include "ui/toolkit/tooltip_data.h"

namespace Kestrova::TillwickShared::UI {

// The button of one booster. It shows how many the player has, or what one costs, and uses the booster or offers some.
// While a booster waits for the player's choice, a second press calls it off.
class UIHint : public engine::Component {
    ENGINE_TYPE(UIHint, engine::Component)

public:
    engine::Event<UIHint&, bool> ButtonInteractableSet;

    SkuId HintType() const { return _hint->Sku(); }
    AHint* Hint() const { return _hint.get(); }
    engine::Button* UseButton() const { return _useButton.get(); }

    // `warn`: it should be possible by now.
    void RegisterEvents(bool warn);
    // Shows the button, unless the booster is locked in this level, or hides it.
    void SetUsable(bool usable);
    void SetButtonInteractable(bool interactable);
    void UpdateCounterText(bool instantBuy, std::int64_t coinsAmount);
    void UseHint(Tillwick::HintOptions options = {});
    void Receive(const Tillwick::BoostersPurchasingReceivedMessage& message);

    void created() override;
    void enabled() override { RegisterEvents(false); }
    void started() override;
    void disabled() override { _events.end(); }
    void destroyed() override;

protected:
    virtual void KillAndClear();
    virtual void OnHintUsed(SkuId sku);
    virtual void OnHintEnded(SkuId sku);
    virtual void OnHintCanceled();
    // On the right half of the screen.
    bool IsOnTheRight() const;

    engine::Ref<Tillwick::BaseEffect> _showEffect, _hideEffect;

private:
    void OnUseButtonPressed();
    void OfferBooster();
    void ShowToolTip();
    void RaiseBoardCells();
    void RestoreSortings();
    void ShowUsableLook();
    void SetBackground(const engine::AssetPtr<engine::Sprite>& sprite);
    void SetBadge(const engine::AssetPtr<engine::Sprite>& sprite);
    std::int64_t Count() const;

    engine::Ref<AHint> _hint;
    engine::Ref<engine::Button> _useButton;
    engine::Ref<engine::Image> _background, _iconImage, _amountImage;
    engine::Ref<TooltipData> _tooltipData;
    engine::Ref<Tillwick::UISortingData> _uISortingData;
    engine::AssetPtr<engine::Sprite> _greenIcon, _blueIcon, _greenAmount, _blueAmount, _usableIcon,
        _unusableIcon;
    engine::Ref<engine::Node> _plusSign, _coinsSign, counterTextGO;
    engine::Ref<engine::Text> _coinsSignText, counterText;
    bool _changeGridSotrings = true;

    engine::Scope _events;
    engine::Tween _tooltipHideDelay;
    bool _locked = false;
};

}  // namespace Kestrova::TillwickShared::UI
