/*
 * Shows the points in a level and in the lobby, and feeds the campaign from the game's messages.
 * In a level, each message about words adds points and sends them flying to the bar; at a level's
 * start the bar is set anew, after the words of a restored game have been counted again. In the
 * lobby, tasks and choices earn points, and a click leads on to the leaderboard. On the way back
 * to the lobby, points that were held back are queued for display.
 */
#include "rewards/points/brilliance_screens.h"

#include "core/api/messenger.h"
#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/tween/glide.h"
#include "features/api/current_level.h"
#include "gifts/api/vip_double_reward.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "level/plugins/save_plugin.h"
#include "level/word_game.h"
#include "player/api/player.h"
#include "store/api/vip_benefits.h"
#include "ui/api/feature_button.h"
#include "ui/api/lobby_icons.h"
#include "ui/api/non_blocking_reward.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick::Presentation {

// Levels ------------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(BrillianceLevelRewardReceiverView) {
    FIELD(_bar);
    FIELD(_glowFrame);
    FIELD(_praise);
    FIELD(_barText);
    FIELD(_valueText);
    FIELD(_flyEffect);
}

void BrillianceLevelRewardReceiverView::SetPoints(int points) {
    // Stops a count that is still waiting, so it can't overwrite the number set here.
    _count.kill();
    _barText->setText(std::to_string(points));
}

void BrillianceLevelRewardReceiverView::FlyReward(int points, int from, int to, bool isStreak) {
    constexpr float praiseSeconds = 94.f / 60, soloSeconds = 45.f / 60;
    SetPoints(from);
    // The praise flies for two seconds, and quick players have found the next word by then.
    _newest = to;
    const auto arrive = [self = engine::Ref(this)] {
        // The view may be gone by the time the flight lands.
        if (!self) return;
        self->SetPoints(self->_newest);
        engine::glide::punchScale(*self->_bar, {0.25f, 0.25f, 0}, 0.32f);
    };
    if (!isStreak) {
        _count = engine::glide::call(*this, soloSeconds, arrive);
        return;
    }
    _valueText->setText(engine::formatShown("X{0}", {points}));
    _praise->setActive(true);
    _praise->setLocalScale({0.4f, 0.4f, 1});
    engine::glide::scale(*_praise, 1, 0.3f).ease(engine::Ease::OutBack);
    // Set before Play, as the bar takes its new number only when this effect completes.
    _flyEffect->OnCompleteAction() = arrive;
    _flyEffect->SetDelay(praiseSeconds);
    _flyEffect->Play();
}

ENGINE_DESCRIBE(BrillianceLevelRewardController) {}

void BrillianceLevelRewardController::created() {
    FeatureController::created();
    auto& messenger = Messaging::Messenger::Default();
    messenger.Register<WordsCompletedInRowMessage>(*this);
    messenger.Register<WrongWordMessage>(*this);
    messenger.Register<LevelCompletedMessage>(*this);
    messenger.Register<LevelStartedMessage>(*this);
}

void BrillianceLevelRewardController::UpdateState() {
    View()->SetShown(IsFeatureEnabled() && Feature()->TryGetCampaign());
}

void BrillianceLevelRewardController::Receive(const LevelStartedMessage& message) {
    UpdateState();
    View()->SetGlow(false);
    BrilliancePointsCampaign* campaign = IsFeatureEnabled() ? Feature()->TryGetCampaign() : nullptr;
    const auto* level = CurrentLevel();
    // Who takes an unfinished level up again still has the points of its words.
    if (campaign && level && level->Game() && IsGameRestored(*level->Game())) {
        // Needs the level's transaction to be open already. Without it AddPointsForWord would add
        // these points to the inventory at once, and a BeginLevel that came later would wipe the
        // counts.
        for (const auto& move : level->Game()->History()) {
            const WordPuzzle::WordPuzzleMoveResult& result = move->Result();
            // Each word revealed by a move counts with that move's streak: two words at Streak 3
            // are two calls with index 2, by default 3 points each. Moves with Streak 0 are
            // skipped, because index -1 would still earn the points of a plain word.
            for (std::size_t word = 0; word < result.WordsRevealed.size() && result.Streak > 0; ++word)
                campaign->AddPointsForWord(result.Streak - 1, message.Funnel());
        }
    }
    View()->SetPoints(campaign ? campaign->LevelBalance() : 0);
}

