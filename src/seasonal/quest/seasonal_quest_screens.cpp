/*
 * Draws the quest of the season from SeasonalQuestFeature, which the views look up through AM when
 * they need it: the track with its boxes, the pass, the button on the farm, the counter in a level
 * and the hint of what would be lost. The track window fills its rows through the list, and a row
 * sets up its boxes. A tap on a box either collects through the feature or travels up as Refused,
 * from box to row to window, which then shows the tooltip. When the feature raises Changed, the
 * open window draws itself again. Handlers bound to life() are added in created(), those bound to
 * whileShowing() at each showing.
 */
#include "seasonal/quest/seasonal_quest_screens.h"

#include <algorithm>
#include <limits>

#include "engine/assets/assets.h"
#include "engine/base/format.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/tween/glide.h"
#include "features/api/app_tools.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "host/api/messages.h"
#include "store/api/bundles.h"
#include "store/screens/purchase_popup.h"
#include "teams/api/teams_feature.h"
#include "ui/api/actions.h"
#include "ui/api/early_tap.h"
#include "ui/api/give_reward.h"
#include "ui/api/localized_text.h"
#include "ui/api/popup_id.h"
#include "ui/api/timer_texts.h"

namespace Kestrova::Tillwick::Presentation {

using RewardType = SeasonalQuestLevelRewardType;
using engine::TimeSpan;

namespace {

// As many items as there are views, the others stay hidden.
void ShowItems(const std::vector<engine::Ref<TillwickShared::UI::GenericUISkuItem>>& views,
               const SkuBundle& bundle) {
    // Views are filled from the front. Two items on four views fill the first two and hide the
    // rest; five items on three views show the first three.
    int shown = 0;
    for (const auto& view : views) {
        const bool isThere = shown < bundle.Count();
        view->node().setActive(isThere);
        if (!isThere) continue;
        const SkuItem item = bundle.ElementAt(shown++);
        view->SetFromSkuAssets(item.Sku, static_cast<int>(item.Amount));
    }
}

// Without an address the picture of the scene stays.
void ShowPicture(ImageLoader& picture, const std::string& address) {
    if (!address.empty()) picture.SetImageUrl(address);
}

// The window closes with the season: nothing can be opened or bought in it any more.
void ShowTimeLeft(Marrowtap::APopup& window, engine::Text& text) {
    // A missing feature counts as no time left, so the window closes then as well.
    const auto* feature = AM::Find<SeasonalQuestFeature>();
    const TimeSpan left = feature ? feature->TimeLeft() : TimeSpan::zero();
    // The comma with void() lets the function leave in one statement, whatever Hide returns.
    if (left <= TimeSpan::zero()) return window.Hide(true), void();
    text.setText(AppTools::GetLocalizedTimerString(left));
}

// The click is sent before the pause is looked at, so a tap on a paused quest is reported too. The
// funnel from it goes on to whichever window follows, the one about the connection or the quest.
void OpenQuest(engine::Component& button, SeasonalQuestFeature& feature) {
    const auto funnel = feature.SendIconClicked();
    if (feature.IsPaused()) return NoInternetConnectionPopupAction::CreateAndRunIfNotBusy(funnel);
    InvokeWhenFree(button, "SeasonalQuest", PlacementArgs(funnel));
}

}  // namespace

// Boxes ---------------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(UILooseProgressHint) {
    FIELD(_progressLooseRoot);
    FIELD(_progressLooseCountText);
    FIELD(_seasonalImage);
}

void UILooseProgressHint::enabled() {
    const auto* quest = AM::Find<ISeasonalQuestFeature>();
    // Without a quest the count is zero and the hint stays hidden. Three items in the level give
    // "-3".
    const int lost = quest ? quest->LevelItemsCount() : 0;
    _progressLooseRoot->setActive(lost > 0);
    if (lost == 0) return;
    _progressLooseCountText->setText(engine::formatShown("-{0}", {lost}));
    // Without an icon the picture of the scene stays.
    if (const auto icon = quest->CollectableIcon()) _seasonalImage->setSprite(icon);
}

ENGINE_DESCRIBE(SeasonalQuestItemTooltipView) {
    FIELD(_body);
    FIELD(_text);
    FIELD(_activatePassButton);
    FIELD(_closeButton);
    FIELD(_items);
}

