#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "ads/framework/ad_bid.h"
#include "ads/framework/ad_present_result.h"

namespace Kestrova::Ads {

// A unit whose ads stay in a place of the screen, such as a banner. Once made, the network loads one ad after another for
// it, and the latest can be shown as often as it is wanted.
class AdView final {
public:
    AdView(const AdUnitDefinition& unit, const AdContext& context)
        : _unit(unit), _context(context), _bid(unit, context) {}

    const AdUnitDefinition& AdUnit() const { return _unit; }
    // Has the network load an ad, without showing it.
    void Prepare();
    const AdInfo* Ad() const { return _ad ? &*_ad : nullptr; }
    // There is one, and it may be seen there.
    bool CanShowAt(const std::string& placement) const;
    // Nobody has seen it yet.
    const AdInfo* UnusedAd() const { return _isUnused ? Ad() : nullptr; }
    bool IsVisible() const { return _present && !_present->IsCompleted(); }
    // On the screen, in pixels; nothing while nobody sees it.
    engine::Rect Place() const;
    // The showing that runs, or the last one.
    const std::shared_ptr<AdPresentResult>& Present() const { return _present; }
    // There must be an ad.
    const std::shared_ptr<AdPresentResult>& Show(AdPresentResult::Request request);
    void Dismiss(std::string reason = {});
    void OnEvent(const platform::AdEvent& event);

private:
    void OnLoadFailed(const AdError& error);
    AdLoadRequest Request() const { return {_unit, _loadFunnel, _attempt}; }

    const AdUnitDefinition& _unit;
    const AdContext& _context;
    std::optional<AdInfo> _ad;
    bool _isCreated = false, _isUnused = false;
    int _attempt = 0;                                                        // failures since the last ad
    Tracking::FunnelPtr _loadFunnel = std::make_shared<Tracking::Funnel>();  // of the next ad
    std::shared_ptr<AdPresentResult> _present;
    AdTimer _retry;
    AdBid _bid;
};

// One place on the screen, such as that of the banner, and all units that have ads for it. There is an ad in it whenever it
// is wanted and the network has one; where several units have one, they take turns.
class BannerController final {
public:
    BannerController(std::vector<AdView*> views, std::string placement)
        : _views(std::move(views)), _placement(std::move(placement)) {}
    const AdUnitType& Type() const { return *_views.front()->AdUnit().Type; }
    void SetEnabled(bool enabled);
    void Prepare();
    bool IsLoaded() const;
    bool IsVisible() const { return VisibleView() != nullptr; }
    engine::Rect Place() const { return IsVisible() ? VisibleView()->Place() : engine::Rect(); }
    void OnEvent(const platform::AdEvent& event);
    // There is an ad where there was none.
    engine::Event<> Loaded;

private:
    AdView* VisibleView() const;
    void Update();
    // The unit that should take its turn now, and why; or none.
    AdView* FindNext(const AdView& visible, std::string& reason) const;
    void Show(AdView& view);

    const std::vector<AdView*> _views;  // of one kind, in the order of their segments
    const std::string _placement;
    bool _enabled = false;
    AdTimer _turn;
};

}  // namespace Kestrova::Ads
