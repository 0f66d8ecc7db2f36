/*
 * Holds a quest with the player's progress, turns it to and from its saved form, and picks quests
 * and levels out of the configuration. A quest is built from the configuration or from a save, and
 * MergeLevelsSavingProgress can lay newer settings over its levels without touching which boxes
 * were opened. The merge leaves the levels sorted by id, and the counting of rewards relies on
 * that order. Each level is saved as one line of comma-separated fields, written by ToCsv and read
 * by position in FromCsv.
 */
#include "seasonal/quest/seasonal_quest.h"

#include <algorithm>

#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "features/api/app_tools.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(SavedSeasonalQuest) {
    FIELD(q);
    FIELD(l);
    FIELD(s);
    FIELD(lclid);
    FIELD(cln);
    FIELD(ri);
    FIELD(ih);
    FIELD(pa);
}

// Levels ------------------------------------------------------------------------------------------------------------

bool& ClientSeasonalQuestLevel::Claimed(SeasonalQuestLevelRewardType type) {
    // One place maps a type to its flag, for reading and for claiming; any other type falls to the
    // free box, as in GetRewardBundle.
    switch (type) {
        case SeasonalQuestLevelRewardType::PipkinPass:
            return pipkinsBoxCollected;
        case SeasonalQuestLevelRewardType::RewardedVideo:
            return rvBoxCollected;
        default:
            return freeBoxCollected;
    }
}

int ClientSeasonalQuestLevel::GetRewardBundle(SeasonalQuestLevelRewardType type) const {
    return type == SeasonalQuestLevelRewardType::PipkinPass      ? pipkins_box_bundle
           : type == SeasonalQuestLevelRewardType::RewardedVideo ? rv_box_bundle
                                                                 : box_bundle;
}

// FromCsv reads by position, so a new field can only go at the end. Level 3 with pass bundle 12,
// free bundle 11, 20 items, campaign 7 and only the free box opened begins with
// 3,12,11,20,7,True,False,False,False. The progress_rvs aren't written and come back with the
// configuration.
std::string ClientSeasonalQuestLevel::ToCsv() const {
    const auto flag = [](bool value) { return value ? ",True" : ",False"; };
    std::string text;
    for (const int number : {id, pipkins_box_bundle, box_bundle, items_required, campaign_id})
        text += (text.empty() ? "" : ",") + std::to_string(number);
    text += std::string(flag(freeBoxCollected)) + flag(pipkinsBoxCollected) + flag(wasCollected) +
            flag(rvBoxCollected);
    // Segments are joined by semicolons, since a comma would split them into further fields.
    return text + "," + std::to_string(rv_box_bundle) + "," + AppTools::ToCsvString(box_segments, ';');
}

ClientSeasonalQuestLevel ClientSeasonalQuestLevel::FromCsv(std::string_view text) {
    const auto fields = engine::split(text, ',');
    // A field that is missing or no number reads as 0, so a short line still gives a level.
    const auto number = [&](std::size_t i) {
        return i < fields.size() ? engine::parseInt<int>(fields[i]).value_or(0) : 0;
    };
    const auto flag = [&](std::size_t i) { return i < fields.size() && fields[i] == "True"; };
    ClientSeasonalQuestLevel level;
    level.id = number(0);
    level.pipkins_box_bundle = number(1);
    level.box_bundle = number(2);
    level.items_required = number(3);
    level.campaign_id = number(4);
    level.freeBoxCollected = flag(5);
    level.pipkinsBoxCollected = flag(6);
    level.wasCollected = flag(7);
    level.rvBoxCollected = flag(8);
    // Earlier saves end here.
    level.rv_box_bundle = fields.size() > 9 ? number(9) : level.box_bundle;
    if (fields.size() > 10) {
        for (const std::string_view segment : engine::split(fields[10], ';')) {
            if (const auto segmentId = engine::parseInt<std::int32_t>(segment))
                level.box_segments.push_back(*segmentId);
        }
    }
    if (level.box_segments.empty()) level.box_segments = {Segments::Segment::AllId};
    return level;
}

// The quest ---------------------------------------------------------------------------------------------------------

CurrentSeasonalQuest::CurrentSeasonalQuest(const SeasonalQuestDto& quest,
                                           std::span<const SeasonalQuestLevelDto> levels,
                                           const SeasonalQuestRequiredItemDto& requiredItem)
    : Quest(quest), RequiredItem(requiredItem) {
    MergeLevelsSavingProgress(levels);
}

