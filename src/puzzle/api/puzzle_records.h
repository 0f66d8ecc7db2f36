#pragma once

namespace Kestrova::Data {
class RecordCatalog;
}

namespace Kestrova::Tillwick {

// The sections of the configuration that levels read.
void AddPuzzleRecords(Data::RecordCatalog& catalog);

}  // namespace Kestrova::Tillwick
