/*
 * Turns what the platform's mediation reports into the framework's own errors and ads. A failure
 * gets its category from its code, except that the networks' answers decide for a failed load and
 * the network's message for a failed display. The text and the exception type of an error are then
 * built from its stored fields. A loaded record is copied into an ad with an id put together here,
 * while its load funnel is left for the caller to fill in.
 */
#include "ads/framework/ad_values.h"

#include <string_view>
#include <vector>

#include "engine/base/session.h"
#include "engine/base/text.h"

namespace Kestrova::Ads {

namespace {

// Ignores case in the text but not in the word, so the word must be given in small letters.
bool Says(const std::string& text, std::string_view word) {
    return engine::toLowerInvariant(text).find(word) != std::string::npos;
}

// Only where all networks agree it is clear why there is no ad.
AdErrorCategories CategoryOf(const std::vector<platform::AdAnswer>& answers) {
    // Unknown doubles as "nothing found yet", so an empty list, or one in which no network reports
    // an error, ends as Unknown too.
    AdErrorCategories common = AdErrorCategories::Unknown;
    for (const platform::AdAnswer& answer : answers) {
        if (answer.code == 0) continue;
        // Only the code and the message are handed on, so an answer that is itself a failed load
        // has no further answers to weigh and counts as Unknown.
        const AdErrorCategories category = AdError::CategoryOf({answer.code, answer.message});
        const bool isKnown =
            category == AdErrorCategories::NoFill || category == AdErrorCategories::NetworkError;
        // Two NoFill answers give NoFill. NoFill beside NetworkTimeout gives Unknown, and so does
        // one SetupError, whatever the others say.
        if (!isKnown || (common != AdErrorCategories::Unknown && category != common))
            return AdErrorCategories::Unknown;
        common = category;
    }
    return common;
}

}  // namespace

AdErrorCategories AdError::CategoryOf(const platform::AdFailure& failure) {
    using platform::IAdMediation;
    switch (failure.code) {
        case IAdMediation::NoFill:
            return AdErrorCategories::NoFill;
        case IAdMediation::NoNetwork:
        case IAdMediation::NetworkError:
        case IAdMediation::NetworkTimeout:
            return AdErrorCategories::NetworkError;
        case IAdMediation::InvalidAdUnitId:
            return AdErrorCategories::SetupError;
        case IAdMediation::FullscreenAdNotReady:
            return AdErrorCategories::AdNotReady;
        case IAdMediation::FullscreenAdAlreadyLoading:
            return AdErrorCategories::InternalError;
        case IAdMediation::FullscreenAdAlreadyShowing:
            return AdErrorCategories::AdProviderBusy;
        case IAdMediation::AdExpired:
            return AdErrorCategories::AdExpired;
        case IAdMediation::AdLoadFailed:
            // Within the class the plain name would find this method, so the namespace is needed
            // to reach the helper above.
            return Ads::CategoryOf(failure.answers);
        case IAdMediation::AdDisplayFailed:
            // The network behind it says why, in its own words.
            return Says(failure.mediatedMessage, "not ready") ? AdErrorCategories::AdNotReady
                   : Says(failure.mediatedMessage, "expired") ? AdErrorCategories::AdExpired
                                                              : AdErrorCategories::Unknown;
        default:
            return AdErrorCategories::Unknown;
    }
}

AdError AdError::From(const platform::AdFailure& failure) {
    AdError error{failure.code, failure.message, CategoryOf(failure)};
    if (!failure.mediatedMessage.empty()) error.ErrorMessage += " (" + failure.mediatedMessage + ")";
    return error;
}

std::string AdError::ToString() const {
    const bool hasCategory = ErrorCategory != AdErrorCategories::Unknown;
    // -1 stands for no code. Code 204 without a category gives "No fill (204)", a category alone
    // gives "No fill (NoFill)", and with neither the message stays bare.
    std::string detail = ErrorCode != -1 ? std::to_string(ErrorCode) : "";
    if (hasCategory) detail += (detail.empty() ? "" : " ") + std::string(engine::enumName(ErrorCategory));
    return detail.empty() ? ErrorMessage : ErrorMessage + " (" + detail + ")";
}

engine::Error AdError::Exception() const {
    const char* type = ErrorCategory == AdErrorCategories::AdNotReady       ? "AdNotReadyException"
                       : ErrorCategory == AdErrorCategories::AdExpired      ? "AdExpiredException"
                       : ErrorCategory == AdErrorCategories::AdProviderBusy ? "AdProviderBusyException"
                                                                            : "AdException";
    return engine::Error(engine::ErrorKind::InvalidOperation, ToString()).withTypeName(type);
}

AdInfo AdInfo::From(const platform::AdRecord& record) {
    constexpr std::size_t longestId = 104;
    const std::string latency = std::to_string(record.latencyMs);
    AdInfo ad;
    // The sum leaves out the dots and the latency, so an id may be longer than the limit: parts of
    // 104 characters with a latency of 850 make 104 + 4 + 3 = 111.
    if (record.format.size() + record.unitId.size() + record.creativeId.size() +
            record.networkPlacement.size() <=
        longestId) {
        ad.AdId = record.format + "." + record.unitId + "." + record.creativeId + "." +
                  record.networkPlacement + "." + latency;
    } else {
        // The short form drops the format and the dots, and uses the network placement only where
        // there is no creative id.
        ad.AdId = record.unitId + (record.creativeId.empty() ? record.networkPlacement : record.creativeId) +
                  latency;
    }
    ad.AdFormat = record.format;
    ad.AdSource = record.networkName;
    ad.AdSourceInstanceId = record.networkPlacement;
    ad.CreativeId = record.creativeId;
    ad.RevenuePrecision = record.revenuePrecision;
    ad.DspName = record.dspName;
    ad.WaterfallName = record.waterfallName;
    ad.Answers = record.answers;
    ad.Revenue = record.revenue;
    ad.Latency = engine::TimeSpan::fromMilliseconds(static_cast<double>(record.latencyMs));
    // The moment of this conversion; the record's own latency doesn't enter into it.
    ad.LoadTime = engine::utcNow();
    return ad;
}

std::string AdInfo::WaterfallText() const {
    if (Answers.empty()) return WaterfallName + ": <empty>";
    std::string text = WaterfallName + ":\n";
    for (const platform::AdAnswer& answer : Answers) {
        const std::string error = answer.message.empty() ? "" : " (" + answer.message + ")";
        text += "  " + answer.network + ": " + answer.status + error + ", " +
                std::to_string(answer.latencyMs) + "ms\n";
    }
    return text;
}

}  // namespace Kestrova::Ads
