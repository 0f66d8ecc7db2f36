#pragma once

#include <string>
#include <utility>

#include "core/api/funnel.h"
#include "engine/base/type_name.h"

namespace Kestrova::Messaging {

// What is published on the message bus. Messages don't change once made; each belongs to the flow that caused
// it.
class Message {
public:
    // A new flow when none is given.
    explicit Message(Tracking::FunnelPtr funnel = {})
        : _funnel(funnel ? std::move(funnel) : std::make_shared<Tracking::Funnel>()) {}
    virtual ~Message() = default;

    const Tracking::FunnelPtr& Funnel() const { return _funnel; }
    virtual std::string ToString() const { return ClassName(); }

protected:
    std::string ClassName() const { return engine::classNameOf(*this); }

private:
    Tracking::FunnelPtr _funnel;
};

}  // namespace Kestrova::Messaging
