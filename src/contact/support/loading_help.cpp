/*
 * Shows a help button on the loading screen, at once or after a saved delay, and lets a press
 * write to support. Enabling the view hides the button and decides when it comes back; a press
 * runs a coroutine that takes one request at a time.
 */
#include "contact/support/loading_help.h"

#include <utility>

#include "contact/api/support.h"
#include "engine/base/type_builder.h"
#include "engine/scene/node.h"
#include "host/api/am.h"
#include "ui/api/localized_text.h"

namespace Kestrova::TillwickShared::UI {

using Tillwick::ICustomerSupportService;

ENGINE_DESCRIBE(LoadingScreenCustomerSupportView) {
    FIELD(_button);
    FIELD(_helpText);
}

void LoadingScreenCustomerSupportView::created() {
    _button->onClick.subscribe(life(), [this] { ContactSupport(this).forget(); });
}

void LoadingScreenCustomerSupportView::enabled() {
    // Hidden first, since the view may be enabled again with the button still active.
    _button->node().setActive(false);
    auto& support = ICustomerSupportService::Instance();
    if (!support.IsPreloaderButtonEnabled()) return;
    const auto show = [this] {
        SetLocalizedText(_helpText.get(), ICustomerSupportService::Instance().PreloaderButtonText());
        _button->node().setActive(true);
    };
    const double delay = support.PreloaderButtonDelay().totalSeconds();
    delay > 0 ? static_cast<void>(delayedCall(delay, show)) : show();
}

engine::Task<void> LoadingScreenCustomerSupportView::ContactSupport(
    engine::Ref<LoadingScreenCustomerSupportView> self) {
    // The old value comes back from exchange, so a second press during the wait ends here.
    if (std::exchange(self->_isWaitingForLogs, true)) co_return;
    std::optional<engine::Error> failure;
    try {
        co_await ICustomerSupportService::Instance().ContactSupport(
            Tillwick::AM::Services(), Support::CustomerSupportCategory::Loading);
    } catch (...) {
        // Kept so that the flag is cleared before the error goes on; otherwise one failure would
        // block the button for good.
        failure = engine::Error::current();
    }
    if (self) self->_isWaitingForLogs = false;
    if (failure) throw *failure;
}

}  // namespace Kestrova::TillwickShared::UI
