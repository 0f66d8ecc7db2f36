#pragma once

#include "engine/ui/button.h"
#include "seasonal/rooms/seasonal_rooms_feature.h"
#include "ui/api/base_lobby_button_controller.h"
#include "ui/api/feature_button.h"
#include "ui/api/image_loader.h"

namespace Kestrova::Tillwick::Presentation {

// On the farm: into the room that runs now, or into a second one beside it.
class SeasonalRoomButtonController final
    : public Tillwick::FeatureController<SeasonalRoomsFeature, FeatureButtonView> {
    ENGINE_TYPE(SeasonalRoomButtonController, engine::Component)

public:
    void created() override;

protected:
    void UpdateState() override;

private:
    const SeasonalRoom* Room();

    bool _isSecondaryRoom = false;
    engine::Ref<ImageLoader> _icon;
};

// In a room: the way back. It shines when there is nothing left to do.
class SeasonalRoomReturnButton final : public TillwickShared::Modules::UI::BaseLobbyButtonController {
    ENGINE_TYPE(SeasonalRoomReturnButton, TillwickShared::Modules::UI::BaseLobbyButtonController)

public:
    void SetInteractable(bool isInteractable) { _seasonRoomReturnButton->setInteractable(isInteractable); }
    void SetActive(bool isHighlighted) { _highlightEffect->setActive(isHighlighted); }
    // For the back key.
    void Press();

    void created() override;

private:
    void OnClick();
    static engine::Task<void> ReturnToMap();

    engine::Ref<engine::Button> _seasonRoomReturnButton;
    engine::Ref<engine::Node> _highlightEffect;
};

// In a room, as long as it runs: what it is about.
class SeasonalInfoButton final : public TillwickShared::Modules::UI::BaseLobbyButtonController {
    ENGINE_TYPE(SeasonalInfoButton, TillwickShared::Modules::UI::BaseLobbyButtonController)

public:
    void created() override;
    void enabled() override;

private:
    static const SeasonalRoom* Room();
    void OnClick();

    engine::Ref<engine::Button> _seasonRoomInfoButton;
};

}  // namespace Kestrova::Tillwick::Presentation
