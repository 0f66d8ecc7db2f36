#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/type_info.h"
#include "features/api/impression_filter.h"

namespace Kestrova::Messaging {
class IMessenger;
}

namespace Kestrova::Features {

class FeatureTrigger;

// A trigger as the configuration describes it: a name for the moment, a filter, and a few parameters that the
// trigger's class knows the meaning of.
struct FeatureTriggerDto : Filters::ImpressionFilterDto {
    ENGINE_RECORD_OF(FeatureTriggerDto, Filters::ImpressionFilterDto)
    std::string id;  // any letter case
    std::string xs;
    std::int32_t xi = 0, yi = 0;
};

// Whom an active trigger serves.
class IFeatureTriggerContext {
public:
    virtual ~IFeatureTriggerContext() = default;
    virtual Messaging::IMessenger& Messenger() = 0;
    // The trigger's moment has come, and its filter let it through.
    virtual void OnTrigger(FeatureTrigger& trigger) = 0;
};

// A moment at which a feature may show itself, such as the end of a level. Game code asks a plain trigger by its id
// whether this occurrence counts; derived ones listen for it themselves while they are active (see message_trigger.h).
class FeatureTrigger {
public:
    explicit FeatureTrigger(std::string id = {}) : _id(std::move(id)) {}
    explicit FeatureTrigger(const FeatureTriggerDto& config);
    FeatureTrigger(const FeatureTrigger&) = delete;
    virtual ~FeatureTrigger() = default;

    const std::string& Id() const { return _id; }
    // None while it isn't active.
    IFeatureTriggerContext* Context() const { return _context; }
    std::int32_t Frequency() const { return _filter ? _filter->Frequency() : 0; }
    std::int32_t SkipCount() const { return _filter ? _filter->SkipCount() : 0; }
    std::int32_t TakeCount() const { return _filter ? _filter->TakeCount() : 0; }
    void SetTakeCount(std::int32_t value);

    virtual void Activate(IFeatureTriggerContext& context) { _context = &context; }
    // Whether the next occurrence would count.
    virtual bool WillUpdate() const { return !_filter || _filter->Peek(); }
    // Counts an occurrence.
    virtual bool TryUpdate() { return !_filter || _filter->MoveNext(); }
    // Ends its activity; the filter starts over.
    virtual void Reset();
    std::string ToString() const;

private:
    std::string _id;
    std::optional<Filters::ImpressionFilter> _filter;
    IFeatureTriggerContext* _context = nullptr;
};

// Makes the trigger of a record, or none for an id that it doesn't know.
class IFeatureTriggerFactory {
public:
    virtual ~IFeatureTriggerFactory() = default;
    virtual std::unique_ptr<FeatureTrigger> CreateTrigger(const FeatureTriggerDto& config) = 0;
};

// The triggers of one campaign, in the order of their records.
class FeatureTriggerCollection {
public:
    void Add(std::unique_ptr<FeatureTrigger> trigger) { _triggers.push_back(std::move(trigger)); }
    // The first one of this id, in any letter case.
    FeatureTrigger* TryGetTrigger(std::string_view id) const;
    bool TryUpdateTrigger(std::string_view id) const;
    // Ends the activity of all.
    void Reset();

    int Count() const { return static_cast<int>(_triggers.size()); }
    auto begin() const { return _triggers.begin(); }
    auto end() const { return _triggers.end(); }

private:
    std::vector<std::unique_ptr<FeatureTrigger>> _triggers;
};

}  // namespace Kestrova::Features
