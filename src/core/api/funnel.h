#pragma once

#include <memory>
#include <optional>
#include <string>

namespace Kestrova::Tracking {

// The identity of one flow of the player: the chain of screens, offers, purchases and rewards that one action sets
// off. It's handed along and attached to analytics events, which then share its id. Two funnels are the same flow
// when their ids are equal. `Source`, `Trigger` and `Type` say where the flow came from, and may be missing.
class Funnel {
public:
    Funnel();                         // a new random id
    explicit Funnel(std::string id);  // an argument error when blank

    // For code that has no flow at hand: 32 zeros.
    static const std::shared_ptr<Funnel>& Null();

    const std::string& Id() const { return _id; }
    bool operator==(const Funnel& other) const { return _id == other._id; }

    std::optional<std::string> Source, Trigger, Type;

private:
    std::string _id;
};
using FunnelPtr = std::shared_ptr<Funnel>;

}  // namespace Kestrova::Tracking
