/*
 * Shows a message as a popup and carries out what its button or its close button asks for.
 * RegisterPlacements queues an action for each message that a placement calls up, while Run and
 * RunImmediate start one by its number. Show waits for the picture, opens the popup and marks the
 * message as used once it has opened. The popup answers true for its button and false for a close
 * that may bring an ad, and OnPopupClosed turns this into FollowCta or ShowAdOnClose.
 */
#include "promotions/messages/in_app_message_screens.h"

#include "ads/api/ads_feature.h"
#include "cloud/api/profile_actions.h"
#include "core/api/analytics_event.h"
#include "data/api/url_resolver.h"
#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/draw/sprite.h"
#include "engine/scene/links.h"
#include "engine/tween/glide.h"
#include "features/api/app_tools.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "host/api/network.h"
#include "host/api/placement_collection.h"
#include "hud/level/level_completed.h"
#include "level/word_game.h"
#include "platform/services.h"
#include "player/api/player.h"
#include "player/api/url_params.h"
#include "promotions/banners/offerwall.h"
#include "promotions/messages/low_ecpm_feature.h"
#include "promotions/multiple/multiple_promotion_screens.h"
#include "promotions/rolling/rolling_puzzle_screens.h"
#include "promotions/three_parted/three_parted_promotion_screens.h"
#include "seasonal/api/seasonal_rooms.h"
#include "store/api/payment_pages.h"
#include "store/api/piggy_bank.h"
#include "store/features/store_feature.h"
#include "store/screens/store_popup.h"
#include "store/screens/vip_offer_popup.h"
#include "story/api/tutorials.h"
#include "tournaments/api/tournament_links.h"
#include "ui/api/actions.h"
#include "ui/api/give_reward.h"
#include "ui/api/localized_text.h"
#include "ui/api/popup_id.h"
#include "ui/api/timer_texts.h"
#include "vistas/farm/vistas_switch_controller.h"
#include "vistas/ui/task_list.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(InAppMessagePopup) {
    FIELD(bgImage);
    FIELD(titleText);
    FIELD(bodyText);
    FIELD(buttonCTAText);
    FIELD(timerText);
    FIELD(timerTextHandler);
    FIELD(fireWorksEffect);
    FIELD(buttonCTA);
}

namespace {

constexpr const char *AdPlacement = "InApp", *AdSender = "InAppMessage";
// Lies below the 0 that add takes where no priority is given.
constexpr int AfterOthers = -1;
// So long the player waits for it. Nothing else opens meanwhile, so what opens by itself comes the next time instead.
constexpr double PictureSeconds = 5, PictureSecondsUnasked = 1;

// Popups that configurations name by the number of an earlier version.
constexpr int OldTasks = 9, OldPiggyBank = 30, OldTournament = 81;

}  // namespace

// The popup -----------------------------------------------------------------------------------------------------------

void InAppMessagePopup::OnShowing(const InAppMessagePopupInData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    _inApp = data ? data->InApp : nullptr;
    _item = data ? data->Item : nullptr;
    // Without a message the popup hides at once and subscribes nothing. The comma with void()
    // drops what Hide returns, so that the call can stand in the return of a void method.
    if (!_inApp) return Hide(false), void();
    engine::Sprite* picture = data->Image ? data->Image->Sprite() : nullptr;
    // The popup needs a shared pointer, but the reference hands out a raw one, so ownership is
    // shared through the sprite itself. Without a sprite the image keeps what it had.
    if (picture) bgImage->setSprite(std::dynamic_pointer_cast<engine::Sprite>(picture->shared_from_this()));
    SetLocalizedText(titleText.get(), _inApp->HeaderText());
    SetLocalizedText(bodyText.get(), _inApp->BodyText());
    SetLocalizedText(buttonCTAText.get(), _inApp->ButtonText());
    // Fireworks need both a reward and a button that gives it directly. A reward that comes after
    // an ad or a link has none.
    fireWorksEffect->setActive(!_inApp->Reward().IsEmpty() && _inApp->Config().a == InAppCtaTypes::Reward);
    if (_closeButton) _closeButton->node().setActive(_inApp->ShowsClose());
    // OnCtaPressed reads _inApp without a check. That holds because the button is connected only
    // after a message has been found above.
    buttonCTA->onClick.subscribe(whileShowing(), [this] { OnCtaPressed(); });
    buttonCTA->node().setLocalScale({0.4f, 0.4f, 1});
    // The button grows from 0.4 of its size to the full one, and OutBack carries it slightly
    // beyond before it settles.
    engine::glide::scale(buttonCTA->node(), 1, 0.4f).ease(engine::Ease::OutBack).delay(0.2f);
    // Called once by hand, so that the timer is right from the start and does not wait for the
    // first tick.
    UpdateEverySecond();
}

