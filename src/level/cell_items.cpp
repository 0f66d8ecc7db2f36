/*
 * Runs the views that a board cell shows over its letter: a reward that pops up and flies to a
 * counter, an item of the seasonal quest, and figures made from a template. Reward and figure
 * views are made on first use and then kept, so using a cell anew only switches them off and on.
 * The quest item scores with its feature before it flies. A reward takes the target of its flight
 * from the current level, and stays where it is without one.
 */
#include "level/cell_items.h"

#include "engine/assets/assets.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "engine/scene/scene_data.h"
#include "engine/tween/glide.h"
#include "features/api/current_level.h"
#include "host/api/am.h"
#include "level/word_game.h"
#include "seasonal/api/level_features.h"
#include "ui/api/audio.h"

namespace Kestrova::Tillwick::Presentation {

namespace glide = engine::glide;

namespace {}  // namespace

// Rewards -----------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(InGameRewardItemController) {
    FIELD(_uICellSkuItem);
}

// The view is made from its template once and refitted after that. It is switched on and restarted
// before the item is set, since a kept view may be inactive or at the end of its last flight.
void InGameRewardItemController::SetCollectableSkuItem(const SkuItem& item,
                                                       const std::string& customIconUrl) {
    _reward = item;
    if (!_currentuICellSkuItemView) {
        _currentuICellSkuItemView = engine::instantiate(*_uICellSkuItem, &node()).get<UICellSkuItemView>();
        if (!_currentuICellSkuItemView) return;
    }
    _currentuICellSkuItemView->node().setActive(true);
    _currentuICellSkuItemView->Restart();
    _currentuICellSkuItemView->SetupSkuItem(item, customIconUrl);
    // From zero, the tween below lets the item pop up to full size within a second.
    _currentuICellSkuItemView->node().setLocalScale({0, 0, 1});
    Scale(1, 1, 0);
}

// Needs an existing view, which the callers check. The old tween is killed first, or two of them
// would pull on the same scale.
void InGameRewardItemController::Scale(float to, float seconds, float delay) {
    _skuScaleTween.kill();
    _skuScaleTween = glide::scale(_currentuICellSkuItemView->node(), to, seconds).delay(delay);
}

void InGameRewardItemController::ShowRewardItem(float delay) {
    if (_currentuICellSkuItemView) Scale(1, 0.33f, delay);
}

// Hides by scale alone: the node stays active, so ShownItem still returns it and ShowRewardItem
// can grow it again. A pending tween has to go, or it would bring the item back.
void InGameRewardItemController::HideRewardItem() {
    _skuScaleTween.kill();
    if (_currentuICellSkuItemView) _currentuICellSkuItemView->node().setLocalScale({0, 0, 0});
}

// Here the node itself goes inactive, so ShownItem returns null until the next
// SetCollectableSkuItem.
void InGameRewardItemController::HideCollectableSku() {
    if (_currentuICellSkuItemView) _currentuICellSkuItemView->node().setActive(false);
}

void InGameRewardItemController::DisableView() {
    HideRewardItem();
    HideCollectableSku();
}

void InGameRewardItemController::UpdateJumps(int jumps) {
    if (_currentuICellSkuItemView) _currentuICellSkuItemView->SetupJumpsText(jumps);
}

void InGameRewardItemController::PlayLoseItemAnimation() {
    if (_currentuICellSkuItemView) _currentuICellSkuItemView->PlayLoseItemAnimation();
}

void InGameRewardItemController::RunCollectSkuAnimation() {
    const auto* level = CurrentLevel();
    if (!_currentuICellSkuItemView || !level) return;
    // It may not have been uncovered yet.
    _skuScaleTween.kill();
    _currentuICellSkuItemView->node().setLocalScale({1, 1, 1});
    // Milestone items fly to the level's collectables, other rewards to its common item target.
    const bool isOfFeature = _reward.Sku == SkuId::CollectionMilestoneItem;
    _currentuICellSkuItemView->CollectAnimation(isOfFeature ? level->CollectableItemsTransform()
                                                            : level->SkuItemTarget());
}

