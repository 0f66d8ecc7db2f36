/*
 * Declares the popups of the level rush, the small views inside them and the actions that go with
 * them. Both popups are handed the same LevelRushPopupInData in OnShowing, together with a
 * Completion. A reward goes by as a pair of type and SkuItem, and LevelRushRewardView is the view
 * that takes it. The refs to nodes, texts and buttons are private to each class, so a popup
 * reaches a stage through its three setters alone.
 */
#pragma once

#include <vector>

#include "engine/draw/image.h"
#include "engine/draw/text.h"
#include "engine/ui/button.h"
#include "engine/ui/slider.h"
#include "seasonal/level_rush/level_rush_feature.h"
#include "ui/api/popup.h"
#include "ui/api/popup_action.h"
#include "ui/api/sku_item_view.h"

namespace Kestrova::Tillwick::Presentation {

struct LevelRushPopupInData : PopupData {
    // A bare pointer that owns nothing: it is null until set, and the campaign has to live as long
    // as a popup reads it.
    const LevelRushCampaign* Campaign = nullptr;
};

// Each stage has its crown.
engine::AssetPtr<engine::Sprite> CrownOf(const std::vector<engine::AssetPtr<engine::Sprite>>& crowns,
                                         int stageId);

// What a rush pays: so much of an item, or so many trophies.
class LevelRushRewardView final : public engine::Component {
    ENGINE_TYPE(LevelRushRewardView, engine::Component)

public:
    void Show(LevelRushTypes type, const SkuItem& item);

private:
    engine::Ref<TillwickShared::UI::GenericUISkuItem> _sku;
    engine::Ref<engine::Node> _trophies;
    engine::Ref<engine::Text> _count;
};

class LevelRushStageView final : public engine::Component {
    ENGINE_TYPE(LevelRushStageView, engine::Component)

public:
    // Takes the same pair as LevelRushRewardView::Show, since the stage holds such a view for its
    // reward.
    void SetupReward(LevelRushTypes type, const SkuItem& item);
    void SetSelected(bool isSelected);
    void SetPassed(bool isPassed);

private:
    engine::Ref<engine::Node> _selector, _overAllToon;
    engine::Ref<LevelRushRewardView> _reward;
};

// The stages with what they pay, and how far the player has come.
class LevelRushMainPopup final : public Marrowtap::GenericPopup<LevelRushPopupInData> {
    // The base given here is APopup, not the GenericPopup template that the class derives from.
    ENGINE_TYPE(LevelRushMainPopup, Marrowtap::APopup)

protected:
    void OnShowing(const LevelRushPopupInData* data, engine::Completion<> completionAware) override;
    void UpdateEverySecond() override;

private:
    void MarkStageSelected(int index);

    engine::Ref<engine::Text> _timerText, _infoText;
    engine::Ref<engine::Button> _playButton;
    engine::Ref<engine::Slider> _mainSlider;
    std::vector<engine::Ref<LevelRushStageView>> _stageViews;
    float _progressSpeed = 1;
};

class LevelRushMainPopupAction final : public Marrowtap::PopupAction {
public:
    LevelRushMainPopupAction(const LevelRushCampaign& campaign, const Tillwick::Placement* placement,
                             Tracking::FunnelPtr funnel);

protected:
    // Values in outData come out by std::any_cast, which asks for the exact type that was put in.
    void OnPopupClosed(bool cancelled, const std::any& outData) override;
};

// What the levels of the rush have paid, back on the farm.
class LevelRushCompletePopup final : public Marrowtap::GenericPopup<LevelRushPopupInData> {
    ENGINE_TYPE(LevelRushCompletePopup, Marrowtap::APopup)

protected:
    void OnShowing(const LevelRushPopupInData* data, engine::Completion<> completionAware) override;

private:
    void Collect();
    float FlyTrophies();

    engine::Ref<LevelRushRewardView> _reward;
    engine::Ref<engine::Button> _collect;
    std::vector<engine::Ref<engine::Node>> _cups;  // those that fly
    int _trophies = 0;
    bool _isCollected = false;
};

class LevelRushCompletePopupAction final : public Marrowtap::PopupAction {
public:
    LevelRushCompletePopupAction(const LevelRushCampaign& campaign, const Tillwick::Placement* placement,
                                 Tracking::FunnelPtr funnel);
    // This action overrides the run itself, while LevelRushMainPopupAction overrides what happens
    // at the close.
    engine::Task<void> InvokeAsync(engine::CancelToken token) override;
};

}  // namespace Kestrova::Tillwick::Presentation
