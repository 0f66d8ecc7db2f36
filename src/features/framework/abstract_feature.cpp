/*
 * Takes a feature from its start through loading, switching on and off, updates and saving,
 * calling the derived class's hooks along the way. StartAsync reads configuration, content and
 * saved state; Update then saves what is dirty, tests again whether the feature is for this player
 * and passes changes on. They work through shared flags: _isDirty asks for a save, _isChanged for
 * OnChanged, _isRefetchDue for another load. One campaign's state is the present save, while
 * others can be set aside and brought back.
 */
#include "features/api/abstract_feature.h"

#include "data/api/url_resolver.h"
#include "engine/base/session.h"
#include "engine/base/type_name.h"
#include "features/api/campaigns_set_aside.h"
#include "features/framework/feature_tag.h"

namespace Kestrova::Features {

using Logging::LogLevel;

// An error from the hook is logged under `name` and goes no further, so that a failing hook
// doesn't stop the steps that follow it in the caller.
template <class Hook>
void AbstractFeature<>::Guarded(const char* name, Hook hook) {
    try {
        hook();
    } catch (...) {
        Logging::UnhandledException(Logger(), engine::Error::current(), name);
    }
}

AbstractFeature<>::AbstractFeature(FeatureContext& context, const FeatureOptions& options,
                                   std::int32_t updateIntervalMs)
    : AbstractFeature(context, nullptr, options, updateIntervalMs) {}

AbstractFeature<>::AbstractFeature(FeatureContext& context, IFeature* dependency,
                                   const FeatureOptions& options, std::int32_t updateIntervalMs)
    : _context(context),
      _dependency(dependency),
      _options(options),
      _updateIntervalMs(updateIntervalMs),
      _tag(options.Tag),
      _triggerFactory(&context.TriggerFactory) {
    _saving = context.Player.Features().Saving.subscribe([this] { SerializeChanges(); });
    // From here on a purchase may arrive before the feature has started; Consume makes it wait.
    if (options.PaymentPageId > 0) context.PurchaseManager.SetConsumer(options.PaymentPageId, *this);
}

AbstractFeature<>::~AbstractFeature() = default;

// The class isn't known before its constructor runs, so its name is asked for at the first use.
const std::string& AbstractFeature<>::Tag() const {
    if (_tag.empty()) _tag = DefaultFeatureTag(*this);
    return _tag;
}

const std::string& AbstractFeature<>::AnalyticsTag() const {
    return _options.AnalyticsTag.empty() ? Tag() : _options.AnalyticsTag;
}

Logging::ILogger& AbstractFeature<>::Logger() {
    if (!_logger) _logger = _context.LoggerFactory.CreateLogger(Tag());
    return *_logger;
}

Messaging::IMessenger& AbstractFeature<>::Messenger() {
    if (!_messenger) _messenger = Messaging::Messenger::Create(Logger());
    return *_messenger;
}

Tracking::FunnelPtr AbstractFeature<>::CreateFunnel(std::optional<std::string> source, std::string trigger) {
    auto funnel = std::make_shared<Tracking::Funnel>();
    funnel->Source = std::move(source);
    funnel->Trigger = std::move(trigger);
    funnel->Type = AnalyticsTag();
    return funnel;
}

void AbstractFeature<>::SetTriggerFactory(IFeatureTriggerFactory* factory) {
    _triggerFactory = factory ? factory : &_context.TriggerFactory;
}

void AbstractFeature<>::LogFailure(const char* methodName, const engine::Error& error) {
    Logging::Log(Logger(), LogLevel::Warning, error, "{MethodName} failed", methodName);
}

engine::Task<bool> AbstractFeature<>::InitializeConfigurationAsync(engine::CancelToken) {
    return engine::taskOf(true);
}

engine::Task<void> AbstractFeature<>::InitializeContentAsync(engine::CancelToken token) {
    if (_options.ContentKey.empty()) return engine::doneTask();
    return _context.LoadContentAsync(_options.ContentKey, std::move(token));
}

engine::Task<void> AbstractFeature<>::FetchStateAsync(std::optional<std::string>, engine::CancelToken) {
    return engine::doneTask();
}

// Data and segments are taken over even when the answer is false, as it is for segments that
// nobody can be in under their gate.
bool AbstractFeature<>::UseConfig(const FeatureConfig* config) {
    if (!config) {
        Logging::Error(Logger(), "Feature configuration is NULL");
        return false;
    }
    _data.AddKeyValueRange(config->dx);
    _segments = config->s;
    _segmentsGate = config->sg;
    return config->FeatureEnabled() && Segments::CanEvaluateToTrue(_segments, _segmentsGate);
}

engine::Task<void> AbstractFeature<>::StartAsync(engine::CancelToken token) {
    if (_options.Disabled) {
        Logging::Info(Logger(), "Feature is disabled (via options)");
        // Consume waits for this; without it a purchase for a disabled feature would wait for ever
        // instead of being refused.
        _initEnded.trySetResult();
        return engine::doneTask();
    }
    if (_isInitializing || _isInitialized || _isInitFailed) {
        throw engine::Error::invalidOperation("InitializeAsync can only be called once");
    }
    _isInitializing = true;
    const engine::Task<void> run = InitializeInternal(std::move(token));
    // InitializeInternal empties _initTask when it ends. If it has ended already, storing the task
    // now would leave a finished one behind.
    if (!run.isDone()) _initTask = run;
    return run;
}

engine::Task<void> AbstractFeature<>::InitializeInternal(engine::CancelToken token) {
    const double start = engine::Session::current().clock().realtime();
    StartResult result;
    std::optional<engine::Error> error;
    try {
        if (co_await InitializeConfigurationAsync(token)) {
            // Asked for before the saved state and awaited after it, so that the two can overlap.
            // FetchSavedState keeps its errors to itself, so an unreadable state doesn't make the
            // start fail, while content that can't be loaded does.
            const engine::Task<void> content = InitializeContentAsync(token);
            co_await FetchSavedState(token);
            co_await content;
            _isInitialized = true;
        } else {
            _isInitOff = true;
        }
    } catch (...) {
        error = engine::Error::current();
        _isInitFailed = true;
        result.Error = &*error;
    }
    result.Seconds = engine::Session::current().clock().realtime() - start;
    LogStart(result);
    _initTask = {};
    _isInitializing = false;
    _isChanged = true;
    // The first result is raised in either case, as OnEnable or OnDisable; Update raises only a
    // difference.
    RaiseEnabled(RecomputeEnabled());
    if (_isInitialized) Guarded("OnInitialized", [this] { OnInitialized(); });
    for (const auto& action : std::exchange(_initActions, {})) Guarded("InvokeWhenInitialized", action);
    // Comes last, and after a failure too: a waiting purchase goes on only when OnInitialized and
    // the queued actions have run, or is refused.
    _initEnded.trySetResult();
}

void AbstractFeature<>::LogStart(const StartResult& result) {
    if (_isInitOff) return Logging::Info(Logger(), "Feature is disabled (via configuration)");
    // Nobody waits for it any more when it was cancelled.
    if (!result.Error || result.Error->isCancelled()) return;
    if (IsRequired()) return Logging::UnhandledException(Logger(), *result.Error, "InitializeAsync");
    Logging::Write(Logger(), LogLevel::Warning, "Unhandled exception at InitializeAsync", *result.Error);
}

engine::Task<void> AbstractFeature<>::RefetchAsync(engine::CancelToken token) {
    if (_options.Disabled || _isInitOff || _isInitFailed) return engine::doneTask();
    if (_isInitializing || _isFetching) {
        throw engine::Error::invalidOperation(
            "FetchAsync cannot be called while another initialize operation is in progress");
    }
    _isFetching = true;
    const engine::Task<void> run = FetchInternal(std::move(token));
    if (!run.isDone()) _initTask = run;
    return run;
}

engine::Task<void> AbstractFeature<>::FetchInternal(engine::CancelToken token) {
    _isFetchFailed = false;
    co_await FetchSavedState(std::move(token));
    _initTask = {};
    _isFetching = false;
    _isChanged = true;
    RaiseEnabled(RecomputeEnabled());
}

engine::Task<void> AbstractFeature<>::FetchSavedState(engine::CancelToken token) {
    try {
        if (_dependency) co_await _dependency->WaitInitializedAsync();
        std::optional<std::string> state = SavedState();
        _isCampaignBack = ChangeCampaign(state);
        if (state) Logging::Log(Logger(), LogLevel::Trace, {}, "Deserialize: {State}", *state);
        // While this runs, _isCampaignBack keeps HandOver from paying a second time. When a
        // campaign was left and none came back, there is no state to pass on.
        co_await FetchStateAsync(state, std::move(token));
        // What the returned campaign had reached is marked and saved, because at the next load the
        // flag no longer holds HandOver back.
        if (std::exchange(_isCampaignBack, false)) {
            SetReachedTaken();
            _isDirty = true;
        }
        // What the feature has just paid, because its time was over, must not stand in a save that still owes it.
        if (std::exchange(_isDirty, false)) SerializeState();
    } catch (...) {
        _isFetchFailed = true;
        _isCampaignBack = false;
        LogFailure("FetchAsync", engine::Error::current());
    }
}

std::optional<std::string> AbstractFeature<>::SavedState() const {
    return _context.Player.Features().TryGetValue(SerializationKey());
}

void AbstractFeature<>::HandOver(const LateReward& earned) {
    // What a campaign that has come back seems to owe was paid when it went.
    if (_isCampaignBack || earned.IsEmpty()) return;
    PayLate(_context.Player, earned, {Tag(), Tag()});
    SetChangedAndDirty();
}

// At a start: leaves a campaign that isn't running, and answers whether one has come back.
bool AbstractFeature<>::ChangeCampaign(std::optional<std::string>& state) {
    const SavedCampaign present = state ? CampaignIn(*state) : SavedCampaign();
    if (present.IsRunning && !present.GivesWay) return false;
    CampaignsSetAside aside(_context.Player, SerializationKey());
    // A present campaign yields only to one that doesn't give way itself; without a present one,
    // any that is running will do.
    std::optional<std::string> back = aside.Take([&](const std::string& each) {
        const SavedCampaign campaign = CampaignIn(each);
        return campaign.IsRunning && (!campaign.GivesWay || present.Id == 0);
    });
    // A campaign that merely gives way stays while nothing takes its place. One that is over goes
    // even without a successor.
    if (!back && (present.Id == 0 || present.IsRunning)) return false;
    if (present.Id != 0) {
        // Pays even when another campaign comes back, since _isCampaignBack is set only from this
        // method's answer. With 7 over and 9 running among those set aside, 7 is paid and set
        // aside, 9 becomes the state and the answer is true.
        HandOver(present.Owed);
        aside.Add(*state);
    }
    aside.Save();
    state = std::move(back);
    _context.Player.Features().SetState(SerializationKey(), state.value_or(""));
    return state.has_value();
}

// The same while the game runs: the feature has left a campaign for another, and has paid what that one owed. False when
// it could go on where it was in the next one.
bool AbstractFeature<>::SetAsideBefore(const std::string& next) {
    const std::optional<std::string> before = SavedState();
    if (before == next) return true;
    const std::int32_t nextId = next.empty() ? 0 : CampaignIn(next).Id;
    const SavedCampaign left = before ? CampaignIn(*before) : SavedCampaign();
    if (left.Id == nextId) return true;
    CampaignsSetAside aside(_context.Player, SerializationKey());
    if (left.Id != 0 && !left.IsRunning) {
        aside.Add(*before);
        aside.Save();
    }
    // Say 7 is over and `next` is a new state of 9, while an older state of 9 is set aside and
    // still running. Then 7 is set aside and the answer is false; SerializeState empties the save,
    // and the next Update loads again, which lets ChangeCampaign bring the older 9 back.
    return nextId == 0 || !aside.Has([&](const std::string& each) {
        const SavedCampaign campaign = CampaignIn(each);
        return campaign.Id == nextId && campaign.IsRunning && !campaign.GivesWay;
    });
}

// Takes the text last saved, not the feature's values in memory, and leaves the save itself in
// place.
void AbstractFeature<>::SetPresentAside() {
    const std::optional<std::string> present = SavedState();
    if (!present) return;
    CampaignsSetAside aside(_context.Player, SerializationKey());
    aside.Add(*present);
    aside.Save();
}

const std::string& AbstractFeature<>::SerializationKey() const {
    return _options.SerializationKey.empty() ? Tag() : _options.SerializationKey;
}

void AbstractFeature<>::SerializeState() {
    try {
        const std::string state = Serialize();
        Logging::Log(Logger(), LogLevel::Trace, {}, "Serialize: {State}", state);
        // The clock has been put right meanwhile: the feature goes on where it was in that campaign.
        _isRefetchDue = !SetAsideBefore(state);
        _context.Player.Features().SetState(SerializationKey(), _isRefetchDue ? std::string() : state);
    } catch (...) {
        LogFailure("SerializeState", engine::Error::current());
    }
}

bool AbstractFeature<>::RecomputeEnabled() {
    const bool hasDependency = !_dependency || _dependency->IsInitializedAndEnabled();
    bool isForPlayer = false;
    // A query or test that fails leaves isForPlayer false, so the feature is off until a later
    // test succeeds.
    Guarded("UpdateEnabled", [&] { isForPlayer = UpdateEnabled(*_context.SegmentQueryable.Query()); });
    _isEnabled = isForPlayer && hasDependency;
    return IsEnabled();
}

void AbstractFeature<>::RaiseEnabled(bool enabled) {
    Logging::Log(Logger(), LogLevel::Information, {}, "Feature is {Enabled}", enabled ? "ON" : "OFF");
    if (enabled) {
        Guarded("OnEnable", [this] { OnEnable(); });
    } else {
        Guarded("OnDisable", [this] { OnDisable(); });
    }
}

// False during a load, so that a half-read state is neither updated nor saved over the stored one.
bool AbstractFeature<>::IsRunning() const {
    return _isInitialized && !IsOff() && !_isInitializing && !_isFetching;
}

void AbstractFeature<>::SerializeChanges() {
    // IsRunning must be asked first: a change made during a load then keeps its mark and is saved
    // once the load is over.
    if (IsRunning() && std::exchange(_isDirty, false)) SerializeState();
}

void AbstractFeature<>::Update() {
    if (!IsRunning()) return;
    // Goes before the test of _isRefetchDue because a save can set it.
    SerializeChanges();
    if (std::exchange(_isRefetchDue, false)) return RefetchAsync({}).forget();

    const bool wasEnabled = IsEnabled();
    const bool isEnabled = RecomputeEnabled();
    if (isEnabled != wasEnabled) {
        RaiseEnabled(isEnabled);
        _isChanged = true;
    }
    TellOfChange();
    if ((!isEnabled && !IsUpdatedWhileDisabled()) || _updateIntervalMs < 0) return;

    const std::int32_t now = engine::Session::current().clock().tick();
    // Subtracted without sign because the tick may wrap round: from 2147483000 to -2147483296
    // gives 1000 ms, where signed arithmetic would overflow.
    const auto passed = static_cast<std::int32_t>(static_cast<std::uint32_t>(now) -
                                                  static_cast<std::uint32_t>(_lastUpdateTs));
    // 0 means no update yet, so the first one isn't held back. After that more than the interval
    // must have passed: with 500, a difference of 500 still waits and 501 doesn't.
    if (_lastUpdateTs != 0 && _updateIntervalMs >= passed) return;
    _lastUpdateTs = now;
    Guarded("OnUpdate", [this] { OnUpdate(); });
}

void AbstractFeature<>::TellOfChange() {
    // Several changes between two updates make one call. The mark is cleared first, so that a
    // change made inside OnChanged is told at a later Update.
    if (std::exchange(_isChanged, false)) Guarded("OnChanged", [this] { OnChanged(); });
}

void AbstractFeature<>::SetPaused(bool paused) {
    if (paused == _isPaused) return;
    _isPaused = paused;
    Logging::Log(Logger(), LogLevel::Information, {}, "Feature is {Paused}", paused ? "PAUSED" : "UNPAUSED");
    Guarded("OnPaused", [this, paused] { OnPaused(paused); });
    _isChanged = true;
}

void AbstractFeature<>::OnTrigger(FeatureTrigger& trigger) {
    if (!IsInitializedAndEnabled()) return;
    Logging::Log(Logger(), LogLevel::Debug, {}, "Trigger {TriggerId} impression", trigger.Id());
    Guarded("OnTrigger", [&] { OnImpression(trigger); });
}

// The feature must have started, but needn't be on for the player. OnPurchase isn't guarded as
// other hooks are, so its errors reach the caller, as the refusal does.
engine::Task<void> AbstractFeature<>::Consume(Purchasing::PurchaseResultPtr result) {
    co_await _initEnded.task();
    if (!_isInitialized)
        throw engine::Error::invalidOperation(Tag() + " can't take the purchase " + result->ToString());
    Logging::Log(Logger(), LogLevel::Trace, {}, "{MethodName}({PurchaseResult})", "OnPurchase",
                 result->ToString());
    OnPurchase(result);
}

// Once the feature is initialized, the action runs at once and its errors reach the caller; before
// that it is queued, and its errors are only logged.
void AbstractFeature<>::InvokeWhenInitialized(std::function<void()> action) {
    if (!action) return;
    if (_isInitialized) return action();
    _initActions.push_back(std::move(action));
}

}  // namespace Kestrova::Features
