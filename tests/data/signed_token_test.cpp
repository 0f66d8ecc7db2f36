/*
 * Makes tokens by hand and checks which of them FromJwt reads and with which error it refuses the
 * others. Encoded and MakeToken build the three parts and sign them with the fixed key "key". The
 * session's clock stands at 1000, so expiry can be tested to the second.
 */
#include "data/api/signed_token.h"

#include "data/support.h"
#include "engine/base/digest.h"
#include "engine/base/encode.h"
#include "engine/base/text.h"
#include "engine/base/type_builder.h"

namespace Kestrova::Jwt {
namespace {

// The payload below also has a "note", for which there is no field here; reading has to pass over
// it.
struct GiftDto : JwtPayloadDto {
    ENGINE_RECORD_OF(GiftDto, JwtPayloadDto)
    int coins = 0;
};
ENGINE_DESCRIBE(GiftDto) {
    FIELD(coins);
}

// Base64 as tokens use it: no padding, and "-" and "_" in place of "+" and "/".
std::string Encoded(std::string_view bytes) {
    std::string text = engine::replaceAll(engine::toBase64(bytes), "=", "");
    return engine::replaceAll(engine::replaceAll(text, "+", "-"), "/", "_");
}

// The signature is a proper HMAC whatever algorithm the header names, so a refused "none" or
// "hs256" is refused for its name alone.
std::string MakeToken(const std::string& payload, const std::string& algorithm = "HS256") {
    const std::string text =
        Encoded("{\"alg\":\"" + algorithm + "\",\"typ\":\"JWT\"}") + "." + Encoded(payload);
    return text + "." + Encoded(engine::hmacSha256("key", text));
}

TEST(SignedToken, IsReadOnlyWithItsSignatureAndInItsTime) {
    engine::Session session;
    session.clock().setUtcNow(engine::DateTime::fromUnixSeconds(1000));
    // A known value checks the HMAC itself. Signing and verifying with the same wrong function
    // would otherwise agree.
    EXPECT_EQ(engine::toHex(engine::hmacSha256("key", "The quick brown fox jumps over the lazy dog")),
              "f7bc83f430538424b13298e6aa6fb143ef4d59a14946175997479dbc2d1a3cd8");
    // The tildes bring a "+" into the Base64: "c~~" is encoded as "Y35+" and so travels as "Y35-".
    const std::string good = MakeToken(R"({"jti":"x","exp":1001,"coins":7,"note":"\u00fc~~~"})");
    EXPECT_EQ(FromJwt<GiftDto>(good, "key", true).coins, 7);

    std::string forged = good;
    // Flips one bit in the fifth character of the payload: "d" becomes "e", which turns the name
    // "jti" into "jxi". The text is still Base64 and JSON, but no longer what was signed.
    forged[forged.find('.') + 5] ^= 1;
    // A token is expired from the second in "exp" on: 1000 is refused at time 1000, while 1001 was
    // accepted above.
    const std::pair<std::string, std::string> refused[] = {
        {"", "ArgumentException: Token must consist from 3 delimited by dot parts [token]"},
        {good + ".x", "ArgumentException: Token must consist from 3 delimited by dot parts [token]"},
        {"e30.e30.abcde", "InvalidDataException: Illegal base64url string!"},
        {MakeToken("{}", "hs256"), "NotSupportedException: Unsupported algorithm hs256"},
        {MakeToken("{}", "none"), "NotSupportedException: Unsupported algorithm none"},
        {MakeToken(R"({"exp":1000})"), "InvalidOperationException: Token has expired."},
    };
    for (const auto& [token, error] : refused) {
        EXPECT_EQ(Testing::ErrorOf([&] { FromJwt<GiftDto>(token, "key", true); }), error);
    }
    EXPECT_EQ(Testing::ErrorOf([&] { FromJwt<GiftDto>(good, "other", true); }),
              "InvalidDataException: The signature is invalid.");
    EXPECT_NE(Testing::ErrorOf([&] { FromJwt<GiftDto>(forged, "key", true); }), "");
    // With the last argument false, neither the algorithm nor the long past expiry stands in the
    // way.
    EXPECT_EQ(FromJwt<GiftDto>(MakeToken(R"({"exp":1})", "none"), "", false).exp, 1);
}

}  // namespace
}  // namespace Kestrova::Jwt
