#pragma once

#include <algorithm>
#include <concepts>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "core/api/object_collection.h"
#include "engine/base/datetime.h"
#include "features/api/abstract_feature.h"
#include "features/api/feature_config.h"
#include "features/api/feature_triggers.h"

// Most features run as campaigns: stretches of time with a configuration of their own, each aimed at segments, perhaps
// coming again and again. A feature has one active campaign, the best that applies to the player, or a set of them.

namespace Kestrova::Features {

class ICampaignContext;

template <class... Types>
class FeatureCampaign;

// A campaign, active or not. It belongs to its feature and lives as long.
template <>
class FeatureCampaign<> : public Segments::ISegmentFilterable {
public:
    // Built in code: always running, for nobody until `SetSegments`.
    FeatureCampaign(IFeatureCampaignContext& feature, std::int32_t id);
    FeatureCampaign(IFeatureCampaignContext& feature, const FeatureCampaignDto& config);
    FeatureCampaign(const FeatureCampaign&) = delete;

    std::int32_t Id() const { return _id; }
    bool operator<(const FeatureCampaign& other) const { return _id < other._id; }
    const std::string& Name() const { return _name; }
    engine::DateTime StartTime() const { return _startTime; }
    void SetStartTime(engine::DateTime time) { _startTime = time; }
    engine::DateTime EndTime() const { return _endTime; }
    void SetEndTime(engine::DateTime time) { _endTime = time; }
    engine::TimeSpan Duration() const { return _duration; }  // zero for until the end
    engine::TimeSpan Cooldown() const { return _cooldown; }
    void SetCooldown(engine::TimeSpan cooldown) { _cooldown = cooldown; }

    std::span<const std::int32_t> Segments() const override { return _segments; }
    Segments::SegmentLogicGate SegmentsGate() const override { return _segmentsGate; }
    void SetSegments(std::vector<std::int32_t> segments, Segments::SegmentLogicGate gate);

    bool IsActive() const { return _isActive; }
    // DateTime::min() while it isn't active.
    engine::DateTime ActivateTime() const { return _isActive ? _activateTime : engine::DateTime::min(); }
    engine::TimeSpan TimeLeft() const;  // zero while it isn't active
    bool IsExpired() const;
    const FeatureTriggerCollection& Triggers() const { return _triggers; }

    // Between start and end.
    bool IsItsTime(engine::DateTime now) const { return _startTime <= now && now < _endTime; }
    // Whether it may be chosen at the moment: it's its time, and it isn't cooling down.
    bool Filter(engine::DateTime now) const;
    // Activates it when it may be.
    bool TryActivate(engine::DateTime now);
    bool TryDeactivate(engine::DateTime now);
    // Without asking.
    void SetActive(engine::DateTime now);
    void ResetActive(engine::DateTime now);
    // As if it had never been active.
    void Reset();

    // "{Spring (7), Active}"
    std::string ToString() const;

    virtual bool CanActivate(engine::DateTime now) const { return !_isActive && Filter(now); }
    virtual bool CanDeactivate(engine::DateTime now) const { return _isActive; }

protected:
    virtual void OnActivate(engine::DateTime now);
    virtual void OnDeactivate(engine::DateTime now);
    virtual void OnReset() {}

    IFeatureCampaignContext& Context() const { return _context; }
    KeyValue::DictionaryKeyValueStorage& Data() { return _data; }
    Logging::ILogger& Logger() const { return _context.Logger(); }
    Messaging::IMessenger& Messenger() const { return _context.Messenger(); }
    const IUrlResolver& UrlResolver() const { return _context.ContentUrlResolver(); }
    // For operations that make no sense after the end: true, with a warning, when it's over.
    bool CheckExpired(const char* methodName) const;
    void GoOnActive(engine::DateTime now, std::int64_t activatedAt);

private:
    friend class CampaignSelection;
    void MarkActive(engine::DateTime now);
    void MarkInactive(engine::DateTime now);
    engine::DateTime EndOfActivation() const;
    void CreateTriggers(const std::vector<FeatureTriggerDto>& triggers);

