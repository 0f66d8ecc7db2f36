#pragma once

#include <mutex>
#include <vector>

#include "host/api/service_collection.h"

namespace Kestrova::Hosting {

// The list that every package registers its services in. It closes in two steps: once the start-up
// initializers run, no further ones are taken; once the container is built, nothing is. Start-up jobs may add
// services from any thread.
class SynchronizedServiceCollection final : public IServiceCollection {
public:
    void Add(DependencyInjection::ServiceDescriptorPtr descriptor) override;
    std::size_t Count() const override;
    DependencyInjection::ServiceDescriptorPtr At(std::size_t index) const override;
    void Insert(std::size_t index, DependencyInjection::ServiceDescriptorPtr descriptor) override;
    void Replace(std::size_t index, DependencyInjection::ServiceDescriptorPtr descriptor) override;
    void RemoveAt(std::size_t index) override;
    bool IsReadOnly() const override;

    void SetStartupCompleted();
    void MakeReadOnly();

private:
    enum class State { Open, StartupCompleted, ReadOnly };

    void ThrowIfReadOnly() const;
    void ThrowIfClosedFor(const DependencyInjection::ServiceDescriptorPtr& descriptor) const;
    void ThrowIfOutside(std::size_t index, std::size_t end) const;

    mutable std::recursive_mutex _lock;
    std::vector<DependencyInjection::ServiceDescriptorPtr> _descriptors;
    State _state = State::Open;
};

}  // namespace Kestrova::Hosting
