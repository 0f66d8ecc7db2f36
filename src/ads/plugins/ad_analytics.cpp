/*
 * Turns callbacks about ads into analytics events. The callbacks let Begin fill in the unit and
 * the funnel, add parameters of their own, have AddSummary pack smaller details into numbered
 * texts, and then send the event; OnAdPresentCompleted does without the summary. OnAdPaid also
 * adds up the revenue behind AverageValue and sends two or three events for one impression. The
 * summary can list the values of ad units only after OnInitialize has stored the units.
 */
#include "ads/plugins/ad_analytics.h"

#include "engine/base/format.h"

namespace Kestrova::Ads::Analytics {
namespace {

// Id is compared with AdUnitName(), Event goes out as the readable name, and Short begins the keys
// under which AddSummary lists unit values.
struct Names {
    std::string_view Id, Event, Short;
};
constexpr Names names[] = {
    {"MRec", "mrec", "mr"},
    {"Banner", "banner", "bn"},
    {"AppOpen", "appopen", "ao"},
    {"Native", "native", "na"},
    {"AudioIcon", "audio_icon", "ai"},
    {"Interstitial", "interstitial", "is"},
    {"Offerwall", "offerwall", "ow"},
    {"RewardedVideo", "rewarded", "rv"},
    {"RewardedInterstitial", "__RewardedInterstitial", "ri"},
};

const Names& NamesOf(const AdUnitDefinition& unit) {
    for (const Names& one : names) {
        if (one.Id == unit.AdUnitName()) return one;
    }
    // Without a match the first row answers, so putting another row on top changes how unlisted
    // units are reported.
    return names[0];
}

// Events take texts of about a hundred characters: what is longer goes on in the next parameter.
class NumberedParameters {
public:
    explicit NumberedParameters(Kestrova::Analytics::AnalyticsEventBuilder& event) : _event(event) {}
    // The last text is still held when the adding ends, so the destructor hands it over. The
    // object must therefore be gone before the event is sent; AddSummary sees to that by keeping
    // it as a local.
    ~NumberedParameters() { Flush(); }
    void Add(const std::string& piece) {
        // Checked before appending, so that a piece is never split: with 90 characters held, a
        // piece of 20 would make 110, so the 90 go out and the 20 open the next parameter. Exactly
        // 100 still fit.
        if (_text.size() + piece.size() > 100) Flush();
        _text += piece;
    }

private:
    void Flush() {
        // The count rises before it is used, so the numbers start at 1, and the exchange leaves an
        // empty text for the next round.
        _event.AddParameter("extra_params_" + std::to_string(++_count), std::exchange(_text, {}));
    }