void InAppMessagePopup::UpdateEverySecond() {
    if (!_inApp) return;
    timerTextHandler->setActive(_inApp->Config().str);
    if (_inApp->Config().str) timerText->setText(AppTools::GetLocalizedTimerString(_inApp->TimeLeft()));
    // An installed item closes the popup with the same answer as a tap on the button. FollowCta
    // does nothing for this type, so what follows is the click callback, the script and the event.
    if (_inApp->Config().a == InAppCtaTypes::LowEcpmRV && _item && _item->IsInstalled())
        Hide(false, PopupOutData<bool>{true});
}

void InAppMessagePopup::OnCtaPressed() {
    // For all other types the button merely closes the popup with true, and OnPopupClosed does the
    // work. LowEcpmRV opens its link from here, while the popup is still on show.
    if (_inApp->Config().a != InAppCtaTypes::LowEcpmRV) return Hide(false, PopupOutData<bool>{true}), void();
    if (auto* installs = AM::Find<LowEcpmRVFeature>(); installs && _item)
        installs->SendClicked(*_item, Data()->Funnel);
    const std::string link = UpdateUrlParams(
        AM::Get<InAppMessagesFeature>().ContentUrlResolver().Resolve(_inApp->Config().a_android),
        *AM::Services());
    const bool isOpen = platform::Services::current().desktop->openAddress(link);
    // The popup stays open if the address could not be opened, if there is no item or if ugla is
    // not set. UpdateEverySecond can then still close it when the item is installed.
    if (!isOpen || !_item || !_item->Config.ugla) return;
    _item->IsLinkClicked = true;
    Hide(false, PopupOutData<bool>{true});
}

void InAppMessagePopup::OnHideButton() {
    // Without a close button there is only one way out.
    if (_inApp && _inApp->Config().a == InAppCtaTypes::Reward && !_inApp->ShowsClose()) return OnCtaPressed();
    // Without a message OpenPopup stands in, which is neither of the two ad types, so the base
    // class closes the popup in its own way.
    const InAppCtaTypes close = _inApp ? _inApp->Config().ca : InAppCtaTypes::OpenPopup;
    if (close != InAppCtaTypes::RewardVideoAds && close != InAppCtaTypes::Interstitial)
        return GenericPopup::OnHideButton();
    // The answer false makes OnPopupClosed call ShowAdOnClose. It must differ from no answer at
    // all, after which nothing follows.
    Hide(false, PopupOutData<bool>{false});
}

// The action ----------------------------------------------------------------------------------------------------------

InAppMessageAction::InAppMessageAction(InAppMessagesFeature& feature, InAppMessage& message,
                                       const Tillwick::Placement* placement, Tracking::FunnelPtr funnel,
                                       LowEcpmRVItem* item)
    : PopupAction(PopupID::inappMessage, placement, std::move(funnel)),
      _feature(feature),
      _inApp(message),
      _item(item) {
    Marrowtap::PopupEventData& event = EventData();
    event.IsInapp = true;
    event.Id = message.Id();
    // The header is the name that analytics use, not the title that the player reads.
    event.Header = message.Config().mn;
    event.Message = message.Name();
    event.TriggersData = std::make_shared<InAppTriggersData>(message.GetTriggerData());
}

