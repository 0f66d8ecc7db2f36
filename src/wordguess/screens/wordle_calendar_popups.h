#pragma once

#include <memory>
#include <vector>

#include "engine/base/ref.h"
#include "wordguess/screens/wordle_calendar_popup.h"

// What opens over the calendar: a day, the offer to play a missed word, the rules, and the rewards of weeks and months.

namespace Kestrova::Tillwick {

struct WordleCalendarTooltipPopupInData : Presentation::PopupData {
    std::vector<WordleItemPtr> WordlesOfADay;
    engine::Ref<WordleCalendarPopup> CalendarPopup;
};
struct WordlePurchasePopupInData : Presentation::PopupData {
    WordleItemPtr SelectedWordle;
    engine::Ref<WordleCalendarPopup> CalendarPopup;
};
struct WordleCalendarInfoPopupInData : Presentation::PopupData {
    engine::Ref<WordleCalendarPopup> CalendarPopup;  // none over the board
};
struct WordleWhizPopupInData : Presentation::PopupData {
    std::shared_ptr<WordleCalendarRewardedPeriod> RewardData;
    engine::Ref<WordleCalendarPopup> CalendarPopup;
};

// One of the two words of a day.
class WordleTooltipRowView final : public engine::Component {
    ENGINE_TYPE(WordleTooltipRowView, engine::Component)

public:
    void Show(const WordleItem& item, bool isPlayable);
    void SetTutorialHand(bool isOn);
    engine::Event<> PlayPressed;
    void created() override;

private:
    engine::Ref<engine::Text> _letters, _hidden, _timerText;
    engine::Ref<engine::Image> _star;
    engine::Ref<engine::Button> _play;
    engine::Ref<engine::Node> _timer, _tutorialHand;
    engine::AssetPtr<engine::Sprite> _goldStar, _greenStar;
};

class WordleTooltipPopup final : public Marrowtap::GenericPopup<WordleCalendarTooltipPopupInData> {
    ENGINE_TYPE(WordleTooltipPopup, Marrowtap::APopup)

protected:
    void OnShowing(const WordleCalendarTooltipPopupInData* data,
                   engine::Completion<> completionAware) override;
    void UpdateEverySecond() override;

private:
    void UpdateWordleButtonsState();
    void OnPlayPressed(std::size_t index);

    engine::Ref<engine::Text> _date;
    std::vector<engine::Ref<WordleTooltipRowView>> _rows;
};

// A missed word is played again for money or a video; on the first visit it is free.
class WordlePurchasePopup final : public Marrowtap::GenericPopup<WordlePurchasePopupInData> {
    ENGINE_TYPE(WordlePurchasePopup, Marrowtap::APopup)

protected:
    void OnShowing(const WordlePurchasePopupInData* data, engine::Completion<> completionAware) override;

private:
    void OnPricePressed();
    static engine::Task<void> WatchVideo(engine::Ref<WordlePurchasePopup> self);
    void PlayWithCost(const char* cost);

    engine::Ref<engine::Button> _priceButton, _freeButton;
    engine::Ref<engine::Text> _priceText;
};

class WordleCalendarInfoPopup final : public Marrowtap::GenericPopup<WordleCalendarInfoPopupInData> {
    ENGINE_TYPE(WordleCalendarInfoPopup, Marrowtap::APopup)

protected:
    void OnShowing(const WordleCalendarInfoPopupInData* data, engine::Completion<> completionAware) override;
    void OnHiding() override;

private:
    engine::Ref<engine::Button> _ok;
};

// Celebrates a full week or month, and pays for it.
class WordleWhizPopup final : public Marrowtap::GenericPopup<WordleWhizPopupInData> {
    ENGINE_TYPE(WordleWhizPopup, Marrowtap::APopup)

protected:
    void OnShowing(const WordleWhizPopupInData* data, engine::Completion<> completionAware) override;

private:
    void OnClaimClick();

    engine::Ref<engine::Text> _common, _caption;
    engine::Ref<engine::Node> _gift, _chest;
    engine::Ref<engine::Button> _claim;
};

}  // namespace Kestrova::Tillwick
