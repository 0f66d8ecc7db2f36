#pragma once

#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/base/datetime.h"
#include "engine/base/record.h"
#include "features/api/product_records.h"
#include "features/api/segments.h"

// A seasonal quest as the player has it: items that are found in levels lead through the levels of a track, and each
// of those holds up to three boxes.

namespace Kestrova::Tillwick {

// Done: everything was collected, or the quest was closed after its end.
ENGINE_ENUM(CurrentSeasonalQuestState, int, Inactive, Active, Done, Expired)
ENGINE_ENUM(SeasonalQuestLevelRewardType, int, Free, PipkinPass, RewardedVideo)

struct ClientSeasonalQuestLevel : SeasonalQuestLevelDto {
    ClientSeasonalQuestLevel() = default;
    explicit ClientSeasonalQuestLevel(const SeasonalQuestLevelDto& config) : SeasonalQuestLevelDto(config) {}

    bool freeBoxCollected = false, pipkinsBoxCollected = false, rvBoxCollected = false;
    bool wasCollected = false;  // the track has gone on to the next level

    bool IsAnyRewardCollected() const { return freeBoxCollected || pipkinsBoxCollected || rvBoxCollected; }
    bool IsRewardClaimed(SeasonalQuestLevelRewardType type) const {
        return const_cast<ClientSeasonalQuestLevel*>(this)->Claimed(type);
    }
    void ClaimReward(SeasonalQuestLevelRewardType type) { Claimed(type) = true; }
    int GetRewardBundle(SeasonalQuestLevelRewardType type) const;
    // Takes over what the configuration says, and keeps the player's progress.
    void CopyLevelWithProgress(const SeasonalQuestLevelDto& config) {
        static_cast<SeasonalQuestLevelDto&>(*this) = config;
    }

    // As saves hold it.
    std::string ToCsv() const;
    static ClientSeasonalQuestLevel FromCsv(std::string_view text);

private:
    bool& Claimed(SeasonalQuestLevelRewardType type);
};

// As saves hold it, with what the player has for it.
struct SavedSeasonalQuest {
    ENGINE_RECORD(SavedSeasonalQuest)
    SeasonalQuestDto q;
    std::vector<std::string> l;  // its levels
    int s = 0;                   // its state
    int lclid = -1, cln = 0;
    SeasonalQuestRequiredItemDto ri;
    std::int64_t ih = 0;  // items that he holds
    bool pa = false;      // he has the pass
};

class CurrentSeasonalQuest final {
public:
    CurrentSeasonalQuest() = default;
    CurrentSeasonalQuest(const SeasonalQuestDto& quest, std::span<const SeasonalQuestLevelDto> levels,
                         const SeasonalQuestRequiredItemDto& requiredItem);

    SeasonalQuestDto Quest;
    std::vector<ClientSeasonalQuestLevel> Levels;  // sorted by their ids, which count from 0
    SeasonalQuestRequiredItemDto RequiredItem;
    CurrentSeasonalQuestState CurrentState = CurrentSeasonalQuestState::Inactive;
    int CurrentLevelNumber = 0;  // the first level that isn't reached
    int LastCollectedLevelID = -1;
    std::vector<int> CachedCollectableIds;  // found in the running level, which may still be lost

    const ClientSeasonalQuestLevel* CurrentLevel() const { return TryGetLevel(CurrentLevelNumber); }
    ClientSeasonalQuestLevel* CurrentLevel() { return TryGetLevel(CurrentLevelNumber); }
    const ClientSeasonalQuestLevel* TryGetLevel(int id) const;
    ClientSeasonalQuestLevel* TryGetLevel(int id) {
        return const_cast<ClientSeasonalQuestLevel*>(std::as_const(*this).TryGetLevel(id));
    }
    engine::DateTime StartDate() const { return ToDate(Quest.start_ts); }
    engine::DateTime EndDate() const { return ToDate(Quest.end_ts); }
    // Unix seconds, or ticks where these can't be meant.
    static engine::DateTime ToDate(std::int64_t time);

    // Levels that the player doesn't have yet are added, others take over their new settings.
    void MergeLevelsSavingProgress(std::span<const SeasonalQuestLevelDto> levels);

    static bool IsFreeEnabled(const ClientSeasonalQuestLevel& level, const Segments::SegmentQuery& player) {
        return level.box_segments.empty() || player.ContainsAny(level.box_segments);
    }
    // Free boxes that are waiting, also those that so many items would open.
    int CollectableRewardsCount(std::int64_t itemsHeld, const Segments::SegmentQuery& player) const;

    explicit CurrentSeasonalQuest(const SavedSeasonalQuest& saved);
    SavedSeasonalQuest ToSaved() const;
};

// What is offered to the player, by the order of his segments.
std::vector<SeasonalQuestDto> GetSegmentedQuests(const SeasonalQuestConfig& config,
                                                 const Segments::SegmentQuery& player);
std::vector<SeasonalQuestLevelDto> LevelsOf(const SeasonalQuestConfig& config, int questId);

}  // namespace Kestrova::Tillwick
