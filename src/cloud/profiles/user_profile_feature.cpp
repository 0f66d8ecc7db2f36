#include "cloud/profiles/user_profile_feature.h"

#include <algorithm>
#include <numeric>

#include "core/api/messenger.h"
#include "engine/base/async.h"
#include "engine/base/digest.h"
#include "engine/base/encode.h"
#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "host/api/messages.h"
#include "player/api/player.h"
#include "player/api/player_inventory.h"
#include "player/api/player_messages.h"

namespace Kestrova::Tillwick {

using engine::CancelToken;
using engine::DateTime;
using engine::Task;
using engine::TimeSpan;

ENGINE_DESCRIBE(UserProfileConfig) {
    MARK("tag", "user_profile");
}
ENGINE_DESCRIBE(UserProfileFeatureState) {
    FIELD(tn);
    FIELD(fi);
    FIELD(ad);
    FIELD(lu);
    FIELD(fc);
    FIELD(bwf);
    FIELD(augp);
    FIELD(awgp);
    FIELD(colc);
    FIELD(chc);
    FIELD(asc);
    FIELD(tbs);
    FIELD(tfpc);
    FIELD(tjts);
    FIELD(ttbs);
    FIELD(ttfpc);
    FIELD(thm);
    FIELD(thr);
    FIELD(gpq);
    FIELD(sq);
    FIELD(lhr);
}

namespace {

constexpr std::size_t sampleCount = 10;

std::optional<DateTime> DateOf(std::int64_t seconds) {
    constexpr std::int64_t latest = 253402300799;
    if (seconds <= 0 || seconds > latest) return std::nullopt;
    return DateTime::fromUnixSeconds(seconds);
}
std::int64_t SecondsOf(const std::optional<DateTime>& date, std::int64_t otherwise) {
    return date ? std::max<std::int64_t>(date->toUnixSeconds(), 0) : otherwise;
}

// The earlier one counts, and none is earlier than one that nobody knows.
void TakeEarlier(std::optional<DateTime>& own, const std::optional<DateTime>& cloud) {
    if (!own || (cloud && *own > *cloud)) own = cloud;
}

void Restore(std::deque<std::int32_t>& queue, const std::vector<std::int32_t>& samples) {
    const std::size_t dropped = samples.size() - std::min(samples.size(), sampleCount);
    queue.assign(samples.begin() + static_cast<std::ptrdiff_t>(dropped), samples.end());
}

}  // namespace

// Ids --------------------------------------------------------------------------------------------------------------

bool UserProfileIdDecoder::IsBot(std::string_view id) const {
    return id.starts_with("BOT_") || id == "KS_PIPKIN";
}

std::string UserProfileIdDecoder::XorStrings(std::string_view key, std::string_view input) {
    const std::u16string mask = engine::toUtf16(key);
    std::u16string text = engine::toUtf16(input);
    for (std::size_t i = 0; i < text.size(); ++i)
        text[i] = static_cast<char16_t>(text[i] ^ mask[i % mask.size()]);
    return engine::toUtf8(text);
}

// "KS_", the id in code, and the last two digits of a digest of both.
std::string UserProfileIdDecoder::DecodeId(const std::string& id) const {
    constexpr std::string_view prefix = "KS_";
    constexpr std::size_t checkSize = 2;
    if (!id.starts_with(prefix)) return id;
    if (_uidSecret.empty() || id.size() < prefix.size() + checkSize) return {};
    const std::string code = id.substr(0, id.size() - checkSize);
    if (!engine::md5Hex(code).ends_with(id.substr(code.size()))) return {};
    const auto text = engine::fromBase64Url(code.substr(prefix.size()));
    if (!text) throw engine::Error(engine::ErrorKind::Format, "The id of a player can't be read.");
    return XorStrings(_uidSecret, *text);
}

// Profiles ---------------------------------------------------------------------------------------------------------

UserProfilePtr MakeUserProfile(const std::string& userId) {
    auto profile = std::make_shared<UserProfileData>();
    profile->UserId = userId;
    profile->Personal.FirstInstall = profile->Personal.LastUpdate = engine::utcNow() - TimeSpan::fromDays(1);
    return profile;
}

UserProfilePtr MakeUserProfile(const std::string& userId, const UserProfileDto& record) {
    auto profile = std::make_shared<UserProfileData>();
    profile->UserId = userId;
    profile->Personal = {.Name = record.user_name,
                         .TeamName = record.team_name,
                         .Level = record.level,
                         .Avatar = record.user_icon,
                         .ActiveDays = record.active_days,
                         .FirstInstall = DateOf(record.install_ts),
                         .LastUpdate = DateOf(record.last_update)};
    profile->General = {.FarmsCompleted = record.farms_completed,
                        .BonusWordsFound = record.bonus_words_found,
                        .CollectionsCompleted = record.collections_completed,
                        .ChallengesCompleted = record.challenges_completed,
                        .AverageUserGeniusPoints = record.avg_genius_points,
                        .AverageWorldGeniusPoints = record.world_avg_genius_points,
                        .AverageShovelsCollected = record.avg_shovels_collected};
    profile->Tournament = {record.best_tournament_score, record.first_place_wins};
    profile->Team = {.FirstJoined = DateOf(record.team_joined_ts),
                     .BestScore = record.team_best_score,
                     .FirstPlaceWins = record.team_tournament_first_place_wins,
                     .HelpsMade = record.team_helps_made,
                     .HelpsReceived = record.team_helps_received};
    return profile;
}

UserProfilePtr CreateBotData(const std::string& userId) {
    engine::Random& random = engine::Random::common();
    const DateTime now = engine::utcNow();
    const auto daysAgo = [&](int least, int bound) {
        return now - TimeSpan::fromDays(random.range(least, bound));
    };
    auto profile = MakeUserProfile(userId);
    profile->Personal = {.Name = "Bot",
                         .TeamName = "Bot Team",
                         .Level = 1,
                         .Avatar = 0,
                         .ActiveDays = random.range(3, 13),
                         .FirstInstall = daysAgo(60, 75),
                         .LastUpdate = now - TimeSpan::fromMinutes(random.range(720, 1440))};
    profile->General = {.FarmsCompleted = random.range(1, 5),
                        .BonusWordsFound = random.range(10, 100),
                        .CollectionsCompleted = random.range(1, 5),
                        .ChallengesCompleted = random.range(4, 24),
                        .AverageUserGeniusPoints = random.range(5.0f, 15.0f),
                        .AverageWorldGeniusPoints = random.range(5.0f, 15.0f),
                        .AverageShovelsCollected = random.range(1.0f, 3.0f)};
    profile->Tournament = {.BestScore = random.range(160, 345), .FirstPlaceCount = random.range(0, 2)};
    profile->Team = {.FirstJoined = daysAgo(31, 60),
                     .BestScore = random.range(0, 2),
                     .FirstPlaceWins = random.range(0, 2),
                     .HelpsMade = random.range(2, 10),
                     .HelpsReceived = random.range(2, 10)};
    return profile;
}

// The feature ------------------------------------------------------------------------------------------------------

UserProfileFeature::UserProfileFeature(Features::FeatureContext& context, IUserDataAccess& cloud,
                                       ISignInApi& signIn, std::string key)
    : AbstractFeature(context, {.Tag = "UserProfile"}, -1), _cloud(cloud), _idDecoder(std::move(key)) {
    _signedIn = signIn.SignInCompleted.subscribe([this](const SignInCompletedEventArgs&) {
        if (IsInitializedAndEnabled()) GetUserProfileAsync(Player().UserId(), {}).forget();
    });
}

Task<void> UserProfileFeature::InitializeAsync(std::shared_ptr<const UserProfileConfig>, CancelToken) {
    return engine::doneTask();
}

// It goes on under another id when the player signs in: what he has done stays his.
UserProfilePtr UserProfileFeature::GetMyProfile() {
    if (!_currentUserProfile) {
        _currentUserProfile = MakeUserProfile({});
        _currentUserProfile->Personal.FirstInstall = Player().InstallTime();
        _currentUserProfile->Personal.ActiveDays = 1;
    }
    _currentUserProfile->UserId = Player().UserId();
    _currentUserProfile->Personal.Name = Player().Name();
    _currentUserProfile->Personal.Level = Player().Level();
    _currentUserProfile->Personal.Avatar = Player().AvatarIndex();
    return _currentUserProfile;
}

Task<void> UserProfileFeature::FetchAsync(std::optional<UserProfileFeatureState> state, CancelToken) {
    _currentUserProfile.reset();
    _geniusPoints.clear();
    _shovels.clear();
    _lastHelp.clear();
    if (!state) return engine::doneTask();
    UserProfileData& own = Own();
    own.Personal.TeamName = state->tn;
    own.Personal.FirstInstall = DateOf(state->fi);
    own.Personal.ActiveDays = state->ad;
    own.Personal.LastUpdate = DateOf(state->lu);
    own.General = {state->fc, state->bwf, state->colc, state->chc, state->augp, state->awgp, state->asc};
    own.Tournament = {state->tbs, state->tfpc};
    own.Team = {DateOf(state->tjts), state->ttbs, state->ttfpc, state->thm, state->thr};
    _lastHelp = state->lhr;
    if (state->gpq && state->sq) {
        Restore(_geniusPoints, *state->gpq);
        Restore(_shovels, *state->sq);
        if (std::max(state->gpq->size(), state->sq->size()) > sampleCount) SetChangedAndDirty();
    }
    return engine::doneTask();
}

std::optional<UserProfileFeatureState> UserProfileFeature::GetSerializableState() {
    const UserProfileData& own = Own();
    const std::int64_t yesterday = (engine::utcNow() - TimeSpan::fromDays(1)).toUnixSeconds();
    return UserProfileFeatureState{.tn = own.Personal.TeamName,
                                   .fi = SecondsOf(own.Personal.FirstInstall, yesterday),
                                   .ad = own.Personal.ActiveDays,
                                   .lu = SecondsOf(own.Personal.LastUpdate, yesterday),
                                   .fc = own.General.FarmsCompleted,
                                   .bwf = own.General.BonusWordsFound,
                                   .augp = own.General.AverageUserGeniusPoints,
                                   .awgp = own.General.AverageWorldGeniusPoints,
                                   .colc = own.General.CollectionsCompleted,
                                   .chc = own.General.ChallengesCompleted,
                                   .asc = own.General.AverageShovelsCollected,
                                   .tbs = own.Tournament.BestScore,
                                   .tfpc = own.Tournament.FirstPlaceCount,
                                   .tjts = SecondsOf(own.Team.FirstJoined, 0),
                                   .ttbs = own.Team.BestScore,
                                   .ttfpc = own.Team.FirstPlaceWins,
                                   .thm = own.Team.HelpsMade,
                                   .thr = own.Team.HelpsReceived,
                                   .gpq = std::vector(_geniusPoints.begin(), _geniusPoints.end()),
                                   .sq = std::vector(_shovels.begin(), _shovels.end()),
                                   .lhr = _lastHelp};
}

Task<UserProfilePtr> UserProfileFeature::GetUserProfileAsync(std::string id, CancelToken token) {
    constexpr double minutesKept = 15;
    if (!IsInitializedAndEnabled()) co_return nullptr;
    if (IsUserBot(id)) {
        const auto bot = _cachedUserProfile.find(id);
        co_return bot == _cachedUserProfile.end() ? nullptr : bot->second;
    }
    UserProfilePtr known;
    try {
        id = DecodeId(id);
        const bool isOwn = id == Player().UserId();
        if (isOwn) {
            known = GetMyProfile();
        } else if (const auto other = _cachedUserProfile.find(id); other != _cachedUserProfile.end()) {
            known = other->second;
        }
        // One without a date counts as old.
        if (known && known->Personal.LastUpdate &&
            engine::utcNow() - *known->Personal.LastUpdate <= TimeSpan::fromMinutes(minutesKept))
            co_return known;
        const auto record = co_await _cloud.GetUserProfileAsync(id, std::move(token));
        if (!isOwn) {
            if (!record) co_return nullptr;
            co_return _cachedUserProfile[id] = MakeUserProfile(id, *record);
        }
        // He may have become another one meanwhile.
        if (record && id == Player().UserId()) SyncUserProfile(*MakeUserProfile(id, *record));
    } catch (...) {
        const engine::Error error = engine::Error::current();
        error.isCancelled() ? engine::logWarning("[UserProfile] " + error.message())
                            : engine::logException(error, "[UserProfile]");
        if (id != Player().UserId()) co_return nullptr;
    }
    co_return GetMyProfile();
}

// What servers have counted of the player, perhaps on another device.
void UserProfileFeature::SyncUserProfile(const UserProfileData& cloud) {
    const auto takeLarger = [](std::int32_t& own, std::int32_t other) { own = std::max(own, other); };
    UserProfileData& own = Own();
    TakeEarlier(own.Personal.FirstInstall, cloud.Personal.FirstInstall);
    own.Personal.ActiveDays = cloud.Personal.ActiveDays;
    own.Personal.LastUpdate = cloud.Personal.LastUpdate;
    takeLarger(own.General.FarmsCompleted, cloud.General.FarmsCompleted);
    takeLarger(own.General.BonusWordsFound, cloud.General.BonusWordsFound);
    takeLarger(own.General.CollectionsCompleted, cloud.General.CollectionsCompleted);
    takeLarger(own.General.ChallengesCompleted, cloud.General.ChallengesCompleted);
    own.General.AverageWorldGeniusPoints = cloud.General.AverageWorldGeniusPoints;
    if (_geniusPoints.size() < sampleCount)
        own.General.AverageUserGeniusPoints = cloud.General.AverageUserGeniusPoints;
    if (_shovels.size() < sampleCount)
        own.General.AverageShovelsCollected = std::clamp(cloud.General.AverageShovelsCollected, 1.0f, 3.0f);
    takeLarger(own.Tournament.BestScore, cloud.Tournament.BestScore);
    takeLarger(own.Tournament.FirstPlaceCount, cloud.Tournament.FirstPlaceCount);
    TakeEarlier(own.Team.FirstJoined, cloud.Team.FirstJoined);
    takeLarger(own.Team.BestScore, cloud.Team.BestScore);
    takeLarger(own.Team.FirstPlaceWins, cloud.Team.FirstPlaceWins);
    takeLarger(own.Team.HelpsMade, cloud.Team.HelpsMade);
    takeLarger(own.Team.HelpsReceived, cloud.Team.HelpsReceived);
    SetChangedAndDirty();
}

// Statistics -------------------------------------------------------------------------------------------------------

void UserProfileFeature::Count(std::int32_t& number) {
    if (!IsInitializedAndEnabled()) return;
    ++number;
    SetChangedAndDirty();
}
void UserProfileFeature::Raise(std::int32_t& number, std::int32_t value) {
    if (!IsInitializedAndEnabled() || value <= number) return;
    number = value;
    SetChangedAndDirty();
}

void UserProfileFeature::TeamChanged(const std::string& teamName) {
    if (!IsInitializedAndEnabled() || Own().Personal.TeamName == teamName) return;
    Own().Personal.TeamName = teamName;
    SetChangedAndDirty();
}
void UserProfileFeature::TeamJoined() {
    if (!IsInitializedAndEnabled() || Own().Team.FirstJoined) return;
    Own().Team.FirstJoined = engine::utcNow();
    SetChangedAndDirty();
}
void UserProfileFeature::UpdateFarmsCompleted(int count) {
    Raise(Own().General.FarmsCompleted, count);
}
void UserProfileFeature::BonusWordFound() {
    Count(Own().General.BonusWordsFound);
}
void UserProfileFeature::CollectionsCompleted() {
    Count(Own().General.CollectionsCompleted);
}
void UserProfileFeature::ChallengesCompleted() {
    Count(Own().General.ChallengesCompleted);
}
void UserProfileFeature::UpdateTournamentScore(int score) {
    Raise(Own().Tournament.BestScore, score);
}
void UserProfileFeature::AddTournamentFirstPlaceCount() {
    Count(Own().Tournament.FirstPlaceCount);
}
void UserProfileFeature::UpdateTeamTournamentScore(int score) {
    Raise(Own().Team.BestScore, score);
}
void UserProfileFeature::AddTeamTournamentFirstPlaceCount() {
    Count(Own().Team.FirstPlaceWins);
}
void UserProfileFeature::TeamHelpMade() {
    Count(Own().Team.HelpsMade);
}
void UserProfileFeature::TeamHelpReceived(const std::string& helpId) {
    if (!IsInitializedAndEnabled() || helpId == _lastHelp) return;
    _lastHelp = helpId;
    Count(Own().Team.HelpsReceived);
}

float UserProfileFeature::GetNewAverageValue(std::deque<std::int32_t>& queue, std::int32_t value,
                                             std::size_t maximum) {
    while (queue.size() >= maximum) queue.pop_front();
    queue.push_back(value);
    return static_cast<float>(std::accumulate(queue.begin(), queue.end(), 0.0) /
                              static_cast<double>(queue.size()));
}

void UserProfileFeature::GeniusPointsCollected(int count) {
    if (!IsInitializedAndEnabled()) return;
    const float average = GetNewAverageValue(_geniusPoints, count, sampleCount);
    if (_geniusPoints.size() == sampleCount) Own().General.AverageUserGeniusPoints = average;
    SetChangedAndDirty();
}
void UserProfileFeature::ShovelsCollected(int count) {
    if (!IsInitializedAndEnabled()) return;
    const float average = GetNewAverageValue(_shovels, count, sampleCount);
    if (_shovels.size() == sampleCount) Own().General.AverageShovelsCollected = average;
    SetChangedAndDirty();
}

}  // namespace Kestrova::Tillwick
