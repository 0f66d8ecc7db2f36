/*
 * Decides after a sign-in whether the device's save or the cloud's goes on. OnSignInCompleted
 * compares the two and then keeps the local one, writes the cloud's over it and restarts, or asks
 * by pop-up, whose answer comes to Choose. While `_isHeld` is set, IsSignedIn says no and
 * PushUserDataAsync does nothing, so an undecided save isn't sent over the cloud's. `_left` names
 * the last save that reached the cloud with nothing played here after it; it tells a farm that has
 * merely gone on elsewhere from two that have parted.
 */
#include "cloud/account/save_choice.h"

#include <limits>

#include "analytics/api/analytics.h"
#include "cloud/account/merge_accounts_popup.h"
#include "cloud/account/restart_game.h"
#include "cloud/api/account.h"
#include "core/api/messenger.h"
#include "engine/base/async.h"
#include "engine/base/session.h"
#include "engine/base/text.h"
#include "engine/input/input.h"
#include "engine/prefs/preferences.h"
#include "engine/scene/main_loop.h"
#include "features/api/analytics_extensions.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "platform/services.h"
#include "player/api/packing.h"
#include "ui/api/localization.h"
#include "ui/api/message_popup.h"
#include "ui/api/popup_action.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick {
namespace {

using engine::Json;

// On the device: the save with which the cloud has got all that was played here.
constexpr const char* LeftKey = "left_in_cloud";
// Among the variables of the player, who takes them along: the saves with which he has changed devices.
constexpr const char* MovesKey = "device_changes";

// The newest move comes first, as AddMove puts it there.
std::vector<std::string> MovesIn(const Json& save) {
    const std::string moves = save["player"]["vars"][MovesKey].text();
    std::vector<std::string> saves;
    for (const std::string_view id : engine::split(moves, ',')) saves.emplace_back(id);
    return saves;
}

// The save is about to go on here.
void AddMove(Json& save, const std::string& id) {
    constexpr std::size_t mostMoves = 50;
    const std::vector<std::string> known = MovesIn(save);
    std::string moves = id;
    // Going on from save c with "b,a" known gives "c,b,a". With 50 known, the oldest falls out, so
    // the list doesn't grow without end.
    for (std::size_t i = 0; i < std::min(known.size(), mostMoves - 1); ++i) moves += "," + known[i];
    save.member("player").member("vars").set(MovesKey, moves);
}

// Data that can't be read is left to the callers, who run this inside a try.
Json SaveIn(const DatabaseUserDataDto& record) {
    return Json::parse(AppTools::UnzipSmartStr(record.data).value_or(""));
}

}  // namespace

SaveChoice::SaveChoice(IServiceProvider& services)
    : _services(services),
      _player(services.Get<Player2>()),
      _saves(services.Get<Marrowtap::SaveManager>()),
      _signIn(services.Get<ISignInApi>()),
      _cloud(services.Get<IUserDataAccess>()),
      _bought(_player),
      _left(engine::Preferences::current().getText(LeftKey)) {
    _subscriptions.push_back(_signIn.SignInCompleted.subscribe(
        [this](const SignInCompletedEventArgs& result) { OnSignInCompleted(result); }));
    _subscriptions.push_back(
        services.Get<Messaging::IMessenger>().Register<Purchasing::PurchaseCompletedMessage>(
            [this](const Purchasing::PurchaseCompletedMessage& message) { _bought.Note(message.Result()); }));
    _subscriptions.push_back(engine::MainLoop::current().beforeUpdates.subscribe([this] { NoticeTouch(); }));
    // Last, when all that PushUserDataAsync and IsSignedIn rely on is in place.
    _saves.SetCloud(this);
}

bool SaveChoice::IsSignedIn() const {
    return !_isHeld && _signIn.IsSignedIn();
}

