#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "engine/base/guid.h"

namespace Kestrova::Tracking {

// The identity of one flow of the player: the chain of screens, offers, purchases and rewards that one action sets
// off. It's handed along and attached to analytics events, which then share its id. Two funnels are the same flow
// when their ids are equal. `Source`, `Trigger` and `Type` say where the flow came from, and may be missing.
class Funnel {
public:
    Funnel() : Funnel(engine::Guid::random()) {}
    explicit Funnel(engine::Guid guid) : _guid(guid) {}
    explicit Funnel(std::string id);  // an argument error when blank

    // For code that has no flow at hand: 32 zeros.
    static const std::shared_ptr<Funnel>& Null();

    // As it was given, or 32 digits.
    const std::string& Id() const;
    // The id, or its number in one of the forms "N", "D", "B" and "P"; an error of the kind Format when the id isn't a
    // number.
    std::string ToString(std::string_view format = {}) const;
    bool operator==(const Funnel& other) const { return Id() == other.Id(); }

    std::optional<std::string> Source, Trigger, Type;

private:
    std::optional<engine::Guid> _guid;
    mutable std::string _id;  // made when somebody asks
};
using FunnelPtr = std::shared_ptr<Funnel>;

}  // namespace Kestrova::Tracking
