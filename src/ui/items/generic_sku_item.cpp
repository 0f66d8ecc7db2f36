/*
 * Draws a sku and its amount in one of two views, GenericUISkuItem and UISkuItem. In both,
 * SetFromSkuAssets first has Init hide the special parts, then turns on those that suit the sku,
 * so one view can be filled again and again. The generic view also keeps a set of look parameters,
 * from which it styles the texts and places the counter beside the picture. Calls that change the
 * outcome, such as SetBundleUrl, SetBundleImage or SetLast, belong after SetFromSkuAssets, which
 * would undo them.
 */
#include "engine/assets/assets.h"
#include "engine/base/format.h"
#include "engine/base/type_builder.h"
#include "engine/scene/rect_transform.h"
#include "engine/ui/layout.h"
#include "features/api/app_tools.h"
#include "ui/api/localized_text.h"
#include "ui/api/sku_item_view.h"
#include "ui/api/timer_texts.h"
#include "ui/toolkit/ui_safe_tool.h"

ENGINE_DESCRIBE(GenericSKUItemParam) {
    FIELD(CounterPosition);
    FIELD(ShiftCoeffY);
    FIELD(ShiftCoeffX);
    FIELD(InfinityEnable);
    FIELD(GAEMultiScale);
    FIELD(TextSizeMax);
    FIELD(TextEnable);
    FIELD(TextMaterial);
    FIELD(InfinitySprite);
    FIELD(TextColor);
    FIELD(AnimtionOn);
    FIELD(ItemWithoutTextScale);
    FIELD(ItemWithoutTextYCoeff);
    FIELD(AutoCanvasUpdate);
}

ENGINE_DESCRIBE(GenericSkuItemParamsSO) {
    FIELD_AS(Params, "GenericSKUItemParam");
}

