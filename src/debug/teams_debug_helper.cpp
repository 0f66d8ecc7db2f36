/*
 * Fills a debug page from the player's team and turns its buttons into calls on TeamsCheats or on
 * the open chat. created() binds the buttons; enabled() fills two drop-downs along with the
 * vectors their indexes point into. A click on a team button asks for the team and the services
 * again and does nothing if either is gone, while the chosen member or request still comes from
 * the vectors filled earlier.
 */
#include "debug/teams_debug_helper.h"

#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "engine/scene/scene.h"
#include "host/api/am.h"
#include "teams/api/teams_feature.h"
#include "teams/service/teams_service.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(TeamsDebugHelper) {
    FIELD(_noTeamMessage);
    FIELD(_sendDeleteCurrentTeamButton);
    FIELD(_createHelpRequestButton);
    FIELD(_createHelpRequestForAllButton);
    FIELD(_completeHelpRequestButton);
    FIELD(_addMembersButton);
    FIELD(_removeUserFromBlacklistButton);
    FIELD(_createHelpMembersDropdown);
    FIELD(_completeHelpMembersDropdown);
    FIELD(_addMembersAmount);
    FIELD(_removeUserFromBlacklistUserId);
    FIELD(_messagePlace);
    FIELD(_showMessageButton);
    FIELD(_removeMessageButton);
    FIELD(_lastMessageButton);
    FIELD(_chatTopButton);
}

namespace {

// The id tells apart members with the same name.
std::string NameAndId(const Teams::TeamMember& member) {
    return member.Name() + "_" + member.Id();
}

// T has to be a pointer type, as nullptr stands for no choice. An index outside the vector, as
// with an empty list, gives that too.
template <class T>
T Chosen(const std::vector<T>& from, const engine::DropDown& list) {
    const int index = list.value();
    return index >= 0 && index < std::ssize(from) ? from[static_cast<std::size_t>(index)] : nullptr;
}

}  // namespace

void TeamsDebugHelper::created() {
    _sendDeleteCurrentTeamButton->onClick.subscribe(life(), [this] { SendDeleteTeam(); });
    _createHelpRequestButton->onClick.subscribe(life(), [this] { SendCreateHelpRequest(); });
    _createHelpRequestForAllButton->onClick.subscribe(life(), [this] { SendCreateHelpAllRequest(); });
    _completeHelpRequestButton->onClick.subscribe(life(), [this] { SendCompleteHelpRequest(); });
    _addMembersButton->onClick.subscribe(life(), [this] { SendAddMembersRequest(); });
    _removeUserFromBlacklistButton->onClick.subscribe(life(),
                                                      [this] { SendRemoveUserFromBlacklistRequest(); });
    using Presentation::TeamsChatScrollView;
    _showMessageButton->onClick.subscribe(life(),
                                          [this] { WithChat(&TeamsChatScrollView::ScrollToMessage); });
    _removeMessageButton->onClick.subscribe(life(),
                                            [this] { WithChat(&TeamsChatScrollView::RemoveMessage); });
    _lastMessageButton->onClick.subscribe(life(), [this] { WithChat(&TeamsChatScrollView::SetLastMessage); });
    // Needs no typed entry, so it does not go through WithChat().
    _chatTopButton->onClick.subscribe(life(), [] {
        if (auto* chat = engine::Scene::current().find<TeamsChatScrollView>()) chat->ScrollToTop();
    });
}

void TeamsDebugHelper::enabled() {
    const Teams::TeamPtr team = Team();
    // Has to come before the Init methods: it enables the team controls, and
    // InitCompleteHelpMemberOptions() may turn two of them off again.
    SetInteractable(team != nullptr);
    // The lists keep their former entries here, but the controls that use them are off.
    if (!team) return;
    InitCreateHelpMemberOptions(*team);
    InitCompleteHelpMemberOptions(*team);
    _removeUserFromBlacklistUserId->setText(team->Player() ? team->Player()->Id() : "");
}

Teams::TeamPtr TeamsDebugHelper::Team() const {
    const auto* feature = AM::Find<Teams::TeamsFeature>();
    return feature ? feature->TryGetTeam() : nullptr;
}

// Empty unless both the feature and the service are found. A new TeamsCheats is built for each
// call, so this class holds on to neither of them between clicks.
std::optional<Teams::TeamsCheats> TeamsDebugHelper::Cheats() const {
    auto* feature = AM::Find<Teams::TeamsFeature>();
    auto* service = AM::Find<Teams::RestTeamsService>();
    if (!feature || !service) return std::nullopt;
    return std::optional<Teams::TeamsCheats>(std::in_place, *feature, *service);
}

