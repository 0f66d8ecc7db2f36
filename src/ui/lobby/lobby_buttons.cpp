/*
 * Scene components that show, hide or fade lobby decorations by game state, which most of them
 * look up through AM::Find at the moment of use. Badges are polled: a controller refreshes them
 * about once a second and when certain popups open. Indicators are pushed by a change event and
 * may first have to wait until their type is initialised. Subscriptions are bound to the
 * component's life or to its enabled time, so no code here cancels them by hand.
 */
#include "ui/lobby/lobby_buttons.h"

#include <algorithm>
#include <utility>

#include "core/api/analytics_event.h"
#include "engine/anim/animator.h"
#include "engine/assets/assets.h"
#include "engine/base/session.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/tween/glide.h"
#include "features/api/game_manager.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "promotions/api/rolling_shop.h"
#include "store/api/payment_pages.h"
#include "ui/api/localized_text.h"
#include "ui/api/popup_id.h"
#include "ui/api/popups.h"
#include "ui/toolkit/ui_safe_tool.h"
#ifdef GAME_TEST_AIDS
#    include "player/api/player.h"
#endif

namespace Kestrova::Tillwick {

namespace UISafeTool = Presentation::UISafeTool;

namespace Presentation {

ENGINE_DESCRIBE(DegradedDeactivateComponent) {
    FIELD(currentOption);
}

void DegradedDeactivateComponent::started() {
    const auto* session = AM::Find<IGameSession>();
    if (!session || !session->IsDegraded()) return;
    auto* image = node().get<engine::Image>();
    auto* animator = node().get<engine::Animator>();
    switch (currentOption) {
        case DeactivateOptionsEnum::SimpleSceneNode:
            node().setActive(false);
            break;
        case DeactivateOptionsEnum::ImageShaderShineEffect:
            if (image) image->setMaterial(nullptr);
            break;
        case DeactivateOptionsEnum::ImageShaderShineEffectWithAnimator:
            // Both parts are needed: if either is missing, the other is left as it was.
            if (!image || !animator) break;
            animator->setEnabled(false);
            image->setMaterial(nullptr);
            break;
    }
}

}  // namespace Presentation

ENGINE_DESCRIBE(UIBadge) {
    FIELD(saleBadgeObject);
    FIELD(saleBudgeText);
    FIELD(_freeBadge);
    FIELD(pageType);
    FIELD(_additionalPageTypes);
}

// At most one badge shows, and a free offer beats a sale: with both present, only _freeBadge is
// active. Without the shop and the payment pages both nodes are switched off.
void UIBadge::SetupItem() {
    auto* pages = AM::Find<IPaymentPages>();
    const auto hasSale = [pages](PaymentPageTypes type) {
        return pages && std::ranges::any_of(
                            pages->GetPaymentOptions(type),
                            [](const IPaymentPageOption* option) { return option->NeedToIndicateAtLobby(); });
    };
    const auto* shop = AM::Find<IRollingShopFeature>();
    const bool isFree = shop && shop->HasFreeOffer();
    // A free offer short-circuits this, so no payment options are searched. Otherwise one matching
    // option on the main page or on an additional page is enough.
    const bool isSale = !isFree && (hasSale(pageType) || std::ranges::any_of(_additionalPageTypes, hasSale));
    UISafeTool::SetSceneNodeActive(saleBadgeObject, isSale);
    SetLocalizedTextId(saleBudgeText.get(), "lobby_sale", "Sale");
    UISafeTool::SetSceneNodeActive(_freeBadge, isFree);
}

ENGINE_DESCRIBE(UIBadgeMenuController) {
    FIELD(uiBadges);
}

void UIBadgeMenuController::started() {
    if (auto* popups = AM::Find<Marrowtap::IPopupManager>()) {
        popups->PopUpShowEvent.subscribe(life(), [this](PopupID id) {
            if (id == PopupID::personal_offer || id == PopupID::store) Refresh();
        });
    }
    // The call below fills the badges now, so the first timed refresh is due a second later.
    _nextTime = engine::Session::current().clock().time() + 1;
    Refresh();
}

void UIBadgeMenuController::update() {
    if (engine::Session::current().clock().time() < _nextTime) return;
    // The deadline moves on by a whole second instead of restarting from the present time, so the
    // rhythm doesn't drift. After a stall it catches up one refresh per update: at time 15.3 with
    // a deadline of 11, five updates refresh before the deadline reaches 16.
    ++_nextTime;
    Refresh();
}

void UIBadgeMenuController::Refresh() const {
    for (const auto& badge : uiBadges) {
        if (badge) badge->SetupItem();
    }
}

ENGINE_DESCRIBE(Indicator) {
    FIELD(_indicatorView);
    FIELD(currentIndicatorType);
}

// Refresh does nothing while the component is inactive, so changes missed in that time are picked
// up here.
void Indicator::enabled() {
    Refresh();
}

void Indicator::started() {
    if (auto* indicators = AM::Find<IIndicatorsController>()) {
        indicators->Changed().subscribe(life(), [this] { Refresh(); });
    }
}

void Indicator::Refresh() {
    auto* indicators = AM::Find<IIndicatorsController>();
    if (!indicators || !isActive()) return;
    // An earlier wait must end first, or two routines could write the same view.
    stopRoutine(_waiting);
    // The lambda captures nothing and takes its objects as parameters. The coroutine outlives the
    // lambda object, so captures would dangle after the first suspension, while parameters are
    // kept in the coroutine's frame.
    const auto wait = [](Indicator& self, IIndicatorsController& lights) -> engine::Routine {
        const IndicatorType type = self.currentIndicatorType;
        if (!lights.IsInited(type)) {
            co_await engine::waitUntil([&lights, type] { return lights.IsInited(type); });
        }
        UISafeTool::SetSceneNodeActive(self._indicatorView, lights.IsEnabled(type));
    };
    _waiting = startRoutine(wait(*this, *indicators));
}

ENGINE_DESCRIBE(WindowState) {
    FIELD(_windowObject);
    FIELD(_canvasGroup);
    FIELD(_durationTransition);
    FIELD(_delayTransition);
}

void WindowState::Init() {
    UISafeTool::SetSceneNodeActive(_windowObject, false);
}

// The node switches at once and only the alpha is animated, so just the fade in can be seen. With
// the default times, showing starts at alpha 0, waits 0.1 s and reaches 1 after 0.3 s.
void WindowState::SetState(bool shown) {
    // A fade still running from the last call would go on writing the alpha against the new one.
    _fadeTween.kill();
    UISafeTool::SetSceneNodeActive(_windowObject, shown);
    if (!_canvasGroup) return;
    _canvasGroup->setAlpha(shown ? 0 : 1);
    _fadeTween =
        engine::glide::fade(*_canvasGroup, shown ? 1 : 0, _durationTransition).delay(_delayTransition);
}

ENGINE_DESCRIBE(SendCharacterClickedEvent) {
    FIELD(button);
}

void SendCharacterClickedEvent::started() {
    button->onClick.subscribe(life(), [] { Event("InGame_Character_Clicked").Send(); });
}

#ifdef GAME_TEST_AIDS
ENGINE_DESCRIBE(ResetUserStatsButton) {
    FIELD(_resetButton);
}

void ResetUserStatsButton::enabled() {
    // This runs at each enabling, so the subscription must end with the enabled time. Bound to
    // life() instead, handlers would pile up and one click would reset several times.
    _resetButton->onClick.subscribe(whileEnabled(), Reset);
}

void ResetUserStatsButton::Reset() {
    constexpr int allLives = 5;
    auto* player = AM::Find<Player>();
    if (!player) return;
    // Walking the enum's own members means that a newly added SkuId is reset too, unless it is
    // excluded below.
    for (const auto& member : enumInfo(SkuId()).members()) {
        const auto sku = static_cast<SkuId>(member.value);
        if (sku == SkuId::None || sku == SkuId::Max || sku == SkuId::Moves || sku == SkuId::RefillLives)
            continue;
        if (sku == SkuId::Lives) {
            // Lives are taken by adding -5 through the player, not through the inventory reset
            // that the other kinds use.
            player->AddLives(-allLives);
        } else {
            player->UserInventory().Reset(
                sku, {"Cheat", "ResetUserStatsButton", nullptr, SkuTransactionFlags::Cheat});
        }
    }
}
#endif

}  // namespace Kestrova::Tillwick
