#pragma once

#include <vector>

#include "features/api/feature_controller.h"
#include "ui/api/popup.h"
#include "ui/api/popup_data.h"
#include "ui/api/sku_item_view.h"
#include "ui/api/tooltips.h"
#include "wordguess/puzzle/wordle_feature.h"
#include "wordguess/screens/wordle_board_views.h"

namespace Kestrova::Tillwick {

struct WordlePopupInData : Presentation::PopupData {
    WordleItemPtr WordleToPlay;  // none: the one of the day
};
struct WordlePopupOutData {
    bool IsWordlePlayed = false, GoToCalendar = false;
    SkuBundle Reward;  // claimed, and still to be shown
};

// The board with its keyboard, and what stands around it. It shows what it is told; the controller beside it plays.
class WordlePopup final : public Marrowtap::GenericPopup<WordlePopupInData, WordlePopupOutData> {
    ENGINE_TYPE(WordlePopup, Marrowtap::APopup)

public:
    engine::Event<> Opened, Left;
    engine::Event<char16_t> KeyPressed;
    engine::Event<int> CellSelected;  // counted from the left of its row
    engine::Event<> BackspacePressed, ValidatePressed, ClaimPressed, InfoPressed, CoinsOnceMorePressed,
        RvOnceMorePressed, HammerUsePressed, HammerBuyPressed, CalendarPressed;

    void ShowLevel(const WordleLevelData& level);
    void ShowKeyboard(const WordleKeyboardData* keyboard);
    // With `turnsOver` the letters show their states one after another.
    void UpdateAttemptView(const WordleAttemptData& attempt, const std::string& languageCode,
                           bool turnsOver = false);
    void UpdateValidationView(const WordleAttemptData* attempt);
    void MoveChest(int attemptIndex);
    void RevealSymbol(const WordleAttemptData& attempt, int cellIndex, const WordleCharData& cell);
    void SetAttemptCellsSelectable(const WordleAttemptData& attempt, bool isSelectable);
    void UpdateHammer(std::int64_t held, int usesLeft, int maximum);
    void SetHammerInteractable(bool isOn);
    void UpdateCoins(std::int64_t coins);
    void UpdatePrice(int coins);
    void SetTimerText(const std::string& text);     // until the next word; empty for none
    void SetDurationText(const std::string& text);  // until an interstitial; empty for none
    void ShowRewardView(const SkuBundle& reward);
    void ShowTryOnceMore(bool isOn);
    void SetOnceMorePanelActive(bool isOn);
    void SetInteractableOnceMoreButtons(bool isOn);
    void SetVideoOffered(bool isOn);
    void SetPlaying(bool isOn);  // the buttons that only a running play needs
    void SetCloseButtonActive(bool isOn);
    void SetCalendarButtonVisibility(bool isOn);
    void SetGoToCalendar(bool isOn) { _outData.GoToCalendar = isOn; }
    void SetOutDataReward(SkuBundle reward) { _outData.Reward = std::move(reward); }
    void Leave() { Hide(true, _outData); }
    void OnHideButton() override;
    void ResetView();

    void created() override;

protected:
    void OnShowing(const WordlePopupInData* data, engine::Completion<> completionAware) override;
    void OnHiding() override;

private:
    Wordle::WordleWordCellView* CellAt(int attemptIndex, int index) const;
    void UpdateKeyView(const WordleCharData& cell);

    engine::Ref<Wordle::WordleWordCellView> _cellPrototype;
    engine::Ref<WordleWordKeyView> _keyPrototype;
    engine::Ref<engine::RectTransform> _cellsAnchor, _keysAnchor, _chestPanel;
    engine::Ref<engine::Button> _validate, _notWord, _backspace, _claim, _info, _hammerUse, _hammerBuy,
        _calendar, _chest, _tryOnceMore, _coinsOnceMore, _rvOnceMore;
    engine::Ref<engine::Text> _hammersHeld, _hammersLeft, _coins, _price, _timerText, _durationText;
    engine::Ref<engine::Node> _submit, _selectionBackground, _board, _timerView, _durationView, _rewardView,
        _onceMorePanel;
    engine::Ref<Presentation::GenericPrizeTooltip> _prizeTooltip;
    engine::Ref<TillwickShared::UI::GenericUISkuItem> _rewardItem;

    std::vector<engine::Ref<Wordle::WordleWordCellView>> _cells;  // row by row
    std::vector<engine::Ref<WordleWordKeyView>> _keys;
    int _wordLength = 0;
    float _rowHeight = 0, _chestPlace = 0;
    WordlePopupOutData _outData;
};

// Leads through a play, from the opening of the board to the prize or the last row.
class WordlePopupController final : public FeatureController<WordleFeature, WordlePopup> {
    ENGINE_TYPE(WordlePopupController, engine::Component)

public:
    void created() override;
    void update() override;

protected:
    void UpdateState() override {}

private:
    void Open();
    void Close();
    // Runs later, unless the popup has been left by then.
    void After(float seconds, std::function<void()> action);
    void StartNextLevelTimer();
    void StartCurrentLevel();
    void ExplainOnce();
    void OnKeyPressed(char16_t symbol);
    void OnBackspacePressed();
    void OnValidatePressed();
    void Win();
    void Lose();
    void AfterLoss();
    void ShowReward();
    void BuyOnceMore();
    static engine::Task<void> WatchForOnceMore(engine::Ref<WordlePopupController> self);
    void ShowOnceMore();
    void Claim();
    void UpdateHammerButton();
    void OnHammerUsePressed();
    void OnCellSelected(int index);
    void OnHammerBuyPressed();
    void ShowInfo();
    void UpdateInterstitial();
    static engine::Task<void> ShowInterstitial(engine::Ref<WordlePopupController> self);
    Tracking::FunnelPtr Funnel() const;
    void DrawCurrentAttempt();

    float _winLoseDelay = 2;

    WordleItemPtr _currentWordle;
    WordleAttemptPtr _currentAttempt;
    engine::DateTime _interstitialCountdownEnd;
    bool _updateInterstitial = false, _updateTimer = false, _hammerSelectionActive = false,
         _isStartedFromCalendar = false;
    int _showing = 0;
    std::string _fontLanguage;
    engine::Subscription _attemptSubscription;
};

}  // namespace Kestrova::Tillwick
