/*
 * Wraps an Ed25519 key of OpenSSL, which is stored as its 32 raw bytes. A new object already holds
 * a generated key; Load replaces it, and the other methods work with whichever is current.
 */
#include "ModuleKey.h"

#include "engine/base/Paths.h"

#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <openssl/evp.h>
#include <stdexcept>
#include <unistd.h>

static constexpr size_t KeySize = 32, SignatureSize = 64;

static uint8_t* Data(std::string& text) { return reinterpret_cast<uint8_t*>(text.data()); }

ModuleKey::ModuleKey() : key(EVP_PKEY_Q_keygen(nullptr, nullptr, "ED25519"), EVP_PKEY_free) {
    if (!key) throw std::runtime_error("cannot generate a key");
}

std::string ModuleKey::Load(const std::string& file) {
    std::string bytes;
    if (!engine::ReadFile(file, bytes)) return "cannot read the key " + file + " (`pack --new-key` creates one)";
    if (bytes.size() != KeySize) return file + " is not a key made by `pack --new-key`";

    key.reset(EVP_PKEY_new_raw_private_key(EVP_PKEY_ED25519, nullptr, Data(bytes), KeySize), EVP_PKEY_free);
    return key ? "" : "cannot load the key " + file;
}

std::string ModuleKey::Save(const std::string& file) const {
    size_t size = KeySize;
    std::string bytes(size, 0);
    EVP_PKEY_get_raw_private_key(key.get(), Data(bytes), &size);

    // O_EXCL makes this fail if the file exists, and the mode restricts access from the moment of
    // creation.
    const int handle = open(file.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, S_IRUSR | S_IWUSR);
    if (handle < 0) return "cannot create the key " + file + ": " + std::strerror(errno);
    const bool isWritten = write(handle, bytes.data(), size) == static_cast<ssize_t>(size);
    // Closing comes first so that the handle is released after a short write too; close itself can
    // also report a failed write.
    if (close(handle) == 0 && isWritten) return {};

    // A partial file left behind would make the next Save fail, as the file would exist.
    unlink(file.c_str());
    return "cannot write the key " + file;
}

std::string ModuleKey::Public() const {
    size_t size = KeySize;
    std::string bytes(size, 0);
    EVP_PKEY_get_raw_public_key(key.get(), Data(bytes), &size);
    return bytes;
}

std::string ModuleKey::Signed(const std::string& module) const {
    size_t size = SignatureSize;
    std::string bytes = module + std::string(size, 0);
    std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> context(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    // Ed25519 does its own hashing, so no digest is named and the module is signed in a single
    // call. The signature goes into the 64 bytes reserved behind it.
    if (EVP_DigestSignInit(context.get(), nullptr, nullptr, nullptr, key.get()) != 1 ||
        EVP_DigestSign(context.get(), Data(bytes) + module.size(), &size, Data(bytes), module.size()) != 1)
        throw std::runtime_error("cannot sign a module");
    return bytes;
}
