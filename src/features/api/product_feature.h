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
#include "features/api/abstract_feature.h"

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

// The base of the product's own features; see below for the typed one, which they derive from. They live as all others
// do, with three differences: they are for the players of one segment, they save when they ask for it, and they tell at
// once of a change.
template <>
class AbstractFeature<> : public Features::AbstractFeature<>, public Features::IFeatureTriggerFactory {
public:
    // `updateInterval` are the seconds between two calls of `OnUpdate`; below 0 there are none.
    AbstractFeature(FeatureContext& context, const FeatureAttribute& attribute, double updateInterval = -1);

    std::int32_t SegmentId() const { return _segment; }
    bool IsFeatureSegmentEnabled() const;
    // As the player's segments are now.
    bool IsInitializedAndEnabled() const override;
    Tracking::FunnelPtr CreateFunnel(std::optional<std::string> source, std::string trigger) override;
    // Plain triggers, which wait to be asked.
    std::unique_ptr<Features::FeatureTrigger> CreateTrigger(
        const Features::FeatureTriggerDto& config) override;

    // Whoever comes second waits for the first one's run.
    engine::Task<void> StartAsync(engine::CancelToken token) override;
    engine::Task<void> RefetchAsync(engine::CancelToken token) override;
    void Update() override;

protected:
    Player2& Player() const { return _player; }
    PlayerInventory& Inventory() const;

    // Tells listeners at once.
    void RaiseChanged();
    // Runs the action once, in so many seconds. Replaces a timer that is pending; with 0 it only cancels it.
    void SetTimer(engine::TimeSpan after, std::function<void()> action);

    bool UpdateEnabled(const Segments::SegmentQuery& query) override;
    bool IsUpdatedWhileDisabled() const override { return true; }
    void OnInitialized() override;
    void LogStart(const StartResult& result) override;
    // Takes the extra settings of a section; false when it switches the feature off.
    bool UseConfig(const Features::FeatureConfig& config);
    void LogIfNotForPlayer();
    void LogException(const engine::Error& error);

private:
    const std::int32_t _segment;
    Player2& _player;
    std::function<void()> _timerAction;
    std::optional<double> _timerTs;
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
        if constexpr (HasState) SerializeState();
    }

    engine::Task<bool> InitializeConfigurationAsync(engine::CancelToken token) final {
        const std::shared_ptr<TConfig> config = co_await LoadConfigAsync(token);
        LogIfNotForPlayer();
        if constexpr (std::derived_from<TConfig, Features::FeatureConfig>) {
            if (config && !UseConfig(*config)) co_return false;
        }
        co_await InitializeAsync(config, token);
        co_return true;
    }
    engine::Task<void> FetchStateAsync(std::optional<std::string> text, engine::CancelToken token) final {
        if constexpr (HasState) return FetchAsync(ParseState<TState>(text), std::move(token));
        return FetchAsync({}, std::move(token));
    }
    std::string Serialize() final {
        if constexpr (HasState) {
            if (const std::optional<TState> state = GetFeatureState()) return engine::toJson(*state);
        }
        return {};
    }
};

}  // namespace Kestrova::Tillwick
