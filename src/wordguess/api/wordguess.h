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
    // Today's words are guessed, or one of them is lost.
    virtual bool IsTodayDecided() const = 0;
};

// The words of the day, and the calendar in which missed ones can be played again.
void AddWordGuessFeatures(IServiceCollection& services);
void AddWordGuessRecords(Data::RecordCatalog& catalog);
void registerWordGuessTypes(engine::TypeRegistry& types);

}  // namespace Kestrova::Tillwick
