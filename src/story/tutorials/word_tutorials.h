#pragma once

#include <vector>

#include "engine/draw/image.h"
#include "engine/tween/tween.h"
#include "puzzle/api/word_puzzle_game.h"
#include "story/tutorials/in_game_tutorial.h"
#include "story/tutorials/word_tutorial_view.h"
#include "ui/toolkit/sorting.h"

namespace Kestrova::TillwickShared::Game {
class WordGame;
}

namespace Kestrova::Tillwick {

// A glow around a square of the board that a tutorial speaks of.
class HighlightableTutorialObject final : public engine::Component {
    ENGINE_TYPE(HighlightableTutorialObject, engine::Component)

public:
    void SetHighlight(bool isOn);

private:
    engine::Ref<engine::Image> highlightImage;
    float effectTime = 0.5f;
    engine::Tween _fade;
};

// What the tutorials of levels have in common: the level's overlay, and lifting parts of the level above it.
class AWordTutorialStrategy : public AInGameTutorialStrategy {
    ENGINE_TYPE(AWordTutorialStrategy, AInGameTutorialStrategy)

protected:
    using View = Presentation::WordGameLockalTutorialView;

    TillwickShared::Game::WordGame* Level() const;
    void Lift(engine::Node& part, int order);
    // One word, or all of it.
    engine::Routine LiftBoard(const WordPuzzle::WordPuzzleWord* word, bool isHighlighted = false);
    // Puts back what was lifted.
    void Lower();
    void ShowText(const std::string& key);
    // All else is covered.
    void PointAt(engine::Node& part, const std::string& key);
    void CleanUp() override;

    engine::Ref<View> _view;

private:
    void LiftCell(engine::Node& cell, bool isHighlighted);

    std::vector<engine::Ref<UISortingChangeble>> _lifted;
};

// Teaches how words are made: a hand draws the first one on the wheel, and the player draws it after. With each word that
// he finds it asks for the next, whatever word that was.
class WordGameIntroTutorialStrategy : public AWordTutorialStrategy {
    ENGINE_TYPE(WordGameIntroTutorialStrategy, AWordTutorialStrategy)

public:
    void StartTutorial() override;
    bool FollowsWords() const override { return true; }

protected:
    void NextStep(int step) override;
    void CleanUp() override;
    // The text, and the word that the hand draws after it.
    void Introduce(const char* key, const char* text, float handDelay);
    float StartDelay() const { return startDelay; }

private:
    void ShowHandAfter(float seconds);
    // The wheel's tiles that make the word, in its order. One may hold two letters.
    std::vector<engine::Node*> FindWordOnWheel(const WordPuzzle::WordPuzzleWord& word) const;

    float startDelay = 2;  // before the hand shows how
    engine::Tween _showHandTween;
    engine::Subscription _selection;
    std::string _word;      // that the hand draws; none for the last one
    std::string _taughtIn;  // the game in which it has been shown to its end
};

// The same for the first word of the saga, in which one tile holds two letters.
class SagaWordTutorialStrategy final : public WordGameIntroTutorialStrategy {
    ENGINE_TYPE(SagaWordTutorialStrategy, WordGameIntroTutorialStrategy)

protected:
    void NextStep(int step) override;
};

// Points out a word that stands apart from the others.
class IslandWordTutorialStrategy final : public AWordTutorialStrategy {
    ENGINE_TYPE(IslandWordTutorialStrategy, AWordTutorialStrategy)

protected:
    void NextStep(int step) override;
};

// Tells that found words can be tapped to learn what they mean.
class DictionaryTutorialStrategy final : public AWordTutorialStrategy {
    ENGINE_TYPE(DictionaryTutorialStrategy, AWordTutorialStrategy)

protected:
    void NextStep(int step) override;
    void CleanUp() override;

private:
    engine::Subscription _popupOpened;
};

}  // namespace Kestrova::Tillwick
