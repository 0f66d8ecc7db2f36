#include "promotions/banners/cashout_button.h"

#include <algorithm>
#include <cmath>

#include "core/api/analytics_event.h"
#include "core/api/application_messages.h"
#include "core/api/messenger.h"
#include "data/api/configuration.h"
#include "data/api/http_client.h"
#include "engine/base/async.h"
#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/base/record.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/tween/glide.h"
#include "features/api/app_info.h"
#include "features/api/segments.h"
#include "host/api/am.h"
#include "lobby/api/in_app_messages.h"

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

using Tillwick::AM;

constexpr int Attempts = 3;
constexpr double SecondsMoreForEach = 4;
constexpr float FilledPerSecond = 2;
// The letter after "gco_" is a Cyrillic one: configurations have it so.
constexpr const char *CashoutMessage = "gco_cashout_inapp_id",
                     *CollectMessage = "gco_\xD1\x81ollect_inapp_id";

}  // namespace

void CashoutButtonController::OnViewLoaded() {
    View()->SetEnabled(false);
    View()->Pressed().subscribe(life(), [this] { Open(); });
    _resumed = Messaging::Messenger::Default().Register<Messaging::OnApplicationPauseMessage>(
        [this](const Messaging::OnApplicationPauseMessage& message) {
            if (!message.Pause && _state != State::NotInitialized) BeginIfMeant();
        });
    // Players come into the segments while they play.
    repeatedCall(0, 5, [this] {
        if (_state == State::NotInitialized) BeginIfMeant();
    });
}

void CashoutButtonController::BeginIfMeant() {
    const auto* settings = AM::Find<IConfiguration>();
    auto* segments = AM::Find<Segments::ISegmentQueryable>();
    auto* clients = AM::Find<Http::IHttpClientFactory>();
    const auto* app = AM::Find<Tillwick::IAppInfo>();
    if (!settings || !segments || !clients || !app || _state == State::WaitingForResponse) return;
    const std::string server = settings->GetString("gco_api_url", "");
    if (server.empty() || !segments->Query()->ContainsCsvAny(settings->GetString("gco_segments", ""))) return;
    if (!_client) _client = clients->CreateClient("Incent");
    Ask(this, server + "/api/v1/balance/public?idfa=" + app->Idfa() +
                  "&bundleId=" + settings->GetString("gco_bundle_id", "com.tillwick"))
        .forget();
}

engine::Task<void> CashoutButtonController::Ask(engine::Ref<CashoutButtonController> self,
                                                std::string address) {
    self->_state = State::WaitingForResponse;
    const std::shared_ptr<engine::HttpClient> client = self->_client;
    for (int attempt = 1; attempt <= Attempts; ++attempt) {
        std::string body;
        try {
            body = co_await Http::GetStringAsync(*client, engine::Uri(address));
        } catch (...) {
            engine::logInfo("The cash-out service doesn't answer: " + engine::Error::current().message());
        }
        if (!self) co_return;
        if (!body.empty()) {
            // What isn't an answer won't be one at the next attempt.
            if (!engine::guarded("Cash-out", [&] { self->Show(engine::fromJson<CashoutStateDto>(body)); }))
                break;
            co_return;
        }
        co_await engine::delay(engine::TimeSpan::fromSeconds(attempt * SecondsMoreForEach));
        if (!self) co_return;
    }
    self->SetState(State::NotAvailable);
}

void CashoutButtonController::Show(const CashoutStateDto& answer) {
    if (!engine::equalsIgnoreCase(answer.status, "OK")) return SetState(State::NotAvailable);
    SetState(answer.canCollect   ? State::CanCollect
             : answer.canCashout ? State::CanCashout
                                 : State::InProgress);
    if (_state != State::InProgress) return;
    View()->SetText(engine::formatShown("${0:N2}", {answer.revShareCurrentValue}));
    const double share =
        answer.revShareTargetValue > 0 ? answer.revShareCurrentValue / answer.revShareTargetValue : 0;
    FillTo(static_cast<float>(std::clamp(share, 0.0, 1.0)));
}

void CashoutButtonController::FillTo(float share) {
    _filling.kill();
    _filling = engine::glide::value<float>(
        *this, [this] { return _filled; }, [this](float filled) { View()->SetProgress(_filled = filled); },
        share, std::abs(share - _filled) / FilledPerSecond);
}

void CashoutButtonController::SetState(State state) {
    _state = state;
    const bool isOpen = state == State::CanCollect || state == State::CanCashout;
    View()->SetEnabled(isOpen || state == State::InProgress);
    View()->SetNotificationBadgeActive(isOpen);
    if (!isOpen) return;
    FillTo(1);
    View()->SetText(state == State::CanCollect ? Localized("cashout.collect", "Collect")
                                               : Localized("cashout.cash_out", "Cash out"));
}

void CashoutButtonController::Open() {
    if (_state != State::CanCollect && _state != State::CanCashout) return;
    const bool isCollect = _state == State::CanCollect;
    const auto funnel = std::make_shared<Tracking::Funnel>();
    funnel->Source = "Lobby";
    funnel->Trigger = "click";
    funnel->Type = isCollect ? "IncentCollect" : "IncentCashout";
    GetEventBuilder(AM::Find<Analytics::IAnalyticsProvider>(), "icon_clicked").AddFunnel(funnel).Send();
    const std::int32_t message =
        AM::Get<IConfiguration>().GetInt(isCollect ? CollectMessage : CashoutMessage, 0);
    if (auto* messages = AM::Find<Tillwick::IInAppMessages>()) messages->RunImmediate(message, funnel, true);
}

}  // namespace Kestrova::Incent
