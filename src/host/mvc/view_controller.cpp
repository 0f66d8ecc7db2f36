/*
 * Drives a view controller: it finds a service provider for OnInitialize, refreshes the view on
 * enabling and on a language change, and repeats the refresh on a timer. Each refresh goes through
 * OnUpdateState and is skipped while no view is loaded. BeginUpdates and update share
 * _updateTimer.
 */
#include "host/api/mvc.h"

#include "core/api/messenger.h"
#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/base/session.h"
#include "host/api/messages.h"

namespace Kestrova::Mvc {
namespace {

struct NullServiceProvider final : IServiceProvider {
    std::shared_ptr<engine::Object> GetService(const DependencyInjection::ServiceIdentifier&) override {
        return nullptr;
    }
    std::vector<std::shared_ptr<engine::Object>> GetServices(
        const DependencyInjection::ServiceIdentifier&) override {
        return {};
    }
};

}  // namespace

void ViewControllerBase::Initialize() {
    // OnInitialize takes a reference, so a provider that finds nothing steps in when neither the
    // controller nor its parents offer one.
    IServiceProvider* services = GetServiceProvider();
    if (!services) services = node().getInParents<IServiceProvider>();
    OnInitialize(services ? *services : engine::Session::current().get<NullServiceProvider>());
}

void ViewControllerBase::WarnOfMissingView(const std::string& viewName) const {
    engine::logWarning("View controller " + node().name() + " does not have a view attached (" + viewName +
                       " expected).");
}

void ViewControllerBase::BeginUpdates() {
    // With an interval of 2 the timer starts between 0.1 and 2, so the first timed refresh comes
    // early. Intervals up to 0.1 start at 0.
    constexpr float shortest = 0.1f;
    _updateTimer = _updateInterval > shortest ? engine::Random::common().range(shortest, _updateInterval) : 0;
}

void ViewControllerBase::enabled() {
    // Registered before the view check, so a view that loads later still follows a language
    // change.
    whileEnabled().add(
        Messaging::Messenger::Default().Register<Tillwick::LanguageChangedMessage>([this](const auto&) {
            if (IsViewLoaded()) OnUpdateState();
        }));
    if (!IsViewLoaded()) return;
    BeginUpdates();
    OnUpdateState();
}

void ViewControllerBase::update() {
    // A negative interval turns the timed refresh off; 0 refreshes on each update with a positive
    // delta time.
    if (_updateInterval < 0 || !IsViewLoaded()) return;
    _updateTimer += engine::Session::current().clock().deltaTime();
    if (_updateTimer <= _updateInterval) return;
    _updateTimer = 0;
    OnUpdateState();
}

}  // namespace Kestrova::Mvc
