#include "ads/framework/ad_values.h"

namespace Kestrova::Ads {

AdError AdError::From(const platform::AdFailure& failure) {
    using platform::IAdMediation;
    AdError error{failure.code, failure.message};
    if (!failure.mediatedMessage.empty()) error.ErrorMessage += " (" + failure.mediatedMessage + ")";
    switch (failure.code) {
        case IAdMediation::NoFill: error.ErrorCategory = AdErrorCategories::NoFill; break;
        case IAdMediation::NoNetwork:
        case IAdMediation::NetworkError: error.ErrorCategory = AdErrorCategories::NetworkError; break;
        case IAdMediation::NetworkTimeout: error.ErrorCategory = AdErrorCategories::TimeoutError; break;
        case IAdMediation::InvalidAdUnitId: error.ErrorCategory = AdErrorCategories::SetupError; break;
        case IAdMediation::FullscreenAdNotReady: error.ErrorCategory = AdErrorCategories::AdNotReady; break;
        case IAdMediation::FullscreenAdAlreadyLoading:
        case IAdMediation::FullscreenAdAlreadyShowing:
            error.ErrorCategory = AdErrorCategories::AdProviderBusy;
            break;
        default: break;
    }
    return error;
}

std::string AdError::ToString() const {
    const bool hasCategory = ErrorCategory != AdErrorCategories::Unknown;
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
    return {record.format + "." + record.unitId + "." + record.creativeId + "." + record.networkPlacement + "." +
                std::to_string(record.latencyMs),
            record.networkName, record.revenuePrecision, record.format, record.creativeId, record.waterfallName,
            record.revenue, nullptr};
}

}  // namespace Kestrova::Ads
