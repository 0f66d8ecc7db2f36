/*
 * Checks how popup actions queue up, chain and report their end, with popups that open through a
 * placement collection and close by taps. The fixture updates the collection while the scene runs.
 * NoticeAction appends each outcome to a step list owned by the fixture, which the tests compare
 * after a series of waits and taps.
 */
#include "ui/api/popup_action.h"
#include "ui/api/popup_id.h"

#include <gtest/gtest.h>

#include "engine/tween/glide.h"
#include "host/api/placement_collection.h"
#include "platform/services.h"
#include "ui/api/message_popup.h"
#include "ui/support.h"

using namespace Kestrova;
using Marrowtap::PopupID;
using Tracking::Funnel;
using Tracking::FunnelPtr;

namespace {

using Steps = std::vector<std::string>;

class PopupActions : public testing::Test, protected Testing::Screens {
protected:
    PopupActions() {
        services.AddSingleton<Tillwick::PlacementCollection>(placements);
        Begin();
        placements["Start"];
        placements.Invoke("Start");
        queueSteps = engine::glide::repeat(0, -1, [this] { placements.Update(); });
    }
    // The tween's callback captures this fixture, so it is stopped before the members it uses are
    // destroyed.
    ~PopupActions() override { queueSteps.kill(); }

    Tillwick::PlacementCollection placements;
    engine::Tween queueSteps;
    Steps steps;
};

// Writes down what it hears, and fails or goes on with another action when it is closed.
class NoticeAction final : public Marrowtap::PopupAction {
public:
    // The base is built first and gets a copy of name; only the last initializer moves it away.
    // The step list is held by reference and must outlive the action.
    NoticeAction(Steps& steps, std::string name, FunnelPtr funnel = {}, bool requiresInternet = false)
        : PopupAction(PopupID::message, MessagePopupInData{name, "Notice", "Ok"}, nullptr, std::move(funnel),
                      requiresInternet),
          steps(steps),
          name(std::move(name)) {}

    std::function<void(NoticeAction&)> onClosed;
    using PlacementAction::ScheduleNextAction;

protected:
    void OnPopupClosed(bool cancelled, const std::any&) override {
        steps.push_back(name + (cancelled ? " cancelled" : " closed"));
        // The step is written first, so it stays in the list even when the callback throws.
        if (onClosed) onClosed(*this);
    }
    engine::Task<void> ShowNoInternetAsync() override {
        steps.push_back(name + " needs a connection");
        return PopupAction::ShowNoInternetAsync();
    }

private:
    Steps& steps;
    std::string name;
};

TEST_F(PopupActions, RunOneAfterAnotherAndWhatOneSchedulesComesNext) {
    const auto first = std::make_shared<NoticeAction>(steps, "first");
    first->onClosed = [this](NoticeAction& action) {
        action.ScheduleNextAction(std::make_shared<NoticeAction>(steps, "follower"));
        throw engine::Error("broken");
    };
    placements.Invoke(first);
    // Invoked second but with 1000, this one comes out ahead of first. The follower still runs
    // although the callback that scheduled it throws.
    placements.Invoke(std::make_shared<NoticeAction>(steps, "important"), 1000);
    for (int i = 0; i < 3; ++i) {
        hand.wait(1);
        hand.tap("Message/Ok");
    }
    hand.wait(1);
    EXPECT_EQ(steps, (Steps{"important closed", "first closed", "follower closed"}));
    EXPECT_FALSE(placements.IsBusy());
    EXPECT_EQ(TakeComplaints().size(), 1u) << "the error";
}

TEST_F(PopupActions, MadeInPlaceHearOfTheEndOnlyWhileTheyLive) {
    const auto close = [this] {
        hand.wait(1);
        hand.tap("Message/Ok");
        hand.wait(1);
    };
    // The temporary action dies at the end of this statement, so closing its popup later adds no
    // step.
    NoticeAction(steps, "gone").InvokeAsync({}).forget();
    close();
    // Here the coroutine frame keeps the action alive until the popup closes. The list is a
    // parameter because a capture would vanish with the lambda object before the coroutine
    // resumes.
    [](Steps& steps)
        -> engine::Task<void> { co_await NoticeAction(steps, "awaited").InvokeAsync({}); }(steps).forget();
    close();
    EXPECT_EQ(steps, Steps{"awaited closed"});
}

TEST_F(PopupActions, SayWhoOpenedThePopup) {
    FunnelPtr tap = std::make_shared<Funnel>();
    tap->Trigger = "icon_clicked";
    tap->Source = "lobby";
    // Without a funnel the event names auto_opened and the action's class; with one it takes
    // Trigger and Source from it.
    for (const auto& [funnel, trigger, place] :
         {std::tuple(FunnelPtr(), "auto_opened", "NoticeAction"), std::tuple(tap, "icon_clicked", "lobby")}) {
        const auto action = std::make_shared<NoticeAction>(steps, "notice", funnel);
        placements.Invoke(action);
        hand.wait(1);
        EXPECT_EQ(action->EventData().Trigger, trigger);
        EXPECT_EQ(action->EventData().TriggerPlace, place);
        hand.tap("Message/Ok");
        hand.wait(1);
    }
}

TEST_F(PopupActions, GoOnWherePopupsCantBeShown) {
    platform::Services::current().reachability = [] { return platform::Reachability::None; };
    placements.Invoke(std::make_shared<NoticeAction>(steps, "sale", nullptr, true));
    placements.Invoke(std::make_shared<Marrowtap::PopupAction>(PopupID::none, nullptr, nullptr));
    // The first action ends with its connection message, the second, with PopupID::none, leaves no
    // step, and neither may hold up this one.
    placements.Invoke(std::make_shared<NoticeAction>(steps, "notice"));
    hand.wait(1);
    hand.tap("Message/Ok");
    hand.wait(1);
    EXPECT_EQ(steps, (Steps{"sale needs a connection", "notice closed"}));
    TakeComplaints();
}

}  // namespace
