/*
 * Ties effects to the player's variables: one switches a node by a variable, the other writes one.
 * Both look the player up through AM at each use instead of storing it. Without a player the
 * reading effect falls back on its default, while the writing one logs an error.
 */
#include "effects/variable_effects.h"

#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"
#include "host/api/am.h"
#include "player/api/player.h"

namespace Kestrova::Tillwick {

ENGINE_DESCRIBE(ActivateDeactivateEffectFromGlobalDataLocation) {
    FIELD(_defaultValue);
    FIELD(_vakueKey);
}

void ActivateDeactivateEffectFromGlobalDataLocation::Apply() {
    // Value is asked inside the callback, so the variable counts as it stands when the duration
    // has passed.
    AfterDuration([this] { Switch(Value()); });
}

bool ActivateDeactivateEffectFromGlobalDataLocation::Value() const {
    const auto* player = AM::Find<Player>();
    if (!player || _vakueKey.empty()) return _defaultValue;
    // Text that can't be read as a bool gives the default: with _defaultValue true, "false" still
    // gives false, but "abc" gives true.
    return engine::parseBool(player->GetVar(_vakueKey)).value_or(_defaultValue);
}

bool ActivateDeactivateEffectFromGlobalDataLocation::IsValid(const std::string&) {
    if (!_transform) engine::logError(std::string(ErrorMark) + "GetTransform is NULL");
    if (_vakueKey.empty()) engine::logError(std::string(ErrorMark) + "_vakueKey is empty");
    return _transform && !_vakueKey.empty();
}

ENGINE_DESCRIBE(SetGlobalValueEffect) {
    FIELD(_key);
    FIELD(_value);
}

void SetGlobalValueEffect::Play() {
    BaseEffect::Play();
    After(Delay(), _tweenDelay, [this] {
        Write();
        // With a duration of 3 the value is written after the delay and again 3 seconds later,
        // replacing what was set in between; with 0 it is written once.
        if (Duration() > 0) _tweenDo = Timer(Duration(), [this] { Write(); });
    });
}

void SetGlobalValueEffect::Interrupting() {
    // Both timers end before the write, so none of them can write again after it.
    _tweenDelay.kill();
    _tweenDo.kill();
    Write();
}

void SetGlobalValueEffect::Write() const {
    auto* player = AM::Find<Player>();
    // An empty value is refused like an empty key, so this effect can't be used to blank a
    // variable.
    if (player && !_key.empty() && !_value.empty()) {
        player->SetVarSafe(_key, _value);
    } else {
        engine::logError(std::string(ErrorMark) + " " + std::string(type().name()) + " AM.Player is null");
    }
}

bool SetGlobalValueEffect::IsValid(const std::string&) {
    if (_key.empty()) engine::logWarning(std::string(ErrorMark) + "Key is empty");
    if (_value.empty()) engine::logWarning(std::string(ErrorMark) + "Value is empty");
    return !_key.empty() && !_value.empty();
}

}  // namespace Kestrova::Tillwick
