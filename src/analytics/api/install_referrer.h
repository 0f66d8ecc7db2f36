#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/base/datetime.h"
#include "engine/base/maps.h"
#include "host/api/service_collection.h"

namespace Kestrova::InstallReferrer {

// Where this install came from. Texts are empty when they aren't known. Two records are equal when they have
// the same attribution values.
class InstallReferrerInfo {
public:
    using Values = engine::OrderedMapIgnoringCase<std::string>;

    InstallReferrerInfo() = default;
    explicit InstallReferrerInfo(const Values& attributionInfo);

    // The attribution values as they stand in an address.
    std::string Query() const;
    // All of it in one text, without ":" and "|". Whatever can't be read back stays unknown.
    std::string ToCsv() const;
    static InstallReferrerInfo FromCsv(std::string_view text);
    // The first value of a name counts.
    static Values ParseQuery(std::string_view query);

    bool operator==(const InstallReferrerInfo& other) const { return Query() == other.Query(); }

    std::string Source, Campaign, Medium, Content, Term;
    std::optional<engine::DateTime> InstallClickTime, InstallTime;

private:
    Values _attributionInfo;  // ordered by name
};

}  // namespace Kestrova::InstallReferrer

namespace Kestrova::InstallReferrer::Singular {

// Start-up asks the attribution service where the install came from ("RequestSingularInstallReferrer"), where
// the service can tell. Segments of players read the answer from the settings.
void AddSingularInstallReferrer(IServiceCollection& services);

}  // namespace Kestrova::InstallReferrer::Singular
