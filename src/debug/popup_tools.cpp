/*
 * Lets testers open popups with made-up data, try out rewards and item effects, and step through
 * the looks in the choices window. PopupInvokeDebugBuilder fills a recycling list from the array
 * of tried ids and tells the PopupInvokeDebug in each cell what to open. A click then goes through
 * InvokePopup, which gathers test data and callbacks for the id and hands them to the popup
 * manager. ChoiceInfoHelper and ChoiceSwitcher open no popup themselves: they listen to the
 * manager's events and work on the choices window once OpenChoices finds it.
 */
#include "debug/popup_tools.h"

#include <array>

#include "cloud/account/merge_accounts_popup.h"
#include "engine/assets/assets.h"
#include "engine/base/type_builder.h"
#include "engine/scene/scene_data.h"
#include "gifts/welcome/welcome_features.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "hud/api/boosters.h"
#include "hud/api/level_screen.h"
#include "hud/api/word_definition.h"
#include "hud/popups/extra_moves_popup.h"
#include "hud/pregame/start_level_popups.h"
#include "lobby/popups/gift_cards.h"
#include "player/api/player.h"
#include "store/api/store_popup.h"
#include "story/stage/story_popups.h"
#include "ui/api/actions.h"
#include "ui/api/localization.h"
#include "ui/api/localized_text.h"
#include "ui/api/message_popup.h"
#include "ui/api/non_blocking_reward.h"
#include "ui/api/popup_id.h"
#include "ui/api/welcome_back_gift.h"
#include "vistas/farm/vistas_switch_controller.h"
#include "vistas/ui/choices_popup.h"

