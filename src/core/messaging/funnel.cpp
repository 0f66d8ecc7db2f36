#include "core/api/funnel.h"

#include "engine/base/error.h"
#include "engine/base/random.h"
#include "engine/base/session.h"

namespace Kestrova::Tracking {
namespace {

struct NullFunnel {
    FunnelPtr funnel = std::make_shared<Funnel>(std::string(32, '0'));
};

}  // namespace

Funnel::Funnel() : _id(engine::newId32()) {}

Funnel::Funnel(std::string id) : _id(std::move(id)) {
    if (_id.find_first_not_of(" \t\r\n\v\f") == std::string::npos) throw engine::Error::argument("id");
}

const FunnelPtr& Funnel::Null() {
    return engine::Session::current().get<NullFunnel>().funnel;
}

}  // namespace Kestrova::Tracking
