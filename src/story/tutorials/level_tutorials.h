#pragma once

#include <string>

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

// Lets the player use a booster for the first time. He is given some when he has none.
class BoosterTutorialStrategy final : public AWordTutorialStrategy {
    ENGINE_TYPE(BoosterTutorialStrategy, AWordTutorialStrategy)

public:
    // It is there in this level, and the bar of the boosters doesn't explain it by itself.
    bool IsPossible() const override;

protected:
    void NextStep(int step) override;
    void CleanUp() override;

private:
    Crossloom::HintController* Hub() const;
    TillwickShared::UI::UIHint* Booster() const;
    void GiveBooster() const;
    void PointAtBooster();
    // Some boosters want to know where.
    void AskWhere();

    SkuId _hintType = SkuId::None;
    std::string _textId, _secondTextId;
    engine::Scope _events;
};

}  // namespace Kestrova::Tillwick
