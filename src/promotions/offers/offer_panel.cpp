/*
 * Draws one offer of a promotion: its items, the button that fits its price, and the lock, tick
 * and cover that follow its step. Show comes first, because it stores the reward and picks the
 * button that SetStep, SetInteractable and SetBundlePicture then work with. SetStep has to follow,
 * since Show leaves the picked button hidden. Taps leave the panel as events; it takes no payment
 * and doesn't move to another step by itself.
 */
#include "promotions/offers/offer_panel.h"

#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/tween/glide.h"
#include "features/api/app_tools.h"
#include "store/api/payment_pages.h"
#include "ui/api/localized_text.h"
#include "ui/api/timer_texts.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(OfferPanelView) {
    FIELD(_items);
    FIELD(_moreItems);
    FIELD(_coinsButton);
    FIELD(_watchButton);
    FIELD(_buyButton);
    FIELD(_lock);
    FIELD(_coinsText);
    FIELD(_buyText);
    OPTIONAL(_timesLeft);
    OPTIONAL(_badge);
    OPTIONAL(_badgeText);
    OPTIONAL(_notice);
    OPTIONAL(_noticeText);
    OPTIONAL(_nameText);
    OPTIONAL(_oldPrice);
    OPTIONAL(_oldPriceText);
    OPTIONAL(_tick);
    OPTIONAL(_cover);
    FIELD(_panel);
    FIELD(_background);
    FIELD(_lockLoader);
    OPTIONAL(_bundleLoader);
    OPTIONAL(_bundleButton);
}

namespace {

using Kind = MultiPromotionOfferType;

// The panel's tint while the offer is locked, and its tint in the other two steps.
constexpr engine::Color WaitingTint = engine::Color::fromBytes(0xDC, 0xC9, 0xB4),
                        PlainTint = engine::Color::white();
constexpr float StepSeconds = 0.35f;

// Sets the small scale at once, so the node grows from 0.3 to full size even if it was already
// full. OutBack overshoots a little before it settles.
void Pop(engine::Node& node) {
    node.setLocalScale({0.3f, 0.3f, 1});
    engine::glide::scale(node, 1, StepSeconds).ease(engine::Ease::OutBack);
}

}  // namespace

void OfferPanelView::created() {
    for (const auto& button : {_coinsButton, _watchButton, _buyButton}) {
        if (button) button->onClick.subscribe(life(), [this] { Pressed.raise(); });
    }
    if (_bundleButton) _bundleButton->onClick.subscribe(life(), [this] { BundlePressed.raise(); });
    // The lock raises no event, a tap just shakes it. Earlier tweens on the node are ended first,
    // so that quick taps don't add their rotations up.
    _lock->onClick.subscribe(life(), [this] {
        engine::glide::killAll(_lock->node(), true);
        engine::glide::punchRotation(_lock->node(), {0, 0, 18}, 0.5f);
    });
}

void OfferPanelView::Show(const OfferTerms& terms) {
    ShowItems(terms.Reward);
    _kind = terms.Kind;
    const bool isForCoins = terms.Kind == Kind::Soft, isVideo = terms.Kind == Kind::VideoReward;
    // All three are hidden, the one picked below as well. It comes back when SetStep is called
    // with Open, so a panel that is shown again needs its step set again.
    _coinsButton->node().setActive(false);
    _watchButton->node().setActive(false);
    _buyButton->node().setActive(false);
    _button = isForCoins ? _coinsButton : isVideo ? _watchButton : _buyButton;
    if (isForCoins) _coinsText->setText(engine::formatShown("{0:N0}", {terms.Coins}));
    if (terms.Kind == Kind::Free) {
        SetLocalizedTextId(_buyText.get(), "puzzle_promotion.puzzle_item.free", "Free");
    } else if (terms.Kind == Kind::Hard) {
        // Without an option, or with one whose price text is empty, the button shows a dash.
        const std::string price = terms.Option ? terms.Option->PriceString() : std::string();
        SetLocalizedText(_buyText.get(), price.empty() ? "-" : price);
    }
    // Works on the button picked above, so it can't move up. It also frees a button that was
    // switched off for an earlier tap.
    SetInteractable(true);
}

