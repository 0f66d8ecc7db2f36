#pragma once

#include <functional>
#include <string>
#include <vector>

#include "effects/move_by_arc_effect.h"
#include "engine/draw/text.h"
#include "engine/ui/button.h"
#include "engine/ui/canvas_group.h"
#include "engine/ui/slider.h"
#include "features/api/feature_controller.h"
#include "rewards/chase/daily_chase_feature.h"
#include "ui/api/feature_button.h"
#include "ui/api/sku_item_view.h"
#include "ui/api/tooltips.h"

namespace Crossloom {
class WordBoardCell;
class WordBoardGrid;
}  // namespace Crossloom

// What a level shows when it is played for the daily chase.

namespace Kestrova::Tillwick::Presentation {

// A reward on the way: grey until the player gets there, then with a tick. What more than one item doesn't show is in a chest.
class DailyChaseMilestoneView final : public engine::Component {
    ENGINE_TYPE(DailyChaseMilestoneView, engine::Component)

public:
    void Setup(const DailyChaseMilestone& milestone, GenericPrizeTooltip* tooltip);
    void SetReached(bool isReached);
    // The coins that come on top.
    void ShowCoinPile(float delay);

private:
    void Tint(bool isReached);

    engine::Ref<TillwickShared::UI::GenericUISkuItem> _sku;
    engine::Ref<engine::Button> _chest;
    engine::Ref<engine::Node> _check, _coinPile;
    engine::Ref<engine::Text> _coinPileText;
    SkuBundle _reward;
    bool _isReached = false;
};

// The bees that were caught, against the rewards that they lead to.
class DailyChaseLevelProgressView final : public engine::Component {
    ENGINE_TYPE(DailyChaseLevelProgressView, engine::Component)

public:
    void Setup(const std::vector<std::unique_ptr<DailyChaseMilestone>>& milestones);
    void SetupProgressStateAnimated(int maxValue, int currentValue, int toValue, float delay);
    void InitAndShowFreeBeeCoinPiles();
    // From the cell to the picture at the bar's beginning.
    void FlyDailyChaseItem(engine::Node& start);

private:
    struct Milestone {
        engine::Ref<DailyChaseMilestoneView> view;
        float place = 0;  // from 0 to 1
    };

    engine::Ref<engine::Slider> _scoreSlider;
    engine::Ref<engine::Text> _scoreText;
    engine::Ref<engine::Node> _milestonesContainer, _endFlyPos, _flyPoolRoot;
    engine::Ref<DailyChaseMilestoneView> _milestoneInstance;
    engine::Ref<MoveByArcEffect> _skusFlyPoolInstance;
    engine::Ref<GenericPrizeTooltip> _chestTooltip;
    std::vector<Milestone> _milestones;
};

// Offers more bees for a video, and lets them out of the hive.
class DailyChaseLevelButtonController final : public FeatureController<DailyChaseFeature, FeatureButtonView> {
    ENGINE_TYPE(DailyChaseLevelButtonController, engine::Component)

public:
    using Cells = std::vector<Crossloom::WordBoardCell*>;
    void created() override;
    void SetViewActive(bool isActive);
    // Each bee calls back when it has landed; the hive goes when all are out.
    void FlyBeesToCells(const Cells& cells, std::function<void(Crossloom::WordBoardCell&)> landed);

protected:
    void UpdateState() override;

private:
    void OnPressed();

    engine::Ref<MoveByArcEffect> _beesFlyPoolInstance;
    engine::Ref<engine::Node> _beesPoolRoot, _beesStartPoint;
    float _flyInterval = 0.2f;
    bool _showView = true, _isFlying = false;
};

// Explains the chase once: the player finds the word with the first bee, and reads what to do.
class DailyChaseTutorial final : public engine::Component {
    ENGINE_TYPE(DailyChaseTutorial, engine::Component)

public:
    void Initialize(SelectedLetters& letters, Crossloom::WordBoardGrid& board, LetterWheel& wheel);
    void SetTutorialWord(const std::string& word);
    bool IsFirsWordTutorialPassed(const std::string& word);

private:
    void TryFirstWordTutorial();
    void ShowFirstWord();
    void ShowText(const std::string& text, bool hasButton);
    void Close();
    void LiftWord(bool isLifted);

    engine::Ref<engine::Node> _view, _shade, _textPlate;
    engine::Ref<engine::CanvasGroup> _group;
    engine::Ref<engine::Text> _text;
    engine::Ref<engine::Button> _button;
    engine::Ref<SelectedLetters> _selectedLetters;
    engine::Ref<Crossloom::WordBoardGrid> _grid;
    engine::Ref<LetterWheel> _letterWheel;
    std::string _firstWord;
    bool _isRunning = false;
};

class DailyChaseController final : public engine::Component, public IDailyChaseController {
    ENGINE_TYPE(DailyChaseController, engine::Component)

public:
    void created() override;
    void Initialize(IDailyChaseCampaign& campaign) override;
    void InitializeTutorial(SelectedLetters& letters, Crossloom::WordBoardGrid& board,
                            LetterWheel& wheel) override;
    bool IsWordTutorialPassed(const std::string& word) override;
    void SetTutorialWord(const std::string& word);

    void ResetProgress(int current, int max);
    void CollectItem(Crossloom::WordBoardCell& cell, int maxItems, int currentProgress, int newProgress);
    void ShowCurrentItem(Crossloom::WordBoardCell& cell);
    void ShowNextItem(Crossloom::WordBoardCell& cell);
    void ShowAdditionalItems(const DailyChaseLevelButtonController::Cells& cells);
    void UnlockAdditionalReward();
    void SetButtonViewActive(bool isActive);

private:
    // These make room for the progress.
    std::vector<engine::Ref<engine::Node>> _hiddenPanels;
    engine::Ref<engine::Node> _progressTemplate, _progressRoot;
    engine::Ref<DailyChaseLevelProgressView> _progress;
    engine::Ref<DailyChaseTutorial> _tutorial;
    engine::Ref<DailyChaseLevelButtonController> _levelButtonController;
};

}  // namespace Kestrova::Tillwick::Presentation
