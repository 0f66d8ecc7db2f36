#include "gifts/welcome/welcome_features.h"

#include "engine/base/type_builder.h"
#include "features/api/feature_collection.h"
#include "player/api/player2.h"
#include "ui/api/popups.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(WelcomeBonusConfig) {
    FIELD(bonus);
    MARK("tag", "welcome_bonus");
}

WelcomeBonusFeature::WelcomeBonusFeature(FeatureContext& context)
    : AbstractFeature(context, ProductFeatureAttribute("WelcomeBonusFeature")) {}

engine::Task<void> WelcomeBonusFeature::InitializeAsync(std::shared_ptr<const WelcomeBonusConfig> config,
                                                        engine::CancelToken) {
    if (!config || !Player().IsFirstRun()) co_return;
    _bonus = config->bonus;
    Inventory().Add(_bonus, {Tag(), Tag(), CreateFunnel({}, "first_run")},
                    static_cast<std::int32_t>(Marrowtap::PopupID::welcome_back_gift));
}

}  // namespace Kestrova::Tillwick
