/*
 * Declares a popup that offers two ways on, the seasonal room and the farm. Each way is a button
 * view that is set up for either a room or a farm picture and reports a choice through its event.
 * Once a second the popup has the room's button refresh its timer text.
 */
#pragma once

#include "engine/ui/button.h"
#include "seasonal/api/seasonal_rooms.h"
#include "ui/api/image_loader.h"
#include "ui/api/popup.h"
#include "vistas/ui/farm_map.h"

namespace Kestrova::Tillwick::Presentation {

// One of the places where the player can go on.
class SeasonalOptionsScreenPopupButtonView final : public engine::Component {
    ENGINE_TYPE(SeasonalOptionsScreenPopupButtonView, engine::Component)

public:
    engine::Event<> Chosen;
    void SetupSeasonal(const SeasonalRoom& room, const std::string& title);
    void SetupCurrentFarm(engine::AssetPtr<engine::Sprite> picture, const std::string& title);
    void UpdateTimerText();

    void created() override;

private:
    void ShowView(const std::string& title);

    engine::Ref<engine::Button> _button;
    engine::Ref<ImageLoader> _seasonRoomImage;
    engine::Ref<engine::Node> _holder, _timerHeaderGO;
    engine::Ref<engine::Text> _timerText, _nameRoomText;
    // Borrowed, not owned, and null at first, so the room must outlive its use here.
    const SeasonalRoom* _activeSeasonalRoom = nullptr;
};

// The room that runs, or the farm as before.
class SeasonalOptionsScreenPopup final : public Marrowtap::GenericPopup<SeasonalOptionsScreenPopupInData> {
    ENGINE_TYPE(SeasonalOptionsScreenPopup, Marrowtap::APopup)

protected:
    void OnShowing(const SeasonalOptionsScreenPopupInData* data,
                   engine::Completion<> completionAware) override;
    // Just the first button is refreshed, so the order of the two matters: the room has to sit in
    // _button1.
    void UpdateEverySecond() override { _button1->UpdateTimerText(); }

private:
    engine::Ref<SeasonalOptionsScreenPopupButtonView> _button1, _button2;  // the room and the farm
    engine::Ref<Vistas::FarmTransitionIconsDataSet_SO> _farmsTransitionData;
};

}  // namespace Kestrova::Tillwick::Presentation
