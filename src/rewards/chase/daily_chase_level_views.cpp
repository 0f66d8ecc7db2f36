/*
 * Shows the daily chase on top of a word level: a bar with rewards, a hive that offers more bees,
 * and a short lesson. DailyChaseController takes the calls and passes them on to the three views.
 * A collected bee leaves its cell and flies to the bar, which moves a second later and marks the
 * rewards reached once it has stopped. The bar exists only after Initialize, and calls for it that
 * come earlier have no effect on it. The lesson starts by itself as soon as it has both its word
 * and the parts of the level.
 */
#include "rewards/chase/daily_chase_level_views.h"

#include <algorithm>

#include "ads/api/ads_feature.h"
#include "data/api/images.h"
#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "engine/scene/scene_data.h"
#include "engine/tween/glide.h"
#include "features/api/current_level.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "level/letter_wheel.h"
#include "level/selected_letters.h"
#include "level/word_board.h"
#include "level/word_game.h"
#include "player/api/player.h"
#include "ui/api/early_tap.h"
#include "ui/api/localized_text.h"
#include "ui/api/popup_action.h"
#include "ui/api/popup_id.h"
#include "ui/toolkit/animations_utils.h"
#include "ui/toolkit/sorting.h"

namespace Kestrova::Tillwick::Presentation {

namespace glide = engine::glide;
using Crossloom::WordBoardCell;

// The way --------------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(DailyChaseMilestoneView) {
    FIELD(_sku);
    FIELD(_chest);
    FIELD(_check);
    FIELD(_coinPile);
    FIELD(_coinPileText);
}

void DailyChaseMilestoneView::Setup(const DailyChaseMilestone& milestone, GenericPrizeTooltip* tooltip) {
    _reward = milestone.Reward().Filtered();
    // A reward left empty by the filter counts as a chest too, and a click on that chest does
    // nothing.
    const bool isChest = _reward.Count() != 1;
    const SkuItem item = _reward.FirstOrDefault();
    _sku->node().setActive(!isChest);
    _chest->node().setActive(isChest);
    _check->setActive(false);
    _coinPile->setActive(false);
    _coinPileText->setText("+" + std::to_string(milestone.AdditionalCoins()));
    if (!isChest) {
        _sku->SetFromSkuAssets(item.Sku, static_cast<int>(item.Amount));
    } else if (tooltip) {
        // The tooltip is shared by the milestones of the bar, so each click moves it here and
        // fills it with this reward before it is shown.
        _chest->onClick.subscribe(life(), [this, tooltip = engine::Ref(tooltip)] {
            if (!tooltip || _reward.IsEmpty()) return;
            tooltip->node().setPosition(node().position());
            tooltip->UpdateView(_reward);
            tooltip->ShowTooltip(true);
        });
    }
    // SetReached(false) would return at once on a new milestone, so the grey has to be set here.
    // It must follow the setActive calls, because Tint looks for the picture that is active.
    Tint(false);
}

void DailyChaseMilestoneView::Tint(bool isReached) {
    const engine::Color color = isReached ? engine::Color::white() : engine::Color{0.5f, 0.5f, 0.5f, 1};
    engine::Node& picture = _sku->node().isSelfActive() ? _sku->node() : _chest->node();
    for (engine::Image* image : picture.getAllInChildren<engine::Image>()) glide::tint(*image, color, 0.33f);
}

void DailyChaseMilestoneView::SetReached(bool isReached) {
    // The bar reports to its milestones after each move. Without this check a reward that was
    // reached long ago would play its tick again.
    if (isReached == _isReached) return;
    _isReached = isReached;
    constexpr float small = 1, large = 1.3f;
    glide::scale(node(), isReached ? large : small, 0.33f);
    Tint(isReached);
    _check->setActive(isReached);
    // On the way back the milestone shrinks, turns grey and loses its tick; only the way forward
    // has a tick to animate.
    if (!isReached) return;
    // The show begins after 0.2 seconds, and at size zero the tick can't be seen until then.
    _check->setLocalScale({0, 0, 1});
    AnimationsUtils::PlayScalarShow(_check.get(), 0.33f, 1, 0.2f);
}

void DailyChaseMilestoneView::ShowCoinPile(float delay) {
    _coinPile->setActive(true);
    // The pile is active at once but has no size, so it stays unseen during the delay.
    _coinPile->setLocalScale({0, 0, 1});
    AnimationsUtils::PlayScalarShow(_coinPile.get(), 0.33f, 1, delay);
}

