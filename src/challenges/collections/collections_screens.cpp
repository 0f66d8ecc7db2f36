/*
 * Shows the albums, a single album with its cards, and the rewards of full albums and events, and
 * drives the farm's buttons for them. The features and campaigns hold the progress; the screens
 * read it, mark it as seen and then animate the difference. One popup leads to the next through a
 * PopupAction given to the placements, with the album travelling as a pointer in the popup's data.
 * Event rewards are collected together, shown one popup at a time, and end at an album or the list
 * of albums. CollectionsHelper ties this to the inventory and to the places where popups are
 * queued.
 */
#include "challenges/collections/collections_screens.h"

#include <algorithm>
#include <utility>

#include "app/api/am.h"
#include "app/api/game_manager.h"
#include "challenges/center/challenge_links.h"
#include "challenges/collections/collections_plugin.h"
#include "data/api/configuration.h"
#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "engine/scene/rect_transform.h"
#include "engine/tween/glide.h"
#include "features/api/app_tools.h"
#include "features/api/config_accessors.h"
#include "level/word_game.h"
#include "lobby/api/actions.h"
#include "player/api/player.h"
#include "player/api/player2.h"
#include "ui/api/give_reward.h"
#include "ui/api/localized_text.h"

namespace Kestrova::Tillwick::Presentation {

namespace glide = engine::glide;
using Marrowtap::PopupAction;

namespace {

// Read in two places: the album list plays the lesson and marks it as watched, and
// CollectionEventRewardAction sends the player to that list for as long as it is unwatched.
constexpr const char* DuplicatesLesson = "collections_double_currency";

std::int64_t WildCardsHeld() {
    return AM::Get<Player2>().Inventory().GetSkuAmount(SkuId::CollectionWildCard);
}

// Clearing the list alone would leave the nodes in their container, so each is destroyed first. A
// reference whose node is already gone is passed over.
void DestroyAll(std::vector<engine::Ref<engine::Node>>& nodes) {
    for (const auto& node : nodes) {
        if (node) node->destroy();
    }
    nodes.clear();
}

}  // namespace

ENGINE_DESCRIBE(CollectionCardView) {
    FIELD(_pictures);
    FIELD(_picture);
    FIELD(_pictureLoader);
    FIELD(_golden);
    FIELD(_missing);
    FIELD(_new);
    FIELD(_selected);
    FIELD(_duplicate);
    FIELD(_countText);
    FIELD(_duplicateText);
    FIELD(_button);
}

// Call it after SetCard, which sets the face of the card. A count of 3 shows as "x3", while a
// single copy shows no count. With turns set and some currency to show, the card flips after the
// delay and shows the currency in place of the count.
void CollectionCardView::ShowReceived(std::int32_t count, std::int32_t duplicateCurrency, bool turns, float delay) {
    _countText->node().setActive(count > 1);
    _countText->setText("x" + std::to_string(count));
    if (duplicateCurrency < 1) return;
    _duplicateText->setText("+" + std::to_string(duplicateCurrency));
    constexpr float half = 0.25f;
    // A card that is partly new has its sum written but keeps its picture up, since the player
    // should see the new card.
    if (!turns) return;
    // The card shrinks to no width in 0.25 seconds, changes its face while nothing of it can be
    // seen, and widens again in another 0.25. Changing the face outside the callback would show
    // the swap.
    glide::scaleX(node(), 0, half).delay(delay).ease(engine::Ease::InSine).onComplete([this] {
        _duplicate->setActive(true);
        _countText->node().setActive(false);
        glide::scaleX(node(), 1, half).ease(engine::Ease::OutBack);
    });
}

void CollectionCardView::created() {
    if (_button) _button->onClick.subscribe(life(), [this] { Pressed.raise(*this); });
}

// Serves the album grid, the enlarged card and the reward popup. Most parts are optional, so each
// is tested before use. Calling it again on the same view is fine, because every state it shows is
// set anew, the selection included.
void CollectionCardView::SetCard(const CollectionsCampaign& album, const CollectableItem& card, bool isNew) {
    _cardId = card.Id;
    const bool isThere = card.Collected > 0;
    if (_picture) {
        // The icon is looked up by album and card, so card 3 of album 7 has the key "7.3". For a
        // card the player has, an image address, if there is one, is then loaded as well.
        _picture->setSprite(_pictures->GetIcon(std::to_string(album.Id()) + "." + std::to_string(card.Id)));
        _picture->node().setActive(isThere);
        if (isThere && _pictureLoader && !card.ImageUrl.empty()) _pictureLoader->SetImageUrl(card.ImageUrl);
    }
    if (_golden) _golden->setActive(card.IsGolden);
    if (_missing) _missing->setActive(!isThere);
    if (_new) _new->setActive(isNew);
    SetSelected(false);
}

void CollectionCardView::SetSelected(bool isSelected) {
    if (_selected) _selected->setActive(isSelected);
}

// Albums ------------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(CollectionsAlbumItemView) {
    FIELD(_pictures);
    FIELD(_picture);
    FIELD(_name);
    FIELD(_progressText);
    FIELD(_slider);
    FIELD(_completedState);
    FIELD(_pictureLoader);
    FIELD(_lockedState);
    FIELD(_group);
    FIELD(_button);
}

// Plays the album from empty to full, whatever its real progress is, so it is meant for an album
// that is known to be complete. It has to follow Init, which sets the slider and the completed
// mark to their final state. The bar waits 0.5 seconds and fills in 0.8, so the mark appears after
// 1.3.
void CollectionsAlbumItemView::FillUp() {
    constexpr float begins = 0.5f, fills = 0.8f;
    _completedState->setActive(false);
    _slider->setValue(0);
    glide::value<float>(
        *this, [this] { return _slider->value(); }, [this](float value) { _slider->setValue(value); }, 1, fills)
        .delay(begins)
        .onComplete([this] {
            _completedState->setActive(true);
            glide::punchScale(node(), {0.15f, 0.15f, 0}, 0.5f);
        });
}

