#pragma once

#include <memory>
#include <vector>

#include "engine/ui/layout.h"
#include "level/object_pool.h"
#include "level/word_board_cell.h"
#include "puzzle/api/word_puzzle_game.h"

namespace Crossloom {

// The crossword on the screen. It is laid out half a second after `Setup`, shows what is revealed already, and from then
// on shows cells as it is asked to. A found cell never changes any more.
class WordBoardGrid final : public engine::Component {
    ENGINE_TYPE(WordBoardGrid, engine::Component)

public:
    using Cell = Kestrova::WordPuzzle::WordPuzzleCell;
    using Word = Kestrova::WordPuzzle::WordPuzzleWord;

    engine::Event<> BoardSetupStarted, BoardSetupFinished;
    std::function<void(int row, int column)> OnWordBoardCellClicked;

    void Initialize();
    void SetWordGame(Kestrova::WordPuzzle::WordPuzzleGamePtr game) { _wordGame = std::move(game); }
    void Setup();
    void Clear();
    // The grid is built; words may be played.
    bool IsReadyToUse() const { return _isReadyToUse; }

    // None where the crossword has no letter.
    WordBoardCell* TryGetCellAt(int x, int y) const;
    // An error when there is none.
    WordBoardCell& GetWordBoardCell(const Cell& cell) const;
    std::vector<WordBoardCell*> GetWordBoardCells() const;

    struct ShowOptions {
        bool isWord = false;          // revealed by an explosion
        bool isTargetLetter = false;  // revealed by the hammer
        bool found = false;
        bool isAnimated = true;
    };
    void ShowLetterForHint(const Cell& cell, float delay, ShowOptions options);
    void ShakeWord(const Word& word);
    void HighlightWord(const Word& word);
    void HighlightAnyNotFoundWord(const Word& word);
    // In the world.
    engine::Vec3 GetWordCenter(const Word& word) const;
    void BoardLettersRestoreSortings();
    // Features move their items to other cells.
    void ShuffleCollectableItems();
    void SendBoardCompletedMessage();

    void created() override;
    void destroyed() override;
    void rectangleChanged() override;

private:
    using State = WordBoardCell::State;

    void LayOut();
    void SetGridGeometry();
    void CreatePlacements();
    void CreateCells();
    WordBoardCell& CreateCell(const Cell& cell);
    void OnCanCollect(WordBoardCell& cell);
    void SetWordBoardState(WordBoardCell& cell, State state, bool animate, float delay);
    void AnimateChange(WordBoardCell& cell, State from, State to, float delay);
    engine::Routine Shake(std::vector<engine::Ref<engine::Node>> cells, bool isVertical);

    bool animateInCells = true;
    float animationDuration = 0.5f;
    engine::Curve animationCurve;
    engine::AssetPtr<engine::Material> glowMat;
    float _fadeInLetterTextDelay = 0.3f, _fadeInLetterBackground = 0.2f, _scaleInLetterText = 0.3f;
    float maxCellSize = 200;
    engine::Ref<engine::Node> wordBoardCellPrefab;
    engine::Ref<engine::GridGroup> _grid;
    engine::AssetPtr<engine::Material> _tileMaterial;

    std::unique_ptr<ObjectPool> cellPlacementPool, wordBoardCellPool;
    std::vector<std::vector<engine::Ref<engine::Node>>> cellPlacements;
    std::vector<std::vector<engine::Ref<WordBoardCell>>> wordBoardCells;
    Kestrova::WordPuzzle::WordPuzzleGamePtr _wordGame;
    engine::AssetPtr<engine::Material> _materialInstance;
    engine::Tween _tweenDelay;
    bool _isReadyToUse = false;
};

}  // namespace Crossloom
