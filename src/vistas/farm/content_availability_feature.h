#pragma once

#include <memory>
#include <string_view>

#include "features/api/product_feature.h"
#include "features/api/product_records.h"
#include "vistas/api/content_availability.h"
#include "vistas/api/farm_assets.h"
#include "vistas/api/farm_records.h"

namespace Kestrova::Vistas {

// Farms can ship before they are opened: the configuration says how far players may go, by the application's version and
// the date.
class VistasContentAvailabilityFeature final
    : public Tillwick::AbstractFeature<Tillwick::VistasContentAvailabilityConfig, Tillwick::NoRecord>,
      public IVistasContentAvailability {
public:
    VistasContentAvailabilityFeature(Tillwick::FeatureContext& context, Tillwick::IFarmDataSet& farms);

    const VistasContentAvailabilityInfo& ContentState() const override { return _contentState; }
    bool IsOutOfContent() const override;
    void SetContentState(VistasContentAvailabilityInfo state);

protected:
    engine::Task<void> InitializeAsync(
        std::shared_ptr<const Tillwick::VistasContentAvailabilityConfig> config,
        engine::CancelToken token) override;

private:
    // None when the configuration has nothing that can be used.
    const Tillwick::VistasContentAvailabilityStateDto* ChooseState(
        const Tillwick::VistasContentAvailabilityConfig* config);
    void LogError(std::string_view problem);
    static bool IsLocationComplete(const TaskGroup& group);

    Tillwick::IFarmDataSet& _farmData;
    VistasContentAvailabilityInfo _contentState;
};

}  // namespace Kestrova::Vistas