engine::Task<void> SaveChoice::PushUserDataAsync(DatabaseUserDataDto record) {
    if (_isHeld) co_return;
    // Taken now, because the record is moved away below.
    const std::string id = IUserDataAccess::IdOf(record);
    _sent = id;
    // The game may have ended during the wait, so AM::Services() is tested before any member is
    // touched. If A and then B are sent and A is answered last, `_sent` is B and A's answer
    // changes nothing.
    const bool hasArrived = co_await _cloud.PushUserDataAsync(std::move(record), {});
    // While he plays on, there is soon more here than there. An earlier save may be answered last.
    if (hasArrived && AM::Services() && id == _sent && !engine::Session::current().clock().isFocused())
        SetLeft(id);
}

void SaveChoice::SetLeft(const std::string& id) {
    if (_left == id) return;
    _left = id;
    auto& preferences = engine::Preferences::current();
    preferences.setText(LeftKey, id);
    // Written out at once: the game is in the background when a save is noted here, and may be
    // ended there without another chance.
    preferences.flush();
}

// Whatever he does here from now on, the cloud hasn't got it yet.
void SaveChoice::NoticeTouch() {
    // A finger that leaves the game is still seen for a moment.
    if ((_sent.empty() && _left.empty()) || !engine::Session::current().clock().isFocused()) return;
    const auto& input = engine::Input::current();
    const auto* game = AM::Find<IGameSession>();
    // There is nothing to play before the game is loaded.
    if ((!input.touches().empty() || input.wasBackPressed()) && game && !game->GameModeId().empty()) {
        // Clearing `_sent` as well keeps a push that is still on its way from setting `_left`
        // after this touch.
        _sent.clear();
        SetLeft("");
    }
}

// Everything that was played here is in it, and he has only played on.
bool SaveChoice::HasGoneOnElsewhere(const DatabaseUserDataDto& record) const {
    // Empty means that something may have been played here which the cloud lacks, so the cloud's
    // save can't simply take over.
    if (_left.empty()) return false;
    const Json save = Json::tryParse(AppTools::UnzipSmartStr(record.data).value_or("")).value_or(Json());
    const std::vector<std::string> moves = MovesIn(save);
    // If X was left here and another device went on from X, AddMove has put X into that save's
    // moves. Even after a further move, as "Z,X", it is still found.
    return std::ranges::find(moves, _left) != moves.end();
}

