/*
 * Two popups that tell the player of something he has been given. The story card hides the HUD
 * while it shows and gets its content through SetState. The coin gift counts up to a balance that
 * already has the coins, then opens the gift popup and closes. Its completion goes from OnShowing
 * through OpenGift to that second popup; if the gift isn't opened, OnHiding calls it instead.
 */
#include "lobby/popups/gift_cards.h"

#include <algorithm>
#include <utility>

#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/tween/glide.h"
#include "host/api/am.h"
#include "player/api/player.h"
#include "ui/api/localized_text.h"
#include "ui/api/popup_id.h"
#include "vistas/ui/vistas_hud.h"

namespace Kestrova::Tillwick::Presentation {

ENGINE_DESCRIBE(StoryItemPopup) {
    FIELD(_itemDescriptionText);
    FIELD(_rewardText);
    FIELD(_itemImage);
    FIELD(_claimButton);
}

void StoryItemPopup::created() {
    GenericPopup::created();
    _claimButton->onClick.subscribe(life(), [this] { Claim(); });
}

void StoryItemPopup::SetState(int reward, engine::AssetPtr<engine::Sprite> item,
                              const std::string& description) {
    _itemImage->setSprite(std::move(item));
    SetLocalizedText(_itemDescriptionText.get(), description);
    _rewardText->setText(std::to_string(reward));
}

void StoryItemPopup::OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    // OnHiding is the counterpart and brings the HUD back; both do without it when the scene has
    // none.
    if (auto* hud = AM::Scene<Vistas::UIVistasHUD>()) hud->HideHUD();
}

void StoryItemPopup::OnHiding() {
    if (auto* hud = AM::Scene<Vistas::UIVistasHUD>()) hud->ShowHUD();
    GenericPopup::OnHiding();
}

}  // namespace Kestrova::Tillwick::Presentation

namespace Kestrova::TillwickShared::UI {

using Marrowtap::PopupID;
using Tillwick::AM;

ENGINE_DESCRIBE(GenericGiftPopup) {
    FIELD(_claimButton);
    FIELD(_coinCounterFakeText);
    FIELD(_rewardAmountText);
    FIELD(_coinEffect);
    FIELD(_amount);
}

void GenericGiftPopup::created() {
    GenericPopup::created();
    _claimButton->onClick.subscribe(life(), [this] { Claim(); });
}

void GenericGiftPopup::OnShowing(const Marrowtap::DummyPopupData* data,
                                 engine::Completion<> completionAware) {
    // The base gets an empty completion, because this class decides itself when the caller is
    // told.
    GenericPopup::OnShowing(data, {});
    this->completionAware = std::move(completionAware);
    // A balance of 120 and an amount of 50 give a count from 70 to 120. With a balance of 30 it
    // starts at zero, and 30 are counted.
    const std::int64_t coins = AM::Get<Tillwick::Player>().Coins(),
                       before = std::max<std::int64_t>(coins - _amount, 0);
    _coinCounterFakeText->SetValues(before, static_cast<double>(coins - before));
    _rewardAmountText->SetValues(_amount, -_amount);
    _claimButton->node().setActive(true);
}

void GenericGiftPopup::Claim() {
    if (!IsShowing()) return;
    // If the count can't be started, the popup hides at once rather than stay open with its button
    // gone.
    const bool isCounting = engine::guarded("Claiming a gift", [this] {
        _claimButton->node().setActive(false);
        _rewardAmountText->Play();
        _coinCounterFakeText->Play();
        constexpr int coins = 6;
        _coinEffect->Setup(coins);
        _coinEffect->Play();
        engine::glide::call(*this, _coinCounterFakeText->Delay() + _coinCounterFakeText->Duration(),
                            [this] { OpenGift(); });
    });
    if (!isCounting) Hide(false);
}

void GenericGiftPopup::OpenGift() {
    if (!IsShowing()) return;
    // The completion is moved out before Hide, so that OnHiding doesn't report the end while the
    // gift popup is still open.
    AM::Get<Marrowtap::IPopupManager>().Show(
        PopupID::gift_popup, {}, {.Name = "gift_popup", .TriggerPlace = "GenericGiftPopup::ClaimButtonClick"},
        {.Completion = std::exchange(completionAware, {})});
    Hide(false);
}

void GenericGiftPopup::OnHiding() {
    GenericPopup::OnHiding();
    // Nobody waits for a gift that isn't opened.
    std::exchange(completionAware, {})();
}

}  // namespace Kestrova::TillwickShared::UI