// The blacklist and chat buttons are left out because their handlers do not ask for a team.
void TeamsDebugHelper::SetInteractable(bool state) {
    _noTeamMessage->setActive(!state);
    for (engine::Control* control : std::initializer_list<engine::Control*>{
             _sendDeleteCurrentTeamButton.get(), _createHelpRequestButton.get(),
             _createHelpRequestForAllButton.get(), _completeHelpRequestButton.get(), _addMembersButton.get(),
             _createHelpMembersDropdown.get(), _completeHelpMembersDropdown.get()})
        control->setInteractable(state);
}

void TeamsDebugHelper::InitCreateHelpMemberOptions(const Teams::Team& team) {
    _teamMembers = team.Members();
    std::vector<std::string> names;
    int player = 0;
    for (const auto& member : _teamMembers) {
        // The size before the push is the index the player is about to get: with two members
        // ahead, 2. If the player is not in the list, the first entry is selected.
        if (member->IsPlayer()) player = static_cast<int>(names.size());
        names.push_back(NameAndId(*member));
    }
    _createHelpMembersDropdown->setOptions(std::move(names));
    _createHelpMembersDropdown->selectSilently(player);
}

void TeamsDebugHelper::InitCompleteHelpMemberOptions(const Teams::Team& team) {
    _needToDisplayHelpRequests.clear();
    std::vector<std::string> names;
    int player = 0;
    for (const auto& request : team.HelpRequests()) {
        // Positions are counted after this filter, so that they match _needToDisplayHelpRequests:
        // with one of two earlier requests left out, the player's request gets 1, not 2.
        if (!NeedToDisplay(*request)) continue;
        if (request->Owner()->IsPlayer()) player = static_cast<int>(names.size());
        names.push_back(NameAndId(*request->Owner()));
        _needToDisplayHelpRequests.push_back(request);
    }
    // Has to be asked before setOptions(), as the names are moved away there.
    _completeHelpMembersDropdown->setInteractable(!names.empty());
    _completeHelpRequestButton->setInteractable(!names.empty());
    _completeHelpMembersDropdown->setOptions(std::move(names));
    _completeHelpMembersDropdown->selectSilently(player);
}

// The player's own request at 5 of 5 stays listed while its reward can be collected. Someone
// else's must be below its maximum and also be one the player can help with.
bool TeamsDebugHelper::NeedToDisplay(const Teams::TeamHelpRequest& request) {
    const bool isOpen = request.Progress().Value < request.Progress().MaxValue;
    return request.Owner()->IsPlayer() ? isOpen || request.CanCollectReward() : isOpen && request.CanHelp();
}

void TeamsDebugHelper::SendDeleteTeam() {
    const auto team = Team();
    if (auto cheats = team ? Cheats() : std::nullopt) cheats->DeleteTeam(team->Id());
}

void TeamsDebugHelper::SendAddMembersRequest() {
    const auto amount = engine::parseInt(_addMembersAmount->text());
    const auto team = Team();
    if (!amount || !team) return;
    if (auto cheats = Cheats()) cheats->AddMembersToTeam(team->Id(), *amount);
}

// The chat is looked up at each click. Without an open chat, or with text that is not a number,
// nothing happens.
void TeamsDebugHelper::WithChat(ChatOperation operation) {
    const auto place = engine::parseInt(_messagePlace->text());
    auto* chat = engine::Scene::current().find<Presentation::TeamsChatScrollView>();
    if (place && chat) (chat->*operation)(*place);
}

void TeamsDebugHelper::SendCreateHelpRequest() {
    const auto team = Team();
    const auto member = Chosen(_teamMembers, *_createHelpMembersDropdown);
    if (auto cheats = team && member ? Cheats() : std::nullopt)
        cheats->CreateHelpRequest(team->Id(), member->Id());
}

// Walks the team as it is now, not _teamMembers, and makes one request for each member but the
// player.
void TeamsDebugHelper::SendCreateHelpAllRequest() {
    const auto team = Team();
    auto cheats = team ? Cheats() : std::nullopt;
    if (!cheats) return;
    for (const auto& member : team->Members())
        if (!member->IsPlayer()) cheats->CreateHelpRequest(team->Id(), member->Id());
}

void TeamsDebugHelper::SendCompleteHelpRequest() {
    const auto team = Team();
    const auto request = Chosen(_needToDisplayHelpRequests, *_completeHelpMembersDropdown);
    if (auto cheats = team && request ? Cheats() : std::nullopt)
        cheats->CompleteHelpRequest(team->Id(), request->Id());
}

// Takes the id from the text field, which enabled() fills with the player's own when it is known.
void TeamsDebugHelper::SendRemoveUserFromBlacklistRequest() {
    if (auto cheats = Cheats()) cheats->RemoveUserFromBlacklist("", _removeUserFromBlacklistUserId->text());
}

}  // namespace Kestrova::Tillwick
