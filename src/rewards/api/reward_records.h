#pragma once

namespace Kestrova::Data {
class RecordCatalog;
}

namespace Kestrova::Tillwick {

// The sections of the configuration that the features of rewards read.
void AddRewardRecords(Data::RecordCatalog& catalog);

}  // namespace Kestrova::Tillwick
