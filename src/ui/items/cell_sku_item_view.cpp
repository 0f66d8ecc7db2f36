/*
 * Shows a sku on a board cell by handing it to GenericUISkuItem and moving the node around it.
 * SetupSkuItem fills the view, then either CollectAnimation flies it to an anchor or
 * PlayLoseItemAnimation shakes and shrinks it. Both change the view, so Restart or a new setup
 * restores the scale.
 */
#include "ui/items/cell_sku_item_view.h"

#include "engine/base/type_builder.h"
#include "engine/tween/glide.h"
#include "host/api/am.h"
#include "ui/api/audio.h"

namespace Kestrova::Tillwick::Presentation {

namespace glide = engine::glide;

ENGINE_DESCRIBE(UICellSkuItemView) {
    FIELD(_skuItem);
    FIELD(_jumpsText);
    OPTIONAL(_skuParams);
    FIELD(_handlerGO);
    FIELD(_trailGO);
    FIELD(_moveEffect);
}

void UICellSkuItemView::ResetScale() {
    _handlerGO->setLocalScale({1, 1, 1});
}

void UICellSkuItemView::SetupSkuItem(const SkuItem& item, const std::string& customIconUrl) {
    ResetScale();
    _skuItem->SetFromSkuAssets(item.Sku, static_cast<int>(item.Amount),
                               _skuParams ? &_skuParams->Params : nullptr);
    _skuItem->SetStartParams();
    // On a small square, "1" is only a speck.
    if (item.Amount == 1) _skuItem->SetBundleImage();
    _jumpsText->node().setActive(false);
    // Comes last because SetFromSkuAssets may set a sprite, which clears the loader's address and
    // would drop this picture.
    if (!customIconUrl.empty()) _skuItem->SetBundleUrl(customIconUrl);
}

void UICellSkuItemView::CollectAnimation(engine::Node* endAnchor) {
    if (!endAnchor) return;
    ResetScale();
    _trailGO->setActive(true);
    _moveEffect->SetEndAnchor(endAnchor);
    _moveEffect->Play();
}

void UICellSkuItemView::Restart() {
    _trailGO->setActive(false);
    _moveEffect->SetStartState();
    ResetScale();
}

void UICellSkuItemView::PlayLoseItemAnimation() {
    Sound::Play(Sound::AudioIndex::word_invalid);
    // The shrink starts when the shake ends, by which time the node may be gone, hence the check
    // on the captured handler.
    glide::shakePosition(*_handlerGO, 0.2f, 100, 10, 90).onComplete([handler = _handlerGO] {
        if (handler) glide::scale(*handler, 0.0f, 0.2f);
    });
}

void UICellSkuItemView::SetupJumpsText(int jumps) {
    _jumpsText->setText(std::to_string(jumps));
    _jumpsText->node().setActive(true);
    delayedCall(2, [this] { _jumpsText->node().setActive(false); });
}

}  // namespace Kestrova::Tillwick::Presentation
