#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "core/api/funnel.h"
#include "engine/base/enum.h"

namespace Kestrova::Logging {
class ILogger;
}

namespace Kestrova::Features {

class FeatureTransactionManager;

// Hears how the transactions of a campaign go, with what they have collected.
class IFeatureTransactionCallbacks {
public:
    virtual ~IFeatureTransactionCallbacks() = default;
    virtual void OnTransactionStart(const std::string& tag, const Tracking::FunnelPtr& funnel) = 0;
    virtual void OnTransactionCommit(const std::string& tag, std::int32_t items,
                                     const Tracking::FunnelPtr& funnel) = 0;
    virtual void OnTransactionRollback(const std::string& tag, std::int32_t items,
                                       const Tracking::FunnelPtr& funnel) = 0;
};

// Items that are collected during one unit of play, such as a level, and count only when it succeeds. Ending it a second
// time in the same way does nothing, in the other way is an error.
class FeatureTransaction {
public:
    ENGINE_MEMBER_ENUM(StateId, std::int32_t, Pending, Committed, Cancelled, Disposed)

    const std::string& Tag() const { return _tag; }
    std::int32_t ItemCount() const { return _itemsCount; }
    void AddItems(std::int32_t count) { _itemsCount += count; }
    void Commit() { End(StateId::Committed); }
    void Rollback() { End(StateId::Cancelled); }
    // Rolls back what is pending.
    void Dispose();
    std::string ToString() const;

private:
    friend class FeatureTransactionManager;
    FeatureTransaction(std::string tag, FeatureTransactionManager& manager, Tracking::FunnelPtr funnel)
        : _tag(std::move(tag)), _manager(manager), _funnel(std::move(funnel)) {}
    void End(StateId state);

    const std::string _tag;
    FeatureTransactionManager& _manager;
    const Tracking::FunnelPtr _funnel;
    std::int32_t _itemsCount = 0;
    StateId _state = StateId::Pending;
};
using FeatureTransactionPtr = std::shared_ptr<FeatureTransaction>;

// The open transactions of one campaign, one for each tag. It lives as long as they do.
class FeatureTransactionManager {
public:
    FeatureTransactionManager(Logging::ILogger& logger, IFeatureTransactionCallbacks& callbacks)
        : _logger(logger), _callbacks(callbacks) {}

    // The open transaction of the tag, or a new one.
    FeatureTransactionPtr BeginTransaction(const std::string& tag, Tracking::FunnelPtr funnel);
    // False when none is open.
    bool TryAddItems(std::string_view tag, std::int32_t count);
    std::int32_t GetTransactionItems(std::string_view tag) const;
    std::int32_t ItemCount() const;
    // Forgets what is open without a word.
    void Reset() { _transactions.clear(); }

private:
    friend class FeatureTransaction;
    void Close(FeatureTransaction& transaction, bool isCommit);

    Logging::ILogger& _logger;
    IFeatureTransactionCallbacks& _callbacks;
    std::map<std::string, FeatureTransactionPtr, std::less<>> _transactions;
};

}  // namespace Kestrova::Features
