/*
 * Shows the albums as a list of rows and leads the player through earning and spending wild cards.
 * When the window opens, the reward for duplicates is collected at once, and the animations then
 * replay what has happened since the last visit: a lesson the first time, then the bar, then the
 * card, and the counter last. What has been collected but not yet shown waits in
 * `_earnedWildCards` and `_earnedInstead` between these steps. Spending is a mode of the same
 * list, which limits the rows to albums that still need cards and is passed on to the window of
 * the chosen album. The smaller views know nothing of the popup and answer through events and
 * callbacks.
 */
#include "challenges/collections/albums_popup.h"

#include <algorithm>

#include "challenges/collections/collection_popup.h"
#include "engine/base/type_builder.h"
#include "engine/tween/glide.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "host/api/placement_collection.h"
#include "player/api/player.h"
#include "player/api/player2.h"
#include "ui/api/give_reward.h"
#include "ui/api/popup_action.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick::Presentation {

namespace glide = engine::glide;
using Marrowtap::PopupAction;

// Names the members that refer to parts of the scene. Those that the code fills while it runs,
// such as `_albums`, `_earnedWildCards` and `_usesWildCard`, stay out of the list.
ENGINE_DESCRIBE(CollectionsAlbumPopup) {
    FIELD(_itemsContainer);
    FIELD(_albumTemplate);
    FIELD(_wildCards);
    FIELD(_wildCardsProgress);
    FIELD(_wildCardsText);
    FIELD(_wildCardsBadge);
    FIELD(_wildCardsCounter);
    FIELD(_duplicateCurrencyImage);
    FIELD(_doubleCurrencyTutorialView);
    FIELD(_wildCardReceiverView);
    FIELD(_infoButton);
    FIELD(_useWildCardButton);
    FIELD(_wildCardInfoButton);
    FIELD(_useWildCardView);
    FIELD(_wildCardTutorialView);
    FIELD(_wildCardWords);
    FIELD(_wildCardQuestion);
}

void CollectionsAlbumPopup::OnShowing(const PopupData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    // The popup can be shown again, so the rows of the last showing go before new ones are made.
    DestroyAll(_albums);
    // The rows pop up one after another: the first after 0.3 seconds, the second after 0.375, the
    // third after 0.45. Until its turn comes a row is active but has no size.
    float delay = 0.3f;
    for (CollectionsCampaign* album : AM::Get<CollectionsFeature>().Albums()) {
        engine::Node& row = engine::instantiate(*_albumTemplate, _itemsContainer.get());
        row.setActive(true);
        row.setLocalScale({0, 0, 1});
        glide::scale(row, 1, 0.22f).delay(delay).ease(engine::Ease::OutBack);
        delay += 0.075f;
        _albums.emplace_back(&row);
        auto* view = row.get<CollectionsAlbumItemView>();
        view->Init(*album);
        // The mode is read from the member at the moment of the tap, so switching it needs no new
        // subscription.
        view->Pressed.subscribe(life(),
                                [this](CollectionsCampaign& pressed) { Open(pressed, _usesWildCard); });
    }
    // These buttons outlast a showing, unlike the rows. Bound to `life()`, their handlers would
    // pile up with each showing and a tap would run several times.
    _useWildCardButton->onClick.subscribe(whileShowing(), [this] { UseWildCard(); });
    _useWildCardView->node().setActive(false);
    _useWildCardView->UseButtonClicked.subscribe(whileShowing(), [this] { SetWildCardMode(true); });
    _wildCardTutorialView->node().setActive(false);
    _wildCardInfoButton->onClick.subscribe(whileShowing(),
                                           [this] { _wildCardTutorialView->node().setActive(true); });
    _wildCardReceiverView->UseClicked.subscribe(whileShowing(), [this] { UseWildCard(); });
    // Clears a mode left over from the last showing. It goes through `_albums`, so the rows have
    // to exist by now.
    SetWildCardMode(false);
    _infoButton->onClick.subscribe(whileShowing(), [] {
        AM::Get<Marrowtap::IPopupManager>().Show(
            PopupID::collections_info_popup, {},
            {.Name = "collections_info_popup", .TriggerPlace = "CollectionsAlbumPopup"});
    });
    // Without a campaign for wild cards their whole section is hidden, and the rest of this
    // method, which needs one, is skipped. The albums work all the same.
    auto& feature = AM::Get<CollectionsWildCardsFeature>();
    auto* campaign = feature.TryUpdateCampaign();
    _wildCards->setActive(campaign != nullptr);
    _wildCardReceiverView->node().setActive(false);
    if (!campaign) return;
    if (const std::string url = campaign->DuplicateCurrencyIconUrl(); !url.empty())
        _duplicateCurrencyImage->SetImageUrl(url);
    // The order of the next calls matters. The value last seen is read before SetProgressViewed
    // moves it on, and the progress before the reward is collected, since FillUp expects `now` to
    // include the points that pay for the cards.
    const std::int32_t before = campaign->LastSeenProgress().Value;
    const auto [now, price] = campaign->Progress();
    const auto reward =
        campaign->TryCollectReward(feature.CreateFunnel("CollectionsAlbumPopup", "popup_opened"));
    campaign->SetProgressViewed();
    _earnedWildCards = reward ? reward->GetSkuAmount(SkuId::CollectionWildCard) : 0;
    // Who needs no more cards gets something else.
    _earnedInstead = reward && _earnedWildCards < 1 ? *reward : SkuBundle();
    // The cards just earned are among those held already. With 3 held and 1 of them new, the
    // counter shows 2 until the receiver has handed the new one over.
    ShowWildCardCount(WildCardsHeld() - _earnedWildCards);
    _wildCardsProgress->setValue(Primitives::IntProgress{before, price}.Normalized());
    _wildCardsText->setText(Primitives::IntProgress{before, price}.ToString());
    const std::int32_t earned = now - before;
    if (earned < 1) return;
    constexpr float popupAppears = 0.6f;
    // The bar waits until the popup has appeared. The player may have closed it meanwhile, so it
    // is checked again before anything plays.
    glide::call(*this, popupAppears, [this, before, earned, price] {
        auto& player = AM::Get<Player>();
        if (!IsShowing()) return;
        if (player.DidUserWatchTutorial(DuplicatesLesson)) return FillUp(before, earned, price);
        // Marked as watched before it plays, so that closing the popup halfway doesn't bring the
        // lesson back.
        player.SetUserWatchedTutorial(DuplicatesLesson);
        _doubleCurrencyTutorialView->ShowTutorial(
            earned, [this, before, earned, price] { FillUp(before, earned, price); });
    });
}

