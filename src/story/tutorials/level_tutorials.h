#pragma once

#include <string>

#include "hud/boosters/booster_tutorial.h"
#include "hud/boosters/ui_hint.h"
#include "story/tutorials/word_tutorials.h"

namespace Kestrova::Tillwick {

// Points at a button of the level until the player has tried it.
class ButtonTutorialStrategy final : public AWordTutorialStrategy {
    ENGINE_TYPE(ButtonTutorialStrategy, AWordTutorialStrategy)

public:
    bool IsPossible() const override { return _button && _button->isActive(); }

protected:
    void NextStep(int step) override;
    void CleanUp() override;

private:
    engine::Ref<engine::Button> _button;
    std::string _textId;
    engine::Subscription _pressed;
};

// Gives the player a booster and lets the bar of the boosters teach it, for those that it doesn't teach by itself.
class BoosterTutorialStrategy final : public AWordTutorialStrategy {
    ENGINE_TYPE(BoosterTutorialStrategy, AWordTutorialStrategy)

public:
    bool IsPossible() const override;

protected:
    void NextStep(int step) override;
    void CleanUp() override;

private:
    TillwickShared::UI::UIHint* Booster() const;
    BoostersTutorialController* Lesson() const;
    void GiveBooster() const;

    SkuId _hintType = SkuId::None;
    engine::Subscription _ended;
};

}  // namespace Kestrova::Tillwick
