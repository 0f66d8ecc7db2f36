#pragma once

#include <vector>

#include "engine/ui/canvas_group.h"
#include "ui/api/popup.h"
#include "ui/api/reward_flights.h"
#include "ui/api/reward_grids.h"
#include "ui/api/welcome_back_gift.h"

namespace Kestrova::Tillwick::Presentation {

// Presents a gift that the player has got: he claims it, or it claims itself, and each item flies to what he has of its
// kind. Coins, lives and shovels have places of their own, everything else stands in a grid.
class WelcomeBackGiftPopup final : public Marrowtap::GenericPopup<WelcomeBackGiftPopupInData> {
    ENGINE_TYPE(WelcomeBackGiftPopup, Marrowtap::APopup)

public:
    void CollectAndHide();
    void created() override;

protected:
    void OnShowing(const WelcomeBackGiftPopupInData* data, engine::Completion<> completionAware) override;
    void OnHiding() override;

private:
    using Balance = FakeBalanceOverride::FakeBalanceInData;
    void ShowTexts(const WelcomeBackGiftPopupInData& data);
    void ShowItems(const SkuBundle& bundle);
    void ShowGood(const engine::Ref<GenericSKUGridItem>& view,
                  const engine::Ref<UITextCounterEffect>& counter, SkuId sku, int amount, float delay);
    void ShowInGrid(const SkuItem& item, int number);
    bool HasPicture(SkuId sku) const;
    bool HasTwoLines() const;
    // Until the coins may fly, which come last.
    float DurationMinusGoods() const;

    engine::Ref<engine::Text> _headerText, _bodyText, _buttonText, _skipText;
    std::string _buttonStoredString = "WelcomeBackGiftPopup.claimbtn";
    engine::Ref<engine::Button> _collectButton, _skipButton;
    engine::Ref<engine::CanvasGroup> _backgroundCanvasGroup, _baseCanvasGroup;
    engine::Ref<engine::Node> _collectTextGo;
    engine::Ref<engine::RectTransform> _gridHandler;
    engine::Ref<GenericSKUGridItem> _coins, _lives, _shovels;
    engine::Ref<UITextCounterEffect> _itemCoinBalance, _itemLivesBalance, _itemShovelsBalance;
    engine::Ref<TargetItemGridController> _topGridController, _targetItemGridController;
    engine::Ref<SkuAssetData_SO> _assets;
    engine::Ref<FakeBalanceOverride> _balance;
    float _delayRealAmount = 0.5f, _delayStartItem = 0.1f, _goodsDuration = 0.8f;

    std::vector<engine::Ref<GenericSKUGridItem>> _skuGrid;
    int _goodsCount = 0, boostersCount = 0;
    engine::Tween _fade;
    bool _isClaimed = false;
};

}  // namespace Kestrova::Tillwick::Presentation
