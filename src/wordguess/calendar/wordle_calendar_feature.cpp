/*
 * Runs the calendar of past puzzles: picks one page for each month, fills its days, pays for full
 * weeks and months, and keeps the tries gained for missed puzzles. Initialize builds the pages
 * from the config; Fetch then reuses them to choose, join, check and fill the active months.
 * Plays, purchases and claims change the shared lists of tries and paid ids and ask for a save.
 * The saved state also lists the active months and the rewards earned but not taken, and the next
 * Fetch starts from it.
 */
#include "wordguess/calendar/wordle_calendar_feature.h"

#include <algorithm>

#include "core/api/analytics_event.h"
#include "engine/base/session.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "features/api/analytics_extensions.h"
#include "features/api/app_info.h"
#include "features/api/app_tools.h"
#include "features/api/feature_collection.h"
#include "player/api/late_rewards.h"
#include "player/api/payout.h"
#include "player/api/player2.h"
#include "store/api/payment_pages.h"

namespace Kestrova::Tillwick {

using engine::DateTime;
using Logging::LogLevel;

ENGINE_DESCRIBE(WordleCalendarOwedReward) {
    FIELD(m);
    FIELD(id);
    FIELD(r);
}
ENGINE_DESCRIBE(WordleCalendarFeatureState) {
    FIELD(m);
    FIELD(w);
    FIELD(b);
    FIELD(lp);
    FIELD(ip);
    FIELD(sc);
    FIELD(ow);
}

WordleCalendarFeature::WordleCalendarFeature(FeatureContext& context, WordleFeature& wordleFeature)
    : AbstractFeature(context, ProductFeatureAttribute("WordleCalendarFeature"), 1),
      _wordleFeature(wordleFeature),
      _store(context.ServiceProvider.Get<IPurchasingApi>()),
      _playedSubscription(wordleFeature.WordlePlayed.subscribe(
          [this](const WordleItem& item) { OnWordlePlayFinished(item); })) {}

WordleCalendarFeature::~WordleCalendarFeature() = default;

engine::Task<void> WordleCalendarFeature::InitializeAsync(std::shared_ptr<const WordleCalendarConfig> config,
                                                          engine::CancelToken) {
    return Initialize(*this, std::move(config));
}

engine::Task<void> WordleCalendarFeature::Initialize(WordleCalendarFeature& self,
                                                     std::shared_ptr<const WordleCalendarConfig> config) {
    self._store.SetConsumer(PaymentPageTypes::WordleCalendar, &self);
    co_await self._wordleFeature.WaitInitializedAsync();
    if (!config) throw FeatureInitializeException("There is no section.");
    for (const WordleCalendarMonthDto& record : config->items) {
        for (const WordleCalendarMonthPtr& known : self._configMonthlyRewards) {
            // Paid rewards and begun months are remembered by id alone, so two months with one id
            // would share one claim.
            if (known->Id == record.id)
                throw FeatureInitializeException("Two months have the id " + std::to_string(record.id) + ".");
        }
        self._configMonthlyRewards.push_back(std::make_shared<WordleCalendarMonthPage>(record));
    }
}

// The months --------------------------------------------------------------------------------------------------------

engine::Task<void> WordleCalendarFeature::FetchAsync(std::optional<WordleCalendarFeatureState> state,
                                                     engine::CancelToken) {
    return Fetch(*this, std::move(state));
}

engine::Task<void> WordleCalendarFeature::Fetch(WordleCalendarFeature& self,
                                                std::optional<WordleCalendarFeatureState> state) {
    // Its plays decide which days are complete.
    co_await self._wordleFeature.WaitInitializedAsync();
    const WordleCalendarFeatureState saved = state.value_or(WordleCalendarFeatureState());
    self._configSetupValid = true;
    self._boughtWordleRetries = saved.b;
    self._paidMonths = {saved.m.begin(), saved.m.end()};
    self._paidWeeks = {saved.w.begin(), saved.w.end()};
    self._lastOpenPageId = saved.lp;
    self._isTutorialComplete = saved.ip;
    self._justCompleteWordleDate = DateTime::min();

    // The order matters. JoinMonths works on the chosen pages, and FillDays needs the joined rows,
    // since it fills whole pages. The check runs after each step that can drop a page, so its
    // message names the step that lost the current month.
    self.ChooseMonths(saved.sc);
    self.JoinMonths();
    self.SelfCheckupSetup("required week rewards isn't set");
    self.FillDays();
    self.SelfCheckupSetup("doesn't have enough wordles for every day of current month");

    // The flags have to be set before the save below, because Untaken lists full periods that
    // aren't claimed; without them, paid rewards would be saved as owed again.
    for (const WordleCalendarMonthPtr& page : self._activeMonthlyRewards) {
        page->RewardClaimed = self._paidMonths.contains(page->Id);
        for (const auto& week : page->Weeks) week->RewardClaimed = self._paidWeeks.contains(week->Id);
    }
    self.HandOver(saved.ow);
    self.SaveFeatureState();
    self.RaiseChanged();
}

WordleCalendarMonthPtr* WordleCalendarFeature::FindActive(DateTime month) {
    const auto found =
        std::ranges::find(_activeMonthlyRewards, month, [](const auto& page) { return page->MonthDate; });
    return found == _activeMonthlyRewards.end() ? nullptr : &*found;
}

void WordleCalendarFeature::ChooseMonths(const std::vector<int>& startedIds) {
    const auto isStarted = [&](const WordleCalendarMonthPtr& page) {
        return std::ranges::find(startedIds, page->Id) != startedIds.end();
    };
    _activeMonthlyRewards.clear();
    // The config pages outlive a fetch. Their own rows begin on or after the month's first day, so
    // a front row that begins earlier is the neighbour's, and JoinMonths would add it a second
    // time.
    for (const WordleCalendarMonthPtr& page : _configMonthlyRewards) {
        // An earlier fetch has joined it.
        if (!page->Weeks.empty() && page->Weeks.front()->WeekStart < page->MonthDate)
            page->Weeks.erase(page->Weeks.begin());
    }
    // What the player has begun stays, whoever it is for now.
    for (const int id : startedIds) {
        const auto page =
            std::ranges::find(_configMonthlyRewards, id, [](const auto& each) { return each->Id; });
        if (page != _configMonthlyRewards.end() && !FindActive((*page)->MonthDate))
            _activeMonthlyRewards.push_back(*page);
    }
    const auto query = Context().SegmentQueryable.Query();
    const auto* segments = Context().ServiceProvider.Find<Segments::ISegmentCollection>();
    for (const WordleCalendarMonthPtr& page : _configMonthlyRewards) {
        if (!query->Contains(page->Segment)) continue;
        WordleCalendarMonthPtr* active = FindActive(page->MonthDate);
        if (!active) {
            _activeMonthlyRewards.push_back(page);
            continue;
        }
        const auto mine = segments ? segments->TryGetValue(page->Segment) : nullptr;
        const auto other = segments ? segments->TryGetValue((*active)->Segment) : nullptr;
        // Only a strictly higher priority can take the month: after a page with 5, another with 5
        // changes nothing and one with 7 may replace it. A page that is already active meets
        // itself here and stays. If either segment is unknown, the earlier page stays.
        if (!mine || !other || mine->Priority() <= other->Priority()) continue;
        if (isStarted(*active)) {
            Logging::Log(
                Logger(), LogLevel::Warning, {},
                "[{0}] Ignore higher priority campaign with id {1} because already have started campaign "
                "({2}) for this month",
                Tag(), page->Id, (*active)->Id);
        } else {
            *active = page;
        }
    }
}

void WordleCalendarFeature::JoinMonths() {
    // Dropped only after the loop, because a month that lacks its first days can still lend its
    // last row to the next one. If May begins on a Wednesday and no April page is active, May
    // goes, but June has its row from May and stays.
    std::set<DateTime> incomplete;
    for (const WordleCalendarMonthPtr& page : _activeMonthlyRewards) {
        if (const WordleCalendarMonthPtr* before = FindActive(page->MonthDate.addMonths(-1))) {
            if ((*before)->Weeks.empty()) continue;
            const WordleCalendarWeekPtr last = (*before)->Weeks.back();
            if (last->WeekEnd.month() == page->MonthDate.month())
                page->Weeks.insert(page->Weeks.begin(), last);
        } else if (page->Weeks.empty() || page->MonthDate < page->Weeks.front()->WeekStart ||
                   page->MonthDate > page->Weeks.front()->WeekEnd) {
            // Without a month before it, a page is whole only if its own first row holds the 1st,
            // which means that the month begins on a Monday.
            incomplete.insert(page->MonthDate);
        }
    }
    std::erase_if(_activeMonthlyRewards,
                  [&](const auto& page) { return incomplete.contains(page->MonthDate); });
}

void WordleCalendarFeature::FillDays() {
    const DateTime today = engine::utcNow().date();
    const auto query = Context().SegmentQueryable.Query();
    const auto* segments = Context().ServiceProvider.Find<Segments::ISegmentCollection>();
    constexpr std::size_t wordlesPerDay = 2;
    const auto fill = [&](const WordleCalendarMonthPage& page) {
        for (const WordleCalendarWeekPtr& week : page.Weeks) {
            for (WordleCalendarDay& day : week->Days) {
                std::vector<WordleItemPtr> candidates = _wordleFeature.GetWordlesByDate(day.DayDate);
                // A puzzle with segments stays only if the player is in all of them, has guessed
                // it or holds a try for it, so progress and purchases outlast a change of segment.
                std::erase_if(candidates, [&](const WordleItemPtr& item) {
                    return !item->Segments().empty() && !query->ContainsAll(item->Segments()) &&
                           !item->IsGuessed() && !HasPurchasedWordleTry(item->Id());
                });
                // A gap up to today drops the whole page; later days may still wait for puzzles.
                // If today is the 10th, a single puzzle on the 9th drops the page, while a single
                // one on the 11th is let through. A row shared by two months is tested for both,
                // so a gap in it drops both pages.
                if (candidates.size() < wordlesPerDay && day.DayDate <= today) return false;
                day.SetWordles(candidates, segments, _boughtWordleRetries);
            }
        }
        return true;
    };
    std::erase_if(_activeMonthlyRewards, [&](const auto& page) { return !fill(*page); });
}

void WordleCalendarFeature::SelfCheckupSetup(const char* reason) {
    const DateTime now = engine::utcNow();
    // GetMonthPage makes up no page for the current month, since its first day isn't after today,
    // so this finds an active one or none.
    if (GetMonthPage(DateTime(now.year(), now.month(), 1))) return;
    _configSetupValid = false;
    throw engine::Error(engine::ErrorKind::Format, std::string("Not valid feature setup. Reason: ") + reason);
}

WordleCalendarMonthPtr WordleCalendarFeature::GetMonthPage(DateTime date) const {
    for (const WordleCalendarMonthPtr& page : _activeMonthlyRewards) {
        if (page->MonthDate.month() == date.month() && page->MonthDate.year() == date.year()) return page;
    }
    constexpr double farthestDay = 365;
    const DateTime today = engine::utcNow().date();
    // Months begun or past must come from the active pages; only later ones, less than 365 days
    // ahead, are made up. Such a page is built anew at each call, with id 0 and no reward.
    if (date <= today || date >= today.addDays(farthestDay)) return nullptr;
    auto page = std::make_shared<WordleCalendarMonthPage>(date);
    const DateTime start = page->Weeks.front()->WeekStart;
    // A first row already under way must be the same object as in the month before, with its
    // puzzles. If today is Wednesday the 29th and the next month begins on Friday the 1st, its row
    // begins on Monday the 27th and comes from this month's page. The call goes one level deep, as
    // the month before has begun by then.
    if (start < today && start < date) {
        const WordleCalendarMonthPtr before = GetMonthPage(date.addMonths(-1));
        if (!before) return nullptr;
        if (!before->Weeks.empty() && before->Weeks.back()->WeekStart == start)
            page->Weeks.front() = before->Weeks.back();
    }
    return page;
}

WordleCalendarMonthPtr WordleCalendarFeature::GetMonthPage(int id) const {
    const auto found =
        std::ranges::find(_activeMonthlyRewards, id, [](const auto& page) { return page->Id; });
    return found == _activeMonthlyRewards.end() ? nullptr : *found;
}

// Rewards -----------------------------------------------------------------------------------------------------------

std::vector<WordleCalendarOwedReward> WordleCalendarFeature::Untaken() const {
    std::vector<WordleCalendarOwedReward> untaken;
    const auto add = [&](const WordleCalendarRewardedPeriod& period, bool isMonth) {
        if (period.Reward.IsEmpty() || period.RewardClaimed || !period.RewardAchieved()) return;
        WordleCalendarOwedReward& owed = untaken.emplace_back();
        owed.m = isMonth;
        owed.id = period.Id;
        // The reward is copied into the state, so HandOver can pay it when its page is no longer
        // active.
        owed.r = period.Reward;
    };
    for (const WordleCalendarMonthPtr& page : _activeMonthlyRewards) {
        add(*page, true);
        // A row shared by two pages is listed twice; the paid ids in HandOver keep it to one
        // payment.
        for (const WordleCalendarWeekPtr& week : page->Weeks) add(*week, false);
    }
    return untaken;
}

void WordleCalendarFeature::HandOver(const std::vector<WordleCalendarOwedReward>& earned) {
    for (const WordleCalendarOwedReward& owed : earned) {
        // A period that is still active is left for the player to take through TryGiveReward. This
        // is tested first, so that the insert below doesn't put its id among the paid ones.
        const bool isThere = std::ranges::any_of(_activeMonthlyRewards, [&](const auto& page) {
            const auto isIt = [&](const WordleCalendarWeekPtr& week) { return week->Id == owed.id; };
            return owed.m ? page->Id == owed.id : std::ranges::any_of(page->Weeks, isIt);
        });
        // Once, also when its month comes back because the clock was wrong.
        if (isThere || !(owed.m ? _paidMonths : _paidWeeks).insert(owed.id).second) continue;
        PayLate(Player(), {"wordle.game.title", "Guess the Word", owed.r}, {Tag(), Tag()});
    }
}

std::optional<SkuBundle> WordleCalendarFeature::TryGiveReward(const Tracking::FunnelPtr& funnel,
                                                              const WordleCalendarRewardedPeriod& period) {
    // Months and weeks have separate lists of paid ids, so the kind is needed as well as the id.
    // The period passed in only serves to find the feature's own object, whose state decides.
    const bool isMonth = dynamic_cast<const WordleCalendarMonthPage*>(&period) != nullptr;
    const auto give = [&](WordleCalendarRewardedPeriod& own) -> std::optional<SkuBundle> {
        if (own.RewardClaimed || !own.RewardAchieved()) return {};
        const char* reason = isMonth ? "wordle_calendar_monthly_reward" : "wordle_calendar_weekly_reward";
        // Nothing is marked until the payment has gone through, so a failed one can be tried
        // again. The marks come before the save, which reads them.
        if (Pay(Inventory(), own.Reward, {reason, Tag(), funnel}) != Payout::Paid) return {};
        own.RewardClaimed = true;
        (isMonth ? _paidMonths : _paidWeeks).insert(own.Id);
        SaveFeatureState();
        RaiseChanged();
        return own.Reward.Filtered();
    };
    for (const WordleCalendarMonthPtr& page : _activeMonthlyRewards) {
        if (isMonth) {
            if (page->Id == period.Id) return give(*page);
            continue;
        }
        for (const WordleCalendarWeekPtr& week : page->Weeks) {
            if (week->Id == period.Id) return give(*week);
        }
    }
    return {};
}

// Playing again -----------------------------------------------------------------------------------------------------

const IPaymentPageOption* WordleCalendarFeature::PpOption() const {
    auto* pages = Context().ServiceProvider.Find<IPaymentPages>();
    const auto options = pages ? pages->GetPaymentOptions(PaymentPageTypes::WordleCalendar)
                               : std::vector<const IPaymentPageOption*>();
    return options.empty() ? nullptr : options.front();
}

std::string WordleCalendarFeature::GetRetryPurchasePrice() {
    if (const IPaymentPageOption* option = PpOption()) return option->PriceString();
    Logging::Error(Logger(), "[" + Tag() + "] Payment Page Option is null, can't get price");
    return "$0.00";
}

// Not a coroutine, so a missing option or funnel is thrown at the call itself and not through the
// task. A try that is already there gives a task with a null result and no purchase.
engine::Task<PurchaseResultPtr> WordleCalendarFeature::BuyRetry(const WordleItem& item,
                                                                const Tracking::FunnelPtr& funnel) {
    if (HasPurchasedWordleTry(item.Id())) {
        Logging::Info(Logger(), "[" + Tag() + "] BuyRetry called for already purchased retry. Do nothig");
        return engine::taskOf(PurchaseResultPtr());
    }
    const IPaymentPageOption* option = PpOption();
    if (!option) throw engine::Error::argument("_ppOption", "There is nothing for sale.");
    if (!funnel) throw engine::Error::argument("funnel", "A purchase belongs to a flow.");
    // As a text it survives a restart.
    return _store.PurchaseAsync(*option, funnel, std::to_string(item.Id()));
}

// Completes what BuyRetry began: for puzzle 41 the payload is the text 41, and one try for 41 is
// added. A null result, a payload that isn't a string or a text that is no number gives false and
// changes nothing.
bool WordleCalendarFeature::Consume(const PurchaseResultPtr& result) {
    const auto* payload = result ? std::any_cast<std::string>(&result->PayloadObject()) : nullptr;
    const std::optional<int> id = payload ? engine::parseInt(*payload) : std::nullopt;
    if (!id) return false;
    _boughtWordleRetries.push_back(*id);
    SaveFeatureState();
    RaiseChanged();
    return true;
}

void WordleCalendarFeature::ReceivedWordleRetryForRV(const WordleItem& item) {
    _boughtWordleRetries.push_back(item.Id());
    SaveFeatureState();
}

void WordleCalendarFeature::UseWordleTry(int id) {
    // Takes away a single entry. An id may be in the list more than once, each being one more try.
    const auto found = std::ranges::find(_boughtWordleRetries, id);
    if (found == _boughtWordleRetries.end()) return;
    _boughtWordleRetries.erase(found);
    SaveFeatureState();
}

bool WordleCalendarFeature::IsPlayable(const WordleItem& item) const {
    return HasPurchasedWordleTry(item.Id()) || (item.IsActive() && !item.IsLost()) || item.HasExtraRowOpen();
}

void WordleCalendarFeature::OnWordlePlayFinished(const WordleItem& item) {
    if (item.IsGuessed()) {
        _justCompleteWordleDate = item.StartTime().date();
        // The guess may have completed a week or a month, and the save records such a reward as
        // owed, even if the calendar isn't opened again.
        SaveFeatureState();
        RaiseChanged();
    }
    UseWordleTry(item.Id());
}

// What its screens remember -----------------------------------------------------------------------------------------

void WordleCalendarFeature::SetLastOpenedPageId(int pageId) {
    _lastOpenPageId = pageId;
    SaveFeatureState();
}

void WordleCalendarFeature::SetTutorialComplete() {
    if (std::exchange(_isTutorialComplete, true)) return;
    SaveFeatureState();
}

std::optional<WordleCalendarFeatureState> WordleCalendarFeature::GetFeatureState() {
    WordleCalendarFeatureState state;
    state.m = {_paidMonths.begin(), _paidMonths.end()};
    state.w = {_paidWeeks.begin(), _paidWeeks.end()};
    state.b = _boughtWordleRetries;
    state.lp = _lastOpenPageId;
    state.ip = _isTutorialComplete;
    // Every active month is written as begun, whether or not it was played. ChooseMonths puts
    // these first at the next Fetch, so a month keeps its page even when another of higher
    // priority turns up.
    for (const WordleCalendarMonthPtr& page : _activeMonthlyRewards) state.sc.push_back(page->Id);
    state.ow = Untaken();
    return state;
}

Tracking::FunnelPtr WordleCalendarFeature::SendIconClicked(bool info) {
    // The funnel is made here and returned, so that the steps that follow, such as SendDateClicked
    // and BuyRetry, can carry the same one.
    const auto funnel = AppTools::CreateIconClicked(Context().AppInfo.GameModeId(),
                                                    info ? "wordle_calendar_info" : "wordle_calendar");
    auto event =
        GetEventBuilder(Context().ServiceProvider.Find<Analytics::IAnalyticsProvider>(), "icon_clicked");
    AddGameFunnel(event, &Context().AppInfo).AddFunnel(funnel).Send();
    return funnel;
}

void WordleCalendarFeature::SendDateClicked(DateTime date, const Tracking::FunnelPtr& funnel) {
    auto event =
        GetEventBuilder(Context().ServiceProvider.Find<Analytics::IAnalyticsProvider>(), "icon_clicked");
    AddGameFunnel(event, &Context().AppInfo)
        .AddFunnel(funnel)
        .AddParameter("source", "wordle_calendar_date")
        .AddParameter("calendar_date", date)
        .Send();
}

}  // namespace Kestrova::Tillwick
