#pragma once

#include <memory>
#include <vector>

#include "engine/ui/button.h"
#include "tournaments/api/tournament_views.h"
#include "tournaments/screens/tournament_actions.h"
#include "ui/api/give_reward.h"
#include "ui/api/popup.h"
#include "ui/api/sku_item_view.h"

namespace Kestrova::Tillwick::Presentation {

struct TournamentRewardPopupInData : PopupData {
    SkuBundle Reward;
    int GiftSkinId = 0;  // the rank
    int InappId = 0;     // of the message that follows; 0 for none
    std::shared_ptr<RewardOnItsWay> OnItsWay;
};

// The gift for a place opens, and what was in it flies to its counters. It needs no touch; one makes it quicker.
class TournamentRewardPopup final : public Marrowtap::GenericPopup<TournamentRewardPopupInData> {
    ENGINE_TYPE(TournamentRewardPopup, Marrowtap::APopup)

protected:
    void OnShowing(const TournamentRewardPopupInData* data, engine::Completion<> completionAware) override;

private:
    void OpenGift();
    void Claim();

    engine::Ref<engine::Button> _collectButton;
    std::vector<engine::Ref<engine::Node>> _giftPrefabs;  // for all others, and for the first three places
    engine::Ref<engine::Node> _closedGift, _openGift, _layout, _burst;
    engine::Ref<TillwickShared::UI::GenericUISkuItem> _itemTemplate;
    float _openingTime = 1.83f, _rewardShowTime = 2;

    std::vector<engine::Ref<engine::Node>> _items;
    engine::RoutineHandle _next;
    bool _isOpen = false, _isClaimed = false;
};

// Invites to a tournament that has just begun.
class TournamentsIntroPopup final : public Marrowtap::GenericPopup<TournamentsPopupInData> {
    ENGINE_TYPE(TournamentsIntroPopup, Marrowtap::APopup)

protected:
    void OnShowing(const TournamentsPopupInData* data, engine::Completion<> completionAware) override;

private:
    engine::Ref<engine::Button> _playButton;
    engine::Ref<TeamsTournamentTimerController> _timer;
};

}  // namespace Kestrova::Tillwick::Presentation
