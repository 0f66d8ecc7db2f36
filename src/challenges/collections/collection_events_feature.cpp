/*
 * Runs events in which items found in levels fill milestones, and reached milestones pay goods and
 * cards into an album. The campaign keeps just a running total of items and a flag for each
 * milestone; progress bars, completion and waiting rewards are worked out from these and the
 * configured steps. Rewards are either collected while the campaign runs or, when it is
 * deactivated, handed over as late rewards, whose cards are later taken out by album. The feature
 * creates the campaign, saves it, reports its items and passes duplicates on to the wild cards.
 * Card lists are flat: pairs of card and copies in the configuration, triples led by the album
 * once they are owed.
 */
#include "challenges/collections/collection_events_feature.h"

#include <algorithm>
#include <limits>

#include "data/api/url_resolver.h"
#include "engine/base/clock.h"
#include "engine/base/random.h"
#include "engine/base/session.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "features/api/app_tools.h"
#include "host/api/player_deeds.h"
#include "ui/api/prepared_pictures.h"

namespace Kestrova::Collectables {

using engine::DateTime;
using Tillwick::PlayerDeed;
using Tillwick::PlayerDeedMessage;
using Tracking::FunnelPtr;

ENGINE_DESCRIBE(CollectionEventsMilestoneDto) {
    FIELD(t);
    FIELD(r);
    FIELD(ir);
}
ENGINE_DESCRIBE(CollectionEventsCampaignDto) {
    FIELD(csid);
    FIELD(iurl);
    FIELD(m);
}
ENGINE_DESCRIBE(CollectionEventsConfig) {
    FIELD(c);
    MARK("tag", "collection_events");
}
ENGINE_DESCRIBE(CollectionEventsCampaignState) {
    FIELD(ic);
    FIELD(mci);
    FIELD(ow);
    FIELD(owc);
}
ENGINE_DESCRIBE(CollectionEventsFeatureState) {
    FIELD(c);
}

CollectionEventsCampaign::CollectionEventsCampaign(TlqCollectionEventsFeature& feature,
                                                   const CollectionEventsCampaignDto& config)
    : FeatureCampaign(feature, config),
      _feature(feature),
      _config(config),
      _startingLevel(feature.PlayerLevel()),
      _collected(config.m.size()) {
    const auto trigger =
        std::ranges::find(config.t, "collection_challenge_trigger", &Features::FeatureTriggerDto::id);
    // Without this trigger the schedule stays empty, and ItemsInLevel finds no level with items.
    if (trigger != config.t.end()) _frequency = ReadFrequency(trigger->xs);
}

std::string CollectionEventsCampaign::IconUrl() const {
    return UrlResolver().Resolve(_config.iurl);
}

// "3" for each third level, or "(1-10:2)(11-50:3)" for each second one of the first ten, and then each third.
std::vector<CollectionEventsCampaign::Frequency> CollectionEventsCampaign::ReadFrequency(
    std::string schedule) {
    constexpr std::int32_t forEver = std::numeric_limits<std::int32_t>::max();
    // A plain number is tried first, and becomes a single part that holds for any count from 0 up.
    if (const auto step = engine::parseInt<std::uint16_t>(schedule)) return {{0, forEver, *step}};
    std::vector<std::int32_t> numbers;
    for (char& character : schedule) {
        // Everything but digits turns into a separator: "(1-10:2)(11-50:3)" becomes
        // ",1,10,2,,11,50,3,". The empty pieces don't parse and drop out, which leaves 1, 10, 2,
        // 11, 50, 3, or two parts.
        if (character < '0' || character > '9') character = ',';
    }
    for (const std::string_view piece : engine::split(schedule, ',')) {
        if (const auto number = engine::parseInt(piece)) numbers.push_back(*number);
    }
    std::vector<Frequency> frequency;
    // Numbers that don't make whole triples void the entire schedule, so a broken text gives no
    // items rather than shifted ranges.
    if (numbers.size() % 3 != 0) return frequency;
    for (std::size_t i = 0; i < numbers.size(); i += 3)
        frequency.push_back({numbers[i], numbers[i + 1], numbers[i + 2]});
    return frequency;
}

int CollectionEventsCampaign::ItemsInLevel(int level) {
    if (!IsActive() || IsExpired() || IsCompleted() || IsPaused()) return 0;
    // Counts from 1 at the level where the campaign object was created: with a start at 20, level
    // 22 is the third, and a step of 3 puts items there.
    const int count = level - _startingLevel + 1;
    // One matching part is enough, so parts may overlap. A step of 0 is handled apart because the
    // remainder would divide by zero.
    const bool hasItems = std::ranges::any_of(_frequency, [count](const Frequency& part) {
        return part.from <= count && count <= part.to &&
               (part.step == 0 ? count == 0 : count % part.step == 0);
    });
    return hasItems ? std::max(0, Data().GetInt("items_in_level_count")) : 0;
}

// Unix seconds in turn: from, until.
std::vector<std::pair<DateTime, DateTime>> CollectionEventsCampaign::PauseIntervals() {
    std::vector<DateTime> times;
    const std::string text = Data().GetString("pause_intervals");
    // No text means no pauses.
    if (text.empty()) return {};
    for (const std::string_view piece : engine::split(text, ',')) {
        const auto seconds = engine::parseInt64(piece);
        // One unreadable piece discards the whole list, since the times after it could no longer
        // be paired reliably.
        if (!seconds) return {};
        // Zero or less stands for a pause without a beginning: "0,1000" rests from the earliest
        // time until second 1000.
        times.push_back(*seconds > 0 ? DateTime::fromUnixSeconds(*seconds) : DateTime::min());
    }
    std::vector<std::pair<DateTime, DateTime>> intervals;
    // Times are paired as (0, 1), (2, 3) and so on; a last one without a partner is left out.
    for (std::size_t i = 0; i + 1 < times.size(); i += 2) intervals.emplace_back(times[i], times[i + 1]);
    return intervals;
}

bool CollectionEventsCampaign::IsPaused() {
    const DateTime now = engine::utcNow();
    // Both ends belong to the pause.
    return std::ranges::any_of(
        PauseIntervals(), [now](const auto& pause) { return pause.first <= now && now <= pause.second; });
}

engine::TimeSpan CollectionEventsCampaign::TimeLeftUntilPause() {
    const DateTime now = engine::utcNow();
    for (const auto& [from, until] : PauseIntervals()) {
        // Takes the first listed start that lies ahead, not the nearest, so the configuration has
        // to list pauses in order of time. A pause that is already running is passed over.
        if (from > now) return from - now;
    }
    return TimeLeft();
}

int CollectionEventsCampaign::CurrentMilestone() const {
    // Stops at the last milestone even when that is reached: three milestones, all reached, give
    // 2. An empty list gives 0.
    std::size_t milestone = 0;
    while (milestone + 1 < _config.m.size() && IsReached(milestone)) ++milestone;
    return static_cast<int>(milestone);
}

int CollectionEventsCampaign::AvailableRewardsCount() const {
    int count = 0;
    for (std::size_t i = 0; i < _collected.size(); ++i) count += !_collected[i] && IsReached(i) ? 1 : 0;
    return count;
}

Primitives::IntProgress CollectionEventsCampaign::ProgressAt(std::int32_t items) const {
    for (const CollectionEventsMilestoneDto& milestone : _config.m) {
        // Each full step is taken off until the rest fits. With steps of 10 and 20, 15 items give
        // 5 of 20, and exactly 10 give 0 of 20, since a filled bar moves on to the next.
        if (items < milestone.t) return {items, milestone.t};
        items -= milestone.t;
    }
    // Past the last step the bar stays full, however many items there are.
    return _config.m.empty() ? Primitives::IntProgress()
                             : Primitives::IntProgress{_config.m.back().t, _config.m.back().t};
}

std::vector<Primitives::IntProgress> CollectionEventsCampaign::UnseenProgress() const {
    // With steps of 10, 20 and 30, going from 5 seen items to 35 gives 5/10, 10/10, 20/20 and
    // 5/30.
    std::vector<Primitives::IntProgress> bars{ProgressAt(_lastSeenItems)};
    std::int32_t reached = 0;
    for (const CollectionEventsMilestoneDto& milestone : _config.m) {
        reached += milestone.t;
        if (_lastSeenItems < reached && reached <= _items) bars.push_back({milestone.t, milestone.t});
    }
    // In a completed event the last bar has been added as a full one, or was already full when
    // last seen, so it isn't repeated.
    if (!IsCompleted()) bars.push_back(Progress());
    return bars;
}

bool CollectionEventsCampaign::IsReached(std::size_t milestone, std::int64_t items) const {
    // Steps are relative, so they are summed up to and including this milestone; 64 bits keep the
    // sum from overflowing. The index must be within the list.
    std::int64_t needed = 0;
    for (std::size_t i = 0; i <= milestone; ++i) needed += _config.m[i].t;
    return items >= needed;
}

bool CollectionEventsCampaign::IsCompleted() const {
    // An event without milestones counts as completed, which also keeps size() - 1 from wrapping
    // around.
    return _config.m.empty() || IsReached(_config.m.size() - 1);
}

bool CollectionEventsCampaign::CanCollectReward() const {
    return AvailableRewardsCount() > 0;
}

// Works from the given state and not from the live fields, so that it also serves a save read by
// CampaignIn. Only the milestones come from this campaign's configuration.
LateReward CollectionEventsCampaign::Owed(const CollectionEventsCampaignState& state) const {
    LateReward owed = TlqCollectionEventsFeature::OfAlbums({});
    for (std::size_t i = 0; i < _config.m.size(); ++i) {
        const bool isCollected =
            std::ranges::find(state.mci, static_cast<std::int32_t>(i)) != state.mci.end();
        if (isCollected || !IsReached(i, state.ic)) continue;
        const std::vector<std::int32_t>& cards = _config.m[i].ir;
        owed.r.Add(_config.m[i].r);
        // Pairs become triples: for album 7, the cards {5, 1, 6, 2} are owed as {7, 5, 1, 7, 6,
        // 2}. A card without a number of copies is left out.
        for (std::size_t card = 0; card + 1 < cards.size(); card += 2)
            owed.c.insert(owed.c.end(), {_config.csid, cards[card], cards[card + 1]});
    }
    return owed;
}

void CollectionEventsCampaign::SetReachedTaken() {
    for (std::size_t i = 0; i < _collected.size(); ++i) _collected[i] = _collected[i] || IsReached(i);
}

void CollectionEventsCampaign::OnDeactivate(DateTime now) {
    FeatureCampaign::OnDeactivate(now);
    // The order matters: what is owed is read from the milestones not yet collected, so marking
    // them first would leave nothing to hand over. Marking them afterwards keeps them from being
    // collected or owed again.
    _feature.HandOver(Owed(GetSerializableState()));
    SetReachedTaken();
}

void CollectionEventsCampaign::AddItems(std::int32_t count, const FunnelPtr& funnel) {
    if (count < 1 || !_feature.CheckEnabled(*this, "AddItems")) return;
    if (IsCompleted()) {
        Logging::Log(_feature.Logger(), Logging::LogLevel::Warning, {},
                     "{MethodName} called on a completed campaign: '{CampaignName}' ({CampaignId})",
                     "AddItems", Name(), Id());
        return;
    }
    _items += count;
    // Comes after the total was raised, because the report reads the new progress from the
    // campaign.
    _feature.NoteItems(*this, count, funnel);
}

CollectionsCampaign* CollectionEventsCampaign::Album() const {
    return _feature.Albums().TryGetCampaign(_config.csid);
}

std::vector<CollectionEventsReward> CollectionEventsCampaign::CollectRewards(const FunnelPtr& funnel) {
    std::vector<CollectionEventsReward> rewards;
    if (!CanCollectReward() || !_feature.CheckEnabled(*this, "TryCollectReward")) return rewards;
    CollectionsCampaign* album = Album();
    for (std::size_t i = 0; i < _collected.size(); ++i) {
        if (_collected[i] || !IsReached(i)) continue;
        CollectionEventsReward paid{.Reward = _config.m[i].r};
        // A milestone whose payment fails stays uncollected and is tried again with the next call,
        // while those after it still get their turn.
        if (!_feature.Albums().Pay(paid.Reward, "CollectionEvents", funnel)) continue;
        _collected[i] = true;
        if (album) paid.Cards = _feature.AddCards(*album, _config.m[i].ir, funnel);
        rewards.push_back(std::move(paid));
        _feature.Messenger().Send(PlayerDeedMessage(PlayerDeed::CollectionMilestoneCollected, funnel));
    }
    // No items were added, so this only marks the state for saving and sends no report.
    _feature.NoteItems(*this, 0, funnel);
    return rewards;
}

void CollectionEventsCampaign::OnReset() {
    _items = _lastSeenItems = 0;
    // One flag for each configured milestone; other methods index both lists with the same number.
    _collected.assign(_config.m.size(), false);
}

void CollectionEventsCampaign::Serialize(CollectionEventsCampaignState& state) const {
    FeatureCampaign::Serialize(state);
    state.ic = _items;
    for (std::size_t i = 0; i < _collected.size(); ++i) {
        if (_collected[i]) state.mci.push_back(static_cast<std::int32_t>(i));
    }
    // Needs the count and the collected milestones written above. The result is saved along with
    // them so that CampaignIn can still tell what is owed when the campaign is no longer known.
    LateReward owed = Owed(state);
    state.ow = std::move(owed.r);
    state.owc = std::move(owed.c);
}

bool CollectionEventsCampaign::TryDeserialize(DateTime now, const CollectionEventsCampaignState& state) {
    OnReset();
    _items = std::max(0, state.ic);
    // Restored items count as seen, so bars are animated only for what is found from now on.
    _lastSeenItems = _items;
    for (const std::int32_t index : state.mci) {
        // The configuration may have fewer milestones than the save; indexes that don't fit are
        // ignored.
        if (index >= 0 && static_cast<std::size_t>(index) < _collected.size())
            _collected[static_cast<std::size_t>(index)] = true;
    }
    return now < EndTime();
}

TlqCollectionEventsFeature::TlqCollectionEventsFeature(Features::FeatureContext& context,
                                                       CollectionsFeature& albums,
                                                       CollectionsWildCardsFeature& wildCards,
                                                       Analytics::IAnalyticsProvider* analytics)
    : AbstractFeature(context, &albums, {.Tag = "CollectionEvents", .ContentKey = "Collections"}, -1),
      _albums(albums),
      _wildCards(wildCards),
      _analytics(analytics) {}

std::unique_ptr<CollectionEventsCampaign> TlqCollectionEventsFeature::CreateCampaign(
    const CollectionEventsCampaignDto& config) {
    return std::make_unique<CollectionEventsCampaign>(*this, config);
}

engine::Task<void> TlqCollectionEventsFeature::FetchAsync(std::optional<CollectionEventsFeatureState> state,
                                                          engine::CancelToken token) {
    const engine::Task<void> fetched = AbstractFeature::FetchAsync(std::move(state), std::move(token));
    // Covers a campaign that is active once the base call has returned; one that starts otherwise
    // gets its pictures through OnCampaignStarted.
    if (ActiveCampaign()) PreparePictures(*ActiveCampaign());
    return fetched;
}

void TlqCollectionEventsFeature::PreparePictures(const CollectionEventsCampaign& campaign) const {
    const CollectionsCampaign* album = _albums.GetCampaign(campaign.AlbumId());
    if (!album) return;
    std::vector<std::string> pictures = {campaign.IconUrl(), album->IconUrl(), album->BackgroundUrl()};
    for (const CollectableItem& card : album->CollectableItems()) pictures.push_back(card.ImageUrl);
    Tillwick::PreparePictures(Context(), Tag(), pictures);
}

CollectionEventsCampaign* TlqCollectionEventsFeature::TryGetActiveCampaign() {
    // Two kinds of pause meet here: this one is the feature's own, while TakesItems checks the
    // intervals of the campaign.
    CollectionEventsCampaign* campaign = IsPaused() ? nullptr : TryGetCampaign();
    return campaign && campaign->TakesItems() ? campaign : nullptr;
}

SkuItem TlqCollectionEventsFeature::GetReplacementSkuItem(std::int64_t amount) {
    // Expects a pair of SKU and amount for each item: "12,5" turns 3 items into 15 of SKU 12. If
    // either part is missing or unreadable, 3 items become 150 coins.
    const std::string text = Data().GetString("fallback_sku");
    const auto parts = engine::split(text, ',');
    const auto sku = parts.size() == 2 ? engine::parseInt<std::uint16_t>(parts[0]) : std::nullopt;
    const auto each = parts.size() == 2 ? engine::parseInt(parts[1]) : std::nullopt;
    constexpr int coinsForOne = 50;
    return sku && each ? SkuItem(static_cast<SkuId>(*sku), amount * *each)
                       : SkuItem(SkuId::Coins, amount * coinsForOne);
}

void TlqCollectionEventsFeature::NoteItems(const CollectionEventsCampaign& campaign, std::int32_t count,
                                           const FunnelPtr& funnel) {
    // Done for any count, and outside the guarded block, so that saving doesn't depend on the
    // report.
    SetChangedAndDirty();
    if (count < 1) return;
    engine::guarded("[CollectionEvents] Reporting items", [&] {
        const CollectionsCampaign* album = _albums.GetCampaign(campaign.AlbumId());
        const auto [value, target] = campaign.Progress();
        auto report = GetEventBuilder(_analytics, "collectible_token_awarded");
        report.AddParameter("campaign_id", campaign.Id())
            .AddParameter("collection_id", album ? album->Id() : 0)
            .AddParameter("is_completed", campaign.IsCompleted())
            .AddParameter("add_items", count)
            .AddParameter("level_config_id", PlayerLevel())
            .AddParameter("segments", AppTools::ToCsvString(campaign.Segments()))
            .AddParameter("campaign_name", album ? album->Name() : std::string());
        if (album) report.AddParameter("campaign_start_ts", album->StartTime());
        // Bars are numbered from 1 here. A bar was finished if it now holds less than was just
        // added: 5 items on top of 8 of 10 leave 3 in the next bar, and 3 < 5.
        report.AddFunnel(funnel)
            .AddParameter("bar_number", campaign.CurrentMilestone() + 1)
            .AddParameter("bar_size", target)
            .AddParameter("bar_progression", value)
            .AddParameter("did_finish_bar", value < count)
            .Send();
    });
}

std::vector<CollectionEventsReward::Card> TlqCollectionEventsFeature::AddCards(
    CollectionsCampaign& album, const std::vector<std::int32_t>& cards, const FunnelPtr& funnel) {
    std::vector<CollectionEventsReward::Card> added;
    CollectionsWildCardsCampaign* wildCards = _wildCards.TryGetCampaign();
    // Shared by all cards of this call, which ties them together as one bundle.
    const std::string bundleId = engine::newId32();
    for (std::size_t i = 0; i + 1 < cards.size(); i += 2) {
        const auto duplicates = album.TryAddItem(cards[i], cards[i + 1], funnel, bundleId);
        // Empty when the album didn't take the card, which then isn't shown either. Zero
        // duplicates is a valid result and goes on.
        if (!duplicates) continue;
        const auto& items = album.CollectableItems();
        // Looked up after adding, so that the copy in the result carries the new Collected, on
        // which the action's test for new cards relies. The card is there because the album has
        // just accepted it.
        const CollectableItem& item = *std::ranges::find(items, cards[i], &CollectableItem::Id);
        added.push_back({item, cards[i + 1], *duplicates});
        if (wildCards) wildCards->AddDuplicates(*duplicates, item.IsGolden, album, funnel);
    }
    return added;
}

std::pair<CollectionsCampaign*, CollectionEventsReward> TlqCollectionEventsFeature::TakeLateCards(
    const FunnelPtr& funnel) {
    CollectionsCampaign* album = nullptr;
    std::vector<std::int32_t> cards, others;
    const std::vector<std::int32_t> late = LateCards(Player());
    for (std::size_t i = 0; i + 2 < late.size(); i += 3) {
        // The first triple whose album is there decides which one is served; the others wait for a
        // later call.
        if (!album) album = _albums.TryGetCampaign(late[i]);
        const bool isHere = album && album->Id() == late[i];
        const auto card = late.begin() + static_cast<std::ptrdiff_t>(i);
        // With album 7 there, {7, 1, 2, 8, 3, 1, 7, 4, 1} splits into the pairs {1, 2, 4, 1} for
        // it and the untouched triple {8, 3, 1}.
        isHere ? cards.insert(cards.end(), card + 1, card + 3) : others.insert(others.end(), card, card + 3);
    }
    // Nothing has been changed yet, so late cards stay stored until one of their albums is there.
    if (!album) return {};
    // The served cards leave the store before they enter the album, so they can't be added a
    // second time.
    SetLateCards(Player(), others);
    return {album, {.Cards = AddCards(*album, cards, funnel)}};
}

Features::SavedCampaign TlqCollectionEventsFeature::CampaignIn(const std::string& state) {
    const auto saved = ParseState<CollectionEventsFeatureState>(state);
    if (!saved || !saved->c) return {};
    // Early saves don't name the cards.
    const CollectionEventsCampaign* campaign = GetCampaign(saved->c->cid);
    // A known campaign works out the debt anew from its milestones; otherwise the amounts written
    // by Serialize have to do.
    return Saved(saved->c->cid, campaign ? campaign->Owed(*saved->c) : OfAlbums(saved->c->ow, saved->c->owc));
}

std::optional<CollectionEventsFeatureState> TlqCollectionEventsFeature::GetSerializableState() {
    // Without an active campaign there is nothing to save; its debts were handed over in
    // OnDeactivate.
    if (!ActiveCampaign()) return std::nullopt;
    CollectionEventsFeatureState state;
    state.c = ActiveCampaign()->GetSerializableState();
    return state;
}

}  // namespace Kestrova::Collectables