// Gives null if the feature is absent, the number is unknown or the message is not due, so callers
// must check the result. The warning tells a message that is not active from one that was not
// found.
std::shared_ptr<InAppMessageAction> InAppMessageAction::Create(std::int32_t id, Tracking::FunnelPtr funnel,
                                                               LowEcpmRVItem* item) {
    auto* feature = AM::Find<InAppMessagesFeature>();
    InAppMessage* message = feature ? feature->TryGetInApp(id) : nullptr;
    if (!message || !message->IsDue()) {
        engine::logWarning((feature ? "[" + feature->Tag() + "] " : std::string()) + "In-app with id " +
                           std::to_string(id) + (message ? " is not active" : " not found"));
        return nullptr;
    }
    // The null placement marks an action that did not come from a placement. Show needs this to
    // recognize a tap, and ShowReward to choose the way for the reward.
    return std::make_shared<InAppMessageAction>(*feature, *message, nullptr, std::move(funnel), item);
}

void InAppMessageAction::RegisterPlacements(PlacementCollection& placements, InAppMessagesFeature& feature) {
    using Trigger = InAppTriggerTypes;
    // add is copied into the listeners, as it is gone when this method returns. The feature is
    // held by reference and must live as long as the listeners can be called.
    const auto add = [&feature](IUiActionQueue& queue, PlacementArgs& args,
                                const InAppMessagesFeature::Messages& messages, int priority = 0) {
        for (InAppMessage* message : messages)
            queue.Add(
                std::make_shared<InAppMessageAction>(feature, *message, args.Placement(), args.Funnel()),
                priority);
    };
    placements["AppLoaded"].AddListener([&feature, add](IUiActionQueue& queue, PlacementArgs& args) {
        add(queue, args, feature.GetLoginInApps());
    });
    placements["BackToLobby"].AddListener([&feature, add](IUiActionQueue& queue, PlacementArgs& args) {
        add(queue, args, feature.GetAfterLevelInApps(), AfterOthers);
    });
    // Each pair gets a listener of its own. BackToLobby and Purchase have a second one outside
    // this table, so one such moment can queue messages from both.
    for (const auto& [placement, trigger] : std::initializer_list<std::pair<const char*, Trigger>>{
             {"ChoiceSelected", Trigger::ChoiceSelected},
             {"ExclusiveItemReceived", Trigger::ExclusiveItemReceived},
             {"Purchase", Trigger::AfterPurchase},
             {"SeasonalQuestClosed", Trigger::QuestClosed},
             {"GAELobbyProgressClosed", Trigger::GaeClosed},
             {"WofSpinned", Trigger::WofSpinned},
             {"LevelCompleted", Trigger::LevelCompleted},
             {"LevelStarted", Trigger::LevelStarted},
             {"BackToLobby", Trigger::BackToLobby},
             {"StoreClosed", Trigger::StoreClosed}}) {
        placements[placement].AddListener(
            [&feature, add, trigger](IUiActionQueue& queue, PlacementArgs& args) {
                add(queue, args, feature.TryGetInApp(trigger));
            });
    }
    placements["Purchase"].AddListener([&feature, add](IUiActionQueue& queue, PlacementArgs& args) {
        const auto* option = args.ObjectParam<const IPaymentPageOption*>();
        // Two pointers can be null here: the one to the parameter, and the option that it holds.
        // Both are checked before the page is read.
        if (!option || !*option) return;
        const PaymentPageTypes page = (*option)->PpType();
        const Trigger trigger = page == PaymentPageTypes::Store     ? Trigger::StorePurchase
                                : page == PaymentPageTypes::StorePO ? Trigger::StorePoPurchase
                                : page == PaymentPageTypes::Piggy2  ? Trigger::PiggyPurchase
                                                                    : Trigger::None;
        add(queue, args, feature.TryGetInApp(trigger));
    });
}

