/*
 * Decides which boosters may be used in levels, and keeps those once activated in the save.
 * TryActivateBooster is the way in: it adds an item to the set because the level lies in the
 * campaign's range, or because the player owns one. TryGetActiveBooster and TryInstantBuyBooster
 * only read that set together with the active campaign, so they find nothing for an item that was
 * never activated. FetchAsync fills the set from the save, and GetSerializableState writes it
 * back.
 */
#include "rewards/boosters/in_game_boosters_feature.h"

#include <algorithm>

#include "engine/base/type_builder.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(InGameBoosterDto) {
    FIELD(bt);
    FIELD(minl);
    FIELD(maxl);
    FIELD(fra);
    FIELD(ibp);
    FIELD(itr);
}
ENGINE_DESCRIBE(InGameBoostersCampaignDto) {
    FIELD(bs);
}
ENGINE_DESCRIBE(InGameBoostersConfig) {
    FIELD(c);
    MARK("tag", "inGameBoosters");
}
ENGINE_DESCRIBE(InGameBoostersFeatureState) {
    FIELD(ab);
}

// Five of the eight kinds are reached from an item. No item leads to BombH, BombV or Hose.
std::optional<InGameBoosterType> InGameBoostersCampaign::TryGetInGameBooster(SkuId sku) {
    switch (sku) {
        case SkuId::Hammer:
            return InGameBoosterType::Hammer;
        case SkuId::Fireworks:
            return InGameBoosterType::Fireworks;
        case SkuId::MagicWand:
            return InGameBoosterType::MagicWand;
        case SkuId::InGamePecker:
            return InGameBoosterType::InGamePecker;
        case SkuId::Bomb:
            return InGameBoosterType::Bomb;
        default:
            return std::nullopt;
    }
}

InGameBoostersFeature::InGameBoostersFeature(Features::FeatureContext& context)
    : AbstractFeature(context, {.Tag = "InGameBoosters"}, -1) {}

std::unique_ptr<InGameBoostersCampaign> InGameBoostersFeature::CreateCampaign(
    const InGameBoostersCampaignDto& config) {
    return std::make_unique<InGameBoostersCampaign>(*this, config);
}

bool InGameBoostersFeature::TryActivateBooster(SkuId sku, int level) {
    const auto type = InGameBoostersCampaign::TryGetInGameBooster(sku);
    if (InGameBoostersCampaign* campaign = TryUpdateCampaign(); campaign && type) {
        // An activated booster matches at every level, a new one only within its range. With minl
        // 5 and maxl 10, level 12 is refused to a new booster and granted to an activated one.
        const auto booster = std::ranges::find_if(campaign->Boosters, [&](const InGameBoosterDto& entry) {
            return entry.bt == *type && (IsActivated(sku) || (entry.minl <= level && level <= entry.maxl));
        });
        if (booster != campaign->Boosters.end()) {
            // The insertion tells whether the item is new. A known one leaves here, so the gift
            // below is given once: with fra 3 the first call adds 3, and later calls add none.
            if (!_activatedBoosters.insert(sku).second) return true;
            SetChangedAndDirty();
            if (booster->fra > 0) {
                Inventory().Add({sku, booster->fra}, {Tag(), Tag(), CreateFunnel(Tag(), Tag())});
            }
            return true;
        }
    }
    // Reached without a campaign, for an item that is no booster, or when no entry fits.
    if (!IsInitializedAndEnabled()) return false;
    // Owning one activates it without a gift, and a later call within the range of levels then
    // gives none either.
    if (Inventory().GetAmount(sku) > 0 && _activatedBoosters.insert(sku).second) SetChangedAndDirty();
    return IsActivated(sku);
}

// Changes nothing and doesn't look at the level; that was settled when the booster was activated.
std::optional<InGameBooster> InGameBoostersFeature::TryGetActiveBooster(SkuId sku) const {
    const InGameBoostersCampaign* campaign = ActiveCampaign();
    const auto type = InGameBoostersCampaign::TryGetInGameBooster(sku);
    if (!campaign || !type || !IsActivated(sku)) return std::nullopt;
    const auto booster = std::ranges::find(campaign->Boosters, *type, &InGameBoosterDto::bt);
    if (booster == campaign->Boosters.end()) return std::nullopt;
    return InGameBooster{booster->ibp, booster->itr};
}

bool InGameBoostersFeature::TryInstantBuyBooster(SkuId sku) const {
    const auto booster = TryGetActiveBooster(sku);
    // Only compares and takes no coins. At a price of 50, 50 coins are enough and 49 are not; a
    // price of 0 is refused however many coins there are.
    return booster && booster->IsInstantBuyBooster() &&
           Inventory().GetAmount(SkuId::Coins) >= booster->buyPrice;
}

std::optional<std::vector<std::string>> InGameBoostersFeature::BoosterNames() {
    const InGameBoostersCampaign* campaign = TryGetCampaign();
    // No campaign gives none, while a campaign without boosters gives an empty list.
    if (!campaign) return std::nullopt;
    std::vector<std::string> names;
    for (const InGameBoosterDto& booster : campaign->Boosters) names.push_back(engine::enumName(booster.bt));
    return names;
}

std::optional<InGameBoostersFeatureState> InGameBoostersFeature::GetSerializableState() {
    if (_activatedBoosters.empty()) return std::nullopt;
    InGameBoostersFeatureState state;
    for (const SkuId sku : _activatedBoosters) state.ab.push_back(static_cast<std::int32_t>(sku));
    return state;
}

engine::Task<void> InGameBoostersFeature::FetchAsync(std::optional<InGameBoostersFeatureState> state,
                                                     engine::CancelToken token) {
    // Clearing first keeps items of an earlier fetch out of the set. The state is read before it
    // is moved to the base class.
    _activatedBoosters.clear();
    if (state) {
        for (const std::int32_t sku : state->ab) _activatedBoosters.insert(static_cast<SkuId>(sku));
    }
    return AbstractFeature::FetchAsync(std::move(state), std::move(token));
}

}  // namespace Kestrova::Tillwick
