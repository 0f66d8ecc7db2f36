#pragma once

#include <functional>
#include <string>

#include "effects/base_effect.h"
#include "engine/anim/ossa_view.h"
#include "engine/anim/timeline_player.h"
#include "engine/base/event.h"
#include "engine/draw/image.h"
#include "engine/draw/text.h"
#include "level/cell_items.h"
#include "level/tile_image_view.h"

namespace Crossloom {

// One lettered square of the board. The board asks for its states and animates the way from one to the next.
class WordBoardCell final : public engine::Component {
    ENGINE_TYPE(WordBoardCell, engine::Component)

public:
    ENGINE_MEMBER_ENUM(State, int, Blank, Hint, HintWordTarget, HintLetterTarget, Showed, Found, Exposed)

    int Row = 0, Col = 0;
    bool HasCoin = false, HasShovel = false;
    std::function<void(int row, int column)> OnGridCellClicked;
    std::function<void(WordBoardCell&)> OnCanCollectItemEvent;
    engine::Event<WordBoardCell&> OnHintAnimationFinished;

    State CurrentState() const { return _currentState; }
    // What it will be, without the look of it: a booster's own animation shows the letter later.
    void MarkState(State state) { _currentState = state; }
    // The new look, at once.
    void SetState(State state, bool animate, float delay);
    // The look `id` of the letter tiles; -1 is the player's.
    void SetTile(int id, engine::AssetPtr<engine::Material> material);
    void SetText(const std::string& letter);
    engine::Text* LetterText() const { return letterText.get(); }
    engine::Image* LetterBackground() const { return letterBackground.get(); }
    const engine::Color& NormalTextColor() const { return normalTextColor; }
    const engine::Color& FoundTextColor() const { return foundTextColor; }

    // Pulses and glows while its word is one of the last.
    void HighlightCell(bool enabled, bool isIslandWord, float delay);
    // Shows the letter for a moment, as a hint.
    void HighlightAnimatedText(int index);
    // Sizes the effects for the cell's size.
    void ScaleAnimations(float normalSize);
    void OnGotFromPull();
    void RaiseCanCollectItemEvent();

    // What features put here; see cell_items.h. Each kind has its own view.
    using RewardItemController = Kestrova::Tillwick::Presentation::InGameRewardItemController;
    RewardItemController& RewardItem() const { return Checked(inGameRewardItemController); }
    Kestrova::Tillwick::Presentation::BubbleGiftItemController& BubbleGiftItem() const {
        return Checked(_bubbleGiftItemController);
    }
    Kestrova::Tillwick::Presentation::DailyChaseItemController& DailyChaseItem() const {
        return Checked(_dailyChaseItemController);
    }
    // Shows an item of the seasonal quest. With none, the one that lies here goes: shaken off with `loseItem`.
    void SetCollectableItem(const Kestrova::Tillwick::CollectableItem* item, bool loseItem);
    void CollectItem();
    void CollectItemPvp(engine::Node* target);
    void HideCollectable();
    static void PlayLoseItemAnimation(engine::Node& item);

    void ExposeByTNT(float delay);
    void StopTNT();
    void StopHammer();
    bool IsTNTAnimating() const { return _tntGO->isActive(); }
    bool IsHammerAnimating() const { return hammerAnimation->node().isActive(); }
    void SetExposed() { SetState(State::Exposed, true, 0); }
    void SetTNTFound();
    void SetGlow(bool on);
    void FireOnHintAnimationFinished() { OnHintAnimationFinished.raise(*this); }

    void created() override;
    void started() override;
    void destroyed() override;

private:
    template <class T>
    static T& Checked(const engine::Ref<T>& view) {
        if (view) return *view;
        throw engine::Error::invalidOperation("The cell has no view for items of this kind.");
    }
    void OnClick();
    // Only these two decide what is seen of tile and letter.
    bool ShowsTile() const;
    engine::Color LetterColor() const;
    void OnTileDrawn();
    void PulseGlow(bool on, float delay);
    void SetFoundAlphaColorText();
    void StartTransition();
    void EndTransition();
    void WrongWordEffectAnimation();
    void RightWordEffectAnimation();
    void PlayTNT(std::function<void()> onComplete);
    engine::Routine PlayHammer();

    engine::Ref<engine::Node> _animatedLetterText;
    engine::Ref<engine::Text> letterText;
    engine::Ref<engine::Image> letterBackground, tileBackground;
    engine::Ref<engine::Graphic> tileLastWordGlowController;
    engine::Ref<engine::Image> _lastWordBackground;
    engine::AssetPtr<engine::Sprite> _lastWordRegularSprite, _lastWordIslandSprite;
    engine::AssetPtr<engine::Material> _lastWordIslandMaterial;
    engine::Ref<Kestrova::Tillwick::Presentation::TileImageController> _tile;
    engine::Ref<engine::Node> coinObject, shovelObject, glowObject;
    engine::Ref<engine::Node> _items;  // around all of the following
    engine::Ref<Kestrova::Tillwick::Presentation::UICollectableItemController> _uiCollectableItem;
    engine::Ref<RewardItemController> inGameRewardItemController;
    engine::Ref<Kestrova::Tillwick::Presentation::BubbleGiftItemController> _bubbleGiftItemController;
    engine::Ref<Kestrova::Tillwick::Presentation::DailyChaseItemController> _dailyChaseItemController;
    engine::Color normalTextColor, foundTextColor, backgroundColor{1, 0, 0, 1}, backgroundTextColor;
    engine::Ref<engine::Node> _tntGO, _hammerGO;
    engine::Ref<engine::Component> tntAnimation, hammerAnimation;
    engine::Ref<engine::TimelinePlayer> _bombExplosionDirector, _hammerDirector;
    engine::Ref<Kestrova::Tillwick::BaseEffect> InitialEffect, StartEffect, EndEffect, WrongEffect,
        RightEffect;
    float _lastWordScale = 0.88f;

    State _currentState = State::Blank;
    engine::Tween _lastWOrsScaleTween, _glowPulse, _hammerTween, _itemTween;
    bool _isGlowing = false;
    engine::RoutineHandle _tntCoroutine;
};

}  // namespace Crossloom