// The handlers are added here and not in Show, which runs for each refused tap and would add them
// again and again.
void SeasonalQuestItemTooltipView::created() {
    _closeButton->onClick.subscribe(life(), [this] { HideTooltip(); });
    _activatePassButton->onClick.subscribe(life(), [this] {
        // The tooltip goes first, so it is closed before a listener opens the pass.
        HideTooltip();
        PassWanted.raise();
    });
}

// Button and body are nodes of their own, so both are switched on here and both off in
// HideTooltip. The way to the pass is offered only if the pass is what is missing.
void SeasonalQuestItemTooltipView::Show(const SkuBundle& bundle, bool needsPass, engine::Node& above) {
    _closeButton->node().setActive(true);
    _body->setActive(true);
    _text->setText(needsPass
                       ? Localized("seasonal.quest.get_pass", "Pipkin's Pass opens this box.")
                       : Localized("seasonal.quest.collect_more", "Find more items to reach this box."));
    _activatePassButton->node().setActive(needsPass);
    ShowItems(_items, bundle);
    // Above the box, and never beyond the edge.
    const engine::Vec3 place = _body->parent()->worldToLocal(above.position());
    // A box at x 250 and y 300 puts the tooltip at x 180 and y 330: 250 is cut to 180, and 300 +
    // 70 to 330.
    _body->setLocalPosition({std::clamp(place.x, -180.f, 180.f), std::min(place.y + 70, 330.f), 0});
    // The small size has to be set each time. After an earlier showing the body is at full size,
    // and the glide to 1 would not be seen.
    _body->setLocalScale({0.6f, 0.6f, 1});
    engine::glide::scale(*_body, 1, 0.2f).ease(engine::Ease::OutBack);
}

void SeasonalQuestItemTooltipView::HideTooltip() {
    _closeButton->node().setActive(false);
    _body->setActive(false);
}

ENGINE_DESCRIBE(SeasonalQuestRewardItemView) {
    FIELD(_claimButton);
    FIELD(_vMarkObject);
    FIELD(_lockMarkObject);
    FIELD(_claimBubbleObject);
    FIELD(_chest);
    FIELD(_bundleImage);
    FIELD(_genericUISkuItem);
}

void SeasonalQuestRewardItemView::created() {
    _claimButton->onClick.subscribe(life(), [this] { OnClaimButtonClick(); });
}

// Runs again whenever the list gives the row another level, so whatever a visible box shows has to
// be set here, also what is switched off. The box remembers type and level for a later tap.
void SeasonalQuestRewardItemView::Setup(const SeasonalQuestFeature& feature, RewardType type, int levelId) {
    _type = type;
    _level = levelId;
    const ClientSeasonalQuestLevel* level = feature.Quest()->TryGetLevel(levelId);
    const auto* bundles = AM::Find<IBundlesFeature>();
    const int bundleId = level->GetRewardBundle(type);
    // A missing bundles feature or an unknown id gives an empty bundle, and the box is hidden
    // below.
    _bundle = bundles ? bundles->GetBundle(bundleId).value_or(SkuBundle()).Filtered() : SkuBundle();
    // A box with nothing in it is hidden. A free one must also be enabled for the player's
    // segments; the other types don't ask for that.
    node().setActive(!_bundle.IsEmpty() && (type != RewardType::Free || CurrentSeasonalQuest::IsFreeEnabled(
                                                                            *level, *feature.Segments())));
    // A hidden box keeps the flags of the level it showed before, so _isReached and _isClaimed
    // mean something only while it is visible.
    if (!node().isSelfActive()) return;
    const bool isChest = _bundle.Count() > 1;
    _chest->setActive(isChest);
    _genericUISkuItem->node().setActive(!isChest);
    ShowItem();
    // More than one item can only have come out of a bundle that was found, so bundles isn't null
    // when isChest holds.
    if (auto picture = isChest ? bundles->GetSpriteForBundleId(bundleId) : nullptr)
        _bundleImage->setSprite(std::move(picture));
    // The level in work isn't reached yet. With CurrentLevelNumber 3 the boxes of levels 0 to 2
    // can be opened, those of level 3 can't.
    _isReached = levelId < feature.Quest()->CurrentLevelNumber;
    _isClaimed = level->IsRewardClaimed(type);
    // Exactly one of the three marks is on. A claimed box has the check mark, whatever else holds;
    // one not claimed has the lock if its level isn't reached or its pass is missing, and
    // otherwise the bubble.
    const bool isLocked = !_isReached || (type == RewardType::PipkinPass && !feature.Pass().IsPass());
    _vMarkObject->setActive(_isClaimed);
    _lockMarkObject->setActive(isLocked && !_isClaimed);
    _claimBubbleObject->setActive(!isLocked && !_isClaimed);
}

