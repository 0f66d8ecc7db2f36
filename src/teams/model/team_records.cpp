/*
 * Describes the fields of the team records to the engine's type system, one block for each record.
 * The objects in team.cpp and the feature read their values from these records.
 */
#include "teams/api/team_records.h"

#include "engine/base/type_builder.h"

namespace Kestrova::Teams {

ENGINE_DESCRIBE(TeamMemberDto) {
    FIELD(uid);
    FIELD(n);
    FIELD(l);
    FIELD(bp);
    FIELD(ha);
    FIELD(r);
    FIELD(a);
    FIELD(o);
}
// Here r is what the owner collects and cr what a helper gets.
ENGINE_DESCRIBE(TeamHelpRequestDto) {
    FIELD(id);
    FIELD(uid);
    FIELD(ct);
    FIELD(crt);
    FIELD(rt);
    FIELD(s);
    FIELD(p);
    FIELD(pmax);
    FIELD(r);
    FIELD(cr);
    FIELD(he);
    FIELD(cd);
    FIELD(rc);
}
ENGINE_DESCRIBE(TeamGiftDto) {
    FIELD(id);
    FIELD(owner);
    FIELD(expirationTime);
    FIELD(createdAt);
    FIELD(updatedAt);
    FIELD(status);
    FIELD(ownerName);
    FIELD(bundle);
    FIELD(bundleName);
    FIELD(teamId);
    FIELD(isCollected);
    FIELD(type);
    FIELD(page_type);
    FIELD(funnel_id);
    FIELD(option_id);
}
ENGINE_DESCRIBE(TeamJoinRequestDto) {
    FIELD(id);
    FIELD(uid);
    FIELD(tid);
    FIELD(n);
    FIELD(icon);
}
ENGINE_DESCRIBE(TeamMessageDto) {
    FIELD(id);
    FIELD(type);
    FIELD(text);
    FIELD(ts);
    FIELD(owner);
    FIELD(ownerName);
    FIELD(localizationKey);
}
// The lists m, hr and gifts may be missing; Team::FromDto then keeps what it has.
ENGINE_DESCRIBE(TeamDto) {
    FIELD(id);
    FIELD(n);
    FIELD(d);
    FIELD(cap);
    FIELD(mc);
    FIELD(p);
    FIELD(l);
    FIELD(a);
    FIELD(icon);
    FIELD(iconBg);
    FIELD(m);
    FIELD(hs);
    FIELD(hr);
    FIELD(gifts);
}

}  // namespace Kestrova::Teams