// Changes only how the row looks. A dimmed album can still be pressed, and it is the handler set
// in Init that refuses a locked one.
void CollectionsAlbumItemView::SetChoosable(bool isChoosable) {
    _group->setAlpha(isChoosable ? 1 : 0.45f);
}

// The album is kept by pointer and captured by reference, so it must outlive the view. Call this
// once for each view: the press handler lasts as long as the view does, and a second call would
// raise Pressed twice for one press.
void CollectionsAlbumItemView::Init(CollectionsCampaign& album) {
    _album = &album;
    if (_lockedState) _lockedState->setActive(album.IsLocked());
    if (const std::string url = album.IconUrl(); _pictureLoader && !url.empty())
        _pictureLoader->SetImageUrl(url);
    const auto progress = album.Progress();
    if (_picture) _picture->setSprite(_pictures->GetIcon(std::to_string(album.Id())));
    if (_name) SetLocalizedText(_name.get(), album.LocalizedName());
    if (_progressText) _progressText->setText(progress.ToString());
    if (_slider) _slider->setValue(progress.Normalized());
    if (_completedState) _completedState->setActive(album.IsCompleted());
    if (_button)
        _button->onClick.subscribe(life(), [this, &album] {
            if (!album.IsLocked()) Pressed.raise(album);
        });
}

ENGINE_DESCRIBE(CollectionsAlbumPopup) {
    FIELD(_itemsContainer);
    FIELD(_albumTemplate);
    FIELD(_wildCards);
    FIELD(_wildCardsProgress);
    FIELD(_wildCardsText);
    FIELD(_wildCardsCounter);
    FIELD(_duplicateCurrencyImage);
    FIELD(_doubleCurrencyTutorialView);
    FIELD(_infoButton);
    FIELD(_useWildCardButton);
    FIELD(_wildCardWords);
    FIELD(_wildCardQuestion);
}

// Builds the rows anew at every opening, so that locks and progress are current. After that it
// settles the wild card campaign, showing first what the player saw last time and then letting the
// bar run up to the present.
void CollectionsAlbumPopup::OnShowing(const PopupData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    DestroyAll(_albums);
    for (CollectionsCampaign* album : AM::Get<CollectionsFeature>().Albums()) {
        engine::Node& row = engine::instantiate(*_albumTemplate, _itemsContainer.get());
        row.setActive(true);
        _albums.emplace_back(&row);
        auto* view = row.get<CollectionsAlbumItemView>();
        view->Init(*album);
        view->Pressed.subscribe(life(),
                                [this](CollectionsCampaign& pressed) { Open(pressed, _usesWildCard); });
    }
    _useWildCardButton->onClick.subscribe(whileShowing(), [this] { UseWildCard(); });
    // Comes after the rows are made, because it goes through them to set how they look. It also
    // ends a wild card choice left over from an earlier showing.
    SetWildCardMode(false);
    if (_infoButton) {
        _infoButton->onClick.subscribe(whileShowing(), [] {
            AM::Get<Marrowtap::IPopupManager>().Show(
                PopupID::collections_info_popup, {},
                {.Name = "collections_info_popup", .TriggerPlace = "CollectionsAlbumPopup"});
        });
    }
    auto& feature = AM::Get<CollectionsWildCardsFeature>();
    auto* campaign = feature.TryUpdateCampaign();
    _wildCards->setActive(campaign != nullptr);
    // Without a wild card campaign its whole section is hidden, and nothing below has anything to
    // show.
    if (!campaign) return;
    if (const std::string url = campaign->DuplicateCurrencyIconUrl(); !url.empty())
        _duplicateCurrencyImage->SetImageUrl(url);
    // The old and new values are copied before the reward is collected and the progress marked as
    // seen, since both calls act on the campaign these figures come from.
    const std::int32_t before = campaign->LastSeenProgress().Value;
    const auto [now, price] = campaign->Progress();
    const auto reward = campaign->TryCollectReward(feature.CreateFunnel("CollectionsAlbumPopup", "popup_opened"));
    campaign->SetProgressViewed();
    // Cards from the reward just collected are left out, so the counter still shows the earlier
    // number. With 5 held, 2 of them from this reward, it shows 3 until the bar has filled and
    // FillUp writes the 5.
    _wildCardsCounter->setText(std::to_string(WildCardsHeld() - (reward ? reward->GetSkuAmount(SkuId::CollectionWildCard) : 0)));
    _wildCardsProgress->setValue(Primitives::IntProgress{before, price}.Normalized());
    _wildCardsText->setText(Primitives::IntProgress{before, price}.ToString());
    const std::int32_t earned = now - before;
    if (earned < 1) return;
    constexpr float popupAppears = 0.6f;
    // The call waits for the popup to appear, and the player may have closed it by then, so it
    // looks again whether the popup is showing.
    glide::call(*this, popupAppears, [this, before, earned, price] {
        auto& player = AM::Get<Player>();
        if (!IsShowing()) return;
        // Once the lesson has been watched, or where there is no view for it, the bar fills
        // directly. Otherwise the lesson plays first and starts the same FillUp when its picture
        // has landed.
        if (!_doubleCurrencyTutorialView || player.DidUserWatchTutorial(DuplicatesLesson)) return FillUp(before, earned, price);
        player.SetUserWatchedTutorial(DuplicatesLesson);
        _doubleCurrencyTutorialView->ShowTutorial(earned, [this, before, earned, price] { FillUp(before, earned, price); });
    });
}

// Hiding first makes the test above it work as a latch: a second press finds the popup no longer
// showing and cannot open another album. The album popup then highlights open cards if the player
// came here to use a wild card.
void CollectionsAlbumPopup::Open(CollectionsCampaign& album, bool usesWildCard) {
    if (!IsShowing()) return;
    Hide(false);
    CollectionPopupInData data;
    data.Campaign = &album;
    data.UseWildCard = usesWildCard;
    AM::Get<PlacementCollection>().InvokeImmediate(std::make_shared<PopupAction>(
        PopupID::collection_popup, std::move(data), nullptr,
        AM::Get<CollectionsFeature>().CreateFunnel("CollectionsAlbumPopup", "icon_clicked")));
}

