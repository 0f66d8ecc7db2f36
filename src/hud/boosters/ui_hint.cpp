/*
 * Runs one booster's button in the level: its look, its counter and what a press does. A press
 * uses the booster if the player owns one, and otherwise tries to sell it. The booster's own
 * events then drive the look: used turns the button off, ended turns it on again. These events
 * arrive only after RegisterEvents has found the level's hub. SetUsable stores in _locked whether
 * the bar locks this booster, and the later changes of look go by that value.
 */
#include "hud/boosters/ui_hint.h"

#include <algorithm>

#include "core/api/messenger.h"
#include "engine/assets/assets.h"
#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/draw/screen.h"
#include "engine/scene/links.h"
#include "engine/scene/rect_transform.h"
#include "engine/tween/glide.h"
#include "features/api/current_level.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "hud/api/level_screen.h"
#include "hud/boosters/boosters_tooltip_popup.h"
#include "hud/boosters/hint_controller.h"
#include "hud/boosters/ui_hint_layout.h"
#include "level/word_game.h"
#include "player/api/player.h"
#include "rewards/api/level_features.h"
#include "story/api/tutorials.h"
#include "ui/api/localization.h"
#include "ui/api/popup_id.h"
#include "ui/api/popups.h"
#include "ui/toolkit/ui_safe_tool.h"