void CollectionsAlbumPopup::ShowWildCardCount(std::int64_t count) {
    _wildCardsBadge->setActive(count > 0);
    _wildCardsCounter->setText(std::to_string(count));
}

// Hides this popup first, and the check turns away a second tap that comes while it is leaving,
// which would otherwise open another window. The data carries a plain pointer to the album, so the
// campaign must outlive the window that gets it.
void CollectionsAlbumPopup::Open(CollectionsCampaign& album, bool usesWildCard) {
    if (!IsShowing()) return;
    Hide(false);
    CollectionPopupInData data;
    data.Campaign = &album;
    data.UseWildCard = usesWildCard;
    AM::Get<PlacementCollection>().InvokeImmediate(std::make_shared<CollectionPopupAction>(
        std::move(data), nullptr,
        AM::Get<CollectionsFeature>().CreateFunnel("CollectionsAlbumPopup", "icon_clicked")));
}

namespace {

bool NeedsCards(const CollectionsCampaign* album) {
    return !album->IsCompleted() && !album->IsLocked();
}

}  // namespace

// Serves both the button in the list and the one on a card just received. In wild card mode it
// cancels the mode. Otherwise it spends nothing and only brings up the question, whose button
// turns the mode on. With no card held, or no album left that needs one, it does nothing.
void CollectionsAlbumPopup::UseWildCard() {
    if (_usesWildCard) return SetWildCardMode(false);
    if (WildCardsHeld() < 1 || std::ranges::none_of(AM::Get<CollectionsFeature>().Albums(), NeedsCards))
        return;
    auto& feature = AM::Get<CollectionsWildCardsFeature>();
    Event("icon_clicked")
        .AddParameter("type", "collection_wild_card")
        .AddFunnel(feature.CreateFunnel("CollectionsAlbumPopup", "button_clicked"))
        .Send();
    _useWildCardView->node().setActive(true);
}

