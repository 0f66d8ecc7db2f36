/*
 * Shows a badge for one placement and opens its in-app message when tapped. The root state looks
 * for the current campaign again and again, loads view and picture, and publishes the view through
 * the shared BadgePlace. The idle state waits there for the view, listens for taps and ends with
 * the command that opens the message. The view is loaded once and then serves one campaign after
 * another.
 */
#include "promotions/messages/in_app_badge_states.h"

#include "core/api/logging.h"
#include "engine/base/async.h"
#include "engine/base/type_builder.h"
#include "engine/scene/links.h"
#include "promotions/messages/in_app_message_state.h"

namespace Kestrova::Tillwick {

using engine::CancelToken;
using engine::Task;
using Presentation::InAppBadgeView;
using BadgePlace = Assets::SharedView<InAppBadgeView>;

namespace Presentation {

ENGINE_DESCRIBE(InAppBadgeView) {
    FIELD(_textBackground);
    MARK("viewKey", "InAppBadgeView");
}

void InAppBadgeView::SetToActive(const std::string& text, bool needTextBackground, engine::Sprite& picture) {
    SetSprite(&picture);
    SetText(text);
    // The background is hidden by making it transparent; its node stays active.
    _textBackground->setColor(engine::Color::white().withAlpha(needTextBackground ? 1.0f : 0.0f));
    SetEnabled(true);
}

}  // namespace Presentation

// Without a default text the badge has none, even if a localization key is set.
static std::string TextOf(const InAppBadgeCampaign& badge) {
    const InAppBadgeDto config = badge.Config();
    return config.tt.empty() ? "" : Localized(config.tl, config.tt);
}

Task<States::CommandPtr> InAppBadgeRootSubState::Execute(States::IStateContext& context, CancelToken token) {
    // One whose picture couldn't be had gets another chance.
    const engine::Subscription changes = context.Get<InAppBadgesFeature>().Changed.subscribe([this] {
        // Only a badge that isn't on display is forgotten, so a change doesn't make a visible one
        // load again.
        if (_buttonRoot && !_buttonRoot->isSelfActive()) _campaign.reset();
    });
    for (;;) {
        co_await Refresh(context, token);
        co_await engine::delay(engine::TimeSpan::fromSeconds(1), token);
    }
}

// Compares the campaign with the one handled last; nullopt stands for no badge. The same id only
// renews the text, another one hides the button until its picture is there.
Task<void> InAppBadgeRootSubState::Refresh(States::IStateContext& context, CancelToken token) {
    const InAppBadgeCampaign* badge = context.Get<InAppBadgesFeature>().TryGetCampaign(_placement);
    const auto id = badge ? std::optional(badge->Id()) : std::nullopt;
    // The player may choose another language meanwhile.
    if (_campaign == id && badge && _view) _view->SetText(TextOf(*badge));
    if (_campaign == id) co_return;
    // Noted before the loading, so a picture that fails isn't asked for again at each pass, but
    // only after the feature has changed.
    _campaign = id;
    if (_buttonRoot) _buttonRoot->setActive(false);
    if (!badge) co_return;

    // Everything needed from the badge is read before the first wait, as the campaign may be gone
    // afterwards.
    const std::string text = TextOf(*badge);
    const bool needsBackground = !badge->Config().htbg;
    const Task<Assets::SpriteReferencePtr> loading = Assets::GetSpriteOrDefault(
        context.Get<Assets::IImageLoader>(), badge->ImageId(),
        context.Get<Logging::ILoggerFactory>().CreateLogger("InAppBadges"),
        Actions::AsyncActionPriority::Foreground, engine::TimeSpan::fromSeconds(5), token);
    co_await LoadView(context, token);
    const Assets::SpriteReferencePtr picture = co_await loading;
    if (!picture) co_return;
    // Until the resources take it over, the picture belongs to this method, which must dispose of
    // it when leaving early.
    if (token.isCancelled() || !_view || !_buttonRoot) co_return picture->Dispose();
    context.Resources().Add(picture);
    _view->SetToActive(text, needsBackground, *picture->Sprite());
    _buttonRoot->setActive(true);
    // Set again because a change during the loading may have cleared it while the button was still
    // hidden; the next pass would load everything once more.
    _campaign = id;
}

Task<void> InAppBadgeRootSubState::LoadView(States::IStateContext& context, CancelToken token) {
    if (_view) co_return;
    auto& resources = context.Resources();
    _view = co_await context.Get<Assets::IViewAssetLoader>().GetView<InAppBadgeView>(resources,
                                                                                     _container.get(), token);
    context.Get<BadgePlace>().SetView(_view.get(), resources);
    // Hides the button when the state's resources are released. The reference is copied, so this
    // doesn't depend on the state object.
    resources.Add([root = _buttonRoot] {
        if (root) root->setActive(false);
    });
}

Task<States::CommandPtr> InAppBadgeIdleSubState::Execute(States::IStateContext& context, CancelToken token) {
    InAppBadgeView* view = co_await context.Get<BadgePlace>().WaitForView(token);
    // The subscription lives as long as this coroutine, so taps count only while the state is
    // running.
    const engine::Subscription taps = view->Pressed().subscribe([this, &context] { Open(context); });
    co_return co_await StateWithCompletionSource::Execute(context, token);
}

void InAppBadgeIdleSubState::Open(States::IStateContext& context) {
    const std::string place = engine::enumName(_placement);
    Logging::Log(context.Logger(), Logging::LogLevel::Information, {},
                 "Click on badge for placement {Placement}", place);
    auto& feature = context.Get<InAppBadgesFeature>();
    // Looked up at the tap, as the campaign may have ended since the badge was drawn.
    const InAppBadgeCampaign* badge = feature.TryGetCampaign(_placement);
    if (!badge) return Logging::Error(context.Logger(), "Campaign not found " + place);
    const auto funnel = feature.CreateFunnel(place, "click");
    // Completes the wait in Execute() with the command for the message. The message and the click
    // share one funnel.
    CompletionSource.trySetResult(InAppMessageState::Open(badge->Config().i, funnel));
    feature.OnIconClick(*badge, funnel);
}

}  // namespace Kestrova::Tillwick
