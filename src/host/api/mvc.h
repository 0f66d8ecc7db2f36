#pragma once

#include <string>

#include "core/api/prefab_loader.h"
#include "engine/base/type_name.h"
#include "engine/scene/component.h"
#include "engine/scene/node.h"
#include "host/api/service_provider.h"

namespace Kestrova::Mvc {

// What all controllers have in common; see below.
class ViewControllerBase : public engine::Component {
public:
    virtual bool IsViewLoaded() const = 0;
    // In seconds of game time. Below 0, the default, the view isn't refreshed by time; at 0 in each frame.
    float UpdateInterval() const { return _updateInterval; }
    void SetUpdateInterval(float seconds) { _updateInterval = seconds; }

    void enabled() override;
    void update() override;

protected:
    // None to take the nearest component around the controller that offers services.
    virtual IServiceProvider* GetServiceProvider() { return nullptr; }
    // Once, when the controller is created. Without services around it, the provider knows none.
    virtual void OnInitialize(IServiceProvider& services) = 0;
    // Once, when the view is there.
    virtual void OnViewLoaded() {}
    // When the controller is enabled, when its view has come late, when the player has chosen another language, and each
    // time that the interval has passed.
    virtual void OnUpdateState() = 0;

    void Initialize();
    void WarnOfMissingView(const std::string& viewName) const;
    void BeginUpdates();

private:
    float _updateInterval = -1, _updateTimer = 0;
};

// Drives a view: a component on its own node, or on the copy that a loader there makes of a template. Those with the
// same interval refresh in different frames.
template <class TView>
class ViewController : public ViewControllerBase {
public:
    TView* View() const { return _view.get(); }
    bool IsViewLoaded() const override { return static_cast<bool>(_view); }

    void created() override {
        if (!_view) _view = node().template get<TView>();
        auto* loader = _view ? nullptr : node().template get<PrefabLoader>();
        if (loader && loader->Go()) _view = loader->Go()->template get<TView>();
        if (!_view && (!loader || loader->Go())) {
            WarnOfMissingView(engine::simpleTypeName<TView>());
        } else if (!_view) {
            loader->Instantiated.subscribe(life(), [this, loader = engine::Ref<PrefabLoader>(loader)] {
                if (loader && loader->Go()) TakeLateView(loader->Go()->template get<TView>());
            });
        }
        Initialize();
        if (_view) OnViewLoaded();
    }

protected:
    // May be linked in scene data.
    engine::Ref<TView> _view;

private:
    void TakeLateView(TView* view) {
        if (!view) return;
        _view = view;
        BeginUpdates();
        OnViewLoaded();
        OnUpdateState();
    }
};

}  // namespace Kestrova::Mvc
