#include "seasonal/level_rush/level_rush_screens.h"

#include <algorithm>

#include "ads/api/ads_feature.h"
#include "engine/base/format.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/tween/glide.h"
#include "features/api/app_tools.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "level/word_game.h"
#include "ui/api/actions.h"
#include "ui/api/lobby_icons.h"
#include "ui/api/localized_text.h"
#include "ui/api/timer_texts.h"
#include "vistas/farm/vistas_switch_controller.h"

namespace Kestrova::Tillwick::Presentation {

namespace glide = engine::glide;
using engine::TimeSpan;

namespace {

TillwickShared::Game::WordGame* RunningLevel() {
    const auto* manager = AM::Find<IGameManager>();
    return manager ? manager->WordGame() : nullptr;
}

WordPuzzleLevelRushPlugin* RunningRush() {
    const auto* level = RunningLevel();
    return level && level->Game() ? level->Game()->Plugins().Find<WordPuzzleLevelRushPlugin>() : nullptr;
}

engine::AssetPtr<engine::Sprite> CrownOf(const std::vector<engine::AssetPtr<engine::Sprite>>& crowns,
                                         int stageId) {
    if (crowns.empty()) return nullptr;
    return crowns[static_cast<std::size_t>(std::clamp(stageId - 1, 0, static_cast<int>(crowns.size()) - 1))];
}

}  // namespace

// In the level ------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(LevelRushDropdownIconController) {
    FIELD(_crownSprites);
}

void LevelRushDropdownIconController::created() {
    SetUpdateInterval(1);
    FeatureController::created();
    if (!View()) return;
    View()->SetVisibleElement(false);
    View()->FeatureClick().subscribe(life(), [this] { OnClick(); });
    Messaging::Messenger::Default().Register<LevelStartedMessage>(*this);
    Messaging::Messenger::Default().Register<BoardCompletedMessage>(*this);
    Messaging::Messenger::Default().Register<Tournaments::TournamentProgressChangedMessage>(*this);
}

void LevelRushDropdownIconController::Receive(const BoardCompletedMessage&) {
    if (View()) View()->SetElementState(WordGameFeatureElement::ElementState::Default);
}

void LevelRushDropdownIconController::Receive(const Tournaments::TournamentProgressChangedMessage& message) {
    if (WordPuzzleLevelRushPlugin* plugin = Plugin()) plugin->AddTrophies(message.ScoreAdded);
}

WordPuzzleLevelRushPlugin* LevelRushDropdownIconController::Plugin() const {
    return RunningRush();
}

void LevelRushDropdownIconController::OnClick() {
    if (Feature() && Feature()->IsPaused())
        NoInternetConnectionPopupAction::CreateAndRunIfNotBusy(
            Feature()->CreateFunnel("Level", "icon_clicked"));
}

void LevelRushDropdownIconController::Receive(const LevelStartedMessage&) {
    if (!View()) return;
    WordPuzzleLevelRushPlugin* plugin = Plugin();
    const auto state = plugin ? plugin->TryGetState() : std::nullopt;
    View()->SetVisibleElement(state.has_value());
    if (!state) return;
    View()->UpdateIcon(CrownOf(_crownSprites, state->StageId));
    View()->SetFeatureOffline(state->IsPaused);
    if (state->IsPaused) return;
    View()->UpdateWordGameDropdownInstantly(AppTools::GetLocalizedTimerString(state->TimeLeft));
    View()->SetElementState(WordGameFeatureElement::ElementState::MainIcon);
    if (!state->NeedsTutorial) return;
    View()->ShowElementTooltip(
        Localized("level_rush.tutorial", "The clock is running! Win in time for an extra reward."), [this] {
            if (WordPuzzleLevelRushPlugin* running = Plugin()) running->OnUserWatchedTutorial();
        });
}

void LevelRushDropdownIconController::UpdateState() {
    WordPuzzleLevelRushPlugin* plugin = Plugin();
    if (!plugin || !plugin->TryGetState()) return View()->SetVisibleElement(false);
    const auto left = plugin->TickTime();
    if (!left) return;
    View()->HideElementTooltip();
    constexpr double alertSeconds = 30;
    View()->UpdateWordGameDropdownInstantly(AppTools::GetLocalizedTimerString(*left));
    if (*left <= TimeSpan::zero()) {
        ShowTimeIsUp(*plugin);
    } else if (left->totalSeconds() <= alertSeconds) {
        View()->SetElementState(WordGameFeatureElement::ElementState::Alert);
    }
}

