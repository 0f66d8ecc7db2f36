/*
 * Draws the calendar page: its days, its weeks with their gift boxes, and the month's title,
 * progress and chest. Clicks travel upwards, from a day's button to the day and then to the page,
 * which adds the row and day numbers before raising its own event. Data travels downwards through
 * calls that redraw the parts, and the views decide nothing about progress or rewards. Turning a
 * page slides the old one out, lets the caller redraw it while it is faded, and slides it back in
 * from the other side.
 */
#include <algorithm>

#include "engine/assets/assets.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/tween/glide.h"
#include "ui/api/localized_text.h"
#include "wordguess/screens/wordle_calendar_popup.h"

namespace Kestrova::Tillwick {

namespace glide = engine::glide;

ENGINE_DESCRIBE(WordleCalendarDayContainer) {
    FIELD(_button);
    FIELD(_buttonImage);
    FIELD(_starOne);
    FIELD(_starTwo);
    FIELD(_dayText);
    FIELD(_lock);
    FIELD(_selectedDayStroke);
    FIELD(_currentMonthSprite);
    FIELD(_passedMonthSprite);
    FIELD(_goldStar);
    FIELD(_greenStar);
}
ENGINE_DESCRIBE(WordleCalendarRowContainer) {
    FIELD(WordleCalendarDays);
    FIELD(_fullness);
    FIELD(_closedBox);
    FIELD(_openedBox);
    FIELD(_checkMark);
}
ENGINE_DESCRIBE(WordleCalendarPopupView) {
    FIELD(WordleCalendarRows);
    FIELD(_monthTitle);
    FIELD(_dayCount);
    FIELD(_progress);
    FIELD(_closedChest);
    FIELD(_openedChest);
    FIELD(_lockTooltip);
    FIELD(_lockTail);
    FIELD(_scrollDot);
    FIELD(_dots);
    FIELD(_tutorialHand);
    FIELD(_nextMonth);
    FIELD(_previousMonth);
    FIELD(_info);
    FIELD(_prizeButton);
    FIELD(_page);
    FIELD(_pageGroup);
    FIELD(_prizeTooltip);
}

namespace {

// Months count from 1, so 3 reads names[2], March. Numbers outside the year are pulled to its
// ends, 0 to January and 13 to December, which keeps the index inside the table.
std::string MonthName(int month) {
    static constexpr std::pair<const char*, const char*> names[] = {
        {"wordle.calendar.jan", "January"},    {"wordle.calendar.feb", "February"},
        {"wordle.calendar.mar", "March"},      {"wordle.calendar.apr", "April"},
        {"wordle.calendar.may", "May"},        {"wordle.calendar.jun", "June"},
        {"wordle.calendar.jul", "July"},       {"wordle.calendar.aug", "August"},
        {"wordle.calendar.sept", "September"}, {"wordle.calendar.oct", "October"},
        {"wordle.calendar.nov", "November"},   {"wordle.calendar.dec", "December"}};
    const auto& [key, name] = names[std::clamp(month, 1, 12) - 1];
    return Localized(key, name);
}

}  // namespace

// A day -------------------------------------------------------------------------------------------------------------

void WordleCalendarDayContainer::created() {
    _button->onClick.subscribe(life(), [this] { Clicked.raise(); });
}

void WordleCalendarDayContainer::DrawCalendarDay(const Look& look) {
    _look = look;
    // The stored count is held between 0 and 2, as there are two stars. The code below reads
    // _look.StarCount and not look.StarCount, which may still be out of range.
    _look.StarCount = std::clamp(look.StarCount, 0, 2);
    _dayText->setText(std::to_string(look.Date.day()));
    // A locked day gets the passed month's sprite even when it belongs to the current month.
    _buttonImage->setSprite(look.IsCurrentMonth && !look.LockedDay ? _currentMonthSprite
                                                                   : _passedMonthSprite);
    _lock->setActive(look.LockedDay);
    _selectedDayStroke->setActive(look.IsSelectedDay);
    _starOne->setSprite(look.IsGreenStarOne ? _greenStar : _goldStar);
    _starTwo->setSprite(look.IsGreenStarTwo ? _greenStar : _goldStar);
    _starOne->node().setActive(!look.LockedDay && _look.StarCount > 0);
    _starTwo->node().setActive(!look.LockedDay && _look.StarCount > 1);
    // One alone stands in the middle.
    engine::Vec3 place = _starTwo->node().localPosition();
    // The first star mirrors the second: with the second at x = 12, the first stands at -12. The
    // second star's place is never changed here, so it can be read again on the next drawing.
    place.x = _look.StarCount > 1 ? -place.x : 0;
    _starOne->node().setLocalPosition(place);
    // Only a new star that can be seen is animated.
    if (!look.StarUpdate || look.LockedDay || _look.StarCount == 0) return;
    engine::Node& star = (_look.StarCount == 1 ? _starOne : _starTwo)->node();
    // Shrunk to nothing at once, so the star stays unseen through the half-second delay, then
    // grows and turns upright together.
    star.setLocalScale({0, 0, 1});
    star.setLocalEuler({0, 0, 180});
    glide::scale(star, 1, 0.6f).ease(engine::Ease::OutBack).delay(0.5f);
    glide::rotateLocal(star, {0, 0, 0}, 0.6f).delay(0.5f);
}

void WordleCalendarDayContainer::LockedButtonAnim() {
    // An earlier shake is ended first, so quick taps don't run two of them on the same lock.
    glide::killAll(*_lock, true);
    glide::punchRotation(*_lock, {0, 0, 20}, 0.5f, 6);
}

// A week ------------------------------------------------------------------------------------------------------------

void WordleCalendarRowContainer::AssignRowFullness(int completedDays) {
    const bool isPaid = completedDays >= Paid;
    _closedBox->setActive(!isPaid);
    _fullness->node().parent()->setActive(!isPaid);
    _openedBox->setActive(isPaid);
    _checkMark->setActive(isPaid);
    // A paid row would read "8/7", but the parent of this text is hidden then.
    _fullness->setText(std::to_string(completedDays) + "/7");
}

void WordleCalendarRowContainer::ShakeGift(std::function<void()> shaken) {
    // The callback is a step of the sequence after the shake, so it runs once the 0.8 seconds are
    // over.
    glide::sequence()
        .append(glide::punchRotation(*_closedBox, {0, 0, 14}, 0.8f, 8))
        .append(std::move(shaken));
}

void WordleCalendarRowContainer::OpenGift() {
    AssignRowFullness(Paid);
    // The box is opened without its check mark, which appears when AssignRowFullness is next
    // called for the paid row.
    _checkMark->setActive(false);
    glide::punchScale(*_openedBox, {0.3f, 0.3f, 0}, 0.4f, 3, 0.5f);
}

// The page ----------------------------------------------------------------------------------------------------------

void WordleCalendarPopupView::created() {
    _nextMonth->onClick.subscribe(life(), [this] { NextPage.raise(); });
    _previousMonth->onClick.subscribe(life(), [this] { PreviusPage.raise(); });
    _info->onClick.subscribe(life(), [this] { InfoClick.raise(); });
    _prizeButton->onClick.subscribe(life(), [this] { _prizeTooltip->ShowTooltip(true, true); });
    for (std::size_t row = 0; row < WordleCalendarRows.size(); ++row) {
        const auto& days = WordleCalendarRows[row]->WordleCalendarDays;
        for (std::size_t day = 0; day < days.size(); ++day) {
            WordleCalendarDayContainer& cell = *days[day];
            // The cell is captured by reference, so it must live as long as this subscription. The
            // numbers are positions in the lists, the same ones AssignTutorialState takes.
            cell.Clicked.subscribe(life(), [this, &cell, row, day] {
                DayClick.raise(cell, static_cast<int>(row), static_cast<int>(day));
            });
        }
    }
}

// Puts the page back at rest, as it may have been left in the middle of a slide. The slide is
// stopped before x is set to 0, or it would go on moving the page; y is kept.
void WordleCalendarPopupView::Reset() {
    _tutorialHand->setActive(false);
    _lockTooltip->node().setActive(false);
    glide::killAll(*_page, true);
    _page->setAnchoredPosition({0, _page->anchoredPosition().y});
    _pageGroup->setAlpha(1);
}

void WordleCalendarPopupView::UpdateMonthData(const MonthData& month) {
    SetLocalizedText(_monthTitle.get(), MonthName(month.MonthID) + " " + std::to_string(month.Year));
    // Extra days are cut off: 32 complete of 30 shows "30/30", a full bar and the opened chest.
    const int complete = std::clamp(month.CompletedDays, 0, month.MaximumDays);
    _dayCount->setText(std::to_string(complete) + "/" + std::to_string(month.MaximumDays));
    // The range is at least 1 wide, so a month with no days doesn't give the slider an empty one.
    // It is set before the bar starts gliding to its new value.
    _progress->setRange(0, static_cast<float>(std::max(month.MaximumDays, 1)));
    glide::value<float>(
        *this, [this] { return _progress->value(); }, [this](float value) { _progress->setValue(value); },
        static_cast<float>(complete), 0.33f);
    const bool isComplete = complete >= month.MaximumDays;
    glide::fade(*_closedChest, isComplete ? 0 : 1, 0.33f);
    glide::fade(*_openedChest, isComplete ? 1 : 0, 0.33f);
    _prizeButton->setInteractable(!isComplete);
    // The first month is tested before the last, so a lone month that is both puts the dot at
    // place 0 and hides both arrows.
    MoveDot(month.IsFirstMonth ? 0 : month.IsLastMonth ? 2 : 1);
    _nextMonth->node().setActive(!month.IsLastMonth);
    _previousMonth->node().setActive(!month.IsFirstMonth);
}

// The places are 0, 1 and 2, so _dots needs three entries. The dot and these nodes are compared by
// local position and must share the same parent space.
void WordleCalendarPopupView::MoveDot(std::size_t place) {
    const engine::Vec3 target = _dots[place]->localPosition();
    engine::Node& dot = _scrollDot->node();
    // Going between two middle months leaves the dot where it is, without a blink.
    if (dot.localPosition() == target) return;
    glide::killAll(*_scrollDot);
    // The dot jumps while it is faded out, so it isn't seen crossing the gap. The view is checked
    // first, as it may be gone when the fade ends.
    glide::fade(*_scrollDot, 0, 0.12f).onComplete([self = engine::Ref(this), target] {
        if (!self) return;
        self->_scrollDot->node().setLocalPosition(target);
        glide::fade(*self->_scrollDot, 1, 0.33f);
    });
}

// Call this after UpdateMonthData, which enables the button for an unfinished month. An empty
// prize only turns it off here, and a later month update would turn it on again.
void WordleCalendarPopupView::SetPrize(const SkuBundle& prize) {
    _prizeTooltip->SetSkuBundle(prize);
    if (prize.IsEmpty()) _prizeButton->setInteractable(false);
}

void WordleCalendarPopupView::ShowLocked(WordleCalendarDayContainer& cell) {
    constexpr float mostAside = 300;
    cell.LockedButtonAnim();
    // Fades left from an earlier tap are stopped, or the old delayed one would hide the tooltip
    // too soon.
    glide::killAll(*_lockTooltip);
    engine::Node& tooltip = _lockTooltip->node();
    tooltip.setPosition(cell.node().position());
    engine::Vec3 place = tooltip.localPosition();
    // Near an edge the box stops at 300 and the tail makes up the rest. A cell at x = 380 gives
    // aside = 80: the box stands at 300 and the tail at 80, still pointing to the cell. Within the
    // limits aside is 0.
    const float aside = place.x - std::clamp(place.x, -mostAside, mostAside);
    place.x -= aside;
    tooltip.setLocalPosition(place);
    _lockTail->setLocalPosition({aside, _lockTail->localPosition().y, 0});
    tooltip.setActive(true);
    _lockTooltip->setAlpha(0);
    glide::fade(*_lockTooltip, 1, 0.2f);
    // Starts after two seconds, well after the 0.2 second fade in has finished, so the two don't
    // pull against each other.
    glide::fade(*_lockTooltip, 0, 0.3f).delay(2);
}

void WordleCalendarPopupView::ChangePage(bool forward, std::function<void()> update) {
    constexpr float way = 260, half = 0.14f;
    // Going forward, the page leaves to -260 and the new one comes in from 260; going back, the
    // signs are swapped. With two halves of 0.14 seconds the whole turn takes 0.28.
    const float side = forward ? -way : way;
    glide::killAll(*_page, true);
    glide::killAll(*_pageGroup, true);
    glide::fade(*_pageGroup, 0, half);
    glide::moveAnchoredX(*_page, side, half)
        .onComplete([self = engine::Ref(this), side, update = std::move(update)] {
            if (!self) return;
            // The caller redraws between the two halves, before the page is moved to the other
            // side. It is called without a check, so update must not be empty, and it doesn't run
            // if the view has gone.
            update();
            self->_page->setAnchoredPosition({-side, self->_page->anchoredPosition().y});
            glide::moveAnchoredX(*self->_page, 0, half).ease(engine::Ease::OutQuad);
            glide::fade(*self->_pageGroup, 1, half);
        });
}

void WordleCalendarPopupView::AssignTutorialState(bool isTutorial, int row, int day) {
    _tutorialHand->setActive(isTutorial);
    // The row and day are not read when the tutorial is off. When it is on they must point to an
    // existing cell, as they are not checked.
    if (!isTutorial) return;
    const auto& cell =
        WordleCalendarRows[static_cast<std::size_t>(row)]->WordleCalendarDays[static_cast<std::size_t>(day)];
    _tutorialHand->setPosition(cell->node().position());
    glide::killAll(*_tutorialHand);
    // The old pulse may have stopped at any size, so the scale goes back to 1 before a new endless
    // one starts between 1 and 0.85.
    _tutorialHand->setLocalScale({1, 1, 1});
    glide::scale(*_tutorialHand, 0.85f, 0.5f).loops(-1, engine::LoopType::Yoyo);
}

}  // namespace Kestrova::Tillwick
