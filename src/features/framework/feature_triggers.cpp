/*
 * Pairs each trigger with an optional impression filter and finds triggers by id in a collection.
 * The filter comes from the config or is made later by SetTakeCount.
 */
#include "features/api/feature_triggers.h"

#include "engine/base/text.h"
#include "engine/base/type_builder.h"

namespace Kestrova::Features {

ENGINE_DESCRIBE(FeatureTriggerDto) {
    FIELD(id);
    FIELD(xs);
    FIELD(xi);
    FIELD(yi);
}

FeatureTrigger::FeatureTrigger(const FeatureTriggerDto& config) : _id(config.id) {
    // ToFilter uses q as the frequency. When it is 0 or less no filter is made, and the other
    // filter settings in the config have no effect.
    if (config.q > 0) _filter = config.ToFilter();
}

void FeatureTrigger::SetTakeCount(std::int32_t value) {
    // Each time, so far.
    if (!_filter) _filter.emplace().SetFrequency(1);
    _filter->SetTakeCount(value);
}

void FeatureTrigger::Reset() {
    if (_filter) _filter->Reset();
    _context = nullptr;
}

std::string FeatureTrigger::ToString() const {
    return "{Id=" + _id + ", Frequency=" + std::to_string(Frequency()) +
           ", Skip=" + std::to_string(SkipCount()) + ", Take=" + std::to_string(TakeCount()) + "}";
}

// Case is ignored and the first match wins. An empty id finds nothing, even if a trigger has an
// empty id.
FeatureTrigger* FeatureTriggerCollection::TryGetTrigger(std::string_view id) const {
    if (id.empty()) return nullptr;
    for (const auto& trigger : _triggers) {
        if (engine::equalsIgnoreCase(trigger->Id(), id)) return trigger.get();
    }
    return nullptr;
}

// False means either an unknown id or a trigger that declined.
bool FeatureTriggerCollection::TryUpdateTrigger(std::string_view id) const {
    FeatureTrigger* trigger = TryGetTrigger(id);
    return trigger && trigger->TryUpdate();
}

void FeatureTriggerCollection::Reset() {
    for (const auto& trigger : _triggers) trigger->Reset();
}

}  // namespace Kestrova::Features