void BrillianceLevelRewardController::Receive(const WordsCompletedInRowMessage& message) {
    BrilliancePointsCampaign* campaign = IsFeatureEnabled() ? Feature()->TryGetCampaign() : nullptr;
    if (!campaign || message.Streak < 1) return;
    // Read before the points are added, so that the bar can start from the old number.
    const int before = campaign->LevelBalance();
    // Streak counts this word too, the index only those before it: Streak 2 becomes index 1, by
    // default 2 points.
    const int points = campaign->AddPointsForWord(message.Streak - 1, message.Funnel());
    // Until a first level has been won the points are counted but nothing flies. The praise is for
    // the second word in a row only; longer streaks get the short flight.
    if (points > 0 && AM::Get<Player>().LastLevelWon() > 0)
        View()->FlyReward(points, before, campaign->LevelBalance(), message.Streak == 2);
    View()->SetGlow(message.Streak > 1);
}

// The farm ----------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(BrillianceLobbyProgressView) {
    FIELD(_root);
    FIELD(_button);
}

void BrillianceLobbyProgressView::created() {
    _button->onClick.subscribe(life(), [this] {
        engine::glide::punchScale(*_root, {0.1f, 0.1f, 0}, 0.3f);
        Clicked.raise();
    });
}

ENGINE_DESCRIBE(BrillianceLobbyProgressController) {}

void BrillianceLobbyProgressController::created() {
    SetUpdateInterval(1);
    FeatureController::created();
    Messaging::Messenger::Default().Register<VistasTaskCompletedMessage>(*this);
    Messaging::Messenger::Default().Register<VistasChoiceSelectedMessage>(*this);
    // The points are those of the leaderboard.
    View()->Clicked.subscribe(life(), [] {
        // Looked up at each click, since the icon may not be there; then the click does nothing
        // more.
        if (auto* button = LobbyIconsContainer::TryGetIconComponent<FeatureButtonView>("Leaderboard"))
            button->Pressed().raise();
    });
}

void BrillianceLobbyProgressController::UpdateState() {
    View()->SetShown(IsFeatureEnabled() && Feature()->TryGetCampaign());
}

void BrillianceLobbyProgressController::Receive(const VistasTaskCompletedMessage& message) {
    if (auto* campaign = IsFeatureEnabled() ? Feature()->TryGetCampaign() : nullptr)
        campaign->AddPointsForTask(message.Funnel());
}

void BrillianceLobbyProgressController::Receive(const VistasChoiceSelectedMessage& message) {
    constexpr int lastCheapOne = 2;
    // Changing an earlier choice earns nothing, or switching back and forth would bring points
    // each time.
    auto* campaign = IsFeatureEnabled() && !message.IsReChoice ? Feature()->TryGetCampaign() : nullptr;
    // Ordinals up to 2 are cheap and those from 3 on expensive, by default 1 and 2 points.
    if (campaign) campaign->AddPointsForChoice(message.ChoiceOrdinal > lastCheapOne, message.Funnel());
}

void RegisterBrillianceAward(PlacementCollection& placements, BrilliancePointsFeature& feature) {
    // The listener keeps a reference to the feature, which has to live as long as the listener can
    // be called.
    placements["BackToLobby"].AddListener([&feature](IUiActionQueue& queue, PlacementArgs& args) {
        // Taking the points clears them, so they are shown on one return only. They are in the
        // inventory already; what follows is just their display.
        BrilliancePointsFeature::Unseen earned = feature.TakeUnseen();
        if (earned.points.IsEmpty()) return;
        auto* vip = AM::Find<IVipBenefitsFeature>();
        // Chooses between the two displays; the points of a won level were already multiplied when
        // they were committed.
        const float factor = vip ? vip->BrilliancePointsMultiplier() : 1;
        if (factor > 1) {
            queue.AddFirst(std::make_shared<VipDoubleRewardPopupAction>(
                earned.points, factor, args.Placement(), args.Funnel(), false, earned.onItsWay));
            return;
        }
        NonBlockingRewardPopupInData flight{earned.points};
        // Passed on with the points, so that it isn't released when this listener returns.
        flight.OnItsWay = earned.onItsWay;
        queue.AddFirst(std::make_shared<Marrowtap::PopupAction>(
            PopupID::non_blocking_reward_popup, std::move(flight), args.Placement(), args.Funnel()));
    });
}

}  // namespace Kestrova::Tillwick::Presentation
