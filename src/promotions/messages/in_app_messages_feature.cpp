/*
 * Keeps the messages of the configuration and decides which of them may come now. Initialising
 * turns usable records into messages sorted by id; fetching then restores the usage records and
 * loads pictures ahead, so it needs the messages to be there. Questions for login, levels and
 * events go through Collect, which tests time, level, segments and collected reward before the
 * rule of the moment. SetUsed and TryCollectReward write the usage records that these rules read
 * next time.
 */
#include "promotions/messages/in_app_messages_feature.h"

#include <algorithm>
#include <set>

#include "data/api/url_resolver.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "features/api/app_info.h"
#include "features/api/feature_collection.h"
#include "player/api/player2.h"
#include "ui/api/localization.h"
#include "ui/api/popup_id.h"
#include "ui/api/popups.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(InAppMessageDto) {
    FIELD(p);
    FIELD(mn);
    FIELD(type);
    FIELD(ht);
    FIELD(bt);
    FIELD(ct);
    FIELD(img);
    FIELD(imgd);
    FIELD(lbg);
    FIELD(a);
    FIELD(a_android);
    FIELD(tl);
    FIELD(tal);
    FIELD(talo);
    FIELD(talopd);
    FIELD(ps1);
    FIELD(pi1);
    FIELD(vmin);
    FIELD(vmax);
    FIELD(script);
    FIELD(l);
    FIELD(r);
    FIELD(cm);
    FIELD(str);
    FIELD(ss);
    FIELD(tr);
    FIELD(x);
    FIELD(tf);
    FIELD(ca);
    FIELD(adc);
    FIELD(pxh);
    FIELD(upgc);
}
ENGINE_DESCRIBE(InAppConfig) {
    FIELD(c);
    MARK("tag", "inapps");
}
ENGINE_DESCRIBE(InAppMessageUsage) {
    FIELD(id);
    FIELD(l);
    FIELD(ts);
    FIELD(c);
}
ENGINE_DESCRIBE(InAppMessagesFeatureState) {
    FIELD(u);
}

namespace {

// A record older than this is dropped on fetching. A Once message may then come again, as its
// reward mark goes with the record.
constexpr int MonthsRemembered = 3;

// The frequencies for which IsFrequent reads the usage record. A new one that reads it belongs
// here too, or SetUsed may leave the showing unrecorded.
bool IsLimited(InAppLoginTrigger frequency) {
    return frequency == InAppLoginTrigger::Once || frequency == InAppLoginTrigger::OncePerDay ||
           frequency == InAppLoginTrigger::PerXHours;
}

}  // namespace

std::vector<std::string> FaultsOf(const InAppConfig& config) {
    std::vector<std::string> faults;
    std::set<std::int32_t> ids;
    for (const InAppMessageDto& message : config.c) {
        const std::string name = "message " + std::to_string(message.id);
        // The insertion fails for an id that is already in the set, so the second and later
        // records are reported, not the first.
        if (!ids.insert(message.id).second) faults.push_back(name + " stands twice");
        if (message.img.empty() && message.imgd.empty()) faults.push_back(name + " has no picture");
        if (message.a == InAppCtaTypes::Reward && message.r.IsEmpty())
            faults.push_back(name + " has no reward");
        if (message.a == InAppCtaTypes::OpenPopup && message.a_android.empty())
            faults.push_back(name + " leads nowhere");
    }
    return faults;
}

// A message -----------------------------------------------------------------------------------------------------------

InAppMessage::InAppMessage(InAppMessagesFeature& feature, const InAppMessageDto& config)
    : FeatureCampaign(feature, config), _feature(feature), _config(config) {
    // A weak device gets imgd where there is one, and any device gets it when img is empty. With
    // just img set, a weak device still gets img.
    const bool isWeak = !config.imgd.empty() && feature.Context().AppInfo.IsDegradedMode();
    _imageUrl = isWeak || config.img.empty() ? config.imgd : config.img;
}

std::string InAppMessage::LocalizedImageUrl() const {
    return _config.lbg.empty() ? std::string() : _feature.Context().ContentUrlResolver->Resolve(_config.lbg);
}
std::string InAppMessage::HeaderText() const {
    return Localized(_config.ht, _config.ht);
}
std::string InAppMessage::BodyText() const {
    return Localized(_config.bt, _config.bt);
}
std::string InAppMessage::ButtonText() const {
    return Localized(_config.ct, _config.ct);
}

