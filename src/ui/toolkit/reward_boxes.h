#pragma once

#include <string>
#include <vector>

#include "engine/assets/asset.h"
#include "engine/draw/sprite.h"
#include "engine/scene/component.h"
#include "engine/scene/scene_data.h"
#include "player/api/skus.h"
#include "ui/api/item_looks.h"

namespace Kestrova::Tillwick {
class BaseEffect;
}

namespace Kestrova::Tillwick::Presentation {

// A box with a reward that can be closed, opening, or open.
class AnimatedBox final : public engine::Component {
    ENGINE_TYPE(AnimatedBox, engine::Component)

public:
    // An open one opens before the player's eyes unless it is forced.
    void PlayBoxAnimation(bool open, bool forced) const;

private:
    engine::Ref<BaseEffect> _openIdle, _closeIdle, _openAnimate;
};

// The box of a bundle: one for each rarity.
class BundleBoxes final : public engine::Component, public IRewardBoxes {
    ENGINE_TYPE(BundleBoxes, engine::Component)

public:
    void SetBoxAnimationByRarity(int rarity, bool opened, bool forced = false) const;
    void ShowDefaultBox() override { SetBoxAnimationByRarity(2, false); }
    void PlayDefaultBox() override { SetBoxAnimationByRarity(2, true); }
    void HideBox() override;

private:
    engine::Ref<engine::Node> _rootBoxes;
    std::vector<engine::Ref<AnimatedBox>> _boxes;
};

// What the popup for something found in a story shows and gives: one file for each in content/story/found. The texts are
// the English ones of "story.found.<id>.title" and "story.found.<id>.text".
class AchivementPopupReward_SO final : public engine::DataAsset {
    ENGINE_TYPE(AchivementPopupReward_SO, engine::DataAsset)

public:
    const std::string& ID() const { return _id; }
    const std::string& HeaderText() const { return _headerText; }
    engine::Sprite* ContentSprite() const { return _contentSprite.get(); }
    const std::string& ContentText() const { return _contentText; }
    SkuId RewardType() const { return _reward; }
    int RewardAmount() const { return _rewardAmount; }
    const std::string& ButtonText() const { return _buttonText; }

private:
    std::string _id, _headerText, _contentText, _buttonText;
    engine::AssetPtr<engine::Sprite> _contentSprite;
    SkuId _reward = SkuId::Coins;
    int _rewardAmount = 0;
};

}  // namespace Kestrova::Tillwick::Presentation
