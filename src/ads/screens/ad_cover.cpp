/*
 * Runs the cover behind ads. Show either puts up the waiting sign or starts a countdown of 4
 * seconds, which update takes down until ShowTime swaps it for the skip button. The button asks
 * the composition root to dismiss the ad.
 */
#include "ads/screens/ad_cover.h"

#include <cmath>

#include "ads/framework/ad_composition_root.h"
#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "host/api/am.h"
#include "ui/api/localized_text.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(AdCover) {
    FIELD(_view);
    FIELD(_waiting);
    FIELD(_countdown);
    FIELD(_timeText);
    FIELD(_skipButton);
}

void AdCover::created() {
    AM::Register<AdCover>(*this);
    _skipButton->onClick.subscribe(life(), [] { AM::Get<Ads::AdCompositionRoot>().Dismiss(); });
}

void AdCover::Show(bool canSkip) {
    constexpr float seconds = 4;
    _view->setActive(true);
    _waiting->setActive(!canSkip);
    _countdown->setActive(false);
    _skipButton->node().setActive(false);
    // At 0 update has nothing to do, so a full-screen ad never gets a skip button.
    _left = canSkip ? seconds : 0;
    if (canSkip) ShowTime();
}

void AdCover::update() {
    if (_left <= 0) return;
    _left -= engine::Session::current().clock().deltaTime();
    ShowTime();
}

void AdCover::ShowTime() {
    _countdown->setActive(_left > 0);
    _skipButton->node().setActive(_left <= 0);
    // Rounded up, so 3.2 seconds left reads as 4 and the text doesn't reach 0 before the button
    // appears.
    SetLocalizedText(_timeText.get(),
                     engine::formatShown(Localized("ads.skip_in", "Skip in {0:N0}"), {std::ceil(_left)}));
}

}  // namespace Kestrova::Tillwick::Presentation
