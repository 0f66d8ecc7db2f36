/*
 * Signs the player in to the cloud and reads and writes what is kept for him there. After
 * InitializeAsync, KeepSignedInAsync runs until the game ends and signs in through SignInAsync and
 * RunAsync whenever nobody is signed in or saves are barred. Others steer this loop by two flags:
 * _isSignInAwaited cuts its pause short, and _disableDatabaseWrites bars saves until
 * ReadUserDataAsync has seen the cloud's progress. HandOverAsync passes a guest on to his new
 * account, and tokens and gifts wait for it. The list of known saves tells whether progress in the
 * cloud has gone on here.
 */
#include "cloud/service/firebase_controller.h"

#include "cloud/api/profiles.h"
#include "core/api/application_messages.h"
#include "core/api/messenger.h"
#include "engine/base/async.h"
#include "engine/base/digest.h"
#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/base/text.h"
#include "engine/files/files.h"
#include "engine/prefs/preferences.h"
#include "features/api/config_accessors.h"
#include "host/api/am.h"
#include "host/api/app_config.h"
#include "host/api/firebase.h"
#include "host/api/messages.h"
#include "host/api/network.h"
#include "platform/cloud_accounts.h"
#include "platform/services.h"

namespace Kestrova::Tillwick {
namespace {

using engine::CancelToken;
using engine::Error;
using engine::Json;
using engine::Task;
using engine::TimeSpan;

// Set when the save couldn't be read in a sign-in that the player chose himself. The next
// automatic attempt then fails on a read error too, instead of going on with the local progress. A
// successful read removes it.
constexpr const char* SignInErrorKey = "signinError";
// The servers still know the player as a guest.
constexpr const char* HandOverKey = "hand_over_guest";
// For each user, the saves that may be in the cloud, all of which have gone on here: the one that this device has last found
// or left there, and those that it has sent since without hearing of their arrival.
const std::string KnownSaveKey = "known_save_";

// Throws at once without a connection. The kind HttpRequest matters: Write turns it into false,
// and IsPassing takes it for a failure that may be gone next time.
platform::ICloud& Cloud() {
    if (!HasInternet()) throw Error(engine::ErrorKind::HttpRequest, "There is no connection.");
    return *platform::Services::current().cloud;
}

// The user's part of the databases: one of twenty.
int ShardOf(const std::string& userId) {
    // Adds up UTF-16 units, not bytes: "ab" gives 97 + 98 = 195, and 195 % 20 = 15. Any change to
    // this sum would look for users in databases where their data isn't.
    std::int32_t sum = 0;
    for (const char16_t unit : engine::toUtf16(userId)) sum += unit;
    return sum % 20;
}

// Writes the value, or removes what is there without one. Nobody waits for the end: what is written comes again later, or
// whoever reads it knows that it may be old. A bad connection is no fault of the game. False when there was no answer.
Task<bool> Write(std::string database, std::string path, std::optional<Json> value) {
    // Cloud() is called inside the try, so a missing connection ends as false like a broken one.
    // Errors of another kind go on to the caller.
    try {
        co_await (value ? Cloud().write(std::move(database), std::move(path), std::move(*value))
                        : Cloud().remove(std::move(database), std::move(path)));
    } catch (const Error& error) {
        if (error.kind() != engine::ErrorKind::HttpRequest) throw;
        engine::logWarning("[Firebase] Writing failed: " + error.message());
        co_return false;
    }
    co_return true;
}

// What can be the name of a node.
bool IsNodeName(const std::string& name) {
    // Names are pasted into paths, where a slash would lead to another node and the other signs
    // aren't allowed by the database. The length counts bytes, not characters.
    return !name.empty() && name.size() <= 768 && name.find_first_of("/.#$[]") == name.npos;
}

engine::DateTime TimeOf(const Json& seconds) {
    const std::int64_t value = seconds.integer();
    constexpr std::int64_t latest = 253402300799;
    // Zero, negative and too large values become min(), which InboxMessage::IsExpired reads as no
    // time given. The upper bound also keeps the multiplication within 64 bits. A value of 1 gives
    // 621355968010000000.
    return value <= 0 || value > latest ? engine::DateTime::min()
                                        : engine::DateTime(621355968000000000 + value * 10000000);
}

// Serves inbox messages and gifts alike, so both have to keep a reward in the same form, as
// numbers under "skus".
SkuBundle RewardOf(const Json& reward) {
    std::vector<std::int64_t> skus;
    for (const Json& value : reward["skus"].elements()) skus.push_back(value.integer());
    return ToBundle(skus);
}

void Log(const std::string& text) {
    engine::logInfo("[Firebase] " + text);
}

// The cause stays inside as the inner error, so that IsPassing can still find its kind.
Error SignInError(std::string message, Error inner) {
    return Error(std::move(message)).withTypeName("FirebaseException").withInner(std::move(inner));
}

// The line or the servers failed, not the account: the next attempt may find all well.
bool IsPassing(const Error& error) {
    constexpr int networkError = 7, internalError = 8, timeout = 15;  // as Google's sign-in counts them
    // The kind is taken from the innermost error, because RunAsync wraps each failure in a
    // SignInError. The three codes are compared with the outer error itself.
    const engine::ErrorKind kind = error.innermost().kind();
    return kind == engine::ErrorKind::HttpRequest || kind == engine::ErrorKind::Timeout ||
           error.code() == networkError || error.code() == internalError || error.code() == timeout;
}

}  // namespace

std::string SignInCompletedEventArgs::SignInProvider() const {
    // Apple's is the one mode whose name here differs from that of the enum.
    return SignInMode == PlayerSignInMode::AppleId ? "Apple" : std::string(engine::enumName(SignInMode));
}

engine::Subscription ISignInApi::SubscribeSignedIn(
    std::function<void(const SignInCompletedEventArgs&)> handler) {
    // An empty handler is refused here, at the place of the mistake, and not at the first sign-in,
    // when calling it would throw among the other listeners.
    if (!handler) throw Error::argumentNull("signedInHandler");
    // Complete raises the event for failures as well. This filter keeps them from the handler,
    // which needn't test the result itself.
    return SignInCompleted.subscribe([handler](const SignInCompletedEventArgs& result) {
        if (result.IsSignedIn()) handler(result);
    });
}

bool InboxMessage::IsExpired() const {
    const engine::DateTime now = engine::utcNow();
    // One day is the longest life, whatever the message says: created 25 hours ago, it is expired
    // even if ExpiresAt lies ahead. Without a creation time it is expired at once; without
    // ExpiresAt the day alone counts.
    if (CreatedAt == engine::DateTime::min() || now - CreatedAt > engine::TimeSpan::fromDays(1)) return true;
    return ExpiresAt != engine::DateTime::min() && ExpiresAt < now;
}

FirebaseController::FirebaseController(Player2& player, Marrowtap::SaveManager& saves,
                                       const IConfiguration& configuration, Http::IHttpClientFactory& http,
                                       CloudAnalytics& analytics, Providers providers)
    : _player(player),
      _saves(saves),
      _configuration(configuration),
      _http(http.CreateClient("Firebase")),
      _analytics(analytics),
      _providers(providers) {
    // Holds for the requests of AskForCredentials. What goes through Cloud() doesn't use this
    // client.
    _http->timeout = engine::TimeSpan::fromSeconds(10);
}

Task<void> FirebaseController::InitializeAsync(CancelToken token) {
    // A call after a success does nothing. After a failure the flag is still false, so the
    // initialization can be tried again.
    if (_initialized) co_return;
    Log(engine::format("Initialize: appleIdStatus={0}, googleStatus={1}",
                       {_player.IsConnectedWithAppleId(), _player.IsConnectedWithGoogle()}));
    try {
        co_await Firebase::FirebaseInitializer::WaitInitializedAsync(token);
    } catch (...) {
        // The analytics must hear of a failure or a cancellation too, or their events would wait
        // and pile up.
        _analytics.Start(false);
        throw;
    }
    _initialized = true;
    Log("Initialize success");
    _pushMessages = platform::Services::current().cloud->messageReceived.subscribe(
        [this](const platform::ICloud::Message& message) {
            // Other messages aren't raised here: only the one by which the player has opened the
            // game counts.
            if (message.openedTheApp)
                MessageReceived.raise({message.title, {message.data.begin(), message.data.end()}});
        });
    // The lambda keeps the time of leaving itself. Away for 30 seconds changes nothing; 61
    // seconds, or a negative time because the clock was set back, bars the saves and calls for a
    // new sign-in, which KeepSignedInAsync begins at one of its next looks.
    _focusChanges = Messaging::Messenger::Default().Register<Messaging::OnApplicationFocusMessage>(
        [this, left = engine::utcNow()](const Messaging::OnApplicationFocusMessage& message) mutable {
            if (!message.Focus) {
                left = engine::utcNow();
            } else if (const TimeSpan away = engine::utcNow() - left;
                       IsSignedIn() && (away < TimeSpan::zero() || away > TimeSpan::fromMinutes(1))) {
                // He may have played on another device, whose progress mustn't be written over before he was asked.
                _disableDatabaseWrites = _isSignInAwaited = true;
            }
        });
    _analytics.Start(true);
    // Runs on by itself, so that a slow push token doesn't hold up the initialization.
    ReceivePushTokenAsync().forget();
}

// By which the game's servers reach this device.
Task<void> FirebaseController::ReceivePushTokenAsync() {
    _pushToken = co_await platform::Services::current().cloud->pushToken();
    if (_pushToken.empty()) co_return;
    Messaging::Messenger::Send(FirebaseTokenReceivedMessage(_pushToken));
    // Does nothing as long as nobody is signed in; RunAsync calls it again after the sign-in.
    // Whichever of token and user comes second leads to the writing.
    co_await PushTokenAsync();
}
Task<void> FirebaseController::PushTokenAsync() {
    if (_pushToken.empty() || !IsSignedIn() || !IsNodeName(_pushToken)) co_return;
    // The token is the name of the node, so the same device writes to the same place again, while
    // further devices of the user get nodes beside it.
    co_await Write(Database(GetFirebaseInternalDatabaseUrl.key, _userId),
                   "users/" + _userId + "/fcmTokens/" + _pushToken,
                   platform::Services::current().device.model);
}

std::string FirebaseController::Database(std::string_view setting, const std::string& userId) const {
    // For a user of shard 15 the {0} in the setting becomes 15. The id must be that of the user
    // whose data is wanted, which isn't always the one signed in.
    return engine::replaceAll(_configuration.GetString(setting), "{0}", std::to_string(ShardOf(userId)));
}

// Signing in

// A device without an account is known by an id and a secret of its own, which go nowhere else.
Task<std::string> FirebaseController::GetDeviceUserAsync(CancelToken token) {
    auto& preferences = engine::Preferences::current();
    // Made once and then kept, since the servers know the guest by it at each later start.
    if (preferences.getText("udid").empty()) preferences.setText("udid", engine::newId32());
    preferences.setText("udid_secret", platform::deviceSecret(preferences.getText("udid_secret")));
    // Written out before the servers hear of the pair. If the game ended in between, they would
    // otherwise know a guest whose id and secret the device has forgotten.
    preferences.flush();
    const Json answer = co_await AskForCredentials({}, token);
    // ServerToken waits for this to be filled and hands it out as long as the player has no
    // account.
    _serverToken.ofDevice = answer["serverToken"].text();
    co_return co_await Cloud().signIn(platform::ICloud::Credential::CustomToken, answer["token"].text());
}

bool FirebaseController::IsHandOverDue() const {
    // The mark lies in the preferences and outlives the game, so a hand-over that didn't succeed
    // is tried again after the next start.
    return HasAccount() && engine::Preferences::current().has(HandOverKey);
}

// What the servers know of the device's player goes over to his account, unless that has its own. Whoever wants to ask them
// in the name of the account waits for it.
Task<void> FirebaseController::HandOverAsync() {
    if (!IsHandOverDue()) return engine::doneTask();
    // All who ask share the one running task. A new one begins only when the last has ended and
    // the mark is still there, so two requests never run side by side.
    if (_handingOver.isDone()) _handingOver = HandOverOnceSavedAsync();
    return _handingOver;
}

// A game that ends before it is saved goes on as the guest, and must still find everything.
Task<void> FirebaseController::HandOverOnceSavedAsync() {
    // Others are still hearing of the sign-in, and what they make of it belongs to the same save.
    co_await engine::nextFrame();
    TimeSpan pause = TimeSpan::fromMilliseconds(100);
    // Tries again after 100, 200, 400 milliseconds and so on, up to a minute. The servers mustn't
    // be asked before a save has succeeded.
    while (AM::Services() && !_saves.SaveNow()) {
        co_await engine::delay(pause, {});
        pause = std::min(pause * 2, TimeSpan::fromMinutes(1));
    }
    // The loop also ends when the game does. The mark then stays, and the next start goes on from
    // there.
    if (!AM::Services()) co_return;
    try {
        // The body names both sides: the guest by his id and secret, the account by the cloud's
        // token. The answer itself isn't needed.
        co_await AskForCredentials(co_await Cloud().idToken(false), {});
    } catch (const Error& error) {
        engine::logWarning("[Firebase] Handing over failed: " + error.message());
        // Nothing is his where his secret isn't known; everything else passes.
        constexpr int forbidden = 403;
        // A 403 is final and falls through to the removal of the mark. After any other error the
        // mark stays, and KeepSignedInAsync starts the hand-over again in a later round.
        if (error.code() != forbidden) co_return;
    }
    if (AM::Services()) engine::Preferences::current().remove(HandOverKey);
}

// Without an account it asks for the guest's own tokens; with one it tells the servers to whom the
// guest goes over. It sends the id and secret as they are stored, so GetDeviceUserAsync must have
// stored them at some time before.
Task<Json> FirebaseController::AskForCredentials(std::string account, CancelToken token) {
    const auto& preferences = engine::Preferences::current();
    Json body = Json::object();
    body.set("uid", preferences.getText("udid"));
    body.set("secret", preferences.getText("udid_secret"));
    if (!account.empty()) body.set("account", account);
    const auto request =
        std::make_shared<engine::HttpRequest>("POST", App::GetCredentialsUrl(_configuration));
    request->content = engine::HttpContent(body.write(), "application/json");
    Http::SetPriority(*request, Http::HttpRequestPriority::Foreground);
    co_return Json::parse(co_await Http::SendForTextAsync(*_http, request, token));
}

// An empty result has two meanings. Either the cloud has no save, and saves are allowed from then
// on; or an automatic sign-in couldn't read it and goes on with the local progress. In that case
// saves stay barred, so KeepSignedInAsync signs in and reads again later.
Task<std::optional<DatabaseUserDataDto>> FirebaseController::ReadUserDataAsync(std::string userId,
                                                                               bool isAuto) {
    auto& preferences = engine::Preferences::current();
    std::optional<std::string> text;
    try {
        const std::string path = "users/" + userId + "/data";
        text = co_await Cloud().read(Database(GetFirebaseUserShardedDatabaseUrl.key, userId), path);
        if (text) {
            _player.SetDatabaseVersion(1);
        } else {
            // The second database is asked only when the sharded one has nothing. The database
            // version isn't touched then; the next PushUserDataAsync writes to the sharded one and
            // sets it.
            text = co_await Cloud().read(Database(GetFirebaseUserDatabaseUrl.key, userId), path);
        }
        Json data = text ? Json::parse(*text) : Json();
        // The record can be a text that holds JSON in its turn, and is then parsed a second time.
        // The word null in such a text means that there is no save.
        if (data.isText())
            data = engine::equalsIgnoreCase(data.text(), "null") ? Json() : Json::parse(data.text());
        // A number or a list must not pass for a missing save: saves would be allowed, and the
        // local progress would replace what is there.
        if (!data.isNull() && !data.isObject())
            throw Error(engine::ErrorKind::InvalidData, "The saved progress is no record.");
        // Reached without a save as well. What counts is that the cloud's state is known, so the
        // local progress may be written from here on.
        preferences.remove(SignInErrorKey);
        _disableDatabaseWrites = false;
        if (data.isNull()) {
            Log("Remote data is NULL");
            co_return std::nullopt;
        }
        // An avatar that isn't there becomes -1, since 0 could be a real one.
        co_return DatabaseUserDataDto{.data = data["data"].text(),
                                      .ts = data["ts"].integer(),
                                      .v = data["v"].text(),
                                      .vf = static_cast<std::int32_t>(data["vf"].integer()),
                                      .level = static_cast<std::int32_t>(data["level"].integer()),
                                      .original_uid = data["original_uid"].text(),
                                      .is_user_migrated = data["is_user_migrated"].flag(),
                                      .avatar = static_cast<std::int32_t>(data["avatar"].integer(-1))};
    } catch (...) {
        const Error error = Error::current();
        engine::logWarning("[Firebase] GetUserDataAsync failed (" + error.message() + "), userData='" +
                           text.value_or("") + "'");
        // Must be read before the next line, which may set it. It tells of an earlier attempt, not
        // of this one.
        const bool hasFailedBefore = preferences.getInt(SignInErrorKey) != 0;
        if (!isAuto) preferences.setInt(SignInErrorKey, 1);
        // A sign-in of the player's own choice fails and leaves the mark. An automatic one fails
        // only if the mark was there. Otherwise the error is swallowed and the local progress goes
        // on.
        if (!isAuto || hasFailedBefore) {
            if (isAuto) Log("Previous manual signin attempt failed. Fail auto-signin as well.");
            // Doesn't go through Cloud(), which would throw without a connection and put its own
            // error in the place of the real one.
            platform::Services::current().cloud->signOut();
            throw;
        }
        preferences.remove(SignInErrorKey);
        Log("Ignore GetUserDataAsync error, as local data is considered up-to-date (previous manual login "
            "succeeded).");
        co_return std::nullopt;
    }
}

Task<SignInCompletedEventArgs> FirebaseController::RunAsync(PlayerSignInMode mode, SignIn::AuthResult account,
                                                            bool isAuto, CancelToken token) {
    // Set before anything is awaited: _busy keeps KeepSignedInAsync and SignInGoogleAsync from
    // beginning another sign-in meanwhile, and no save may go out before the cloud's progress has
    // been read.
    _busy = _disableDatabaseWrites = true;
    SignInCompletedEventArgs result{.SignInMode = mode, .IsAutoSignIn = isAuto};
    const std::string flow = mode == PlayerSignInMode::Google      ? "SignInGoogle"
                             : mode == PlayerSignInMode::PlayGames ? "SignInPlayGames"
                                                                   : "SignInAnonimous";
    if (mode == PlayerSignInMode::PlayGames) {
        Log(engine::format("{0}(auto={1}, userId={2})", {flow, isAuto, account.UserId}));
    } else {
        Log(engine::format(
            "{0}(auto={1})",
            {mode == PlayerSignInMode::Google ? "SignInWithGoogleAsync" : "SignInAnonimousAsync", isAuto}));
    }
    try {
        using Credential = platform::ICloud::Credential;
        // Each way has its own proof: a token from the game's servers for the guest, the id token
        // for Google, the authorization code for Play Games. A missing connection throws inside
        // this try and is treated like a refused sign-in.
        const Task<std::string> signIn = mode == PlayerSignInMode::Anonimous ? GetDeviceUserAsync(token)
                                         : mode == PlayerSignInMode::Google
                                             ? Cloud().signIn(Credential::Google, account.IdToken)
                                             : Cloud().signIn(Credential::PlayGames, account.AuthCode);
        // A cancellation ends only the waiting. The cloud may still finish the sign-in afterwards,
        // which KeepSignedInAsync notices by comparing the user ids.
        result.UserId = co_await engine::withCancellation(signIn, token);
        result.UserData = co_await ReadUserDataAsync(result.UserId, isAuto);
    } catch (...) {
        // Kept for later, so that the listeners hear of a failure by the same Complete as of a
        // success.
        result.Error = Error::current();
    }
    // The game has ended, and nobody is there to hear of it.
    if (result.Error && !AM::Services()) throw *result.Error;
    _busy = false;
    if (result.Error) {
        engine::logWarning("[Firebase] " + flow + "Internal failed: " + result.Error->message());
        _disableDatabaseWrites = true;
        // The cloud may have accepted the user and only the reading of his save have failed. With
        // the id left in, the listeners would take that for a success.
        result.UserId.clear();
        if (!isAuto) {
            // He is again who he was before.
            _userId.clear();
            // Ends the pause of KeepSignedInAsync at its next look; without it he could stay
            // without a sign-in for up to five minutes.
            _isSignInAwaited = true;
        }
        Complete(result);
        // He has chosen his account: an answer that never came is a failure, although it looks like a cancellation.
        if (result.Cancelled() && isAuto) throw *result.Error;
        throw SignInError(result.SignInProvider() + " sign-in failed.", *result.Error);
    }
    auto& preferences = engine::Preferences::current();
    // Only a guest with a secret on this device has something to hand over. This must be asked
    // before the SetConnected calls below, after which he no longer counts as a guest.
    if (mode != PlayerSignInMode::Anonimous && _player.SignInMode() == PlayerSignInMode::Anonimous &&
        preferences.has("udid_secret")) {
        preferences.setInt(HandOverKey, 1);
        // Written out at once: if the game ended now, the next start would sign in to the account
        // and know nothing of the guest.
        preferences.flush();
    }
    // From here on saves go to this user. Whoever decides which progress goes on must hear of it before the next one, so
    // nothing is awaited any more.
    _userId = result.UserId;
    _mode = mode;
    // The condition yields a temporary text, not the member itself; the reference keeps it alive
    // to the end of the method.
    const std::string& original = result.UserData ? result.UserData->original_uid : std::string();
    Log(engine::format("Signed-in as {0}:{1} (original_uid={2}, shard={3}, auto={4})",
                       {engine::enumName(mode), _userId,
                        original.empty() ? _player.OriginalUserId() : original, ShardOf(_userId), isAuto}));
    if (mode == PlayerSignInMode::Google) _player.SetConnectedWithGoogle();
    if (mode == PlayerSignInMode::PlayGames) _player.SetConnectedWithPlayGames(account.UserId);
    if (mode == PlayerSignInMode::Anonimous) _player.SetConnectedAnonimously();
    // Comes before Complete, so that events which the listeners log already carry the new fire_id.
    _analytics.NoteSignIn(result);
    // Uses the new _userId, and covers the case that the push token was there before the sign-in.
    PushTokenAsync().forget();
    // Also before Complete: the listeners must find the player under his new id.
    _player.SetUserId(_userId, result.UserData ? result.UserData->original_uid : "");
    Complete(result);
    co_return result;
}

// Runs after failures too. The direct subscribers come first and get the whole result; the message
// that follows carries only the mode, so it doesn't tell whether the sign-in succeeded.
void FirebaseController::Complete(const SignInCompletedEventArgs& result) {
    SignInCompleted.raise(result);
    Messaging::Messenger::Send(SignInCompletedMessage(result.SignInMode));
}

// Who has an account doesn't become a guest by a failure that passes.
Task<SignInCompletedEventArgs> FirebaseController::SignInAsync(CancelToken token) {
    if (!_initialized) throw Error::invalidOperation("Firebase is not initialized.");
    // Google is tried only for a player who is connected with it. A cancellation or a passing
    // failure ends the attempt, and the loop comes back later. Any other failure lets him go on
    // with Play Games or as a guest.
    if (_player.IsConnectedWithGoogle()) {
        try {
            SignIn::AuthResult account =
                co_await _providers.Google.AuthenticateAsync(SignIn::AuthFlags::None, {}, token);
            co_return co_await RunAsync(PlayerSignInMode::Google, std::move(account), true, token);
        } catch (const Error& error) {
            if (error.isCancelled() || IsPassing(error)) throw;
        }
    }
    // Play Games is tried for everybody. Its failure ends the attempt only for a player whose
    // present mode it is, and only if it may pass; otherwise, or without a user id, the guest
    // follows.
    try {
        SignIn::AuthResult account =
            co_await _providers.Games.AuthenticateAsync(SignIn::AuthFlags::None, {}, token);
        if (!account.UserId.empty())
            co_return co_await RunAsync(PlayerSignInMode::PlayGames, std::move(account), true, token);
    } catch (const Error& error) {
        // Most players don't use it.
        if (_player.SignInMode() == PlayerSignInMode::PlayGames && IsPassing(error)) throw;
    }
    co_return co_await RunAsync(PlayerSignInMode::Anonimous, {}, true, token);
}

Task<SignInCompletedEventArgs> FirebaseController::SignInGoogleAsync(CancelToken token) {
    if (!_initialized) throw Error::invalidOperation("Firebase is not initialized.");
    // Refused before Google shows anything, as RunAsync can't run twice at a time: both runs would
    // share _busy and _userId.
    if (_busy || IsGoogleUser())
        throw Error::invalidOperation("The player is signed in already, or about to be.");
    SignIn::AuthResult account =
        co_await _providers.Google.AuthenticateAsync(SignIn::AuthFlags::ForceSignIn, {}, token);
    // The false marks the player's own choice. A save that can't be read is then a failure, and
    // after any failure _userId is emptied.
    co_return co_await RunAsync(PlayerSignInMode::Google, std::move(account), false, token);
}

// No platform of the game has it: what stands in its place says so.
Task<SignInCompletedEventArgs> FirebaseController::SignInAppleAsync(CancelToken token) {
    co_await _providers.Apple.AuthenticateAsync(SignIn::AuthFlags::ForceSignIn, {}, token);
    throw Error(engine::ErrorKind::NotImplemented, "There is no such sign-in on this platform.");
}

Task<void> FirebaseController::KeepSignedInAsync() {
    const TimeSpan look = TimeSpan::fromMilliseconds(250), shortest = TimeSpan::fromSeconds(5),
                   longest = TimeSpan::fromMinutes(5);
    // Doubles with each round, whether the attempt failed or none was needed: 5, 10, 20, 40, 80,
    // 160 and then 300 seconds. A successful sign-in sets it back to 5.
    TimeSpan pause = shortest;
    bool isOffline = !HasInternet();
    while (true) {
        // Cleared before the attempt and not after it, so that a wish which comes up while it runs
        // still cuts the next pause short.
        _isSignInAwaited = false;
        // Being signed in isn't enough: while saves are barred, the cloud's progress has to be
        // read again, and only a whole sign-in does that.
        if (!_busy && (!IsSignedIn() || _disableDatabaseWrites)) {
            try {
                // Thrown so that being offline counts in _failedSignIns. GetTokenAsync watches
                // that number and would otherwise wait for a sign-in that can't come.
                if (isOffline) throw Error("Sign-in skipped because internet connection is not available");
                co_await SignInAsync({});
                pause = shortest;
            } catch (const Error& error) {
                // Asked before any member is used again, as the game may have ended during the
                // wait.
                if (!AM::Services()) co_return;
                engine::logWarning("[Firebase] " + error.message());
                ++_failedSignIns;
            }
        }
        // Called in each round, which is also how a failed hand-over gets its next chance. When
        // none is due, it costs nothing.
        HandOverAsync().forget();
        // The pause is taken in looks of 250 milliseconds, so the end of the game, a lost line or
        // a wish for a sign-in is noticed soon, even in a pause of five minutes.
        for (TimeSpan waited; waited < pause; waited += look) {
            co_await engine::delay(look, {});
            if (!AM::Services()) co_return;  // the game has ended
            // Keeps the state of the last look beside the new one. Offline before and online now
            // means that the line is back, and the pause ends at once.
            const bool wasOffline = std::exchange(isOffline, !HasInternet());
            // Nobody knows what another device writes meanwhile.
            if (isOffline) _disableDatabaseWrites = true;
            // A sign-in that was given up has been answered after all: the cloud takes him for somebody else.
            if (!_busy && !_disableDatabaseWrites && IsSignedIn() &&
                platform::Services::current().cloud->userId() != _userId)
                _disableDatabaseWrites = _isSignInAwaited = true;
            // While another sign-in runs, the pause goes on. A wish stays set meanwhile and takes
            // effect at the first look after it.
            if (!_busy && (_isSignInAwaited || (wasOffline && !isOffline))) break;
        }
        pause = std::min(pause * 2, longest);
    }
}

Task<std::string> FirebaseController::GetTokenAsync(bool forceRefresh, CancelToken token) {
    // The count at the start. A failure from before doesn't matter, but the first one after this
    // ends the waiting with an error instead of leaving the caller without an answer.
    const int failed = _failedSignIns;
    while (!IsSignedIn() || _busy) {
        if (_failedSignIns != failed) throw Error(engine::ErrorKind::HttpRequest, "Nobody is signed in.");
        // Set anew at each look, because KeepSignedInAsync clears it at the start of a round.
        _isSignInAwaited = true;
        co_await engine::delay(engine::TimeSpan::fromMilliseconds(100), token);
    }
    // The token cancels only this caller's waiting. The hand-over is shared with others and goes
    // on.
    co_await engine::withCancellation(HandOverAsync(), token);
    // A failed hand-over doesn't throw, so the mark that is still there is the only sign of it.
    // The servers would take the account for a new player.
    if (IsHandOverDue())
        throw Error(engine::ErrorKind::HttpRequest, "The servers don't know the account yet.");
    co_return co_await engine::withCancellation(Cloud().idToken(forceRefresh), token);
}

Task<std::string> FirebaseController::ServerToken::GetTokenAsync(bool forceRefresh, CancelToken token) {
    // At the start there is neither an account nor a guest's token; a sign-in brings one of them.
    while (!cloud.HasAccount() && ofDevice.empty())
        co_await engine::delay(engine::TimeSpan::fromMilliseconds(100), token);
    // A guest gets the stored token whatever forceRefresh says. It is replaced when
    // GetDeviceUserAsync runs again.
    if (!cloud.HasAccount()) co_return ofDevice;
    co_return co_await cloud.GetTokenAsync(forceRefresh, token);
}

// What is kept there

Task<bool> FirebaseController::PushUserDataAsync(DatabaseUserDataDto record, CancelToken token) {
    Log("PushUserDataAsync");
    // Signed in with saves barred means that the cloud may hold progress from elsewhere which
    // nobody has looked at yet, and a save would write over it.
    if (!IsSignedIn() || _disableDatabaseWrites) {
        engine::logWarning(IsSignedIn()
                               ? "[Firebase] PushUserDataAsync cancelled because of incomplete sign-in"
                               : "[Firebase] User is not signed-in. Operation will be cancelled.");
        co_return false;
    }
    token.throwIfCancelled();
    // It may arrive although no answer comes back.
    const std::string id = IdOf(record);
    // Must come before the writing: if the game ends during it, the save may be in the cloud, and
    // the next sign-in has to recognize it.
    NoteSent(id);
    Json data = Json::object();
    data.set("ts", record.ts);
    data.set("v", record.v);
    data.set("vf", record.vf);
    data.set("level", record.level);
    // Moves the text away, so the id had to be taken from the record before this.
    data.set("data", std::move(record.data));
    data.set("original_uid", record.original_uid);
    data.set("is_user_migrated", record.is_user_migrated);
    data.set("avatar", record.avatar);
    _player.SetDatabaseVersion(1);
    // Somebody else may have signed in when the answer comes. The list of known saves is found by
    // the present _userId, so without this copy and the comparison below an arrival would be noted
    // in the other user's list.
    const std::string user = _userId;
    const bool hasArrived = co_await Write(Database(GetFirebaseUserShardedDatabaseUrl.key, user),
                                           "users/" + user + "/data", std::move(data));
    if (hasArrived && AM::Services() && user == _userId) NoteArrived(id);
    co_return hasArrived;
}

std::string IUserDataAccess::IdOf(const DatabaseUserDataDto& record) {
    // Only the progress itself counts: two records that differ in ts or level alone have the same
    // id. The hex digits contain no comma, which separates the ids in the list.
    return engine::md5Hex(record.data);
}

bool FirebaseController::IsKnown(const DatabaseUserDataDto& record) const {
    // A user of whom nothing is noted here counts as known. Otherwise the save must be in the
    // list: with "a,b" noted, one with the id c has come from elsewhere.
    const std::string known = engine::Preferences::current().getText(KnownSaveKey + _userId);
    const auto saves = engine::split(known, ',');
    const auto has = [&](const std::string& save) { return std::ranges::find(saves, save) != saves.end(); };
    // Earlier versions have noted its time.
    return known.empty() || has(IdOf(record)) || has(std::to_string(record.ts));
}

void FirebaseController::SetKnown(const DatabaseUserDataDto& record) {
    // Replaces the whole list, unlike NoteSent, which adds to it: after this no other save counts
    // as known.
    KeepKnown(IdOf(record));
}

void FirebaseController::NoteSent(const std::string& id) {
    constexpr std::size_t mostSaves = 100;
    std::string known = engine::Preferences::current().getText(KnownSaveKey + _userId);
    // The first one is surely there when nothing arrives.
    if (std::ranges::count(known, ',') >= static_cast<std::ptrdiff_t>(mostSaves)) {
        // Takes out the second entry, the oldest of those that were sent after the first. In
        // "a,b,c" the commas are at 1 and 3, so two characters go and "a,c" is left. At 100 commas
        // one is removed before the new one is added, so the list stays at 101 entries.
        const std::size_t second = known.find(',');
        known.erase(second, known.find(',', second + 1) - second);
    }
    KeepKnown(known + (known.empty() ? "" : ",") + id);
}

// Those that were sent before it have been written over.
void FirebaseController::NoteArrived(const std::string& id) {
    const std::string known = engine::Preferences::current().getText(KnownSaveKey + _userId);
    // With "a,b,c" noted and b arrived, "b,c" is left: c may still be on its way. The search runs
    // from the end, as the same save can have been sent twice. An id that SetKnown has meanwhile
    // replaced changes nothing.
    if (const std::size_t place = known.rfind(id); place != known.npos) KeepKnown(known.substr(place));
}

void FirebaseController::KeepKnown(const std::string& saves) {
    auto& preferences = engine::Preferences::current();
    preferences.setText(KnownSaveKey + _userId, saves);
    // NoteSent relies on this: the list must be stored before the save leaves the device.
    preferences.flush();
}

Task<Json> FirebaseController::ReadListAsync(std::string database, std::string path) {
    // Nobody signed in, no list and an answer that came too late all give the same empty value,
    // which the callers go through like an empty list. A failed read, however, throws.
    if (!IsSignedIn()) co_return Json();
    const std::string user = _userId;
    const auto text = co_await Cloud().read(std::move(database), std::move(path));
    // What comes when the game has ended, or somebody else has signed in, is nobody's any more.
    if (!text || !AM::Services() || user != _userId) co_return Json();
    co_return Json::parse(*text);
}

Task<std::vector<InboxMessage>> FirebaseController::GetUserInboxMessagesAsync(CancelToken token) {
    token.throwIfCancelled();
    const Json list = co_await ReadListAsync(Database(GetFirebaseUserShardedDatabaseUrl.key, _userId),
                                             "users/" + _userId + "/inbox/messages");
    std::vector<InboxMessage> messages;
    for (const auto& [id, message] : list.members()) {
        // The name of the node becomes the Id, by which RemoveInboxMessageAsync finds it again.
        // Expired messages are in the result too; the caller has to ask IsExpired.
        messages.push_back({.Id = id,
                            .Cta = message["cta"].text(),
                            .Action = message["action"].text(),
                            .Text = message["msg"].text(),
                            .Data = message["data"].text(),
                            .Reward = RewardOf(message["reward"]),
                            .CreatedAt = TimeOf(message["createdAt"]),
                            .ExpiresAt = TimeOf(message["expiresAt"])});
    }
    co_return messages;
}

Task<void> FirebaseController::RemoveInboxMessageAsync(std::string messageId, CancelToken token) {
    // An empty id would leave the path of the whole list, and removing that would take all
    // messages.
    if (!IsNodeName(messageId) || !IsSignedIn()) co_return;
    token.throwIfCancelled();
    // The empty braces are an absent value, which makes Write remove the node. Without a
    // connection only a warning is logged, and the message turns up again at the next reading.
    co_await Write(Database(GetFirebaseUserShardedDatabaseUrl.key, _userId),
                   "users/" + _userId + "/inbox/messages/" + messageId, {});
}

Task<std::vector<GiftDto>> FirebaseController::GetGiftsAsync(CancelToken token) {
    token.throwIfCancelled();
    // Whom he has invited as a guest brings his gift to the account.
    co_await engine::withCancellation(HandOverAsync(), token);
    const Json list =
        co_await ReadListAsync(Database(GetFirebaseGiftsDatabaseUrl.key, _userId), "gifts/" + _userId);
    std::vector<GiftDto> gifts;
    for (const auto& [id, gift] : list.members()) {
        // The times stay the numbers that the database holds, unlike those of the inbox, which
        // TimeOf converts.
        gifts.push_back({.guid = id,
                         .text = gift["text"].text(),
                         .locText = gift["locText"].text(),
                         .iconUrl = gift["iconUrl"].text(),
                         .giftType = static_cast<std::int32_t>(gift["giftType"].integer()),
                         .reward = RewardOf(gift["reward"]),
                         .createdAt = gift["createdAt"].integer(),
                         .expiresAt = gift["expiresAt"].integer()});
    }
    co_return gifts;
}

Task<void> FirebaseController::RemoveGiftAsync(std::string giftId, CancelToken token) {
    if (!IsNodeName(giftId) || !IsSignedIn()) co_return;
    token.throwIfCancelled();
    // The outcome isn't passed on. A gift whose removal failed comes again with the same guid, so
    // whoever grants it must be ready to see it twice.
    co_await Write(Database(GetFirebaseGiftsDatabaseUrl.key, _userId), "gifts/" + _userId + "/" + giftId, {});
}

Task<std::shared_ptr<const UserProfileDto>> FirebaseController::GetUserProfileAsync(std::string userId,
                                                                                    CancelToken token) {
    Log("GetUserProfileAsync(userId=" + userId + ")");
    // Null stands for nobody signed in, an id that can't be a node, or no such profile. A failed
    // read throws instead.
    if (!IsSignedIn() || !IsNodeName(userId)) co_return nullptr;
    // The shard is that of the user asked for, not of the one who is signed in.
    const auto text = co_await engine::withCancellation(
        Cloud().read(Database(GetUserProfileDatabaseUrl.key, userId), "users/" + userId), token);
    if (!text) co_return nullptr;
    const Json record = Json::parse(*text);
    // Cuts the number to 32 bits, so the times below are read without it and keep all 64.
    const auto number = [&](const char* key) { return static_cast<std::int32_t>(record[key].integer()); };
    const auto fraction = [&](const char* key) { return static_cast<float>(record[key].number()); };
    // Filled here and given out as a pointer to const, so that several holders can share it
    // without one changing it for the others.
    auto profile = std::make_shared<UserProfileDto>();
    profile->user_name = record["user_name"].text();
    profile->team_name = record["team_name"].text();
    profile->level = number("level");
    profile->user_icon = number("user_icon");
    profile->active_days = number("active_days");
    profile->install_ts = record["install_ts"].integer();
    profile->last_update = record["last_update"].integer();
    profile->team_joined_ts = record["team_joined_ts"].integer();
    profile->farms_completed = number("farms_completed");
    profile->bonus_words_found = number("bonus_words_found");
    profile->collections_completed = number("collections_completed");
    profile->challenges_completed = number("challenges_completed");
    profile->avg_genius_points = fraction("avg_genius_points");
    profile->world_avg_genius_points = fraction("world_avg_genius_points");
    profile->avg_shovels_collected = fraction("avg_shovels_collected");
    profile->best_tournament_score = number("best_tournament_score");
    profile->first_place_wins = number("first_place_wins");
    profile->team_best_score = number("team_best_score");
    profile->team_tournament_first_place_wins = number("team_tournament_first_place_wins");
    profile->team_helps_made = number("team_helps_made");
    profile->team_helps_received = number("team_helps_received");
    co_return profile;
}

}  // namespace Kestrova::Tillwick
