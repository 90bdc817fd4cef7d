/*
 * Lets libsodium fill a string of the length it asks for, which is at least 1, so pop_back also
 * works for empty input.
 */
#include "platform/base/Base64.h"

#include <sodium.h>

std::string EncodeBase64(std::string_view bytes)
{
    constexpr int coding = sodium_base64_VARIANT_ORIGINAL;
    std::string coded(sodium_base64_encoded_len(bytes.size(), coding), '\0');
    sodium_bin2base64(coded.data(), coded.size(), reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size(), coding);
    coded.pop_back(); // its zero byte
    return coded;
}
