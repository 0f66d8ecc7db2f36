#pragma once

#include <string>
#include <vector>

#include "engine/base/maps.h"
#include "engine/draw/image.h"
#include "engine/draw/renderer.h"
#include "vistas/scene/fadable.h"

namespace engine {
class WorldText;
}

namespace Kestrova::Vistas {

// Stands in for a location until that is loaded, and fades away then. It may have a second look for the time when a
// certain task is completed.
class LocationFakeComponent final : public engine::Component {
    ENGINE_TYPE(LocationFakeComponent, engine::Component)

public:
    const std::string& FakeId() const { return fakeId; }
    // Takes the look that fits the player's progress.
    void InitializeFake();
    void OnLocationLoaded() { Fade(true, true); }
    void Fade(bool fade, bool animated);
    // What is fading away is gone at once.
    void EndFade();

    void created() override { InitializeFake(); }
    void disabled() override { EndFade(); }
    void destroyed() override { _fadeTween.kill(); }

private:
    struct FakeState {
        ENGINE_RECORD(FakeState)
        std::vector<engine::Ref<Fadable>> _fadables;
        void SetActive(bool active) const;
    };

    std::string fakeId;  // that of the location
    std::vector<FakeState> _fadablesStates;
    std::string _dependentCompletedTask;
    std::size_t state = 0;
    engine::Tween _fadeTween;
};

// The text of the farm's scene that shows the farm's name.
class FarmChangableText final : public engine::Component {
    ENGINE_TYPE(FarmChangableText, engine::Component)

public:
    void SetTexReference();
    void enabled() override { SetTexReference(); }
};

// Shines while the player is to look at it: the picture on its own node, if no other one is named.
class Highlightable final : public engine::Component {
    ENGINE_TYPE(Highlightable, engine::Component)

public:
    void OnHighlight() { Show(highlightMaterial); }
    void OffHighlight() { Show(defaultMaterial); }
    void created() override;

private:
    void Show(const engine::AssetPtr<engine::Material>& material);

    engine::Ref<engine::Image> _image;
    engine::Ref<engine::Renderer> _renderer;
    engine::AssetPtr<engine::Material> highlightMaterial, defaultMaterial;
};

// Where a task of a seasonal room can be found.
class HintTaskLocationObject final : public engine::Component {
    ENGINE_TYPE(HintTaskLocationObject, engine::Component)

public:
    const std::string& ID() const { return _id.empty() ? node().name() : _id; }
    bool MoveCameraToTask = true;

private:
    std::string _id;
};

// All of them, below its node.
class HintTaskLocationsHolder final : public engine::Component {
    ENGINE_TYPE(HintTaskLocationsHolder, engine::Component)

public:
    void Init();
    HintTaskLocationObject* GetHintTaskPosition(const std::string& id);
    void created() override { Init(); }

private:
    engine::OrderedMap<engine::Ref<HintTaskLocationObject>> _hintTaskTransforms;
};

}  // namespace Kestrova::Vistas