void OfferPanelView::ShowItems(const SkuBundle& reward) {
    // The filtered reward is kept too: SetBundlePicture counts its items, and Reward() returns it.
    const SkuBundle shown = _reward = reward.Filtered();
    if (_bundleButton) _bundleButton->node().setActive(false);
    int index = 0;
    for (const auto& item : _items) {
        // Slots beyond the last item get a null one and are hidden: with 4 slots and 2 items, the
        // third and fourth go.
        const SkuItem sku = shown.ElementAtOrDefault(index++);
        item->node().setActive(!sku.IsNull());
        if (!sku.IsNull()) item->SetFromSkuAssets(sku.Sku, static_cast<int>(sku.Amount));
    }
    // With 6 items and 4 slots this is 2 and the label reads "+2". With 3 items it is -1 and the
    // label stays hidden.
    const int hidden = shown.Count() - static_cast<int>(_items.size());
    _moreItems->node().setActive(hidden > 0);
    _moreItems->setText(engine::formatShown("+{0}", {hidden}));
}

void OfferPanelView::SetStep(OfferStep step, bool isNews) {
    _step = step;
    if (_button) _button->node().setActive(step == OfferStep::Open);
    _lock->node().setActive(step == OfferStep::Locked);
    if (_tick) _tick->setActive(step == OfferStep::Claimed);
    // Claiming hides the counter, but other steps don't bring it back; that takes a call of
    // SetTimesLeft.
    if (_timesLeft && step == OfferStep::Claimed) _timesLeft->node().setActive(false);
    const engine::Color tint = step == OfferStep::Locked ? WaitingTint : PlainTint;
    if (isNews) {
        engine::glide::tint(*_panel, tint, StepSeconds);
    } else {
        _panel->setColor(tint);
    }
    if (isNews && step == OfferStep::Open && _button) Pop(_button->node());
    if (isNews && step == OfferStep::Claimed && _tick) Pop(*_tick);
    if (!_cover) return;
    // A cover may still be shrinking from an earlier claim. Its tweens are stopped and its full
    // size restored first, or a reopened offer could keep a shrunken cover.
    engine::glide::killAll(*_cover);
    _cover->setLocalScale({1, 1, 1});
    if (isNews && step == OfferStep::Claimed) {
        // The cover is switched off when it has shrunk, not before, or the player wouldn't see it
        // go. The callback holds the cover itself and checks that it still exists.
        engine::glide::scale(*_cover, 0, 0.5f).ease(engine::Ease::InBack).onComplete([cover = _cover] {
            if (cover) cover->setActive(false);
        });
    } else {
        _cover->setActive(step != OfferStep::Claimed);
    }
}

void OfferPanelView::SetTimesLeft(int left, int of) {
    if (!_timesLeft) return;
    // Shown for offers that can be had more than once and aren't used up: 2 of 3 reads "2/3",
    // while 1 of 1 and 0 of 3 hide it.
    _timesLeft->node().setActive(of > 1 && left > 0);
    _timesLeft->setText(engine::formatShown("{0}/{1}", {left, of}));
}

void OfferPanelView::SetBundlePicture(const std::string& address) {
    // Needs the reward from Show. With fewer than two items the single item keeps its own slot.
    if (address.empty() || _reward.Count() < 2 || !_bundleButton || !_bundleLoader) return;
    _bundleButton->node().setActive(true);
    _bundleLoader->SetImageUrl(address);
    for (const auto& item : _items) item->node().setActive(false);
    _moreItems->node().setActive(false);
}

void OfferPanelView::SetBadge(const std::string& text) {
    if (!_badge) return;
    _badge->setActive(!text.empty());
    SetLocalizedText(_badgeText.get(), text);
}

void OfferPanelView::ShowOption(const IPaymentPageOption& option) {
    const SaleTexts sale = SaleOf(option);
    SetBadge(sale.Badge);
    SetLocalizedText(_nameText.get(), option.Name());
    if (_oldPrice) _oldPrice->setActive(!sale.OldPrice.empty());
    if (_oldPriceText) _oldPriceText->setText(sale.OldPrice);
}

void OfferPanelView::ShowNotice(const std::string& text) {
    // While a notice is up, another one is dropped, its text included, so repeated taps don't
    // restart the two seconds.
    if (!_notice || _notice->isSelfActive()) return;
    _notice->setActive(true);
    SetLocalizedText(_noticeText.get(), text);
    Pop(*_notice);
    delayedCall(2, [this] { _notice->setActive(false); });
}

void OfferPanelView::SetInteractable(bool isOn) {
    if (_button) _button->setInteractable(isOn);
}

std::string EndsInText(engine::TimeSpan left) {
    if (left <= engine::TimeSpan::zero()) return Localized("rolling_puzzle.finished", "Finished");
    return Localized("three_parted_promo.ends_in", "Ends in") + " " + AppTools::GetLocalizedTimerString(left);
}

}  // namespace Kestrova::Tillwick::Presentation
