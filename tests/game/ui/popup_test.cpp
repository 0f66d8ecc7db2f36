/*
 * Drives popups through whole lives, from Show to the last callback, and checks the order in which
 * an opener hears of them. The callbacks made by Listen append words to the fixture's steps,
 * hand.wait lets time pass, and Take hands out the words so far before the next stage begins.
 * Tests that call Begin work through the popup manager, while those that build a TestPopup with
 * Make talk to the popup itself. Complaints gather beside the steps, and a test that provokes them
 * has to take them before the fixture is torn down.
 */
#include <gtest/gtest.h>

#include "app/types.h"
#include "engine/assets/assets.h"
#include "engine/base/type_builder.h"
#include "engine/draw/image.h"
#include "engine/scene/rect_transform.h"
#include "engine/ui/canvas.h"
#include "level/api/running_level.h"
#include "ui/api/canned_popups.h"
#include "ui/api/message_popup.h"
#include "ui/api/popup_id.h"
#include "ui/support.h"

using namespace Kestrova;
using namespace Kestrova::Testing;
using Marrowtap::APopup;
using Marrowtap::PopupCallbacks;
using Marrowtap::PopupID;
using Tillwick::GameMode;

namespace {

using Steps = std::vector<std::string>;

// Takes a number, gives a text. Fails with numbers below zero.
class TestPopup final : public Marrowtap::GenericPopup<int, std::string> {
    ENGINE_TYPE(TestPopup, Marrowtap::APopup)

public:
    static TestPopup& Make(AnimType animation, bool hasPanel = true) {
        engine::Node& node = engine::Node::create("TestPopup");
        // The popup starts on an inactive node, the state in which ComeAndGoInEachWay expects to
        // find it again once it has been hidden.
        node.setActive(false);
        auto& popup = node.add<TestPopup>();
        popup.animType = animation;
        // The waits in the tests rest on these times: 0.1 s after Hide the popup is halfway
        // through its 0.2 s of leaving, and 0.3 s later it is surely gone.
        popup.animDuration = 0.3f;
        popup.reverseAnimDuration = 0.2f;
        if (hasPanel) {
            popup.animContainer = &engine::Node::create("Panel", &node).add<engine::RectTransform>();
            // A place other than the origin tells a panel that has come back to its own place from
            // one that was merely put at zero.
            popup.animContainer->setAnchoredPosition({10, 20});
        }
        return popup;
    }
    // Needs a popup made with a panel, as animContainer is used without a check.
    engine::Vec2 PanelPlace() const { return animContainer->anchoredPosition(); }

protected:
    // The base class takes the data and the completion first, so the failure strikes while the
    // showing is already under way. Null data passes, and so does zero; -1 throws.
    void OnShowing(const int* data, engine::Completion<> completionAware) override {
        GenericPopup::OnShowing(data, std::move(completionAware));
        if (data && *data < 0) throw engine::Error("no such number");
    }
};
ENGINE_DESCRIBE(TestPopup) {}

class Popups : public testing::Test, protected Screens {
protected:
    Popups() : Screens(registerGameTypes) {}
    // Runs after the test's body, so a complaint that nobody has taken fails the test even if its
    // own expectations held. The list can still be read here, because the base Screens is
    // destroyed after this.
    ~Popups() override { EXPECT_EQ(complaints, Steps()); }
    // Writes down what the opener hears.
    PopupCallbacks Listen(const std::string& name = "") {
        // The lambdas hold this and a copy of the name, so they may outlive the call but not the
        // fixture. The name is a prefix that tells two openers apart: with "second " a cancelled
        // popup writes "second cancelled".
        PopupCallbacks callbacks;
        callbacks.Showing = [this, name](APopup&, const std::any&) { steps.push_back(name + "shown"); };
        callbacks.Closed = [this, name](bool cancelled, const std::any&) {
            steps.push_back(name + (cancelled ? "cancelled" : "closed"));
        };
        callbacks.CloseCompleted = [this, name](APopup*, bool, const std::any&, const std::any&) {
            steps.push_back(name + "gone");
        };
        return callbacks;
    }
    // The exchange empties the list as it returns it, so an expectation covers just what has
    // happened since the last Take.
    Steps Take() { return std::exchange(steps, {}); }

