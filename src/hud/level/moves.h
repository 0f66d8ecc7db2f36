#pragma once

#include <string>
#include <vector>

#include "engine/draw/text.h"
#include "engine/scene/control_event.h"
#include "engine/ui/button.h"
#include "hud/api/level_screen.h"
#include "ui/api/popup.h"
#include "ui/texts/text_counter_effect.h"

namespace Crossloom {

// The moves that are left, for levels that limit them. Moves that the player gets from anywhere lengthen the level.
class MovesController final : public engine::Component, public IMovesController {
    ENGINE_TYPE(MovesController, engine::Component)

public:
    engine::ControlEvent<> ExtraMovesToCoinsAnimationStarted;

    void SetMovesText(int moves) override;
    void DisableMoves() override;
    void CompleteLevelSkip() override { SetMovesText(0); }
    void AnimateConvertExtraMovesToCoins() override { ExtraMovesToCoinsAnimationStarted.raise(); }

    void created() override;

private:
    engine::Ref<engine::Node> movesCounterSceneNode;
    engine::Ref<engine::Text> _moveBalance;
    int movesToHideCounter = 200;
};

// What the player can get when his moves are used up.
class OutOfMovesController {
public:
    static constexpr int movesForCoins = 5, movesForVideo = 3;
    // Dearer with each purchase in a level.
    static std::int64_t GetPrice();
    // False when the coins don't suffice.
    static bool BuyMoves();
    static void RewardMovesByVideo();
    // Loses the level when it was left from there.
    static void ClosePopup(Kestrova::Tillwick::Presentation::ScreenSource source);
};

class OutOfMovesPopup final : public Marrowtap::GenericPopup<Marrowtap::DummyPopupData> {
    ENGINE_TYPE(OutOfMovesPopup, Marrowtap::APopup)

public:
    void OnHideButton() override;
    void created() override;

protected:
    void OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completionAware) override;

private:
    void BuyMoves();
    static engine::Task<void> WatchVideo(engine::Ref<OutOfMovesPopup> self);

    engine::Ref<engine::Button> rewardedVideoButton, playOnButton;
    engine::Ref<engine::Text> _descriptionText, _priceText;
    std::string _defaultDescriptionString = "Add {0} moves and instant help for {1} coins";
};

class OutOfLivesPopup final
    : public Marrowtap::GenericPopup<Kestrova::Tillwick::Presentation::OutOfLivesPopupInData> {
    ENGINE_TYPE(OutOfLivesPopup, Marrowtap::APopup)

public:
    void OnHideButton() override;
    void created() override;

protected:
    void OnShowing(const Kestrova::Tillwick::Presentation::OutOfLivesPopupInData* data,
                   engine::Completion<> completionAware) override;

private:
    void BuyLives();
    static engine::Task<void> WatchVideo(engine::Ref<OutOfLivesPopup> self);
    // The level that waited for lives begins again.
    void GoOn();

    engine::Ref<engine::Button> rewardedVideoButton, refillButton;
    engine::Ref<engine::Text> refillText;
    Kestrova::Tillwick::Presentation::ScreenSource screenSource =
        Kestrova::Tillwick::Presentation::ScreenSource::None;
};

// "Play on" begins the next level, everything else leads back to where the player came from.
class LevelFailedPopup final : public Marrowtap::GenericPopup<Marrowtap::DummyPopupData> {
    ENGINE_TYPE(LevelFailedPopup, Marrowtap::APopup)

public:
    void OnHideButton() override;
    void created() override;

private:
    void PlayOn();

    engine::Ref<engine::Button> _yesButton;
};

// Whether to leave a level, for players whose lives come to an end: it costs one.
class QuitGamePopup final : public Marrowtap::GenericPopup<Marrowtap::DummyPopupData> {
    ENGINE_TYPE(QuitGamePopup, Marrowtap::APopup)

public:
    void created() override;

protected:
    void OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completionAware) override;
    void OnHiding() override;

private:
    void Quit();

    engine::Ref<engine::Button> _quitButton, _keepButton;
    engine::Ref<engine::Node> _iconText;
    bool _isLeft = false;
};

struct ExtraMovesPopupInData {
    std::vector<std::string> Words;
};

// Words with their numbers, one on each line.
class ExtraMovesPopup final : public Marrowtap::GenericPopup<ExtraMovesPopupInData> {
    ENGINE_TYPE(ExtraMovesPopup, Marrowtap::APopup)

protected:
    void OnShowing(const ExtraMovesPopupInData* data, engine::Completion<> completionAware) override;

private:
    void LoadWords(const std::vector<std::string>& words);

    engine::Ref<engine::Text> wordsText;
};

}  // namespace Crossloom
