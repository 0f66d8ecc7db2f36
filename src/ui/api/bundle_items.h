#pragma once

#include <any>
#include <functional>
#include <string>
#include <vector>

#include "data/api/images.h"
#include "engine/draw/image.h"
#include "engine/draw/text.h"
#include "engine/scene/rect_transform.h"
#include "engine/ui/button.h"
#include "store/api/payment_pages.h"
#include "store/api/purchasing_api.h"
#include "ui/api/item_grids.h"
#include "ui/api/popup.h"
#include "ui/api/sku_item_view.h"

// Views of what is sold for real money: a picture, what is in it, the store's price, and a button that buys it. The
// popup that shows one sets the three members of `UIBundleItem` below and calls `SetupItem`, any number of times.

namespace Kestrova::TillwickShared::UI {

class UIBundleItem : public engine::Component {
    ENGINE_TYPE(UIBundleItem, engine::Component)

public:
    using PaymentPageOptionPtr = const Tillwick::IPaymentPageOption*;

    std::function<void(const Tillwick::PurchaseCompletedEventArgs&)> PurchaseCompleted;
    std::function<void()> PurchaseClicked;  // a purchase has begun
    engine::Ref<Marrowtap::APopup> ParentPopup;

    // The payload comes back with the purchase.
    virtual void SetupItem(PaymentPageOptionPtr option, Tracking::FunnelPtr funnel, bool reloadImage,
                           std::any purchasePayload = {});
    void destroyed() override;

protected:
    bool isAdsType = false;
    engine::Ref<engine::Button> buyButton;
    engine::Ref<engine::Text> countText, oldPriceText;
    engine::Ref<engine::Node> oldPriceGO;
    Tracking::FunnelPtr _purchaseFunnel;

private:
    void ShowPrices(const Tillwick::IPaymentPageOption& option);
    void Buy(const Tillwick::IPaymentPageOption& option, const std::any& payload);
    static engine::Task<void> LoadImage(engine::Ref<UIBundleItem> self, Assets::ImageId image,
                                        engine::CancelToken token);

    engine::Ref<engine::Image> icon;
    bool SetNativeSize = true;
    engine::Ref<engine::Text> buyButtonPriceText;
    Assets::SpriteReferencePtr _iconSprite;
    engine::Subscription _priceWait;
};

// With a badge for sales and favourites.
class StoreBundleItem : public UIBundleItem {
    ENGINE_TYPE(StoreBundleItem, UIBundleItem)

public:
    void SetupItem(PaymentPageOptionPtr option, Tracking::FunnelPtr funnel, bool reloadImage,
                   std::any purchasePayload = {}) override;

protected:
    virtual void SetSaleModeView(const Tillwick::IPaymentPageOption& option);

private:
    engine::Ref<engine::Node> _saleBudgeHandler;
    engine::Ref<engine::Text> _saleText;
};

// An item of a pass. The frame doesn't suit those that have a form of their own.
class PassItem final : public engine::Component {
    ENGINE_TYPE(PassItem, engine::Component)

public:
    void Setup(SkuId sku, int amount);

private:
    engine::Ref<GenericUISkuItem> _skuItem;
    engine::Ref<engine::Image> _frame;
};

// With the option's name, one of three badges, and all its items in a row.
class UIPassBundleItem final : public UIBundleItem {
    ENGINE_TYPE(UIPassBundleItem, UIBundleItem)

public:
    void SetupItem(PaymentPageOptionPtr option, Tracking::FunnelPtr funnel, bool reloadImage,
                   std::any purchasePayload = {}) override;

private:
    void ShowBadge(const Tillwick::IPaymentPageOption& option) const;

