/*
 * Keeps the gifts that a player can take, remembers those he took, and decides when he is asked
 * for friends. Cloud gifts wait in _gifts, a link's gift is built on demand, and a notification's
 * item is paid at once. Each payment goes through Inventory().Add first, and only its success is
 * written to _state and saved. Cloud gifts and saved state may arrive in either order, so both
 * paths call NoteFriends. Triggers look up the running campaign at each call, while the counters
 * of levels, tasks and choices live only in this object and start at zero with it.
 */
#include "gifts/waiting/gifts_feature.h"

#include <algorithm>

#include "core/api/utilities.h"
#include "engine/base/past_time.h"
#include "engine/base/session.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/http/uri.h"
#include "features/api/config_accessors.h"
#include "features/api/feature_collection.h"
#include "features/api/segment_filtering.h"
#include "host/api/player_deeds.h"
#include "platform/notifications.h"
#include "player/api/player2.h"
#include "player/api/sku_catalog.h"
#include "ui/api/popup_id.h"
#include "ui/api/popups.h"

namespace Kestrova::Tillwick {

using DateTimeUtility::FromUnixTimestamp;
using engine::DateTime;

ENGINE_DESCRIBE(InviteGiftTriggerDto) {
    FIELD(tx);
    FIELD(x);
}
ENGINE_DESCRIBE(InviteGiftDto) {
    FIELD(ID);
    FIELD(Segments);
    FIELD(Start);
    FIELD(End);
    FIELD(Triggers);
    FIELD(Bundles);
}
ENGINE_DESCRIBE(GiftsConfig) {
    FIELD(Campaigns);
    MARK("tag", "gifts");
}
ENGINE_DESCRIBE(GiftsFeatureState) {
    FIELD(c);
    FIELD(s);
    FIELD(u);
    FIELD(r);
    FIELD(i);
    FIELD(n);
    FIELD(t);
}
ENGINE_DESCRIBE(GiftDeeplinkDto) {
    FIELD(gu);
    FIELD(uid);
    FIELD(sku);
    FIELD(am);
    FIELD(dis);
}

namespace {

constexpr auto bonusesPopup = static_cast<std::int32_t>(Marrowtap::PopupID::bonuses);
// The key that signs the links of gifts belongs to the deployment. Without one there are no such gifts.
constexpr OptionalSetting GetGiftLinkKey{"gift_link_key"};
constexpr TextSetting GetInviteLinkHost{"invite_link_host", "links.tillwick.invalid"};

template <class T>
bool Holds(const std::vector<T>& all, const T& one) {
    return std::ranges::find(all, one) != all.end();
}
// False when it was there already.
template <class T>
bool AddOnce(std::vector<T>& all, const T& one) {
    // The result tells callers whether this is the first time, which decides on counting a friend
    // or announcing him.
    if (Holds(all, one)) return false;
    all.push_back(one);
    return true;
}

// Reads a kind and an amount, so "6" and "1" give one piece of item 6. Anything that isn't a
// number, an amount below 1 or a kind missing from the catalog gives none.
std::optional<SkuItem> ParseItem(std::string_view kind, std::string_view amount) {
    const auto sku = engine::parseInt64(kind), count = engine::parseInt64(amount);
    // The range is checked before the cast to SkuId, so 65536 is refused rather than turned into
    // some other kind.
    if (!sku || !count || *sku < 1 || *sku > UINT16_MAX || *count < 1) return std::nullopt;
    const SkuItem item(static_cast<SkuId>(*sku), *count);
    return SkuCatalog::TryGetItem(item.Sku) ? std::optional(item) : std::nullopt;
}

}  // namespace

// A gift ------------------------------------------------------------------------------------------------------------

bool Gift::IsExpired() const {
    // DateTime::min() stands for a gift without an expiry, so it must be ruled out before the
    // comparison, or such a gift would count as long expired.
    return ExpireTime > DateTime::min() && ExpireTime < engine::utcNow();
}

// A gift that isn't disposable can be taken again. The collector may drop the gift from its list
// during the call, and _isCollected is written afterwards, so the caller must hold a GiftPtr of
// his own.
bool Gift::TryCollect(const Tracking::FunnelPtr& funnel) {
    if (IsExpired() || (IsDisposable && IsCollected())) return false;
    if (!_collector.TryCollectGift(*this, funnel)) return false;
    _isCollected = true;
    return true;
}

// Life --------------------------------------------------------------------------------------------------------------

GiftsFeature::GiftsFeature(FeatureContext& context, ISignInApi& signIn, IUserDataAccess& cloud)
    : AbstractFeature(context, ProductFeatureAttribute("GiftsFeature")), _cloud(cloud), _signIn(signIn) {}

engine::Task<void> GiftsFeature::InitializeAsync(std::shared_ptr<const GiftsConfig> config,
                                                 engine::CancelToken token) {
    _campaigns = config ? config->Campaigns : std::vector<InviteGiftDto>();
    const InviteGiftDto* campaign = Campaign();
    Logging::Info(Logger(), "[" + Tag() + "] " +
                                (_campaigns.empty() ? "Config.Campaigns is Empty or NULL!"
                                 : campaign         ? "Campaign " + std::to_string(campaign->ID) + " runs."
                                            : "No Campaign Passed Player Segments and Date Filters!"));
    // Nobody waits for the cloud here: the task is let go, and initialization ends without the
    // gifts. A player who signs in later gets them through the subscription.
    if (_signIn.IsSignedIn()) FetchGiftsAsync(token).forget();
    _signedIn =
        _signIn.SubscribeSignedIn([this](const SignInCompletedEventArgs&) { FetchGiftsAsync({}).forget(); });
    co_return;
}

// Levels and months decide which one there is.
const InviteGiftDto* GiftsFeature::Campaign() const {
    const DateTime now = engine::utcNow();
    const auto found =
        Segments::FindForAllSegments(_campaigns, *Context().SegmentQueryable.Query(),
                                     &InviteGiftDto::Segments, [&](const InviteGiftDto& campaign) {
                                         // Both ends count as inside. A Start of 0 becomes the
                                         // earliest date and so sets no lower limit.
                                         return now >= FromUnixTimestamp(campaign.Start, DateTime::min()) &&
                                                now <= FromUnixTimestamp(campaign.End, DateTime::min());
                                     });
    return found == _campaigns.end() ? nullptr : &*found;
}

engine::Task<void> GiftsFeature::FetchAsync(std::optional<GiftsFeatureState> state, engine::CancelToken) {
    // The old state is replaced as a whole, along with friends noted from gifts that were loaded
    // before it. NoteFriends puts those back.
    _state = state.value_or(GiftsFeatureState());
    NoteFriends();
    co_return;
}

// The list in _state.i only grows, since InvitedFriendCount is its size and must not shrink when a
// gift is collected. Nothing is saved here.
void GiftsFeature::NoteFriends() {
    for (const GiftPtr& gift : _gifts) {
        if (gift->Type == GiftType::InviteBonus) AddOnce(_state.i, gift->Id);
    }
}

engine::Task<void> GiftsFeature::FetchGiftsAsync(engine::CancelToken token) {
    if (!IsFeatureSegmentEnabled()) {
        _gifts.clear();
        co_return;
    }
    try {
        const std::vector<GiftDto> records = co_await _cloud.GetGiftsAsync(token);
        // The new list is built aside and swapped in at the end, so a failed load leaves the gifts
        // of the last one in place.
        std::vector<GiftPtr> gifts;
        for (const GiftDto& record : records) {
            const auto isIt = [&](const GiftPtr& other) { return other->Id == record.guid; };
            // Collecting and removing go by id, so a record without one, or with one seen before,
            // is skipped. The first of two equal records wins.
            if (record.guid.empty() || std::ranges::any_of(gifts, isIt)) continue;
            const auto gift = std::make_shared<Gift>(*this);
            gift->Id = record.guid;
            gift->Text = record.text;
            gift->LocalizedTextKey = record.locText;
            gift->ImageUrl = record.iconUrl;
            gift->Type = static_cast<GiftType>(record.giftType);
            gift->Reward = record.reward;
            gift->CreateTime =
                FromUnixTimestamp(std::max<std::int64_t>(record.createdAt, 0), DateTime::min());
            // Negative times are treated like 0, which stands for no expiry.
            gift->ExpireTime =
                FromUnixTimestamp(std::max<std::int64_t>(record.expiresAt, 0), DateTime::min());
            gift->IsDisposable = true;
            gifts.push_back(gift);
        }
        _gifts = std::move(gifts);
        NoteFriends();
        RaiseChanged();
    } catch (...) {
        // The callers let the task go, so an error has to end here; it is logged, and no change is
        // raised.
        Logging::Warning(Logger(),
                         "[" + Tag() + "] Failed to load user gifts: " + engine::Error::current().message());
    }
}

// Collecting --------------------------------------------------------------------------------------------------------

bool GiftsFeature::IsGiftCollected(const std::string& id) const {
    return Holds(_state.u, id);
}

bool GiftsFeature::TryCollectGift(const Gift& gift, const Tracking::FunnelPtr& funnel) {
    if (!Inventory().Add(gift.Reward.Filtered(), {engine::enumName(gift.Type), Tag(), funnel}, bonusesPopup))
        return false;
    // A gift that isn't disposable can be paid repeatedly, but its id is new only once, so the
    // friend is counted and the state saved just the first time.
    if (AddOnce(_state.u, gift.Id)) {
        if (gift.Type == GiftType::InviteBonus) {
            ++_state.c;
            AddOnce(_state.r, gift.BundleIndex);
        }
        SaveFeatureState();
    }
    // The gift may have come after the last time to tell of friends.
    if (gift.Type == GiftType::InviteBonus) InvokeGiftMessages();
    // A gift that is still there the next time is known as collected.
    const std::string id = gift.Id;
    // This comes after InvokeGiftMessages, which announces a friend only while his gift is in
    // _gifts. The comparison uses the copied id because erasing may destroy the gift behind the
    // reference. The cloud is told only if something was erased; a link's gift isn't put into this
    // list.
    if (std::erase_if(_gifts, [&](const GiftPtr& other) { return other->Id == id; }) > 0)
        _cloud.RemoveGiftAsync(id, {}).forget();
    return true;
}

GiftPtr GiftsFeature::TryGetDeeplinkGift(const std::string& token) {
    const std::string key = GetGiftLinkKey(Context().Config).value_or("");
    if (token.empty() || key.empty()) return nullptr;
    try {
        // The token is read whatever its time, so that the caller can tell an expired gift from an
        // invalid one.
        const auto payload = Jwt::FromJwtOfAnyTime<GiftDeeplinkDto>(token, key);
        // An empty uid leaves the gift open to every player.
        if (!payload.uid.empty() && payload.uid != Player().UserId()) return nullptr;
        // The numbers go through text to share the checks of ParseItem. A payload without sku or
        // am has 0 there and is refused.
        const auto item = ParseItem(std::to_string(payload.sku), std::to_string(payload.am));
        if (!item) return nullptr;
        const auto gift = std::make_shared<Gift>(*this);
        gift->Id = payload.jti.empty() ? payload.gu : payload.jti;
        gift->Sender = payload.iss;
        gift->Type = GiftType::DeeplinkGift;
        gift->Reward = SkuBundle(*item);
        gift->CreateTime = FromUnixTimestamp(std::max<std::int64_t>(payload.iat, 0), DateTime::min());
        gift->ExpireTime = FromUnixTimestamp(std::max<std::int64_t>(payload.exp, 0), DateTime::min());
        gift->IsDisposable = payload.dis;
        return gift;
    } catch (...) {
        // The reason could help who tries to sign one himself.
        Logging::Error(Logger(), "[" + Tag() + "] The link of a gift was refused.");
        return nullptr;
    }
}

std::optional<SkuItem> GiftsFeature::TryCollectNotificationGift(const platform::Notification& notification,
                                                                const Tracking::FunnelPtr& funnel) {
    constexpr std::size_t remembered = 50;
    const std::vector<std::string_view> parts = engine::split(notification.data, '/');
    const auto item = parts.size() < 2 ? std::nullopt : ParseItem(parts[0], parts[1]);
    // The number alone may come again with a later notification, so the time is part of the id:
    // number 7 at second 1000 gives "7/1000".
    const std::string id =
        std::to_string(notification.id) + "/" + std::to_string(notification.time.toUnixSeconds());
    if (!item || !IsInitializedAndEnabled() || Holds(_state.n, id)) return std::nullopt;
    if (!Inventory().Add(*item, {"URL_SchemeGift", Tag(), funnel}, bonusesPopup)) return std::nullopt;
    _state.n.push_back(id);
    // New ids go to the end, so the front is the oldest. The 51st pushes out the first, which
    // keeps the saved state small.
    if (_state.n.size() > remembered) _state.n.erase(_state.n.begin());
    SaveFeatureState();
    return item;
}

// Friends -----------------------------------------------------------------------------------------------------------

std::vector<GiftPtr> GiftsFeature::GetAvailableGifts() const {
    std::vector<GiftPtr> available;
    std::ranges::copy_if(_gifts, std::back_inserter(available), [](const GiftPtr& gift) {
        return gift->Type == GiftType::InviteBonus && !gift->IsExpired() &&
               !(gift->IsCollected() && gift->IsDisposable);
    });
    return available;
}

// There must be something for at least five friends.
const InviteGiftDto* GiftsFeature::RewardedCampaign() const {
    // The bundle at index 0 isn't for a friend, so five friends need indexes 1 to 5, which makes
    // six bundles.
    constexpr std::size_t least = 6;
    const InviteGiftDto* campaign = IsInitializedAndEnabled() ? Campaign() : nullptr;
    return campaign && campaign->Bundles.size() >= least ? campaign : nullptr;
}

std::vector<SkuBundle> GiftsFeature::FriendRewards() const {
    const InviteGiftDto* campaign = RewardedCampaign();
    return campaign ? campaign->Bundles : std::vector<SkuBundle>();
}

// Starts at index and writes back where it stopped, so the caller can add that to used and ask for
// the next. With six bundles, 1 and 2 paid and 3 in used, an index of 1 becomes 4. When all are
// taken it stays on the last bundle, which is then given again. Without a campaign index isn't
// touched.
SkuBundle GiftsFeature::GetNextInviteFriendReward(const std::vector<int>& used, int& index) const {
    const InviteGiftDto* campaign = Campaign();
    if (!campaign || campaign->Bundles.empty()) return {};
    const int last = static_cast<int>(campaign->Bundles.size()) - 1;
    index = std::max(index, 0);
    while (index < last && (Holds(_state.r, index) || Holds(used, index))) ++index;
    index = std::min(index, last);
    return campaign->Bundles[static_cast<std::size_t>(index)];
}

// An empty userId means the current player. The JSON is encoded because its quotes and braces
// can't stand in a query as they are.
std::string GiftsFeature::GetInviteLink(std::string userId) const {
    if (userId.empty()) userId = Player().UserId();
    engine::Json custom = engine::Json::object();
    custom.append("uid", userId);
    custom.append("source", "share");
    return "https://" + GetInviteLinkHost(Context().Config) +
           "/invite?_ios_dl=tillwick%3A%2F%2F&_android_dl=singular-tillwick%3A%2F%2F&pcrid=" +
           engine::encodeUriPart(custom.write());
}

void GiftsFeature::InvokeGiftMessages() {
    bool isNew = false;
    for (const std::string& id : _state.i) {
        const bool isHere = std::ranges::any_of(_gifts, [&](const GiftPtr& gift) { return gift->Id == id; });
        // AddOnce has to come first: it marks the id even if the gift is gone, so that friend is
        // passed over without a message, now and in later calls.
        if (!AddOnce(_state.s, id) || !isHere) continue;
        isNew = true;
        Messenger().Send(PlayerDeedMessage(PlayerDeed::FriendJoined));
    }
    if (isNew) SaveFeatureState();
}

// Triggers ----------------------------------------------------------------------------------------------------------

std::vector<int> GiftsFeature::TriggerValues(std::string_view type) const {
    std::vector<int> values;
    const InviteGiftDto* campaign = RewardedCampaign();
    if (!campaign) return values;
    for (const InviteGiftTriggerDto& trigger : campaign->Triggers) {
        if (trigger.tx == type) values.push_back(trigger.x);
    }
    return values;
}

bool GiftsFeature::IsMultiple(std::string_view type, int count) const {
    // A value of -1 agrees every time. The test for x > 0 keeps a 0 from the division. With 3 and
    // 5 the counts 3, 5, 6, 9 and 10 agree.
    return std::ranges::any_of(TriggerValues(type),
                               [count](int x) { return x == -1 || (x > 0 && count % x == 0); });
}

bool GiftsFeature::TriggerEveryXLevel() {
    // Some play that many each morning.
    if (engine::PastTime(DateTime::fromUnixSeconds(_state.t)).ago() < engine::TimeSpan::fromDays(7))
        return false;
    const std::vector<int> values = TriggerValues("EVERY_X_LEVELS");
    // The counter is compared, not divided, because it runs on during the week of waiting and may
    // be far past the value by then. The smallest value decides: with 3 and 5, three levels are
    // enough. Without values the answer is no.
    if (std::ranges::none_of(values, [this](int x) { return x <= _completedLevelsCounter; })) return false;
    _completedLevelsCounter = 0;
    // The time goes into the saved state, so that the week also holds after a restart.
    _state.t = engine::utcNow().toUnixSeconds();
    SaveFeatureState();
    return true;
}

// The task is counted even when no campaign runs, so one that starts later meets a count already
// under way.
bool GiftsFeature::TriggerEveryXTasks() {
    return IsMultiple("EVERY_X_TASKS", ++_completedTaskCounter);
}

// The count of choices isn't reset on success, since IsMultiple looks for multiples: a value of 4
// agrees at 4, 8 and 12.
bool GiftsFeature::TriggerEveryXChoices() {
    if (!IsMultiple("EVERY_X_CHOICES", ++_choicesSelectedCounter)) return false;
    _completedLevelsCounter = 0;
    return true;
}

}  // namespace Kestrova::Tillwick