    // The builder has to outlive this object, whose destructor still writes to it.
    Kestrova::Analytics::AnalyticsEventBuilder& _event;
    std::string _text;
    int _count = 0;
};

}  // namespace

// Leaves the sending to the caller, who can go on adding parameters to the returned event.
AdAnalyticsPlugin::Event AdAnalyticsPlugin::Begin(const char* name, const AdUnitDefinition& unit,
                                                  const Tracking::FunnelPtr& funnel) const {
    Event event = GetEventBuilder(_analytics, name);
    event.AddParameter("ad_platform", ProviderId)
        .AddParameter("ad_unit_id", unit.AdUnitId)
        .AddParameter("ad_unit_name", std::string(NamesOf(unit).Event))
        .AddParameter("ad_tag", unit.SegmentName());
    // Without a funnel both parameters are left out rather than sent empty.
    if (funnel) event.AddParameter("funnel", funnel->Id()).AddParameter("funnel_trigger", funnel->Trigger);
    return event;
}

AdAnalyticsPlugin::Event AdAnalyticsPlugin::Begin(const char* name, const AdPresentResult& present) const {
    return Begin(name, present.AdUnit(), present.Funnel());
}

// A null argument leaves out its part: a failed load passes neither, so only the properties
// remain. Whoever passes present has to pass ad as well, because the format is read from it unless
// an override replaces it.
void AdAnalyticsPlugin::AddSummary(Event& event, const AdInfo* ad, const AdPresentResult* present) const {
    NumberedParameters parameters(event);
    if (present) {
        // After an override, rat names the unit that was asked for and adf what came instead: an
        // interstitial replaced by a rewarded video gives rat:interstitial and adf:rv_override.
        // Without an override, shown stays null and adf is the ad's own format.
        const AdUnitDefinition* asked = present->Override().OriginalAdUnit;
        parameters.Add("rat:" + std::string(NamesOf(asked ? *asked : present->AdUnit()).Event) + ";");
        const AdUnitType* shown = asked ? present->AdUnit().Type : nullptr;
        const std::string format = shown == &AdUnitTypes::RewardedVideo  ? "rv_override"
                                   : shown == &AdUnitTypes::Interstitial ? "inter_override"
                                                                         : ad->AdFormat;
        parameters.Add("adf:" + format + ";");
    }
    if (ad) {
        if (ad->LoadFunnel) parameters.Add("load_funnel:" + ad->LoadFunnel->Id() + ";");
        if (!ad->CreativeId.empty()) parameters.Add("cid:" + ad->CreativeId + ";");
        for (const auto& [name, value] : ad->ExtraData()) {
            if (!value.empty()) parameters.Add(std::string(name) + ":" + std::string(value) + ";");
        }
    }
    for (const auto& [key, value] : _properties) parameters.Add(key + ":" + value + ";");
    // Unit values go only with events about a presentation, and not before OnInitialize has run.
    if (!present || !_units) return;
    for (const AdUnitValue& unit : _units->Values()) {
        if (unit.Value <= 0) continue;
        const std::string name = std::string(NamesOf(*unit.Unit).Short) + std::to_string(unit.Unit->Segment);
        // Id and value form one piece so that they land in the same parameter. For a rewarded
        // video unit of segment 2, the keys are rv2 for the id and vrv2 for the value.
        parameters.Add(name + ":" + unit.Unit->AdUnitId + ";v" + name + ":" +
                       engine::format("{0:F8}", {unit.Value}) + ";");
    }
}

void AdAnalyticsPlugin::OnAdLoaded(const AdUnitDefinition& unit, const AdInfo& ad) {
    Event event = Begin("ad_loaded", unit, ad.LoadFunnel);
    event.AddParameter("ad_format", ad.AdFormat);
    AddSummary(event, &ad, nullptr);
    event.Send();
}

void AdAnalyticsPlugin::OnAdLoadFailed(const AdUnitDefinition& unit, const Tracking::FunnelPtr& funnel,
                                       const AdError& error) {
    // OnAdPresentFailed uses the same event name but adds a placement, which tells the two kinds
    // of failure apart.
    Event event = Begin("ad_error", unit, funnel);
    event.AddParameter("code", error.ErrorCode).AddParameter("message", error.ErrorMessage);
    AddSummary(event, nullptr, nullptr);
    event.Send();
}

// The show, shown and clicked events differ in name only, so a parameter added here reaches all
// three.
void AdAnalyticsPlugin::SendShow(const char* name, const AdPresentResult& present) const {
    Event event = Begin(name, present);
    event.AddParameter("ad_format", present.Ad().AdFormat).AddParameter("placement", present.Placement());
    AddSummary(event, &present.Ad(), &present);
    event.Send();
}

void AdAnalyticsPlugin::OnAdPaid(const AdPresentResult& present) {
    const AdInfo& ad = present.Ad();
    // Banners are reported as well but stay out of both the sum and the count, so they do not move
    // AverageValue.
    if (present.AdUnit().Type != &AdUnitTypes::Banner) {
        _revenue += ad.Revenue;
        ++_paidAds;
    }
    Event event = Begin("ad_impression", present);
    event.AddParameter("ad_format", ad.AdFormat)
        .AddParameter("ad_source", ad.AdSource)
        .AddParameter("placement", present.Placement())
        .AddParameter("value", ad.Revenue)
        .AddParameter("value_precision", ad.RevenuePrecision)
        .AddParameter("currency", Currency);
    AddSummary(event, &ad, &present);
    event.Send();

    // Built without Begin and AddSummary, so this event carries neither the funnel nor the
    // properties.
    GetEventBuilder(_analytics, "custom_ad_impression")
        .AddParameter("ad_platform", ProviderId)
        .AddParameter("ad_unit_name", present.AdUnit().AdUnitId)
        .AddParameter("ad_format", ad.AdFormat)
        .AddParameter("placement", present.Placement())
        .AddParameter("ad_source", ad.AdSource)
        .AddParameter("value", ad.Revenue)
        .AddParameter("currency", Currency)
        .Send();

    const AdOverrideInfo& asked = present.Override();
    // Only an ad that replaced another gets the third event, which puts the value of the original
    // beside the revenue of the ad that was shown.
    if (!asked.OriginalAdUnit) return;
    Event instead = Begin("ad_override", present);
    instead.AddParameter("original_ad_unit_name", std::string(NamesOf(*asked.OriginalAdUnit).Event))
        .AddParameter("ad_revenue", asked.OriginalAdValue)
        .AddParameter("ad_revenue_override", ad.Revenue);
    AddSummary(instead, &ad, &present);
    instead.Send();
}

void AdAnalyticsPlugin::OnAdDismissed(const AdPresentResult& present) {
    Event event = Begin("ad_closed", present);
    event.AddParameter("ad_format", present.Ad().AdFormat).AddParameter("placement", present.Placement());
    if (!present.DismissReason().empty()) event.AddParameter("reason", present.DismissReason());
    AddSummary(event, &present.Ad(), &present);
    event.Send();
}

void AdAnalyticsPlugin::OnAdPresentFailed(const AdPresentResult& present, const AdError& error) {
    Event event = Begin("ad_error", present);
    event.AddParameter("ad_format", present.Ad().AdFormat)
        .AddParameter("ad_source", present.Ad().AdSource)
        .AddParameter("placement", present.Placement())
        .AddParameter("code", error.ErrorCode)
        .AddParameter("message", error.ErrorMessage);
    AddSummary(event, &present.Ad(), &present);
    event.Send();
}

void AdAnalyticsPlugin::OnAdPresentCompleted(const AdPresentResult& present) {
    Event event = Begin("ad_completed", present);
    event.AddParameter("ad_format", present.Ad().AdFormat)
        .AddParameter("ad_source", present.Ad().AdSource)
        .AddParameter("duration", present.Duration())
        .AddParameter("placement", present.Placement())
        .AddParameter("reward_granted", present.IsRewarded());
    // The text of the error goes under "error" here, while the ad_error events use "message".
    if (const auto& error = present.Error())
        event.AddParameter("code", error->ErrorCode).AddParameter("error", error->ErrorMessage);
    // The event log takes the place of the summary, so the properties do not go along with this
    // event.
    event.AddParameter("additional_info", present.EventLog()).Send();
}

}  // namespace Kestrova::Ads::Analytics