    IFeatureCampaignContext& _context;
    const std::int32_t _id;
    std::string _name;
    engine::DateTime _startTime = engine::DateTime::min(), _endTime = engine::DateTime::max();
    engine::TimeSpan _duration, _cooldown;
    std::vector<std::int32_t> _segments;
    Segments::SegmentLogicGate _segmentsGate = Segments::SegmentLogicGate::Nop;
    FeatureTriggerCollection _triggers;
    KeyValue::DictionaryKeyValueStorage _data;
    bool _isActive = false;
    engine::DateTime _activateTime;  // when it was activated, or deactivated
};
using AnyCampaign = FeatureCampaign<>;

// A campaign that is saved. `TState` is derived from FeatureCampaignState.
template <class TConfig, class TState>
class FeatureCampaign<TConfig, TState> : public FeatureCampaign<> {
public:
    using ConfigType = TConfig;
    using StateType = TState;
    using FeatureCampaign<>::FeatureCampaign;
    using FeatureCampaign<>::TryActivate;

    TState GetSerializableState() const {
        TState state;
        Serialize(state);
        return state;
    }
    // Goes on with a saved activation.
    bool TryActivate(engine::DateTime now, const TState& state) {
        if (!TryDeserialize(now, state)) return false;
        GoOnActive(now, state.tsa);
        return true;
    }

protected:
    // Overrides call it first.
    virtual void Serialize(TState& state) const {
        state.cid = Id();
        state.tsa = IsActive() ? ActivateTime().toUnixSeconds() : 0;
    }
    // Takes over the saved progress; false when the activation doesn't hold any more.
    virtual bool TryDeserialize(engine::DateTime now, const TState& state) = 0;
};

// The campaigns of a feature, and the rules by which they take turns. Templates stand in front of it.
class CampaignSelection {
public:
    virtual ~CampaignSelection() = default;

protected:
    static engine::DateTime Now();
    // False when there is one with this id.
    bool AddCampaign(std::unique_ptr<AnyCampaign> campaign) { return _campaigns.TryAdd(std::move(campaign)); }
    AnyCampaign* FindCampaign(std::int32_t id) const { return _campaigns.Find(id); }
    // By id.
    const std::vector<AnyCampaign*>& AllCampaigns() const { return _campaigns.Items(); }
    void ResetCampaigns();

    // Those that may run now, the best first: by the importance of the segment that they apply through, then by id.
    std::vector<AnyCampaign*> CandidatesAt(engine::DateTime now) const;
    // Ends the current campaign when it may end, and begins the first candidate that may begin. These answer whether
    // anything has changed.
    bool SelectAnew(engine::DateTime now, AnyCampaign*& current);
    // Leaves the current campaign unless there is a better one, or it's no candidate any more.
    bool SelectBetter(engine::DateTime now, AnyCampaign*& current);
    bool SelectAll(engine::DateTime now, std::vector<AnyCampaign*>& current);

    virtual std::vector<AnyCampaign*> Candidates(engine::DateTime now) = 0;
    virtual void Started(AnyCampaign& campaign) = 0;
    virtual void Completed(AnyCampaign& campaign) = 0;
    virtual Logging::ILogger& CampaignLogger() = 0;
    virtual Segments::SegmentQueryPtr PlayerSegments() const = 0;

private:
    void Begin(AnyCampaign& campaign, engine::DateTime now);
    void End(AnyCampaign& campaign, engine::DateTime now);
    template <class Call>
    bool Guarded(const char* name, Call call);

    Collections::SortedObjectCollection<AnyCampaign> _campaigns;
};

// What both kinds of campaign features have in common. `TConfig` has an array `c` of the campaign's records.
template <class TConfig, class TState, class TCampaign>
class CampaignFeature : public AbstractFeature<TConfig, TState>, protected CampaignSelection {
public:
    using AbstractFeature<TConfig, TState>::AbstractFeature;
    using CampaignDto = typename TCampaign::ConfigType;
    using CampaignState = typename TCampaign::StateType;

