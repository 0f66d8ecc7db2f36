#pragma once

#include <string>
#include <string_view>

namespace engine {

// How text becomes the bytes that are digested. ASCII has "?" for every other character, one for each UTF-16 unit.
enum class DigestText { Utf8, Ascii };

// 16 bytes, as 32 lower-case hexadecimal digits.
std::string md5Hex(std::string_view text, DigestText encoding = DigestText::Utf8);
// The 32 bytes themselves; `toHex` and `toBase64` (encode.h) make text of them.
std::string sha256(std::string_view data);
std::string hmacSha256(std::string_view key, std::string_view data);
// Takes as long for all texts of one length, so that its time tells nothing about a secret.
bool equalsInConstantTime(std::string_view a, std::string_view b);

}  // namespace engine
