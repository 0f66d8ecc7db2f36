/*
 * Keeps the word puzzles sorted by start date, works out which one is to be played, and owns what
 * outlives a single play: unclaimed prizes, streak, reports and the saved record. InitializeAsync
 * builds the puzzles and locks from the configuration; FetchAsync then lays the saved state over
 * them, so the puzzles must exist first. A finished play enters through CompleteWordleLevel, which
 * queues the prize, marks the puzzle, reports it and saves, while TryGiveReward pays later.
 * OnUpdate compares the current puzzle with the one OnChanged remembered and so notices a start or
 * a time-out. Saved data of puzzles the configuration doesn't name travels through _unnamed back
 * into the record.
 */
#include "wordguess/puzzle/wordle_feature.h"

#include <algorithm>
#include <set>

#include "core/api/analytics_event.h"
#include "core/api/messenger.h"
#include "engine/assets/assets.h"
#include "engine/base/random.h"
#include "engine/base/session.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "features/api/analytics_extensions.h"
#include "features/api/app_info.h"
#include "features/api/app_tools.h"
#include "features/api/feature_collection.h"
#include "host/api/am.h"
#include "host/api/player_deeds.h"
#include "player/api/payout.h"
#include "player/api/player2.h"
#include "ui/api/popup_id.h"
#include "ui/api/popups.h"
#include "wordguess/api/wordle_messages.h"