namespace {

bool NeedsCards(const CollectionsCampaign* album) {
    return !album->IsCompleted() && !album->IsLocked();
}

}  // namespace

// The button is a switch: a second press leaves the mode again. Entering it needs a wild card in
// hand and at least one unlocked album that is not complete, or there would be nothing to choose.
void CollectionsAlbumPopup::UseWildCard() {
    if (_usesWildCard) return SetWildCardMode(false);
    if (WildCardsHeld() < 1 || std::ranges::none_of(AM::Get<CollectionsFeature>().Albums(), NeedsCards))
        return;
    auto& feature = AM::Get<CollectionsWildCardsFeature>();
    GetEventBuilder(AM::Find<Analytics::IAnalyticsProvider>(), "icon_clicked")
        .AddParameter("type", "collection_wild_card")
        .AddFunnel(feature.CreateFunnel("CollectionsAlbumPopup", "button_clicked"))
        .Send();
    SetWildCardMode(true);
}

// In this mode the albums that can take a card stay bright and bounce one after another, and the
// others are dimmed. Leaving it makes every row bright again.
void CollectionsAlbumPopup::SetWildCardMode(bool isOn) {
    _usesWildCard = isOn;
    _wildCardWords->setActive(!isOn);
    _wildCardQuestion->setActive(isOn);
    float delay = 0;
    for (const auto& row : _albums) {
        auto* view = row->get<CollectionsAlbumItemView>();
        const bool needsCards = NeedsCards(view->Album());
        view->SetChoosable(!isOn || needsCards);
        if (!isOn || !needsCards) continue;
        glide::punchScale(*row, {0.04f, 0.04f, 0}, 0.4f, 4).delay(delay);
        // Grows only for albums that bounce, so those skipped leave no gap: the first three bounce
        // at 0, 0.1 and 0.2 seconds, wherever they are in the list.
        delay += 0.1f;
    }
}

// Fills the bar one price at a time and calls itself for what is left. From 30 with 90 earned at a
// price of 50, it runs to 50 with 70 left, then from 0 to 50 with 20 left, then to 20. A price of
// zero or less has no full bar, so one run takes it all and nothing is left over.
void CollectionsAlbumPopup::FillUp(std::int32_t from, std::int32_t earned, std::int32_t price) {
    constexpr float seconds = 1;
    const std::int32_t to = price > 0 ? std::min(price, from + earned) : from + earned;
    glide::value<float>(
        *this, [this] { return _wildCardsProgress->value(); }, [this](float value) { _wildCardsProgress->setValue(value); },
        Primitives::IntProgress{to, price}.Normalized(), seconds)
        .onComplete([this, rest = from + earned - to, isFull = price > 0 && to == price, to, price] {
            // A full bar reads as 0 of the price, since the next round begins there. The text
            // changes only at the end of a run and does not count along with the bar.
            _wildCardsText->setText(Primitives::IntProgress{isFull ? 0 : to, price}.ToString());
            if (!isFull) return;
            // Shows all the cards now held, so if the bar fills several times the number is
            // already final after the first.
            _wildCardsCounter->setText(std::to_string(WildCardsHeld()));
            glide::punchScale(_wildCardsCounter->node(), {0.5f, 0.5f, 0}, 0.6f);
            _wildCardsProgress->setValue(0);
            // Must follow the reset to 0, because the next run animates from the slider's current
            // value.
            if (rest > 0) FillUp(0, rest, price);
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
    _tutorialButton->onClick.subscribe(life(), [this] {
        // The flag is set only when the picture has landed, so a press during the flight does not
        // close the view and cut the lesson short.
        if (std::exchange(_isTutorial, false)) node().setActive(false);
    });
}

// The picture grows for 0.66 seconds, rests until 1.1 and lands at 1.6. Only then is landed
// called, and the hand appears to ask for a press. The bar therefore fills while the lesson is
// still open.
void CollectionsAlbumDoubleCurrencyTutorialView::ShowTutorial(std::int32_t amount, std::function<void()> landed) {
    constexpr float grows = 0.66f, waits = 1.1f, flies = 0.5f;
    node().setActive(true);
    _tutorialHand->setActive(false);
    _value->setText("x" + std::to_string(amount));
    _mover->setActive(true);
    // The mover starts at no size, so that it can grow again each time the lesson is shown.
    _mover->setLocalScale({0, 0, 1});
    glide::scale(*_mover, 1, grows).ease(engine::Ease::OutBack);
    glide::move(*_mover, _target->position(), flies).delay(waits).ease(engine::Ease::InSine).onComplete([this, landed] {
        _mover->setActive(false);
        _tutorialHand->setActive(true);
        _isTutorial = true;
        landed();
    });
}

ENGINE_DESCRIBE(CollectionsInfoPopup) {
    FIELD(_fullBackButton);
    FIELD(_collectionMilestoneItemIconLoader);
}

void CollectionsInfoPopup::OnShowing(const PopupData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    _fullBackButton->onClick.subscribe(whileShowing(), [this] { Hide(true); });
    const auto* event = AM::Get<TlqCollectionEventsFeature>().TryGetCampaign();
    if (const std::string url = event ? event->IconUrl() : ""; _collectionMilestoneItemIconLoader && !url.empty())
        _collectionMilestoneItemIconLoader->SetImageUrl(url);
}

// An album ----------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(CollectionPopup) {
    FIELD(_cardsContainer);
    FIELD(_cardTemplate);
    FIELD(_title);
    FIELD(_wildCardsText);
    FIELD(_useButton);
    FIELD(_gift);
    FIELD(_hint);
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
}

// Without an album nothing is set up, and the other methods rely on that: the buttons that use the
// album are only connected once it is known.
void CollectionPopup::OnShowing(const CollectionPopupInData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    _campaign = data ? data->Campaign : nullptr;
    if (!_campaign) return;
    if (_title) SetLocalizedText(_title.get(), _campaign->LocalizedName());
    const std::string background = _campaign->BackgroundUrl();
    _backgroundImage->node().setActive(!background.empty());
    if (!background.empty()) _backgroundImage->SetImageUrl(background);
    if (_useButton) _useButton->onClick.subscribe(whileShowing(), [this] { UseWildCard(); });
    _backToAlbumsButton->onClick.subscribe(whileShowing(), [this] { BackToAlbums(); });
    _playButton->onClick.subscribe(whileShowing(), [this] {
        FollowChallengeLink("tillwick://cta_type=PlayLevel&cta_value=1", AM::Get<CollectionsFeature>().Tag(), this);
    });
    _itemViewer->onClick.subscribe(whileShowing(), [this] { _itemViewer->node().setActive(false); });
    _itemViewer->node().setActive(false);
    ShowEvent();
    ShowCards(data->NewCards);
    constexpr float popupAppears = 0.6f;
    // The wait lets the popup appear before a reward popup covers it. CollectReward tests for
    // itself whether this one is still showing.
    glide::call(*this, popupAppears, [this] { CollectReward(); });
    if (!data->UseWildCard) return;
    // These can be had.
    float delay = popupAppears;
    for (std::size_t i = 0; i < _cards.size(); ++i) {
        // The index fits both lists because ShowCards makes one view for each item, in the same
        // order.
        if (_campaign->CollectableItems()[i].IsCompleted()) continue;
        glide::punchScale(_cards[i]->node(), {0.12f, 0.12f, 0}, 0.5f, 4).delay(delay);
        // Only cards still to be had are counted, so the bounces start at 0.6, 0.68 and 0.76
        // seconds without gaps for those the player owns.
        delay += 0.08f;
    }
}

// The running event, when it fills this album.
void CollectionPopup::ShowEvent() {
    auto* event = AM::Get<TlqCollectionEventsFeature>().TryGetCampaign();
    // The campaign found here may be completed or over, so both are ruled out, and an event that
    // fills another album is not shown in this one.
    const bool isHere = event && !event->IsCompleted() && !event->IsExpired() && event->AlbumId() == _campaign->Id();
    const bool isPaused = isHere && event->IsPaused();
    // A paused event still belongs to the album but shows its text in place of the progress bar.
    _activeEventMilestoneProgress->setActive(isHere && !isPaused);
    _collectionEventPausedText->setActive(isPaused);
    const auto* manager = AM::Find<IGameManager>();
    // Playing is offered only from the farm. Where the popup is opened in another game mode, or
    // there is no game manager, the button stays away.
    _playButton->node().setActive(isHere && !isPaused && manager && manager->CurrentGameMode() == GameMode::Vistas);
    if (!isHere) return;
    _currentMilestoneProgressBar->setValue(event->Progress().Normalized());
    _currentMilestoneProgressValue->setText(event->Progress().ToString());
    _timerText->setText(AppTools::GetLocalizedTimerString(event->TimeLeftUntilPause()));
}

// Keeps the timer running, and lets the event section change by itself when the event pauses or
// ends while the popup is open. There may be no album if the popup was opened without data.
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

// Replaces all views, so it also serves to refresh the album after a wild card was used. The ids
// in newCards only decide which cards carry the new badge.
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
    // The old selection may point to a card that has just been filled. This clears it and brings
    // the buttons, the hint and the wild card count up to date.
    Select(0);
}

