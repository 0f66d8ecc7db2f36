/*
 * Shows a tournament prize as a gift that opens and pays out by itself, and an invitation that
 * leads to the game. The gift goes from OnShowing to OpenGift to Claim: the delayed call in _next
 * drives each step, and the collect button takes the same step early. _isOpen and _isClaimed keep
 * a step from running twice.
 */
#include "tournaments/screens/reward_popup.h"

#include "engine/base/type_builder.h"
#include "engine/scene/scene_data.h"
#include "engine/tween/glide.h"
#include "host/api/am.h"
#include "lobby/api/in_app_messages.h"
#include "vistas/farm/vistas_switch_controller.h"

namespace Kestrova::Tillwick::Presentation {

namespace glide = engine::glide;

ENGINE_DESCRIBE(TournamentRewardPopup) {
    FIELD(_collectButton);
    FIELD(_giftPrefabs);
    FIELD(_closedGift);
    FIELD(_openGift);
    FIELD(_layout);
    FIELD(_burst);
    FIELD(_itemTemplate);
    FIELD(_openingTime);
    FIELD(_rewardShowTime);
}

void TournamentRewardPopup::OnShowing(const TournamentRewardPopupInData* data,
                                      engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    if (!data) return;
    _isOpen = _isClaimed = false;
    // _items is emptied before its nodes are destroyed, so a popup that is shown again starts
    // without the items of the last prize.
    for (const auto& item : std::exchange(_items, {})) {
        if (item) item->destroy();
    }
    // Ranks 1 to 3 pick the prefab with that index, other values index 0: rank 2 shows
    // _giftPrefabs[2], rank 7 shows _giftPrefabs[0].
    const int look = data->GiftSkinId >= 1 && data->GiftSkinId <= 3 ? data->GiftSkinId : 0;
    for (std::size_t i = 0; i < _giftPrefabs.size(); ++i)
        _giftPrefabs[i]->setActive(static_cast<int>(i) == look);
    _closedGift->setActive(true);
    // The shake waits half a second and gets the rest of _openingTime, so it ends as the gift
    // opens: 0.5 + 1.33 = 1.83 with the default.
    glide::punchRotation(*_closedGift, {0, 0, 9}, _openingTime - 0.5f, 8).delay(0.5f);
    _openGift->setActive(false);
    _burst->setActive(false);
    _collectButton->onClick.subscribe(whileShowing(), [this] { _isOpen ? Claim() : OpenGift(); });
    _next = delayedCall(_openingTime, [this] { OpenGift(); });
}

void TournamentRewardPopup::OpenGift() {
    if (_isOpen) return;
    _isOpen = true;
    stopRoutine(_next);
    _closedGift->setActive(false);
    _openGift->setActive(true);
    _burst->setActive(true);
    // Items pop up 0.12 apart. Three of them start at 0, 0.12 and 0.24 and leave delay at 0.36, so
    // with the default _rewardShowTime Claim follows 2.36 after the opening.
    float delay = 0;
    for (const SkuItem item : Data()->Reward) {
        auto& view = engine::instantiate(*_itemTemplate, _layout.get());
        view.SetFromSkuAssets(item.Sku, static_cast<int>(item.Amount));
        view.node().setLocalScale({0, 0, 1});
        glide::scale(view.node(), 1, 0.35f).ease(engine::Ease::OutBack).delay(delay);
        delay += 0.12f;
        _items.emplace_back(&view.node());
    }
    _next = delayedCall(delay + _rewardShowTime, [this] { Claim(); });
}

void TournamentRewardPopup::Claim() {
    if (std::exchange(_isClaimed, true)) return;
    stopRoutine(_next);
    // A copy, because the message id is still needed after Hide.
    const TournamentRewardPopupInData data = *Data();
    // The counters have waited for this flight.
    if (data.OnItsWay) data.OnItsWay->AllLanded();
    FlyReward(data.Reward, {.From = _openGift.get(), .Funnel = data.Funnel});
    Hide(true);
    auto* messages = data.InappId > 0 ? AM::Find<IInAppMessages>() : nullptr;
    if (messages) messages->RunImmediate(data.InappId, std::make_shared<Tracking::Funnel>(), true);
}

ENGINE_DESCRIBE(TournamentsIntroPopup) {
    FIELD(_playButton);
    FIELD(_timer);
}

void TournamentsIntroPopup::OnShowing(const TournamentsPopupInData* data,
                                      engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    if (!data || !data->Tournament) {
        Hide(true);
        return;
    }
    _timer->Init(data->Tournament);
    _playButton->onClick.subscribe(whileShowing(), [this] {
        Hide(false);
        if (auto* placements = AM::Find<PlacementCollection>()) placements->Cancel();
        if (auto* farms = AM::Scene<Vistas::VistasSwitchController>()) farms->PlayGame();
    });
}

}  // namespace Kestrova::Tillwick::Presentation
