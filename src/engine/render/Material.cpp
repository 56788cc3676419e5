#include "engine/render/Material.h"

#include <map>

namespace engine {

REGISTER(Material)

int ShaderId(std::string_view name) {
    static std::map<std::string, int, std::less<>> ids;
    auto found = ids.find(name);
    if (found == ids.end()) found = ids.emplace(name, static_cast<int>(ids.size()) + 1).first;
    return found->second;
}

void PropertySet::Set(int id, ShaderValue value) {
    for (Entry& entry : entries)
        if (entry.id == id) return void(entry.value = std::move(value));
    entries.push_back({id, std::move(value)});
}

const ShaderValue* PropertySet::Find(int id) const {
    for (const Entry& entry : entries)
        if (entry.id == id) return &entry.value;
    return nullptr;
}

}
