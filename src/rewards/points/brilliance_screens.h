#pragma once

#include "effects/move_by_arc_effect.h"
#include "engine/draw/text.h"
#include "engine/tween/tween.h"
#include "engine/ui/button.h"
#include "features/api/feature_controller.h"
#include "host/api/messages.h"
#include "puzzle/api/level_messages.h"
#include "rewards/points/brilliance_points_feature.h"

namespace Kestrova::Tillwick {
class PlacementCollection;
}

namespace Kestrova::Tillwick::Presentation {

// The points of the running level.
class BrillianceLevelRewardReceiverView final : public engine::Component {
    ENGINE_TYPE(BrillianceLevelRewardReceiverView, engine::Component)

public:
    void SetShown(bool isShown) { _bar->setActive(isShown); }
    void SetPoints(int points);
    // The bar goes from one value to the other: at once, or with a praise that flies there.
    void FlyReward(int points, int from, int to, bool isStreak);
    void SetGlow(bool isOn) { _glowFrame->setActive(isOn); }

private:
    engine::Ref<engine::Node> _bar, _glowFrame, _praise;
    engine::Ref<engine::Text> _barText, _valueText;
    engine::Ref<MoveByArcEffect> _flyEffect;
    engine::Tween _count;
    int _newest = 0;
};

// Pays points for words, and shows them.
class BrillianceLevelRewardController final
    : public FeatureController<BrilliancePointsFeature, BrillianceLevelRewardReceiverView> {
    ENGINE_TYPE(BrillianceLevelRewardController, engine::Component)

public:
    void created() override;
    void Receive(const WordsCompletedInRowMessage& message);
    void Receive(const WrongWordMessage&) { View()->SetGlow(false); }
    void Receive(const LevelCompletedMessage&) { View()->SetGlow(false); }
    void Receive(const LevelStartedMessage&);

protected:
    void UpdateState() override;
};

// The counter on the farm. A tap opens the leaderboard.
class BrillianceLobbyProgressView final : public engine::Component {
    ENGINE_TYPE(BrillianceLobbyProgressView, engine::Component)

public:
    engine::Event<> Clicked;
    void SetShown(bool isShown) { _root->setActive(isShown); }
    void created() override;

private:
    engine::Ref<engine::Node> _root;
    engine::Ref<engine::Button> _button;
};

// Pays points for what is done on the farm.
class BrillianceLobbyProgressController final
    : public FeatureController<BrilliancePointsFeature, BrillianceLobbyProgressView> {
    ENGINE_TYPE(BrillianceLobbyProgressController, engine::Component)

public:
    void created() override;
    void Receive(const VistasTaskCompletedMessage& message);
    void Receive(const VistasChoiceSelectedMessage& message);

protected:
    void UpdateState() override;
};

// The way home shows what levels have brought.
void RegisterBrillianceAward(PlacementCollection& placements, BrilliancePointsFeature& feature);

}  // namespace Kestrova::Tillwick::Presentation
