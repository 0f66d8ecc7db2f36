#pragma once

#include <map>
#include <memory>
#include <set>
#include <vector>

#include "data/api/images.h"
#include "engine/base/cancel.h"
#include "features/api/feature_campaigns.h"
#include "features/api/product_feature.h"
#include "lobby/api/in_app_messages.h"
#include "promotions/messages/in_app_config.h"
#include "store/api/in_app_triggers.h"
#include "store/api/promo_cooldown.h"

namespace Kestrova::Tillwick {

// Field names are keys of the player's save.
struct InAppMessageUsage {
    ENGINE_RECORD(InAppMessageUsage)
    std::int32_t id = 0;
    std::int32_t l = 0;   // the player's level then
    std::int64_t ts = 0;  // Unix seconds
    bool c = false;       // he has had its reward
};
struct InAppMessagesFeatureState {
    ENGINE_RECORD(InAppMessagesFeatureState)
    std::vector<InAppMessageUsage> u;
};

class InAppMessagesFeature;

// Something that the player is told: with a picture, a button, and perhaps a reward.
class InAppMessage final : public Features::FeatureCampaign<> {
public:
    InAppMessage(InAppMessagesFeature& feature, const InAppMessageDto& config);

    const InAppMessageDto& Config() const { return _config; }
    std::string HeaderText() const;
    std::string BodyText() const;
    std::string ButtonText() const;
    // In the player's language where there is one, and the one for everybody.
    std::string LocalizedImageUrl() const;
    const std::string& ImageUrl() const { return _imageUrl; }
    SkuBundle Reward() const { return _config.r.Filtered(); }
    engine::TimeSpan TimeLeft() const;
    // It's the time for it, and the player is far enough.
    bool IsDue() const;
    bool ShowsClose() const;
    InAppTriggersData GetTriggerData() const;

    // Counts the ads that its buttons lead to, in this run.
    bool IsAdDue() const { return _adsSeen == 0 || _adsSeen >= _config.adc; }
    void CountAd() { _adsSeen = _adsSeen > 0 && _adsSeen >= _config.adc ? 1 : _adsSeen + 1; }

private:
    InAppMessagesFeature& _feature;
    const InAppMessageDto _config;
    std::string _imageUrl;
    std::int32_t _adsSeen = 0;
};

// Messages that the configuration brings, when they come, and which of them the player has seen.
class InAppMessagesFeature final : public AbstractFeature<InAppConfig, InAppMessagesFeatureState>,
                                   public IInAppMessages {
public:
    using Messages = std::vector<InAppMessage*>;

    InAppMessagesFeature(FeatureContext& context, Assets::IImageLoader& images,
                         IPromoGlobalCooldownProvider& cooldown);
    ~InAppMessagesFeature() override { _life.cancel(); }

    void RunImmediate(std::int32_t id, Tracking::FunnelPtr funnel, bool allowClosure) override;
    bool Run(std::int32_t id, Tracking::FunnelPtr funnel, std::function<void()> onClicked) override;

    InAppMessage* TryGetInApp(std::int32_t id) const;
    bool HasActiveInApp(std::int32_t id) const override;
    // Those whose time has come, by id. Each of them counts as having come.
    Messages GetLoginInApps();
    Messages GetAfterLevelInApps();
    Messages TryGetInApp(InAppTriggerTypes trigger);

    const InAppMessageUsage* TryGetUsageInfo(std::int32_t id) const;
    // It was shown; remembered where that matters.
    void SetUsed(const InAppMessage& message);
    // False when there is none, or he has had it.
    bool TryCollectReward(const InAppMessage& message, const Tracking::FunnelPtr& funnel);
    // In the player's language where there is one. None when it can't be had in that time; 0 for as long as it takes.
    engine::Task<Assets::SpriteReferencePtr> LoadPicture(const InAppMessage& message,
                                                         Actions::AsyncActionPriority priority,
                                                         engine::TimeSpan timeout);

protected:
    engine::Task<void> InitializeAsync(std::shared_ptr<const InAppConfig> config,
                                       engine::CancelToken token) override;
    engine::Task<void> FetchAsync(std::optional<InAppMessagesFeatureState> state,
                                  engine::CancelToken token) override;
    std::optional<InAppMessagesFeatureState> GetFeatureState() override;

private:
    friend class InAppMessage;
    bool IsForPlayer(const InAppMessage& message) const;
    // By what is remembered of its last use.
    bool IsFrequent(InAppLoginTrigger frequency, const InAppMessage& message) const;
    bool IsAfterLevel(const InAppMessage& message) const;
    bool MayCome(const InAppMessage& message, const char* moment);
    Messages Collect(const std::function<bool(const InAppMessage&)>& test);
    void Remember(const InAppMessage& message, bool hasReward);
    static engine::Task<void> Prewarm(InAppMessagesFeature* self, const InAppMessage* message);

    Assets::IImageLoader& _images;
    IPromoGlobalCooldownProvider& _cooldown;
    std::vector<std::unique_ptr<InAppMessage>> _messages;  // by id
    std::map<std::int32_t, InAppMessageUsage> _usages;
    std::set<std::string> _missingPictures;  // addresses; nobody asks for them again before the next start
    engine::CancelSource _life;
    std::int32_t _levelAtSessionStart = 0, _levelsCompleted = 0, _levelsStarted = 0;
};

}  // namespace Kestrova::Tillwick