engine::TimeSpan InAppMessage::TimeLeft() const {
    return std::max(EndTime() - engine::utcNow(), engine::TimeSpan::zero());
}

bool InAppMessage::IsDue() const {
    const engine::DateTime now = engine::utcNow();
    // The start counts and the end doesn't: at EndTime itself the message is over. A player at
    // exactly level l is far enough.
    return now >= StartTime() && now < EndTime() && _feature.Player().Level() >= _config.l;
}

bool InAppMessage::ShowsClose() const {
    // A usage record is the sign of an earlier showing. SetUsed writes it, so asking after that
    // call gives true even during the first showing.
    if (_config.cm == InAppCloseModes::HideOnFirstImpression)
        return _feature.TryGetUsageInfo(Id()) != nullptr;
    return _config.cm != InAppCloseModes::Hide;
}

InAppTriggersData InAppMessage::GetTriggerData() const {
    InAppTriggersData data;
    data.login_trigger = data.trigger_frequency = engine::enumName(_config.tl);
    // The first one above zero wins, in the order in which IsAfterLevel tries them: tal 0, talo 5
    // and talopd 2 give 5.
    data.after_x_levels_trigger = _config.tal > 0    ? _config.tal
                                  : _config.talo > 0 ? _config.talo
                                                     : _config.talopd;
    data.start_ts = _config.st;
    data.end_ts = _config.et;
    data.inapp_type = engine::enumName(_config.type);
    data.isLogin = _config.tl != InAppLoginTrigger::None;
    return data;
}

// All of them ---------------------------------------------------------------------------------------------------------

InAppMessagesFeature::InAppMessagesFeature(FeatureContext& context, Assets::IImageLoader& images,
                                           IPromoGlobalCooldownProvider& cooldown)
    : AbstractFeature(context, ProductFeatureAttribute("InAppMessagesFeature")),
      _images(images),
      _cooldown(cooldown) {}

engine::Task<void> InAppMessagesFeature::InitializeAsync(std::shared_ptr<const InAppConfig> config,
                                                         engine::CancelToken) {
    const int version = Context().AppInfo.VersionCode();
    for (const InAppMessageDto& record : config ? config->c : std::vector<InAppMessageDto>()) {
        const bool isOver = record.et != 0 && record.et < engine::utcNow().toUnixSeconds();
        // Zero leaves that side open: vmin 120 with vmax 0 takes version 120 and later ones.
        const bool isForVersion =
            (record.vmin == 0 || version >= record.vmin) && (record.vmax == 0 || version <= record.vmax);
        // The first usable record with an id wins. The search is linear, so it works before the
        // sort below.
        if (isOver || !isForVersion || (record.img.empty() && record.imgd.empty()) || TryGetInApp(record.id))
            continue;
        _messages.push_back(std::make_unique<InAppMessage>(*this, record));
    }
    // Collect keeps this order, so the lowest id is asked first where one message can use up a
    // counter. Sorting moves the pointers, not the messages.
    std::ranges::sort(_messages, {}, [](const auto& message) { return message->Id(); });
    return engine::doneTask();
}

engine::Task<void> InAppMessagesFeature::FetchAsync(std::optional<InAppMessagesFeatureState> state,
                                                    engine::CancelToken) {
    // IsAfterLevel counts from here, so levels gained in earlier sessions don't bring a message.
    _levelAtSessionStart = Player().Level();
    _usages.clear();
    const std::int64_t oldest = engine::utcNow().addMonths(-MonthsRemembered).toUnixSeconds();
    for (const InAppMessageUsage& usage : state ? state->u : std::vector<InAppMessageUsage>()) {
        if (usage.ts > oldest) {
            _usages[usage.id] = usage;
        } else {
            Logging::Log(Logger(), Logging::LogLevel::Information, {},
                         "[{0}] In-app usage expired for message {1}", Tag(), usage.id);
        }
    }
    // What may come soon is on the device by then.
    for (const auto& message : _messages) {
        // The rules are asked without MayCome, as loading ahead must not touch the cooldown.
        if (IsForPlayer(*message) && (IsFrequent(message->Config().tl, *message) || IsAfterLevel(*message)))
            Prewarm(this, message.get()).forget();
    }
    return engine::doneTask();
}

std::optional<InAppMessagesFeatureState> InAppMessagesFeature::GetFeatureState() {
    InAppMessagesFeatureState state;
    for (const auto& [id, usage] : _usages) state.u.push_back(usage);
    return state;
}

