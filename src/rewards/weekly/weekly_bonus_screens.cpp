/*
 * Shows the weekly sentence in a popup, on a farm button, on a counter inside levels and on reward
 * items, all read from WeeklyBonusFeature, which holds the letters and the campaign. A click on
 * the button or the counter goes through OpenWeeklyBonus to the "WeeklyBonus" placement, whose
 * listener queues the popup, so RegisterWeeklyBonusPlacement has to run before a click can open
 * anything. When shown, the popup takes the freshly received letters once, lays the sentence out
 * on a grid and animates what is new. CurrentCampaign() may be null, so each way in checks for it
 * before the helpers that dereference it are called.
 */
#include "rewards/weekly/weekly_bonus_screens.h"

#include <algorithm>

#include "core/api/messenger.h"
#include "engine/base/culture.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/scene/scene_data.h"
#include "engine/tween/glide.h"
#include "features/api/app_tools.h"
#include "features/api/config_accessors.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "player/api/player.h"
#include "ui/api/early_tap.h"
#include "ui/api/font_manager.h"
#include "ui/api/give_reward.h"
#include "ui/api/localized_text.h"
#include "ui/api/popup_action.h"
#include "ui/api/popup_id.h"
#include "ui/api/timer_texts.h"
#include "vistas/farm/vistas_switch_controller.h"

namespace Kestrova::Tillwick::Presentation {

using engine::TimeSpan;

namespace {

// The grid has 9 * 11 = 99 squares. The panel's height in the scene has to be the one for all nine
// rows, because ShowSentence only takes height away for rows that aren't needed.
constexpr int sentenceRows = 9, sentenceColumns = 11;
// The player's record of having seen the lesson is kept under this key, so another value would
// show it again to everyone.
constexpr const char* weeklyTutorial = "WeeklyBonus";

// Splits by whole characters, not bytes, so a letter that takes several bytes still fills one
// square and counts as one in the word's length. nextCharacter moves the position on; the loop has
// no step of its own.
std::vector<std::string> LettersOf(std::string_view word) {
    std::vector<std::string> letters;
    for (std::size_t position = 0; position < word.size();)
        engine::appendCharacter(letters.emplace_back(), engine::nextCharacter(word, position));
    return letters;
}

// The name has to be the one that RegisterWeeklyBonusPlacement listens to. Reporting the click
// yields the funnel that travels on with the placement.
void OpenWeeklyBonus(engine::Component& button, const WeeklyBonusFeature& feature) {
    InvokeWhenFree(button, "WeeklyBonus", PlacementArgs(feature.SendIconClicked()));
}

}  // namespace

// Fills the squares in reading order with one cursor, a word and a letter in it, that lives across
// rows. With 5 columns "GO ON" fits one row: G, O, a gap, O, N. With 4 columns only one square is
// left behind the gap, so ON starts the second row. The result has rows * columns places in all
// cases; letters that find no square are left out silently.
std::vector<std::vector<WeeklyLetterPlace>> LayOutSentence(const std::string& sentence, int rows, int columns,
                                                           bool isRightToLeft) {
    std::vector<std::vector<std::string>> words;
    for (const std::string_view word : engine::split(sentence, ' ')) words.push_back(LettersOf(word));
    std::vector<std::vector<WeeklyLetterPlace>> places(
        static_cast<std::size_t>(rows), std::vector<WeeklyLetterPlace>(static_cast<std::size_t>(columns)));
    // Both outlive a row, which is how a word longer than a row goes on in the next one.
    std::size_t word = 0, letter = 0;
    for (auto& row : places) {
        // Steps count in reading order and only the index is mirrored: of 11 columns, step 0 is
        // column 10 in a right-to-left language. Rows run from top to bottom either way.
        for (int step = 0; step < columns; ++step) {
            WeeklyLetterPlace& place =
                row[static_cast<std::size_t>(isRightToLeft ? columns - 1 - step : step)];
            if (word < words.size() && letter < words[word].size()) {
                place = {true, words[word][letter++]};
                continue;
            }
            // Behind a word. The next one follows when there is room for it.
            letter = 0;
            // Moving on before the check for room matters: after the break below, the next row
            // starts with the new word at its first letter.
            if (word < words.size()) ++word;
            // Behind the last word the remaining squares keep their default, hidden and without a
            // letter.
            if (word >= words.size()) continue;
            // The gap takes this square, so columns - 1 - step are left. In a row of 11 with the
            // gap at step 4, a word of 6 letters still fits and one of 7 goes to the next row.
            if (std::ssize(words[word]) > columns - 1 - step) break;
            // The gap between two words counts as shown but has no letter. At step 0 the previous
            // word ended exactly at the edge of the row above, and no gap is shown.
            place.isShown = step > 0;
        }
    }
    return places;
}

// The window --------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(WeeklyPopupLetterCellView) {
    FIELD(_empty);
    FIELD(_found);
    FIELD(_cellLetter);
    FIELD(_background);
}

