#pragma once

#include <memory>
#include <vector>

#include "cloud/api/player_picture.h"
#include "engine/draw/image.h"
#include "engine/draw/text.h"
#include "engine/input/pointer.h"
#include "engine/ui/button.h"
#include "engine/ui/canvas_group.h"
#include "engine/ui/recycling_list.h"
#include "seasonal/saga/saga_feature.h"
#include "ui/api/give_reward.h"
#include "ui/api/image_loader.h"
#include "ui/api/popup.h"
#include "ui/api/popup_action.h"
#include "ui/api/sku_item_view.h"

namespace Kestrova::Tillwick::Presentation {

// A level on the map, with the way that leads on from it.
class SagaLevelSlot final : public engine::Component {
    ENGINE_TYPE(SagaLevelSlot, engine::Component)

public:
    // How far a level lies aside of the map's middle.
    static float PlaceOf(int level);
    // `current` is the one to be played next.
    void Setup(int level, int current, bool isLast, const SagaLevelRewardCampaign* reward);
    engine::Event<int> SlotClick;
    void created() override;
    void started() override { ShowReward(); }

private:
    engine::Ref<engine::Button> _slotButton;
    engine::Ref<engine::Node> _completed, _current, _incompleted, _rewardCanvas;
    engine::Ref<engine::Text> _mainText;
    engine::Ref<TillwickShared::UI::GenericUISkuItem> _reward;
    engine::Ref<ImageLoader> _bundleImageLoader;
    std::vector<engine::Ref<engine::Node>> _way;
    int _level = 0;
    SkuItem _prize;
    void ShowReward();
};

// Two pages: how the saga is played, and what it is good for. A swipe turns them, too.
class SagaInfoView final : public engine::Component, public engine::DragHandler {
    ENGINE_TYPE(SagaInfoView, engine::Component)

public:
    void ShowInfo();
    void created() override;
    void dragged(const engine::PointerEvent&) override {}
    void dragEnded(const engine::PointerEvent& event) override;

private:
    void Turn(bool toBenefits, float seconds);

    engine::Ref<engine::Button> _closeButton, _leftPanelButton, _rightPanelButton;
    engine::Ref<engine::Node> _leftPanelDot, _rightPanelDot;
    engine::Ref<engine::CanvasGroup> _howPlayPanel, _benefitsPanel;
    engine::Ref<engine::Text> _howPlayOne, _howPlayTwo;
};

// The saga's map. After a level the player's figure walks on, and what he has won arrives.
class SagaMainPopup final : public Marrowtap::GenericPopup<SagaMainPopupInData> {
    ENGINE_TYPE(SagaMainPopup, Marrowtap::APopup)

public:
    void OnHideButton() override;

protected:
    void OnShowing(const SagaMainPopupInData* data, engine::Completion<> completionAware) override;

private:
    void ShowLevels(int current);
    engine::Vec3 PlaceOnMap(int level) const;
    void WalkOn();
    // What the level itself pays, after the prize that lay beside it.
    void ShowWon();
    engine::Node* RowOfWonLevel() const;
    void GoOnAfterLevel();
    void LevelClick(int level);
    static engine::Task<void> Download(engine::Ref<SagaMainPopup> self, int level);
    void PlaySagaLevel(int level);
    void LeaveLevels();
    void ShowLesson();
    // The title gives way to a map that flies past, and an arrow leads back to the player.
    void OnMapMoved();

    engine::Ref<engine::RecyclingList> _sagaScroller;
    engine::Ref<engine::Node> _avatar, _locker, _counters, _lesson, _hand, _scrollDirection;
    engine::Ref<engine::CanvasGroup> _header;
    engine::Ref<SagaInfoView> _sagaInfoView;
    engine::Ref<engine::Text> _lessonText;
    engine::Ref<engine::Button> _lessonButton;
    engine::Ref<PlayerPicture> _avatarIconController;
    engine::Ref<engine::Button> _sagaInfoButton, _backToCurrentButton;
    std::unique_ptr<RewardOnItsWay> _onItsWay;
    int _current = 1;
    bool _isScrolling = false, _isLesson = false;
};

class SagaMainPopupAction final : public Marrowtap::PopupAction {
public:
    explicit SagaMainPopupAction(Tracking::FunnelPtr funnel);
};

}  // namespace Kestrova::Tillwick::Presentation