InAppMessage* InAppMessagesFeature::TryGetInApp(std::int32_t id) const {
    const auto found = std::ranges::find(_messages, id, [](const auto& message) { return message->Id(); });
    return found == _messages.end() ? nullptr : found->get();
}

const InAppMessageUsage* InAppMessagesFeature::TryGetUsageInfo(std::int32_t id) const {
    const auto found = _usages.find(id);
    return found == _usages.end() ? nullptr : &found->second;
}

bool InAppMessagesFeature::IsForPlayer(const InAppMessage& message) const {
    const InAppMessageUsage* usage = TryGetUsageInfo(message.Id());
    // A collected reward ends the message for this player whatever its frequency, as long as the
    // record is kept.
    return message.IsDue() && !(usage && usage->c) &&
           Context().SegmentQueryable.Query()->Contains(message.Segments(), message.SegmentsGate());
}

bool InAppMessagesFeature::HasActiveInApp(std::int32_t id) const {
    const InAppMessage* message = IsInitializedAndEnabled() ? TryGetInApp(id) : nullptr;
    return message && IsForPlayer(*message);
}

// When they come ------------------------------------------------------------------------------------------------------

bool InAppMessagesFeature::IsFrequent(InAppLoginTrigger frequency, const InAppMessage& message) const {
    const InAppMessageUsage* usage = TryGetUsageInfo(message.Id());
    // No record counts as long ago. Hours run from the last record, not by calendar day: with pxh
    // 6, 21600 seconds are enough and 21599 are not.
    const auto isLongAgo = [&](std::int64_t hours) {
        return !usage || engine::utcNow().toUnixSeconds() - usage->ts >= hours * 3600;
    };
    switch (frequency) {
        case InAppLoginTrigger::Always:
            return true;
        case InAppLoginTrigger::Once:
            return !usage;
        case InAppLoginTrigger::OncePerDay:
            return isLongAgo(24);
        case InAppLoginTrigger::PerXHours:
            return message.Config().pxh > 0 && isLongAgo(message.Config().pxh);
        default:
            return false;
    }
}

bool InAppMessagesFeature::IsAfterLevel(const InAppMessage& message) const {
    const InAppMessageDto& config = message.Config();
    const InAppMessageUsage* usage = TryGetUsageInfo(message.Id());
    // Counts from the later of session start and last record. Started at 10, recorded at 12 and
    // now 15 makes 3, enough for tal 3 but not for 4.
    const std::int32_t levels = Player().Level() - std::max(_levelAtSessionStart, usage ? usage->l : 0);
    // The first setting above zero decides alone, even when its answer is no and a later one would
    // say yes.
    if (config.tal > 0) return levels >= config.tal;
    if (config.talo > 0) return !usage && levels >= config.talo;
    return config.talopd > 0 && levels >= config.talopd && IsFrequent(InAppLoginTrigger::OncePerDay, message);
}

// Lets messages without upgc pass and asks the cooldown for the others. TryUpdate may change the
// cooldown, so callers put this last, after the tests that can still refuse.
bool InAppMessagesFeature::MayCome(const InAppMessage& message, const char* moment) {
    if (!message.Config().upgc) return true;
    Filters::ImpressionFilter always;
    always.SetFrequency(1);
    return _cooldown.TryUpdate(Tag(), moment, always);
}

InAppMessagesFeature::Messages InAppMessagesFeature::Collect(
    const std::function<bool(const InAppMessage&)>& test) {
    Messages due;
    if (!IsInitializedAndEnabled()) return due;
    for (const auto& message : _messages) {
        // The order matters, since a test may change the cooldown or a counter and must not do so
        // for a message that isn't for this player. The pointers still belong to _messages.
        if (IsForPlayer(*message) && test(*message)) due.push_back(message.get());
    }
    return due;
}

InAppMessagesFeature::Messages InAppMessagesFeature::GetLoginInApps() {
    return Collect([this](const InAppMessage& message) {
        return IsFrequent(message.Config().tl, message) && MayCome(message, "Login");
    });
}

InAppMessagesFeature::Messages InAppMessagesFeature::GetAfterLevelInApps() {
    return Collect([this](const InAppMessage& message) {
        return IsAfterLevel(message) && MayCome(message, "AfterLevelX");
    });
}

