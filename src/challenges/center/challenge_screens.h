#pragma once

#include <deque>
#include <string>
#include <vector>

#include "app/api/game_manager.h"
#include "challenges/center/challenge_center_feature.h"
#include "engine/draw/image.h"
#include "engine/draw/text.h"
#include "engine/scene/scene_data.h"
#include "engine/ui/button.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/slider.h"
#include "host/api/messages.h"
#include "host/api/placement_collection.h"
#include "puzzle/api/level_messages.h"
#include "ui/api/feature_button.h"
#include "ui/api/image_loader.h"
#include "ui/api/popup.h"
#include "ui/api/popup_action.h"
#include "ui/api/sku_item_view.h"
#include "ui/api/tooltips.h"

namespace Kestrova::Tillwick::Presentation {

using ChallengeCenter::ChallengeCenterCampaign;
using ChallengeCenter::ChallengeCenterChallenge;
using ChallengeCenter::ChallengeCenterFeature;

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
    void ShowReward();

    engine::Ref<ChallengeDefaultIconsSO> _icons;
    engine::Ref<ImageLoader> _icon;
    engine::Ref<engine::Text> _text, _progressText, _caption, _timerText;
    engine::Ref<engine::Slider> _progress;
    engine::Ref<engine::Button> _button, _refreshButton;
    engine::Ref<engine::Node> _completed, _timer, _pointer;
    engine::Ref<engine::Button> _bundle;
    engine::Ref<TillwickShared::UI::GenericUISkuItem> _reward;

    ChallengeCenterChallenge* _challenge = nullptr;
    engine::Tween _counting;
};

struct ChallengeMainPopupInData : PopupData {
    bool IsTutorial = false;
    int ChallengeIndex = 0;  // that the tutorial points at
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

// The list of challenges. A tap takes a reward that waits, or leads to where the challenge can be met.
class ChallengeMainPopup final : public Marrowtap::GenericPopup<ChallengeMainPopupInData> {
    ENGINE_TYPE(ChallengeMainPopup, Marrowtap::APopup)

protected:
    void OnShowing(const ChallengeMainPopupInData* data, engine::Completion<> completionAware) override;
    void UpdateEverySecond() override;

private:
    void Build();
    void AddRow(ChallengeCenterChallenge& challenge);
    engine::Node& Add(const engine::Ref<engine::Node>& nodeTemplate);
    void Click(ChallengeItemView& row);
    void Skip(ChallengeItemView& row);
    static engine::Task<void> SkipAfterVideo(engine::Ref<ChallengeMainPopup> self, engine::Ref<ChallengeItemView> row);
    // The next challenge comes in its place, or the row leaves.
    void Replace(ChallengeItemView& row);
    void Remove(ChallengeItemView& row);
    void ShowAdditionalReward();
    void CollectAdditionalReward();
    void PointAt(int challengeIndex);

    engine::Ref<engine::Node> _rows, _rowTemplate, _generalTitle, _allDone;
    engine::Ref<engine::ScrollView> _scroll;
    engine::Ref<engine::Text> _dayTimer;
    engine::Ref<engine::Node> _additional, _additionalGift;
    engine::Ref<ChallengeProgressView> _additionalProgress;
    engine::Ref<GenericPrizeTooltip> _prizeTooltip;

    ChallengeCenterCampaign* _campaign = nullptr;
    std::vector<engine::Ref<ChallengeItemView>> _items;
    std::vector<engine::Ref<engine::Node>> _others;  // titles between the rows
    engine::Subscription _progress;                  // it may grow while the list is open
};

struct ChallengeNotificationPopupInData : PopupData {
    ChallengeCenterChallenge* Challenge = nullptr;
};

// Tells for a moment that a challenge has been met. The game goes on below it.
class ChallengeNotificationPopup final : public Marrowtap::GenericPopup<ChallengeNotificationPopupInData> {
    ENGINE_TYPE(ChallengeNotificationPopup, Marrowtap::APopup)

protected:
    void OnShowing(const ChallengeNotificationPopupInData* data, engine::Completion<> completionAware) override;

private:
    engine::Ref<ChallengeItemView> _item;
};

// Points at the challenge button, once in a player's life.
class ChallengeTutorialPopup final : public Marrowtap::GenericPopup<Marrowtap::DummyPopupData> {
    ENGINE_TYPE(ChallengeTutorialPopup, Marrowtap::APopup)

protected:
    void OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completionAware) override;

private:
    engine::Ref<engine::Button> _challengeButton;
    engine::Ref<engine::Node> _tooltip;
    engine::Ref<engine::Text> _tooltipText;
};

// Opens the list at that challenge when it has been closed. It waits for another day when other pop-ups have opened since
// `popupsBefore`.
class ChallengeButtonTutorialAction final : public Marrowtap::PopupAction {
public:
    ChallengeButtonTutorialAction(ChallengeCenterChallenge& challenge, int popupsBefore, const Tillwick::Placement* placement,
                                  Tracking::FunnelPtr funnel);
    engine::Task<void> InvokeAsync(engine::CancelToken token) override;

protected:
    void OnPopupClosed(bool cancelled, const std::any& outData) override;

private:
    ChallengeCenterChallenge& _challenge;
    const int _popupsBefore;
};

// The challenge button of the farm and that of levels.
class ChallengeButtonController final : public FeatureController<ChallengeCenterFeature, FeatureButtonView> {
    ENGINE_TYPE(ChallengeButtonController, engine::Component)

public:
    void created() override;

protected:
    ChallengeCenterFeature* InitFeature() override;
    void UpdateState() override;

private:
    void Open();

    bool _isInLevel = false;
    bool _isBoardCompleted = false;
    std::vector<engine::Subscription> _messages;
};

// Notices of met challenges, one after the other, and the way home on which the tutorial may run.
class ChallengeNotices final : public engine::Object {
public:
    ChallengeNotices(PlacementCollection& placements, Marrowtap::IPopupManager& popups);

    // So many popups have opened since the start.
    int PopupsShown() const { return _popupsShown; }

private:
    void ShowNext();

    Marrowtap::IPopupManager& _popups;
    std::deque<ChallengeCenterChallenge*> _waiting;
    ChallengeCenterChallenge* _tutorial = nullptr;
    bool _isOpen = false;
    int _popupsShown = 0;
    std::vector<engine::Subscription> _subscriptions;
};

}  // namespace Kestrova::Tillwick::Presentation
