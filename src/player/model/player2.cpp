/*
 * Holds the state of one player: ids, level, run counters, sign-in mode and the parts such as
 * variables, features, payments and inventory. Initialize resets everything, loads the saved
 * record if there is one, fills in a missing secret and group, and then counts the run. The parts
 * report their changes to SetChanged, which raises Changed at once or, under a ChangedGuard,
 * leaves it to the guard. Compare decides between local and cloud progress at sign-in.
 */
#include "player/api/player2.h"

#include <algorithm>
#include <cstdio>

#include "core/api/messenger.h"
#include "engine/base/async.h"
#include "engine/base/error.h"
#include "engine/base/past_time.h"
#include "engine/base/random.h"
#include "engine/base/record.h"
#include "engine/base/session.h"
#include "engine/base/text.h"
#include "host/api/messages.h"

namespace Kestrova {
namespace {

using engine::DateTime;
using engine::TimeSpan;

constexpr const char* FutureMomentsTag = "FutureMoments";

engine::FutureMoments& FutureMoments() {
    return engine::Session::current().get<engine::FutureMoments>();
}

bool IsBlank(std::string_view text) {
    return engine::trim(text).empty();
}

// Counters stop at the end of their range.
int Sum(std::int64_t a, std::int64_t b) {
    // Added in 64 bits, so the sum cannot wrap before it is clamped: INT32_MAX + 1 stays
    // INT32_MAX, and 5 - 8 gives 0.
    return static_cast<int>(std::clamp<std::int64_t>(a + b, 0, INT32_MAX));
}

std::string ChooseRandomDiffGroup() {
    const int roll = engine::Random::common().range(0, 100);
    // Rolls below 33 give A, 33 to 65 give B and the rest C.
    return roll < 33 ? "A" : roll < 66 ? "B" : "C";
}

}  // namespace

Player2::ChangedGuard::~ChangedGuard() {
    // Guards may nest. The last one to go raises Changed a single time for what was held back
    // meanwhile.
    if (--_player._changedLocks == 0 && _player._changed) _player.Changed.raise();
}

// The parts keep callbacks that capture this, so the player has to stay at its address for as long
// as they live. The payments also get a callback that mirrors in did_buy whether there is any
// payment.
Player2::Player2(std::string defaultUserId, std::string appVersion)
    : _defaultUserId(std::move(defaultUserId)),
      _appVersion(std::move(appVersion)),
      _vars([this](std::string_view part) { SetChanged(part); }, "Vars"),
      _features([this](std::string_view part) { SetChanged(part); }, "Features"),
      _knownCharacters([this](std::string_view part) { SetChanged(part); }, "KnownCharacters"),
      _tutorials([this](std::string_view part) { SetChanged(part); }, "Tutorials"),
      _payments([this](std::string_view part) { SetChanged(part); }, "Payments",
                [this](bool paid) { _vars.SetValue("did_buy", paid ? "y" : "n"); }),
      _inventory([this](std::string_view part) { SetChanged(part); }, "Inventory") {
    _saving = _features.Saving.subscribe([this] {
        // The moments belong to the session and not to the player, so they are fetched at the time
        // of saving. TrySetState raises no change, which keeps a save from announcing a new one.
        const std::vector<std::int64_t> moments = FutureMoments().save();
        _features.TrySetState(FutureMomentsTag, moments.empty() ? std::string() : engine::toJson(moments));
    });
    Reset();
}

void Player2::Reset() {
    _vars.Reset();
    _features.Reset();
    _knownCharacters.Reset();
    _tutorials.Reset();
    _payments.Reset();
    _inventory.Reset();
    _uid = _ouid = _defaultUserId;
    _dgroup = "C";
    _countryCode.clear();
    _languageCode = "en";
    _tosVersion = _runs = _runsInARow = _daysActive = _level = 0;
    _avatarIndex = -1;
    _signInMode = PlayerSignInMode::Anonimous;
    _levelsPassedInSession = _levelsPassedToday = 0;
    _installTs = _currentRunTs = engine::utcNow();
    _lastRunTs = _lastRunEndTs = _saveTs = DateTime::min();
    _notificationsEnabled = _adsEnabled = _firstRun = true;
    // Stands last, so that nothing marked during the reset counts as a change.
    _changed = false;
}

void Player2::Initialize(const PlayerDto* record) {
    Reset();
    if (record) {
        Load(*record);
    } else {
        // Reset leaves the secret alone and sets the group to C. Both are blanked here so that a
        // new player gets a fresh secret and a rolled group below.
        _secret.clear();
        _dgroup.clear();
    }
    // Needs the final _uid, so it has to follow Load.
    if (IsBlank(_secret)) _secret = GenerateSecret(_uid);
    if (IsBlank(_dgroup)) _dgroup = ChooseRandomDiffGroup();
    CountRun();
}

void Player2::Load(const PlayerDto& record) {
    const DateTime now = engine::utcNow();
    _saveTs = record.ts;
    _installTs = record.tsi;
    _lastRunTs = record.tsr;
    _lastRunEndTs = record.tse;
    _currentRunTs = now;

    _uid = record.uid;
    _ouid = record.ouid;
    _countryCode = record.cc;
    _languageCode = record.lc;
    _prevAppVersion = record.vapp;
    // Starts from 1 at least: a stored 0 with a last run yesterday becomes 1 here and 2 in
    // CountRun.
    _runsInARow = std::max(record.runsInARow, 1);
    _runs = std::max(record.runs, 0);
    _daysActive = record.da;
    _secret = record.secret;
    _dgroup = record.dgroup;
    _tosVersion = record.vtos;
    _signInMode = record.sm;
    _level = std::max(record.l, 0);
    _levelsPassedToday = std::max(record.lpt, 0);
    _avatarIndex = record.avatar;
    _notificationsEnabled = record.notifications;
    _adsEnabled = record.ads;

    _vars.FromDto(record.vars);
    _features.FromDto(record.features);
    std::vector<std::int64_t> moments;
    engine::guarded("Future moments", [&] {
        if (const auto state = _features.TryGetValue(FutureMomentsTag)) engine::overlayJson(moments, *state);
    });
    // Called with an empty list too when nothing was stored, so restore runs on each load.
    FutureMoments().restore(std::move(moments));
    _knownCharacters.FromDto(record.characters);
    _tutorials.FromDto(record.tutorials);
    _inventory.FromDto(record.inventory);
    _payments.Load(record.payments);

    if (IsBlank(_uid)) _uid = _defaultUserId;
    // Falls back on _uid, which the line before has just made sure of.
    if (IsBlank(_ouid)) _ouid = _uid;
    if (_languageCode.empty()) _languageCode = "en";

    // A record without an install time counts as the first run. The last run is cleared with it,
    // so CountRun starts a new streak.
    _firstRun = record.tsi == DateTime::min();
    if (_firstRun) {
        _installTs = now;
        _lastRunTs = DateTime::min();
    } else if (_lastRunTs != DateTime::min()) {
        // Together these two keep install <= last run <= now, even if the device clock was moved.
        // With install on day 15, last run on day 8 and now day 12, the last run becomes
        // min(max(8, 15), 12) = 12 and the install min(15, 12) = 12.
        _lastRunTs = std::min(std::max(_lastRunTs, _installTs), now);
        _installTs = std::min(_installTs, _lastRunTs);
    }
}

void Player2::CountRun() {
    const DateTime today = engine::utcNow().date();
    const DateTime lastDay = _lastRunTs.date();
    // Compares calendar days, not hours. With a last run on the 4th and a streak of 3, another run
    // on the 4th keeps 3, one on the 5th makes it 4 and one on the 6th sets it to 1.
    if (lastDay != DateTime::min() && lastDay + TimeSpan::fromDays(1) == today) {
        ++_runsInARow;
    } else if (lastDay != today) {
        _runsInARow = 1;
    }
    ++_runs;
    // The first run of a day clears the daily counter; later runs that day keep it.
    if (lastDay != today) {
        _levelsPassedToday = 0;
        ++_daysActive;
    }
    // A record saved today with no active days would otherwise stay at 0.
    _daysActive = std::max(_daysActive, 1);
}

// Sums the UTF-16 units of the id and keeps the remainder, so the same id gives the same code. For
// "ab" that is 97 + 98 = 195, printed as 0195. A modulus below 10000 keeps the code at four
// digits, which fits the buffer.
std::string Player2::GenerateSecret(std::string_view userId) {
    constexpr unsigned modulus = 9973;
    unsigned sum = 0;
    for (const char16_t unit : engine::toUtf16(userId)) sum += unit;
    char code[8];
    std::snprintf(code, sizeof code, "%04u", sum % modulus);
    return code;
}

void Player2::SetChanged(std::string_view) {
    _changed = true;
    // Under a guard the change is merely marked; the guard's destructor raises it.
    if (_changedLocks == 0) Changed.raise();
}

void Player2::SetCountry(std::string code) {
    if (code.empty()) throw engine::Error::argument("Country");
    Store(_countryCode, std::move(code), "Country");
}

std::string Player2::Name() const {
    return _vars.GetString("name", DefaultName);
}

void Player2::SetTermsOfServiceVersion(int version) {
    // The version can rise but not fall: with 3 stored, a call with 2 keeps 3.
    Store(_tosVersion, std::max(_tosVersion, version), "TermsOfServiceVersion");
}

TimeSpan Player2::TimeSinceInstall() const {
    return _installTs > DateTime::min() ? engine::utcNow() - _installTs : TimeSpan::zero();
}

void Player2::SetAvatarIndex(int index) {
    if (index == _avatarIndex) return;
    // Stored before the message goes out, so a receiver that asks the player sees the new index.
    _avatarIndex = index;
    Messaging::Messenger::Send(Tillwick::AvatarChangedMessage(index));
    SetChanged("AvatarIndex");
}

void Player2::SetLevel(int level) {
    level = std::max(level, 0);
    if (level == _level) return;
    // Several changes are reported below; the guard makes them reach listeners as one.
    const ChangedGuard guard(*this);
    if (level > _level) {
        // Going from 5 to 8 adds 3 to both counters. A drop, say from 8 to 6, lowers the level and
        // leaves them as they are.
        _levelsPassedInSession += level - _level;
        _levelsPassedToday += level - _level;
    }
    _level = level;
    _vars.SetInt("level", level);
    SetChanged("Level");
}

void Player2::SetBoostersUsed(int more) {
    // The argument is added to the stored total and does not replace it.
    _vars.SetInt("used_boosters", Sum(UsedBoosters(), more));
}
void Player2::SetCoinsSpent(int more) {
    _vars.SetInt("coins_spend", Sum(CoinsSpent(), more));
}

void Player2::SetConnected(PlayerSignInMode mode, std::string_view variable, std::string_view id) {
    const ChangedGuard guard(*this);
    Store(_signInMode, mode, "SignInMode");
    _vars.SetValue(variable, "y");
    // For apple this sets apple to y and apple_id to the id. Without an id, one stored earlier
    // stays.
    if (!id.empty()) _vars.SetValue(std::string(variable) + "_id", id);
}

void Player2::SetConnectedWithAppleId(std::string_view appleId) {
    SetConnected(PlayerSignInMode::AppleId, "apple", appleId);
}
void Player2::SetConnectedWithPlayGames(std::string_view userId) {
    SetConnected(PlayerSignInMode::PlayGames, "play_games", userId);
}
void Player2::SetConnectedWithGameCenter(std::string_view userId) {
    SetConnected(PlayerSignInMode::GameCenter, "game_center", userId);
}
void Player2::SetConnectedWithGoogle() {
    SetConnected(PlayerSignInMode::Google, "google", {});
}

void Player2::SetConnectedAnonimously() {
    const ChangedGuard guard(*this);
    Store(_signInMode, PlayerSignInMode::Anonimous, "SignInMode");
    // The empty optional makes SetValue remove the variable rather than store an empty text.
    for (const char* name : {"apple", "apple_id", "google", "amazon", "amazon_id"}) _vars.SetValue(name, {});
}

void Player2::SetUserId(std::string uid, std::string originalUid) {
    // With the same or an empty uid nothing is done, and originalUid is ignored too.
    if (uid.empty() || uid == _uid) return;
    const ChangedGuard guard(*this);
    // Has to precede the next line, which overwrites the old id.
    _vars.SetValue("old_uid", _uid);
    Store(_uid, std::move(uid), "UserId");
    if (!originalUid.empty()) Store(_ouid, std::move(originalUid), "OriginalUserId");
}

PlayerCompareResult Player2::Compare(const CloudProgress* cloud, PlayerSignInMode signInMode,
                                     bool isAutoSignIn) const {
    constexpr int levelWorthAsking = 10;
    // Cloud data without a usable time or level cannot win, so no question is asked.
    if (!cloud || cloud->saveTicks < 0 || cloud->level < 1) return PlayerCompareResult::UseLocalData;

    const bool isAnonymous = signInMode == PlayerSignInMode::Anonimous;
    if (_level < cloud->level) {
        // Whichever is newer: the clocks of two devices differ.
        const bool isAsked = _level >= levelWorthAsking || isAnonymous || isAutoSignIn;
        // The cloud is taken without asking just when little is at stake: a local level below 10
        // and a sign-in by hand with a real account. Level 4 against 7 is then replaced; level 10
        // against 12 is asked about.
        return isAsked ? PlayerCompareResult::NeedUserDecision : PlayerCompareResult::UseRemoteData;
    }
    // From here the local level is at least the cloud's. A cloud save up to one second newer still
    // counts as no newer.
    const std::int64_t localTicks = (_saveTs + TimeSpan::fromSeconds(1)).ticks();
    if (cloud->saveTicks > localTicks) return PlayerCompareResult::NeedUserDecision;
    return isAutoSignIn || isAnonymous ? PlayerCompareResult::UseLocalData
                                       : PlayerCompareResult::NeedUserDecision;
}

bool IsJoinedToMailingList(IPlayer& player) {
    // Anything but y, such as n, reads as not joined.
    return player.Vars().GetString("joinedToMailingList") == "y";
}
void SetJoinedToMailingList(IPlayer& player, bool joined) {
    player.Vars().SetValue("joinedToMailingList", joined ? "y" : "n");
}

}  // namespace Kestrova
