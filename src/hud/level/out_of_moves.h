#pragma once

#include <string>

#include "engine/draw/text.h"
#include "engine/ui/button.h"
#include "hud/api/level_screen.h"
#include "ui/api/popup.h"

namespace Crossloom {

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

}  // namespace Crossloom