void LevelRushDropdownIconController::ShowTimeIsUp(WordPuzzleLevelRushPlugin& plugin) {
    LevelRushPopupInData data;
    data.Campaign = &plugin.Campaign();
    data.Funnel = Feature()->CreateFunnel("Level", "time_is_up");
    Marrowtap::PopupCallbacks callbacks;
    callbacks.Closed = [self = engine::Ref(this)](bool, const std::any& outData) {
        WordPuzzleLevelRushPlugin* running = self ? self->Plugin() : nullptr;
        if (!running) return;
        const auto* answer = std::any_cast<LevelRushBuyTimeClosePopupData>(&outData);
        if (answer && answer->IsTimeBought) {
            running->AddExtraTime();
            self->View()->SetElementState(WordGameFeatureElement::ElementState::MainIcon);
        } else {
            running->ResetProgress();
            self->View()->SetVisibleElement(false);
        }
    };
    AM::Get<Marrowtap::IPopupManager>().Show(
        Marrowtap::PopupID::level_rush_time_is_up_popup, data,
        Marrowtap::PopupEventData{"level_rush_time_is_up_popup", false, "WordGame"}, std::move(callbacks));
}

namespace {
constexpr const char* VideoPlacement = "StampCard";
}

ENGINE_DESCRIBE(LevelRushBuyTimePopup) {
    FIELD(_reward);
    FIELD(_saveBonusPrice);
    FIELD(_text);
    FIELD(_saveBonusButton);
    FIELD(_watchButton);
    FIELD(_loseBonusButton);
}

void LevelRushBuyTimePopup::UpdateEverySecond() {
    // The rush itself may be over now.
    const auto* rush = RunningRush();
    if (!rush || !rush->TryGetState()) Hide(false, LevelRushBuyTimeClosePopupData{false});
}

void LevelRushBuyTimePopup::OnShowing(const LevelRushPopupInData* data,
                                      engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    const LevelRushStage* stage = data && data->Campaign ? data->Campaign->CurrentStage() : nullptr;
    if (!stage) return;
    _reward->Show(data->Campaign->Type(), stage->Reward);
    _saveBonusPrice->setText(std::to_string(stage->ExtraTimeCost));
    _text->setText(
        engine::formatShown(Localized("level_rush.more_time", "{0} more seconds keep your streak alive."),
                            {static_cast<int>(stage->ExtraTime.totalSeconds())}));
    _saveBonusButton->onClick.subscribe(whileShowing(), [this, funnel = data->Funnel] {
        if (AM::Get<LevelRushFeature>().TryBuyExtraTime(funnel))
            Hide(false, LevelRushBuyTimeClosePopupData{true});
    });
    _loseBonusButton->onClick.subscribe(whileShowing(),
                                        [this] { Hide(false, LevelRushBuyTimeClosePopupData{false}); });
    const auto* ads = AM::Find<IAdsFeature>();
    _watchButton->node().setActive(ads && ads->CanShowRewardedVideo(VideoPlacement));
    _watchButton->onClick.subscribe(whileShowing(), [this] { WatchVideo(this).forget(); });
}

engine::Task<void> LevelRushBuyTimePopup::WatchVideo(engine::Ref<LevelRushBuyTimePopup> self) {
    const engine::CancelToken showing = self->whileShowing().token();
    const bool isWatched =
        co_await AM::Get<IAdsFeature>().ShowRewardedVideoAsync(VideoPlacement, "ads_levelRush_time");
    if (isWatched && self && !showing.isCancelled()) self->Hide(false, LevelRushBuyTimeClosePopupData{true});
}

// The stages --------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(LevelRushRewardView) {
    FIELD(_sku);
    FIELD(_trophies);
    FIELD(_count);
}
ENGINE_DESCRIBE(LevelRushStageView) {
    FIELD(_selector);
    FIELD(_overAllToon);
    FIELD(_reward);
}

void LevelRushRewardView::Show(LevelRushTypes type, const SkuItem& item) {
    const bool isItem = type == LevelRushTypes::SKU;
    _sku->node().setActive(isItem);
    _trophies->setActive(!isItem);
    if (isItem) {
        _sku->SetFromSkuAssets(item.Sku, static_cast<int>(item.Amount));
    } else {
        _count->setText(std::to_string(item.Amount));
    }
}

void LevelRushStageView::SetupReward(LevelRushTypes type, const SkuItem& item) {
    if (_reward) _reward->Show(type, item);
}

void LevelRushStageView::SetSelected(bool isSelected) {
    if (_selector) _selector->setActive(isSelected);
    glide::scale(node(), isSelected ? 1.08f : 1.f, 0.25f);
}

void LevelRushStageView::SetPassed(bool isPassed) {
    if (_overAllToon) _overAllToon->setActive(isPassed);
}

ENGINE_DESCRIBE(LevelRushMainPopup) {
    FIELD(_timerText);
    FIELD(_infoText);
    FIELD(_playButton);
    FIELD(_mainSlider);
    FIELD(_stageViews);
    FIELD(_progressSpeed);
}

