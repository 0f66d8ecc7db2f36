/*
 * Carries a value from before and after a change; both are moved in once and can only be read
 * afterwards.
 */
#pragma once

#include <utility>

#include "core/api/message.h"
#include "engine/base/format.h"

namespace Kestrova::Messaging {

// A value of the game has another value now.
template <class T>
class ValueChangedMessage : public Message {
public:
    ValueChangedMessage(T value, T previousValue)
        : _value(std::move(value)), _prevValue(std::move(previousValue)) {}

    const T& Value() const { return _value; }
    const T& PreviousValue() const { return _prevValue; }
    std::string ToString() const override {
        // The old value comes first, although the constructor takes it second: "(3 -> 5)".
        return engine::format("{0}({1} -> {2})", {ClassName(), _prevValue, _value});
    }

private:
    T _value, _prevValue;
};

}  // namespace Kestrova::Messaging
