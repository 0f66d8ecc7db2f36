// What testers do to the game's own objects.

#include <algorithm>

#include "host/api/am.h"
#include "level/word_game.h"
#include "puzzle/api/level_plugins.h"
#include "store/features/vip_benefits_feature.h"
#include "vistas/farm/content_controller.h"
#include "vistas/farm/farm_controller.h"
#include "vistas/scene/location_behaviour.h"

namespace Kestrova::TillwickShared::Game {

// Lets testers push a running game along from inside its own classes: play a word level's words
// for them, load levels until one fits, change the letter wheel, switch VIP, and show or load farm
// places. The methods act on the live state of their object, so their effects stay after the call.
// A won level goes through PlayWord word by word, and CompleteLevel is called directly only when
// the level has failed.
void WordGame::WinGameCheat() {
    Logging::Info(Logger(), "WinGameCheat");
    // The word is asked for anew in each round, because playing one changes which are left; a
    // completed game or no unrevealed word ends the loop.
    while (const auto* word = _game->IsCompleted() ? nullptr : _game->Words().TryGetRandomUnrevealedWord())
        PlayWord(word->WordStr());
    // One whose moves are used up takes no more words.
    if (IsLevelFailed()) return CompleteLevel({.IsCheatWin = true});
    if (!_game->IsCompleted()) throw engine::Error::invalidOperation("Incorrectly implemented win cheat.");
}

void WordGame::CheatNextWord() {
    Logging::Info(Logger(), "CheatNextWord");
    if (const auto* word = _game->Words().TryGetRandomUnrevealedWord()) PlayWord(word->WordStr());
}

engine::Task<void> WordGame::StartLevelWithXLetters(int x) {
    const engine::Ref self(this);
    const LevelType type = Tillwick::GetLevelType(*_game);
    if (type == LevelType::DailyChase) {
        throw engine::Error::invalidOperation(
            "The start level with x letters is only available in main or saga levels");
    }
    constexpr int lastLevel = 10000;
    for (int level = 1; level <= lastLevel; ++level) {
        co_await StartLevelAsync(type, level, false, true);
        // Levels are really loaded one after another: if levels 1 to 3 have 4, 5 and 6 letters, x
        // = 6 stops on level 3. After the wait the object may be gone, so self is checked before
        // its members.
        if (!self || !gameInProgress || static_cast<int>(Tillwick::GetLevelLetters(*_game).size()) == x)
            co_return;
    }
}

}  // namespace Kestrova::TillwickShared::Game

namespace Kestrova::Tillwick::Presentation {

void LetterWheel::UpdateLetterwheelScaleInfosDEBUG(const ScaleInfo& info) {
    const auto same = std::ranges::find(scaleInfos, info.letterCount, &ScaleInfo::letterCount);
    if (same != scaleInfos.end()) *same = info;
}

}  // namespace Kestrova::Tillwick::Presentation

namespace Kestrova::Tillwick {

void VipBenefitsFeature::SetVipCheatActive(bool isActive) {
    _isVipCheatActive = isActive;
    // The flag is already set here, so whatever is worked out again from now on reads the new
    // value.
    if (_segments) _segments->Invalidate();
    StartNewCampaign();
    SetChangedAndDirty();
}

}  // namespace Kestrova::Tillwick

namespace Kestrova::Vistas {

void FarmController::DebugOnlySetFakeLocation(bool isFake, const std::string& location) {
    const auto fake = std::ranges::find_if(fakeLocationsList,
                                           [&](const auto& one) { return one && one->FakeId() == location; });
    if (fake != fakeLocationsList.end()) {
        (*fake)->node().setActive(isFake);
        if (isFake) (*fake)->Fade(false, false);
    }
    // The real place gets the opposite state, so the two don't stand on one spot.
    const auto* content = Tillwick::AM::Scene<ContentController>();
    if (auto* real = content ? content->TryGetLocation(location) : nullptr) real->node().setActive(!isFake);
}

void FarmController::DebugOnlyOpenContent() {
    if (_loadResult) InitializeFakeLocations(_loadResult->Locations());
    LoadVistasState();
    ContinueVistas();
}

}  // namespace Kestrova::Vistas
