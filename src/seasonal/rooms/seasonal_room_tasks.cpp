/*
 * Shows a seasonal room's next task, both as a button over the farm and in a popup. The view holds
 * the widgets and raises one click event; the controller passes calls on to it and keeps it
 * visible just while the game is in a seasonal room. The popup uses the same kind of view, fills
 * it from the data it is given and switches the HUD's task icons off until it hides.
 */
#include "seasonal/rooms/seasonal_room_tasks.h"

#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "engine/tween/glide.h"
#include "features/api/config_accessors.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "player/api/player.h"
#include "ui/api/localized_text.h"
#include "vistas/farm/vistas_switch_controller.h"
#include "vistas/ui/vistas_hud.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(SeasonalRoomTaskButtonView) {
    FIELD(_parent);
    FIELD(_taskButton);
    FIELD(_progressText);
    FIELD(_progressBar);
    OPTIONAL(_mainBGLoader);
    OPTIONAL(_taskOverlayLoader);
    OPTIONAL(_taskFrameLoader);
}

void SeasonalRoomTaskButtonView::created() {
    _taskButton->onClick.subscribe(life(), [this] { TaskShovelsButtonClick.raise(); });
    AssignImages();
}

void SeasonalRoomTaskButtonView::UpdateProgress(Primitives::IntProgress progress) {
    _progressText->setText(progress.ToString());
    _progressBar->setValue(progress.Normalized());
}

void SeasonalRoomTaskButtonView::SetParentActive(bool isActive) {
    // Callers may repeat the same state freely: the node is touched only when it changes.
    if (_parent->isSelfActive() != isActive) _parent->setActive(isActive);
}

void SeasonalRoomTaskButtonView::AssignImages() {
    const auto* configuration = AM::Find<IConfiguration>();
    if (!configuration) return;
    const auto assign = [](const engine::Ref<ImageLoader>& image, const std::optional<std::string>& url) {
        // Each loader is optional in the layout and each address in the configuration, so either
        // may be missing without affecting the other pictures.
        if (image && url && !url->empty()) image->SetImageUrl(*url);
    };
    assign(_mainBGLoader, GetLobbyTasksBackgroundUrl(*configuration));
    assign(_taskOverlayLoader, GetLobbyTasksOverlayUrl(*configuration));
    assign(_taskFrameLoader, GetLobbyTaskFrameUrl(*configuration));
}

ENGINE_DESCRIBE(SeasonalRoomTaskButtonController) {
    FIELD(_view);
}

void SeasonalRoomTaskButtonController::created() {
    AM::Register<SeasonalRoomTaskButtonController>(*this);
}

// The game mode is polled, so no one has to report a change of it. Without a game manager the view
// counts as outside a room and is hidden. This governs the view's own node, while SetParentActive
// governs _parent.
void SeasonalRoomTaskButtonController::update() {
    const auto* game = AM::Find<IGameManager>();
    const bool isInRoom = game && game->CurrentGameMode() == GameMode::SeasonRoom;
    if (_view->node().isSelfActive() != isInRoom) _view->node().setActive(isInRoom);
}

ENGINE_DESCRIBE(SeasonalRoomTaskPopup) {
    FIELD(_taskButtonView);
    FIELD(_playButton);
    FIELD(_playButtonText);
}

void SeasonalRoomTaskPopup::OnShowing(const SeasonalRoomTaskPopupInData* data,
                                      engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    // Bound to this showing, not to the popup's life; otherwise a popup shown twice would start
    // the game twice on one press.
    _playButton->onClick.subscribe(whileShowing(),
                                   [] { AM::Scene<Vistas::VistasSwitchController>()->PlayGame(); });
    SetLocalizedText(_playButtonText.get(), engine::formatShown(Localized("play_level.level", "Level {0}"),
                                                                {AM::Get<Player>().NextLevelIndex()}));
    // Without data the popup still opens, with the play button working and the task button left
    // without progress or action.
    if (data) {
        _taskButtonView->UpdateProgress(data->Progress);
        // The action is copied into the handler, so it doesn't depend on the data staying alive.
        // The popup begins to hide before the action runs, which lets the action open something
        // else.
        _taskButtonView->TaskShovelsButtonClick.subscribe(whileShowing(), [this, run = data->Action] {
            Hide(false);
            if (run) run();
        });
    }
    if (auto* hud = AM::Scene<Vistas::UIVistasHUD>()) hud->SetTaskTabLobbyIconsState(false);
    const auto appear = [](engine::Node& node, float seconds, float delay) {
        // Starting at zero size matters because of the delays: the nodes would otherwise be
        // visible at full size until their turn. The play button, for example, waits 0.3 seconds
        // and is done at 0.8, and the task button at 0.9.
        node.setLocalScale({0, 0, 1});
        engine::glide::scale(node, 1, seconds).delay(delay).ease(engine::Ease::OutBack);
    };
    appear(_playButton->node(), 0.5f, 0.3f);
    appear(_taskButtonView->node(), 0.5f, 0.4f);
    if (_closeButton) appear(_closeButton->node(), 0.4f, 0.3f);
}

void SeasonalRoomTaskPopup::OnHiding() {
    GenericPopup::OnHiding();
    // The counterpart of the call in OnShowing; without it the icons would stay switched off.
    if (auto* hud = AM::Scene<Vistas::UIVistasHUD>()) hud->SetTaskTabLobbyIconsState(true);
}

}  // namespace Kestrova::Tillwick::Presentation
