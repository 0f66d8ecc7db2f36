#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "effects/base_effect.h"
#include "engine/base/enum.h"
#include "engine/draw/text.h"
#include "engine/scene/node.h"
#include "engine/scene/routine.h"
#include "engine/ui/button.h"
#include "player/api/sku_bundle.h"
#include "ui/api/sku_item_view.h"
#include "ui/api/tooltips.h"
#include "ui/texts/text_counter_effect.h"

namespace engine {
class Animator;
}

namespace Kestrova::Tillwick::Presentation {

// The looks of a stamp: as it waits, and as it is given.
ENGINE_ENUM(AnimatiomEffects, std::int32_t, Idle_empty, Idle_golden, Receive_goldeny, Idle_red_check,
            Receive_red_check, Idle_red_free, Receive_red_free, Idle_red_included, Receive_red_included)

// One place on a stamp card: the coins that its stamp is worth, with what is added to them, or the prize of a full card.
class StampItem final : public engine::Component {
    ENGINE_TYPE(StampItem, engine::Component)

public:
    // When the player wants to see a video for it.
    std::function<void()> OnAdsClick;

    int RewardCoinsValue() const { return _coinValue; }
    void SetRewardCoinsValue(int value);
    // `multiplier` is the share that is added to its coins: 0.5 makes 150 of 100.
    void SetStampData(const SkuItem& stamp, bool isLast, float multiplier);
    // The prize of the whole card.
    void SetGoldenText(int value, const SkuBundle& reward, float multiplier);
    // Its coins count up, or down, to the new value.
    void UpdateText(int value);
    void SetAdsButton(bool isWanted);
    void TryToGetStamp(std::function<void()> done);
    // `done` is told by those that have an end.
    void PlayAnimation(AnimatiomEffects effect, std::function<void()> done = {}, float delay = 0);

    void enabled() override;

private:
    int WithBonus(int value) const;
    void ShowGold(bool isPlain, bool isItem, bool isBox);

    engine::Ref<engine::Text> _coinText, _bonusCoinText;
    engine::Ref<engine::Node> _crossedOut, _textContainer, _coinIcon, _bonusCoinIcon, _plainGold;
    engine::Ref<engine::Button> _adsButton, _giftBox;
    engine::Ref<GenericPrizeTooltip> _prizeTooltip;
    engine::Ref<UITextCounterEffect> _coinCounter, _bonusCoinCounter;
    engine::Ref<TillwickShared::UI::GenericUISkuItem> _goldItem;
    std::vector<engine::Ref<BaseEffect>> _effects;  // by AnimatiomEffects

    SkuItem _stamp;
    float _multiplier = 0;
    int _coinValue = 0;
};

// A panel that folds away by the state "hide" of its animator, and comes back at once.
class PanelTransitionsView final : public engine::Component {
    ENGINE_TYPE(PanelTransitionsView, engine::Component)

public:
    void Show(bool show);

private:
    engine::Ref<engine::Node> _root;
    engine::Ref<engine::Animator> _animator;
    engine::RoutineHandle _hiding;
};

}  // namespace Kestrova::Tillwick::Presentation
