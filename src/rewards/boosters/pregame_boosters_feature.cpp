/*
 * Ties the configuration section tagged "pregameboosters", with its list of campaigns, to a
 * feature constructed under the name "PregameBoostersFeature".
 */
#include "rewards/boosters/pregame_boosters_feature.h"

#include "engine/base/type_builder.h"
#include "features/api/feature_collection.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(PregameBoostersCampaignDto) {}
ENGINE_DESCRIBE(PregameBoostersConfig) {
    FIELD(c);
    MARK("tag", "pregameboosters");
}

PregameBoostersFeature::PregameBoostersFeature(FeatureContext& context)
    : AbstractFeature(context, ProductFeatureAttribute("PregameBoostersFeature")) {}

}  // namespace Kestrova::Tillwick
