#pragma once

#include <string>

#include "engine/base/task.h"

namespace platform {

// The platform's privacy-consent form. Every request answers, and never inside the call.
class IConsentPlatform {
public:
    enum class Status { Unknown = 0, NotRequired = 1, Required = 2, Obtained = 3 };
    enum class PrivacyOptions { Unknown = 0, NotRequired = 1, Required = 2 };
    struct Info {
        Status status = Status::Unknown;
        PrivacyOptions privacyOptions = PrivacyOptions::Unknown;
        bool isFormAvailable = false;
        bool canRequestAds = false;
    };

    virtual ~IConsentPlatform() = default;
    // Fresh information; fails with an error whose code is the platform's.
    virtual engine::Task<Info> requestInfo(bool underAgeOfConsent) = 0;
    virtual Info cachedInfo() const = 0;
    // Shows the form when one is required, and ends when it is closed.
    virtual engine::Task<void> showFormIfRequired() = 0;
    // What the form stored under one of the public "IABTCF_" keys.
    virtual std::string storedText(const std::string& key) const = 0;
};

// A desktop needs no consent form.
class DesktopConsent final : public IConsentPlatform {
public:
    engine::Task<Info> requestInfo(bool underAgeOfConsent) override;
    Info cachedInfo() const override;
    engine::Task<void> showFormIfRequired() override;
    std::string storedText(const std::string& key) const override;
};

}  // namespace platform
