#pragma once

#include <deque>
#include <memory>
#include <set>
#include <vector>

#include "challenges/collections/collections_views.h"
#include "ui/api/give_reward.h"
#include "ui/api/popup.h"
#include "ui/api/popup_action.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick::Presentation {

struct CollectionEventRewardPopupInData : PopupData {
    CollectionsCampaign* Album = nullptr;
    CollectionEventsReward Reward;
    std::shared_ptr<RewardOnItsWay> OnItsWay;  // counters wait for it since it was booked
    bool HasMore = false;                      // rewards of other milestones follow
};
struct CollectionEventRewardPopupOutData {
    bool SkipOthers = false;
};

// The cards that a milestone has just paid.
class CollectionEventRewardPopup final
    : public Marrowtap::GenericPopup<CollectionEventRewardPopupInData, CollectionEventRewardPopupOutData> {
    ENGINE_TYPE(CollectionEventRewardPopup, Marrowtap::APopup)

public:
    void OnHideButton() override;

protected:
    void OnShowing(const CollectionEventRewardPopupInData* data,
                   engine::Completion<> completionAware) override;

private:
    void Close(bool skipsOthers);

    engine::Ref<engine::Node> _cardsContainer, _cardTemplate;
    engine::Ref<engine::Button> _collectButton, _skipButton;
    std::vector<engine::Ref<engine::Node>> _cards;
    std::shared_ptr<RewardOnItsWay> _onItsWay;
    SkuBundle _reward;
};

// Pays what waits when its turn has come, and shows it milestone by milestone. Then the album opens.
class CollectionEventRewardAction final : public Marrowtap::PopupAction {
public:
    // Not when other pop-ups have opened since `popupsBefore`; below 0 always.
    CollectionEventRewardAction(int popupsBefore, const Tillwick::Placement* placement,
                                Tracking::FunnelPtr funnel)
        : PopupAction(PopupID::collection_event_reward_popup, placement, std::move(funnel)),
          _popupsBefore(popupsBefore) {}
    engine::Task<void> InvokeAsync(engine::CancelToken token) override;

protected:
    void OnPopupClosed(bool cancelled, const std::any& outData) override;

private:
    engine::Task<void> ShowFirst();

    const int _popupsBefore;
    CollectionsCampaign* _album = nullptr;
    std::deque<CollectionEventRewardPopupInData> _rewards;  // that are still to be shown
    std::set<int> _newCards;
    bool _hasDuplicates = false;
};

}  // namespace Kestrova::Tillwick::Presentation