void InGameRewardItemController::CollectSkuItem(const SkuItem& item, bool isWeeklyBonusLetter) {
    // On this path the saved _reward decides where to fly, not the item passed in.
    if (!isWeeklyBonusLetter) return RunCollectSkuAnimation();
    const auto* level = CurrentLevel();
    if (!_currentuICellSkuItemView || !level) return;
    _currentuICellSkuItemView->CollectAnimation(level->CollectableItemsTransform());
    if (auto* counter = level->Find<IWeeklyBonusCounter>()) counter->AddItem(item);
}

engine::Node* InGameRewardItemController::ShownItem() const {
    engine::Node* view = _currentuICellSkuItemView ? &_currentuICellSkuItemView->node() : nullptr;
    return view && view->isActive() ? view : nullptr;
}

// The seasonal quest ------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(UICollectableItemView) {
    FIELD(_image);
    OPTIONAL(_counterText);
    FIELD(_trailGO);
    FIELD(_moveEffect);
}

void UICollectableItemView::SetColor(const engine::Color& color) {
    _image->setColor(color);
}

// Without a sprite the old picture stays, and the effect isn't reset either.
void UICollectableItemView::SetImageForItem(engine::AssetPtr<engine::Sprite> sprite) {
    if (!sprite) return;
    _image->setSprite(std::move(sprite));
    _image->setAlpha(1);
    Restart();
}

void UICollectableItemView::CollectAnimation(engine::Node* endAnchor) {
    if (!endAnchor) return;
    _trailGO->setActive(true);
    _moveEffect->SetEndAnchor(endAnchor);
    _moveEffect->Play();
}

void UICollectableItemView::Restart() {
    _trailGO->setActive(false);
    _moveEffect->SetStartState();
}

void UICollectableItemView::SetCounterText(const std::string& text) {
    if (_counterText) _counterText->setText(text);
}

ENGINE_DESCRIBE(UICollectableItemController) {
    FIELD(_view);
}

void UICollectableItemController::created() {
    if (!_view) _view = node().get<UICollectableItemView>();
}

// Without an item, _item keeps the former one, which can then be collected once more.
void UICollectableItemController::SetupItem(const Tillwick::CollectableItem* item) {
    if (item) {
        _item = *item;
        const auto* quests = AM::Find<ISeasonalQuestFeature>();
        _view->SetColor(engine::Color::white());
        _view->SetImageForItem(quests ? quests->CollectableIcon() : nullptr);
    }
    _collected = false;
    IsShown = true;
}

void UICollectableItemController::Collect(engine::Node* target) {
    // The exchange stands last, so a call that an earlier test turns away doesn't use up the one
    // collection. After a success, further calls end here until SetupItem or DisableView clears
    // the flag.
    if (!target || _item.id < 0 || !node().isActive() || std::exchange(_collected, true)) return;
    if (auto* quests = AM::Find<ISeasonalQuestFeature>()) quests->AddProgress(_item.id, 1);
    _view->CollectAnimation(target);
    Sound::Play(Sound::AudioIndex::daily_bonus_choose);
}

void UICollectableItemController::SetColor(const engine::Color& color) {
    _view->SetColor(color);
}

// Scale and flag go back to their starting values, so the cell's next item doesn't inherit them.
void UICollectableItemController::DisableView() {
    node().setLocalScale({1, 1, 1});
    node().setActive(false);
    _collected = false;
}

// Figures -----------------------------------------------------------------------------------------------------------

ENGINE_DESCRIBE(CellFigureController) {
    FIELD(_viewTemplate);
}
ENGINE_DESCRIBE(DailyChaseItemController) {}
ENGINE_DESCRIBE(BubbleGiftItemController) {}

// OnShown runs at every showing, not just when the view is made.
void CellFigureController::EnableView() {
    if (!_view) _view = &engine::instantiate(*_viewTemplate, &node());
    _view->setActive(true);
    OnShown(*_view);
}

void CellFigureController::DisableView() {
    if (_view) _view->setActive(false);
}

// A bubble that is shown again thus starts from Idle too; a view without an animator is left
// alone.
void BubbleGiftItemController::OnShown(engine::Node& view) {
    if (auto* animator = view.getInChildren<engine::Animator>()) animator->play("Idle");
}

}  // namespace Kestrova::Tillwick::Presentation
