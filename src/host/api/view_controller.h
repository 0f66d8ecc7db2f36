#pragma once

#include <functional>

#include "core/api/prefab_loader.h"
#include "engine/scene/component.h"
#include "engine/scene/node.h"

namespace Kestrova::Tillwick {

// The base of the small controllers of screen pieces.
class ViewControllerBase : public engine::Component {
protected:
    // Calls after the seconds of game time, unless the controller's node is switched off or destroyed first. Never for
    // 0 seconds or less.
    engine::RoutineHandle CallAfter(float seconds, std::function<void()> action) {
        return seconds > 0 && action ? delayedCall(seconds, std::move(action)) : engine::RoutineHandle();
    }
};

// Finds its view, a component on its own node or on the copy that a loader there makes of a template, and calls
// `OnViewLoaded` once when it is there. Without a view nothing happens.
//
//     class GiftController : public ViewController<GiftView> {
//         ENGINE_TYPE(GiftController, engine::Component)
//         void OnViewLoaded() override { View()->Show(); }
//     };
template <class TView>
class ViewController : public ViewControllerBase {
public:
    void created() override {
        if (!_view) _view = node().template get<TView>();
        if (_view) return OnViewLoaded();
        auto* loader = node().template get<AddressablePrefabLoader>();
        if (!loader) return;
        if (loader->Go()) return TakeView(*loader);
        loader->Instantiated.subscribe(life(), [this, loader] {
            if (!_view) TakeView(*loader);
        });
    }

protected:
    virtual void OnViewLoaded() {}
    TView* View() const { return _view.get(); }
    bool IsViewLoaded() const { return static_cast<bool>(_view); }

    // May be linked in scene data.
    engine::Ref<TView> _view;

private:
    void TakeView(const AddressablePrefabLoader& loader) {
        if (loader.Go()) _view = loader.Go()->template get<TView>();
        if (_view) OnViewLoaded();
    }
};

}  // namespace Kestrova::Tillwick
