#pragma once

#include <memory>
#include <optional>
#include <set>

#include "data/api/configuration.h"
#include "engine/base/cancel.h"
#include "engine/base/object.h"
#include "engine/base/ref.h"
#include "engine/base/task.h"
#include "features/api/segments.h"
#include "platform/store.h"
#include "store/payments/payment_records.h"

namespace Kestrova {
class IPlayer;
}

namespace Kestrova::Tillwick {

class PaymentPage;

// One thing on a payment page: what the player gets, as the configuration says, for the price that the platform's store
// tells.
class PaymentPageOption final : public IPaymentPageOption {
public:
    PaymentPageOption(const PaymentPage& page, PaymentPageOptionDto record);

    std::int32_t Id() const override { return _record.id; }
    std::int32_t GroupId() const override { return _record.gid; }
    std::int32_t Ordinal() const override { return _record.o; }
    std::int32_t Segment() const override { return _record.s; }
    std::int32_t PpId() const override;
    PaymentPageTypes PpType() const override;
    std::string PpDynamicText1() const override;
    std::string PpDynamicText2() const override;
    const std::string& ProductId() const override { return _record.pandroid; }
    const std::string& PrevProductId() const { return _record.pandroid0; }
    const std::string& MarketingCode() const override { return _record.mc; }

    std::string Name() const override;
    std::string BadgeText() const override;
    SkuBundle Bundle() const override { return _record.b.Filtered(); }
    std::string BackgroundImage() const override;
    std::string IconImage() const override;
    std::string PpHeaderImageUrl() const;
    std::string PpLocalizedHeaderImageUrl() const;

    std::string PriceString() const override;
    std::string PrevPriceString() const override;
    engine::Decimal Price() const override;
    engine::Decimal PrevPrice() const override;
    std::string ProductCurrencyCode() const override;
    engine::Decimal PriceUsd() const override;

    PaymentSaleModes SaleMode() const override { return _record.sm; }
    std::int32_t MoreCoinsPercent() const override { return _record.mcp; }
    engine::DateTime SaleStart() const { return _saleStart; }  // DateTime::min() for none
    engine::DateTime SaleEnd() const { return _saleEnd; }
    bool IsSale() const override { return _saleEnd > _saleStart; }
    bool IsSaleOpen(engine::DateTime now) const { return now >= _saleStart && now < _saleEnd; }
    bool IsPopular() const override { return _record.pl; }
    bool IsBestValue() const override { return _record.bv; }
    bool NeedToIndicateAtLobby() const override { return _record.slr; }

    bool IsSubscription() const override { return _record.pt == PaymentProductType::Subscription; }
    bool IsSubscriptionActive() const override;
    Tillwick::SubscriptionBillingPeriod SubscriptionBillingPeriod() const override { return _record.bp; }
    // DateTime::min() when the store doesn't tell.
    engine::DateTime SubscriptionEnd() const {
        return _product ? _product->subscribedUntil : engine::DateTime::min();
    }

    // Something is in it, or its feature knows what it sells.
    bool HasGoods() const;
    // Nobody is offered what the store doesn't have, nor an empty one.
    bool IsForSale() const { return HasGoods() && (!_isStoreKnown || (_product && _product->isAvailable)); }

    // What the store knows of the products. One that it doesn't know leaves what was known.
    void SetProductInfo(const platform::IStore& store);
    std::string ToString() const;

private:
    const PaymentPage& _page;
    const PaymentPageOptionDto _record;
    engine::DateTime _saleStart, _saleEnd;
    std::optional<platform::StoreProduct> _product, _prevProduct;
    bool _isStoreKnown = false;
};

// A page of things that one feature sells. Options may be meant for a segment of players, and overrides take the place
// of others while a sale lasts; what is listed is worked out anew once a second at most.
class PaymentPage final {
public:
    PaymentPage(const IConfiguration& configuration, const IPlayer& player, const PaymentPageDto& record);
    PaymentPage(const PaymentPage&) = delete;

