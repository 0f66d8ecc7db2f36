#pragma once

#include <string>
#include <string_view>
#include <utility>

#include "ads/framework/ad_values.h"
#include "core/api/logging.h"

namespace Kestrova::Ads {

// One line of the log of the ads. Beside its text stands what support needs to follow an ad from its load to its end: the
// unit, the ad with its network and price, errors, and the flows that they belong to. Whoever asks before he adds
// something builds nothing for lines that nobody reads:
//
//     if (AdLogEntry line{logger, LogLevel::Information, "AdLoaded"}) line.AddAd(unit, ad).Write("Banner Default loaded");
class AdLogEntry final {
public:
    // `event` is a literal.
    AdLogEntry(Logging::ILogger& logger, Logging::LogLevel level, std::string_view event)
        : _logger(logger), _entry{level, {0, event}, {}, {}, {}, {}} {}
    explicit operator bool() const { return _logger.IsEnabled(_entry.Level); }

    AdLogEntry& Add(std::string name, Logging::LogValue value) {
        _entry.Properties.emplace_back(std::move(name), std::move(value));
        return *this;
    }
    AdLogEntry& Attach(const engine::Error& error) {
        _entry.Error = error;
        return *this;
    }
    AdLogEntry& AddUnit(const AdUnitDefinition& unit);
    AdLogEntry& AddAd(const AdUnitDefinition& unit, const AdInfo& ad);
    AdLogEntry& AddError(const AdError& error);
    // "LoadFunnel" and "LoadTrigger", or the same with another prefix.
    AdLogEntry& AddFunnel(std::string_view prefix, const Tracking::FunnelPtr& funnel);
    void Write(std::string text) {
        _entry.Text = std::move(text);
        _logger.Write(std::move(_entry));
    }

private:
    Logging::ILogger& _logger;
    Logging::LogEntry _entry;
};

// "Interstitial Default", as the lines begin.
std::string NameOf(const AdUnitDefinition& unit);

}  // namespace Kestrova::Ads
