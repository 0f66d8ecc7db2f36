/*
 * Writes support mails with a block of player and device data, and keeps a small copy of the
 * support settings for the next start. RefreshData compares fresh values with the stored ones and
 * saves changes; Settings loads them on first use, so the loading screen can work from the last
 * saved values. ContactSupport starts a log report and then writes a mail under one ticket id. Its
 * services are looked up through Started, because they may be missing while the game loads.
 */
#include "contact/support/customer_support.h"

#include <utility>

#include "core/api/messenger.h"
#include "engine/base/encode.h"
#include "engine/base/format.h"
#include "engine/base/guid.h"
#include "engine/base/log.h"
#include "engine/base/patience.h"
#include "engine/base/session.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/prefs/preferences.h"
#include "features/api/config_accessors.h"
#include "host/api/am.h"
#include "host/api/hosting.h"
#include "host/api/messages.h"
#include "platform/services.h"
#include "player/api/player.h"
#include "ui/api/localization.h"
#include "ui/api/popups.h"

namespace Kestrova::Tillwick {

using Support::CustomerSupportCategory;

namespace {

// RefreshData writes and Settings reads under this key. With another key the settings saved by
// earlier starts would not be found, and the button would stay away until after the next refresh.
constexpr const char* settingsKey = "PreloaderSupport";

// A service of the game that may not have started.
template <class T>
T* Started(IServiceProvider* services) {
    T* service = nullptr;
    if (services) engine::guarded("Support", [&] { service = services->Find<T>(); });
    return service;
}

// What a log tells of the player: as long as the game doesn't know him, the player of the last start.
class TlqCustomerSupportLogServiceValues final : public Support::Logs::CustomerSupportLogServiceValues {
public:
    // The URL is looked up when the callback runs, not here. The callback holds services by
    // reference, so the provider must outlive this object.
    explicit TlqCustomerSupportLogServiceValues(IServiceProvider& services)
        : CustomerSupportLogServiceValues(services, [&services] {
              return Configuration::GetServicesUrl(services.Get<IConfiguration>());
          }) {}
    std::string UserId() const override {
        const auto* player = _serviceProvider.Find<IPlayer>();
        return player && !player->UserId().empty() ? player->UserId()
                                                   : CustomerSupportService::Instance().SavedUserId();
    }
};

void Refresh(IServiceProvider& services) {
    CustomerSupportService::Instance().RefreshData(services.Get<IConfiguration>(),
                                                   services.Get<IPlayer>().UserId());
}

}  // namespace

ENGINE_DESCRIBE(ContactSupportSettings) {
    FIELD(e);
    FIELD(d);
    FIELD(m);
    FIELD(t);
    FIELD(u);
    FIELD(sl);
}

// Categories not named here, Feedback among them, get the general tag; RateUsPopup writes its own
// subject for feedback.
std::string GetTag(CustomerSupportCategory category) {
    switch (category) {
        case CustomerSupportCategory::PaymentIssue:
            return "Payment Issue";
        case CustomerSupportCategory::Bug:
            return "Report a Bug";
        case CustomerSupportCategory::PrivacyRequest:
            return "Privacy request";
        case CustomerSupportCategory::Loading:
            return "Loading issue";
        case CustomerSupportCategory::AnrInLastSession:
            return "ANR In last session";
        default:
            return "General Issue";
    }
}

CustomerSupportService& CustomerSupportService::Instance() {
    return engine::Session::current().get<CustomerSupportService>();
}
// Gives the same object as the call above, so the loading screen reads the very settings that
// RefreshData updates.
ICustomerSupportService& ICustomerSupportService::Instance() {
    return CustomerSupportService::Instance();
}

const ContactSupportSettings& CustomerSupportService::Settings() {
    if (!_settings) {
        // Defaults come first: with no stored text, or text that can't be parsed, they stay, and e
        // being false means no button.
        _settings.emplace();
        const std::string text = engine::Preferences::current().getText(settingsKey);
        if (!text.empty())
            engine::guarded(settingsKey, [&] { _settings = engine::fromJson<ContactSupportSettings>(text); });
    }
    return *_settings;
}

void CustomerSupportService::RefreshData(const IConfiguration& configuration, const std::string& userId) {
    // A negative delay turns the button off: -1 gives e false and d 0. With 0 it appears at once,
    // with 3000 after three seconds.
    const int delay = GerPreloaderContactSupportShowDelay(configuration);
    ContactSupportSettings settings;
    settings.e = delay >= 0;
    settings.d = std::max(delay, 0);
    settings.m = Configuration::GetSupportEmail(configuration);
    settings.t = Localized("preloader_contact_support.help_text", "Help?");
    settings.u = userId;
    settings.sl = GetSendLogsOnPreloaderSupport(configuration);
    // Settings loads the stored values if that hasn't happened yet, so the first comparison is
    // with what was saved last. Equal settings spare a write to the preferences.
    if (settings == Settings()) return;
    engine::Preferences::current().setText(settingsKey, engine::toJson(settings));
    _settings = std::move(settings);
}

engine::Task<void> CustomerSupportService::ContactSupport(IServiceProvider* services,
                                                          CustomerSupportCategory category) {
    const std::string ticketId = engine::Guid::random().text();
    // Already done, so the check for failure at the end also holds when there is no log service.
    engine::Task<void> report = engine::doneTask();
    if (auto* logs = Started<Support::Logs::ICustomerSupportLogsService>(services)) {
        // One that takes longer goes on while the player writes.
        constexpr int longestWait = 7;
        report = logs->SendReportAsync(category, ticketId, {});
        co_await engine::waitAtMost(engine::TimeSpan::fromSeconds(longestWait), report, {});
    }
    if (services && !AM::Services()) co_return;  // the game has ended meanwhile
    const auto* configuration = Started<IConfiguration>(services);
    // Without a configuration the address saved by the last refresh is used.
    EmailSender(services).SendEmail(configuration ? Configuration::GetSupportEmail(*configuration) : Email(),
                                    GetTag(category), "", ticketId);
    // Thrown after the mail, so that a failed report doesn't keep the player from writing. A
    // report still running at this point throws nothing here.
    if (report.isFailed()) throw report.error();
}

void EmailSender::SendEmail(const std::string& address, const std::string& subject, const std::string& body,
                            const std::string& ticketId) const {
    const auto* player = Started<Player2>(_services);
    // The player's words come first, then blank lines and the notice, then the data behind its
    // marker, so he can write at the top without disturbing the data.
    std::string text = body + "\n" + std::string(" \n \n \n \n \n") +
                       Localized("email.body.app_data_line", "Please do not write anything below this line") +
                       "\n\n__APP_DATA__\n" + DataBlock(ticketId);
    // Replaced in the joined text, so the localized notice may contain {uid} too.
    text = engine::replaceAll(std::move(text), "{uid}", player ? player->UserId() : "NA");
    const platform::Services& platform = platform::Services::current();
    const std::string folder = platform.mail->compose(
        {address, platform.device.productName + (subject.empty() ? "" : " - " + subject), text, ticketId});
    // A folder means the message was saved, and the player is told so; an empty one needs no
    // notice.
    if (folder.empty()) return;
    if (auto* popups = Started<Marrowtap::IPopupManager>(_services)) {
        popups->ShowMessagePopup(
            Localized("support.kept.title", "Thank you!"),
            Localized("support.kept.text", "Your message has been saved for our support."));
    }
}

std::string EmailSender::DataBlock(const std::string& ticketId) const {
    const auto* player = Started<Player2>(_services);
    auto* game = Started<Player>(_services);
    const platform::DeviceFacts& device = platform::Services::current().device;
    const TaskStatusPtr task = game ? game->LastTaskStatusForFarm() : nullptr;
    std::string block;
    const auto add = [&block](const std::string& line) { block += line + "\r\n"; };
    if (!ticketId.empty()) add("tid:" + ticketId);
    add("uid:" + (player ? player->UserId() : "NA"));
    block += "P" + (player ? player->LifetimeValue().rounded().text() : "0") + "\n";
    // Zero stands for not rated: RateUsPopup doesn't submit it, and the line is left out.
    if (player && player->RateUsStars() > 0) block += "R" + std::to_string(player->RateUsStars()) + "\n";
    // With version 1.2, group A, 3 deposits, level 50 and no task this reads "version:1.2 DAP3L50
    // - NA". Player and task are tested separately, as either may be missing.
    add(engine::format(
        "version:{0} D{1}P{2}L{3} - {4}",
        {device.version, player ? player->DiffGroup() : "NA", player ? player->DepositCount() : 0,
         player ? player->Level() : 0, task ? task->FullName() : "NA"}));
    add("platform:" + device.platformName);
    add("systemLanguage:" + device.languageCode);
    add(engine::format("RAM:{0} GRAM: {1}", {device.memoryMb, device.graphicsMemoryMb}));
    add("Model:" + device.model);
    add("DID:" + device.deviceId);
    add("GD:" + device.graphicsName);
    add("OS:" + device.systemName);
    return block;
}

void AddSupport(IServiceCollection& services) {
    services.AddSingleton<Support::Logs::ICustomerSupportLogsService>([](IServiceProvider& provider) {
        return Support::Logs::MakeCustomerSupportLogsService(
            provider, std::make_unique<TlqCustomerSupportLogServiceValues>(provider));
    });
    // The initializer holds the subscription through the shared pointer, so it outlasts the call
    // that made it. Refresh needs the configuration and the player, so it runs from here and not
    // while services are still being added.
    Hosting::AddHostInitializer(
        services,
        [subscription = std::make_shared<engine::Subscription>()](IServiceProvider& provider) {
            Refresh(provider);
            // The button speaks the player's language.
            *subscription = provider.Get<Messaging::IMessenger>().Register<LanguageChangedMessage>(
                [&provider](const LanguageChangedMessage&) { Refresh(provider); });
        },
        "RefreshSupport");
}

}  // namespace Kestrova::Tillwick
