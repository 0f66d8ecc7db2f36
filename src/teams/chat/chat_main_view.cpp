/*
 * Merges a team's messages, help requests, gifts and requests to join into one list, oldest first,
 * and keeps the scroller's rows in step with it. UpdateHelpRequests() builds the list. If the rows
 * stay the same, only their contents are replaced; otherwise the list waits in _nextMessages until
 * update() finds that nobody is dragging and calls Rebuild(). Rows know their entry by its index
 * in _messages, so list and rows have to change together. The remaining methods find rows or
 * entries by id, to animate or mark them or to pass clicks on.
 */
#include "teams/chat/chat_main_view.h"

#include <algorithm>

#include "engine/base/async.h"
#include "engine/base/type_builder.h"

namespace Kestrova::Tillwick::Presentation {

using engine::TimeSpan;

ENGINE_DESCRIBE(ChatMainTabView) {
    FIELD(_scroller);
    FIELD(_tutorialView);
    FIELD(_loading);
    FIELD(_rewardAnimationSku);
    OPTIONAL(_coinsItemOverride);
}

// Zero means newest and puts the entry at the end of the list. A finished request of the player,
// say 5 of 5, stays there until he has collected it.
TimeSpan TeamsChatMessageContainer::GetTimeSinceUpdate() const {
    if (Message) return Message->TimeSinceUpdate();
    if (HelpRequest) {
        const IntProgress progress = HelpRequest->Progress();
        const bool waitsForPlayer = HelpRequest->CanCollectReward() && progress.Value >= progress.MaxValue;
        return waitsForPlayer ? TimeSpan() : HelpRequest->TimeSinceUpdate();
    }
    if (Gift) return engine::utcNow() - Gift->LastUpdateTime;
    return TimeSpan();
}

void ChatMainTabView::created() {
    _scroller->OnRefreshMessageEvent.subscribe(life(), [this] { OnRefreshMessage(); });
}

void ChatMainTabView::update() {
    // Laying rows anew would pull the content from under the player's finger, so the list waits
    // until he lets go.
    if (_nextMessages && !_scroller->IsDragged()) Rebuild();
}

const TeamsChatMessageContainer* ChatMainTabView::GetViewData(int position) const {
    // The pointer leads into _messages and is good only until that list is replaced. Positions
    // outside it, such as -1, give null.
    return position >= 0 && position < static_cast<int>(_messages.size())
               ? &_messages[static_cast<std::size_t>(position)]
               : nullptr;
}

// At 5 of 5, a teammate's request disappears, while the player's own stays as long as its reward
// can be collected. A request without an owner is treated like a teammate's.
bool ChatMainTabView::NeedToDisplay(const Teams::TeamHelpRequest& request) {
    const IntProgress progress = request.Progress();
    const bool isOpen = progress.Value < progress.MaxValue;
    const bool isOwn = request.Owner() && request.Owner()->IsPlayer();
    return isOwn ? isOpen || request.CanCollectReward() : isOpen && request.CanHelp();
}

// Takes a snapshot of the values instead of the request itself, so that a later change can be told
// by comparing.
std::optional<ChatMainTabView::OwnRequest> ChatMainTabView::FindOwnRequest() const {
    for (const TeamsChatMessageContainer& entry : _messages) {
        const auto& request = entry.HelpRequest;
        if (request && request->Owner() && request->Owner()->IsPlayer())
            return OwnRequest{request->RefreshTime(), request->CanCollectReward(), request->Progress()};
    }
    return std::nullopt;
}

void ChatMainTabView::UpdateHelpRequests(const Teams::Team& team,
                                         const std::vector<Teams::TeamJoinRequestPtr>& joinRequests) {
    using Type = TeamsChatMessageType;
    std::vector<TeamsChatMessageContainer> entries;
    for (const auto& request : joinRequests)
        entries.push_back(
            {.Id = std::to_string(request->Id()), .MessageType = Type::MessageJoin, .JoinRequest = request});
    for (const auto& request : team.HelpRequests()) {
        if (NeedToDisplay(*request))
            entries.push_back(
                {.Id = request->Id(), .MessageType = Type::MessageHelpRequest, .HelpRequest = request});
    }
    for (const auto& gift : team.Gifts())
        entries.push_back({.Id = gift->Id, .MessageType = Type::MessageTeamGift, .Gift = gift});
    for (const auto& message : team.Messages()) {
        const Type type = message->Type() != Teams::TeamMessageType::Message ? Type::MessageSystem
                          : message->IsPlayerMessage()                       ? Type::MessageOut
                                                                             : Type::MessageIn;
        entries.push_back({.Id = message->Id(), .MessageType = type, .Message = message});
    }
    // One look at the clock for each, or the order would change while it is made.
    std::vector<std::pair<std::int64_t, std::size_t>> order;
    // Ages are negated to sort the oldest first: 90 seconds become -90000, 5 seconds -5000, and a
    // request to join 0, which comes last.
    for (std::size_t i = 0; i < entries.size(); ++i)
        order.emplace_back(-static_cast<std::int64_t>(entries[i].GetTimeSinceUpdate().totalMilliseconds()),
                           i);
    // Entries of equal age keep the order in which they were gathered, so the list doesn't flicker
    // between two updates.
    std::ranges::stable_sort(order, {}, &std::pair<std::int64_t, std::size_t>::first);

    std::vector<TeamsChatMessageContainer> next;
    for (const auto& [age, index] : order) next.push_back(std::move(entries[index]));

    _scroller->InitializeData(*this);
    // A message and a request may have the same id.
    const bool isSame = std::ranges::equal(next, _messages, [](const auto& a, const auto& b) {
        // The order counts as well, since rows are tied to positions.
        return a.MessageType == b.MessageType && a.Id == b.Id;
    });
    if (!isSame) {
        // Replaces a list that is still waiting. Until the rebuild, _messages keeps matching the
        // rows on the screen.
        _nextMessages = std::move(next);
        return update();
    }
    // A list that waited for the end of a drag is out of date now; left here, it would replace the
    // newer one.
    _nextMessages.reset();
    _messages = std::move(next);
    _scroller->UpdateVisibleMessages();
    const std::optional<OwnRequest> own = FindOwnRequest();
    // Stores the new snapshot while comparing it with the last. The active rows are refreshed only
    // if it differs, as when progress goes from 2 to 3.
    if (own != std::exchange(_currentPlayerData, own)) _scroller->RefreshActiveMessages();
}

// Whoever reads older messages stays where he is; whoever is at the end sees the new ones come.
void ChatMainTabView::Rebuild() {
    _tutorialView->setActive(false);
    _loading->setActive(false);
    // Top row, its id and the place at the bottom are read first, while rows and _messages still
    // belong together.
    TeamsChatScrollView::Anchor top = _scroller->TopRow();
    const TeamsChatMessageContainer* topEntry = GetViewData(top.messageId);
    const std::string topId = topEntry ? topEntry->Id : "";
    const bool wasOnBottom = _scroller->IsUserOnBottomOfContent();
    _scroller->Clear();
    // Needs a waiting list, which update() has checked. Emptying it keeps the next frame from
    // rebuilding again.
    _messages = *std::exchange(_nextMessages, std::nullopt);
    _currentPlayerData = FindOwnRequest();
    // The index is looked up by id, because it shifts: if two older messages come in, the row at 4
    // is found at 6. It stays -1 if the entry has gone.
    top.messageId = -1;
    for (std::size_t i = 0; i < _messages.size(); ++i) {
        if (_messages[i].Id == topId) top.messageId = static_cast<int>(i);
        _scroller->AddMessage(_messages[i].MessageType, static_cast<int>(i));
    }
    _scroller->PlaceAtTop(top);
    _scroller->UpdateVisibleMessages();
    if (wasOnBottom) _scroller->ScrollToBottom();
}

void ChatMainTabView::ClearHelpRequests() {
    // Without this, a waiting list would bring the rows back in the next update().
    _nextMessages.reset();
    _messages.clear();
    _currentPlayerData.reset();
    _scroller->Clear();
}

void ChatMainTabView::ShowLoading(bool state) {
    // Rows that are already there are not covered while the team is asked for again.
    _loading->setActive(state && _messages.empty());
}

// In view --------------------------------------------------------------------------------------------------------------

TeamsHelpMessageView* ChatMainTabView::TryGetMessageFromTeammates() const {
    // Begins at the bottom, so the newest fitting row wins. Null if the scroller has no such view.
    for (TeamsHelpMessageView* row : _scroller->ViewsFromBottom<TeamsHelpMessageView>()) {
        if (row->Request()->Owner() && !row->Request()->Owner()->IsPlayer()) return row;
    }
    return nullptr;
}

TeamsHelpMessageView* ChatMainTabView::TryGetHelpMessage(const std::string& helpRequestId) const {
    for (TeamsHelpMessageView* row : _scroller->ViewsFromBottom<TeamsHelpMessageView>()) {
        if (row->Request()->Id() == helpRequestId) return row;
    }
    return nullptr;
}

engine::Task<void> ChatMainTabView::PlayCollectAnimation(std::string helpRequestId, SkuItem item,
                                                         engine::CancelToken token) {
    TeamsHelpMessageView* row = TryGetHelpMessage(helpRequestId);
    // Without a row there is nothing to fly from, and the caller gets a finished task instead of
    // an error.
    if (!row || !row->RewardItem()) return engine::doneTask();
    row->RewardItem()->SetReward(item);
    row->PlayCollectHelpRequestRewardEffects();
    return _rewardAnimationSku->PlayCollect(item, *row->RewardItem(), std::move(token));
}

void ChatMainTabView::UpdateTeamGiftView(const std::string& giftId) {
    for (TeamsGiftMessageView* row : _scroller->ViewsFromBottom<TeamsGiftMessageView>()) {
        if (row->ID() == giftId) return row->SetCollected();
    }
}

// The row gives only an id, so the gift is looked up in the list. If it has gone in the meantime,
// nothing is raised.
void ChatMainTabView::OnCollectTeamGiftClick(const std::string& giftId) {
    for (const TeamsChatMessageContainer& entry : _messages) {
        if (entry.Gift && entry.Gift->Id == giftId) return TeamGiftCollectRequest.raise(entry.Gift);
    }
}

void ChatMainTabView::OnRefreshMessage() {
    std::string oldest;
    // The list runs from old to new, so the first entry that isn't a request is the oldest. If
    // there is none, the event is raised with an empty id.
    for (const TeamsChatMessageContainer& entry : _messages) {
        if (entry.JoinRequest || entry.HelpRequest) continue;
        oldest = entry.Id;
        break;
    }
    OnRefreshMessages.raise(oldest);
}

}  // namespace Kestrova::Tillwick::Presentation
