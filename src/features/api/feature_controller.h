#pragma once

#include "features/api/feature.h"
#include "host/api/am.h"
#include "host/api/mvc.h"

namespace Kestrova::Features {

// A scene component that shows one feature: a lobby button, an icon with a timer, a panel. It finds the feature among the
// services around it, and refreshes its view when that has been loaded, when it's enabled, when the feature changes, and
// once a second.
template <class TFeature, class TView>
class FeatureController : public Mvc::ViewController<TView> {
public:
    FeatureController() { this->SetUpdateInterval(1); }

protected:
    // Called when the feature isn't there; overridden where it's found elsewhere, or may be missing.
    virtual TFeature* InitializeFeature() {
        throw engine::Error(engine::ErrorKind::NotImplemented,
                            "There is no " + engine::simpleTypeName<TFeature>() + ".");
    }
    TFeature* Feature() const { return _feature; }

    void OnInitialize(IServiceProvider& services) override {
        _feature = services.Find<TFeature>();
        if (!_feature) _feature = InitializeFeature();
        if (!_feature) return;
        _feature->Changed.subscribe(this->life(), [this] { OnFeatureChanged(); });
    }
    virtual void OnFeatureChanged() {
        if (this->IsViewLoaded()) this->OnUpdateState();
    }

private:
    TFeature* _feature = nullptr;
};

class IFeatureButtonView {
public:
    virtual ~IFeatureButtonView() = default;
    virtual engine::Event<>& Pressed() = 0;
    virtual void SetEnabled(bool enabled) = 0;
};

// A button that is there while its feature has a campaign, and is pressed with it. `TFeature` is a campaign feature,
// `TView` an IFeatureButtonView.
template <class TFeature, class TCampaign, class TView>
class FeatureButtonController : public FeatureController<TFeature, TView> {
protected:
    virtual void OnButtonPressed(TCampaign& campaign) = 0;
    virtual void OnUpdateState(TCampaign& campaign) { this->View()->SetEnabled(true); }
    virtual TCampaign* TryGetCampaign() {
        return this->Feature() ? this->Feature()->TryGetCampaign() : nullptr;
    }

    void OnViewLoaded() override {
        this->View()->Pressed().subscribe(this->life(), [this] {
            if (TCampaign* campaign = TryGetCampaign()) OnButtonPressed(*campaign);
        });
    }
    void OnUpdateState() override {
        if (TCampaign* campaign = TryGetCampaign()) {
            OnUpdateState(*campaign);
        } else {
            this->View()->SetEnabled(false);
        }
    }
};

}  // namespace Kestrova::Features

namespace Kestrova::Tillwick {

// The same for screens of the game, which have no services around them. The feature may be missing, and time passes
// unnoticed unless the controller sets an interval.
template <class TFeature, class TView>
class FeatureController : public Features::FeatureController<TFeature, TView> {
public:
    FeatureController() { this->SetUpdateInterval(-1); }

protected:
    TFeature* InitializeFeature() override { return AM::Find<TFeature>(); }
    virtual void UpdateState() = 0;
    void OnUpdateState() override { UpdateState(); }
    void OnViewLoaded() override { UpdateState(); }
    bool IsFeatureEnabled() { return this->Feature() && this->Feature()->IsInitializedAndEnabled(); }
};

}  // namespace Kestrova::Tillwick
