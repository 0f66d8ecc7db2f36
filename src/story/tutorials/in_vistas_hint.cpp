/*
 * Shows a hand to early players who leave the farm untouched for a while. One routine does it all
 * from the moment the component is enabled: it counts the idle time, checks the player and the
 * screen, picks one of two hands, shows it until the hint is no longer relevant, and begins again.
 * Disabling hides both hands, whichever was up.
 */
#include "story/tutorials/in_vistas_hint.h"

#include <algorithm>

#include "engine/base/type_builder.h"
#include "engine/input/input.h"
#include "engine/scene/links.h"
#include "features/api/config_accessors.h"
#include "host/api/am.h"
#include "player/api/player.h"
#include "story/api/tutorials.h"
#include "ui/api/popups.h"
#include "vistas/farm/vistas_switch_controller.h"

namespace Kestrova::TillwickShared::UI::Vistas {

using Kestrova::Vistas::TasksUtility;
using Tillwick::AM;
using Tillwick::IsStoryTold;
using Tillwick::Player;

ENGINE_DESCRIBE(HandAnimations) {
    FIELD(ShowEffect);
    FIELD(HideEffect);
}

void HandAnimations::Show() {
    // The flag lets an effect play only on a change, so a repeated Show is silent. Hide works the
    // same way, which is why disabled() can call it on both hands without asking which one is
    // shown.
    if (!std::exchange(_enabled, true) && ShowEffect) ShowEffect->Play();
}

void HandAnimations::Hide() {
    if (std::exchange(_enabled, false) && HideEffect) HideEffect->Play();
}

ENGINE_DESCRIBE(InVistasHint) {
    FIELD(timerToShowHint);
    FIELD(PlayHand);
    FIELD(TaskHand);
}

void InVistasHint::enabled() {
    startRoutine(WaitAndShow());
}

void InVistasHint::disabled() {
    PlayHand.Hide();
    TaskHand.Hide();
}

// Asked again each time: the farm stands there from before the first level on.
bool InVistasHint::IsForPlayer() {
    const auto* player = AM::Find<Player>();
    const auto* configuration = AM::Find<IConfiguration>();
    constexpr int defaultMaxLevel = 10;
    const int maxLevel =
        configuration ? configuration->GetInt("in_vistas_hint_max_level", defaultMaxLevel) : defaultMaxLevel;
    // With the limit of 10, a last level won of 1 to 9 gets the hint, while 0 and 10 don't.
    // Without a player there is no hint.
    return player && player->LastLevelWon() > 0 && player->LastLevelWon() < maxLevel;
}

bool InVistasHint::IsTutorialRelevant() {
    const auto* popups = AM::Find<Marrowtap::IPopupManager>();
    const auto* guide = AM::Scene<Tillwick::IInGameTutorialController>();
    // Asked before the hand is shown and again while it is up, so a touch, a story, a popup or a
    // tutorial also takes it away. A popup manager or guide that isn't there counts as nothing in
    // the way.
    return engine::Input::current().touches().empty() && !IsStoryTold() &&
           !(popups && popups->HasActivePopups()) && !(guide && guide->IsTutorialActive());
}

engine::Routine InVistasHint::WaitAndShow() {
    const auto canPayTask = [] {
        auto* farm = Kestrova::Vistas::VistasSwitchController::ActiveFarm();
        const auto& player = AM::Get<Player>();
        constexpr int all = 10;
        // One task that the shovels cover is enough. Without an active farm the answer is no, and
        // the hand for playing is used.
        return farm && std::ranges::any_of(
                           player.GetAvailableTaskStatuses(all, farm->FarmType()), [&](const auto& status) {
                               const auto* task = farm->TaskGroupsC().GetTask(status->group, status->task);
                               return task && TasksUtility::ShovelCost(task) <= player.Shovels();
                           });
    };
    while (true) {
        for (float idle = 0; idle < timerToShowHint;) {
            co_await engine::waitFrame();
            // A touch starts the count anew: with a limit of 10, touching after 9 seconds means
            // waiting the full 10 again.
            idle = engine::Input::current().touches().empty()
                       ? idle + engine::Session::current().clock().deltaTime()
                       : 0;
        }
        // A failed check goes back to the whole wait, so the next one comes only after another
        // idle time.
        if (!IsForPlayer() || !IsTutorialRelevant()) continue;
        HandAnimations& hand = canPayTask() ? TaskHand : PlayHand;
        hand.Show();
        co_await engine::waitUntil([] { return !IsTutorialRelevant(); });
        hand.Hide();
    }
}

}  // namespace Kestrova::TillwickShared::UI::Vistas
