/*
 * Runs the player's side of the teams: which team he has, his requests to join, help, chat, gifts
 * and the rewards still owed to him. Each action asks the service and writes the answer into the
 * Team objects or, through UpdateState, into the feature. Most questions about the player's own
 * team pass through Watched, which drops the team when the service no longer knows it. Rewards and
 * gifts are written into the saved state before the service is asked, and FinishWhatWaits asks
 * again until there is an answer. As the team can change during any co_await, methods keep their
 * own pointer to it and compare afterwards.
 */
#include "teams/api/teams_feature.h"

#include <algorithm>

#include "core/api/logging.h"
#include "engine/base/async.h"
#include "engine/base/random.h"
#include "engine/base/type_builder.h"
#include "features/api/analytics_extensions.h"
#include "host/api/player_deeds.h"
#include "teams/api/team_messages.h"
#include "teams/service/teams_service.h"

namespace Kestrova::Teams {

using engine::CancelToken;
using engine::Task;

ENGINE_DESCRIBE(TeamsConfig) {
    MARK("tag", "teams");
}
// A gift still to be delivered: the bundle, its name, its expiration time and what analytics needs
// about the purchase. It is saved, so it survives a restart before the service has taken it.
ENGINE_DESCRIBE(UnsentTeamGift) {
    FIELD(id);
    FIELD(b);
    FIELD(n);
    FIELD(et);
    FIELD(pt);
    FIELD(f);
    FIELD(o);
}
// A reward that was asked for and not yet answered: w is "help", "collect" or "gift", t the team,
// s the id of the help request or gift, and id the number of the question itself, which goes to
// the service each time.
ENGINE_DESCRIBE(AwaitedTeamReward) {
    FIELD(id);
    FIELD(w);
    FIELD(t);
    FIELD(s);
}
ENGINE_DESCRIBE(TeamsState) {
    FIELD(ks);
    FIELD(ug);
    FIELD(ar);
}

// What analytics hears --------------------------------------------------------------------------------------------------

namespace {

// Empty when the player isn't known as a member of this team.
std::string PlayerIdIn(const Team& team) {
    const TeamMemberPtr player = team.Player();
    return player ? player->Id() : std::string();
}

Analytics::AnalyticsEventBuilder HelpEvent(Analytics::IAnalyticsProvider* provider, const char* name,
                                           const TeamHelpRequest& request, const std::string& userId,
                                           bool tellsOwner) {
    auto event = GetEventBuilder(provider, name);
    event.AddParameter("user_id", userId);
    // Only an event about somebody else's request names the owner; otherwise the user is the owner
    // himself.
    if (tellsOwner) event.AddParameter("requesting_user_id", request.Owner()->Id());
    event.AddParameter("donation_request_id", request.Id());
    event.AddParameter("team_id", request.Team()->Id());
    event.AddParameter("team_name", request.Team()->Name());
    // First() needs a bundle that isn't empty, so the item is left out where there is none.
    if (!request.Reward().IsEmpty())
        event.AddParameter("item_requested", engine::enumName(request.Reward().First().Sku));
    return event;
}

}  // namespace

void TeamsAnalytics::SendIconClicked(const std::string& source) const {
    GetEventBuilder(_provider, "icon_clicked")
        .AddParameter("type", "teams")
        .AddParameter("source", source)
        .Send();
}
void TeamsAnalytics::SendHelpRequested(const TeamHelpRequest& request) const {
    HelpEvent(_provider, "team_donation_item_requested", request, request.Owner()->Id(), false)
        .AddParameter("starting_pieces_amnt", request.Progress().Value)
        .Send();
}
// Expects the request to be refilled from the answer already: when the player gives the fifth of 5
// pieces, the ordinal is 5 and the piece is the final one.
void TeamsAnalytics::SendHelpSent(const TeamHelpRequest& request) const {
    const IntProgress progress = request.Progress();
    HelpEvent(_provider, "team_donation_piece_sent", request, PlayerIdIn(*request.Team()), true)
        .AddParameter("piece_ordinal", progress.Value)
        .AddParameter("is_final_piece", progress.Value >= progress.MaxValue)
        .Send();
}
void TeamsAnalytics::SendHelpRequestCollected(const TeamHelpRequest& request,
                                              const Tracking::FunnelPtr& funnel) const {
    HelpEvent(_provider, "team_donation_item_received", request, PlayerIdIn(*request.Team()), false)
        .AddFunnel(funnel)
        .Send();
}
void TeamsAnalytics::SendTeamInfoChanged(const Team& team, const std::string& infoType,
                                         const std::string& before, const std::string& after) const {
    GetEventBuilder(_provider, "team_info_changed")
        .AddParameter("user_id", PlayerIdIn(team))
        .AddParameter("team_id", team.Id())
        .AddParameter("info_type", infoType)
        .AddParameter("info_before", before)
        .AddParameter("info_after", after)
        .Send();
}
void TeamsAnalytics::SendTeamGiftClaimed(const TeamGift& gift) const {
    // The gift holds only ids and no team, so the user is taken from the player and not from a
    // member.
    GetEventBuilder(_provider, "team_shared_gift_collected")
        .AddParameter("user_id", _player.UserId())
        .AddParameter("team_id", gift.TeamId)
        .AddParameter("team_gift_id", gift.Id)
        .AddParameter("purchase_user_id", gift.OwnerId)
        .AddParameter("option_id", gift.OptionId)
        .AddParameter("payment_page_type", gift.PaymentPageType)
        .AddParameter("purchase_funnel_id", gift.FunnelId)
        .Send();
}

// The feature -----------------------------------------------------------------------------------------------------------

TeamsFeature::TeamsFeature(Features::FeatureContext& context, ITeamsService& service,
                           Analytics::IAnalyticsProvider* analytics)
    : AbstractFeature(context, {.Tag = "Teams", .ContentKey = "Teams"}, 20000),
      _service(service),
      _analytics(analytics, context.Player) {}

Task<void> TeamsFeature::InitializeAsync(std::shared_ptr<const TeamsConfig>, CancelToken) {
    return engine::doneTask();
}

Task<void> TeamsFeature::FetchAsync(std::optional<TeamsState> state, CancelToken) {
    _kicked = state ? state->ks : PlayerKickedState::NotKicked;
    // A purchase may have been delivered before the save was read.
    const auto bought = IsInitialized() ? std::vector<UnsentTeamGift>() : std::move(_unsentGifts);
    // Gifts from the save come first, then those bought before it was read: A and B saved and C
    // bought give A, B, C. Once the feature is initialized, the save simply replaces the list.
    _unsentGifts = state ? std::move(state->ug) : std::vector<UnsentTeamGift>();
    _unsentGifts.insert(_unsentGifts.end(), bought.begin(), bought.end());
    _awaitedRewards = state ? std::move(state->ar) : std::vector<AwaitedTeamReward>();
    return engine::doneTask();
}

// The team and the requests to join aren't saved; they come from the service again.
std::optional<TeamsState> TeamsFeature::GetSerializableState() {
    return TeamsState{_kicked, _unsentGifts, _awaitedRewards};
}

void TeamsFeature::OnEnable() {
    AbstractFeature::OnEnable();
    Refresh();
}

void TeamsFeature::OnUpdate() {
    // Called at each update, which costs little: with nothing waiting, or with a run already under
    // way, it ends at once.
    FinishWhatWaits().forget();
    // A closed team lets him in while he does something else, and his trophies count for it from then on.
    constexpr int updatesBetween = 3;
    const bool isWaiting = !_team && !_joinRequests.empty();
    // Counts 1, 2, 3 and so on while a request is open, and asks at 3, 6 and 9. Without an open
    // request it starts from zero again.
    _updatesOfWaiting = isWaiting ? _updatesOfWaiting + 1 : 0;
    if (isWaiting && _updatesOfWaiting % updatesBetween == 0) Refresh();
}

void TeamsFeature::Refresh() {
    if (!IsInitializedAndEnabled()) return;
    // Until an answer comes, CheckHasNoTeam will ask for itself and not trust _team.
    _isTeamKnown = false;
    // Without an answer the player has no team until somebody asks again.
    [](Task<void> fetching) -> Task<void> {
        // The task is a parameter and not a capture, because the coroutine keeps its parameters
        // while the lambda object is gone after the call. Errors end here, as nobody awaits the
        // result.
        try {
            co_await fetching;
        } catch (const engine::Error&) {
        }
    }(FetchStateAsync({}))
                                   .forget();
}

void TeamsFeature::SetPlayerKickedState(PlayerKickedState state) {
    // Marks the state for saving only when it really changes, so repeated answers with the same
    // outcome cost no save.
    if (state != std::exchange(_kicked, state)) SetDirty();
}

void TeamsFeature::DismissKickedFromTeamState() {
    if (!WasPlayerKickedFromTeam()) throw TeamsException("Player is not kicked.");
    SetPlayerKickedState(PlayerKickedState::KickedNotified);
}

void TeamsFeature::LoseTeam(bool isBlacklisted) {
    _team.reset();
    // To be told that there is no team is an answer as well, so nobody needs to ask again.
    _isTeamKnown = true;
    if (!isBlacklisted) {
        SetPlayerKickedState(PlayerKickedState::NotKicked);
    } else if (_kicked != PlayerKickedState::KickedNotified) {
        SetPlayerKickedState(PlayerKickedState::Kicked);
    }
    Announce<PlayerHasNoTeamMessage>();
    SetChanged();
}

// Hands on the answer or the error unchanged. If the error says that the team is gone, the feature
// gives it up first. A null team matches an empty _team as well, so for a player without a team
// this settles that he has none.
template <class T>
Task<T> TeamsFeature::Watched(TeamPtr team, Task<T> answer) {
    try {
        co_return co_await answer;
    } catch (const engine::Error& error) {
        // The player may have another team by now.
        if (IsTeamNotFound(error) && _team == team) LoseTeam(IsUserBlacklisted(error));
        throw;
    }
}

// Takes over a full answer about the player. A team with the same id keeps its object, so pointers
// held elsewhere see the new values.
void TeamsFeature::UpdateState(const TeamsStateDto& state) {
    _isTeamKnown = true;
    const std::string& id = state.team.id;
    if (!id.empty()) {
        const bool isNew = !_team || _team->Id() != id;
        if (isNew) _team = std::make_shared<Team>(*this, id);
        // A pointer of its own keeps the team alive in case a listener to one of the announcements
        // replaces _team.
        const TeamPtr team = _team;
        team->FromDto(state.team, state.uid);
        // Told only after the team is filled, so that listeners find its members. Gifts bought
        // without a team can be delivered from now on.
        if (isNew) {
            Announce<TeamJoinedMessage>(team);
            // However he has got it: founded, joined, or let in long after he had asked.
            Messenger().Send(Tillwick::PlayerDeedMessage(Tillwick::PlayerDeed::TeamJoined));
            FinishWhatWaits().forget();
        }
    } else {
        // Emptied before anything is announced, so listeners who ask already find no team.
        const TeamPtr lost = std::exchange(_team, nullptr);
        if (lost && lost->Player()) Announce<TeamMemberLeftMessage>(lost, lost->Player());
        Announce<PlayerHasNoTeamMessage>();
    }
    SyncJoinRequests(state.jr, state.uid, id);
    // Whoever gets a state at all isn't shut out: a kick is learned from an error, in LoseTeam,
    // and not from here.
    SetPlayerKickedState(PlayerKickedState::NotKicked);
    SetChanged();
}

// Makes the list match the records: what they don't name is dropped, and an id that comes twice
// counts once. The two ids passed in serve as the first defaults and are carried along from there.
void TeamsFeature::SyncJoinRequests(const std::vector<TeamJoinRequestDto>& records, std::string memberId,
                                    std::string teamId) {
    std::vector<TeamJoinRequestPtr> requests;
    for (const TeamJoinRequestDto& record : records) {
        const auto isSame = [&](const TeamJoinRequestPtr& request) { return request->Id() == record.id; };
        if (std::ranges::any_of(requests, isSame)) continue;
        if (const auto known = std::ranges::find_if(_joinRequests, isSame); known != _joinRequests.end()) {
            // The object already handed out is kept, so whoever holds it keeps the same one; its
            // name and icon aren't read again.
            requests.push_back(*known);
            continue;
        }
        // What a record leaves out is that of the one before.
        if (!record.uid.empty()) memberId = record.uid;
        if (!record.tid.empty()) teamId = record.tid;
        // Without a member and a team there is nothing to answer or cancel, so such a record is
        // skipped.
        if (memberId.empty() || teamId.empty()) continue;
        const auto& request =
            requests.emplace_back(std::make_shared<TeamJoinRequest>(*this, record.id, memberId, teamId));
        request->MemberName = record.n;
        request->MemberIconId = record.icon;
    }
    _joinRequests = std::move(requests);
}

void TeamsFeature::ForgetJoinRequest(int requestId) {
    std::erase_if(_joinRequests,
                  [requestId](const TeamJoinRequestPtr& request) { return request->Id() == requestId; });
}

// For teams to look at, not the player's own: they get no player id, and none of them becomes
// _team here.
std::vector<TeamPtr> TeamsFeature::MakeTeams(const std::vector<TeamDto>& records) {
    std::vector<TeamPtr> teams;
    for (const TeamDto& record : records) {
        if (record.id.empty()) continue;
        teams.push_back(std::make_shared<Team>(*this, record.id));
        teams.back()->FromDto(record);
    }
    return teams;
}

// Teams -----------------------------------------------------------------------------------------------------------------

// Whoever gets another team leaves his own, also when the game hasn't heard of that one yet.
Task<void> TeamsFeature::CheckHasNoTeam(CancelToken token) {
    try {
        if (!_isTeamKnown) co_await FetchStateAsync(std::move(token));
    } catch (const engine::Error& error) {
        // Being told that there is no team is just what is hoped for here; other errors leave the
        // matter open and stop the caller.
        if (!IsTeamNotFound(error)) throw;
    }
    if (_team) throw engine::Error::invalidOperation("The player has a team.");
}

Task<TeamPtr> TeamsFeature::CreateTeamAsync(std::string teamName, std::string teamDescription,
                                            bool privateTeam, int teamLevel, TeamIcon icon,
                                            CancelToken token) {
    // The token is copied here because it is needed again for the service.
    co_await CheckHasNoTeam(token);
    const TeamsStateDto state =
        co_await _service.CreateAsync(std::move(teamName), std::move(teamDescription), privateTeam, teamLevel,
                                      std::move(icon), std::move(token));
    // Tested before UpdateState, which would read an empty id as the loss of the team.
    if (state.team.id.empty()) throw engine::Error::invalidOperation("The new team has no identifier.");
    UpdateState(state);
    co_return _team;
}

Task<void> TeamsFeature::JoinAsync(std::string teamId, CancelToken token) {
    if (teamId.empty()) throw engine::Error::argument("teamId");
    co_await CheckHasNoTeam(token);
    const TeamsStateDto state = co_await _service.JoinAsync(std::move(teamId), std::move(token));
    // The answer need not bring a team. It may bring only a request to join, which UpdateState
    // lists and OnUpdate then follows up until the player is let in.
    UpdateState(state);
}

Task<std::vector<TeamPtr>> TeamsFeature::SuggestTeamsAsync(CancelToken token) {
    co_return MakeTeams(co_await _service.SuggestAsync(std::move(token)));
}

Task<std::vector<TeamPtr>> TeamsFeature::SearchTeamsAsync(std::string teamName, CancelToken token) {
    co_return MakeTeams(co_await _service.SearchAsync(std::move(teamName), std::move(token)));
}

Task<void> TeamsFeature::FetchJoinRequestsAsync(CancelToken token) {
    // No defaults are given here, so the records themselves have to name member and team.
    SyncJoinRequests(co_await _service.GetJoinRequestsAsync(std::move(token)), {}, {});
}

Task<void> TeamsFeature::FetchStateAsync(CancelToken token) {
    const TeamPtr team = _team;
    const TeamsStateDto state = co_await Watched(team, _service.FetchStateAsync(std::move(token)));
    // Who has joined or left meanwhile knows better.
    if (_team == team) UpdateState(state);
}

// The player's own team is refreshed with the whole state around it. Another one only has its own
// object filled, and the feature stays as it is.
Task<void> TeamsFeature::FetchTeamAsync(TeamPtr team, CancelToken token) {
    if (team == _team) {
        co_await FetchStateAsync(std::move(token));
    } else {
        team->FromDto(co_await _service.GetAsync(team->Id(), std::move(token)));
    }
}

Task<void> TeamsFeature::KickMemberAsync(TeamPtr team, TeamMemberPtr member, CancelToken token) {
    co_await Watched(team, _service.KickMemberAsync(team->Id(), member->Id(), std::move(token)));
    // Only after the service has agreed; when it throws, the member stays in the list.
    team->RemoveMember(*member);
}

Task<void> TeamsFeature::LeaveAsync(TeamPtr team, CancelToken token) {
    co_await _service.LeaveAsync(team->Id(), std::move(token));
    // Taken before the link is cut below, because the announcement needs it.
    const TeamMemberPtr player = team->Player();
    if (_team == team) _team.reset();
    // The team may still be held elsewhere, and nobody in it may count as the player any longer.
    team->_player = nullptr;
    SetPlayerKickedState(PlayerKickedState::NotKicked);
    SetChanged();
    // All state is changed before listeners hear of it, so they can ask the feature and get the
    // new picture.
    if (player) Announce<TeamMemberLeftMessage>(team, player);
    Announce<PlayerHasNoTeamMessage>();
}

Task<void> TeamsFeature::AnswerJoinRequestAsync(int requestId, std::string teamId, bool accept,
                                                CancelToken token) {
    co_await Watched(
        _team, _service.ApproveJoinRequestAsync(std::move(teamId), requestId, accept, std::move(token)));
    ForgetJoinRequest(requestId);
}

Task<void> TeamsFeature::CancelJoinRequestAsync(int requestId, std::string teamId, CancelToken token) {
    // Not watched: the request concerns a team the player has asked to join, so a refusal here
    // doesn't touch _team. If the call fails, the request stays listed.
    co_await _service.CancelJoinRequestAsync(std::move(teamId), requestId, std::move(token));
    ForgetJoinRequest(requestId);
}

Task<void> TeamsFeature::UpdateMetadataAsync(TeamPtr team, std::string description, bool isPrivate,
                                             int minLevel, CancelToken token) {
    const TeamDto record = co_await Watched(
        team,
        _service.UpdateAsync(team->Id(), std::move(description), isPrivate, minLevel, std::move(token)));
    // Filled without a player id, which leaves _player as it was.
    team->FromDto(record);
}

// Help ------------------------------------------------------------------------------------------------------------------

Task<TeamHelpRequestPtr> TeamsFeature::RequestHelpAsync(TeamPtr team, CancelToken token) {
    if (!team->CanRequestHelp()) throw TeamsException("Unable to request help.");
    // Carried out of the handler because C++ allows no co_await inside a catch block.
    std::optional<engine::Error> refusal;
    try {
        const TeamHelpRequestDto record =
            co_await Watched(team, _service.RequestHelpAsync(team->Id(), token));
        const TeamHelpRequestPtr request = team->AddHelpRequest(record);
        _analytics.SendHelpRequested(*request);
        co_return request;
    } catch (const engine::Error& error) {
        // Only a clear refusal by the service goes on to the check below; without an answer, or
        // without a team, asking for the state proves nothing about an earlier request.
        if (IsUnanswered(error) || IsTeamNotFound(error)) throw;
        refusal = error;
    }
    // An earlier one has arrived, though its answer got lost.
    co_await FetchStateAsync(std::move(token));
    // If the fresh state still lets him ask, no earlier request stands in the way and the refusal
    // was meant, so it is thrown after all. Otherwise the request found there is the result.
    if (team->CanRequestHelp()) throw *refusal;
    co_return team->Player()->HelpRequest();
}

Task<SkuBundle> TeamsFeature::HelpAsync(TeamHelpRequestPtr request, Tracking::FunnelPtr funnel,
                                        CancelToken token) {
    const TeamPtr team = request->Team();
    if (team != _team) throw engine::Error::invalidOperation("Help request doesn't belong to current team.");
    // EarnAsync has already put the bonus into the inventory. The bundle returned at the end only
    // tells the caller what it was and must not be added again.
    const Earned earned = co_await EarnAsync("help", team, request->Id(), funnel, std::move(token));
    // Comes before the analytics and the announcement, which read the new progress from the
    // request.
    request->FromDto(*earned.Help);
    // Counted here by hand, until the next member record brings the number from the service.
    if (team->_player) ++team->_player->_helpAmount;
    _analytics.SendHelpSent(*request);
    Announce<TeamHelpProvidedMessage>(team, request);
    Messenger().Send(Tillwick::PlayerDeedMessage(Tillwick::PlayerDeed::TeammateHelped, funnel));
    co_return request->HelpBonus();
}

Task<SkuBundle> TeamsFeature::CollectHelpRewardAsync(TeamHelpRequestPtr request, Tracking::FunnelPtr funnel,
                                                     CancelToken token) {
    const TeamPtr team = request->Team();
    const Earned earned = co_await EarnAsync("collect", team, request->Id(), funnel, std::move(token));
    request->FromDto(*earned.Help);
    _analytics.SendHelpRequestCollected(*request, funnel);
    // Gone from the team's list only; its owner keeps it, so the cooldown goes on counting.
    team->RemoveHelpRequest(*request);
    co_return request->Reward();
}

// Rewards ---------------------------------------------------------------------------------------------------------------

Task<TeamsFeature::Earned> TeamsFeature::EarnAsync(std::string what, TeamPtr team, std::string subject,
                                                   Tracking::FunnelPtr funnel, CancelToken token) {
    // The same kind and subject mean the same question. If an answer got lost and the player taps
    // again, the waiting entry is found and goes out with its old id, not as a second claim.
    const auto isSame = [&](const AwaitedTeamReward& each) { return each.w == what && each.s == subject; };
    if (std::ranges::none_of(_awaitedRewards, isSame)) {
        _awaitedRewards.push_back({engine::newId32(), what, team->Id(), subject});
        // Noted for saving before the service is asked, so the claim isn't forgotten should the
        // game end in between.
        SetDirty();
    }
    // A copy, because the list may change during the await below.
    const AwaitedTeamReward awaited = *std::ranges::find_if(_awaitedRewards, isSame);
    try {
        Earned earned = co_await Watched(team, AskForReward(awaited, std::move(token)));
        Pay(awaited, earned.Reward, funnel);
        co_return earned;
    } catch (const engine::Error& error) {
        // A refusal settles the question, so it is struck off with nothing paid. Without an answer
        // it stays, and FinishWhatWaits asks again.
        if (!IsUnanswered(error)) Pay(awaited, {}, funnel);
        throw;
    }
}

// Only asks and changes nothing here; paying is left to Pay. Both EarnAsync and FinishWhatWaits
// use it, so a repeated question is the same as the first.
Task<TeamsFeature::Earned> TeamsFeature::AskForReward(AwaitedTeamReward awaited, CancelToken token) {
    if (awaited.w == "gift") {
        const TeamGiftDto gift =
            co_await _service.ClaimTeammateRewardAsync(awaited.s, awaited.id, std::move(token));
        // Help stays empty for a gift; only "help" and "collect" fill it, which is why their
        // callers may dereference it.
        co_return Earned{{}, gift.bundle};
    }
    const bool isHelp = awaited.w == "help";
    const TeamHelpRequestDto help = co_await (
        isHelp ? _service.HelpAsync(awaited.t, awaited.s, awaited.id, std::move(token))
               : _service.CollectHelpRewardAsync(awaited.t, awaited.s, awaited.id, std::move(token)));
    // The helper is paid cr, the owner r.
    co_return Earned{help, isHelp ? help.cr : help.r};
}

// Striking off the entry decides who pays: if EarnAsync and FinishWhatWaits both get an answer to
// the same id, the first one erases it and pays, and the second finds nothing and returns.
void TeamsFeature::Pay(const AwaitedTeamReward& awaited, const SkuBundle& reward,
                       const Tracking::FunnelPtr& funnel) {
    // Another question may have been answered first.
    if (std::erase_if(_awaitedRewards, [&](const auto& each) { return each.id == awaited.id; }) == 0) return;
    // An empty reward only closes the question.
    if (!reward.IsEmpty()) {
        const bool isGift = awaited.w == "gift";
        Inventory().Add(reward, {isGift                ? "TeamGift"
                                 : awaited.w == "help" ? "help_bonus"
                                                       : "help_reward",
                                 isGift ? "TeamOffers" : AnalyticsTag(), funnel});
    }
    SetDirty();
}

// Chat ------------------------------------------------------------------------------------------------------------------

Task<void> TeamsFeature::SendMessageAsync(TeamPtr team, std::string text, CancelToken token) {
    // The answer is a list of messages and not just the one sent; UpdateMessages merges it by id.
    team->UpdateMessages(
        co_await Watched(team, _service.SendMessageAsync(std::move(text), std::move(token))));
    SetChanged();
}

Task<void> TeamsFeature::GetMessagesHistoryAsync(TeamPtr team, std::string lastMessageId, CancelToken token) {
    team->UpdateMessages(
        co_await Watched(team, _service.GetMessageHistoryAsync(std::move(lastMessageId), std::move(token))));
    SetChanged();
}

// Gifts -----------------------------------------------------------------------------------------------------------------

Task<void> TeamsFeature::CreateTeamGiftAsync(TeamPtr team, SkuBundle gift, std::string bundleName,
                                             std::int64_t expirationTime, TeamGiftPurchaseInfo purchaseInfo,
                                             std::string id, CancelToken token) {
    try {
        co_await Watched(team, _service.CreateGiftForTeammatesAsync(std::move(gift), std::move(bundleName),
                                                                    expirationTime, std::move(purchaseInfo),
                                                                    std::move(id), std::move(token)));
    } catch (const engine::Error& error) {
        // A lost team and a cancelled call keep their own kind, so callers can tell them apart.
        // Everything else is wrapped, with its cause inside.
        if (IsTeamNotFound(error) || error.isCancelled()) throw;
        throw TeamsException("Failed to create gift for temmates").withInner(error);
    }
}

void TeamsFeature::GiveToTeammates(SkuBundle gift, std::string name, std::int64_t expirationTime,
                                   TeamGiftPurchaseInfo purchaseInfo) {
    const std::int64_t tomorrow = engine::utcNow().addDays(1).toUnixSeconds();
    // The id is made once, here, and goes along with each attempt. The expiration is at least a
    // day away: a gift that would end in two hours gets twenty-four.
    _unsentGifts.push_back({engine::newId32(), std::move(gift), std::move(name),
                            std::max(expirationTime, tomorrow), std::move(purchaseInfo.PaymentPageType),
                            std::move(purchaseInfo.FunnelId), purchaseInfo.OptionId});
    SetDirty();
    FinishWhatWaits().forget();
}

Task<void> TeamsFeature::FinishWhatWaits() {
    // One run at a time, since OnUpdate, a purchase and a new team may all call this while a run
    // still awaits the service. What they bring is found by this run or by a later update.
    if (_isFinishing) co_return;
    _isFinishing = true;
    // Goes through a copy, because Pay erases from the list and new claims may be added during the
    // awaits.
    for (const AwaitedTeamReward& awaited : std::vector(_awaitedRewards)) {
        try {
            Pay(awaited, (co_await AskForReward(awaited, {})).Reward, {});
        } catch (const engine::Error& error) {
            // Without an answer the remaining claims are left for another time, but the gifts
            // below still get their turn.
            if (IsUnanswered(error)) break;
            // Refused: the claim is struck off unpaid, or it would be asked again at each update.
            Pay(awaited, {}, {});
        }
    }
    try {
        // The team is looked at in each round, since it may be lost while a gift is under way.
        // Without one the gifts simply wait.
        while (_team && !_unsentGifts.empty()) {
            const UnsentTeamGift gift = _unsentGifts.front();
            // Worked out anew for each attempt, as the gift may have waited for days since it was
            // bought.
            const std::int64_t tomorrow = engine::utcNow().addDays(1).toUnixSeconds();
            co_await _team->CreateGiftForTeammatesAsync(gift.b, gift.n, std::max(gift.et, tomorrow),
                                                        {gift.pt, gift.o, gift.f}, gift.id, {});
            // Erased by id and not from the front, because a save read meanwhile may have replaced
            // the list. An error skips this line, and the gift is tried again later.
            std::erase_if(_unsentGifts, [&](const UnsentTeamGift& each) { return each.id == gift.id; });
            SetDirty();
        }
    } catch (const engine::Error& error) {
        Logging::Log(Logger(), Logging::LogLevel::Warning, {}, "A gift for the team waits: {Error}",
                     error.message());
    }
    // Errors of the service are caught above so that the run gets here; with the flag left up, no
    // later call would do anything.
    _isFinishing = false;
}

Task<SkuBundle> TeamsFeature::ClaimTeamGiftAsync(TeamGiftPtr gift, Tracking::FunnelPtr funnel,
                                                 CancelToken token) {
    if (!_team) throw TeamsException("No current team.");
    if (!gift) throw engine::Error::argumentNull("gift");
    const TeamPtr team = _team;
    SkuBundle reward;
    try {
        // As with help, the reward is in the inventory by the time this returns.
        reward = (co_await EarnAsync("gift", team, gift->Id, funnel, std::move(token))).Reward;
    } catch (const engine::Error& error) {
        if (IsTeamNotFound(error) || error.isCancelled()) throw;
        throw TeamsException("Failed to claim team gift").withInner(error);
    }
    // Reached only after a successful claim; the local team pointer is used, as _team may have
    // changed since.
    team->SetGiftCollected(gift->Id);
    _analytics.SendTeamGiftClaimed(*gift);
    co_return reward;
}

}  // namespace Kestrova::Teams
