#pragma once

#include <deque>
#include <functional>
#include <vector>

#include "engine/ui/canvas_group.h"
#include "engine/ui/slider.h"
#include "ui/api/popup.h"
#include "ui/api/popup_data.h"
#include "ui/api/tooltips.h"
#include "wordguess/calendar/wordle_calendar_feature.h"

namespace Kestrova::Tillwick {

// A day with a star for each of its words: golden when it was guessed, green when it can be played.
class WordleCalendarDayContainer final : public engine::Component {
    ENGINE_TYPE(WordleCalendarDayContainer, engine::Component)

public:
    struct Look {
        engine::DateTime Date;
        bool IsCurrentMonth = false, IsSelectedDay = false, LockedDay = false;
        bool StarUpdate = false;  // the last star is new
        int StarCount = 0;
        bool IsGreenStarOne = false, IsGreenStarTwo = false;
    };
    void DrawCalendarDay(const Look& look);
    void LockedButtonAnim();
    bool LockedState() const { return _look.LockedDay; }
    engine::DateTime Date() const { return _look.Date; }

    engine::Event<> Clicked;
    void created() override;

private:
    engine::Ref<engine::Button> _button;
    engine::Ref<engine::Image> _buttonImage, _starOne, _starTwo;
    engine::Ref<engine::Text> _dayText;
    engine::Ref<engine::Node> _lock, _selectedDayStroke;
    engine::AssetPtr<engine::Sprite> _currentMonthSprite, _passedMonthSprite, _goldStar, _greenStar;
    Look _look;
};

// A week and its gift.
class WordleCalendarRowContainer final : public engine::Component {
    ENGINE_TYPE(WordleCalendarRowContainer, engine::Component)

public:
    static constexpr int Paid = 8;
    // How many of its days are complete, or that its gift was paid.
    void AssignRowFullness(int completedDays);
    // The box shakes for a moment, and then calls.
    void ShakeGift(std::function<void()> shaken);
    void OpenGift();

    std::vector<engine::Ref<WordleCalendarDayContainer>> WordleCalendarDays;

private:
    engine::Ref<engine::Text> _fullness;
    engine::Ref<engine::Node> _closedBox, _openedBox, _checkMark;
};

// The page of a month.
class WordleCalendarPopupView final : public engine::Component {
    ENGINE_TYPE(WordleCalendarPopupView, engine::Component)

public:
    struct MonthData {
        int MonthID = 1, MaximumDays = 0, CompletedDays = 0, Year = 0;
        bool IsLastMonth = false, IsFirstMonth = false;
    };
    void UpdateMonthData(const MonthData& month);
    void SetPrize(const SkuBundle& prize);
    // Slides the old page out and calls for the new one while none is seen.
    void ChangePage(bool forward, std::function<void()> update);
    void AssignTutorialState(bool isTutorial, int row, int day);
    // Its word is still to come.
    void ShowLocked(WordleCalendarDayContainer& cell);

    engine::Event<> NextPage, PreviusPage, InfoClick;
    engine::Event<WordleCalendarDayContainer&, int, int> DayClick;
    std::vector<engine::Ref<WordleCalendarRowContainer>> WordleCalendarRows;

    void created() override;
    void Reset();

private:
    // The bright one stands for the first month, the last one, or any between them.
    void MoveDot(std::size_t place);

    engine::Ref<engine::Text> _monthTitle, _dayCount;
    engine::Ref<engine::Slider> _progress;
    engine::Ref<engine::CanvasGroup> _closedChest, _openedChest, _lockTooltip;
    engine::Ref<engine::Node> _tutorialHand, _lockTail;
    engine::Ref<engine::Image> _scrollDot;
    std::vector<engine::Ref<engine::Node>> _dots;
    engine::Ref<engine::Button> _nextMonth, _previousMonth, _info, _prizeButton;
    engine::Ref<engine::RectTransform> _page;
    engine::Ref<engine::CanvasGroup> _pageGroup;
    engine::Ref<Presentation::GenericPrizeTooltip> _prizeTooltip;
};

struct WordleCalendarPopupInData : Presentation::PopupData {};
struct WordleCalendarPopupOutData {
    WordleItemPtr WordleToPlay;
};

// The past words by months, and the way to play a missed one.
class WordleCalendarPopup final
    : public Marrowtap::GenericPopup<WordleCalendarPopupInData, WordleCalendarPopupOutData> {
    ENGINE_TYPE(WordleCalendarPopup, Marrowtap::APopup)

public:
    void PlaySelectedWordle(const WordleItemPtr& item);
    // The first one that waits, when none is open. A week's box opens before its window.
    void ShowNextRewardPopup();
    void InfoPopupClosed();

    void created() override;
    void OnHideButton() override;

protected:
    void OnShowing(const WordleCalendarPopupInData* data, engine::Completion<> completionAware) override;

private:
    void FindNeighbours();
    void GoToMonth(int months);
    void UpdateMonth();
    void UpdateRowsData();
    void UpdateDaysData(int row);
    void OnDayClick(WordleCalendarDayContainer& cell, int row, int day);
    void ShowInfo();
    using Gift = std::shared_ptr<WordleCalendarRewardedPeriod>;
    void OpenRewardPopup(const Gift& gift);
    void OnRewardPopupClosed(const Gift& gift);
    void ForgetRewards();
    // -1 for the month's gift.
    int RowOf(const Gift& gift) const;
    Tracking::FunnelPtr Funnel() const { return Data() ? Data()->Funnel : nullptr; }
    template <class TInData>
    void ShowOver(Marrowtap::PopupID id, TInData data, Marrowtap::PopupCallbacks callbacks = {});

    engine::Ref<WordleCalendarPopupView> _View;
    WordleCalendarFeature* _calendarFeature = nullptr;
    WordleCalendarMonthPtr _currentPage;
    bool _haveNextMonth = false, _havePreviosMonth = false;
    std::deque<Gift> _pendingRewards;
    Gift _openGift;
};

}  // namespace Kestrova::Tillwick