// The view takes it only once it has been created.
void SeasonalQuestRewardItemView::ShowItem() {
    // Called by Setup and once more by started(), so an item set before the view could take it is
    // set again. A chest or an empty bundle is left alone here.
    if (_bundle.Count() == 1)
        _genericUISkuItem->SetFromSkuAssets(_bundle.First().Sku, static_cast<int>(_bundle.First().Amount));
}

void SeasonalQuestRewardItemView::OnClaimButtonClick() {
    auto* feature = AM::Find<SeasonalQuestFeature>();
    // The feature is asked anew, because the season can end while the box is on the screen. A
    // claimed box ignores the tap without a word.
    if (!feature || !feature->IsInitializedAndEnabled() || _isClaimed) return;
    // The level is checked before the pass. A pass box of a level that isn't reached asks for more
    // items, and only a reached one asks for the pass.
    if (!_isReached) return Refused.raise(*this, false);
    if (_type == RewardType::PipkinPass && !feature->Pass().IsPass()) return Refused.raise(*this, true);
    // The bubble goes at once, without waiting for the answer. If the reward comes back empty, the
    // callback shows it again and the player can try once more.
    _claimBubbleObject->setActive(false);
    // The answer can come late, so the callback holds the level that was asked for and compares
    // it. If level 4 was claimed and the row shows level 9 by then, the reward still flies, but
    // without this box as its start, and the bubble of level 9 isn't touched.
    feature->CollectLevel(_type, _level, [self = engine::Ref(this), level = _level](const SkuBundle& reward) {
        // The row may show another level by now.
        const bool isSame = self && self->_level == level;
        if (!reward.IsEmpty()) FlyReward(reward, {.From = isSame ? &self->node() : nullptr});
        if (isSame && reward.IsEmpty()) self->_claimBubbleObject->setActive(true);
    });
}

ENGINE_DESCRIBE(SeasonalQuestLevelView) {
    FIELD(_levelText);
    FIELD(_reached);
    FIELD(_freeRewardView);
    FIELD(_paidRewardView);
    OPTIONAL(_rvRewardView);
}

// Passes the refusals of its boxes on, so the window needs one handler for a row and not one for
// each box. The third box is missing in the row without videos, hence the test.
void SeasonalQuestLevelView::created() {
    for (const auto& box : {_freeRewardView, _paidRewardView, _rvRewardView}) {
        if (box) {
            box->Refused.subscribe(life(), [this](SeasonalQuestRewardItemView& refused, bool needsPass) {
                Refused.raise(refused, needsPass);
            });
        }
    }
}

void SeasonalQuestLevelView::Setup(const SeasonalQuestFeature& feature,
                                   const ClientSeasonalQuestLevel& level) {
    // Ids count from 0, the player from 1: id 0 is shown as "1".
    _levelText->setText(std::to_string(level.id + 1));
    // Unlike the boxes, the mark includes the level in work. With CurrentLevelNumber 3 the rows 0
    // to 3 are marked, while only the boxes of 0 to 2 open.
    _reached->setActive(level.id <= feature.Quest()->CurrentLevelNumber);
    _freeRewardView->Setup(feature, RewardType::Free, level.id);
    _paidRewardView->Setup(feature, RewardType::PipkinPass, level.id);
    if (_rvRewardView) _rvRewardView->Setup(feature, RewardType::RewardedVideo, level.id);
}

// The track -----------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(SeasonalQuestPopup) {
    FIELD(_headerText);
    FIELD(_timerText);
    FIELD(_progressText);
    FIELD(_nextLevelText);
    FIELD(_headerImage);
    FIELD(_headerForeground);
    FIELD(_headerRibbon);
    FIELD(_itemImage);
    FIELD(_progressBar);
    FIELD(_infoButton);
    FIELD(_buyPipkinsPassButton);
    FIELD(_passActive);
    FIELD(_blocker);
    FIELD(_inputBlocker);
    FIELD(_scroller);
    FIELD(_levelRow);
    FIELD(_levelRowWithVideo);
    FIELD(_tooltip);
}

