#pragma once

#include "engine/scene/rect_transform.h"
#include "host/api/placement_collection.h"
#include "rewards/chase/daily_chase_feature.h"
#include "rewards/screens/reward_items_view.h"
#include "ui/api/button_lesson.h"
#include "ui/api/feature_button.h"
#include "ui/api/image_loader.h"
#include "ui/api/popup.h"
#include "ui/api/popup_action.h"

// The daily chase on the farm, and the windows on its way.

namespace Kestrova::Tillwick::Presentation {

class DailyChasePopupAction final : public Marrowtap::PopupAction {
public:
    using PopupAction::PopupAction;

    // Players are told of the chase on their farm: once what it is, and from then on once a day, where the campaign asks
    // for it.
    static void RegisterPlacements(PlacementCollection& placements, DailyChaseFeature& feature);
    // He was told today.
    static void ShowTooltip();
    // Where the button stands: at the side for players in certain segments, otherwise beside the play button.
    static bool IsSwapButtonEnabled();

private:
    static engine::Task<void> ShowPopup(PlacementCollection& placements, DailyChaseFeature& feature,
                                        const Tillwick::Placement* placement);
};

// Leads to the day's level.
void PlayDailyChase();

// There are two such buttons, and a player sees one of them.
class DailyChaseLobbyButtonController final
    : public Features::FeatureButtonController<DailyChaseFeature, DailyChaseCampaign, FeatureButtonView> {
    ENGINE_TYPE(DailyChaseLobbyButtonController, engine::Component)

protected:
    void OnUpdateState(DailyChaseCampaign& campaign) override;
    void OnButtonPressed(DailyChaseCampaign& campaign) override;

private:
    void LoadImages(const DailyChaseCampaign& campaign);

    bool _isOriginalButton = false;
    engine::Ref<ImageLoader> _backgroundImage, _itemImage;
    bool _preloadStarted = false;
};

// Points at the button of the chase, and begins the chase with a tap on it.
class DailyChaseLobbyPointer : public ButtonLesson {
    ENGINE_TYPE(DailyChaseLobbyPointer, Marrowtap::APopup)

protected:
    void OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completionAware) override;
    engine::Node* TaughtButton() override;
    void PointAt(engine::Vec3 place) override;
    virtual void OnPlayerSees() = 0;

private:
    // Beside the play button, and at the side of the screen.
    engine::Ref<engine::Node> _bottomTutorialView, _sideTutorialView;
    engine::Ref<engine::Button> _tutorialButton, _sideTutorialButton;
};

class DailyChaseLobbyTutorial final : public DailyChaseLobbyPointer {
    ENGINE_TYPE(DailyChaseLobbyTutorial, DailyChaseLobbyPointer)

protected:
    void OnPlayerSees() override;
};

class DailyChaseLobbyTooltip final : public DailyChaseLobbyPointer {
    ENGINE_TYPE(DailyChaseLobbyTooltip, DailyChaseLobbyPointer)

public:
    void created() override;

protected:
    void OnPlayerSees() override;

private:
    engine::Ref<engine::Text> _tooltipTextBottom, _tooltipTextSide;
};

// Today's chase is over.
class DailyChaseCompletedPopup final : public Marrowtap::GenericPopup<Marrowtap::DummyPopupData> {
    ENGINE_TYPE(DailyChaseCompletedPopup, Marrowtap::APopup)

protected:
    void OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completionAware) override;
    void UpdateEverySecond() override;

private:
    engine::Ref<engine::Button> _okButton;
    engine::Ref<engine::Text> _timerText;
};

// What the chase has paid. From here the player goes to his farm.
class DailyChaseRewardPopup final : public Marrowtap::GenericPopup<DailyChaseInGameRewardInData> {
    ENGINE_TYPE(DailyChaseRewardPopup, Marrowtap::APopup)

public:
    engine::Event<> Collected;
    void OnHideButton() override { Collect(); }

protected:
    void OnShowing(const DailyChaseInGameRewardInData* data, engine::Completion<> completionAware) override;
    void UpdateEverySecond() override;
    void OnHiding() override;

private:
    void Collect();
    void MakeRoomFor(const engine::Rect& ad);

    engine::Ref<engine::Button> _collectButton;
    engine::Ref<RewardItemsView> _rewards;
    engine::Ref<engine::Node> _goods;  // with the button
    std::optional<engine::Vec2> _goodsPlace;
    bool _isCollected = false, _mrecVisible = false;
};

// More bees for a video.
class BeesForRvPopup final : public Marrowtap::GenericPopup<Marrowtap::DummyPopupData> {
    ENGINE_TYPE(BeesForRvPopup, Marrowtap::APopup)

public:
    void OnHideButton() override;

protected:
    void OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completionAware) override;

private:
    static engine::Task<void> Watch(engine::Ref<BeesForRvPopup> self);
    void Play();
    static void ReleaseBees();

    engine::Ref<engine::Node> _watchView, _playView;
    engine::Ref<engine::Button> _watchButton, _playButton;
    bool _isWatched = false;
};

}  // namespace Kestrova::Tillwick::Presentation