    TCampaign* GetCampaign(std::int32_t id) const { return Cast(FindCampaign(id)); }
    std::vector<TCampaign*> Campaigns() const {
        std::vector<TCampaign*> campaigns;
        for (const auto& campaign : AllCampaigns()) campaigns.push_back(Cast(campaign));
        return campaigns;
    }
    // Whether the campaign is running for the player.
    virtual bool IsCampaignEnabled(const TCampaign* campaign) const {
        return campaign && this->IsInitializedAndEnabled();
    }
    // For what only a running campaign may do: false, with a warning, when it isn't one.
    bool CheckEnabled(const TCampaign& campaign, const char* methodName) {
        if (IsCampaignEnabled(&campaign)) return true;
        Logging::Log(this->Logger(), Logging::LogLevel::Warning, {},
                     "{MethodName} called on a disabled campaign: '{CampaignName}' ({CampaignId})",
                     methodName, campaign.Name(), campaign.Id());
        return false;
    }

protected:
    // None leaves the record out.
    virtual std::unique_ptr<TCampaign> CreateCampaign(const CampaignDto& config) = 0;
    virtual void OnCampaignStarted(TCampaign& campaign) {}
    virtual void OnCampaignCompleted(TCampaign& campaign) {}
    // In the order in which they are preferred.
    virtual std::vector<TCampaign*> FilterCampaigns(engine::DateTime now) {
        std::vector<TCampaign*> campaigns;
        for (AnyCampaign* campaign : CandidatesAt(now)) campaigns.push_back(Cast(campaign));
        return campaigns;
    }

    engine::Task<void> InitializeAsync(std::shared_ptr<const TConfig> config,
                                       engine::CancelToken token) override {
        for (const auto& record : config->c) {
            try {
                std::unique_ptr<TCampaign> campaign = CreateCampaign(record);
                if (!campaign) continue;
                const std::string name = campaign->Name();
                if (!AddCampaign(std::move(campaign))) {
                    Logging::Log(this->Logger(), Logging::LogLevel::Error, {},
                                 "Failed to add campaign '{CampaignName}' ({CampaignId}) because a campaign "
                                 "with the same "
                                 "ID already exists",
                                 name, record.id);
                }
            } catch (...) {
                this->LogFailure("CreateCampaign", engine::Error::current());
            }
        }
        return engine::doneTask();
    }
    // Overrides call it first.
    engine::Task<void> FetchAsync(std::optional<TState> state, engine::CancelToken token) override {
        if (this->IsInitialized()) this->ResetCampaigns();
        ForgetActive();
        if (state) {
            try {
                Restore(*state);
            } catch (...) {
                this->LogFailure("TryRestoreCampaign", engine::Error::current());
            }
        }
        return engine::doneTask();
    }
    // For `CampaignIn`.
    SavedCampaign Saved(std::int32_t id, LateReward owed = {}) const {
        const TCampaign* campaign = GetCampaign(id);
        return {id, campaign && campaign->IsItsTime(this->Now()), std::move(owed)};
    }
    static TCampaign* Cast(AnyCampaign* campaign) { return static_cast<TCampaign*>(campaign); }

private:
    // No campaign is active, as before the first choice.
    virtual void ForgetActive() {}
    // Makes the campaigns active that were so in the saved state.
    virtual void Restore(const TState& state) {}
    std::vector<AnyCampaign*> Candidates(engine::DateTime now) override {
        const std::vector<TCampaign*> campaigns = FilterCampaigns(now);
        return {campaigns.begin(), campaigns.end()};
    }
    void Started(AnyCampaign& campaign) override { OnCampaignStarted(static_cast<TCampaign&>(campaign)); }
    void Completed(AnyCampaign& campaign) override { OnCampaignCompleted(static_cast<TCampaign&>(campaign)); }
    Logging::ILogger& CampaignLogger() override { return this->Logger(); }
    Segments::SegmentQueryPtr PlayerSegments() const override { return this->SegmentQueryable().Query(); }
};

// A feature with one active campaign. It's restored from the saved state, and chosen anew when there is none.
template <class TConfig, class TState, class TCampaign>
class AbstractFeature<TConfig, TState, TCampaign> : public CampaignFeature<TConfig, TState, TCampaign> {
public:
    using Base = CampaignFeature<TConfig, TState, TCampaign>;
    using Base::Base;

    TCampaign* ActiveCampaign() const { return Base::Cast(_activeCampaign); }
    // The active campaign, also past its end; a new one when there is none.
    TCampaign* TryGetCampaign() { return Select(false); }
    // The same, but the active campaign gives way to a better one, and goes when it no longer applies.
    TCampaign* TryUpdateCampaign() { return Select(true); }
    void StartNewCampaign() {
        if (!this->IsInitializedAndEnabled()) return;
        NoteChange(this->SelectAnew(this->Now(), _activeCampaign));
        if (!_activeCampaign) Logging::Info(this->Logger(), "No active campaign(s) selected");
    }
    bool IsCampaignEnabled(const TCampaign* campaign) const override {
        return Base::IsCampaignEnabled(campaign) && campaign == _activeCampaign;
    }

protected:
    // The saved state of the active campaign in that of the feature.
    virtual std::optional<typename Base::CampaignState> TryDeserializeCampaign(const TState& state) {
        return {};
    }

