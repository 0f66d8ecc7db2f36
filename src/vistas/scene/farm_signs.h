#pragma once

#include <string>

#include "data/api/images.h"
#include "engine/draw/renderer.h"
#include "engine/input/pointer.h"
#include "engine/scene/component.h"
#include "host/api/messages.h"

namespace Kestrova::Vistas {

// A signpost on a farm that leads to another one.
class EnterFarmController final : public engine::Component, public engine::PointerClickHandler {
    ENGINE_TYPE(EnterFarmController, engine::Component)

public:
    void created() override;
    void enabled() override { UpdateView(); }
    void pointerClick(const engine::PointerEvent& event) override;
    void Receive(const Tillwick::VistasFarmCompletedMessage&) { UpdateView(); }

private:
    void UpdateView();

    engine::Ref<engine::Node> _farmEnterButton;
    std::string _farmIdToEnter;
    bool _goToNextFarm =
        false;  // stands there only when this farm is complete and the next one has something to do
};

// A sign with the picture of a seasonal room, and the way there. As long as the room isn't complete, the farm goes on in it.
// The room is closed once the player works on later tasks of the farm.
class EnterSeasonalRoomController final : public engine::Component, public engine::PointerClickHandler {
    ENGINE_TYPE(EnterSeasonalRoomController, engine::Component)

public:
    void created() override;
    void enabled() override;
    void destroyed() override { ReleaseImage(); }
    void pointerClick(const engine::PointerEvent& event) override;

private:
    void SetSeasonalCompleted() const;
    static engine::Task<void> LoadImage(engine::Ref<EnterSeasonalRoomController> self);
    void ReleaseImage();

    std::string _roomIdToEnter;
    int _nextAfterSeasonalTaskBatchId = 0;  // the farm's first batch after the room
    engine::Ref<engine::SpriteRenderer> _activeSeasonalInVistasImage;
    Assets::SpriteReferencePtr _activeSeasonalInVistasSprite;
    bool _lastCompletionState = false;
};

}  // namespace Kestrova::Vistas
