#pragma once

#include <string>

#include "effects/base_effect.h"
#include "engine/draw/text.h"
#include "engine/scene/node.h"
#include "player/api/skus.h"
#include "ui/api/image_loader.h"
#include "ui/api/item_looks.h"
#include "ui/api/sku_assets.h"

ENGINE_ENUM(CounterPositions, int, bottom, bottom_right, bottom_left, left, right, top, top_right, top_left)

// How a GenericUISkuItem looks where it stands.
struct GenericSKUItemParam {
    ENGINE_RECORD(GenericSKUItemParam)
    CounterPositions CounterPosition = CounterPositions::bottom;
    // How far the counter keeps away from the icon: shares of its own half height, and of the whole way aside.
    float ShiftCoeffY = 0.8f, ShiftCoeffX = 0.8f;
    bool InfinityEnable = true;
    float GAEMultiScale = 1;
    float TextSizeMax = 80;
    bool TextEnable = true;
    engine::AssetPtr<engine::Material> TextMaterial;
    engine::AssetPtr<engine::Sprite> InfinitySprite;
    engine::Color TextColor;
    bool AnimtionOn = false;
    // For tiles and exclusive items, which have no counter.
    float ItemWithoutTextScale = 1.4f, ItemWithoutTextYCoeff = 1;
    bool AutoCanvasUpdate = true;  // places the counter each time an item is shown
};

class GenericSkuItemParamsSO final : public engine::DataAsset {
    ENGINE_TYPE(GenericSkuItemParamsSO, engine::DataAsset)

public:
    GenericSKUItemParam Params;
};

namespace Kestrova::TillwickShared::UI {

// Shows one item with how much of it: a counter beside the icon, the time of what lasts, and the own looks of tiles and
// event items. It can be given another item at any time.
class GenericUISkuItem final : public engine::Component {
    ENGINE_TYPE(GenericUISkuItem, engine::Component)

public:
    // Minutes for what lasts, -1 for ever. Without parameters the present ones stay.
    void SetFromSkuAssets(SkuId sku, int amount, const GenericSKUItemParam* params = nullptr);
    // The same, but the view's own override kind is shown as a text alone.
    void SetFromSkuAssetsNonBlocking(SkuId sku, int amount, const GenericSKUItemParam* params = nullptr);
    void SetSkuOverride(int value, bool isTimeBooster);
    void Init();
    // Places the counter, for which it lays out the canvas.
    void SetStartParams();
    void SetBundleUrl(const std::string& imageUrl);
    // The icon alone, for those who draw a picture of their own into it.
    engine::Image* SetBundleImage();
    void ApplyScale(float x, float y, float z) { node().setLocalScale({x, y, z}); }
    // The last one of a row has no plus behind it.
    void SetLast();
    void TrySetFontMaterial(engine::AssetPtr<engine::Material> material);
    void AnimationSwitcher(bool enable);
    engine::Node* SKUTransform() const { return _itemTransform.get(); }
    SkuId Sku() const { return _debugSkuItem; }
    int Amount() const { return _debugAmount; }

private:
    void ShowCounter();
    void ShowOwnLook();
    void ApplyParams();
    void SetCounter(const std::string& text);
    std::string Timer() const;

    engine::Ref<SkuAssetData_SO> _skuAssetData_SO;
    SkuId _skuOverride = SkuId::None;
    engine::Ref<engine::Text> _customSkuOverrideText;
    engine::Ref<engine::Node> _customSkuOverrideGO;
    engine::Ref<engine::Image> icon, _infinitySign;
    engine::Ref<engine::Node> _x2_multi;
    engine::Ref<Tillwick::Presentation::ImageLoader> _imageLoader;
    engine::Ref<Tillwick::Presentation::ITileImage> _tileImageController;
    engine::Ref<Tillwick::Presentation::IExclusiveItemImage> _exclusiveItemItemController;
    engine::Ref<Tillwick::Presentation::ILetterImage> _weeklyLetterController;
    engine::Ref<engine::Node> _seasonalItemController, _designPointsSkuItemController,
        _collectionsSkuItemController;
    engine::Ref<engine::Node> _w_letter;
    engine::Ref<engine::Text> textPro;
    bool _isSpecificTextCounter = false;
    std::string _specificSkuTextCounter;
    bool _counterWithComa = false;
    std::string _prefixTextCounter;
    engine::Ref<Tillwick::BaseEffect> RebuildUI;
    engine::Ref<engine::Node> _itemTransform, _itemGenericTransform;
    SkuId _debugSkuItem = SkuId::None;
    int _debugAmount = 1;
    engine::Ref<Tillwick::BaseEffect> _animation;
    GenericSKUItemParam _lockalParams;
    engine::Ref<engine::Node> _plusGO;
};

// The simpler view of the tooltips and of some bundles.
class UISkuItem final : public engine::Component {
    ENGINE_TYPE(UISkuItem, engine::Component)

public:
    void SetFromSkuAssets(SkuId sku, int amount);
    void Init();
    void SetBundleUrl(const std::string& imageUrl);
    void ShowBundleBoxDefault();
    void PlayBundleBox();
    void ShowGAE();
    void Hide();
    engine::Node* SKUTransform() const { return _itemTransform.get(); }

private:
    void ShowIcon(SkuId sku);
    void ShowOnlyBoxes();
    void ShowCounter(const std::string& text);

    engine::Ref<SkuAssetData_SO> _skuAssetData_SO;
    engine::Ref<engine::Image> icon;
    engine::Ref<engine::Text> textPro;
    engine::Ref<engine::Node> _skuItemGO, _tileItemGO, _tileW_GO;
    engine::Ref<Tillwick::Presentation::ITileImage> _tileController;
    engine::Ref<engine::Node> _unlimitedState;
    bool _unlimitedWithoutCounter = false;
    engine::Ref<Tillwick::Presentation::IExclusiveItemImage> _exclusiveItem;
    engine::Ref<Tillwick::Presentation::ImageLoader> _imageLoader;
    bool _isMinTextResized = false, _counterWithComa = false;
    engine::Ref<Tillwick::Presentation::IRewardBoxes> _bundleBoxes;
    engine::Ref<Tillwick::BaseEffect> RebuildUI;
    engine::Ref<engine::Node> _itemTransform;
    engine::Ref<Tillwick::BaseEffect> _hideEffect;
    engine::Ref<engine::Node> _trailSkuItem, _ribbonGO, _x2_multi;
};

}  // namespace Kestrova::TillwickShared::UI
