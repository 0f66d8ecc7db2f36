#pragma once

#include <functional>
#include <string>

#include "teams/api/teams_feature.h"
#include "teams/chat/chat_bars.h"
#include "teams/chat/chat_main_view.h"
#include "teams/chat/chat_tutorial.h"
#include "teams/tabs/teams_tab_controller.h"

namespace Kestrova::Tillwick::Presentation {

// The chat of the player's team. It asks the service for news every ten seconds while nothing else goes on, and does what the
// rows and the bars ask for.
class TeamsChatTabController final
    : public TeamsTabControllerOf<ChatHeaderTabView, ChatMainTabView, ChatBottomTabView> {
    ENGINE_TYPE(TeamsChatTabController, TeamsTabController)

public:
    void Initialize() override;
    void ShowTab(bool show) override;
    void created() override;
    void enabled() override;
    void update() override;

private:
    using Work = std::function<engine::Task<void>()>;
    struct Action {
        const char* Failure;  // for the log, with a hole for the error
        bool LocksScreen = true;
        bool IsPlayers = true;  // the player hears of a failure
    };
    // Runs the work as the one thing that goes on. An answer that comes after the tab has gone changes nothing here.
    engine::Task<void> Run(Action action, Work work);
    bool IsAnyRequestInProgress() const { return _running > 0; }

    void UpdateState(bool initial);
    void UpdateRequestHelpButton();
    void RequestUpdate();
    void GetPreviousMessages(const std::string& lastMessageId);
    void OnSendMessage();
    void OnRequestHelp();
    void OnHelp(const std::string& helpRequestId);
    void OnCollect(const std::string& helpRequestId);
    void OnAnswerJoinRequest(int requestId, bool isAccepted);
    void OnClaimGift(const Teams::TeamGiftPtr& gift);
    engine::Task<void> ShowHelpReward(SkuBundle reward, std::string helpRequestId);
    Teams::TeamHelpRequestPtr TryGetHelpRequest(const std::string& id) const;
    // Otherwise the player is told that something is wrong.
    Teams::TeamPtr TeamOrError();

    engine::Ref<TeamsChatTutorial> _tutorial;
    engine::Ref<engine::Node> _locker;
    Teams::TeamsFeature* _feature = nullptr;
    engine::Subscription _featureChanged;
    engine::Task<void> _asking = engine::doneTask();  // the team for help
    int _running = 0, _locks = 0;
    bool _isShown = false;
    double _sinceUpdate = 0;
    std::string _inputText;
};

}  // namespace Kestrova::Tillwick::Presentation