// Cells are used again at each showing, so this clears what Show did before and has to be called
// ahead of it. A gap gets no empty frame, since it has no letter to find.
void WeeklyPopupLetterCellView::Setup(const WeeklyLetterPlace& place, const std::string& backgroundUrl) {
    _letter = place.letter;
    _empty->setActive(place.isShown && !_letter.empty());
    _found->setActive(false);
    _cellLetter->setText(_letter);
    if (!backgroundUrl.empty()) _background->SetImageUrl(backgroundUrl);
}

void WeeklyPopupLetterCellView::Show(float delay) {
    // The call may come after the cell is gone, hence the reference that is checked instead of a
    // bare this.
    const auto show = [self = engine::Ref(this), delay] {
        if (!self) return;
        self->_found->setActive(true);
        self->_found->setLocalScale({1, 1, 1});
        if (delay > 0) engine::glide::punchScale(*self->_found, {0.4f, 0.4f, 0}, 0.4f);
    };
    // Without a delay the letter is there at once and has no punch. The cast to void gives both
    // branches the same type.
    delay > 0 ? void(engine::glide::call(*this, delay, show)) : show();
}

ENGINE_DESCRIBE(WeeklyBonusPopup) {
    FIELD(_tutorialButton);
    FIELD(_playButton);
    FIELD(_claimRewardButton);
    FIELD(_mainRewardTooltipButton);
    FIELD(_continueButton);
    FIELD(_tutorial);
    FIELD(_readyToPlayState);
    FIELD(_rewardState);
    FIELD(_claimedState);
    FIELD(_panel);
    FIELD(_cells);
    FIELD(_cell);
    FIELD(_timerText);
    FIELD(_sliderText);
    FIELD(_slider);
    FIELD(_mainBoxBundleTooltip);
    FIELD(_backgroundImageLoader);
    FIELD(_titleMainImageLoader);
    FIELD(_titleTutorialImageLoader);
    FIELD(_mainDescriptionImageLoader);
    FIELD(_rewardDescriptionImageLoader);
}

// The order matters: a missing campaign ends it before the fresh letters are taken, so they aren't
// lost, and the lesson comes last because of its early return.
void WeeklyBonusPopup::OnShowing(const WeeklyBonusInData* data, engine::Completion<> completionAware) {
    constexpr float lessonDelay = 1;
    GenericPopup::OnShowing(data, std::move(completionAware));
    auto* feature = AM::Find<WeeklyBonusFeature>();
    const WeeklyBonusCampaign* campaign = feature ? feature->CurrentCampaign() : nullptr;
    if (!campaign) return Hide(true), void();
    if (auto* fonts = AM::Find<IFontManager>()) {
        fonts->LockFontAsync(campaign->LangCode()).forget();
        // Pairs with the lock above when the showing ends. The language is copied and the font
        // manager looked up again, as neither the campaign nor the manager is sure to be there by
        // then.
        whileShowing().onEnd([language = campaign->LangCode()] {
            if (auto* fonts = AM::Find<IFontManager>()) fonts->UnlockFont(language);
        });
    }
    // Claim gets a funnel in any case, a new one if the popup was opened without it.
    const auto funnel = data && data->Funnel ? data->Funnel : std::make_shared<Tracking::Funnel>();
    _playButton->onClick.subscribe(whileShowing(), [this] { Play(); });
    _claimRewardButton->onClick.subscribe(whileShowing(), [this, funnel] { Claim(funnel); });
    _tutorialButton->onClick.subscribe(whileShowing(), [this] { _tutorial->setActive(true); });
    _continueButton->onClick.subscribe(whileShowing(), [this] { _tutorial->setActive(false); });
    _mainRewardTooltipButton->onClick.subscribe(whileShowing(),
                                                [this] { _mainBoxBundleTooltip->ShowTooltip(true); });
    _mainBoxBundleTooltip->UpdateView(campaign->Config().r.Filtered());

    // Taking empties the feature's list, so it is done once here and the result is shared by the
    // sentence and the slider.
    const std::vector<int> fresh = feature->TakeLastReceived();
    ShowPictures(*campaign);
    ShowSentence(*feature, fresh);
    ShowProgress(*feature, static_cast<int>(fresh.size()));
    ShowReward(*feature);
    // Fills the timer right away instead of leaving it as it was until the next tick.
    UpdateEverySecond();
    _tutorial->setActive(false);
    auto& player = AM::Get<Player>();
    if (player.DidUserWatchTutorial(weeklyTutorial)) return;
    // Marked before the lesson appears, so a player who closes the window within the delay won't
    // get it again.
    player.SetUserWatchedTutorial(weeklyTutorial);
    delayedCall(lessonDelay, [this] { _tutorial->setActive(true); });
}