void CollectionsAlbumPopup::SetWildCardMode(bool isOn) {
    _usesWildCard = isOn;
    _wildCardWords->setActive(!isOn);
    _wildCardQuestion->setActive(isOn);
    float delay = 0;
    for (const auto& row : _albums) {
        auto* view = row->get<CollectionsAlbumItemView>();
        const bool needsCards = NeedsCards(view->Album());
        // Outside the mode any album can be opened, even one that is complete or locked.
        view->SetChoosable(!isOn || needsCards);
        if (!isOn || !needsCards) continue;
        glide::punchScale(*row, {0.04f, 0.04f, 0}, 0.4f, 4).delay(delay);
        // The delay grows only for rows that pulse. If the first and third of three albums need
        // cards, they pulse at 0 and 0.1 seconds, with no gap for the second.
        delay += 0.1f;
    }
}

// Plays one pass of the bar and calls itself for what is left. With `from` 3, `earned` 9 and
// `price` 5 the first pass goes to 5 and leaves 7, the second goes from 0 to 5 and leaves 2, and
// the third stops at 2 and hands over the reward. A price of 0 or less never counts as full, so
// there is a single pass.
void CollectionsAlbumPopup::FillUp(std::int32_t from, std::int32_t earned, std::int32_t price) {
    constexpr float seconds = 1;
    const std::int32_t to = price > 0 ? std::min(price, from + earned) : from + earned;
    glide::value<float>(
        *this, [this] { return _wildCardsProgress->value(); },
        [this](float value) { _wildCardsProgress->setValue(value); },
        Primitives::IntProgress{to, price}.Normalized(), seconds)
        .onComplete([this, rest = from + earned - to, isFull = price > 0 && to == price, to, price] {
            _wildCardsText->setText(Primitives::IntProgress{isFull ? 0 : to, price}.ToString());
            // The next pass starts from the value that the bar has at that time, so a full bar
            // must be emptied first. If the points fit exactly, as 3 and 2 do for a price of 5, it
            // stays empty and no other pass follows.
            if (isFull) _wildCardsProgress->setValue(0);
            isFull&& rest > 0 ? FillUp(0, rest, price) : ReceiveWildCards();
        });
}

// Ends the replay. If the bar didn't yield anything, both members are empty and nothing happens. A
// reward in place of cards flies off by itself, without the receiver. Taking the values out with
// `std::exchange` keeps them from being played twice.
void CollectionsAlbumPopup::ReceiveWildCards() {
    if (!IsShowing()) return;
    if (!_earnedInstead.IsEmpty())
        return FlyReward(std::exchange(_earnedInstead, {}), {.From = &_wildCardsProgress->node()});
    if (_earnedWildCards < 1) return;
    _wildCardReceiverView->PlayWildCardReceiver(std::exchange(_earnedWildCards, 0), [this] {
        // Counts afresh instead of adding the earned cards to the old number, so the counter
        // agrees with what is held at that moment.
        ShowWildCardCount(WildCardsHeld());
        glide::punchScale(_wildCardsCounter->node(), {0.5f, 0.5f, 0}, 0.6f);
    });
}

// What becomes of duplicates

ENGINE_DESCRIBE(CollectionsAlbumDoubleCurrencyTutorialView) {
    FIELD(_mover);
    FIELD(_target);
    FIELD(_tutorialHand);
    FIELD(_value);
    FIELD(_tutorialButton);
}

void CollectionsAlbumDoubleCurrencyTutorialView::created() {
    // A tap counts only once the duplicates have landed, as the flag is false until then. Clearing
    // it in the same step makes further taps harmless.
    _tutorialButton->onClick.subscribe(life(), [this] {
        if (std::exchange(_isTutorial, false)) node().setActive(false);
    });
}

void CollectionsAlbumDoubleCurrencyTutorialView::ShowTutorial(std::int32_t amount,
                                                              std::function<void()> landed) {
    constexpr float grows = 0.66f, waits = 1.1f, flies = 0.5f;
    node().setActive(true);
    _tutorialHand->setActive(false);
    _value->setText("x" + std::to_string(amount));
    _mover->setActive(true);
    _mover->setLocalScale({0, 0, 1});
    glide::scale(*_mover, 1, grows).ease(engine::Ease::OutBack);
    glide::move(*_mover, _target->position(), flies)
        .delay(waits)
        .ease(engine::Ease::InSine)
        .onComplete([this, landed] {
            _mover->setActive(false);
            _tutorialHand->setActive(true);
            _isTutorial = true;
            landed();
        });
}

ENGINE_DESCRIBE(CollectionsWildCardReceiverView) {
    FIELD(_card);
    FIELD(_posOnBar);
    FIELD(_posOnReceiver);
    FIELD(_explodeParticlesFX);
    FIELD(_countText);
    FIELD(_claimButton);
    FIELD(_useButton);
}

