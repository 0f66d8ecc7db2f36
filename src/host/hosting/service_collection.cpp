/*
 * Keeps an ordered list of service registrations behind one lock. The methods that change the list
 * take the lock, let the ThrowIf helpers check the state and the arguments, and only then touch
 * the vector, so a refused call leaves the list as it was. The helpers take no lock themselves and
 * rely on their caller holding it.
 */
#include "host/hosting/service_collection.h"

#include "host/api/hosting.h"

namespace Kestrova::Hosting {

using DependencyInjection::ServiceDescriptorPtr;
using DependencyInjection::ServiceIdentifier;
using engine::Error;

void SynchronizedServiceCollection::ThrowIfReadOnly() const {
    if (_state == State::ReadOnly) {
        throw Error::invalidOperation("The service collection is read-only and cannot be modified.");
    }
}

void SynchronizedServiceCollection::ThrowIfClosedFor(const ServiceDescriptorPtr& descriptor) const {
    ThrowIfReadOnly();
    if (!descriptor) throw Error::argumentNull("descriptor");
    // The null check has to come first, because the pointer is followed here. Once start-up is
    // completed, registrations of other service types still pass.
    if (_state != State::Open && descriptor->Identifier.ServiceType == typeid(IStartupInitializer)) {
        throw Error::invalidOperation("Startup initializers can only be added in ConfigureStartup().");
    }
}

// The end is exclusive. With three registrations, Insert passes 4 and so accepts 0 to 3, where 3
// appends; Replace and RemoveAt pass 3 and accept 0 to 2.
void SynchronizedServiceCollection::ThrowIfOutside(std::size_t index, std::size_t end) const {
    if (index >= end) throw Error::outOfRange("index");
}

void SynchronizedServiceCollection::Add(ServiceDescriptorPtr descriptor) {
    std::lock_guard lock(_lock);
    ThrowIfClosedFor(descriptor);
    _descriptors.push_back(std::move(descriptor));
}

std::size_t SynchronizedServiceCollection::Count() const {
    std::lock_guard lock(_lock);
    return _descriptors.size();
}

ServiceDescriptorPtr SynchronizedServiceCollection::At(std::size_t index) const {
    std::lock_guard lock(_lock);
    // An index past the end gives null instead of an error, so callers can loop until null comes
    // back. Null can't stand for a stored entry, since Add, Insert and Replace refuse it.
    return index < _descriptors.size() ? _descriptors[index] : nullptr;
}

void SynchronizedServiceCollection::Insert(std::size_t index, ServiceDescriptorPtr descriptor) {
    std::lock_guard lock(_lock);
    ThrowIfClosedFor(descriptor);
    ThrowIfOutside(index, _descriptors.size() + 1);
    _descriptors.insert(_descriptors.begin() + static_cast<std::ptrdiff_t>(index), std::move(descriptor));
}

void SynchronizedServiceCollection::Replace(std::size_t index, ServiceDescriptorPtr descriptor) {
    std::lock_guard lock(_lock);
    ThrowIfClosedFor(descriptor);
    ThrowIfOutside(index, _descriptors.size());
    _descriptors[index] = std::move(descriptor);
}

void SynchronizedServiceCollection::RemoveAt(std::size_t index) {
    std::lock_guard lock(_lock);
    ThrowIfReadOnly();
    ThrowIfOutside(index, _descriptors.size());
    _descriptors.erase(_descriptors.begin() + static_cast<std::ptrdiff_t>(index));
}

bool SynchronizedServiceCollection::IsReadOnly() const {
    std::lock_guard lock(_lock);
    return _state == State::ReadOnly;
}

void SynchronizedServiceCollection::SetStartupCompleted() {
    std::lock_guard lock(_lock);
    _state = State::StartupCompleted;
}

void SynchronizedServiceCollection::MakeReadOnly() {
    std::lock_guard lock(_lock);
    _state = State::ReadOnly;
}

}  // namespace Kestrova::Hosting
