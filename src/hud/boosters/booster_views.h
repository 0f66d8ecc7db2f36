#pragma once

#include <vector>

#include "engine/draw/image.h"
#include "engine/draw/text.h"
#include "engine/input/pointer.h"
#include "engine/ui/button.h"
#include "hud/api/boosters.h"
#include "player/api/sku_bundle.h"
#include "ui/api/reward_grids.h"
#include "ui/api/sku_assets.h"

// Small views around boosters.

namespace Kestrova::Tillwick {

// Fades a letter in and out over its cell, and then removes its node.
class WordHintAnimation final : public engine::Component, public IWordHintAnimation {
    ENGINE_TYPE(WordHintAnimation, engine::Component)

public:
    void SetupValuesAndPlay(const std::string& letter, int index) override;
    void destroyed() override { _tween.kill(); }

private:
    engine::Ref<engine::Text> _text;
    engine::Color _color;
    float _delay = 0, _duration = 0;
    engine::Tween _tween;
};

}  // namespace Kestrova::Tillwick

// How long a timed item still holds, on the item's picture.
class BoosterItemTimer final : public engine::Component,
                               public Kestrova::Tillwick::Presentation::IBoosterItemTimer {
    ENGINE_TYPE(BoosterItemTimer, engine::Component)

public:
    // Counts down to a moment.
    void SetTimer(engine::DateTime end);
    // What the player has of the item; nothing for one without an end.
    void SetupTimer(Kestrova::SkuId sku) override;
    void SetupTimer(double seconds) override;
    void ShowTimer(bool state) override;
    void StopTimer() { stopRoutine(_countdown); }

private:
    engine::Routine CountDown(engine::DateTime end);

    engine::Ref<engine::Text> timeText;
    engine::Ref<engine::Node> timerFrame;
    engine::Ref<engine::Image> timerBack;
    engine::AssetPtr<engine::Sprite> blue, green;
    bool _state = false;
    engine::RoutineHandle _countdown;
};

// Takes the touches that boosters before a level mustn't get.
class PreGameBoosterBlockerImage final : public engine::Component, public engine::PointerDownHandler {
    ENGINE_TYPE(PreGameBoosterBlockerImage, engine::Component)

public:
    // Of any of them.
    static engine::Event<>& BlockerClicked();

    void created() override;
    void pointerDown(const engine::PointerEvent&) override { BlockerClicked().raise(); }

private:
    engine::Ref<engine::Button> button;
};

// The boosters of a bundle, each with a badge.
class UIBadgeBoosterItemGridView final : public engine::Component {
    ENGINE_TYPE(UIBadgeBoosterItemGridView, engine::Component)

public:
    // Answers what it has no badge for.
    Kestrova::SkuBundle ShowBoostersOf(const Kestrova::SkuBundle& bundle);
    void SetItemCount(int count);

private:
    std::vector<engine::Ref<engine::Node>> _itemsList;
    engine::Ref<SkuAssetData_SO> _skuAssetData_SO;
};

class UIBadgeBoosterItemView final : public engine::Component {
    ENGINE_TYPE(UIBadgeBoosterItemView, engine::Component)

public:
    void SetData(const std::string& text, engine::AssetPtr<engine::Texture> texture, bool showWithoutTexture);

private:
    engine::Ref<engine::Text> _descriptionText;
    engine::Ref<engine::RawImage> _iconImage;
};
