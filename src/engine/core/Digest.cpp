#include "engine/core/Digest.h"

#include <openssl/evp.h>

#include <stdexcept>

namespace engine {

std::string Sha256(std::string_view bytes) {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned size = 0;
    if (!EVP_Digest(bytes.data(), bytes.size(), digest, &size, EVP_sha256(), nullptr))
        throw std::runtime_error("SHA-256 is not available");
    std::string text;
    for (unsigned i = 0; i < size; ++i)
        for (int half : {digest[i] >> 4, digest[i] & 15}) text += "0123456789abcdef"[half];
    return text;
}

}  // namespace engine
