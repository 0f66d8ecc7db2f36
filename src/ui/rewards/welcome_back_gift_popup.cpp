/*
 * Lays out a gift and then plays its collection as one timed sequence that ends with hiding the
 * popup. OnShowing clears what the last showing left, and ShowItems sends coins, lives and shovels
 * to their fixed views and the rest to ShowInGrid. That makes two items for each sku: one in the
 * top grid that flies, and a twin in the target grid that it flies to. CollectAndHide is reached
 * by the button or by the timer of a self-claiming gift, and relies on the anchors, delays and
 * counts prepared while showing. The player's inventory is expected to contain the gift already,
 * so earlier amounts are found by subtraction.
 */
#include "ui/rewards/welcome_back_gift_popup.h"

#include <algorithm>
#include <utility>

#include "engine/base/log.h"
#include "engine/base/type_builder.h"
#include "engine/tween/glide.h"
#include "host/api/am.h"
#include "player/api/player.h"
#include "ui/api/audio.h"
#include "ui/api/localized_text.h"

namespace Kestrova::Tillwick::Presentation {

namespace glide = engine::glide;

ENGINE_DESCRIBE(WelcomeBackGiftPopup) {
    FIELD(_headerText);
    FIELD(_bodyText);
    FIELD(_buttonText);
    FIELD(_skipText);
    FIELD(_buttonStoredString);
    FIELD(_collectButton);
    FIELD(_skipButton);
    FIELD(_backgroundCanvasGroup);
    OPTIONAL(_baseCanvasGroup);
    FIELD(_collectTextGo);
    FIELD(_gridHandler);
    FIELD(_coins);
    FIELD(_lives);
    FIELD(_shovels);
    OPTIONAL(_itemCoinBalance);
    OPTIONAL(_itemLivesBalance);
    OPTIONAL(_itemShovelsBalance);
    FIELD(_topGridController);
    FIELD(_targetItemGridController);
    FIELD(_assets);
    FIELD(_balance);
    FIELD(_delayRealAmount);
    FIELD(_delayStartItem);
    FIELD(_goodsDuration);
}

namespace {

constexpr int InFirstLine = 6;
constexpr float ReadingSeconds = 0.3f;  // for the last number of a counter

// Must name the same skus as the cases in ShowItems. One listed here but not there would go to the
// grid without being part of boostersCount, which decides the lines and the timing.
bool IsGood(SkuId sku) {
    return sku == SkuId::Coins || sku == SkuId::Lives || sku == SkuId::LivesUnlimited || sku == SkuId::Shovel;
}

}  // namespace

void WelcomeBackGiftPopup::created() {
    GenericPopup::created();
    _collectButton->onClick.subscribe(life(), [this] { CollectAndHide(); });
    // Skipping goes straight to Hide, without the flights and the counting.
    _skipButton->onClick.subscribe(life(), [this] { Hide(true); });
}

bool WelcomeBackGiftPopup::HasPicture(SkuId sku) const {
    return _assets->GetAsset(sku) != nullptr;
}

void WelcomeBackGiftPopup::OnShowing(const WelcomeBackGiftPopupInData* data,
                                     engine::Completion<> completionAware) {
    // Null data counts as a gift with default settings.
    const WelcomeBackGiftPopupInData gift = data ? *data : WelcomeBackGiftPopupInData();
    // The claim is reopened for each showing; otherwise CollectAndHide would return at once the
    // second time.
    _isClaimed = false;
    _collectButton->setInteractable(true);
    _backgroundCanvasGroup->setAlpha(gift.HiddenBackground ? 0 : 1);
    constexpr float lower = -50;
    // Has to precede ShowItems, which replaces this position when there are two lines.
    _gridHandler->setAnchoredPosition({0, gift.GripPositionToBottom ? lower : 0});
    for (const auto& grid : {_topGridController, _targetItemGridController}) {
        if (grid) grid->Initialise();
    }
    // These refer to items of the top grid that Initialise has just destroyed.
    _skuGrid.clear();
    if (gift.CustomFadeDuration > 0) {
        animDuration = reverseAnimDuration = gift.CustomFadeDuration;
        if (_baseCanvasGroup) {
            // The group starts out invisible so that the fade runs from 0 to 1.
            _baseCanvasGroup->setAlpha(0);
            _fade = glide::fade(*_baseCanvasGroup, 1, animDuration);
        }
    }
    GenericPopup::OnShowing(data, std::move(completionAware));
    ShowTexts(gift);
    // ShowItems only switches on the goods that are in the gift, and CollectAndHide takes an
    // active node to mean that the good is part of it.
    for (const auto& good : {_coins, _lives, _shovels}) {
        if (good) good->node().setActive(false);
    }
    ShowItems(gift.Bundle);
    _skipButton->node().setActive(gift.AutoCollect);
    if (!gift.AutoCollect) return;
    // A gift that claims itself locks the button and leaves the claim to the timer, after 1 second
    // if no positive delay is given.
    _collectButton->setInteractable(false);
    constexpr float usualDelay = 1;
    delayedCall(gift.DelayBeforeAutocollect > 0 ? gift.DelayBeforeAutocollect : usualDelay,
                [this] { CollectAndHide(); });
}

void WelcomeBackGiftPopup::ShowTexts(const WelcomeBackGiftPopupInData& data) {
    SetLocalizedText(_headerText.get(), data.HeaderText);
    SetLocalizedText(_bodyText.get(), data.BodyText);
    // There is nothing to tap where the gift claims itself.
    _collectTextGo->setActive(!data.AutoCollect);
    SetLocalizedText(_buttonText.get(),
                     data.AutoCollect ? "" : Localized(_buttonStoredString, "Tap to Claim!"));
    if (data.AutoCollect)
        SetLocalizedText(_skipText.get(), Localized("welcome_back_gift_popup.skip", "Tap to Skip"));
}

// Counts first and places afterwards, because scale, position and line depend on the totals. Items
// without a picture are left out of both passes.
void WelcomeBackGiftPopup::ShowItems(const SkuBundle& bundle) {
    const auto& player = AM::Get<Player>();
    boostersCount = _goodsCount = 0;
    for (const SkuItem& item : bundle) {
        if (HasPicture(item.Sku)) ++(IsGood(item.Sku) ? _goodsCount : boostersCount);
    }
    // The second line needs the room of what the player holds already.
    const float scale = HasTwoLines() ? 0.78f : 1;
    _gridHandler->node().setLocalScale({scale, scale, 1});
    if (HasTwoLines()) _gridHandler->setAnchoredPosition({0, 70});
    Balance balance;
    int number = 0;
    for (const SkuItem& item : bundle) {
        if (!HasPicture(item.Sku)) continue;
        const int amount = static_cast<int>(item.Amount);
        switch (item.Sku) {
            case SkuId::Coins:
                ShowGood(_coins, _itemCoinBalance, item.Sku, amount, 0.1f);
                // The player's coins include the gift, so with 500 now and a gift of 100 the
                // display starts at 400 and adds 100. Shovels work the same way.
                balance.coin_old_value = static_cast<int>(player.Coins()) - amount;
                balance.coin_add_value = amount;
                break;
            case SkuId::Lives:
            case SkuId::LivesUnlimited:
                ShowGood(_lives, _itemLivesBalance, item.Sku, amount, 0.2f);
                break;
            case SkuId::Shovel:
                ShowGood(_shovels, _itemShovelsBalance, item.Sku, amount, 0.3f);
                balance.shovels_old_value = static_cast<int>(player.Shovels()) - amount;
                balance.shovels_add_value = amount;
                break;
            default:
                // The number rises only for grid items, so it runs from 1 to boostersCount.
                ShowInGrid(item, ++number);
                break;
        }
    }
    _balance->OnShowing(balance);
    float delay = 0;
    // Staggers the flights: with a step of 0.1 the items leave at 0, 0.1, 0.2 and so on, once
    // CollectAndHide plays them.
    for (const auto& item : _skuGrid) {
        item->SetDelay(delay);
        delay += _delayStartItem;
    }
}

void WelcomeBackGiftPopup::ShowGood(const engine::Ref<GenericSKUGridItem>& view,
                                    const engine::Ref<UITextCounterEffect>& counter, SkuId sku, int amount,
                                    float delay) {
    if (!view) return;
    view->node().setActive(true);
    view->SetupItem(sku, amount);
    view->StartEffect(delay);
    if (counter) counter->SetValues(amount, -amount);
}

void WelcomeBackGiftPopup::ShowInGrid(const SkuItem& item, int number) {
    // With 8 grid items, numbers 7 and 8 go to the second line.
    const int line = HasTwoLines() && number > InFirstLine ? 1 : 0;
    const int amount = static_cast<int>(item.Amount);
    auto& view = _topGridController->AddTargetItemToGrid(item.Sku, amount, line);
    int held = amount;
    if (IsTimer(item.Sku) || IsCountable(item.Sku)) {
        held = GenericSKUGridItem::HeldAmount(item.Sku);
        // The twin starts with what was held before the gift: 5 held and 2 given show 3. An
        // endless amount stays as it is, since subtracting would turn it into an ordinary number.
        if (held != SkuItem::InfiniteAmount) held = std::max(held - amount, 0);
    }
    auto& twin = _targetItemGridController->AddTargetItemToGrid(item.Sku, held, line);
    // The twin must exist by now, as its node is the end of the flight that PlayMoveAnimation
    // starts without an end point.
    view.SetupTargetMove(twin.node());
    view.StartEffect(static_cast<float>(number) * 0.1f);
    _skuGrid.emplace_back(&view);
}

// True for 7 to 12 grid items. From 13 on they all stand in the first line at full scale.
bool WelcomeBackGiftPopup::HasTwoLines() const {
    return boostersCount > InFirstLine && boostersCount <= 2 * InFirstLine;
}

// With the default times, coins and three grid items give 0.8 + 2 * 0.1 = 1 second. The lower
// bound of 0 keeps a gift without grid items from shortening the time.
float WelcomeBackGiftPopup::DurationMinusGoods() const {
    return (_goodsCount > 0 ? _goodsDuration : 0) +
           _delayStartItem * static_cast<float>(std::max(boostersCount - 1, 0));
}

void WelcomeBackGiftPopup::CollectAndHide() {
    // The button and the timer can both get here; only the first call of a showing goes on.
    if (std::exchange(_isClaimed, true)) return;
    _collectButton->setInteractable(false);
    for (const auto& item : _skuGrid) {
        if (item && item->node().isActive()) item->PlayMoveAnimation();
    }
    const auto isShown = [](const engine::Ref<GenericSKUGridItem>& good) {
        return good && good->node().isActive();
    };
    constexpr float countDelay = 0.5f, countDuration = 0.6f;
    float flight = _goodsDuration;
    if (isShown(_coins)) {
        // Coins need 0.5 + 0.6 + 0.3 = 1.4 seconds to be counted and read, longer than the default
        // flight of 0.8, so the popup stays open for them.
        flight = std::max(flight, countDelay + countDuration + ReadingSeconds);
        delayedCall(DurationMinusGoods(), [this] {
            _coins->CustomPlay();
            _balance->PlayCoinBalance(countDelay, countDuration);
            if (_itemCoinBalance) _itemCoinBalance->Play();
        });
    }
    if (isShown(_shovels)) {
        _balance->PlayShovelsBalance(countDelay, countDuration);
        _shovels->PlayMoveAnimation();
    }
    if (isShown(_lives)) _lives->PlayMoveAnimation();
    Sound::Play(Sound::AudioIndex::reward);
    // Twins refresh in the order and with the step of the flights, so each number changes
    // _delayRealAmount after its own item was due to start.
    delayedCall(_delayRealAmount, [this] { _targetItemGridController->SetRealAmountBySku(_delayStartItem); });
    // Both parts are needed, as the coins only start after DurationMinusGoods: with three grid
    // items and default times, 1 + 1.4 = 2.4 seconds.
    delayedCall(DurationMinusGoods() + flight, [this] { Hide(true); });
}

void WelcomeBackGiftPopup::OnHiding() {
    if (_baseCanvasGroup) {
        // A fade-in that is still running is stopped first, or two tweens would set the same
        // alpha.
        _fade.kill();
        _fade = glide::fade(*_baseCanvasGroup, 0, std::max(reverseAnimDuration, 0.0f));
    }
    _balance->Hide();
    GenericPopup::OnHiding();
}

}  // namespace Kestrova::Tillwick::Presentation
