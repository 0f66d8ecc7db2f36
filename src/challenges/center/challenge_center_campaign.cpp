/*
 * Runs the challenges of one campaign: it creates them from the config, offers some, replaces
 * those that are collected or skipped, and pays rewards. _challenges owns them all, _allDaily and
 * _allGeneral point to them by group, and _daily and _general hold what is offered now. A refresh
 * sweeps out what has ended, fills the free places and sorts the list. Daily hand-outs are also
 * bound by an allowance that starts anew when IsNewDay says so. Rewards left untaken are handed to
 * the feature before a reset wipes the state they are read from.
 */
#include "challenges/center/challenge_center_campaign.h"

#include <algorithm>

#include "challenges/center/challenge_center_feature.h"
#include "engine/base/random.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"

namespace Kestrova::ChallengeCenter {

using engine::DateTime;
using engine::TimeSpan;
using Tracking::FunnelPtr;

ENGINE_DESCRIBE(ChallengeCenterCampaignDto) {
    FIELD(dc);
    FIELD(dcaao);
    FIELD(dcmpd);
    FIELD(rgcaao);
    FIELD(gcaao);
    FIELD(ardchc);
    FIELD(dcar);
    FIELD(c);
}
ENGINE_DESCRIBE(ChallengeCenterCampaignState) {
    FIELD(ladct);
    FIELD(lagci);
    FIELD(aac);
    FIELD(cdchc);
    FIELD(pp);
    FIELD(isarc);
    FIELD(dcs);
    FIELD(gcs);
    FIELD(chwc);
    FIELD(cchid);
    FIELD(ow);
}

namespace {

// Compares addresses, so two challenges of the same kind are told apart.
bool Holds(const ChallengeList& list, const ChallengeCenterChallenge& challenge) {
    return std::ranges::find(list, &challenge) != list.end();
}

const char* SenderOf(const ChallengeCenterChallenge& challenge) {
    return challenge.IsDaily() ? "Daily_Challenge" : "General_Challenge";
}

// Signed on purpose: 3 wanted with 5 taken gives -2, which callers treat as no room, where
// unsigned arithmetic would wrap to a huge number.
int Room(int wanted, std::size_t taken) {
    return wanted - static_cast<int>(taken);
}

}  // namespace

ChallengeCenterCampaign::ChallengeCenterCampaign(ChallengeCenterFeature& feature,
                                                 const ChallengeCenterCampaignDto& config)
    : FeatureCampaign(feature, config), _feature(feature), _config(config) {
    for (std::size_t i = 0; i < config.c.size(); ++i) {
        if (config.c[i].id.empty()) continue;
        // Each record has its own try, so one that fails is logged and the others are still
        // created.
        try {
            auto challenge = feature.ChallengeFactory().CreateChallenge(config.c[i]);
            if (!challenge) continue;
            // The index is the place in the config, counting skipped records too, so a bad record
            // doesn't change the unique ids of those after it. Whatever isn't Daily lands in the
            // general list.
            challenge->Initialize(feature, *this, static_cast<int>(i));
            (challenge->IsDaily() ? _allDaily : _allGeneral).push_back(challenge.get());
            // Only ownership moves here. The object stays where it is, so the plain pointer just
            // stored in the group list remains good as long as _challenges holds it.
            _challenges.push_back(std::move(challenge));
        } catch (...) {
            Logging::UnhandledException(Logger(), engine::Error::current(), "CreateChallenge");
        }
    }
}

int ChallengeCenterCampaign::RewardsToCollect() const {
    int count = 0;
    for (const ChallengeList* list : {&_daily, &_general}) {
        count += static_cast<int>(std::ranges::count_if(*list, &ChallengeCenterChallenge::CanCollectReward));
    }
    return count;
}

bool ChallengeCenterCampaign::IsNewDay() const {
    // Compares the start of today in UTC with the last hand-out. One at 23:50 is before the next
    // midnight, so at 00:05 a new day has begun; one at 00:10 keeps the same day until midnight.
    // Without a hand-out it is always a new day.
    return _lastHandOut == DateTime::min() || engine::utcNow().date() > _lastHandOut;
}

bool ChallengeCenterCampaign::IsAdditionalRewardWaiting() const {
    return _config.ardchc > 0 && _completedDaily >= _config.ardchc && !_isAdditionalRewardCollected;
}

SkuBundle ChallengeCenterCampaign::UntakenOf(const ChallengeList& challenges) const {
    SkuBundle untaken;
    for (const ChallengeCenterChallenge* challenge : challenges) {
        if (challenge->CanCollectReward()) untaken.Add(challenge->Reward());
    }
    return untaken;
}

SkuBundle ChallengeCenterCampaign::UntakenOfDay() const {
    SkuBundle untaken = UntakenOf(_daily);
    if (IsAdditionalRewardWaiting()) untaken.Add(_config.dcar);
    return untaken;
}

SkuBundle ChallengeCenterCampaign::Untaken() const {
    SkuBundle untaken = UntakenOfDay();
    untaken.Add(UntakenOf(_general));
    return untaken;
}

void ChallengeCenterCampaign::SetReachedTaken() {
    // The |= matters: once the additional reward is taken it no longer waits, and a plain
    // assignment would then clear the mark. Nothing is paid in this method.
    _isAdditionalRewardCollected |= IsAdditionalRewardWaiting();
    for (const ChallengeList* offered : {&_daily, &_general}) {
        for (ChallengeCenterChallenge* challenge : *offered) {
            if (challenge->CanCollectReward()) challenge->SetCollected(true);
        }
    }
}

// The one for a player's first day gives way to the others.
bool ChallengeCenterCampaign::IsOver() const {
    // Without another campaign to give way to, the default one goes on after the first day.
    return IsExpired() || (IsDefault() && !_feature.IsFirstDay() && _feature.HasNonDefaultCampaigns());
}

void ChallengeCenterCampaign::BeginDay() {
    // Must come before the resets and the zeroed count, because the untaken rewards are worked out
    // from them.
    _feature.HandOver(UntakenOfDay());
    for (ChallengeCenterChallenge* challenge : _daily) challenge->Reset();
    _completedDaily = _lastSeenCompletedDaily = 0;
    // Challenges that stay listed use up the new day's allowance: with dcmpd = 6 and 3 kept, 3
    // more may follow.
    _handedOutDaily = static_cast<int>(_daily.size());
    _isAdditionalRewardCollected = false;
}

const ChallengeList& ChallengeCenterCampaign::RefreshDailyChallenges() {
    if (IsNewDay()) {
        BeginDay();
        // Stamped even if nothing gets drawn, so the next refresh doesn't begin the day again.
        _lastHandOut = engine::utcNow();
        for (ChallengeCenterChallenge* challenge : _daily) challenge->TryStart();
        _feature.DailyChallengesReset(*this);
    }
    // Sweeping first frees places that the selection can fill in the same refresh.
    Sweep(_daily);
    SelectNextDailyChallenges(false);
    // False sorts before true, so completed ones come to the front; being stable, the sort keeps
    // the order within both halves.
    std::ranges::stable_sort(_daily, {}, [](const auto* challenge) { return !challenge->IsCompleted(); });
    return _daily;
}

const ChallengeList& ChallengeCenterCampaign::RefreshGeneralChallenges() {
    Sweep(_general);
    SelectRandomGeneral(false);
    SelectRotation(false);
    // The key is 0 for completed drawn ones, 1 for completed ones of the rotation, 2 for drawn
    // ones still open and 3 for the rest.
    std::ranges::stable_sort(_general, {}, [](const auto* challenge) {
        return (challenge->IsCompleted() ? 0 : 2) + (challenge->IsGeneralRandom() ? 0 : 1);
    });
    return _general;
}

void ChallengeCenterCampaign::ContinueChallenges() {
    for (const ChallengeList* list : {&_daily, &_general}) {
        for (ChallengeCenterChallenge* challenge : *list) challenge->TryStart();
    }
}

void ChallengeCenterCampaign::Sweep(ChallengeList& list) {
    // Goes backwards, so that erasing an entry doesn't shift those still to be looked at.
    for (std::size_t i = list.size(); i-- > 0;) {
        ChallengeCenterChallenge& challenge = *list[i];
        // A reward that waits keeps its place, even if the challenge is no longer valid.
        if (challenge.CanCollectReward()) continue;
        if (challenge.IsExpired()) {
            challenge.TrySetCompleted(false);
            // Pays nothing. The mark makes IsOver true, so an expired general challenge without a
            // cool-down isn't handed out again, and Serialize keeps it among those that are over.
            if (!challenge.IsDaily() && challenge.Cooldown() <= TimeSpan::zero())
                challenge.SetCollected(true);
        } else if (!challenge.IsValid() || !challenge.CanBeMet()) {
            challenge.Reset();
        } else {
            continue;
        }
        list.erase(list.begin() + static_cast<std::ptrdiff_t>(i));
        _feature.NoteSeen();
    }
}

bool ChallengeCenterCampaign::IsFree(const ChallengeCenterChallenge& challenge,
                                     const ChallengeList& listed) const {
    return !Holds(listed, challenge) && !challenge.IsOver() && challenge.IsAvailable();
}

// Draws up to count challenges by weight, without putting any back. Weights below 1 are left out
// first, so the sum is above zero whenever the loop divides by it. A count of zero or less gives
// an empty list, and fewer come back when the free ones run out.
ChallengeList ChallengeCenterCampaign::Draw(const ChallengeList& candidates, const ChallengeList& listed,
                                            int count) const {
    ChallengeList free, drawn;
    std::ranges::copy_if(candidates, std::back_inserter(free), [&](const auto* challenge) {
        return challenge->Config().w > 0 && IsFree(*challenge, listed);
    });
    engine::Random& random = engine::Random::common();
    while (static_cast<int>(drawn.size()) < count && !free.empty()) {
        std::int64_t weights = 0;
        for (const auto* challenge : free) weights += challenge->Config().w;
        // With weights 5, 3 and 2 the ticket is 0 to 9. Each weight is taken off in turn, and the
        // one that brings it below zero wins: 6 becomes 1, then -2, so the second is drawn.
        // Tickets 0 to 4 pick the first, 5 to 7 the second, 8 and 9 the third.
        auto ticket = static_cast<std::int64_t>(random.bits() % static_cast<std::uint64_t>(weights));
        const auto winner = std::ranges::find_if(
            free, [&](const auto* challenge) { return (ticket -= challenge->Config().w) < 0; });
        // Copied out of the list because the erasing below makes the iterator useless.
        ChallengeCenterChallenge* challenge = *winner;
        drawn.push_back(challenge);
        // One of each kind.
        std::erase_if(free, [&](const auto* other) { return other->Id() == challenge->Id(); });
    }
    return drawn;
}

void ChallengeCenterCampaign::HandOut(ChallengeList& list, ChallengeCenterChallenge& challenge,
                                      bool afterSkip) {
    list.push_back(&challenge);
    // Set before the start, so that whoever is told of the start can already read it. The
    // challenge stays listed even if TryStart refuses.
    challenge.IsAppearAfterSkip = afterSkip;
    challenge.TryStart();
}

void ChallengeCenterCampaign::SelectNextDailyChallenges(bool afterSkip) {
    const int left = _config.dcmpd - _handedOutDaily;
    // Both limits hold: with dcmpd = 6, 4 handed out, dcaao = 3 and 1 listed, there are 2 left and
    // 2 places, so 2 are drawn.
    const int room = std::min(left, Room(_config.dcaao, _daily.size()));
    for (ChallengeCenterChallenge* challenge : Draw(_allDaily, _daily, room)) {
        HandOut(_daily, *challenge, afterSkip);
        // A replacement for a skipped challenge doesn't use up the day's allowance.
        if (!afterSkip) ++_handedOutDaily;
        _lastHandOut = engine::utcNow();
    }
}

void ChallengeCenterCampaign::SelectRandomGeneral(bool afterSkip) {
    ChallengeList random;
    std::ranges::copy_if(_allGeneral, std::back_inserter(random), &ChallengeCenterChallenge::IsGeneralRandom);
    // Only drawn ones count against rgcaao. The refresh picks them before the rotation, which gets
    // what they leave of gcaao: 5 places with 2 drawn ones leave 3.
    const auto listed = std::ranges::count_if(_general, &ChallengeCenterChallenge::IsGeneralRandom);
    for (auto* challenge : Draw(random, _general, _config.rgcaao - static_cast<int>(listed))) {
        HandOut(_general, *challenge, afterSkip);
    }
}

// Walks the general challenges in a circle, starting after the last one handed out, for one lap at
// most. With 4 challenges and the last at place 2, it tries 3, 0, 1 and 2. The remainder also
// brings a saved place back into range when the config has become shorter, and an empty list never
// enters the loop.
void ChallengeCenterCampaign::SelectRotation(bool afterSkip) {
    const int size = static_cast<int>(_allGeneral.size());
    int room = Room(_config.gcaao, _general.size());
    const int first = _lastOfRotation + 1;
    for (int step = 0; step < size && room > 0; ++step) {
        const int place = (first + step) % size;
        ChallengeCenterChallenge& challenge = *_allGeneral[static_cast<std::size_t>(place)];
        if (challenge.IsGeneralRandom() || !IsFree(challenge, _general)) continue;
        HandOut(_general, challenge, afterSkip);
        _lastOfRotation = place;
        --room;
    }
}

bool ChallengeCenterCampaign::IsNextChallengeAvailable(const ChallengeCenterChallenge& challenge) const {
    if (challenge.IsDaily()) {
        // A replacement isn't charged to the allowance, so it needs one free challenge beyond
        // those still due. With 2 left, 3 must be free: one to replace the skipped one and two for
        // the rest of the day.
        const int left = _config.dcmpd - _handedOutDaily;
        // Those of the day must not run out.
        return left > 0 && std::ranges::count_if(_allDaily, [&](const auto* other) {
                               return other->Config().w > 0 && IsFree(*other, _daily);
                           }) > left;
    }
    // A drawn challenge is replaced only by a drawn one, and one of the rotation by another of the
    // rotation, just as Replace does it.
    return std::ranges::any_of(_allGeneral, [&](const auto* other) {
        return other->IsGeneralRandom() == challenge.IsGeneralRandom() && IsFree(*other, _general);
    });
}

void ChallengeCenterCampaign::Replace(ChallengeCenterChallenge& challenge, bool afterSkip) {
    // Erased first, since the selection counts the listed ones to find free places. Only the
    // pointer goes; the challenge itself lives on.
    std::erase(challenge.IsDaily() ? _daily : _general, &challenge);
    if (challenge.IsDaily()) {
        SelectNextDailyChallenges(afterSkip);
    } else if (challenge.IsGeneralRandom()) {
        SelectRandomGeneral(afterSkip);
    } else {
        SelectRotation(afterSkip);
    }
}

void ChallengeCenterCampaign::SkipChallenge(ChallengeCenterChallenge& challenge, const FunnelPtr& funnel) {
    // Without a cool-down nothing would make the skipped challenge wait, so it gets one until the
    // next local midnight: skipped at 18:00, it waits 6 hours. Daily ones already have a cool-down
    // from their constructor.
    if (challenge.Cooldown() <= TimeSpan::zero()) {
        const DateTime now = engine::Session::current().clock().localNow();
        challenge.SetCooldown(now.date().addDays(1) - now);
    }
    // Must precede the ending, so that those told of it can tell a skip from a time that ran out.
    challenge.IsSkipped = true;
    challenge.TrySetCompleted(false, funnel);
    _feature.ChallengeSkipped(challenge, funnel);
    Replace(challenge, true);
}

std::optional<SkuBundle> ChallengeCenterCampaign::TryCollectChallengeReward(
    ChallengeCenterChallenge& challenge, const FunnelPtr& funnel) {
    if (!_feature.CheckEnabled(*this, "TryCollectChallengeReward") || !challenge.CanCollectReward())
        return std::nullopt;
    // Marked before paying, so a second attempt while Pay runs finds nothing to collect. If the
    // payment fails the mark is taken back and the reward waits again.
    challenge.SetCollected(true);
    SkuBundle reward = challenge.Reward();
    if (!_feature.Pay(reward, SenderOf(challenge), funnel)) {
        challenge.SetCollected(false);
        return std::nullopt;
    }
    // Only a paid challenge gives up its place. For a daily one the successor counts against the
    // allowance, as this is no skip.
    Replace(challenge, false);
    _feature.ChallengeRewardCollected(challenge, reward, funnel);
    return reward;
}

std::optional<SkuBundle> ChallengeCenterCampaign::TryCollectAdditionalDailyChallengesReward(
    const FunnelPtr& funnel) {
    if (!_feature.CheckEnabled(*this, "TryCollectAdditionalDailyChallengesReward") ||
        _completedDaily < _config.ardchc || _isAdditionalRewardCollected)
        return std::nullopt;
    // Same order as for a single challenge: marked first, and undone if the payment fails.
    _isAdditionalRewardCollected = true;
    SkuBundle reward = _config.dcar;
    if (_feature.Pay(reward, "challenges_progress_bar", funnel)) return reward;
    _isAdditionalRewardCollected = false;
    return std::nullopt;
}

void ChallengeCenterCampaign::SetAdditionalRewardProgressViewed() {
    _lastSeenCompletedDaily = _completedDaily;
    _feature.NoteSeen();
}

void ChallengeCenterCampaign::ChallengeProgressChanged(const ChallengeCenterChallenge& challenge) {
    // Adds one for each call that finds the challenge completed, so it relies on progress no
    // longer changing after completion; a further call would count the same challenge twice.
    if (challenge.IsDaily() && challenge.IsCompleted()) ++_completedDaily;
}

void ChallengeCenterCampaign::OnActivate(DateTime now) {
    FeatureCampaign::OnActivate(now);
    ContinueChallenges();
}

void ChallengeCenterCampaign::OnDeactivate(DateTime now) {
    FeatureCampaign::OnDeactivate(now);
    // Before the resets, which would clear the marks that Untaken goes by.
    _feature.HandOver(Untaken());
    for (const auto& challenge : _challenges) challenge->Reset();
}

void ChallengeCenterCampaign::OnReset() {
    for (const auto& challenge : _challenges) challenge->Reset();
    _daily.clear();
    _general.clear();
    _handedOutDaily = _completedDaily = _lastSeenCompletedDaily = 0;
    // The rotation starts one after this, so -1 makes place 0 the first.
    _lastOfRotation = -1;
    _lastHandOut = DateTime::min();
    _isAdditionalRewardCollected = false;
}

// Null when the config has no such record any more; callers then pass over what was saved for it.
ChallengeCenterChallenge* ChallengeCenterCampaign::Find(const std::string& uniqueId, bool isDaily) const {
    const ChallengeList& all = isDaily ? _allDaily : _allGeneral;
    const auto found = std::ranges::find(all, uniqueId, &ChallengeCenterChallenge::UniqueId);
    return found == all.end() ? nullptr : *found;
}

void ChallengeCenterCampaign::Serialize(ChallengeCenterCampaignState& state) const {
    FeatureCampaign::Serialize(state);
    for (const auto* challenge : _daily) state.dcs.push_back(challenge->GetSerializableState());
    for (const auto* challenge : _general) state.gcs.push_back(challenge->GetSerializableState());
    // Those that are over need only their id, as nothing but the collected mark is restored for
    // them. Challenges on cool-down are saved in full even when they aren't offered, or they could
    // come back too early after loading.
    for (const auto* challenge : _allGeneral) {
        if (challenge->IsOver()) state.cchid.push_back(challenge->UniqueId());
    }
    for (const ChallengeList* all : {&_allDaily, &_allGeneral}) {
        for (const auto* challenge : *all) {
            if (challenge->IsOnCooldown()) state.chwc.push_back(challenge->GetSerializableState());
        }
    }
    state.ladct = _lastHandOut == DateTime::min() ? 0 : _lastHandOut.toUnixSeconds();
    state.lagci = _lastOfRotation;
    state.aac = _handedOutDaily;
    state.cdchc = _completedDaily;
    state.pp = _lastSeenCompletedDaily;
    state.isarc = _isAdditionalRewardCollected;
    state.ow = Untaken();
}

bool ChallengeCenterCampaign::TryDeserialize(DateTime, const ChallengeCenterCampaignState& state) {
    // Starts from a clean slate, so that nothing of the former state survives where the save has
    // no record.
    OnReset();
    const auto restore = [this](const std::vector<ChallengeCenterChallengeState>& saved, bool isDaily,
                                ChallengeList* list) {
        for (const ChallengeCenterChallengeState& record : saved) {
            ChallengeCenterChallenge* challenge = Find(record.n, isDaily);
            if (!challenge) continue;
            challenge->ResetState(record);
            if (list && !Holds(*list, *challenge)) list->push_back(challenge);
        }
    };
    _lastHandOut = state.ladct > 0 ? DateTime::fromUnixSeconds(state.ladct) : DateTime::min();
    // Without a list the state is restored but the challenge isn't offered.
    restore(state.chwc, false, nullptr);
    restore(state.gcs, false, &_general);
    for (const std::string& id : state.cchid) {
        if (ChallengeCenterChallenge* challenge = Find(id, false)) challenge->SetCollected(true);
    }
    // The day's challenges, their count and the mark of the additional reward are restored before
    // the day is checked, because BeginDay works out from them what was left untaken.
    restore(state.dcs, true, &_daily);
    _completedDaily = state.cdchc;
    _isAdditionalRewardCollected = state.isarc;
    if (IsNewDay()) {
        BeginDay();
        // The old day's challenges go, so that new ones are drawn. _lastHandOut stays as saved, so
        // the next refresh begins the day once more, this time with an empty list and nothing to
        // hand over.
        _daily.clear();
        _handedOutDaily = 0;
    } else {
        // Daily cool-downs matter only within the same day; on a new one these records are passed
        // over.
        restore(state.chwc, true, nullptr);
        _handedOutDaily = state.aac;
        _lastSeenCompletedDaily = state.pp;
    }
    _lastOfRotation = state.lagci;
    return true;
}

}  // namespace Kestrova::ChallengeCenter