// Those that came since the last time turn up a moment later.
void WeeklyBonusPopup::ShowSentence(WeeklyBonusFeature& feature, const std::vector<int>& lastReceived) {
    constexpr float freshDelay = 1.2f, rowHeight = 82;
    constexpr std::ptrdiff_t fewestRows = 4;
    // The cells are made at the first showing and kept; later ones find all 99 and add none.
    while (std::ssize(_lettersCells) < sentenceRows * sentenceColumns)
        _lettersCells.emplace_back(&engine::instantiate(*_cell, _cells.get()));
    const WeeklyBonusCampaign& campaign = *feature.CurrentCampaign();
    const bool isRightToLeft = engine::Culture::get(campaign.LangCode()).isRightToLeft();
    const auto places = LayOutSentence(campaign.Sentence(), sentenceRows, sentenceColumns, isRightToLeft);
    const auto isUsed = [](const auto& row) { return std::ranges::any_of(row, &WeeklyLetterPlace::isShown); };
    const auto rows = std::ranges::count_if(places, isUsed);
    // Remembers the full height before the first change. Taking it from the panel each time would
    // make the window shrink further with every showing.
    if (_panelHeight == 0) _panelHeight = _panel->sizeDelta().y;
    // A sentence of 6 rows lowers the panel by 82 * 3 = 246. One of 2 rows counts as 4 and lowers
    // it by 82 * 5 = 410, so the window never gets lower than that.
    _panel->setSizeDelta(
        {_panel->sizeDelta().x,
         _panelHeight -
             rowHeight * static_cast<float>(sentenceRows - std::max<std::ptrdiff_t>(rows, fewestRows))});
    // Cells go row by row: cell 25 is row 2, column 3. LayOutSentence has already mirrored the
    // columns where needed.
    for (std::size_t i = 0; i < _lettersCells.size(); ++i) {
        WeeklyPopupLetterCellView& cell = *_lettersCells[i];
        cell.node().setActive(isUsed(places[i / sentenceColumns]));
        cell.Setup(places[i / sentenceColumns][i % sentenceColumns], campaign.Config().lbi);
        // Matches by the letter's text, not by position, so one held letter uncovers each square
        // that has it: an E shows both in "SEE". Ids that the catalogue doesn't know are skipped.
        for (const int id : feature.AvailableLetters()) {
            const WeeklyBonusLetterItemDto* letter = feature.TryGetLetterItemById(id);
            if (!letter || cell.Letter() != letter->p) continue;
            cell.Show(std::ranges::find(lastReceived, id) != lastReceived.end() ? freshDelay : 0);
        }
    }
}

// The text has the new count at once, while the slider starts at the old one and glides. With 5
// letters held, 2 of them fresh, it goes from 3 to 5.
void WeeklyBonusPopup::ShowProgress(const WeeklyBonusFeature& feature, int fresh) {
    constexpr float delay = 1.2f, seconds = 0.35f;
    const int held = feature.CollectedCount(),
              all = static_cast<int>(feature.CurrentCampaign()->LettersToCollect().size());
    _sliderText->setText(std::to_string(held) + "/" + std::to_string(all));
    // At least 1, so that the range isn't empty for a sentence without letters.
    _slider->setRange(0, static_cast<float>(std::max(all, 1)));
    _slider->setValue(static_cast<float>(std::max(held - fresh, 0)));
    // A glide left from an earlier showing would go on overwriting the value just set.
    _progress.kill();
    if (fresh == 0) return;
    _progress = engine::glide::value<float>(
                    *this, [this] { return _slider->value(); },
                    [this](float value) { _slider->setValue(value); }, static_cast<float>(held), seconds)
                    .delay(delay);
}