// An id of 0 means that no card is chosen. A card the player has is enlarged and leaves nothing
// selected; a missing one is selected only while a wild card is held.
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
    // The button and the hint take turns: one needs a chosen card, the other asks for it.
    if (_useButton) _useButton->node().setActive(_selected != 0);
    if (_hint) _hint->setActive(_selected == 0);
    if (_wildCardsText) _wildCardsText->setText(std::to_string(WildCardsHeld()));
}

void CollectionPopup::UseWildCard() {
    auto& feature = AM::Get<CollectionsWildCardsFeature>();
    auto* wildCards = feature.TryGetCampaign();
    // The choice is taken and cleared in one step, so a second press finds id 0, matches no card
    // and spends nothing.
    const int chosen = std::exchange(_selected, 0);
    const auto& items = _campaign->CollectableItems();
    const auto item = std::ranges::find(items, chosen, &CollectableItem::Id);
    if (!wildCards || item == items.end()) return;
    if (!wildCards->TryUse(*_campaign, *item, feature.CreateFunnel("CollectionPopup", "wild_card_used"))) return;
    ShowCards({chosen});
    // The new card may have been the last one, so the album's reward is looked for at once and not
    // only at the next opening.
    CollectReward();
}

// Reached from the delayed call and after a wild card. The reward is taken from the album before
// its popup is queued, so the popup only presents what has been collected.
void CollectionPopup::CollectReward() {
    if (!IsShowing() || !_campaign->CanCollectReward()) return;
    const auto funnel = AM::Get<CollectionsFeature>().CreateFunnel("CollectionPopup", "popup_opened");
    const auto reward = _campaign->TryCollectReward(funnel);
    if (!reward) return;
    if (_gift) glide::punchScale(*_gift, {0.3f, 0.3f, 0}, 0.6f);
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

// First replays the album filling up, then shows the rewards, then the button. _isCollected is
// cleared because the popup may be shown more than once.
void CollectionRewardPopup::OnShowing(const CollectionRewardPopupInData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    _isCollected = false;
    if (!data || !data->Campaign) return;
    _itemView->Init(*data->Campaign);
    _itemView->FillUp();
    engine::Node& button = _collectButton->node();
    // The button has no size until the rewards are out, so it cannot well be pressed before there
    // is something to see.
    button.setLocalScale({0, 0, 1});
    _onItsWay = std::make_unique<RewardOnItsWay>(data->Reward);
    constexpr float isFull = 1.6f;
    // The bar is full after 0.5 + 0.8 = 1.3 seconds, so the rewards follow 0.3 seconds later.
    // Change this together with the times in CollectionsAlbumItemView::FillUp.
    glide::call(*this, isFull, [this, reward = data->Reward] {
        if (!IsShowing()) return;
        const float seconds = _rewards->Show(reward);
        _onItsWay.reset();
        // Show returns how long the rewards take to appear, and the button waits for exactly that.
        glide::scale(_collectButton->node(), 1, 0.33f).delay(seconds).ease(engine::Ease::OutBack);
    });
    _collectButton->onClick.subscribe(whileShowing(), [this] { OnHideButton(); });
}

void CollectionRewardPopup::OnHideButton() {
    // Lets only the first press through, or the rewards would fly twice.
    if (std::exchange(_isCollected, true)) return;
    // Still held if the popup is closed before the delayed call has run. If that call has already
    // released it, this does nothing.
    _onItsWay.reset();
    _rewards->FlyAway(Data() ? Data()->Funnel : nullptr);
    // All that lies between the player and his farm goes, too.
    auto* manager = AM::Find<IGameManager>();
    if (manager && manager->CurrentGameMode() != GameMode::Vistas) manager->GameModeTransition(GameMode::Vistas);
    Hide(false);
}

// New cards ---------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(CollectionEventRewardPopup) {
    FIELD(_cardsContainer);
    FIELD(_cardTemplate);
    FIELD(_collectButton);
    FIELD(_skipButton);
}