engine::Task<void> InAppMessageAction::InvokeAsync(engine::CancelToken token) {
    // The coroutine takes the action as a shared pointer by value. That copy lives in its frame
    // and keeps the action alive during the waits.
    return Show(std::static_pointer_cast<InAppMessageAction>(shared_from_this()), std::move(token));
}

engine::Task<void> InAppMessageAction::Show(Self self, engine::CancelToken token) {
    const InAppCtaTypes cta = self->_inApp.Config().a;
    // The forced types need neither picture nor popup. They act at once and are marked as used
    // here, because they do not reach the check for an opened popup below.
    if (cta == InAppCtaTypes::ForceRunScript || cta == InAppCtaTypes::ForceOpenLink ||
        cta == InAppCtaTypes::ForceOpenPopup) {
        cta == InAppCtaTypes::ForceRunScript ? self->RunScript() : self->FollowCta();
        self->_feature.SetUsed(self->_inApp);
        co_return;
    }
    const auto* ads = AM::Find<IAdsFeature>();
    // A button that promises an ad is not shown while there is none to play. The message is not
    // marked as used by this return, nor by the other early ones below.
    if (cta == InAppCtaTypes::RewardVideoAds && (!ads || !ads->CanShowRewardedVideo(AdPlacement))) co_return;
    if (cta == InAppCtaTypes::Interstitial && (!ads || !ads->CanShowInterstitial(AdPlacement, true)))
        co_return;

    auto* game = AM::Find<IGameManager>();
    if (!game) co_return;
    game->StartLoadingCircle();
    // Remembered before the wait, to tell afterwards whether the player is still in the same
    // place.
    const GameMode place = game->CurrentGameMode();
    const std::string tap = self->Funnel() ? self->Funnel()->Trigger.value_or("") : "";
    // A tap is known by two things together: no placement, and a funnel that began with one of
    // these two triggers.
    const bool isTapped = !self->Placement() && (tap == "click" || tap == "icon_clicked");
    // A trigger that begins with auto_opened gets 1 second. All others, an empty one included, get
    // 5.
    const double patience = tap.starts_with("auto_opened") ? PictureSecondsUnasked : PictureSeconds;
    const double began = engine::Session::current().clock().realtime();
    const Assets::SpriteReferencePtr picture = co_await self->_feature.LoadPicture(
        self->_inApp, Actions::AsyncActionPriority::Foreground, engine::TimeSpan::fromSeconds(patience));
    // The manager may have gone during the wait, so it is looked up again and the old pointer is
    // not used.
    game = AM::Find<IGameManager>();
    if (!game) co_return;  // it has ended meanwhile
    // Stands before the returns below, so that the circle stops also when the picture is missing
    // or the player has moved on.
    game->StopLoadingCircle();
    // The player has gone on: it comes another time.
    if (game->CurrentGameMode() != place) co_return;
    if (!picture) {
        // Where the connection is that slow, the others would keep the player waiting, too.
        if (engine::Session::current().clock().realtime() - began >= patience)
            self->CancelActions<InAppMessageAction>();
        // Nobody misses a message, but whoever has tapped waits for something.
        if (isTapped) AM::Get<Marrowtap::IPopupManager>().ShowNoInternetPopup();
        co_return;
    }
    LowEcpmRVItem* item = self->_item;
    // An item that the caller brought is kept. Otherwise LowEcpmRV takes the current one of its
    // campaign, which may be null, and the popup checks for that.
    if (auto* installs = cta == InAppCtaTypes::LowEcpmRV && !item ? AM::Find<LowEcpmRVFeature>() : nullptr) {
        LowEcpmRVCampaign* campaign = installs->TryGetCampaign();
        item = campaign ? campaign->TryGetCurrentItem() : nullptr;
    }
    self->SetInData(InAppMessagePopupInData{{self->Funnel()}, &self->_inApp, picture, item});
    // An error from the popup is logged and goes no further, so that marking the message as used
    // and releasing the picture still take place.
    try {
        co_await self->PopupAction::InvokeAsync(token);
    } catch (...) {
        engine::logException(engine::Error::current(), "InAppMessage");
    }
    // A popup that did not open does not use up its message.
    if (self->HasOpened()) {
        const auto* usage = self->_feature.TryGetUsageInfo(self->_inApp.Id());
        // For a Reward message it is not enough to have been seen: _onSeen is called only if c is
        // set in its usage. This is read before SetUsed, so it does not depend on what that
        // changes.
        const bool isPaid = cta != InAppCtaTypes::Reward || (usage && usage->c);
        self->_feature.SetUsed(self->_inApp);
        if (isPaid && self->_onSeen) self->_onSeen();
    }
    // The popup shows this picture, so it is released only after the wait for the popup has ended.
    picture->Dispose();
}

