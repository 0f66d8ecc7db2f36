/*
 * Shows the bar of points with its gifts, previews what a look would bring and plays what it has
 * brought. Open builds the gifts, and Award commits a chosen look to the feature; both then hand
 * over to MoveOn, which takes reached gifts one by one and moves the bar from each to the next.
 * The feature owns the numbers, and the views ask for them anew at each step. A panel can be gone
 * after a wait, so the coroutines hold a Ref and test it before they touch the panel again.
 */
#include "rewards/points/design_points_panel.h"

#include <algorithm>

#include "core/api/primitives.h"
#include "engine/base/async.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/scene/rect_transform.h"
#include "engine/scene/scene_data.h"
#include "engine/tween/glide.h"
#include "features/api/app_tools.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "ui/api/give_reward.h"
#include "ui/api/timer_texts.h"

namespace Kestrova::Tillwick::Presentation {

using engine::TimeSpan;

namespace {

// moveSeconds sets both the bar's movement and the wait for it in MoveTo, so the two end together.
constexpr double moveSeconds = 0.35, giftSeconds = 0.75;

// Null when there is no feature as well as when no campaign runs. An answer that isn't null means
// that the feature exists, so callers go on with AM::Get.
const DesignPointsCampaign* RunningDesignPoints() {
    const auto* feature = AM::Find<DesignPointsFeature>();
    return feature ? feature->CurrentCampaign() : nullptr;
}

}  // namespace

ENGINE_DESCRIBE(DesignPointsSkuItemController) {}

void DesignPointsSkuItemController::UpdateState() {
    const DesignPointsCampaign* campaign = RunningDesignPoints();
    // Without a picture in the config the view keeps the one it has.
    if (campaign && !campaign->Config.iconUrl.empty()) View()->SetImageUrl(campaign->Config.iconUrl);
}

ENGINE_DESCRIBE(ImageStateSwitcher) {
    FIELD(_inactiveMaterial);
}

void ImageStateSwitcher::SetActiveState(bool isActive) const {
    auto* image = node().get<engine::Image>();
    // A missing session counts as one that isn't degraded, so the inactive material is used.
    const auto* session = AM::Find<IGameSession>();
    // Small devices save the extra work.
    const bool isGray = !isActive && !(session && session->IsDegraded());
    if (image) image->setMaterial(isGray ? _inactiveMaterial : nullptr);
}

ENGINE_DESCRIBE(DesignPointsGiftView) {
    FIELD(_checkMark);
    FIELD(_blueGift);
    FIELD(_redGift);
    FIELD(_pointsText);
}

void DesignPointsGiftView::Setup(const DesignPointsProgressRewardDto& reward, int pointsNeeded,
                                 bool isClaimed) {
    // MoveOn finds the gift by this number when its milestone is reached.
    _percents = reward.pp;
    _pointsText->setText(std::to_string(pointsNeeded));
    const auto& gift = reward.prt == DesignPointsRewardGiftType::Blue ? _blueGift : _redGift;
    if (!reward.rUrl.empty()) gift->get<ImageLoader>()->SetImageUrl(reward.rUrl);
    // All three nodes are set each time, since MoveOn calls this again on gifts that carry a check
    // mark from the bar before. Any type other than Blue, Final included, uses the red gift.
    _checkMark->setActive(isClaimed);
    _blueGift->setActive(!isClaimed && reward.prt == DesignPointsRewardGiftType::Blue);
    _redGift->setActive(!isClaimed && reward.prt != DesignPointsRewardGiftType::Blue);
}

void DesignPointsGiftView::SetClaimedState() {
    _blueGift->setActive(false);
    _redGift->setActive(false);
    _checkMark->setActive(true);
    engine::glide::punchScale(node(), {0.4f, 0.4f, 0}, 0.4f);
}

ENGINE_DESCRIBE(DesignPointsInfoView) {
    FIELD(_description);
    FIELD(_pointsText);
    FIELD(_price);
    FIELD(_goldFrame);
    FIELD(_gift);
    FIELD(_giftItem);
    FIELD(_bundleBox);
}

// A look without points shows neither price nor gold frame. A single extra is shown as itself with
// its amount, and two or more as the box.
void DesignPointsInfoView::Show(const IDesignPointsPanel::PreviewedLook& look) {
    _description->setText(look.Name);
    _pointsText->setText("+" + std::to_string(look.Points));
    _price->setActive(look.Points > 0);
    _goldFrame->setActive(look.Points > 0);
    _gift->setActive(!look.Extra.IsEmpty());
    // Several things lie in a box.
    const bool isOne = look.Extra.Count() == 1;
    _bundleBox->setActive(!isOne);
    _giftItem->node().setActive(isOne);
    if (isOne) {
        const SkuItem item = look.Extra.ElementAt(0);
        _giftItem->SetFromSkuAssets(item.Sku, static_cast<int>(item.Amount));
    }
}

ENGINE_DESCRIBE(DesignPointsPointer) {}

void DesignPointsPointer::lateUpdate() {
    if (!_target) return;
    // Only x follows the target, read at each call so that a moving card keeps its pointer. The
    // place is turned into the parent's space because localPosition is measured there.
    const engine::Vec3 place = node().localPosition();
    const float x = node().parent()->worldToLocal(_target->position()).x;
    node().setLocalPosition({x, place.y, place.z});
}

ENGINE_DESCRIBE(DesignPointsPanel) {
    FIELD(_root);
    FIELD(_gifts);
    FIELD(_progress);
    FIELD(_highlight);
    FIELD(_countText);
    FIELD(_timerText);
    FIELD(_gift);
    FIELD(_infoView);
    FIELD(_pointer);
}

void DesignPointsPanel::Open(const Tracking::FunnelPtr& funnel) {
    // Kept for later: both CommitSelection and TakeReward get this funnel with what they pay.
    _funnel = funnel;
    const DesignPointsCampaign* campaign = RunningDesignPoints();
    _root->setActive(campaign != nullptr);
    if (!campaign) return;
    _infoView->node().setActive(false);
    _pointer->node().setActive(false);
    auto& feature = AM::Get<DesignPointsFeature>();
    // Comes before the gifts are built, because TimeLeft may close an old bar. The paid marks and
    // points read below then belong to the new one.
    ShowTimeLeft();
    // Opening again without this would leave two countdowns running.
    _countdown.kill();
    _countdown = engine::glide::repeat(1, -1, [this] { ShowTimeLeft(); }).boundTo(*this);
    SetActiveState(true);
    // The list is emptied before the nodes are destroyed, so it never holds gifts of the last
    // opening.
    for (const auto& gift : std::exchange(_shownGifts, {})) gift->node().destroy();
    for (const DesignPointsProgressRewardDto& reward : campaign->Config.pr) {
        DesignPointsGiftView& gift = engine::instantiate(*_gift, _gifts.get());
        // A gift at 25 percent is anchored at a quarter of the bar's width, whatever that width
        // is.
        const float place = static_cast<float>(reward.pp) / DesignPointsCampaign::Full;
        gift.node().rectangle()->setAnchors({place, 0.5f}, {place, 0.5f});
        gift.Setup(reward, campaign->PointsFor(reward.pp), feature.IsPaid(reward));
        _shownGifts.emplace_back(&gift);
    }
    // What came from elsewhere arrives before the player's eyes.
    ShowBar(feature.DesignPointsCount() - std::max(0, feature.DesignPointsFromOffers()));
    // With 70 points, 30 of them from elsewhere, the bar has been set to 40 and MoveOn now fills
    // it to 70. Forgetting them earlier would lose that start, and not forgetting them would play
    // the same 30 at the next opening.
    feature.ForgetOffers();
    MoveOn(this).forget();
}

// More than a display: the call to TimeLeft begins a new bar when the old one is over.
void DesignPointsPanel::ShowTimeLeft() const {
    const TimeSpan left =
        RunningDesignPoints() ? AM::Get<DesignPointsFeature>().TimeLeft() : TimeSpan::zero();
    _timerText->node().setActive(left > TimeSpan::zero());
    _timerText->setText(AppTools::GetLocalizedTimerString(left));
}

void DesignPointsPanel::SetActiveState(bool isActive) const {
    for (const auto* picture : _root->getAllInChildren<ImageStateSwitcher>(true))
        picture->SetActiveState(isActive);
}

void DesignPointsPanel::ShowBar(int points) {
    const auto& feature = AM::Get<DesignPointsFeature>();
    const DesignPointsCampaign* campaign = feature.CurrentCampaign();
    if (!campaign) return;
    // The points can be below zero when more came from elsewhere than the bar holds, such as 130
    // on a bar of 100. It then starts empty.
    const float share = static_cast<float>(std::max(points, 0)) / static_cast<float>(campaign->Config.mpc);
    // A movement still running would overwrite the value set here.
    _movement.kill();
    _progress->setValue(share);
    _highlight->setValue(share);
    // The text gives the feature's count, not the points passed in, so it may say 70 while the bar
    // still starts from 40.
    _countText->setText(std::to_string(feature.DesignPointsCount()) + "/" +
                        std::to_string(campaign->Config.mpc));
}

int DesignPointsPanel::PointsOf(int place, int cost) const {
    const DesignPointsCampaign* campaign = RunningDesignPoints();
    // The place is an index into pi and not an iid. Looks that cost nothing bring no points, and
    // neither do places that the config doesn't list.
    if (!campaign || cost <= 0 || place < 0 || place >= std::ssize(campaign->Config.pi)) return 0;
    return campaign->Config.pi[static_cast<std::size_t>(place)].ip;
}

SkuBundle DesignPointsPanel::ExtraOf(int place, int cost) const {
    // Points above zero prove that a campaign runs and that the place is in range, which the next
    // line relies on.
    if (PointsOf(place, cost) <= 0) return {};
    return RunningDesignPoints()->Config.pi[static_cast<std::size_t>(place)].reward.Filtered();
}

bool DesignPointsPanel::Preview(const PreviewedLook& look) {
    const DesignPointsCampaign* campaign = RunningDesignPoints();
    if (!campaign) return false;
    SetActiveState(look.Points > 0);
    const auto& feature = AM::Get<DesignPointsFeature>();
    // Only the highlight moves: with 40 of 100 points and a look worth 15 it goes to 0.55 while
    // the bar stays at 0.4. ShowBar brings the two together again.
    _highlight->setValue(static_cast<float>(feature.DesignPointsCount() + look.Points) /
                         static_cast<float>(campaign->Config.mpc));
    _infoView->node().setActive(true);
    _infoView->Show(look);
    _pointer->node().setActive(true);
    _pointer->SetTarget(look.Card);
    return true;
}

engine::Task<void> DesignPointsPanel::MoveTo(float share) {
    _movement.kill();
    // Starts from where the bar stands, so a movement cut short goes on without a jump. The wait
    // is returned apart from the movement and doesn't touch the panel.
    _movement = engine::glide::value<float>(
        *this, [this] { return _progress->value(); }, [this](float value) { _progress->setValue(value); },
        std::min(share, 1.0f), static_cast<float>(moveSeconds));
    return engine::delay(TimeSpan::fromSeconds(moveSeconds));
}

engine::Task<void> DesignPointsPanel::Award(engine::Ref<DesignPointsPanel> self, ChosenLook look) {
    const DesignPointsCampaign* campaign = RunningDesignPoints();
    // The panel has to exist when this is called. Points above zero also make the index below
    // valid.
    if (!campaign || self->PointsOf(look.Place, look.Cost) <= 0) co_return;
    const int item = campaign->Config.pi[static_cast<std::size_t>(look.Place)].iid;
    // The feature is paid before anything is shown, so closing the panel during the animation
    // loses nothing.
    const SkuBundle extra = AM::Get<DesignPointsFeature>().CommitSelection(item, self->_funnel, look.Id,
                                                                           look.Cost, look.IsRechoice);
    if (!extra.IsEmpty()) FlyReward(extra, {.From = &self->node()});
    co_await MoveOn(self);
}

engine::Task<void> DesignPointsPanel::MoveOn(engine::Ref<DesignPointsPanel> self) {
    const auto share = [](int points) {
        const DesignPointsCampaign* campaign = AM::Get<DesignPointsFeature>().CurrentCampaign();
        return campaign ? static_cast<float>(points) / static_cast<float>(campaign->Config.mpc) : 0;
    };
    const auto count = [] { return AM::Get<DesignPointsFeature>().DesignPointsCount(); };
    while (auto* feature = AM::Find<DesignPointsFeature>()) {
        // Read before TakeReward, because the last gift empties the bar and the count would then
        // be that of the new one.
        const int points = count();
        const auto milestone = feature->TakeReward(self ? self->_funnel : nullptr);
        if (!self || !self->isActive()) {
            // The window has gone meanwhile: what was given is in the inventory.
            if (!milestone) co_return;
            continue;
        }
        if (!milestone) {
            // No gift is left to take, so the bar moves to the real count. ShowBar then sets the
            // highlight and the text to match.
            co_await self->MoveTo(share(count()));
            if (self) self->ShowBar(count());
            co_return;
        }
        const bool isLast = milestone->Percents == DesignPointsCampaign::Full;
        // With 70 of 100 points and gifts at 30 and 60, the bar stops at 0.3 and 0.6 and ends at
        // 0.7. The lower value is taken because PointsFor rounds down: with mpc 250 the gift at 50
        // percent is reached with 100 points, a share of 0.4. The last gift always fills the bar.
        co_await self->MoveTo(
            isLast ? 1 : std::min(share(points), static_cast<float>(milestone->Percents) / 100));
        // Going on without the panel still takes the gifts that are left, only without showing
        // them.
        if (!self) continue;
        engine::Node* from = nullptr;
        for (const auto& gift : self->_shownGifts) {
            if (!gift || gift->Percents() != milestone->Percents) continue;
            gift->SetClaimedState();
            from = &gift->node();
        }
        if (auto* placements = AM::Find<PlacementCollection>())
            placements->InvokeIfNotBusy("DesignPointsMilestoneReached");
        FlyReward(milestone->Reward, {.From = from});
        co_await engine::delay(TimeSpan::fromSeconds(giftSeconds));
        if (!isLast || !self || !self->isActive()) continue;
        // A new bar.
        const DesignPointsCampaign* next = AM::Get<DesignPointsFeature>().CurrentCampaign();
        // The gift views are used again for the new bar, all unclaimed. The smaller size guards
        // against a next campaign with another number of gifts, and without a campaign nothing is
        // redrawn.
        for (std::size_t i = 0; next && i < std::min(next->Config.pr.size(), self->_shownGifts.size()); ++i)
            self->_shownGifts[i]->Setup(next->Config.pr[i], next->PointsFor(next->Config.pr[i].pp), false);
        self->ShowBar(0);
    }
}

ENGINE_DESCRIBE(DesignPointsTaskView) {
    FIELD(_progress);
    FIELD(_countText);
    FIELD(_timerText);
}

void DesignPointsTaskView::SetViewActive(bool isActive) {
    const DesignPointsCampaign* campaign = RunningDesignPoints();
    // Asking for the view isn't enough: without a running campaign it stays hidden. The values are
    // those of the moment of the call, and this method starts no countdown.
    node().setActive(isActive && campaign);
    if (!isActive || !campaign) return;
    auto& feature = AM::Get<DesignPointsFeature>();
    const Primitives::IntProgress progress{feature.DesignPointsCount(), campaign->Config.mpc};
    _progress->setValue(progress.Normalized());
    _countText->setText(progress.ToString());
    _timerText->setText(AppTools::GetLocalizedTimerString(feature.TimeLeft()));
}

}  // namespace Kestrova::Tillwick::Presentation