namespace Marrowtap {
namespace {

using Kestrova::SkuBundle;
using Kestrova::SkuId;
using Kestrova::Tillwick::AM;
using Kestrova::Tillwick::Presentation::ScreenSource;

// The order here is the order of the buttons in the list. The size is deduced, so a new id gets
// its button by being added here; if its popup can't open without data, it needs a case in
// TestDataFor as well.
constexpr std::array tried{PopupID::loading,
                           PopupID::choices,
                           PopupID::store,
                           PopupID::support,
                           PopupID::share,
                           PopupID::product_purchased,
                           PopupID::message,
                           PopupID::single_choice,
                           PopupID::farm_navigation,
                           PopupID::farm_transition,
                           PopupID::game_tutorial,
                           PopupID::start_popup,
                           PopupID::booster_buy,
                           PopupID::GDPR,
                           PopupID::out_of_lives,
                           PopupID::not_enough_coins,
                           PopupID::bonus_end_level,
                           PopupID::bonuses,
                           PopupID::choices_coin_or_ads,
                           PopupID::personal_offer,
                           PopupID::play_game_pboosters,
                           PopupID::start_game,
                           PopupID::level_failed,
                           PopupID::level_complete,
                           PopupID::load_save_confirmation,
                           PopupID::game_start_join_mailing_list,
                           PopupID::out_of_shovels,
                           PopupID::daily,
                           PopupID::exit_game,
                           PopupID::get_help,
                           PopupID::moves_intro,
                           PopupID::out_of_moves,
                           PopupID::quit_level,
                           PopupID::rate_us,
                           PopupID::settings,
                           PopupID::booster_tooltip,
                           PopupID::word_definition,
                           PopupID::achievement,
                           PopupID::inappMessage,
                           PopupID::puzzle,
                           PopupID::complete_puzzles,
                           PopupID::boostme_help,
                           PopupID::welcome_back_gift,
                           PopupID::ads_tracking_consent_flow,
                           PopupID::invite_friends,
                           PopupID::gift_popup,
                           PopupID::choose_name,
                           PopupID::two_choice,
                           PopupID::task_complete,
                           PopupID::product_purchase_failed,
                           PopupID::location_reward_popup,
                           PopupID::vip_subscription_offer_popup};

// What the popup can't do without.
std::any TestDataFor(PopupID id) {
    using namespace Kestrova::Tillwick::Presentation;
    // A std::any gives its content back only as the exact type that was put in, so a case has to
    // build the very struct its popup reads. An id without a case gets an empty any.
    switch (id) {
        case PopupID::store: {
            StorePopupInData data;
            data.Source = ScreenSource::Lobby;
            return data;
        }
        case PopupID::message:
            return Kestrova::MessagePopupInData{"TEST1", "TEST2", "TEST3"};
        case PopupID::single_choice:
        case PopupID::two_choice:
        // Three popups share this struct, and only the one that asks for a name also gets
        // ParamName.
        case PopupID::choose_name: {
            Kestrova::Novel::UserInputPopupPopupInData data;
            data.ButtonText = "TEST1";
            data.ButtonText2 = "TEST2";
            if (id == PopupID::choose_name) data.ParamName = "Your Name";
            return data;
        }
        case PopupID::booster_buy: {
            Kestrova::TillwickShared::UI::BuyBoostersByCoinsPopupInData data;
            data.SkuCost = Kestrova::Tillwick::SkuCost{"Bomb", SkuId::Bomb, 100, 2, 100, 2, 100, 2, 100};
            data.Sprite = engine::Assets::current().find<engine::Sprite>("icons/bomb");
            data.HintData.hintName = "TEST1";
            data.HintData.hintDescription = "TEST2";
            return data;
        }
        case PopupID::bonus_end_level:
            return Crossloom::ExtraMovesPopupInData{{"BARN", "HEN", "HAY", "MEADOW"}};
        case PopupID::out_of_lives:
            return OutOfLivesPopupInData{ScreenSource::Lobby};
        case PopupID::play_game_pboosters:
            return StartLevelPreGameBoosterPopupInData{ScreenSource::Lobby, true, 1, false};
        case PopupID::start_game:
            return StartLevelPopupInData{ScreenSource::Lobby, Kestrova::Tillwick::GameMode::Word, true};
        case PopupID::load_save_confirmation:
            // The popup's answer goes to a callback that does nothing, so trying it out merges no
            // accounts from here.
            return Kestrova::Tillwick::MergeAccountsInData{[](bool) {}, 1};
        case PopupID::word_definition:
            return WordDefinitionPopupInData{{{"TEST1", "TEST2"}}};
        case PopupID::welcome_back_gift:
            return WelcomeBackGiftPopupInData{
                SkuBundle({{SkuId::Coins, 200}, {SkuId::Hammer, 1}, {SkuId::Bomb, 1}}), "TEST1", "TEST2"};
        default:
            return {};
    }
}

// What is told to a popup when it stands.
PopupCallbacks TestCallbacksFor(PopupID id) {
    // Only the puzzle popup needs more than its data: its state, picture and text are set on the
    // popup object itself, when Showing is called. Other ids get empty callbacks, and a popup of
    // another class is left untouched by the cast.
    if (id != PopupID::puzzle) return {};
    return {.Showing = [](APopup& popup, const std::any&) {
        if (auto* card = dynamic_cast<Kestrova::Tillwick::Presentation::StoryItemPopup*>(&popup))
            card->SetState(50, engine::Assets::current().find<engine::Sprite>("icons/gift"), "TEST1");
    }};
}

// Built on the first call and then shared. Callers get a const reference and copy it into their
// own data, so one test can't change the items of the next.
const SkuBundle& ManyItems() {
    static const SkuBundle items({{SkuId::Pecker, 2},
                                  {SkuId::MagicWand, 3},
                                  {SkuId::PreGameMagicWand, 2},
                                  {SkuId::Fireworks, 3},
                                  {SkuId::RevealLevel, 2},
                                  {SkuId::Bomb, 3},
                                  {SkuId::Coins, 2500}});
    return items;
}

// The looks of the latest restored thing that has some.
void ShowChoices() {
    // This window is about a task of the farm, so it can't be filled with invented data; without
    // an active farm nothing opens.
    auto* farm = Kestrova::Vistas::VistasSwitchController::ActiveFarm();
    if (!farm) return;
    for (const auto& group : farm->TaskGroupsC().groups) {
        for (const auto& task : group->tasks) {
            // Tasks without looks are passed over, and the first one that has some ends both
            // loops. If none has any, nothing opens.
            if (task->choicesList.empty()) continue;
            return farm->ShowChoices(farm->TaskGroupsC().Share(task.get()),
                                     Kestrova::Vistas::ChoiceSelectionMode::Change);
        }
    }
}

}  // namespace

// The optional parts are the ones the code tests before use, so the same component can serve as a
// list button with a caption or as a bare holder of the operations.
ENGINE_DESCRIBE(PopupInvokeDebug) {
    OPTIONAL(button);
    OPTIONAL(text);
    OPTIONAL(_image);
    FIELD(inData);
    OPTIONAL(_movingItem);
    OPTIONAL(_burstingItem);
    OPERATION(InvokeNewRewardPopup);
    OPERATION(InvokeRewardOffer1);
    OPERATION(InvokeRewardOffer2);
    OPERATION(InvokeRewardOffer3);
    OPERATION(InvokeRewardOffer4);
    OPERATION(GiveWelcomeBackGift);
    OPERATION(RestartTimer);
    OPERATION(MoveItem);
    OPERATION(BurstItem);
}
ENGINE_DESCRIBE(PopupInvokeDebugBuilder) {
    FIELD(_template);
    FIELD(_unlimitedScroll);
}

void PopupInvokeDebug::created() {
    if (button) button->onClick.subscribe(life(), [this] { InvokePopup(); });
}

// List cells are reused for other rows, so everything that differs between rows is set here each
// time. Leaving out the colour or closesAll would let a cell keep what its former row had.
void PopupInvokeDebug::SetUp(PopupID id, const std::string& caption, engine::Color colour, bool closesAll) {
    currentPopup = id;
    closeAllPopups = closesAll;
    if (text) text->setText(caption);
    if (_image) _image->setColor(colour);
}

void PopupInvokeDebug::SetOpenPopupMode(PopupID id) {
    // These three ids get an orange button so that they stand out from the white ones.
    const bool stands = id == PopupID::loading || id == PopupID::choices || id == PopupID::not_enough_coins;
    SetUp(id, std::string(engine::enumName(id)),
          stands ? engine::Color::fromBytes(255, 186, 57) : engine::Color::white(), false);
}

void PopupInvokeDebug::SetCloseAllPopupMode() {
    // The id is a mere filler, since InvokePopup looks at closeAllPopups before it looks at the
    // id. The colour is opaque red, given in parts from 0 to 1 and not in bytes.
    SetUp(PopupID::none, "CLOSE ALL POPUPS", {1, 0, 0, 1}, true);
}

// The order of the checks matters. Closing comes first because that button has no popup id;
// choices with data come next because they need a real farm task. The rest goes to Show, and with
// inData off that includes choices, with an empty any.
void PopupInvokeDebug::InvokePopup() {
    auto* popups = AM::Find<IPopupManager>();
    if (!popups) return;
    if (closeAllPopups) return popups->ForceCloseAllPopups();
    if (inData && currentPopup == PopupID::choices) return ShowChoices();
    popups->Show(currentPopup, inData ? TestDataFor(currentPopup) : std::any(), {},
                 TestCallbacksFor(currentPopup));
}

void PopupInvokeDebug::InvokeNewRewardPopup() {
    delayedCall(0, [] {
        Kestrova::Tillwick::Presentation::NonBlockingRewardPopupInData data;
        data.Bundle = ManyItems();
        // The manager is looked up when the delayed call runs, not when the button is pressed, so
        // nothing is shown if it is gone by then.
        if (auto* popups = AM::Find<IPopupManager>())
            popups->Show(PopupID::non_blocking_reward_popup, std::move(data));
    });
}

// The lambda takes copies of both values and calls a static method, so it doesn't touch this
// component when the time is up.
void PopupInvokeDebug::InvokeLater(double seconds, int offer, bool autoCollect) {
    delayedCall(seconds, [offer, autoCollect] { InvokeGifringArea(offer, autoCollect); });
}

void PopupInvokeDebug::InvokeGifringArea(int offer, bool autoCollect) {
    // The offer is an index into this array, from 0 to 3, and operator[] doesn't check it. The
    // header's InvokeRewardOffer1 passes 0, and InvokeRewardOffer4 passes 3 for the bundle of
    // unlimited items.
    const std::array bundles{SkuBundle({SkuId::WeeklyBonusLetter, 1}),
                             SkuBundle({{SkuId::Fireworks, 1}, {SkuId::InGamePecker, 1}}), ManyItems(),
                             SkuBundle({{SkuId::PreGameMagicWandUnlimited, 30},
                                        {SkuId::PreGameFireworksUnlimited, 15},
                                        {SkuId::PeckerUnlimited, 60},
                                        {SkuId::PreGameFireworks, 3}})};
    Kestrova::Tillwick::Presentation::WelcomeBackGiftPopupInData data;
    data.Bundle = bundles[static_cast<std::size_t>(offer)];
    data.AutoCollect = autoCollect;
    data.CustomFadeDuration = 2;
    if (auto* popups = AM::Find<IPopupManager>()) popups->Show(PopupID::welcome_back_gift, std::move(data));
}

void PopupInvokeDebug::GiveWelcomeBackGift() {
    using namespace Kestrova::Tillwick;
    auto* feature = AM::Find<WelcomeBackGiftFeature>();
    if (!feature || !AM::Find<Player>()) return;
    const SkuBundle gift = feature->Reward();
    const auto funnel = std::make_shared<Kestrova::Tracking::Funnel>();
    // The gift is added to the inventory before it is shown, and a refused Add ends the method, so
    // the player never sees a reward that wasn't given. The same funnel goes to the inventory and
    // to the action, which ties the two together in tracking.
    if (!AM::Get<Player>().UserInventory().Add(gift, {"WelcomeBackGift", feature->Tag(), funnel},
                                               static_cast<std::int32_t>(PopupID::welcome_back_gift)))
        return;
    SkuBundleRewardAction::Options options;
    options.HeaderText = Kestrova::Localized("welcome_back_gift_popup.welcome_back", "Welcome back!");
    AM::Get<PlacementCollection>().Invoke(
        std::make_shared<SkuBundleRewardAction>(gift, nullptr, funnel, std::move(options)));
}

// Hands out four unlimited items in one bundle through a single Add, with Script and CheatConsole
// as the context. Without a player it does nothing.
void PopupInvokeDebug::RestartTimer() {
    if (auto* player = AM::Find<Kestrova::Tillwick::Player>())
        player->UserInventory().Add(SkuBundle({{SkuId::AntUnlimited, 430},
                                               {SkuId::PeckerUnlimited, 410},
                                               {SkuId::PreGameFireworksUnlimited, 425},
                                               {SkuId::PreGameMagicWandUnlimited, 420}}),
                                    {"Script", "CheatConsole"});
}

void PopupInvokeDebug::Move(const engine::Ref<ItemView>& look, Kestrova::SkuId sku, int amount) {
    if (!look) return;
    // The copy is placed beside this node, under the same parent, and not inside it, so it can
    // travel towards the button as a separate thing.
    ItemView& item = engine::instantiate(*look, node().parent());
    item.SetupItem(sku, amount);
    item.PlayShowEffect();
    // The item shows at once, starts to move after 1 second and is destroyed at 2.5, which leaves
    // 1.5 seconds for the flight. The target is kept as a Ref because this node may be gone before
    // the move starts.
    item.delayedCall(1, [&item, there = engine::Ref(&node())] { item.PlayMoveEffect(there.get()); });
    item.delayedCall(2.5, [&item] { item.node().destroy(); });
}

void PopupInvokeDebugBuilder::enabled() {
    // One row more than there are ids, because row 0 closes all popups. Row 1 opens tried[0], and
    // row 3 opens tried[2], the store.
    _unlimitedScroll->generate(
        _template.get(), static_cast<int>(tried.size()) + 1, [](int index, engine::Node& cell) {
            // The template has to carry a PopupInvokeDebug, as the result is used without a check.
            auto& invoke = *cell.get<PopupInvokeDebug>();
            index == 0 ? invoke.SetCloseAllPopupMode()
                       : invoke.SetOpenPopupMode(tried[static_cast<std::size_t>(index) - 1]);
        });
}

}  // namespace Marrowtap