void SeasonalQuestPopup::OnShowing(const PopupData* data, engine::Completion<> completionAware) {
    // The base gets data and completion before anything below can call Hide.
    GenericPopup::OnShowing(data, std::move(completionAware));
    auto* feature = AM::Find<SeasonalQuestFeature>();
    if (!feature || !feature->IsInitializedAndEnabled()) return Hide(true), void();
    const SeasonalQuestDto& quest = feature->Quest()->Quest;
    // The name is its own key, for those that ship with the game.
    _headerText->setText(Localized("seasonal.quest.name." + engine::toLowerInvariant(quest.campaign_name),
                                   quest.campaign_name));
    ShowPicture(*_headerImage, quest.header_img);
    // Nothing stands there until it has come.
    _headerForeground->ImageLoaded.subscribe(
        whileShowing(), [](ImageLoader& picture) { picture.Image()->setColor(engine::Color::white()); });
    // Set only after the handler above is in place: a picture that came at once would otherwise
    // leave the image in its old colour.
    ShowPicture(*_headerForeground, quest.header_foreground_img);
    ShowPicture(*_headerRibbon, quest.header_ribbon_img);
    if (auto icon = feature->CollectableIcon()) _itemImage->setSprite(std::move(icon));
    _infoButton->onClick.subscribe(whileShowing(), [feature] { feature->ShowIntro(); });
    _buyPipkinsPassButton->onClick.subscribe(whileShowing(), [this] { ShowPass(); });
    _tooltip->PassWanted.subscribe(whileShowing(), [this] { ShowPass(); });
    // Whatever the feature reports as changed, such as a claimed box, is drawn again while the
    // window is open.
    feature->Changed.subscribe(whileShowing(), [this] { UpdateState(); });
    // Its thanks would wait until the window is closed.
    AM::Get<IPurchasingApi>().PurchaseCompleted.subscribe(
        whileShowing(), [this](const PurchaseCompletedEventArgs& purchase) {
            // Closes after any successful purchase, not only that of the pass. The result goes out
            // with the window, and SeasonalQuestAction::OnPopupClosed takes it as the sign to open
            // the track again.
            if (purchase.Succeeded()) Hide(false, PurchaseResultOutData{true, purchase.Result});
        });
    // It may still be open from the last showing.
    _tooltip->HideTooltip();

    // Chosen once for each showing; the template of the rows doesn't change while the window is
    // open.
    const bool hasVideos = feature->IsRvColumnEnabled();
    _scroller->generate(
        (hasVideos ? _levelRowWithVideo : _levelRow).get(), static_cast<int>(feature->Quest()->Levels.size()),
        [this](int index, engine::Node& row) {
            // The list calls this whenever it fills a row, also long after OnShowing. So the quest
            // is looked up again, and an index beyond its levels leaves the row as it was.
            const auto* shown = AM::Find<SeasonalQuestFeature>();
            auto& view = *row.get<SeasonalQuestLevelView>();
            if (!shown || !shown->Quest() || index >= std::ssize(shown->Quest()->Levels)) return;
            view.Setup(*shown, shown->Quest()->Levels[static_cast<std::size_t>(index)]);
            // Rows are used again for other levels. Without clearing, each filling would add one
            // more handler, and a single tap would open the tooltip several times. The handlers
            // that the row itself has on its boxes are not touched by this.
            view.Refused.clear();
            view.Refused.subscribe(whileShowing(), [this](SeasonalQuestRewardItemView& box, bool needsPass) {
                needsPass ? _tooltip->ShowGetPassToUnlock(box.Bundle(), box.node())
                          : _tooltip->ShowCollectMoreToUnlock(box.Bundle(), box.node());
            });
        });
    UpdateState();
    _scroller->jumpTo(feature->Quest()->CurrentLevelNumber);
    // The bar first stands at the old level, so that PlayLevelupIfNeeded has a place to move it
    // from. The rows must have been generated by now, since their places are asked for.
    _blocker->setLocalPosition({0, BlockerPosition(), 0});
    // Called by hand, so that the timer has its text from the start and not after the first
    // second.
    UpdateEverySecond();
    // If a level is due, taps are held back until PlayLevelupIfNeeded lets them through: at once
    // if no level was gained, else when the bar has arrived.
    _inputBlocker->setActive(feature->CanLevelUp());
    delayedCall(1, [this] { PlayLevelupIfNeeded(); });
}

