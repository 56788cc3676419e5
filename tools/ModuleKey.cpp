#include "ModuleKey.h"

#include "engine/base/Paths.h"

#include <filesystem>
#include <openssl/evp.h>
#include <stdexcept>

static constexpr size_t KeySize = 32, SignatureSize = 64;

static uint8_t* Data(std::string& text) { return reinterpret_cast<uint8_t*>(text.data()); }

ModuleKey::ModuleKey(const std::string& file) {
    std::string bytes;
    if (engine::ReadFile(file, bytes))
        key.reset(EVP_PKEY_new_raw_private_key(EVP_PKEY_ED25519, nullptr, Data(bytes), bytes.size()), EVP_PKEY_free);
    else key.reset(EVP_PKEY_Q_keygen(nullptr, nullptr, "ED25519"), EVP_PKEY_free);
    if (!key) throw std::runtime_error(file + " holds no key");
    if (file.empty() || !bytes.empty()) return;
    size_t size = KeySize;
    bytes.resize(size);
    EVP_PKEY_get_raw_private_key(key.get(), Data(bytes), &size);
    if (!engine::WriteFile(file, bytes)) throw std::runtime_error(file + " can't be written");
    std::filesystem::permissions(file, std::filesystem::perms::owner_read | std::filesystem::perms::owner_write);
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
    if (EVP_DigestSignInit(context.get(), nullptr, nullptr, nullptr, key.get()) != 1 ||
        EVP_DigestSign(context.get(), Data(bytes) + module.size(), &size, Data(bytes), module.size()) != 1)
        throw std::runtime_error("a module can't be signed");
    return bytes;
}
