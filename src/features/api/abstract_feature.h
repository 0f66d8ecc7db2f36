#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

#include "data/api/data_provider.h"
#include "engine/base/record.h"
#include "features/api/feature.h"
#include "features/api/feature_config.h"
#include "player/api/late_rewards.h"
#include "player/api/payments.h"
#include "player/api/player_interfaces.h"

// The base of the live-operations features, in layers. A feature derives from the one that has what it needs:
//
//     AbstractFeature<>                     a life cycle
//     AbstractFeature<TConfig>              and a section of the configuration, which says for whom the feature is
//     AbstractFeature<TConfig, TState>      and a state that is saved with the player
//
// See feature_campaigns.h for those that run campaigns, and product_feature.h for the product's own features, which have
// another life cycle.

namespace Kestrova::Features {

struct FeatureOptions {
    std::string Tag;               // the class name without "Feature" when empty
    std::string AnalyticsTag;      // the tag when empty, as the next one
    std::string SerializationKey;  // of the saved state
    std::string ContentKey;        // of what is downloaded during the initialization
    bool Required = false;
    bool Disabled = false;
    std::int32_t PaymentPageId = 0;  // above 0, the feature gets the purchases of this page
};

// What a saved state says of the campaign that it is about.
struct SavedCampaign {
    std::int32_t Id = 0;     // 0 for none
    bool IsRunning = false;  // as far as clock and configuration know at the moment
    LateReward Owed;         // earned in it, and not taken
    // It stays for now, but its time is over, or lies ahead: one whose time it is takes its place.
    bool GivesWay = false;
};

template <class... Types>
class AbstractFeature;

// An error in an overridden hook is logged and stops nothing else.
template <>
class AbstractFeature<> : public engine::Object,
                          public IFeature,
                          public IFeatureCampaignContext,
                          public Purchasing::IPurchaseConsumer {
public:
    AbstractFeature(FeatureContext& context, const FeatureOptions& options, std::int32_t updateIntervalMs);
    // Enabled only while the other feature is.
    AbstractFeature(FeatureContext& context, IFeature* dependency, const FeatureOptions& options,
                    std::int32_t updateIntervalMs);
    ~AbstractFeature() override;

    const std::string& Tag() const override;
    const std::string& AnalyticsTag() const;
    bool IsRequired() const override { return _options.Required; }
    bool IsInitialized() const override { return _isInitialized; }
    bool IsEnabled() const { return _isEnabled && !IsOff(); }
    bool IsInitializedAndEnabled() const override { return _isInitialized && IsEnabled(); }
    bool IsPaused() const override { return _isPaused; }
    void SetPaused(bool paused) override;

    KeyValue::DictionaryKeyValueStorage& Data() override { return _data; }
    Logging::ILogger& Logger() override;
    Messaging::IMessenger& Messenger() override;
    Tracking::FunnelPtr CreateFunnel(std::optional<std::string> source, std::string trigger) override;
    const IUrlResolver& ContentUrlResolver() const override { return *_context.ContentUrlResolver; }
    IFeatureTriggerFactory& TriggerFactory() override { return *_triggerFactory; }

    engine::Task<void> StartAsync(engine::CancelToken token) override;
    engine::Task<void> RefetchAsync(engine::CancelToken token) override;
    engine::Task<void> WaitInitializedAsync() override { return _initTask ? _initTask : engine::doneTask(); }
    void Update() override;
    engine::Task<void> Consume(Purchasing::PurchaseResultPtr result) override;
    void OnTrigger(FeatureTrigger& trigger) final;

    engine::Event<FeatureTrigger&> TriggerImpressionReceived;

protected:
    FeatureContext& Context() const { return _context; }
    IPlayer& Player() const { return _context.Player; }
    IPlayerInventory& Inventory() const { return _context.Player.Inventory(); }
    Segments::ISegmentQueryable& SegmentQueryable() const { return _context.SegmentQueryable; }
    // For features with triggers of their own. None gives the context's again.
    void SetTriggerFactory(IFeatureTriggerFactory* factory);

    // The state goes into the next save, and listeners are told at the next update.
    void SetDirty() { _isDirty = true; }
    void SetChanged() { _isChanged = true; }
    void SetChangedAndDirty() { _isDirty = _isChanged = true; }
    // At the end of the initialization, however it ends; at once when it has succeeded already.
    void InvokeWhenInitialized(std::function<void()> action);

    // Asked at every update: whether the feature is for the player.
    virtual bool UpdateEnabled(const Segments::SegmentQuery& query) { return true; }
    virtual void OnEnable() {}
    virtual void OnDisable() {}
    // While enabled, at the first update and when more than the interval has passed since the last time. Never with a
    // negative interval.
    virtual void OnUpdate() {}
    virtual bool IsUpdatedWhileDisabled() const { return false; }
    virtual void OnPurchase(const Purchasing::PurchaseResultPtr& result) {}
    virtual void OnImpression(FeatureTrigger& trigger) { TriggerImpressionReceived.raise(trigger); }
    virtual void OnInitialized() { Initialized.raise(); }
    virtual void OnChanged() { Changed.raise(); }
    virtual void OnPaused(bool paused) {}

    // False when the configuration switches the feature off.
    virtual engine::Task<bool> InitializeConfigurationAsync(engine::CancelToken token);
    virtual engine::Task<void> InitializeContentAsync(engine::CancelToken token);
    // Takes over what was saved; none when there is nothing.
    virtual engine::Task<void> FetchStateAsync(std::optional<std::string> state, engine::CancelToken token);
    virtual std::string Serialize() { return {}; }

    // For features whose campaigns follow one another, and whose state is about one of them. A campaign that isn't running at a
    // start may only seem so: the clock is wrong, or nobody knows the dates yet. What it owes is paid, and its state is set
    // aside, not written over. When it runs again, the feature goes on with that state.
    virtual SavedCampaign CampaignIn(const std::string& state) { return {}; }
    // It has come back, and what had been reached in it was paid when it went.
    virtual void SetReachedTaken() {}
    bool IsCampaignBack() const { return _isCampaignBack; }  // in what is being fetched
    // Before a campaign begins anew because of the time that has passed: the clock may be wrong.
    void SetPresentAside();
    // Pays what was earned in something that is over, and not taken. Call it where the feature forgets it.
    void HandOver(const LateReward& earned);

    // How the initialization has ended: with an error, initialized, or switched off by the configuration.
    struct StartResult {
        const engine::Error* Error = nullptr;
        double Seconds = 0;
    };
    virtual void LogStart(const StartResult& result);

    // Takes the audience and the extra settings of a section. False when the feature can be for nobody.
    bool UseConfig(const FeatureConfig* config);
    bool IsInAudience(const Segments::SegmentQuery& query) const {
        return query.Contains(_segments, _segmentsGate);
    }
    void LogFailure(const char* methodName, const engine::Error& error);
    // What was saved, as a record; none when there is nothing that can be read.
    template <class TState>
    std::optional<TState> ParseState(const std::optional<std::string>& text) {
        try {
            if (text) return engine::fromJson<TState>(*text);
        } catch (...) {
            LogFailure("DeserializeState", engine::Error::current());
        }
        return {};
    }
    // Into the player's record at once.
    void SerializeState();
    // Tells listeners of the changes since the last time.
    void TellOfChange();
    bool IsOff() const { return _isInitOff || _isFetchFailed || _isInitFailed; }
    bool HasStarted() const { return _isInitializing || _isInitialized || _isInitFailed || _isInitOff; }
    engine::Task<void> UntilStarted() { return _initEnded.task(); }

private:
    engine::Task<void> InitializeInternal(engine::CancelToken token);
    engine::Task<void> FetchInternal(engine::CancelToken token);
    engine::Task<void> FetchSavedState(engine::CancelToken token);
    std::optional<std::string> SavedState() const;
    bool ChangeCampaign(std::optional<std::string>& state);
    bool SetAsideBefore(const std::string& next);
    const std::string& SerializationKey() const;
    void SerializeChanges();
    bool IsRunning() const;
    // Answers whether the feature is enabled now.
    bool RecomputeEnabled();
    void RaiseEnabled(bool enabled);
    template <class Hook>
    void Guarded(const char* name, Hook hook);

    FeatureContext& _context;
    IFeature* _dependency;
    const FeatureOptions _options;
    const std::int32_t _updateIntervalMs;
    mutable std::string _tag;
    std::unique_ptr<Logging::ILogger> _logger;
    std::unique_ptr<Messaging::IMessenger> _messenger;
    IFeatureTriggerFactory* _triggerFactory;
    KeyValue::DictionaryKeyValueStorage _data;
    std::vector<std::int32_t> _segments;
    Segments::SegmentLogicGate _segmentsGate = Segments::SegmentLogicGate::Nop;

    bool _isInitOff = false, _isFetchFailed = false, _isInitFailed = false;
    bool _isInitializing = false, _isInitialized = false, _isFetching = false;
    bool _isEnabled = false, _isPaused = false, _isDirty = false, _isChanged = false;
    bool _isRefetchDue = false, _isCampaignBack = false;
    std::int32_t _lastUpdateTs = 0;
    engine::Task<void> _initTask;
    engine::CompletionSource<void> _initEnded;
    std::vector<std::function<void()>> _initActions;
    engine::Subscription _saving;
};

// `TConfig` is a FeatureConfig; with FeatureConfig itself nothing is read, and the feature is for everybody.
template <class TConfig>
class AbstractFeature<TConfig> : public AbstractFeature<> {
public:
    using AbstractFeature<>::AbstractFeature;

protected:
    virtual engine::Task<std::shared_ptr<TConfig>> GetConfigurationAsync(engine::CancelToken token) {
        return Context().ConfigProvider.template GetDataAsync<TConfig>(std::move(token));
    }
    // The feature's own set-up.
    virtual engine::Task<void> InitializeAsync(std::shared_ptr<const TConfig> config,
                                               engine::CancelToken token) = 0;

