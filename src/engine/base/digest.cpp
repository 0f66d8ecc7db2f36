/*
 * Calculates digests and message codes with OpenSSL's one-call functions and compares byte
 * strings. The hash functions let OpenSSL fill a stack buffer with room for its longest digest,
 * then copy as many bytes as it reports; a failed call becomes an Error of the General kind.
 */
#include "engine/base/digest.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/hmac.h>

#include "engine/base/encode.h"
#include "engine/base/error.h"
#include "engine/base/text.h"

namespace engine {

std::string md5Hex(std::string_view text, DigestText encoding) {
    std::string bytes(text);
    if (encoding == DigestText::Ascii) {
        bytes.clear();
        for (const char16_t unit : toUtf16(text)) bytes += unit < 128 ? static_cast<char>(unit) : '?';
    }
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned length = 0;
    if (!EVP_Digest(bytes.data(), bytes.size(), digest, &length, EVP_md5(), nullptr)) {
        throw Error("MD5 isn't available.");
    }
    return toHex({reinterpret_cast<const char*>(digest), length});
}

std::string sha256(std::string_view data) {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned length = 0;
    if (!EVP_Digest(data.data(), data.size(), digest, &length, EVP_sha256(), nullptr)) {
        throw Error("SHA-256 isn't available.");
    }
    // The length is passed along because a digest may contain zero bytes.
    return {reinterpret_cast<const char*>(digest), length};
}

std::string hmacSha256(std::string_view key, std::string_view data) {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned length = 0;
    // OpenSSL takes the key's length as an int.
    if (!HMAC(EVP_sha256(), key.data(), static_cast<int>(key.size()),
              reinterpret_cast<const unsigned char*>(data.data()), data.size(), digest, &length)) {
        throw Error("HMAC-SHA-256 isn't available.");
    }
    return {reinterpret_cast<const char*>(digest), length};
}

bool equalsInConstantTime(std::string_view a, std::string_view b) {
    // The sizes are compared first, since CRYPTO_memcmp reads the same number of bytes from both.
    return a.size() == b.size() && CRYPTO_memcmp(a.data(), b.data(), a.size()) == 0;
}

}  // namespace engine
