/*
 * Turns the game's analytics events into calls on the platform's cloud, each with a packed
 * snapshot of device, settings and player where there is room. LogEvent is the way in: it drops
 * the names in _unsent, queues events while the state is Waiting and, once Start has made it
 * Usable, lets ParametersOf build what goes out, which takes the snapshot from ContextOf. Start
 * replays the queue through LogEvent, which sends it or, after a failure, discards it. User
 * properties aren't queued, so one that is set before Start is lost. NoteSignIn supplies the
 * fire_id of later snapshots.
 */
#include "cloud/service/cloud_analytics.h"

#include <algorithm>
#include <array>

#include "analytics/api/consent.h"
#include "core/api/utilities.h"
#include "engine/base/digest.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "features/api/config_accessors.h"
#include "host/api/app_identifiers.h"
#include "platform/services.h"
#include "player/api/packing.h"
#include "player/api/player_inventory.h"

namespace Kestrova::Tillwick {

using Analytics::AnalyticsEvent;
using Analytics::AnalyticsEventParameter;
using engine::Json;

namespace {

// Too many, and nobody looks at them there.
constexpr const char* unsentEvents[] = {"hint_used",
                                        "word_found",
                                        "wrong_word",
                                        "extra_word_found",
                                        "piggy_bank_updated",
                                        "end_level_lobby",
                                        "task_dialog_clicked",
                                        "settings_closed",
                                        "settings_opened",
                                        "sound_on",
                                        "music_on",
                                        "level_x_dialog_shown",
                                        "level_x_dialog_close",
                                        "level_x_dialog_ok",
                                        "ads_rewarded",
                                        "ad_reward_clicked",
                                        "hourly_bonus_collected",
                                        "user_novel_skip",
                                        "user_choicend_level_next_facte_select",
                                        "gae_started",
                                        "gae_item_collected",
                                        "gae_reward_collected",
                                        "gae_bar_clicked",
                                        "gae_bar_collected",
                                        "gae_tooltip_shown"};
// ValueOf sends whole numbers under these names as texts: 1700000000 for starts_at goes out as
// "1700000000". A fraction under such a name stays a number.
constexpr std::array<std::string_view, 4> numbersAsText = {"level_start_ts", "level_end_ts", "starts_at",
                                                           "ends_at"};
// ParametersOf gives these events the xguid and their own parameters only, which also spares
// building and packing a snapshot for them.
constexpr std::array<std::string_view, 10> eventsWithoutContext = {"custom_ad_impression",
                                                                   "promotion_popup_opened_b",
                                                                   "ad_load_started",
                                                                   "ad_loaded",
                                                                   "ad_error",
                                                                   "ad_show",
                                                                   "ad_shown",
                                                                   "ad_impression",
                                                                   "ad_clicked",
                                                                   "ad_closed"};

// The service drops those beyond.
constexpr std::size_t mostParameters = 25;

// The amounts that go along, in this order.
struct Amount {
    const char* Key;
    // SkuId::None marks an amount that the inventory doesn't hold: ContextOf takes the lives from
    // _info for it.
    SkuId Sku;
    bool IsTimer = false;  // 1 while it runs
};
// Each row becomes one field of the "user" object in ContextOf. A row without the third value
// sends the plain count from the inventory, so a sku that is a running time needs the true.
constexpr Amount amounts[] = {{"Coins_amount", SkuId::Coins},
                              {"Shovel_amount", SkuId::Shovel},
                              {"Ant_amount", SkuId::Ant},
                              {"BombH_amount", SkuId::BombH},
                              {"BombV_amount", SkuId::BombV},
                              {"Bomb_amount", SkuId::Bomb},
                              {"Fireworks_amount", SkuId::Fireworks},
                              {"Hammer_amount", SkuId::Hammer},
                              {"Hose_amount", SkuId::Hose},
                              {"Lives_amount", SkuId::None},
                              {"LivesUnlimited_amount", SkuId::LivesUnlimited},
                              {"NoAdsDays_amount", SkuId::NoAds, true},
                              {"Pecker_amount", SkuId::Pecker},
                              {"InGamePecker_amount", SkuId::InGamePecker},
                              {"Beetles_amount", SkuId::Beetle},
                              {"RevealLevel_amount", SkuId::RevealLevel},
                              {"DoubleHourlyBonus_amount", SkuId::DoubleHourlyBonus},
                              {"MagicWand_amount", SkuId::MagicWand},
                              {"PreGameMagicWand_amount", SkuId::PreGameMagicWand},
                              {"PreGameFireworks_amount", SkuId::PreGameFireworks},
                              {"AntUnlimited_amount", SkuId::AntUnlimited, true},
                              {"PeckerUnlimited_amount", SkuId::PeckerUnlimited, true},
                              {"PreGameMagicWandUnlimited_amount", SkuId::PreGameMagicWandUnlimited, true},
                              {"PreGameFireworksUnlimited_amount", SkuId::PreGameFireworksUnlimited, true},
                              {"Brilliance_amount", SkuId::Brilliance},
                              {"Gae_amount", SkuId::Gae},
                              {"Hats_amount", SkuId::Hats},
                              {"Trail_amount", SkuId::Trail}};

// Whatever is neither None nor Carrier counts as the local network.
const char* ConnectionName() {
    switch (platform::Services::current().reachability()) {
        case platform::Reachability::None:
            return "NotReachable";
        case platform::Reachability::Carrier:
            return "ReachableViaCarrierDataNetwork";
        default:
            return "ReachableViaLocalAreaNetwork";
    }
}

// Tries the exact kinds before the text: a whole number or truth value first, then a fraction, and
// ToString only when neither fits. In another order numbers would reach the cloud as texts and
// couldn't be summed there.
Json ValueOf(const AnalyticsEventParameter& parameter) {
    const bool isText = std::ranges::find(numbersAsText, parameter.Name()) != numbersAsText.end();
    if (const auto whole = parameter.TryGetIntegerOrBool())
        return isText ? Json(std::to_string(*whole)) : Json(*whole);
    if (const auto fraction = parameter.TryGetFloat()) return Json(*fraction);
    return Json(parameter.ToString());
}

}  // namespace

// The services are looked up once and kept as references, so the provider and what it hands out
// must outlive this object.
CloudAnalytics::CloudAnalytics(IServiceProvider& services)
    : _services(services),
      _player(services.Get<Player2>()),
      _appInfo(services.Get<IAppInfo>()),
      _info(services.Get<IAnalyticsInfo>()),
      _unsent(std::begin(unsentEvents), std::end(unsentEvents)) {
    // The configured names join the built-in ones in one set, where a name that is in both does no
    // harm. The setting is read here only, so a later change of it doesn't reach this object.
    for (const std::string& name :
         StringUtility::SplitCsv(GetAnalyticsBlacklist(services.Get<IConfiguration>()), true))
        _unsent.insert(name);
}

// Builds the three objects static, settings and user and joins them at the end. The event
// "session" differs in three ways: it carries the advertising id as it is and not its MD5, it adds
// memory and graphics, and it has no xguid.
Json CloudAnalytics::ContextOf(const std::string& eventName, const std::string& eventId) const {
    const platform::DeviceFacts& device = platform::Services::current().device;
    const bool isSession = eventName == "session";
    // This service may be missing, and is_AT_Enabled is then false.
    const auto* ids = _services.Find<App::Identifiers::IAdvertisingId>();
    const std::string advertisingId = _appInfo.Idfa();
    Json constant = Json::object();
    constant.set("DeviceID", device.deviceId).set("OS", device.systemName).set("DeviceModel", device.model);
    constant.set("ClientVersion", device.version).set("ConnectionType", ConnectionName());
    constant.set("Platform", _appInfo.PlatformName());
    constant.set("Idfa", isSession ? advertisingId : engine::md5Hex(advertisingId));
    constant.set("ScreenResolution",
                 std::to_string(device.screenWidth) + "x" + std::to_string(device.screenHeight));
    constant.set("SystemLanguage", device.languageCode).set("VersionCode", _appInfo.VersionCode());
    if (isSession) {
        constant.set("ram", device.memoryMb).set("graphic_ram", device.graphicsMemoryMb);
        constant.set("graphic_device", device.graphicsName);
    }

    Json settings = Json::object();
    settings.set("MusicOn", _info.MusicEnabled()).set("SoundOn", _info.SoundEnabled());

    Json user = Json::object();
    // _fireId is empty until NoteSignIn has run, so events from before the first sign-in carry an
    // empty fire_id.
    user.set("session_id", _appInfo.SessionId()).set("user_id", _player.UserId()).set("fire_id", _fireId);
    user.set("dgroup", _player.DiffGroup()).set("farm_name", _info.CurrentFarm());
    user.set("location", _info.CurrentTaskCategory())
        .set("language", _player.Language())
        .set("level", _player.Level());
    user.set("is_paying", _player.IsPayer()).set("is_AT_Enabled", ids && ids->IsAdvertisingTrackingEnabled());
    user.set("isPass", _info.IsPass()).set("storySkip", _info.StorySkip());
    const PlayerInventory& inventory = _player.Inventory();
    for (const Amount& amount : amounts) {
        // Of a timer only the fact that some time is left goes along: two hours and two minutes
        // both give 1, an expired one gives 0.
        const std::int64_t value = amount.Sku == SkuId::None ? _info.Lives()
                                   : amount.IsTimer
                                       ? inventory.GetSkuTimer(amount.Sku) > engine::TimeSpan::zero()
                                       : inventory[amount.Sku];
        user.set(amount.Key, value);
    }

    Json context = Json::object();
    context.set("static", std::move(constant))
        .set("settings", std::move(settings))
        .set("user", std::move(user));
    // The same id that ParametersOf sends in place of a context that finds no room.
    if (!isSession) context.set("xguid", eventId);
    return context;
}

// Gives chunk_0, chunk_1 and so on, then the event's own parameters in their order. The context
// goes whole or not at all, because the packed text is of no use with a piece missing.
std::vector<std::pair<std::string, Json>> CloudAnalytics::ParametersOf(const AnalyticsEvent& event) const {
    constexpr std::size_t pieceSize = 99;
    // Parameters without a name are skipped further down, so they mustn't take up room in this
    // count.
    const auto own = static_cast<std::size_t>(std::ranges::count_if(
        event.Parameters, [](const auto& parameter) { return !parameter.Name().empty(); }));
    std::vector<std::pair<std::string, Json>> parameters;
    if (std::ranges::find(eventsWithoutContext, event.Name) == eventsWithoutContext.end()) {
        const std::string context = AppTools::ZipToStr(ContextOf(event.Name, event.Xguid).write());
        // A packed text of 250 characters becomes chunk_0 and chunk_1 with 99 characters each and
        // chunk_2 with the last 52. The number in the name is what puts them in order again.
        for (std::size_t at = 0; at < context.size(); at += pieceSize)
            parameters.emplace_back("chunk_" + std::to_string(at / pieceSize), context.substr(at, pieceSize));
    }
    // What an event says itself comes first where there is no room for both. By its id, the game's own analytics know
    // the context.
    if (parameters.empty() || parameters.size() + own > mostParameters) {
        // With 19 pieces and 6 own parameters the sum is exactly 25 and all stay. With 20 pieces
        // it is 26: the pieces go, and xguid and the 6 remain. The list is also empty here for the
        // events without context.
        parameters.clear();
        parameters.emplace_back("xguid", event.Xguid);
    }
    for (const AnalyticsEventParameter& parameter : event.Parameters) {
        if (!parameter.Name().empty()) parameters.emplace_back(parameter.Name(), ValueOf(parameter));
    }
    return parameters;
}

void CloudAnalytics::LogEvent(const AnalyticsEvent& event) {
    // Stands before the queue on purpose: unwanted events never take up memory there, and after a
    // failure nothing is queued that no later Start would have to send.
    if (event.Name.empty() || _unsent.contains(event.Name) || _state == State::Failed) return;
    if (_state == State::Waiting) {
        // The queue holds a copy, so the caller's event may go. Its context is built only at the
        // replay and shows the player as he is then, not as he was when the event happened.
        _waiting.push_back(event);
        return;
    }
    // Only players count there.
    if (!_appInfo.IsRelease()) return;
    const auto parameters = ParametersOf(event);
    // The context has already given way at this point, so the event itself has at least 25 named
    // parameters, which make 26 with the xguid. The message changes nothing: the event is sent
    // with all of them.
    if (parameters.size() > mostParameters) {
        engine::logError("[ANALYTICS ERROR] Too many parameters in event \"" + event.Name +
                         "\" /. Fix it with the BI department");
    }
    platform::Services::current().cloud->logEvent(event.Name, parameters);
}

void CloudAnalytics::SetUserProperty(const std::string& name, const Analytics::UserPropertyValue& value) {
    if (name.empty() || _state != State::Usable) return;
    // A property without a value goes out as an empty text.
    const std::string text = value ? AnalyticsEventParameter(name, *value).ToString() : "";
    platform::ICloud& cloud = *platform::Services::current().cloud;
    // The user's id has a call of its own in the cloud and isn't sent as a property.
    name == "uid" ? cloud.setAnalyticsUserId(text) : cloud.setUserProperty(name, text);
}

// Without a consent service setConsent isn't called at all. Where no consent is required, all four
// uses are allowed; otherwise the purposes decide, and for the ads' user data the legitimate
// interests count too.
void CloudAnalytics::TellOfConsent() const {
    using namespace Consent;
    const auto* info = _services.Find<IConsentInfo>();
    if (!info) return;
    const TcStatus& status = info->TcStatus();
    const bool isFree = status.ConsentStatus == ConsentStatus::NotRequired;
    const TcBinaryString &consents = status.PurposeConsents, &interests = status.PurposeLegitimateInterests;
    platform::Services::current().cloud->setConsent(
        {.analyticsStorage = isFree || TcUtility::GetAnalyticsStorageAllowed(consents),
         .adStorage = isFree || TcUtility::GetAdStorageAllowed(consents),
         .adUserData = isFree || TcUtility::GetAdUserDataAllowed(consents, interests),
         .adPersonalization = isFree || TcUtility::GetAdPersonalizationAllowed(consents)});
}

void CloudAnalytics::Start(bool isUsable) {
    // Usable is final, so a second call can't set everything twice. Failed isn't: when a later
    // initialization succeeds, events flow from then on, but those logged in between are gone.
    if (_state == State::Usable) return;
    // Must come before the rest, as SetUserProperty and LogEvent test the state: while it is
    // Waiting, the first would drop the values and the second would queue the events again.
    _state = isUsable ? State::Usable : State::Failed;
    if (isUsable) {
        platform::ICloud& cloud = *platform::Services::current().cloud;
        // Outside a release nothing is collected, which fits LogEvent, which sends nothing there
        // either.
        cloud.setCollection(_appInfo.IsRelease());
        cloud.setSessionTimeout(engine::TimeSpan::fromMinutes(30));
        // The game's own id serves until NoteSignIn puts the cloud's in its place.
        cloud.setCrashUserId(_player.UserId());
        SetUserProperty("uid", _player.UserId());
        SetUserProperty("ouid", _player.OriginalUserId());
        SetUserProperty("level", static_cast<std::int64_t>(_player.Level()));
        SetUserProperty("install_ts", _player.InstallTime().toUnixSeconds());
        engine::guarded("[Firebase] Consent", [this] { TellOfConsent(); });
        cloud.logCrashLine("FirebaseInitialized");
    }
    // std::exchange empties the member before the loop begins, so an event that is logged
    // meanwhile can't disturb the iteration. The oldest goes first.
    for (const AnalyticsEvent& event : std::exchange(_waiting, {})) LogEvent(event);
}

// Comes after a successful sign-in. The level is that of the save in the cloud; without such a
// save the one set by Start stays.
void CloudAnalytics::NoteSignIn(const SignInCompletedEventArgs& result) {
    _fireId = result.UserId;
    platform::ICloud& cloud = *platform::Services::current().cloud;
    cloud.setCrashUserId(_fireId);
    if (result.UserData) SetUserProperty("level", static_cast<std::int64_t>(result.UserData->level));
    cloud.logCrashLine("FirebaseSignedIn");
}

}  // namespace Kestrova::Tillwick
