/*
 * Hashes an event's path into a fixed-size id, so equal paths give equal ids.
 */
#include "engine/audio/EventReference.h"

#include <openssl/evp.h>

namespace engine {

EventGuid EventReference::Guid() const {
    EventGuid guid{};
    if (!IsNull()) EVP_Digest(path.data(), path.size(), guid.data(), nullptr, EVP_md5(), nullptr);
    return guid;
}

}