InAppMessagesFeature::Messages InAppMessagesFeature::TryGetInApp(InAppTriggerTypes trigger) {
    if (trigger == InAppTriggerTypes::None) return {};
    std::int32_t* counter = trigger == InAppTriggerTypes::LevelStarted     ? &_levelsStarted
                            : trigger == InAppTriggerTypes::LevelCompleted ? &_levelsCompleted
                                                                           : nullptr;
    // Counted before the messages are asked, so levels add up even when none is due.
    if (counter) ++*counter;
    return Collect([&](const InAppMessage& message) {
        const InAppMessageDto& config = message.Config();
        const bool isAd =
            config.a == InAppCtaTypes::RewardVideoAds || config.a == InAppCtaTypes::Interstitial;
        // With x 3, the third level since the counter was last zero brings the message. Triggers
        // without a counter ignore x.
        if (config.tr != trigger || (counter && *counter < config.x) || !IsFrequent(config.tf, message) ||
            (isAd && !message.IsAdDue()) || !MayCome(message, "Event"))
            return false;
        // Only one of them comes after so many levels.
        if (counter) *counter = 0;
        return true;
    });
}

// What the player has seen --------------------------------------------------------------------------------------------

void InAppMessagesFeature::Remember(const InAppMessage& message, bool hasReward) {
    InAppMessageUsage& usage = _usages[message.Id()];
    usage.id = message.Id();
    usage.l = Player().Level();
    usage.ts = engine::utcNow().toUnixSeconds();
    // Or-ed in, so a later showing without a reward doesn't wipe out the mark.
    usage.c |= hasReward;
    SaveFeatureState();
    RaiseChanged();
}

void InAppMessagesFeature::SetUsed(const InAppMessage& message) {
    const InAppMessageDto& config = message.Config();
    // Records a showing where a later rule will read it. A message with Always as its login
    // trigger and no other such rule leaves no record and causes no save.
    if (config.tal > 0 || config.talo > 0 || config.talopd > 0 || IsLimited(config.tl) ||
        IsLimited(config.tf) || config.cm == InAppCloseModes::HideOnFirstImpression)
        Remember(message, false);
}

bool InAppMessagesFeature::TryCollectReward(const InAppMessage& message, const Tracking::FunnelPtr& funnel) {
    const InAppMessageUsage* usage = TryGetUsageInfo(message.Id());
    if (usage && usage->c) return false;
    if (!Inventory().Add(message.Reward(), {"InApp", message.Name(), funnel},
                         static_cast<std::int32_t>(PopupID::inappMessage)))
        return false;
    // Marked after the inventory has taken the reward, so a refusal leaves the message open for
    // another try.
    Remember(message, true);
    return true;
}

engine::Task<Assets::SpriteReferencePtr> InAppMessagesFeature::LoadPicture(
    const InAppMessage& message, Actions::AsyncActionPriority priority, engine::TimeSpan timeout) {
    // Taken before the first wait, as the feature may be gone when the coroutine goes on. The
    // destructor cancels this token, and the handler below asks it before touching a member.
    const engine::CancelToken life = _life.token();
    const std::shared_ptr<Logging::ILogger> logger = Context().LoggerFactory.CreateLogger(Tag());
    const std::string id = std::to_string(message.Id()), localized = message.LocalizedImageUrl();
    const Assets::ImageId everybodys{"inapp_primary_image_" + id, message.ImageUrl()};
    if (!localized.empty() && !_missingPictures.contains(localized)) {
        try {
            co_return co_await _images.Get({"inapp_localized_image_" + id, localized}, priority, timeout,
                                           life);
        } catch (const engine::Error& error) {
            if (life.isCancelled()) co_return nullptr;
            const auto failure = Assets::DownloadFileException::From(error);
            // A missing file is remembered, while after other failures the address can be tried
            // again. The common picture is awaited after the handler, because C++ doesn't allow
            // co_await inside one.
            if (failure && failure->IsNotFound()) {
                Logging::Info(*logger, "No picture in this language: " + localized);
                _missingPictures.insert(localized);
            } else if (!_images.IsInCache(everybodys)) {
                co_return nullptr;  // the connection is bad for this one, too
            }
        }
    }
    co_return co_await Assets::GetSpriteOrDefault(_images, everybodys, logger, priority, timeout);
}

// Loads the picture so that it is there later, and lets its own reference go at once. The caller
// doesn't wait for it, so it relies on the token in LoadPicture when the feature ends.
engine::Task<void> InAppMessagesFeature::Prewarm(InAppMessagesFeature* self, const InAppMessage* message) {
    const auto picture = co_await self->LoadPicture(*message, Actions::AsyncActionPriority::Background, {});
    if (picture) picture->Dispose();
}

}  // namespace Kestrova::Tillwick
