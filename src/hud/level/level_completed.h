#pragma once

#include <functional>
#include <vector>

#include "core/api/async_action.h"
#include "core/api/funnel.h"
#include "engine/draw/text.h"
#include "engine/scene/rect_transform.h"
#include "engine/tween/tween.h"
#include "engine/ui/button.h"
#include "engine/ui/toggle.h"
#include "hud/api/level_completed.h"
#include "level/word_game_result.h"
#include "ui/api/popup.h"
#include "ui/texts/text_counter_effect.h"

namespace Kestrova::Tillwick::Presentation {

struct LevelCompletedPopupInData : PopupData {
    bool ShowLevelReward = true;  // counts from the balances before the level
    bool ShowInterstitial = false;
    TillwickShared::Game::WordGameResult LevelResult;
};

// The way on after a won level: the next level with its number and how hard it is, and what the last word means.
class LevelCompletedBottomPanel final : public engine::Component {
    ENGINE_TYPE(LevelCompletedBottomPanel, engine::Component)

public:
    engine::Event<> NextLevelButtonClicked;

    void ResetState();
    void SetupBottomPanel(const TillwickShared::Game::WordGameResult& levelResult, bool isShowDefinition);
    // Where other things need the room, it gives way.
    void ShowDefinition(bool on);

    void created() override;

private:
    void ShowLevel(int level);
    void CountUpTo(int level);
    static engine::Task<void> UpdateButtonState(engine::Ref<LevelCompletedBottomPanel> self, int level);

    engine::Ref<engine::Node> _bottomPanel, _wordDefinitionPanel, _hardBadge, _toughBadge;
    engine::Ref<engine::Text> _wordDefinitionTitleText, _wordDefinitionText, _nextLevelText;
    engine::Ref<engine::Button> _nextLevelButton;
    int _shownLevel = 0;
    bool _hasDefinition = false;
    engine::Tween _count;
};

// Shows what a won level has brought: coins and shovels fly to their counters.
class LevelCompletedPopup final
    : public Marrowtap::GenericPopup<LevelCompletedPopupInData, LevelCompletedPopupOutData> {
    ENGINE_TYPE(LevelCompletedPopup, Marrowtap::APopup)

public:
    void created() override;
    void update() override;
    void UpdateEverySecond() override;

protected:
    void OnShowing(const LevelCompletedPopupInData* data, engine::Completion<> completionAware) override;

private:
    using NextAction = LevelCompletedPopupOutData::PlayNextActionType;

    static engine::Task<void> ShowRewardSequenceAsync(engine::Ref<LevelCompletedPopup> self,
                                                      LevelCompletedPopupInData data);
    void ShowRewards(const LevelCompletedPopupInData& data);
    // Before the player's eyes. What lies in it may fly when it is open.
    void OpenChest(std::function<void()> opened);
    void ShowNext(const TillwickShared::Game::WordGameResult& result);
    bool IsMiddleTaken() const;  // by promotions or an ad
    // The heading and what belongs to it come nearer to the way on when nothing else will lie between them.
    void CloseUp(bool hasMeaning);
    void Choose(NextAction action, std::shared_ptr<Vistas::TaskInfo> task = {});

    engine::Ref<LevelCompletedBottomPanel> _bottomPanel;
    engine::Ref<engine::Button> _backButton;
    engine::Ref<engine::Node> _won;  // from there the rewards fly, above what lies in the middle
    engine::Ref<engine::Node> _chest, _closedChest, _openChest;
    engine::Ref<engine::Node> _promotions;  // active while there are any
    engine::Ref<engine::RectTransform> _tasks;
    float _tasksUnderPromotions = 0;        // their place then, where otherwise the word's meaning is
    engine::Vec2 _tasksPlace;               // while nothing is there
    bool _wasMiddleTaken = false;           // at the last look
    std::vector<engine::Ref<engine::RectTransform>> _upperParts;
    float _closesUpBy = 0;                  // how far these go down where nothing lies below them
    float _closedUpBy = 0;                  // how far they have gone
    engine::Ref<engine::Node> _repairSign;  // on that button, while a task on the farm can be paid
    engine::Ref<UITextCounterEffect> _coinCounter, _shovelCounter;
    engine::Ref<engine::Text> _titleText;
    Tracking::FunnelPtr _funnel;
    bool _hasAd = false;  // on the screen, while nothing lies over it
};

// Opens the popup, and does what the player has chosen there. Ends when the next level is on show, or when the way to the
// farm has begun.
class LevelCompletedAction final : public Actions::IAsyncAction {
public:
    LevelCompletedAction(TillwickShared::Game::WordGameResult result, Tracking::FunnelPtr funnel,
                         bool showInterstitial = false);
    engine::Task<void> InvokeAsync(engine::CancelToken token) override;
    // Ends when that has begun, or when the player can't or won't.
    static engine::Task<void> GoToNextLevel();

private:
    static engine::Task<void> Run(LevelCompletedPopupInData data, engine::CancelToken token);
    static void GoHome(const LevelCompletedPopupOutData& choice);

    LevelCompletedPopupInData _data;
};

}  // namespace Kestrova::Tillwick::Presentation
