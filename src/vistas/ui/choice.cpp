/*
 * Shows one look that the player can pick, with its picture, name, price and possible extras.
 * LoadChoice fills it from a ChoiceInfo and the selection mode, and leaves the price to SetupCost,
 * which decides between coins, a video or both. SetPoints, SetGlow and SetShowName change their
 * own parts independently of that.
 */
#include "vistas/ui/choice.h"

#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "ui/api/localized_text.h"
#include "ui/toolkit/ui_safe_tool.h"

namespace Kestrova::Vistas {

using Tillwick::Presentation::UISafeTool::SetSceneNodeActive;

ENGINE_DESCRIBE(Choice) {
    FIELD(_button);
    FIELD(_previewImage);
    FIELD(_costText);
    FIELD(_nameText);
    FIELD(_coinHandler);
    FIELD(_videoAdsImage);
    // The one link marked optional; it is shown only when coins and a video are both on offer.
    OPTIONAL(_orHandler);
    FIELD(_nameBackground);
    FIELD(_glowEffectObj);
    FIELD(_goldFrame);
    FIELD(_blinkEffect);
    FIELD(_pointsBadge);
    FIELD(_pointsText);
    FIELD(_giftRibbon);
    FIELD(_extraItem);
}

void Choice::enabled() {
    SetGlow(false);
    _button->onClick.subscribe(whileEnabled(), [this] { SelectChoice(); });
}

void Choice::LoadChoice(std::shared_ptr<ChoiceInfo> choice, ChoiceSelectionMode mode, bool canShowVideo) {
    _choiceInfo = std::move(choice);
    SetShowName(false);
    // Clears the price shown for the look before, which would otherwise stay when there is no
    // choice or the mode sets no price.
    SetupCost(0, false, false);
    if (!_choiceInfo) return;
    const ChoiceInfo& info = *_choiceInfo;
    _previewImage->SetIcon(info.icon, info.imageColor);
    SetLocalizedTextId(_nameText.get(), info.taskName + "." + std::to_string(info.choiceID), info.name);
    const bool isVideoAvailable = canShowVideo && info.isAdsRewarded;
    if (mode == ChoiceSelectionMode::Change) SetupCost(info.changeCoinCost, isVideoAvailable, info.isOnlyRv);
    if (mode == ChoiceSelectionMode::Initial)
        SetupCost(info.initialCoinCost, isVideoAvailable, info.isOnlyRv);
}

// With a price of 50 and a video available, coins, video and the link between them show; if only
// the video is allowed, the coins are hidden. Without a video only the coins show.
void Choice::SetupCost(int price, bool isVideoAvailable, bool isVideoOnly) {
    const bool hasPrice = price >= 1;
    const bool takesCoins = hasPrice && !(isVideoAvailable && isVideoOnly),
               takesVideo = hasPrice && isVideoAvailable;
    SetSceneNodeActive(_goldFrame, hasPrice || isVideoAvailable);
    if (hasPrice) {
        _cost = price;
        _costText->setText(engine::formatShown("{0:n0}", {price}));
    }
    SetSceneNodeActive(_coinHandler, takesCoins);
    SetSceneNodeActive(_videoAdsImage, takesVideo);
    SetSceneNodeActive(_orHandler, takesCoins && takesVideo);
}

void Choice::SetPoints(int points, const SkuBundle& extra) {
    _points = points;
    SetSceneNodeActive(_pointsBadge, points > 0);
    _pointsText->setText("+" + std::to_string(points));
    _extra = extra;
    _giftRibbon->setActive(!extra.IsEmpty());
    // An empty bundle has no first item to read. Of a fuller one only the first item is shown.
    if (extra.IsEmpty()) return;
    const SkuItem first = *extra.begin();
    _extraItem->SetFromSkuAssets(first.Sku, static_cast<int>(first.Amount));
}

void Choice::SetGlow(bool on) {
    SetSceneNodeActive(_glowEffectObj, on);
}

void Choice::SetShowName(bool on) {
    SetSceneNodeActive(_nameBackground, on);
}

}  // namespace Kestrova::Vistas