void InAppMessageAction::OnPopupClosed(bool cancelled, const std::any& outData) {
    PopupAction::OnPopupClosed(cancelled, outData);
    // The pointer form of any_cast gives null for another type or an empty value instead of
    // throwing. A popup that closed without an answer thus has no action, script or event.
    const auto* answer = std::any_cast<PopupOutData<bool>>(&outData);
    if (!answer) return;
    // The queue is stopped before the answer is followed, so the next actions are scheduled after
    // the stop and not before it. PlayOn keeps the same order.
    if (_inApp.Config().ss) StopActionQueue();
    answer->Result ? FollowCta() : ShowAdOnClose();
    if (answer->Result && _onClicked) _onClicked();
    // The script runs after either answer, so a story can follow a close as well.
    RunScript();
    Event("inapp_clicked")
        .AddParameter("popup_id", _inApp.Id())
        .AddParameter("inapp_button_clicked", answer->Result ? "cta" : "x")
        .AddFunnel(Funnel())
        .Send();
}

void InAppMessageAction::RunScript() {
    const std::string& script = _inApp.Config().script;
    if (engine::trim(script).empty()) return;
    // This exact text is a command and not a story. It is handled before the lookup, so it works
    // without a story controller.
    if (script == "@@setskip s:true") return AM::Get<Player>().SetShouldSkipStory(true);
    if (auto* story = AM::Find<INovelController>())
        ScheduleNextAction(
            std::make_shared<RunScriptAction>(story, script, "InAppScript", true, Placement(), Funnel()));
}

void InAppMessageAction::ShowReward() {
    // The reward is collected before it is shown. If that is refused, no reward popup appears.
    if (!_feature.TryCollectReward(_inApp, Funnel())) {
        Logging::Warning(_feature.Logger(),
                         "[InApps] Failed to collect in-app " + std::to_string(_inApp.Id()) + " reward");
        return;
    }
    HoldCounters(_inApp.Reward());
    const auto reward = std::make_shared<SkuBundleRewardAction>(
        _inApp.Reward(), Placement(), Funnel(),
        SkuBundleRewardAction::Options{
            .HeaderText = _inApp.HeaderText(), .BodyText = _inApp.BodyText(), .AutoCollect = true});
    // Beside the queue, too, there is somebody to show it.
    if (Placement()) {
        ScheduleNextAction(reward);
    } else if (auto* placements = AM::Find<PlacementCollection>()) {
        // Actions from Create have no placement, so the rewards of messages started by Run or
        // RunImmediate take this way.
        placements->InvokeNext(reward);
    }
}