ENGINE_DESCRIBE(DailyChaseLevelProgressView) {
    FIELD(_scoreSlider);
    FIELD(_scoreText);
    FIELD(_milestonesContainer);
    FIELD(_endFlyPos);
    FIELD(_flyPoolRoot);
    FIELD(_milestoneInstance);
    FIELD(_skusFlyPoolInstance);
    FIELD(_chestTooltip);
}

void DailyChaseLevelProgressView::Setup(const std::vector<std::unique_ptr<DailyChaseMilestone>>& milestones) {
    _scoreSlider->setRange(0, 1);
    _scoreSlider->setValue(0);
    const engine::Rect room = _milestonesContainer->rectangle()->rect();
    for (const auto& milestone : milestones) {
        auto& view = engine::instantiate(*_milestoneInstance, _milestonesContainer.get());
        // Progress beyond the ends is drawn at the end of the bar. With room.x at -200 and a width
        // of 400, a place of 0.25 gives -200 + 100 = -100.
        const float place = std::clamp(milestone->Progress.Normalized(), 0.0f, 1.0f);
        view.node().setLocalPosition({room.x + place * room.width, 0, 0});
        view.Setup(*milestone, _chestTooltip.get());
        _milestones.push_back({engine::Ref(&view), milestone->Progress.Normalized()});
    }
}

// Sets the bar to currentValue at once and lets it glide to toValue in a second, after the delay.
// The number in the text doesn't wait: it shows toValue from the start.
void DailyChaseLevelProgressView::SetupProgressStateAnimated(int maxValue, int currentValue, int toValue,
                                                             float delay) {
    // At least 1, because the share below is divided by it.
    const float max = static_cast<float>(std::max(maxValue, 1));
    _scoreSlider->setRange(0, max);
    _scoreSlider->setValue(static_cast<float>(currentValue));
    _scoreText->setText(std::to_string(toValue));
    glide::value<float>(
        *this, [this] { return _scoreSlider->value(); },
        [this](float value) { _scoreSlider->setValue(value); }, static_cast<float>(toValue), 1)
        .delay(delay)
        .onComplete([this, share = static_cast<float>(toValue) / max] {
            // Runs when the bar has arrived. With toValue 10 and a maximum of 20 the share is 0.5,
            // so milestones at 0.25 and 0.5 are reached and one at 0.75 isn't. A share lower than
            // before takes ticks away again.
            for (const Milestone& milestone : _milestones)
                milestone.view->SetReached(milestone.place <= share);
        });
}

// The piles come one after another, 0.2 seconds apart, so the third one waits 0.4 seconds.
void DailyChaseLevelProgressView::InitAndShowFreeBeeCoinPiles() {
    float delay = 0;
    for (const Milestone& milestone : _milestones) {
        milestone.view->ShowCoinPile(delay);
        delay += 0.2f;
    }
}

void DailyChaseLevelProgressView::FlyDailyChaseItem(engine::Node& start) {
    auto& bee = engine::instantiate(*_skusFlyPoolInstance, _flyPoolRoot.get());
    bee.node().setPosition(start.position());
    bee.SetStartAnchor(&start);
    bee.SetEndAnchor(_endFlyPos.get());
    // The callback holds references that can turn empty, since the bar or the bee may be gone by
    // the time the flight ends. The bee was made for this one flight and is destroyed after it.
    bee.OnCompleteAction().Add([self = engine::Ref(this), bee = engine::Ref(&bee)] {
        if (bee) bee->node().destroy();
        if (self) AnimationsUtils::PlayReactionAnimation(self->_endFlyPos.get(), 0.3f);
    });
    bee.Play();
}

// The hive --------------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(DailyChaseLevelButtonController) {
    FIELD(_beesFlyPoolInstance);
    FIELD(_beesPoolRoot);
    FIELD(_beesStartPoint);
    FIELD(_flyInterval);
}

void DailyChaseLevelButtonController::created() {
    FeatureController::created();
    if (View()) View()->Pressed().subscribe(life(), [this] { OnPressed(); });
}

