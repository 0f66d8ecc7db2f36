#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "core/api/funnel.h"
#include "engine/base/datetime.h"
#include "engine/base/object.h"
#include "engine/base/past_time.h"

namespace Kestrova {
class IUrlResolver;
}
namespace Kestrova::Logging {
class ILogger;
}
namespace Kestrova::Messaging {
class IMessenger;
}

namespace Kestrova::Features {

// Who a challenge belongs to.
class IFeatureChallengeContext {
public:
    virtual ~IFeatureChallengeContext() = default;
    virtual Logging::ILogger& Logger() = 0;
    virtual Messaging::IMessenger& Messenger() = 0;
    virtual const IUrlResolver& UrlResolver() const = 0;
    virtual bool IsEnabled() const = 0;
    virtual bool IsPaused() const = 0;
    // For what a challenge does of its own accord; `trigger` says where.
    virtual Tracking::FunnelPtr CreateFunnel(const std::string& trigger) = 0;
};

// A task inside a live feature: it is started, advances to a maximum and is completed, within a time limit when it has
// one, and perhaps again after a cool-down. Its owner saves and restores it. Operations that begin with Try answer false,
// and change nothing, when the rules don't allow them or there is no owner.
class FeatureChallenge : public engine::Object {
public:
    explicit FeatureChallenge(std::string id) : _id(std::move(id)) {}

    virtual const std::string& Id() const { return _id; }
    // An error while it belongs to somebody else; none gives it up.
    void SetContext(IFeatureChallengeContext* owner);
    IFeatureChallengeContext* Context() const { return _context; }

    std::string Description() const { return GetDescription(_descriptionKey, _description); }
    void SetDescription(std::string key, std::string text);
    const std::string& CtaDeeplink() const { return _ctaDeeplink; }
    void SetCtaDeeplink(std::string link) { _ctaDeeplink = std::move(link); }
    std::string CtaImageUrl() const { return GetCtaImageUrl(_ctaImagePath); }
    void SetCtaImagePath(std::string path) { _ctaImagePath = std::move(path); }

    std::int32_t Progress() const { return _progress; }
    std::int32_t MaxProgress() const { return _maxProgress; }
    void SetMaxProgress(std::int32_t value);
    void SetRepeatable(bool repeatable) { _repeatable = repeatable; }
    // Zero for none.
    engine::TimeSpan Cooldown() const { return _cooldown; }
    void SetCooldown(engine::TimeSpan span) { _cooldown = span; }
    engine::TimeSpan Timeout() const { return _timeout; }
    void SetTimeout(engine::TimeSpan span) { _timeout = span; }
    // DateTime::min() for never.
    engine::DateTime StartTime() const { return _startTime.original(); }
    engine::DateTime EndTime() const { return _endTime.original(); }

    bool IsValid() const { return CheckValid(); }
    bool IsEnabled() const { return _context && _context->IsEnabled(); }
    bool IsActive() const { return IsStarted() && !IsEnded(); }
    // It could be started now.
    bool IsAvailable() const;
    bool IsCompleted() const { return _progress >= _maxProgress && IsEnded(); }
    bool IsOnCooldown() const;
    bool IsExpired() const;
    engine::TimeSpan TimeLeft() const;

    bool TryStart(Tracking::FunnelPtr funnel = nullptr);
    // Stops at the maximum, which completes the challenge.
    bool TrySetProgress(std::int32_t progress, Tracking::FunnelPtr funnel = nullptr);
    bool TryAddProgress(std::int32_t amount, Tracking::FunnelPtr funnel = nullptr);
    // Also past the time limit. Without `updateProgress` it may end unfinished.
    bool TrySetCompleted(bool updateProgress, Tracking::FunnelPtr funnel = nullptr);
    // An error where the others answer false.
    void SetProgress(std::int32_t progress, Tracking::FunnelPtr funnel = nullptr);
    void AddProgress(std::int32_t amount, Tracking::FunnelPtr funnel = nullptr);

    // What was saved, as it was.
    void SetState(std::int32_t progress, engine::DateTime startTime, engine::DateTime endTime);
    void Reset();
    std::string ToString() const;

protected:
    virtual std::string GetDescription(const std::string& key, const std::string& text) const { return text; }
    virtual std::string GetCtaImageUrl(const std::string& path) const;
    virtual bool CheckValid() const { return _context != nullptr; }
    virtual bool CanStart(engine::DateTime now) const;
    virtual bool CanSetProgress(engine::DateTime now) const;
    virtual bool CanSetCompleted(engine::DateTime now) const;

    // Errors in these are logged, and what has happened stands.
    virtual void OnInitialize() {}  // before anything else that is counted
    virtual void OnStart(engine::DateTime now, const Tracking::FunnelPtr& funnel) = 0;
    virtual std::int32_t OnSetProgress(engine::DateTime now, std::int32_t progress,
                                       const Tracking::FunnelPtr& funnel);
    virtual void OnProgressChanged(engine::DateTime now, const Tracking::FunnelPtr& funnel) = 0;
    virtual void OnCompleted(engine::DateTime now, const Tracking::FunnelPtr& funnel) = 0;
    virtual void OnReset() {}

private:
    bool IsStarted() const { return _startTime != engine::DateTime::min(); }
    bool IsEnded() const { return _endTime != engine::DateTime::min(); }
    bool MayAct() const;
    void Initialize();
    void TellProgress(engine::DateTime now, const Tracking::FunnelPtr& funnel);
    void TellCompleted(engine::DateTime now, const Tracking::FunnelPtr& funnel);
    template <class Call>
    void Guarded(const char* name, Call call);

    const std::string _id;
    IFeatureChallengeContext* _context = nullptr;
    std::string _ctaDeeplink, _ctaImagePath, _description, _descriptionKey;
    engine::TimeSpan _cooldown, _timeout;
    std::int32_t _progress = 0, _maxProgress = 0;
    bool _repeatable = false, _initialized = false;
    engine::PastTime _startTime, _endTime;
};

}  // namespace Kestrova::Features
