/*
 * Covers the display while the game loads, with a slider, a tip and fades at both ends. On
 * creation it registers itself, reads the tips and fits its picture; its start loads the next
 * scene. Show and Hide then steer it through two flags, one for waiting to appear and one for
 * fading away. The coroutines behind them check their flag again after each wait, because the
 * opposite call may have come meanwhile.
 */
#include "app/loading_screen.h"

#include <algorithm>

#include "core/api/analytics_event.h"
#include "core/api/device_utilities.h"
#include "engine/assets/assets.h"
#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/base/record.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/draw/image.h"
#include "engine/draw/screen.h"
#include "engine/draw/text.h"
#include "engine/scene/rect_transform.h"
#include "engine/scene/scene.h"
#include "engine/tween/glide.h"
#include "engine/tween/smooth.h"
#include "engine/ui/canvas_group.h"
#include "engine/ui/slider.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "player/api/player2.h"
#include "ui/api/localization_feature.h"

namespace Kestrova::TillwickShared::UI {

using Tillwick::AM;
using Tillwick::Event;

ENGINE_DESCRIBE(LoadingTooltips::Language) {
    FIELD(LanguageCode);
    FIELD(Txt);
    FIELD(BadTxt);
}
ENGINE_DESCRIBE(LoadingTooltips) {
    FIELD(Tips);
}

// Compares codes exactly and takes the first match. The pointer leads into Tips, so it holds only
// until that list changes.
const LoadingTooltips::Language* LoadingTooltips::Find(const std::string& languageCode) const {
    const auto found = std::ranges::find(Tips, languageCode, &Language::LanguageCode);
    return found == Tips.end() ? nullptr : &*found;
}

ENGINE_DESCRIBE(LoadingScreen) {
    FIELD(_nextScene);
    FIELD(_loadingScreenDelay);
    FIELD(_changeTextDelay);
    FIELD(_fadeInEffect);
    FIELD(_fadeOutEffect);
    FIELD(_dusk);
    FIELD(_picture);
    FIELD(_loadingSlider);
    FIELD(_loadingText);
    FIELD(_loadingTipsJson);
}

void LoadingScreen::created() {
    AM::Register<Tillwick::ILoadingScreen>(*this);
    // The screen has to outlast the scene it was made in, since started loads another one.
    engine::Scene::current().keep(node());
    // Without tips the list stays empty, and ShowTip then leaves the text as it is.
    engine::guarded("Loading tips", [this] {
        const auto tips = engine::Assets::current().find<engine::TextAsset>(_loadingTipsJson);
        if (tips) _loadingTooltips = engine::fromJson<LoadingTooltips>(tips->text());
    });
    _changeTextTimer = _changeTextDelay;
    ShowTip();
    CoverTheScreen();
    // A worker reads it until the program's first picture is drawn.
    const auto* cover = _picture->node().get<engine::Image>();
    if (cover && cover->sprite()) cover->sprite()->texture()->prepare(0);
}

// The name is emptied as it is used, so the scene can't be loaded a second time from here.
void LoadingScreen::started() {
    // At the next frame's start, so that this one is on the screen before.
    if (!_nextScene.empty()) engine::Scene::current().load(std::exchange(_nextScene, {}));
}

// On a screen that is still active it only takes back a fade; the progress, the timers and the
// kind of progress stay as they were, and the argument is ignored.
void LoadingScreen::Show(bool simulates) {
    // A pending end of Hide would otherwise switch the node off after it has been shown again.
    _hiding.kill();
    // Clearing the flag also stops a Leave that is still waiting.
    const bool wasFading = std::exchange(_isFading, false);
    SetBlocksTouches(true);
    _dusk->setActive(true);
    if (node().isActive()) {
        // It goes on where it is.
        if (wasFading) _fadeInEffect->Interrupting();
        if (wasFading) _fadeOutEffect->Play();
        return;
    }
    _fakeIt = simulates;
    _slowConnectionEventSent = false;
    _timer = _sinceFakeUpdate = _targetProgress = _targetProgressVelocity = 0;
    _changeTextTimer = _changeTextDelay;
    _loadingSlider->setValue(0);
    node().setActive(true);
    Come(this).forget();
    ShowTip();
}

// Plays the effect only if the flag is still set after the wait: Hide clears it when it comes
// earlier.
engine::Task<void> LoadingScreen::Come(engine::Ref<LoadingScreen> self) {
    self->_isComing = true;
    co_await engine::Screen::current().untilReady(&self->node());
    if (self && std::exchange(self->_isComing, false)) self->_fadeOutEffect->Play();
}

void LoadingScreen::Hide() {
    if (!node().isActive() || _isFading) return;
    // The effect hasn't been played yet, so there is nothing to fade and the node goes off at
    // once.
    if (std::exchange(_isComing, false)) return node().setActive(false);
    _isFading = true;
    Leave(this).forget();
}

engine::Task<void> LoadingScreen::Leave(engine::Ref<LoadingScreen> self) {
    co_await engine::Screen::current().untilHiddenIsReady();
    // It may have been shown again.
    if (!self || !self->_isFading) co_return;
    self->SetBlocksTouches(false);
    self->_dusk->setActive(false);
    self->_fadeInEffect->Play();
    self->_hiding.kill();
    // The node stays active for _loadingScreenDelay seconds so that the effect can be seen, and
    // only then do the flag and the node go off together.
    self->_hiding = engine::glide::call(*self, self->_loadingScreenDelay, [self] {
        self->_isFading = false;
        self->node().setActive(false);
    });
}

// What shines through can be touched already.
void LoadingScreen::SetBlocksTouches(bool on) {
    if (auto* group = node().get<engine::CanvasGroup>()) group->setBlocksTouches(on);
}

bool LoadingScreen::IsShown() const {
    return node().isActive();
}

// The check for a slow connection runs only when the tip timer runs out, so the event comes at the
// first such moment after 95 seconds, not exactly then.
void LoadingScreen::update() {
    const float seconds = engine::Session::current().clock().deltaTime();
    _timer += seconds;
    CoverTheScreen();
    Advance(seconds);
    _changeTextTimer -= seconds;
    if (_changeTextTimer >= 0) return;
    _changeTextTimer = _changeTextDelay;
    constexpr float slow = 95;
    // The flag is touched only once the time is over, so the event goes out at most once for each
    // showing.
    if (_timer > slow && !std::exchange(_slowConnectionEventSent, true)) {
        Event("poor_connection").Send();
    }
}

// The last tenth is for the farm itself.
void LoadingScreen::Advance(float seconds) {
    // Real progress glides towards the larger of the target and the time's share: after 45 seconds
    // the latter is 45 / 90 = 0.5. Simulated progress jumps by 0.1 whenever more than 0.1 seconds
    // have gathered, so it is full after about nine jumps. Both stop at 0.9.
    constexpr float maxLoadingTime = 90, maxProgressValue = 0.9f, smoothTime = 1;
    float progress = _loadingSlider->value();
    if (!_fakeIt) {
        const float target = std::max(_targetProgress, _timer / maxLoadingTime);
        progress = engine::smoothDamp(progress, target, _targetProgressVelocity, smoothTime, seconds);
    } else if ((_sinceFakeUpdate += seconds) > 0.1f) {
        _sinceFakeUpdate = 0;
        progress += 0.1f;
    }
    _loadingSlider->setValue(std::clamp(progress, 0.0f, maxProgressValue));
}

// The language is the player's own, or the chosen one on a first run or without a player; if that
// is empty, the device's code decides.
void LoadingScreen::ShowTip() {
    const auto* player = AM::Find<Player2>();
    std::string language = player && !player->IsFirstRun() ? player->Language()
                                                           : Tillwick::LocalizationFeature::ChosenLanguage();
    if (language.empty()) language = LanguageUtility::GetIsoCode();
    const auto* tips = _loadingTooltips.Find(language);
    // Also keeps the random pick below from being asked for an index into an empty list.
    if (!tips || tips->Txt.empty()) return;
    const int index = engine::Random::common().range(0, static_cast<int>(tips->Txt.size()));
    _loadingText->setText(tips->Txt[static_cast<std::size_t>(index)]);
}

// Whatever the screen's shape is.
void LoadingScreen::CoverTheScreen() {
    const auto* screen = node().get<engine::RectTransform>();
    if (!screen) return;
    // The larger ratio wins, so no edge stays bare: a 1200 by 2000 screen and a 1000 by 1000
    // picture give max(1, 1.2, 2) = 2. The picture is never made smaller than its own size.
    const float scale =
        std::max({1.0f, screen->width() / _picture->width(), screen->height() / _picture->height()});
    // This runs each frame, so the scale is written only when it differs.
    if (_picture->node().localScale().x != scale) _picture->node().setLocalScale({scale, scale, 1});
}

}  // namespace Kestrova::TillwickShared::UI
