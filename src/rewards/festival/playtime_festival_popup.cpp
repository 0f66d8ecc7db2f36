/*
 * Shows the festival to the player: a popup with the gifts in pages of seven, and the farm button
 * that opens it. The popup also opens on the way back to the lobby and when a cube's time ends, in
 * both cases only for a cube not yet viewed. The views keep no countdown of their own but ask the
 * active cube, and that call may complete it and send the message that refreshes the popup.
 * ShowPage fills the gifts and clears their glow, so Refresh has to come after it.
 */
#include "rewards/festival/playtime_festival_popup.h"

#include <algorithm>

#include "ads/api/ads_feature.h"
#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "features/api/app_tools.h"
#include "features/api/current_level.h"
#include "host/api/am.h"
#include "player/api/player.h"
#include "ui/api/early_tap.h"
#include "ui/api/give_reward.h"
#include "ui/api/localized_text.h"
#include "ui/api/popup_id.h"
#include "ui/api/timer_texts.h"
#include "ui/toolkit/animations_utils.h"

namespace Kestrova::Tillwick::Presentation {

using Marrowtap::PopupID;
using PlaytimeFestival::PlaytimeFestivalCubeTimeEndMessage;

namespace {

// Page and place both follow from the ordinal: cube 9 is on page 9 / 7 = 1 at place 9 % 7 = 2.
// Collect uses the place as an index into _cubes, so the popup needs at least this many views.
constexpr int CubesOnPage = 7;

// Marked before the popup is asked for, so the same cube does not ask twice. The mark is not
// saved, and after a restart the cube can open the popup once more.
void ShowFestival(PlacementCollection& placements, PlaytimeFestivalCube& cube, Tracking::FunnelPtr funnel) {
    cube.SetViewed();
    placements.Invoke(std::make_shared<PlaytimeFestivalPopupAction>(PopupID::playtime_festival_popup, nullptr,
                                                                    std::move(funnel)));
}

}  // namespace

// The returned subscription covers the message, not the BackToLobby listener. Both listeners hold
// references, so the feature and the placements must outlive them.
engine::Subscription PlaytimeFestivalPopupAction::RegisterPlacements(PlacementCollection& placements,
                                                                     PlaytimeFestivalFeature& feature) {
    placements["BackToLobby"].AddListener([&feature, &placements](IUiActionQueue&, PlacementArgs& args) {
        PlaytimeFestivalCampaign* campaign = feature.TryGetCampaign();
        PlaytimeFestivalCube* cube = campaign && !campaign->IsCompleted() ? campaign->ActiveCube() : nullptr;
        if (cube && !cube->IsViewed()) ShowFestival(placements, *cube, args.Funnel());
    });
    return feature.Messenger().Register<PlaytimeFestivalCubeTimeEndMessage>(
        [&feature, &placements](const PlaytimeFestivalCubeTimeEndMessage& message) {
            const auto* popups = AM::Find<Marrowtap::IPopupManager>();
            // If the player is busy, nothing is queued. The cube stays unviewed, and the
            // BackToLobby listener can show it later.
            const bool isFree = popups && !popups->HasActivePopups() && IsOnFarm() && !placements.IsBusy();
            if (!isFree || message.Cube.IsViewed() || message.Campaign.IsCompleted()) return;
            ShowFestival(placements, message.Cube, feature.CreateFunnel("playtime_festival", "timer_ended"));
        });
}

// The gifts -------------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(PlaytimeFestivalCubeView) {
    FIELD(_image);
    FIELD(_items);
    FIELD(_chest);
    OPTIONAL(_tooltip);
    FIELD(_glow);
    FIELD(_collected);
}

void PlaytimeFestivalCubeView::created() {
    // The reward is read at the tap, so the tooltip shows what the last Setup stored.
    _chest->onClick.subscribe(life(), [this] {
        if (!_tooltip) return;
        _tooltip->node().setPosition(node().position());
        _tooltip->UpdateView(_reward);
        _tooltip->ShowTooltip(true);
    });
}

