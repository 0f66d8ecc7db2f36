/*
 * Opens a card album, lets the player spend a wild card on a missing card, and pays out a full
 * album. CollectionPopupAction first fetches pictures that aren't cached, then hands over to
 * PopupAction. CollectionPopup keeps the album in `_campaign` and the choice in `_selected`, where
 * 0 is no choice; Select derives buttons and signs from both. UseWildCard changes the album first
 * and then runs the animation, whose callback rebuilds the cards and calls CollectReward. That
 * collects the reward before CollectionRewardPopup opens to show it.
 */
#include "challenges/collections/collection_popup.h"

#include <algorithm>

#include "challenges/center/challenge_links.h"
#include "engine/base/type_builder.h"
#include "engine/scene/rect_transform.h"
#include "engine/tween/glide.h"
#include "features/api/app_tools.h"
#include "features/api/current_level.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "host/api/network.h"
#include "host/api/placement_collection.h"
#include "player/api/player2.h"
#include "ui/api/localized_text.h"
#include "ui/api/popup_id.h"
#include "ui/api/prepared_pictures.h"
#include "ui/api/timer_texts.h"

namespace Kestrova::Tillwick::Presentation {

namespace glide = engine::glide;
using Marrowtap::PopupAction;

CollectionPopupAction::CollectionPopupAction(CollectionPopupInData data, const Tillwick::Placement* placement,
                                             Tracking::FunnelPtr funnel)
    : PopupAction(PopupID::collection_popup, data, placement, std::move(funnel)), _album(data.Campaign) {}

// Without an album or an image loader the answer is empty, which InvokeAsync takes as nothing to
// wait for. LoadAndShow asks again after its downloads.
std::vector<std::string> CollectionPopupAction::MissingPictures() const {
    std::vector<std::string> missing;
    auto* images = AM::Find<Assets::IImageLoader>();
    if (!_album || !images) return missing;
    for (const CollectableItem& card : _album->CollectableItems()) {
        if (!card.ImageUrl.empty() && !images->IsInCache(PictureIdOf(card.ImageUrl)))
            missing.push_back(card.ImageUrl);
    }
    return missing;
}

engine::Task<void> CollectionPopupAction::InvokeAsync(engine::CancelToken token) {
    std::vector<std::string> missing = MissingPictures();
    if (missing.empty()) return PopupAction::InvokeAsync(std::move(token));
    // The shared pointer, passed by value, keeps this action alive while the coroutine waits. The
    // action must already be owned by a shared_ptr, or shared_from_this throws.
    return LoadAndShow(std::static_pointer_cast<CollectionPopupAction>(shared_from_this()),
                       std::move(missing), std::move(token));
}

engine::Task<void> CollectionPopupAction::LoadAndShow(Self self, std::vector<std::string> missing,
                                                      engine::CancelToken token) {
    if (auto* game = AM::Find<IGameManager>()) game->StartLoadingCircle();
    std::vector<engine::Task<void>> downloads;
    for (const std::string& address : missing) {
        downloads.push_back(Assets::PreWarmImageAsync(
            AM::Get<Assets::IImageLoader>(), PictureIdOf(address),
            AM::Get<Logging::ILoggerFactory>().CreateLogger("Collections"),
            Actions::AsyncActionPriority::Foreground, engine::TimeSpan::fromSeconds(5), token));
    }
    for (const auto& download : downloads) {
        // A failed download must neither end the wait for the others nor leave the loading circle
        // turning.
        try {
            co_await download;
        } catch (...) {
            // What is missing then is seen below.
        }
    }
    auto* game = AM::Find<IGameManager>();
    if (!game) co_return;  // it has ended meanwhile
    game->StopLoadingCircle();
    // Both conditions count: online, the album opens even if a picture failed to come; offline, it
    // still opens if none is missing any more.
    if (!HasInternet() && !self->MissingPictures().empty()) {
        AM::Get<Marrowtap::IPopupManager>().ShowNoInternetPopup();
        co_return;
    }
    // The qualified call goes past our own override. A virtual call would look for missing
    // pictures again and, with one that can't be fetched, start loading over and over.
    co_await self->PopupAction::InvokeAsync(std::move(token));
}

ENGINE_DESCRIBE(ApplyWildCardToCollectionView) {
    FIELD(_wildCard);
    FIELD(_sparksFX);
    FIELD(_item);
}

// The wild card grows for 0.33 s, then narrows to nothing between 0.9 s and 1.1 s, when Turn takes
// over with the chosen card. That shows for 0.8 s and flies for 0.45 s, so `applied` comes about
// 2.35 s after the start.
void ApplyWildCardToCollectionView::PlayApplyWildCardAnimation(const CollectionsCampaign& album,
                                                               const CollectableItem& card,
                                                               engine::Node& place,
                                                               std::function<void()> applied) {
    constexpr float comes = 0.33f, stays = 0.9f, turns = 0.2f;
    node().setActive(true);
    _sparksFX->setActive(false);
    _item->SetCard(album, card, false);
    _item->node().setActive(false);
    _wildCard->setLocalScale({0, 0, 1});
    glide::scale(*_wildCard, 1, comes).ease(engine::Ease::OutBack);
    // This tween is set up together with the one above and also changes the x scale, so `stays`
    // has to remain longer than `comes`.
    glide::scaleX(*_wildCard, 0, turns)
        .delay(stays)
        .ease(engine::Ease::InSine)
        .onComplete(
            [this, place = engine::Ref(&place), applied = std::move(applied)] { Turn(place, applied); });
}

void ApplyWildCardToCollectionView::Turn(engine::Ref<engine::Node> place, std::function<void()> applied) {
    constexpr float large = 2, turns = 0.3f, stays = 0.8f, flies = 0.45f;
    engine::Node& item = _item->node();
    _sparksFX->setActive(true);
    item.setActive(true);
    // The last flight left the card at its place in the album, so position and scale have to be
    // set back before each turn.
    item.setLocalPosition({});
    item.setLocalScale({0, large, 1});
    glide::scaleX(item, large, turns).ease(engine::Ease::OutBack);
    delayedCall(stays, [this, place, applied = std::move(applied)] {
        _sparksFX->setActive(false);
        engine::Node& item = _item->node();
        glide::scale(item, 1, flies).ease(engine::Ease::InQuad);
        // If the place has been destroyed meanwhile, the card shrinks where it is. The tween is
        // still needed, because its end hides this view and calls `applied`.
        glide::move(item, place ? place->position() : item.position(), flies)
            .ease(engine::Ease::InQuad)
            .onComplete([this, applied] {
                node().setActive(false);
                applied();
            });
    });
}

ENGINE_DESCRIBE(CollectionPopup) {
    FIELD(_panel);
    FIELD(_height);
    FIELD(_heightWithEvent);
    FIELD(_cardsContainer);
    FIELD(_cardTemplate);
    FIELD(_title);
    FIELD(_wildCardsText);
    FIELD(_useButton);
    FIELD(_gift);
    FIELD(_hint);
    FIELD(_full);
    FIELD(_backgroundImage);
    FIELD(_activeEventMilestoneProgress);
    FIELD(_collectionEventPausedText);
    FIELD(_currentMilestoneProgressBar);
    FIELD(_currentMilestoneProgressValue);
    FIELD(_timerText);
    FIELD(_playButton);
    FIELD(_backToAlbumsButton);
    FIELD(_itemViewer);
    FIELD(_itemViewerCard);
    FIELD(_applyWildCardView);
}

void CollectionPopup::OnShowing(const CollectionPopupInData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    _campaign = data ? data->Campaign : nullptr;
    // Where there is an album there is data, too, so the code below reads `data` unchecked.
    // Without an album no button is wired.
    if (!_campaign) return;
    SetLocalizedText(_title.get(), _campaign->LocalizedName());
    const std::string background = _campaign->BackgroundUrl();
    _backgroundImage->node().setActive(!background.empty());
    if (!background.empty()) _backgroundImage->SetImageUrl(background);
    _useButton->onClick.subscribe(whileShowing(), [this] { UseWildCard(); });
    _backToAlbumsButton->onClick.subscribe(whileShowing(), [this] { BackToAlbums(); });
    _playButton->onClick.subscribe(whileShowing(), [this] {
        FollowChallengeLink("tillwick://cta_type=PlayLevel&cta_value=1", AM::Get<CollectionsFeature>().Tag(),
                            this);
    });
    _itemViewer->onClick.subscribe(whileShowing(), [this] { _itemViewer->node().setActive(false); });
    _itemViewer->node().setActive(false);
    _applyWildCardView->node().setActive(false);
    ShowEvent();
    ShowCards(data->NewCards);
    constexpr float popupAppears = 0.6f;
    // The album may be full already when it opens. CollectReward checks for itself whether the
    // popup still shows and a reward is due.
    glide::call(*this, popupAppears, [this] { CollectReward(); });
    float delay = 0.3f;
    for (const auto& card : _cards) {
        card->node().setLocalScale({0, 0, 1});
        glide::scale(card->node(), 1, 0.22f).delay(delay).ease(engine::Ease::OutBack);
        delay += 0.04f;
    }
    if (!data->UseWildCard) return;
    // These can be had.
    delay += 0.3f;
    // Nudges the cards that a wild card could complete. With ten cards, the last one starts
    // growing at 0.66 s and is done at 0.88 s, while the nudges begin at 1.0 s, so two tweens
    // don't work on the same scale. One index fits both lists because ShowCards makes a view per
    // item in the album's order.
    for (std::size_t i = 0; i < _cards.size(); ++i) {
        if (_campaign->CollectableItems()[i].IsCompleted()) continue;
        glide::punchScale(_cards[i]->node(), {0.12f, 0.12f, 0}, 0.5f, 4).delay(delay);
        delay += 0.08f;
    }
}

// The running event, when it fills this album.
void CollectionPopup::ShowEvent() {
    auto* event = AM::Get<TlqCollectionEventsFeature>().TryGetCampaign();
    const bool isHere =
        event && !event->IsCompleted() && !event->IsExpired() && event->AlbumId() == _campaign->Id();
    const bool isPaused = isHere && event->IsPaused();
    _panel->setSizeDelta({_panel->sizeDelta().x, isHere ? _heightWithEvent : _height});
    _activeEventMilestoneProgress->setActive(isHere && !isPaused);
    _collectionEventPausedText->setActive(isPaused);
    _playButton->node().setActive(isHere && !isPaused && IsOnFarm());
    // `event` may be null from here on back. What was switched above is set in either case, so an
    // event that ends while the popup is open takes its bar away again.
    if (!isHere) return;
    _currentMilestoneProgressBar->setValue(event->Progress().Normalized());
    _currentMilestoneProgressValue->setText(event->Progress().ToString());
    _timerText->setText(AppTools::GetLocalizedTimerString(event->TimeLeftUntilPause()));
}

// Keeps the countdown going and notices an event that pauses or ends. ShowEvent reads the album's
// id, hence the check.
void CollectionPopup::UpdateEverySecond() {
    if (_campaign) ShowEvent();
}

void CollectionPopup::BackToAlbums() {
    if (!IsShowing()) return;
    Hide(true);
    AM::Get<PlacementCollection>().InvokeImmediate(std::make_shared<PopupAction>(
        PopupID::collections_album_popup, PopupData(), nullptr,
        AM::Get<CollectionsWildCardsFeature>().CreateFunnel("collection_back", "icon_clicked")));
}

// Builds the views anew, on opening and after a wild card was used. Pointers got from CardOf
// before this call are stale after it, and Select(0) at the end drops the choice.
void CollectionPopup::ShowCards(const std::set<int>& newCards) {
    for (const auto& card : _cards) {
        if (card) card->node().destroy();
    }
    _cards.clear();
    for (const CollectableItem& item : _campaign->CollectableItems()) {
        engine::Node& node = engine::instantiate(*_cardTemplate, _cardsContainer.get());
        node.setActive(true);
        auto* card = node.get<CollectionCardView>();
        card->SetCard(*_campaign, item, newCards.contains(item.Id));
        card->Pressed.subscribe(life(), [this](CollectionCardView& pressed) { Select(pressed.CardId()); });
        _cards.emplace_back(card);
    }
    Select(0);
}

// A complete card opens in the viewer; a missing one is marked for a wild card. With 2 wild cards
// held and card 7 missing, Select(7) sets `_selected` to 7 and shows the button; with none held it
// becomes 0. Select(0) serves as a plain refresh, which relies on no card having the id 0.
void CollectionPopup::Select(int card) {
    const auto& items = _campaign->CollectableItems();
    const auto item = std::ranges::find(items, card, &CollectableItem::Id);
    if (item != items.end() && item->IsCompleted()) {
        _itemViewerCard->SetCard(*_campaign, *item, false);
        _itemViewer->node().setActive(true);
        glide::punchScale(_itemViewerCard->node(), {0.1f, 0.1f, 0}, 0.4f, 4);
    }
    _selected = item != items.end() && !item->IsCompleted() && WildCardsHeld() > 0 ? card : 0;
    for (const auto& view : _cards) view->SetSelected(view->CardId() == _selected);
    _useButton->node().setActive(_selected != 0);
    const bool isPaid = _campaign->IsCompleted() && !_campaign->CanCollectReward();
    _gift->setActive(!isPaid);
    _hint->setActive(_selected == 0 && !isPaid);
    _full->setActive(isPaid);
    _wildCardsText->setText(std::to_string(WildCardsHeld()));
}

void CollectionPopup::UseWildCard() {
    auto& feature = AM::Get<CollectionsWildCardsFeature>();
    auto* wildCards = feature.TryGetCampaign();
    // The choice is taken out at once, so a second press finds 0, which is no card, and spends
    // nothing.
    const int chosen = std::exchange(_selected, 0);
    const auto& items = _campaign->CollectableItems();
    const auto item = std::ranges::find(items, chosen, &CollectableItem::Id);
    if (!wildCards || item == items.end()) return;
    if (!wildCards->TryUse(*_campaign, *item, feature.CreateFunnel("CollectionPopup", "wild_card_used")))
        return;
    Select(0);
    _applyWildCardView->PlayApplyWildCardAnimation(*_campaign, *item, CardOf(chosen)->node(), [this, chosen] {
        // The popup may have closed during the animation. The wild card was used before it began,
        // and a reward still due is collected the next time the album opens.
        if (!IsShowing()) return;
        ShowCards({chosen});
        glide::punchScale(CardOf(chosen)->node(), {0.15f, 0.15f, 0}, 0.4f, 4);
        CollectReward();
    });
}

// Null when no view has that id. UseWildCard relies on getting one, since `chosen` is an item of
// the album and ShowCards made a view for it.
CollectionCardView* CollectionPopup::CardOf(int card) const {
    const auto found = std::ranges::find(_cards, card, [](const auto& view) { return view->CardId(); });
    return found == _cards.end() ? nullptr : found->get();
}

// Runs after opening and after a wild card. Once the reward is collected, CanCollectReward stops
// further calls; if paying fails, nothing is shown and a later call can try again.
void CollectionPopup::CollectReward() {
    if (!IsShowing() || !_campaign->CanCollectReward()) return;
    const auto funnel = AM::Get<CollectionsFeature>().CreateFunnel("CollectionPopup", "popup_opened");
    const auto reward = _campaign->TryCollectReward(funnel);
    if (!reward) return;
    Select(0);
    glide::punchScale(*_full, {0.15f, 0.15f, 0}, 0.6f);
    CollectionRewardPopupInData data;
    data.Campaign = _campaign;
    data.Reward = *reward;
    AM::Get<PlacementCollection>().InvokeImmediate(
        std::make_shared<PopupAction>(PopupID::collection_reward_popup, std::move(data), nullptr, funnel));
}

// A full album --------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(CollectionRewardPopup) {
    FIELD(_itemView);
    FIELD(_rewards);
    FIELD(_collectButton);
}