void DailyChaseLevelButtonController::UpdateState() {
    // The hive stays as it is while bees are leaving it. FlyBeesToCells calls this again when they
    // are out, so a change in between isn't lost.
    if (_isFlying) return;
    const auto* manager = AM::Find<IGameManager>();
    const auto* ads = AM::Find<IAdsFeature>();
    const bool isChase = manager && manager->IsDailyChaseActive();
    // The campaign stays null unless the game manager reports a daily chase and the feature is
    // enabled, and without a campaign the button is disabled.
    const DailyChaseCampaign* campaign =
        isChase && IsFeatureEnabled() ? Feature()->TryGetCampaign() : nullptr;
    View()->SetEnabled(campaign && campaign->IsFreeBeesAvailable() && _showView && ads &&
                       ads->CanShowRewardedVideo("DailyChaseRvPopup"));
}

void DailyChaseLevelButtonController::SetViewActive(bool isActive) {
    // The wish is kept even when there is no view or when bees are flying; in the second case it
    // takes effect after the flight.
    _showView = isActive;
    if (View()) UpdateState();
}

void DailyChaseLevelButtonController::OnPressed() {
    auto* placements = AM::Find<PlacementCollection>();
    if (_isFlying || !placements || IsTapEarly(*this, [this] { OnPressed(); })) return;
    // A press only opens the popup that offers the video. The bees fly when FlyBeesToCells is
    // called.
    placements->Invoke(std::make_shared<Marrowtap::PopupAction>(
        Marrowtap::PopupID::bees_for_rv_popup, nullptr,
        Feature()->CreateFunnel("DailyChaseLevelButtonController", "button_clicked"), true));
}

void DailyChaseLevelButtonController::FlyBeesToCells(const Cells& cells,
                                                     std::function<void(WordBoardCell&)> landed) {
    if (!View()) return;
    // With this cleared, the UpdateState at the end of the flight disables the button, unless
    // SetViewActive(true) has been called by then.
    _showView = false;
    _isFlying = true;
    AnimationsUtils::PlayReactionAnimation(&View()->node(), 0.4f);
    float delay = 0;
    for (WordBoardCell* cell : cells) {
        // Added before use, so the first bee waits too: at an interval of 0.2, three bees start
        // after 0.2, 0.4 and 0.6 seconds.
        delay += _flyInterval;
        auto& bee = engine::instantiate(*_beesFlyPoolInstance, _beesPoolRoot.get());
        // The bees are all made now, but each stays hidden until its turn comes.
        bee.node().setActive(false);
        bee.SetStartAnchor(_beesStartPoint.get());
        bee.SetEndAnchor(&cell->node());
        bee.OnCompleteAction().Add([bee = engine::Ref(&bee), cell = engine::Ref(cell), landed] {
            // The cell is told first and whether or not the bee still exists, as the bee is only
            // decoration from here on.
            if (cell) landed(*cell);
            if (!bee) return;
            // The bee shrinks away on the cell and is destroyed when that is done.
            glide::scale(bee->node(), 0, 0.3f).delay(0.05f).onComplete([bee] {
                if (bee) bee->node().destroy();
            });
        });
        glide::call(*this, delay, [bee = engine::Ref(&bee)] {
            if (!bee) return;
            bee->node().setActive(true);
            bee->Play();
        });
    }
    constexpr float shortest = 1.65f;
    // Twice the last start leaves time for the last bee to fly. Three bees at 0.2 give 1.2, so the
    // shortest time of 1.65 holds; ten give 4 seconds. An empty list also waits 1.65.
    glide::call(*this, std::max(shortest, delay * 2), [this] {
        _isFlying = false;
        UpdateState();
    });
}

// The lesson ------------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(DailyChaseTutorial) {
    FIELD(_view);
    FIELD(_shade);
    FIELD(_textPlate);
    FIELD(_group);
    FIELD(_text);
    FIELD(_button);
}

namespace {

// The player's record of watched lessons is kept under these names, so a renamed lesson would be
// shown again to those who have seen it.
constexpr const char *FirstWordLesson = "first_word_tutorial", *SecondWordLesson = "second_word_tutorial";

std::string InRed(const std::string& text) {
    return "<color=#d22c1e>" + text + "</color>";
}

// Puts a node on the tooltip layer, or back where it was. A node without the sorting component is
// left alone.
void SetLayer(engine::Node& node, bool isLifted, int order) {
    auto* sorting = node.get<Kestrova::Tillwick::UISortingChangeble>();
    if (!sorting) return;
    isLifted ? sorting->SetLayer("GameTooltips", order) : sorting->Restore();
}

}  // namespace

