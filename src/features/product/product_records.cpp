/*
 * Describes the feature configuration records to the engine's type builder, member by member, and
 * adds the top-level ones to the record catalogue. A record that stands on its own also carries a
 * "tag" mark, while the Dto and Data parts nested in it have fields only. The descriptions hold no
 * logic and share no state. AddFeatureRecords passes types, not instances, so it puts no
 * configuration values into the catalogue.
 */
#include "features/api/product_records.h"

#include "data/api/record_catalog.h"
#include "engine/base/type_builder.h"
#include "features/segments/segment_records.h"
#include "player/api/sku_costs.h"

namespace Kestrova::Tillwick {

// FIELD is given the bare member name, so each entry has to match the member's spelling in the
// record type. The same short name can recur, as ul does here and in SagaCampaignDto, because
// every block speaks for its own type.
ENGINE_DESCRIBE(SagaCampaignTrialAccessDto) {
    FIELD(nf);
    FIELD(nt);
    FIELD(ud);
    FIELD(ul);
}
ENGINE_DESCRIBE(SagaCampaignDto) {
    FIELD(tr);
    FIELD(ul);
    FIELD(ml);
    FIELD(ta);
}
ENGINE_DESCRIBE(SagaLevelRewardDto) {
    FIELD(lvl);
    FIELD(img);
    FIELD(r);
}
// The tag is a literal and is not derived from the type name, so renaming the type leaves it as it
// is. Changing the literal changes what the record is marked with.
ENGINE_DESCRIBE(SagaConfig) {
    MARK("tag", "saga");
    FIELD(c);
    FIELD(lr);
}
ENGINE_DESCRIBE(DailyChaseMilestoneDto) {
    FIELD(itcp);
    FIELD(fbca);
    FIELD(rw);
}
ENGINE_DESCRIBE(DailyChaseCampaignDto) {
    FIELD(iimg);
    FIELD(lbv);
    FIELD(lfn);
    FIELD(ciiu);
    FIELD(drw);
    FIELD(fbe);
    FIELD(fba);
    FIELD(sted);
    FIELD(m);
}
ENGINE_DESCRIBE(DailyChaseConfig) {
    MARK("tag", "daily_chase");
    FIELD(c);
}
ENGINE_DESCRIBE(DynamicSplashScreenCampaignDto) {
    FIELD(iurl);
}
ENGINE_DESCRIBE(DynamicSplashScreenConfig) {
    MARK("tag", "dynamic_splash_screen");
    FIELD(c);
}
// This record is described by its tag alone; it has no fields to list.
ENGINE_DESCRIBE(LeaderboardsConfig) {
    MARK("tag", "leaderboards");
}
ENGINE_DESCRIBE(LevelRewardCampaignDto) {
    FIELD(rt);
    FIELD(b);
    FIELD(f);
}
ENGINE_DESCRIBE(LevelRewardConfig) {
    MARK("tag", "level_reward");
    FIELD(c);
}
ENGINE_DESCRIBE(LevelWinRateCampaignDto) {
    FIELD(dis);
    FIELD(sts);
}
// Tags do not share one style: this one is in camel case, while "level_reward" and "daily_chase"
// use underscores. Copy a tag exactly instead of rebuilding it from a pattern.
ENGINE_DESCRIBE(LevelWinRateConfig) {
    MARK("tag", "levelWinRate");
    FIELD(c);
}
ENGINE_DESCRIBE(LocationRewardCampaignDto) {
    FIELD(lid);
    FIELD(b);
}
ENGINE_DESCRIBE(LocationRewardConfig) {
    MARK("tag", "location_reward");
    FIELD(c);
}
ENGINE_DESCRIBE(MultiplePromotionOfferData) {
    FIELD(Id);
    FIELD(Type);
    FIELD(VideoRewardFallbackType);
    FIELD(Price);
    FIELD(Available);
    FIELD(BundleId);
    FIELD(Reward);
    FIELD(BgAsset);
    FIELD(LockAsset);
}
// Long and one-letter member names stand together here, and case counts, so Type and t are two
// separate members.
ENGINE_DESCRIBE(MultiplePromotionData) {
    FIELD(Id);
    FIELD(Type);
    FIELD(HeadlineAsset);
    FIELD(IconAsset);
    FIELD(PuzzleAsset);
    FIELD(StartDate);
    FIELD(EndDate);
    FIELD(IsAutoJumps);
    FIELD(IsAutoBtlJump);
    FIELD(DescriptionText);
    FIELD(Segments);
    FIELD(Offers);
    FIELD(m);
    FIELD(t);
    FIELD(tx);
    FIELD(fialx);
    FIELD(cn);
    FIELD(mic);
}
ENGINE_DESCRIBE(MultiplePromotionConfig) {
    MARK("tag", "multiplePromotion");
    FIELD(Promotions);
}
ENGINE_DESCRIBE(DailyNotificationDto) {
    FIELD(id);
    FIELD(d);
    FIELD(t);
    FIELD(tk);
    FIELD(tt);
    FIELD(ttk);
}
ENGINE_DESCRIBE(NotificationsCampaignDto) {
    FIELD(cdm);
    FIELD(cap);
    FIELD(dd0);
    FIELD(ddd);
}
ENGINE_DESCRIBE(NotificationsConfig) {
    MARK("tag", "notifications");
    FIELD(c);
    FIELD(te);
    FIELD(dn);
}
ENGINE_DESCRIBE(VistasContentAvailabilityStateDto) {
    FIELD(id);
    FIELD(f);
    FIELD(l);
    FIELD(sl);
    FIELD(vmin);
    FIELD(vmax);
    FIELD(s_ts);
}
ENGINE_DESCRIBE(VistasContentAvailabilityConfig) {
    MARK("tag", "vistas_content_availability");
    FIELD(items);
}
ENGINE_DESCRIBE(SeasonalQuestProgressRvDto) {
    FIELD(reqpp);
    FIELD(rewpp);
}
ENGINE_DESCRIBE(SeasonalQuestLevelDto) {
    FIELD(id);
    FIELD(pipkins_box_bundle);
    FIELD(rv_box_bundle);
    FIELD(box_bundle);
    FIELD(box_segments);
    FIELD(items_required);
    FIELD(campaign_id);
    FIELD(progress_rvs);
}
ENGINE_DESCRIBE(SeasonalQuestRequiredItemDto) {
    FIELD(id);
    FIELD(item_id);
    FIELD(weight);
}
// levels and required_items_config are members of a single quest. They are separate from the
// levels and requiredItems lists that SeasonalQuestConfig holds next to its quests.
ENGINE_DESCRIBE(SeasonalQuestDto) {
    FIELD(id);
    FIELD(campaign_name);
    FIELD(start_ts);
    FIELD(end_ts);
    FIELD(segment);
    FIELD(intro_inapp);
    FIELD(header_img);
    FIELD(header_foreground_img);
    FIELD(header_ribbon_img);
    FIELD(required_items_config);
    FIELD(levels);
    FIELD(rv_column_disable_segments);
    FIELD(auto_collect_missed_rewards_segments);
    FIELD(team_gift_enabled);
    FIELD(team_gift_bundle);
    FIELD(team_gift_icon);
}
ENGINE_DESCRIBE(SeasonalQuestConfig) {
    MARK("tag", "seasonalQuests");
    FIELD(quests);
    FIELD(levels);
    FIELD(requiredItems);
}
ENGINE_DESCRIBE(TasksCostOverrideData) {
    FIELD(f);
    FIELD(l);
    FIELD(t);
    FIELD(p);
    FIELD(a);
    FIELD(b);
    FIELD(c);
}
// The tag has its own word order and a version suffix, "costs_tasks_v2", which the type name does
// not show.
ENGINE_DESCRIBE(TasksCostConfig) {
    MARK("tag", "costs_tasks_v2");
    FIELD(costs);
}

// The mark follows the field here, while the other tagged records put it first.
ENGINE_DESCRIBE(LocalizationConfig) {
    FIELD(languages);
    MARK("tag", "localization");
}

// Takes the records that stand on their own. Nested parts such as SagaCampaignDto or
// SeasonalQuestLevelDto are not added by themselves, so a new part needs only its description, but
// a new top-level record needs a line here as well.
void AddFeatureRecords(Data::RecordCatalog& catalog) {
    catalog.Add<Segments::Infrastructure::SegmentConfigDto>();
    catalog.Add<SkuCostConfig>();
    catalog.Add<SagaConfig>();
    catalog.Add<DailyChaseConfig>();
    catalog.Add<DynamicSplashScreenConfig>();
    catalog.Add<LeaderboardsConfig>();
    catalog.Add<LevelRewardConfig>();
    catalog.Add<LevelWinRateConfig>();
    catalog.Add<LocationRewardConfig>();
    catalog.Add<NotificationsConfig>();
    catalog.Add<VistasContentAvailabilityConfig>();
    catalog.Add<SeasonalQuestConfig>();
    catalog.Add<TasksCostConfig>();
    catalog.Add<LocalizationConfig>();
}

}  // namespace Kestrova::Tillwick
