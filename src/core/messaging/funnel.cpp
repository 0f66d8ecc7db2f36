/*
 * Gives a funnel one text identifier, whether it was made from a GUID or from free text, and
 * converts funnels to and from their DTO. A GUID-based funnel writes its text when first asked and
 * keeps it. Formatting works from the GUID, so free-text funnels support just the empty format.
 */
#include "core/api/funnel.h"

#include "core/api/funnel_dto.h"
#include "engine/base/error.h"
#include "engine/base/session.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"

namespace Kestrova::Tracking {
namespace {

using engine::Error;
using engine::Guid;

struct NullFunnel {
    FunnelPtr funnel = std::make_shared<Funnel>(Guid());
};

}  // namespace

// _guid must be declared before _id, or parse would read a string already moved away.
Funnel::Funnel(std::string id) : _guid(Guid::parse(id)), _id(std::move(id)) {
    if (engine::trim(_id).empty()) throw Error::argument("id");
}

const FunnelPtr& Funnel::Null() {
    return engine::Session::current().get<NullFunnel>().funnel;
}

const std::string& Funnel::Id() const {
    // An empty _id implies a GUID, since the text constructor rejects blank ids.
    if (_id.empty()) _id = _guid->text();
    return _id;
}

std::string Funnel::ToString(std::string_view format) const {
    if (format.empty()) return Id();
    if (!_guid) {
        throw Error(engine::ErrorKind::Format,
                    "Format specifiers are only supported for GUID-based funnels. This funnel was "
                    "constructed from an "
                    "arbitrary string identifier.");
    }
    if (const auto form = Guid::formOf(format)) return _guid->text(*form);
    throw Error(engine::ErrorKind::Format,
                "The format string '" + std::string(format) + "' is not supported.");
}

namespace Serialization {

ENGINE_DESCRIBE(FunnelDto) {
    FIELD(id);
    FIELD(s);
    FIELD(t);
    FIELD(f);
}

FunnelDto ToDto(const Funnel& funnel) {
    // Values go in by position and must follow the DTO's field order.
    return {funnel.Id(), funnel.Source, funnel.Trigger, funnel.Type};
}

FunnelPtr FromDto(const FunnelDto& dto) {
    if (dto.id.empty()) throw Error::argument("dto.id");
    auto funnel = std::make_shared<Funnel>(dto.id);
    funnel->Source = dto.s;
    funnel->Trigger = dto.t;
    funnel->Type = dto.f;
    return funnel;
}

}  // namespace Serialization
}  // namespace Kestrova::Tracking
