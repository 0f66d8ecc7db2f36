/*
 * Registers the segment properties that depend on this game's own features, purchases and farms.
 * Add() stores a creator for each property name; the creator turns the arguments of a condition
 * into an expression, which looks at the player when it is evaluated. The lambdas and expressions
 * keep references to the services, the core player and the game's player, so these must live as
 * long as the factory and whatever it has created. An empty optional stands for a value that can't
 * be told yet, such as that of a feature that isn't registered.
 */
#include "app/segment_properties.h"

#include <algorithm>

#include "ads/api/ad_values.h"
#include "engine/base/session.h"
#include "engine/base/text.h"
#include "features/api/app_info.h"
#include "player/api/player.h"
#include "seasonal/api/pipkins_pass.h"
#include "store/api/piggy_bank.h"
#include "store/api/vip_benefits.h"

namespace Kestrova::Tillwick {

using engine::TimeSpan;
using Segments::PropertyExpressions::SegmentPropertyExpression;
using Segments::PropertyExpressions::SegmentPropertyExpressionFactory;
using Segments::PropertyExpressions::SegmentPropertyFactoryDelegate;
using Segments::PropertyExpressions::SegmentPropertyPtr;
namespace Expressions = Segments::PropertyExpressions;

namespace {

// "farm_a,farm_b/farm_c": the player has completed all farms of the first list and none of the second.
class CompletedFarms final : public SegmentPropertyExpression {
public:
    CompletedFarms(std::string name, std::vector<std::string> include, std::vector<std::string> exclude,
                   const Player& player)
        : SegmentPropertyExpression(std::move(name)),
          _include(std::move(include)),
          _exclude(std::move(exclude)),
          _player(player) {}
    bool Evaluate() const override {
        const auto isCompleted = [this](const std::string& farm) {
            return _player.DidFarmMarkedCompleted(farm);
        };
        // An empty list sets no condition: with "/farm_c" the first list is empty, and the result
        // is true for everyone who hasn't completed farm_c. With "farm_a,farm_b/farm_c",
        // completing farm_c makes it false whatever else is done.
        return std::ranges::none_of(_exclude, isCompleted) && std::ranges::all_of(_include, isCompleted);
    }

private:
    std::vector<std::string> _include, _exclude;
    const Player& _player;
};

// Hours that are left of a timed item.
class TimeLeft final : public SegmentPropertyExpression {
public:
    TimeLeft(std::string name, TimeSpan least, TimeSpan most, IPlayerInventory& inventory, SkuId item)
        : SegmentPropertyExpression(std::move(name)),
          _least(least),
          _most(most),
          _inventory(inventory),
          _item(item) {}
    bool Evaluate() const override {
        // A player without the item is outside of every range, even one that begins at 0 hours.
        if (!_inventory.Contains(_item)) return false;
        const TimeSpan left = _inventory.GetTimer(_item);
        // Both ends belong to the range: for 2 to 24 hours, exactly 24 hours left still count, and
        // one second more doesn't.
        return _least <= left && left <= _most;
    }

private:
    TimeSpan _least, _most;
    IPlayerInventory& _inventory;
    SkuId _item;
};

// An error says which property of which segment it is about.
void Add(SegmentPropertyExpressionFactory& factory, const char* property,
         SegmentPropertyFactoryDelegate create) {
    // Only exceptions are wrapped. A creator that returns null for arguments it can't use passes
    // through unchanged.
    factory.Add(property, [create = std::move(create)](const std::string& name, std::string_view arguments) {
        try {
            return create(name, arguments);
        } catch (...) {
            // The first error is kept as the inner one, so its kind and text aren't lost behind
            // the new message.
            throw engine::Error(engine::ErrorKind::InvalidData, "Failed to parse segment property " + name +
                                                                    " from expression '" +
                                                                    std::string(arguments) + "'")
                .withInner(engine::Error::current());
        }
    });
}

// Without a payment there is no number of days, rather than 0, which would look like a purchase
// made today.
std::optional<int> DaysSince(const PlayerPayment* payment) {
    if (!payment) return std::nullopt;
    return (engine::utcNow() - payment->Timestamp).days();
}

}  // namespace

void AddProductProperties(SegmentPropertyExpressionFactory& factory, IServiceProvider& services,
                          IPlayer& core, const Player& player) {
    // The feature is looked up inside the lambda, at each evaluation, so one that is registered
    // after this call is found too.
    Add(factory, "isPass", Expressions::Flag([&services]() -> std::optional<bool> {
            const auto* feature = services.Find<IPipkinsPassFeature>();
            return feature ? std::optional(feature->IsPass()) : std::nullopt;
        }));
    Add(factory, "SeasonCompleted", Expressions::Flag([&player] { return player.IsSeasonRoomCompleted(); }));
    Add(factory, "SeasonalList",
        [&player](const std::string& name, std::string_view arguments) -> SegmentPropertyPtr {
            // "farm_a,farm_b" has no slash: the first substr() then takes the whole text, and the
            // second list is parsed from nothing.
            const std::size_t slash = arguments.find('/');
            auto include = Expressions::ParseStringList(arguments.substr(0, slash));
            auto exclude =
                Expressions::ParseStringList(slash == arguments.npos ? "" : arguments.substr(slash + 1));
            // Two empty lists would be true for every player, so no expression is made of them.
            if (include.empty() && exclude.empty()) return nullptr;
            return std::make_unique<CompletedFarms>(name, std::move(include), std::move(exclude), player);
        });
    Add(factory, "DaysSinceLastPiggy", Expressions::IntegerRange([&core] {
            return DaysSince(core.Payments().GetLastPurchase(PaymentPageTypes::Piggy));
        }));
    Add(factory, "PiggyIdRange", Expressions::IntegerRange([&services]() -> std::optional<int> {
            const auto* feature = services.Find<IPiggyBankFeature>();
            return feature ? std::optional(feature->NumberOfPurchases()) : std::nullopt;
        }));
    Add(factory, "NoAdsEndTimeRange",
        [&core](const std::string& name, std::string_view arguments) -> SegmentPropertyPtr {
            // The range is given in whole hours and turned into time spans once, here: a pair of 1
            // and 48 compares the time left with 1 hour and with 2 days.
            const auto hours = Expressions::TryParseRangeInt(arguments);
            if (!hours) return nullptr;
            // Without an upper end it would lie beyond all times.
            if (TimeSpan::fromHours(hours->second) == TimeSpan::max())
                throw engine::Error(engine::ErrorKind::Overflow);
            return std::make_unique<TimeLeft>(name, TimeSpan::fromHours(hours->first),
                                              TimeSpan::fromHours(hours->second), core.Inventory(),
                                              SkuId::NoAds);
        });
    // Counts the payments of the pass page. A player without any has the value 0, unlike the days
    // since the last piggy, which have no value then.
    Add(factory, "PipkinsPassPurchaseRange", Expressions::IntegerRange([&core]() -> std::optional<int> {
            const auto& payments = core.Payments();
            return static_cast<int>(
                std::count_if(payments.begin(), payments.end(), [](const PlayerPayment& payment) {
                    return payment.PaymentPageId == static_cast<int>(PaymentPageTypes::Pass);
                }));
        }));
    Add(factory, "VipSubscriber", Expressions::Flag([&services]() -> std::optional<bool> {
            const auto* feature = services.Find<IVipBenefitsFeature>();
            return feature ? std::optional(feature->IsVipSubscriptionActive()) : std::nullopt;
        }));
    Add(factory, "AvgEcpm", Expressions::DoubleRange([&services]() -> std::optional<double> {
            const auto* app = services.Find<IAppInfo>();
            // The ad values are asked for only after the app info says that it is initialized.
            const auto* ads = app && app->IsInitialized() ? services.Find<IAdValues>() : nullptr;
            // The average is scaled to a thousand: 0.002 becomes 2. Zero or less, which is also
            // what missing ad values give, counts as no value, so that such a player doesn't fall
            // into a range that begins at 0.
            const double value = ads ? ads->AverageValue() * 1000 : 0;
            return value > 0 ? std::optional(value) : std::nullopt;
        }));
}

}  // namespace Kestrova::Tillwick
