/*
 * Passes the settings for detecting a hanging app to the platform, chosen by the segments that the
 * player is in. AddAnrSupervisor() registers the supervisor and a host initializer that starts it.
 * Start() applies the settings once and again after each change of the configuration, and each
 * time asks the options factory anew. BuildOptionsFromConfiguration() is such a factory: it begins
 * with the default options and replaces those for which the configuration has a usable value.
 */
#include "host/api/anr_supervisor.h"

#include "core/api/logging.h"
#include "data/api/configuration.h"
#include "engine/base/async.h"
#include "engine/base/text.h"
#include "features/api/segments.h"
#include "host/api/hosting.h"
#include "platform/services.h"

namespace Kestrova::Support::Anr {

using engine::TimeSpan;
using Segments::SegmentQuery;

namespace {

// "5,7": on for players in one of the segments.
bool IsAnyPlayerSegment(const IConfiguration& configuration, const SegmentQuery& player, std::string_view key,
                        bool defaultValue) {
    const std::string value = configuration.GetString(key);
    // An empty setting leaves the default, but one that is set and doesn't match turns the switch
    // off: "5,7" gives false for a player in segment 3 alone, even if the default is true.
    if (value.empty()) return defaultValue;
    for (const std::string_view item : engine::split(value, ',')) {
        // An item that isn't a number is skipped, and the search goes on with the next one.
        if (const auto id = engine::parseInt(item); id && player.Contains(*id)) return true;
    }
    return false;
}

// "3:8000,0:6000": the value of the first segment that the player is in. An item of another form ends the search.
std::optional<std::string> TryGetSegmentedValue(const IConfiguration& configuration,
                                                const SegmentQuery& player, std::string_view key) {
    const std::string value = configuration.GetString(key);
    if (value.empty()) return {};
    for (const std::string_view item : engine::split(value, ',')) {
        const std::size_t colon = item.find(':');
        const auto id =
            colon == std::string_view::npos ? std::nullopt : engine::parseInt(item.substr(0, colon));
        if (!id) return {};
        // The order of the items decides. With "3:8000,0:6000" a player in both segments gets
        // "8000", and one in segment 0 alone gets "6000". The text after the colon isn't checked
        // here; that is left to the caller.
        if (player.Contains(*id)) return std::string(item.substr(colon + 1));
    }
    return {};
}

TimeSpan GetSegmentedMilliseconds(const IConfiguration& configuration, const SegmentQuery& player,
                                  std::string_view key, TimeSpan defaultValue) {
    const auto text = TryGetSegmentedValue(configuration, player, key);
    // No matching segment and a value that isn't a number end alike, with the default.
    const auto milliseconds = text ? engine::parseInt(*text) : std::nullopt;
    return milliseconds ? TimeSpan::fromMilliseconds(*milliseconds) : defaultValue;
}

class AnrSupervisor final : public engine::Object {
public:
    AnrSupervisor(IServiceProvider& services, AnrSupervisorOptionsFactory optionsFactory)
        : services(services), optionsFactory(std::move(optionsFactory)) {
        // Logging is optional: without a logger factory the logger stays null, and Apply() leaves
        // out its message.
        if (auto* factory = services.Find<Logging::ILoggerFactory>())
            logger = factory->CreateLogger("AnrSupervisor");
    }

    void Start() {
        Apply();
        // Without a configuration root there is nothing to follow, and the settings applied above
        // remain.
        if (auto* root = services.Find<Configuration::IConfigurationRoot>()) {
            configurationChanged = root->Changed().subscribe([this] { Apply(); });
        }
    }

private:
    void Apply() {
        // A factory that returns nothing leaves the options as they were: the defaults at first,
        // later those of the last call.
        if (const auto present = optionsFactory(services)) options = *present;
        // The platform takes 32-bit milliseconds, so a span of 8 seconds is passed as 8000 and
        // parts of a millisecond are cut off.
        const auto milliseconds = [](TimeSpan span) {
            return static_cast<std::int32_t>(span.ticks() / TimeSpan::ticksPerMillisecond);
        };
        platform::Services::current().hangSupervisor->updateSettings(
            options.Enabled, milliseconds(options.TimeoutDuration), milliseconds(options.CheckInterval),
            static_cast<std::int32_t>(options.Action), options.SendFirebaseEvent);
        if (!logger) return;
        Logging::Log(
            *logger, Logging::LogLevel::Information, {},
            "ANR settings: enabled={enabled}, timeout={timeout}, interval={interval}, action={action}, "
            "firebaseEvent={firebaseEvent}",
            options.Enabled, options.TimeoutDuration, options.CheckInterval, engine::enumName(options.Action),
            options.SendFirebaseEvent);
    }

    IServiceProvider& services;
    AnrSupervisorOptionsFactory optionsFactory;
    std::unique_ptr<Logging::ILogger> logger;
    AnrSupervisorOptions options;
    // Declared last and therefore destroyed first, while the members that Apply() uses are still
    // there.
    engine::Subscription configurationChanged;
};

}  // namespace

// Needs the configuration and the segments to be registered, since both are fetched with Get().
// The query is made once, so all the settings are chosen for the same state of the player.
AnrSupervisorOptions BuildOptionsFromConfiguration(IServiceProvider& services) {
    const IConfiguration& configuration = services.Get<IConfiguration>();
    const Segments::SegmentQueryPtr player = services.Get<Segments::ISegmentQueryable>().Query();
    AnrSupervisorOptions options;
    options.Enabled = IsAnyPlayerSegment(configuration, *player, "anr_supervisor_segments", options.Enabled);
    options.TimeoutDuration = GetSegmentedMilliseconds(configuration, *player, "anr_supervisor_timeout_ms",
                                                       options.TimeoutDuration);
    options.CheckInterval =
        GetSegmentedMilliseconds(configuration, *player, "anr_supervisor_interval_ms", options.CheckInterval);
    if (const auto action = TryGetSegmentedValue(configuration, *player, "anr_supervisor_action")) {
        // The name of the action may be written in upper or lower case. An unknown name keeps the
        // default.
        options.Action = engine::parseEnum<AnrAction>(*action, engine::anyCase).value_or(options.Action);
    }
    options.SendFirebaseEvent = IsAnyPlayerSegment(configuration, *player, "anr_supervisor_event_segments",
                                                   options.SendFirebaseEvent);
    return options;
}

void AddAnrSupervisor(IServiceCollection& services, AnrSupervisorOptionsFactory optionsFactory) {
    // The provider creates the supervisor with this function; the initializer below is what asks
    // for it and starts it.
    services.AddSingleton<AnrSupervisor>(
        [optionsFactory = std::move(optionsFactory)](IServiceProvider& provider) {
            return std::make_unique<AnrSupervisor>(provider, optionsFactory);
        });
    Hosting::AddHostInitializer(
        services, [](IServiceProvider& provider) { provider.Get<AnrSupervisor>().Start(); },
        "ConfigureAnrSupervisor");
}

}  // namespace Kestrova::Support::Anr
