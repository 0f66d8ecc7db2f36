/*
 * Fades a cloth over the screen and away again while the scene behind it changes. `_isClosed`
 * holds the latest wish, not what is seen: Close and Open set it at once, and the coroutines read
 * it again after each wait and give up when it has turned.
 */
#include "app/curtain.h"

#include "engine/base/async.h"
#include "engine/base/type_builder.h"
#include "engine/draw/screen.h"
#include "engine/tween/glide.h"
#include "engine/ui/canvas.h"
#include "engine/ui/canvas_group.h"
#include "host/api/am.h"
#include "ui/api/popup_id.h"
#include "ui/api/popups.h"

namespace Kestrova {

ENGINE_DESCRIBE(Curtain) {}

namespace {

// Where the player sees the background change, that covers the way already.
bool IsCovered() {
    const auto* popups = Tillwick::AM::Find<Marrowtap::IPopupManager>();
    return popups && popups->HasActivePopup(Marrowtap::PopupID::switch_backgrounds_popup);
}

}  // namespace

engine::Task<void> Curtain::Cover(engine::Ref<Curtain> self) {
    constexpr float seconds = 0.15f;
    auto& cloth = *self->node().get<engine::CanvasGroup>();
    // A second call during the fade doesn't end here, but waits for full cover as well.
    if (self->_isClosed && cloth.alpha() == 1) co_return;
    self->_isClosed = true;
    const bool isCovered = IsCovered();
    self->node().get<engine::Canvas>()->setSortingLayer(isCovered ? "Popups" : "OverAll");
    co_await engine::Screen::current().untilReady(&self->node());
    if (!self || !self->_isClosed) co_return;
    self->_fade.kill();
    if (!isCovered) {
        self->_fade = engine::glide::fade(cloth, 1, seconds);
        co_await engine::delay(engine::TimeSpan::fromSeconds(seconds));
        if (!self || !self->_isClosed) co_return;
        // The delay and the tween needn't end in the same frame, so the tween is stopped before
        // full cover is set.
        self->_fade.kill();
    }
    cloth.setAlpha(1);
}

void Curtain::Open() {
    if (std::exchange(_isClosed, false)) Uncover(this).forget();
}

engine::Task<void> Curtain::Uncover(engine::Ref<Curtain> self) {
    co_await engine::Screen::current().untilHiddenIsReady();
    // It may have been closed again.
    if (!self || self->_isClosed) co_return;
    self->_fade.kill();
    // Under the popup the cloth goes at once, as a fade wouldn't be seen.
    self->_fade = engine::glide::fade(*self->node().get<engine::CanvasGroup>(), 0, IsCovered() ? 0 : 0.25f);
}

}  // namespace Kestrova