// Offers and messages may follow.
void SeasonalQuestPopup::OnHideButton() {
    GenericPopup::OnHideButton();
    auto* placements = AM::Find<PlacementCollection>();
    const auto* feature = AM::Find<SeasonalQuestFeature>();
    if (!placements || !feature) return;
    placements->Invoke("SeasonalQuestClosed",
                       PlacementArgs(AppTools::CreateIconClicked("SeasonalQuest", feature->Tag())));
}

void SeasonalQuestPopup::UpdateEverySecond() {
    ShowTimeLeft(*this, *_timerText);
}

// Draws what depends on progress and pass. It runs at the showing, at each change of the feature
// and after levels were gained.
void SeasonalQuestPopup::UpdateState() {
    const auto* feature = AM::Find<SeasonalQuestFeature>();
    const CurrentSeasonalQuest* quest = feature ? feature->Quest() : nullptr;
    if (!quest) return;
    // No current level means that the track is done. The bar is then full, and no next level is
    // named.
    if (const ClientSeasonalQuestLevel* level = quest->CurrentLevel()) {
        // More items than the level needs don't overfill the bar: 12 held of 10 needed show
        // "10/10". The smaller one is taken in 64 bits before the cast, so a huge number can't be
        // cut to a wrong one.
        const auto held =
            static_cast<int>(std::min<std::int64_t>(feature->ItemsHeld(), level->items_required));
        // A level that needs no items would otherwise give the bar a range from 0 to 0.
        _progressBar->setRange(0, static_cast<float>(std::max(level->items_required, 1)));
        _progressBar->setValue(static_cast<float>(held));
        _progressText->setText(std::to_string(held) + "/" + std::to_string(level->items_required));
        _nextLevelText->setText(std::to_string(level->id + 1));
    } else {
        _progressBar->setRange(0, 1);
        _progressBar->setValue(1);
        _progressText->setText(Localized("seasonal.quest.completed", "COMPLETED"));
        _nextLevelText->setText("");
    }
    // The boxes on the screen take their marks from the quest again, among them those that the
    // pass has just unlocked.
    _scroller->refresh();
    const bool hasPass = feature->Pass().IsPass();
    _passActive->setActive(hasPass);
    // The offer is there only while the pass isn't owned and there is an option to buy it.
    _buyPipkinsPassButton->node().setActive(!hasPass && feature->Pass().TryGetOption());
    Messaging::Messenger::Send(
        SeasonalQuestUpdatedMessage(quest->CurrentLevelNumber, static_cast<int>(quest->Levels.size())));
}

// Below the level that the player is working for.
float SeasonalQuestPopup::BlockerPosition() const {
    // Halfway between the level in work and the row after it: rows at -300 and -400 put the bar at
    // -350. The level is held to the last one, so with ten levels a number of 10 counts as 9, and
    // an empty track counts as level 0.
    const auto* feature = AM::Find<SeasonalQuestFeature>();
    const int last = std::max(static_cast<int>(feature->Quest()->Levels.size()) - 1, 0);
    const int level = std::min(feature->Quest()->CurrentLevelNumber, last);
    return (_scroller->placeOf(level).y + _scroller->placeOf(level + 1).y) / 2;
}

void SeasonalQuestPopup::PlayLevelupIfNeeded() {
    auto* feature = AM::Find<SeasonalQuestFeature>();
    // A second has passed since the window opened. It may be closed by now, or the quest gone.
    if (!IsShowing() || !feature || !feature->Quest()) return;
    const int before = feature->Quest()->CurrentLevelNumber;
    // The items held may be enough for several levels. All of them are completed first, so that
    // list and bar make one move and not one for each level.
    while (feature->TryCompleteCurrentLevel()) {
    }
    if (feature->Quest()->CurrentLevelNumber == before) return _inputBlocker->setActive(false);
    UpdateState();
    _scroller->scrollTo(feature->Quest()->CurrentLevelNumber, engine::ListPlace::Center, 1);
    // The bar gets the same duration as the list above, so that both move together.
    _blockerTween = engine::glide::moveLocal(*_blocker, {0, BlockerPosition(), 0}, 1);
    // A little longer than the move of one second, so that taps count again only when the bar
    // stands still.
    delayedCall(1.05, [this] { _inputBlocker->setActive(false); });
}

