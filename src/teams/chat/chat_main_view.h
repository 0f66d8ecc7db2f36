#pragma once

#include <optional>
#include <string>
#include <vector>

#include "teams/chat/chat_scroll_view.h"
#include "ui/api/reward_flights.h"

namespace Kestrova::Tillwick::Presentation {

// The middle of the chat: messages, requests for help, gifts and people who want to join, the newest below. It finds out what
// has changed since the last time, and leaves the list alone where nothing has.
class ChatMainTabView final : public engine::Component {
    ENGINE_TYPE(ChatMainTabView, engine::Component)

public:
    engine::Event<const std::string&> HelpClick, CollectClick;  // id of the request
    engine::Event<int> AcceptRequest, DeclineRequest;
    engine::Event<const std::string&> OnRefreshMessages;  // id of the oldest entry that came from the history
    engine::Event<Teams::TeamGiftPtr> TeamGiftCollectRequest;

    // Join requests are for admins.
    void UpdateHelpRequests(const Teams::Team& team,
                            const std::vector<Teams::TeamJoinRequestPtr>& joinRequests);
    void ClearHelpRequests();
    // Only where there would be nothing to see.
    void ShowLoading(bool state);

    // Only rows that are in view are found.
    TeamsHelpMessageView* TryGetMessageFromTeammates() const;
    TeamsHelpMessageView* TryGetHelpMessage(const std::string& helpRequestId) const;
    engine::Task<void> PlayCollectAnimation(std::string helpRequestId, SkuItem item,
                                            engine::CancelToken token);
    void UpdateTeamGiftView(const std::string& giftId);
    engine::Ref<SimpleSKUGridItem> CoinHelpItemOverride() const { return _coinsItemOverride; }

    // For the list and its rows.
    const TeamsChatMessageContainer* GetViewData(int position) const;
    void OnCollectTeamGiftClick(const std::string& giftId);
    void created() override;
    void update() override;

private:
    // What of the player's own request is seen on the screen.
    struct OwnRequest {
        engine::DateTime RefreshTime;
        bool CanCollect = false;
        IntProgress Progress;
        bool operator==(const OwnRequest&) const = default;
    };
    static bool NeedToDisplay(const Teams::TeamHelpRequest& request);
    std::optional<OwnRequest> FindOwnRequest() const;
    void Rebuild();
    void OnRefreshMessage();

    engine::Ref<TeamsChatScrollView> _scroller;
    engine::Ref<engine::Node> _tutorialView, _loading;
    engine::Ref<HelpRequestSkuItemView> _rewardAnimationSku;
    engine::Ref<SimpleSKUGridItem> _coinsItemOverride;

    std::vector<TeamsChatMessageContainer> _messages;  // as the list shows them
    // What it shall show when the finger has left it.
    std::optional<std::vector<TeamsChatMessageContainer>> _nextMessages;
    std::optional<OwnRequest> _currentPlayerData;
};

}  // namespace Kestrova::Tillwick::Presentation