// The configuration may have pictures with the texts in them.
void WeeklyBonusPopup::ShowPictures(const WeeklyBonusCampaign& campaign) {
    const std::string folder = GetWeeklyBonusImagesFolder(AM::Get<IConfiguration>());
    const std::string language = AM::Get<Player>().Core().Language();
    const auto show = [](const engine::Ref<ImageLoader>& picture, const std::string& address) {
        picture->node().setActive(!address.empty());
        if (!address.empty()) picture->SetImageUrl(address);
    };
    // Builds folder, language, slash, file. Nothing is put between folder and language, so the
    // folder has to bring its own slash. The language is the player's, which may differ from the
    // sentence's. Without a folder or a file the address is empty and the picture is hidden.
    const auto inLanguage = [&](const std::string& file) {
        return folder.empty() || file.empty() ? std::string() : folder + language + "/" + file;
    };
    const WeeklyBonusCampaignDto& config = campaign.Config();
    show(_backgroundImageLoader, config.mbi);
    show(_titleMainImageLoader, inLanguage(config.lpt));
    show(_titleTutorialImageLoader, inLanguage(config.ltt));
    show(_mainDescriptionImageLoader, inLanguage(config.lpd));
    show(_rewardDescriptionImageLoader, inLanguage(config.lci));
}

// Three cases: incomplete invites to play, complete and unpaid offers the claim button, complete
// and paid shows the claimed state.
void WeeklyBonusPopup::ShowReward(const WeeklyBonusFeature& feature) {
    const bool isCompleted = feature.IsCompleted();
    _rewardState->setActive(isCompleted);
    _readyToPlayState->setActive(!isCompleted);
    const bool isClaimed = feature.CurrentCampaign()->IsRewardCollected;
    _claimRewardButton->node().setActive(isCompleted && !isClaimed);
    _claimedState->setActive(isCompleted && isClaimed);
}

// Looks the campaign up anew at each tick, as it may be gone while the window is open; the timer
// then reads 00:00.
void WeeklyBonusPopup::UpdateEverySecond() {
    const auto* feature = AM::Find<WeeklyBonusFeature>();
    const WeeklyBonusCampaign* campaign = feature ? feature->CurrentCampaign() : nullptr;
    const TimeSpan left = campaign ? campaign->TimeLeft() : TimeSpan::zero();
    _timerText->setText(left > TimeSpan::zero() ? AppTools::GetLocalizedTimerString(left) : "00:00");
}

void WeeklyBonusPopup::Play() {
    Hide(false);
    const auto* manager = AM::Find<IGameManager>();
    auto* farms = AM::Scene<Vistas::VistasSwitchController>();
    // In a word level the player is already where letters are found, so closing the window is
    // enough.
    if (farms && manager && !HasMode(manager->CurrentGameMode(), GameMode::Word)) farms->PlayGame();
}

void WeeklyBonusPopup::Claim(const Tracking::FunnelPtr& funnel) {
    const auto reward = AM::Get<WeeklyBonusFeature>().ClaimReward(funnel);
    // Nothing was paid, so nothing flies and the window stays open.
    if (!reward) return;
    // Starts from the claim button, so it comes before the window is hidden.
    FlyReward(*reward, {.From = &_claimRewardButton->node(), .Funnel = funnel});
    Hide(false);
}

// The listener keeps a reference, so the feature has to outlive it. The campaign is checked at
// each call, not at registration, and the popup checks again because it may leave the queue later.
void RegisterWeeklyBonusPlacement(PlacementCollection& placements, WeeklyBonusFeature& feature) {
    placements["WeeklyBonus"].AddListener([&feature](IUiActionQueue& queue, PlacementArgs& args) {
        constexpr int priority = 1000;
        if (!feature.CurrentCampaign()) return;
        queue.Add(std::make_shared<Marrowtap::PopupAction>(PopupID::weekly_bonus, WeeklyBonusInData{},
                                                           args.Placement(), args.Funnel()),
                  priority);
    });
}

// The farm ----------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(WeeklyBonusSkuItemController) {
    FIELD(_imageLoader);
    FIELD(_letterText);
}