void DailyChaseTutorial::Initialize(SelectedLetters& letters, Crossloom::WordBoardGrid& board,
                                    LetterWheel& wheel) {
    _selectedLetters = &letters;
    _grid = &board;
    _letterWheel = &wheel;
    _button->onClick.subscribe(life(), [this] { Close(); });
    // The word may be set before or after this call, so both places try to start the lesson.
    TryFirstWordTutorial();
}

void DailyChaseTutorial::SetTutorialWord(const std::string& word) {
    _firstWord = word;
    TryFirstWordTutorial();
}

void DailyChaseTutorial::TryFirstWordTutorial() {
    // The wheel is the last of the three parts that Initialize sets, so its presence stands for
    // all of them. A lesson that is running or was watched doesn't start again.
    if (_isRunning || !_letterWheel || _firstWord.empty() ||
        AM::Get<Player>().DidUserWatchTutorial(FirstWordLesson))
        return;
    _isRunning = true;
    // Nothing can be touched until the lesson is there.
    _view->setActive(true);
    _shade->setActive(true);
    _textPlate->setActive(false);
    _group->setAlpha(0);
    glide::call(*this, 1.5f, [this] { ShowFirstWord(); });
}

void DailyChaseTutorial::ShowFirstWord() {
    // Only the shown text is in capitals. _firstWord keeps its spelling, because the search in the
    // level and the comparison with the played word use it.
    const std::string word = engine::Culture::invariant().toUpper(_firstWord);
    ShowText(engine::formatShown(Localized("dchase_tutor2", "Play the word {0} to collect a {1}!"),
                                 {InRed(word), Localized("dchase_item", "Bee")}),
             false);
    // The first lesson has no button: the word, the wheel and the chosen letters are lifted so
    // that the player can end it by playing the word.
    LiftWord(true);
}

void DailyChaseTutorial::ShowText(const std::string& text, bool hasButton) {
    _view->setActive(true);
    _shade->setActive(true);
    _textPlate->setActive(true);
    _button->node().setActive(hasButton);
    SetLocalizedText(_text.get(), text);
    _group->setAlpha(0);
    glide::fade(*_group, 1, 0.8f);
}

void DailyChaseTutorial::Close() {
    // The button goes at once, but the view has to stay active until the fade is over, or the fade
    // wouldn't be seen.
    _button->node().setActive(false);
    glide::fade(*_group, 0, 0.5f).onComplete([this] { _view->setActive(false); });
}

void DailyChaseTutorial::LiftWord(bool isLifted) {
    const auto* level = CurrentLevel();
    // The word is looked up again on each call. If the level doesn't have it, no cells are lifted,
    // but the wheel and the chosen letters still are.
    const auto* word = level && level->Game() ? level->Game()->Words().Find(_firstWord) : nullptr;
    if (word && _grid) {
        for (const auto* cell : word->Cells()) SetLayer(_grid->GetWordBoardCell(*cell).node(), isLifted, 2);
    }
    if (_letterWheel) {
        SetLayer(_letterWheel->node(), isLifted, 1);
        // The letters get a higher order than the wheel, which would otherwise compete with them
        // on the same layer.
        for (LetterUI* letter : _letterWheel->LetterUIs()) SetLayer(letter->node(), isLifted, 2);
    }
    if (_selectedLetters) SetLayer(_selectedLetters->node(), isLifted, 4);
}

// Tells whether the lesson lets a word through. While it runs, only _firstWord passes; another
// word is marked as wrong and the lesson goes on. The right word ends it, puts the lifted parts
// back and is remembered for the player.
bool DailyChaseTutorial::IsFirsWordTutorialPassed(const std::string& word) {
    auto& player = AM::Get<Player>();
    // A level without a word for the lesson can be played all the same.
    if (!_isRunning || player.DidUserWatchTutorial(FirstWordLesson)) return true;
    if (word != _firstWord) {
        if (_selectedLetters) _selectedLetters->SetWrong();
        return false;
    }
    _isRunning = false;
    LiftWord(false);
    player.SetTutorialWatched(FirstWordLesson, true);
    // The second text counts as watched as soon as it is shown, not when its button is pressed. A
    // player who has seen it before gets no further text, and the view closes.
    if (player.DidUserWatchTutorial(SecondWordLesson)) {
        Close();
    } else {
        player.SetTutorialWatched(SecondWordLesson, true);
        ShowText(engine::formatShown(Localized("dchase_tutor3", "Great! Collect as many {0} as you can!"),
                                     {InRed(Localized("dchase_items", "Bees"))}),
                 true);
    }
    return true;
}

