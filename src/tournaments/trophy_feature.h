#pragma once

#include <algorithm>
#include <memory>
#include <optional>
#include <utility>

#include "engine/base/async.h"
#include "player/api/late_rewards.h"
#include "tournaments/api/tournament.h"
#include "tournaments/service/tournament_service.h"
#include "tournaments/tournaments_campaign.h"

namespace Kestrova::Tournaments {

// What holds the player's current tournament, of players or of teams: it enters him, sends his trophies, notices the end
// and hands out the reward. The service decides about everything else.
//
// Requests follow each other, so that no older answer overwrites a newer one, and no trophy is sent twice. What the player
// has got is decided by his own save: a reward is credited in the same moment in which the tournament is forgotten, and one
// that the service has marked as collected, but whose answer never came, can still be collected.
template <class TConfig, class TState, class TDto, class TTournament>
class TrophyFeature : public Features::AbstractFeature<TConfig, TState, TournamentsCampaign>,
                      public ITrophyTournaments,
                      public ITournamentOwner {
public:
    using Base = Features::AbstractFeature<TConfig, TState, TournamentsCampaign>;
    using Ptr = std::shared_ptr<TTournament>;
    using Service = ITournamentServiceOf<TDto>;

    TrophyFeature(Features::FeatureContext& context, Features::IFeature* dependency, Service& service,
                  const Features::FeatureOptions& options)
        : Base(context, dependency, options, 5000), _service(service) {}

    // None while the feature is off.
    Ptr TryGetTournament() const { return this->IsInitializedAndEnabled() ? _tournament : nullptr; }
    std::shared_ptr<TrophyTournament> Current() const override { return TryGetTournament(); }
    // The last score couldn't be sent. It will be.
    bool SyncFailed() const { return _failedToSync; }
    bool IsHeldUp() const override { return this->IsPaused() || _failedToSync; }
    int TrophiesPerWord() const override {
        return _tournament && _tournament->Campaign() ? _tournament->Campaign()->TrophiesPerWord() : 1;
    }

    // These are errors of the kind InvalidOperation while the feature is off; joining with a tournament, and the others
    // without one, too. Whoever doesn't want to wait so long leaves them to themselves.
    // None when there is no tournament to join.
    engine::Task<Ptr> JoinTournamentAsync() {
        Require(!_tournament);
        if (_joining.isDone()) _joining = Join();
        return _joining;
    }
    // Brings the standings up to date. Gives the present ones when that fails, and none when the service has forgotten it.
    engine::Task<Ptr> GetTournamentAsync() {
        Require(_tournament != nullptr);
        return Refresh(_tournament);
    }
    // False when it can't be collected now.
    engine::Task<bool> CollectRewardAsync(Tracking::FunnelPtr funnel) {
        Require(_tournament != nullptr);
        if (!_tournament->CanCollectReward()) return engine::taskOf(false);
        if (_collecting.isDone()) _collecting = Collect(_tournament, std::move(funnel));
        return _collecting;
    }

protected:
    // Also before the feature is on.
    const Ptr& Held() const { return _tournament; }
    // What follows for others. Errors in these are logged.
    virtual void OnTournamentStarted(const Ptr& tournament) = 0;
    virtual void OnTournamentCompleted(const Ptr& tournament) = 0;
    virtual void OnTournamentProgressChanged(const Ptr& tournament, int scoreAdded, int pendingAdded,
                                             const Tracking::FunnelPtr& funnel) = 0;
    virtual void OnTournamentExpired(const Ptr& tournament) = 0;
    virtual void OnTournamentRewardCollected(const Ptr& tournament, const SkuBundle& reward,
                                             const Tracking::FunnelPtr& funnel) = 0;
    static int CampaignIdOf(const TournamentDto& record) { return record.id; }
    static int CampaignIdOf(const TeamsTournaments::TeamTournamentDto& record) { return record.cid; }
    // Whether the player was entered by this very answer.
    virtual bool IsNew(const TDto&) const { return true; }
    virtual bool EarnsReward(const TTournament&) const { return true; }
    // Whether there may be one for him, so that it makes sense to ask again.
    virtual bool MayJoin() const { return true; }
    // As the player is told of one that comes late.
    virtual LateReward Prize(const SkuBundle& reward) const = 0;

    // The tournament is another one's, or nobody's: forget it without a word.
    void Forget() {
        if (_tournament) _tournament->Leave();
        _tournament = nullptr;
        _joining = {};
        ++_epoch;
        // Its end may be seen for a moment before the next one begins.
        _nextJoin = engine::utcNow() + engine::TimeSpan::fromSeconds(30);
        this->SetChangedAndDirty();
    }

    std::unique_ptr<TournamentsCampaign> CreateCampaign(const TournamentsCampaignDto& config) override {
        return std::make_unique<TournamentsCampaign>(*this, config);
    }
    engine::Task<void> FetchAsync(std::optional<TState> state, engine::CancelToken token) override {
        Forget();
        if (state) {
            TournamentsCampaign* campaign = this->GetCampaign(CampaignIdOf(*state));
            const auto saved = std::make_shared<TTournament>(*this, *state, campaign);
            const bool isFinal = saved->Status() == TournamentStatus::Finished;
            // Whoever was first when he left may have been overtaken since: the service knows his place at the end.
            if (campaign || !isFinal) {
                _tournament = saved;
            } else if (isFinal && EarnsReward(*saved)) {
                // So long ago that the configuration has forgotten it: what the save holds is paid.
                PayAsSaved(*saved);
                Close(saved->Id()).forget();
            }
        }
        return Base::FetchAsync({}, std::move(token));
    }
    // One that is over stays until its prize is collected.
    Features::SavedCampaign CampaignIn(const std::string& state) override {
        const auto saved = this->template ParseState<TState>(state);
        if (!saved) return {};
        const std::int64_t now = engine::utcNow().toUnixSeconds();
        return {CampaignIdOf(*saved), saved->st <= now, {}, saved->et > 0 && saved->et <= now};
    }
    std::optional<TState> GetSerializableState() override {
        if (!_tournament || _tournament->IsRewardCollected()) return std::nullopt;
        return _tournament->ToState();
    }
    void OnEnable() override {
        Base::OnEnable();
        if (_tournament) {
            RefreshAndSend(_tournament).forget();
        } else {
            JoinTournamentAsync().forget();
        }
    }
    void OnUpdate() override {
        Base::OnUpdate();
        // The clock may have been put back.
        for (engine::DateTime* next : {&_nextJoin, &_nextSending})
            *next = std::min(*next, engine::utcNow() + LongestPause);
        if (_tournament) {
            _tournament->Update();
            if (_failedToSync && engine::utcNow() >= _nextSending) StartSending();
        } else if (_joining.isDone() && engine::utcNow() >= _nextJoin && MayJoin()) {
            // There was none, or no answer.
            JoinTournamentAsync().forget();
        }
    }

private:
    static constexpr engine::TimeSpan LongestPause{engine::TimeSpan::ticksPerHour};
    using Answer = typename Service::Answer;

    // Whoever holds it may ask the service; the next one waits.
    struct Turn {
        engine::CompletionSource<> end;
        ~Turn() { end.trySetResult(); }
    };
    engine::Task<std::shared_ptr<Turn>> TakeTurn() {
        while (!_lastTurn.isDone()) co_await _lastTurn;
        auto turn = std::make_shared<Turn>();
        _lastTurn = turn->end.task();
        co_return turn;
    }

    void Require(bool isPossible) const {
        if (!this->IsInitializedAndEnabled() || !isPossible)
            throw engine::Error::invalidOperation("The tournaments aren't ready for this.");
    }
    template <class Hook>
    void Tell(const char* name, Hook hook) {
        try {
            hook();
        } catch (...) {
            Logging::UnhandledException(this->Logger(), engine::Error::current(), name);
        }
    }

    // When there is none, the next one may be for him: a minute after its start, since clocks differ. The service may know
    // of more than the configuration, and is asked each hour at least.
    engine::DateTime NextStart() const {
        const engine::DateTime now = engine::utcNow();
        engine::DateTime next = now + LongestPause;
        for (const TournamentsCampaign* campaign : this->Campaigns()) {
            const engine::DateTime start = campaign->StartTime() + engine::TimeSpan::fromMinutes(1);
            if (start > now) next = std::min(next, start);
        }
        return next;
    }
    engine::Task<Ptr> Join() {
        const int epoch = _epoch;
        _nextJoin = engine::utcNow() + engine::TimeSpan::fromMinutes(5);
        Answer answer;
        try {
            answer = co_await _service.JoinAsync({});
            if (!answer && epoch == _epoch) _nextJoin = NextStart();
        } catch (...) {
            const engine::Error error = engine::Error::current();
            if (!TournamentException::Is(error) && !error.isCancelled()) throw;
        }
        // Meanwhile the player may have another save, or another team.
        if (!answer || epoch != _epoch || _tournament) co_return _tournament;
        _tournament = std::make_shared<TTournament>(*this, *answer, this->GetCampaign(CampaignIdOf(*answer)));
        if (IsNew(*answer)) Tell("OnTournamentStarted", [&] { OnTournamentStarted(_tournament); });
        this->SetChangedAndDirty();
        co_return _tournament;
    }

    engine::Task<Ptr> Refresh(Ptr tournament) {
        const auto turn = co_await TakeTurn();
        if (tournament != _tournament) co_return _tournament;
        try {
            const Answer answer = co_await _service.FetchAsync(tournament->Id(), {});
            Apply(tournament, answer);
        } catch (...) {
            const engine::Error error = engine::Error::current();
            if (!TournamentException::Is(error) && !error.isCancelled()) throw;
        }
        co_return _tournament;
    }
    engine::Task<void> RefreshAndSend(Ptr tournament) {
        co_await Refresh(std::move(tournament));
        StartSending();
    }

    // Instead of the service, which doesn't know it.
    void PayAsSaved(const TTournament& tournament) {
        PayLate(this->Player(), Prize(tournament.Reward()), {this->Tag(), this->Tag()});
    }

    // False when the player isn't in it any more.
    bool Apply(const Ptr& tournament, const Answer& answer) {
        if (tournament != _tournament) return false;
        if (answer) {
            tournament->FromDto(*answer);
            this->SetChangedAndDirty();
        } else {
            // What he has won as a guest, for instance, when his account plays in tournaments of its own.
            if (tournament->CanCollectReward() && EarnsReward(*tournament)) PayAsSaved(*tournament);
            Leave();
        }
        return answer != nullptr;
    }
    void Leave() {
        const Ptr tournament = _tournament;
        Tell("OnTournamentCompleted", [&] { OnTournamentCompleted(tournament); });
        Forget();
    }

    void StartSending() {
        if (_sending.isDone()) _sending = SendScore();
    }
    engine::Task<void> SendScore() {
        bool isOk = true;
        while (isOk && this->IsInitializedAndEnabled() && _tournament && _tournament->HasToSend()) {
            const auto turn = co_await TakeTurn();
            const Ptr tournament = _tournament;
            if (tournament) isOk = co_await TrySend(tournament);
        }
        if (isOk) _failedToSync = false;
        this->SetChanged();
    }
    engine::Task<bool> TrySend(Ptr tournament) {
        int count = 0;
        try {
            // An answer got lost: the service says what it has before it gets more.
            if (tournament->IsUncertain()) {
                const Answer known = co_await _service.FetchAsync(tournament->Id(), {});
                if (!Apply(tournament, known) || !tournament->HasToSend()) co_return true;
            }
            count = tournament->BeginSending();
            const Answer answer = co_await _service.UpdateProgressAsync(tournament->Id(), count, {});
            tournament->EndSending(count, true);
            Apply(tournament, answer);
            co_return true;
        } catch (...) {
            const engine::Error error = engine::Error::current();
            const bool isRefused = TournamentException::Is(error) &&
                                   !TournamentException::Has(error, TournamentException::HttpError);
            if (isRefused) tournament->EndSending(count, false);
            _failedToSync = true;
            // What is refused for good may still be accepted some day: words earn nothing until then.
            const bool maySendAgain =
                !isRefused || TournamentException::Has(error, TournamentException::ShouldRetry);
            _nextSending = engine::utcNow() + engine::TimeSpan::fromMinutes(maySendAgain ? 0 : 5);
            if (!error.isCancelled())
                Logging::Warning(this->Logger(), error.message() + " UpdateProgressAsync");
        }
        co_return false;
    }

    engine::Task<bool> Collect(Ptr tournament, Tracking::FunnelPtr funnel) {
        const auto turn = co_await TakeTurn();
        if (tournament != _tournament || !tournament->CanCollectReward()) co_return false;
        try {
            Answer answer;
            bool isRefused = false;
            try {
                answer = co_await _service.CollectRewardAsync(tournament->Id(), {});
            } catch (...) {
                // The service has handed it out, but the player never got it; or the device's clock is ahead.
                const std::string reason = engine::Error::current().message();
                isRefused = reason == AlreadyCollected || reason == NotEnded;
                if (!isRefused) throw;
            }
            if (isRefused) answer = co_await _service.FetchAsync(tournament->Id(), {});
            // What the service doesn't know is paid as it was saved.
            if (answer ? !Apply(tournament, answer) : tournament != _tournament) co_return false;
            if (tournament->IsActive()) co_return false;
        } catch (...) {
            if (!TournamentException::Is(engine::Error::current())) throw;
            co_return false;
        }
        const SkuBundle reward = EarnsReward(*tournament) ? tournament->Reward() : SkuBundle();
        tournament->SetRewardCollected();
        this->SetDirty();
        if (!reward.IsEmpty()) this->Inventory().Add(reward, {this->Tag(), this->Tag(), funnel});
        // Also of nothing: the next tournament waits for it.
        Tell("OnTournamentRewardCollected", [&] { OnTournamentRewardCollected(tournament, reward, funnel); });
        if (tournament == _tournament) Leave();
        co_return true;
    }

    // Nor does the service pay for it, should the clock have been wrong.
    engine::Task<void> Close(std::string id) {
        try {
            co_await _service.CollectRewardAsync(id, {});
        } catch (const engine::Error&) {
            // It has forgotten it, too.
        }
    }

    Logging::ILogger& TournamentLogger() override { return this->Logger(); }
    bool RefusesScore() const override { return this->IsPaused(); }
    void InvokeTournamentProgressChanged(TrophyTournament& tournament, int scoreAdded, int pendingAdded,
                                         const Tracking::FunnelPtr& funnel) override {
        if (&tournament != _tournament.get()) return;
        Tell("OnTournamentProgressChanged",
             [&] { OnTournamentProgressChanged(_tournament, scoreAdded, pendingAdded, funnel); });
        if (scoreAdded < 1) return;
        this->SetChangedAndDirty();
        StartSending();
    }
    void InvokeTournamentExpired(TrophyTournament& tournament) override {
        if (&tournament == _tournament.get()) Expire(_tournament).forget();
    }
    // The last standings are those that count.
    engine::Task<void> Expire(Ptr tournament) {
        co_await Refresh(tournament);
        if (tournament == _tournament && tournament->IsExpired())
            Tell("OnTournamentExpired", [&] { OnTournamentExpired(tournament); });
    }

    Service& _service;
    Ptr _tournament;
    engine::Task<Ptr> _joining;
    engine::Task<bool> _collecting;
    engine::Task<void> _sending, _lastTurn;
    engine::DateTime _nextJoin, _nextSending;
    int _epoch = 0;  // grows when answers for the tournament before mean nothing any more
    bool _failedToSync = false;
};

}  // namespace Kestrova::Tournaments
