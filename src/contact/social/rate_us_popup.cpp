/*
 * Asks for a star rating and leads on by the result: enough stars go to the store's review form or
 * page, fewer to a feedback mail. OnShowing resets the popup to the rating window, Choose keeps
 * the stars in _givestars, Submit reads them to pick the next step, and SendFeedback puts the same
 * number in the subject. The coroutines hold a Ref to the popup that can become empty while they
 * wait, so they test it before touching the popup again.
 */
#include "contact/social/rate_us_popup.h"

#include "contact/api/support.h"
#include "core/api/analytics_event.h"
#include "core/api/messenger.h"
#include "engine/base/guid.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "features/api/config_accessors.h"
#include "host/api/am.h"
#include "host/api/event.h"
#include "host/api/messages.h"
#include "platform/services.h"
#include "player/api/player.h"
#include "ui/api/localized_text.h"

namespace Kestrova::TillwickShared::UI {

using Tillwick::AM;
using Tillwick::Event;
using Tillwick::Player;

ENGINE_DESCRIBE(RateUsPopup) {
    FIELD(RateUsWindowState);
    FIELD(ReviewWindowState);
    FIELD(FeedbackWindowState);
    FIELD(_rateUsPresets);
    FIELD(_feedbackInputField);
    FIELD(_rateUsSubmitButton);
    FIELD(_feedbackSendButton);
    FIELD(_reviewPostButton);
    FIELD(_laterButton);
    FIELD(_starButtons);
    FIELD(_starToggles);
    FIELD(descriptionText);
    FIELD(_loadingView);
}

namespace {

// By which the store knows the game.
constexpr const char* storeId = "com.kestrova.tillwick";

}  // namespace

void RateUsPopup::created() {
    APopup::created();
    _rateUsSubmitButton->onClick.subscribe(life(), [this] { Submit(); });
    _reviewPostButton->onClick.subscribe(life(), [this] { OpenStorePage(); });
    _feedbackSendButton->onClick.subscribe(life(), [this] {
        // Blanks at both ends are cut first, so a text of spaces alone sends nothing and the
        // window stays open.
        const std::string text(engine::trim(_feedbackInputField->text()));
        if (!text.empty()) SendFeedback(this, text).forget();
    });
    _laterButton->onClick.subscribe(life(), [this] { Hide(false); });
    for (std::size_t i = 0; i < _starButtons.size(); ++i) {
        _starButtons[i]->onClick.subscribe(life(),
                                           [this, stars = static_cast<int>(i) + 1] { Choose(stars); });
    }
}

void RateUsPopup::OnShowing(const Marrowtap::DummyPopupData* data, engine::Completion<> completionAware) {
    GenericPopup::OnShowing(data, std::move(completionAware));
    // The popup can be shown without a player; then, or when the name is blank, the greeting takes
    // the default name.
    const auto* player = AM::Find<Player>();
    const std::string name(player ? engine::trim(player->UserName()) : "");
    SetLocalizedText(descriptionText.get(),
                     engine::replaceAll(Localized("rate_us.rate_content.description",
                                                  "How are you liking our farm so far, %name%?"),
                                        "%name%", name.empty() ? Player::DefaultName : name));
    _feedbackInputField->setSilently("");
    SetLoading(false);
    SetGeneralState(PopupStates::RateUs);
}

// Shows exactly one of the three windows. Going to the rating window clears the stars; going to
// feedback keeps them, since SendFeedback still needs the number.
void RateUsPopup::SetGeneralState(PopupStates state) {
    RateUsWindowState.SetState(state == PopupStates::RateUs);
    ReviewWindowState.SetState(state == PopupStates::Review);
    FeedbackWindowState.SetState(state == PopupStates::Feedback);
    if (state == PopupStates::RateUs) Choose(0);
}

// A preset stands for one exact count, a toggle for each star reached: with 3 stars, preset 3
// alone is active, and toggles 0, 1 and 2 are on. With 0 stars preset 0 shows and the submit
// button is disabled.
void RateUsPopup::Choose(int stars) {
    _givestars = stars;
    for (std::size_t i = 0; i < _rateUsPresets.size(); ++i)
        _rateUsPresets[i]->setActive(static_cast<int>(i) == stars);
    for (std::size_t i = 0; i < _starToggles.size(); ++i)
        _starToggles[i]->setActive(static_cast<int>(i) < stars);
    _rateUsSubmitButton->setInteractable(stars != 0);
}

void RateUsPopup::Submit() {
    if (_givestars == 0) return;
    if (auto* player = AM::Find<Player>()) {
        player->SetRateUsStars(_givestars);
        Event("rate_us_stars").AddParameter("value", _givestars).Send();
        Messaging::Messenger::Send(Tillwick::RateUsCompleteMessage(_givestars));
    }
    const auto query = AM::Get<Segments::ISegmentQueryable>().Query();
    // The minimum itself is enough: if it is 4, 4 stars go to the review and 3 to feedback. The
    // choice is made even without a player, when nothing has been recorded above.
    if (_givestars >= Tillwick::GetMinVoteToStoreReview(AM::Get<IConfiguration>(), *query)) {
        AskForReview(this).forget();
    } else {
        SetGeneralState(PopupStates::Feedback);
    }
}

// Tries the store's form first if the configuration allows it. When the form is disabled or its
// request fails, the popup's own review window takes over, with the button that opens the store
// page.
engine::Task<void> RateUsPopup::AskForReview(engine::Ref<RateUsPopup> self) {
    const auto query = AM::Get<Segments::ISegmentQueryable>().Query();
    if (Tillwick::IsGoogleReviewEnabled(AM::Get<IConfiguration>(), *query)) {
        self->SetLoading(true);
        const bool isShown = co_await RequestReview(self->lifeToken());
        if (!self) co_return;
        self->SetLoading(false);
        if (isShown) {
            self->Hide(false);
            co_return;
        }
    }
    self->SetGeneralState(PopupStates::Review);
}

engine::Task<bool> RateUsPopup::RequestReview(engine::CancelToken token) {
    Event("play_review_start").Send();
    try {
        co_await platform::Services::current().review->request(token);
        Event("play_review_finish").Send();
        co_return true;
    } catch (...) {
        const engine::Error error = engine::Error::current();
        // Cancelling is no failure: it leaves a start event with neither a finish nor a failed
        // event. Other errors are logged, and false lets AskForReview fall back.
        if (token.isCancelled() || error.isCancelled()) co_return false;
        engine::logException(error, "Review");
        Event("play_review_failed").AddParameter("code", error.message()).Send();
        co_return false;
    }
}

void RateUsPopup::OpenStorePage() {
    platform::Services::current().desktop->openAddress(std::string("market://details?id=") + storeId);
    Hide(false);
}

engine::Task<void> RateUsPopup::SendFeedback(engine::Ref<RateUsPopup> self, std::string text) {
    const int stars = self->_givestars;
    self->SetLoading(true);
    const std::string ticketId = engine::Guid::random().text();
    std::optional<engine::Error> failure;
    try {
        if (auto* logs = AM::Find<Support::Logs::ICustomerSupportLogsService>())
            co_await logs->SendReportAsync(Support::CustomerSupportCategory::Feedback, ticketId, {});
    } catch (...) {
        // A failed log report doesn't stop the mail. The error is kept and thrown at the end, once
        // the loading view is off.
        failure = engine::Error::current();
    }
    // What he has written is sent also when he has closed the window meanwhile.
    if (!AM::Services()) co_return;
    // The ticket id is the one given to the logs, so mail and report can be matched. Two stars
    // give the subject "My feedback (2)".
    Tillwick::EmailSender(AM::Services())
        .SendEmail(Configuration::GetSupportEmail(AM::Get<IConfiguration>()),
                   "My feedback (" + std::to_string(stars) + ")", text, ticketId);
    if (self) {
        self->SetLoading(false);
        self->Hide(false);
    }
    if (failure) throw *failure;
}

}  // namespace Kestrova::TillwickShared::UI