void LevelRushMainPopup::OnShowing(const LevelRushPopupInData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    if (!data || !data->Campaign || !data->Campaign->CurrentStage()) return;
    const LevelRushCampaign& campaign = *data->Campaign;
    UpdateEverySecond();
    for (std::size_t i = 0; i < _stageViews.size(); ++i) {
        const bool isThere = i < campaign.Stages().size();
        _stageViews[i]->node().setActive(isThere);
        if (isThere) _stageViews[i]->SetupReward(campaign.Type(), campaign.Stages()[i].Reward);
    }
    _infoText->setText(engine::formatShown(
        campaign.Type() == LevelRushTypes::TROPHY
            ? Localized("level_rush.trophy_info",
                        "Solve levels in {0} minutes to get more tournament trophies!")
            : Localized("level_rush.sku_info", "Solve levels in {0} minutes to get more rewards!"),
        {static_cast<int>(campaign.CurrentStage()->TimeForLevel.totalMinutes())}));
    _playButton->onClick.subscribe(whileShowing(), [this] {
        Hide(false);
        const auto* manager = AM::Find<IGameManager>();
        if (!manager || manager->CurrentGameMode() != GameMode::Vistas) return;
        if (auto* farms = AM::Scene<Vistas::VistasSwitchController>()) farms->PlayGame();
    });

    // First what the player saw last, then how far he has come since.
    const auto placeOf = [](int stage) { return static_cast<float>(stage) + 0.5f; };
    const int now = campaign.CurrentStageIndex();
    const int before =
        campaign.Progress() < campaign.LastSeenProgress() ? 0 : std::min(campaign.LastSeenStageIndex(), now);
    MarkStageSelected(before);
    if (_mainSlider) {
        _mainSlider->setRange(0, static_cast<float>(std::max<std::size_t>(campaign.Stages().size(), 1)));
        _mainSlider->setValue(placeOf(before));
        const float seconds = _progressSpeed * static_cast<float>(now - before);
        if (now != before) {
            glide::value<float>(
                *this, [this] { return _mainSlider->value(); },
                [this](float value) {
                    _mainSlider->setValue(value);
                    MarkStageSelected(static_cast<int>(value));
                },
                placeOf(now), seconds)
                .delay(0.5f);
        }
    }
    const_cast<LevelRushCampaign&>(campaign).SetProgressViewed();
}

void LevelRushMainPopup::UpdateEverySecond() {
    const LevelRushPopupInData* data = Data();
    if (!data || !data->Campaign) return;
    const TimeSpan left = data->Campaign->TimeLeft();
    _timerText->setText(left > TimeSpan::zero() ? AppTools::GetLocalizedTimerString(left)
                                                : Localized("level_rush.finished", "Finished"));
}

void LevelRushMainPopup::MarkStageSelected(int index) {
    for (std::size_t i = 0; i < _stageViews.size(); ++i) {
        _stageViews[i]->SetSelected(static_cast<int>(i) == index);
        _stageViews[i]->SetPassed(static_cast<int>(i) < index);
    }
}

LevelRushMainPopupAction::LevelRushMainPopupAction(const LevelRushCampaign& campaign,
                                                   const Tillwick::Placement* placement,
                                                   Tracking::FunnelPtr funnel)
    : PopupAction(Marrowtap::PopupID::level_rush_main_popup, LevelRushPopupInData{{}, &campaign}, placement,
                  std::move(funnel)) {}

void LevelRushMainPopupAction::OnPopupClosed(bool, const std::any&) {
    LevelRushUnseen::Current().StageUnlocked = false;
}

// Rewards -----------------------------------------------------------------------------------------------------------

LevelRushUnseen& LevelRushUnseen::Current() {
    return engine::Session::current().get<LevelRushUnseen>();
}

void LevelRushUnseen::Add(SkuItem reward) {
    _reward.Add(reward);
    _onFarm.reset();
    _onFarm = std::make_unique<FarmReward>(_reward);
}

void LevelRushUnseen::Clear() {
    Trophies = 0;
    _reward.Clear();
    _onFarm.reset();
}

SkuBundle LevelRushUnseen::Take() {
    const SkuBundle reward = _reward;
    Clear();
    return reward;
}

ENGINE_DESCRIBE(LevelRushCompletePopup) {
    FIELD(_reward);
    FIELD(_collect);
    FIELD(_cups);
}

void LevelRushCompletePopup::OnShowing(const LevelRushPopupInData* data,
                                       engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    _isCollected = false;
    _trophies = std::exchange(LevelRushUnseen::Current().Trophies, 0);
    if (_trophies > 0) {
        _reward->Show(LevelRushTypes::TROPHY, {SkuId::None, _trophies});
    } else {
        _reward->Show(LevelRushTypes::SKU, LevelRushUnseen::Current().Reward().FirstOrDefault());
    }
    _collect->onClick.subscribe(whileShowing(), [this] { Collect(); });
    constexpr double untilItGoes = 3;
    delayedCall(untilItGoes, [this] { Collect(); });
}

