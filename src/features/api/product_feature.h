#pragma once

#include <concepts>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

#include "data/api/data_provider.h"
#include "engine/base/async.h"
#include "engine/base/record.h"
#include "features/api/feature.h"
#include "features/api/feature_config.h"

namespace Kestrova {
class Player2;
class PlayerInventory;
}  // namespace Kestrova

namespace Kestrova::Tillwick {

using Features::FeatureContext;

// What a feature is known by, stated once by its class.
struct FeatureAttribute {
    std::string_view Tag;         // of its logs, its events and its saved state
    std::int32_t Segment = 0;     // for whom it is; everybody is in segment 0, and below 0 it isn't asked
    std::string_view ContentKey;  // of what is downloaded during the initialization
    bool Required = false;        // start-up waits for it
};

// Stands for the record that a feature doesn't have.
struct NoRecord {};

// A feature throws it to fail its own initialization.
inline engine::Error FeatureInitializeException(std::string message) {
    return engine::Error(engine::ErrorKind::InvalidOperation, std::move(message))
        .withTypeName("FeatureInitializeException");
}

template <class... Types>
class AbstractFeature;

// The base of the product's own features; see below for the typed one, which they derive from. In contrast to the
// features of the shared framework they save when they ask for it, keep their time in real seconds, and tell at once of
// a change.
template <>
class AbstractFeature<> : public engine::Object,
                          public Features::IFeature,
                          public Features::IFeatureCampaignContext,
                          public Features::IFeatureTriggerFactory {
public:
    // `updateInterval` are the seconds between two calls of `OnUpdate`; below 0 there are none.
    AbstractFeature(FeatureContext& context, const FeatureAttribute& attribute, double updateInterval = -1);
    ~AbstractFeature() override;

    const std::string& Tag() const override;
    std::int32_t SegmentId() const { return _attribute.Segment; }
    bool IsRequired() const override { return _attribute.Required; }
    bool IsInitialized() const override { return _initialized; }
    bool IsInitializedAndEnabled() const override { return _initialized && IsFeatureSegmentEnabled(); }
    bool IsFeatureSegmentEnabled() const;
    bool IsPaused() const override { return _paused; }
    void SetPaused(bool paused) override;

    KeyValue::DictionaryKeyValueStorage& Data() override { return _data; }
    Logging::ILogger& Logger() override;
    Messaging::IMessenger& Messenger() override;
    Tracking::FunnelPtr CreateFunnel(std::optional<std::string> source, std::string trigger) override;
    const IUrlResolver& ContentUrlResolver() const override { return *_context.ContentUrlResolver; }
    Features::IFeatureTriggerFactory& TriggerFactory() override { return *this; }
    // Plain triggers, which wait to be asked.
    std::unique_ptr<Features::FeatureTrigger> CreateTrigger(
        const Features::FeatureTriggerDto& config) override;
    void OnTrigger(Features::FeatureTrigger&) override {}

    engine::Task<void> StartAsync(engine::CancelToken token) override;
    engine::Task<void> RefetchAsync(engine::CancelToken token) override;
    engine::Task<void> WaitInitializedAsync() override;
    void Update() override;

protected:
    FeatureContext& Context() const { return _context; }
    Player2& Player() const { return _player; }
    PlayerInventory& Inventory() const;

    // Tells listeners at once.
    void RaiseChanged();
    // Runs the action once, in so many seconds, and then `OnUpdate`. Replaces a timer that is pending; with 0 it only
    // cancels it.
    void SetTimer(engine::TimeSpan after, std::function<void()> action);

    virtual engine::Task<void> InitializeContentAsync(engine::CancelToken token);
    // False when the configuration switches the feature off.
    virtual engine::Task<bool> InitializeImpl(engine::CancelToken token) = 0;
    virtual engine::Task<void> ReinitializeImpl(engine::CancelToken token) = 0;
    virtual void OnInitialized() { Initialized.raise(); }
    // `elapsed` are the seconds since the last time. Overrides call it: it tells listeners when the feature has been
    // enabled or disabled.
    virtual void OnUpdate(double elapsed);
    virtual void OnChanged() { Changed.raise(); }
    virtual void OnPaused(bool paused) {}

    // Takes the extra settings of a section; false when it switches the feature off.
    bool UseConfig(const Features::FeatureConfig& config);
    void LogIfNotForPlayer();
    std::optional<std::string> LoadStateText() const;
    void SaveStateText(std::string_view text);
    void LogException(const engine::Error& error);

private:
    engine::Task<void> InitializeInternal(engine::CancelToken token);
    template <class Call>
    void Guarded(Call call);

    FeatureContext& _context;
    const FeatureAttribute _attribute;
    const double _updateInterval;
    Player2& _player;
    mutable std::string _tag;
    std::unique_ptr<Logging::ILogger> _logger;
    std::unique_ptr<Messaging::IMessenger> _messenger;
    KeyValue::DictionaryKeyValueStorage _data;

    std::function<void()> _timerAction;
    std::optional<double> _timerTs;
    double _lastUpdateTs = 0;
    bool _lastEnabled = false, _changed = false, _paused = false;
    bool _initCalled = false, _initialized = false;
    engine::CompletionSource<void> _initEnded;
};

// A feature with a section of the configuration and a saved state, each a record or NoRecord.
template <class TConfig, class TState>
class AbstractFeature<TConfig, TState> : public AbstractFeature<> {
public:
    using AbstractFeature<>::AbstractFeature;

protected:
    static constexpr bool HasConfig = !std::is_same_v<TConfig, NoRecord>;
    static constexpr bool HasState = !std::is_same_v<TState, NoRecord>;

