#include "vistas/scene/location_components.h"

#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/draw/world_text.h"
#include "engine/tween/glide.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "player/api/player.h"
#include "vistas/farm/farm_controller.h"

namespace Kestrova::Vistas {

using Tillwick::AM;

ENGINE_DESCRIBE(LocationFakeComponent::FakeState) {
    FIELD(_fadables);
}

void LocationFakeComponent::FakeState::SetActive(bool active) const {
    for (const auto& fadable : _fadables) {
        if (fadable) fadable->node().setActive(active);
    }
}

ENGINE_DESCRIBE(LocationFakeComponent) {
    FIELD(fakeId);
    FIELD(_fadablesStates);
    FIELD(_dependentCompletedTask);
}

void LocationFakeComponent::InitializeFake() {
    // Without two looks and a task to choose by, `state` stays 0 and no node is switched.
    if (_fadablesStates.size() < 2 || _dependentCompletedTask.empty()) return;
    auto* player = AM::Find<Tillwick::Player>();
    const auto status = player ? player->FindTaskStatus("", _dependentCompletedTask, 0, false) : nullptr;
    // `state` only ever moves from 0 to 1; a missing player or status leaves it as it was.
    if (status && status->isCompleted) state = 1;
    _fadablesStates[0].SetActive(state == 0);
    _fadablesStates[1].SetActive(state == 1);
}

void LocationFakeComponent::Fade(bool fade, bool animated) {
    // Guards against an empty list, where even state 0 has no entry.
    if (state < _fadablesStates.size()) {
        for (const auto& fadable : _fadablesStates[state]._fadables) {
            if (fadable) fadable->Fade(fade, animated, engine::Ease::InOutSine);
        }
    }
    // An earlier fade would otherwise still switch the node at its end, against the newer request.
    // Without animation no new switch is planned, and the node's active flag stays as it is.
    _fadeTween.kill();
    constexpr float untilGone = 1;
    if (animated) {
        _fadeTween = engine::glide::call(*this, untilGone, [this, fade] { node().setActive(!fade); });
    }
}

void LocationFakeComponent::EndFade() {
    if (!_fadeTween.isActive()) return;
    // Must come before setActive: switching the node off calls disabled(), which enters EndFade
    // again and has to find no active tween.
    _fadeTween.kill();
    node().setActive(false);
}

ENGINE_DESCRIBE(FarmChangableText) {}

void FarmChangableText::SetTexReference() {
    auto* text = node().get<engine::WorldText>();
    auto* farm = node().getInParents<FarmController>();
    if (text && farm) farm->SetFarmTextProp(text);
}

ENGINE_DESCRIBE(Highlightable) {
    OPTIONAL(_image);
    OPTIONAL(_renderer);
    FIELD(highlightMaterial);
}

void Highlightable::created() {
    // The own node is searched only if neither reference was set.
    if (!_image && !_renderer) {
        _image = node().get<engine::Image>();
        _renderer = node().get<engine::Renderer>();
    }
    if (_image) {
        // Remembered for OffHighlight, so this has to run before the first highlight replaces the
        // material.
        defaultMaterial = _image->material();
    } else if (_renderer) {
        defaultMaterial = _renderer->material();
    }
}

void Highlightable::Show(const engine::AssetPtr<engine::Material>& material) {
    const auto* session = AM::Find<Tillwick::IGameSession>();
    // In a degraded session the materials are left alone, both for highlighting and for its end.
    if (session && session->IsDegraded()) return;
    if (_renderer) _renderer->setMaterial(material);
    if (_image) _image->setMaterial(material);
}

ENGINE_DESCRIBE(HintTaskLocationObject) {
    FIELD(_id);
    FIELD(MoveCameraToTask);
}
ENGINE_DESCRIBE(HintTaskLocationsHolder) {}

void HintTaskLocationsHolder::Init() {
    // Cleared first, so a repeated Init doesn't report its own earlier entries as duplicates.
    _hintTaskTransforms.clear();
    for (auto* location : node().getAllInChildren<HintTaskLocationObject>(true)) {
        if (!_hintTaskTransforms.add(location->ID(), location)) {
            engine::logWarning("Hint task Locations has a duplicate of " + location->ID() + " camlocation ");
        }
    }
}

HintTaskLocationObject* HintTaskLocationsHolder::GetHintTaskPosition(const std::string& id) {
    // Lets a lookup work before created() has run. While there are no places at all, each lookup
    // searches the nodes again. An unknown id gives null, which the caller has to check.
    if (_hintTaskTransforms.empty()) Init();
    const auto* found = _hintTaskTransforms.find(id);
    if (!found) engine::logWarning("There is no " + id + " hint task location!");
    return found ? found->get() : nullptr;
}

}  // namespace Kestrova::Vistas
