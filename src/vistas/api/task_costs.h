#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "data/api/data_provider.h"
#include "data/api/record_catalog.h"

namespace Kestrova::Tillwick {

// Other prices for one task than those that it was made with. Players are in one of three groups.
struct TasksCostOverrideData {
    ENGINE_RECORD(TasksCostOverrideData)
    std::string f, l, t;          // farm, location, task
    std::vector<std::int32_t> p;  // shovels for "A", "B" and "C"
    // Looks for each group, in the order in which they are shown, with four numbers each: the look's id, its price in
    // coins, that of changing to it later, and whether a video pays it: 0 no, 1 as well, 2 only a video.
    std::vector<std::int32_t> a, b, c;
};

struct TasksCostConfig : Data::StructuredData {
    ENGINE_RECORD_OF(TasksCostConfig, Data::StructuredData)
    std::vector<TasksCostOverrideData> costs;
};

// What one group pays for a look. The given values stay where the record says nothing.
struct ChoicePrices {
    std::int32_t choice = 0, reChoice = 0, ordinal = 0;
    bool isRewarded = false, isRvOnly = false;
};
void OverridePrices(const TasksCostOverrideData& record, std::string_view group, std::int32_t choiceId,
                    ChoicePrices& prices);

// The sections of the configuration that farms read.
void AddVistasRecords(Data::RecordCatalog& catalog);

}  // namespace Kestrova::Tillwick
