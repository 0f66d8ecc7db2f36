#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "engine/base/record.h"

namespace Kestrova::Jwt {

// What every signed token carries. Records of tokens derive from it.
struct JwtPayloadDto {
    ENGINE_RECORD(JwtPayloadDto)
    std::string jti, iss;
    std::int64_t iat = 0;
    std::int64_t exp = 0;  // Unix seconds; 0 or less: never
};

namespace detail {
std::string readPayload(std::string_view token, std::string_view key, bool validate);
void checkExpiry(const JwtPayloadDto& payload);
}  // namespace detail

// Reads a JSON Web Token. With `validate` its signature (HMAC-SHA-256 with the key) and its time are checked;
// each failure is an error.
template <class T>
T FromJwt(std::string_view token, std::string_view key, bool validate) {
    T payload = engine::fromJson<T>(detail::readPayload(token, key, validate));
    if (validate) detail::checkExpiry(payload);
    return payload;
}
// The same, but its time is left to the caller, who may have something to say to who comes late.
template <class T>
T FromJwtOfAnyTime(std::string_view token, std::string_view key) {
    return engine::fromJson<T>(detail::readPayload(token, key, true));
}

}  // namespace Kestrova::Jwt
