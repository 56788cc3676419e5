#pragma once

#include <memory>
#include <string>

struct evp_pkey_st;

// The Ed25519 key that signs a game's script modules. The packed game carries the public half, and runs an updated
// module only if it is signed with the private half, which stays in the key file.
class ModuleKey {
public:
    ModuleKey(); // Generates a new key.

    // Both return an error message that names the file, or an empty string.
    [[nodiscard]] std::string Load(const std::string& file);
    [[nodiscard]] std::string Save(const std::string& file) const; // Never overwrites. Only the owner may read it.

    std::string Public() const;
    std::string Signed(const std::string& module) const; // Returns the module with its signature appended.

private:
    std::shared_ptr<evp_pkey_st> key;
};
