/*
 * Holds two tutorials for a level that do their work in step 0. One points at a button and waits
 * for its press; the other makes sure the player has a booster and leaves the teaching to the
 * level's booster lesson. Both end at a later step, or at once when what they need isn't there.
 * Their subscriptions last until CleanUp, which drops them before the base class cleans up.
 */
#include "story/tutorials/level_tutorials.h"

#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "gifts/welcome/welcome_features.h"
#include "host/api/am.h"
#include "hud/boosters/hint_controller.h"
#include "hud/boosters/ui_hint_layout.h"
#include "level/word_game.h"
#include "player/api/player.h"
#include "rewards/api/level_features.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(ButtonTutorialStrategy) {
    OPTIONAL(_button);
    FIELD(_textId);
}

void ButtonTutorialStrategy::NextStep(int step) {
    if (step > 0 || !IsPossible()) return EndTutorial();
    PointAt(_button->node(), _textId);
    // The press runs step 1, which ends the tutorial through the check above.
    _pressed = _button->onClick.subscribe([this] { TutorialActionDone(); });
}

void ButtonTutorialStrategy::CleanUp() {
    _pressed = {};
    AWordTutorialStrategy::CleanUp();
}

// Boosters ----------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(BoosterTutorialStrategy) {
    FIELD(_hintType);
}

TillwickShared::UI::UIHint* BoosterTutorialStrategy::Booster() const {
    // The level, its hint controller or the bar may each be missing; the result is then null, and
    // IsPossible says no.
    const auto* hub = Level() ? Level()->Find<Crossloom::HintController>() : nullptr;
    const auto* bar = hub ? hub->HintLayout() : nullptr;
    if (!bar) return nullptr;
    for (const auto& hint : bar->Hints()) {
        if (hint && hint->HintType() == _hintType) return hint.get();
    }
    return nullptr;
}

BoostersTutorialController* BoosterTutorialStrategy::Lesson() const {
    return Level() ? Level()->Find<BoostersTutorialController>() : nullptr;
}

bool BoosterTutorialStrategy::IsPossible() const {
    const auto* hint = Booster();
    if (!hint || !hint->isActive() || !Lesson()) return false;
    const auto* boosters = AM::Find<IInGameBoostersFeature>();
    const auto booster = boosters ? boosters->TryGetActiveBooster(_hintType) : std::nullopt;
    // A booster that the feature itself marks for a tutorial is left to it. One that the feature
    // doesn't know as active, or doesn't mark, is taught here.
    return !booster || !booster->isTutorialRequired;
}

void BoosterTutorialStrategy::GiveBooster() const {
    constexpr int usual = 2;
    auto& inventory = AM::Get<Player>().UserInventory();
    // Whoever has one already gets nothing. Otherwise the amount is that of the welcome bonus, or
    // 2 when the bonus has none of this kind or there is no such feature.
    if (inventory.GetSkuAmount(_hintType) >= 1) return;
    const auto* welcome = AM::Find<WelcomeBonusFeature>();
    const auto amount = welcome ? welcome->Bonus().GetSkuAmount(_hintType) : 0;
    inventory.Add({_hintType, amount > 0 ? amount : usual}, {"WelcomeBonus", "WelcomeBonus"});
}

void BoosterTutorialStrategy::NextStep(int step) {
    if (step > 0 || !IsPossible()) return EndTutorial();
    GiveBooster();
    // Subscribed before the lesson is shown, so that an end during that call is noticed too.
    _ended = Lesson()->Ended.subscribe([this] { EndTutorial(); });
    Lesson()->ShowBoosterTutorial(*Booster());
}

void BoosterTutorialStrategy::CleanUp() {
    // Dropped before Finish, so that an end raised by it doesn't come back into EndTutorial.
    _ended = {};
    // When the screen goes, he hasn't learned it yet.
    if (auto* lesson = Lesson(); lesson && isActive()) lesson->Finish();
    AWordTutorialStrategy::CleanUp();
}

}  // namespace Kestrova::Tillwick
