/*
 * Takes a three-part signed token apart, checks its HMAC-SHA256 signature when asked to, and hands
 * the payload back as undecoded JSON text. Expiry is a separate step: checkExpiry works on a
 * payload that has already been turned into a JwtPayloadDto.
 */
#include "data/api/signed_token.h"

#include "engine/base/digest.h"
#include "engine/base/encode.h"
#include "engine/base/session.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"

namespace Kestrova::Jwt {
namespace {

using engine::Error;
using engine::ErrorKind;

struct JwtHeaderDto {
    ENGINE_RECORD(JwtHeaderDto)
    std::string alg;
};
ENGINE_DESCRIBE(JwtHeaderDto) {
    FIELD(alg);
}

std::string Base64UrlDecode(std::string_view text) {
    // Four characters carry three bytes, so one left over holds just 6 bits, less than a byte: a
    // length of 5 or 9 is refused.
    if (text.size() % 4 == 1) throw Error(ErrorKind::InvalidData, "Illegal base64url string!");
    if (auto bytes = engine::fromBase64Url(text)) return *std::move(bytes);
    throw Error(ErrorKind::Format, "The input is not a valid Base-64 string.");
}

}  // namespace

ENGINE_DESCRIBE(JwtPayloadDto) {
    FIELD(jti);
    FIELD(iss);
    FIELD(iat);
    FIELD(exp);
}

std::string detail::readPayload(std::string_view token, std::string_view key, bool validate) {
    const std::vector<std::string_view> parts = engine::split(token, '.');
    if (parts.size() != 3) throw Error::argument("token", "Token must consist from 3 delimited by dot parts");
    const std::string signature = Base64UrlDecode(parts[2]);
    const auto header = engine::fromJson<JwtHeaderDto>(Base64UrlDecode(parts[0]));
    std::string payload = Base64UrlDecode(parts[1]);
    if (!validate) return payload;
    if (header.alg != "HS256") throw Error(ErrorKind::NotSupported, "Unsupported algorithm " + header.alg);
    // The signature covers the encoded characters, not the decoded bytes: for "aa.bb.cc" the
    // signed text is "aa.bb".
    const std::string_view signedText = token.substr(0, token.rfind('.'));
    if (!engine::equalsInConstantTime(signature, engine::hmacSha256(key, signedText))) {
        throw Error(ErrorKind::InvalidData, "The signature is invalid.");
    }
    return payload;
}

void detail::checkExpiry(const JwtPayloadDto& payload) {
    // An exp of 0 or less means no expiry. The second itself is too late: exp 1000 passes at 999
    // and fails at 1000.
    if (payload.exp > 0 && engine::utcNow().toUnixSeconds() >= payload.exp) {
        throw Error::invalidOperation("Token has expired.");
    }
}

}  // namespace Kestrova::Jwt
