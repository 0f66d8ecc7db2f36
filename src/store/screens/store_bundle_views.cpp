/*
 * Fills the rows of the store from a payment page option. The base Setup stores the bundle to show
 * and sets price, badge, background and icon; the composite and simple rows call it first and then
 * add their own slots or words. A row shows a local icon at once and may replace it with a
 * downloaded one. Clicks go to a callback that the owner of the row sets. The grid at the end
 * moves a last line that isn't full to the middle.
 */
#include "store/screens/store_bundle_views.h"

#include <algorithm>

#include "engine/assets/assets.h"
#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/draw/sprite.h"
#include "engine/scene/links.h"
#include "features/api/app_tools.h"
#include "ui/api/localized_text.h"
#include "ui/api/timer_texts.h"
#include "ui/toolkit/ui_safe_tool.h"

namespace Kestrova::Tillwick::Presentation {

using UISafeTool::SetSceneNodeActive;

ENGINE_DESCRIBE(StoreDataContainer) {
    FIELD(_bundleIcons);
}
ENGINE_DESCRIBE(NewStoreBundleView) {
    FIELD(_dataContainer);
    OPTIONAL(_titleText);
    FIELD(_priceText);
    OPTIONAL(_strikethroughPriceText);
    OPTIONAL(_strikethrough);
    FIELD(_badge);
    FIELD(_badgeText);
    OPTIONAL(_timer);
    OPTIONAL(_timerText);
    FIELD(_buyButton);
    FIELD(_mainIcon);
    FIELD(_mainIconLoader);
    FIELD(_backgroundLoader);
    OPTIONAL(_availableText);
    OPTIONAL(_termsText);
    OPTIONAL(_chest);
}
ENGINE_DESCRIBE(NewStoreCompositeBundleView) {
    FIELD(_gridRectTransform);
    FIELD(_rootRectTransform);
    FIELD(_coinsSlot);
    FIELD(_coinsSlotText);
    FIELD(_bundleSkuItemSlots);
    FIELD(_gap);
}
ENGINE_DESCRIBE(NewStoreSimpleBundleView) {
    FIELD(_offerText);
}
ENGINE_DESCRIBE(NewStoreVideoRewardBundleView) {
    FIELD(_buyButton);
    FIELD(_coinsValueText);
}
ENGINE_DESCRIBE(CenteredGridLayout) {}

namespace StoreLocalization {
std::string NoMoreAds() {
    return Localized("store.no_more_ads", "No more ADS!");
}
std::string SaleText() {
    return Localized("store_bundle.sale", "SALE");
}
std::string MostPopularText() {
    return Localized("personal_offer.most_popular", "MOST POPULAR");
}
std::string BestValueText() {
    return Localized("personal_offer.best_value", "BEST VALUE");
}
std::string StorePurchaseText() {
    return Localized("welcome_back_gift_popup.thanks_for_purchase", "Thank you for your purchase, enjoy!");
}
std::string CommonRewardText() {
    return Localized("welcome_back_gift_popup.enjoy_reward", "Enjoy Your Reward!");
}
}  // namespace StoreLocalization

namespace {

constexpr int MostItemsWithCoinsApart = 5, MostTimedBoosters = 4, MostBoosters = 6;
constexpr float LowestRow = 400;

std::string CountText(std::int64_t amount) {
    return engine::formatShown("x{0:N0}", {amount});
}

}  // namespace

engine::AssetPtr<engine::Sprite> StoreDataContainer::GetBundleMainIcon(StoreBundleType type) const {
    const auto index = static_cast<std::size_t>(type);
    // A type without a configured picture gives null instead of reading past the end of the list.
    return index < _bundleIcons.size() ? _bundleIcons[index] : nullptr;
}

void BackgroundPicture::Show(ImageLoader* loader, const std::string& address) {
    engine::Image* image = loader ? loader->node().get<engine::Image>() : nullptr;
    if (!image) return;
    // Taken before a download can replace it, so that a row used again for an option without an
    // address can go back to it.
    if (!_own) _own = image->sprite();
    if (!address.empty()) {
        loader->SetImageUrl(address);
    } else if (!loader->ImageUrl().empty()) {
        loader->SetSprite(_own);
    }
}

// Starts from the option's own badge text and keeps it when the option is neither a sale nor
// popular nor best value. Otherwise the sale mode decides which text replaces it.
SaleTexts SaleOf(const IPaymentPageOption& option) {
    SaleTexts sale{option.BadgeText(), ""};
    if (!option.IsSale() && !option.IsPopular() && !option.IsBestValue()) return sale;
    if (option.SaleMode() == PaymentSaleModes::WasPrice) {
        const double before = option.PrevPrice().toDouble();
        // A former price that isn't higher is no sale: the option's own badge stays and no old
        // price is shown. This also keeps a zero out of the division below.
        if (before <= option.Price().toDouble()) return sale;
        // With 10 before and 7.5 now this is (1 - 0.75) * 100 = 25, which gives the badge "25%
        // OFF" in the default text once its line break is replaced.
        const std::string percent =
            engine::formatShown("{0:0}", {(1 - option.Price().toDouble() / before) * 100});
        sale.Badge = engine::formatShown(Localized("store_bundle.percent_off", "{0}%\nOFF"), {percent});
        sale.OldPrice = option.PrevPriceString();
    } else if (option.SaleMode() == PaymentSaleModes::Percent && option.MoreCoinsPercent() > 0) {
        // With 30 percent more coins the default text reads "SALE +30%".
        sale.Badge =
            engine::formatShown("{0} +{1}%", {StoreLocalization::SaleText(), option.MoreCoinsPercent()});
    } else {
        // Percent mode without extra coins ends here, too. Popular goes before best value when an
        // option is both.
        sale.Badge = option.IsPopular()     ? StoreLocalization::MostPopularText()
                     : option.IsBestValue() ? StoreLocalization::BestValueText()
                                            : StoreLocalization::SaleText();
    }
    // Badges have one line.
    sale.Badge = engine::replaceAll(sale.Badge, "\n", " ");
    return sale;
}

void NewStoreBundleView::created() {
    _buyButton->onClick.subscribe(life(), [this] {
        // Calling an empty std::function throws, so a click does nothing until the owner has set
        // BuyAction.
        if (BuyAction) BuyAction();
    });
}

void NewStoreBundleView::Setup(const IPaymentPageOption& option, const SkuBundle* customReward) {
    const SkuBundle bundle = option.Bundle();
    // Stored first, because ShowIcon below and the derived rows read it.
    _currentBundle = customReward ? *customReward : bundle;
    // Looks at what the option sells, even when customReward is what the row shows.
    _isNoAdsBundle = bundle.Contains(SkuId::NoAds) || bundle.Contains(SkuId::NoInterstitials);
    const SaleTexts sale = SaleOf(option);
    SetSceneNodeActive(_strikethrough, !sale.OldPrice.empty());
    if (_strikethroughPriceText) _strikethroughPriceText->setText(sale.OldPrice);
    SetPriceText(option.PriceString());
    // Setup hides the timer, so whoever wants one must turn it on afterwards.
    SetTimerVisible(false);
    SetBadgeText(sale.Badge);
    SetBackground(option.BackgroundImage());
    ShowIcon(option);
}

void NewStoreBundleView::ShowIcon(const IPaymentPageOption& option) {
    const bool isPiggy = option.PpType() == PaymentPageTypes::Piggy2;
    // The local picture comes first: it stands while the download runs, and stays when there is no
    // address.
    SetOfflineIcon(isPiggy);
    const std::string url = option.IconImage();
    if (url.empty()) return;
    // Subscribed before the download is requested, so that an early failure still brings the local
    // picture back. The flag is captured because the option may be gone by then.
    _loadFailed = _mainIconLoader->ImageLoadFailed.subscribe(
        [this, isPiggy](ImageLoader&) { SetOfflineIcon(isPiggy); });
    _mainIconLoader->SetImageUrl(url, true);
}

void NewStoreBundleView::SetOfflineIcon(bool isPiggy) {
    if (_currentBundle.IsEmpty()) return;
    const int count = _currentBundle.Count();
    // Two items are still Small, three or four Medium, five or more Big. The checks below may
    // override this, and the piggy comes last so that it wins over the others.
    StoreBundleType type = count <= 2   ? StoreBundleType::Small
                           : count <= 4 ? StoreBundleType::Medium
                                        : StoreBundleType::Big;
    if (IsSoloBundle() && _isNoAdsBundle) type = StoreBundleType::NoAds;
    if (isPiggy) type = StoreBundleType::Piggy;
    _mainIcon->setSprite(_dataContainer->GetBundleMainIcon(type));
}

void NewStoreBundleView::SetTitleText(const std::string& text) {
    SetLocalizedText(_titleText.get(), text);
}
void NewStoreBundleView::SetPriceText(const std::string& text) {
    _priceText->setText(text);
}
void NewStoreBundleView::SetBadgeText(const std::string& text) {
    SetSceneNodeActive(_badge, !text.empty());
    SetLocalizedText(_badgeText.get(), text);
}
void NewStoreBundleView::SetAvailable(int left, int of) {
    if (!_availableText) return;
    _availableText->node().setActive(true);
    // The inner call makes the fraction first: with 2 left of 3 the default text reads "Available
    // 2/3".
    SetLocalizedText(_availableText.get(),
                     engine::formatShown(Localized("store_promotion.available", "Available {0}"),
                                         {engine::formatShown("{0}/{1}", {left, of})}));
}
void NewStoreBundleView::SetTerms(const std::string& text) {
    if (!_termsText) return;
    _termsText->node().setActive(true);
    SetLocalizedText(_termsText.get(), text);
}
void NewStoreBundleView::SetChest(const SkuBundle& chest, GenericPrizeTooltip* tooltip) {
    if (!_chest) return;
    _chest->node().setActive(!chest.IsEmpty());
    // The handler keeps its own copy of the chest, as the caller's bundle may be gone when the
    // player taps. Assigning the subscription lets go of the one from an earlier call, so one tap
    // doesn't open two tooltips.
    _chestPressed = _chest->onClick.subscribe([this, chest, tooltip = engine::Ref(tooltip)] {
        if (tooltip) tooltip->ShowAt(chest, _chest->node().position());
    });
}
void NewStoreBundleView::SetTimerVisible(bool visible) {
    SetSceneNodeActive(_timer, visible);
}
void NewStoreBundleView::UpdateTimer(engine::TimeSpan left) {
    SetLocalizedText(_timerText.get(), AppTools::GetLocalizedTimerString(left));
}

void NewStoreCompositeBundleView::Setup(const IPaymentPageOption& option, const SkuBundle* customReward) {
    // Must come first, since CurrentBundle is filled there.
    NewStoreBundleView::Setup(option, customReward);
    SetTitleText(option.Name());
    const SkuBundle& bundle = CurrentBundle();
    // With up to five items the coins get the large slot. From six on they take a place in the
    // grid like the other items.
    const bool areCoinsApart = bundle.Count() <= MostItemsWithCoinsApart;

    std::size_t used = 0;
    int timed = 0, others = 0;
    for (const SkuItem item : bundle) {
        // Ad removal may run on a timer, but it counts among the base items here, not among the
        // timed boosters.
        const bool isTimed =
            IsTimer(item.Sku) && item.Sku != SkuId::NoAds && item.Sku != SkuId::NoInterstitials;
        const int most = isTimed ? MostTimedBoosters : MostBoosters;
        if (item.Sku == SkuId::Coins && areCoinsApart) continue;
        // The counter goes up before the comparison: a fifth timed booster makes it 5 > 4 and is
        // left out with a warning. Coins in the grid skip both counters, but they need a free slot
        // like the rest.
        if ((item.Sku != SkuId::Coins && ++(isTimed ? timed : others) > most) ||
            used == _bundleSkuItemSlots.size()) {
            engine::logWarning(engine::format("{0} boosters count in this bundle more than {1}",
                                              {isTimed ? "Time" : "Base", most}));
            continue;
        }
        auto& slot = _bundleSkuItemSlots[used++];
        // An earlier Setup with fewer items may have switched this slot off.
        slot->node().setActive(true);
        slot->SetFromSkuAssets(item.Sku, static_cast<int>(item.Amount));
    }
    // Slots that are left over would otherwise still show items of the bundle before.
    for (; used < _bundleSkuItemSlots.size(); ++used) _bundleSkuItemSlots[used]->node().setActive(false);

    const std::int64_t coins = bundle.GetSkuAmount(SkuId::Coins);
    SetSceneNodeActive(_coinsSlot, coins > 0 && areCoinsApart);
    _coinsSlotText->setText(CountText(coins));
    // Comes last, because the height depends on which slots are now active.
    AdjustBundleSize();
}

void NewStoreCompositeBundleView::AdjustBundleSize() {
    // The layout has to be rebuilt before its height is read, or the row would be sized for the
    // slots of before.
    engine::layout::rebuild(*_gridRectTransform);
    // With a gap of 200, a grid 300 high makes the row 500 high, while one of 150 gives 350 and is
    // raised to LowestRow, 400.
    _rootRectTransform->setHeight(std::max(_gridRectTransform->height() + _gap, LowestRow));
}

void NewStoreSimpleBundleView::Setup(const IPaymentPageOption& option, const SkuBundle* customReward) {
    NewStoreBundleView::Setup(option, customReward);
    // The words come from the option's own first item, even when a customReward was given.
    const SkuItem item = option.Bundle().FirstOrDefault();
    SetTitleText(option.Name());
    if (item.Sku != SkuId::NoAds && item.Sku != SkuId::NoInterstitials) {
        _offerText->setText(engine::formatShown(" {0:N0}", {item.Amount}));
        return;
    }
    // Ad removal without an end gets fixed words; with an end, its amount is turned into a
    // duration.
    SetLocalizedText(_offerText.get(),
                     item.IsInfinity() ? StoreLocalization::NoMoreAds()
                                       : AppTools::GetLocalizedTimerString(SkuItem::GetTimer(item.Amount)));
}

void NewStoreVideoRewardBundleView::created() {
    _buyButton->onClick.subscribe(life(), [this] {
        if (Watch) Watch();
    });
}

void NewStoreVideoRewardBundleView::Setup(int coins) {
    // Kept so that the owner can read through Reward() the same amount that the row shows.
    _reward = SkuBundle(SkuItem(SkuId::Coins, coins));
    _coinsValueText->setText(CountText(coins));
}

// Lets the base grid place the cells, then moves those of the last line along X. With 3 columns, 5
// cells 100 wide and a spacing of 10, step is 110 and a full line is 320 wide. One cell is
// missing, so shift is 110 * 1 / 2 = 55, and the two cells stand at 55 and 165 from the line's
// start, with 55 free on both sides.
void CenteredGridLayout::arrange(Axis axis) {
    GridGroup::arrange(axis);
    const std::vector<engine::RectTransform*> cells = this->cells();
    const int columns = this->columns(), last = static_cast<int>(cells.size()) % columns;
    // A full last line needs no shift, and with fewer cells than columns the base placement is
    // kept.
    if (axis != Axis::X || last == 0 || std::ssize(cells) < columns) return;
    const float step = cellSize().x + spacing().x;
    const float begin = start(axis, step * static_cast<float>(columns) - spacing().x);
    const float shift = step * static_cast<float>(columns - last) / 2;
    for (int i = 0; i < last; ++i) {
        // Counts from the end: with 5 cells and 2 in the last line these are the indices 3 and 4.
        place(*cells[cells.size() - static_cast<std::size_t>(last - i)], axis,
              begin + shift + step * static_cast<float>(i));
    }
}

}  // namespace Kestrova::Tillwick::Presentation
