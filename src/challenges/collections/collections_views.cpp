/*
 * Fills cards, album tiles, the event picture and a message pop-up from feature data. SetCard and
 * Init write an album's state into the widgets; taps come back as Pressed, with the card view or
 * the album. ShowReceived and FillUp then play on top of that state, so they come after SetCard
 * and Init, which would overwrite what they show.
 */
#include "challenges/collections/collections_views.h"

#include <cmath>

#include "engine/base/type_builder.h"
#include "engine/tween/glide.h"
#include "host/api/am.h"
#include "player/api/player2.h"
#include "ui/api/localized_text.h"

namespace Kestrova::Tillwick::Presentation {

namespace glide = engine::glide;

std::int64_t WildCardsHeld() {
    return AM::Get<Player2>().Inventory().GetSkuAmount(SkuId::CollectionWildCard);
}

// Empty references are skipped. The list ends empty, so its owner can fill it again.
void DestroyAll(std::vector<engine::Ref<engine::Node>>& nodes) {
    for (const auto& node : nodes) {
        if (node) node->destroy();
    }
    nodes.clear();
}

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

// Replaces the count that SetCard wrote. With 3 copies worth 20 and `turns` set, "x3" shows for
// `delay`, then the card turns in two halves of 0.25 s and "+20" takes its place. A single copy
// shows no count, and a currency below 1 ends it before any turn.
void CollectionCardView::ShowReceived(std::int32_t count, std::int32_t duplicateCurrency, bool turns,
                                      float delay) {
    _countText->node().setActive(count > 1);
    _countText->setText("x" + std::to_string(count));
    if (duplicateCurrency < 1) return;
    _duplicateText->setText("+" + std::to_string(duplicateCurrency));
    constexpr float half = 0.25f;
    if (!turns) return;
    // The faces change at width 0, where the swap can't be seen.
    glide::scaleX(node(), 0, half).delay(delay).ease(engine::Ease::InSine).onComplete([this] {
        _duplicate->setActive(true);
        _countText->node().setActive(false);
        glide::scaleX(node(), 1, half).ease(engine::Ease::OutBack);
    });
}

// Subscribed once here, so SetCard can run again on the same view without doubling the taps.
void CollectionCardView::created() {
    _button->onClick.subscribe(life(), [this] { Pressed.raise(*this); });
}

void CollectionCardView::SetCard(const CollectionsCampaign& album, const CollectableItem& card, bool isNew) {
    _cardId = card.Id;
    const bool isThere = card.Collected > 0;
    // Pictures of cards are keyed by album and card: card 3 of album 12 is "12.3".
    _picture->setSprite(_pictures->GetIcon(std::to_string(album.Id()) + "." + std::to_string(card.Id)));
    _picture->node().setActive(isThere);
    if (isThere && !card.ImageUrl.empty()) _pictureLoader->SetImageUrl(card.ImageUrl);
    // Some take several copies.
    const bool isBegun = isThere && !card.IsCompleted();
    // With 2 of 5 copies the progress shows; with none or all 5 it is hidden.
    _countText->node().setActive(isBegun);
    if (isBegun) _countText->setText(Primitives::IntProgress{card.Collected, card.MaxProgress}.ToString());
    _golden->setActive(card.IsGolden);
    _missing->setActive(!isThere);
    _new->setActive(isNew);
    SetSelected(false);
}

void CollectionCardView::SetSelected(bool isSelected) {
    _selected->setActive(isSelected);
}

// Albums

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

// Plays to 100% whatever the album's progress is: 0.5 s of waiting, 0.8 s of filling, then the
// completed mark.
void CollectionsAlbumItemView::FillUp() {
    constexpr float begins = 0.5f, fills = 0.8f;
    _completedState->setActive(false);
    ShowProgress(0);
    // The tween starts from the slider's value, so the reset to 0 has to come first.
    glide::value<float>(
        *this, [this] { return _slider->value(); }, [this](float share) { ShowProgress(share); }, 1, fills)
        .delay(begins)
        .onComplete([this] {
            _completedState->setActive(true);
            glide::punchScale(node(), {0.15f, 0.15f, 0}, 0.5f);
        });
}

// `share` runs from 0 to 1 and is rounded to whole percents: 0.456 reads "46%".
void CollectionsAlbumItemView::ShowProgress(float share) {
    _slider->setValue(share);
    _progressText->setText(std::to_string(std::lrint(share * 100)) + "%");
}

// Only dims the tile. Taps still raise Pressed, so the listener decides what they do.
void CollectionsAlbumItemView::SetChoosable(bool isChoosable) {
    _group->setAlpha(isChoosable ? 1 : 0.45f);
}

// Once per view, as each call subscribes to the button again. The album is kept by address and
// must outlive the view.
void CollectionsAlbumItemView::Init(CollectionsCampaign& album) {
    _album = &album;
    _lockedState->setActive(album.IsLocked());
    if (const std::string url = album.IconUrl(); !url.empty()) _pictureLoader->SetImageUrl(url);
    _picture->setSprite(_pictures->GetIcon(std::to_string(album.Id())));
    SetLocalizedText(_name.get(), album.LocalizedName());
    ShowProgress(album.Progress().Normalized());
    _completedState->setActive(album.IsCompleted());
    // The lock is read at the tap, so an album that opens after Init responds at once.
    _button->onClick.subscribe(life(), [this, &album] {
        if (!album.IsLocked()) Pressed.raise(album);
    });
}

ENGINE_DESCRIBE(CollectionEventSkuIconController) {
    FIELD(_imageLoader);
}

// Without the feature, a running campaign or a URL, the image stays as it is.
void CollectionEventSkuIconController::enabled() {
    auto* events = AM::Find<TlqCollectionEventsFeature>();
    const auto* campaign = events ? events->ActiveCampaign() : nullptr;
    if (const std::string url = campaign ? campaign->IconUrl() : ""; !url.empty())
        _imageLoader->SetImageUrl(url);
}

ENGINE_DESCRIBE(CollectebleMessagePopup) {
    FIELD(_messageText);
}

void CollectebleMessagePopup::OnShowing(const PuzzleCollecteblePopupData* data,
                                        engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    // Null data falls back to a default-made message.
    SetLocalizedText(_messageText.get(), (data ? *data : PuzzleCollecteblePopupData()).Message);
}

}  // namespace Kestrova::Tillwick::Presentation
