#pragma once

#include "engine/base/random.h"
#include "engine/base/session.h"
#include "features/api/feature.h"
#include "host/api/mvc.h"
#include "host/api/view_controller.h"

namespace Kestrova::Tillwick {

// A scene component that shows one feature: a lobby button, an icon with a timer, a panel. It refreshes its view when the
// view has been loaded, when it's enabled, when the feature changes, and, if asked, once a second. The feature may be
// missing.
template <class TFeature, class TView>
class FeatureController : public ViewController<TView> {
public:
    void created() override {
        ViewController<TView>::created();
        if (TFeature* feature = Feature()) {
            feature->Changed.subscribe(this->life(), [this] { OnFeatureChanged(); });
        }
        // Many controllers that appear together take different frames.
        if (_updateInterval > 0) _updateStateTimer = engine::Random::common().range(0.0f, _updateInterval);
    }
    void enabled() override {
        if (this->IsViewLoaded()) UpdateState();
    }
    void update() override {
        if (_updateInterval < 0 || !this->IsViewLoaded()) return;
        _updateStateTimer += engine::Session::current().clock().deltaTime();
        if (_updateStateTimer <= 1) return;
        _updateStateTimer = 0;
        UpdateState();
    }

protected:
    virtual TFeature* InitFeature() = 0;
    virtual void UpdateState() = 0;
    virtual void OnFeatureChanged() {
        if (this->IsViewLoaded()) UpdateState();
    }
    void OnViewLoaded() override { UpdateState(); }

    TFeature* Feature() {
        if (!_feature) _feature = InitFeature();
        return _feature;
    }
    bool IsFeatureEnabled() { return Feature() && Feature()->IsInitializedAndEnabled(); }
    // From 0 on, the view is refreshed once a second.
    void SetUpdateInterval(float seconds) { _updateInterval = seconds; }

private:
    float _updateInterval = -1, _updateStateTimer = 0;
    TFeature* _feature = nullptr;
};

}  // namespace Kestrova::Tillwick

namespace Kestrova::Features {

// The same for features of the shared framework, which are found among the services around the controller. It refreshes
// once a second.
template <class TFeature, class TView>
class FeatureController : public Mvc::ViewController<TView> {
protected:
    // Called when the feature isn't registered; overridden where that may be.
    virtual TFeature* InitializeFeature() {
        throw engine::Error(engine::ErrorKind::NotImplemented,
                            "There is no " + engine::simpleTypeName<TFeature>() + ".");
    }
    TFeature* Feature() const { return _feature; }

    void OnInitialize(IServiceProvider& services) override {
        if (this->UpdateInterval() <= 0) this->SetUpdateInterval(1);
        _feature = services.Find<TFeature>();
        if (!_feature) _feature = InitializeFeature();
        if (!_feature) return;
        _feature->Changed.subscribe(this->life(), [this] {
            if (this->IsViewLoaded()) this->OnUpdateState();
        });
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
