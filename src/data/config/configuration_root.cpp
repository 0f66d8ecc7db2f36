/*
 * Builds a configuration from several sources and answers lookups from the resulting providers,
 * where later ones override earlier ones. Building and reloading start all sources or providers
 * before waiting for them, and both are recorded as activities. Building needs every source to
 * succeed, while a reload keeps going past failures, announces the change if anything was reloaded
 * and reports the failures together at the end.
 */
#include "core/api/activity.h"
#include "data/api/configuration.h"
#include "engine/base/async.h"

namespace Kestrova::Configuration {
namespace {

using Diagnostics::Activity;
using Diagnostics::ActivityStatus;
using engine::CancelToken;
using engine::Error;
using engine::Task;
using Provider = std::shared_ptr<IConfigurationProvider>;

// The result can be null, so users check it before setting a status.
std::shared_ptr<Activity> StartActivity(const char* name) {
    return Diagnostics::ActivitySource("Kestrova.Configuration").StartActivity(name);
}

// The builder is held by reference but used just in the loop, before the first suspension.
Task<std::shared_ptr<ConfigurationRoot>> Build(ConfigurationBuilder& builder, CancelToken token) {
    const std::shared_ptr<Activity> activity = StartActivity("Initialize");
    std::vector<Task<Provider>> tasks;
    for (const auto& source : builder.Sources()) {
        try {
            tasks.push_back(source->BuildAsync(builder, token));
        } catch (...) {
            // A source that throws at the call becomes a failed task in its own place, so the
            // remaining sources are still started and the error surfaces in the common wait.
            tasks.push_back(Task<Provider>::fromError(Error::current()));
        }
    }
    auto root = std::make_shared<ConfigurationRoot>(co_await engine::whenAll(std::move(tasks)));
    if (activity) activity->SetStatus(ActivityStatus::Ok);
    co_return root;
}

}  // namespace

Task<std::shared_ptr<ConfigurationRoot>> ConfigurationBuilder::BuildAsync(CancelToken token) {
    return Build(*this, std::move(token));
}

ConfigurationRoot::ConfigurationRoot(std::vector<Provider> providers) : _providers(std::move(providers)) {}

std::optional<std::string> ConfigurationRoot::TryGetValue(std::string_view key) const {
    if (key.empty()) throw Error::argument("key");
    if (_disposed) return std::nullopt;
    // Searches from the last provider back. If the first holds "1" for a key and the second "2",
    // the answer is "2". An empty text counts as a value and ends the search.
    for (auto provider = _providers.rbegin(); provider != _providers.rend(); ++provider) {
        if (auto value = (*provider)->TryGetValue(key)) return value;
    }
    return std::nullopt;
}

Task<void> ConfigurationRoot::ReloadAsync(CancelToken token) {
    return Reload(shared_from_this(), std::move(token));
}

// Holds the root by shared pointer, so it outlives the waits even if its owner lets go of it.
Task<void> ConfigurationRoot::Reload(std::shared_ptr<ConfigurationRoot> self, CancelToken token) {
    const std::shared_ptr<Activity> activity = StartActivity("Reload");
    std::vector<Error> failures;
    std::vector<Task<void>> tasks;
    for (const Provider& provider : self->_providers) {
        try {
            tasks.push_back(provider->ReloadAsync(token));
        } catch (...) {
            failures.push_back(Error::current());
        }
    }
    bool isReloaded = false;
    // The tasks are already running, so waiting one after another doesn't make the reloads
    // sequential. Each has its own catch, so one failure doesn't leave the others unobserved.
    for (const Task<void>& task : tasks) {
        try {
            co_await task;
            isReloaded = true;
        } catch (...) {
            failures.push_back(Error::current());
        }
    }
    // One success is enough. With three providers, of which one throws at the call and one fails
    // later, listeners are told once and the caller then gets an aggregate of two errors.
    if (isReloaded) self->_changed.raise();
    if (failures.empty()) {
        if (activity) activity->SetStatus(ActivityStatus::Ok);
        co_return;
    }
    // The message and the count are taken before the list is moved into the aggregate. A single
    // failure is recorded with its own message instead of the aggregate's.
    const std::string message = failures.front().message();
    const bool isOne = failures.size() == 1;
    const Error error = Error::aggregate(std::move(failures));
    if (activity) activity->SetStatus(ActivityStatus::Error, isOne ? message : error.message());
    throw error;
}

void ConfigurationRoot::Dispose() {
    // The flag is set first: a repeated call returns at once even if the first one threw, and
    // lookups find nothing from here on.
    if (std::exchange(_disposed, true)) return;
    std::vector<Error> errors;
    for (const Provider& provider : _providers) {
        try {
            // Disposal is optional for providers, hence the cast. A failing one doesn't keep the
            // rest from being disposed; the errors are thrown together afterwards.
            if (auto* disposable = dynamic_cast<IDisposable*>(provider.get())) disposable->Dispose();
        } catch (...) {
            errors.push_back(Error::current());
        }
    }
    if (!errors.empty()) throw Error::aggregate(std::move(errors));
}

std::string GetSupportEmail(const IConfiguration& configuration) {
    return configuration.GetRequiredString("support_email");
}
std::string GetAssetsUrl(const IConfiguration& configuration) {
    return configuration.GetRequiredString("assets_url");
}
std::string GetServicesUrl(const IConfiguration& configuration) {
    return configuration.GetRequiredString("services_url");
}

engine::Uri GetServicesUri(const IConfiguration& configuration) {
    engine::Uri uri = engine::Uri::parse(GetServicesUrl(configuration));
    // A relative value such as "api/v1" can be parsed but names no host to call, so it is refused
    // here.
    if (!uri.isAbsolute()) {
        throw Error(engine::ErrorKind::Format, "Invalid URI: The format of the URI could not be determined.");
    }
    return uri;
}

}  // namespace Kestrova::Configuration
