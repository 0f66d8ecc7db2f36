/*
 * Runs a ConsentManager against a scripted platform, and checks separately how strings of purpose
 * bits turn into an ad serving mode. Tests set the platform's fields first, then call Run, which
 * starts the flow, takes the task that others would wait on and pumps the session until both have
 * ended. The text it returns gives the outcome, while the flow, the log and the form counter show
 * how it came about. The platform reads its fields when it answers, so they must be set before
 * Run.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "analytics/consent/consent_manager.h"
#include "engine/base/async.h"
#include "platform/consent.h"
#include "support/log_recorder.h"

namespace Kestrova::Consent {
namespace {

using engine::Error;
using engine::ErrorKind;
using engine::Task;
using platform::IConsentPlatform;
using testing::Contains;
using testing::HasSubstr;
using Status = IConsentPlatform::Status;

struct TestPlatform final : IConsentPlatform {
    Task<Info> requestInfo(bool) override {
        // With never set, the caller gets the task of a source that nothing here completes, so the
        // wait has to be ended from outside.
        return never ? neverEnds.task() : AnswerAfter(engine::nextFrame());
    }
    // The frame task is taken by value: a coroutine keeps its parameters in its own state, while a
    // reference could dangle once it is suspended.
    Task<Info> AnswerAfter(Task<void> frame) {
        co_await frame;
        // Thrown after the wait, so the failure arrives through the task and not from the call
        // itself. Code 0 means no failure.
        if (requestError) throw Error(ErrorKind::General, "no answer", {}, requestError);
        co_return info;
    }
    Info cachedInfo() const override {
        if (cacheFails) throw Error("nothing kept");
        return info;
    }
    Task<void> showFormIfRequired() override {
        // Counted before the wait and the possible error, so a form that breaks counts as shown
        // too.
        ++formsShown;
        co_await engine::nextFrame();
        if (formError) throw Error(ErrorKind::General, "form broke", {}, formError);
        // Reached only when the form didn't fail. Both the status and the stored purposes must
        // change, since the serving mode is worked out from the two together.
        info.status = afterForm;
        stored["IABTCF_PurposeConsents"] = "1111111111";
    }
    std::string storedText(const std::string& key) const override {
        const auto found = stored.find(key);
        return found == stored.end() ? std::string() : found->second;
    }

    Info info{Status::Required, PrivacyOptions::Required, true, true};
    Status afterForm = Status::Obtained;
    int requestError = 0, formError = 0, formsShown = 0;
    bool cacheFails = false, never = false;
    engine::CompletionSource<Info> neverEnds;
    std::map<std::string, std::string> stored;
};

struct ConsentTest : testing::Test {
    // The outcome that others wait for: "true", "false", or its error.
    std::string Run(engine::CancelToken token = {}) {
        // Kept in a member so that tests can look at the flow's own result or error after Run
        // returns.
        flow = consent.RequestConsentAsync(TrackingAuthorizationModes::None, token);
        const Task<bool> outcome = consent.ConsentTask();
        // Waiting for both tasks proves that a flow which ends also releases those who wait for
        // the consent.
        EXPECT_TRUE(session.runUntil([&] { return flow.isDone() && outcome.isDone(); }));
        if (outcome.isOk()) return outcome.result() ? "true" : "false";
        return outcome.isCancelled() ? "cancelled" : outcome.error().message();
    }

    engine::Session session;
    TestPlatform platform;
    Testing::LogRecorder log;
    // Declared after the log and platform it is given, so it is destroyed before them.
    ConsentManager consent{log, platform, false};
    Task<TcStatus> flow;
};

TEST_F(ConsentTest, AsksOnlyWhereItMust) {
    platform.info = {Status::NotRequired, IConsentPlatform::PrivacyOptions::NotRequired, false, true};
    EXPECT_EQ(Run(), "true");
    EXPECT_EQ(platform.formsShown, 0);
    EXPECT_EQ(consent.TcStatus().AdServingMode(), AdServingModes::PersonalizedAds);
    // The flow has already used up the one info request, so another ends in an Error.
    EXPECT_THROW(consent.RequestConsentInfoUpdateAsync({}).result(), Error) << "once in a run";
}

TEST_F(ConsentTest, TheFormDecides) {
    EXPECT_EQ(Run(), "true");
    EXPECT_EQ(platform.formsShown, 1);
    EXPECT_EQ(flow.result().ConsentStatus, ConsentStatus::Obtained);
    EXPECT_EQ(consent.TcStatus().AdServingMode(), AdServingModes::PersonalizedAds);
    ASSERT_TRUE(consent.ShowConsentFormIfRequiredAsync({}).isOk());
    EXPECT_EQ(platform.formsShown, 1) << "settled: nobody asks again";
}

TEST_F(ConsentTest, WithoutAnAnswerNobodyWaitsForEver) {
    // The form closes without settling anything. The waiters must then hear "false" instead of
    // waiting on.
    platform.afterForm = Status::Required;
    EXPECT_EQ(Run(), "false");
}

TEST_F(ConsentTest, WithoutAFormThereIsNoConsent) {
    platform.info.isFormAvailable = false;
    EXPECT_EQ(Run(), "false");
    // A missing form means no consent, but it is not a failure of the flow.
    EXPECT_TRUE(flow.isOk());
    EXPECT_EQ(platform.formsShown, 0);
}

TEST_F(ConsentTest, OfflineWhatThePlatformRemembersCounts) {
    platform.requestError = 2;
    platform.info.status = Status::Obtained;
    EXPECT_EQ(Run(), "true");
    // The platform threw a General error with code 2; the log shows it as InternetError. The
    // failure line has one mark here, but two in the next test, where the cache fails as well.
    EXPECT_THAT(log.lines, Contains("!ConsentManager: no answer (InternetError|2)"));
    EXPECT_THAT(log.lines, Contains("!ConsentManager: Requesting consent info update failed: no answer"));
}

TEST_F(ConsentTest, FailuresEndTheWaitAndSayWhy) {
    platform.requestError = 1;
    platform.cacheFails = true;
    EXPECT_EQ(Run(), "RequestConsentInfoUpdate failed: nothing kept");
    EXPECT_EQ(flow.error().typeName(), "ConsentException");
    EXPECT_THAT(log.lines, Contains("!!ConsentManager: Requesting consent info update failed: no answer"));
}

TEST_F(ConsentTest, ABrokenFormEndsTheWaitToo) {
    platform.formError = 4;
    EXPECT_EQ(Run(), "ShowConsentFormIfRequired failed: form broke");
    // The innermost error has become a Timeout, worked out from form code 4, although the platform
    // threw it as General.
    EXPECT_EQ(flow.error().innermost().kind(), ErrorKind::Timeout);
}

TEST_F(ConsentTest, EndsWithTheTokenWhenThePlatformNeverAnswers) {
    platform.never = true;
    engine::CancelSource stop;
    // Posted before Run because Run blocks; the cancellation is carried out while Run pumps the
    // session.
    engine::postToMain([stop] { stop.cancel(); });
    EXPECT_EQ(Run(stop.token()), "cancelled");
    EXPECT_TRUE(flow.isCancelled());
}

TEST_F(ConsentTest, DisposalEndsTheWait) {
    consent.Dispose();
    EXPECT_EQ(consent.ConsentTask().error().kind(), ErrorKind::ObjectDisposed);
    EXPECT_EQ(consent.RequestConsentInfoUpdateAsync({}).error().kind(), ErrorKind::ObjectDisposed);
}

TEST(TcStatusTest, PurposesDecideWhatAdsMayDo) {
    struct Case {
        const char *consents, *interests;
        AdServingModes mode;
        bool userData, personalization;
    };
    using enum AdServingModes;
    for (const Case& c : {
             // Character n stands for purpose n. Without purpose 1 ("0111111111") ads are limited
             // and user data is refused; without purpose 3 ("1101111111") only personalization is
             // lost. Legitimate interests in 2, 7, 9 and 10 can stand in for consent, as in the
             // "1" case. Digits other than 1 grant nothing.
             Case{"", "", TechnicalAdDelivery, false, false},
             Case{"1111111111", "", PersonalizedAds, true, true},
             Case{"0111111111", "", LimitedAds, false, true},
             Case{"1101111111", "", NonPersonalizedAds, true, false},
             Case{"1", "0100001011", NonPersonalizedAds, true, false},
             Case{"11", "", TechnicalAdDelivery, false, false},
             Case{"2222222222", "", TechnicalAdDelivery, false, false},
         }) {
        TcStatus status;
        status.ConsentStatus = ConsentStatus::Obtained;
        status.PurposeConsents = TcBinaryString(c.consents);
        status.PurposeLegitimateInterests = TcBinaryString(c.interests);
        EXPECT_EQ(status.AdServingMode(), c.mode) << c.consents;
        EXPECT_EQ(status.CanRequestPersonalizedAds(), c.mode == PersonalizedAds) << c.consents;
        EXPECT_EQ(TcUtility::GetAdUserDataAllowed(status.PurposeConsents, status.PurposeLegitimateInterests),
                  c.userData)
            << c.consents;
        EXPECT_EQ(TcUtility::GetAdPersonalizationAllowed(status.PurposeConsents), c.personalization)
            << c.consents;
    }
    // Purposes count from 1, so index 0 is an error even though the text isn't empty.
    EXPECT_THROW(TcBinaryString("1")[0], Error);
    EXPECT_EQ(TcStatus().AdServingMode(), Unknown);
}

}  // namespace
}  // namespace Kestrova::Consent
