#pragma once

#include "host/api/service_collection.h"

namespace engine {
class TypeRegistry;
}
namespace Kestrova::Data {
class RecordCatalog;
}

namespace Kestrova::Tillwick {

class IWordleOffer {
public:
    virtual ~IWordleOffer() = default;
    // A word to guess, or a prize that waits.
    virtual bool IsOfferAvailable() = 0;
    // Both of today's words.
    virtual bool IsTodayGuessed() const = 0;
    // One of them, and the player isn't being offered one more row.
    virtual bool IsTodayLost() const = 0;
};

// The words of the day, and the calendar in which missed ones can be played again.
void AddWordGuessFeatures(IServiceCollection& services);
void AddWordGuessRecords(Data::RecordCatalog& catalog);
void registerWordGuessTypes(engine::TypeRegistry& types);

}  // namespace Kestrova::Tillwick