    engine::Task<bool> InitializeConfigurationAsync(engine::CancelToken token) override {
        std::shared_ptr<TConfig> config;
        if constexpr (std::is_same_v<TConfig, FeatureConfig>) {
            config = std::make_shared<TConfig>();
            config->sg = Segments::SegmentLogicGate::And;
        } else {
            config = co_await GetConfigurationAsync(token);
        }
        if (!UseConfig(config.get())) co_return false;
        co_await InitializeAsync(std::move(config), std::move(token));
        co_return true;
    }
    bool UpdateEnabled(const Segments::SegmentQuery& query) override { return IsInAudience(query); }
};

// `TState` is a record.
template <class TConfig, class TState>
class AbstractFeature<TConfig, TState> : public AbstractFeature<TConfig> {
public:
    using AbstractFeature<TConfig>::AbstractFeature;

protected:
    // The state to save; none for nothing.
    virtual std::optional<TState> GetSerializableState() { return {}; }
    // Takes over the saved state; none when there is nothing that can be read. Also called when another player record
    // has taken the place of this one.
    virtual engine::Task<void> FetchAsync(std::optional<TState> state, engine::CancelToken token) = 0;

    engine::Task<void> FetchStateAsync(std::optional<std::string> text, engine::CancelToken token) override {
        return FetchAsync(this->template ParseState<TState>(text), std::move(token));
    }
    std::string Serialize() override {
        const std::optional<TState> state = GetSerializableState();
        return state ? engine::toJson(*state) : std::string();
    }
};

}  // namespace Kestrova::Features
