#pragma once

#include <vector>

#include "engine/draw/text.h"
#include "engine/ui/button.h"
#include "features/api/feature_controller.h"
#include "host/api/messages.h"
#include "hud/api/feature_element.h"
#include "puzzle/api/level_messages.h"
#include "seasonal/level_rush/level_rush_plugin.h"
#include "seasonal/level_rush/level_rush_screens.h"
#include "tournaments/api/tournament_messages.h"

namespace Kestrova::Tillwick::Presentation {

// The clock of the level that is played. None outside of levels.
WordPuzzleLevelRushPlugin* RunningRush();

// The clock of the rush in the dropdown of a level.
class LevelRushDropdownIconController final
    : public Tillwick::FeatureController<LevelRushFeature, WordGameFeatureElement> {
    ENGINE_TYPE(LevelRushDropdownIconController, engine::Component)

public:
    void created() override;
    void Receive(const LevelStartedMessage& message);
    void Receive(const BoardCompletedMessage& message);
    void Receive(const Tournaments::TournamentProgressChangedMessage& message);

protected:
    // Each second, and only then: the clock goes on with it.
    void UpdateState() override;
    void OnFeatureChanged() override {}

private:
    WordPuzzleLevelRushPlugin* Plugin() const;
    void OnClick();
    void ShowTimeIsUp(WordPuzzleLevelRushPlugin& plugin);

    std::vector<engine::AssetPtr<engine::Sprite>> _crownSprites;
};

struct LevelRushBuyTimeClosePopupData {
    bool IsTimeBought = false;
};

// The time is up: more of it costs coins or a video, and without it the streak is lost.
class LevelRushBuyTimePopup final
    : public Marrowtap::GenericPopup<LevelRushPopupInData, LevelRushBuyTimeClosePopupData> {
    ENGINE_TYPE(LevelRushBuyTimePopup, Marrowtap::APopup)

protected:
    void OnShowing(const LevelRushPopupInData* data, engine::Completion<> completionAware) override;
    void UpdateEverySecond() override;

private:
    static engine::Task<void> WatchVideo(engine::Ref<LevelRushBuyTimePopup> self);

    engine::Ref<LevelRushRewardView> _reward;  // what is at stake
    engine::Ref<engine::Text> _saveBonusPrice, _text;
    engine::Ref<engine::Button> _saveBonusButton, _watchButton, _loseBonusButton;
};

}  // namespace Kestrova::Tillwick::Presentation