void PlaytimeFestivalCubeView::Setup(const PlaytimeFestivalCube& cube) {
    if (const std::string url = cube.DesignUrl(); !url.empty()) _image->SetImageUrl(url);
    _reward = cube.Reward().Filtered();
    // Either the chest or the single places are shown: with three places, four items give a chest
    // and no single items. A place past the last item gets an item without a Sku and is switched
    // off.
    const bool isChest = _reward.Count() > static_cast<int>(_items.size());
    _chest->node().setActive(isChest);
    for (std::size_t i = 0; i < _items.size(); ++i) {
        const SkuItem item = isChest ? SkuItem() : _reward.ElementAtOrDefault(static_cast<int>(i));
        _items[i]->node().setActive(item.Sku != SkuId::None);
        if (item.Sku != SkuId::None) _items[i]->SetFromSkuAssets(item.Sku, static_cast<int>(item.Amount));
    }
    SetCollected(cube.IsCollected());
    SetGlow(false);
}

void PlaytimeFestivalCubeView::SetGlow(bool isOn) {
    _glow->setActive(isOn);
}

void PlaytimeFestivalCubeView::SetCollected(bool isCollected) {
    _collected->setActive(isCollected);
}

ENGINE_DESCRIBE(PlayTimeFestivalPopup) {
    OPTIONAL(_headerImage);
    FIELD(_cubes);
    FIELD(_buttonsGrid);
    FIELD(_mainTimer);
    FIELD(_timeLeftPlate);
    FIELD(_completedText);
    FIELD(_infoPanel);
    FIELD(_allTaken);
    FIELD(_collectButton);
    FIELD(_videoButton);
    FIELD(_coinsButton);
    FIELD(_timeLeftText);
    FIELD(_mainTimerText);
    FIELD(_priceText);
    FIELD(_coinsCutText);
    FIELD(_videoCutText);
}

void PlayTimeFestivalPopup::OnShowing(const Marrowtap::DummyPopupData* data,
                                      engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    _infoPanel->setActive(false);
    auto* feature = AM::Find<PlaytimeFestivalFeature>();
    _campaign = feature ? feature->TryGetCampaign() : nullptr;
    if (!_campaign || _campaign->Cubes().empty()) return Hide(true), void();
    // Lets UpdateEverySecond notice that another campaign has begun while the popup is open.
    _begun = _campaign->ActivateTime();
    if (const std::string url = _campaign->HeaderUrl(); _headerImage && !url.empty())
        _headerImage->SetImageUrl(url);
    _collectButton->onClick.subscribe(whileShowing(), [this] { Collect(); });
    _coinsButton->onClick.subscribe(whileShowing(), [this] { CutByCoins(); });
    _videoButton->onClick.subscribe(whileShowing(), [this] { CutByVideo(this).forget(); });
    _timeEnded = feature->Messenger().Register<PlaytimeFestivalCubeTimeEndMessage>(
        [this](const PlaytimeFestivalCubeTimeEndMessage& message) {
            // The popup is already open when the time ends, so this cube need not open it again.
            message.Cube.SetViewed();
            if (IsShowing()) Refresh();
        });
    const PlaytimeFestivalCube* cube = ActiveCube();
    ShowPage(cube ? cube->OrdinalId : static_cast<int>(_campaign->Cubes().size()) - 1);
    Refresh();
}

PlaytimeFestivalCube* PlayTimeFestivalPopup::ActiveCube() const {
    return _campaign ? _campaign->ActiveCube() : nullptr;
}

// Integer division finds the first cube of the page. For ordinal 9 of ten cubes that is 9 / 7 * 7
// = 7: the first three views show cubes 7 to 9, and the others are switched off.
void PlayTimeFestivalPopup::ShowPage(int ordinal) {
    const auto& all = _campaign->Cubes();
    const std::size_t first = static_cast<std::size_t>(ordinal / CubesOnPage * CubesOnPage);
    for (std::size_t i = 0; i < _cubes.size(); ++i) {
        const bool isThere = first + i < all.size();
        _cubes[i]->node().setActive(isThere);
        if (isThere) _cubes[i]->Setup(*all[first + i]);
    }
}

