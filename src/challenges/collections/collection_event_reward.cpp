/*
 * Takes the event rewards that wait for the player and shows them one pop-up at a time. The action
 * collects everything on its first run and queues it, then schedules itself again after a closed
 * pop-up until the queue is empty or the player skips the rest; after that it leads on to the
 * albums or the collection. Late cards of earlier events go first and take a run of their own. The
 * pop-up displays what has been collected already, and on closing lets the reward fly.
 */
#include "challenges/collections/collection_event_reward.h"

#include "challenges/center/challenge_notices.h"
#include "challenges/collections/albums_popup.h"
#include "challenges/collections/collection_popup.h"
#include "engine/base/type_builder.h"
#include "engine/tween/glide.h"
#include "features/api/current_level.h"
#include "host/api/am.h"
#include "player/api/player.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick::Presentation {

namespace glide = engine::glide;
using Marrowtap::PopupAction;

ENGINE_DESCRIBE(CollectionEventRewardPopup) {
    FIELD(_cardsContainer);
    FIELD(_cardTemplate);
    FIELD(_collectButton);
    FIELD(_skipButton);
}

void CollectionEventRewardPopup::OnShowing(const CollectionEventRewardPopupInData* data,
                                           engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    DestroyAll(_cards);
    // Subscribed before the check for missing data, so that a pop-up without an album can still be
    // closed.
    _collectButton->onClick.subscribe(whileShowing(), [this] { OnHideButton(); });
    if (!data || !data->Album) return;
    _skipButton->node().setActive(data->HasMore);
    _skipButton->onClick.subscribe(whileShowing(), [this] { Close(true); });
    _reward = data->Reward.Reward;
    _onItsWay = data->OnItsWay;
    constexpr float large = 1.35f;
    _cardsContainer->setLocalScale(engine::Vec3{1, 1, 1} * (data->Reward.Cards.size() > 2 ? 1 : large));
    float delay = 0.4f;
    const auto* wildCards = AM::Get<CollectionsWildCardsFeature>().TryGetCampaign();
    for (const CollectionEventsReward::Card& card : data->Reward.Cards) {
        engine::Node& node = engine::instantiate(*_cardTemplate, _cardsContainer.get());
        node.setActive(true);
        auto* view = node.get<CollectionCardView>();
        view->SetCard(*data->Album, card.Item, card.Duplicates < card.Count);
        constexpr float untilTurned = 1.2f;
        // Cards appear one by one: the third waits 0.4 + 2 * 0.15 = 0.7 seconds, and passes 0.7 +
        // 1.2 = 1.9 here, so that its count follows its own entrance.
        view->ShowReceived(card.Count,
                           wildCards ? card.Duplicates * wildCards->WorthOfDuplicate(card.Item.IsGolden) : 0,
                           card.Duplicates >= card.Count, delay + untilTurned);
        node.setLocalScale({0, 0, 1});
        glide::scale(node, 1, 0.35f).delay(delay).ease(engine::Ease::OutBack);
        delay += 0.15f;
        _cards.emplace_back(&node);
    }
}

void CollectionEventRewardPopup::OnHideButton() {
    Close(false);
}

void CollectionEventRewardPopup::Close(bool skipsOthers) {
    if (!IsShowing()) return;
    // Both fields are emptied as they are used, so the pop-up keeps nothing of this reward for its
    // next showing.
    if (const auto onItsWay = std::exchange(_onItsWay, nullptr)) onItsWay->AllLanded();
    FlyReward(std::exchange(_reward, {}), {.From = &_collectButton->node()});
    Hide(false, CollectionEventRewardPopupOutData{skipsOthers});
}

engine::Task<void> CollectionEventRewardAction::InvokeAsync(engine::CancelToken) {
    // A filled queue means that OnPopupClosed has scheduled this again. The checks below concern
    // only the first pop-up, and nothing may be collected twice.
    if (!_rewards.empty()) return ShowFirst();
    if (IsInLevel()) return engine::doneTask();  // he will come home again
    if (_popupsBefore >= 0 && AM::Get<ChallengeNotices>().PopupsShown() != _popupsBefore)
        return engine::doneTask();
    auto& events = AM::Get<TlqCollectionEventsFeature>();
    auto [lateAlbum, lateCards] = events.TakeLateCards(Funnel());
    auto* campaign = events.TryGetCampaign();
    _album = lateAlbum ? lateAlbum : campaign ? campaign->Album() : nullptr;
    if (!_album) return engine::doneTask();
    // Without a late album, `_album` can only have come from the campaign, so that isn't null
    // here.
    for (CollectionEventsReward& reward :
         lateAlbum ? std::vector{lateCards} : campaign->CollectRewards(Funnel())) {
        for (const auto& card : reward.Cards) {
            // Collected was read after the cards had been added. Three copies with two duplicates
            // and Collected at 1 give 1 + 2 = 3, a new card; with three duplicates it would be 1 +
            // 3 = 4, an old one.
            if (card.Item.Collected + card.Duplicates == card.Count) _newCards.insert(card.Item.Id);
            _hasDuplicates = _hasDuplicates || card.Duplicates > 0;
        }
        // Must come before the next line, which moves the reward away.
        const auto onItsWay = std::make_shared<RewardOnItsWay>(reward.Reward);
        _rewards.push_back({{}, _album, std::move(reward), onItsWay});
    }
    return _rewards.empty() ? engine::doneTask() : ShowFirst();
}

engine::Task<void> CollectionEventRewardAction::ShowFirst() {
    CollectionEventRewardPopupInData data = std::move(_rewards.front());
    _rewards.pop_front();
    data.HasMore = !_rewards.empty();
    return ShowPopupAsync(PopupID::collection_event_reward_popup, std::move(data));
}

void CollectionEventRewardAction::OnPopupClosed(bool, const std::any& outData) {
    // Gives null when the pop-up left no answer of this type; that counts as not skipping.
    const auto* answer = std::any_cast<CollectionEventRewardPopupOutData>(&outData);
    if (!_rewards.empty() && !(answer && answer->SkipOthers)) {
        ScheduleNextAction(shared_from_this());
        return;
    }
    // Skipped rewards lose only their pop-ups: their cards went into the album when they were
    // collected.
    _rewards.clear();
    // The first duplicates are explained where the albums are.
    if (_hasDuplicates && !AM::Get<Player>().DidUserWatchTutorial(DuplicatesLesson)) {
        ScheduleNextAction(std::make_shared<PopupAction>(PopupID::collections_album_popup, PopupData(),
                                                         Placement(), Funnel()));
        return;
    }
    CollectionPopupInData data;
    data.Campaign = _album;
    data.NewCards = _newCards;
    ScheduleNextAction(std::make_shared<CollectionPopupAction>(std::move(data), Placement(), Funnel()));
}

}  // namespace Kestrova::Tillwick::Presentation
