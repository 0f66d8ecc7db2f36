/*
 * Offers the mailing list at two placements, handles the joining, and runs the popup that shows
 * the reward. RegisterPlacements decides whether to make the offer; the popup's OnShowing then
 * sets the flag that makes later offers come back empty. Joining is separate:
 * JoinMailingList::Join marks the player as joined, pays on the first press and writes the mail,
 * and the popup reads the joined state to show or hide the reward.
 */
#include "contact/social/mailing_list.h"

#include "contact/api/support.h"
#include "core/api/analytics_event.h"
#include "core/api/messenger.h"
#include "engine/base/format.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "features/api/config_accessors.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "host/api/messages.h"
#include "host/api/placement_collection.h"
#include "player/api/player.h"
#include "ui/api/give_reward.h"
#include "ui/api/invitation.h"
#include "ui/api/localization.h"

namespace Kestrova::Tillwick {

void JoinMailingListAction::RegisterPlacements(PlacementCollection& placements) {
    constexpr int fromLevel = 50;
    for (const char* placement : {"AppLoaded", "BackToLobby"}) {
        placements[placement].AddListener([](IUiActionQueue& queue, PlacementArgs& args) {
            // The conditions are tested when this callback runs, not at registration. It holds its
            // own copy of args, so it doesn't lean on the listener's reference. A null action
            // means no offer: a last won level of 49 gives null, 50 passes this test.
            Marrowtap::Invite(queue, args, [args = args]() mutable -> ActionPtr {
                auto& player = AM::Get<Player>();
                if (player.FirstRun() || player.Info().showedSubscribeToMailingPopup ||
                    player.LastLevelWon() < fromLevel)
                    return nullptr;
                return std::make_shared<JoinMailingListAction>(args.Placement(), args.Funnel());
            });
        });
    }
}

}  // namespace Kestrova::Tillwick

namespace Kestrova::TillwickShared::Modules::Share {

using Tillwick::AM;
using Tillwick::Event;

ENGINE_DESCRIBE(JoinMailingList) {
    FIELD(_shareButton);
}

void JoinMailingList::created() {
    _shareButton->onClick.subscribe(life(), [this] { Join(); });
}

void JoinMailingList::Join() {
    auto& player = AM::Get<Tillwick::Player>();
    const auto& configuration = AM::Get<IConfiguration>();
    // Read before the flag is set below, or the first press would already look like a repeated one
    // and pay nothing. Later presses still write the mail, without coins.
    const bool hadJoined = IsJoinedToMailingList(player.Core());
    SetJoinedToMailingList(player.Core(), true);
    const int coins = Tillwick::GetJoinMailingListCoinsReward(configuration);
    if (!hadJoined && coins > 0)
        Tillwick::GiveReward(SkuBundle({SkuId::Coins, coins}), {"ShareReward", "JoinMailingList"},
                             {.From = &node()});

    std::string message = Localized("share_popup.mail_list_join_msg", "I would like to get daily gifts.");
    message = engine::replaceAll(std::move(message), "%%NAME%%", player.UserName());
    // The localized text may hold a backslash followed by n as two characters; the mail needs a
    // real line break.
    message = engine::replaceAll(std::move(message), "\\n", "\n");
    Messaging::Messenger::Send(Tillwick::MailingListJoinedMessage());
    Tillwick::EmailSender(AM::Services())
        .SendEmail(Tillwick::GetMailingListEmail(configuration),
                   Localized("share_popup.mail_list_join_msg_title", "Subject: Welcome Aboard!"), message);
    Event("joined_to_mailing_list").Send();
}

}  // namespace Kestrova::TillwickShared::Modules::Share

namespace Kestrova {

ENGINE_DESCRIBE(GameStartJoinMailingListPopup) {
    FIELD(_sendingButton);
    FIELD(_rewardText);
    FIELD(_reward);
}

void GameStartJoinMailingListPopup::created() {
    APopup::created();
    _sendingButton->onClick.subscribe(life(), [this] { Hide(false); });
}

void GameStartJoinMailingListPopup::OnShowing(const Marrowtap::DummyPopupData* data,
                                              engine::Completion<> completionAware) {
    const int coins = Tillwick::GetJoinMailingListCoinsReward(Tillwick::AM::Get<IConfiguration>());
    // The reward is shown under the same two conditions under which Join pays.
    _reward->setActive(coins > 0 && !IsJoinedToMailingList(Tillwick::AM::Get<Player2>()));
    _rewardText->setText(engine::formatShown("{0:n0}", {coins}));
    // Whatever opened it: the lobby needn't offer it again.
    auto& player = Tillwick::AM::Get<Tillwick::Player>();
    player.Info().showedSubscribeToMailingPopup = true;
    player.SetChanged();
    GenericPopup::OnShowing(data, std::move(completionAware));
}

}  // namespace Kestrova
