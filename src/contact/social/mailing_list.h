#pragma once

#include "engine/scene/component.h"
#include "engine/ui/button.h"
#include "ui/api/popup.h"
#include "ui/api/popup_action.h"
#include "ui/api/popup_id.h"

namespace Kestrova::Tillwick {

class PlacementCollection;

// Offers the mailing list to players who know the game, once.
class JoinMailingListAction final : public Marrowtap::PopupAction {
public:
    JoinMailingListAction(const Tillwick::Placement* placement, Tracking::FunnelPtr funnel)
        : PopupAction(PopupID::game_start_join_mailing_list, placement, std::move(funnel)) {}
    static void RegisterPlacements(PlacementCollection& placements);
};

}  // namespace Kestrova::Tillwick

namespace Kestrova::TillwickShared::Modules::Share {

// Writes the message by which the player joins. The first time it pays.
class JoinMailingList final : public engine::Component {
    ENGINE_TYPE(JoinMailingList, engine::Component)

public:
    void created() override;

private:
    void Join();

    engine::Ref<engine::Button> _shareButton;
};

}  // namespace Kestrova::TillwickShared::Modules::Share

namespace Kestrova {

class GameStartJoinMailingListPopup final : public Marrowtap::GenericPopup<Marrowtap::DummyPopupData> {
    ENGINE_TYPE(GameStartJoinMailingListPopup, Marrowtap::APopup)

public:
    void created() override;

protected:
    void OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completionAware) override;

private:
    engine::Ref<engine::Button> _sendingButton;
    engine::Ref<engine::Text> _rewardText;
    engine::Ref<engine::Node> _reward;  // until the player has joined
};

}  // namespace Kestrova
