#pragma once

#include "engine/base/session.h"

namespace Kestrova::Tillwick {

// While one lives, whoever buys also shows the player what he has got, and nobody else does. A window that stays open
// after a purchase keeps one until its purchase has ended.
class PurchaseShownInPlace final {
public:
    PurchaseShownInPlace() : _count(Count()) { ++_count; }
    ~PurchaseShownInPlace() { --_count; }
    PurchaseShownInPlace(const PurchaseShownInPlace&) = delete;

    static bool IsOn() { return Count() > 0; }

private:
    struct Counter {
        int count = 0;
    };
    static int& Count() { return engine::Session::current().get<Counter>().count; }

    int& _count;
};

}  // namespace Kestrova::Tillwick