    std::int32_t Id() const { return _id; }
    PaymentPageTypes Type() const { return _pageType; }
    const std::string& DynamicText1() const { return _dynamicText1; }
    const std::string& DynamicText2() const { return _dynamicText2; }
    std::string HeaderImageUrl() const;

    // All of them, overrides at the end.
    const std::vector<std::unique_ptr<PaymentPageOption>>& Options() const { return _options; }
    const PaymentPageOption* TryGetOption(std::int32_t id) const;
    // The override that runs, or else the option of that id. Segments don't count.
    const PaymentPageOption* TryGetOptionByGroup(std::int32_t group) const;
    // Those of one segment, one of each group.
    std::vector<const PaymentPageOption*> ListedOptions(std::int32_t segment) const;
    // The segment that the player is served by: the first one with an override, else the first one with an option.
    std::int32_t GetFirstMatchingSegment(const Segments::SegmentQuery& player) const;
    void SetProductInfo(const platform::IStore& store);

    std::string ImageUrl(const std::string& name) const;
    // In the player's language; the name says what kind of file it is.
    std::string LocalizedImageUrl(const std::string& name) const;

private:
    void AddOption(const PaymentPageOptionDto& record, bool isOverride);
    void UpdateState() const;

    const IConfiguration& _configuration;
    const IPlayer& _player;
    const std::int32_t _id;
    const PaymentPageTypes _pageType;
    const std::string _backgroundImage, _dynamicText1, _dynamicText2;
    std::vector<std::unique_ptr<PaymentPageOption>> _options;
    std::vector<const PaymentPageOption*> _overrides;

    mutable std::vector<const PaymentPageOption*> _sortedOptions;
    mutable std::set<std::int32_t> _optionSegments, _overrideSegments;
    mutable double _lastUpdateTs = -1;
};

// A page as one player sees it.
class PaymentPageQuery final {
public:
    PaymentPageQuery() = default;
    PaymentPageQuery(const PaymentPage* page, std::int32_t segment) : _page(page), _segment(segment) {}

    const PaymentPage* Pp() const { return _page; }
    std::vector<const PaymentPageOption*> Options() const;
    const PaymentPageOption* TryGetOptionByGroup(std::int32_t group) const;
    // That of the first option that has one, else the page's own.
    std::string BackgroundImageUrl() const;

private:
    const PaymentPage* _page = nullptr;
    std::int32_t _segment = 0;
};

// All payment pages. Read from the configuration once, by whoever needs them first.
class PaymentPageCollection final : public engine::Referable, public IPaymentPages {
public:
    PaymentPageCollection(const IConfiguration& configuration, Data::IDataProvider& configAccess,
                          const IPlayer& player, Segments::ISegmentQueryable& segments);

    engine::Task<void> InitializeAsync(engine::CancelToken token);
    void Reset(const PaymentConfig& config);
    void SetProductInfo(const platform::IStore& store);

    const std::vector<std::unique_ptr<PaymentPage>>& Pages() const { return _pages; }
    const PaymentPage* TryGetPaymentPage(std::int32_t id) const;
    // The first one of the type.
    const PaymentPage* TryGetPaymentPage(PaymentPageTypes type) const;
    const PaymentPageOption* TryGetPaymentOption(std::int32_t page, std::int32_t option) const;
    PaymentPageQuery Query(PaymentPageTypes type) const;
    std::vector<const IPaymentPageOption*> GetPaymentOptions(PaymentPageTypes page) override;

private:
    static engine::Task<void> Load(engine::Ref<PaymentPageCollection> self, engine::CancelToken token);

    const IConfiguration& _configuration;
    Data::IDataProvider& _configAccess;
    const IPlayer& _player;
    Segments::ISegmentQueryable& _segments;
    std::vector<std::unique_ptr<PaymentPage>> _pages;
};

}  // namespace Kestrova::Tillwick