namespace Kestrova::TillwickShared::UI {

using Marrowtap::PopupID;
using Tillwick::AM;
using Tillwick::CurrentLevel;
using Tillwick::IInGameBoostersFeature;
using Tillwick::Presentation::UISafeTool::SetSceneNodeActive;

ENGINE_DESCRIBE(UIHint) {
    FIELD(_hint);
    FIELD(_useButton);
    FIELD(_background);
    FIELD(_iconImage);
    FIELD(_amountImage);
    // The OPTIONAL links may be empty, so they are checked before use. ShowToolTip reads
    // _tooltipData unchecked and relies on UseHint having done so.
    OPTIONAL(_tooltipData);
    OPTIONAL(_showEffect);
    OPTIONAL(_hideEffect);
    OPTIONAL(_uISortingData);
    FIELD(_greenIcon);
    FIELD(_blueIcon);
    FIELD(_greenAmount);
    FIELD(_blueAmount);
    FIELD(_usableIcon);
    FIELD(_unusableIcon);
    FIELD(_plusSign);
    FIELD(_coinsSign);
    FIELD(_coinsSignText);
    FIELD(counterTextGO);
    FIELD(counterText);
    FIELD(_changeGridSotrings);
}

namespace {

// Looked up anew on each call, since the hub belongs to the level and is null when there is none.
Crossloom::HintController* Hub() {
    const Game::WordGame* level = Tillwick::CurrentLevel();
    return level ? level->Find<Crossloom::HintController>() : nullptr;
}

UIHintLayout* Bar() {
    const Crossloom::HintController* hub = Hub();
    return hub ? hub->HintLayout() : nullptr;
}

bool HasActiveTutorials() {
    const auto* tutorials = AM::Scene<Tillwick::IInGameTutorialController>();
    return tutorials && tutorials->IsTutorialActive();
}

}  // namespace

// Init can clear the booster's own listeners, as the magic wand does with AnimStartEvent, so
// whoever listens to those has to subscribe after this.
void UIHint::created() {
    Messaging::Messenger::Default().Register<Tillwick::BoostersPurchasingReceivedMessage>(*this);
    _useButton->onClick.subscribe(life(), [this] { OnUseButtonPressed(); });
    _hint->Init();
}

void UIHint::started() {
    if (_usableIcon) _iconImage->setSprite(_usableIcon);
    SetBackground(_locked ? _unusableIcon : _blueIcon);
    SetBadge(Count() > 0 ? _blueAmount : _greenAmount);
}

void UIHint::destroyed() {
    KillAndClear();
    _hint->DeInit();
}

void UIHint::KillAndClear() {
    _tooltipHideDelay.kill();
}

std::int64_t UIHint::Count() const {
    return AM::Get<Tillwick::Player>().GetSkuFromInventory(HintType()).Amount;
}

// Compares the node's origin with the middle of the screen: at a width of 1080, x = 600 is on the
// right, while exactly 540 is not.
bool UIHint::IsOnTheRight() const {
    return engine::Canvas::toScreen(node(), {}).x > engine::Screen::current().size().x / 2;
}

// Ending the old subscriptions first lets this be called again, for instance in a new level,
// without handling an event twice. If there is no hub, none remain, and warn only decides whether
// that is logged.
void UIHint::RegisterEvents(bool warn) {
    _events.end();
    Crossloom::HintController* hub = Hub();
    if (!hub) {
        if (warn) engine::logError("UIHint.RegisterEvents : HintController is null");
        return;
    }
    hub->HintCanceled.subscribe(_events, [this] { OnHintCanceled(); });
    _hint->HintUsed.subscribe(_events, [this](SkuId sku) { OnHintUsed(sku); });
    _hint->HintEnded.subscribe(_events, [this](SkuId sku) { OnHintEnded(sku); });
}

// How it looks ------------------------------------------------------------------------------------------------------

void UIHint::SetBackground(const engine::AssetPtr<engine::Sprite>& sprite) {
    // An empty sprite keeps the picture that is there.
    if (sprite) _background->setSprite(sprite);
}

void UIHint::SetBadge(const engine::AssetPtr<engine::Sprite>& sprite) {
    if (sprite) _amountImage->setSprite(sprite);
}

// A lock outweighs the wish: with usable true and the SKU locked, the node is hidden, the button
// and the booster are off, and the background is _unusableIcon. Without a hub or a bar nothing
// changes, not even _locked.
void UIHint::SetUsable(bool usable) {
    const UIHintLayout* bar = Bar();
    if (!Hub() || !bar) return;
    _locked = bar->IsLockedSku(HintType());
    const bool isShown = usable && !_locked;
    node().setActive(isShown);
    _useButton->setInteractable(isShown);
    _hint->SetIsAbleToUse(isShown);
    SetBackground(_locked ? _unusableIcon : _blueIcon);
    _iconImage->setEnabled(!_locked);
}

// Shows one of three things. A count of 120 reads "99", the cap; a count of 0 shows the price in
// coins if instantBuy is set, and otherwise the plus sign.
void UIHint::UpdateCounterText(bool instantBuy, std::int64_t coinsAmount) {
    const std::int64_t count = Count();
    const bool hasAny = count >= 1;
    SetSceneNodeActive(counterTextGO, hasAny || !instantBuy);
    counterText->node().setActive(hasAny);
    if (hasAny) counterText->setText(std::to_string(std::min<std::int64_t>(count, 99)));
    SetSceneNodeActive(_coinsSign, !hasAny && instantBuy);
    SetSceneNodeActive(_plusSign, !hasAny && !instantBuy);
    if (!hasAny && instantBuy) {
        _coinsSignText->setText(engine::formatShown("{0:N0}", {coinsAmount}));
    }
    // While the button is off the badge stays as it is, so a counter update during use doesn't
    // undo the look set by OnHintUsed.
    if (_useButton->interactable()) SetBadge(hasAny ? _blueAmount : _greenAmount);
}

void UIHint::SetButtonInteractable(bool interactable) {
    const UIHintLayout* bar = Bar();
    if (!Hub() || !bar) {
        engine::logInfo("UIHint: SetButtonInteractable : Scripts destroyed or null (" +
                        std::string(engine::enumName(HintType())) + ")");
        return;
    }
    // Asks the bar for the lock afresh instead of trusting _locked. Listeners get the state that
    // results, not the one requested: true for a locked booster is reported as false.
    const bool isOn = interactable && !bar->IsLockedSku(HintType());
    _useButton->setInteractable(isOn);
    ButtonInteractableSet.raise(*this, isOn);
}

void UIHint::ShowUsableLook() {
    if (_locked) return;
    _iconImage->setEnabled(true);
    SetBackground(_blueIcon);
    SetBadge(Count() > 0 ? _blueAmount : _greenAmount);
}

// A press -----------------------------------------------------------------------------------------------------------

void UIHint::OnUseButtonPressed() {
    const Game::WordGame* level = Tillwick::CurrentLevel();
    if (!level || !level->IsLevelInProgress()) return;
    // As long as boosters chosen before the level are active, presses do nothing.
    const auto* preGame = AM::Find<Tillwick::Presentation::IPreGameBoosterController>();
    if (preGame && preGame->HasActivePregameBoosters()) return;
    if (Count() >= 1) {
        UseHint();
    } else {
        OfferBooster();
    }
}

// Tries the ways to buy in order: instant buy for coins, then an offer of packs, then the popup
// that sells for coins. An instant-buy booster never reaches the later two; if its purchase fails,
// the store opens instead.
void UIHint::OfferBooster() {
    auto* popups = AM::Find<Marrowtap::IPopupManager>();
    const auto* boosters = AM::Find<IInGameBoostersFeature>();
    const auto booster = boosters ? boosters->TryGetActiveBooster(HintType()) : std::nullopt;
    if (booster && booster->IsInstantBuyBooster()) {
        if (boosters->TryInstantBuyBooster(HintType())) {
            UseHint();
        } else if (popups) {
            popups->ShowStore("UIHint");
        }
        return;
    }
    if (!popups) return;
    auto* packs = AM::Find<Tillwick::IBoostersPurchasingFeature>();
    if (packs && packs->TryOffer(HintType(), _hint->Data().Name(), _hint->Data().Description())) return;
    BuyBoostersByCoinsPopupInData inData;
    inData.Sprite = _hint->Data().hintIcon;
    inData.HintData = _hint->Data();
    const auto* costs = AM::Find<Tillwick::SkuCostProvider>();
    // Without cost info the popup gets SkuCost as it was default-made.
    if (const auto* cost = costs ? costs->TryGetCostInfo(HintType()) : nullptr) inData.SkuCost = *cost;
    popups->Show(PopupID::booster_buy, std::move(inData),
                 {"booster_buy", false, "UIHint::UseButton", "icon_clicked"});
}

void UIHint::Receive(const Tillwick::BoostersPurchasingReceivedMessage& message) {
    // The message may concern another button's booster, so only the one with the same SKU reacts,
    // and it uses the booster at once.
    if (message.BoosterType == HintType()) UseHint();
}

void UIHint::UseHint(Tillwick::HintOptions options) {
    Crossloom::HintController* hub = Hub();
    // A press while a selection is running calls it off and uses nothing. Both kinds are ended,
    // since this button needn't be the one that started it.
    if (hub && hub->IfHintUsing()) {
        hub->EndPlayerSelectingHint(true);
        hub->EndPlayerSelectingMagicWandHint(true);
        return;
    }
    if (!_hint->IsAbleToUse()) return;
    _hint->Use(options);

    // Only these two wait for the player to choose something, so only they need the tooltip. One
    // that is already open isn't opened again.
    const bool isChosenByPlayer = HintType() == SkuId::Hammer || HintType() == SkuId::MagicWand;
    const auto* popups = AM::Find<Marrowtap::IPopupManager>();
    if (!isChosenByPlayer || !_tooltipData || (popups && popups->HasActivePopup(PopupID::booster_tooltip)))
        return;
    // A running tutorial suppresses the tooltip and the raising of the cells with it, but not the
    // effect.
    if (!HasActiveTutorials()) ShowToolTip();
    if (_showEffect) _showEffect->Play();
}

// The tooltip of a booster that waits for a choice ------------------------------------------------------------------

void UIHint::RaiseBoardCells() {
    const Game::WordGame* level = Tillwick::CurrentLevel();
    auto* controller = AM::Scene<Tillwick::SortingController>();
    if (!_changeGridSotrings || !level || !level->Game() || !controller || !_uISortingData) return;
    // front() below needs at least one entry.
    if (_uISortingData->Sortings().empty()) return;
    const auto& above = _uISortingData->Sortings().front();
    // Puts the cells one layer above the first sorting of the button: if that has layer 10, they
    // get 11. Each cell is addressed by its DynamicObjectName, so one without the component can
    // only be logged and passed over.
    for (const Crossloom::WordBoardCell* cell : level->Board().GetWordBoardCells()) {
        if (const auto* sorting = cell->node().get<Tillwick::UISortingChangeble>()) {
            controller->SetLayer(above.sortingLayerName, above.layer + 1, sorting->DynamicObjectName());
        } else {
            engine::logError("UISortingChangeble not setted, cannot get it name for tutorial");
        }
    }
}

void UIHint::ShowToolTip() {
    RaiseBoardCells();
    if (_uISortingData) _uISortingData->SetSortings();
    auto* popups = AM::Find<Marrowtap::IPopupManager>();
    if (!popups) return;
    // Builds the text keys from the SKU's name: Hammer gives "hint.title.hammer". The invariant
    // culture keeps the key the same whatever the device's language.
    const std::string name = engine::Culture::invariant().toLower(std::string(engine::enumName(HintType())));
    Crossloom::TooltipPlace place;
    place.title = Localized("hint.title." + name, _tooltipData->TileText);
    place.description = Localized("hint.description." + name, _tooltipData->Description);
    place.x = _tooltipData->GetOffset();
    place.y = _tooltipData->verticalPosition();
    place.isLeftDirection = _tooltipData->LeftDirection();
    place.tailX = _tooltipData->tail_pos;
    place.hasBubble = _tooltipData->enableBooble;

    Marrowtap::PopupCallbacks callbacks;
    // The popup calls this later, when the button may be gone; hence the Ref and the check before
    // _tooltipData is read.
    callbacks.Showing = [self = engine::Ref(this), place](Marrowtap::APopup& shown, const std::any&) {
        auto* tooltip = dynamic_cast<Crossloom::Boosters_Tooltip_Popup*>(&shown);
        if (!self || !tooltip) return;
        tooltip->SetTooltipData(place);
        if (!self->_tooltipData->enableAutohide || !self->_tooltipData->enableBooble) return;
        // The handle is kept so that KillAndClear can stop the hiding when the button is
        // destroyed.
        self->_tooltipHideDelay = engine::glide::call(*tooltip, self->_tooltipData->autoHidedelay, [tooltip] {
            tooltip->SetBoobleActivate(false);
            if (auto* hub = Hub()) hub->SetWheelLettersOverToolTip();
        });
    };
    popups->Show(PopupID::booster_tooltip, {}, {"booster_tooltip", false, "UIHint::ShowToolTip", ""},
                 std::move(callbacks));
}

// Undoes what ShowToolTip raised. The button's own sortings come back even without a level; the
// board's only when it is ready.
void UIHint::RestoreSortings() {
    if (_uISortingData) _uISortingData->RestoreSortings();
    const Game::WordGame* level = Tillwick::CurrentLevel();
    if (level && level->Game() && level->Board().IsReadyToUse()) level->Board().BoardLettersRestoreSortings();
}

// What its booster does ---------------------------------------------------------------------------------------------

void UIHint::OnHintUsed(SkuId) {
    // Off until OnHintEnded, so the booster can't be pressed again while it is still at work.
    SetButtonInteractable(false);
    if (_locked) return;
    _iconImage->setEnabled(true);
    SetBackground(_greenIcon);
    SetBadge(_greenAmount);
}

void UIHint::OnHintEnded(SkuId sku) {
    // The look returns before the button is switched on; for a locked booster neither call makes
    // it usable.
    ShowUsableLook();
    SetButtonInteractable(true);
    if (sku == HintType() && _hideEffect) _hideEffect->Play();
    RestoreSortings();
}

void UIHint::OnHintCanceled() {
    if (auto* hub = Hub()) hub->EndPlayerSelectingMagicWandHint(true);
    RestoreSortings();
    // Ending the booster raises its ended notice, which brings back the button's look through
    // OnHintEnded.
    _hint->End();
}

}  // namespace Kestrova::TillwickShared::UI
