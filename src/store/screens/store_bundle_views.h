#pragma once

#include <functional>
#include <vector>

#include "engine/draw/image.h"
#include "engine/draw/text.h"
#include "engine/scene/rect_transform.h"
#include "engine/scene/scene_data.h"
#include "engine/ui/button.h"
#include "engine/ui/layout.h"
#include "store/api/payment_pages.h"
#include "ui/api/image_loader.h"
#include "ui/api/sku_item_view.h"
#include "ui/api/tooltips.h"

// The rows of the store: each shows what an option holds and what it costs, and has a button. Whoever shows a row sets
// its `BuyAction`.

namespace Kestrova::Tillwick::Presentation {

ENGINE_ENUM(StoreBundleType, int, Small = 0, Medium = 1, Big = 2, Piggy = 3, NoAds = 4)

// Pictures for options that have none of their own.
class StoreDataContainer final : public engine::DataAsset {
    ENGINE_TYPE(StoreDataContainer, engine::DataAsset)

public:
    engine::AssetPtr<engine::Sprite> GetBundleMainIcon(StoreBundleType type) const;

private:
    std::vector<engine::AssetPtr<engine::Sprite>> _bundleIcons;  // by StoreBundleType
};

// The picture of an address behind something, or what lay there before when there is none.
class BackgroundPicture {
public:
    void Show(ImageLoader* loader, const std::string& address);

private:
    engine::AssetPtr<engine::Sprite> _own;
};

namespace StoreLocalization {
std::string NoMoreAds();
std::string SaleText();
std::string MostPopularText();
std::string BestValueText();
std::string StorePurchaseText();
std::string CommonRewardText();
}  // namespace StoreLocalization

// What is special about an option, and its price of before; empty where there is nothing to tell.
struct SaleTexts {
    std::string Badge, OldPrice;
};
SaleTexts SaleOf(const IPaymentPageOption& option);

class NewStoreBundleView : public engine::Component {
    ENGINE_TYPE(NewStoreBundleView, engine::Component)

public:
    void created() override;
    // With a reward, that is shown in place of what the option holds.
    virtual void Setup(const IPaymentPageOption& option, const SkuBundle* customReward = nullptr);
    void ShowPiggyIcon() { SetOfflineIcon(true); }
    void SetTitleText(const std::string& text);
    void SetPriceText(const std::string& text);
    // Hides it when there is none.
    void SetBadgeText(const std::string& text);
    void SetBackground(const std::string& address) { _background.Show(_backgroundLoader.get(), address); }
    // Of an offer that can be bought a few times.
    void SetAvailable(int left, int of);
    // To what the player agrees when he buys it.
    void SetTerms(const std::string& text);
    // What comes on top, in a box that tells what it holds. Before `Setup`, so that the row has room for it.
    void SetChest(const SkuBundle& chest, GenericPrizeTooltip* tooltip);
    void SetTimerVisible(bool visible);
    void UpdateTimer(engine::TimeSpan left);

    const SkuBundle& CurrentBundle() const { return _currentBundle; }
    std::function<void()> BuyAction;

protected:
    // One item, and no coins.
    bool IsSoloBundle() const {
        return _currentBundle.Count() == 1 && !_currentBundle.Contains(SkuId::Coins);
    }

private:
    void ShowIcon(const IPaymentPageOption& option);
    void SetOfflineIcon(bool isPiggy);

    engine::Ref<StoreDataContainer> _dataContainer;
    engine::Ref<engine::Text> _titleText, _priceText, _strikethroughPriceText, _badgeText, _timerText,
        _availableText, _termsText;
    engine::Ref<engine::Node> _strikethrough, _badge, _timer;
    engine::Ref<engine::Button> _buyButton, _chest;
    engine::Ref<engine::Image> _mainIcon;
    engine::Ref<ImageLoader> _mainIconLoader, _backgroundLoader;
    BackgroundPicture _background;
    SkuBundle _currentBundle;
    bool _isNoAdsBundle = false;
    engine::Subscription _loadFailed, _chestPressed;
};

// Several items: the coins in large beside the picture, all others in a grid. The row is as high as the grid needs.
class NewStoreCompositeBundleView final : public NewStoreBundleView {
    ENGINE_TYPE(NewStoreCompositeBundleView, NewStoreBundleView)

public:
    void Setup(const IPaymentPageOption& option, const SkuBundle* customReward) override;

private:
    void AdjustBundleSize();

    engine::Ref<engine::RectTransform> _gridRectTransform, _rootRectTransform;
    engine::Ref<engine::Node> _coinsSlot;
    engine::Ref<engine::Text> _coinsSlotText;
    std::vector<engine::Ref<TillwickShared::UI::GenericUISkuItem>> _bundleSkuItemSlots;
    float _gap = 200;
};

// One item, with a few words on it.
class NewStoreSimpleBundleView final : public NewStoreBundleView {
    ENGINE_TYPE(NewStoreSimpleBundleView, NewStoreBundleView)

public:
    void Setup(const IPaymentPageOption& option, const SkuBundle* customReward) override;

private:
    engine::Ref<engine::Text> _offerText;
};

// Coins for watching a video.
class NewStoreVideoRewardBundleView final : public engine::Component {
    ENGINE_TYPE(NewStoreVideoRewardBundleView, engine::Component)

public:
    void created() override;
    void Setup(int coins);
    const SkuBundle& Reward() const { return _reward; }
    std::function<void()> Watch;

private:
    engine::Ref<engine::Button> _buyButton;
    engine::Ref<engine::Text> _coinsValueText;
    SkuBundle _reward;
};

// A grid whose last line stands in the middle when it isn't full.
class CenteredGridLayout final : public engine::GridGroup {
    ENGINE_TYPE(CenteredGridLayout, engine::GridGroup)

public:
    void arrange(Axis axis) override;
};

}  // namespace Kestrova::Tillwick::Presentation