    Steps steps;
};

TEST_F(Popups, TellTheirOpenerOfEveryStep) {
    Begin();
    // The manager's own events go into the same list as the opener's callbacks, which checks their
    // order too: the opener hears "shown" before the manager tells "opened", and "closed" before
    // "left".
    popups->PopUpShowEvent.subscribe(popups->life(), [this](PopupID) { steps.push_back("opened"); });
    popups->PopUpClosed.subscribe(popups->life(), [this](PopupID) { steps.push_back("left"); });
    // The trigger "auto_opened" and the header set below come back in the analytics line; "Test"
    // doesn't appear there.
    Marrowtap::PopupEventData event{"message", true, "Test", "auto_opened", 0};
    event.Header = "Sorry";
    EXPECT_TRUE(popups->Show(PopupID::message, MessagePopupInData{"Text", "Sorry", "Fine"}, event, Listen()));
    hand.wait(0.5);
    EXPECT_EQ(Take(), (Steps{"shown", "opened"}));
    EXPECT_EQ(TextOf("Message/Label"), "Fine");
    EXPECT_EQ(analytics.events,
              Steps{"popup_opened [type=message, trigger=auto_opened, header=Sorry, popup_id=0]"});

    hand.tap("Ok");
    // Closing has two parts. These words are there right after the tap, when the popup no longer
    // counts as active, while "gone" needs the further wait.
    EXPECT_EQ(Take(), (Steps{"closed", "left"}));
    EXPECT_FALSE(popups->HasActivePopups());
    hand.wait(0.3);
    EXPECT_EQ(Take(), Steps{"gone"});
}

TEST_F(Popups, ThatCantBeShownSaySo) {
    Begin("broken_popups");
    // An id that is refused outright: the answer is false and the callbacks stay silent, so the
    // opener has to look at the returned value.
    EXPECT_FALSE(popups->Show(PopupID::store, {}, {}, Listen()));
    EXPECT_EQ(Take(), Steps()) << "nobody knows it";

    EXPECT_TRUE(popups->Show(PopupID::message, {}, {}, Listen("first ")));
    // A call during the loading is refused like an unknown id, without a word to its callbacks.
    // Once the popup is open, the second opener does hear "cancelled" and "gone", both at once.
    EXPECT_FALSE(popups->Show(PopupID::message, {}, {}, Listen("second "))) << "it is being loaded";
    hand.wait(0.5);
    EXPECT_EQ(Take(), Steps{"first shown"});
    popups->Show(PopupID::message, {}, {}, Listen("second "));
    EXPECT_EQ(Take(), (Steps{"second cancelled", "second gone"})) << "it is open";
    // Hide tells "first closed" at once, but "first gone" comes only after the wait. In between
    // the id still counts as taken, so the second opener is turned away once more.
    popups->ActivePopup()->Hide(false);
    popups->Show(PopupID::message, {}, {}, Listen("second "));
    EXPECT_EQ(Take(), (Steps{"first closed", "second cancelled", "second gone"})) << "it is leaving";
    hand.wait(0.3);
    EXPECT_EQ(Take(), Steps{"first gone"});

    // Show can't tell the opener of a wrong type by "shown", so he hears "cancelled" and "gone"
    // instead and isn't left waiting for an end.
    popups->Show(PopupID::message, std::string("not its data"), {}, Listen());
    hand.wait(0.1);
    EXPECT_EQ(Take(), (Steps{"cancelled", "gone"}));
    EXPECT_FALSE(popups->HasActivePopups());

    // A template that is missing, and one without a popup; each time anew.
    for (const PopupID broken : {PopupID::rate_us, PopupID::rate_us, PopupID::support, PopupID::support}) {
        // Show answers true although nothing can appear, since the failure comes out later, in the
        // loading. Trying an id twice in a row checks that the first failure leaves nothing behind
        // that changes the second.
        EXPECT_TRUE(popups->Show(broken, {}, {}, Listen()));
        hand.wait(0.1);
        EXPECT_EQ(Take(), (Steps{"cancelled", "gone"})) << engine::enumName(broken);
    }
    // Taken here because the destructor would otherwise fail the test for complaints it has
    // provoked on purpose.
    EXPECT_GE(TakeComplaints().size(), 8u);
}

TEST_F(Popups, ThatFailWhileTheyOpenGoAway) {
    // TestPopup belongs to this file alone, so it has to be made known by hand before the popups
    // that use it are loaded.
    session.get<engine::TypeRegistry>().add<TestPopup>();
    Begin("broken_popups");
    // After the throw the popup stays loaded but inactive, so the second round meets one that has
    // failed before. It has to end in the same way, with one complaint and without "shown".
    for (int time = 0; time < 2; ++time) {
        popups->Show(PopupID::gift_popup, -1, {}, Listen());
        hand.wait(0.1);
        EXPECT_EQ(Take(), (Steps{"cancelled", "gone"}));
        EXPECT_FALSE(popups->HasActivePopups());
        EXPECT_FALSE(popups->GetPopupByIdIfLoaded(PopupID::gift_popup)->node().isActive());
        EXPECT_EQ(TakeComplaints().size(), 1u);
    }
    // The same popup with a valid number: two failures must not keep it from opening and closing
    // as usual.
    popups->Show(PopupID::gift_popup, 1, {}, Listen());
    hand.wait(0.1);
    popups->ForceCloseAllPopups();
    hand.wait(0.3);
    EXPECT_EQ(Take(), (Steps{"shown", "closed", "gone"}));
}

TEST_F(Popups, MayStandInsideTheirTemplate) {
    Begin("broken_popups");
    popups->Show(PopupID::share, {}, {}, Listen());
    hand.wait(0.1);
    EXPECT_EQ(Take(), Steps{"shown"});
    // The popup sits below the root of its template, and that inner node has to be active for it
    // to be seen.
    EXPECT_TRUE(Hand::find("Holder/Inside").isActive());
    popups->ForceCloseAllPopups();
    hand.wait(0.3);
    EXPECT_EQ(Take(), (Steps{"closed", "gone"}));
}

TEST_F(Popups, HiddenWhileTheyAreLoadedDontAppear) {
    Begin();
    popups->Show(PopupID::message, {}, {}, Listen());
    // Comes before the popup has been loaded. The opener hears "closed" and not "cancelled",
    // because Hide was given false, and "shown" must never come.
    popups->HidePopupByID(PopupID::message, false);
    hand.wait(0.5);
    EXPECT_EQ(Take(), (Steps{"closed", "gone"}));
    EXPECT_FALSE(popups->HasActivePopups());
}

TEST_F(Popups, AppearAlsoWhenTheyAreJustBeingMadeReady) {
    Begin();
    popups->PrepareForGameMode(GameMode::Vistas);
    // Makes sure that the preparation is still running. If the popup were loaded already, the test
    // would no longer check a Show that meets a load in progress.
    ASSERT_FALSE(popups->GetPopupByIdIfLoaded(PopupID::message));
    EXPECT_TRUE(popups->Show(PopupID::message, {}, {}, Listen()));
    hand.wait(0.5);
    popups->ForceCloseAllPopups();
    hand.wait(0.5);
    EXPECT_EQ(Take(), (Steps{"shown", "closed", "gone"}));
}

TEST_F(Popups, StayLoadedInTheirModes) {
    Begin();
    const auto isLoaded = [this](PopupID id) { return popups->GetPopupByIdIfLoaded(id) != nullptr; };
    popups->PrepareForGameMode(GameMode::Vistas);
    hand.wait(0.1);
    EXPECT_TRUE(isLoaded(PopupID::message));
    EXPECT_FALSE(isLoaded(PopupID::credits_popup));
    // Made ready ahead of need, but not to be seen until somebody shows it.
    EXPECT_FALSE(popups->GetPopupByIdIfLoaded(PopupID::message)->node().isActive());

    popups->Show(PopupID::message);
    popups->Show(PopupID::credits_popup);
    hand.wait(0.5);
    EXPECT_EQ(popups->ActivePopupsCount(), 2);
    // The mode changes while both popups are open, and the change doesn't take hold. After they
    // close, message is still kept for Vistas, while credits_popup, which that mode doesn't keep,
    // is dropped. Only the same call with nothing open lets message go.
    popups->PrepareForGameMode(GameMode::SeasonRoom);
    EXPECT_TRUE(isLoaded(PopupID::message)) << "open popups stay";
    popups->ForceCloseAllPopups();
    hand.wait(0.5);
    EXPECT_TRUE(isLoaded(PopupID::message)) << "the mode is still that of the farm";
    EXPECT_FALSE(isLoaded(PopupID::credits_popup));
    popups->PrepareForGameMode(GameMode::SeasonRoom);
    EXPECT_FALSE(isLoaded(PopupID::message));
}

TEST_F(Popups, MayBeOpenedAgainAsSoonAsTheyAreGone) {
    Begin();
    PopupCallbacks callbacks;
    // Opens the popup again from inside the callback that tells of its end. The manager must have
    // let go of the id by then, or this Show would be turned away like the second opener in
    // ThatCantBeShownSaySo.
    callbacks.CloseCompleted = [this](APopup*, bool, const std::any&, const std::any&) {
        popups->Show(PopupID::credits_popup, {}, {}, Listen());
    };
    popups->Show(PopupID::credits_popup, {}, {}, callbacks);
    hand.wait(0.5);
    hand.tap("Credits/Ok");
    hand.wait(0.5);
    EXPECT_TRUE(popups->HasActivePopup(PopupID::credits_popup));
    hand.tap("Credits/Ok");
    hand.wait(0.5);
    // These words come from the second opening alone, as the first one has callbacks that write
    // nothing. The Ok of the credits counts as cancelling, unlike that of the message popup.
    EXPECT_EQ(Take(), (Steps{"shown", "cancelled", "gone"}));
}

TEST_F(Popups, ComeAndGoInEachWay) {
    using AnimType = APopup::AnimType;
    // Walks through the members of the enum, so a new way of moving is tested without a change
    // here. Those whose names start with "Move" are expected to shift the panel.
    for (const auto& member : enumInfo(AnimType()).members()) {
        const auto type = static_cast<AnimType>(member.value);
        const bool moves = member.name.starts_with("Move");
        for (const bool hasPanel : {true, false}) {
            SCOPED_TRACE(member.name + (hasPanel ? "" : " without a panel"));
            TestPopup& popup = TestPopup::Make(type, hasPanel);
            // A text where a number is needed is refused, and the popup can still be shown
            // properly afterwards.
            EXPECT_FALSE(popup.Show(std::string("no number")));
            PopupCallbacks callbacks = Listen();
            callbacks.Completion = [this] { steps.push_back("done"); };
            EXPECT_TRUE(popup.Show(5, callbacks));
            EXPECT_EQ(*popup.Data(), 5);
            // Right after Show a moving panel is still far out: its own place {10, 20} is only
            // about 22 from the origin, so a length above 1000 can't be the place of rest.
            if (hasPanel && moves) EXPECT_GT(popup.PanelPlace().length(), 1000);
            hand.wait(0.5);
            if (hasPanel) EXPECT_EQ(popup.PanelPlace(), (engine::Vec2{10, 20}));

            // The answer's type is checked as well. A refused Hide leaves the popup open, so the
            // next one can still close it with a text.
            EXPECT_FALSE(popup.Hide(false, 7)) << "it gives texts";
            EXPECT_TRUE(popup.Hide(false, std::string("out")));
            hand.wait(0.1);
            EXPECT_TRUE(popup.node().isActive());
            EXPECT_TRUE(popup.IsInProcessOfHiding());
            // Hiding a popup that is already leaving changes nothing: the steps hold one "closed"
            // and no "cancelled", although this call asks to cancel.
            popup.Hide(true);
            hand.wait(0.3);
            EXPECT_FALSE(popup.node().isActive());
            EXPECT_FALSE(popup.IsInProcessOfHiding());
            // Completion comes last, after CloseCompleted has written "gone".
            EXPECT_EQ(Take(), (Steps{"shown", "closed", "gone", "done"}));
        }
    }
    // The number of complaints doesn't matter here; the list just has to be empty when the
    // destructor looks at it.
    TakeComplaints();
}

TEST_F(Popups, AnswerAsTasks) {
    TestPopup& popup = TestPopup::Make(APopup::AnimType::Fade);
    auto answer = popup.ShowAsync(1);
    popup.Hide(false, std::string("yes"));
    // The answer is there as soon as Hide returns, before the popup has finished leaving. The wait
    // after it lets the popup go before it is shown again.
    EXPECT_EQ(answer.result(), "yes");
    hand.wait(0.5);
    answer = popup.ShowAsync(2);
    popup.Hide(true);
    EXPECT_TRUE(answer.isCancelled());
}

TEST_F(Popups, LeaveWithTheBackKey) {
    Begin();
    EXPECT_FALSE(popups->CloseActivePopup());
    popups->Show(PopupID::message);
    hand.wait(0.5);
    EXPECT_TRUE(popups->CloseActivePopup());
    hand.wait(0.1);
    EXPECT_FALSE(popups->HasActivePopups());
    popups->Show(PopupID::loading);
    hand.wait(0.1);
    // True means that the key has been dealt with, not that something was closed: the loading
    // popup takes it and stays.
    EXPECT_TRUE(popups->CloseActivePopup());
    EXPECT_TRUE(popups->HasActivePopups()) << "what covers loading stays";
}

TEST_F(Popups, WithTwoButtonsRunTheChosenAnswer) {
    Begin();
    const Tillwick::Presentation::TwoButtonsInData question{"Leave?",
                                                            "The farm needs you.",
                                                            "Stay",
                                                            "Leave",
                                                            [this] { steps.push_back("left"); },
                                                            [this] { steps.push_back("stayed"); }};
    // "Right" runs the first of the two functions and "Left" the second. The answer is written
    // after "shown" and before "closed", so it runs while the popup is still open.
    for (const auto& [button, answer] : {std::pair("Right", "left"), std::pair("Left", "stayed")}) {
        popups->Show(PopupID::two_buttons_popup, question, {}, Listen());
        hand.wait(0.5);
        hand.savePicture("popup_two_buttons");
        hand.tap(button);
        hand.wait(0.3);
        EXPECT_EQ(Take(), (Steps{"shown", answer, "closed", "gone"}));
    }
}

TEST_F(Popups, AskBeforeALevelIsLeft) {
    // A level that does nothing but write down the flag with which it is told to quit.
    struct Level final : engine::Component, TillwickShared::Game::IRunningLevel {
        void QuitLevel(bool seasonalTransition) override { quits.push_back(seasonalTransition); }
        void LeaveLevel() override {}
        bool IsOutOfMoves() const override { return false; }
        std::vector<bool> quits;
    };
    Begin();
    // The node owns the level; the reference serves the registration and the check at the end.
    auto& level = static_cast<Level&>(engine::Node::create("Level").add(std::make_unique<Level>()));
    Tillwick::AM::Register<TillwickShared::Game::IRunningLevel>(level);
    Tillwick::Presentation::AreYouSureInData data;
    data.MoveToSeasonal = true;
    for (const char* button : {"Keep", "Quit"}) {
        popups->Show(PopupID::are_you_sure_popup, data);
        hand.wait(0.5);
        hand.tap(button);
        hand.wait(0.3);
    }
    // One entry for two rounds: "Keep" leaves the level alone, and "Quit" hands on the true from
    // MoveToSeasonal.
    EXPECT_EQ(level.quits, std::vector{true});
}

TEST_F(Popups, CountCoinsBeforeTheyClose) {
    Begin();
    popups->ShowMessagePopup("Well done", "Here is something for your farm.", "Thanks", 250);
    hand.wait(0.5);
    hand.tap("Ok");
    hand.wait(0.6);
    hand.savePicture("popup_message_coins");
    // The tap on Ok doesn't close the popup at once. After 0.6 s the balance has climbed past 50
    // and the popup is still open; it leaves within the following second.
    EXPECT_GT(std::stoi(TextOf("Balance/Amount")), 50);
    EXPECT_TRUE(popups->HasActivePopups());
    hand.wait(1);
    EXPECT_FALSE(popups->HasActivePopups());
}

// For people to look at.
TEST_F(Popups, Looks) {
    Begin();
    engine::Node& farm = engine::Node::create("Farm");
    farm.add<engine::Canvas>().setMode(engine::CanvasMode::Overlay);
    engine::Node& picture = engine::Node::create("Picture", &farm);
    picture.add<engine::RectTransform>().setSizeDelta({1620, 2700});
    picture.add<engine::Image>().setSprite(
        engine::Assets::current().find<engine::Sprite>("backgrounds/meadow"));
    popups->ShowAdsNotReadyPopup();
    hand.wait(0.5);
    hand.savePicture("popup_message");
    popups->ForceCloseAllPopups();
    for (const PopupID id :
         {PopupID::are_you_sure_popup, PopupID::no_connection_popup, PopupID::farm_transition,
          PopupID::credits_popup, PopupID::loading, PopupID::product_purchase_failed, PopupID::exit_game}) {
        // Gives the popup of the round before time to leave, so that it isn't in the next picture.
        hand.wait(0.5);
        popups->Show(id);
        hand.wait(0.45);
        hand.savePicture("popup_" + engine::enumName(id));
        if (id == PopupID::credits_popup) {
            // Four drags, each 700 upwards, bring the credits to their end, and the wait after
            // them lets the list come to rest for the picture.
            for (int i = 0; i < 4; ++i) {
                hand.press({0, -200});
                hand.moveTo({0, 500}, 0.2);
                hand.release();
            }
            hand.wait(1);
            hand.savePicture("popup_credits_end");
        }
        popups->ForceCloseAllPopups();
    }
}

}  // namespace
