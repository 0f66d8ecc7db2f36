/*
 * Lists the fields of three structs for ENGINE_DESCRIBE; a member added to one needs its own FIELD
 * line here to be described.
 */
#include "features/api/feature_config.h"

#include "engine/base/type_builder.h"

namespace Kestrova::Features {

ENGINE_DESCRIBE(FeatureConfig) {
    FIELD(f);
    FIELD(sg);
    FIELD(s);
    FIELD(dx);
}

ENGINE_DESCRIBE(FeatureCampaignDto) {
    FIELD(id);
    FIELD(sg);
    FIELD(s);
    FIELD(n);
    FIELD(t);
    FIELD(st);
    FIELD(et);
    FIELD(d);
    FIELD(cd);
    FIELD(dx);
}

ENGINE_DESCRIBE(FeatureCampaignState) {
    FIELD(cid);
    FIELD(tsa);
}

}  // namespace Kestrova::Features
