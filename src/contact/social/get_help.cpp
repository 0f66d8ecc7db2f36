/*
 * Takes a picture of the screen when help is asked for, shows it in a popup and hands it to the
 * sharing service as an image file. The button passes the bitmap in the popup's data; the popup
 * draws it, and on a press writes it out as PNG on the pool before it shares the file.
 */
#include "contact/social/get_help.h"

#include "cloud/api/account.h"
#include "engine/base/async.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/draw/screen.h"
#include "engine/files/files.h"
#include "engine/files/paths.h"
#include "host/api/am.h"
#include "ui/api/localization.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(GetHelpButtonUI) {
    FIELD(button);
}
ENGINE_DESCRIBE(GetHelpPopup) {
    FIELD(screenshotImage);
    FIELD(helpButton);
}

void GetHelpButtonUI::created() {
    // The list in which it stands folds away first, and leaves the board free for the picture.
    constexpr double untilFolded = 0.4;
    button->onClick.subscribe(life(), [this] {
        delayedCall(untilFolded, [] {
            // The picture is taken here, after the wait, and before the popup that would cover the
            // board is shown.
            AM::Get<Marrowtap::IPopupManager>().Show(
                PopupID::get_help,
                GetHelpPopupData{std::make_shared<const engine::Bitmap>(engine::Screen::current().picture())},
                {.Name = "get_help",
                 .TriggerPlace = "HelpButton::ScreenshotTaken",
                 .Trigger = "icon_clicked"});
        });
    });
}

void GetHelpPopup::created() {
    APopup::created();
    helpButton->onClick.subscribe(life(), [this] { OnShare(this).forget(); });
}

void GetHelpPopup::OnShowing(const GetHelpPopupData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    helpButton->setInteractable(true);
    if (data && data->Screenshot)
        screenshotImage->setSprite(engine::Sprite::create(engine::Texture::create(*data->Screenshot)));
}

engine::Task<void> GetHelpPopup::OnShare(engine::Ref<GetHelpPopup> self) {
    auto* sharing = AM::Find<IShareApi>();
    const auto* data = self->Data();
    // These checks come before the button is disabled, so leaving here can't strand it disabled.
    if (!sharing || !data || !data->Screenshot) co_return;
    self->helpButton->setInteractable(false);
    try {
        const std::string file = engine::files::join(engine::Paths::current().persistent, "Shared/Image.png");
        // The lambda holds its own shared pointer to the bitmap, so the pixels outlive the popup's
        // data while the pool encodes them.
        co_await engine::runOnPool([file, picture = data->Screenshot] {
            engine::files::makeFolder(engine::files::folderOf(file));
            engine::files::replace(file, picture->toPng());
        });
        constexpr double patience = 30;
        engine::CancelSource timeout;
        // The clock starts once the file is written, so slow encoding doesn't eat into the 30
        // seconds.
        timeout.cancelAfter(engine::TimeSpan::fromSeconds(patience));
        co_await sharing->ShareAsync(
            {},
            Localized("get_help.share_text",
                      "Can you see a word that I don't? Come and play Tillwick with me!"),
            file, timeout.token());
    } catch (...) {
        const engine::Error error = engine::Error::current();
        // Running out of time counts as a cancellation and isn't logged.
        if (!error.isCancelled()) engine::logException(error, "GetHelpPopup");
    }
    // The popup may have gone during the waits, hence the check before it is touched.
    if (self) self->helpButton->setInteractable(true);
}

}  // namespace Kestrova::Tillwick