void SaveChoice::OnSignInCompleted(const SignInCompletedEventArgs& result) {
    if (!result.IsSignedIn()) {
        const bool hasReason = result.Error && !result.Error->message().empty();
        LogErrorEvent(_services.Find<Analytics::IAnalyticsProvider>(), 8,
                      hasReason ? result.Error->message() : result.SignInProvider());
        return;
    }
    auto& placements = _services.Get<PlacementCollection>();
    // This sign-in is judged anew, so an older question and its hold no longer apply.
    placements.Cancel<MergeAccountsAction>();
    _isHeld = false;
    if (!result.UserData) {
        // The account has no save yet. The coins are added before PushNow, so that the first save
        // there already has them.
        RewardFirstLogin(result);
        if (result.IsAutoSignIn) return;
        _bought.EndQuestion();
        return PushNow();
    }
    const DatabaseUserDataDto& record = *result.UserData;
    // The last two digits don't count: 1234 and 1299 are both 12. PushNow stores `vf` in the same
    // way, so the two can be compared.
    const int ownVersion = platform::Services::current().device.versionCode / 100;
    if (record.vf > ownVersion) return KeepNewerRecord();
    const Player2::CloudProgress progress{record.ts, record.level};
    PlayerCompareResult decision = _player.Compare(&progress, result.SignInMode, result.IsAutoSignIn);
    const bool isFromElsewhere = !_cloud.IsKnown(record);
    // Keeping the local save would overwrite the cloud's, so he is asked if that record is one
    // this device doesn't know, or if this user left the question unanswered before a restart.
    if (decision == PlayerCompareResult::UseLocalData &&
        (isFromElsewhere || _bought.IsQuestionOpen(result.UserId)))
        decision = PlayerCompareResult::NeedUserDecision;
    // Runs after the step above and may undo it: when nothing played here would be lost, an
    // automatic sign-in takes the cloud's save without asking.
    if (decision == PlayerCompareResult::NeedUserDecision && result.IsAutoSignIn &&
        HasGoneOnElsewhere(record))
        decision = PlayerCompareResult::UseRemoteData;
    // Choose needs it when the answer comes, long after `result` has gone.
    _found = record;
    const auto numbers = [](auto own, auto cloud) {
        return std::to_string(own) + "<-" + std::to_string(cloud);
    };
    engine::logInfo("[App] Firebase data compare result is " + std::string(engine::enumName(decision)) +
                    ": ts=" + numbers(_saves.LastSaveTs().ticks(), record.ts) +
                    ", level=" + numbers(_player.Level(), record.level) +
                    ", v=" + numbers(ownVersion, record.vf) + " (" + result.SignInProvider() + ")");
    platform::ICloud& crashes = *platform::Services::current().cloud;
    crashes.setCrashKey("cc", _player.Country());
    crashes.setCrashKey("lc", _player.Language());
    if (decision == PlayerCompareResult::UseLocalData) {
        // The device's farm goes on, so the cloud no longer has all of it. What was bought on the
        // other one is still taken over.
        SetLeft("");
        return ClaimFrom(record).forget();
    }
    // Held until the choice has been carried out. If the cloud's save can't be taken, this goes on
    // to the question with the hold still set.
    _isHeld = true;
    if (decision == PlayerCompareResult::UseRemoteData && GoOnWithCloud(record)) return;
    // An automatic sign-in opens no question of its own; one that is stored stays open with its
    // lists.
    if (!result.IsAutoSignIn) _bought.BeginQuestion(result.UserId);
    placements.Invoke(std::make_shared<MergeAccountsAction>(MergeAccountsInData{
                          [this](bool cloud) { Choose(cloud); }, record.level, isFromElsewhere}),
                      std::numeric_limits<int>::max());
}

// This game can't read all of it, and would take away what it doesn't know.
void SaveChoice::KeepNewerRecord() {
    engine::logWarning("[App] Remote save was made with more recent app version. Firebase sync is disabled.");
    // The hold stops what comes through this class, and the call below tells the save manager
    // itself to stop.
    _isHeld = true;
    _saves.SetCanPushToFirebase(false);
    MessagePopupInData message;
    message.HeaderText = Localized("update_game.title", "Update Now!");
    message.MessageText =
        Localized("update_game.text", "Update the game to enjoy an improved game experience!");
    message.ButtonText = Localized("popup.ok", "Ok");
    _services.Get<PlacementCollection>().Invoke(std::make_shared<Marrowtap::PopupAction>(
        Marrowtap::PopupID::message, std::move(message), nullptr, nullptr));
}

void SaveChoice::RewardFirstLogin(const SignInCompletedEventArgs& result) {
    const int coins = UiLoginCommon::RewardForFirstLogin();
    // Only a sign-in by hand with Google is rewarded, and only while neither the device nor the
    // save has a mark of it.
    if (coins == 0 || result.IsAutoSignIn || result.SignInMode != PlayerSignInMode::Google) return;
    _player.Inventory().Add(SkuItem{SkuId::Coins, coins}, {"GoogleLogin", "google_login_button"});
    _player.Vars().SetValue(UiLoginCommon::RewardedVariable, "y");
    // The device remembers it, too, should it go on with another save.
    engine::Preferences::current().setInt("RewardedLogin", 1);
}

