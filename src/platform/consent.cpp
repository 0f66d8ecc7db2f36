/*
 * Answers every consent question with fixed values: no form is required and ads may be requested,
 * with requests and the form's showing delayed by a frame.
 */
#include "platform/consent.h"

#include "engine/base/async.h"

namespace platform {

engine::Task<IConsentPlatform::Info> DesktopConsent::requestInfo(bool) {
    co_await engine::nextFrame();
    co_return cachedInfo();
}

IConsentPlatform::Info DesktopConsent::cachedInfo() const {
    return {Status::NotRequired, PrivacyOptions::NotRequired, false, true};
}

engine::Task<void> DesktopConsent::showFormIfRequired() {
    return engine::nextFrame();
}
std::string DesktopConsent::storedText(const std::string&) const {
    return {};
}

}  // namespace platform
