#pragma once

#include <map>
#include <optional>
#include <set>

#include "features/api/product_feature.h"
#include "store/api/purchasing_api.h"
#include "wordguess/calendar/wordle_calendar.h"
#include "wordguess/puzzle/wordle_feature.h"

namespace Kestrova::Tillwick {

struct WordleCalendarOwedReward {
    ENGINE_RECORD(WordleCalendarOwedReward)
    bool m = false;  // for a month; otherwise for a week
    int id = 0;
    SkuBundle r;
};
struct WordleCalendarFeatureState {
    ENGINE_RECORD(WordleCalendarFeatureState)
    std::vector<int> m, w;                     // months and weeks whose reward was paid
    std::vector<int> b;                        // puzzles that may be played again
    int lp = 0;                                // the page to open next time
    bool ip = false;                           // the first visit is over
    std::vector<int> sc;                       // months that were begun
    std::vector<WordleCalendarOwedReward> ow;  // earned and not taken
};

// Past words by days, weeks and months. Missed ones may be played again for a purchase or a video; full weeks and months
// pay.
class WordleCalendarFeature final : public AbstractFeature<WordleCalendarConfig, WordleCalendarFeatureState>,
                                    public IPurchaseConsumer {
public:
    WordleCalendarFeature(FeatureContext& context, WordleFeature& wordleFeature);
    ~WordleCalendarFeature() override;

    bool IsInitializedAndEnabled() const override {
        return AbstractFeature::IsInitializedAndEnabled() && _configSetupValid;
    }
    int LastOpenPageId() const { return _lastOpenPageId; }
    bool IsTutorialComplete() const { return _isTutorialComplete; }
    // Of the word that was guessed last, until its star has been shown.
    engine::DateTime JustCompleteWordleDate() const { return _justCompleteWordleDate; }

    // None for months that are past and have no puzzles, and those more than a year ahead.
    WordleCalendarMonthPtr GetMonthPage(engine::DateTime date) const;
    WordleCalendarMonthPtr GetMonthPage(int id) const;
    std::optional<SkuBundle> TryGiveReward(const Tracking::FunnelPtr& funnel,
                                           const WordleCalendarRewardedPeriod& period);

    std::string GetRetryPurchasePrice();
    engine::Task<PurchaseResultPtr> BuyRetry(const WordleItem& item, const Tracking::FunnelPtr& funnel);
    void ReceivedWordleRetryForRV(const WordleItem& item);
    bool HasPurchasedWordleTry(int id) const {
        return std::ranges::find(_boughtWordleRetries, id) != _boughtWordleRetries.end();
    }
    void UseWordleTry(int id);
    // Whether it can be played without asking for anything.
    bool IsPlayable(const WordleItem& item) const;
    using AbstractFeature::Consume;
    bool Consume(const PurchaseResultPtr& result) override;

    void SetLastOpenedPageId(int pageId);
    void SetTutorialComplete();
    void JustCompletedWordleAnimationShown() { _justCompleteWordleDate = engine::DateTime::min(); }
    Tracking::FunnelPtr SendIconClicked(bool info);
    void SendDateClicked(engine::DateTime date, const Tracking::FunnelPtr& funnel);

protected:
    engine::Task<void> InitializeAsync(std::shared_ptr<const WordleCalendarConfig> config,
                                       engine::CancelToken token) override;
    engine::Task<void> FetchAsync(std::optional<WordleCalendarFeatureState> state,
                                  engine::CancelToken token) override;
    std::optional<WordleCalendarFeatureState> GetFeatureState() override;

private:
    static engine::Task<void> Initialize(WordleCalendarFeature& self,
                                         std::shared_ptr<const WordleCalendarConfig> config);
    static engine::Task<void> Fetch(WordleCalendarFeature& self,
                                    std::optional<WordleCalendarFeatureState> state);
    void ChooseMonths(const std::vector<int>& startedIds);
    // Gives each month the week that has begun before it. What lacks its first days is left out.
    void JoinMonths();
    void FillDays();
    std::vector<WordleCalendarOwedReward> Untaken() const;
    // What was earned in months that aren't there any more.
    void HandOver(const std::vector<WordleCalendarOwedReward>& earned);
    void SelfCheckupSetup(const char* reason);
    void OnWordlePlayFinished(const WordleItem& item);
    const IPaymentPageOption* PpOption() const;
    WordleCalendarMonthPtr* FindActive(engine::DateTime month);

    std::vector<WordleCalendarMonthPtr> _activeMonthlyRewards;  // one for each month
    std::vector<WordleCalendarMonthPtr> _configMonthlyRewards;
    std::vector<int> _boughtWordleRetries;
    std::set<int> _paidMonths, _paidWeeks;  // also of months that aren't there now
    WordleFeature& _wordleFeature;
    IPurchasingApi& _store;
    int _lastOpenPageId = 0;
    bool _isTutorialComplete = false, _configSetupValid = true;
    engine::DateTime _justCompleteWordleDate;
    engine::Subscription _playedSubscription;
};

}  // namespace Kestrova::Tillwick