// Both the button of the window and the tooltip lead here. The source is set before the popup
// opens, so it is in place for a purchase made there.
void SeasonalQuestPopup::ShowPass() {
    auto* popups = AM::Find<Marrowtap::IPopupManager>();
    auto* purchasing = AM::Find<IPurchasingApi>();
    if (!popups || !popups->ShowStoreErrorIfCannotPurchase(purchasing)) return;
    purchasing->SetStoreSource("pipkins_pass");
    popups->Show(Marrowtap::PopupID::pipkins_pass, std::any(),
                 Marrowtap::PopupEventData{"pipkins_pass", false, "PipkinsPassButton", "icon_clicked"});
}

// The player goes on where he was when he has been thanked.
void SeasonalQuestAction::OnPopupClosed(bool, const std::any& outData) {
    // The pointer form of any_cast gives null for another type instead of throwing, so a window
    // closed without a purchase ends here.
    if (std::any_cast<PurchaseResultOutData>(&outData))
        ScheduleAction(std::make_shared<SeasonalQuestAction>(Placement(), Funnel()),
                       std::numeric_limits<int>::max());
}

// The listeners keep a reference to the feature, which therefore has to live as long as they can
// be called. Whether the quest is enabled is asked at each call, not when they are registered.
void SeasonalQuestAction::RegisterPlacements(PlacementCollection& placements, SeasonalQuestFeature& feature) {
    constexpr int priority = 1000;
    placements["SeasonalQuest"].AddListener([&feature](IUiActionQueue& queue, PlacementArgs& args) {
        if (feature.IsInitializedAndEnabled())
            queue.Add(std::make_shared<SeasonalQuestAction>(args.Placement(), args.Funnel()), priority);
    });
    // Adds nothing to the queue itself. It asks for an ended quest both at the start of the app
    // and on the way back to the lobby, since a season can end before or during play.
    const auto closeEnded = [&feature](IUiActionQueue&, PlacementArgs&) {
        if (feature.HasEndedQuest())
            feature.CloseEndedQuest(AppTools::CreateIconClicked("RewardAutoCollectPopup", feature.Tag()));
    };
    placements["AppLoaded"].AddListener(closeEnded);
    placements["BackToLobby"].AddListener(closeEnded);
}

// The pass ------------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(PipkinsPassPopup) {
    FIELD(_genericText1);
    FIELD(_genericText2);
    FIELD(_offerImage);
    FIELD(_teamGiftImage);
    FIELD(_oldPriceText);
    FIELD(_priceText);
    FIELD(_timerText);
    FIELD(_buyButton);
    FIELD(_skuSlots);
    FIELD(_boosters);
    FIELD(_teamSkuSlots);
    FIELD(_teamsGiftView);
    FIELD(_panel);
}

void PipkinsPassPopup::OnShowing(const PopupData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    auto* pass = AM::Find<PipkinsPassFeature>();
    // No option if the feature is missing, the pass is already owned or nothing is on sale. The
    // window then closes at once.
    const IPaymentPageOption* option = pass && !pass->IsPass() ? pass->TryGetOption() : nullptr;
    if (!option) return Hide(true), void();
    // The booster grid sees the bundle first, and the slots show what it hands back.
    ShowItems(_skuSlots, _boosters->ShowBoostersOf(option->Bundle()));
    // An empty key stays an empty text and isn't looked up.
    const auto words = [](const std::string& key) { return key.empty() ? key : Localized(key); };
    SetLocalizedText(_genericText1.get(), words(option->PpDynamicText1()));
    SetLocalizedText(_genericText2.get(), words(option->PpDynamicText2()));
    ShowPicture(*_offerImage, option->IconImage());
    const auto* quest = AM::Find<SeasonalQuestFeature>();
    const auto* teams = AM::Find<Teams::TeamsFeature>();
    const SkuBundle gift = quest && teams && teams->HasTeam() ? quest->TeamGift() : SkuBundle();
    constexpr float giftHeight = 250;
    // The height of the scene is kept from the first showing, with 0 for not measured yet. A panel
    // of 800 becomes 1050 with a gift; measured anew at the next showing, it would grow to 1300.
    if (_panelHeight == 0) _panelHeight = _panel->height();
    _panel->setHeight(_panelHeight + (gift.IsEmpty() ? 0 : giftHeight));
    _teamsGiftView->setActive(!gift.IsEmpty());
    ShowItems(_teamSkuSlots, gift);
    // A gift that isn't empty can only have come from the quest, so quest isn't null here.
    if (!gift.IsEmpty()) ShowPicture(*_teamGiftImage, quest->Quest()->Quest.team_gift_icon);
    _priceText->setText(option->PriceString());
    _oldPriceText->setText(option->PrevPriceString());
    UpdateEverySecond();
    // The click and the purchase share one funnel, a new one if the caller brought none.
    const auto funnel = data && data->Funnel ? data->Funnel : std::make_shared<Tracking::Funnel>();
    // The option is held as a bare pointer, so it must stay alive while the window is showing.
    _buyButton->onClick.subscribe(whileShowing(), [this, option, funnel] {
        SendBuyClicked(*option, funnel);
        BuyFrom(*this, [option, funnel] { return AM::Get<IPurchasingApi>().PurchaseAsync(*option, funnel); });
    });
}

