/*
 * Obtains the install referrer for this device and keeps it for later starts. FetchAsync() takes
 * the text from the local preferences if there is one. Otherwise it looks into the player's
 * variables again and again while it waits for OnAttribution(), which stores the answer in both
 * places and wakes it. AddSingularInstallReferrer() registers the provider, starts it with the app
 * and holds an answer that comes early until it can be reported.
 */
#include "analytics/referrer/singular_install_referrer.h"

#include "core/api/analytics_event.h"
#include "data/api/configuration.h"
#include "engine/base/format.h"
#include "engine/prefs/preferences.h"
#include "host/api/am.h"
#include "host/api/hosting.h"
#include "platform/services.h"
#include "player/api/player_collections.h"
#include "player/api/player_interfaces.h"

namespace Kestrova::InstallReferrer::Singular {

using engine::Error;
using engine::Task;
using engine::TimeSpan;

namespace {

// The preference holds the text of this device alone, the player's variable those of several
// devices.
constexpr const char* preferenceKey = "_ks_Singular_InstallReferrerInfo";
constexpr const char* playerVariable = "install_referrer_info";

// "device:text|device:text". The last text of a device counts.
engine::OrderedMap<std::string> ParseDevices(std::string_view text) {
    engine::OrderedMap<std::string> devices;
    for (const std::string_view piece : engine::split(text, '|')) {
        const std::size_t colon = piece.find(':');
        // Divides at the first colon. A piece without one, or with nothing before it, is dropped:
        // "a:x|:y|b" leaves only device "a".
        if (colon != 0 && colon != piece.npos) devices[piece.substr(0, colon)] = piece.substr(colon + 1);
    }
    return devices;
}

// The longer nothing comes, the less often the player's record is looked at.
TimeSpan DelayOf(int attempts) {
    // Attempts 0 to 10 wait 2010 milliseconds, 11 to 100 wait 10 seconds and later ones 20
    // seconds. This is only the longest wait, as an answer from the service ends it early.
    return TimeSpan::fromMilliseconds(attempts > 100 ? 20000 : attempts > 10 ? 10000 : 2010);
}

std::string TextOf(const platform::IAttribution::Value& value) {
    if (const auto* text = std::get_if<std::string>(&value)) return *text;
    const auto* number = std::get_if<std::int64_t>(&value);
    // What is neither text nor a 64-bit integer has to be a double, as std::get throws for another
    // type.
    return number ? std::to_string(*number) : engine::toText(std::get<double>(value), "G15");
}

// The view points into the given string, so that string has to live until the result has been
// used.
std::optional<std::string_view> UnlessEmpty(const std::string& text) {
    return text.empty() ? std::nullopt : std::optional<std::string_view>(text);
}

void ReportAttribution(Analytics::IAnalyticsEventLogger& logger, const InstallReferrerInfo& info) {
    GetEventBuilder(&logger, "attribution_received")
        .AddParameter("query", info.Query())
        .AddParameter("install_source", info.Source)
        .AddParameter("install_campaign", info.Campaign)
        .Send();
}

}  // namespace

SingularInstallReferrerInfoProvider::SingularInstallReferrerInfoProvider(
    platform::IAttribution& attribution, KeyValue::IKeyValueStorage& playerVariables,
    KeyValue::IKeyValueStorage& settings, std::string deviceId, Listener attributionReceived)
    : _attribution(attribution),
      _playerVariables(playerVariables),
      _settings(settings),
      _deviceId(std::move(deviceId)),
      _attributionReceived(std::move(attributionReceived)) {
    // The id is the key in the player's variable. A text stored under an empty one would be
    // dropped by ParseDevices() on the next read.
    if (_deviceId.empty()) throw Error::argument("deviceId");
}

void SingularInstallReferrerInfoProvider::OnDispose() {
    // Cancelling ends a wait in FetchAsync(). The handler holds a bare pointer to this object and
    // must be removed as well, but only if InitializeAsync() has set it.
    _stop.cancel();
    if (_initializeCalled) _attribution.setAttributionHandler(nullptr);
}

Task<void> SingularInstallReferrerInfoProvider::InitializeAsync() {
    ThrowIfDisposed();
    // Sets the flag and reads its old state in one step, so a second call throws before it can
    // touch the handler.
    if (std::exchange(_initializeCalled, true)) {
        throw Error::invalidOperation("InitializeAsync has already been called.");
    }
    // Kept as a local, so that it can be checked after the wait without reaching into an object
    // that may have been disposed by then.
    const engine::CancelToken token = _stop.token();
    // Later answers count, too.
    _attribution.setAttributionHandler(
        [this](const platform::IAttribution::Attributes& values) { OnAttribution(values); });
    // The handler is set before this, so an answer that comes during the search is not missed.
    const InstallReferrerInfo info = co_await FetchAsync();
    token.throwIfCancelled();
    // An empty text is passed as no value.
    _settings.SetValue("InstallReferrer:Source", UnlessEmpty(info.Source));
    _settings.SetValue("InstallReferrer:Campaign", UnlessEmpty(info.Campaign));
}

Task<InstallReferrerInfo> SingularInstallReferrerInfoProvider::FetchAsync() {
    const engine::CancelToken token = _stop.token();
    const std::string kept = engine::Preferences::current().getText(preferenceKey);
    // A text kept from an earlier start ends the search at once. Neither the player's variables
    // nor the service are waited for.
    if (!kept.empty()) co_return InstallReferrerInfo::FromCsv(kept);
    // There is no limit to the attempts. The loop ends with an answer from the service, a record
    // in the player's variables or cancellation.
    for (int attempts = 0; !_received; ++attempts) {
        // Read anew on each round, because the variables may have gained a text for this device in
        // the meantime. It is copied to the preferences, so the next start finds it there.
        if (const auto info = LoadFromPlayer()) {
            engine::Preferences::current().setText(preferenceKey, info->ToCsv());
            co_return *info;
        }
        co_await _attributionCame.WaitAsync(DelayOf(attempts), token);
        token.throwIfCancelled();
    }
    co_return *_received;
}

std::optional<InstallReferrerInfo> SingularInstallReferrerInfoProvider::LoadFromPlayer() const {
    const auto devices = ParseDevices(_playerVariables.GetString(playerVariable));
    const std::string* text = devices.find(_deviceId);
    return text ? std::optional(InstallReferrerInfo::FromCsv(*text)) : std::nullopt;
}

void SingularInstallReferrerInfoProvider::OnAttribution(const platform::IAttribution::Attributes& values) {
    InstallReferrerInfo::Values texts;
    std::int64_t clickMilliseconds = 0;
    for (const auto& [name, value] : values) {
        if (name.empty()) continue;
        // Each named value is kept as text for the query. The click time is also taken as a
        // number, but only if it arrives as a 64-bit integer; otherwise it stays 0 and no click
        // time is set.
        texts[name] = TextOf(value);
        const auto* number = std::get_if<std::int64_t>(&value);
        if (number && name == "click_timestamp") clickMilliseconds = *number;
    }
    const auto textOf = [&texts](const char* name) {
        const std::string* text = texts.find(name);
        return text ? *text : std::string();
    };
    InstallReferrerInfo info(texts);
    info.Source = textOf("network");
    info.Campaign = textOf("campaign_name");
    if (clickMilliseconds > 0) {
        info.InstallClickTime = engine::DateTime::fromUnixMilliseconds(clickMilliseconds);
    }
    // Guarded apart from the storing below, so that a failure in the listener is kept away from
    // it, and both from the wake-up at the end.
    engine::guarded("Install referrer", [&] { _attributionReceived(info); });
    engine::guarded("Install referrer", [&] { Keep(info); });
    // Set before the release, because the woken loop tests it. The move comes last, as both calls
    // above still read the record.
    _received = std::move(info);
    _attributionCame.Release();
}

void SingularInstallReferrerInfoProvider::Keep(const InstallReferrerInfo& info) {
    // The whole variable is read, changed for this device and written back, so that other devices
    // keep their texts. For device "b" and the new text "z", "a:x|b:y" becomes "a:x|b:z".
    auto devices = ParseDevices(_playerVariables.GetString(playerVariable));
    devices[_deviceId] = info.ToCsv();
    std::string text;
    for (const auto& [device, value] : devices) text += (text.empty() ? "" : "|") + device + ":" + value;
    _playerVariables.SetValue(playerVariable, text);
    engine::Preferences::current().setText(preferenceKey, devices[_deviceId]);
}

void AddSingularInstallReferrer(IServiceCollection& services) {
    platform::IAttribution& attribution = *platform::Services::current().attribution;
    // Nobody should wait for an answer that never comes.
    if (!attribution.attributesInstalls()) return;
    // What comes before the analytics are there is reported as soon as they are.
    const auto early = std::make_shared<std::optional<InstallReferrerInfo>>();
    // Both closures outlive this function, hence the shared slot. It holds one answer, so a second
    // early one replaces the first.
    const auto report = [early](const InstallReferrerInfo& info) {
        if (auto* logger = Tillwick::AM::Find<Analytics::IAnalyticsEventLogger>()) {
            ReportAttribution(*logger, info);
        } else {
            *early = info;
        }
    };
    Hosting::AddHostInitializer(
        services,
        [early, report](IServiceProvider&) {
            // Empties the slot while reading it, so an early answer is reported once.
            if (const auto info = std::exchange(*early, std::nullopt)) report(*info);
        },
        "ReportInstallReferrer");
    services.AddSingleton<SingularInstallReferrerInfoProvider>(
        [&attribution, report](IServiceProvider& provider) {
            return std::make_unique<SingularInstallReferrerInfoProvider>(
                attribution, provider.Get<IPlayer>().Vars(), provider.Get<ISettings>(),
                platform::Services::current().device.deviceId, report);
        });
    // FetchAsync() may wait without end, so startup uses the mode that stops waiting after a
    // timeout.
    Hosting::AddStartupInitializer(
        services,
        [](IServiceProvider& provider, engine::CancelToken) {
            return provider.Get<SingularInstallReferrerInfoProvider>().InitializeAsync();
        },
        "RequestSingularInstallReferrer", Hosting::AwaitMode::AwaitUntilTimeout);
}

}  // namespace Kestrova::InstallReferrer::Singular
