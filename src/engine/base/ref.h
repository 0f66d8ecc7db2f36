#pragma once

#include <memory>
#include <type_traits>
#include <typeinfo>

#include "engine/base/object.h"

namespace engine {

// Base of everything that others may outlive: nodes, components, sprites, templates. `endReferences` makes every
// Ref to the object read as none, which may be long before its memory goes. Main thread only.
class Referable : public Object {
public:
    Referable() = default;
    Referable(const Referable&) {}
    Referable& operator=(const Referable&) { return *this; }
    ~Referable() override { endReferences(); }

    bool hasEnded() const { return alive_ && !*alive_; }
    // How many Refs there are to it.
    int referenceCount() const { return alive_ ? static_cast<int>(alive_.use_count()) - 1 : 0; }

protected:
    void endReferences() {
        if (!alive_) alive_ = std::make_shared<bool>(true);
        *alive_ = false;
    }

private:
    template <class T>
    friend class Ref;

    const std::shared_ptr<bool>& aliveFlag() const {
        if (!alive_) alive_ = std::make_shared<bool>(true);
        return alive_;
    }

    mutable std::shared_ptr<bool> alive_;
};

// For whoever uses what isn't there: an error that names the type behind the pointer.
[[noreturn]] void throwNothingThere(const std::type_info& pointer);

// A reference that doesn't keep its object alive and reads as none from the moment of the object's destruction. Using
// none is an error.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) : object_(object) {
        if (object) alive_ = flagOf(*object);
    }
    template <class U>
    requires std::is_convertible_v<U*, T*> Ref(const Ref<U>& other) : Ref(other.get()) {}

    T* get() const { return alive_ && *alive_ ? object_ : nullptr; }
    T* operator->() const { return &**this; }
    T& operator*() const {
        T* object = get();
        if (!object) throwNothingThere(typeid(T*));
        return *object;
    }
    explicit operator bool() const { return get() != nullptr; }
    bool operator==(const Ref& other) const { return get() == other.get(); }
    bool operator==(const T* other) const { return get() == other; }

private:
    static const std::shared_ptr<bool>& flagOf(const T& object) {
        if constexpr (std::is_base_of_v<Referable, T>) {
            return static_cast<const Referable&>(object).aliveFlag();
        } else {
            // An interface: the object behind it is the one that ends.
            return dynamic_cast<const Referable&>(object).aliveFlag();
        }
    }

    T* object_ = nullptr;
    std::shared_ptr<bool> alive_;
};

}  // namespace engine
