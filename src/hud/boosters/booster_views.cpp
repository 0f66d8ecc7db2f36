/*
 * Holds small views around boosters that don't call each other, apart from the grid, which fills
 * its badges. One fades a hint letter over its cell and removes itself, one shows how long a timed
 * item lasts, and one turns touches into an event for the whole session. The grid takes a bundle,
 * shows the boosters it has badges for and hands back the rest.
 */
#include "hud/boosters/booster_views.h"

#include <algorithm>

#include "engine/assets/assets.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/scene/node.h"
#include "engine/tween/glide.h"
#include "features/api/app_tools.h"
#include "host/api/am.h"
#include "player/api/player.h"
#include "ui/api/timer_texts.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(WordHintAnimation) {
    FIELD(_text);
    FIELD(_color);
    FIELD(_delay);
    FIELD(_duration);
}

// Two loops of a yoyo make one fade in and one fade out, after which the node is destroyed.
void WordHintAnimation::SetupValuesAndPlay(const std::string& letter, int index) {
    _tween.kill();
    _text->setText(letter);
    _text->setColor(_color);
    // Until here _delay is the step between letters, and from here the whole wait of this one.
    // With a step of 0.1, index 3 waits 0.3 and index 0 starts at once.
    _delay *= static_cast<float>(index);
    _tween = engine::glide::fade(*_text, 1, _duration)
                 .ease(engine::Ease::Linear)
                 .loops(2, engine::LoopType::Yoyo)
                 .delay(_delay);
    _tween.onComplete([self = engine::Ref(this)] {
        if (self) self->node().destroy();
    });
}

}  // namespace Kestrova::Tillwick

ENGINE_DESCRIBE(BoosterItemTimer) {
    FIELD(timeText);
    FIELD(timerFrame);
    OPTIONAL(timerBack);
    FIELD(blue);
    FIELD(green);
}

// The old countdown stops first, so that two never write the same text. On an inactive object none
// is started.
void BoosterItemTimer::SetTimer(engine::DateTime end) {
    stopRoutine(_countdown);
    if (isActive()) _countdown = startRoutine(CountDown(end));
}

// Each turn measures against the clock anew, so late wake-ups don't add up. The rest is cut to
// whole seconds: 12.7 shows as 12. An end that has already passed hides the frame without a wait.
engine::Routine BoosterItemTimer::CountDown(engine::DateTime end) {
    for (;;) {
        const engine::TimeSpan left = end - engine::utcNow();
        if (left <= engine::TimeSpan()) break;
        const std::int64_t second = engine::TimeSpan::ticksPerSecond;
        timeText->setText(
            Kestrova::AppTools::GetLocalizedTimerString(engine::TimeSpan(left.ticks() / second * second)));
        co_await engine::waitSeconds(1);
    }
    ShowTimer(false);
}

// No time left and more than 365 days both count as having no end, and the frame is hidden.
void BoosterItemTimer::SetupTimer(Kestrova::SkuId sku) {
    const auto& inventory = Kestrova::Tillwick::AM::Get<Kestrova::Tillwick::Player>().UserInventory();
    const engine::TimeSpan left = inventory.GetSkuTimer(sku);
    const bool hasEnd = left > engine::TimeSpan() && left <= engine::TimeSpan::fromDays(365);
    ShowTimer(hasEnd);
    if (hasEnd) SetTimer(engine::utcNow() + left);
}

// Shows a fixed length of time and starts no countdown.
void BoosterItemTimer::SetupTimer(double seconds) {
    ShowTimer(true);
    timeText->setText(Kestrova::AppTools::GetLocalizedTimerString(engine::TimeSpan::fromSeconds(seconds)));
}

void BoosterItemTimer::ShowTimer(bool state) {
    // Does nothing if the state is unchanged. As _state starts false, a first call with false
    // leaves the frame as the scene has it.
    if (std::exchange(_state, state) == state) return;
    if (timerBack) timerBack->setSprite(state ? green : blue);
    timerFrame->setActive(state);
}

namespace {
struct BlockerEvents {
    engine::Event<> clicked;
};
}  // namespace

ENGINE_DESCRIBE(PreGameBoosterBlockerImage) {
    OPTIONAL(button);
}

// The event lives in the session, so all blockers share it and a listener needs none of them at
// hand.
engine::Event<>& PreGameBoosterBlockerImage::BlockerClicked() {
    return engine::Session::current().get<BlockerEvents>().clicked;
}

void PreGameBoosterBlockerImage::created() {
    if (button) button->onClick.subscribe(life(), [] { BlockerClicked().raise(); });
}

ENGINE_DESCRIBE(UIBadgeBoosterItemGridView) {
    FIELD(_itemsList);
    FIELD(_skuAssetData_SO);
}

// With three badges, a bundle of four boosters and some coins shows the first three; the fourth
// and the coins are returned. Without any booster the whole grid is switched off.
Kestrova::SkuBundle UIBadgeBoosterItemGridView::ShowBoostersOf(const Kestrova::SkuBundle& bundle) {
    Kestrova::SkuBundle rest;
    std::size_t shown = 0;
    for (const Kestrova::SkuItem item : bundle) {
        if (!Kestrova::IsBooster(item.Sku) || shown == _itemsList.size()) {
            rest.Add(item.Sku, item.Amount);
            continue;
        }
        const engine::Sprite* picture = _skuAssetData_SO->GetSprite(item.Sku);
        _itemsList[shown++]->get<UIBadgeBoosterItemView>()->SetData(
            "x" + std::to_string(item.Amount),
            engine::AssetPtr<engine::Texture>(picture ? picture->texture() : nullptr), false);
    }
    SetItemCount(static_cast<int>(shown));
    node().setActive(shown > 0);
    return rest;
}

// Turns on the first `count` badges and the others off; a count beyond the list turns on all of
// them.
void UIBadgeBoosterItemGridView::SetItemCount(int count) {
    for (std::size_t i = 0; i < _itemsList.size(); ++i) {
        if (_itemsList[i]) _itemsList[i]->setActive(static_cast<int>(i) < count);
    }
}

ENGINE_DESCRIBE(UIBadgeBoosterItemView) {
    FIELD(_descriptionText);
    FIELD(_iconImage);
}

void UIBadgeBoosterItemView::SetData(const std::string& text, engine::AssetPtr<engine::Texture> texture,
                                     bool showWithoutTexture) {
    _descriptionText->setText(text);
    // Without a texture the icon is hidden, unless the caller wants it shown with the one it
    // already has.
    _iconImage->node().setActive(texture || showWithoutTexture);
    if (texture) _iconImage->setTexture(std::move(texture));
}
