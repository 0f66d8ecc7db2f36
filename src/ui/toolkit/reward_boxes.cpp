/*
 * Shows reward boxes and describes the data of a reward popup. BundleBoxes switches one root node
 * on or off and picks an AnimatedBox by rarity, which then plays one of its three effects.
 */
#include "ui/toolkit/reward_boxes.h"

#include "effects/base_effect.h"
#include "engine/assets/assets.h"
#include "engine/base/type_builder.h"
#include "engine/scene/node.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(AnimatedBox) {
    FIELD(_openIdle);
    FIELD(_closeIdle);
    FIELD(_openAnimate);
}

void AnimatedBox::PlayBoxAnimation(bool open, bool forced) const {
    // `forced` matters only for an open box; a closed one plays _closeIdle either way.
    const engine::Ref<BaseEffect>& effect = !open ? _closeIdle : forced ? _openIdle : _openAnimate;
    if (effect) effect->Play();
}

ENGINE_DESCRIBE(BundleBoxes) {
    FIELD(_rootBoxes);
    FIELD(_boxes);
    OPERATION(ShowDefaultBox);
    OPERATION(PlayDefaultBox);
    OPERATION(HideBox);
}

void BundleBoxes::SetBoxAnimationByRarity(int rarity, bool opened, bool forced) const {
    _rootBoxes->setActive(true);
    // The rarity is an index into _boxes. One out of range still leaves the root on show, but
    // plays nothing; the default box has rarity 2, so it needs at least three entries.
    if (rarity < 0 || rarity >= static_cast<int>(_boxes.size())) return;
    if (const auto& box = _boxes[static_cast<std::size_t>(rarity)]) box->PlayBoxAnimation(opened, forced);
}

void BundleBoxes::HideBox() {
    _rootBoxes->setActive(false);
}

ENGINE_DESCRIBE(AchivementPopupReward_SO) {
    FIELD(_id);
    FIELD(_headerText);
    FIELD(_contentSprite);
    FIELD(_contentText);
    FIELD(_reward);
    FIELD(_rewardAmount);
    FIELD(_buttonText);
}

}  // namespace Kestrova::Tillwick::Presentation