void CollectionRewardPopup::OnShowing(const CollectionRewardPopupInData* data,
                                      engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    _isCollected = false;
    if (!data || !data->Campaign) return;
    _itemView->Init(*data->Campaign);
    _itemView->FillUp();
    engine::Node& button = _collectButton->node();
    button.setLocalScale({0, 0, 1});
    // Held until the rewards are on show or OnHideButton runs, whichever comes first.
    _onItsWay = std::make_unique<RewardOnItsWay>(data->Reward);
    constexpr float isFull = 1.6f;
    // The reward is captured by value, so the timer doesn't depend on `data` still being there.
    glide::call(*this, isFull, [this, reward = data->Reward] {
        if (!IsShowing()) return;
        const float seconds = _rewards->Show(reward);
        _onItsWay.reset();
        glide::scale(_collectButton->node(), 1, 0.33f).delay(seconds).ease(engine::Ease::OutBack);
    });
    _collectButton->onClick.subscribe(whileShowing(), [this] { OnHideButton(); });
}

void CollectionRewardPopup::OnHideButton() {
    if (std::exchange(_isCollected, true)) return;
    // Matters when the popup is left before the 1.6 s are over; after that the timer has already
    // let it go.
    _onItsWay.reset();
    _rewards->FlyAway(Data() ? Data()->Funnel : nullptr);
    // All that lies between the player and his farm goes, too.
    auto* manager = AM::Find<IGameManager>();
    if (manager && manager->CurrentGameMode() != GameMode::Vistas)
        manager->GameModeTransition(GameMode::Vistas);
    Hide(false);
}

}  // namespace Kestrova::Tillwick::Presentation
