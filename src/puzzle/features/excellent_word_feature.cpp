/*
 * Picks a praise for a word by its length, from campaigns filtered by time and by the player's
 * segments. InitializeAsync rebuilds the campaigns from the config. TryGetCongratulation chooses
 * one of them and moves on through its list, with the last praise given as the only memory of
 * where it stands.
 */
#include "puzzle/features/excellent_word_feature.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "features/api/feature_collection.h"
#include "features/api/segment_filtering.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(ExcellentWordCampaignDto) {
    FIELD(ln);
    FIELD(ct);
}
ENGINE_DESCRIBE(ExcellentWordConfig) {
    FIELD(c);
    MARK("tag", "excellentWord");
}

ExcellentWordFeature::ExcellentWordFeature(FeatureContext& context)
    : AbstractFeature(context, ProductFeatureAttribute("ExcellentWordFeature")) {}

engine::Task<void> ExcellentWordFeature::InitializeAsync(std::shared_ptr<const ExcellentWordConfig> config,
                                                         engine::CancelToken) {
    // Cleared before the check, so a missing config leaves no campaigns from an earlier one.
    _campaigns.clear();
    if (!config) co_return;
    for (const ExcellentWordCampaignDto& campaign : config->c) {
        // Without a praise it has nothing to say.
        if (!campaign.ct.empty()) _campaigns.push_back(std::make_unique<Campaign>(*this, campaign));
    }
}

// A call that finds a campaign uses up a turn, so ask once for each praise to be shown.
std::optional<ExcellentWordType> ExcellentWordFeature::TryGetCongratulation(int wordLength) {
    if (!IsInitializedAndEnabled()) return std::nullopt;
    const engine::DateTime now = engine::utcNow();
    const Campaign* campaign = Segments::FilterOne<decltype(_campaigns), Campaign>(
        _campaigns, *Context().SegmentQueryable.Query(), [&](const Campaign& candidate) {
            return candidate.LettersNumber == wordLength && candidate.Filter(now);
        });
    if (!campaign) return std::nullopt;

    // The one after the last; what comes from another campaign begins the list anew.
    const auto& types = campaign->CongratulationType;
    const auto last = std::ranges::find(types, _lastCongratulationType);
    const bool hasNext = last != types.end() && last + 1 != types.end();
    // With praises A, B, C: after A comes B, and after C or a praise not in the list comes A.
    // front() needs a list that isn't empty, which InitializeAsync ensures.
    _lastCongratulationType = hasNext ? *(last + 1) : types.front();
    engine::logInfo("[" + Tag() + "] campaign ID = " + std::to_string(campaign->Id()) +
                    " word = " + std::string(engine::enumName(_lastCongratulationType)));
    return _lastCongratulationType;
}

}  // namespace Kestrova::Tillwick
