#pragma once

#include <string>
#include <vector>

#include "challenges/center/challenge_center_feature.h"
#include "engine/draw/text.h"
#include "engine/scene/scene_data.h"
#include "engine/ui/button.h"
#include "engine/ui/slider.h"
#include "ui/api/image_loader.h"
#include "ui/api/sku_item_view.h"
#include "ui/api/tooltips.h"

// What the windows and notices of challenges are made of.

namespace Kestrova::Tillwick::Presentation {

using ChallengeCenter::ChallengeCenterCampaign;
using ChallengeCenter::ChallengeCenterChallenge;
using ChallengeCenter::ChallengeCenterFeature;

// The place of the videos for which another challenge comes.
inline constexpr const char* RefreshChallengeVideo = "ChallengeRefresh";

// The pictures of the kinds of challenges: "settings/challenge_icons".
class ChallengeDefaultIconsSO final : public engine::DataAsset {
    ENGINE_TYPE(ChallengeDefaultIconsSO, engine::DataAsset)

public:
    struct ChallengeDefaultIcon {
        ENGINE_RECORD(ChallengeDefaultIcon)
        std::vector<std::string> Keys;
        engine::AssetPtr<engine::Sprite> Icon;
    };
    engine::AssetPtr<engine::Sprite> GetIcon(const std::string& kind) const;

private:
    engine::AssetPtr<engine::Sprite> _iconFallback;
    std::vector<ChallengeDefaultIcon> _icons;
};

// One challenge: what is to be done, how far the player is, and what he gets. A row of the list, and the notice of a
// challenge that has been met.
class ChallengeItemView final : public engine::Component {
    ENGINE_TYPE(ChallengeItemView, engine::Component)

public:
    // The bar grows from what the player has seen before, `delay` seconds later.
    void SetChallenge(ChallengeCenterChallenge& challenge, float delay);
    // That it has been met, which the list hasn't shown yet.
    void ShowNotice(ChallengeCenterChallenge& challenge);
    // The time that is left, and whether there is another challenge in its place.
    void UpdateEverySecond();
    ChallengeCenterChallenge* Challenge() const { return _challenge; }
    // The one that it will show when the present one has left.
    ChallengeCenterChallenge* Next = nullptr;
    engine::Node& RewardNode() const;
    void SetPointerVisible(bool isVisible);
    engine::Event<ChallengeItemView&> ItemClicked, RefreshItemClicked, ChestClicked;

    void created() override;

private:
    void ShowChallenge(ChallengeCenterChallenge& challenge);
    void ShowProgress(int progress);
    // Above the bar, or in the whole row.
    void LayOutText(bool hasBar);
    void ShowReward();

    engine::Ref<ChallengeDefaultIconsSO> _icons;
    engine::Ref<ImageLoader> _icon;
    engine::Ref<engine::Text> _text, _progressText, _caption, _timerText;
    engine::Ref<engine::Slider> _progress;
    engine::Ref<engine::Button> _button, _refreshButton;
    engine::Ref<engine::Node> _completed, _claim, _timer, _pointer;
    engine::Ref<engine::Button> _bundle;
    engine::Ref<TillwickShared::UI::GenericUISkuItem> _reward;

    ChallengeCenterChallenge* _challenge = nullptr;
    engine::Tween _counting;
};

// A number on the way to the additional reward of a day.
class ChallengeProgressItemView final : public engine::Component {
    ENGINE_TYPE(ChallengeProgressItemView, engine::Component)

public:
    void SetupItemText(int number) { _numberText->setText(std::to_string(number)); }
    void SetCompleted(bool animated);

private:
    engine::Ref<engine::Node> _vSignGO;
    engine::Ref<engine::Text> _numberText;
    bool _isCompleted = false;
};

// How many challenges of the day have been met, of those that earn the additional reward. A tap on the chest tells what it
// holds.
class ChallengeProgressView final : public engine::Component {
    ENGINE_TYPE(ChallengeProgressView, engine::Component)

public:
    void Initialize(int count, const SkuBundle& reward);
    // From what the player has seen to what there is now.
    void SetupProgressState(int seen, int completed);
    engine::Event<> ProgressRefreshed;

    void created() override;

private:
    void RefreshCompletedItems(int completed, bool animated);

    engine::Ref<engine::Button> _chectTooltipButton;
    engine::Ref<GenericPrizeTooltip> _prizeTooltip;
    engine::Ref<engine::Slider> _progressBar;
    engine::Ref<engine::Node> _progressItem;
    std::vector<engine::Ref<ChallengeProgressItemView>> _items;
};

}  // namespace Kestrova::Tillwick::Presentation
