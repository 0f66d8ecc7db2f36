#pragma once

#include <functional>
#include <string>

#include "features/api/feature_config.h"
#include "host/api/placements.h"

namespace Kestrova {
class IPlayer;
}

namespace Kestrova::Tillwick {

class IPromoGlobalCooldownProvider;
class PlacementCollection;

// The moments at which a promotion may open by itself.
ENGINE_ENUM(ThreePartedPromotionTrigger, std::int32_t, None = 0, LevelCompleted = 1, TaskCompleted = 2,
            LocationCompleted = 3, InLevelStoreClosedNoPurchase = 4, PiggyNotPurchasedLobby = 5,
            LevelBackToLobby = 6, OutOfBoosters = 11, WrongWord = 12, Login = 13, InterstitialWatched = 14,
            AfterPurchase = 15)

// A campaign with such a moment. Field names are the configuration's keys.
struct TriggeredCampaignDto : Features::FeatureCampaignDto {
    ENGINE_RECORD_OF(TriggeredCampaignDto, Features::FeatureCampaignDto)
    ThreePartedPromotionTrigger tr = ThreePartedPromotionTrigger::None;
    std::int32_t aInt = 0;  // from this level on; 0 for any
    std::string aStr;       // the task or location
    std::int32_t tri = 0;   // the first occasion that counts, from 1 on
    std::int32_t trf = 0;   // and then each so-manieth
    std::int32_t trcd = 0;  // minutes between two openings
    std::int32_t mic = 0;   // how often in all; 0 for any number
    std::string h;          // address of the picture at the head of its window
};

struct TriggeredCampaignState : Features::FeatureCampaignState {
    ENGINE_RECORD_OF(TriggeredCampaignState, Features::FeatureCampaignState)
    std::int32_t ic = 0;   // times it has opened by itself
    std::int64_t ltt = 0;  // the last time, in Unix seconds
};

// Whether an occasion is one for the promotion.
class PromotionTrigger final {
public:
    PromotionTrigger(const TriggeredCampaignDto& config, const IPlayer& player);

    ThreePartedPromotionTrigger Type() const { return _type; }
    // `text` is the task or location that the moment is about.
    bool TryUpdate(ThreePartedPromotionTrigger moment, const std::string* text, const std::string& featureTag,
                   IPromoGlobalCooldownProvider& cooldown);
    // The player has opened it himself.
    void CountOpening() { _filter.MoveNext(); }
    void Reset() { _filter.Reset(); }
    void Save(TriggeredCampaignState& state) const;
    void Restore(const TriggeredCampaignState& state);
    // As analytics tell it.
    std::string Argument() const { return _text.empty() ? std::to_string(_level) : _text; }

private:
    const IPlayer& _player;
    const ThreePartedPromotionTrigger _type;
    const std::int32_t _level;
    const std::string _text;
    Filters::ImpressionFilter _filter;
};

// Asks at each of these moments for the action that opens the promotion; none when it isn't its time.
using TriggeredAction = std::function<ActionPtr(ThreePartedPromotionTrigger moment, const std::string* text,
                                                PlacementArgs& args)>;
void ListenForTriggers(PlacementCollection& placements, const TriggeredAction& tryCreate);

}  // namespace Kestrova::Tillwick