namespace Kestrova::Tillwick {

using engine::DateTime;
using engine::TimeSpan;
using Logging::LogLevel;

ENGINE_DESCRIBE(WordleLockDto) {
    FIELD(lf);
    FIELD(lt);
}
ENGINE_DESCRIBE(WordleConfig) {
    FIELD(c);
    FIELD(lc);
    MARK("tag", "wordle");
}
ENGINE_DESCRIBE(WordleUnclaimedReward) {
    FIELD(b);
    FIELD(r);
}
ENGINE_DESCRIBE(WordleRetryState) {
    FIELD(id);
    FIELD(c);
}
ENGINE_DESCRIBE(WordleFeatureState) {
    FIELD(lwid);
    FIELD(lwatt);
    FIELD(wst);
    FIELD(ncrw);
    FIELD(lva);
    FIELD(lit);
    FIELD(lkr);
    FIELD(lhu);
    FIELD(nom);
    FIELD(gwids);
    FIELD(rs);
    FIELD(ws);
    FIELD(ps);
    FIELD(low);
    FIELD(lsw);
    FIELD(wrs);
}
ENGINE_DESCRIBE(WordleKeyboardData) {
    FIELD(language);
    FIELD(keyLines);
}
ENGINE_DESCRIBE(WordleDictionary) {
    FIELD(language);
    FIELD(file);
    FIELD(wordsLenght);
}
ENGINE_DESCRIBE(WordleLocalizationAssetsSo) {
    FIELD(dictionaries);
    FIELD(keyboards);
}

// Both bounds belong to the locked range: with 5 and 10, levels 5 and 10 are locked and 11 is
// free. If the first bound is above the last, no level is locked.
bool WordleLockCampaign::IsWordleLocked() const {
    return _player.Level() >= _lockedFromLevel && _player.Level() <= LockedToLevel;
}

// Without the asset the text is empty, and CheckWordleAttemptIsValidWord then accepts no letters
// but the puzzle's own word.
std::u16string WordleDictionary::GetWords() const {
    const auto words = engine::Assets::current().find<engine::TextAsset>(file);
    return words ? engine::toUtf16(words->text()) : std::u16string();
}

WordleFeature::WordleFeature(FeatureContext& context)
    : AbstractFeature(context, ProductFeatureAttribute("WordleFeature"), 1) {}

engine::Task<void> WordleFeature::InitializeAsync(std::shared_ptr<const WordleConfig> config,
                                                  engine::CancelToken) {
    _wordlesByDate.clear();
    _unclaimedRewards.clear();
    // A missing configuration and an empty puzzle list give the same warning, but just the missing
    // one ends the method; with an empty list the locks are still read.
    if (!config || config->c.empty())
        Logging::Warning(Logger(), "[" + Tag() + "] config.items is Null or Empty");
    if (!config) return engine::doneTask();
    for (const WordleDto& record : config->c) {
        auto item = std::make_shared<WordleItem>(record, Player(), *this);
        // The key is the date without the time, so puzzles that start on the same day share one
        // list in the order of the configuration.
        _wordlesByDate[item->StartTime().date()].push_back(std::move(item));
    }
    std::set<int> known;
    for (const WordleLockDto& record : config->lc) {
        // The first lock with an id wins, and later ones with the same id are skipped.
        if (known.insert(record.id).second)
            _lockCampaigns.push_back(std::make_unique<WordleLockCampaign>(record, Player(), *this));
    }
    return engine::doneTask();
}

// What is to be played ----------------------------------------------------------------------------------------------

WordleItemPtr WordleFeature::TryGetCurrentItem() const {
    // Yesterday is included because a puzzle that began then may run past midnight. The map is
    // ordered by date, so the first match is from the earliest suitable day.
    const DateTime yesterday = engine::utcNow().date().addDays(-1);
    for (auto day = _wordlesByDate.lower_bound(yesterday); day != _wordlesByDate.end(); ++day) {
        for (const WordleItemPtr& item : day->second) {
            // A guessed or lost puzzle has left InitialState and is passed over, which lets the
            // next one become current. The test is for "not ended" rather than "active", so
            // callers that need a running puzzle must check IsActive themselves.
            if (item->PlayState() == WordlePlayState::InitialState && !item->IsEnded() &&
                IsValidSegmentAnd(item->Segments()))
                return item;
        }
    }
    return nullptr;
}

const std::vector<WordleItemPtr>& WordleFeature::GetWordlesByDate(DateTime date) const {
    // One shared empty list lets the method return a reference for a day without puzzles too. A
    // reference to a real day's list holds until InitializeAsync clears the map.
    static const std::vector<WordleItemPtr> none;
    const auto day = _wordlesByDate.find(date.date());
    return day == _wordlesByDate.end() ? none : day->second;
}

WordleItemPtr WordleFeature::TryGetWordleItemById(int id) const {
    WordleItemPtr found;
    // The walk doesn't stop at a match, so if two puzzles share an id, the later one in date order
    // is returned.
    ForEachItem([&](const WordleItemPtr& item) {
        if (item->Id() == id) found = item;
    });
    return found;
}

bool WordleFeature::IsValidSegmentAnd(std::span<const std::int32_t> segments) const {
    // A puzzle without segments is for everybody; otherwise the player has to be in all of them.
    return segments.empty() || Context().SegmentQueryable.Query()->ContainsAll(segments);
}

void WordleFeature::OnUpdate() {
    const WordleItemPtr current = TryGetCurrentItem();
    // Zero stands for "no current puzzle" on both sides, as in OnChanged. Another id means that
    // the remembered puzzle has given way without a change having been raised; the same id with
    // another start flag means that a waiting puzzle has just begun.
    if ((current ? current->Id() : 0) != _currentActiveWordleId) {
        WordleChangedByTimeout();
    } else if (current && current->IsStarted() != _isCurrentStarted) {
        RaiseChanged();
    }
}

void WordleFeature::OnChanged() {
    const WordleItemPtr current = TryGetCurrentItem();
    // The new values are stored before the base class goes on, so OnUpdate no longer sees a
    // difference that has already been announced.
    _currentActiveWordleId = current ? current->Id() : 0;
    _isCurrentStarted = current && current->IsStarted();
    AbstractFeature::OnChanged();
}

void WordleFeature::WordleChangedByTimeout() {
    // This is still the puzzle that was current before, since OnChanged stores the new one later,
    // in the course of the change raised at the end.
    const int id = _currentActiveWordleId;
    Logging::Log(Logger(), LogLevel::Information, {}, "[{0}] wordle ID {1} timed-out!", Tag(), id);
    const WordleItemPtr item = TryGetWordleItemById(id);
    // A puzzle that CompleteWordleLevel has reported isn't above the last reported id and isn't
    // sent again. A start time of DateTime::min() means that it wasn't played, which makes
    // SendWordleEnded break the streak instead of sending events.
    if (item && id > _lastReportedWordleId)
        SendWordleEnded(*item, item->IsGuessed(), item->PlayStartTime() != DateTime::min(), {}, false);
    RaiseChanged();
}

const WordleLockCampaign* WordleFeature::TryGetActiveLockCampaign() {
    // Once a lock has been found it is returned as it is, without asking its time filter or
    // segments again. Until the feature is initialized and enabled the answer is null, and the
    // search is repeated on the next call.
    if (_activeLockCampaign || !IsInitializedAndEnabled()) return _activeLockCampaign;
    std::vector<WordleLockCampaign*> locks;
    for (const auto& lock : _lockCampaigns) locks.push_back(lock.get());
    const auto query = Context().SegmentQueryable.Query();
    // The first suitable lock in the order of the configuration is taken. An empty segment list
    // suits every player; otherwise the lock's own gate decides how its segments are combined.
    const auto found = std::ranges::find_if(locks, [&](const WordleLockCampaign* lock) {
        return lock->Filter(engine::utcNow()) &&
               (lock->Segments().empty() || query->Contains(lock->Segments(), lock->SegmentsGate()));
    });
    if (found != locks.end()) _activeLockCampaign = *found;
    return _activeLockCampaign;
}

bool WordleFeature::IsLocked() {
    const WordleLockCampaign* lock = TryGetActiveLockCampaign();
    // The level is compared on each call, so a player who climbs out of the range is let in
    // although the lock itself stays active.
    return lock && lock->IsWordleLocked();
}

bool WordleFeature::IsOfferAvailable() {
    if ((_activeLockCampaign && _activeLockCampaign->IsWordleLocked()) || !IsInitializedAndEnabled())
        return false;
    // While the feature is paused, it is offered just to players who own at least one of these two
    // items.
    if (IsPaused() && !Inventory().Contains(SkuId::NoAds) && !Inventory().Contains(SkuId::NoInterstitials))
        return false;
    // A waiting prize is reason enough for the offer, even when no puzzle can be played.
    if (!IsRewardClaimed()) return true;
    const WordleItemPtr current = TryGetCurrentItem();
    // The current puzzle may lie in the future, hence the further check that it is running.
    return current && current->IsActive();
}

bool WordleFeature::IsTodayGuessed() const {
    const auto& words = GetWordlesByDate(engine::utcNow());
    // The check for an empty list is needed because all_of is true for no elements, and a day
    // without puzzles would count as guessed.
    return !words.empty() && std::ranges::all_of(words, &WordleItem::IsGuessed);
}

// One lost puzzle is enough here, whereas IsTodayGuessed asks for all of them. While the popup is
// open, a lost puzzle that can still be continued with another try doesn't count yet; it does as
// soon as the popup has closed.
bool WordleFeature::IsTodayLost() const {
    const auto* popups = AM::Find<Marrowtap::IPopupManager>();
    const bool isShown = popups && popups->HasActivePopup(PopupID::wordle_popup);
    return std::ranges::any_of(GetWordlesByDate(engine::utcNow()), [&](const WordleItemPtr& word) {
        return word->IsLost() && !(isShown && word->CanUseOnceMore());
    });
}

// Plays -------------------------------------------------------------------------------------------------------------

void WordleFeature::CompleteWordleLevel(WordleItem& item, bool isWin, const Tracking::FunnelPtr& funnel,
                                        bool cheatComplete, bool startedFromCalendar) {
    // Only a real win brings a prize, and a bundle that is empty after filtering isn't queued. The
    // prize is stored now and paid by TryGiveReward, so it survives if the player leaves before
    // taking it.
    if (isWin && !cheatComplete) {
        if (const SkuBundle prize = item.Reward.Filtered(); !prize.IsEmpty()) {
            WordleUnclaimedReward reward;
            reward.b = prize;
            // Winning after the puzzle's end marks the prize as one from a replay, and
            // TryGiveReward pays it under another source name.
            reward.r = item.IsEnded();
            _unclaimedRewards.push_back(std::move(reward));
            Logging::Log(Logger(), LogLevel::Information, {},
                         "[{0}] store unclaimed reward. rewards to claim: {1}", Tag(),
                         static_cast<int>(_unclaimedRewards.size()));
        }
    }
    // The result has to be set before the messages and counts below, which read it from the item:
    // this puzzle must already be among the guessed ones.
    item.SetWordleFinished(isWin);
    // A cheat changes the item and is saved, but leaves no prize, message, deed or report.
    if (!cheatComplete) {
        // This is a copy, so the list in the message doesn't depend on the map while listeners
        // run.
        const std::vector<WordleItemPtr> daily = GetWordlesByDate(item.StartTime());
        Messaging::Messenger::Send(
            WordleLevelCompletedMessage(daily, TryGetWordleItemById(item.Id()), funnel));
        const auto guessed = std::ranges::count_if(daily, [](const auto& word) { return word->IsGuessed(); });
        // With one guessed puzzle on that day nothing is sent; from two on the deed goes out.
        if (guessed > 1)
            Messaging::Messenger::Send(PlayerDeedMessage(PlayerDeed::WordGuessDayCompleted, funnel));
        SendWordleEnded(item, isWin, true, funnel, startedFromCalendar);
    }
    // First the own state: listeners save the player's record.
    SaveFeatureState();
    WordlePlayed.raise(item);
    RaiseChanged();
}

std::optional<SkuBundle> WordleFeature::TryGiveReward(const Tracking::FunnelPtr& funnel) {
    // Prizes are taken from the back, the same one that NextReward shows. At most one is paid in a
    // call; the loop goes on just to get past entries that turn out to be empty.
    while (!_unclaimedRewards.empty()) {
        // A copy is needed because the entry is removed before its bundle is returned.
        const WordleUnclaimedReward reward = _unclaimedRewards.back();
        const Payout payout =
            Pay(Inventory(), reward.b, {reward.r ? "replay_wordle_reward" : Tag(), Tag(), funnel});
        // The prize stays in the queue and can be tried again.
        if (payout == Payout::Failed) return {};
        // The entry goes only after the payment has gone through, and the record is saved before
        // anybody hears of the change. A save left for later could bring a paid prize back.
        _unclaimedRewards.pop_back();
        SaveFeatureState();
        if (payout == Payout::Paid) {
            RaiseChanged();
            return reward.b.Filtered();
        }
        // It would wait for ever.
        Logging::Error(Logger(), "[" + Tag() + "] trying to give empty reward!");
    }
    RaiseChanged();
    return {};
}

void WordleFeature::SetPlayed(WordleItem& item) {
    // Called again for the same puzzle, the method neither raises the streak nor saves.
    if (item.Id() == _lastPlayedWordleId) return;
    // Replaying an ended puzzle leaves the streak and the last played id alone, though the item is
    // still saved.
    if (item.IsActive()) {
        constexpr double longestBreak = 60;
        const WordleItemPtr last = TryGetWordleItemById(_lastPlayedWordleId);
        // The streak grows for a first play, or if this puzzle starts less than 60 seconds after
        // the last played one ended. With a streak of 4 and a gap of 0 seconds it becomes 5; with
        // a day between them it stays 4. Overlapping puzzles have a negative gap and count too.
        if (_lastPlayedWordleId == 0 ||
            (last && (item.StartTime() - last->EndTime()).totalSeconds() < longestBreak))
            ++_currentPlayStreak;
        _lastPlayedWordleId = item.Id();
    }
    SaveWordleItemChanges(item);
}

void WordleFeature::SaveWordleItemChanges(const WordleItem& item) {
    const auto& items = GetWordlesByDate(item.StartTime());
    // An item that somebody still holds but the feature no longer lists under its start date is
    // not worth a save, as GetFeatureState wouldn't visit it.
    if (std::ranges::none_of(items, [&](const WordleItemPtr& each) { return each->Id() == item.Id(); }))
        return;
    SaveFeatureState();
    RaiseChanged();
}

// Analytics ---------------------------------------------------------------------------------------------------------

void WordleFeature::SendWordleEnded(const WordleItem& item, bool isWin, bool played,
                                    Tracking::FunnelPtr funnel, bool fromCalendar) {
    // Ids are taken to rise with time. If 12 was reported last, a replay of 10 changes nothing
    // here, while a missed 13 sets the streak to 0 and becomes the last reported. With the last
    // played id at 0, the next play starts the streak at 1.
    if (item.Id() > _lastReportedWordleId) {
        if (!played) _currentPlayStreak = _lastPlayedWordleId = 0;
        _lastReportedWordleId = item.Id();
    }
    if (!played) return;
    auto* analytics = Context().ServiceProvider.Find<Analytics::IAnalyticsProvider>();
    // Both events carry the same id, so that their halves can be joined again.
    const std::string id = engine::newId32();
    // A puzzle that timed out comes without a funnel.
    if (!funnel) funnel = std::make_shared<Tracking::Funnel>();
    auto how = GetEventBuilder(analytics, "wordle_played_a");
    AddGameFunnel(how, &Context().AppInfo)
        .AddFunnel(funnel)
        .AddParameter("event_ID", id)
        .AddParameter("wordle_started", item.PlayStartTime())
        .AddParameter("wordle_ended", engine::utcNow())
        .AddParameter("did_win", isWin);
    // The attempt index counts from zero. With 6 attempts, a last row of 4 gives 5 < 6 and so
    // "quit", while 5 gives 6 and so "moves over".
    if (!isWin)
        how.AddParameter("fail_reason",
                         item.LastValidatedAttempt() + 1 < item.Attempts ? "quit" : "moves over");
    // No submitted row is -1 in the item and is sent as 0. The two colour counts come from the
    // last row, submitted or not.
    how.AddParameter("final_step", std::max(item.LastValidatedAttempt(), 0))
        .AddParameter("final_step_yellow", item.GetLastAttemptStates(WordleCharState::ExistNotInThisPlace))
        .AddParameter("final_step_green", item.GetLastAttemptStates(WordleCharState::ExistInThisPlace))
        .Send();

    // The formula turns a dayOfWeek of 1 into 0 days back, 3 into 2 and 0 into 6, so a Sunday
    // still belongs to the week that began six days before.
    const DateTime day = item.StartTime().date(), monday = day.addDays(-((day.dayOfWeek() + 6) % 7));
    const DateTime month(day.year(), day.month(), 1);
    GetEventBuilder(analytics, "wordle_played_b")
        .AddParameter("event_ID", id)
        .AddParameter("streak", _currentPlayStreak)
        .AddParameter("wordle_original_date", item.StartTime())
        .AddParameter("wordle_replay_cnt", item.CompleteTriesCount())
        .AddParameter("is_calendar_source", fromCalendar)
        .AddParameter("wordle_cost", item.WordleCost().empty() ? "free" : item.WordleCost())
        .AddParameter("week_score", CountGuessed(monday, monday.addDays(7)))
        .AddParameter("month_score", CountGuessed(month, month.addMonths(1)))
        .AddParameter("hammers_used", item.UsedHammersCount())
        .Send();
}

// Up to the first day without puzzles.
int WordleFeature::CountGuessed(DateTime from, DateTime to) const {
    int count = 0;
    // The end is exclusive, which is why the callers pass the first day of the next week or month.
    for (DateTime day = from; day < to; day = day.addDays(1)) {
        const auto& items = GetWordlesByDate(day);
        // If Wednesday has no puzzle, a week counts Monday and Tuesday and leaves out Thursday,
        // whatever was guessed then.
        if (items.empty()) break;
        count += static_cast<int>(
            std::ranges::count_if(items, [](const auto& item) { return item->IsGuessed(); }));
    }
    return count;
}

Tracking::FunnelPtr WordleFeature::SendIconClicked(bool isInfoButton) {
    const auto funnel =
        AppTools::CreateIconClicked(Context().AppInfo.GameModeId(), isInfoButton ? "wordle_info" : "wordle");
    auto event =
        GetEventBuilder(Context().ServiceProvider.Find<Analytics::IAnalyticsProvider>(), "icon_clicked");
    AddGameFunnel(event, &Context().AppInfo).AddFunnel(funnel).Send();
    // The caller gets the funnel the event was sent with, so what follows from the click can be
    // reported under it.
    return funnel;
}

// Languages ---------------------------------------------------------------------------------------------------------

const WordleLocalizationAssetsSo* WordleFeature::Languages() const {
    // The result may be null, which both users below check for.
    return engine::findDataAsset<WordleLocalizationAssetsSo>("wordguess/languages");
}

void WordleFeature::UpdateCurrentKeyboard(const std::string& languageCode) {
    // Cleared first, so an unknown language leaves no keyboard rather than that of the language
    // before. The pointer leads into the asset's own list and owns nothing.
    _currentKeyboard = nullptr;
    if (const auto* languages = Languages()) {
        const auto found =
            std::ranges::find(languages->keyboards, languageCode, &WordleKeyboardData::language);
        if (found != languages->keyboards.end()) _currentKeyboard = &*found;
    }
    if (!_currentKeyboard)
        Logging::Warning(Logger(), "[" + Tag() + "] No Keyboard found for language " + languageCode);
}

void WordleFeature::UpdateCurrentDictionary(std::size_t wordLength, const std::string& languageCode) {
    // The old words go first, so that without a match the list is empty and not in the wrong
    // language or length.
    _currentValidationWords.clear();
    const auto* languages = Languages();
    if (!languages) return;
    for (const WordleDictionary& dictionary : languages->dictionaries) {
        // Language and length must both match, and the first dictionary that fits is used.
        if (dictionary.language != languageCode || dictionary.wordsLenght != static_cast<int>(wordLength))
            continue;
        _currentValidationWords = dictionary.GetWords();
        return;
    }
}

bool WordleFeature::CheckWordleAttemptIsValidWord(const WordleAttemptData& attempt,
                                                  const std::u16string& targetWord) const {
    // The flag is read, not worked out here, so the caller has to set it first, as
    // WordleItem::UpdateAttempt does.
    if (!attempt.IsWordComplete) return false;
    const std::u16string word = attempt.GetWord();
    // The puzzle's own word counts even if the dictionary is missing or doesn't contain it;
    // otherwise the right answer could be taken for no word.
    return word == targetWord || _currentValidationWords.find(word) != std::u16string::npos;
}

// Saving ------------------------------------------------------------------------------------------------------------

std::optional<WordleFeatureState> WordleFeature::GetFeatureState() {
    constexpr std::size_t mostEndedPlays = 8;
    WordleFeatureState state;
    // Merely passed through: FetchAsync reads this value and nothing changes it in between.
    state.lva = _earlierLastAttempt;
    state.rs = _unclaimedRewards;
    state.ps = _currentPlayStreak;
    state.low = _lastPlayedWordleId;
    state.lsw = _lastReportedWordleId;
    // The list is created even if it stays empty, because its presence makes FetchAsync call
    // RestorePlays.
    std::vector<WordleItemState>& plays = state.ws.emplace();
    std::vector<WordleItemState> active;
    ForEachItem([&](const WordleItemPtr& item) {
        if (item->IsGuessed()) state.gwids.push_back(item->Id());
        if (item->CompleteTriesCount() > 0) {
            WordleRetryState tries;
            tries.id = item->Id();
            tries.c = item->CompleteTriesCount();
            state.wrs.push_back(tries);
        }
        // Nothing comes back for a puzzle that is neither active nor being played, which keeps the
        // record small.
        std::optional<WordleItemState> play = item->GetState();
        if (!play) return;
        if (item->IsActive()) {
            // Active puzzles are set aside and appended after the walk, so the limit of 8 can't
            // push them out.
            active.push_back(std::move(*play));
        } else if (plays.size() < mostEndedPlays) {
            plays.push_back(std::move(*play));
        } else {
            // The one that has come further stays.
            const auto shorter = std::ranges::find_if(
                plays, [&](const WordleItemState& each) { return each.lva < play->lva; });
            if (shorter != plays.end()) *shorter = std::move(*play);
        }
    });
    std::ranges::move(active, std::back_inserter(plays));
    if (_unnamed.ws) plays.insert(plays.end(), _unnamed.ws->begin(), _unnamed.ws->end());
    state.wrs.insert(state.wrs.end(), _unnamed.wrs.begin(), _unnamed.wrs.end());
    // The latest of some months are enough.
    constexpr std::size_t mostGuessed = 300;
    state.gwids.insert(state.gwids.end(), _unnamed.gwids.begin(), _unnamed.gwids.end());
    // Sorting puts the lowest ids in front, where the surplus is cut off: of 310 ids the lowest 10
    // go.
    std::ranges::sort(state.gwids);
    if (state.gwids.size() > mostGuessed)
        state.gwids.erase(state.gwids.begin(), state.gwids.end() - mostGuessed);
    return state;
}

engine::Task<void> WordleFeature::FetchAsync(std::optional<WordleFeatureState> state, engine::CancelToken) {
    // Everything is reset before the state is looked at, so a player without a record starts
    // afresh and nothing of an earlier fetch remains.
    _unclaimedRewards.clear();
    _unnamed = {};
    _currentPlayStreak = _lastPlayedWordleId = _lastReportedWordleId = _earlierLastAttempt = 0;
    ForEachItem([](const WordleItemPtr& item) {
        item->ClearState();
        // ClearState keeps the number of tries, so it is reset separately.
        item->SetCompleteRetryCount(0);
    });
    if (state) {
        _unclaimedRewards = state->rs;
        _currentPlayStreak = state->ps;
        _lastPlayedWordleId = state->low;
        _lastReportedWordleId = state->lsw;
        _earlierLastAttempt = state->lva;
        // Records of the earlier form have no such list, and for them ConvertEarlierForm does the
        // work.
        if (state->ws) RestorePlays(*state);
        // This comes after RestorePlays because the current puzzle depends on the restored
        // results. If 41 is current, 40 is taken as last played, so the next play is judged by its
        // gap to 40 and isn't treated as the first ever.
        if (_lastPlayedWordleId == 0) {
            if (const WordleItemPtr current = TryGetCurrentItem()) _lastPlayedWordleId = current->Id() - 1;
        }
        ConvertEarlierForm(*state);
    }
    RaiseChanged();
    return engine::doneTask();
}

void WordleFeature::RestorePlays(const WordleFeatureState& state) {
    std::map<int, const WordleItemState*> plays;
    // The pointers lead into the given state and hold just for this call. If an id occurs twice,
    // the later entry wins.
    for (const WordleItemState& play : *state.ws) plays[play.id] = &play;
    std::map<int, int> tries;
    for (const WordleRetryState& each : state.wrs) tries[each.id] = each.c;
    const std::set<int> guessed(state.gwids.begin(), state.gwids.end());
    std::set<int> known;
    ForEachItem([&](const WordleItemPtr& item) {
        const int id = item->Id();
        // A duplicate is logged, but it still gets the same saved play as the first.
        if (!known.insert(id).second) Logging::Log(Logger(), LogLevel::Error, {}, "Wordle {0} duplicate", id);
        if (const auto play = plays.find(id); play != plays.end()) {
            WordleItemState restored = *play->second;
            // Rows saved without a language are taken as English. Otherwise the item would score
            // them against the word of the player's present language.
            if (restored.lc.empty() && !restored.lwatt.empty()) restored.lc = "en";
            item->RestoreState(restored);
        }
        if (const auto count = tries.find(id); count != tries.end())
            item->SetCompleteRetryCount(count->second);
        // RestoreState sets the result from the play, so the list of guessed puzzles has to come
        // after it to have the last word.
        if (guessed.contains(id)) item->SetWordleFinished(true);
    });
    constexpr std::size_t most = 8;
    // What belongs to puzzles not in the present configuration is kept and saved again, so it
    // returns when they do. Plays and tries are limited to the first 8 each; guessed ids are cut
    // later, in GetFeatureState.
    const auto isUnnamed = [&](int id) { return !known.contains(id); };
    std::ranges::copy_if(state.gwids, std::back_inserter(_unnamed.gwids), isUnnamed);
    for (const WordleRetryState& each : state.wrs) {
        if (isUnnamed(each.id) && _unnamed.wrs.size() < most) _unnamed.wrs.push_back(each);
    }
    _unnamed.ws.emplace();
    for (const WordleItemState& play : *state.ws) {
        if (isUnnamed(play.id) && _unnamed.ws->size() < most) _unnamed.ws->push_back(play);
    }
}

void WordleFeature::ConvertEarlierForm(const WordleFeatureState& state) {
    // The earlier form stored just the ids of puzzles with an open prize, so the prize comes from
    // the configuration. Ids that are no longer known are dropped.
    for (const int id : state.ncrw) {
        const WordleItemPtr item = TryGetWordleItemById(id);
        if (!item) continue;
        WordleUnclaimedReward reward;
        reward.b = item->Reward;
        _unclaimedRewards.push_back(std::move(reward));
    }
    if (state.lwid <= 0) return;
    if (const WordleItemPtr item = TryGetWordleItemById(state.lwid)) {
        WordleItemState play;
        play.id = state.lwid;
        play.lc = state.lwatt.empty() ? "" : "en";
        play.wst = state.wst;
        play.lit = state.lit;
        play.lva = state.lva;
        play.lwatt = state.lwatt;
        play.lkr = state.lkr;
        play.lhu = state.lhu;
        // Here the earlier form holds a number to compare with the puzzle's id, while the play
        // needs a flag: 7 and 7 give false, 7 and 0 give true, which RestoreState takes as the
        // extra attempt being used.
        play.nom = state.lwid != state.nom;
        // An open prize means that the puzzle was won, and 1 is read as guessed by RestoreState.
        play.s = std::ranges::find(state.ncrw, state.lwid) != state.ncrw.end() ? 1 : 0;
        item->RestoreState(play);
    }
    // The new record leaves lwid and ncrw at their defaults, so the next fetch has nothing to
    // convert.
    SaveFeatureState();
}

}  // namespace Kestrova::Tillwick