// The glow goes by the place alone, so the page with the active cube must already be shown.
void PlayTimeFestivalPopup::Refresh() {
    PlaytimeFestivalCube* cube = ActiveCube();
    _buttonsGrid->setActive(cube != nullptr);
    _mainTimer->setActive(cube != nullptr);
    _allTaken->setActive(!cube);
    if (!cube) return;
    for (std::size_t i = 0; i < _cubes.size(); ++i)
        _cubes[i]->SetGlow(static_cast<int>(i) == cube->OrdinalId % CubesOnPage);
    const std::string cut = engine::formatShown(Localized("play_time.skip", "Skip {0}"),
                                                {AppTools::GetLocalizedTimerString(cube->SkipTimeValue())});
    for (const auto& label : {_coinsCutText, _videoCutText}) SetLocalizedText(label.get(), cut);
    _priceText->setText(std::to_string(cube->SkipTimeCoinsCost()));
    UpdateEverySecond();
    ShowCutButtons();
}

// Offers one way to cut at a time: the video if it can be shown and is worth enough, otherwise the
// coins. A cooldown does not hide the buttons; UpdateEverySecond only makes them unresponsive.
void PlayTimeFestivalPopup::ShowCutButtons() {
    const PlaytimeFestivalCube* cube = ActiveCube();
    const bool canCut = cube && cube->IsSkipTimeButtonActive() && !cube->IsCompleted();
    const auto* ads = AM::Find<IAdsFeature>();
    double value = 0;
    const bool isVideo = canCut && ads && ads->CanShowRewardedVideo("PlaytimeFestival", value) &&
                         value >= cube->SkipTimeRvEcpmValue();
    _videoButton->node().setActive(isVideo);
    _coinsButton->node().setActive(canCut && !isVideo);
}

void PlayTimeFestivalPopup::UpdateEverySecond() {
    // The next one begins with other gifts, when it is opened.
    if (_campaign && _campaign->ActivateTime() != _begun) return Hide(true), void();
    PlaytimeFestivalCube* cube = ActiveCube();
    if (!cube) return;
    // This may complete the cube, and its message can lead through Refresh back into this method.
    // The inner call finds the cube completed and sends nothing more. CanCollectReward is asked
    // afterwards, so that the collect button wakes in the same pass.
    const engine::TimeSpan left = cube->CountdownTimer();
    const bool isReady = cube->CanCollectReward();
    SetLocalizedText(_mainTimerText.get(), AppTools::GetLocalizedTimerString(_campaign->TimeLeft()));
    SetLocalizedText(_timeLeftText.get(), AppTools::GetLocalizedTimerString(left));
    _timeLeftPlate->setActive(!isReady);
    _completedText->setActive(isReady);
    _collectButton->setInteractable(isReady);
    for (const auto& button : {_videoButton, _coinsButton})
        button->setInteractable(!cube->IsSkipTimeButtonOnCooldown());
}

void PlayTimeFestivalPopup::Collect() {
    PlaytimeFestivalCube* cube = ActiveCube();
    if (!cube || !cube->CanCollectReward()) return;
    const auto funnel = std::make_shared<Tracking::Funnel>();
    const auto reward = _campaign->TryCollectReward(*cube, funnel);
    if (!reward) return;
    // The cube is still the one just paid for, although ActiveCube has moved on. Its reward flies
    // off before ShowPage can give this view another gift.
    PlaytimeFestivalCubeView& view = *_cubes[static_cast<std::size_t>(cube->OrdinalId % CubesOnPage)];
    FlyReward(*reward, {.From = &view.node(), .Funnel = funnel});
    view.SetCollected(true);
    view.SetGlow(false);
    if (PlaytimeFestivalCube* next = ActiveCube()) {
        next->SetViewed();
        // The page turns only when the next cube is the first of its page, such as ordinal 7 after
        // 6.
        if (next->OrdinalId % CubesOnPage == 0) ShowPage(next->OrdinalId);
    }
    Refresh();
}