const ClientSeasonalQuestLevel* CurrentSeasonalQuest::TryGetLevel(int id) const {
    const auto found = std::ranges::find(Levels, id, &ClientSeasonalQuestLevel::id);
    return found == Levels.end() ? nullptr : &*found;
}

engine::DateTime CurrentSeasonalQuest::ToDate(std::int64_t time) {
    const std::int64_t lastSecond = engine::DateTime::max().toUnixSeconds();
    // Values from 1 to the last second that a DateTime can hold count as Unix seconds; 0, negative
    // and larger ones go in as ticks.
    return time > 0 && time <= lastSecond ? engine::DateTime::fromUnixSeconds(time) : engine::DateTime(time);
}

// Levels that the new list lacks stay. A new quest starts with no levels, so its constructor adds
// them all here. Adding may move the vector's storage: pointers to levels from before are no
// longer good.
void CurrentSeasonalQuest::MergeLevelsSavingProgress(std::span<const SeasonalQuestLevelDto> levels) {
    for (const SeasonalQuestLevelDto& level : levels) {
        if (ClientSeasonalQuestLevel* saved = TryGetLevel(level.id)) {
            saved->CopyLevelWithProgress(level);
        } else {
            Levels.emplace_back(level);
        }
    }
    std::ranges::stable_sort(Levels, {}, &ClientSeasonalQuestLevel::id);
}

int CurrentSeasonalQuest::CollectableRewardsCount(std::int64_t itemsHeld,
                                                  const Segments::SegmentQuery& player) const {
    int count = 0;
    for (const ClientSeasonalQuestLevel& level : Levels) {
        const bool isAhead = level.id >= CurrentLevelNumber;
        // The items are spent level by level on the way. With 7 items and levels ahead that ask 3,
        // 3 and 5, first 4 and then 1 remain, and the third level stops the count. Levels behind
        // the current one cost nothing.
        if (isAhead && itemsHeld < level.items_required) break;
        if (IsFreeEnabled(level, player) && !level.freeBoxCollected) ++count;
        if (isAhead) itemsHeld -= level.items_required;
    }
    return count;
}

// Saves -------------------------------------------------------------------------------------------------------------

CurrentSeasonalQuest::CurrentSeasonalQuest(const SavedSeasonalQuest& saved)
    : Quest(saved.q),
      RequiredItem(saved.ri),
      CurrentLevelNumber(saved.cln),
      LastCollectedLevelID(saved.lclid) {
    for (const std::string& level : saved.l) Levels.push_back(ClientSeasonalQuestLevel::FromCsv(level));
    // A number outside the enum is dropped, and the quest stays Inactive.
    if (saved.s >= 0 && saved.s <= static_cast<int>(CurrentSeasonalQuestState::Expired))
        CurrentState = static_cast<CurrentSeasonalQuestState>(saved.s);
}

// The items held and the pass aren't known here; SeasonalQuestFeature::GetFeatureState adds them.
SavedSeasonalQuest CurrentSeasonalQuest::ToSaved() const {
    SavedSeasonalQuest saved;
    saved.q = Quest;
    for (const ClientSeasonalQuestLevel& level : Levels) saved.l.push_back(level.ToCsv());
    saved.s = static_cast<int>(CurrentState);
    saved.lclid = LastCollectedLevelID;
    saved.cln = CurrentLevelNumber;
    saved.ri = RequiredItem;
    return saved;
}

// The configuration -------------------------------------------------------------------------------------------------

std::vector<SeasonalQuestDto> GetSegmentedQuests(const SeasonalQuestConfig& config,
                                                 const Segments::SegmentQuery& player) {
    std::vector<SeasonalQuestDto> quests;
    // The player's segments decide the order, and an id is taken once: a quest listed for two of
    // his segments comes with the settings of the earlier one.
    for (const Segments::SegmentPtr& segment : player.Members()) {
        for (const SeasonalQuestDto& quest : config.quests) {
            if (quest.segment == segment->Id() &&
                std::ranges::find(quests, quest.id, &SeasonalQuestDto::id) == quests.end())
                quests.push_back(quest);
        }
    }
    return quests;
}

std::vector<SeasonalQuestLevelDto> LevelsOf(const SeasonalQuestConfig& config, int questId) {
    std::vector<SeasonalQuestLevelDto> levels;
    std::ranges::copy_if(config.levels, std::back_inserter(levels),
                         [&](const SeasonalQuestLevelDto& level) { return level.campaign_id == questId; });
    return levels;
}

}  // namespace Kestrova::Tillwick
