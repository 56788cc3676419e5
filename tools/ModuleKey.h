#pragma once

#include <memory>
#include <string>

struct evp_pkey_st;

// The key for script modules. Programs carry its public half, and run an updated module only if it is signed with the
// private one, which never leaves its file.
class ModuleKey {
public:
    explicit ModuleKey(const std::string& file = {}); // made if the file is missing; without a file for this run only

    std::string Public() const;
    std::string Signed(const std::string& module) const; // with the signature behind it

private:
    std::shared_ptr<evp_pkey_st> key;
};