void InAppMessageAction::ShowAdOnClose() {
    auto* ads = AM::Find<IAdsFeature>();
    if (!ads) return;
    const bool isVideo = _inApp.Config().ca == InAppCtaTypes::RewardVideoAds;
    // OnHideButton itself answers false only for the two ad types, so whatever is not a rewarded
    // video is treated as an interstitial.
    if (isVideo ? !ads->CanShowRewardedVideo(AdPlacement) : !ads->CanShowInterstitial(AdPlacement, false))
        return;
    // Whether an ad is due is asked before this close is counted. The close counts even when no ad
    // is due, but not when none could be shown, as the method has then returned already.
    const bool isDue = _inApp.IsAdDue();
    _inApp.CountAd();
    if (!isDue) return;
    if (isVideo) {
        ads->ShowRewardedVideoAsync(AdPlacement, AdSender).forget();
    } else {
        ads->ShowInterstitialAsync(AdPlacement, false).forget();
    }
}

engine::Task<void> InAppMessageAction::RewardAfterAd(Self self, bool isVideo) {
    auto* ads = AM::Find<IAdsFeature>();
    if (!ads) co_return;
    if (isVideo) {
        // A video must have succeeded for the reward to follow. After an interstitial the reward
        // comes without asking for a result.
        if (!co_await ads->ShowRewardedVideoAsync(AdPlacement, "inapp", self->_inApp.Reward())) co_return;
    } else {
        co_await ads->ShowInterstitialAsync(AdPlacement, false);
    }
    self->_inApp.CountAd();
    self->ShowReward();
}

void InAppMessageAction::OpenLink() {
    const std::string link =
        UpdateUrlParams(_feature.ContentUrlResolver().Resolve(_inApp.Config().a_android), *AM::Services());
    Logging::Info(_feature.Logger(), "Open link: " + link);
    platform::Services::current().desktop->openAddress(link);
    // A reward beside the link comes right after the address is handed over, without waiting for
    // the player to return.
    if (!_inApp.Reward().IsEmpty()) ShowReward();
}

// From a level that is over to the next one. One that has only begun is what the player wants already.
void InAppMessageAction::PlayOn(const IGameManager& game) {
    const auto* level = game.WordGame();
    // Nothing is stopped or scheduled while the level is still being played, so the queue goes on
    // as it was.
    if (!level || !level->Game() || !level->Game()->IsCompleted()) return;
    StopActionQueue();
    auto* levels = AM::Find<IWordGameLevelController>();
    // Without a level controller there is nobody to object, and the action is scheduled. With one,
    // CheckNextLevel has to agree.
    if (levels && !levels->CheckNextLevel()) return;
    ScheduleNextAction(
        std::make_shared<WaitAction>(LevelCompletedAction::GoToNextLevel(), Placement(), Funnel()));
}

void InAppMessageAction::FollowCta() {
    // RewardAfterAd is started without being awaited and outlasts this call, so it gets its own
    // share in the action.
    const auto self = std::static_pointer_cast<InAppMessageAction>(shared_from_this());
    switch (_inApp.Config().a) {
        case InAppCtaTypes::OpenPopup:
        // The forced types share the cases of the plain ones. What sets them apart is in Show,
        // which leaves out the popup.
        case InAppCtaTypes::ForceOpenPopup:
            return OpenPopup();
        case InAppCtaTypes::Link:
        case InAppCtaTypes::ForceOpenLink:
            return OpenLink();
        case InAppCtaTypes::Reward:
            return ShowReward();
        case InAppCtaTypes::RewardVideoAds:
        case InAppCtaTypes::Interstitial:
            return RewardAfterAd(self, _inApp.Config().a == InAppCtaTypes::RewardVideoAds).forget();
        case InAppCtaTypes::PlayLevel: {
            const auto* game = AM::Find<IGameManager>();
            // From within a word level this leads on to the next one. From anywhere else the queue
            // is stopped and the farm starts the game.
            if (game && HasMode(game->CurrentGameMode(), GameMode::Word)) return PlayOn(*game);
            StopActionQueue();
            if (auto* farms = AM::Scene<Vistas::VistasSwitchController>()) farms->PlayGame();
            return;
        }
        case InAppCtaTypes::OpenSeasonalRoom: {
            const auto* rooms = AM::Find<ISeasonalRoomsFeature>();
            const SeasonalRoom* room =
                rooms && rooms->IsInitializedAndEnabled() ? rooms->ActiveSeasonalRoom() : nullptr;
            // Checked before the queue is stopped, so that a button whose room is over does not
            // hold up the other actions.
            if (!room || !room->IsActive()) return;
            StopActionQueue();
            if (auto* game = AM::Find<IGameManager>())
                game->GameModeTransition(GameMode::SeasonRoom, {.force = true});
            return;
        }
        case InAppCtaTypes::FocusExclusiveItem:
            return InvokePlacement("ExclusiveItem", PlacementArgs(Funnel()));
        case InAppCtaTypes::OpenStoreRevU: {
            auto* partner = AM::Find<RevUFeature>();
            // The store opens only if there is an offerwall for it, as it is to scroll to that
            // bundle.
            if (!partner || !partner->TryGetOfferwall(RevUOfferwallTriggerType::Store)) return;
            StorePopupInData store;
            store.ScrollTo = ScrollToEnum::RevUBundle;
            return ScheduleNextAction(std::make_shared<StoreAction>(AM::Get<StoreFeature>(), std::move(store),
                                                                    Placement(), Funnel()));
        }
        case InAppCtaTypes::OpenRevUOfferwall:
            if (auto* partner = AM::Find<RevUFeature>()) partner->Open(RevUOfferwallTriggerType::Inapp);
            return;
        // Types without a case need nothing here. A script, for one, is started by OnPopupClosed,
        // or by Show for the forced type.
        default:
            return;
    }
}

