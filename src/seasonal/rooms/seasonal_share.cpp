/*
 * Lets the player share a picture of a seasonal room. A press on the share button takes a picture
 * of the world around the camera and hands it to a popup, which fades it in like a photo. When the
 * fade is done the popup captures the whole screen, and that second picture is what gets written
 * to a file and shared. Both presses are reported as events before anything can stop them.
 */
#include "seasonal/rooms/seasonal_share.h"

#include "cloud/api/account.h"
#include "core/api/analytics_event.h"
#include "engine/base/async.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/draw/camera.h"
#include "engine/draw/screen.h"
#include "engine/draw/world_picture.h"
#include "engine/files/files.h"
#include "engine/files/paths.h"
#include "engine/tween/glide.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "player/api/player.h"
#include "ui/api/audio.h"
#include "ui/api/popup_id.h"
#include "vistas/api/vistas_switch_controller.h"

namespace Kestrova::Tillwick::Presentation {

namespace {

// Outside a seasonal farm there is no room, and the event is still sent, with is_completed as 0.
void SendShareEvent(const char* name) {
    const auto* farms = AM::Scene<IVistasSwitchController>();
    const auto room = farms ? farms->SeasonalRoomFarmType() : std::nullopt;
    Event(name)
        .AddParameter("source", "seasonal_room")
        .AddParameter("seasonal_name", room)
        .AddParameter("is_completed", room && AM::Get<Player>().DidFarmMarkedCompleted(*room) ? 1 : 0)
        .Send();
}

}  // namespace

ENGINE_DESCRIBE(SeasonalShareButtonController) {
    FIELD(_seasonRoomShareButton);
}

void SeasonalShareButtonController::created() {
    _seasonRoomShareButton->onClick.subscribe(life(), [] { OnClickShareButton(); });
}

void SeasonalShareButtonController::OnClickShareButton() {
    SendShareEvent("share_icon_clicked");
    const auto* camera = engine::Camera::main();
    if (!camera) return;
    // What the player looks at, without what lies over it.
    constexpr engine::Vec2 pixels{760, 900};
    // The visible height is twice halfHeight, so 1.6 of it covers 80 percent. The width follows
    // from the proportions of the picture, which keeps it undistorted: with a halfHeight of 5, the
    // area is 8 high and about 6.76 wide.
    const float height = camera->halfHeight() * 1.6f, width = height * pixels.x / pixels.y;
    const engine::Vec2 middle = camera->node().position().xy();
    AM::Get<Marrowtap::IPopupManager>().Show(
        Marrowtap::PopupID::share_seasonal,
        ShareSeasonalPopupData{
            engine::pictureOfWorld({middle.x - width / 2, middle.y - height / 2, width, height}, pixels)},
        {.Name = "share_seasonal",
         .TriggerPlace = "SeasonalShare::TakeScreenshot",
         .Trigger = "icon_clicked"});
}

ENGINE_DESCRIBE(ShareSeasonalPopup) {
    FIELD(_screenshotImage);
    FIELD(_photo);
    FIELD(_shareButton);
    FIELD(_buttonsHandler);
    FIELD(_delayPhotoAppears);
    FIELD(_durationPhotoAppears);
}

void ShareSeasonalPopup::OnShowing(const ShareSeasonalPopupData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    // The buttons wait until the picture to share exists, which is when the fade completes.
    _buttonsHandler->setActive(false);
    _photo->setAlpha(0);
    Sound::Play(Sound::AudioIndex::polaroid);
    _shareButton->onClick.subscribe(whileShowing(), [this] { OnShare(this).forget(); });
    if (!data || !data->Screenshot) return;
    _screenshotImage->setSprite(engine::Sprite::create(data->Screenshot));
    _photoProcessTween = engine::glide::fade(*_photo, 1, _durationPhotoAppears).delay(_delayPhotoAppears);
    _photoProcessTween.onComplete([this] {
        // The screen is captured before the buttons are activated, so that they don't appear in
        // the shared picture.
        _shareTexture = std::make_shared<const engine::Bitmap>(engine::Screen::current().picture());
        _buttonsHandler->setActive(true);
    });
}

void ShareSeasonalPopup::OnHiding() {
    // The fade is stopped first, since its completion would store a new picture and show the
    // buttons in a popup that is closing.
    _photoProcessTween.kill();
    _shareTexture = nullptr;
    GenericPopup::OnHiding();
}

// A coroutine that may outlast the popup, so it takes a Ref instead of using this, and after the
// first wait it touches self again just once, behind a check.
engine::Task<void> ShareSeasonalPopup::OnShare(engine::Ref<ShareSeasonalPopup> self) {
    SendShareEvent("share_cta_clicked");
    auto* sharing = AM::Find<IShareApi>();
    if (!sharing || !self->_shareTexture) co_return;
    // Blocks a second press, which would write the same file while the first share is still under
    // way.
    self->_shareButton->setInteractable(false);
    try {
        const std::string file = engine::files::join(engine::Paths::current().persistent, "Shared/Image.png");
        // Encoding and writing are slow, so they run on the pool. The path and the shared pointer
        // are captured by value: the bitmap stays alive even if OnHiding clears _shareTexture
        // meanwhile.
        co_await engine::runOnPool([file, picture = self->_shareTexture] {
            engine::files::makeFolder(engine::files::folderOf(file));
            engine::files::replace(file, picture->toPng());
        });
        constexpr double patience = 30;
        engine::CancelSource timeout;
        // Asks the share to cancel after 30 seconds, so that the button doesn't stay disabled for
        // good if no answer comes.
        timeout.cancelAfter(engine::TimeSpan::fromSeconds(patience));
        co_await sharing->ShareAsync({}, {}, file, timeout.token());
    } catch (...) {
        const engine::Error error = engine::Error::current();
        // A cancellation, such as that of the timeout, is an expected end and isn't logged.
        if (!error.isCancelled()) engine::logException(error, "ShareSeasonalPopup");
    }
    // Reached after success and failure alike; the popup may be gone by now.
    if (self) self->_shareButton->setInteractable(true);
}

}  // namespace Kestrova::Tillwick::Presentation
