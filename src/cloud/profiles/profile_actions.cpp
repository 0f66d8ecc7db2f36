/*
 * Opens the card of a user and the popup where the player chooses a name and picture, and leads
 * through both with a two-step tutorial. Each action hands its popup the data to show and does its
 * follow-up when the popup closes. A closed card sends UserProfilePopupClosedMessage, which the
 * tutorial waits for before its second step. For a bot the card is put together from the
 * teammate's data and cached before the popup asks for it.
 */
#include "cloud/api/profile_actions.h"
#include "host/api/event.h"
#include "ui/api/popup_id.h"

#include "cloud/profiles/user_profile_feature.h"
#include "core/api/analytics_event.h"
#include "core/api/messenger.h"
#include "host/api/am.h"
#include "host/api/placement_collection.h"
#include "player/api/player.h"

namespace Kestrova::Tillwick {

using Marrowtap::PopupID;
using Tracking::FunnelPtr;

// Somebody's card ----------------------------------------------------------------------------------------------------

UserProfileAction::UserProfileAction(const std::string& userId, const Tillwick::Placement* placement,
                                     FunnelPtr funnel)
    : PopupAction(PopupID::user_profile_popup, UserProfilePopupInData{userId}, placement, funnel) {
    const std::string& own = AM::Get<Player2>().UserId();
    // Stays empty when the profiles are missing, the id isn't genuine or decoding fails. The event
    // goes out all the same.
    std::string clicked;
    // Who can't be read isn't anybody.
    engine::guarded("[UserProfile]", [&] {
        if (const auto* profiles = AM::Find<IUserProfiles>()) clicked = profiles->DecodeId(userId);
    });
    // The base class was given a copy of the funnel and not a moved one, because its source is
    // still read here.
    Event("profile_clicked")
        .AddParameter("user_ID", own)
        .AddParameter("clicked_profile_user_id", clicked)
        .AddParameter("is_self_click", clicked == own)
        .AddParameter("click_source", funnel ? funnel->Source : std::nullopt)
        .Send();
}

// The other constructor runs first, so a click is logged for bots and people alike. For people the
// teammate is then ignored, as their card is loaded.
UserProfileAction::UserProfileAction(const std::string& userId, const Teammate& teammate,
                                     const Tillwick::Placement* placement, FunnelPtr funnel)
    : UserProfileAction(userId, placement, std::move(funnel)) {
    auto* profiles = AM::Find<IUserProfiles>();
    if (!profiles || !profiles->IsUserBot(userId)) return;
    // What isn't set below stays as CreateBotData made it.
    UserProfilePtr bot = CreateBotData(userId);
    bot->Personal.Name = teammate.Name;
    bot->Personal.Level = teammate.Level;
    bot->Personal.Avatar = teammate.Avatar;
    bot->Personal.TeamName = teammate.TeamName;
    bot->Team.HelpsMade = teammate.HelpsMade;
    // A team has won its tournaments together.
    const UserProfileTeamData& own = profiles->GetMyProfile()->Team;
    bot->Team.BestScore = own.BestScore;
    bot->Team.FirstPlaceWins = own.FirstPlaceWins;
    // An entry that is already cached is kept, so a bot opened again shows its earlier card and
    // the one built here is dropped.
    profiles->AddBotToCache(userId, std::move(bot));
}

// The checks come before the action is made, because its constructor already sends the click
// event. A null teammate means that only the id is known.
void UserProfileAction::Open(const std::string& userId, const char* popup, const Teammate* teammate) {
    auto* placements = AM::Find<PlacementCollection>();
    auto* profiles = AM::Find<IUserProfiles>();
    if (!placements || !profiles || !profiles->IsInitializedAndEnabled()) return;
    const auto funnel = profiles->CreateFunnel(popup, "avatar_clicked");
    placements->InvokeImmediate(teammate
                                    ? std::make_shared<UserProfileAction>(userId, *teammate, nullptr, funnel)
                                    : std::make_shared<UserProfileAction>(userId, nullptr, funnel));
}

// Sent after a cancelled card as well, so the tutorial goes on however the player leaves.
void UserProfileAction::OnPopupClosed(bool cancelled, const std::any& outData) {
    PopupAction::OnPopupClosed(cancelled, outData);
    Messaging::Messenger::Send(UserProfilePopupClosedMessage());
}

// The player's picture and name ------------------------------------------------------------------------------------------

namespace {

// Kept among the player's variables. Under another name the popup would count as not yet shown for
// those who have seen it.
constexpr const char* wasCreatorShown = "tournaments_avatar_selection_shown";

}  // namespace

ProfileCreateAction::ProfileCreateAction(const Tillwick::Placement* placement, FunnelPtr funnel,
                                         ProfileCreatorPopupInOutData data)
    : PopupAction(PopupID::profile_create_popup, data, placement, std::move(funnel)) {}

// FromUserProfile stays false on this way, so the events for a changed name or picture say that it
// wasn't done from the profile.
void ProfileCreateAction::ShowAvatarSelectionPopup(FunnelPtr funnel, bool scheduleTeamPopupNext) {
    AM::Get<PlacementCollection>().Invoke(std::make_shared<ProfileCreateAction>(
        nullptr, std::move(funnel),
        ProfileCreatorPopupInOutData{.ScheduleTeamPopupNext = scheduleTeamPopupNext}));
}

void ProfileCreateAction::ShowAvatarSelectionPopupImmediate(ProfileCreatorPopupInOutData data,
                                                            FunnelPtr funnel) {
    AM::Get<PlacementCollection>().InvokeImmediate(
        std::make_shared<ProfileCreateAction>(nullptr, std::move(funnel), data));
}

bool ProfileCreateAction::WasPopupShown() {
    return AM::Get<Player2>().Vars().HasValue(wasCreatorShown);
}

// The popup counts as shown even when it was cancelled.
void ProfileCreateAction::OnPopupClosed(bool cancelled, const std::any& outData) {
    PopupAction::OnPopupClosed(cancelled, outData);
    AM::Get<Player2>().Vars().SetValue(wasCreatorShown, "1");
    // The pointer form of any_cast gives null instead of throwing when the popup closed without an
    // answer. The team popup follows only after an answer that asks for it, such as the one the
    // create button gives.
    const auto* data = std::any_cast<ProfileCreatorPopupInOutData>(&outData);
    if (data && data->ScheduleTeamPopupNext)
        ScheduleNextAction(std::make_shared<PopupAction>(PopupID::teams_main_popup, Placement(), Funnel()));
}

// The tutorial -----------------------------------------------------------------------------------------------------------

namespace UserProfileTutorial {
namespace {

// Null for a popup that is gone and for one that has no tutorial to offer.
IUserProfileTutorialPopup* ListOf(const engine::Ref<engine::Component>& popup) {
    return dynamic_cast<IUserProfileTutorialPopup*>(popup.get());
}

// Whose card can be opened, too, when the player has seen his own.
void RunStep2(const engine::Ref<engine::Component>& popup) {
    // The popup is tested again because this may run long after Run, when a card has been closed.
    // The result of ListOf needs no test, as Run has already made sure that the popup has a list.
    if (AM::Get<Player>().DidUserWatchTutorial(Step2) || !popup || !popup->isActive()) return;
    if (auto* other = ListOf(popup)->GetTutorialItem(false)) other->ShowUserProfileTutorial();
}

}  // namespace

// Begins with the player's own card and goes on to somebody else's. Whoever has watched the first
// step gets the second at once.
void Run(engine::Component& component) {
    const engine::Ref<engine::Component> popup(&component);
    const auto* profiles = AM::Find<IUserProfiles>();
    if (!ListOf(popup) || !profiles || !profiles->IsInitializedAndEnabled()) return;
    if (AM::Get<Player>().DidUserWatchTutorial(Step1)) return RunStep2(popup);
    auto* own = ListOf(popup)->GetTutorialItem(true);
    if (!own) return;
    own->ShowMyProfileTutorial();
    // The registration belongs to the component's life, so it ends with the popup that holds the
    // list.
    component.life().add(Messaging::Messenger::Default().Register<UserProfilePopupClosedMessage>(
        [popup, isFirst = true](const auto&) mutable {
            // Only the first card to close leads to the second step. The handler stays registered
            // but ignores the later ones.
            if (std::exchange(isFirst, false)) RunStep2(popup);
        }));
}

}  // namespace UserProfileTutorial
}  // namespace Kestrova::Tillwick
