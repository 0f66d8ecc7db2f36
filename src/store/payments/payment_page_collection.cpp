/*
 * Turns the configured payment pages into the list of things that a player can buy, with the
 * prices of the platform's store. The collection loads the configuration and builds the pages,
 * each of which owns its options; SetProductInfo then adds what the store knows. A query fixes the
 * page and the segment by which the player is served, and lists the options through the page.
 * Listing and the choice of a segment both rest on a cache that UpdateState renews, so both call
 * it first. Options are handed out as plain pointers into the pages, and a reset of the collection
 * makes them invalid.
 */
#include "store/payments/payment_page_collection.h"

#include <algorithm>

#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/base/text.h"
#include "features/api/analytics_extensions.h"
#include "features/api/config_accessors.h"
#include "player/api/player_interfaces.h"
#include "ui/api/localization.h"

namespace Kestrova::Tillwick {

using engine::DateTime;
using engine::Decimal;

namespace {

// Zero or less means no time. An option with neither time has equal start and end and is no sale;
// one with only an end is a sale that has long begun; one with only a start ends before it starts
// and is no sale either.
DateTime SaleTime(std::int64_t seconds) {
    return seconds > 0 ? DateTime::fromUnixSeconds(seconds) : DateTime::min();
}

// Prices come with marks for right-to-left texts, which no font draws.
std::string DecoratePriceString(const std::string& price) {
    return engine::replaceAll(price, "\u200F", "");
}

// An unknown product and a price that can't be parsed give the same default value, so a caller
// can't tell them apart by it.
Decimal PriceOf(const std::optional<platform::StoreProduct>& product) {
    return product ? Decimal::parse(product->price).value_or(Decimal()) : Decimal();
}

const platform::StoreProduct* Find(const platform::IStore& store, const std::string& id) {
    // An empty id is an ordinary case, such as an option without a former price, and isn't logged
    // as an error.
    if (id.empty()) return nullptr;
    const platform::StoreProduct* product = store.product(id);
    if (!product) engine::logError("[Payments] Product " + id + " does not exist");
    return product;
}

}  // namespace

PaymentOptionInfo InfoOf(const IPaymentPageOption& option) {
    return {option.PpId(),     option.PpType(),    option.Id(),    option.GroupId(),
            option.PriceUsd(), option.ProductId(), option.Price(), option.ProductCurrencyCode()};
}

// The sale times are read from `_record`, because `record` has been moved from by then. This needs
// `_record` to be declared before them. The page is kept by reference and has to stay where it is.
PaymentPageOption::PaymentPageOption(const PaymentPage& page, PaymentPageOptionDto record)
    : _page(page),
      _record(std::move(record)),
      _saleStart(SaleTime(_record.st)),
      _saleEnd(SaleTime(_record.et)) {}

std::int32_t PaymentPageOption::PpId() const {
    return _page.Id();
}
PaymentPageTypes PaymentPageOption::PpType() const {
    return _page.Type();
}
std::string PaymentPageOption::PpDynamicText1() const {
    return _page.DynamicText1();
}
std::string PaymentPageOption::PpDynamicText2() const {
    return _page.DynamicText2();
}

std::string PaymentPageOption::Name() const {
    return _record.lh.empty() ? _record.n : Localized(_record.lh, _record.n);
}

std::string PaymentPageOption::BadgeText() const {
    if (_record.blk.empty()) return {};
    return engine::formatShown(Localized(_record.blk), {_record.bsv});
}

std::string PaymentPageOption::BackgroundImage() const {
    return _page.ImageUrl(_record.bg);
}
std::string PaymentPageOption::IconImage() const {
    return _page.ImageUrl(_record.ii);
}
std::string PaymentPageOption::PpHeaderImageUrl() const {
    return _page.ImageUrl(_record.bgpp);
}
std::string PaymentPageOption::PpLocalizedHeaderImageUrl() const {
    return _page.LocalizedImageUrl(_record.lbg);
}

std::string PaymentPageOption::PriceString() const {
    return _product ? DecoratePriceString(_product->priceText) : std::string();
}
std::string PaymentPageOption::PrevPriceString() const {
    return _prevProduct ? DecoratePriceString(_prevProduct->priceText) : std::string();
}
Decimal PaymentPageOption::Price() const {
    return PriceOf(_product);
}
Decimal PaymentPageOption::PrevPrice() const {
    return PriceOf(_prevProduct);
}
std::string PaymentPageOption::ProductCurrencyCode() const {
    return _product ? _product->currency : std::string();
}
Decimal PaymentPageOption::PriceUsd() const {
    return Decimal::fromDouble(_record.up).value_or(Decimal());
}

bool PaymentPageOption::IsSubscriptionActive() const {
    // The store's flag alone isn't enough: there must be a receipt too, and an option that isn't a
    // subscription never counts.
    if (!IsSubscription() || !_product || _product->receipt.empty() || !_product->isSubscribed) return false;
    // Without a known end the flag decides. With one the clock does, so a subscription runs out
    // during the game even if the store's data isn't renewed; at the very second of its end it is
    // over.
    return SubscriptionEnd() == DateTime::min() || engine::utcNow() < SubscriptionEnd();
}

bool PaymentPageOption::HasGoods() const {
    // An empty bundle is fine for a subscription and for a page whose feature knows what it sells;
    // elsewhere it keeps the option from being listed.
    return IsSubscription() || SellsOwnGoods(PpType()) || !Bundle().IsEmpty();
}

void PaymentPageOption::SetProductInfo(const platform::IStore& store) {
    // Set even if the product isn't found. Until now each option with goods was for sale; from
    // here on IsForSale also asks for a product that is available, so one that the store has never
    // known disappears.
    _isStoreKnown = true;
    if (const auto* product = Find(store, _record.pandroid)) _product = *product;
    if (const auto* product = Find(store, _record.pandroid0)) _prevProduct = *product;
}

std::string PaymentPageOption::ToString() const {
    return engine::format(
        "PaymentPageOption(id={0} ({1}), product={2}, price={3}, sale={4}, name={5}, pp={6})",
        {_record.id, _record.gid, _record.pandroid, PriceUsd().text(), IsSale(), _record.n,
         engine::enumName(PpType())});
}

PaymentPage::PaymentPage(const IConfiguration& configuration, const IPlayer& player,
                         const PaymentPageDto& record)
    : _configuration(configuration),
      _player(player),
      _id(record.id),
      _pageType(record.pt),
      _backgroundImage(record.bg),
      _dynamicText1(record.t1),
      _dynamicText2(record.t2) {
    // The ordinary options have to come first, as AddOption takes an override only if the option
    // that it replaces is there already.
    for (const PaymentPageOptionDto& option : record.ppo) AddOption(option, false);
    for (const PaymentPageOptionDto& option : record.ppoo) AddOption(option, true);
}

void PaymentPage::AddOption(const PaymentPageOptionDto& record, bool isOverride) {
    // The group of an override is the id of the option that it replaces: one with id 205 and group
    // 101 is dropped unless option 101 exists.
    if (isOverride && !TryGetOption(record.gid)) {
        engine::logWarning("[Payments] No default payment option for id: " + std::to_string(record.id));
        return;
    }
    // Ids are unique across options and overrides alike, and the first one wins. Lookups by id
    // rely on that.
    if (TryGetOption(record.id)) {
        engine::logWarning("[Payments] Duplicate payment option id: " + std::to_string(record.id));
        return;
    }
    // The page owns options through pointers, so those in `_overrides` stay good when this list
    // grows.
    _options.push_back(std::make_unique<PaymentPageOption>(*this, record));
    if (isOverride) _overrides.push_back(_options.back().get());
}

std::string PaymentPage::ImageUrl(const std::string& name) const {
    return name.empty() ? std::string() : GetPpImagesFolder(_configuration) + name + ".png";
}

std::string PaymentPage::LocalizedImageUrl(const std::string& name) const {
    if (name.empty()) return {};
    // The replacement runs over the whole address, so the configured folder may contain the mark
    // as well.
    return engine::replaceAll(GetLocalizedPpImagesFolder(_configuration) + "%lang%/" + name, "%lang%",
                              _player.Language());
}

std::string PaymentPage::HeaderImageUrl() const {
    return _backgroundImage.empty() ? std::string() : LocalizedImageUrl(_backgroundImage + ".png");
}

const PaymentPageOption* PaymentPage::TryGetOption(std::int32_t id) const {
    const auto found = std::ranges::find(_options, id, [](const auto& option) { return option->Id(); });
    return found == _options.end() ? nullptr : found->get();
}

const PaymentPageOption* PaymentPage::TryGetOptionByGroup(std::int32_t group) const {
    const DateTime now = engine::utcNow();
    // The first open one in the order of the configuration wins, whether or not the store has it.
    // The time is read afresh here, without the delay of the cached list.
    for (const PaymentPageOption* option : _overrides) {
        if (option->GroupId() == group && option->IsSaleOpen(now)) return option;
    }
    return TryGetOption(group);
}

void PaymentPage::UpdateState() const {
    const engine::Clock& clock = engine::Session::current().clock();
    const double time = clock.realtime();
    // A negative time forces a renewal. Otherwise, after one at 10.0 a call at 11.0 still uses the
    // old list and one at 11.5 makes a new one, so a sale may be listed for up to a second after
    // its end.
    if (_lastUpdateTs >= 0 && time - _lastUpdateTs <= 1) return;
    _lastUpdateTs = time;

    const DateTime now = clock.utcNow();
    _sortedOptions.clear();
    _optionSegments.clear();
    _overrideSegments.clear();
    for (const auto& option : _options) {
        // An option with sale times isn't listed for itself. It gets in only as an override, by
        // way of an option of its group that has none.
        if (option->IsSale()) continue;
        // Overrides are looked at before the option's own availability is tested, so a sale can be
        // listed even when the option that it replaces can't be bought.
        for (const PaymentPageOption* other : _overrides) {
            if (other->GroupId() != option->GroupId() || !other->IsSaleOpen(now) || !other->IsForSale())
                continue;
            // Several options may share a group, and each of them would bring the same override
            // again.
            if (std::ranges::find(_sortedOptions, other) != _sortedOptions.end()) continue;
            _sortedOptions.push_back(other);
            // Segments are noted only for what is really listed, so nobody is assigned to one that
            // has nothing to buy.
            _overrideSegments.insert(other->Segment());
        }
        if (!option->IsForSale()) continue;
        _sortedOptions.push_back(option.get());
        _optionSegments.insert(option->Segment());
    }
    // Sales go before all else, then the ordinal decides; equal ones keep the order in which they
    // were added. ListedOptions needs this: if option 101 has ordinal 1 and its override 205 has
    // ordinal 5, 205 still comes first.
    std::ranges::stable_sort(_sortedOptions, [](const PaymentPageOption* a, const PaymentPageOption* b) {
        return a->IsSale() != b->IsSale() ? a->IsSale() : a->Ordinal() < b->Ordinal();
    });
}

std::vector<const PaymentPageOption*> PaymentPage::ListedOptions(std::int32_t segment) const {
    UpdateState();
    std::vector<const PaymentPageOption*> listed;
    std::set<std::int32_t> groups;
    for (const PaymentPageOption* option : _sortedOptions) {
        // The segment has to be tested before the group is inserted, or an option for other
        // players would use up the group. The first of a group stays, which is the sale if there
        // is one.
        if (option->Segment() == segment && groups.insert(option->GroupId()).second) listed.push_back(option);
    }
    return listed;
}

std::int32_t PaymentPage::GetFirstMatchingSegment(const Segments::SegmentQuery& player) const {
    UpdateState();
    // Any segment with an override beats all that have only options. If the player is in 3 and
    // then 7, options serve 3 and an override serves 7, the result is 7, and what is meant for 3
    // isn't listed. Within one set the order of the player's segments decides.
    for (const auto* served : {&_overrideSegments, &_optionSegments}) {
        for (const Segments::SegmentPtr& segment : player.Members()) {
            if (served->contains(segment->Id())) return segment->Id();
        }
    }
    // Then ListedOptions shows the options whose own segment is 0.
    return 0;
}

void PaymentPage::SetProductInfo(const platform::IStore& store) {
    for (const auto& option : _options) option->SetProductInfo(store);
    // Prices and availability may have changed what is for sale, so the next call mustn't use the
    // cached list.
    _lastUpdateTs = -1;
}

std::vector<const PaymentPageOption*> PaymentPageQuery::Options() const {
    // The segment was fixed when the query was made, but the list is asked for anew each time. A
    // query without a page lists nothing.
    return _page ? _page->ListedOptions(_segment) : std::vector<const PaymentPageOption*>();
}

const PaymentPageOption* PaymentPageQuery::TryGetOptionByGroup(std::int32_t group) const {
    // Searches only what this player is shown, so unlike the page's own method it respects
    // segments and what is for sale.
    const auto options = Options();
    const auto found = std::ranges::find(options, group, &PaymentPageOption::GroupId);
    return found == options.end() ? nullptr : *found;
}

std::string PaymentPageQuery::BackgroundImageUrl() const {
    if (!_page) return {};
    for (const PaymentPageOption* option : Options()) {
        // The localized picture goes first, but only within one option: a plain one of the first
        // option beats a localized one of the second.
        for (std::string url : {option->PpLocalizedHeaderImageUrl(), option->PpHeaderImageUrl()}) {
            if (!url.empty()) return url;
        }
    }
    return _page->HeaderImageUrl();
}

PaymentPageCollection::PaymentPageCollection(const IConfiguration& configuration,
                                             Data::IDataProvider& configAccess, const IPlayer& player,
                                             Segments::ISegmentQueryable& segments)
    : _configuration(configuration), _configAccess(configAccess), _player(player), _segments(segments) {}

engine::Task<void> PaymentPageCollection::InitializeAsync(engine::CancelToken token) {
    return _pages.empty() ? Load(this, std::move(token)) : engine::doneTask();
}

engine::Task<void> PaymentPageCollection::Load(engine::Ref<PaymentPageCollection> self,
                                               engine::CancelToken token) {
    const auto config = co_await self->_configAccess.GetDataAsync<PaymentConfig>(std::move(token));
    // All is tested again after the wait. The collection may be gone, or another caller may have
    // loaded the pages meanwhile; building them twice would destroy options that are already in
    // use.
    if (self && config && self->_pages.empty()) self->Reset(*config);
}

void PaymentPageCollection::Reset(const PaymentConfig& config) {
    // This destroys all pages and options, so pointers to them must not be kept across it. The new
    // options know nothing of the store until SetProductInfo is called again.
    _pages.clear();
    for (const PaymentPageDto& page : config.pages) {
        // Of several pages with one id the first is kept.
        if (!TryGetPaymentPage(page.id)) {
            _pages.push_back(std::make_unique<PaymentPage>(_configuration, _player, page));
        }
    }
}

void PaymentPageCollection::SetProductInfo(const platform::IStore& store) {
    for (const auto& page : _pages) page->SetProductInfo(store);
}

const PaymentPage* PaymentPageCollection::TryGetPaymentPage(std::int32_t id) const {
    const auto found = std::ranges::find(_pages, id, [](const auto& page) { return page->Id(); });
    return found == _pages.end() ? nullptr : found->get();
}

const PaymentPage* PaymentPageCollection::TryGetPaymentPage(PaymentPageTypes type) const {
    const auto found = std::ranges::find(_pages, type, [](const auto& page) { return page->Type(); });
    return found == _pages.end() ? nullptr : found->get();
}

const PaymentPageOption* PaymentPageCollection::TryGetPaymentOption(std::int32_t page,
                                                                    std::int32_t option) const {
    const PaymentPage* found = TryGetPaymentPage(page);
    // Finds overrides too, whatever their sale or segment, so a purchase can still be matched to
    // its option after the sale has ended.
    return found ? found->TryGetOption(option) : nullptr;
}

PaymentPageQuery PaymentPageCollection::Query(PaymentPageTypes type) const {
    const PaymentPage* page = TryGetPaymentPage(type);
    // The segment is chosen at each query, so a change of the player's segments shows in the next
    // one, not in one that is held.
    return page ? PaymentPageQuery(page, page->GetFirstMatchingSegment(*_segments.Query()))
                : PaymentPageQuery();
}

std::vector<const IPaymentPageOption*> PaymentPageCollection::GetPaymentOptions(PaymentPageTypes page) {
    const auto options = Query(page).Options();
    return {options.begin(), options.end()};
}

}  // namespace Kestrova::Tillwick