// Shows one reward of the event as a row of cards that pop up one after another. Cards that hold
// nothing new then turn over to show what the duplicates are worth.
void CollectionEventRewardPopup::OnShowing(const CollectionEventRewardPopupInData* data,
                                           engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    DestroyAll(_cards);
    if (_collectButton) _collectButton->onClick.subscribe(whileShowing(), [this] { OnHideButton(); });
    if (!data || !data->Album) return;
    // Skipping makes sense only when another reward waits behind this one.
    _skipButton->node().setActive(data->HasMore);
    _skipButton->onClick.subscribe(whileShowing(), [this] { Close(true); });
    _reward = data->Reward.Reward;
    _onItsWay = std::make_unique<RewardOnItsWay>(_reward);
    float delay = 0.4f;
    const auto* wildCards = AM::Get<CollectionsWildCardsFeature>().TryGetCampaign();
    for (const CollectionEventsReward::Card& card : data->Reward.Cards) {
        engine::Node& node = engine::instantiate(*_cardTemplate, _cardsContainer.get());
        node.setActive(true);
        auto* view = node.get<CollectionCardView>();
        // A card is new if at least one copy is not a duplicate. Of 3 copies with 2 duplicates one
        // is new, so it gets the badge and stays face up; with 3 duplicates of 3 it gets no badge
        // and may turn.
        view->SetCard(*data->Album, card.Item, card.Duplicates < card.Count);
        constexpr float untilTurned = 1.2f;
        // Only the duplicates are paid for: 2 of them at a worth of 5 show "+10". Without a wild
        // card campaign the sum is 0, and ShowReceived then leaves the card unturned.
        view->ShowReceived(card.Count, wildCards ? card.Duplicates * wildCards->WorthOfDuplicate(card.Item.IsGolden) : 0,
                           card.Duplicates >= card.Count, delay + untilTurned);
        node.setLocalScale({0, 0, 1});
        glide::scale(node, 1, 0.35f).delay(delay).ease(engine::Ease::OutBack);
        // The first card appears at 0.4 seconds and turns at 1.6, the second at 0.55 and 1.75, so
        // the turns keep the same rhythm as the arrivals.
        delay += 0.15f;
        _cards.emplace_back(&node);
    }
}

void CollectionEventRewardPopup::OnHideButton() {
    Close(false);
}

// The reward is moved out as it flies, and the popup must be showing, so pressing both buttons
// cannot send it twice. The answer tells CollectionEventRewardAction whether to go on with the
// others.
void CollectionEventRewardPopup::Close(bool skipsOthers) {
    if (!IsShowing()) return;
    _onItsWay.reset();
    FlyReward(std::exchange(_reward, {}), {.From = _collectButton ? &_collectButton->node() : nullptr});
    Hide(false, CollectionEventRewardPopupOutData{skipsOthers});
}

// Runs once for each reward. The first run collects them all and shows one; OnPopupClosed
// schedules the same action again, and later runs find the rest in _rewards and go straight to the
// next.
engine::Task<void> CollectionEventRewardAction::InvokeAsync(engine::CancelToken) {
    if (!_rewards.empty()) return ShowFirst();
    // Gives way if another popup has been counted since the action was queued. Nothing has been
    // collected at that point, so the rewards stay with the campaign. A negative number skips this
    // test, as the farm button does when the player asks for the rewards.
    if (_popupsBefore >= 0 && AM::Get<ChallengeNotices>().PopupsShown() != _popupsBefore) return engine::doneTask();
    auto* campaign = AM::Get<TlqCollectionEventsFeature>().TryGetCampaign();
    _album = campaign ? campaign->Album() : nullptr;
    if (!_album) return engine::doneTask();
    // Has to be noted before collecting, which changes what the album holds. Comparing with it
    // later tells which cards are new to the player over all the rewards together.
    std::set<int> before;
    for (const CollectableItem& card : _album->CollectableItems()) {
        if (card.Collected > 0) before.insert(card.Id);
    }
    for (CollectionEventsReward& reward : campaign->CollectRewards(Funnel())) {
        for (const auto& card : reward.Cards) {
            if (!before.contains(card.Item.Id)) _newCards.insert(card.Item.Id);
            _hasDuplicates = _hasDuplicates || card.Duplicates > 0;
        }
        _rewards.push_back(std::move(reward));
    }
    return _rewards.empty() ? engine::doneTask() : ShowFirst();
}

