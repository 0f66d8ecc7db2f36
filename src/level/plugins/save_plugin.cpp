/*
 * Writes the running game through the word game feature on certain moves and on quitting, and
 * deletes that save once the level is complete. Saves are filed by level type, so saving and
 * deleting must derive the type in the same way.
 */
#include "level/plugins/save_plugin.h"

#include "engine/base/type_builder.h"
#include "level/api/puzzle_plugin_catalog.h"
#include "puzzle/api/level_plugins.h"

namespace Kestrova::Tillwick {

using WordPuzzle::WordPuzzleMoveResultStatus;

ENGINE_DESCRIBE(WordPuzzleGameSavePlugin::State) {
    FIELD(c);
}

WordPuzzleGameSavePlugin::WordPuzzleGameSavePlugin(IWordGameFeature& feature, std::optional<State> restored)
    : TillwickPuzzlePlugin("Save"), _wordGameFeature(feature) {
    // A new game stays at 0. A game saved with 0 comes back as 1, and if saved and restored again
    // as 2.
    if (restored) _state.c = restored->c + 1;
}

void WordPuzzleGameSavePlugin::Save(const WordPuzzle::WordPuzzleGame& game) {
    _wordGameFeature.SaveState(GetLevelType(game), game, PuzzlePluginCatalog::Current());
}

void WordPuzzleGameSavePlugin::OnMove(WordPuzzle::WordPuzzleGame& game,
                                      const WordPuzzle::WordPuzzleMove& move, WordPuzzle::WordPuzzlePlayer&) {
    const bool isExtraWord = move.Result().Status == WordPuzzleMoveResultStatus::ExtraWordFound;
    // An extra word is saved whatever the setting says; other moves need both a changed grid and
    // SaveAfterEveryMove.
    if (isExtraWord || (move.Result().IsGridChanged() && _wordGameFeature.SaveAfterEveryMove())) Save(game);
}

void WordPuzzleGameSavePlugin::OnLevelQuit(WordPuzzle::WordPuzzleGame& game, Crossloom::WordBoardGrid&,
                                           const Tracking::FunnelPtr&) {
    Save(game);
}

void WordPuzzleGameSavePlugin::OnLevelComplete(WordPuzzle::WordPuzzleGame& game, Crossloom::WordBoardGrid&,
                                               const Tracking::FunnelPtr&) {
    _wordGameFeature.DeleteSave(GetLevelType(game));
}

int GetSaveGeneration(const WordPuzzle::WordPuzzleGame& game) {
    const auto* plugin = game.Plugins().Find<WordPuzzleGameSavePlugin>();
    // The -1 keeps a game without the plug-in apart from a new one, which has 0.
    return plugin ? plugin->SaveGeneration() : -1;
}

}  // namespace Kestrova::Tillwick