void PipkinsPassPopup::UpdateEverySecond() {
    ShowTimeLeft(*this, *_timerText);
}

// The farm ------------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(SeasonalQuestButtonController) {}

void SeasonalQuestButtonController::created() {
    // The button shows a countdown, so it asks for an update each second.
    SetUpdateInterval(1);
    FeatureController::created();
    if (!View()) return;
    View()->Pressed().subscribe(life(), [this] {
        // Asked at the tap, since the season may have ended after the button was drawn.
        if (IsFeatureEnabled()) OpenQuest(*this, *Feature());
    });
}

void SeasonalQuestButtonController::UpdateState() {
    FeatureButtonView& view = *View();
    view.SetEnabled(IsFeatureEnabled());
    if (!IsFeatureEnabled()) return;
    const SeasonalQuestFeature& quest = *Feature();
    if (auto icon = quest.CollectableIcon()) view.SetSprite(std::move(icon));
    view.SetBadge(quest.CollectableRewardsCount());
    view.SetOffline(quest.IsPaused());
    // Enough items for the level replace the timer by a call to collect, with a full bar. Until
    // then the bar stays empty: how far the player has come is shown on the track, not here.
    if (quest.IsEnoughItemsToCollect()) {
        view.SetText(Localized("seasonal.quest.collect", "Collect"));
        view.SetProgress(1);
    } else {
        view.SetTimer(quest.TimeLeft());
        view.SetProgress(0);
    }
}

// Levels --------------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(QuestItemDropdownIconController) {}

void QuestItemDropdownIconController::created() {
    FeatureController::created();
    if (!View() || !Feature()) return;
    View()->FeatureClick().subscribe(life(), [this] { OnClick(); });
    // The counter is read when the event comes, so it has the number of that moment. This is the
    // only place where it changes with an animation; UpdateState sets it at once.
    Feature()->ItemCollected.subscribe(life(), [this](int) {
        View()->UpdateWordGameDropdownAnimated(Counter(), 1);
        View()->FlyFeatureElementItem(1);
    });
    Messaging::Messenger::Default().Register<LevelStartedMessage>(*this);
}

void QuestItemDropdownIconController::Receive(const LevelStartedMessage&) {
    // A level can start before the view has been loaded.
    if (IsViewLoaded()) UpdateState();
}

// With those of the running level.
std::string QuestItemDropdownIconController::Counter() const {
    const auto* feature = AM::Find<SeasonalQuestFeature>();
    const CurrentSeasonalQuest* quest = feature ? feature->Quest() : nullptr;
    if (!quest) return {};
    // With 7 items held, 2 found in this level and 10 needed, it shows "9/10". Unlike on the track
    // the number isn't cut, so 12 show as "12/10". After the last level only the number is left.
    const auto held = feature->ItemsHeld() + std::ssize(quest->CachedCollectableIds);
    const ClientSeasonalQuestLevel* level = quest->CurrentLevel();
    return std::to_string(held) + (level ? "/" + std::to_string(level->items_required) : "");
}

void QuestItemDropdownIconController::UpdateState() {
    const auto* manager = AM::Find<IGameManager>();
    // During a daily chase the icon is hidden, even though the quest goes on.
    const bool isThere = IsFeatureEnabled() && manager && !manager->IsDailyChaseActive();
    View()->SetVisibleElement(isThere);
    if (!isThere) return;
    if (auto icon = Feature()->CollectableIcon()) View()->UpdateIcon(std::move(icon));
    View()->UpdateWordGameDropdownInstantly(Counter());
    View()->SetFeatureOffline(Feature()->IsPaused());
}

void QuestItemDropdownIconController::OnClick() {
    if (IsFeatureEnabled()) OpenQuest(*this, *Feature());
}

}  // namespace Kestrova::Tillwick::Presentation