void InAppMessageAction::OpenPopup() {
    const std::string& value = _inApp.Config().a_android;
    const auto number = engine::parseInt(value);
    const auto id = engine::parseEnum<PopupID>(value);
    const auto open = [this](ActionPtr action) { ScheduleNextAction(std::move(action)); };
    // A value that reads as a number is compared with the old numbers alone, and any other by its
    // name. So both "9" and "tasks" lead to the tasks.
    if (number ? *number == OldTasks : value == "tasks") {
        Vistas::ChooseTaskInData tasks;
        tasks.Funnel = Funnel();
        // Without an available task nothing opens, and the return below keeps the value from being
        // tried as another popup.
        if (Vistas::ChooseTaskAction::IsTaskAvailable(tasks.ShowShovels))
            open(std::make_shared<Vistas::ChooseTaskAction>(tasks, Placement(), Funnel()));
        return;
    }
    if (number ? *number == OldPiggyBank : (value == "piggy_bank" || id == PopupID::piggy_bank2_popup)) {
        if (auto* piggy = AM::Find<IPiggyBankFeature>()) open(piggy->CreateOpenAction(Placement(), Funnel()));
        return;
    }
    if (number ? *number == OldTournament : (value == "tournament" || id == PopupID::tournaments_main_popup))
        return open(AM::Get<ITournamentLinks>().OpenTournament(Placement(), Funnel()));
    // Numbers end here unless they were one of the three above: "12" matches none and opens
    // nothing. An unknown name does the same.
    if (number || !id) return;
    switch (*id) {
        case PopupID::store:
            if (auto* purchasing = AM::Find<IPurchasingApi>()) purchasing->SetStoreSource("InApp");
            return InvokePlacement("Store", PlacementArgs(Funnel()));
        case PopupID::personal_offer:
            // The offer to open is the one that pi1 of this message names.
            return InvokePlacement("PersonalOffer", PlacementArgs(_inApp.Config().pi1, Funnel()));
        case PopupID::seasonalQuest:
            return InvokePlacement("SeasonalQuest", PlacementArgs(Funnel()));
        case PopupID::challenge_center_popup:
            return InvokePlacement("ChallengeCenter", PlacementArgs(Funnel()));
        case PopupID::collections_album_popup:
            return InvokePlacement("Collections", PlacementArgs(Funnel()));
        case PopupID::collection_popup:
            return InvokePlacement("CollectionEvent", PlacementArgs(Funnel()));
        case PopupID::saga_main_popup:
        case PopupID::saga_lock_screen_popup:
            return InvokePlacement("Saga", PlacementArgs(Funnel()));
        case PopupID::vip_subscription_offer_popup:
            if (auto* vip = AM::Find<VipBenefitsFeature>())
                open(std::make_shared<VipOfferPopupAction>(*vip, Placement(), Funnel()));
            return;
        case PopupID::wordle_popup:
            return InvokePlacement("Wordle", PlacementArgs(Funnel()));
        case PopupID::triple_promotion:
        case PopupID::puzzle_promotion:
            return open(
                MultiplePromotionAction::Create(AM::Get<MultiplePromotionFeature>(), Placement(), Funnel()));
        case PopupID::three_po:
        case PopupID::x_three_po:
            return open(ThreePartedPromotionAction::Create(AM::Get<ThreePartedPromotionFeature>(),
                                                           Placement(), Funnel()));
        case PopupID::rolling_puzzle_popup:
            return open(
                RollingPuzzleAction::Create(AM::Get<RollingPuzzleFeature>(), false, Placement(), Funnel()));
        case PopupID::inappMessage: {
            // The other message is named by ps1. If that is no number, or no message has it,
            // nothing opens. The new action takes over the placement, so its reward can be
            // scheduled like that of the first.
            const auto other = engine::parseInt(_inApp.Config().ps1);
            InAppMessage* message = other ? _feature.TryGetInApp(*other) : nullptr;
            if (message)
                open(std::make_shared<InAppMessageAction>(_feature, *message, Placement(), Funnel()));
            return;
        }
        case PopupID::allow_ads_track_popup:
            return;  // nobody has to be asked on this platform
        case PopupID::game_tutorial:
            // It waits for a lesson to close it, and everything else would wait for it.
            Logging::Warning(_feature.Logger(), "[InApps] Invalid CTA value '" + value + "'");
            return;
        case PopupID::teams_tournament_main_popup:
            return open(AM::Get<ITournamentLinks>().OpenTeamTournament(Placement(), Funnel()));
        case PopupID::leaderboard_popup:
        case PopupID::leaderboard_popup_teams:
            // Whoever has not yet seen the choice of an avatar gets it here, and the leaderboard
            // is opened in either case.
            if (!ProfileCreateAction::WasPopupShown())
                ProfileCreateAction::ShowAvatarSelectionPopup(Funnel());
            return open(std::make_shared<Marrowtap::PopupAction>(*id, Placement(), Funnel()));
        default:
            // Any other known popup opens by its id alone, with no data of its own.
            return open(std::make_shared<Marrowtap::PopupAction>(*id, Placement(), Funnel()));
    }
}

}  // namespace Kestrova::Tillwick::Presentation

namespace Kestrova::Tillwick {

void InAppMessagesFeature::RunImmediate(std::int32_t id, Tracking::FunnelPtr funnel, bool) {
    auto* placements = AM::Find<PlacementCollection>();
    const auto action = Presentation::InAppMessageAction::Create(id, std::move(funnel));
    // Create has already logged why there is no action, so nothing more is reported here.
    if (placements && action) placements->InvokeImmediate(action);
}

// True means that the action was handed over, not that the message appeared: Show can still give
// up for want of an ad or a picture. onClicked is called after the answer true, so not for the
// forced types, which open no popup.
bool InAppMessagesFeature::Run(std::int32_t id, Tracking::FunnelPtr funnel, std::function<void()> onClicked) {
    auto* placements = AM::Find<PlacementCollection>();
    const auto action = Presentation::InAppMessageAction::Create(id, std::move(funnel));
    if (!placements || !action) return false;
    // Set before the action is invoked, so that the callback is in place when the popup closes.
    action->SetOnClicked(std::move(onClicked));
    placements->Invoke(action);
    return true;
}

}  // namespace Kestrova::Tillwick