namespace Kestrova::Tillwick::Presentation::DebugConsole {

using Vistas::ChoicesPopup;

ENGINE_DESCRIBE(ChoiceInfoHelper) {
    FIELD(_toggle);
    FIELD(_infoPanelTemplate);
}
ENGINE_DESCRIBE(ChoiceSwitcher) {
    FIELD(_first);
    FIELD(_next);
}

namespace {

// Gives null unless the choices window is both active and loaded, so callers can take null as not
// open.
ChoicesPopup* OpenChoices() {
    const auto* popups = AM::Find<Marrowtap::IPopupManager>();
    if (!popups || !popups->HasActivePopup(PopupID::choices)) return nullptr;
    return dynamic_cast<ChoicesPopup*>(popups->GetPopupByIdIfLoaded(PopupID::choices));
}

}  // namespace

void ChoiceInfoHelper::enabled() {
    _toggle->onChanged.subscribe(whileEnabled(), [this](bool on) { OnValueChanged(on); });
}

void ChoiceInfoHelper::OnValueChanged(bool on) {
    auto* popups = AM::Find<Marrowtap::IPopupManager>();
    // Dropping the old subscription first means that switching on twice doesn't leave two
    // handlers, and switching off stops them.
    _shown = {};
    if (!on) {
        if (_lastInfoPanel) _lastInfoPanel->destroy();
    } else if (popups) {
        // The window may already be open when the toggle goes on, and no event would come for it,
        // so it is tried once by hand before listening for later ones.
        OnPopupShownEvent(PopupID::choices);
        _shown = popups->PopUpShowEvent.subscribe([this](PopupID id) { OnPopupShownEvent(id); });
    }
}

void ChoiceInfoHelper::OnPopupShownEvent(PopupID id) {
    // An existing panel blocks a second one, so repeated show events don't stack panels on the
    // window.
    auto* choices = id == PopupID::choices && !_lastInfoPanel && _toggle->isOn() ? OpenChoices() : nullptr;
    if (!choices) return;
    // The panel becomes a child of the popup, so it goes when the popup's node is destroyed, and
    // the next window can get a new one.
    _lastInfoPanel = &engine::instantiate(*_infoPanelTemplate, &choices->node());
    if (auto* text = _lastInfoPanel->getInChildren<Localization::InklineRTLByMatrix>(true))
        text->SetText(choices->CurrentTaskName());
    _lastInfoPanel->setActive(true);
}

void ChoiceSwitcher::enabled() {
    _first->onClick.subscribe(whileEnabled(), [this] {
        if (_choicesPopup) _choicesPopup->SetChoiceIfExists(0);
    });
    _next->onClick.subscribe(whileEnabled(), [this] { SetNextTask(); });
    if (auto* popups = AM::Find<Marrowtap::IPopupManager>()) {
        // Showing and closing share one handler, because UpdateSubscription asks the manager what
        // is open now and doesn't depend on which event came.
        const auto update = [this](PopupID id) {
            if (id == PopupID::choices) UpdateSubscription();
        };
        popups->PopUpShowEvent.subscribe(whileEnabled(), update);
        popups->PopUpClosed.subscribe(whileEnabled(), update);
    }
    // Sets the buttons right for a window that was already open, or for none, before the first
    // event.
    UpdateSubscription();
}

// Both buttons are visible only while there is a window to act on.
void ChoiceSwitcher::UpdateSubscription() {
    _choicesPopup = OpenChoices();
    _first->node().setActive(static_cast<bool>(_choicesPopup));
    _next->node().setActive(static_cast<bool>(_choicesPopup));
}

void ChoiceSwitcher::SetNextTask() {
    if (!_choicesPopup) return;
    _choicesPopup->SetNextChoice();
    // Next disappears on the last look, so there is no click past the end. A later show or close
    // event for the choices id sets its visibility again.
    if (_choicesPopup->IsLastChoiceSelected()) _next->node().setActive(false);
}

}  // namespace Kestrova::Tillwick::Presentation::DebugConsole