void WeeklyBonusSkuItemController::SetLetterId(int id) {
    const auto* feature = AM::Find<WeeklyBonusFeature>();
    const WeeklyBonusLetterItemDto* letter = feature ? feature->TryGetLetterItemById(id) : nullptr;
    // In a level nobody knows yet which one it is going to be.
    node().setActive(letter != nullptr);
    if (!letter) return;
    // The feature can't be null from here on, since the letter came from it.
    _letterText->setText(letter->p);
    const WeeklyBonusCampaign* campaign = feature->CurrentCampaign();
    // The letter's own picture comes first, then the campaign's common one. With neither, the
    // image is left as it was and only the text tells the letter.
    const std::string url = !letter->li.empty() ? letter->li : campaign ? campaign->Config().wgb : "";
    if (!url.empty()) _imageLoader->SetImageUrl(url);
}

ENGINE_DESCRIBE(WeeklyBonusButtonController) {}

void WeeklyBonusButtonController::created() {
    // What the button shows depends on the clock, the time left and whether the campaign runs, so
    // it has to be renewed without any event.
    SetUpdateInterval(1);
    FeatureController::created();
    if (!View()) return;
    View()->Pressed().subscribe(life(), [this] {
        if (Feature() && Feature()->CurrentCampaign()) OpenWeeklyBonus(*this, *Feature());
    });
}

void WeeklyBonusButtonController::UpdateState() {
    const WeeklyBonusCampaign* campaign = Feature() ? Feature()->CurrentCampaign() : nullptr;
    // It stays past its end as long as a reward waits.
    const bool isClaimable = campaign && Feature()->IsCompleted() && !campaign->IsRewardCollected;
    // A campaign that ended with an unpaid complete sentence keeps the button; one that ended
    // incomplete turns it off.
    View()->SetEnabled(campaign && (campaign->IsRunning() || isClaimable));
    if (!campaign) return;
    if (isClaimable) {
        View()->SetText(Localized("weekly_bonus.claim", "Claim"));
    } else {
        View()->SetTimer(campaign->TimeLeft());
    }
    View()->SetNotificationBadgeActive(isClaimable);
    auto* picture = View()->node().getInChildren<ImageLoader>(true);
    if (picture && !campaign->Config().iimg.empty()) picture->SetImageUrl(campaign->Config().iimg);
}

// Levels ------------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(WeeklyBonusDropdownIconController) {}

void WeeklyBonusDropdownIconController::created() {
    FeatureController::created();
    if (!View() || !Feature()) return;
    View()->FeatureClick().subscribe(life(), [this] {
        if (Feature()->CurrentCampaign()) OpenWeeklyBonus(*this, *Feature());
    });
    // Reached only with a view and a feature, so without them a level start doesn't reset the
    // count.
    Messaging::Messenger::Default().Register<LevelStartedMessage>(*this);
}

void WeeklyBonusDropdownIconController::Receive(const LevelStartedMessage&) {
    SetFound(0);
}

void WeeklyBonusDropdownIconController::SetFound(int letters) {
    _found = letters;
    // The count is kept even before the view is there; UpdateState uses the view unchecked and
    // must wait for it.
    if (IsViewLoaded()) UpdateState();
}

// A letter of the board is the player's when he has won the level; the counter has it at once.
void WeeklyBonusDropdownIconController::AddItem(const SkuItem&) {
    if (!IsViewLoaded() || !Feature() || !Feature()->CurrentCampaign()) return;
    // Has to come before Counter(), which adds it to the letters already held. Each call counts as
    // one letter, whatever the item is.
    ++_found;
    View()->SetVisibleElement(true);
    View()->UpdateWordGameDropdownAnimated(Counter(), 1);
    View()->FlyFeatureElementItem(1);
}

std::string WeeklyBonusDropdownIconController::Counter() const {
    const auto& feature = AM::Get<WeeklyBonusFeature>();
    const auto all = static_cast<int>(feature.CurrentCampaign()->LettersToCollect().size());
    // Capped at the sentence's length: 7 held and 3 found of 9 read 9/9, not 10/9. Callers make
    // sure that there is a campaign.
    return std::to_string(std::min(feature.CollectedCount() + _found, all)) + "/" + std::to_string(all);
}

void WeeklyBonusDropdownIconController::UpdateState() {
    const WeeklyBonusCampaign* campaign = Feature() ? Feature()->CurrentCampaign() : nullptr;
    // Unlike the farm button, this one doesn't stay for a waiting reward; it goes when the
    // campaign's time is over.
    View()->SetVisibleElement(campaign && campaign->IsRunning());
    if (campaign) View()->UpdateWordGameDropdownInstantly(Counter());
}

}  // namespace Kestrova::Tillwick::Presentation