    engine::Ref<engine::Text> bundleNameText;
    engine::Ref<engine::Node> saleBadgeObject, bestValueBadgeObject, mostPopularBadgeObject;
    engine::Ref<engine::Text> saleBadgeText, bestValueBudgeText, mostPopularBudgeText;
    engine::Ref<PassItem> _passItem;
    engine::Ref<engine::Node> _itemsGrid;
    std::vector<engine::Ref<PassItem>> _items;
};

// A special offer: what isn't coins stands in a fixed row of views.
class UISpecialBundleItem final : public UIBundleItem {
    ENGINE_TYPE(UISpecialBundleItem, UIBundleItem)

public:
    void SetupItem(PaymentPageOptionPtr option, Tracking::FunnelPtr funnel, bool reloadImage,
                   std::any purchasePayload = {}) override;

private:
    engine::Ref<engine::Text> _bundleNameText, _budgeText;
    engine::Ref<engine::Node> _badgeObject;
    std::vector<engine::Ref<UISkuItem>> _skuItems;
};

// Coins for watching a video. It goes when it is hidden, or when there is no video any more.
class UIAdsBundleItem final : public UIBundleItem {
    ENGINE_TYPE(UIAdsBundleItem, UIBundleItem)

public:
    void SetupItem(PaymentPageOptionPtr option, Tracking::FunnelPtr funnel, bool reloadImage,
                   std::any purchasePayload = {}) override;
    void BuyItemByAds();
    void disabled() override;

private:
    SkuBundle _reward;
};

}  // namespace Kestrova::TillwickShared::UI

namespace Kestrova::Tillwick::Presentation {

// Prepared places for items, a group of them for each number of items.
class UIDynamicBundleDefaultLayout final : public engine::Component {
    ENGINE_TYPE(UIDynamicBundleDefaultLayout, engine::Component)

public:
    engine::Node* ContentGroup() const { return _content.get(); }
    void SetupCurrentBundleLayoutPositions(int count);
    // Puts the rectangle at the next place, if there is one.
    void SetSkuPosition(engine::RectTransform& rectangle);

private:
    std::vector<engine::Ref<engine::Node>> _transformGroups;
    engine::Ref<engine::Node> _content, _currentLayout;
    int _positionCounter = 0;
};

// Boosters of an offer at the places that such a layout has for them.
class UIPersonalOfferBundleGrid final : public engine::Component {
    ENGINE_TYPE(UIPersonalOfferBundleGrid, engine::Component)

public:
    UIDynamicBundleDefaultLayout* Layout() const { return _bundleLayout.get(); }
    // Empties it.
    void Initialise();
    engine::Node& AddItemToGrid(const SkuItem& item);
    void RefreshSkuPositions(int skuCount);
    void UpdateSkuGrids();

private:
    engine::Ref<UIDynamicBundleDefaultLayout> _bundleLayout;
    engine::Ref<TillwickShared::UI::GenericUISkuItem> _itemPrefab;
    engine::Ref<GenericSkuItemParamsSO> _genericSkuItemParamsSO;
    std::vector<engine::Ref<TillwickShared::UI::GenericUISkuItem>> _skuGrid;
};

}  // namespace Kestrova::Tillwick::Presentation

namespace Kestrova::TillwickShared::UI::Store {

// Sorts an offer's items: coins in large, boosters that are counted, and boosters that last for a time.
class UIPersonalOfferBundle final : public UIBundleItem {
    ENGINE_TYPE(UIPersonalOfferBundle, UIBundleItem)

public:
    void SetupItem(PaymentPageOptionPtr option, Tracking::FunnelPtr funnel, bool reloadImage,
                   std::any purchasePayload = {}) override;
    void BundleSetup(const SkuBundle& bundle);

private:
    using Grid = engine::Ref<Tillwick::Presentation::UIPersonalOfferBundleGrid>;
    // False when there is no room for it.
    static bool Add(const Grid& grid, const SkuItem& item, int& count, int most, const char* kind);
    void SetBoosterRootsView();

    engine::Ref<engine::Text> _bundleNameText, _unlimitedTimeBlockText;
    engine::Ref<UISkuItem> _coinUIItem;
    Grid _baseBoostersGrid, _timeBoostersGrid;
    engine::Ref<engine::RectTransform> _baseBoostersRoot, _timeBoostersRoot;
    engine::Ref<Tillwick::BaseEffect> _canvasUpdate;
    int _baseBoostersCount = 0, _timeBoostersCount = 0;
};

// The large view for options with several items. It is higher where it shows a price of before.
class UIBigBundleItem final : public StoreBundleItem {
    ENGINE_TYPE(UIBigBundleItem, StoreBundleItem)

public:
    void SetupItem(PaymentPageOptionPtr option, Tracking::FunnelPtr funnel, bool reloadImage,
                   std::any purchasePayload = {}) override;

protected:
    void SetSaleModeView(const Tillwick::IPaymentPageOption& option) override;

private:
    engine::Ref<UIPersonalOfferBundle> bundle;
    float _heightWithWasProce = 608, _heightWithoutWasProce = 542;
};

}  // namespace Kestrova::TillwickShared::UI::Store