    void OnEnable() override {
        if (!_activeCampaign) StartNewCampaign();
    }

private:
    void ForgetActive() override { _activeCampaign = nullptr; }
    void Restore(const TState& state) override {
        const auto saved = TryDeserializeCampaign(state);
        TCampaign* campaign = saved ? this->GetCampaign(saved->cid) : nullptr;
        if (!campaign || !campaign->TryActivate(this->Now(), *saved)) return;
        _activeCampaign = campaign;
        this->SetChangedAndDirty();
    }
    TCampaign* Select(bool update) {
        if (!this->IsInitializedAndEnabled()) return nullptr;
        if (!_activeCampaign || !_activeCampaign->IsActive()) {
            NoteChange(this->SelectAnew(this->Now(), _activeCampaign));
        } else if (update) {
            NoteChange(this->SelectBetter(this->Now(), _activeCampaign));
        }
        return ActiveCampaign();
    }
    void NoteChange(bool changed) {
        if (changed) this->SetChangedAndDirty();
    }

    AnyCampaign* _activeCampaign = nullptr;
};

// A feature with any number of active campaigns: all that apply.
template <class TConfig, class TState, class TCampaign>
class MultiCampaignFeature : public CampaignFeature<TConfig, TState, TCampaign> {
public:
    using Base = CampaignFeature<TConfig, TState, TCampaign>;
    using Base::Base;

    std::vector<TCampaign*> ActiveCampaigns() const {
        std::vector<TCampaign*> campaigns;
        for (AnyCampaign* campaign : _activeCampaigns.value_or(std::vector<AnyCampaign*>())) {
            campaigns.push_back(Base::Cast(campaign));
        }
        return campaigns;
    }
    TCampaign* TryGetCampaign(std::int32_t id) {
        for (TCampaign* campaign : Chosen()) {
            if (campaign->Id() == id) return campaign;
        }
        return nullptr;
    }
    std::vector<TCampaign*> TryGetCampaigns() {
        std::vector<TCampaign*> campaigns = Chosen();
        std::erase_if(campaigns, [](const TCampaign* campaign) { return !campaign->IsActive(); });
        return campaigns;
    }
    void StartNewCampaigns() {
        if (!this->IsInitializedAndEnabled()) return;
        Choose();
        if (_activeCampaigns->empty()) Logging::Info(this->Logger(), "No active campaign(s) selected");
    }
    bool IsCampaignEnabled(const TCampaign* campaign) const override {
        const std::vector<TCampaign*> active = ActiveCampaigns();
        return Base::IsCampaignEnabled(campaign) && std::ranges::find(active, campaign) != active.end();
    }

protected:
    // The saved states of the active campaigns in that of the feature.
    virtual std::optional<std::vector<typename Base::CampaignState>> TryDeserializeCampaigns(
        const TState& state) {
        return {};
    }

    void OnEnable() override {
        if (!_activeCampaigns) StartNewCampaigns();
    }

private:
    void ForgetActive() override { _activeCampaigns.reset(); }
    void Restore(const TState& state) override {
        const auto saved = TryDeserializeCampaigns(state);
        if (!saved) return;
        _activeCampaigns.emplace();
        for (const auto& campaignState : *saved) {
            try {
                TCampaign* campaign = this->GetCampaign(campaignState.cid);
                if (campaign && campaign->TryActivate(this->Now(), campaignState))
                    _activeCampaigns->push_back(campaign);
            } catch (...) {
                // The others keep their progress.
                this->LogFailure("TryRestoreCampaign", engine::Error::current());
            }
        }
    }
    std::vector<TCampaign*> Chosen() {
        if (!this->IsInitializedAndEnabled()) return {};
        if (!_activeCampaigns) Choose();
        return ActiveCampaigns();
    }
    void Choose() {
        if (!_activeCampaigns) _activeCampaigns.emplace();
        if (this->SelectAll(this->Now(), *_activeCampaigns)) this->SetChangedAndDirty();
    }

    std::optional<std::vector<AnyCampaign*>> _activeCampaigns;  // none before the first choice
};

}  // namespace Kestrova::Features