// Needs at least one waiting reward; both callers test for it. HasMore is set after the removal
// and so speaks of those that come after this one.
engine::Task<void> CollectionEventRewardAction::ShowFirst() {
    CollectionEventRewardPopupInData data;
    data.Album = _album;
    data.Reward = std::move(_rewards.front());
    _rewards.pop_front();
    data.HasMore = !_rewards.empty();
    return ShowPopupAsync(PopupID::collection_event_reward_popup, std::move(data));
}

void CollectionEventRewardAction::OnPopupClosed(bool, const std::any& outData) {
    // This form of the cast gives null when the popup left no such answer, and closing it that way
    // goes on to the next reward.
    const auto* answer = std::any_cast<CollectionEventRewardPopupOutData>(&outData);
    if (!_rewards.empty() && !(answer && answer->SkipOthers)) {
        ScheduleNextAction(shared_from_this());
        return;
    }
    // The first duplicates are explained where the albums are.
    if (_hasDuplicates && !AM::Get<Player>().DidUserWatchTutorial(DuplicatesLesson)) {
        ScheduleNextAction(std::make_shared<PopupAction>(PopupID::collections_album_popup, PopupData(),
                                                         Placement(), Funnel()));
        return;
    }
    // Also reached when the player skips. The skipped rewards were collected with the first run,
    // and their new cards are marked in the album like the others.
    CollectionPopupInData data;
    data.Campaign = _album;
    data.NewCards = _newCards;
    ScheduleNextAction(
        std::make_shared<PopupAction>(PopupID::collection_popup, std::move(data), Placement(), Funnel()));
}

// The button --------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(CollectionEventButtonController) {
    FIELD(_itemImage);
    FIELD(_progressBar);
    FIELD(_progressText);
}

TlqCollectionEventsFeature* CollectionEventButtonController::InitFeature() {
    return AM::Find<TlqCollectionEventsFeature>();
}

void CollectionEventButtonController::created() {
    AM::Register<CollectionEventButtonController>(*this);
    SetUpdateInterval(1);
    FeatureController::created();
    if (View()) View()->Pressed().subscribe(life(), [this] { Open(); });
}

// Ends the loop in ShowNewItems at its next step, so that it does not go on filling a bar that is
// no longer there to see.
void CollectionEventButtonController::disabled() {
    _isFilling = false;
    FeatureController::disabled();
}

void CollectionEventButtonController::UpdateState() {
    // While new items arrive, ShowNewItems owns the bar and its text. An update in between would
    // set them back, so it waits until the filling is done.
    if (!View() || !Feature() || _isFilling) return;
    auto* campaign = IsFeatureEnabled() ? Feature()->TryGetCampaign() : nullptr;
    // A completed event keeps its button while a reward is left to collect; otherwise that reward
    // could not be reached from here.
    const bool isShown = campaign && !campaign->IsExpired() && !campaign->IsPaused() &&
                         (!campaign->IsCompleted() || campaign->CanCollectReward());
    View()->SetEnabled(isShown);
    if (!isShown) return;
    const std::string url = campaign->IconUrl();
    // The image is loaded once. The flag is tested last, so it is not set while the address is
    // still empty, and a later update tries again.
    if (_itemImage && !url.empty() && !std::exchange(_hasImage, true)) _itemImage->SetImageUrl(url);
    if (campaign->CanCollectReward()) {
        View()->SetText(Localized("collection.lobby_button.collect", "Collect"));
    } else {
        View()->SetTimer(campaign->TimeLeftUntilPause());
    }
    const bool isOffline = Feature()->IsPaused();
    View()->SetOffline(isOffline);
    View()->SetBadge(campaign->AvailableRewardsCount());
    View()->SetNewBadgeActive(!isOffline && campaign->IsLastChance());
    // Until the new items have flown here.
    ShowProgress(campaign->UnseenProgress().front());
}

void CollectionEventButtonController::ShowProgress(const Primitives::IntProgress& progress) {
    _progressBar->setValue(progress.Normalized());
    _progressText->setText(progress.ToString());
}

// Plays the items gained since the last look: they fly to the button, then the bar runs through
// each milestone they touched. It is static and holds a reference because the button may be
// destroyed during the waits; self is therefore tested again after them.
engine::Task<void> CollectionEventButtonController::ShowNewItems(
    engine::Ref<CollectionEventButtonController> self, Tracking::FunnelPtr funnel) {
    auto* campaign = self->Feature() ? self->Feature()->TryGetCampaign() : nullptr;
    if (!campaign || campaign->UnseenItems() < 1) co_return;
    // Taken before the progress is marked as seen, since they describe just the part that is still
    // unseen.
    const auto bars = campaign->UnseenProgress();
    const std::int32_t gained = campaign->UnseenItems();
    // Done even if the button turns out to be hidden, so these items are not played again at the
    // next return.
    campaign->SetProgressViewed();
    if (!self->isActive() || !self->View()->Enabled()) co_return;
    self->_isFilling = true;
    self->ShowProgress(bars.front());
    FlyReward(SkuItem(SkuId::CollectionMilestoneItem, gained), {.Funnel = funnel});
    constexpr double flies = 0.9, fills = 0.5;
    co_await engine::delay(engine::TimeSpan::fromSeconds(flies));
    // The first entry is the bar as it stood, so filling begins with the second. With 3/5, 5/5 and
    // 2/10 the bar starts at 3/5, is full 1.4 seconds after the start, then empties and reaches
    // 2/10 at 1.9.
    for (std::size_t i = 1; i < bars.size() && self && self->_isFilling; ++i) {
        if (i > 1) self->_progressBar->setValue(0);
        self->_progressText->setText(bars[i].ToString());
        glide::value<float>(
            *self, [bar = self->_progressBar.get()] { return bar->value(); },
            [bar = self->_progressBar.get()](float value) { bar->setValue(value); }, bars[i].Normalized(),
            static_cast<float>(fills));
        co_await engine::delay(engine::TimeSpan::fromSeconds(fills));
    }
    if (!self) co_return;
    self->_isFilling = false;
    // Updates were held back during the filling, so the badge, the text and the timer catch up
    // here.
    self->UpdateState();
}