    // The feature's own set-up. The record is none when there is no section.
    virtual engine::Task<void> InitializeAsync(std::shared_ptr<const TConfig> config,
                                               engine::CancelToken token) = 0;
    // Takes over the saved state; none when there is nothing that can be read. Also called when another player record
    // has taken the place of this one.
    virtual engine::Task<void> FetchAsync(std::optional<TState> state, engine::CancelToken token) {
        return engine::doneTask();
    }
    // The state to save; none for nothing.
    virtual std::optional<TState> GetFeatureState() { return {}; }
    virtual engine::Task<std::shared_ptr<TConfig>> LoadConfigAsync(engine::CancelToken token) {
        if constexpr (HasConfig) {
            return Context().ConfigProvider.template GetDataAsync<TConfig>(std::move(token));
        } else {
            return engine::taskOf(std::shared_ptr<TConfig>());
        }
    }

    // Call it whenever the state has changed.
    void SaveFeatureState() {
        if constexpr (HasState) {
            try {
                const std::optional<TState> state = GetFeatureState();
                SaveStateText(state ? engine::toJson(*state) : std::string());
            } catch (...) {
                LogException(engine::Error::current());
            }
        }
    }

    engine::Task<bool> InitializeImpl(engine::CancelToken token) final {
        const std::shared_ptr<TConfig> config = co_await LoadConfigAsync(token);
        LogIfNotForPlayer();
        if constexpr (std::derived_from<TConfig, Features::FeatureConfig>) {
            if (config && !UseConfig(*config)) co_return false;
        }
        const engine::Task<void> content = InitializeContentAsync(token);
        co_await InitializeAsync(config, token);
        co_await FetchAsync(LoadFeatureState(), token);
        co_await content;
        co_return true;
    }
    engine::Task<void> ReinitializeImpl(engine::CancelToken) final {
        LogIfNotForPlayer();
        return FetchAsync(LoadFeatureState(), {});
    }

private:
    std::optional<TState> LoadFeatureState() {
        if constexpr (HasState) {
            try {
                if (const std::optional<std::string> text = LoadStateText())
                    return engine::fromJson<TState>(*text);
            } catch (...) {
                LogException(engine::Error::current());
            }
        }
        return {};
    }
};

}  // namespace Kestrova::Tillwick