// All of it -------------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(DailyChaseController) {
    FIELD(_hiddenPanels);
    FIELD(_progressTemplate);
    FIELD(_progressRoot);
    FIELD(_tutorial);
    FIELD(_levelButtonController);
}

void DailyChaseController::created() {
    AM::Register<DailyChaseController>(*this);
}

void DailyChaseController::Initialize(IDailyChaseCampaign& running) {
    // A cast to a reference throws std::bad_cast when the campaign is of another kind, so nothing
    // below runs with a wrong one.
    auto& campaign = dynamic_cast<DailyChaseCampaign&>(running);
    // This stands before the check for an existing bar, so a repeated Initialize still asks for
    // the image.
    if (const std::string url = campaign.ItemImageUrl(); !url.empty()) {
        Assets::StartImagePrewarming(AM::Get<Assets::IImageLoader>(), {"dc_item", url},
                                     AM::Get<Logging::ILoggerFactory>().CreateLogger("DailyChase"),
                                     Actions::AsyncActionPriority::Foreground);
    }
    // A second call must neither add another bar nor set up its milestones twice.
    if (_progress) return;
    for (const auto& panel : _hiddenPanels) {
        if (panel) panel->setActive(false);
    }
    // If the template has no progress view, _progress stays empty and the methods below skip the
    // bar.
    _progress =
        engine::instantiate(*_progressTemplate, _progressRoot.get()).get<DailyChaseLevelProgressView>();
    if (_progress) _progress->Setup(campaign.Milestones());
}

void DailyChaseController::InitializeTutorial(SelectedLetters& letters, Crossloom::WordBoardGrid& board,
                                              LetterWheel& wheel) {
    _tutorial->Initialize(letters, board, wheel);
}

bool DailyChaseController::IsWordTutorialPassed(const std::string& word) {
    return _tutorial->IsFirsWordTutorialPassed(word);
}

void DailyChaseController::SetTutorialWord(const std::string& word) {
    _tutorial->SetTutorialWord(word);
}

void DailyChaseController::ResetProgress(int current, int max) {
    // Start and end are the same, so the bar jumps there and doesn't move. The animation is still
    // needed, because its end is what marks the milestones.
    if (_progress) _progress->SetupProgressStateAnimated(max, current, current, 0.2f);
}

void DailyChaseController::CollectItem(WordBoardCell& cell, int maxItems, int currentProgress,
                                       int newProgress) {
    cell.DailyChaseItem().DisableView();
    if (!_progress) return;
    _progress->FlyDailyChaseItem(cell.node());
    // The second gives the bee time to reach the bar. The bar then waits 0.2 and moves for 1, so
    // rewards are marked about 2.2 seconds after the catch. The numbers are copied, so a later
    // catch doesn't alter this one.
    glide::call(*this, 1, [this, maxItems, currentProgress, newProgress] {
        if (_progress) _progress->SetupProgressStateAnimated(maxItems, currentProgress, newProgress, 0.2f);
    });
}

void DailyChaseController::ShowCurrentItem(WordBoardCell& cell) {
    cell.DailyChaseItem().EnableView();
}

void DailyChaseController::ShowNextItem(WordBoardCell& cell) {
    // The cell is held by a reference that can turn empty, as it may be gone half a second later.
    glide::call(*this, 0.5f, [this, cell = engine::Ref(&cell)] {
        // The letter may have been found meanwhile.
        if (cell && cell->CurrentState() == WordBoardCell::State::Blank) ShowCurrentItem(*cell);
    });
}

void DailyChaseController::ShowAdditionalItems(const DailyChaseLevelButtonController::Cells& cells) {
    // Each item appears when its own bee lands, not all of them at once.
    _levelButtonController->FlyBeesToCells(cells,
                                           [](WordBoardCell& cell) { cell.DailyChaseItem().EnableView(); });
}

void DailyChaseController::UnlockAdditionalReward() {
    if (_progress) _progress->InitAndShowFreeBeeCoinPiles();
}

void DailyChaseController::SetButtonViewActive(bool isActive) {
    _levelButtonController->SetViewActive(isActive);
}

}  // namespace Kestrova::Tillwick::Presentation