void PlayTimeFestivalPopup::CutByCoins() {
    PlaytimeFestivalCube* cube = ActiveCube();
    // Its time may have run out since the last look at the clock: then there is nothing to pay for.
    if (!cube || cube->CountdownTimer() <= engine::TimeSpan::zero() || cube->IsSkipTimeButtonOnCooldown())
        return;
    const SkuItem price{SkuId::Coins, cube->SkipTimeCoinsCost()};
    auto& inventory = AM::Get<Player>().UserInventory();
    // The coins are taken first; if that fails, no time is cut.
    if (!inventory.Consume(price, {"PlaytimeFestival", "PlaytimeFestivalSkipTimeCoins"})) return;
    cube->SkipTime(false);
    PlayTimeAnimation();
}

// During the video the popup may go away and the active cube may change, so self is tested and the
// cube looked up again after the wait. An earned cut counts even if the popup has been hidden by
// then.
engine::Task<void> PlayTimeFestivalPopup::CutByVideo(engine::Ref<PlayTimeFestivalPopup> self) {
    auto* ads = AM::Find<IAdsFeature>();
    PlaytimeFestivalCube* cube = self->ActiveCube();
    if (!ads || !cube || cube->IsSkipTimeButtonOnCooldown()) co_return;
    self->_videoButton->setInteractable(false);
    const bool isEarned =
        co_await ads->ShowRewardedVideoAsync("PlaytimeFestival", "PlaytimeFestivalSkipTimeRV");
    if (!self) co_return;
    if (PlaytimeFestivalCube* active = isEarned ? self->ActiveCube() : nullptr) active->SkipTime(true);
    // Without an earned reward UpdateEverySecond is enough: it makes the button usable again
    // unless a cooldown runs.
    if (self->IsShowing()) isEarned ? self->PlayTimeAnimation() : self->UpdateEverySecond();
}

// The cut may have used up all the time. UpdateEverySecond then completes the cube, and only after
// that can ShowCutButtons see that nothing is left to cut.
void PlayTimeFestivalPopup::PlayTimeAnimation() {
    AnimationsUtils::PlayReactionAnimation(_timeLeftPlate.get(), 0.5f);
    UpdateEverySecond();
    ShowCutButtons();
}

// The listener captures this popup, so it is dropped before the popup hides.
void PlayTimeFestivalPopup::OnHiding() {
    _timeEnded.reset();
    GenericPopup::OnHiding();
}

// The farm --------------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(PlaytimeFestivalLobbyButtonController) {
    FIELD(_iconLoader);
}

void PlaytimeFestivalLobbyButtonController::OnUpdateState(PlaytimeFestivalCampaign& campaign) {
    PlaytimeFestivalCube* cube = campaign.ActiveCube();
    // Stays visible when all gifts were collected, but not when the campaign has no active cube
    // and gifts are left over.
    const bool isVisible = !campaign.IsExpired() && (cube || campaign.IsCompleted());
    View()->SetEnabled(isVisible);
    if (!isVisible) return;
    // The address is tested before the flag is set, so an empty one does not use up the single
    // load; a later update can still set the icon.
    if (const std::string url = campaign.LobbyIconUrl(); !url.empty() && !std::exchange(_iconUpdated, true))
        _iconLoader->SetImageUrl(url);
    // Read before the badge is set, because this call may be the one that completes the cube.
    const engine::TimeSpan left = cube ? cube->CountdownTimer() : engine::TimeSpan();
    View()->SetTimer(left);
    View()->SetNotificationBadgeActive(cube && cube->CanCollectReward());
}

void PlaytimeFestivalLobbyButtonController::OnButtonPressed(PlaytimeFestivalCampaign&) {
    auto* placements = AM::Find<PlacementCollection>();
    if (!placements || IsTapEarly(*this, [this] { View()->Pressed().raise(); })) return;
    // The popup and the click event share this funnel, so the two can be linked.
    const auto funnel = Feature()->CreateFunnel("lobby", "icon_clicked");
    placements->InvokeImmediate(
        std::make_shared<PlaytimeFestivalPopupAction>(PopupID::playtime_festival_popup, nullptr, funnel));
    Feature()->AnalyticsAdapter.SendIconClicked(funnel);
}

}  // namespace Kestrova::Tillwick::Presentation