// Leads to whatever is most pressing: the connection notice, then waiting rewards, then the album
// of the event. While another placement is busy the press is dropped.
void CollectionEventButtonController::Open() {
    auto* placements = AM::Find<PlacementCollection>();
    auto* campaign = IsFeatureEnabled() ? Feature()->TryGetCampaign() : nullptr;
    if (!placements || placements->IsBusy() || !campaign) return;
    const auto funnel = Feature()->CreateFunnel("CollectionEventLobbyButtonController", "button_clicked");
    if (Feature()->IsPaused()) {
        placements->Invoke(std::make_shared<PopupAction>(PopupID::no_connection_popup, nullptr, funnel));
        return;
    }
    if (campaign->CanCollectReward()) {
        // The -1 switches off the test for other popups, because the player asked for the rewards
        // himself.
        placements->Invoke(std::make_shared<CollectionEventRewardAction>(-1, nullptr, funnel));
    } else if (CollectionsCampaign* album = campaign->Album()) {
        CollectionPopupInData data;
        data.Campaign = album;
        placements->Invoke(
            std::make_shared<PopupAction>(PopupID::collection_popup, std::move(data), nullptr, funnel));
    }
    GetEventBuilder(AM::Find<Analytics::IAnalyticsProvider>(), "icon_clicked")
        .AddParameter("type", "collection_event")
        .AddFunnel(funnel)
        .Send();
}

// Items can only fly to a button that is in the scene and on the farm. Elsewhere the action ends
// at once and leaves them unseen for a later return.
engine::Task<void> CollectionEventsAction::InvokeAsync(engine::CancelToken) {
    auto* button = AM::Scene<CollectionEventButtonController>();
    const auto* manager = AM::Find<IGameManager>();
    if (!button || !manager || manager->CurrentGameMode() != GameMode::Vistas) return engine::doneTask();
    return CollectionEventButtonController::ShowNewItems(button, Funnel());
}

ENGINE_DESCRIBE(CollectionsButtonController) {}

TlqCollectionEventsFeature* CollectionsButtonController::InitFeature() {
    return AM::Find<TlqCollectionEventsFeature>();
}

void CollectionsButtonController::created() {
    SetUpdateInterval(1);
    FeatureController::created();
    if (View()) View()->Pressed().subscribe(life(), [this] { Open(); });
}

void CollectionsButtonController::UpdateState() {
    if (!View() || !Feature()) return;
    const bool hasAlbums = !Feature()->Albums().Albums().empty();
    // It announces itself one level before.
    const int unlockedAfter = GetCollectionsUnlockLevel(AM::Get<IConfiguration>());
    // With albums from level 10, the button appears locked once level 9 is won, as 9 + 1 reaches
    // 10.
    const bool isNear = AM::Get<Player>().LastLevelWon() + 1 >= unlockedAfter;
    // An empty list can also mean that the albums are not loaded yet, so the locked button waits
    // until they are initialized.
    View()->SetEnabled(hasAlbums || (isNear && Feature()->Albums().IsInitialized()));
    View()->SetLocked(!hasAlbums);
    if (!hasAlbums) {
        View()->SetTooltipLocalized(false);
        View()->SetTooltipText(engine::formatShown(
            Localized("collections.lobby_locked_tooltip.description", "Unlocks after level {0}"), {unlockedAfter}));
    }
    const bool isPaused = Feature()->IsPaused();
    View()->SetOffline(isPaused);
    // The order matters: while paused the badge is not asked for, and so the level it counts from
    // is not stored either.
    View()->SetNewBadgeActive(!isPaused && IsNewBadgeVisible());
}

// For so many levels after the first album has come.
bool CollectionsButtonController::IsNewBadgeVisible() {
    constexpr const char* startKey = "collections_start_level";
    if (Feature()->Albums().Albums().empty()) return false;
    auto& player = AM::Get<Player>();
    const int last = player.LastLevelWon();
    // With nothing stored the current level is the default, so start equals last and is written
    // below. If the stored level still is the current one, the same value is written again, which
    // changes nothing.
    const int start = player.Vars().GetInt(startKey, last);
    if (start == last) player.Vars().SetValue(startKey, std::to_string(start));
    // Starting at level 20 with a count of 5, the badge shows up to level 25 and is gone at 26.
    return start + GetCollectionsNewBadgeLevelCount(AM::Get<IConfiguration>()) >= last;
}

void CollectionsButtonController::Open() {
    auto* placements = AM::Find<PlacementCollection>();
    if (!placements || placements->IsBusy()) return;
    const auto funnel = Feature()->CreateFunnel("lobby_icon", "icon_clicked");
    // Returns before the click is reported, so presses without a connection are not counted as
    // opened albums.
    if (Feature()->IsPaused()) return NoInternetConnectionPopupAction::CreateAndRunIfNotBusy(funnel);
    GetEventBuilder(AM::Find<Analytics::IAnalyticsProvider>(), "icon_clicked")
        .AddParameter("type", "collectibles_album")
        .AddFunnel(funnel)
        .Send();
    placements->Invoke(std::make_shared<PopupAction>(PopupID::collections_album_popup, PopupData(), nullptr, funnel));
}

// What is lost with a level ---------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(CollectionEventItemsLossController) {
    FIELD(_view);
    FIELD(_lostCountText);
    FIELD(_collectableImage);
}

// Reads the count from the plugin of the running level, as these items have not reached the
// campaign yet. Any missing link on the way there counts as no items, and the view is hidden.
void CollectionEventItemsLossController::enabled() {
    const auto* manager = AM::Find<IGameManager>();
    const auto* level = manager ? manager->WordGame() : nullptr;
    const auto* plugin = level && level->Game() ? level->Game()->Plugins().Find<WordPuzzleCollectionsPlugin>() : nullptr;
    const int found = plugin ? plugin->FoundItems() : 0;
    _view->setActive(found > 0);
    if (found < 1) return;
    _lostCountText->setText("-" + std::to_string(found));
    auto* events = AM::Find<TlqCollectionEventsFeature>();
    const auto* campaign = events ? events->TryGetActiveCampaign() : nullptr;
    if (const std::string url = campaign ? campaign->IconUrl() : ""; _collectableImage && !url.empty())
        _collectableImage->SetImageUrl(url);
}

