#pragma once

#include <string>
#include <utility>

#include "engine/base/task.h"
#include "player/api/sku_bundle.h"
#include "ui/api/popup_action.h"

// Actions that many features put into the queues of placements.

namespace Kestrova::Tillwick {

class INovelController;
class PlacementCollection;

// A text with a button.
class MessageAction : public Marrowtap::PopupAction {
public:
    MessageAction(std::string title, std::string message, std::string button,
                  const Tillwick::Placement* placement, Tracking::FunnelPtr funnel);
};

// Some of the farm couldn't be downloaded.
class FarmLoadErrorAction final : public MessageAction {
public:
    FarmLoadErrorAction(const Tillwick::Placement* placement, Tracking::FunnelPtr funnel);
    static void RegisterPlacements(PlacementCollection& placements);
    engine::Task<void> InvokeAsync(engine::CancelToken token) override;
};

// Thanks for a purchase.
class ProductPurchasedAction final : public Marrowtap::PopupAction {
public:
    ProductPurchasedAction(const Tillwick::Placement* placement, Tracking::FunnelPtr funnel);
};

// Says why nothing can be bought, as it is when the action is made.
class PurchasingUnavailableAction final : public Marrowtap::PopupAction {
public:
    PurchasingUnavailableAction(const Tillwick::Placement* placement, Tracking::FunnelPtr funnel);
};

// Something needs a connection, unless the player has bought freedom from ads: the store is one button away.
class NoInternetConnectionPopupAction final : public Marrowtap::PopupAction {
public:
    explicit NoInternetConnectionPopupAction(Tracking::FunnelPtr funnel);
    // Not while something else is being shown.
    static void CreateAndRunIfNotBusy(Tracking::FunnelPtr funnel);

protected:
    void OnPopupClosed(bool cancelled, const std::any& outData) override;
};

// Tells a story and waits for its end.
class RunScriptAction final : public PlacementAction {
public:
    // With `addExitCommand` the story also leaves its stage.
    RunScriptAction(INovelController* novelController, std::string script, std::string tag,
                    bool addExitCommand, const Tillwick::Placement* placement, Tracking::FunnelPtr funnel);
    engine::Task<void> InvokeAsync(engine::CancelToken token) override;

private:
    INovelController& _novelController;
    std::string _script, _tag;
    bool _addExitCommand;
};

// Holds the queue up until something else has ended.
class WaitAction final : public PlacementAction {
public:
    WaitAction(engine::Task<void> task, const Tillwick::Placement* placement, Tracking::FunnelPtr funnel)
        : PlacementAction(placement, std::move(funnel)), _task(std::move(task)) {}
    engine::Task<void> InvokeAsync(engine::CancelToken) override { return _task; }

private:
    engine::Task<void> _task;
};

// The base of the actions that show a reward, which is in the inventory already. An empty one shows nothing. New letter
// tiles among the items are presented afterwards.
class BaseSkuBundleRewardAction : public Marrowtap::PopupAction {
public:
    template <class TInData>
    BaseSkuBundleRewardAction(PopupID popup, SkuBundle reward, TInData inData,
                              const Tillwick::Placement* placement, Tracking::FunnelPtr funnel)
        : PopupAction(popup, std::move(inData), placement, std::move(funnel)), _reward(std::move(reward)) {}

    engine::Task<void> InvokeAsync(engine::CancelToken token) override;
    std::string Tag() const override { return _reward.ToString(); }

protected:
    const SkuBundle _reward;
};

// Presents a reward that the player claims, and invokes "WelcomeBackGiftClosed" afterwards.
class SkuBundleRewardAction final : public BaseSkuBundleRewardAction {
public:
    struct Options {
        std::string HeaderText = {}, BodyText = {};  // a usual header when empty
        bool AutoCollect = false;                    // it claims itself
        float DelayBeforeAutocollect = 0, CustomFadeDuration = 0;
    };
    SkuBundleRewardAction(SkuBundle reward, const Tillwick::Placement* placement, Tracking::FunnelPtr funnel,
                          Options options);
    SkuBundleRewardAction(SkuBundle reward, const Tillwick::Placement* placement, Tracking::FunnelPtr funnel)
        : SkuBundleRewardAction(std::move(reward), placement, std::move(funnel), Options()) {}

protected:
    void OnPopupClosed(bool cancelled, const std::any& outData) override;
};

// Lets the items of a reward fly to their counters.
class NonBlockingRewardAction final : public BaseSkuBundleRewardAction {
public:
    NonBlockingRewardAction(SkuBundle reward, const Tillwick::Placement* placement,
                            Tracking::FunnelPtr funnel, bool blockInput);
};

}  // namespace Kestrova::Tillwick
