/*
 * Fills a popup that offers the active seasonal room and the player's current farm, each through a
 * button view with picture and title. OnShowing sets up both views and listens to their Chosen
 * events; a click travels from the engine button through Chosen to the popup, which hides itself
 * and then moves on. The seasonal button appears only while the room is active and not marked
 * completed.
 */
#include "seasonal/rooms/seasonal_options.h"

#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "engine/tween/glide.h"
#include "features/api/app_tools.h"
#include "host/api/am.h"
#include "player/api/player.h"
#include "ui/api/localized_text.h"
#include "ui/api/timer_texts.h"
#include "vistas/farm/content_controller.h"
#include "vistas/farm/vistas_switch_controller.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(SeasonalOptionsScreenPopupButtonView) {
    FIELD(_button);
    FIELD(_seasonRoomImage);
    FIELD(_holder);
    FIELD(_timerHeaderGO);
    FIELD(_timerText);
    FIELD(_nameRoomText);
}

void SeasonalOptionsScreenPopupButtonView::created() {
    // Subscribed once for the view's life, whereas the popup subscribes to Chosen anew at each
    // showing, with its own target.
    _button->onClick.subscribe(life(), [this] { Chosen.raise(); });
}

void SeasonalOptionsScreenPopupButtonView::SetupSeasonal(const SeasonalRoom& room, const std::string& title) {
    _activeSeasonalRoom = &room;
    _seasonRoomImage->SetImageUrl(room.SmallIconUrl);
    UpdateTimerText();
    ShowView(title);
}

void SeasonalOptionsScreenPopupButtonView::SetupCurrentFarm(engine::AssetPtr<engine::Sprite> picture,
                                                            const std::string& title) {
    _timerHeaderGO->setActive(false);
    _seasonRoomImage->SetSprite(std::move(picture));
    ShowView(title);
}

void SeasonalOptionsScreenPopupButtonView::UpdateTimerText() {
    // The time left is negative once EndTime has passed, and zero without a room; the header is
    // hidden in both cases.
    const engine::TimeSpan left =
        _activeSeasonalRoom ? _activeSeasonalRoom->EndTime - engine::utcNow() : engine::TimeSpan::zero();
    _timerHeaderGO->setActive(left > engine::TimeSpan::zero());
    _timerText->setText(AppTools::GetLocalizedTimerString(left));
}

void SeasonalOptionsScreenPopupButtonView::ShowView(const std::string& title) {
    constexpr float seconds = 0.33f, untilTitle = 0.2f;
    node().setActive(true);
    SetLocalizedText(_nameRoomText.get(), title);
    // Both start at zero so that they can pop up, and OutBack carries them a little past full size
    // before they settle. The title starts 0.2 seconds later and is done after about 0.53.
    _holder->setLocalScale({0, 0, 1});
    engine::glide::scale(*_holder, 1, seconds).ease(engine::Ease::OutBack);
    _nameRoomText->node().setLocalScale({0, 0, 1});
    engine::glide::scale(_nameRoomText->node(), 1, seconds).delay(untilTitle).ease(engine::Ease::OutBack);
}

ENGINE_DESCRIBE(SeasonalOptionsScreenPopup) {
    FIELD(_button1);
    FIELD(_button2);
    FIELD(_farmsTransitionData);
}

void SeasonalOptionsScreenPopup::OnShowing(const SeasonalOptionsScreenPopupInData* data,
                                           engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    const auto* content = AM::Scene<Vistas::ContentController>();
    const auto* rooms = AM::Find<ISeasonalRoomsFeature>();
    const SeasonalRoom* room = rooms ? rooms->ActiveSeasonalRoom() : nullptr;
    const auto nameOf = [&](const std::string& farm) {
        // Falls back to the farm's id when the content controller, its farms or the entry is
        // missing, so a title never lacks its default text.
        const auto* known = content && content->Farms() ? content->Farms()->Find(farm) : nullptr;
        return Localized(farm, known ? known->_farmName : farm);
    };
    // Hidden first, since an earlier showing may have left it on; ShowView turns it on again if
    // there is a room to offer.
    _button1->node().setActive(false);
    if (room && room->IsActive() && !AM::Get<Player>().DidFarmMarkedCompleted(room->FarmId)) {
        _button1->SetupSeasonal(
            *room, engine::formatShown(Localized("seasonal.options_screen.seasonal_title", "Season: {0}"),
                                       {nameOf(room->FarmId)}));
        // Keeps a copy of the id, so the click doesn't depend on the room's record.
        _button1->Chosen.subscribe(whileShowing(), [this, farm = room->FarmId] {
            Hide(false);
            Vistas::VistasSwitchController::GoToSeasonalRoom(farm);
        });
    }
    const std::string farm = AM::Get<Player>().CurrentFarm();
    const auto pictures = _farmsTransitionData->GetFarmTransitionIcons();
    const auto picture = pictures.find(farm);
    _button2->SetupCurrentFarm(
        picture == pictures.end() ? nullptr : picture->second,
        engine::formatShown(Localized("seasonal.options_screen.farm_title", "Continue building {0}"),
                            {nameOf(farm)}));
    // The callback is copied out of data, which the click then no longer needs. Without data or a
    // callback the button just closes the popup.
    _button2->Chosen.subscribe(whileShowing(), [this, goOn = data ? data->FarmOptionSelected : nullptr] {
        Hide(false);
        if (goOn) goOn();
    });
}

}  // namespace Kestrova::Tillwick::Presentation