namespace Kestrova::TillwickShared::UI {

using engine::Vec2;
using Tillwick::Presentation::UISafeTool::SetSceneNodeActive;

namespace {

// For these two the amount is an id, passed to SetTileId or SetExclusiveItemId, and not a
// quantity. ApplyParams and SetStartParams therefore size the picture as one with no number beside
// it.
bool HasNoCounter(SkuId sku) {
    return sku == SkuId::Tile || sku == SkuId::ExclusiveItem;
}

}  // namespace

ENGINE_DESCRIBE(GenericUISkuItem) {
    FIELD(_skuAssetData_SO);
    FIELD(_skuOverride);
    OPTIONAL(_customSkuOverrideText);
    OPTIONAL(_customSkuOverrideGO);
    FIELD(icon);
    FIELD(_infinitySign);
    OPTIONAL(_x2_multi);
    FIELD(_imageLoader);
    OPTIONAL(_tileImageController);
    OPTIONAL(_exclusiveItemItemController);
    OPTIONAL(_weeklyLetterController);
    OPTIONAL(_seasonalItemController);
    OPTIONAL(_designPointsSkuItemController);
    FIELD(_collectionsSkuItemController);
    OPTIONAL(_w_letter);
    FIELD(textPro);
    FIELD(_isSpecificTextCounter);
    FIELD(_specificSkuTextCounter);
    FIELD(_counterWithComa);
    FIELD(_prefixTextCounter);
    OPTIONAL(RebuildUI);
    FIELD(_itemTransform);
    FIELD(_itemGenericTransform);
    OPTIONAL(_animation);
    FIELD(_lockalParams);
    OPTIONAL(_plusGO);
}

// The order matters: Init clears the last item, ShowCounter writes the usual text, ShowOwnLook may
// replace it, and ApplyParams styles what is there. The sku and amount are stored first because
// these steps read them from the fields.
void GenericUISkuItem::SetFromSkuAssets(SkuId sku, int amount, const GenericSKUItemParam* params) {
    _debugSkuItem = sku;
    _debugAmount = amount;
    // A sku with no sprite keeps the picture that was there before.
    if (engine::Sprite* sprite = _skuAssetData_SO->GetSprite(sku)) _imageLoader->SetSprite(sprite);
    // The parameters are copied, so later changes to the caller's set have no effect here. Null
    // keeps the ones from the last call or from the prefab.
    if (params) _lockalParams = *params;
    Init();
    ShowCounter();
    ShowOwnLook();
    ApplyParams();
    // Placing the counter measures its text, so it has to wait until the text is final. Without
    // this flag the caller calls SetStartParams itself, as UICellSkuItemView does.
    if (_lockalParams.AutoCanvasUpdate) SetStartParams();
    if (RebuildUI) RebuildUI->Play();
}

// Scale and position are reset as well, since a tile or exclusive item shown earlier may have left
// the picture scaled and moved. The plus is the one part turned on here.
void GenericUISkuItem::Init() {
    SetSceneNodeActive(_plusGO, true);
    _itemTransform->setLocalScale({1, 1, 1});
    if (_itemTransform->rectangle()) _itemTransform->rectangle()->setAnchoredPosition({0, 0});
    SetSceneNodeActive(_customSkuOverrideGO, false);
    SetSceneNodeActive(textPro, false);
    SetSceneNodeActive(_infinitySign, false);
    SetSceneNodeActive(_x2_multi, false);
    SetSceneNodeActive(_w_letter, false);
    SetSceneNodeActive(_tileImageController, false);
    SetSceneNodeActive(_exclusiveItemItemController, false);
    SetSceneNodeActive(_weeklyLetterController, false);
    SetSceneNodeActive(_collectionsSkuItemController, false);
    SetSceneNodeActive(_seasonalItemController, false);
    SetSceneNodeActive(_designPointsSkuItemController, false);
}

std::string GenericUISkuItem::Timer() const {
    return AppTools::GetLocalizedTimerString(SkuItem::GetTimer(_debugAmount));
}

void GenericUISkuItem::SetCounter(const std::string& text) {
    SetSceneNodeActive(textPro, true);
    textPro->setText(text);
}

// A sku that is neither timed nor countable returns early and keeps the text hidden, as Init left
// it. The fixed text, when chosen, wins over both the timer and the number.
void GenericUISkuItem::ShowCounter() {
    const bool isTimed = IsTimer(_debugSkuItem);
    if (!isTimed && !IsCountable(_debugSkuItem)) return;
    SetSceneNodeActive(textPro, true);
    if (_isSpecificTextCounter) {
        textPro->setText(_specificSkuTextCounter);
    } else if (isTimed) {
        const bool isForEver = _debugAmount == SkuItem::InfiniteAmount;
        // LivesUnlimited gets the sign only when it lasts for ever; the other timed skus get it in
        // either case, beside their remaining time. With InfiniteAmount the text is emptied and
        // the sign stands alone.
        SetSceneNodeActive(_infinitySign, isForEver || _debugSkuItem != SkuId::LivesUnlimited);
        SetLocalizedText(textPro.get(), isForEver ? "" : Timer());
    } else {
        // With the prefix "x" and no grouping, 1500 reads x1500.
        textPro->setText(_prefixTextCounter +
                         engine::formatShown(_counterWithComa ? "{0:n0}" : "{0}", {_debugAmount}));
    }
}

// Runs after ShowCounter so that it can correct its result: for WheelOfFortune the number gives
// way to a word. Where a tile, exclusive item or letter has no controller, the plain sprite stays
// as the picture.
void GenericUISkuItem::ShowOwnLook() {
    switch (_debugSkuItem) {
        case SkuId::Tile:
            if (!_tileImageController) break;
            _tileImageController->SetTileId(_debugAmount);
            SetSceneNodeActive(_tileImageController, true);
            SetSceneNodeActive(_w_letter, true);
            break;
        case SkuId::WheelOfFortune:
            SetCounter("<cspace=0.01em>Spin");
            break;
        case SkuId::ExclusiveItem:
            if (!_exclusiveItemItemController) break;
            SetSceneNodeActive(_exclusiveItemItemController, true);
            _exclusiveItemItemController->SetExclusiveItemId(_debugAmount);
            break;
        case SkuId::WeeklyBonusLetter:
            if (!_weeklyLetterController) break;
            SetSceneNodeActive(_weeklyLetterController, true);
            _weeklyLetterController->SetLetterId(_debugAmount);
            break;
        case SkuId::SeasonalQuest:
            SetSceneNodeActive(_seasonalItemController, true);
            break;
        case SkuId::DesignPoint:
            SetSceneNodeActive(_designPointsSkuItemController, true);
            break;
        case SkuId::NoAds:
        case SkuId::NoInterstitials: {
            const bool isForEver = _debugAmount == SkuItem::InfiniteAmount;
            textPro->setText(isForEver ? "" : Timer());
            // ShowCounter turns the sign on for a timed sku even when its time is limited. Here
            // that is taken back, so a limited period shows its time alone.
            SetSceneNodeActive(_infinitySign, isForEver);
            break;
        }
        case SkuId::CollectionMilestoneItem:
            SetSceneNodeActive(_collectionsSkuItemController, true);
            break;
        default:
            // Needed when the fixed text is in use, because ShowCounter then never reaches the
            // line that turns the sign on.
            if (IsTimer(_debugSkuItem) && _debugSkuItem != SkuId::LivesUnlimited)
                SetSceneNodeActive(_infinitySign, true);
            break;
    }
}

// Styles the override text together with the counter, so both look the same whichever of them
// SetFromSkuAssetsNonBlocking shows. The override text is optional and skipped when null.
void GenericUISkuItem::ApplyParams() {
    const GenericSKUItemParam& look = _lockalParams;
    for (const auto& label : {_customSkuOverrideText, textPro}) {
        if (!label) continue;
        label->setMaxFontSize(look.TextSizeMax);
        label->setEnabled(look.TextEnable);
    }
    textPro->setColor(look.TextColor);
    TrySetFontMaterial(nullptr);
    if (look.InfinitySprite) _infinitySign->setSprite(look.InfinitySprite);
    _infinitySign->setEnabled(look.InfinityEnable);
    if (_x2_multi) _x2_multi->setLocalScale(_x2_multi->localScale() * look.GAEMultiScale);
    AnimationSwitcher(look.AnimtionOn);
    // SetStartParams assigns the same scale, but it isn't called on every path. As the value is
    // assigned and not multiplied, doing it twice changes nothing.
    if (HasNoCounter(_debugSkuItem)) {
        const float scale = look.ItemWithoutTextScale;
        _itemTransform->setLocalScale({scale, scale, scale});
    }
}

// Null stands for the material from the parameters, which is how ApplyParams calls it. If that is
// null too, the labels keep the material they have.
void GenericUISkuItem::TrySetFontMaterial(engine::AssetPtr<engine::Material> material) {
    if (!material) material = _lockalParams.TextMaterial;
    if (!material) return;
    for (const auto& label : {_customSkuOverrideText, textPro}) {
        if (label) label->setMaterial(material);
    }
}

// Can only stop the animation. Passing true leaves it as it is and doesn't start it.
void GenericUISkuItem::AnimationSwitcher(bool enable) {
    if (!enable && _animation) _animation->Interrupting();
}

// Places the counter around the picture from the name of the CounterPosition value: its start
// gives top or bottom, its end left or right. Renaming those enum values would therefore move
// counters. Both textPro and icon must sit on nodes with a rectangle.
void GenericUISkuItem::SetStartParams() {
    engine::RectTransform& counter = *textPro->node().rectangle();
    const engine::RectTransform& picture = *icon->node().rectangle();
    // The sizes below depend on the current text and picture, so both are laid out before they are
    // measured.
    engine::layout::rebuild(counter);
    engine::layout::rebuild(*icon->node().rectangle());

    const GenericSKUItemParam& look = _lockalParams;
    const std::string place = engine::enumName(look.CounterPosition);
    const Vec2 center = picture.anchoredPosition();
    // Half of both widths is the distance between centres at which the edges meet: a counter 40
    // wide and a picture 100 wide give 70. With the picture at 0 and ShiftCoeffX at 0.5, the
    // counter then lands at 35.
    const float aside = (counter.width() + picture.width()) / 2;
    // Unlike ShiftCoeffX, which scales the finished position, ShiftCoeffY scales just the
    // counter's height. Heights of 20 and 100 with a coefficient of 0.5 give (10 + 100) / 2 = 55.
    const float away = (look.ShiftCoeffY * counter.height() + picture.height()) / 2;
    Vec2 at;
    if (place.ends_with("right")) {
        at.x = (center.x + aside) * look.ShiftCoeffX;
        // The text is aligned towards the picture, so a short number stays next to it however wide
        // the label is.
        textPro->setAlign(engine::TextAlign::Left);
    } else if (place.ends_with("left")) {
        at.x = (center.x - aside) * look.ShiftCoeffX;
        textPro->setAlign(engine::TextAlign::Right);
    } else {
        textPro->setAlign(engine::TextAlign::Center);
    }
    const bool isBelow = place.starts_with("bottom");
    if (isBelow) at.y = center.y - away;
    if (place.starts_with("top")) at.y = center.y + away;
    counter.setAnchoredPosition(at);

    if (!HasNoCounter(_debugSkuItem)) return;
    if (isBelow && _itemTransform->rectangle()) {
        // Takes the point midway between picture and counter, cut to 0.6 of that and scaled by the
        // parameter. With the picture at 0, the counter at -55 and a coefficient of 1, the item
        // moves to -16.5.
        _itemTransform->rectangle()->setAnchoredPosition((center + at) *
                                                         (0.5f * 0.6f * look.ItemWithoutTextYCoeff));
    }
    const float scale = look.ItemWithoutTextScale;
    _itemTransform->setLocalScale({scale, scale, scale});
}

// One sku per view, _skuOverride, has its own node in place of the generic one, and just one of
// the two is shown. For that sku Init and the fields of the last item are left alone; for the
// others Init hides the override node.
void GenericUISkuItem::SetFromSkuAssetsNonBlocking(SkuId sku, int amount, const GenericSKUItemParam* params) {
    const bool isOverridden = sku == _skuOverride;
    SetSceneNodeActive(_itemGenericTransform, !isOverridden);
    if (isOverridden) return SetSkuOverride(amount, IsTimer(sku));
    SetSceneNodeActive(_customSkuOverrideText, false);
    SetFromSkuAssets(sku, amount, params);
}

// Without an override text the node alone is shown and the value is dropped. A time goes through
// GetTimer, as in Timer; a plain value of 5 becomes a smaller x followed by 5.
void GenericUISkuItem::SetSkuOverride(int value, bool isTimeBooster) {
    SetSceneNodeActive(_customSkuOverrideGO, true);
    if (!_customSkuOverrideText) return;
    SetSceneNodeActive(_customSkuOverrideText, true);
    if (isTimeBooster) {
        SetLocalizedText(_customSkuOverrideText.get(),
                         AppTools::GetLocalizedTimerString(SkuItem::GetTimer(value)));
    } else {
        _customSkuOverrideText->setText("<size=-7>x<size=+0>" + std::to_string(value));
    }
}

// Text and special parts stay as they are, so a caller who wants the picture alone also calls
// SetBundleImage.
void GenericUISkuItem::SetBundleUrl(const std::string& imageUrl) {
    _imageLoader->SetImageUrl(imageUrl);
    SetSceneNodeActive(_imageLoader, true);
}

// Sets no picture: it hides the counter and returns the icon for the caller to fill.
engine::Image* GenericUISkuItem::SetBundleImage() {
    SetSceneNodeActive(textPro, false);
    return icon.get();
}

// Init shows the plus again, so this has to be repeated after each SetFromSkuAssets.
void GenericUISkuItem::SetLast() {
    SetSceneNodeActive(_plusGO, false);
}

ENGINE_DESCRIBE(UISkuItem) {
    FIELD(_skuAssetData_SO);
    FIELD(icon);
    FIELD(textPro);
    FIELD(_skuItemGO);
    OPTIONAL(_tileItemGO);
    OPTIONAL(_tileW_GO);
    OPTIONAL(_tileController);
    FIELD(_unlimitedState);
    FIELD(_unlimitedWithoutCounter);
    OPTIONAL(_exclusiveItem);
    OPTIONAL(_imageLoader);
    FIELD(_isMinTextResized);
    FIELD(_counterWithComa);
    OPTIONAL(_bundleBoxes);
    OPTIONAL(RebuildUI);
    FIELD(_itemTransform);
    OPTIONAL(_hideEffect);
    OPTIONAL(_trailSkuItem);
    OPTIONAL(_ribbonGO);
    OPTIONAL(_x2_multi);
}

// _skuItemGO isn't touched here: the branches of SetFromSkuAssets turn it on or off, and a sku
// that matches none leaves it as it was. The ribbon starts visible and is hidden for tiles and
// exclusive items.
void UISkuItem::Init() {
    SetSceneNodeActive(_unlimitedState, false);
    SetSceneNodeActive(_exclusiveItem, false);
    SetSceneNodeActive(_tileItemGO, false);
    SetSceneNodeActive(_bundleBoxes, false);
    SetSceneNodeActive(_trailSkuItem, false);
    SetSceneNodeActive(_x2_multi, false);
    SetSceneNodeActive(_tileW_GO, false);
    SetSceneNodeActive(textPro, false);
    SetSceneNodeActive(_ribbonGO, true);
}

// Without a sprite for the sku the former picture stays.
void UISkuItem::ShowIcon(SkuId sku) {
    engine::Sprite* sprite = _skuAssetData_SO->GetSprite(sku);
    if (sprite) icon->setSprite(sprite);
}

void UISkuItem::ShowCounter(const std::string& text) {
    SetSceneNodeActive(textPro, true);
    textPro->setText(text);
}

// The first matching branch wins. Trail and ExclusiveItem need their own part; without it they
// fall through to the asset branch and appear as an ordinary icon with a count.
void UISkuItem::SetFromSkuAssets(SkuId sku, int amount) {
    Init();
    // The x is written only without grouping: 25 gives x25.
    const std::string counted =
        _counterWithComa ? engine::formatShown("{0:n0}", {amount}) : "x" + std::to_string(amount);
    if (sku == SkuId::Tile) {
        if (_tileItemGO) {
            SetSceneNodeActive(_tileItemGO, true);
            SetSceneNodeActive(_tileW_GO, true);
            SetSceneNodeActive(_ribbonGO, false);
        }
        // The amount is the tile's id here, so no counter is shown. The node above and this
        // controller are separate options, and a view may have both.
        if (_tileController) {
            SetSceneNodeActive(_skuItemGO, true);
            _tileController->SetTileId(amount);
        }
    } else if (IsTimer(sku)) {
        SetSceneNodeActive(_skuItemGO, true);
        ShowIcon(sku);
        SetSceneNodeActive(_unlimitedState, true);
        // The amount is written as it stands, so 30 reads 30M; it doesn't pass through GetTimer as
        // in the generic view.
        const std::string minutes = std::to_string(amount);
        ShowCounter(_isMinTextResized
                        ? "<cspace=-0.02em>" + minutes + "</cspace> <size=40><cspace=-0.1em>M</cspace>"
                        : minutes + "M");
        // Must follow ShowCounter, which always turns the text on.
        SetSceneNodeActive(textPro, !_unlimitedWithoutCounter);
    } else if (sku == SkuId::Trail && _trailSkuItem) {
        SetSceneNodeActive(_skuItemGO, true);
        SetSceneNodeActive(_trailSkuItem, true);
        ShowCounter(counted);
    } else if (sku == SkuId::ExclusiveItem && _exclusiveItem) {
        SetSceneNodeActive(_exclusiveItem, true);
        SetSceneNodeActive(_ribbonGO, false);
        SetSceneNodeActive(_skuItemGO, false);
        _exclusiveItem->SetExclusiveItemId(amount);
    } else if (_skuAssetData_SO->GetAsset(sku)) {
        SetSceneNodeActive(_skuItemGO, true);
        ShowIcon(sku);
        ShowCounter(sku == SkuId::WheelOfFortune ? "<cspace=0.01em>Spin" : counted);
    }
    if (RebuildUI) RebuildUI->Play();
}

// Shows the downloaded picture alone, without counter or timed state.
void UISkuItem::SetBundleUrl(const std::string& imageUrl) {
    _imageLoader->SetImageUrl(imageUrl);
    SetSceneNodeActive(_imageLoader, true);
    SetSceneNodeActive(_skuItemGO, true);
    SetSceneNodeActive(_unlimitedState, false);
    SetSceneNodeActive(_tileItemGO, false);
    SetSceneNodeActive(textPro, false);
}

// Hides all that could cover the boxes but doesn't touch the boxes themselves, so callers set
// their state separately.
void UISkuItem::ShowOnlyBoxes() {
    SetSceneNodeActive(_unlimitedState, false);
    SetSceneNodeActive(_tileItemGO, false);
    SetSceneNodeActive(_skuItemGO, false);
    SetSceneNodeActive(textPro, false);
}

void UISkuItem::ShowBundleBoxDefault() {
    SetSceneNodeActive(_bundleBoxes, true);
    if (_bundleBoxes) _bundleBoxes->ShowDefaultBox();
    ShowOnlyBoxes();
}

// Doesn't activate the boxes, which Init has turned off; ShowBundleBoxDefault does that
// beforehand.
void UISkuItem::PlayBundleBox() {
    if (_bundleBoxes) _bundleBoxes->PlayDefaultBox();
    ShowOnlyBoxes();
}

void UISkuItem::ShowGAE() {
    if (_bundleBoxes) _bundleBoxes->HideBox();
    ShowOnlyBoxes();
    // Has to come after ShowOnlyBoxes, which hides the text. It shows whatever was last written
    // there.
    SetSceneNodeActive(textPro, true);
}

void UISkuItem::Hide() {
    if (_hideEffect) _hideEffect->Play();
}

}  // namespace Kestrova::TillwickShared::UI