ENGINE_DESCRIBE(CollectionEventSkuIconController) {
    FIELD(_imageLoader);
}

void CollectionEventSkuIconController::enabled() {
    auto* events = AM::Find<TlqCollectionEventsFeature>();
    const auto* campaign = events ? events->TryGetActiveCampaign() : nullptr;
    if (const std::string url = campaign ? campaign->IconUrl() : ""; !url.empty())
        _imageLoader->SetImageUrl(url);
}

// Rewards with items ------------------------------------------------------------------------------------------------

namespace {

// Keeps event items out of bundles when no event can use them. A bundle that holds 3 items and
// some coins just loses the items; one that held nothing else gets a replacement for those 3, so
// that a reward is never left empty by this.
struct MilestoneItemFilter final : ISkuFilter {
    explicit MilestoneItemFilter(TlqCollectionEventsFeature& events) : _events(events) {}
    void Apply(SkuBundle& bundle) override {
        const auto* campaign = _events.TryGetActiveCampaign();
        if (campaign && !campaign->IsCompleted()) return;
        // Read before the removal, since the replacement depends on it.
        const std::int64_t amount = bundle.GetSkuAmount(SkuId::CollectionMilestoneItem);
        bundle.Remove(SkuId::CollectionMilestoneItem);
        if (bundle.IsEmpty()) bundle.Add(_events.GetReplacementSkuItem(amount));
    }

private:
    TlqCollectionEventsFeature& _events;
};

// What an event owes that is over is paid quietly, and the next one begins.
bool SettleEvent(TlqCollectionEventsFeature& events, const Tracking::FunnelPtr& funnel) {
    auto* campaign = events.TryGetCampaign();
    // One that has paid all before its end stays: it would only begin anew.
    if (!campaign || !campaign->IsExpired()) return false;
    // Collecting comes before the new campaign, which takes the place of this one. The cards go to
    // the album without a popup, as the result is not used.
    campaign->CollectRewards(funnel);
    events.StartNewCampaign();
    return true;
}

}  // namespace

// Connects the event to the rest of the game for as long as this object lives. Items that enter
// the inventory are turned into event progress, an event that is over is settled when the feature
// is ready, and the placements learn which popups to queue. The feature is captured by reference
// throughout and must outlive it.
CollectionsHelper::CollectionsHelper(PlacementCollection& placements, PlayerInventory& inventory,
                                     TlqCollectionEventsFeature& events)
    : _items(inventory.AddChangeListener(
          SkuId::CollectionMilestoneItem, [&inventory, &events](const SkuItemChangedEventArgs& change) {
              // Only gains count. Taking the items out again below is a change of the same SKU and
              // must not be added as progress.
              if (change.SkuAmount < 1) return;
              if (auto* campaign = events.TryGetActiveCampaign())
                  campaign->AddItems(static_cast<std::int32_t>(change.SkuAmount), change.Funnel);
              // The inventory is just a way through for these items. They are taken out even when
              // no event is active, so they do not pile up for a later one.
              inventory.Consume({SkuId::CollectionMilestoneItem, change.SkuAmount}, {events.Tag(), "", change.Funnel});
          })),
      _begin(events.Initialized.subscribe([&events] {
          SettleEvent(events, events.CreateFunnel("CollectionsHelper", "AppLoaded"));
      })) {
    SkuCatalog::SetFilter(SkuId::CollectionMilestoneItem, std::make_shared<MilestoneItemFilter>(events));
    placements["Collections"].AddListener([&events](IUiActionQueue& queue, PlacementArgs& args) {
        if (!events.Albums().IsPaused() && !events.Albums().Albums().empty())
            queue.Add(std::make_shared<PopupAction>(PopupID::collections_album_popup, PopupData(), args.Placement(), args.Funnel()));
    });
    placements["CollectionEvent"].AddListener([&events](IUiActionQueue& queue, PlacementArgs& args) {
        auto* campaign = events.IsInitializedAndEnabled() && !events.IsPaused() ? events.TryGetActiveCampaign() : nullptr;
        CollectionPopupInData data;
        // The album opens only when the event is running and its album can be found by id;
        // otherwise nothing is queued.
        data.Campaign = campaign && !campaign->IsPaused() ? events.Albums().GetCampaign(campaign->AlbumId()) : nullptr;
        if (data.Campaign)
            queue.Add(std::make_shared<PopupAction>(PopupID::collection_popup, std::move(data), args.Placement(), args.Funnel()));
    });
    placements["BackToLobby"].AddListener([&events](IUiActionQueue& queue, PlacementArgs& args) {
        // A new event has just begun, and the old one has been paid, so there is nothing to play
        // or collect on this return.
        if (SettleEvent(events, args.Funnel())) return;
        auto* campaign = events.TryGetCampaign();
        if (!campaign) return;
        // The flying items and the rewards are separate actions, and one return can queue both.
        if (campaign->UnseenItems() > 0)
            queue.Add(std::make_shared<CollectionEventsAction>(args.Placement(), args.Funnel()));
        if (!campaign->CanCollectReward()) return;
        constexpr int last = -900;
        // The number of popups shown is taken now and compared when the action runs, so a popup
        // that comes in between makes it step aside.
        queue.Add(std::make_shared<CollectionEventRewardAction>(AM::Get<ChallengeNotices>().PopupsShown(),
                                                                args.Placement(), args.Funnel()),
                  last);
    });
}

CollectionsHelper::~CollectionsHelper() {
    // The filter refers to the events feature, and the catalog would otherwise keep using it after
    // this object is gone.
    SkuCatalog::SetFilter(SkuId::CollectionMilestoneItem, nullptr);
}

}  // namespace Kestrova::Tillwick::Presentation
