/*
 * Keeps the table that finds a class by name or hash at run time. REGISTER lines fill it while
 * static objects are initialized, in no fixed order across sources, so it is created at its first
 * use. Both lookups go by hash.
 */
#include "engine/base/Type.h"

#include "engine/base/Fields.h"
#include "engine/base/KnownTypes.h"

#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <cxxabi.h>
#include <memory>

namespace engine {

constinit const TypeInfo Object::type = TypeInfo::Of<Object>("Object");

std::unordered_map<uint32_t, const TypeInfo*>& KnownTypes() {
    static auto& types = *new std::unordered_map<uint32_t, const TypeInfo*>{{Object::TypeHash, &Object::type}};
    return types;
}

const TypeInfo* TypeInfo::Find(std::string_view name) {
    const TypeInfo* type = Find(HashName(name));
    // An unknown name may share the hash of a registered class, so the name must match too.
    return type && type->name == name ? type : nullptr;
}

const TypeInfo* TypeInfo::Find(uint32_t hash) {
    auto found = KnownTypes().find(hash);
    return found == KnownTypes().end() ? nullptr : found->second;
}

bool TypeInfo::Register(const TypeInfo& type) {
    auto [found, isNew] = KnownTypes().try_emplace(type.hash, &type);
    if (isNew || found->second == &type) return true; // An inline REGISTER in a header runs once for each source.
    std::fprintf(
        stderr, "the classes %s and %s share the hash %08x: rename one\n", found->second->name, type.name, type.hash);
    std::abort();
}

std::string Demangled(const std::type_info& type) {
    // The demangler allocates with malloc, hence std::free. It returns null on failure, and then
    // the raw name serves.
    const std::unique_ptr<char, void (*)(void*)> name(
        abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr), std::free);
    return name ? name.get() : type.name();
}

}
