/*
 * Keeps at most one open transaction for a tag and tells the callbacks when it starts, commits or
 * rolls back. End and Dispose fix the final state first and then pass the transaction to Close,
 * which takes it out of the map and reports it. Item counts are read from the map, so a closed
 * transaction no longer adds to them.
 */
#include "features/api/feature_transactions.h"

#include "core/api/logging.h"
#include "engine/base/error.h"

namespace Kestrova::Features {

using Logging::LogLevel;

std::string FeatureTransaction::ToString() const {
    return "FeatureTransaction(Tag=" + _tag + ", State=" + engine::enumName(_state) + ")";
}

void FeatureTransaction::End(StateId state) {
    if (_state == StateId::Disposed) throw engine::Error::disposed("FeatureTransaction(" + _tag + ")");
    // Asking for the same outcome twice does nothing, while a different outcome after the first
    // one throws below.
    if (_state == state) return;
    if (_state != StateId::Pending) {
        throw engine::Error::invalidOperation("Invalid transaction " + _tag +
                                              " state: " + engine::enumName(_state) + ".");
    }
    // Set before Close, so that a callback which ends or disposes this transaction again is
    // stopped by the state checks.
    _state = state;
    _manager.Close(*this, state == StateId::Committed);
}

void FeatureTransaction::Dispose() {
    // Does nothing once an outcome is set, so it can follow a commit. A transaction still pending
    // is rolled back.
    if (_state != StateId::Pending) return;
    _state = StateId::Disposed;
    _manager.Close(*this, false);
}

FeatureTransactionPtr FeatureTransactionManager::BeginTransaction(const std::string& tag,
                                                                  Tracking::FunnelPtr funnel) {
    if (tag.empty()) throw engine::Error::argument("tag");
    if (!funnel) throw engine::Error::argumentNull("funnel");
    // This adds an empty slot for a new tag, so the arguments are checked first. A throw after it
    // would leave a null pointer that the counting methods follow.
    FeatureTransactionPtr& transaction = _transactions[tag];
    // An open transaction is handed back as it is: the new funnel is ignored and no start is
    // reported.
    if (transaction) return transaction;
    transaction.reset(new FeatureTransaction(tag, *this, funnel));
    // The callback may close the transaction and erase its slot, which would leave the reference
    // above dangling.
    const FeatureTransactionPtr begun = transaction;
    Logging::Log(_logger, LogLevel::Trace, {}, "{MethodName}({TransactionTag})", "BeginTransaction", tag);
    _callbacks.OnTransactionStart(tag, funnel);
    return begun;
}

void FeatureTransactionManager::Close(FeatureTransaction& transaction, bool isCommit) {
    const char* const method = isCommit ? "CommitTransaction" : "RollbackTransaction";
    const auto found = _transactions.find(transaction.Tag());
    // Another one may have been begun under the tag since.
    if (found == _transactions.end() || found->second.get() != &transaction) {
        Logging::Log(_logger, LogLevel::Warning, {},
                     "{MethodName}({TransactionTag}) cancelled because no transaction with the tag exist",
                     method, transaction.Tag());
        return;
    }
    // Holds the transaction alive past the erase. The tag is free by the time the callbacks run,
    // so they may begin a new transaction under it.
    const FeatureTransactionPtr kept = std::move(found->second);
    _transactions.erase(found);
    Logging::Log(_logger, LogLevel::Trace, {}, "{MethodName}({TransactionTag})", method, kept->Tag());
    if (isCommit) {
        _callbacks.OnTransactionCommit(kept->Tag(), kept->ItemCount(), kept->_funnel);
    } else {
        _callbacks.OnTransactionRollback(kept->Tag(), kept->ItemCount(), kept->_funnel);
    }
}

bool FeatureTransactionManager::TryAddItems(std::string_view tag, std::int32_t count) {
    const auto found = _transactions.find(tag);
    if (found == _transactions.end()) return false;
    found->second->AddItems(count);
    return true;
}

std::int32_t FeatureTransactionManager::GetTransactionItems(std::string_view tag) const {
    const auto found = _transactions.find(tag);
    return found == _transactions.end() ? 0 : found->second->ItemCount();
}

std::int32_t FeatureTransactionManager::ItemCount() const {
    std::int32_t count = 0;
    for (const auto& [tag, transaction] : _transactions) count += transaction->ItemCount();
    return count;
}

}  // namespace Kestrova::Features