namespace {

// Shared by the arrival of the card and its return, so that the way back mirrors the way out.
constexpr float smallCard = 0.35f, cardFlies = 0.6f;

}  // namespace

void CollectionsWildCardReceiverView::created() {
    _claimButton->onClick.subscribe(life(), [this] { ClaimWildCard(); });
    _useButton->onClick.subscribe(life(), [this] { UseWildCard(); });
}

// Sets everything to its starting place, since an earlier run leaves the card and the buttons
// elsewhere. The buttons grow only 0.3 seconds after the card's flight of 0.6. A single card shows
// no number; three show "x3".
void CollectionsWildCardReceiverView::PlayWildCardReceiver(std::int64_t count,
                                                           std::function<void()> received) {
    _received = std::move(received);
    node().setActive(true);
    _explodeParticlesFX->setActive(false);
    for (const auto& button : {_claimButton, _useButton}) button->node().setLocalScale({0, 0, 1});
    _countText->node().setActive(count > 1);
    _countText->setText("x" + std::to_string(count));
    _card->setPosition(_posOnBar->position());
    _card->setLocalScale({smallCard, smallCard, 1});
    glide::scale(*_card, 1, cardFlies).ease(engine::Ease::InSine);
    glide::move(*_card, _posOnReceiver->position(), cardFlies).onComplete([this] {
        _explodeParticlesFX->setActive(true);
        glide::punchScale(*_card, {0.2f, 0.2f, 0}, 0.4f, 4);
        for (const auto& button : {_claimButton, _useButton})
            glide::scale(button->node(), 1, 0.33f).delay(0.3f).ease(engine::Ease::OutBack);
    });
}

// The callback leaves the member before the flight starts, so an empty `_received` means that the
// card has been dealt with. A second tap on either button during the flight then returns at once,
// and the card is received one time only.
void CollectionsWildCardReceiverView::ClaimWildCard() {
    if (!_received) return;
    _explodeParticlesFX->setActive(false);
    for (const auto& button : {_claimButton, _useButton}) glide::scale(button->node(), 0, 0.15f);
    glide::scale(*_card, smallCard, cardFlies);
    glide::move(*_card, _posOnBar->position(), cardFlies)
        .ease(engine::Ease::OutSine)
        .onComplete([this, received = std::exchange(_received, nullptr)] {
            node().setActive(false);
            received();
        });
}

void CollectionsWildCardReceiverView::UseWildCard() {
    if (!_received) return;
    node().setActive(false);
    // Received first, then used: the popup brings its counter up to date before UseClicked makes
    // it ask about spending. There is no flight back here, as the question would cover it.
    std::exchange(_received, nullptr)();
    UseClicked.raise();
}

ENGINE_DESCRIBE(UseWildCardView) {
    FIELD(_useButton);
    FIELD(_backButton);
}

void UseWildCardView::created() {
    // Agreeing spends no card yet. The view hides itself before it raises the event, so the list
    // is free for choosing an album; going back hides it and leaves the mode as it was.
    _useButton->onClick.subscribe(life(), [this] {
        node().setActive(false);
        UseButtonClicked.raise();
    });
    _backButton->onClick.subscribe(life(), [this] { node().setActive(false); });
}

ENGINE_DESCRIBE(WildCardTutorialView) {
    FIELD(_backButton);
    FIELD(_progress);
    FIELD(_progressText);
}

void WildCardTutorialView::created() {
    _backButton->onClick.subscribe(life(), [this] { node().setActive(false); });
    // A fixed example, not the player's own progress: 3 of 4 makes a bar that is three quarters
    // full.
    SetProgress({3, 4});
}

void WildCardTutorialView::SetProgress(Primitives::IntProgress progress) {
    _progress->setValue(progress.Normalized());
    _progressText->setText(progress.ToString());
}

ENGINE_DESCRIBE(CollectionsInfoPopup) {
    FIELD(_fullBackButton);
    FIELD(_collectionMilestoneItemIconLoader);
}

void CollectionsInfoPopup::OnShowing(const PopupData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    _fullBackButton->onClick.subscribe(whileShowing(), [this] { Hide(true); });
    const auto* event = AM::Get<TlqCollectionEventsFeature>().TryGetCampaign();
    // With no event running, or one without an icon, the address is empty and the loader keeps the
    // picture it has.
    if (const std::string url = event ? event->IconUrl() : ""; !url.empty())
        _collectionMilestoneItemIconLoader->SetImageUrl(url);
}

}  // namespace Kestrova::Tillwick::Presentation
