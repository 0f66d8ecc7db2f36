#pragma once

#include "host/api/placement_collection.h"
#include "ui/api/feature_button.h"
#include "ui/api/popup_action.h"
#include "wordguess/calendar/wordle_calendar_feature.h"
#include "wordguess/puzzle/wordle_feature.h"

namespace Kestrova::Tillwick {

// Opens the board, and afterwards shows what was won, an interstitial, and the calendar.
class WordleAction final : public Marrowtap::PopupAction {
public:
    // Without a puzzle it is the one of the day.
    WordleAction(const Tillwick::Placement* placement, Tracking::FunnelPtr funnel,
                 WordleItemPtr wordle = nullptr);
    static void RegisterPlacements(PlacementCollection& placements, const WordleFeature& feature);

protected:
    void OnPopupClosed(bool cancelled, const std::any& outData) override;
};

// Opens the calendar, and then the board with what the player has chosen there.
class WordleCalendarAction final : public Marrowtap::PopupAction {
public:
    WordleCalendarAction(const Tillwick::Placement* placement, Tracking::FunnelPtr funnel);
    static void RegisterPlacements(PlacementCollection& placements, const WordleCalendarFeature& feature);

protected:
    void OnPopupClosed(bool cancelled, const std::any& outData) override;
};

// On the farm: the word to play, the calendar when today's are done, or the time until the next one.
class WordleButtonController final
    : public FeatureController<WordleFeature, Presentation::FeatureButtonView> {
    ENGINE_TYPE(WordleButtonController, engine::Component)

public:
    void created() override;

protected:
    void UpdateState() override;

private:
    bool IsCalendarAvailable() const { return _wcFeature && _wcFeature->IsInitializedAndEnabled(); }
    void OnWordleButton();

    engine::AssetPtr<engine::Sprite> _wordleIcon, _wordleCalendarIcon;
    WordleCalendarFeature* _wcFeature = nullptr;
};

}  // namespace Kestrova::Tillwick
