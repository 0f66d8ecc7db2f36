/*
 * Shows the state of the rush on its farm button and joins the rush to the game's events. Messages
 * sent by the campaign and the feature during a level are gathered in LevelRushUnseen::Current(),
 * and the return to the lobby turns them into queued popups. A lost level leads straight to
 * ResetProgress, and a won one can start a rush that hasn't begun.
 */
#include "seasonal/level_rush/level_rush_farm.h"

#include "core/api/messenger.h"
#include "engine/base/type_builder.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "host/api/messages.h"
#include "puzzle/api/level_messages.h"
#include "seasonal/level_rush/level_rush_in_level.h"
#include "seasonal/level_rush/level_rush_screens.h"
#include "seasonal/level_rush/level_rush_unseen.h"
#include "ui/api/actions.h"
#include "ui/api/early_tap.h"
#include "ui/api/localized_text.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(LevelRushLobbyButtonController) {
    FIELD(_crownSprites);
}

// The text follows from two values: progress above 0 gives "Stage" with the stage's ID, 0 after an
// earlier loss gives "No Rush", and 0 without one gives "New". So a loss at progress 4 turns
// "Stage 2" into "No Rush" until the next win is counted.
void LevelRushLobbyButtonController::OnUpdateState(LevelRushCampaign& campaign) {
    FeatureButtonController::OnUpdateState(campaign);
    const LevelRushStage* stage = campaign.CurrentStage();
    if (!stage) return;
    View()->SetSprite(CrownOf(_crownSprites, stage->ID));
    View()->SetText(campaign.Progress() > 0
                        ? Localized("level_rush.stage", "Stage") + " " + std::to_string(stage->ID)
                    : campaign.IsEverFailed() ? Localized("level_rush.no_rush", "No Rush")
                                              : Localized("level_rush.new", "New"));
    View()->SetOffline(Feature()->IsPaused());
}

void LevelRushLobbyButtonController::OnButtonPressed(LevelRushCampaign& campaign) {
    auto* placements = AM::Find<PlacementCollection>();
    // The callback raises the same press again, so a tap that came too early can still run through
    // this method from the top.
    if (!placements || IsTapEarly(*this, [this] { View()->Pressed().raise(); })) return;
    const Tracking::FunnelPtr funnel = Feature()->CreateFunnel("Vistas", "icon_clicked");
    // Leaves before SendIconClicked, so a tap while paused isn't reported as a click, though the
    // popup gets the same funnel.
    if (Feature()->IsPaused()) return NoInternetConnectionPopupAction::CreateAndRunIfNotBusy(funnel);
    Feature()->SendIconClicked(funnel);
    placements->Invoke(std::make_shared<LevelRushMainPopupAction>(campaign, nullptr, funnel));
}

// The flow ----------------------------------------------------------------------------------------------------------

std::vector<engine::Subscription> AddLevelRushHooks(PlacementCollection& placements,
                                                    LevelRushFeature& feature) {
    // The lambdas keep references to the feature, and one to the placements, so both must live as
    // long as the listeners do.
    placements["BackToLobby"].AddListener([&feature](IUiActionQueue& queue, PlacementArgs& args) {
        const LevelRushCampaign* campaign = feature.IsPaused() ? nullptr : feature.TryGetCampaign();
        // Over, or offline: what was won is there without a celebration.
        if (!campaign) {
            LevelRushUnseen::Current().StageUnlocked = false;
            return LevelRushUnseen::Current().Clear();
        }
        // Added on each return with a running rush, and ahead of the main popup, so that winnings
        // come before the new stage.
        queue.Add(std::make_shared<LevelRushCompletePopupAction>(*campaign, args.Placement(), args.Funnel()));
        if (LevelRushUnseen::Current().StageUnlocked) {
            queue.Add(std::make_shared<LevelRushMainPopupAction>(*campaign, args.Placement(), args.Funnel()));
        }
    });
    // A loss in the daily chase leaves the streak alone. A pause isn't asked about, so a level
    // lost offline still ends the streak. As TryGetCampaign gives none for a trophy rush outside a
    // tournament, a loss there costs nothing either.
    placements["LevelFailed"].AddListener([&feature](IUiActionQueue&, PlacementArgs& args) {
        const auto* manager = AM::Find<IGameManager>();
        LevelRushCampaign* campaign =
            manager && manager->IsDailyChaseActive() ? nullptr : feature.TryGetCampaign();
        if (campaign) campaign->ResetProgress(args.Funnel());
    });
    auto& messenger = Messaging::Messenger::Default();
    std::vector<engine::Subscription> hooks;
    hooks.push_back(messenger.Register<LevelCompletedMessage>(
        [&feature, &placements](const LevelCompletedMessage& message) {
            if (!feature.IsInitializedAndEnabled() || feature.IsPaused()) return;
            const LevelRushCampaign* campaign = feature.TryGetCampaign();
            // The win that starts a rush adds no progress here. For a rush that has started but
            // doesn't pay at the moment, TryStartCampaign changes nothing.
            if (!campaign) return feature.TryStartCampaign();
            const auto* rush = RunningRush();
            const LevelRushLevelDataDto* level = rush ? rush->TryGetLevelData() : nullptr;
            const bool isWon =
                level && (level->s == LevelRushLevelState::Pass || level->s == LevelRushLevelState::Save);
            // StageUnlocked is raised by the message from AddProgress, so the popup opens here
            // only if the progress was added before this handler runs.
            if (isWon && LevelRushUnseen::Current().StageUnlocked) {
                placements.Invoke(
                    std::make_shared<LevelRushMainPopupAction>(*campaign, nullptr, message.Funnel()));
            }
        }));
    hooks.push_back(messenger.Register<LevelRushProgressChangedMessage>(
        [](const LevelRushProgressChangedMessage& message) {
            // A score of 0 stands for a lost streak, so a stage needs a reward amount above 0 for
            // its wins to be kept. Trophies add up: wins of 5, 5 and 10 give 20. Items are left to
            // the reward message below.
            LevelRushUnseen& unseen = LevelRushUnseen::Current();
            // After a lost level nobody is cheered for the ones before it.
            if (message.ScoreAdded == 0) return unseen.Clear();
            if (message.Campaign->Type() == LevelRushTypes::TROPHY) unseen.Trophies += message.ScoreAdded;
        }));
    hooks.push_back(
        messenger.Register<LevelRushRewardReceivedMessage>([](const LevelRushRewardReceivedMessage& message) {
            LevelRushUnseen::Current().Add(message.Reward);
        }));
    hooks.push_back(messenger.Register<LevelRushStageUnlockMessage>(
        [](const LevelRushStageUnlockMessage&) { LevelRushUnseen::Current().StageUnlocked = true; }));
    // Holds the four messenger subscriptions; the two placement listeners aren't among them.
    return hooks;
}

}  // namespace Kestrova::Tillwick::Presentation
