/*
 * Shows the game's own banner while the ads feature wants it and changes its picture from time to
 * time. update asks once a second through SetViewState, which tells others by DefaultBannerMessage
 * when the answer changes, and calls ShowNext when a picture's time is up. ShowNext moves
 * `_index`, which the button uses to find the store address.
 */
#include "ads/screens/default_banner.h"

#include <utility>

#include "ads/policy/ads_feature_impl.h"
#include "core/api/messenger.h"
#include "data/api/configuration.h"
#include "engine/base/session.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "features/api/config_accessors.h"
#include "host/api/am.h"
#include "platform/services.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(DefaultBannerController) {
    FIELD(_view);
    FIELD(_pictures);
    OPTIONAL(_imageLoader);
    FIELD(_button);
}

// "{store address,picture address},{...}"
std::vector<DefaultBannerController::Transition> DefaultBannerController::ParseTransitions(std::string text) {
    std::vector<Transition> transitions;
    for (std::string_view item : engine::split(text, '}')) {
        // The comma is looked for after the brace, so the one between two entries isn't taken.
        // "{a,b},{c,d}" splits into "{a,b" and ",{c,d"; in the second the brace is at 1 and the
        // comma at 3, which gives c and d. Pieces lacking either are skipped.
        const std::size_t begin = item.find('{'), comma = item.find(',', begin == item.npos ? 0 : begin);
        if (begin == item.npos || comma == item.npos) continue;
        transitions.push_back(
            {std::string(item.substr(begin + 1, comma - begin - 1)), std::string(item.substr(comma + 1))});
    }
    return transitions;
}

void DefaultBannerController::created() {
    _button->onClick.subscribe(life(), [this] {
        // Before the first picture the index is -1, and the shipped pictures have no address, so a
        // press does nothing then.
        if (_index < 0 || _index >= static_cast<int>(_transitions.size())) return;
        const std::string& address = _transitions[static_cast<std::size_t>(_index)].StoreUrl;
        auto* desktop = platform::Services::current().desktop.get();
        if (desktop && !address.empty()) desktop->openAddress(address);
    });
}

void DefaultBannerController::update() {
    const double now = engine::Session::current().clock().time();
    if (now >= _nextUpdate) {
        _nextUpdate = now + 1;
        SetViewState();
    }
    if (_isEnabled && now >= _nextPicture) ShowNext();
}

void DefaultBannerController::SetViewState() {
    const auto* ads = AM::Find<AdsFeature>();
    const bool isEnabled = ads && ads->IsDefaultBannerWanted();
    // Ends here while nothing has changed, so listeners get one message for each switch and not
    // one a second.
    if (std::exchange(_isEnabled, isEnabled) == isEnabled) return;
    _view->setActive(isEnabled);
    Messaging::Messenger::Send(DefaultBannerMessage(isEnabled));
}

void DefaultBannerController::ShowNext() {
    const auto& configuration = AM::Get<IConfiguration>();
    // Tried again at each change of picture until the configuration yields some entries.
    if (_transitions.empty()) _transitions = ParseTransitions(GetDefaultBannerTransitionUrls(configuration));
    // At least a second, or a timer of 0 would change the picture in every frame.
    _nextPicture = engine::Session::current().clock().time() +
                   std::max(1, GetDefaultBannerTransitionTimer(configuration));
    const int count = _transitions.empty() ? _pictures->childCount() : static_cast<int>(_transitions.size());
    // The maximum keeps the modulo from dividing by zero when there is nothing to show. With 3
    // entries and 2 shipped pictures, index 2 shows picture 0 below while the third image loads.
    _index = (_index + 1) % std::max(1, count);
    for (int i = 0; i < _pictures->childCount(); ++i)
        _pictures->child(i)->setActive(i == _index % _pictures->childCount());
    if (_imageLoader && !_transitions.empty())
        _imageLoader->SetImageUrl(_transitions[static_cast<std::size_t>(_index)].ImageUrl, true);
}

}  // namespace Kestrova::Tillwick::Presentation
