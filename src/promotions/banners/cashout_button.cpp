/*
 * Asks a web service what the player has earned and shows the answer on a button. Initialize and
 * each return to the game call Update, which starts Ask; Ask passes the parsed answer to Show, and
 * SetState puts the outcome on the view. _state links the parts: it decides what a tap raises and
 * keeps a second request from starting while one is under way. The view has to be loaded before an
 * answer arrives, because Show and SetState draw on it.
 */
#include "promotions/banners/cashout_button.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "core/api/application_messages.h"
#include "core/api/messenger.h"
#include "data/api/http_client.h"
#include "engine/base/async.h"
#include "engine/base/format.h"
#include "engine/base/record.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/tween/glide.h"

namespace Kestrova::Incent {

ENGINE_DESCRIBE(CashoutStateDto) {
    FIELD(status);
    FIELD(revShareCurrentValue);
    FIELD(revShareTargetValue);
    FIELD(canCollect);
    FIELD(canCashout);
}
ENGINE_DESCRIBE(CashoutButtonController) {}

namespace {

constexpr int Attempts = 3;
constexpr double SecondsMoreForEach = 4;
constexpr float FilledPerSecond = 2;

}  // namespace

void CashoutButtonController::OnViewLoaded() {
    View()->SetEnabled(false);
    // In the other states a tap raises nothing, even where the button is enabled, as in
    // InProgress.
    View()->Pressed().subscribe(life(), [this] {
        if (_state == State::CanCollect) CollectClicked.raise();
        if (_state == State::CanCashout) CashoutClicked.raise();
    });
    _resumed = Messaging::Messenger::Default().Register<Messaging::OnApplicationPauseMessage>(
        [this](const Messaging::OnApplicationPauseMessage& message) {
            if (!message.Pause) Update();
        });
}

void CashoutButtonController::Initialize(Logging::ILoggerFactory& loggers, Http::IHttpClientFactory& clients,
                                         const std::string& serverUri, const std::string& advertisingId,
                                         const std::string& bundleId) {
    // Checked before a field is set, so a failed first call leaves _client null and Update idle.
    // An empty advertising id is accepted.
    if (serverUri.empty()) throw engine::Error::argument("serverUri");
    if (bundleId.empty()) throw engine::Error::argument("bundleId");
    _logger = loggers.CreateLogger("Incent");
    _client = clients.CreateClient("Incent");
    _address = serverUri + "/api/v1/balance/public?idfa=" + advertisingId + "&bundleId=" + bundleId;
    Update();
}

void CashoutButtonController::Update() {
    // The game may be resumed before Initialize, when there is no client yet.
    if (_client && _state != State::WaitingForResponse) Ask(this).forget();
}

// Static, with a Ref, because the component can go away during a wait: self is tested after each
// co_await before it is used again. The client and the address are held locally so that they last
// through the request.
engine::Task<void> CashoutButtonController::Ask(engine::Ref<CashoutButtonController> self) {
    // Changes the state but not the view, so the last answer stays on show while a new one is
    // fetched. Taps raise nothing meanwhile.
    self->NoteState(State::WaitingForResponse);
    const std::shared_ptr<engine::HttpClient> client = self->_client;
    const engine::Uri address(self->_address);
    for (int attempt = 1; attempt <= Attempts; ++attempt) {
        std::string body, failure;
        Logging::Debug(*self->_logger, engine::format("UpdateState attempt {0}", {attempt}));
        try {
            body = co_await Http::GetStringAsync(*client, address);
        } catch (...) {
            failure = engine::Error::current().message();
        }
        if (!self) co_return;
        Logging::ILogger& log = *self->_logger;
        if (failure.empty()) {
            Logging::Debug(log, engine::format("UpdateState attempt {0} succeeded", {attempt}));
            Logging::Trace(log, "UpdateState response: " + body);
        } else {
            Logging::Debug(log, "UpdateState error: " + failure);
        }
        // An empty body is treated like a failed request and leads to another attempt.
        if (!body.empty()) {
            // What isn't an answer won't be one at the next attempt.
            if (!engine::guarded("Cash-out", [&] { self->Show(engine::fromJson<CashoutStateDto>(body)); }))
                break;
            co_return;
        }
        // Waits 4 seconds after the first attempt, 8 after the second and 12 after the third. The
        // state is still WaitingForResponse, so coming back to the game in that time starts no
        // second request.
        co_await engine::delay(engine::TimeSpan::fromSeconds(attempt * SecondsMoreForEach));
        if (!self) co_return;
    }
    self->SetState(State::NotAvailable);
}

void CashoutButtonController::Show(const CashoutStateDto& answer) {
    if (!engine::equalsIgnoreCase(answer.status, "OK")) return SetState(State::NotAvailable);
    // Collecting goes first when the answer allows both.
    SetState(answer.canCollect   ? State::CanCollect
             : answer.canCashout ? State::CanCashout
                                 : State::InProgress);
    if (_state != State::InProgress) return;
    View()->SetText(engine::formatShown("${0:N2}", {answer.revShareCurrentValue}));
    // 2.5 of 10 dollars gives 0.25. A target of 0 gives an empty bar instead of a division by
    // zero, and 12 of 10 is clamped to a full one.
    const double share =
        answer.revShareTargetValue > 0 ? answer.revShareCurrentValue / answer.revShareTargetValue : 0;
    FillTo(static_cast<float>(std::clamp(share, 0.0, 1.0)));
}

// The old glide is stopped first, as both would write _filled. The new one starts from what the
// bar shows now, at a steady speed: from 0.25 to 0.75 takes a quarter of a second, from empty to
// full half a second.
void CashoutButtonController::FillTo(float share) {
    _filling.kill();
    _filling = engine::glide::value<float>(
        *this, [this] { return _filled; }, [this](float filled) { View()->SetProgress(_filled = filled); },
        share, std::abs(share - _filled) / FilledPerSecond);
}

// Needs _logger, which Initialize sets before _client; Update's check of _client covers both.
void CashoutButtonController::NoteState(State state) {
    const State before = std::exchange(_state, state);
    Logging::Trace(*_logger, "State changed: " + engine::enumName(before) + " -> " + engine::enumName(state));
}

void CashoutButtonController::SetState(State state) {
    NoteState(state);
    const bool isOpen = state == State::CanCollect || state == State::CanCashout;
    View()->SetEnabled(isOpen || state == State::InProgress);
    View()->SetNotificationBadgeActive(isOpen);
    // For InProgress the text and the bar are left to Show, which has the amounts.
    if (!isOpen) return;
    FillTo(1);
    View()->SetText(state == State::CanCollect ? Localized("cashout.collect", "Collect")
                                               : Localized("cashout.cash_out", "Cash out"));
}

}  // namespace Kestrova::Incent
