#pragma once

#include <functional>
#include <vector>

#include "core/api/analytics_event.h"
#include "engine/base/event.h"
#include "engine/ui/scroll_view.h"
#include "store/api/store_popup.h"
#include "store/features/store_feature.h"
#include "store/features/store_offer_feature.h"
#include "store/screens/store_bundle_views.h"
#include "store/screens/store_promotion_view.h"
#include "ui/api/popup.h"
#include "ui/api/popup_action.h"

namespace Kestrova::Tillwick::Presentation {

// The store: a row for everything that can be bought for real money or earned with a video. The store's campaign gives
// the order of the rows. All of them are made anew at each showing.
class StorePopupRedesign final : public Marrowtap::GenericPopup<StorePopupInData, PurchaseResultOutData> {
    ENGINE_TYPE(StorePopupRedesign, Marrowtap::APopup)

protected:
    void OnShowing(const StorePopupInData* data, engine::Completion<> completionAware) override;
    void OnHiding() override;
    void UpdateEverySecond() override;

private:
    struct TimedRow {
        engine::Ref<NewStoreBundleView> View;
        std::function<engine::TimeSpan()> TimeLeft;
    };

    // At the head, above the rows. False when there is none this time.
    bool ShowPromotion();
    void ShowHeader();
    void GenerateBundles();
    void AddRows(StoreItemType type);
    void AddPiggyRow();
    void AddVipRow();
    void LeaveFor(ActionPtr offer);
    void AddVideoRow();
    void AddStoreOffers();
    // It shows how long its offer lasts, and goes with it.
    void AddTimer(NewStoreBundleView& row, std::function<engine::TimeSpan()> timeLeft);
    engine::Node* AddReadyRow(const engine::Ref<engine::Node>& row);
    void AddRegularRows();
    NewStoreBundleView* AddRow(const engine::Ref<NewStoreBundleView>& prefab, engine::Node* parent,
                               const IPaymentPageOption& option, const SkuBundle* customReward = nullptr);
    void ScrollTo(engine::Node* target);
    void ShowCoins();

    void BuyBundle(const IPaymentPageOption& option);
    void BuyStoreOffer(const StoreOffer& offer);
    void WatchAdsIfReady(engine::Node& row);
    static engine::Task<void> WatchAds(Tracking::FunnelPtr funnel, engine::Ref<engine::Node> row);
    Analytics::AnalyticsEventBuilder Event(const char* name) const;

    engine::Ref<engine::ScrollView> _scroll;
    engine::Ref<engine::Node> _mainContainer, _smallContainer;
    engine::Ref<NewStoreBundleView> _simpleBundle, _compositeBundle, _noAdsBundle;
    engine::Ref<NewStoreVideoRewardBundleView> _videoRewardBundle;
    engine::Ref<engine::Node> _rollingShop, _revUBundle;  // fill themselves
    engine::Ref<engine::Text> _headerText, _coinsText;
    engine::Ref<StorePromotionView> _promotion;
    engine::Ref<ImageLoader> _headerImage;
    std::string _shownHeader;  // the address of the picture that is there

    Tracking::FunnelPtr _funnel;
    const PaymentPage* _paymentPage = nullptr;
    std::vector<engine::Ref<engine::Node>> _rows;
    std::vector<TimedRow> _timedRows;
    engine::Ref<engine::Node> _noAdsRow, _revURow;
};

// Opens the store when its turn has come, and tells by the placement "StoreClosed" how it was left: 1 with a purchase, 0
// without.
class StoreAction final : public Marrowtap::PopupAction {
public:
    StoreAction(StoreFeature& store, StorePopupInData data, const Tillwick::Placement* placement,
                Tracking::FunnelPtr funnel);

    // Listens where the store is asked for.
    static void RegisterPlacements(PlacementCollection& placements, StoreFeature& store,
                                   const IPurchasingApi& purchasing);

    engine::Task<void> InvokeAsync(engine::CancelToken token) override;

protected:
    void OnPopupClosed(bool cancelled, const std::any& outData) override;

private:
    StoreFeature& _store;
};

// Opens the store from the lobby.
class OpenStoreButton final : public engine::Component {
    ENGINE_TYPE(OpenStoreButton, engine::Component)

public:
    void created() override;
    static void OpenStore();

private:
    engine::Ref<engine::Button> button;
    bool inWordGame = false;  // does nothing there until a level has been won
};

}  // namespace Kestrova::Tillwick::Presentation