void SaveChoice::Choose(bool cloud) {
    // After another sign-in the same question waits behind this one.
    _services.Get<PlacementCollection>().Cancel<MergeAccountsAction>();
    if (!cloud) return GoOnWithDevice(_found).forget();
    // On success the restart is already on its way. On failure `_isHeld` stays set, so nothing is
    // pushed over the cloud's save.
    if (GoOnWithCloud(_found)) return;
    // Neither is lost: the device's goes on, and the cloud's stays as it is.
    if (auto* popups = _services.Find<Marrowtap::IPopupManager>()) popups->ShowSomethingWendWrondPopup();
}

bool SaveChoice::GoOnWithCloud(const DatabaseUserDataDto& record) {
    std::string packed;
    try {
        Json save = SaveIn(record);
        // Tested before anything is written, so that a damaged record can't replace a working
        // save.
        if (!save["player"].isObject())
            throw engine::Error(engine::ErrorKind::InvalidData, "There is no player.");
        Json& player = save.member("player");
        player.set("user_id", _signIn.UserId());
        player.set("loggedInWithGoogle", _signIn.IsGoogleUser());
        // This device's purchases and new prizes go into the other save, where BoughtGoods takes
        // them over after the restart.
        _bought.CarryTo(player);
        // The id is that of the record as it came, which is what the device that sent it may hold
        // in `_left`.
        AddMove(save, IUserDataAccess::IdOf(record));
        packed = AppTools::ZipToStr(save.write());
    } catch (...) {
        engine::logException(engine::Error::current(), "[App] The cloud's progress can't be read");
        return false;
    }
    // Twice, so that the copy of the save before this one isn't what the player has left behind.
    if (!_saves.SaveDataBlob(packed) || !_saves.SaveDataBlob(packed)) return false;
    engine::Preferences::current().remove("backup_save");
    // Only after both writes: had one failed, the record would remain unknown and the question
    // would come again.
    _cloud.SetKnown(record);
    RestartGame();
    return true;
}

// The record is taken by value, since another sign-in may replace `_found` during the wait.
engine::Task<void> SaveChoice::GoOnWithDevice(DatabaseUserDataDto record) {
    // He isn't asked again should the next save not arrive.
    _cloud.SetKnown(record);
    // Before the push, which replaces the cloud's save and with it the purchases noted only there.
    co_await ClaimFrom(std::move(record));
    if (!AM::Services()) co_return;  // the game has ended meanwhile
    // Ended before PushNow saves, so that the pushed save holds no open question.
    _bought.EndQuestion();
    _isHeld = false;
    PushNow();
}

engine::Task<void> SaveChoice::ClaimFrom(DatabaseUserDataDto record) {
    try {
        // Unzipping and parsing a whole save is left to the pool; the player is only changed after
        // the wait, and only if the game is still there.
        const Json bought = co_await engine::runOnPool(
            [record = std::move(record)] { return BoughtGoods::In(SaveIn(record)); });
        if (AM::Services()) _bought.Claim(bought);
    } catch (...) {
        // Logged and not passed on, so that GoOnWithDevice still finishes and releases the hold.
        engine::logException(engine::Error::current(), "[App] Purchases of the other progress");
    }
}

void SaveChoice::PushNow() {
    // The data and the time below are those of the last save, so without a fresh one there is
    // nothing right to send.
    if (!_saves.SaveNow()) return;
    DatabaseUserDataDto own;
    const platform::DeviceFacts& device = platform::Services::current().device;
    own.v = device.version;
    own.vf = device.versionCode / 100;
    own.data = _saves.GetSaveData();
    own.ts = _saves.LastSaveTs().ticks();
    own.level = _player.Level();
    own.avatar = _player.AvatarIndex();
    own.original_uid = _player.OriginalUserId();
    own.is_user_migrated = _player.MigratedToShardDatabase();
    // Goes straight to the cloud and not through PushUserDataAsync above, so it leaves `_sent` and
    // `_left` as they are.
    _cloud.PushUserDataAsync(std::move(own), {}).forget();
}

}  // namespace Kestrova::Tillwick