void LevelRushCompletePopup::Collect() {
    if (!IsShowing() || _isCollected) return;
    _isCollected = true;
    FlyReward(LevelRushUnseen::Current().Take(), {.From = &_reward->node()});
    const float seconds = FlyTrophies();
    seconds > 0 ? void(delayedCall(seconds, [this] { Hide(false); })) : void(Hide(false));
}

// To the button of the tournament that counts them: the player's own, or else his team's. Answers how long it takes.
float LevelRushCompletePopup::FlyTrophies() {
    const engine::Node* target = nullptr;
    for (const char* tournament : {"TlqTournaments", "TeamsTournaments"}) {
        const auto* button = LobbyIconsContainer::TryGetIconComponent<FeatureButtonView>(tournament);
        if (!target && button && button->Enabled()) target = &button->node();
    }
    if (!target) return 0;
    constexpr float flight = 0.7f, between = 0.12f;
    const std::size_t count = std::min(_cups.size(), static_cast<std::size_t>(std::max(_trophies, 0)));
    for (std::size_t i = 0; i < count; ++i) {
        engine::Node& cup = *_cups[i];
        const float delay = between * static_cast<float>(i);
        cup.setPosition(_reward->node().position());
        cup.setLocalScale({1, 1, 1});
        cup.setActive(true);
        glide::move(cup, target->position(), flight).ease(engine::Ease::InOutQuad).delay(delay);
        glide::scale(cup, {0.45f, 0.45f, 1}, flight).delay(delay).onComplete([cup = engine::Ref(&cup)] {
            if (cup) cup->setActive(false);
        });
    }
    return count == 0 ? 0 : flight + between * static_cast<float>(count - 1);
}

LevelRushCompletePopupAction::LevelRushCompletePopupAction(const LevelRushCampaign& campaign,
                                                           const Tillwick::Placement* placement,
                                                           Tracking::FunnelPtr funnel)
    : PopupAction(Marrowtap::PopupID::level_rush_complete_popup, LevelRushPopupInData{{}, &campaign},
                  placement, std::move(funnel)) {}

engine::Task<void> LevelRushCompletePopupAction::InvokeAsync(engine::CancelToken token) {
    const LevelRushUnseen& unseen = LevelRushUnseen::Current();
    if (unseen.Reward().IsEmpty() && unseen.Trophies == 0) return engine::doneTask();
    return PopupAction::InvokeAsync(std::move(token));
}

// The farm ----------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(LevelRushLobbyButtonController) {
    FIELD(_crownSprites);
}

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
    if (!placements || placements->IsBusy()) return;
    const Tracking::FunnelPtr funnel = Feature()->CreateFunnel("Vistas", "icon_clicked");
    if (Feature()->IsPaused()) return NoInternetConnectionPopupAction::CreateAndRunIfNotBusy(funnel);
    Feature()->SendIconClicked(funnel);
    placements->Invoke(std::make_shared<LevelRushMainPopupAction>(campaign, nullptr, funnel));
}

// The flow ----------------------------------------------------------------------------------------------------------

std::vector<engine::Subscription> AddLevelRushHooks(PlacementCollection& placements,
                                                    LevelRushFeature& feature) {
    placements["BackToLobby"].AddListener([&feature](IUiActionQueue& queue, PlacementArgs& args) {
        const LevelRushCampaign* campaign = feature.IsPaused() ? nullptr : feature.TryGetCampaign();
        // Over, or offline: what was won is there without a celebration.
        if (!campaign) {
            LevelRushUnseen::Current().StageUnlocked = false;
            return LevelRushUnseen::Current().Clear();
        }
        queue.Add(std::make_shared<LevelRushCompletePopupAction>(*campaign, args.Placement(), args.Funnel()));
        if (LevelRushUnseen::Current().StageUnlocked) {
            queue.Add(std::make_shared<LevelRushMainPopupAction>(*campaign, args.Placement(), args.Funnel()));
        }
    });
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
            if (!campaign) return feature.TryStartCampaign();
            const auto* rush = RunningRush();
            const LevelRushLevelDataDto* level = rush ? rush->TryGetLevelData() : nullptr;
            const bool isWon =
                level && (level->s == LevelRushLevelState::Pass || level->s == LevelRushLevelState::Save);
            if (isWon && LevelRushUnseen::Current().StageUnlocked) {
                placements.Invoke(
                    std::make_shared<LevelRushMainPopupAction>(*campaign, nullptr, message.Funnel()));
            }
        }));
    hooks.push_back(messenger.Register<LevelRushProgressChangedMessage>(
        [](const LevelRushProgressChangedMessage& message) {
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
    return hooks;
}

}  // namespace Kestrova::Tillwick::Presentation
